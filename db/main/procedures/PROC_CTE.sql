-- All that the electronic document of a bill needs, in one row, also before the document exists. Freight components,
-- shipper's invoices and goods types are read from their own tables.
set term ^;
create or alter procedure PROC_CTE (NUMERO integer, FILIAL integer)
returns (
  -- the bill
  CTRC_CODIGO                     integer,
  CTRC_FILIAL                     integer,
  CTRC_CCT                        integer, -- 0: the caller draws one
  CTRC_COD_CFOP                   integer,
  CTRC_NATUREZA_OPERACAO          varchar(500),
  CTRC_CIF_FOB                    char(1),
  CTRC_MODELO                     integer,
  CTRC_SERIE                      varchar(5),
  CTRC_DATA_EMISSAO               timestamp,
  CTRC_TIPO_CTRC                  varchar(20),
  CTRC_TIPO_SERVICO               varchar(60),
  CTRC_TOMA_SERVICO               varchar(20),
  CTRC_CHAVE_ACESSO               varchar(60),
  CTRC_CHAVE_ACESSO_CTE_COMPLEMEN varchar(60),
  CTRC_ANULAR_CHAVE               varchar(60),
  CTRC_ANULAR_DATA                date,
  CTRC_ANULAR_TOMADOR             varchar(20),
  CHAVE_ANULACAO                  varchar(60),
  CTRC_COLETA_COD_IBGE_CIDADE     varchar(7),
  CTRC_COLETA_NOME_CIDADE         varchar(100),
  CTRC_COLETA_UF                  varchar(2),
  CTRC_ENTREGA_COD_IBGE_CIDADE    varchar(7),
  CTRC_ENTREGA_NOME_CIDADE        varchar(100),
  CTRC_ENTREGA_UF                 varchar(2),
  CTRC_OBS_TRANSPORTE             varchar(100), -- this and the next have no source, nor have the flow and the date
  CTRC_OBS_SERVICO                varchar(100),
  CTRC_USUARIO_EMISSOR            varchar(150),
  CTRC_FLUXO_ORIGEM               varchar(100),
  CTRC_FLUXO_PASSAGEM             varchar(100),
  CTRC_FLUXO_DESTINO              varchar(100),
  CTRC_FLUXO_CODIGO               varchar(100),
  CTRC_DATA_PREVISTA              date,
  CTRC_OBS                        blob sub_type text,
  TRANS_TIPO_REGIME               varchar(100),
  IMPOSTO_TEXTO_IMPRESSAO         blob sub_type text,
  -- the issuing branch
  TRANS_CNPJ                      varchar(20),
  TRANS_INSCR_ESTADUAL            varchar(30),
  TRANS_NOME                      varchar(150),
  TRANS_FANTASIA                  varchar(100),
  TRANS_END_LOGRADOURO            varchar(150),
  TRANS_END_NUMERO                varchar(20),
  TRANS_END_COMPLEMENTO           varchar(100),
  TRANS_END_BAIRRO                varchar(100),
  TRANS_END_COD_IBGE_CIDADE       varchar(7),
  TRANS_END_CIDADE                varchar(100),
  TRANS_END_CEP                   varchar(10),
  TRANS_END_UF                    varchar(2),
  TRANS_END_COD_UF                integer,
  TRANS_TELEFONE                  varchar(20),
  -- sender
  REM_NOME                        varchar(150),
  REM_FANTASIA                    varchar(150),
  REM_END_LOGRADOURO              varchar(150),
  REM_END_NUMERO                  varchar(20),
  REM_END_COMPLEMENTO             varchar(100),
  REM_END_BAIRRO                  varchar(100),
  REM_END_COD_IBGE_CIDADE         varchar(7),
  REM_END_NOME_CIDADE             varchar(100),
  REM_END_CEP                     varchar(10),
  REM_END_UF                      varchar(2),
  REM_END_COD_BACEN_PAIS          varchar(5),
  REM_END_NOME_PAIS               varchar(100),
  REM_CNPJ                        varchar(20),
  REM_INSCR_ESTADUAL              varchar(30),
  REM_TELEFONE                    varchar(20),
  -- recipient
  DEST_NOME                       varchar(150),
  DEST_END_LOGRADOURO             varchar(150),
  DEST_END_NUMERO                 varchar(20),
  DEST_END_COMPLEMENTO            varchar(100),
  DEST_END_BAIRRO                 varchar(100),
  DEST_END_COD_IBGE_CIDADE        varchar(7),
  DEST_END_NOME_CIDADE            varchar(100),
  DEST_END_CEP                    varchar(10),
  DEST_END_UF                     varchar(2),
  DEST_END_COD_BACEN_PAIS         varchar(5),
  DEST_END_NOME_PAIS              varchar(100),
  DEST_CNPJ                       varchar(20),
  DEST_INSCR_ESTADUAL             varchar(30),
  DEST_TELEFONE                   varchar(20),
  -- dispatcher: the redispatch party
  EXPED_NOME                      varchar(150),
  EXPED_END_LOGRADOURO            varchar(150),
  EXPED_END_NUMERO                varchar(20),
  EXPED_END_COMPLEMENTO           varchar(100),
  EXPED_END_BAIRRO                varchar(100),
  EXPED_END_COD_IBGE_CIDADE       varchar(7),
  EXPED_END_NOME_CIDADE           varchar(100),
  EXPED_END_CEP                   varchar(10),
  EXPED_END_UF                    varchar(2),
  EXPED_END_COD_BACEN_PAIS        varchar(5),
  EXPED_NOME_PAIS                 varchar(100),
  EXPED_CNPJ                      varchar(20),
  EXPED_INSCR_ESTADUAL            varchar(30),
  EXPED_TELEFONE                  varchar(20),
  -- receiver: the consignee
  RECEB_NOME                      varchar(150),
  RECEB_END_LOGRADOURO            varchar(150),
  RECEB_END_NUMERO                varchar(20),
  RECEB_END_COMPLEMENTO           varchar(100),
  RECEB_END_BAIRRO                varchar(100),
  RECEB_END_COD_IBGE_CIDADE       varchar(7),
  RECEB_END_NOME_CIDADE           varchar(100),
  RECEB_END_CEP                   varchar(10),
  RECEB_END_UF                    varchar(2),
  RECEB_END_COD_PAIS              varchar(5),
  RECEB_END_NOME_PAIS             varchar(100),
  RECEB_CNPJ                      varchar(20),
  RECEB_INSCR_ESTADUAL            varchar(30),
  RECEB_TELEFONE                  varchar(20),
  -- values, cargo and the rest
  FRETE_TOTAL                     numeric(15, 4),
  CTRC_CST                        varchar(2),
  CTRC_BASE_CALCULO               numeric(15, 4),
  CTRC_ALIQUOTA_ICMS              numeric(15, 4),
  CTRC_VALOR_ICMS                 numeric(15, 4),
  CTRC_TOTAL_NOTAS                numeric(15, 4),
  ESPECIE                         varchar(100),
  NATUREZA_CARGA                  varchar(100),
  PESO                            numeric(15, 4),
  QUANTIDADE                      numeric(15, 4),
  SEGURADORA_NOME                 varchar(150), -- empty: no insurance group
  SEGURADORA_APOLICE              varchar(60),
  SEGURADORA_AVERBACAO            varchar(60), -- no source
  CTRC_DOC_ANTERIOR_CHAVE         varchar(60),
  CTRC_DOC_ANTERIOR_CNPJ          varchar(20),
  CTRC_DOC_ANTERIOR_IE            varchar(30),
  CTRC_DOC_ANTERIOR_UF            varchar(2),
  CTRC_DOC_ANTERIOR_NOME          varchar(150),
  CONTABILIDADE_CNPJ              varchar(20)
)
as
-- The central bank's code of a country; Brazil's for one that has no row.
declare function BACEN (COD_PAIS integer) returns varchar(5)
as
begin
  return coalesce((select COD_BACEN from PAIS where PAIS.COD_PAIS = :COD_PAIS), '1058');
