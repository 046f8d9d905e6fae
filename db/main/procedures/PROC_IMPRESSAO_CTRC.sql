-- What the pre-printed forms show of a bill: the parties as they were when it was written, cargo, freight and tax.
set term ^;
create or alter procedure PROC_IMPRESSAO_CTRC (COD_CTRC integer, COD_FILIAL integer)
returns (
  NUMERO_CTRC                 integer,
  DESCRICAO_CFOP              varchar(500),
  COD_CFOP                    integer,
  REMETENTE_NOME              varchar(150),
  REMETENTE_ENDERECO          varchar(300),
  REMETENTE_BAIRRO            varchar(100),
  REMETENTE_MUNICIPIO         varchar(100),
  REMETENTE_UF                varchar(2),
  REMETENTE_CEP               varchar(10),
  REMETENTE_CNPJ              varchar(20), -- never null, like the recipient's: the callers join it to the name
  REMETENTE_INSCR_ESTADUAL    varchar(30),
  REMETENTE_FONE              varchar(20),
  DESTINATARIO_NOME           varchar(150),
  DESTINATARIO_ENDERECO       varchar(300),
  DESTINATARIO_BAIRRO         varchar(100),
  DESTINATARIO_MUNICIPIO      varchar(100),
  DESTINATARIO_UF             varchar(2),
  DESTINATARIO_CEP            varchar(10),
  DESTINATARIO_CNPJ           varchar(20),
  DESTINATARIO_INSCR_ESTADUAL varchar(30),
  DESTINATARIO_FONE           varchar(20),
  CONSIGNATARIO_NOME          varchar(150),
  CONSIGNATARIO_ENDERECO      varchar(300),
  CONSIGNATARIO_MUNICIPIO     varchar(100),
  CONSIGNATARIO_UF            varchar(2),
  CONSIGNATARIO_FONE          varchar(20),
  CONSIGNATARIO_CALCULADO_ATE varchar(100),
  CIF_FOB                     char(1),
  REDESPACHO_FRETE            char(1),
  REDESPACHO_EMPRESA          varchar(150),
  REDESPACHO_ENDERECO         varchar(300),
  REDESPACHO_MUNICIPIO        varchar(100),
  REDESPACHO_UF               varchar(2),
  REDESPACHO_CNPJ             varchar(20),
  REDESPACHO_FONE             varchar(20),
  REDESPACHO_NUM_CONHECIMENTO varchar(30),
  NATUREZA_CARGA              varchar(100),
  QUANTIDADE                  numeric(15, 4),
  ESPECIE                     varchar(100),
  PESO                        numeric(15, 4),
  PESO_CUBADO                 numeric(15, 4),
  NUM_NOTA_FISCAL             blob sub_type text,
  VALOR_MERCADORIA            numeric(15, 4),
  MARCA_DE_ATENTIMENTO        varchar(100), -- no source
  FRETE_CAMPO1                numeric(15, 4),
  FRETE_CAMPO2                numeric(15, 4),
  FRETE_CAMPO3                numeric(15, 4),
  FRETE_CAMPO4                numeric(15, 4),
  FRETE_CAMPO5                numeric(15, 4),
  FRETE_CAMPO6                numeric(15, 4),
  VALOR_OUTROS                numeric(15, 4),
  FRETE_TOTAL                 numeric(15, 4),
  BASE_CALCULO                numeric(15, 4),
  ALIQUOTA                    numeric(15, 4),
  VALOR_ICMS                  numeric(15, 4),
  IMPOSTO_TEXTO_IMPRESSAO     blob sub_type text,
  CIDADE_COLETA               varchar(100),
  CIDADE_ENTREGA              varchar(100),
  ROTA                        varchar(150),
  TIPO_CALCULO                char(1),
  TABELA_CALCULO              integer,
  COD_TABELA_PROMOCAO         integer,
  OBS                         blob sub_type text,
  DIGITADOR                   varchar(150)
)
as
declare function ENDERECO (RUA varchar(150), NUMERO varchar(20), COMPLEMENTO varchar(100)) returns varchar(300)
as
begin
  return trim(coalesce(RUA, '') || ' ' || coalesce(trim(NUMERO), '') || ' ' || coalesce(trim(COMPLEMENTO), ''));
