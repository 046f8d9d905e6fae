create table CST ( -- Códigos de situação tributária
  CODIGO    varchar(5) primary key, -- Código do CST
  DESCRICAO varchar(250)            -- Descrição
);

create table ITEM_TIPO_FISCAL ( -- Tipos fiscais
  CODIGO_ITEM_TIPO_FISCAL integer primary key, -- Código do tipo fiscal
  DESCRICAO               varchar(100)         -- Descrição
);
create descending index ITEM_TIPO_FISCAL_MAX on ITEM_TIPO_FISCAL (CODIGO_ITEM_TIPO_FISCAL);

-- Written before its type, so without foreign key; a trigger deletes it.
create table ITEM_TIPO_FISCAL_REGRAS ( -- Regras dos tipos fiscais
  CODIGO                  integer primary key,     -- Código
  CODIGO_ITEM_TIPO_FISCAL integer,                 -- Tipo fiscal
  COD_CFOP_EMISSAO        integer references CFOP, -- CFOP de emissão
  COD_CFOP_ENTRADA        integer references CFOP  -- CFOP de entrada
);
create sequence GEN_ITEM_TIPO_FISCAL_REGRAS;
create index ITEM_TIPO_FISCAL_REGRAS_TIPO on ITEM_TIPO_FISCAL_REGRAS (CODIGO_ITEM_TIPO_FISCAL);

create table LIVRO_REGISTRO_SAIDA ( -- Livros de registro de saídas
  COD_LIVRO_REGISTRO_SAIDA integer,                                -- Número do livro
  COD_FILIAL               integer references FILIAL (COD_FILIAL), -- Filial
  DATA_INICIO              date,                                   -- Data de início
  DATA_FIM                 date,                                   -- Data final
  NUM_PAGINA_INICIAL       integer,                                -- Página inicial -- first printed page minus 1
  NUM_PAGINA_FINAL         integer,                                -- Página final
  COD_USUARIO              integer references USUARIO,             -- Usuário
  DATA_LANCAMENTO          date,                                   -- Data de lançamento
  HORA_LACAMENTO           time,                                   -- Hora de lançamento
  COMPUTADOR_LANCAMENTO    varchar(100),                           -- Computador do lançamento
  primary key (COD_LIVRO_REGISTRO_SAIDA, COD_FILIAL)
);
create descending index LIVRO_REGISTRO_SAIDA_MAX on LIVRO_REGISTRO_SAIDA (COD_FILIAL, COD_LIVRO_REGISTRO_SAIDA);

create table LIVRO_REGISTRO_ENTRADA ( -- Livros de registro de entradas
  COD_LIVRO_REGISTRO_ENTRADA integer,                                -- Número do livro
  COD_FILIAL                 integer references FILIAL (COD_FILIAL), -- Filial
  DATA_INICIO                date,                                   -- Data de início
  DATA_FIM                   date,                                   -- Data final
  COD_USUARIO                integer references USUARIO,             -- Usuário
  DATA_LANCAMENTO            date,                                   -- Data de lançamento
  HORA_LANCAMENTO            time,                                   -- Hora de lançamento
  COMPUTADOR_LACAMENTO       varchar(100),                           -- Computador do lançamento
  primary key (COD_LIVRO_REGISTRO_ENTRADA, COD_FILIAL)
);
create descending index LIVRO_REGISTRO_ENTRADA_MAX on LIVRO_REGISTRO_ENTRADA (COD_FILIAL, COD_LIVRO_REGISTRO_ENTRADA);

-- The supplier may have no row of its own.
create table NF_ENTRADA ( -- Notas fiscais de entrada
  NUMERO_NOTA             varchar(20),                            -- Número da nota
  SERIE                   varchar(10),                            -- Série -- one blank when there is none
  FORNECEDOR              varchar(20),                            -- Fornecedor
  COD_FILIAL              integer references FILIAL (COD_FILIAL), -- Filial
  COD_USUARIO             integer references USUARIO,             -- Usuário
  DATA_LANCAMENTO         date,                                   -- Data de lançamento
  COD_TIPO_DOCUMENTO      integer references TIPO_DE_DOCUMENTOS,  -- Tipo de documento
  MODELO                  varchar(5),                             -- Modelo
  SUB_SERIE               varchar(10),                            -- Subsérie -- one blank when there is none
  CHAVE_FISCAL            varchar(60),                            -- Chave de acesso
  DATA_EMISSAO            date,                                   -- Data de emissão
  DATA_ENTRADA            date,                                   -- Data de entrada
  HORA_SAIDA              time,                                   -- Hora de saída
  CFOP_ENTRADA            integer references CFOP,                -- CFOP de entrada
  COD_CFOP                integer references CFOP,                -- CFOP do emitente
  CODIGO_ITEM_TIPO_FISCAL integer references ITEM_TIPO_FISCAL,    -- Tipo fiscal
  VALOR_TOTAL_PRODUTOS    numeric(15, 2),                         -- Valor total dos produtos
  VALOR_OUTRAS_DESPESAS   numeric(15, 2),                         -- Outras despesas
  VALOR_SEGURO            numeric(15, 2),                         -- Valor do seguro
  VALOR_IPI               numeric(15, 2),                         -- Valor do IPI
  VALOR_DESCONTO          numeric(15, 2),                         -- Valor do desconto
  VALOR_ISS               numeric(15, 2),                         -- Valor do ISS
  VALOR_TOTAL_NF          numeric(15, 2),                         -- Valor total da nota
  BASE_CALCULO            numeric(15, 2),                         -- Base de cálculo
  VALOR_ICMS              numeric(15, 2),                         -- Valor do ICMS
  VALOR_ISENTO            numeric(15, 2),                         -- Valor isento
  VALOR_OUTROS            numeric(15, 2),                         -- Outros valores
  BASE_SUBSTITUICAO       numeric(15, 2),                         -- Base de cálculo da substituição
  ICMS_SUBSTITUICAO       numeric(15, 2),                         -- ICMS da substituição
  OBS                     blob sub_type text,                     -- Observação
  ENVIOU_SINTEGRA         FLAG default 'F',                       -- Enviada no Sintegra -- 'T' locks the invoice
  COD_LIVRO_REGISTRO      integer,                                -- Livro de registro
  FILIAL_LIVRO_REGISTRO   integer,                                -- Filial do livro de registro
  primary key (NUMERO_NOTA, SERIE, FORNECEDOR),
  foreign key (COD_LIVRO_REGISTRO, FILIAL_LIVRO_REGISTRO) references LIVRO_REGISTRO_ENTRADA
);
create index NF_ENTRADA_ENTRADA on NF_ENTRADA (COD_FILIAL, DATA_ENTRADA);
create index NF_ENTRADA_EMISSAO on NF_ENTRADA (DATA_EMISSAO);
create index NF_ENTRADA_CHAVE on NF_ENTRADA (CHAVE_FISCAL);

