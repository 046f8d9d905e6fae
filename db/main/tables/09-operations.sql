create table COLETA_STATUS ( -- Situações da coleta
  COD_STATUS_COLETA integer primary key, -- Código da situação
  DESCRICAO         varchar(100),        -- Descrição
  COR               varchar(30)          -- Cor -- clRed, or $00BBGGRR
);
create descending index COLETA_STATUS_MAX on COLETA_STATUS (COD_STATUS_COLETA);

create table COLETAS ( -- Coletas
  COD_COLETA                   integer,                                   -- Número da coleta -- from PARAMETROS_COLETA.NUMERO
  COD_FILIAL                   integer references FILIAL (COD_FILIAL),    -- Filial
  COD_CLIENTE                  varchar(20) references CLIENTE on update cascade, -- Cliente
  COD_USUARIO                  integer references USUARIO,                -- Usuário
  COD_STATUS_COLETA            integer references COLETA_STATUS,          -- Situação da coleta
  COD_CFOP                     integer references CFOP,                   -- CFOP
  DATA                         date,                                      -- Data
  HORA                         time,                                      -- Hora
  PRONTO                       FLAG,                                      -- Mercadoria pronta
  SOLICITANTE                  varchar(150),                              -- Solicitante
  ENDERECO_ENTREGA_LOGRADOURO  varchar(150),                              -- Logradouro da coleta
  ENDERECO_ENTREGA_NUMERO      varchar(20),                               -- Número da coleta
  ENDERECO_ENTREGA_COMPLEMENTO varchar(100),                              -- Complemento da coleta
  ENDERECO_ENTREGA_BAIRRO      varchar(100),                              -- Bairro da coleta
  ENDERECO_ENTREGA_CIDADE      varchar(100),                              -- Cidade da coleta
  ENDERECO_ENTREGA_CIDADE_IBGE varchar(7),                                -- Código IBGE da cidade da coleta
  ENDERECO_ENTREGA_UF          varchar(2),                                -- UF da coleta
  ENDERECO_ENTREGA_CEP         varchar(10),                               -- CEP da coleta
  OBS                          blob sub_type text,                        -- Observação
  DESTINATARIO                 varchar(150),                              -- Destinatário
  COD_ROTA                     integer references ROTA,                   -- Rota
  COD_TIPO_MERCADORIA          integer references TIPO_MERCADORIA,        -- Tipo de mercadoria
  VOLUME                       numeric(15, 4),                            -- Volume
  PESO                         numeric(15, 4),                            -- Peso
  NOTA_FISCAL                  varchar(20),                               -- Nota fiscal
  DATA_NOTA_FISCAL             date,                                      -- Data da nota fiscal
  primary key (COD_COLETA, COD_FILIAL)
);
create descending index COLETAS_MAX on COLETAS (COD_FILIAL, COD_COLETA);
create index COLETAS_DATA on COLETAS (COD_FILIAL, DATA);
create descending index COLETAS_ULTIMA_DATA on COLETAS (DATA);

create table COLETAS_DESTINOS ( -- Destinos da coleta
  COD_COLETAS_DESTINO  integer primary key,                       -- Código do destino da coleta
  COD_COLETA           integer,                                   -- Coleta
  COD_FILIAL           integer,                                   -- Filial da coleta
  COD_CLIENTE_DESTINO  varchar(20) references CLIENTE on update cascade, -- Destinatário
  NOTA_CHAVE_NFE       varchar(60),                               -- Chave da NF-e
  NOTA_NUMERO          varchar(20),                               -- Número da nota fiscal
  NOTA_SERIE           varchar(10),                               -- Série da nota fiscal
  NOTA_MODELO          varchar(5),                                -- Modelo da nota fiscal
  NOTA_DATA_EMISSAO    date,                                      -- Data de emissão da nota fiscal
  NOTA_CFOP            varchar(10),                               -- CFOP da nota fiscal
  NOTA_TIPO_MERCADORIA integer references TIPO_MERCADORIA,        -- Tipo de mercadoria
  NOTA_VALOR           numeric(15, 2),                            -- Valor da nota fiscal
  NOTA_PESO            numeric(15, 4),                            -- Peso
  NOTA_VOLUMES         numeric(15, 4),                            -- Volumes
  foreign key (COD_COLETA, COD_FILIAL) references COLETAS on update cascade
);
create descending index COLETAS_DESTINOS_MAX on COLETAS_DESTINOS (COD_COLETAS_DESTINO);

