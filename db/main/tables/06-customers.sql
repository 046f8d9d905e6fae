create table STATUS_CLIENTE ( -- Situações do cliente
  COD_STATUS     integer primary key,   -- Código da situação
  DESCRICAO      varchar(100) not null, -- Descrição
  PERMITE_COLETA FLAG,                  -- Permite coleta -- only 'T' allows
  PERMITE_CTRC   FLAG,                  -- Permite CTRC -- only 'T' allows
  COR            varchar(30),           -- Cor -- clRed, or $00BBGGRR
  EXPORTADO      FLAG                   -- Exportado
);
create descending index STATUS_CLIENTE_MAX on STATUS_CLIENTE (COD_STATUS);

create table CNAE ( -- Atividades econômicas (CNAE)
  COD_CNAE            varchar(10) primary key, -- Código do CNAE
  ATIVIDADE_PRINCIPAL varchar(500)             -- Atividade principal
);

create table VENDEDOR ( -- Vendedores
  CPF_VENDEDOR                    varchar(20) primary key,                -- CPF do vendedor
  NOME                            varchar(150) not null,                  -- Nome
  COD_FILIAL                      integer references FILIAL (COD_FILIAL), -- Filial
  COD_SETOR                       integer references SETOR,               -- Setor
  COD_USUARIO                     integer references USUARIO,             -- Usuário do sistema
  DATA_CADASTRO                   date,                                   -- Data de cadastro
  DATA_SAIDA                      date,                                   -- Data de saída
  EMAIL                           varchar(500),                           -- E-mail
  SKYPE                           varchar(100),                           -- Skype
  TELE1                           varchar(20),                            -- Telefone 1
  TELE2                           varchar(20),                            -- Telefone 2
  TELE3                           varchar(20),                            -- Telefone 3
  LOGRADOURO                      varchar(150),                           -- Logradouro
  NUMERO                          varchar(20),                            -- Número
  COMPLEMENTO                     varchar(100),                           -- Complemento
  BAIRRO                          varchar(100),                           -- Bairro
  CIDADE                          varchar(100),                           -- Cidade
  CEP                             varchar(10),                            -- CEP
  COD_UF                          integer,                                -- Estado
  PERCENTUAL_COMISSAO             numeric(15, 4),                         -- Percentual de comissão
  COMISSAO_SOBRE_DUPLICATAS_PAGAS FLAG,                                   -- Comissão sobre duplicatas pagas
  COMISSAO_SOBRE_FAT_TOTAL        FLAG,                                   -- Comissão sobre o faturamento total
  OBS                             blob sub_type text                      -- Observação
);

