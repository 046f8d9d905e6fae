create table RB_FOLDER ( -- Pastas de modelos de relatório
  FOLDER_ID integer primary key, -- Código da pasta
  NAME      varchar(60),         -- Nome
  PARENT_ID integer              -- Pasta superior
);
create sequence GEN_RB_FOLDER;

create table RB_ITEM ( -- Modelos de relatório
  ITEM_ID   integer primary key,  -- Código do modelo
  FOLDER_ID integer,              -- Pasta -- negative: deleted or internal
  NAME      varchar(60),          -- Nome
  ITEM_SIZE integer,              -- Tamanho
  ITEM_TYPE integer,              -- Tipo
  MODIFIED  double precision,     -- Modificado em -- date and time as a day number
  DELETED   double precision,     -- Excluído em
  TEMPLATE  blob sub_type binary  -- Modelo do relatório
);
create sequence GEN_RB_ITEM;

create table RB_TABLE ( -- Tabelas do editor de relatórios
  TABLE_NAME  varchar(31) primary key, -- Tabela
  TABLE_ALIAS varchar(100)             -- Nome da tabela no editor
);

create table RB_FIELD ( -- Campos do editor de relatórios
  TABLE_NAME  varchar(31),  -- Tabela
  FIELD_NAME  varchar(31),  -- Campo
  FIELD_ALIAS varchar(100), -- Nome do campo no editor
  primary key (TABLE_NAME, FIELD_NAME)
);

create table RB_JOIN ( -- Ligações do editor de relatórios
  TABLE_NAME1  varchar(31),  -- Primeira tabela
  TABLE_NAME2  varchar(31),  -- Segunda tabela
  FIELD_NAMES1 varchar(250), -- Campos da primeira tabela -- separated by ";"
  FIELD_NAMES2 varchar(250), -- Campos da segunda tabela
  primary key (TABLE_NAME1, TABLE_NAME2)
);

create table RELATORIO_SISTEMA ( -- Relatórios do sistema
  COD_RELATORIO_SISTEMA     integer primary key,   -- Código do relatório
  COD_RELATORIO             integer,               -- Modelo do relatório
  DESCRICAO                 varchar(100) not null, -- Descrição
  NOME                      varchar(60),           -- Nome do modelo
  ORDEM                     integer,               -- Ordem
  USA_PARAMETRO             FLAG,                  -- Usa parâmetro
  VISUALIZA_IMPRESSAO       FLAG,                  -- Visualiza antes de imprimir
  OPCOES_IMPRESSAO          FLAG,                  -- Mostra opções de impressão
  IMPRESSORA_PADRAO         varchar(150),          -- Impressora padrão
  TABELA_PESQUISA           varchar(31),           -- Tabela de pesquisa
  CAMPO_TABELA_PESQUISA     varchar(31),           -- Campo da tabela de pesquisa
  CAMPO_PARAMETRO_RELATORIO varchar(31),           -- Campo do parâmetro do relatório
  DESCRICAO1                FLAG,                  -- Pede o texto 1
  DESCRICAO2                FLAG,                  -- Pede o texto 2
  DESCRICAO3                FLAG,                  -- Pede o texto 3
  DATA1                     FLAG,                  -- Pede a data 1
  DATA2                     FLAG,                  -- Pede a data 2
  DATA3                     FLAG,                  -- Pede a data 3
  HORA1                     FLAG,                  -- Pede a hora 1
  HORA2                     FLAG,                  -- Pede a hora 2
  HORA3                     FLAG,                  -- Pede a hora 3
  INTEIRO1                  FLAG,                  -- Pede o número 1
  INTEIRO2                  FLAG,                  -- Pede o número 2
  INTEIRO3                  FLAG,                  -- Pede o número 3
  VALOR1_R$                 FLAG,                  -- Pede o valor 1
  VALOR2_R$                 FLAG,                  -- Pede o valor 2
  VALOR3_R$                 FLAG,                  -- Pede o valor 3
  DESCRICAO_DESCRICAO1      varchar(100),          -- Título do texto 1
  DESCRICAO_DESCRICAO2      varchar(100),          -- Título do texto 2
  DESCRICAO_DESCRICAO3      varchar(100),          -- Título do texto 3
  DESCRICAO_DATA1           varchar(100),          -- Título da data 1
  DESCRICAO_DATA2           varchar(100),          -- Título da data 2
  DESCRICAO_DATA3           varchar(100),          -- Título da data 3
  DESCRICAO_HORA1           varchar(100),          -- Título da hora 1
  DESCRICAO_HORA2           varchar(100),          -- Título da hora 2
  DESCRICAO_HORA3           varchar(100),          -- Título da hora 3
  DESCRICAO_INTEIRO1        varchar(100),          -- Título do número 1
  DESCRICAO_INTEIRO2        varchar(100),          -- Título do número 2
  DESCRICAO_INTEIRO3        varchar(100),          -- Título do número 3
  DESCRICAO_VALOR1_R$       varchar(100),          -- Título do valor 1
  DESCRICAO_VALOR2_R$       varchar(100),          -- Título do valor 2
  DESCRICAO_VALOR3_R$       varchar(100)           -- Título do valor 3
);
create sequence GEN_RELATORIO_SISTEMA;

-- What a stored report reads. Each connection is given a row of its own (triggers.sql) and keeps it until it ends.
create global temporary table PARAMETRO_RELATORIO ( -- Parâmetros do relatório em impressão
  INTEIRO_1 integer,      -- Número 1
  INTEIRO_2 integer,      -- Número 2
  INTEIRO_3 integer,      -- Número 3
  INTEIRO_4 integer,      -- Número 4
  STRING_1  varchar(500), -- Texto 1
  STRING_2  varchar(500), -- Texto 2
  STRING_3  varchar(500), -- Texto 3
  STRING_4  varchar(500), -- Texto 4
  DATA_1    date,         -- Data 1
  DATA_2    date,         -- Data 2
  DATA_3    date,         -- Data 3
  DATA_4    date,         -- Data 4
  TIME_1    time,         -- Hora 1
  TIME_2    time,         -- Hora 2
  TIME_3    time,         -- Hora 3
  TIME_4    time          -- Hora 4
) on commit preserve rows;