create table MANIFESTO ( -- Manifestos de carga
  COD_MANIFESTO            integer,                                   -- Número do manifesto
  COD_FILIAL_CADASTRO      integer references FILIAL (COD_FILIAL),    -- Filial
  MODELO                   integer,                                   -- Modelo -- 58: MDF-e, 0: paper
  SERIE                    varchar(5),                                -- Série
  DATA_CADASTRO            date,                                      -- Data de cadastro
  HORA_CADASTRO            time,                                      -- Hora de cadastro
  COD_USUARIO              integer references USUARIO,                -- Usuário
  DATA_VIAGEM              date,                                      -- Data da viagem
  HORA_VIAGEM              time,                                      -- Hora da viagem
  COD_ROTA                 integer references ROTA,                   -- Rota
  CPF_MOTORISTA            varchar(20) references MOTORISTA on update cascade, -- Motorista
  PLACA_VEICULO1           varchar(10) references VEICULO on update cascade, -- Veículo
  PLACA_VEICULO2           varchar(10) references VEICULO on update cascade, -- Reboque
  SEGURADORA_CNPJ          varchar(20) references SEGURADORA on update cascade, -- Seguradora
  NUMERO_LACRE             varchar(60),                               -- Número do lacre
  CIOT                     varchar(20),                               -- CIOT
  NCM                      varchar(8),                                -- NCM da carga -- empty: the shipper's invoice tells
  VALE_PEDAGIO_CNPJ        varchar(20),                               -- CNPJ do fornecedor do vale-pedágio
  VALE_PEDAGIO_COMPROVANTE varchar(30),                               -- Comprovante do vale-pedágio
  VALE_PEDAGIO_VALOR       numeric(15, 2),                            -- Valor do vale-pedágio
  TIPO_EMISSAO             varchar(30),                               -- Tipo de emissão
  CTE_FINALIDADE           varchar(30),                               -- Finalidade
  CHAVE_ACESSO             varchar(60),                               -- Chave de acesso
  QRCODE                   varchar(1000),                             -- QR Code
  PROTOCOLO_TRANSMISSAO    varchar(60),                               -- Protocolo de transmissão
  DATA_IMPRESSAO           date,                                      -- Data de impressão
  HORA_IMPRESSAO           time,                                      -- Hora de impressão
  PROTOCOLO_ENCERRAMENTO   varchar(60),                               -- Protocolo de encerramento -- empty: open
  COD_USUARIO_ENCERRAMENTO integer references USUARIO,                -- Usuário que encerrou
  DATA_ENCERRAMENTO        date,                                      -- Data do encerramento
  HORA_ENCERRAMENTO        time,                                      -- Hora do encerramento
  PROTOCOLO_CANCELAMENTO   varchar(60),                               -- Protocolo de cancelamento
  COD_USUARIO_CANCELAMENTO integer references USUARIO,                -- Usuário que cancelou
  DATA_CANCELAMENTO        date,                                      -- Data do cancelamento
  HORA_CANCELAMENTO        time,                                      -- Hora do cancelamento
  MOTIVO_CANCELAMENTO      varchar(1000),                             -- Motivo do cancelamento
  primary key (COD_MANIFESTO, COD_FILIAL_CADASTRO, MODELO)
);
create descending index MANIFESTO_MAX on MANIFESTO (COD_FILIAL_CADASTRO, MODELO, COD_MANIFESTO);
create index MANIFESTO_VIAGEM on MANIFESTO (COD_FILIAL_CADASTRO, DATA_VIAGEM);
create index MANIFESTO_DATA_VIAGEM on MANIFESTO (DATA_VIAGEM);
create descending index MANIFESTO_DATA_VIAGEM_DESC on MANIFESTO (DATA_VIAGEM);
create index MANIFESTO_CHAVE on MANIFESTO (CHAVE_ACESSO);
alter table CTRC add foreign key (COD_MANIFESTO, COD_FILIAL_MANIFESTO, MODELO_MANIFESTO) references MANIFESTO;

-- Written before its manifest, so without foreign key; a trigger deletes it. Its key is the order of the states.
create table MANIFESTO_PERCURSO ( -- Estados do percurso do manifesto
  COD_MAN_PERCURSO integer primary key, -- Código do percurso
  COD_MANIFESTO    integer,             -- Manifesto
  COD_FILIAL       integer,             -- Filial do manifesto
  MODELO           integer,             -- Modelo do manifesto
  SEQUENCIA        integer,             -- Sequência
  UF               varchar(2)           -- UF
);
create descending index MANIFESTO_PERCURSO_MAX on MANIFESTO_PERCURSO (COD_MAN_PERCURSO);
create index MANIFESTO_PERCURSO_MANIFESTO on MANIFESTO_PERCURSO (COD_MANIFESTO, COD_FILIAL, MODELO);

