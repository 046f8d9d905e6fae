create table PLANO_DE_CONTAS ( -- Plano de contas
  COD_PLANO_CONTA   integer primary key, -- Código da conta
  COD_PAI           integer,             -- Conta superior -- -1: a root
  DESCRICAO         varchar(200),        -- Descrição
  CODIGO_DESCRITIVO varchar(40),         -- Código estruturado -- two digits a level: 01.02.03
  ENTRADA_SAIDA     char(1)              -- Entrada ou saída -- 'E' or 'S'
);
create descending index PLANO_DE_CONTAS_MAX on PLANO_DE_CONTAS (COD_PLANO_CONTA);

create table GRUPO_CUSTO ( -- Grupos de custo
  COD_GRUPO_CUSTO    integer primary key,               -- Código do grupo
  DESCRICAO          varchar(100) not null,             -- Descrição
  COD_CONTA_BANCARIA integer references CONTA_BANCARIA, -- Conta bancária
  DEBITO_CREDITO     char(1),                           -- Débito ou crédito -- 'C' entry, 'D' exit
  COD_CONTA          varchar(40)                        -- Número completo da conta -- the account's, by a trigger
);
create descending index GRUPO_CUSTO_MAX on GRUPO_CUSTO (COD_GRUPO_CUSTO);

create table CENTRO_CUSTO ( -- Centros de custo
  COD_CENTRO_CUSTO integer primary key,            -- Código do centro de custo
  DESCRICAO        varchar(100) not null,          -- Descrição
  COD_GRUPO_CUSTO  integer references GRUPO_CUSTO  -- Grupo de custo
);
create descending index CENTRO_CUSTO_MAX on CENTRO_CUSTO (COD_CENTRO_CUSTO);

create table CONTAS_FINANCEIRO_GRUPO ( -- Grupos de contas
  COD_CONTAS_FINANCEIRO_GRUPO integer primary key,   -- Código do grupo
  DESCRICAO                   varchar(100) not null  -- Descrição
);
create descending index CONTAS_FINANCEIRO_GRUPO_MAX on CONTAS_FINANCEIRO_GRUPO (COD_CONTAS_FINANCEIRO_GRUPO);

create table STATUS_CONTAS ( -- Situações de contas
  COD_STATUS      integer primary key,   -- Código da situação
  DESCRICAO       varchar(100) not null, -- Descrição
  PERMITE_ALTERAR FLAG                   -- Permite alterar
);
create descending index STATUS_CONTAS_MAX on STATUS_CONTAS (COD_STATUS);

create table TIPO_DE_DOCUMENTOS ( -- Tipos de documento
  COD_TIPO_DOCUMENTO integer primary key,   -- Código do tipo de documento
  DESCRICAO          varchar(100) not null, -- Descrição
  ABREVIATURA        varchar(20),           -- Abreviatura
  CODIGO_FISCAL      varchar(10),           -- Modelo fiscal -- empty: told by the description
  EXIGE_CHAVE        FLAG                   -- Exige chave de acesso
);
create descending index TIPO_DE_DOCUMENTOS_MAX on TIPO_DE_DOCUMENTOS (COD_TIPO_DOCUMENTO);

create table FORNECEDOR ( -- Fornecedores
  CNPJ                 varchar(20) primary key, -- CNPJ ou CPF -- digits, or GEN_FORNECEDOR without document
  COD_FORNECEDOR       integer,                 -- Código do fornecedor
  JF                   char(1),                 -- Tipo de pessoa -- 'J' company, 'F' person, 'E' foreign, 'C' CEI
  RAZAO_SOCIAL         varchar(150) not null,   -- Razão social
  NOME_FANTASIA        varchar(150),            -- Nome fantasia
  INSCRICAO            varchar(30),             -- Inscrição estadual
  ENDERECO_LOGRADOURO  varchar(150),            -- Logradouro
  ENDERECO_NUMERO      varchar(20),             -- Número
  ENDERECO_COMPLEMENTO varchar(100),            -- Complemento
  ENDERECO_BAIRRO      varchar(100),            -- Bairro
  ENDERECO_CIDADE      varchar(100),            -- Cidade
  ENDERECO_CIDADE_IBGE varchar(7),              -- Código da cidade no IBGE
  ENDERECO_CEP         varchar(10),             -- CEP
  COD_UF               integer,                 -- Estado
  TELEFONE1            varchar(20),             -- Telefone 1
  TELEFONE2            varchar(20),             -- Telefone 2
  CONTATO              varchar(100),            -- Contato
  EMAIL                varchar(500),            -- E-mail
  DATACADASTRO         date,                    -- Data de cadastro
  TABELA               varchar(40)              -- Tabela de preços
);
create sequence GEN_FORNECEDOR;
create descending index FORNECEDOR_MAX on FORNECEDOR (COD_FORNECEDOR);
create index FORNECEDOR_RAZAO_SOCIAL on FORNECEDOR (RAZAO_SOCIAL);

