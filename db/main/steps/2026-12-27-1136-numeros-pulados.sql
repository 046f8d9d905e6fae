create table CTRC_PULADOS (
  CODIGO     integer,
  COD_FILIAL integer,
  primary key (COD_FILIAL, CODIGO)
);
