create table COTACAO ( -- Cotações
  COD_COTACAO             integer,                                   -- Número da cotação
  COD_FILIAL              integer references FILIAL (COD_FILIAL),    -- Filial
  COD_CLIENTE             varchar(20) references CLIENTE on update cascade, -- Cliente -- null: not registered
  CNPJ                    varchar(20),                               -- CNPJ
  NOME_CLIENTE            varchar(150),                              -- Nome do cliente
  INSCRICAO               varchar(30),                               -- Inscrição estadual
  TELEFONE1               varchar(20),                               -- Telefone 1
  TELEFONE2               varchar(20),                               -- Telefone 2
  EMAIL                   varchar(500),                              -- E-mail
  SOLICITANTE             varchar(150),                              -- Solicitante
  DESTNATARIO             varchar(150),                              -- Destinatário
  COD_ROTA                integer references ROTA,                   -- Rota
  COD_TABELA              integer references TABELA,                 -- Tabela de frete
  COD_USUARIO             integer references USUARIO,                -- Usuário
  COD_TIPO_MERCADORIA     integer references TIPO_MERCADORIA,        -- Tipo de mercadoria
  DATA                    date,                                      -- Data
  HORA                    time,                                      -- Hora
  CIF_FOB                 char(1),                                   -- Frete CIF ou FOB -- 'C' or 'F'
  NOTA_FISCAL             varchar(60),                               -- Nota fiscal
  VALOR_NF                numeric(15, 4),                            -- Valor da nota fiscal
  VOLUME                  numeric(15, 4),                            -- Volume
  PESO                    numeric(15, 4),                            -- Peso
  PESO_CUBADO             numeric(15, 4),                            -- Peso cubado
  VOLUMOSA                FLAG,                                      -- Carga volumosa
  VALOR_TOTAL             numeric(15, 4),                            -- Valor total
  BASE_CALCULO            numeric(15, 4),                            -- Base de cálculo
  ALIQUOTA                numeric(15, 4),                            -- Alíquota
  VALOR_ICMS              numeric(15, 4),                            -- Valor do ICMS
  VALOR_ISENTO            numeric(15, 4),                            -- Valor isento
  IMPOSTO_TEXTO_IMPRESSAO varchar(5000),                             -- Texto do imposto
  IMPOSTO_PERGUNTA        varchar(5000),                             -- Pergunta do imposto
  IMPOSTO_RESPOSTA        varchar(250),                              -- Resposta do imposto
  OBS                     blob sub_type text,                        -- Observação
  primary key (COD_COTACAO, COD_FILIAL)
);
create descending index COTACAO_MAX on COTACAO (COD_FILIAL, COD_COTACAO);
create descending index COTACAO_ULTIMA on COTACAO (COD_COTACAO);

-- The next two are written before their quote, so without foreign key; a trigger deletes them with it.
create table COTACAO_COMPOSICAO ( -- Composição do frete da cotação
  COD_COTACAO           integer,        -- Cotação
  COD_COTACAO_COPOSICAO integer,        -- Item da composição
  COD_FILIAL            integer,        -- Filial da cotação
  COD_ITEM_CTRC         integer,        -- Item do frete -- 0: other values
  DESCRICAO             varchar(100),   -- Descrição
  VALOR                 numeric(15, 4), -- Valor
  primary key (COD_COTACAO, COD_COTACAO_COPOSICAO, COD_FILIAL)
);

create table COTACAO_TIPO_MERCADORIA ( -- Tipos de mercadoria da cotação
  COD                 integer,        -- Item
  COD_COTACAO         integer,        -- Cotação
  COD_FILIAL          integer,        -- Filial da cotação
  COD_TIPO_MERCADORIA integer,        -- Tipo de mercadoria
  TIPO_MERCADORIA     varchar(100),   -- Tipo de mercadoria
  VALOR_UNITARIO      numeric(15, 4), -- Valor unitário
  QUANTIDADE          numeric(15, 4), -- Quantidade
  PESO                numeric(15, 4), -- Peso
  PESO_CUBADO         numeric(15, 4), -- Peso cubado
  POSSUI_REGRA        FLAG,           -- Possui regra própria
  RELACAO             varchar(20),    -- Relação -- 'V' value, 'P' weight
  primary key (COD, COD_COTACAO, COD_FILIAL)
);

