create table VERSAO_BANCO (ARQUIVO varchar(200) primary key, RESUMO char(64));
create sequence DIA_DAS_ESTATISTICAS;
