create table CFOP ( -- CFOP
  COD_CFOP      integer primary key,                    -- Código do CFOP -- the four digits: 5353
  DESCRICAO     varchar(500),                           -- Descrição
  ENTRADA_SAIDA char(1),                                -- Entrada ou saída -- 'E' entry, 'S' exit
  -- 'D' within the state, 'F' other states, null: not checked
  DENTRO_FORA   char(1),                                -- Dentro ou fora do estado
  COD_FILIAL    integer references FILIAL (COD_FILIAL), -- Filial
  EXPORTADO     FLAG                                    -- Exportado
);

create table DESTINO ( -- Localidades
  COD_DESTINO     integer primary key,                    -- Código da localidade
  APELIDO         varchar(100) not null,                  -- Apelido
  CIDADE          varchar(100) not null,                  -- Cidade
  COD_UF          integer,                                -- Estado
  COD_IBGE_CIDADE varchar(7),                             -- Código da cidade no IBGE
  COD_FILIAL      integer references FILIAL (COD_FILIAL), -- Filial
  EXPORTADO       FLAG                                    -- Exportado
);
create descending index DESTINO_MAX on DESTINO (COD_DESTINO);

create table ROTA ( -- Rotas
  COD_ROTA           integer primary key,                    -- Código da rota
  DESCRICAO          varchar(150) not null,                  -- Descrição
  COD_ORIGEM         integer references DESTINO,             -- Origem
  COD_DESTINO        integer references DESTINO,             -- Destino
  COD_FILIAL_ORIGEM  integer references FILIAL (COD_FILIAL), -- Filial de origem
  COD_FILIAL_DESTINO integer references FILIAL (COD_FILIAL), -- Filial de destino
  COD_FILIAL         integer references FILIAL (COD_FILIAL), -- Filial
  EXPORTADO          FLAG                                    -- Exportado
);
create descending index ROTA_MAX on ROTA (COD_ROTA);

create table TIPO_MERCADORIA ( -- Tipos de mercadoria
  COD_TIPO_MERCADORIA integer primary key,                    -- Código do tipo de mercadoria
  DESCRICAO           varchar(100) not null,                  -- Descrição
  ABREVIATURA         varchar(20) not null,                   -- Abreviatura
  COD_FILIAL          integer references FILIAL (COD_FILIAL), -- Filial
  EXPORTADO           FLAG                                    -- Exportado
);
create descending index TIPO_MERCADORIA_MAX on TIPO_MERCADORIA (COD_TIPO_MERCADORIA);

create table ESPECIE_MERCADORIA ( -- Espécies de mercadoria
  COD_ESPECIE_MERCADORIA integer primary key,                    -- Código da espécie
  DESCRICAO              varchar(100) not null,                  -- Descrição
  ABREVIATURA            varchar(20) not null,                   -- Abreviatura
  COD_FILIAL             integer references FILIAL (COD_FILIAL), -- Filial
  EXPORTADO              FLAG                                    -- Exportado
);
create descending index ESPECIE_MERCADORIA_MAX on ESPECIE_MERCADORIA (COD_ESPECIE_MERCADORIA);

create table ITENS_CTRC ( -- Itens do frete
  COD_ITEM_CTRC   integer primary key,   -- Código do item -- 4 embeds the ICMS; 0 has no row: other values
  DESCRICAO       varchar(100) not null, -- Descrição
  ORDEM_IMPRESSAO integer,               -- Ordem de impressão
  EXPORTADO       FLAG                   -- Exportado
);
create descending index ITENS_CTRC_MAX on ITENS_CTRC (COD_ITEM_CTRC);

create table TABELA ( -- Tabelas de frete
  COD_TABELA         integer primary key,                    -- Código da tabela -- 0: the common table
  DESCRICAO          varchar(150) not null,                  -- Descrição
  COD_FILIAL         integer references FILIAL (COD_FILIAL), -- Filial
  VALOR_MINIMO       numeric(15, 4),                         -- Valor mínimo
  OBS                blob sub_type text,                     -- Observação
  ICMS_NA_COMPOSICAO FLAG,                                   -- ICMS na composição -- 'T': quotes embed the ICMS
  EXPORTADO          FLAG                                    -- Exportado
);
create descending index TABELA_MAX on TABELA (COD_TABELA);

