create table UF ( -- Estados
  COD_UF      integer primary key, -- Código do estado -- the state's IBGE code
  DESCRICAO   varchar(2) not null, -- Sigla
  COD_UF_IBGE integer              -- Código do estado no IBGE
);

create table PAIS ( -- Países
  COD_PAIS  integer primary key, -- Código do país
  DESCRICAO varchar(100),        -- Nome do país
  COD_BACEN varchar(5)           -- Código do país no Banco Central
);

-- COD_FILIAL alone identifies a branch. The audit names branches by the key's second column.
create table FILIAL ( -- Filiais
  COD_FILIAL                 integer unique, -- Código da filial -- below 100: other codes end in its two digits
  CNPJ                       varchar(20),    -- CNPJ
  APELIDO                    varchar(100),   -- Apelido
  RAZAO_SOCIAL               varchar(150),   -- Razão social
  INSCRICAO                  varchar(30),    -- Inscrição estadual
  RESPONSAVEL                varchar(100),   -- Responsável
  TELEFONE1                  varchar(20),    -- Telefone 1
  TELEFONE2                  varchar(20),    -- Telefone 2
  EMAIL                      varchar(500),   -- E-mail
  LOGRADOURO                 varchar(150),   -- Logradouro
  NUMERO                     varchar(20),    -- Número
  COMPLEMENTO                varchar(100),   -- Complemento
  BAIRRO                     varchar(100),   -- Bairro
  CIDADE                     varchar(100),   -- Cidade
  ENDERECO_CIDADE_IBGE       varchar(7),     -- Código da cidade no IBGE
  CEP                        varchar(10),    -- CEP
  COD_UF                     integer,        -- Estado
  STATUS                     FLAG,           -- Ativa
  IDENTIFICADOR              varchar(100),   -- Identificador
  IMAGEM_CABECALHO           varchar(500),   -- Imagem do cabeçalho dos relatórios -- empty: Cabecalho.jpg beside the program
  CERTIFICADO_DIGITAL        varchar(100),   -- Número de série do certificado digital
  CTE_VENCIMENTO_CERTIFICADO date,           -- Vencimento do certificado digital
  RNTRC                      varchar(20),    -- RNTRC
  PASTA_XML_COMPARTILHADOS   varchar(500),   -- Pasta de XMLs compartilhados
  primary key (COD_FILIAL, CNPJ)
);

create table REGIME_TRIBUTACAO ( -- Regimes de tributação
  CODIGO_REGIME_TRIBUTACAO integer primary key, -- Regime de tributação
  DESCRICAO                varchar(100),        -- Descrição -- SIMPLES NACIONAL is told by this text
  APURA_ICM                FLAG,                -- Apura ICMS
  PORCENTAGEM_DESCONTO     numeric(15, 4)       -- Fator de desconto do ICMS -- 0.2 is 20 %
);

create table REGISTRO ( -- Registro da empresa
  CNPJ                     varchar(20) primary key,              -- CNPJ
  CODIGO_REGIME_TRIBUTACAO integer references REGIME_TRIBUTACAO, -- Regime de tributação
  REGIME_DESDE             date,                                 -- Início do regime -- null: it always held
  REGIME_ANTERIOR          integer references REGIME_TRIBUTACAO  -- Regime anterior -- what held before, kept by its trigger
);

create table CONTABILIDADE ( -- Contabilidades
  COD_CONTABILIDADE    integer primary key,                    -- Código da contabilidade
  FILIAL               integer references FILIAL (COD_FILIAL), -- Filial atendida
  RAZAO_SOCIAL         varchar(150),                           -- Razão social
  CNPJ                 varchar(20),                            -- CNPJ
  CPF                  varchar(20),                            -- CPF
  CRC                  varchar(20),                            -- CRC
  TELEFONE             varchar(20),                            -- Telefone
  FAX                  varchar(20),                            -- Fax
  EMAIL                varchar(500),                           -- E-mail
  ENDERECO_LOGRADOURO  varchar(150),                           -- Logradouro
  ENDERECO_NUMERO      varchar(20),                            -- Número
  ENDERECO_COMPLEMENTO varchar(100),                           -- Complemento
  ENDERECO_BAIRRO      varchar(100),                           -- Bairro
  ENDERECO_CIDADE      varchar(100),                           -- Cidade
  ENDERECO_CIDADE_IBGE varchar(7),                             -- Código da cidade no IBGE
  ENDERECO_CEP         varchar(10),                            -- CEP
  ENDERECO_COD_UF      integer,                                -- Estado
  DATA_INICIO          date,                                   -- Data de início
  DATA_FIM             date                                    -- Data final
);
create descending index CONTABILIDADE_MAX on CONTABILIDADE (COD_CONTABILIDADE);

create table SETOR ( -- Setores
  COD_SETOR  integer primary key,                    -- Código do setor
  DESCRICAO  varchar(100) not null,                  -- Descrição
  COD_FILIAL integer references FILIAL (COD_FILIAL), -- Filial
  EXPORTADO  FLAG                                    -- Exportado
);
create descending index SETOR_MAX on SETOR (COD_SETOR);