-- A new bill is posted nearly empty to reserve its number: only the key may refuse null.
create table CTRC ( -- Conhecimentos de transporte (CTRC)
  CODIGO                         integer,                                   -- Número do CTRC -- from PARAMETROS_CTRC.NUMERO
  COD_FILIAL                     integer references FILIAL (COD_FILIAL),    -- Filial emissora
  SERIE_CTRC                     varchar(5),                                -- Série do CTRC -- '1' and 'I' are electronic
  MODELO                         integer,                                   -- Modelo -- 57: CT-e
  -- NORMAL, COMPLEMENTO, ANULAÇÃO, SUBSTITUIÇÃO
  TIPO_CTRC                      varchar(20),                               -- Tipo do CTRC
  TIPO_SERVICO                   varchar(60),                               -- Tipo de serviço
  CTE_TIPO_EMISSAO               varchar(30),                               -- Tipo de emissão do CT-e
  CTE_FINALIDADE                 varchar(30),                               -- Finalidade do CT-e
  CCT                            integer,                                   -- Código numérico da chave
  CHAVE_ACESSO                   varchar(60),                               -- Chave de acesso
  PROTOCOLO_TRANSMISSAO          varchar(60),                               -- Protocolo de transmissão -- empty: not authorised
  PROTOCOLO_CANCELAMENTO         varchar(60),                               -- Protocolo de cancelamento
  -- 'D' denied: its number is spent
  RECUSA_SEFAZ                   char(1),                                   -- Recusa da SEFAZ
  CHAVE_ACESSO_CTE_COMPLEMENTADO varchar(60),                               -- Chave do CT-e complementado
  ANULAR_COD                     integer,                                   -- Número do CT-e a anular ou substituir
  ANULAR_CHAVE                   varchar(60),                               -- Chave do CT-e a anular ou substituir
  ANULAR_DATA                    date,                                      -- Data do CT-e a anular ou substituir
  ANULAR_TOMADOR                 varchar(20),                               -- Tomador do CT-e a anular ou substituir
  CHAVE_ANULACAO                 varchar(60),                               -- Chave do documento de anulação
  CTRC_DOC_ANTERIOR_CHAVE        varchar(60),                               -- Chave do documento anterior
  CTRC_DOC_ANTERIOR_CNPJ         varchar(20),                               -- CNPJ do emissor do documento anterior
  CTRC_DOC_ANTERIOR_IE           varchar(30),                               -- Inscrição estadual do emissor anterior
  CTRC_DOC_ANTERIOR_UF           varchar(2),                                -- UF do emissor do documento anterior
  CTRC_DOC_ANTERIOR_NOME         varchar(150),                              -- Nome do emissor do documento anterior
  DATA_CADASTRO                  date,                                      -- Data de cadastro
  HORA_CADASTRO                  time,                                      -- Hora de cadastro
  DATA_EMISSAO                   date,                                      -- Data de emissão
  HORA_EMISSAO                   time,                                      -- Hora de emissão
  COD_USUARIO                    integer references USUARIO,                -- Usuário
  DATA_IMPRESSAO                 date,                                      -- Data de impressão -- first print, or authorisation
  HORA_IMPRESSAO                 time,                                      -- Hora de impressão
  COD_USUARIO_IMPRESSAO          integer references USUARIO,                -- Usuário que imprimiu
  CANCELADO                      FLAG default 'F',                          -- Cancelado
  DATA_CANCELADO                 date,                                      -- Data do cancelamento
  COD_USUARIO_CANCELADO          integer references USUARIO,                -- Usuário que cancelou
  MOTIVO_CANCELADO               varchar(2000),                             -- Motivo do cancelamento
  COD_CLIENTE_ORIGEM             varchar(20) references CLIENTE on update cascade, -- Remetente
  COD_CLIENTE_DESTINO            varchar(20) references CLIENTE on update cascade, -- Destinatário
  COD_CONSIGNATARIO              varchar(20) references CLIENTE on update cascade, -- Consignatário
  COD_EXPEDIDOR                  varchar(20) references CLIENTE on update cascade, -- Expedidor
  COD_REDESPACHO                 integer,                                   -- Transportador do redespacho
  COD_FILIAL_REDESPACHO          integer,                                   -- Filial do transportador do redespacho
  COD_CLIENTE_REDESPACHO         varchar(20) references CLIENTE on update cascade, -- Cliente do redespacho
  FATURAR_PARA_REDESPACHO        FLAG,                                      -- Faturar para o redespacho -- null: no redispatch
  -- 'A' to pay, 'P' paid
  REDESPACHO_FRETE               char(1),                                   -- Frete do redespacho (pago ou a pagar)
  REDESPACHO_NUM_CONHECIMENTO    varchar(30),                               -- Número do conhecimento do redespacho
  -- 'P' paid, 'A' to pay, 'C' by CIF_FOB
  CONSIGNATARIO_FRETE            char(1),                                   -- Frete do consignatário
  CONSIGNATARIO_CALCULADO_ATE    varchar(100),                              -- Frete calculado até
  -- REMETENTE, DESTINARIO, EXPEDIDOR, RECEBEDOR; older rows have others
  TOMADOR_SERVICO                varchar(20),                               -- Tomador do serviço
  -- 'C' the sender pays, 'F' the recipient
  CIF_FOB                        char(1),                                   -- Frete CIF ou FOB
  -- the party that the CT-e names as taker; invoices, books and reports go by it
  COD_PAGADOR                    varchar(20) references CLIENTE on update cascade, -- Pagador do frete
  COD_ROTA                       integer references ROTA,                   -- Rota
  CIDADE_COLETA                  varchar(100),                              -- Cidade de coleta
  COD_IBGE_CIDADE_COLETA         varchar(7),                                -- Código IBGE da cidade de coleta
  UF_COLETA                      varchar(2),                                -- UF de coleta
  CIDADE_ENTREGA                 varchar(100),                              -- Cidade de entrega
  COD_IBGE_CIDADE_ENTREGA        varchar(7),                                -- Código IBGE da cidade de entrega
  UF_ENTREGA                     varchar(2),                                -- UF de entrega
  COD_IBGE_CIDADE_REMETENTE      varchar(7),                                -- Código IBGE da cidade do remetente
  COD_IBGE_CIDADE_DESTINATARIO   varchar(7),                                -- Código IBGE da cidade do destinatário
  COD_ESPECIE_MERCADORIA         integer references ESPECIE_MERCADORIA,     -- Espécie da mercadoria
  PESO_CUBADO                    numeric(15, 4),                            -- Peso cubado
  CUBADO_COMPRIMENTO             numeric(15, 4),                            -- Comprimento (cubagem)
  CUBADO_LARGURA                 numeric(15, 4),                            -- Largura (cubagem)
  CUBADO_ALTURA                  numeric(15, 4),                            -- Altura (cubagem)
  CUBADO_VARIACAO                varchar(20),                               -- Fator de cubagem
  VOLUMOSA                       FLAG,                                      -- Carga volumosa
  CTRC_NAO_SEGURADO              FLAG,                                      -- Carga não segurada
  CTRC_NAO_SEGURADO_MOTIVO       varchar(250),                              -- Motivo da carga não segurada
  CTRC_NAO_SEGURADO_OBS          varchar(500),                              -- Observação da carga não segurada
  COD_TABELA                     integer references TABELA,                 -- Tabela de frete -- null: total typed by hand
  COD_TABELA_PROMOCAO            integer references TABELA,                 -- Tabela da promoção
  TIPO_CALCULO                   char(1),                                   -- Tipo de cálculo -- 'S' calculated, 'M' typed
  VALOR_TOTAL                    numeric(15, 4),                            -- Valor total do frete
  VALOR_OUTROS                   numeric(15, 4),                            -- Outros valores
  DESCONTO_PARA_DUPLICATA        numeric(15, 4),                            -- Desconto para a duplicata
  TOTAL_FRETE                    numeric(15, 4),                            -- Total do frete
  DESPACHO                       numeric(15, 4),                            -- Despacho
  VALOR_ISENTO                   numeric(15, 4),                            -- Valor isento
  COD_CFOP                       integer references CFOP,                   -- CFOP
  ALIQUOTA                       numeric(15, 4),                            -- Alíquota -- per cent
  BASE_CALCULO                   numeric(15, 4),                            -- Base de cálculo
  VALOR_ICMS                     numeric(15, 4),                            -- Valor do ICMS
  IMPOSTO_VALOR_RESTITUIDO       numeric(15, 4),                            -- Valor do imposto restituído
  IMPOSTO_TEXTO_IMPRESSAO        blob sub_type text,                        -- Texto do imposto
  IMPOSTO_PERGUNTA               blob sub_type text,                        -- Pergunta do imposto
  IMPOSTO_RESPOSTA               varchar(250),                              -- Resposta do imposto
  OBS_LIVRO_REGISTRO             varchar(500),                              -- Observação do livro de registro
  OBS                            blob sub_type text,                        -- Observação
  OBS_NAO_IMPRESSO               blob sub_type text,                        -- Observação não impressa
  COD_MANIFESTO                  integer,                                   -- Manifesto -- null: on none
  COD_FILIAL_MANIFESTO           integer,                                   -- Filial do manifesto
  MODELO_MANIFESTO               integer,                                   -- Modelo do manifesto
  COD_DUPLICATA                  integer,                                   -- Duplicata -- null: not billed
  COD_FILIAL_DUPLICATA           integer,                                   -- Filial da duplicata
  DATA_ENTREGA                   date,                                      -- Data da entrega
  COD_ENTREGAS_ENTREGUES         integer,                                   -- Baixa de entrega
  COD_FILIAL_ENTREGAS_ENTREGUES  integer,                                   -- Filial da baixa de entrega
  OBS_BLOQUEIO                   varchar(1000),                             -- Observação do bloqueio
  COLETA                         varchar(30),                               -- Coleta
  CONTROLE_ENTREGA               varchar(30),                               -- Controle de entrega
  DEVOLUCAO                      varchar(30),                               -- Devolução
  PLACA_VEICULO                  varchar(10),                               -- Placa do veículo
  primary key (CODIGO, COD_FILIAL),
  foreign key (COD_REDESPACHO, COD_FILIAL_REDESPACHO) references TRANSPORTADORES
);
create descending index CTRC_MAX on CTRC (COD_FILIAL, CODIGO);
create index CTRC_FILIAL_EMISSAO on CTRC (COD_FILIAL, DATA_EMISSAO);
create index CTRC_EMISSAO on CTRC (DATA_EMISSAO);
-- The orderings of the bill list. An index is walked in one direction only; without one, whole rows are sorted.
create index CTRC_FILIAL_NUMERO on CTRC (COD_FILIAL, CODIGO);
create descending index CTRC_NUMERO_DESC on CTRC (CODIGO);
create descending index CTRC_FILIAL_EMISSAO_DESC on CTRC (COD_FILIAL, DATA_EMISSAO);
create descending index CTRC_EMISSAO_DESC on CTRC (DATA_EMISSAO);
create index CTRC_ENTREGA on CTRC (DATA_ENTREGA);
create descending index CTRC_ENTREGA_DESC on CTRC (DATA_ENTREGA);
create index CTRC_TOTAL on CTRC (VALOR_TOTAL);
create descending index CTRC_TOTAL_DESC on CTRC (VALOR_TOTAL);
create index CTRC_CANCELADO on CTRC (CANCELADO);
create descending index CTRC_CANCELADO_DESC on CTRC (CANCELADO);
create index CTRC_CHAVE on CTRC (CHAVE_ACESSO);
create descending index CTRC_CHAVE_DESC on CTRC (CHAVE_ACESSO);
create descending index CTRC_ORIGEM_DESC on CTRC (COD_CLIENTE_ORIGEM);
create descending index CTRC_DESTINO_DESC on CTRC (COD_CLIENTE_DESTINO);
create descending index CTRC_MANIFESTO_DESC on CTRC (COD_MANIFESTO);
create index CTRC_ANULAR on CTRC (ANULAR_COD);

