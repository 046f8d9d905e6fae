drop table INTEGRACAO_RECEBIDOS;
create table INTEGRACAO_RECEBIDOS (
  COD_FILIAL_ORIGEM integer primary key,
  SEQUENCIA         integer,
  MOMENTO           bigint,
  LOTE              bigint,
  CONFIRMADO        bigint,
  PERDIDO           bigint,
  MARCA             varchar(40)
);
create table INTEGRACAO_PENDENCIAS (
  CODIGO            integer primary key,
  COD_FILIAL_ORIGEM integer,
  BASE              bigint,
  SCRIPT            blob sub_type text,
  MOTIVO            varchar(1000),
  DESDE             timestamp,
  TENTAR            FLAG
);
