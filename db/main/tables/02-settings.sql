-- One row, code 1, like each of the parameter tables.
create table CONFIGURACAO ( -- Configuração do sistema
  COD_CONFIG                      integer primary key, -- Código da configuração
  COD_FILIAL                      integer,             -- Filial
  COD_CONTABILIDADE               integer,             -- Contabilidade
  EMAIL_HOST                      varchar(100),        -- Servidor de e-mail
  EMAIL_LOGIN                     varchar(100),        -- Usuário do e-mail
  EMAIL_SENHA                     SECRET,              -- Senha do e-mail
  EMAIL_REMENTENTE_EMAIL          varchar(100),        -- E-mail do remetente
  EMAIL_REMETENTE_NOME            varchar(100),        -- Nome do remetente
  EMAIL_AUTENTICACAO              varchar(60),         -- Autenticação do e-mail
  EMAIL_PORTA                     integer,             -- Porta do servidor de e-mail -- 0 or null: 465
  EMAIL_SSL                       FLAG,                -- E-mail com conexão segura (SSL)
  EMAIIL_TLS                      FLAG,                -- E-mail com STARTTLS
  EMAIL_IMAP_HOST                 varchar(100),        -- Servidor IMAP
  EMAIL_IMAP_PORTA                integer,             -- Porta do servidor IMAP
  EMAIL_IMAP_ITENS_ENVIADO        varchar(100),        -- Pasta de itens enviados -- empty: sent mail is not copied
  ENVIA_MAIL_INCLUSAO_USUARIO     FLAG,                -- Enviar e-mail na inclusão de usuário
  ENVIA_EMAIL_ALTERACAO_SENHA_USU FLAG,                -- Enviar e-mail na alteração de senha
  EMAIL_TIPO_AUTENTIC_USER_CONTRO varchar(40),         -- Autenticação do e-mail de usuários
  EMAIL_SUPORTE                   varchar(100),        -- E-mail do suporte
  EMAIL_SUPORTE_HOST              varchar(100),        -- Servidor do e-mail de suporte
  EMAIL_SUPORTE_LOGIN             varchar(100),        -- Usuário do e-mail de suporte
  EMAIL_SUPORTE_SENHA             SECRET,              -- Senha do e-mail de suporte
  EMAIL_SUPORTE_EMAIL             varchar(100),        -- Endereço do remetente do suporte
  EMAIL_SUPORTE_PORTA             integer,             -- Porta do e-mail de suporte
  EMAIL_SUPORTE_SSL               FLAG,                -- E-mail de suporte com conexão segura (SSL)
  EMAIL_SUPORTE_TLS               FLAG,                -- E-mail de suporte com STARTTLS
  ATALHO_EDITAR                   varchar(30),         -- Tecla de atalho para editar -- key names: F2, ENTER ...
  ATALHO_EXCLUIR                  varchar(30),         -- Tecla de atalho para excluir
  ATALHO_SALVAR                   varchar(30),         -- Tecla de atalho para salvar
  ATALHO_CANCELAR                 varchar(30),         -- Tecla de atalho para cancelar
  ATALHO_INCLUIR                  varchar(30),         -- Tecla de atalho para incluir
  ATALHO_PESQUISA                 varchar(30),         -- Tecla de atalho para pesquisar
  ATALHO_IMPRIMIR                 varchar(30),         -- Tecla de atalho para imprimir
  ORDENAR_RGISTRO_PESQUISA        FLAG,                -- Ordenar registros na pesquisa
  TIPO_PESQUISA                   varchar(20),         -- Tipo de pesquisa -- NO INICIO, QUALQUER PARTE, PALAVRA COMPLETA
  EM_MANUTENCAO                   FLAG,                -- Sistema em manutenção -- a change posts the event EM MANUTENCAO
  CAMINHO_SERVIDOR_UNIX           varchar(500),        -- Caminho do servidor antigo
  CAMINHO_WINRAR                  varchar(500),        -- Caminho do compactador
  MODELO_ARQUIVO_SEGURADORA       varchar(60),         -- Modelo do arquivo da seguradora
  FTP_SCRIPT                      varchar(500),        -- Script de FTP
  DATA_ULTIMO_BKP                 date,                -- Data do último backup
  CAMINHO_BACKUP                  varchar(500),        -- Caminho do backup
  CONTROLAR_BACKUP                FLAG,                -- Controlar backup
  ATUALIZACAO_HOST                varchar(100),        -- Servidor de atualização
  ATUALIZACAO_USER                varchar(100),        -- Usuário do servidor de atualização
  ATUALIZACAO_PASS                SECRET,              -- Senha do servidor de atualização
  ATUALIZACAO_BD                  varchar(500),        -- Banco de dados de atualização
  LOCAL_EXPORTA_XML               varchar(500),        -- Pasta de exportação de XML
  PASTA_TEMPORARIA                varchar(500),        -- Pasta temporária
  TIMEOUT_CONSULTA_RECEITA        integer,             -- Tempo limite da consulta de CNPJ (segundos)
  TOKEN_CONSULTA_RECEITA          SECRET,              -- Token da consulta de CNPJ
  DIAS_CONSULTA_RECEITA_WS        varchar(10),         -- Validade da consulta de CNPJ (dias) -- empty: 30
  CONSULTA_RECEITA_LOCAL          varchar(60),         -- Serviço de consulta de CNPJ
  MINUTA_FILIAIS_NAO_IMPRESSAS    varchar(2000),       -- Filiais que listam somente minutas não impressas
  ETIQUETA_RECEB_TELEFONES        varchar(200)         -- Telefones da etiqueta de recebimento
);