-- The next four are written before their bill, or under a number that still changes, so without foreign key.
-- Triggers let them follow the bill's number and delete them with it.
create table CTRC_COMPOSICAO ( -- Composição do frete do CTRC
  COD_CTRC            integer,        -- CTRC
  COD_CTRC_COMPOSICAO integer,        -- Item da composição
  COD_FILIAL          integer,        -- Filial do CTRC
  COD_ITEM_CTRC       integer,        -- Item do frete -- 0: other values
  DESCRICAO           varchar(100),   -- Descrição
  VALOR               numeric(15, 4), -- Valor
  primary key (COD_CTRC, COD_CTRC_COMPOSICAO, COD_FILIAL)
);

create table CTRC_TIPO_MERCADORIA ( -- Tipos de mercadoria do CTRC
  CODIGO              integer,        -- Item
  COD_CTRC            integer,        -- CTRC
  COD_FILIAL          integer,        -- Filial do CTRC
  COD_TIPO_MERCADORIA integer,        -- Tipo de mercadoria
  TIPO_MERCADORIA     varchar(100),   -- Tipo de mercadoria
  VALOR_UNITARIO      numeric(15, 4), -- Valor unitário
  QUANTIDADE          numeric(15, 4), -- Quantidade
  PESO                numeric(15, 4), -- Peso
  PESO_CUBADO         numeric(15, 4), -- Peso cubado
  RELACAO             varchar(20),    -- Relação -- 'V' value, 'P' weight
  POSSUI_REGRA        FLAG,           -- Possui regra própria
  primary key (CODIGO, COD_CTRC, COD_FILIAL)
);
create index CTRC_TIPO_MERCADORIA_CTRC on CTRC_TIPO_MERCADORIA (COD_CTRC, COD_FILIAL);

