create table VERSAO_BANCO (ARQUIVO varchar(200) primary key, RESUMO char(64));
create sequence DIA_DAS_ESTATISTICAS;

-- The templates that every database had so far, to tell them from those that users changed.
insert into VERSAO_BANCO (ARQUIVO, RESUMO)
values ('main/reports/CARTA_CORRECAO_CTRC.xml', 'b7138ae406d880599538673ffbd5ff0d68fd75a986d4feea5b7caa91e98155cb');
insert into VERSAO_BANCO (ARQUIVO, RESUMO)
values ('main/reports/COLETA_MERCADORIA.xml', 'a075d4905546f1763f8f424c4c40d3978697989b32c93c501ce602dbf7361991');
insert into VERSAO_BANCO (ARQUIVO, RESUMO)
values ('main/reports/IMPRESSAO_MANIFESTO.xml', '9d98e882b57673713b238e82d6ae0892d41ef6df4f7f297f2a31e6e1791870e1');