create table PARAMETROS_CTRC ( -- Parâmetros do CTRC
  CODIGO_PARAMETRO_CTRC           integer primary key, -- Código do parâmetro
  COD_FILIAL                      integer,             -- Filial
  NUMERO                          integer,             -- Número do último CTRC -- a new bill takes the next one
  MODELO_CTRC                     integer,             -- Modelo do CTRC
  SERIE_CTRC                      varchar(5),          -- Série do CTRC
  ULTIMO_RECEBIDO                 integer,             -- Último recebimento de mercadoria
  ULTIMO_IMPRESSO                 integer,             -- Último CTRC impresso
  COD_CFOP                        integer,             -- CFOP
  COD_ROTA                        integer,             -- Rota
  COD_TIPO_MERCADORIA             integer,             -- Tipo de mercadoria
  CIF_FOB_PADRAO                  char(1),             -- Frete padrão (CIF ou FOB) -- 'C' or 'F'
  MSG_PADRAO                      varchar(5000),       -- Mensagem padrão -- appended to the remark of every new bill
  COD_IMPRESSORA                  integer,             -- Impressora
  COD_IMPRESSORA_RECEBIMENTO      integer,             -- Impressora de etiquetas
  MODELO_IMPRESSAO_CTRC           varchar(100),        -- Modelo de impressão do CTRC
  MODELO_CONTROLE_ENTREGA         varchar(100),        -- Modelo do controle de entrega
  MARGEM_TOPO                     integer,             -- Margem superior
  MARGEM_ESQUERDA                 integer,             -- Margem esquerda
  IMPRIME_ACENTUADOS              FLAG,                -- Imprime caracteres acentuados
  ENVIA_EMAIL                     FLAG,                -- Envia e-mail
  MSG_EMAIL                       blob sub_type text,  -- Mensagem do e-mail
  MOSTRA_OBS_CLIENTE              FLAG,                -- Mostra observação do cliente
  MOSTRA_OBS_CLIENTE_CALCULO      FLAG,                -- Mostra observação do cliente no cálculo
  DIAS_REVER_CADASTRO             integer,             -- Dias para rever o cadastro do cliente -- 0: no review
  SEMPRE_IR_PARA_REDESPACHO       FLAG,                -- Sempre ir para o redespacho
  ITEM_CTRC_PADRAO                integer,             -- Item padrão do frete -- carries a total typed by hand
  PERMITE_FORCAR_VALOR_TOTAL      FLAG,                -- Permite forçar o valor total
  ESPECIFICAR_TIPO_MERCADORIA     FLAG,                -- Especificar o tipo de mercadoria
  REDESPACHO_PRIMEIRO             FLAG,                -- Redespacho primeiro
  TIPO_MERCADORIA_APTO_ALTERACAO  FLAG,                -- Tipo de mercadoria pode ser alterado
  NOTAS_FISCAIS_APTO_ALTERACAO    FLAG,                -- Notas fiscais podem ser alteradas
  ITEM_CALCULO_APTO_ALTERACAO     FLAG,                -- Itens do cálculo podem ser alterados
  CTRC_MES_ANTERIOR_BLOQUEADO     FLAG,                -- Bloqueia CTRCs do mês anterior
  DIA_CTRC_MES_ANTERIOR_BLOQUEADO smallint,            -- Dia do bloqueio do mês anterior -- 0 counts as 1
  NAO_ALTERAR_CTRC_LIVRO          FLAG,                -- Não alterar CTRC lançado em livro
  TRAVAR_EMISSAO_FORA_DO_MES      FLAG,                -- Trava emissão fora do mês
  IMBUTIR_ICMS                    FLAG,                -- Embutir ICMS no frete
  ICMS_POR_REGIME_TRIBUTACAO      FLAG,                -- ICMS pelo regime de tributação
  CNPJ_SEGURADORA_PADRAO          varchar(20),         -- Seguradora padrão
  TIPO_AMBIENTE                   varchar(30),         -- Tipo de ambiente
  HAMBIENTE_CTE                   varchar(30),         -- Ambiente do CT-e -- Homologação or Produção
  TIPO_EMISSAO                    varchar(30),         -- Tipo de emissão -- teNormal, teContingencia, teSVCRS ...
  TRANSMITE_CCE                   FLAG,                -- Transmite carta de correção
  WS_MENSAGEM                     FLAG,                -- Mostra mensagens do serviço
  BR_SSLLIB                       varchar(30),         -- Biblioteca SSL
  BR_CRYPTLIB                     varchar(30),         -- Biblioteca de criptografia
  BR_HTTPLIB                      varchar(30),         -- Biblioteca HTTP
  BR_XMLSIGNLIB                   varchar(30),         -- Biblioteca de assinatura de XML
  BR_SSLTYPE                      varchar(30),         -- Versão do SSL/TLS
  EMAIL_CTE_SMTP                  varchar(100),        -- Servidor SMTP do CT-e
  EMAIL_CTE_PORTA                 integer,             -- Porta SMTP do CT-e
  EMAIL_CTE_USUARIO               varchar(100),        -- Usuário do e-mail do CT-e
  EMAIL_CTE_SENHA                 SECRET,              -- Senha do e-mail do CT-e
  EMAIL_CTE_EMAIL                 varchar(100),        -- E-mail do remetente do CT-e
  EMAIL_CTE_CONEXAO_SEGURA        FLAG,                -- E-mail do CT-e com conexão segura (SSL)
  EMAIL_CTE_AUTENTICACAO_SEGURA   FLAG,                -- E-mail do CT-e com STARTTLS
  EMAIL_CTE_AUTENTICACAO          FLAG,                -- E-mail do CT-e com autenticação
  EMAIL_CTE_CONFIRMACAO_LEITURA   FLAG,                -- Pede confirmação de leitura
  EMAIL_CTE_MENSAGEM              blob sub_type text,  -- Mensagem do e-mail do CT-e
  EMAIL_NFE_CLI_HOST              varchar(100),        -- Servidor de e-mail das NF-e de clientes
  EMAIL_NFE_CLI_PORTA             integer,             -- Porta do e-mail das NF-e de clientes
  EMAIL_NFE_CLI_USUARIO           varchar(100),        -- Usuário do e-mail das NF-e de clientes
  EMAIL_NFE_CLI_SENHA             SECRET,              -- Senha do e-mail das NF-e de clientes
  EMAIL_NFE_CLI_AUTENTIC_SEGURA   FLAG,                -- E-mail das NF-e de clientes com conexão segura
  LOCAL_XML_CLIENTE               varchar(500)         -- Pasta dos XMLs de clientes
);

