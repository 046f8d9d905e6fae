alter table DUPLICATA add PERCENTUAL_COMISSAO numeric(15, 4);
