alter table INTEGRACAO_PACOTES add DIA date;