create table PARAMETROS_COLETA ( -- Parâmetros da coleta
  CODIGO_PARAMETRO_COLETA      integer primary key, -- Código do parâmetro
  COD_FILIAL                   integer,             -- Filial
  NUMERO                       integer,             -- Número da última coleta -- of all branches
  ULTIMA_IMPRESSA              integer,             -- Última coleta impressa
  COD_STATUS_COLETA            integer,             -- Situação inicial da coleta
  COD_CFOP                     integer,             -- CFOP
  COD_ROTA                     integer,             -- Rota
  COD_IMPRESSORA               integer,             -- Impressora
  MODELO_IMPRESSAO_COLETA      varchar(100),        -- Modelo de impressão da coleta
  MARGEM_TOPO                  integer,             -- Margem superior
  MARGEM_ESQUERDA              integer,             -- Margem esquerda
  IMPRIME_ACENTUADOS           FLAG,                -- Imprime caracteres acentuados
  ENVIA_EMAIL                  FLAG,                -- Envia e-mail
  MSG_EMAIL                    blob sub_type text,  -- Mensagem do e-mail
  MOSTRA_OBS_CLIENTE           FLAG,                -- Mostra observação do cliente
  DIAS_REVER_CADASTRO          integer,             -- Dias para rever o cadastro do cliente -- 0: no review
  PESO_OBRIGATORIO             FLAG,                -- Peso obrigatório
  VOLUME_OBRIGATORIO           FLAG,                -- Volume obrigatório
  NOTA_FISCAL_OBRIGATORIO      FLAG,                -- Nota fiscal obrigatória
  DATA_NOTA_FISCAL_OBRIGATORIO FLAG,                -- Data da nota fiscal obrigatória
  SOLICITANTE_OBRIGATORIO      FLAG,                -- Solicitante obrigatório
  DESTINATARIO_OBRIGATORIO     FLAG,                -- Destinatário obrigatório
  TIPO_MERCADORIA_OBRIGATORIO  FLAG,                -- Tipo de mercadoria obrigatório
  CFOP_OBRIGATORIO             FLAG,                -- CFOP obrigatório
  OBS_OBRIGATORIO              FLAG                 -- Observação obrigatória
);