create table CONTAS_FINANCEIRO ( -- Contas a pagar
  CODIGO                          integer primary key,                       -- Código da conta
  COD_FILIAL                      integer references FILIAL (COD_FILIAL),    -- Filial
  ENTRADA_SAIDA                   char(1),                                   -- Entrada ou saída -- 'E' or 'S'
  TABELA_RELACIONADA              varchar(40),                               -- Tabela relacionada -- CONTAS_PAGAR
  DESCRICAO                       varchar(250) not null,                     -- Descrição
  COD_PLANO_CONTA                 integer references PLANO_DE_CONTAS,        -- Plano de contas
  COD_CENTRO_CUSTO                integer references CENTRO_CUSTO,           -- Centro de custo
  COD_CONTAS_FINANCEIRO_GRUPO     integer references CONTAS_FINANCEIRO_GRUPO, -- Grupo de contas
  COD_TIPO_DOCUMENTO              integer references TIPO_DE_DOCUMENTOS,     -- Tipo de documento
  FORNECEDOR_CNPJ                 varchar(20) references FORNECEDOR on update cascade, -- Fornecedor
  CODIGO_DE_BARRAS                varchar(100),                              -- Código de barras
  COD_USUARIO_EMISSAO             integer references USUARIO,                -- Usuário que lançou
  DATA_EMISSAO                    date,                                      -- Data de emissão
  DATA_PREVISAO                   date,                                      -- Data prevista
  DATA_VENCIMENTO                 date,                                      -- Data de vencimento
  VALOR_A_PAGAR                   numeric(15, 2),                            -- Valor a pagar
  DATA_REALIZADO                  date,                                      -- Data do pagamento -- null: open
  COD_CONTA_BANCARIA              integer references CONTA_BANCARIA,         -- Conta bancária
  COD_FORMA_PAGAMENTO             integer references FORMA_PAGAMENTO,        -- Forma de pagamento
  COD_USUARIO_PAGAMENTO           integer references USUARIO,                -- Usuário que pagou
  VALOR_MULTA                     numeric(15, 2),                            -- Valor da multa
  VALOR_JUROS                     numeric(15, 2),                            -- Valor dos juros
  VALOR_OUTRAS_DESPESAS           numeric(15, 2),                            -- Outras despesas
  VALOR_DESCONTO                  numeric(15, 2),                            -- Valor do desconto
  VALOR_PAGAMENTO                 numeric(15, 2),                            -- Valor do pagamento
  DATA_CREDITO                    date,                                      -- Data do crédito
  VALOR_CREDITADO                 numeric(15, 2),                            -- Valor creditado
  OBS_OUTRAS                      blob sub_type text,                        -- Observações
  COD_CONVENIO                    integer,                                   -- Convênio
  COD_CAIXA_MOVIMENTACAO          integer,                                   -- Movimentação de caixa
  COD_COBRANCA_DETALHE            integer,                                   -- Detalhe da cobrança
  COD_FILIAL_PAGAMENTO            integer,                                   -- Filial do pagamento
  COD_PADRAO_BANCARIO             integer,                                   -- Padrão bancário
  COD_USUARIO_IMPRESSAO           integer,                                   -- Usuário que imprimiu
  COD_USUARIO_EXCLUSAO            integer,                                   -- Usuário que excluiu
  COD_FORMA_ARRECADACAO           integer,                                   -- Forma de arrecadação
  COD_FATURAMENTO                 integer,                                   -- Faturamento
  COD_TIPO_ERRO_PROCESSAMENTO     integer,                                   -- Erro de processamento
  COD_TABELA_RELACIONADA          varchar(40),                               -- Código na tabela relacionada
  SEU_NUMERO                      varchar(40),                               -- Seu número
  NOSSO_NUMERO                    varchar(40),                               -- Nosso número
  LINHA_DIGITAVEL                 varchar(100),                              -- Linha digitável
  COMPETENCIA                     varchar(40),                               -- Competência
  COMPLEMENTAR                    varchar(200),                              -- Informação complementar
  REFERENCIA                      varchar(80),                               -- Referência
  DATA_HORA_IMPRESSAO             timestamp,                                 -- Data e hora da impressão
  VALOR_TARIFA                    numeric(15, 2),                            -- Valor da tarifa
  VALOR_OUTROS_CREDITOS           numeric(15, 2),                            -- Outros créditos
  VALOR_IOF                       numeric(15, 2),                            -- Valor do IOF
  VALOR_BASE_DE_CALCULO           numeric(15, 2),                            -- Base de cálculo
  RECEBIMENTO_BANCARIO            varchar(80),                               -- Recebimento bancário
  RECEBIMENTO_BANCARIO_BANCO      varchar(40),                               -- Banco recebedor
  RECEBIMENTO_BANCARIO_AGENCIA    varchar(40),                               -- Agência recebedora
  RECEBIMENTO_BANCARIO_COD_OCORRE varchar(40),                               -- Código da ocorrência bancária
  RECEBIMENTO_BANCARIO_DESC_OCORR varchar(200),                              -- Descrição da ocorrência bancária
  RECEBIMENTO_BANCARIO_CANAL_PGTO varchar(80),                               -- Canal de pagamento
  EXCLUIDA                        FLAG,                                      -- Excluída
  OBS_PAGAMENTO                   blob sub_type text,                        -- Observação do pagamento
  OBSERVACOES_SISTEMA             blob sub_type text,                        -- Observações do sistema
  FLAG                            varchar(20)                                -- Marcador
);
create descending index CONTAS_FINANCEIRO_MAX on CONTAS_FINANCEIRO (CODIGO);
create index CONTAS_FINANCEIRO_VENCIMENTO on CONTAS_FINANCEIRO (COD_FILIAL, DATA_VENCIMENTO);
create index CONTAS_FINANCEIRO_REALIZADO on CONTAS_FINANCEIRO (DATA_REALIZADO);
create index CONTAS_FINANCEIRO_DESCRICAO on CONTAS_FINANCEIRO (DESCRICAO);
create index CONTAS_FINANCEIRO_VALOR on CONTAS_FINANCEIRO (VALOR_A_PAGAR);
create descending index CONTAS_FINANCEIRO_VENCIM_DESC on CONTAS_FINANCEIRO (COD_FILIAL, DATA_VENCIMENTO);

