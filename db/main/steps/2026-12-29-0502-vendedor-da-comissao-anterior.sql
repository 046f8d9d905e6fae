-- A customer's percentage is one that was agreed on with a seller: his is known by the last invoice until then.
alter table CLIENTE_COMISSAO add CPF_VENDEDOR varchar(20) references VENDEDOR on update cascade;
update CLIENTE_COMISSAO C set CPF_VENDEDOR = (
  select first 1 CPF_VENDEDOR from DUPLICATA D
  where D.COD_CLIENTE = C.COD_CLIENTE and D.DATA_EMISSAO <= C.ATE and D.CPF_VENDEDOR is not null
  order by D.DATA_EMISSAO desc);
