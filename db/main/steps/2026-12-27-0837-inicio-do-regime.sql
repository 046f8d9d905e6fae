alter table REGISTRO add REGIME_DESDE date;
create table REGIME_ANTERIOR (
  DESDE                    date primary key,
  CODIGO_REGIME_TRIBUTACAO integer references REGIME_TRIBUTACAO
);