create table PARAMENTROS_CLIENTE ( -- Parâmetros do cadastro de clientes
  COD_PARAMETRO_CLIENTE        integer primary key, -- Código do parâmetro
  COD_STATUS_INICIAL           integer,             -- Situação inicial do cliente
  COD_TABELA                   integer,             -- Tabela de frete padrão
  COD_GRUPO_FATURAMENTO_PADRAO integer,             -- Grupo de faturamento padrão
  NOME_FANTASIA_OBRIG          FLAG,                -- Nome fantasia obrigatório
  EMAIL_OBRIG                  FLAG,                -- E-mail obrigatório
  TELE1_OBRIG                  FLAG,                -- Telefone 1 obrigatório
  TELE2_OBRIG                  FLAG,                -- Telefone 2 obrigatório
  CNAE_OBRIG                   FLAG,                -- CNAE obrigatório
  CEP_TRANS_OBRIG              FLAG,                -- CEP de transporte obrigatório
  ENDERECO_TRANS_OBRIG         FLAG,                -- Endereço de transporte obrigatório
  NUMERO_TRANS_OBRIG           FLAG,                -- Número de transporte obrigatório
  COMPLEMENTO_TRANS_OBRIG      FLAG,                -- Complemento de transporte obrigatório
  BAIRRO_TRANSE_OBRIG          FLAG,                -- Bairro de transporte obrigatório
  CIDADE_TRANS_OBRIG           FLAG,                -- Cidade de transporte obrigatória
  ESTADO_TRANS_OBRIG           FLAG,                -- Estado de transporte obrigatório
  CONTATO_TRANS_OBRIG          FLAG,                -- Contato de transporte obrigatório
  TABELA_TRANS_OBRIG           FLAG,                -- Tabela de frete obrigatória
  MAPA_TRANS_OBRIG             FLAG,                -- Mapa obrigatório
  HORARIO_FUNC_TRANS_OBRIG     FLAG,                -- Horário de funcionamento obrigatório
  OBS_TRANS_OBRIG              FLAG,                -- Observação de transporte obrigatória
  CEP_COBRAN_OBRIG             FLAG,                -- CEP de cobrança obrigatório
  ENDERECO_COBRAN_OBRIG        FLAG,                -- Endereço de cobrança obrigatório
  NUMERO_COBRAN_OBRIG          FLAG,                -- Número de cobrança obrigatório
  COMPLEMENTO_COBRAN_OBRIG     FLAG,                -- Complemento de cobrança obrigatório
  BAIRRO_COBRAN_OBRIG          FLAG,                -- Bairro de cobrança obrigatório
  CIDADE_COBRAN_OBRIG          FLAG,                -- Cidade de cobrança obrigatória
  ESTADO_COBRAN_OBRIG          FLAG,                -- Estado de cobrança obrigatório
  CONTATO_COBRAN_OBRIG         FLAG,                -- Contato de cobrança obrigatório
  OBS_COBRAN_OBRIG             FLAG,                -- Observação de cobrança obrigatória
  TIPO_COBRAN_OBRIG            FLAG,                -- Tipo de cobrança obrigatório
  PRAZO_COBRAN_OBRIG           FLAG,                -- Prazo de cobrança obrigatório
  VENCIMENTO_COBRAN_OBRIG      FLAG,                -- Vencimento obrigatório
  EXPORTADO                    FLAG                 -- Exportado
);

