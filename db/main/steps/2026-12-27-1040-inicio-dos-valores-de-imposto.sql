alter table VALORES_IMPOSTO add VALE_DESDE date;
