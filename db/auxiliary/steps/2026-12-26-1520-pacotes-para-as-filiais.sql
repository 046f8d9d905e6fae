create table INTEGRACAO_PACOTES (
  COD_FILIAL_DESTINO integer,
  SEQUENCIA          integer,
  CONTEUDO           blob sub_type binary,
  ENVIADO_EM         timestamp,
  primary key (COD_FILIAL_DESTINO, SEQUENCIA)
);
create index SCRIPT_EXPORTACAO_PENDENTES on SCRIPT_EXPORTACAO (JA_EXPORTADO);
