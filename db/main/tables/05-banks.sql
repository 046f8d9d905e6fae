create table BANCO ( -- Bancos
  COD_BANCO integer primary key,   -- Número do banco
  DESCRICAO varchar(100) not null, -- Descrição
  GERENTE   varchar(100),          -- Gerente
  TELE1     varchar(20),           -- Telefone 1
  TELE2     varchar(20),           -- Telefone 2
  OBS       blob sub_type text     -- Observação
);

create table CONTA_BANCARIA ( -- Contas bancárias
  COD_CONTA_BANCARIA integer primary key,      -- Código da conta bancária
  COD_BANCO          integer references BANCO, -- Banco
  AGENCIA            varchar(10),              -- Agência
  AGENCIA_DV         varchar(2),               -- Dígito da agência
  CONTA              varchar(20),              -- Conta
  CONTA_DV           varchar(2),               -- Dígito da conta
  DESCRICAO          varchar(100) not null,    -- Descrição
  CAIXA_INTERNO      FLAG,                     -- Caixa interno
  SALDO_INICIAL      numeric(15, 2),           -- Saldo inicial
  SALDO_INICIAL_DATA date,                     -- Data do saldo inicial
  COD_CONTA          varchar(40)               -- Número completo da conta -- CONTA and CONTA_DV, by a trigger
);
create descending index CONTA_BANCARIA_MAX on CONTA_BANCARIA (COD_CONTA_BANCARIA);

create table CONVENIO_COBRANCA ( -- Convênios de cobrança
  COD_CONVENIO           integer primary key,               -- Código do convênio
  DESCRICAO              varchar(100) not null,             -- Descrição
  STATUS                 FLAG,                              -- Ativo
  COD_BANCO              integer references BANCO,          -- Banco
  NUMERO_CONVENIO        varchar(30),                       -- Número do convênio
  AGENCIA                varchar(10),                       -- Agência
  AGENCIA_DV             varchar(2),                        -- Dígito da agência
  CONTA                  varchar(20),                       -- Conta
  CONTA_DV               varchar(2),                        -- Dígito da conta
  AGENCIA_CONTA_DV       varchar(2),                        -- Dígito da agência e conta
  COD_CEDENTE            varchar(20),                       -- Código do cedente -- leading zeros count
  CARTEIRA               varchar(10),                       -- Carteira
  CARTEIRA_MODALIDADE    varchar(20),                       -- Modalidade da carteira
  -- 'S' simple, 'D' discounted, 'C' pledged, 'O' other
  TIPO_CARTEIRA          char(1),                           -- Tipo da carteira
  LOCAL_PAGAMENTO        varchar(250),                      -- Local de pagamento
  INSTRUCAO              blob sub_type text,                -- Instruções do boleto
  MULTA_VALOR            numeric(15, 4),                    -- Multa (%)
  JUROS_VALOR            numeric(15, 4),                    -- Juros por dia (R$)
  DESCONTO_VALOR         numeric(15, 4),                    -- Desconto
  PADRAO_ARQUIVO_REMESSA varchar(60),                       -- Padrão do arquivo de remessa
  PADRAO_ARQUIVO_RETORNO varchar(60),                       -- Padrão do arquivo de retorno
  LOCAL_ARQ_REMESSA      varchar(500),                      -- Pasta dos arquivos de remessa
  LOCAL_ARQ_RETORNO      varchar(500),                      -- Pasta dos arquivos de retorno
  NUM_ULTIMA_REMESSA     integer,                           -- Número da última remessa
  GERA_REMESSA           FLAG,                              -- Gera remessa
  VERSAO_ARQUIVO         integer,                           -- Versão do arquivo -- 0: the layout's own
  VERSAO_LOTE            integer,                           -- Versão do lote
  COD_CONTA_BANCARIA     integer references CONTA_BANCARIA, -- Conta bancária
  DATA_LIBERACAO         date,                              -- Data de liberação
  CODIGO_TRANSMISSAO     varchar(20),                       -- Código de transmissão -- only a few banks have these two
  OPERACAO               varchar(20)                        -- Operação
);
create descending index CONVENIO_COBRANCA_MAX on CONVENIO_COBRANCA (COD_CONVENIO);

create table TIPO_COBRANCA_FATURAMENTO ( -- Formas de faturamento
  COD_TIPO_COBRANCA_FATURAMENTO integer primary key, -- Código da forma de faturamento
  DESCRICAO                     varchar(100),        -- Descrição
  TIPO                          char(1)              -- Tipo -- 'B' bank slip
);

create table GRUPO_FATURAMENTO ( -- Grupos de faturamento
  COD_GRUPO_FATURAMENTO         integer primary key,                  -- Código do grupo
  DESCRICAO                     varchar(100) not null,                -- Descrição
  DIA_VENCIMENTO                integer,                              -- Dia do vencimento
  COD_TIPO_COBRANCA_FATURAMENTO integer,                              -- Forma de faturamento
  COD_CONVENIO_COBRANCA         integer references CONVENIO_COBRANCA, -- Convênio de cobrança
  OBS                           blob sub_type text                    -- Observação
);
create descending index GRUPO_FATURAMENTO_MAX on GRUPO_FATURAMENTO (COD_GRUPO_FATURAMENTO);

create table LOCAL_PAGAMENTO ( -- Locais de pagamento
  COD_LOCAL_PAGAMENTO integer primary key,   -- Código do local
  DESCRICAO           varchar(100) not null  -- Descrição
);
create descending index LOCAL_PAGAMENTO_MAX on LOCAL_PAGAMENTO (COD_LOCAL_PAGAMENTO);

create table FORMA_PAGAMENTO ( -- Formas de pagamento
  COD_FORMA_PAGAMENTO   integer primary key,   -- Código da forma
  DESCRICAO             varchar(100) not null, -- Descrição
  PGTO_A_VISTA          FLAG,                  -- Pagamento à vista
  CONTROLAR_COMO_CHEQUE FLAG                   -- Controlar como cheque
);
create descending index FORMA_PAGAMENTO_MAX on FORMA_PAGAMENTO (COD_FORMA_PAGAMENTO);
