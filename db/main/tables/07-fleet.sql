create table CATEGORIA_VEICULO ( -- Categorias de veículo
  CODIGO    integer primary key, -- Código
  DESCRICAO varchar(100)         -- Descrição
);
create descending index CATEGORIA_VEICULO_MAX on CATEGORIA_VEICULO (CODIGO);

create table TIPO_VEICULO ( -- Tipos de veículo
  CODIGO    integer primary key, -- Código
  DESCRICAO varchar(100)         -- Descrição
);
create descending index TIPO_VEICULO_MAX on TIPO_VEICULO (CODIGO);

create table TIPO_COMBUSTIVEL ( -- Tipos de combustível
  CODIGO    integer primary key, -- Código
  DESCRICAO varchar(100)         -- Descrição
);
create descending index TIPO_COMBUSTIVEL_MAX on TIPO_COMBUSTIVEL (CODIGO);

create table PROPRIETARIO_VEICULO ( -- Proprietários de veículos
  CPF                    varchar(20) primary key,                -- CPF ou CNPJ -- digits
  COD_FILIAL_DE_TRABALHO integer references FILIAL (COD_FILIAL), -- Filial de trabalho
  NOME                   varchar(150),                           -- Nome
  CNH                    varchar(20),                            -- Número da CNH
  CATEGORIA_CNH          varchar(5),                             -- Categoria da CNH
  VALIDADE_CNH           date,                                   -- Validade da CNH
  EMISSAO_CNH            date,                                   -- Emissão da CNH
  PRIMEIRA_CNH           date,                                   -- Data da primeira CNH
  RG                     varchar(20),                            -- RG
  RG_EMISSAO             date,                                   -- Emissão do RG
  DATA_NASC              date,                                   -- Data de nascimento
  PAI                    varchar(150),                           -- Nome do pai
  MAE                    varchar(150),                           -- Nome da mãe
  ENDERECO_LOGRADOURO    varchar(150),                           -- Logradouro
  ENDERECO_NUMERO        varchar(20),                            -- Número
  ENDERECO_COMPLEMENTO   varchar(100),                           -- Complemento
  ENDERECO_BAIRRO        varchar(100),                           -- Bairro
  ENDERECO_CIDADE        varchar(100),                           -- Cidade
  COD_CIDADE_IBGE        varchar(7),                             -- Código da cidade no IBGE
  ENDERECO_CEP           varchar(10),                            -- CEP
  COD_UF                 integer,                                -- Estado
  TELE1                  varchar(20),                            -- Telefone 1
  TELE2                  varchar(20),                            -- Telefone 2
  TELE3                  varchar(20),                            -- Telefone 3
  INSS                   varchar(40),                            -- Inscrição no INSS
  NUM_DEPENDETES         integer,                                -- Número de dependentes
  OBS                    blob sub_type text                      -- Observação
);

create table VEICULO ( -- Veículos
  PLACA                 varchar(10) primary key,                   -- Placa -- without hyphen
  CPF_PROPRIETARIO      varchar(20) references PROPRIETARIO_VEICULO on update cascade, -- Proprietário
  COD_CATEGORIA_VEICULO integer references CATEGORIA_VEICULO,      -- Categoria do veículo
  COD_TIPO_VEICULO      integer references TIPO_VEICULO,           -- Tipo do veículo
  COD_TIPO_COMBUSTIVEL  integer references TIPO_COMBUSTIVEL,       -- Tipo de combustível
  MARCA                 varchar(60),                               -- Marca
  MODELO                varchar(60),                               -- Modelo
  ANO_FABRICACAO        integer,                                   -- Ano de fabricação
  ANO_MODELO            integer,                                   -- Ano do modelo
  RENAVAM               varchar(20),                               -- Renavam
  CHASSI                varchar(30),                               -- Chassi
  COR                   varchar(30),                               -- Cor
  ESPECIE               varchar(60),                               -- Espécie
  CAPACIDADE            numeric(15, 4),                            -- Capacidade (kg)
  TARA                  numeric(15, 4),                            -- Tara (kg)
  RNTRC                 varchar(20)                                -- RNTRC
);

create table MOTORISTA ( -- Motoristas
  CPF                   varchar(20) primary key,                -- CPF
  NOME                  varchar(150),                           -- Nome
  CNH                   varchar(20),                            -- Número da CNH
  CATEGORIA_CNH         varchar(5),                             -- Categoria da CNH
  VALIDADE_CNH          date,                                   -- Validade da CNH
  EMISSAO_CNH           date,                                   -- Emissão da CNH
  PRIMEIRA_CNH          date,                                   -- Data da primeira CNH
  RG                    varchar(20),                            -- RG
  RG_EMISSAO            date,                                   -- Emissão do RG
  DATA_NASC             date,                                   -- Data de nascimento
  PAI                   varchar(150),                           -- Nome do pai
  MAE                   varchar(150),                           -- Nome da mãe
  ENDERECO_LOGRADOURO   varchar(150),                           -- Logradouro
  ENDERECO_NUMERO       varchar(20),                            -- Número
  ENDERECO_COMPLEMENTO  varchar(100),                           -- Complemento
  ENDERECO_BAIRRO       varchar(100),                           -- Bairro
  ENDERECO_CIDADE       varchar(100),                           -- Cidade
  ENDERECO_CEP          varchar(10),                            -- CEP
  COD_UF                integer,                                -- Estado
  TELE1                 varchar(20),                            -- Telefone 1
  TELE2                 varchar(20),                            -- Telefone 2
  TELE3                 varchar(20),                            -- Telefone 3
  COD_FILIAL_TRABALHO   integer references FILIAL (COD_FILIAL), -- Filial de trabalho
  INSS                  varchar(40),                            -- Inscrição no INSS
  NUM_DEPENDETES        integer,                                -- Número de dependentes
  VALOR_DIARIA          numeric(15, 4),                         -- Valor da diária
  ULTIMO_VEICULO_USADO1 varchar(10),                            -- Último veículo usado
  ULTIMO_VEICULO_USADO2 varchar(10)                             -- Último reboque usado
);