create table CLIENTE ( -- Clientes
  -- the document's digits and a two-digit sequence
  COD_CLIENTE                    varchar(20) primary key,                   -- Código do cliente
  CNPJ                           varchar(20) not null,                      -- CNPJ ou CPF -- digits; several customers may share it
  SEQUENCIAL                     integer,                                   -- Sequencial
  -- 'J' company, 'F' person, 'E' foreign, 'C' CEI
  TIPO_CADASTRO                  char(1),                                   -- Tipo de cadastro
  RAZAOSOCIAL                    varchar(150) not null,                     -- Razão social
  NOMEFANTASIA                   varchar(150),                              -- Nome fantasia
  -- digits, ISENTO or N CONTRIBUINTE
  INSCRICAO                      varchar(30),                               -- Inscrição estadual
  SUFRAMA                        varchar(20),                               -- Inscrição na Suframa
  TELEFONE1                      varchar(20),                               -- Telefone 1
  TELEFONE2                      varchar(20),                               -- Telefone 2
  EMAIL                          varchar(500),                              -- E-mail -- separated by ";"
  EMAIL_PARA_CTE                 varchar(500),                              -- E-mail para CT-e
  COD_STATUS                     integer references STATUS_CLIENTE,         -- Situação
  COD_CNAE                       varchar(10),                               -- CNAE
  CODIGO_REGIME_TRIBUTACAO       integer references REGIME_TRIBUTACAO,      -- Regime de tributação
  COD_TABELA                     integer references TABELA,                 -- Tabela de frete
  PERMITE_USAR_OUTRA_TAB_CALCULO FLAG,                                      -- Permite usar outra tabela no cálculo
  COD_ROTA_PADRAO                integer references ROTA,                   -- Rota padrão
  COD_GRUPO_FATURAMENTO          integer references GRUPO_FATURAMENTO,      -- Grupo de faturamento
  CPF_VENDEDOR                   varchar(20) references VENDEDOR on update cascade, -- Vendedor
  VENDEDOR_ALTERADO_EM           date,                                      -- Vendedor alterado em
  PERCENTUAL_COMISSAO            numeric(15, 4),                            -- Percentual de comissão -- goes before the seller's
  COD_FILIAL                     integer references FILIAL (COD_FILIAL),    -- Filial que cadastrou
  COD_USUARIO                    integer references USUARIO,                -- Usuário que cadastrou
  DATA_CAD                       date,                                      -- Data de cadastro
  ULTIMA_VERIFICACAO_CADASTRO    date,                                      -- Última verificação do cadastro
  COD_USUARIO_VERIF_CAD          integer references USUARIO,                -- Usuário que verificou o cadastro
  ULTIMA_MOVIMENTACAO            date,                                      -- Última movimentação
  OBS_TRANSPORTE                 blob sub_type text,                        -- Observação de transporte
  OBS_FATURAMENTO                blob sub_type text,                        -- Observação de faturamento
  ABRE                           time,                                      -- Horário de abertura
  FECHA                          time,                                      -- Horário de fechamento
  INICIO_ALMOCO                  time,                                      -- Início do almoço
  FIM_ALMOCO                     time,                                      -- Fim do almoço
  CONTATO_TRANSPORTE             varchar(150),                              -- Contato de transporte
  CONTATO_COBRANCA               varchar(150),                              -- Contato de cobrança
  ENDERECO_ENTREGA_TIPO          varchar(30),                               -- Tipo do logradouro de transporte
  ENDERECO_ENTREGA_LOGRADOURO    varchar(150),                              -- Logradouro de transporte
  ENDERECO_ENTREGA_NUMERO        varchar(20),                               -- Número de transporte
  ENDERECO_ENTREGA_COMPLEMENTO   varchar(100),                              -- Complemento de transporte
  ENDERECO_ENTREGA_BAIRRO        varchar(100),                              -- Bairro de transporte
  ENDERECO_ENTREGA_CIDADE        varchar(100),                              -- Cidade de transporte
  ENDERECO_ENTREGA_CIDADE_IBGE   varchar(7),                                -- Código IBGE da cidade de transporte
  ENDERECO_ENTREGA_CEP           varchar(10),                               -- CEP de transporte
  ENDERECO_ENTREGA_COD_UF        integer,                                   -- Estado de transporte
  ENDERECO_ENTREGA_UF            computed by ((select UF.DESCRICAO from UF where UF.COD_UF = ENDERECO_ENTREGA_COD_UF)), -- UF do endereço de transporte
  ENDERECO_ENTREGA_PAIS          integer,                                   -- País de transporte
  ALTERACAO_END_TRANSPORTE       date,                                      -- Alteração do endereço de transporte
  USUARIO_ALTE_END_TRANSPORTE    varchar(150),                              -- Usuário que alterou o endereço de transporte
  ENDERECO_COBRANCA_TIPO         varchar(30),                               -- Tipo do logradouro de cobrança
  ENDERECO_COBRANCA_LOGRADOURO   varchar(150),                              -- Logradouro de cobrança
  ENDERECO_COBRANCA_NUMERO       varchar(20),                               -- Número de cobrança
  ENDERECO_COBRANCA_COMPLEMENTO  varchar(100),                              -- Complemento de cobrança
  ENDERECO_COBRANCA_BAIRRO       varchar(100),                              -- Bairro de cobrança
  ENDERECO_COBRANCA_CIDADE       varchar(100),                              -- Cidade de cobrança
  ENDERECO_COBRANCA_CIDADE_IBGE  varchar(7),                                -- Código IBGE da cidade de cobrança
  ENDERECO_COBRANCA_CEP          varchar(10),                               -- CEP de cobrança
  ENDERECO_COBRANCA_COD_UF       integer,                                   -- Estado de cobrança
  ALTERACAO_END_COBRANCA         date,                                      -- Alteração do endereço de cobrança
  USUARIO_ALTE_END_COBRANCA      varchar(150),                              -- Usuário que alterou o endereço de cobrança
  BANCO_CARTEIRA                 varchar(30),                               -- Banco e carteira
  MAPA                           varchar(500),                              -- Mapa
  VENCIMENTO                     date,                                      -- Vencimento
  FATURAMENTO                    varchar(50),                               -- Faturamento
  LATITUDE                       double precision,                          -- Latitude
  LONGITUDE                      double precision,                          -- Longitude
  STATUS                         varchar(20),                               -- Situação
  TIPOCLIENTE                    varchar(30),                               -- Tipo de cliente
  EXPORTADO                      FLAG                                       -- Exportado
);
create index CLIENTE_CNPJ on CLIENTE (CNPJ);
create index CLIENTE_RAZAOSOCIAL on CLIENTE (RAZAOSOCIAL);
create index CLIENTE_NOMEFANTASIA on CLIENTE (NOMEFANTASIA);
create index CLIENTE_CIDADE on CLIENTE (ENDERECO_ENTREGA_CIDADE);
create index CLIENTE_TELEFONE1 on CLIENTE (TELEFONE1);
create index CLIENTE_EMAIL_PARA_CTE on CLIENTE (EMAIL_PARA_CTE);
create index CLIENTE_TIPO on CLIENTE (TIPO_CADASTRO);
create descending index CLIENTE_CNPJ_DESC on CLIENTE (CNPJ);
create descending index CLIENTE_RAZAOSOCIAL_DESC on CLIENTE (RAZAOSOCIAL);
create descending index CLIENTE_NOMEFANTASIA_DESC on CLIENTE (NOMEFANTASIA);
create descending index CLIENTE_CIDADE_DESC on CLIENTE (ENDERECO_ENTREGA_CIDADE);
create descending index CLIENTE_TELEFONE1_DESC on CLIENTE (TELEFONE1);
create descending index CLIENTE_EMAIL_PARA_CTE_DESC on CLIENTE (EMAIL_PARA_CTE);