create table CTRC_DADOS_IMPRESSOS ( -- Dados impressos do CTRC
  COD_CTRC                      integer,        -- CTRC
  COD_FILIAL_CTRC               integer,        -- Filial do CTRC
  COD_REMETENTE                 varchar(20),    -- Remetente
  REMETENTE_NOME                varchar(150),   -- Nome do remetente
  REMETENTE_CNPJ                varchar(20),    -- CNPJ do remetente -- 00000000000000: abroad
  REMETENTE_INSCR_ESTADUAL      varchar(30),    -- Inscrição estadual do remetente
  REMETENTE_ENDERECO            varchar(150),   -- Endereço do remetente
  REMETENTE_END_NUMERO          varchar(20),    -- Número do endereço do remetente
  REMETENTE_END_COMPLEMENTO     varchar(100),   -- Complemento do endereço do remetente
  REMETENTE_BAIRRO              varchar(100),   -- Bairro do remetente
  REMETENTE_MUNICIPIO           varchar(100),   -- Município do remetente
  REMETENTE_COD_MUNICIPIO       varchar(7),     -- Código IBGE do município do remetente -- 9999999: abroad
  REMETENTE_UF                  varchar(2),     -- UF do remetente -- EX: abroad
  REMETENTE_CEP                 varchar(10),    -- CEP do remetente
  REMETENTE_COD_PAIS            integer,        -- Código do país do remetente
  REMETENTE_NOME_PAIS           varchar(100),   -- País do remetente
  REMETENTE_FONE                varchar(20),    -- Telefone do remetente
  REMETENTE_TABELA              integer,        -- Tabela de frete do remetente
  REMETENTE_COD_TABELA          integer,        -- Código da tabela do remetente
  COD_DESTINATARIO              varchar(20),    -- Destinatário
  DESTINATARIO_NOME             varchar(150),   -- Nome do destinatário
  DESTINATARIO_CNPJ             varchar(20),    -- CNPJ do destinatário
  DESTINATARIO_INSCR_ESTADUAL   varchar(30),    -- Inscrição estadual do destinatário
  DESTINATARIO_ENDERECO         varchar(150),   -- Endereço do destinatário
  DESTINATARIO_END_NUMERO       varchar(20),    -- Número do endereço do destinatário
  DESTINATARIO_END_COMPLEMENTO  varchar(100),   -- Complemento do endereço do destinatário
  DESTINATARIO_BAIRRO           varchar(100),   -- Bairro do destinatário
  DESTINATARIO_MUNICIPIO        varchar(100),   -- Município do destinatário
  DESTINATARIO_COD_MUNICIPIO    varchar(7),     -- Código IBGE do município do destinatário
  DESTINATARIO_UF               varchar(2),     -- UF do destinatário
  DESTINATARIO_CEP              varchar(10),    -- CEP do destinatário
  DESTINATARIO_COD_PAIS         integer,        -- Código do país do destinatário
  DESTINATARIO_NOME_PAIS        varchar(100),   -- País do destinatário
  DESTINATARIO_FONE             varchar(20),    -- Telefone do destinatário
  DESTINATARIO_TABELA           integer,        -- Tabela de frete do destinatário
  DESTINATRIO_COD_TABELA        integer,        -- Código da tabela do destinatário
  COD_CONSIGNATARIO             varchar(20),    -- Consignatário
  CONSIGNATARIO_NOME            varchar(150),   -- Nome do consignatário
  CONSIGNATARIO_CNPJ            varchar(20),    -- CNPJ do consignatário
  CONSIGNATARIO_INSCR_ESTADUAL  varchar(30),    -- Inscrição estadual do consignatário
  CONSIGNATARIO_ENDERECO        varchar(150),   -- Endereço do consignatário
  CONSIGNATARIO_END_NUMERO      varchar(20),    -- Número do endereço do consignatário
  CONSIGNATARIO_END_COMPLEMENTO varchar(100),   -- Complemento do endereço do consignatário
  CONSIGNATARIO_BAIRRO          varchar(100),   -- Bairro do consignatário
  CONSIGNATARIO_MUNICIPIO       varchar(100),   -- Município do consignatário
  CONSIGNATARIO_COD_MUNICIPIO   varchar(7),     -- Código IBGE do município do consignatário
  CONSIGNATARIO_UF              varchar(2),     -- UF do consignatário
  CONSIGNATARIO_CEP             varchar(10),    -- CEP do consignatário
  CONSIGNATARIO_COD_PAIS        integer,        -- Código do país do consignatário
  CONSIGNATARIO_NOME_PAIS       varchar(100),   -- País do consignatário
  CONSIGNATARIO_FONE            varchar(20),    -- Telefone do consignatário
  CONSIGNATARIO_TABELA          integer,        -- Tabela de frete do consignatário
  CONSIGNATARIO_CALCULADO_ATE   varchar(100),   -- Frete calculado até
  COD_REDESPACHO                integer,        -- Transportador do redespacho
  COD_FILIAL_REDESPACHO         integer,        -- Filial do transportador do redespacho
  COD_CLIENTE_REDESPACHO        varchar(20),    -- Cliente do redespacho
  REDESPACHO_EMPRESA            varchar(150),   -- Empresa do redespacho
  REDESPACHO_CNPJ               varchar(20),    -- CNPJ do redespacho
  REDESPACHO_INCRICAO_ESTADUAL  varchar(30),    -- Inscrição estadual do redespacho
  REDESPACHO_ENDERECO           varchar(150),   -- Endereço do redespacho
  REDESPACHO_END_NUMERO         varchar(20),    -- Número do endereço do redespacho
  REDESPACHO_END_COMPLEMENTO    varchar(100),   -- Complemento do endereço do redespacho
  REDESPACHO_BAIRRO             varchar(100),   -- Bairro do redespacho
  REDESPACHO_MUNICIPIO          varchar(100),   -- Município do redespacho
  REDESPACHO_COD_MUNICIPIO      varchar(7),     -- Código IBGE do município do redespacho
  REDESPACHO_UF                 varchar(2),     -- UF do redespacho
  REDESPACHO_CEP                varchar(10),    -- CEP do redespacho
  REDESPACHO_COD_PAIS           integer,        -- Código do país do redespacho
  REDESPACHO_NOME_PAIS          varchar(100),   -- País do redespacho
  REDESPACHO_FONE               varchar(20),    -- Telefone do redespacho
  REDESPACHO_TABELA             integer,        -- Tabela de frete do redespacho
  REDESPACHO_FRETE              char(1),        -- Frete do redespacho (pago ou a pagar)
  REDESPACHO_NUM_CONHECIMENTO   varchar(30),    -- Número do conhecimento do redespacho
  DESCRICAO_CFOP                varchar(500),   -- Descrição do CFOP
  NATUREZA_CARGA                varchar(100),   -- Natureza da carga
  ESPECIE                       varchar(100),   -- Espécie
  QUANTIDADE                    numeric(15, 4), -- Quantidade
  PESO                          numeric(15, 4), -- Peso
  VALOR_MERCADORIA              numeric(15, 4), -- Valor da mercadoria
  NUM_NOTA_FISCAL               varchar(250),   -- Número da nota fiscal
  primary key (COD_CTRC, COD_FILIAL_CTRC)
);

