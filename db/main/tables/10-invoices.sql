-- May be renumbered: whatever refers to an invoice follows.
create table DUPLICATA ( -- Duplicatas
  COD_DUPLICATA                 integer,                                   -- Número da duplicata
  COD_FILIAL                    integer references FILIAL (COD_FILIAL),    -- Filial
  COD_CLIENTE                   varchar(20) references CLIENTE on update cascade, -- Cliente
  CNPJ                          varchar(20),                               -- CNPJ
  INSCRICAO                     varchar(30),                               -- Inscrição estadual
  NOME_CLIENTE                  varchar(150),                              -- Nome do cliente
  ENDERECO                      varchar(300),                              -- Endereço
  BAIRRO                        varchar(100),                              -- Bairro
  CIDADE                        varchar(100),                              -- Cidade
  UF                            varchar(2),                                -- UF
  CEP                           varchar(10),                               -- CEP
  TELEFONE                      varchar(20),                               -- Telefone
  ENDERECO_COBRANCA             varchar(300),                              -- Endereço de cobrança
  BAIRRO_COBRANCA               varchar(100),                              -- Bairro de cobrança
  CIDADE_COBRANCA               varchar(100),                              -- Cidade de cobrança
  UF_COBRANCA                   varchar(2),                                -- UF de cobrança
  CEP_COBRANCA                  varchar(10),                               -- CEP de cobrança
  COD_USUARIO_CAD               integer references USUARIO,                -- Usuário que cadastrou
  DATA_CAD                      date,                                      -- Data de cadastro
  HORA_CAD                      time,                                      -- Hora de cadastro
  DATA_ALTERACAO                date,                                      -- Data da alteração
  DATA_EMISSAO                  date,                                      -- Data de emissão
  DATA_VENCIMENTO               date,                                      -- Data de vencimento
  VALOR                         numeric(15, 2),                            -- Valor -- two decimals: the bar code takes its digits
  DESCONTO                      numeric(15, 2),                            -- Desconto
  MULTA                         numeric(15, 2),                            -- Multa
  JUROS                         numeric(15, 2),                            -- Juros
  OUTROS_ACESCIMOS              numeric(15, 2),                            -- Outros acréscimos
  OUTROS_DESCONTOS              numeric(15, 2),                            -- Outros descontos
  VALOR_PAGO                    numeric(15, 2),                            -- Valor pago
  VALOR_TARIFA                  numeric(15, 2),                            -- Valor da tarifa
  DATA_PAGAMENTO                date,                                      -- Data de pagamento -- null: open
  COD_FORMA_PAGAMENTO           integer references FORMA_PAGAMENTO,        -- Forma de pagamento
  COD_LOCAL_PAGAMENTO           integer references LOCAL_PAGAMENTO,        -- Local de pagamento
  COD_USUARIO_RECEBIMENTO       integer references USUARIO,                -- Usuário que recebeu
  COD_TIPO_COBRANCA_FATURAMENTO integer,                                   -- Forma de faturamento
  COD_CONVENIO_COBRANCA         integer references CONVENIO_COBRANCA,      -- Convênio de cobrança
  NOSSO_NUMERO                  varchar(40),                               -- Nosso número -- trailing blanks count for some banks
  SEU_NUMERO                    varchar(25),                               -- Seu número -- number and branch: 12341
  COD_BARRA                     varchar(100),                              -- Código de barras
  LINHA_DIGITAVEL               varchar(100),                              -- Linha digitável
  ENVIADA_PARA_BANCO            FLAG default 'F',                          -- Enviada para o banco
  DESCONTADA_SIMPLES            varchar(1),                                -- Tipo da carteira -- as CONVENIO_COBRANCA.TIPO_CARTEIRA
  INSTRUCOES_COBRANCA           blob sub_type text,                        -- Instruções de cobrança
  IDENTIFICADOR                 varchar(80),                               -- Identificador
  OBS                           blob sub_type text,                        -- Observação
  CANCELADO                     FLAG default 'F',                          -- Cancelada
  DATA_CANCELADO                date,                                      -- Data do cancelamento
  MOTIVO_CANCELAMENTO           varchar(2000),                             -- Motivo do cancelamento
  COD_USUARIO_CANCELADO         integer references USUARIO,                -- Usuário que cancelou
  DATA_IMPRESSAO                date,                                      -- Data de impressão -- null: not printed
  HORA_IMPRESSAO                time,                                      -- Hora de impressão
  CPF_VENDEDOR                  varchar(20) references VENDEDOR on update cascade, -- Vendedor -- the customer's, then
  primary key (COD_DUPLICATA, COD_FILIAL)
);
create descending index DUPLICATA_MAX on DUPLICATA (COD_DUPLICATA);
create index DUPLICATA_VENCIMENTO on DUPLICATA (DATA_VENCIMENTO);
create index DUPLICATA_EMISSAO on DUPLICATA (DATA_EMISSAO);
create index DUPLICATA_PAGAMENTO on DUPLICATA (DATA_PAGAMENTO);
create index DUPLICATA_NOME_CLIENTE on DUPLICATA (NOME_CLIENTE);
create index DUPLICATA_CNPJ on DUPLICATA (CNPJ);
create index DUPLICATA_NOSSO_NUMERO on DUPLICATA (NOSSO_NUMERO);
create index DUPLICATA_IDENTIFICADOR on DUPLICATA (IDENTIFICADOR);
create descending index DUPLICATA_VENCIMENTO_DESC on DUPLICATA (DATA_VENCIMENTO);
create descending index DUPLICATA_PAGAMENTO_DESC on DUPLICATA (DATA_PAGAMENTO);
create descending index DUPLICATA_NOME_CLIENTE_DESC on DUPLICATA (NOME_CLIENTE);
create descending index DUPLICATA_CNPJ_DESC on DUPLICATA (CNPJ);
create descending index DUPLICATA_NOSSO_NUMERO_DESC on DUPLICATA (NOSSO_NUMERO);
create descending index DUPLICATA_IDENTIFICADOR_DESC on DUPLICATA (IDENTIFICADOR);
alter table CTRC add foreign key (COD_DUPLICATA, COD_FILIAL_DUPLICATA) references DUPLICATA on update cascade on delete set null;

