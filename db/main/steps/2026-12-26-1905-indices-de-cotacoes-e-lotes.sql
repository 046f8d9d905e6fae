-- The next number of a quote, which all branches share, and the NF-es of one batch.
create descending index COTACAO_ULTIMA on COTACAO (COD_COTACAO);
create index LOTE_NFE_IMPORTADAS_LOTE on LOTE_NFE_IMPORTADAS (COD_FILIAL, COD_LOTE, NSU);