create table ALTERACAO_STATUS_CLIENTE ( -- Alterações de situação do cliente
  COD_ALTERACAO_STATUS_CLIENTE integer primary key,                       -- Código da alteração
  COD_FILIAL                   integer references FILIAL (COD_FILIAL),    -- Filial
  COD_USUARIO                  integer references USUARIO,                -- Usuário
  COD_CLIENTE                  varchar(20) references CLIENTE on update cascade, -- Cliente
  COMENTARIO                   varchar(5000),                             -- Comentário
  DATA                         date,                                      -- Data
  HORA                         time                                       -- Hora
);
create descending index ALTERACAO_STATUS_CLIENTE_MAX on ALTERACAO_STATUS_CLIENTE (COD_ALTERACAO_STATUS_CLIENTE);

create table CONTATO_CLIENTE ( -- Contatos do cliente
  CODIGO      integer,                                   -- Código
  COD_FILIAL  integer references FILIAL (COD_FILIAL),    -- Filial
  COD_CLIENTE varchar(20) references CLIENTE on update cascade, -- Cliente
  NOME        varchar(150),                              -- Nome
  TELE1       varchar(20),                               -- Telefone 1
  TELE2       varchar(20),                               -- Telefone 2
  EMAIL       varchar(500),                              -- E-mail
  SKYPE       varchar(100),                              -- Skype
  SETOR       varchar(100),                              -- Setor
  OBS         blob sub_type text,                        -- Observação
  primary key (CODIGO, COD_FILIAL)
);
create descending index CONTATO_CLIENTE_MAX on CONTATO_CLIENTE (COD_FILIAL, CODIGO);

create table TIPO_ATENDIMENTO ( -- Tipos de atendimento
  COD_TIPO_ATENDIMENTO integer primary key,                    -- Código do tipo de atendimento
  DESCRICAO            varchar(100) not null,                  -- Descrição
  COD_FILIAL           integer references FILIAL (COD_FILIAL), -- Filial
  AVISAR               FLAG                                    -- Avisar
);
create descending index TIPO_ATENDIMENTO_MAX on TIPO_ATENDIMENTO (COD_TIPO_ATENDIMENTO);

create table ATENDIMENTO_CLIENTE ( -- Atendimentos ao cliente
  COD_ATEND_CLIENTE    integer primary key,                       -- Número do atendimento
  COD_TIPO_ATENDIMENTO integer references TIPO_ATENDIMENTO,       -- Tipo de atendimento
  COD_FILIAL           integer references FILIAL (COD_FILIAL),    -- Filial
  COD_CLIENTE          varchar(20) references CLIENTE on update cascade, -- Cliente
  CNPJ_CLIENTE         varchar(20),                               -- CNPJ do cliente
  SEQUENCIAL_CLIENTE   integer,                                   -- Sequencial do cliente
  COD_USUARIO          integer references USUARIO,                -- Usuário
  COD_SETOR            integer references SETOR,                  -- Setor
  DATA                 date,                                      -- Data
  HORA                 time,                                      -- Hora
  DESCRICAO            varchar(5000),                             -- Descrição do atendimento
  STATUS               varchar(20),                               -- Situação
  AVISAR               FLAG,                                      -- Avisar -- 'T': shown as a notice
  CAPTCHA              FLAG                                       -- Exige código digitado -- to close the notice
);
create sequence GEN_ATENDIMENTO_CLIENTE;
create descending index ATENDIMENTO_CLIENTE_MAX on ATENDIMENTO_CLIENTE (COD_ATEND_CLIENTE);