create table PARAMETROS_FATURAMENTO ( -- Parâmetros do faturamento
  COD_PARAMETRO_FATURAMENTO    integer primary key, -- Código do parâmetro
  NUM_DUPLICATA                integer,             -- Próximo número de duplicata
  ULTIMA_DUPLICATA_IMPRESSA    integer,             -- Última duplicata impressa
  DIAS_NA_DATA_MEDIA           integer,             -- Dias somados à data média
  ALTERAR_FORMA_FATURAMENTO    FLAG,                -- Permite alterar a forma de faturamento
  INCLUIR_REMOVER_CTRC         FLAG,                -- Permite incluir e remover CTRCs
  SEMPRE_REGISTRAR_ATENDIMENTO FLAG                 -- Sempre registrar atendimento
);

create table PARAMETROS_MANIFESTO ( -- Parâmetros do manifesto
  COD_PARAMETRO_MANIFESTO integer primary key, -- Código do parâmetro
  MODELO                  integer,             -- Modelo
  SERIE                   varchar(5),          -- Série
  HAMBIENTE               varchar(30),         -- Ambiente do MDF-e -- Homologação or Produção
  TIPO_EMISSAO            varchar(30),         -- Tipo de emissão
  LOCAL_EXPORTA_XML       varchar(500),        -- Pasta de exportação de XML -- a prefix: ends with a separator
  ORIGEM_MANIFESTO_ANTIGO varchar(500),        -- Programa do manifesto antigo
  REDE                    FLAG,                -- Mapeia unidade de rede
  UNIDADE                 varchar(20)          -- Unidade de rede
);