create table DUPLICATA_ITENS ( -- CTRCs da duplicata
  COD_CTRC             integer,                    -- CTRC
  COD_FILIAL_CTRC      integer,                    -- Filial do CTRC
  COD_DUPLICATA        integer,                    -- Duplicata
  COD_FILIAL_DUPLICATA integer,                    -- Filial da duplicata
  DATA_CAD             date,                       -- Data de cadastro
  HORA_CAD             time,                       -- Hora de cadastro
  COD_USUARIO          integer references USUARIO, -- Usuário
  primary key (COD_CTRC, COD_FILIAL_CTRC, COD_DUPLICATA, COD_FILIAL_DUPLICATA),
  foreign key (COD_CTRC, COD_FILIAL_CTRC) references CTRC on update cascade,
  foreign key (COD_DUPLICATA, COD_FILIAL_DUPLICATA) references DUPLICATA on update cascade on delete cascade
);

create table DUPLICATA_ATENDIMENTO ( -- Atendimentos de cobrança
  CODIGO               integer,                                -- Número do atendimento
  COD_FILIAL           integer references FILIAL (COD_FILIAL), -- Filial
  COD_DUPLICATA        integer,                                -- Duplicata
  COD_FILIAL_DUPLICATA integer,                                -- Filial da duplicata
  COD_TIPO_ATENDIMENTO integer references TIPO_ATENDIMENTO,    -- Tipo de atendimento
  COD_USUARIO          integer references USUARIO,             -- Usuário
  DATA                 date,                                   -- Data do atendimento
  HORA                 time,                                   -- Hora do atendimento
  COMENTARIO           blob sub_type text,                     -- Comentário
  AVISAR               FLAG,                                   -- Avisar -- 'T': shown as a notice
  primary key (CODIGO, COD_FILIAL),
  foreign key (COD_DUPLICATA, COD_FILIAL_DUPLICATA) references DUPLICATA on update cascade
);
create descending index DUPLICATA_ATENDIMENTO_MAX on DUPLICATA_ATENDIMENTO (COD_FILIAL, CODIGO);

create table TIPO_MOVIMENTACAO_DUPLICATA ( -- Tipos de movimentação de duplicatas
  COD_TIPO_MOVIMEN_DUPL integer primary key,   -- Código do tipo de movimentação
  DESCRICAO             varchar(100) not null  -- Descrição
);
create descending index TIPO_MOVIMENTACAO_DUPLICATA_MAX on TIPO_MOVIMENTACAO_DUPLICATA (COD_TIPO_MOVIMEN_DUPL);