create table MINUTAS_DESPACHO ( -- Minutas de despacho
  COD_MINUTA_DESPACHO         integer,                                   -- Número da minuta
  COD_FILIAL                  integer references FILIAL (COD_FILIAL),    -- Filial
  COD_USUARIO                 integer references USUARIO,                -- Usuário
  DATA                        date,                                      -- Data
  HORA                        time,                                      -- Hora
  COD_CFOP                    integer references CFOP,                   -- CFOP
  COD_ROTA                    integer references ROTA,                   -- Rota
  COD_TABELA                  integer references TABELA,                 -- Tabela de frete -- null: total typed by hand
  COD_ESPECIE_MERCADORIA      integer references ESPECIE_MERCADORIA,     -- Espécie da mercadoria
  CIF_FOB                     char(1),                                   -- Frete CIF ou FOB -- 'C' or 'F'
  COD_REMETENTE               varchar(20) references CLIENTE on update cascade, -- Remetente
  REMETENTE_CNPJ              varchar(20),                               -- CNPJ do remetente
  REMETENTE_NOME              varchar(150),                              -- Nome do remetente
  REMETENTE_INSCR_ESTADUAL    varchar(30),                               -- Inscrição estadual do remetente
  REMETENTE_ENDERECO          varchar(150),                              -- Endereço do remetente
  REMETENTE_NUMERO            varchar(20),                               -- Número do endereço do remetente
  REMETENTE_COMPLEMENTO       varchar(100),                              -- Complemento do endereço do remetente
  REMETENTE_BAIRRO            varchar(100),                              -- Bairro do remetente
  REMETENTE_MUNICIPIO         varchar(100),                              -- Município do remetente
  REMETENTE_UF                varchar(2),                                -- UF do remetente
  REMETENTE_CEP               varchar(10),                               -- CEP do remetente
  REMETENTE_FONE              varchar(20),                               -- Telefone do remetente
  REMETENTE_COD_TABELA        integer,                                   -- Tabela de frete do remetente
  REMETENTE_TABELA            varchar(150),                              -- Nome da tabela do remetente
  COD_DESTINATARIO            varchar(20) references CLIENTE on update cascade, -- Destinatário
  DESTINATARIO_CNPJ           varchar(20),                               -- CNPJ do destinatário
  DESTINATARIO_NOME           varchar(150),                              -- Nome do destinatário
  DESTINATARIO_INSCR_ESTADUAL varchar(30),                               -- Inscrição estadual do destinatário
  DESTINATARIO_ENDERECO       varchar(150),                              -- Endereço do destinatário
  DESTINATARIO_NUMERO         varchar(20),                               -- Número do endereço do destinatário
  DESTINATARIO_COMPLEMENTO    varchar(100),                              -- Complemento do endereço do destinatário
  DESTINATARIO_BAIRRO         varchar(100),                              -- Bairro do destinatário
  DESTINATARIO_MUNICIPIO      varchar(100),                              -- Município do destinatário
  DESTINATARIO_UF             varchar(2),                                -- UF do destinatário
  DESTINATARIO_CEP            varchar(10),                               -- CEP do destinatário
  DESTINATARIO_FONE           varchar(20),                               -- Telefone do destinatário
  DESTINATARIO_COD_TABELA     integer,                                   -- Tabela de frete do destinatário
  DESTINATARIO_TABELA         varchar(150),                              -- Nome da tabela do destinatário
  NATUREZA_CARGA              varchar(100),                              -- Natureza da carga
  ESPECIE                     varchar(100),                              -- Espécie
  NUM_NOTA_FISCAL             varchar(60),                               -- Número da nota fiscal
  VALOR_MERCADORIA            numeric(15, 2),                            -- Valor da mercadoria
  QUANTIDADE                  numeric(15, 4),                            -- Quantidade
  PESO                        numeric(15, 4),                            -- Peso
  PESO_CUBADO                 numeric(15, 4),                            -- Peso cubado
  -- 'S' calculated, 'M' typed, null: never calculated
  TIPO_CALCULO                char(1),                                   -- Tipo de cálculo
  VALOR_TOTAL                 numeric(15, 4),                            -- Valor total
  BASE_CALCULO                numeric(15, 4),                            -- Base de cálculo
  ALIQUOTA                    numeric(15, 4),                            -- Alíquota
  VALOR_ICMS                  numeric(15, 4),                            -- Valor do ICMS
  IMPOSTO_TEXTO_IMPRESSAO     blob sub_type text,                        -- Texto do imposto
  OBS                         blob sub_type text,                        -- Observação
  COD_USUARIO_IMPRESSAO       integer references USUARIO,                -- Usuário que imprimiu
  DATA_IMPRESSAO              date,                                      -- Data de impressão -- null: never printed
  HORA_IMPRESSAO              time,                                      -- Hora de impressão
  primary key (COD_MINUTA_DESPACHO, COD_FILIAL)
);
create descending index MINUTAS_DESPACHO_MAX on MINUTAS_DESPACHO (COD_FILIAL, COD_MINUTA_DESPACHO);

