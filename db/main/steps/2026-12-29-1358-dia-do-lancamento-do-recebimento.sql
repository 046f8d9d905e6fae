alter table DUPLICATA add RECEBIDA_EM date;