create table CONFIG_IMPORTACAO_EXPORTACAO ( -- Parâmetros de integração entre filiais
  CODIGO                      integer primary key, -- Código
  USA_FTP                     FLAG,                -- Usa FTP
  FTP_HOST                    varchar(100),        -- Servidor de FTP
  FTP_USUARIO                 varchar(100),        -- Usuário do FTP
  FTP_SENHA                   SECRET,              -- Senha do FTP
  FTP_PASTA_EXPORTACAO        varchar(500),        -- Pasta de exportação no FTP
  FTP_PASTA_IMPORTACAO        varchar(500),        -- Pasta de importação no FTP
  CAMINHO_LOCAL_EXPORTACAO    varchar(500),        -- Pasta local de exportação
  CAMINHO_LOCAL_IMPORTACAO    varchar(500),        -- Pasta local de importação
  IMPORTA_TODOS_ARQUIVOS      FLAG,                -- Importa todos os arquivos
  EXPORTAR_PARA_TODAS_FILIAIS FLAG,                -- Exporta para todas as filiais
  EXPORTA_INSERT              FLAG,                -- Exporta inclusões -- by record forms; dialogs always export
  EXPORTA_UPDATE              FLAG,                -- Exporta alterações
  EXPORTA_DELETE              FLAG                 -- Exporta exclusões
);

-- How far the exchange with each branch is. The row of this branch itself goes along with a copy of the database, and so
-- tells a new branch where it begins.
create table INTEGRACAO_SITUACAO ( -- Situação da troca com as filiais
  COD_FILIAL integer primary key, -- Filial
  SEQUENCIA  integer,             -- Número do último arquivo dela
  MOMENTO    bigint,              -- Momento em que ele foi feito -- milliseconds since 1970
  LOTE       bigint,              -- Último lote dela que está aqui
  CONFIRMADO bigint,              -- Último lote daqui que está lá -- null: it hasn't told yet
  PERDIDO    bigint               -- Lote até o qual ela perdeu também as próprias alterações -- restored there
);

create table INTEGRACAO_FEITAS ( -- Alterações feitas, ainda não juntadas para as filiais
  MARCA varchar(40) primary key -- Marca -- the script of the change has it, too
);

create table INTEGRACAO_PENDENCIAS ( -- Alterações das filiais a resolver
  CODIGO            integer primary key, -- Código
  COD_FILIAL_ORIGEM integer,             -- Filial que fez a alteração
  IDENTIDADE        varchar(60),         -- Identidade da alteração
  BASE              bigint,              -- Lote daqui que ela conhecia
  SCRIPT            blob sub_type text,  -- Alteração
  MOTIVO            varchar(1000),       -- Motivo
  DESDE             timestamp,           -- Desde
  TENTAR            FLAG                 -- Tentar de novo -- 'F': another value stands; somebody has to know
);

create table INTEGRACAO_FILIAIS_EXPORTAR ( -- Filiais que recebem a integração
  CODIGO     integer primary key,                       -- Código
  COD_FILIAL integer references FILIAL (COD_FILIAL) on delete cascade -- Filial
);

-- One row, code 1. Every write posts the event MENSAGEM NA REDE.
create table MENSAGEM_NA_REDE ( -- Mensagem aos usuários
  CODIGO   integer primary key, -- Código
  MENSAGEM blob sub_type text,  -- Mensagem
  DATA     date,                -- Data
  HORA     time,                -- Hora
  USUARIO  varchar(150),        -- Usuário
  ENVIADA  FLAG                 -- Enviada
);

create table EMAILS_SUPORTE ( -- E-mails ao suporte
  CODIGO      integer primary key, -- Código
  DESCRICAO   varchar(100),        -- Descrição
  DATA        date,                -- Data
  TEXTO_EMAIL blob sub_type text,  -- Texto do e-mail
  USUARIO     varchar(150)         -- Usuário
);
create descending index EMAILS_SUPORTE_MAX on EMAILS_SUPORTE (CODIGO);

-- Numbered from 0 without gaps: the login draws a number below the row count.
create table FRASES ( -- Frases do dia
  COD_FRASE integer primary key, -- Código da frase
  DESCRICAO varchar(500)         -- Frase
);

create table DATAS_COMEMORATIVAS ( -- Datas comemorativas
  CODIGO    integer primary key, -- Código
  DATA      varchar(5),          -- Data -- day and month without leading zeros: 7/9
  DESCRICAO varchar(250)         -- Descrição
);

create table CURIOSIDADES ( -- Curiosidades
  CODIGO    integer primary key, -- Código
  DESCRICAO varchar(1000)        -- Curiosidade
);