create table NOTAS_FISCAIS_CTRC ( -- Notas fiscais do CTRC
  CODIGO                   integer,        -- Item
  COD_CTRC                 integer,        -- CTRC
  COD_FILIAL_CTRC          integer,        -- Filial do CTRC
  COD_FILIAL               integer,        -- Filial
  NUM_NOTA                 varchar(20),    -- Número da nota fiscal
  SERIE                    varchar(10),    -- Série
  MODELO                   varchar(5),     -- Modelo -- 01, 55 ...
  DATA_CAD                 date,           -- Data de emissão da nota fiscal
  NOTA_CFOP                varchar(10),    -- CFOP da nota fiscal
  VALOR                    numeric(15, 2), -- Valor da nota fiscal -- two decimals: the insurer's file takes its digits
  PESO                     numeric(15, 4), -- Peso
  VOLUMES                  numeric(15, 4), -- Volumes
  NOTA_CHAVE_NFE           varchar(60),    -- Chave da NF-e
  USUARIO                  varchar(100),   -- Usuário
  NOTA_PIN_SUFRAMA         varchar(20),    -- PIN da Suframa
  NOTA_ROMANEIO            varchar(30),    -- Romaneio
  NOTA_PEDIDO              varchar(30),    -- Pedido
  NOTA_BASE_CALCULO        numeric(15, 2), -- Base de cálculo da nota fiscal
  NOTA_VALOR_ICM           numeric(15, 2), -- Valor do ICMS da nota fiscal
  NOTA_BASE_CALCULO_ICM_ST numeric(15, 2), -- Base de cálculo do ICMS ST
  NOTA_VALOR_ICM_ST        numeric(15, 2), -- Valor do ICMS ST
  NOTA_VALOR_PRODUTOS      numeric(15, 2), -- Valor dos produtos
  primary key (CODIGO, COD_CTRC, COD_FILIAL_CTRC)
);
create descending index NOTAS_FISCAIS_CTRC_MAX on NOTAS_FISCAIS_CTRC (COD_CTRC, COD_FILIAL_CTRC, CODIGO);
create index NOTAS_FISCAIS_CTRC_NUM_NOTA on NOTAS_FISCAIS_CTRC (NUM_NOTA);

