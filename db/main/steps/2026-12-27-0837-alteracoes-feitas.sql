create table INTEGRACAO_FEITAS (MARCA varchar(40) primary key);
drop sequence GEN_INTEGRACAO;
