-- Who shares the sellers or the customers shares the commissions that they had.
insert into INTEGRACAO_TABELAS_EXPORTAR (NOME_TABELA)
select trim(NOME_TABELA) || '_COMISSAO' from INTEGRACAO_TABELAS_EXPORTAR where NOME_TABELA in ('VENDEDOR', 'CLIENTE');