end

declare NAO_SEGURADO char(1);
begin
  for select * from CTRC
      where CODIGO = :NUMERO and COD_FILIAL = :FILIAL
      as cursor B
  do begin
    CTRC_CODIGO = B.CODIGO;
    CTRC_FILIAL = B.COD_FILIAL;
    CTRC_CCT = coalesce(B.CCT, 0);
    CTRC_COD_CFOP = B.COD_CFOP;
    CTRC_NATUREZA_OPERACAO = (select trim(left(replace(DESCRICAO, 'estabelecimento', 'estab.'), 60)) -- what fits
                              from CFOP where COD_CFOP = :B.COD_CFOP);
    CTRC_CIF_FOB = B.CIF_FOB;
    CTRC_MODELO = B.MODELO;
    CTRC_SERIE = B.SERIE_CTRC;
    -- The hour of the registration is that of the issue only while both are on one day.
    CTRC_DATA_EMISSAO = B.DATA_EMISSAO + coalesce(B.HORA_EMISSAO,
      iif(B.DATA_EMISSAO = B.DATA_CADASTRO, B.HORA_CADASTRO, null), time '00:00');
    CTRC_TIPO_CTRC = B.TIPO_CTRC;
    CTRC_TIPO_SERVICO = B.TIPO_SERVICO;
    CTRC_TOMA_SERVICO = B.TOMADOR_SERVICO;
    CTRC_CHAVE_ACESSO = B.CHAVE_ACESSO;
    CTRC_CHAVE_ACESSO_CTE_COMPLEMEN = B.CHAVE_ACESSO_CTE_COMPLEMENTADO;
    CTRC_ANULAR_CHAVE = B.ANULAR_CHAVE;
    CTRC_ANULAR_DATA = B.ANULAR_DATA;
    CTRC_ANULAR_TOMADOR = B.ANULAR_TOMADOR;
    CHAVE_ANULACAO = B.CHAVE_ANULACAO;
    CTRC_COLETA_COD_IBGE_CIDADE = B.COD_IBGE_CIDADE_COLETA;
    CTRC_COLETA_NOME_CIDADE = B.CIDADE_COLETA;
    CTRC_COLETA_UF = B.UF_COLETA;
    CTRC_ENTREGA_COD_IBGE_CIDADE = B.COD_IBGE_CIDADE_ENTREGA;
    CTRC_ENTREGA_NOME_CIDADE = B.CIDADE_ENTREGA;
    CTRC_ENTREGA_UF = B.UF_ENTREGA;
    CTRC_USUARIO_EMISSOR = (select NOME from USUARIO where COD_USUARIO = :B.COD_USUARIO);
    CTRC_OBS = B.OBS;
    IMPOSTO_TEXTO_IMPRESSAO = B.IMPOSTO_TEXTO_IMPRESSAO;
    FRETE_TOTAL = B.VALOR_TOTAL;
    CTRC_BASE_CALCULO = B.BASE_CALCULO;
    CTRC_ALIQUOTA_ICMS = B.ALIQUOTA;
    CTRC_VALOR_ICMS = B.VALOR_ICMS;
    NAO_SEGURADO = B.CTRC_NAO_SEGURADO;
    CTRC_DOC_ANTERIOR_CHAVE = B.CTRC_DOC_ANTERIOR_CHAVE;
    CTRC_DOC_ANTERIOR_CNPJ = B.CTRC_DOC_ANTERIOR_CNPJ;
    CTRC_DOC_ANTERIOR_IE = B.CTRC_DOC_ANTERIOR_IE;
    CTRC_DOC_ANTERIOR_UF = B.CTRC_DOC_ANTERIOR_UF;
    CTRC_DOC_ANTERIOR_NOME = B.CTRC_DOC_ANTERIOR_NOME;
  end
  if (CTRC_CODIGO is null) then exit;

  TRANS_TIPO_REGIME = (select DESCRICAO from REGIME_TRIBUTACAO
                       where CODIGO_REGIME_TRIBUTACAO = REGIME_EM(:CTRC_DATA_EMISSAO));
  CTRC_CST = CST_DO_FRETE(CTRC_BASE_CALCULO, CTRC_ALIQUOTA_ICMS, CTRC_DATA_EMISSAO);

  select
    F.CNPJ, F.INSCRICAO, F.RAZAO_SOCIAL, F.APELIDO, F.LOGRADOURO, F.NUMERO, F.COMPLEMENTO, F.BAIRRO,
    F.ENDERECO_CIDADE_IBGE, F.CIDADE, F.CEP, U.DESCRICAO, U.COD_UF_IBGE, F.TELEFONE1
  from FILIAL F
  left join UF U on U.COD_UF = F.COD_UF
  where F.COD_FILIAL = :FILIAL
  into
    TRANS_CNPJ, TRANS_INSCR_ESTADUAL, TRANS_NOME, TRANS_FANTASIA, TRANS_END_LOGRADOURO, TRANS_END_NUMERO,
    TRANS_END_COMPLEMENTO, TRANS_END_BAIRRO,
    TRANS_END_COD_IBGE_CIDADE, TRANS_END_CIDADE, TRANS_END_CEP, TRANS_END_UF, TRANS_END_COD_UF, TRANS_TELEFONE;

  for select * from CTRC_DADOS_IMPRESSOS
      where COD_CTRC = :NUMERO and COD_FILIAL_CTRC = :FILIAL
      as cursor D
  do begin
    REM_NOME = D.REMETENTE_NOME;
    REM_FANTASIA = (select NOMEFANTASIA from CLIENTE where COD_CLIENTE = :D.COD_REMETENTE);
    REM_END_LOGRADOURO = D.REMETENTE_ENDERECO;
    REM_END_NUMERO = D.REMETENTE_END_NUMERO;
    REM_END_COMPLEMENTO = D.REMETENTE_END_COMPLEMENTO;
    REM_END_BAIRRO = D.REMETENTE_BAIRRO;
    REM_END_COD_IBGE_CIDADE = D.REMETENTE_COD_MUNICIPIO;
    REM_END_NOME_CIDADE = D.REMETENTE_MUNICIPIO;
    REM_END_CEP = D.REMETENTE_CEP;
    REM_END_UF = D.REMETENTE_UF;
    REM_END_COD_BACEN_PAIS = BACEN(D.REMETENTE_COD_PAIS);
    REM_END_NOME_PAIS = D.REMETENTE_NOME_PAIS;
    REM_CNPJ = D.REMETENTE_CNPJ;
    REM_INSCR_ESTADUAL = D.REMETENTE_INSCR_ESTADUAL;
    REM_TELEFONE = D.REMETENTE_FONE;

    DEST_NOME = D.DESTINATARIO_NOME;
    DEST_END_LOGRADOURO = D.DESTINATARIO_ENDERECO;
    DEST_END_NUMERO = D.DESTINATARIO_END_NUMERO;
    DEST_END_COMPLEMENTO = D.DESTINATARIO_END_COMPLEMENTO;
    DEST_END_BAIRRO = D.DESTINATARIO_BAIRRO;
    DEST_END_COD_IBGE_CIDADE = D.DESTINATARIO_COD_MUNICIPIO;
    DEST_END_NOME_CIDADE = D.DESTINATARIO_MUNICIPIO;
    DEST_END_CEP = D.DESTINATARIO_CEP;
    DEST_END_UF = D.DESTINATARIO_UF;
    DEST_END_COD_BACEN_PAIS = BACEN(D.DESTINATARIO_COD_PAIS);
    DEST_END_NOME_PAIS = D.DESTINATARIO_NOME_PAIS;
    DEST_CNPJ = D.DESTINATARIO_CNPJ;
    DEST_INSCR_ESTADUAL = D.DESTINATARIO_INSCR_ESTADUAL;
    DEST_TELEFONE = D.DESTINATARIO_FONE;

    EXPED_NOME = D.REDESPACHO_EMPRESA;
    EXPED_END_LOGRADOURO = D.REDESPACHO_ENDERECO;
    EXPED_END_NUMERO = D.REDESPACHO_END_NUMERO;
    EXPED_END_COMPLEMENTO = D.REDESPACHO_END_COMPLEMENTO;
    EXPED_END_BAIRRO = D.REDESPACHO_BAIRRO;
    EXPED_END_COD_IBGE_CIDADE = D.REDESPACHO_COD_MUNICIPIO;
    EXPED_END_NOME_CIDADE = D.REDESPACHO_MUNICIPIO;
    EXPED_END_CEP = D.REDESPACHO_CEP;
    EXPED_END_UF = D.REDESPACHO_UF;
    EXPED_END_COD_BACEN_PAIS = BACEN(D.REDESPACHO_COD_PAIS);
    EXPED_NOME_PAIS = D.REDESPACHO_NOME_PAIS;
    EXPED_CNPJ = D.REDESPACHO_CNPJ;
    EXPED_INSCR_ESTADUAL = D.REDESPACHO_INCRICAO_ESTADUAL;
    EXPED_TELEFONE = D.REDESPACHO_FONE;

    RECEB_NOME = D.CONSIGNATARIO_NOME;
    RECEB_END_LOGRADOURO = D.CONSIGNATARIO_ENDERECO;
    RECEB_END_NUMERO = D.CONSIGNATARIO_END_NUMERO;
    RECEB_END_COMPLEMENTO = D.CONSIGNATARIO_END_COMPLEMENTO;
    RECEB_END_BAIRRO = D.CONSIGNATARIO_BAIRRO;
    RECEB_END_COD_IBGE_CIDADE = D.CONSIGNATARIO_COD_MUNICIPIO;
    RECEB_END_NOME_CIDADE = D.CONSIGNATARIO_MUNICIPIO;
    RECEB_END_CEP = D.CONSIGNATARIO_CEP;
    RECEB_END_UF = D.CONSIGNATARIO_UF;
    RECEB_END_COD_PAIS = BACEN(D.CONSIGNATARIO_COD_PAIS);
    RECEB_END_NOME_PAIS = D.CONSIGNATARIO_NOME_PAIS;
    RECEB_CNPJ = D.CONSIGNATARIO_CNPJ;
    RECEB_INSCR_ESTADUAL = D.CONSIGNATARIO_INSCR_ESTADUAL;
    RECEB_TELEFONE = D.CONSIGNATARIO_FONE;

    CTRC_TOTAL_NOTAS = D.VALOR_MERCADORIA;
    ESPECIE = D.ESPECIE;
    NATUREZA_CARGA = D.NATUREZA_CARGA;
    PESO = D.PESO;
    QUANTIDADE = D.QUANTIDADE;
  end

  if (NAO_SEGURADO is distinct from 'T') then
    select first 1 S.RAZAO_SOCIAL, S.APOLICE
    from PARAMETROS_CTRC P
    join SEGURADORA S on S.CNPJ = P.CNPJ_SEGURADORA_PADRAO
    into SEGURADORA_NOME, SEGURADORA_APOLICE;

  CONTABILIDADE_CNPJ = (select first 1 coalesce(nullif(CNPJ, ''), CPF) from CONTABILIDADE
                        where FILIAL = :FILIAL and DATA_FIM is null order by COD_CONTABILIDADE desc);

  suspend;
end^
set term ;^
