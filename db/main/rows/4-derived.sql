-- Rows made from others.

insert into CUBAGEM_VARIACAO (COD_CUBAGEM_VARIACAO, VALOR) values (next value for GEN_CUBAGEM_VARIACAO, 167);
insert into CUBAGEM_VARIACAO (COD_CUBAGEM_VARIACAO, VALOR) values (next value for GEN_CUBAGEM_VARIACAO, 250);
insert into CUBAGEM_VARIACAO (COD_CUBAGEM_VARIACAO, VALOR) values (next value for GEN_CUBAGEM_VARIACAO, 300);

-- What stays editable once a bill is issued: all that its form offers. Transmitted bills are guarded apart.
insert into CTRC_CAMPOS_APTOS_CORRECAO (CODIGO, NOME_CAMPO, DESCRICAO_CAMPO)
select next value for GEN_CTRC_CAMPOS_APTOS_CORRECAO, trim(RDB$FIELD_NAME), cast(RDB$DESCRIPTION as varchar(100))
from RDB$RELATION_FIELDS
where RDB$RELATION_NAME = 'CTRC' and RDB$FIELD_NAME in (
  'TIPO_CTRC', 'TIPO_SERVICO', 'DATA_EMISSAO', 'COD_CFOP', 'OBS', 'OBS_NAO_IMPRESSO', 'OBS_LIVRO_REGISTRO',
  'COD_CLIENTE_ORIGEM', 'COD_CLIENTE_DESTINO', 'COD_CONSIGNATARIO', 'CONSIGNATARIO_FRETE', 'COD_EXPEDIDOR',
  'COD_REDESPACHO', 'COD_CLIENTE_REDESPACHO', 'FATURAR_PARA_REDESPACHO', 'REDESPACHO_FRETE', 'TOMADOR_SERVICO', 'CIF_FOB',
  'COD_ROTA', 'CIDADE_COLETA', 'COD_IBGE_CIDADE_COLETA', 'UF_COLETA',
  'CIDADE_ENTREGA', 'COD_IBGE_CIDADE_ENTREGA', 'UF_ENTREGA',
  'COD_ESPECIE_MERCADORIA', 'PESO_CUBADO', 'COD_TABELA', 'VALOR_TOTAL', 'VALOR_OUTROS', 'DESCONTO_PARA_DUPLICATA',
  'CTRC_NAO_SEGURADO', 'CTRC_NAO_SEGURADO_MOTIVO', 'CTRC_NAO_SEGURADO_OBS',
  'ANULAR_COD', 'ANULAR_CHAVE', 'ANULAR_DATA', 'ANULAR_TOMADOR', 'CHAVE_ANULACAO', 'CTRC_DOC_ANTERIOR_CHAVE',
  'CTRC_DOC_ANTERIOR_CNPJ', 'CTRC_DOC_ANTERIOR_IE', 'CTRC_DOC_ANTERIOR_UF', 'CTRC_DOC_ANTERIOR_NOME')
order by RDB$FIELD_POSITION;

-- What stays editable once an invoice is at the bank.
insert into DUPLICATA_CAMPOS_ALTERACAO (CODIGO, NOME_CAMPO, DESCRICAO_CAMPO)
select next value for GEN_DUPLICATA_CAMPO_ALTERACAO, trim(RDB$FIELD_NAME), cast(RDB$DESCRIPTION as varchar(100))
from RDB$RELATION_FIELDS
where RDB$RELATION_NAME = 'DUPLICATA' and RDB$FIELD_NAME in ('TELEFONE', 'IDENTIFICADOR')
order by RDB$FIELD_POSITION;

-- Tax situations: where goods come from and how they are taxed. 000 is the usual one.
insert into CST (CODIGO, DESCRICAO)
select O.CODIGO || T.CODIGO, trim(O.TEXTO) || ' - ' || trim(T.TEXTO)
from (
  select '0' as CODIGO, 'Nacional' as TEXTO from RDB$DATABASE
  union all select '1', 'Estrangeira, importação direta' from RDB$DATABASE
  union all select '2', 'Estrangeira, adquirida no mercado interno' from RDB$DATABASE
  union all select '3', 'Nacional, conteúdo de importação acima de 40 %' from RDB$DATABASE
  union all select '4', 'Nacional, processos produtivos básicos' from RDB$DATABASE
  union all select '5', 'Nacional, conteúdo de importação até 40 %' from RDB$DATABASE
  union all select '6', 'Estrangeira, importação direta, sem similar nacional' from RDB$DATABASE
  union all select '7', 'Estrangeira, mercado interno, sem similar nacional' from RDB$DATABASE
  union all select '8', 'Nacional, conteúdo de importação acima de 70 %' from RDB$DATABASE
) O
cross join (
  select '00' as CODIGO, 'Tributada integralmente' as TEXTO from RDB$DATABASE
  union all select '10', 'Tributada e com cobrança do ICMS por substituição tributária' from RDB$DATABASE
  union all select '20', 'Com redução de base de cálculo' from RDB$DATABASE
  union all select '30', 'Isenta ou não tributada e com cobrança do ICMS por substituição tributária' from RDB$DATABASE
  union all select '40', 'Isenta' from RDB$DATABASE
  union all select '41', 'Não tributada' from RDB$DATABASE
  union all select '50', 'Suspensão' from RDB$DATABASE
  union all select '51', 'Diferimento' from RDB$DATABASE
  union all select '60', 'ICMS cobrado anteriormente por substituição tributária' from RDB$DATABASE
  union all select '70', 'Com redução de base de cálculo e cobrança do ICMS por substituição tributária' from RDB$DATABASE
  union all select '02', 'Tributação monofásica própria sobre combustíveis' from RDB$DATABASE
  union all select '15', 'Tributação monofásica própria e com responsabilidade pela retenção sobre combustíveis'
    from RDB$DATABASE
  union all select '53', 'Tributação monofásica sobre combustíveis com recolhimento diferido' from RDB$DATABASE
  union all select '61', 'Tributação monofásica sobre combustíveis cobrada anteriormente' from RDB$DATABASE
  union all select '90', 'Outras' from RDB$DATABASE
) T;
