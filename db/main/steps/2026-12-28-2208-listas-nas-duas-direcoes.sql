-- A second click on a column's title turns its order round: an index is walked in one direction only, and without one
-- the server sorts whole rows before it gives the first.
create descending index CLIENTE_CNPJ_DESC on CLIENTE (CNPJ);
create descending index CLIENTE_RAZAOSOCIAL_DESC on CLIENTE (RAZAOSOCIAL);
create descending index CLIENTE_NOMEFANTASIA_DESC on CLIENTE (NOMEFANTASIA);
create descending index CLIENTE_CIDADE_DESC on CLIENTE (ENDERECO_ENTREGA_CIDADE);
create descending index CLIENTE_TELEFONE1_DESC on CLIENTE (TELEFONE1);
create descending index CLIENTE_EMAIL_PARA_CTE_DESC on CLIENTE (EMAIL_PARA_CTE);
create descending index DUPLICATA_VENCIMENTO_DESC on DUPLICATA (DATA_VENCIMENTO);
create descending index DUPLICATA_PAGAMENTO_DESC on DUPLICATA (DATA_PAGAMENTO);
create descending index DUPLICATA_NOME_CLIENTE_DESC on DUPLICATA (NOME_CLIENTE);
create descending index DUPLICATA_CNPJ_DESC on DUPLICATA (CNPJ);
create descending index DUPLICATA_NOSSO_NUMERO_DESC on DUPLICATA (NOSSO_NUMERO);
create descending index DUPLICATA_IDENTIFICADOR_DESC on DUPLICATA (IDENTIFICADOR);
create descending index MANIFESTO_DATA_VIAGEM_DESC on MANIFESTO (DATA_VIAGEM);
create index MANIFESTO_CHAVE on MANIFESTO (CHAVE_ACESSO);
create index CONTAS_FINANCEIRO_DESCRICAO on CONTAS_FINANCEIRO (DESCRICAO);
create index CONTAS_FINANCEIRO_VALOR on CONTAS_FINANCEIRO (VALOR_A_PAGAR);
create descending index CONTAS_FINANCEIRO_VENCIM_DESC on CONTAS_FINANCEIRO (COD_FILIAL, DATA_VENCIMENTO);
