create table GRUPO_PRODUTO ( -- Grupos de produto
  COD_GRUPO_PRODUTO integer primary key, -- Código do grupo
  DESCRICAO         varchar(100)         -- Descrição
);
create descending index GRUPO_PRODUTO_MAX on GRUPO_PRODUTO (COD_GRUPO_PRODUTO);

create table PRODUTO_ESTOQUE ( -- Produtos do estoque
  COD_PRODUTO       integer primary key,              -- Código do produto
  COD_GRUPO_PRODUTO integer references GRUPO_PRODUTO, -- Grupo do produto
  DESCRICAO         varchar(150),                     -- Descrição
  ESTOQUE_MINIMO    numeric(15, 4),                   -- Estoque mínimo
  ESTOQUE_MAXIMO    numeric(15, 4),                   -- Estoque máximo
  ESTOQUE_ATUAL     numeric(15, 4) default 0,         -- Estoque atual -- may fall below 0
  OBS               blob sub_type text                -- Observação
);
create descending index PRODUTO_ESTOQUE_MAX on PRODUTO_ESTOQUE (COD_PRODUTO);

create table ESTOQUE_ENTRADA ( -- Entradas no estoque
  COD_ESTOQUE_ENTRADA    integer primary key,                       -- Número da entrada
  COD_FILIAL             integer references FILIAL (COD_FILIAL),    -- Filial
  COD_FORNECEDOR         varchar(20) references FORNECEDOR on update cascade, -- Fornecedor
  COD_USUARIO_LANCAMENTO integer references USUARIO,                -- Usuário que lançou
  DATA_LANCAMENTO        date,                                      -- Data de lançamento
  HORA_LANCAMENTO        time,                                      -- Hora de lançamento
  OBS                    blob sub_type text                         -- Observação
);
create descending index ESTOQUE_ENTRADA_MAX on ESTOQUE_ENTRADA (COD_ESTOQUE_ENTRADA);

create table ITEM_ESTOQUE_ENTRADA ( -- Itens da entrada no estoque
  CODIGO              integer primary key,                       -- Código
  COD_ESTOQUE_ENTRADA integer references ESTOQUE_ENTRADA on delete cascade, -- Entrada no estoque
  COD_PRODUTO         integer references PRODUTO_ESTOQUE,        -- Produto
  UNIDADE             varchar(20),                               -- Unidade
  QUANTIDADE          numeric(15, 4),                            -- Quantidade
  VALOR_UNITARIO      numeric(15, 4)                             -- Valor unitário
);
create descending index ITEM_ESTOQUE_ENTRADA_MAX on ITEM_ESTOQUE_ENTRADA (CODIGO);

create table ESTOQUE_SAIDA ( -- Saídas do estoque
  COD_ESTOQUE_SAIDA      integer primary key,                    -- Número da saída
  COD_FILIAL             integer references FILIAL (COD_FILIAL), -- Filial
  COD_SETOR              integer references SETOR,               -- Setor
  SOLICITANTE            varchar(150),                           -- Solicitante
  COD_USUARIO_LANCAMENTO integer references USUARIO,             -- Usuário que lançou
  DATA_LANCAMENTO        date,                                   -- Data de lançamento
  HORA_LANCAMENTO        time,                                   -- Hora de lançamento
  OBS                    blob sub_type text                      -- Observação
);
create descending index ESTOQUE_SAIDA_MAX on ESTOQUE_SAIDA (COD_ESTOQUE_SAIDA);

create table ITEM_ESTOQUE_SAIDA ( -- Itens da saída do estoque
  CODIGO            integer primary key,                       -- Código
  COD_ESTOQUE_SAIDA integer references ESTOQUE_SAIDA on delete cascade, -- Saída do estoque
  COD_PRODUTO       integer references PRODUTO_ESTOQUE,        -- Produto
  QUANTIDADE        numeric(15, 4)                             -- Quantidade
);
create descending index ITEM_ESTOQUE_SAIDA_MAX on ITEM_ESTOQUE_SAIDA (CODIGO);
