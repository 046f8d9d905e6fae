alter table SCRIPT_EXPORTACAO
  add LOTE bigint,
  add BASE bigint,
  add COD_FILIAL_ORIGEM integer,
  add COD_FILIAL_DESTINO integer,
  add LINHAS blob sub_type text;
create index SCRIPT_EXPORTACAO_LOTES on SCRIPT_EXPORTACAO (LOTE);
create table INTEGRACAO_CODIGOS (TABELA varchar(31), CODIGO integer);
create descending index INTEGRACAO_CODIGOS_ULTIMO on INTEGRACAO_CODIGOS (TABELA, CODIGO);
drop table INTEGRACAO_PACOTES;
create table INTEGRACAO_PACOTES (
  COD_FILIAL_DESTINO integer,
  SEQUENCIA          integer,
  DE                 bigint,
  ATE                bigint,
  RECEBIDO           bigint,
  primary key (COD_FILIAL_DESTINO, SEQUENCIA)
);
