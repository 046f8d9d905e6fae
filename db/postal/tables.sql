create table LOG_LOCALIDADE ( -- Localidades
  LOC_NU          integer primary key,   -- Código da localidade
  LOC_NO          varchar(100) not null, -- Nome da localidade
  UFE_SG          varchar(2) not null,   -- UF
  MUN_NU          varchar(7),            -- Código do município no IBGE -- a district has its municipality's
  CEP             varchar(10),           -- CEP -- of a place without coded streets
  TIPO_LOCALIDADE varchar(30)            -- Tipo da localidade
);
create index LOG_LOCALIDADE_UF on LOG_LOCALIDADE (UFE_SG, LOC_NO);
create index LOG_LOCALIDADE_NOME on LOG_LOCALIDADE (LOC_NO);
create index LOG_LOCALIDADE_IBGE on LOG_LOCALIDADE (MUN_NU);
create index LOG_LOCALIDADE_CEP on LOG_LOCALIDADE (CEP);

create table LOGRADOURO ( -- Logradouros
  COD_LOGRADOURO     integer primary key,               -- Código do logradouro
  CEP                varchar(10) not null,              -- CEP
  LOC_NU             integer references LOG_LOCALIDADE, -- Localidade
  TIPO               varchar(30),                       -- Tipo do logradouro
  RUA                varchar(150),                      -- Nome do logradouro
  BAIRRO             varchar(100),                      -- Bairro
  BAIRRO_COMPLEMENTO varchar(100),                      -- Complemento do bairro
  COMENTARIO         varchar(250)                       -- Trecho
);
create index LOGRADOURO_CEP on LOGRADOURO (CEP);
create index LOGRADOURO_RUA on LOGRADOURO (RUA);