create table TABELA_COMPOSICAO ( -- Regras das tabelas de frete
  COD_TABELA_COMPOSICAO integer primary key,                       -- Código da regra
  COD_TABELA            integer references TABELA on delete cascade, -- Tabela de frete
  COD_ROTA              integer references ROTA,                   -- Rota
  COD_ITEM_CTRC         integer references ITENS_CTRC,             -- Item do frete
  DESCRICAO             varchar(100),                              -- Descrição
  INICIO                double precision,                          -- Início da faixa -- 0 or null: no bound
  FIM                   double precision,                          -- Fim da faixa -- 0 or null: no bound
  VALOR                 numeric(15, 4),                            -- Valor
  MARGEM_SEGURANCA      numeric(15, 4),                            -- Margem de segurança -- the least that is charged
  PESO                  FLAG,                                      -- Calcula pelo peso
  NF                    FLAG,                                      -- Calcula pelo valor da nota
  TIPO_MERCADORIA       FLAG,                                      -- Calcula pelo tipo de mercadoria
  COD_TIPO_MERCADORIA   integer references TIPO_MERCADORIA,        -- Tipo de mercadoria
  VARIAVEL              FLAG,                                      -- Valor variável -- 'T': VALOR for each DIVISOR units
  DIVISOR               integer,                                   -- Divisor
  CALCULA_NO_FINAL      FLAG,                                      -- Calcula no final
  ORDEM_CALCULO         integer,                                   -- Ordem de cálculo
  REFERENCIA_CALCULO    integer,                                   -- Item de referência do cálculo
  -- empty, 'E' embeds ICMS, '=' compares, 'V' bulky, 'M' minimum freight
  FLAG                  varchar(1),                                -- Tipo especial
  FRETE_FINAL           FLAG,                                      -- Frete final
  COBRAR_SEMPRE         FLAG,                                      -- Cobrar sempre
  COBRAR_POR_VOLUME     FLAG,                                      -- Cobrar por volume
  ORDEM                 integer,                                   -- Ordem -- of printing
  MASCARA               varchar(10),                               -- Unidade impressa
  NAO_IMPRIMIR          FLAG,                                      -- Não imprimir
  EXPORTADO             FLAG                                       -- Exportado
);
create sequence GEN_TABELA_COMPOSICAO;

create table TABELA_REGRA_PADRAO ( -- Regras padrão das tabelas de frete
  COD_TABELA_REGRA_PADRAO integer primary key,                -- Código da regra padrão
  DESCRICAO               varchar(100) not null,              -- Descrição
  COD_ITEM_CTRC           integer references ITENS_CTRC,      -- Item do frete
  VALOR                   numeric(15, 4),                     -- Valor
  PESO                    FLAG,                               -- Calcula pelo peso
  NF                      FLAG,                               -- Calcula pelo valor da nota
  TIPO_MERCADORIA         FLAG,                               -- Calcula pelo tipo de mercadoria
  COD_TIPO_MERCADORIA     integer references TIPO_MERCADORIA, -- Tipo de mercadoria
  VARIAVEL                FLAG,                               -- Valor variável
  DIVISOR                 integer,                            -- Divisor
  FLAG                    varchar(1),                         -- Tipo especial -- as in TABELA_COMPOSICAO
  FRETE_FINAL             FLAG,                               -- Frete final
  CALCULA_NO_FINAL        FLAG,                               -- Calcula no final
  COBRAR_SEMPRE           FLAG,                               -- Cobrar sempre
  COBRAR_POR_VOLUME       FLAG,                               -- Cobrar por volume
  UNICA                   FLAG,                               -- Única por rota
  MOSTRA_INTERVALO        FLAG,                               -- Mostra a faixa
  MOSTRA_VALOR            FLAG,                               -- Mostra o valor
  MOSTRA_MARGEM_SEG       FLAG,                               -- Mostra a margem de segurança
  MASCARA                 varchar(10),                        -- Unidade impressa
  ORDEM                   integer,                            -- Ordem
  NAO_IMPRIMIR            FLAG,                               -- Não imprimir
  OBS                     blob sub_type text,                 -- Observação
  EXPORTADO               FLAG                                -- Exportado
);
create descending index TABELA_REGRA_PADRAO_MAX on TABELA_REGRA_PADRAO (COD_TABELA_REGRA_PADRAO);