create table USUARIO ( -- Usuários
  COD_USUARIO        integer primary key,                    -- Código do usuário -- ends in the branch's two digits
  UCTYPEREC          char(1),                                -- Tipo do registro -- 'U' user, 'P' access profile
  NOME               varchar(150) not null,                  -- Nome
  LOGIN              varchar(50),                            -- Login
  SENHA              SECRET,                                 -- Senha
  EMAIL              varchar(500),                           -- E-mail
  SKYPE              varchar(100),                           -- Skype
  COD_FILIAL         integer references FILIAL (COD_FILIAL), -- Filial
  COD_SETOR          integer references SETOR,               -- Setor
  UCPROFILE          integer,                                -- Perfil de acesso -- COD_USUARIO of the profile, 0 or null: none
  UCPRIVILEGED       integer,                                -- Usuário privilegiado -- 1: may approve restricted changes
  UCINATIVE          integer,                                -- Inativo -- 1: inactive
  SENHA_EXPIRA       integer,                                -- Senha expira
  DIAS_PARA_EXPIRAR  integer,                                -- Dias para expirar a senha
  EXPIRA_EM          date,                                   -- Senha expira em
  UCKEY              varchar(250),                           -- Chave de integridade
  DATA_CADASTRO      date,                                   -- Data de cadastro
  DATA_SAIDA         date,                                   -- Data de saída
  ENDERECO_TIPO      varchar(30),                            -- Tipo do logradouro
  LOGRADOURO         varchar(150),                           -- Logradouro
  NUMERO             varchar(20),                            -- Número
  COMPLEMENTO        varchar(100),                           -- Complemento
  BAIRRO             varchar(100),                           -- Bairro
  CIDADE             varchar(100),                           -- Cidade
  CEP                varchar(10),                            -- CEP
  COD_UF             integer,                                -- Estado
  APELIDO            varchar(100),                           -- Apelido
  UF                 varchar(2),                             -- UF
  FONE1              varchar(20),                            -- Telefone 1
  FONE2              varchar(20),                            -- Telefone 2
  VER_TODOS_PROJETOS FLAG,                                   -- Ver todos os projetos
  COD_PERFIL_ACESSO  integer,                                -- Perfil de acesso antigo
  EXPORTADO          FLAG                                    -- Exportado
);
create descending index USUARIO_MAX on USUARIO (COD_USUARIO);

create table UCTABRIGHTS ( -- Direitos de acesso ao menu
  UCIDUSER   integer references USUARIO on delete cascade, -- Usuário ou perfil
  UCMODULE   varchar(50),                               -- Módulo
  UCCOMPNAME varchar(100),                              -- Item de menu
  UCKEY      varchar(250),                              -- Chave de integridade
  primary key (UCIDUSER, UCMODULE, UCCOMPNAME)
);

create table UCTABRIGHTSEX ( -- Direitos de acesso aos formulários
  UCIDUSER   integer references USUARIO on delete cascade, -- Usuário ou perfil
  UCMODULE   varchar(50),                               -- Módulo
  UCFORMNAME varchar(100),                              -- Formulário
  UCCOMPNAME varchar(100),                              -- Componente
  UCKEY      varchar(250),                              -- Chave de integridade
  primary key (UCIDUSER, UCMODULE, UCFORMNAME, UCCOMPNAME)
);

create table IMPRESSORAS ( -- Impressoras
  COD_IMPRESSORA integer primary key,                    -- Código da impressora
  COD_FILIAL     integer references FILIAL (COD_FILIAL), -- Filial
  NOME           varchar(150),                           -- Nome da impressora
  TIPO           varchar(20),                            -- Tipo -- 'TXT': PORTA is a text file
  PORTA          varchar(500)                            -- Porta -- port, share or file for text printing
);

create table AGENDA_TELEFONICA ( -- Agenda telefônica
  COD_AGENDA           integer,                                -- Código da agenda
  COD_FILIAL           integer references FILIAL (COD_FILIAL), -- Filial
  COD_USUARIO          integer references USUARIO,             -- Usuário
  PARTICULAR           FLAG default 'F',                       -- Particular -- 'T': seen by its owner alone
  NOME                 varchar(150) not null,                  -- Nome
  TIPO                 varchar(30),                            -- Tipo
  TELEFONE1            varchar(20),                            -- Telefone 1
  TELEFONE2            varchar(20),                            -- Telefone 2
  EMAIL                varchar(500),                           -- E-mail
  ANIVERSARIO          date,                                   -- Aniversário
  ENDERECO_LOGRADOURO  varchar(150),                           -- Logradouro
  ENDERECO_NUMERO      varchar(20),                            -- Número
  ENDERECO_COMPLEMENTO varchar(100),                           -- Complemento
  ENDERECO_BAIRRO      varchar(100),                           -- Bairro
  ENDERECO_CIDADE      varchar(100),                           -- Cidade
  ENDERECO_CEP         varchar(10),                            -- CEP
  COD_UF               integer,                                -- Estado
  OBS                  blob sub_type text,                     -- Observação
  primary key (COD_AGENDA, COD_FILIAL)
);
create descending index AGENDA_TELEFONICA_MAX on AGENDA_TELEFONICA (COD_AGENDA);