create table MINUTA_DESP_COMPOSICAO ( -- Composição do frete da minuta
  COD_MINUTA_DESP_COMPOSICAO integer,        -- Item da composição
  COD_MINUTA_DESPACHO        integer,        -- Minuta de despacho
  COD_FILIAL                 integer,        -- Filial da minuta
  COD_ITEM_CTRC              integer,        -- Item do frete
  DESCRICAO                  varchar(100),   -- Descrição
  VALOR                      numeric(15, 4), -- Valor
  primary key (COD_MINUTA_DESP_COMPOSICAO, COD_MINUTA_DESPACHO, COD_FILIAL),
  foreign key (COD_MINUTA_DESPACHO, COD_FILIAL) references MINUTAS_DESPACHO on update cascade on delete cascade
);

create table MINUTA_DESP_TIPO_MERCADORIA ( -- Tipos de mercadoria da minuta
  COD                 integer,        -- Item
  COD_MINUTA_DESPACHO integer,        -- Minuta de despacho
  COD_FILIAL          integer,        -- Filial da minuta
  COD_TIPO_MERCADORIA integer,        -- Tipo de mercadoria
  TIPO_MERCADORIA     varchar(100),   -- Tipo de mercadoria
  VALOR_UNITARIO      numeric(15, 4), -- Valor unitário
  QUANTIDADE          numeric(15, 4), -- Quantidade
  PESO                numeric(15, 4), -- Peso
  PESO_CUBADO         numeric(15, 4), -- Peso cubado
  POSSUI_REGRA        FLAG,           -- Possui regra própria
  RELACAO             varchar(20),    -- Relação -- 'V' value, 'P' weight
  primary key (COD, COD_MINUTA_DESPACHO, COD_FILIAL),
  foreign key (COD_MINUTA_DESPACHO, COD_FILIAL) references MINUTAS_DESPACHO on update cascade on delete cascade
);

create table RECEBE_MERCADORIAS ( -- Recebimento de mercadorias
  COD_CTRC               integer,                                -- Número do recebimento -- also the number of the bill it becomes
  COD_FILIAL             integer references FILIAL (COD_FILIAL), -- Filial
  COD_USUARIO            integer references USUARIO,             -- Usuário
  DATA_CHEGADA           date,                                   -- Data da chegada
  HORA_CHEGADA           time,                                   -- Hora da chegada
  NF                     integer,                                -- Nota fiscal
  VOLUMES                integer,                                -- Volumes
  AGRUPAMENTO            integer,                                -- Agrupamento de volumes
  DESTINO                varchar(150),                           -- Destinatário
  COD_ESPECIE_MERCADORIA integer references ESPECIE_MERCADORIA,  -- Espécie da mercadoria
  COD_ROTA               integer references ROTA,                -- Rota
  FILIAL_ORIGEM_SIGLA    varchar(100),                           -- Sigla da origem
  FILIAL_DESTINO_SIGLA   varchar(100),                           -- Sigla do destino
  CODIGO_BARRAS          varchar(20),                            -- Código de barras -- branch in 2 digits, number in 6
  primary key (COD_CTRC, COD_FILIAL)
);
create descending index RECEBE_MERCADORIAS_ULTIMOS on RECEBE_MERCADORIAS (COD_CTRC);

create table ENTREGAS_SAIDA ( -- Saídas para entrega
  COD_ENTREGAS_SAIDA integer,                                   -- Número da saída para entrega
  COD_FILIAL         integer references FILIAL (COD_FILIAL),    -- Filial
  COD_USUARIO        integer references USUARIO,                -- Usuário
  CPF_MOTORISTA      varchar(20) references MOTORISTA on update cascade, -- Motorista
  PLACA_VEICULO      varchar(10) references VEICULO on update cascade, -- Placa do veículo
  AJUDANTE           varchar(150),                              -- Ajudante
  DATA_CAD           date,                                      -- Data de cadastro
  HORA_CAD           time,                                      -- Hora de cadastro
  DATA_SAIDA         date,                                      -- Data da saída
  OBS                blob sub_type text,                        -- Observação
  primary key (COD_ENTREGAS_SAIDA, COD_FILIAL)
);
create descending index ENTREGAS_SAIDA_MAX on ENTREGAS_SAIDA (COD_FILIAL, COD_ENTREGAS_SAIDA);