-- Without key: rows are addressed by RDB$DB_KEY.
create table TABELA_PROMOCAO ( -- Promoções das tabelas de frete
  COD_TABELA               integer references TABELA on delete cascade, -- Tabela de frete
  COD_TABELA_PARA_PROMOCAO integer references TABELA,                 -- Tabela da promoção
  DATA_INICIO              date,                                      -- Data de início -- null: open
  DATA_FIM                 date,                                      -- Data final -- null: open
  INTERVALO_PESO           FLAG,                                      -- Exige faixa de peso
  INTERVALOR_NF            FLAG                                       -- Exige faixa de valor da nota
);

create table CUBAGEM_VARIACAO ( -- Fatores de cubagem
  COD_CUBAGEM_VARIACAO integer primary key, -- Código do fator de cubagem
  VALOR                numeric(15, 4)       -- Valor -- kg per cubic metre
);
create sequence GEN_CUBAGEM_VARIACAO;

create table GRIS ( -- Valores do GRIS
  COD_GRIS    integer primary key,                    -- Código do GRIS
  DATA        date not null,                          -- Data
  VALOR       numeric(15, 4) not null,                -- Valor
  CALCULADO   FLAG,                                   -- Calculado
  COD_USUARIO integer references USUARIO,             -- Usuário
  COD_FILIAL  integer references FILIAL (COD_FILIAL), -- Filial
  EXPORTADO   FLAG                                    -- Exportado
);
create sequence GEN_GRIS;

create table IMPOSTO ( -- Impostos
  COD_IMPOSTO integer primary key, -- Código do imposto
  DESCRICAO   varchar(100)         -- Descrição
);

create table IMPOSTOS_REGRAS ( -- Regras dos impostos
  COD_IMPOSTO_REGRA        integer primary key,                  -- Código da regra
  COD_IMPOSTO              integer not null,                     -- Imposto
  COD_ROTA                 integer not null references ROTA,     -- Rota
  CODIGO_REGIME_TRIBUTACAO integer references REGIME_TRIBUTACAO, -- Regime de tributação -- null: payers without regime
  CIF_FOB                  char(1),                              -- Frete CIF ou FOB -- 'C' or 'F'
  CONTRIBUINTE             FLAG,                                 -- Contribuinte do ICMS
  TIPO_PESSOA              char(1),                              -- Pessoa física ou jurídica -- 'F' person, 'J' company
  ALIQUOTA                 numeric(15, 4),                       -- Alíquota -- per cent
  DESTACA_ICMS             FLAG,                                 -- Destaca o ICMS -- 'T': 80 % of the ICMS joins the printed text
  QUESTIONA_SUBSTITUIDO    FLAG,                                 -- Pergunta se é substituído
  CONFIRMAR_CAPTCHA        FLAG,                                 -- Exige confirmação digitada -- before the CT-e is transmitted
  INICIO_ATIVIDADE         date,                                 -- Início da vigência
  FIM_ATIVIDADE            date,                                 -- Fim da vigência
  GRUPO_REGRA              integer,                              -- Grupo da regra
  TEXTO_IMPRESSAO          varchar(5000),                        -- Texto de impressão
  BASE_LEGAL               varchar(5000),                        -- Base legal
  PERGUNTA                 varchar(5000),                        -- Pergunta
  OBSERVACAO               varchar(5000)                         -- Observação
);
create descending index IMPOSTOS_REGRAS_MAX on IMPOSTOS_REGRAS (COD_IMPOSTO_REGRA);

