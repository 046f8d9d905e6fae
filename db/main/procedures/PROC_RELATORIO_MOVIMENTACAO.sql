-- The bills issued in a period, of all branches and cancelled ones included, each with its payer. A null date sets no
-- limit. Callers add conditions on the columns.
set term ^;
create or alter procedure PROC_RELATORIO_MOVIMENTACAO (INICIO date, FIM date)
returns (
  CTRC_CODIGO                  integer,
  CTRC_FILIAL                  integer,
  CTRC_DATA_EMISSAO            date,
  CTRC_VALOR_TOTAL             numeric(15, 4),
  CTRC_CIF_FOB                 varchar(3),
  CTRC_COD_TABELA              integer,
  TABELA_DESCRICAO             varchar(150),
  QUEM_PAGA                    varchar(20),
  CLIENTE_CNPJ                 varchar(20),
  CLIENTE_RAZAOSOCIAL          varchar(150),
  CTRC_CIDADE_ENTREGA          varchar(100),
  CTRC_UF_ENTREGA              varchar(2),
  CTRC_ROTA                    integer,
  ROTA_DESCRICAO               varchar(150),
  VENDEDOR_CPF                 varchar(20),
  VENDEDOR_NOME                varchar(150),
  ESPECIE_MERCADORIA_DESCRICAO varchar(100),
  DADOS_IMPRESSOS_VOLUMES      numeric(15, 4),
  DADOS_IMPRESSOS_PESO         numeric(15, 4),
  DADOS_IMPRESSOS_VALOR_NF     numeric(15, 4),
  DADOS_IMPRESSOS_ESPECIE      varchar(100)
)
as
begin
  for select
        B.CODIGO, B.COD_FILIAL, B.DATA_EMISSAO, B.VALOR_TOTAL,
        decode(B.CIF_FOB, 'C', 'CIF', 'F', 'FOB'), B.COD_TABELA, T.DESCRICAO, B.PAGADOR,
        C.CNPJ, C.RAZAOSOCIAL, B.CIDADE_ENTREGA, B.UF_ENTREGA, B.COD_ROTA, R.DESCRICAO,
        V.CPF_VENDEDOR, V.NOME, E.DESCRICAO, D.QUANTIDADE, D.PESO, D.VALOR_MERCADORIA, D.ESPECIE
      from (
        select CTRC.*, coalesce(TOMADOR_SERVICO, trim(iif(CIF_FOB = 'C', 'REMETENTE', 'DESTINARIO'))) as PAGADOR
        from CTRC
        where DATA_EMISSAO >= coalesce(:INICIO, date '0001-01-01') and DATA_EMISSAO <= coalesce(:FIM, date '9999-12-31')
      ) B
      left join CLIENTE C on C.COD_CLIENTE = B.COD_PAGADOR
      left join VENDEDOR V on V.CPF_VENDEDOR = C.CPF_VENDEDOR
      left join TABELA T on T.COD_TABELA = B.COD_TABELA
      left join ROTA R on R.COD_ROTA = B.COD_ROTA
      left join ESPECIE_MERCADORIA E on E.COD_ESPECIE_MERCADORIA = B.COD_ESPECIE_MERCADORIA
      left join CTRC_DADOS_IMPRESSOS D on D.COD_CTRC = B.CODIGO and D.COD_FILIAL_CTRC = B.COD_FILIAL
      into CTRC_CODIGO, CTRC_FILIAL, CTRC_DATA_EMISSAO, CTRC_VALOR_TOTAL,
        CTRC_CIF_FOB, CTRC_COD_TABELA, TABELA_DESCRICAO, QUEM_PAGA,
        CLIENTE_CNPJ, CLIENTE_RAZAOSOCIAL, CTRC_CIDADE_ENTREGA, CTRC_UF_ENTREGA, CTRC_ROTA, ROTA_DESCRICAO,
        VENDEDOR_CPF, VENDEDOR_NOME, ESPECIE_MERCADORIA_DESCRICAO, DADOS_IMPRESSOS_VOLUMES, DADOS_IMPRESSOS_PESO,
        DADOS_IMPRESSOS_VALOR_NF, DADOS_IMPRESSOS_ESPECIE
  do suspend;
end^
set term ;^
