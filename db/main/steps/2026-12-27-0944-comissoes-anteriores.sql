-- A percentage is kept by the day of the payment, not with each invoice.
create or alter procedure PROC_COMISSAO_VENDEDOR as begin end;
create or alter trigger DUPLICATA_COMBINADO for DUPLICATA before update as begin end;
alter table DUPLICATA drop PERCENTUAL_COMISSAO;
create table VENDEDOR_COMISSAO (
  CPF_VENDEDOR        varchar(20) references VENDEDOR on update cascade,
  ATE                 date,
  PERCENTUAL_COMISSAO numeric(15, 4),
  primary key (CPF_VENDEDOR, ATE)
);
create table CLIENTE_COMISSAO (
  COD_CLIENTE         varchar(20) references CLIENTE on update cascade,
  ATE                 date,
  PERCENTUAL_COMISSAO numeric(15, 4),
  primary key (COD_CLIENTE, ATE)
);