-- Each row switches the embedding of ICMS off; a null route stands for any.
create table NAO_IMBUTE_ICMS_TEMP ( -- Exceções ao ICMS embutido
  COD_ROTA      integer,     -- Rota
  TABELA        integer,     -- Tabela de frete
  CNPJ          varchar(20), -- CNPJ
  ROTA_SEM_ICMS integer      -- Rota sem ICMS embutido
);

create table TRANSPORTADORES ( -- Transportadores
  COD_TRANSPORTADOR    integer,                                -- Código do transportador
  COD_FILIAL           integer references FILIAL (COD_FILIAL), -- Filial
  CNPJ                 varchar(20),                            -- CNPJ
  JF                   char(1),                                -- Tipo de pessoa -- 'J' company, 'F' person, 'E' foreign, 'C' CEI
  RAZAO_SOCIAL         varchar(150) not null,                  -- Razão social
  NOME_FANTASIA        varchar(150),                           -- Nome fantasia
  INSCRICAO            varchar(30),                            -- Inscrição estadual
  ENDERECO_LOGRADOURO  varchar(150),                           -- Logradouro
  ENDERECO_NUMERO      varchar(20),                            -- Número
  ENDERECO_COMPLEMENTO varchar(100),                           -- Complemento
  ENDERECO_BAIRRO      varchar(100),                           -- Bairro
  ENDERECO_CIDADE      varchar(100),                           -- Cidade
  ENDERECO_CIDADE_IBGE varchar(7),                             -- Código da cidade no IBGE
  ENDERECO_CEP         varchar(10),                            -- CEP
  COD_UF               integer,                                -- Estado
  TELEFONE1            varchar(20),                            -- Telefone 1
  TELEFONE2            varchar(20),                            -- Telefone 2
  CONTATO              varchar(100),                           -- Contato
  EMAIL                varchar(500),                           -- E-mail
  DATACADASTRO         date,                                   -- Data de cadastro
  OBS_TRANSPORTE       blob sub_type text,                     -- Observação de transporte
  primary key (COD_TRANSPORTADOR, COD_FILIAL)
);
create descending index TRANSPORTADORES_MAX on TRANSPORTADORES (COD_TRANSPORTADOR);
create index TRANSPORTADORES_CNPJ on TRANSPORTADORES (CNPJ);

create table SEGURADORA ( -- Seguradoras
  CNPJ                 varchar(20) primary key, -- CNPJ
  RAZAO_SOCIAL         varchar(150),            -- Razão social
  NOME_FANTASIA        varchar(150),            -- Nome fantasia
  INSCRICAO            varchar(30),             -- Inscrição estadual
  ENDERECO_LOGRADOURO  varchar(150),            -- Logradouro
  ENDERECO_NUMERO      varchar(20),             -- Número
  ENDERECO_COMPLEMENTO varchar(100),            -- Complemento
  ENDERECO_BAIRRO      varchar(100),            -- Bairro
  ENDERECO_CIDADE      varchar(100),            -- Cidade
  ENDERECO_CEP         varchar(10),             -- CEP
  COD_UF               integer,                 -- Estado
  TELEFONE1            varchar(20),             -- Telefone 1
  TELEFONE2            varchar(20),             -- Telefone 2
  CONTATO              varchar(100),            -- Contato
  EMAIL                varchar(500),            -- E-mail
  DATACADASTRO         date,                    -- Data de cadastro
  APOLICE              varchar(60),             -- Número da apólice
  LIMITE_MANIFESTO     numeric(15, 4),          -- Limite segurado por manifesto -- 0: no limit
  LIMITE_COLETAS       numeric(15, 4),          -- Limite segurado por coleta
  MENSAGEM_MANIFESTO   varchar(5000)            -- Mensagem do manifesto
);