create table VALORES_IMPOSTO ( -- Valores de impostos do RPA
  COD_VALOR_IMPOST       integer primary key, -- Código dos valores de impostos
  TETO_INSS              numeric(15, 2),      -- Teto do INSS
  DEDUCAO_BASE_CALCULO   numeric(15, 4),      -- Base de cálculo do INSS (%)
  DEDUCAO_INSS           numeric(15, 4),      -- Alíquota do INSS (%)
  DEDUCAO_SES_SENAT      numeric(15, 4),      -- Alíquota do SEST/SENAT (%)
  BASECALCULO_IRPF       numeric(15, 4),      -- Base de cálculo do IRPF (%)
  VALOR_POR_DEPENDENTE   numeric(15, 2),      -- Dedução por dependente
  VALOR_IRPF_INICIO_1    numeric(15, 2),      -- Início da 1ª faixa do IRPF
  VALOR_IRPF_FIM_1       numeric(15, 2),      -- Fim da 1ª faixa do IRPF
  ALIQUOTA_IRPF_1        numeric(15, 4),      -- Alíquota da 1ª faixa do IRPF
  PARCELA_DEDUZIR_IRPF_1 numeric(15, 2),      -- Parcela a deduzir da 1ª faixa do IRPF
  VALOR_IRPF_INICIO_2    numeric(15, 2),      -- Início da 2ª faixa do IRPF
  VALOR_IRPF_FIM_2       numeric(15, 2),      -- Fim da 2ª faixa do IRPF
  ALIQUOTA_IRPF_2        numeric(15, 4),      -- Alíquota da 2ª faixa do IRPF
  PARCELA_DEDUZIR_IRPF_2 numeric(15, 2),      -- Parcela a deduzir da 2ª faixa do IRPF
  VALOR_IRPF_INICIO_3    numeric(15, 2),      -- Início da 3ª faixa do IRPF
  VALOR_IRPF_FIM_3       numeric(15, 2),      -- Fim da 3ª faixa do IRPF
  ALIQUOTA_IRPF_3        numeric(15, 4),      -- Alíquota da 3ª faixa do IRPF
  PARCELA_DEDUZIR_IRPF_3 numeric(15, 2),      -- Parcela a deduzir da 3ª faixa do IRPF
  ALIQUOTA_IRPF_4        numeric(15, 4),      -- Alíquota da 4ª faixa do IRPF
  PARCELA_DEDUZIR_IRPF_4 numeric(15, 2)       -- Parcela a deduzir da 4ª faixa do IRPF
);

create table RPA ( -- Recibos de pagamento a autônomo (RPA)
  COD_RPA           integer,                                   -- Número do RPA
  COD_FILIAL        integer references FILIAL (COD_FILIAL),    -- Filial
  COD_USUARIO       integer references USUARIO,                -- Usuário
  DATA_CAD          date,                                      -- Data de cadastro
  DESCRICAO         varchar(150),                              -- Descrição
  REFERENCIA_INICIO date,                                      -- Início do período
  REFERENCIA_FIM    date,                                      -- Fim do período
  CPF_MOTORISTA     varchar(20) references MOTORISTA on update cascade, -- Motorista
  PLACA_VEICULO1    varchar(10) references VEICULO on update cascade, -- Veículo
  PLACA_VEICULO2    varchar(10) references VEICULO on update cascade, -- Reboque
  CPF_PROPRIETARIO  varchar(20) references PROPRIETARIO_VEICULO on update cascade, -- Proprietário do veículo -- of that day
  TOTAL_FRETE       numeric(15, 4),                            -- Valor dos serviços
  SES_SENAT         numeric(15, 4),                            -- Valor do SEST/SENAT
  INSS              numeric(15, 4),                            -- Valor do INSS
  IRPF              numeric(15, 4),                            -- Valor do IRPF
  IRPF_BASE_CALCULO numeric(15, 4),                            -- Base de cálculo do IRPF
  DEPENDENTES       integer,                                   -- Dependentes deduzidos -- as the owner had them
  DESCONTA_IPRF     FLAG,                                      -- Desconta IRPF
  VALOR_RECEBER     numeric(15, 4),                            -- Valor a receber
  OBS               blob sub_type text,                        -- Observação
  primary key (COD_RPA, COD_FILIAL)
);
create descending index RPA_MAX on RPA (COD_RPA);

create table RPA_ITENS ( -- Itens do RPA
  COD_RPA_ITENS  integer,        -- Item
  COD_RPA        integer,        -- RPA
  COD_FILIAL_RPA integer,        -- Filial do RPA
  DESCRICAO      varchar(150),   -- Descrição
  VALOR          numeric(15, 4), -- Valor
  DEBITO_CREDITO char(1),        -- Débito ou crédito -- 'D' subtracted, 'C' added
  OBS            varchar(1000),  -- Observação
  primary key (COD_RPA_ITENS, COD_RPA, COD_FILIAL_RPA),
  foreign key (COD_RPA, COD_FILIAL_RPA) references RPA on update cascade on delete cascade
);
