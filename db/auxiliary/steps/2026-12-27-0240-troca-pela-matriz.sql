alter table SCRIPT_EXPORTACAO
  add IDENTIDADE varchar(60),
  add NUMERO bigint,
  add LOTE bigint,
  add BASE bigint,
  add COD_FILIAL_ORIGEM integer,
  add COD_FILIAL_DESTINO integer,
  add MOTIVO varchar(1000),
  add LINHAS blob sub_type text;
create descending index SCRIPT_EXPORTACAO_LOTES on SCRIPT_EXPORTACAO (LOTE);
create index SCRIPT_EXPORTACAO_IDENTIDADES on SCRIPT_EXPORTACAO (IDENTIDADE);
create descending index SCRIPT_EXPORTACAO_ULTIMO on SCRIPT_EXPORTACAO (NUMERO);
update SCRIPT_EXPORTACAO set IDENTIDADE = uuid_to_char(gen_uuid()) where JA_EXPORTADO = 'F';
create table INTEGRACAO_CODIGOS (TABELA varchar(31), CODIGO integer);
create descending index INTEGRACAO_CODIGOS_ULTIMO on INTEGRACAO_CODIGOS (TABELA, CODIGO);

-- What was packed but not sent stays, and is sent as it is.
alter table INTEGRACAO_PACOTES
  add DE bigint,
  add ATE bigint,
  add RECEBIDO bigint;
update INTEGRACAO_PACOTES set CONTEUDO = null where ENVIADO_EM is not null;
alter table INTEGRACAO_PACOTES drop ENVIADO_EM;