create table CAIXA_AJUSTE ( -- Ajustes e transferências de contas
  COD_CAIXA_AJUSTE   integer primary key,                    -- Código do lançamento
  COD_FILIAL         integer references FILIAL (COD_FILIAL), -- Filial
  COD_USUARIO        integer references USUARIO,             -- Usuário
  COD_CONTA_BANCARIA integer references CONTA_BANCARIA,      -- Conta bancária
  COD_PLANO_CONTA    integer references PLANO_DE_CONTAS,     -- Plano de contas
  DATA_LANCAMENTO    date,                                   -- Data de lançamento
  DATA_MOVIMENTO     date,                                   -- Data do movimento
  ENTRADA_SAIDA      char(1),                                -- Entrada ou saída -- 'E' or 'S'
  VALOR_MOVIMENTO    numeric(15, 2),                         -- Valor do movimento
  JUSTIFICATIVA      varchar(500),                           -- Justificativa
  OBSERVACAO         blob sub_type text                      -- Observação
);
create descending index CAIXA_AJUSTE_MAX on CAIXA_AJUSTE (COD_CAIXA_AJUSTE);
create index CAIXA_AJUSTE_MOVIMENTO on CAIXA_AJUSTE (DATA_MOVIMENTO);

create table CADASTRO_CHEQUE ( -- Cheques recebidos
  COD_CHEQUE             integer primary key,        -- Código do cheque
  NUMERO                 varchar(20) not null,       -- Número do cheque
  BANCO                  varchar(100),               -- Banco
  AGENCIA                varchar(10),                -- Agência
  CONTA                  varchar(20),                -- Conta
  EMITENTE               varchar(150),               -- Emitente
  RESPONSAVEL            varchar(150),               -- Responsável
  FONE1                  varchar(20),                -- Telefone 1
  FONE2                  varchar(20),                -- Telefone 2
  VALOR                  numeric(15, 2) not null,    -- Valor
  DATA_CAD               date,                       -- Data de cadastro
  BOM_PARA               date,                       -- Bom para -- null: at sight
  DATA_DEPOSITO          date,                       -- Data do depósito
  DATA_COMPESADO         date,                       -- Data da compensação
  NAO_COMPESADO          FLAG,                       -- Não compensado
  COD_USUARIO            integer references USUARIO, -- Usuário
  TABELA_RELACIONADA     varchar(40),                -- Tabela relacionada
  COD_TABELA_RELACIONADA varchar(40),                -- Código na tabela relacionada
  OBS                    blob sub_type text          -- Observação
);
create descending index CADASTRO_CHEQUE_MAX on CADASTRO_CHEQUE (COD_CHEQUE);
create index CADASTRO_CHEQUE_NUMERO on CADASTRO_CHEQUE (NUMERO);

