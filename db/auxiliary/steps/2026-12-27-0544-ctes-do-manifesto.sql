-- Who shares the manifests shares what they declared.
insert into INTEGRACAO_TABELAS_EXPORTAR (NOME_TABELA)
select 'MANIFESTO_CTE' from INTEGRACAO_TABELAS_EXPORTAR where NOME_TABELA = 'MANIFESTO';