-- A row keeps the bill from being billed.
create table CTRC_BLOQUEADOS ( -- CTRCs bloqueados para faturamento
  COD_CTRC        integer,                    -- CTRC
  COD_FILIAL_CTRC integer,                    -- Filial do CTRC
  MOTIVO          varchar(1000),              -- Motivo
  COD_USUARIO_CAD integer references USUARIO, -- Usuário que cadastrou
  DATA_CAD        date,                       -- Data de cadastro
  HORA_CAD        time,                       -- Hora de cadastro
  primary key (COD_CTRC, COD_FILIAL_CTRC),
  foreign key (COD_CTRC, COD_FILIAL_CTRC) references CTRC on update cascade on delete cascade
);

create table CTRC_USUARIO_APTO_ALTERACAO ( -- Usuários que alteram CTRCs transmitidos
  COD_USUARIO integer primary key references USUARIO on delete cascade -- Usuário
);

-- The columns of CTRC that stay editable once a bill is issued.
create table CTRC_CAMPOS_APTOS_CORRECAO ( -- Campos do CTRC que podem ser corrigidos
  CODIGO          integer primary key, -- Código
  NOME_CAMPO      varchar(31),         -- Campo
  DESCRICAO_CAMPO varchar(100),        -- Descrição do campo
  NUMERO_ID       varchar(20)          -- Número de identificação
);
create sequence GEN_CTRC_CAMPOS_APTOS_CORRECAO;