create table CADASTRO_CHEQUE_EMITIDO ( -- Cheques emitidos
  CODIGO                 integer primary key,        -- Código
  FILIAL                 integer,                    -- Filial
  COD_CONTA              varchar(40),                -- Conta bancária
  NUMERO                 varchar(20),                -- Número do cheque
  VALOR                  numeric(15, 2),             -- Valor
  DATA_CAD               date,                       -- Data de cadastro
  BOM_PARA               date,                       -- Bom para -- null: at sight
  DATA_SAIDA             date,                       -- Data de saída
  DATA_MOVIMENTACAO      date,                       -- Data da movimentação
  DATA_COMPENSACAO       date,                       -- Data da compensação -- null: not cleared
  USUARIO                integer references USUARIO, -- Usuário
  TABELA_RELACIONADA     varchar(40),                -- Tabela relacionada
  COD_TABELA_RELACIONADA varchar(40),                -- Código na tabela relacionada
  OBS                    blob sub_type text          -- Observação
);
create descending index CADASTRO_CHEQUE_EMITIDO_MAX on CADASTRO_CHEQUE_EMITIDO (CODIGO);
create index CADASTRO_CHEQUE_EMITIDO_NUMERO on CADASTRO_CHEQUE_EMITIDO (NUMERO);

create table CONFIG_ETIQUETA_ENVELOPE_CHEQUE ( -- Modelos de etiqueta, envelope e cheque
  CODIGO             integer primary key, -- Código
  NOME               varchar(100),        -- Nome
  TIPO               varchar(20),         -- Tipo -- ETIQUETA, ENVELOPE, CHEQUE
  LARGURA            numeric(15, 2),      -- Largura -- millimetres, like all measures
  ALTURA             numeric(15, 2),      -- Altura
  MARGEM_TOPO        numeric(15, 2),      -- Margem superior
  MARGEM_ESQUERDA    numeric(15, 2),      -- Margem esquerda
  RETRATO_PAISAGEM   char(1),             -- Retrato ou paisagem -- 'R' portrait, else landscape
  CHEQUE_TOP_LINHA1  numeric(15, 2),      -- Altura da linha 1 do cheque
  CHEQUE_TOP_LINHA2  numeric(15, 2),      -- Altura da linha 2 do cheque
  CHEQUE_TOP_LINHA3  numeric(15, 2),      -- Altura da linha 3 do cheque
  CHEQUE_TOP_LINHA4  numeric(15, 2),      -- Altura da linha 4 do cheque
  CHEQUE_TOP_LINHA5  numeric(15, 2),      -- Altura da linha 5 do cheque
  CHEQUE_LEFT_LINHA1 numeric(15, 2),      -- Distância à esquerda da linha 1 do cheque
  CHEQUE_LEFT_LINHA2 numeric(15, 2),      -- Distância à esquerda da linha 2 do cheque
  CHEQUE_LEFT_LINHA3 numeric(15, 2),      -- Distância à esquerda da linha 3 do cheque
  CHEQUE_LEFT_LINHA4 numeric(15, 2),      -- Distância à esquerda da linha 4 do cheque
  CHEQUE_LEFT_LINHA5 numeric(15, 2),      -- Distância à esquerda da linha 5 do cheque
  CHEQUE_LEFT_DIA    numeric(15, 2),      -- Distância à esquerda do dia
  CHEQUE_LEFT_MES    numeric(15, 2),      -- Distância à esquerda do mês
  CHEQUE_LEFT_ANO    numeric(15, 2),      -- Distância à esquerda do ano
  CAMINHO_IMAGEM     varchar(500)         -- Imagem
);
create descending index ETIQUETA_ENVELOPE_CHEQUE_MAX on CONFIG_ETIQUETA_ENVELOPE_CHEQUE (CODIGO);

-- Without key: rows are addressed by RDB$DB_KEY.
create table EXTRATO_BANCARIO ( -- Extratos bancários
  CONTA     varchar(80),    -- Conta
  DATA_MOV  date,           -- Data do movimento
  NR_DOC    varchar(80),    -- Número do documento
  HISTORICO varchar(250),   -- Histórico
  VALOR     numeric(15, 2), -- Valor
  DEB_CRED  char(1)         -- Débito ou crédito -- 'D' or 'C'
);
create index EXTRATO_BANCARIO_DOCUMENTO on EXTRATO_BANCARIO (DATA_MOV, NR_DOC);
