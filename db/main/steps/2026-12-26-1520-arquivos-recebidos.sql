create table INTEGRACAO_RECEBIDOS (
  COD_FILIAL_ORIGEM integer,
  SEQUENCIA         integer,
  SELO              varchar(64),
  RECEBIDO_EM       timestamp,
  primary key (COD_FILIAL_ORIGEM, SEQUENCIA)
);