create table DUPLICATA_MOVIMENTACAO ( -- Movimentações de duplicatas
  COD_DUPLICATA_MOVIMENTACAO      integer,                                   -- Número da movimentação
  COD_FILIAL                      integer references FILIAL (COD_FILIAL),    -- Filial
  COD_TIPO_MOVIMENTACAO_DUPLICATA integer references TIPO_MOVIMENTACAO_DUPLICATA, -- Tipo de movimentação
  COD_USUARIO_CAD                 integer references USUARIO,                -- Usuário que cadastrou
  DATA_CAD                        date,                                      -- Data de cadastro
  HORA_CAD                        time,                                      -- Hora de cadastro
  PESSOA_RESPONSAVEL              varchar(250),                              -- Pessoa responsável
  OBS                             blob sub_type text,                        -- Observação
  COD_USUARIO_ULTIMA_ALTERACAO    integer references USUARIO,                -- Usuário da última alteração
  DATA_ALTERACAO                  date,                                      -- Data da alteração
  primary key (COD_DUPLICATA_MOVIMENTACAO, COD_FILIAL)
);
create descending index DUPLICATA_MOVIMENTACAO_MAX on DUPLICATA_MOVIMENTACAO (COD_FILIAL, COD_DUPLICATA_MOVIMENTACAO);
create descending index DUPLICATA_MOVIMENTACAO_ULTIMAS on DUPLICATA_MOVIMENTACAO (COD_DUPLICATA_MOVIMENTACAO);

create table DUPLICATA_MOVIMENTACAO_ITEM ( -- Itens da movimentação de duplicatas
  COD_MOVIMENTACAO_ITEM      integer,                    -- Item da movimentação
  COD_FILIAL                 integer,                    -- Filial
  COD_DUPLICATA_MOVIMENTACAO integer,                    -- Movimentação
  TIPO                       char(1),                    -- Tipo -- 'D' invoice, 'M' dispatch note, null: from a bank return
  COD_DUPLICATA              integer,                    -- Duplicata
  COD_FILIAL_DUPLICATA       integer,                    -- Filial da duplicata
  COD_MINUTA                 integer,                    -- Minuta
  NOME_CLIENTE               varchar(150),               -- Nome do cliente
  CNPJ_CLIENTE               varchar(20),                -- CNPJ do cliente
  VALOR                      numeric(15, 2),             -- Valor
  COD_USUARIO                integer references USUARIO, -- Usuário
  DATA_CAD                   date,                       -- Data de cadastro
  HORA_CAD                   time,                       -- Hora de cadastro
  BLOQUEADO                  FLAG,                       -- Bloqueado -- 'T': held by this movement
  OBS                        varchar(1000),              -- Observação
  primary key (COD_MOVIMENTACAO_ITEM, COD_FILIAL),
  foreign key (COD_DUPLICATA_MOVIMENTACAO, COD_FILIAL) references DUPLICATA_MOVIMENTACAO on update cascade on delete cascade,
  foreign key (COD_DUPLICATA, COD_FILIAL_DUPLICATA) references DUPLICATA on update cascade
);
create descending index DUPLICATA_MOVIMENTACAO_ITEM_MAX on DUPLICATA_MOVIMENTACAO_ITEM (COD_FILIAL, COD_MOVIMENTACAO_ITEM);

create table DUPLICATA_PENDENCIAS ( -- Pendências de faturamento do cliente
  COD_DUPLICATA_PENDENCIA integer,                                   -- Número da pendência
  COD_FILIAL              integer references FILIAL (COD_FILIAL),    -- Filial
  COD_CLIENTE             varchar(20) references CLIENTE on update cascade, -- Cliente
  COD_USUARIO             integer references USUARIO,                -- Usuário
  DATA_CAD                date,                                      -- Data de cadastro
  HORA_CAD                time,                                      -- Hora de cadastro
  COMENTARIO              varchar(5000),                             -- Comentário
  CONCLUIDO               FLAG,                                      -- Concluída
  primary key (COD_DUPLICATA_PENDENCIA, COD_FILIAL)
);
create sequence GEN_DUPLICATA_PENDENCIAS;

-- The columns of DUPLICATA that stay editable once the invoice was sent to the bank.
create table DUPLICATA_CAMPOS_ALTERACAO ( -- Campos da duplicata que podem ser alterados
  CODIGO          integer primary key, -- Código
  NOME_CAMPO      varchar(31),         -- Campo
  DESCRICAO_CAMPO varchar(100)         -- Descrição do campo
);
create sequence GEN_DUPLICATA_CAMPO_ALTERACAO;

create table FATURAMENTO_DADOS_CLIENTE_OBRIG ( -- Dados do cliente obrigatórios para faturar
  NOME_CAMPO varchar(31) primary key, -- Campo
  DESCRICAO  varchar(100)             -- Descrição
);