create table ENTREGA_SAIDA_ITENS ( -- CTRCs da saída para entrega
  COD_CTRC                 integer, -- CTRC
  COD_FILIAL_CTRC          integer, -- Filial do CTRC
  COD_ENTREGAS_SAIDA       integer, -- Saída para entrega
  COD_FILIAL_ENTREGA_SAIDA integer, -- Filial da saída para entrega
  DATA_CAD                 date,    -- Data de cadastro
  COD_USUARIO              integer, -- Usuário
  primary key (COD_CTRC, COD_FILIAL_CTRC),
  foreign key (COD_CTRC, COD_FILIAL_CTRC) references CTRC on update cascade,
  foreign key (COD_ENTREGAS_SAIDA, COD_FILIAL_ENTREGA_SAIDA) references ENTREGAS_SAIDA on update cascade on delete cascade
);

create table ENTREGAS_ENTREGUES ( -- Baixas de entrega
  COD_ENTREGA_ENTREGUES      integer,                                   -- Número da baixa de entrega
  COD_FILIAL                 integer references FILIAL (COD_FILIAL),    -- Filial
  COD_USUARIO                integer references USUARIO,                -- Usuário
  DATA_CAD                   date,                                      -- Data de cadastro
  HORA_CAD                   time,                                      -- Hora de cadastro
  DATA_ENTREGA               date,                                      -- Data da entrega
  -- 'M' driver, 'G' fetched at the warehouse, 'O' other
  FORMA_ENTREGA              char(1),                                   -- Forma de entrega
  CPF_MOTORISTA              varchar(20) references MOTORISTA on update cascade, -- Motorista
  PLACA_VEICULO              varchar(10) references VEICULO on update cascade, -- Placa do veículo
  AJUDANTE                   varchar(150),                              -- Ajudante
  BUSCA_GALPAO_NOME          varchar(150),                              -- Nome de quem retirou
  BUSCA_GALPAO_PLACA_VEICULO varchar(10),                               -- Placa do veículo de quem retirou
  BUSCA_GALPAO_RG            varchar(20),                               -- RG de quem retirou
  BUSCA_GALPAO_CPF           varchar(20),                               -- CPF de quem retirou
  BUSCA_GALPAO_TELE          varchar(20),                               -- Telefone de quem retirou
  BUSCA_GALPAO_CIDADE        varchar(100),                              -- Cidade de quem retirou
  OUTRA_FORMA_ENTREGA        varchar(2000),                             -- Outra forma de entrega
  OBS                        blob sub_type text,                        -- Observação
  primary key (COD_ENTREGA_ENTREGUES, COD_FILIAL)
);
create descending index ENTREGAS_ENTREGUES_MAX on ENTREGAS_ENTREGUES (COD_ENTREGA_ENTREGUES);
create descending index ENTREGAS_ENTREGUES_DATA on ENTREGAS_ENTREGUES (DATA_ENTREGA);
create descending index ENTREGAS_ENTREGUES_FORMA on ENTREGAS_ENTREGUES (FORMA_ENTREGA, DATA_ENTREGA);
alter table CTRC add foreign key (COD_ENTREGAS_ENTREGUES, COD_FILIAL_ENTREGAS_ENTREGUES) references ENTREGAS_ENTREGUES;

create table ENTREGAS_ENTREGUES_ITENS ( -- CTRCs da baixa de entrega
  COD_CTRC                     integer,                    -- CTRC
  COD_FILIAL_CTRC              integer,                    -- Filial do CTRC
  COD_ENTREGA_ENTREGUES        integer,                    -- Baixa de entrega
  COD_FILIAL_ENTREGA_ENTREGUES integer,                    -- Filial da baixa de entrega
  DATA_CAD                     date,                       -- Data de cadastro
  HORA_CAD                     time,                       -- Hora de cadastro
  COD_USUARIO                  integer references USUARIO, -- Usuário
  primary key (COD_CTRC, COD_FILIAL_CTRC),
  foreign key (COD_CTRC, COD_FILIAL_CTRC) references CTRC on update cascade,
  foreign key (COD_ENTREGA_ENTREGUES, COD_FILIAL_ENTREGA_ENTREGUES) references ENTREGAS_ENTREGUES on update cascade
);