create table CARTA_CORRECAO ( -- Cartas de correção
  COD_CARTA_CORRECAO           integer,                                   -- Número da carta de correção
  COD_FILIAL_GERACAO           integer references FILIAL (COD_FILIAL),    -- Filial que gerou
  TABELA_CORRIGIDA             varchar(31),                               -- Tabela corrigida
  COD_TABELA_CORRIGIDA         integer,                                   -- Número do documento corrigido
  COD_FILIAL_TABELA_CORIGIDA   integer,                                   -- Filial do documento corrigido
  SERIE_TABELA_CORRIGIDA       varchar(5),                                -- Série do documento corrigido
  COD_USUARIO                  integer references USUARIO,                -- Usuário
  DATA_LANCAMENTO              date,                                      -- Data de lançamento
  HORA_LANCAMENTO              time,                                      -- Hora de lançamento
  PROTOCOLO_TRANSMISSAO        varchar(60),                               -- Protocolo de transmissão
  DATA_TRANSMISSAO             date,                                      -- Data da transmissão
  COD_CLIENTE_PAGOU_FRETE      varchar(20) references CLIENTE on update cascade, -- Cliente que pagou o frete
  NOME_CLIENTE_PAGOU_FRETE     varchar(150),                              -- Nome de quem pagou o frete
  ENDERECO_CLIENTE_PAGOU_FRETE varchar(300),                              -- Endereço de quem pagou o frete
  CIDADE_CLIENTE_PAGOU_FRRETE  varchar(100),                              -- Cidade de quem pagou o frete
  OBS                          blob sub_type text,                        -- Observação
  primary key (COD_CARTA_CORRECAO, COD_FILIAL_GERACAO)
);
create descending index CARTA_CORRECAO_MAX on CARTA_CORRECAO (COD_CARTA_CORRECAO);
create index CARTA_CORRECAO_DOCUMENTO on CARTA_CORRECAO (COD_TABELA_CORRIGIDA);