-- The next two are written before their invoice, so without foreign key; triggers move and delete them.
create table ITENS_NF_ENTRADA ( -- Itens da nota fiscal de entrada
  CODIGO             integer,                 -- Código
  FORNECEDOR         varchar(20),             -- Fornecedor
  NUMERO_NOTA        varchar(20),             -- Número da nota
  SERIE_NOTA         varchar(10),             -- Série da nota
  CODIGO_PRODUTO     varchar(60),             -- Código do produto
  DESCRICAO_PRODUTO  varchar(150),            -- Descrição do produto
  UNIDADE            varchar(20),             -- Unidade
  NCM                varchar(40),             -- NCM
  CST                varchar(5),              -- CST
  COD_CFOP           integer references CFOP, -- CFOP
  QUANTIDADE         numeric(15, 4),          -- Quantidade
  VALOR_UNITARIO     numeric(15, 4),          -- Valor unitário
  DESCONTO           numeric(15, 4),          -- Desconto
  VALOR_TOTAL        numeric(15, 4),          -- Valor total
  VALOR_BASE         numeric(15, 4),          -- Base de cálculo
  ALIQUOTA_ICMS      numeric(15, 4),          -- Alíquota do ICMS
  VALOR_ALIQUOTA_IPI numeric(15, 4),          -- Valor do IPI
  primary key (CODIGO, FORNECEDOR)
);
create descending index ITENS_NF_ENTRADA_MAX on ITENS_NF_ENTRADA (CODIGO);
create index ITENS_NF_ENTRADA_NOTA on ITENS_NF_ENTRADA (NUMERO_NOTA, SERIE_NOTA, FORNECEDOR);

create table CTRC_ENTRADA ( -- Conhecimentos de frete recebidos
  NUMERO_NOTA                    varchar(20),    -- Número da nota
  SERIE                          varchar(10),    -- Série
  FORNECEDOR                     varchar(20),    -- Fornecedor
  MOTIVACAO_CTRC                 varchar(10),    -- Motivo do frete -- COMPRA or VENDA
  MODALIDADE_FRETE               char(1),        -- Modalidade do frete -- 'C' or 'F'
  ENVOLVIDO_CNPJ                 varchar(20),    -- CNPJ do envolvido no frete
  ENVOLVIDO_NOME                 varchar(150),   -- Nome do envolvido no frete
  ENVOLVIDO_TELEFONE             varchar(20),    -- Telefone do envolvido no frete
  NUMERO_NF                      varchar(20),    -- Número da nota transportada
  VALOR_NF                       numeric(15, 2), -- Valor da nota transportada
  RETENCAO_ICMS_ST               numeric(15, 2), -- ICMS ST retido
  SERIE_NF                       varchar(10),    -- Série da nota transportada
  MODELO_NF                      varchar(5),     -- Modelo da nota transportada
  DATA_EMISSAO_NF                date,           -- Emissão da nota transportada
  ENVOLVIDO_TIPO_CADASTRO        char(1),        -- Tipo de cadastro do envolvido no frete
  ENVOLVIDO_INSCRICAO            varchar(30),    -- Inscrição estadual do envolvido no frete
  ENVOLVIDO_ENDERECO_LOGRADOURO  varchar(150),   -- Logradouro do envolvido no frete
  ENVOLVIDO_ENDERECO_NUMERO      varchar(20),    -- Número do endereço do envolvido no frete
  ENVOLVIDO_ENDERECO_COMPLEMENTO varchar(100),   -- Complemento do endereço do envolvido no frete
  ENVOLVIDO_ENDERECO_BAIRRO      varchar(100),   -- Bairro do envolvido no frete
  ENVOLVIDO_ENDERECO_CIDADE      varchar(100),   -- Cidade do envolvido no frete
  ENVOLVIDO_ENDERECO_UF          varchar(2),     -- UF do envolvido no frete
  primary key (NUMERO_NOTA, SERIE, FORNECEDOR)
);

create table PRODUTO_FORNECEDOR ( -- Produtos do fornecedor
  CODIGO        varchar(60),             -- Código do produto
  FORNECEDOR    varchar(20),             -- Fornecedor
  DESCRICAO     varchar(150),            -- Descrição
  UNIDADE       varchar(20),             -- Unidade
  VALOR         numeric(15, 4),          -- Último valor unitário
  ALIQUOTA_ICMS numeric(15, 4),          -- Alíquota do ICMS
  CST           varchar(5),              -- CST
  COD_CFOP      integer references CFOP, -- CFOP
  primary key (CODIGO, FORNECEDOR)
);
