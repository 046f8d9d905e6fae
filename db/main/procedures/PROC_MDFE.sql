-- All that the electronic document of a manifest needs, in one row. Paper manifests (model 0) are numbered apart and have
-- none. The bills' keys and the states crossed are read from their own tables.
set term ^;
create or alter procedure PROC_MDFE (CODMANIFESTO integer, CODFILIAL integer)
returns (
  MODELO                          integer,
  SERIE                           varchar(5),
  DATA_VIAGEM                     date,
  TIPO_EMISSAO                    varchar(30),
  CHAVE_ACESSO                    varchar(60),
  UF_INICIO_DESCRICAO             varchar(2),
  UF_FIM_DESCRICAO                varchar(2),
  QTD_CTRC                        integer,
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
  TRANS_EMAIL                     varchar(500),
  -- tractor, its owner and the driver. An owner equal to TRANS_CNPJ means the branch's own vehicle
  VEICULO_PRINCIPAL_RNTRC         varchar(20),
  VEICULO_PRINCIPAL_CODIGO        varchar(10),
  VEICULO_PRINCIPAL_PLACA         varchar(10),
  VEICULO_PRINCIPAL_TARA          integer,
  VEICULO_PRINCIPAL_CAPACIDADE_KG integer,
  VEICULO_PRINCIPAL_CAPACIDADE_M3 integer,
  PROP_VEICULO_PRNCI_CPF          varchar(20),
  PROP_VEICULO_PRNCI_NOME         varchar(150),
  PROP_VEICULO_PRNCI_UF           varchar(2),
  CONDUTOR_NOME                   varchar(150),
  CONDUTOR_CPF                    varchar(20),
  -- trailer and its owner; an empty plate: none
  REBOQUE_PLACA                   varchar(10),
  REBOQUE_CODIGO                  varchar(10),
  REBOQUE_TARA                    integer,
  REBOQUE_CAPACIDADE_KG           integer,
  REBOQUE_CAPACIDADE_M3           integer,
  REBOQUE_RNTRC                   varchar(20),
  PROP_VEICULO_REBOQUE_CPF        varchar(20),
  PROP_VEICULO_REBOQUE_NOME       varchar(150),
  PROP_VEICULO_REBOQUE_UF         varchar(2),
  -- toll voucher, freight contract, places, insurance and totals
  VALE_PEDAGIO_COMPROVANTE        varchar(30),
  VALE_PEDAGIO_CNPJ               varchar(20),
  VALE_PEDAGIO_VALOR              numeric(15, 2),
  CIOT                            varchar(20),
  NCM                             varchar(8),
  COD_MUNICIPIO_CARREGAMENTO      varchar(7),
  NOME_MUNICIPIO_CARREGAMENTO     varchar(100),
  COD_MUNICIPIO_DESCARREGAMENTO   varchar(7),
  NOME_MUNICIPIO_DESCARREGAMENTO  varchar(100),
  CEP_CARREGAMENTO                varchar(10),
  CEP_DESCARREGAMENTO             varchar(10),
  SEGURADORA_NOME                 varchar(150),
  SEGURADORA_CNPJ                 varchar(20),
  SEGURADORA_APOLICE              varchar(60),
  CARGA_VALOR_TOTAL               numeric(15, 2),
  CARGA_PESO_TOTAL                numeric(15, 4)
)
as
begin
  select first 1
    M.MODELO, M.SERIE, M.DATA_VIAGEM, M.CHAVE_ACESSO,
    coalesce(nullif(M.TIPO_EMISSAO, ''), (select first 1 TIPO_EMISSAO from PARAMETROS_MANIFESTO)),
    D.NOME, D.CPF,
    V1.PLACA, V1.PLACA, V1.RNTRC, coalesce(V1.TARA, 0), coalesce(V1.CAPACIDADE, 0), 0, O1.CPF, O1.NOME, OU1.DESCRICAO,
    V2.PLACA, V2.PLACA, V2.RNTRC, coalesce(V2.TARA, 0), coalesce(V2.CAPACIDADE, 0), 0, O2.CPF, O2.NOME, OU2.DESCRICAO,
    M.VALE_PEDAGIO_COMPROVANTE, M.VALE_PEDAGIO_CNPJ, M.VALE_PEDAGIO_VALOR, M.CIOT, M.NCM,
    U1.DESCRICAO, P1.COD_IBGE_CIDADE, P1.CIDADE, U2.DESCRICAO, P2.COD_IBGE_CIDADE, P2.CIDADE,
    S.RAZAO_SOCIAL, S.CNPJ, S.APOLICE
  from MANIFESTO M
  left join MOTORISTA D on D.CPF = M.CPF_MOTORISTA
  left join VEICULO V1 on V1.PLACA = M.PLACA_VEICULO1
  left join PROPRIETARIO_VEICULO O1 on O1.CPF = V1.CPF_PROPRIETARIO
  left join UF OU1 on OU1.COD_UF = O1.COD_UF
  left join VEICULO V2 on V2.PLACA = M.PLACA_VEICULO2
  left join PROPRIETARIO_VEICULO O2 on O2.CPF = V2.CPF_PROPRIETARIO
  left join UF OU2 on OU2.COD_UF = O2.COD_UF
  left join SEGURADORA S on S.CNPJ = M.SEGURADORA_CNPJ
  left join ROTA R on R.COD_ROTA = M.COD_ROTA
  left join DESTINO P1 on P1.COD_DESTINO = R.COD_ORIGEM
  left join UF U1 on U1.COD_UF = P1.COD_UF
  left join DESTINO P2 on P2.COD_DESTINO = R.COD_DESTINO
  left join UF U2 on U2.COD_UF = P2.COD_UF
  where M.COD_MANIFESTO = :CODMANIFESTO and M.COD_FILIAL_CADASTRO = :CODFILIAL and M.MODELO > 0
  order by M.MODELO desc
  into
    MODELO, SERIE, DATA_VIAGEM, CHAVE_ACESSO,
    TIPO_EMISSAO,
    CONDUTOR_NOME, CONDUTOR_CPF,
    VEICULO_PRINCIPAL_CODIGO, VEICULO_PRINCIPAL_PLACA, VEICULO_PRINCIPAL_RNTRC, VEICULO_PRINCIPAL_TARA,
    VEICULO_PRINCIPAL_CAPACIDADE_KG, VEICULO_PRINCIPAL_CAPACIDADE_M3,
    PROP_VEICULO_PRNCI_CPF, PROP_VEICULO_PRNCI_NOME, PROP_VEICULO_PRNCI_UF,
    REBOQUE_CODIGO, REBOQUE_PLACA, REBOQUE_RNTRC, REBOQUE_TARA,
    REBOQUE_CAPACIDADE_KG, REBOQUE_CAPACIDADE_M3,
    PROP_VEICULO_REBOQUE_CPF, PROP_VEICULO_REBOQUE_NOME, PROP_VEICULO_REBOQUE_UF,
    VALE_PEDAGIO_COMPROVANTE, VALE_PEDAGIO_CNPJ, VALE_PEDAGIO_VALOR, CIOT, NCM,
    UF_INICIO_DESCRICAO, COD_MUNICIPIO_CARREGAMENTO, NOME_MUNICIPIO_CARREGAMENTO,
    UF_FIM_DESCRICAO, COD_MUNICIPIO_DESCARREGAMENTO, NOME_MUNICIPIO_DESCARREGAMENTO,
    SEGURADORA_NOME, SEGURADORA_CNPJ, SEGURADORA_APOLICE;
  if (row_count = 0) then exit;

  select
    F.CNPJ, F.INSCRICAO, F.RAZAO_SOCIAL, F.APELIDO, F.LOGRADOURO, F.NUMERO, F.COMPLEMENTO, F.BAIRRO,
    F.ENDERECO_CIDADE_IBGE, F.CIDADE, F.CEP, U.DESCRICAO, U.COD_UF_IBGE, F.TELEFONE1, F.EMAIL
  from FILIAL F
  left join UF U on U.COD_UF = F.COD_UF
  where F.COD_FILIAL = :CODFILIAL
  into
    TRANS_CNPJ, TRANS_INSCR_ESTADUAL, TRANS_NOME, TRANS_FANTASIA, TRANS_END_LOGRADOURO, TRANS_END_NUMERO,
    TRANS_END_COMPLEMENTO, TRANS_END_BAIRRO,
    TRANS_END_COD_IBGE_CIDADE, TRANS_END_CIDADE, TRANS_END_CEP, TRANS_END_UF, TRANS_END_COD_UF, TRANS_TELEFONE,
    TRANS_EMAIL;

  -- A vehicle without owner is the branch's own.
  if (PROP_VEICULO_PRNCI_CPF is null) then begin
    PROP_VEICULO_PRNCI_CPF = TRANS_CNPJ;
    PROP_VEICULO_PRNCI_NOME = TRANS_NOME;
    PROP_VEICULO_PRNCI_UF = TRANS_END_UF;
  end
  if (PROP_VEICULO_REBOQUE_CPF is null) then begin
    PROP_VEICULO_REBOQUE_CPF = TRANS_CNPJ;
    PROP_VEICULO_REBOQUE_NOME = TRANS_NOME;
    PROP_VEICULO_REBOQUE_UF = TRANS_END_UF;
  end

  select count(iif(B.MODELO = 57, 1, null)), min(D.REMETENTE_CEP), min(D.DESTINATARIO_CEP)
  from CTRC B
  left join CTRC_DADOS_IMPRESSOS D on D.COD_CTRC = B.CODIGO and D.COD_FILIAL_CTRC = B.COD_FILIAL
  where B.COD_MANIFESTO = :CODMANIFESTO and B.COD_FILIAL_MANIFESTO = :CODFILIAL and B.MODELO_MANIFESTO = :MODELO
  into QTD_CTRC, CEP_CARREGAMENTO, CEP_DESCARREGAMENTO;

  -- An outer join, or the server begins with the invoices of all bills.
  select coalesce(sum(N.VALOR), 0), coalesce(sum(N.PESO), 0)
  from CTRC B
  left join NOTAS_FISCAIS_CTRC N on N.COD_CTRC = B.CODIGO and N.COD_FILIAL_CTRC = B.COD_FILIAL
  where B.COD_MANIFESTO = :CODMANIFESTO and B.COD_FILIAL_MANIFESTO = :CODFILIAL and B.MODELO_MANIFESTO = :MODELO
  into CARGA_VALOR_TOTAL, CARGA_PESO_TOTAL;

  suspend;
end^
set term ;^