create table CARTA_CORRECAO_ITENS ( -- Itens da carta de correção
  CODIGO                    integer,       -- Código
  COD_FILIAL                integer,       -- Filial
  CODIGO_CARTA_CORRECAO     integer,       -- Carta de correção
  COD_FILIAL_CARTA_CORRECAO integer,       -- Filial da carta de correção
  SEQUENCIA_DESCRITIVA      integer,       -- Sequência
  NOME_CAMPO                varchar(80),   -- Campo
  DESCRICAO_CAMPO           varchar(250),  -- Descrição do campo
  ORIGINAL                  varchar(5000), -- Valor original
  ALTERADO_PARA             varchar(5000), -- Alterado para
  XML_GRUPO                 varchar(40),   -- Grupo no XML -- blank: not sent
  XML_CAMPO                 varchar(40),   -- Campo no XML
  primary key (CODIGO, COD_FILIAL),
  foreign key (CODIGO_CARTA_CORRECAO, COD_FILIAL_CARTA_CORRECAO) references CARTA_CORRECAO on delete cascade
);
create descending index CARTA_CORRECAO_ITENS_MAX on CARTA_CORRECAO_ITENS (CODIGO);

-- A bill that is being typed holds its number. Received goods and colleagues' bills go past it, and one that is given
-- up is the next bill's. Each database has its own.
create table CTRC_PULADOS ( -- Números de CTRC pulados
  CODIGO     integer, -- Número do CTRC
  COD_FILIAL integer, -- Filial
  primary key (COD_FILIAL, CODIGO)
);

create table CTE_INUTILIZADOS ( -- Numerações de CT-e inutilizadas
  CODIGO          integer,                                -- Código
  COD_FILIAL      integer references FILIAL (COD_FILIAL), -- Filial
  COD_FILIAL_CTRC integer references FILIAL (COD_FILIAL), -- Filial do CTRC
  COD_USUARIO     integer references USUARIO,             -- Usuário
  NOME_USUARIO    varchar(150),                           -- Nome do usuário
  DATA            date,                                   -- Data
  HORA            time,                                   -- Hora
  COMPUTADOR      varchar(100),                           -- Computador
  CTRC_ANO        integer,                                -- Ano
  CTRC_MODELO     integer,                                -- Modelo do CT-e
  CTRC_SERIE      varchar(5),                             -- Série do CT-e
  CTRC_INICIAL    integer,                                -- Número inicial
  CTRC_FINAL      integer,                                -- Número final
  JUSTIFICATIVA   varchar(1000),                          -- Justificativa
  PROTOCOLO       varchar(60),                            -- Protocolo -- filled: transmitted
  primary key (CODIGO, COD_FILIAL)
);
create descending index CTE_INUTILIZADOS_MAX on CTE_INUTILIZADOS (COD_FILIAL, CODIGO);

create table LOTE_NFE ( -- Lotes de NF-e recebidos
  COD_LOTE    varchar(15),                            -- Código do lote -- last number fetched; repeats when nothing came
  COD_FILIAL  integer references FILIAL (COD_FILIAL), -- Filial
  DATA_LOTE   date,                                   -- Data do lote
  HORA        time,                                   -- Hora
  COD_USUARIO integer references USUARIO,             -- Usuário
  primary key (COD_LOTE, COD_FILIAL, DATA_LOTE, HORA)
);

create table LOTE_NFE_IMPORTADAS ( -- NF-e importadas
  COD_NFE_IMPORTADAS integer primary key,                    -- Código da NF-e importada
  COD_FILIAL         integer references FILIAL (COD_FILIAL), -- Filial
  COD_LOTE           varchar(15),                            -- Lote
  NSU                varchar(15),                            -- NSU -- 15 digits, so that the highest text is the last
  CHAVE_NFE          varchar(60),                            -- Chave da NF-e
  NUM_NOTA           varchar(20),                            -- Número da nota fiscal
  SERIE              varchar(10),                            -- Série
  MODELO             varchar(5),                             -- Modelo
  DATA_EMISSAO       date,                                   -- Data de emissão
  VALOR              numeric(15, 2),                         -- Valor
  CNPJ               varchar(20),                            -- CNPJ
  RAZAOSOCIAL        varchar(150),                           -- Razão social
  INSCRICAO          varchar(30),                            -- Inscrição estadual
  PESO               numeric(15, 4),                         -- Peso
  VOLUMES            numeric(15, 4),                         -- Volumes
  NOTA_CFOP          varchar(10)                             -- CFOP da nota fiscal
);
create descending index LOTE_NFE_IMPORTADAS_MAX on LOTE_NFE_IMPORTADAS (COD_NFE_IMPORTADAS);
create index LOTE_NFE_IMPORTADAS_NSU on LOTE_NFE_IMPORTADAS (COD_FILIAL, NSU);
create index LOTE_NFE_IMPORTADAS_LOTE on LOTE_NFE_IMPORTADAS (COD_FILIAL, COD_LOTE, NSU);
create index LOTE_NFE_IMPORTADAS_NUM_NOTA on LOTE_NFE_IMPORTADAS (NUM_NOTA);