end
begin
  select
    B.CODIGO, F.DESCRICAO, B.COD_CFOP, B.CIF_FOB, B.REDESPACHO_FRETE, B.REDESPACHO_NUM_CONHECIMENTO,
    B.CONSIGNATARIO_CALCULADO_ATE, B.PESO_CUBADO, B.VALOR_OUTROS, B.VALOR_TOTAL, B.BASE_CALCULO, B.ALIQUOTA,
    B.VALOR_ICMS, B.IMPOSTO_TEXTO_IMPRESSAO, B.CIDADE_COLETA, B.CIDADE_ENTREGA, R.DESCRICAO,
    B.TIPO_CALCULO, B.COD_TABELA, B.COD_TABELA_PROMOCAO, B.OBS, U.NOME
  from CTRC B
  left join CFOP F on F.COD_CFOP = B.COD_CFOP
  left join ROTA R on R.COD_ROTA = B.COD_ROTA
  left join USUARIO U on U.COD_USUARIO = B.COD_USUARIO
  where B.CODIGO = :COD_CTRC and B.COD_FILIAL = :COD_FILIAL
  into
    NUMERO_CTRC, DESCRICAO_CFOP, COD_CFOP, CIF_FOB, REDESPACHO_FRETE, REDESPACHO_NUM_CONHECIMENTO,
    CONSIGNATARIO_CALCULADO_ATE, PESO_CUBADO, VALOR_OUTROS, FRETE_TOTAL, BASE_CALCULO, ALIQUOTA,
    VALOR_ICMS, IMPOSTO_TEXTO_IMPRESSAO, CIDADE_COLETA, CIDADE_ENTREGA, ROTA,
    TIPO_CALCULO, TABELA_CALCULO, COD_TABELA_PROMOCAO, OBS, DIGITADOR;
  if (row_count = 0) then exit;

  for select * from CTRC_DADOS_IMPRESSOS
      where COD_CTRC = :COD_CTRC and COD_FILIAL_CTRC = :COD_FILIAL
      as cursor D
  do begin
    REMETENTE_NOME = D.REMETENTE_NOME;
    REMETENTE_ENDERECO = ENDERECO(D.REMETENTE_ENDERECO, D.REMETENTE_END_NUMERO, D.REMETENTE_END_COMPLEMENTO);
    REMETENTE_BAIRRO = D.REMETENTE_BAIRRO;
    REMETENTE_MUNICIPIO = D.REMETENTE_MUNICIPIO;
    REMETENTE_UF = D.REMETENTE_UF;
    REMETENTE_CEP = D.REMETENTE_CEP;
    REMETENTE_CNPJ = D.REMETENTE_CNPJ;
    REMETENTE_INSCR_ESTADUAL = D.REMETENTE_INSCR_ESTADUAL;
    REMETENTE_FONE = D.REMETENTE_FONE;

    DESTINATARIO_NOME = D.DESTINATARIO_NOME;
    DESTINATARIO_ENDERECO =
      ENDERECO(D.DESTINATARIO_ENDERECO, D.DESTINATARIO_END_NUMERO, D.DESTINATARIO_END_COMPLEMENTO);
    DESTINATARIO_BAIRRO = D.DESTINATARIO_BAIRRO;
    DESTINATARIO_MUNICIPIO = D.DESTINATARIO_MUNICIPIO;
    DESTINATARIO_UF = D.DESTINATARIO_UF;
    DESTINATARIO_CEP = D.DESTINATARIO_CEP;
    DESTINATARIO_CNPJ = D.DESTINATARIO_CNPJ;
    DESTINATARIO_INSCR_ESTADUAL = D.DESTINATARIO_INSCR_ESTADUAL;
    DESTINATARIO_FONE = D.DESTINATARIO_FONE;

    CONSIGNATARIO_NOME = D.CONSIGNATARIO_NOME;
    CONSIGNATARIO_ENDERECO =
      ENDERECO(D.CONSIGNATARIO_ENDERECO, D.CONSIGNATARIO_END_NUMERO, D.CONSIGNATARIO_END_COMPLEMENTO);
    CONSIGNATARIO_MUNICIPIO = D.CONSIGNATARIO_MUNICIPIO;
    CONSIGNATARIO_UF = D.CONSIGNATARIO_UF;
    CONSIGNATARIO_FONE = D.CONSIGNATARIO_FONE;

    REDESPACHO_EMPRESA = D.REDESPACHO_EMPRESA;
    REDESPACHO_ENDERECO = ENDERECO(D.REDESPACHO_ENDERECO, D.REDESPACHO_END_NUMERO, D.REDESPACHO_END_COMPLEMENTO);
    REDESPACHO_MUNICIPIO = D.REDESPACHO_MUNICIPIO;
    REDESPACHO_UF = D.REDESPACHO_UF;
    REDESPACHO_CNPJ = D.REDESPACHO_CNPJ;
    REDESPACHO_FONE = D.REDESPACHO_FONE;

    NATUREZA_CARGA = D.NATUREZA_CARGA;
    QUANTIDADE = D.QUANTIDADE;
    ESPECIE = D.ESPECIE;
    PESO = D.PESO;
    VALOR_MERCADORIA = D.VALOR_MERCADORIA;
  end
  REMETENTE_CNPJ = coalesce(REMETENTE_CNPJ, '');
  DESTINATARIO_CNPJ = coalesce(DESTINATARIO_CNPJ, '');

  select list(NUM_NOTA, ', ')
  from (
    select NUM_NOTA from NOTAS_FISCAIS_CTRC
    where COD_CTRC = :COD_CTRC and COD_FILIAL_CTRC = :COD_FILIAL
    order by CODIGO
  )
  into NUM_NOTA_FISCAL;

  -- What has no place of its own on the forms is among the other values.
  select
    coalesce(sum(iif(I.ORDEM_IMPRESSAO between 1 and 6, 0, C.VALOR)), :VALOR_OUTROS),
    sum(iif(I.ORDEM_IMPRESSAO = 1, C.VALOR, 0)), sum(iif(I.ORDEM_IMPRESSAO = 2, C.VALOR, 0)),
    sum(iif(I.ORDEM_IMPRESSAO = 3, C.VALOR, 0)), sum(iif(I.ORDEM_IMPRESSAO = 4, C.VALOR, 0)),
    sum(iif(I.ORDEM_IMPRESSAO = 5, C.VALOR, 0)), sum(iif(I.ORDEM_IMPRESSAO = 6, C.VALOR, 0))
  from CTRC_COMPOSICAO C
  left join ITENS_CTRC I on I.COD_ITEM_CTRC = C.COD_ITEM_CTRC
  where C.COD_CTRC = :COD_CTRC and C.COD_FILIAL = :COD_FILIAL
  into VALOR_OUTROS, FRETE_CAMPO1, FRETE_CAMPO2, FRETE_CAMPO3, FRETE_CAMPO4, FRETE_CAMPO5, FRETE_CAMPO6;

  suspend;
end^
set term ;^
