create sequence GEN_INTEGRACAO;
create table INTEGRACAO_SITUACAO (
  COD_FILIAL integer primary key,
  SEQUENCIA  integer,
  MOMENTO    bigint,
  LOTE       bigint,
  CONFIRMADO bigint,
  PERDIDO    bigint,
  MARCA      varchar(40)
);
insert into INTEGRACAO_SITUACAO (COD_FILIAL, SEQUENCIA)
select COD_FILIAL_ORIGEM, max(SEQUENCIA) from INTEGRACAO_RECEBIDOS group by COD_FILIAL_ORIGEM;
drop table INTEGRACAO_RECEBIDOS;
create table INTEGRACAO_PENDENCIAS (
  CODIGO            integer primary key,
  COD_FILIAL_ORIGEM integer,
  IDENTIDADE        varchar(60),
  BASE              bigint,
  SCRIPT            blob sub_type text,
  MOTIVO            varchar(1000),
  DESDE             timestamp,
  TENTAR            FLAG
);
