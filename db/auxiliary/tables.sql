create domain FLAG as char(1); -- 'T' or 'F'

create table AUDITORIA ( -- Auditoria
  COD_AUDITORIA    integer primary key, -- Código da auditoria
  DATA             date,                -- Data
  HORA             time,                -- Hora
  USUARIO          varchar(150),        -- Usuário
  COD_USUARIO      varchar(20),         -- Usuário
  NOME_COMPUTADOR  varchar(100),        -- Computador
  COD_FILIAL       integer,             -- Filial
  ACAO             varchar(20),         -- Ação -- INSERT, UPDATE, EDIT, DELETE, LOGON
  TABELA           varchar(31),         -- Tabela
  DESCRICAO_TABELA varchar(250),        -- Descrição da tabela
  CHAVE_TABELA     varchar(250),        -- Chave do registro -- as text
  COMENTARIO       varchar(5000)        -- Comentário
);
create sequence GEN_AUDITORIA;
create index AUDITORIA_DATA on AUDITORIA (DATA);
create index AUDITORIA_ACAO on AUDITORIA (ACAO);

create table AUDITORIA_DETALHE ( -- Detalhes da auditoria
  COD_DETALHE_AUDITORIA integer primary key,                       -- Código do detalhe
  COD_AUDITORIA         integer references AUDITORIA on delete cascade, -- Auditoria
  COD_FILIAL            integer,                                   -- Filial
  CAMPO                 varchar(250),                              -- Campo
  ORIGINAL              blob sub_type text,                        -- Valor original
  ATUAL                 blob sub_type text                         -- Valor atual
);
create sequence GEN_AUDITORIA_DETALHE;

create table LOG_ERROS ( -- Registro de erros
  CODIGO                  integer primary key, -- Código
  DATA                    date,                -- Data
  HORA                    time,                -- Hora
  COMPONENTE_EM_FOCO      varchar(100),        -- Componente em foco
  FORMULARIO              varchar(250),        -- Formulário
  USUARIO                 varchar(150),        -- Usuário
  COMPUTADOR              varchar(100),        -- Computador
  LINHA_DO_ERRO           varchar(250),        -- Linha do erro
  MENSAGEM_ERRO           blob sub_type text,  -- Mensagem de erro
  STATUS_TABELA_PRINCIPAL varchar(20),         -- Estado da tabela principal
  COD_FILIAL              integer              -- Filial
);
create sequence GEN_LOG_ERROS;

-- Without key: rows are addressed by RDB$DB_KEY.
create table INTEGRACAO_TABELAS_EXPORTAR ( -- Tabelas exportadas para as filiais
  NOME_TABELA varchar(31)  -- Tabela
);

create table SCRIPT_EXPORTACAO ( -- Scripts para as filiais
  CODIGO          integer primary key, -- Código
  SCRIPT          blob sub_type text,  -- Script
  TABELA          varchar(31),         -- Tabela
  TIPO_SCRIPT     varchar(10),         -- Tipo do script -- INSERT, UPDATE, DELETE
  DATA_GERACAO    date,                -- Data de geração
  HORA_GERACAO    time,                -- Hora de geração
  PC_GERACAO      varchar(100),        -- Computador que gerou
  FILIAL_GERACAO  integer,             -- Filial que gerou
  USUARIO_GERACAO integer,             -- Usuário que gerou
  JA_EXPORTADO    FLAG,                -- Já exportado
  IDENTIDADE      varchar(60),         -- Identidade -- the same in all branches
  LOTE            bigint,              -- Lote em que saiu -- the exchange counts by these
  BASE            bigint,              -- Lote da matriz conhecido então
  COD_FILIAL_ORIGEM  integer,          -- Filial que fez a alteração -- null: this one
  COD_FILIAL_DESTINO integer,          -- Única filial que o recebe -- null: all
  MOTIVO          varchar(1000),       -- Por que não ficou valendo -- told to the branch that made it
  LINHAS          blob sub_type text,  -- Registros -- one a line, when the statement doesn't name them
  MARCA           varchar(40)          -- Marca -- in INTEGRACAO_FEITAS, once the change is made
);
create sequence GEN_SCRIPT_EXPORTACAO;
create index SCRIPT_EXPORTACAO_PENDENTES on SCRIPT_EXPORTACAO (JA_EXPORTADO);
create descending index SCRIPT_EXPORTACAO_LOTES on SCRIPT_EXPORTACAO (LOTE);
create index SCRIPT_EXPORTACAO_IDENTIDADES on SCRIPT_EXPORTACAO (IDENTIDADE);

-- Of deleted rows of the shared registers: they aren't given out again.
create table INTEGRACAO_CODIGOS ( -- Códigos excluídos
  TABELA varchar(31), -- Tabela
  CODIGO integer      -- Código
);
create descending index INTEGRACAO_CODIGOS_ULTIMO on INTEGRACAO_CODIGOS (TABELA, CODIGO);

create table INTEGRACAO_PACOTES ( -- Arquivos para as filiais
  COD_FILIAL_DESTINO integer,              -- Filial de destino
  SEQUENCIA          integer,              -- Sequência
  DE                 bigint,               -- Lote depois do qual começa
  ATE                bigint,               -- Último lote que contém
  RECEBIDO           bigint,               -- Último lote dela que confirma
  DIA                date,                 -- Dia em que foi feito
  primary key (COD_FILIAL_DESTINO, SEQUENCIA)
);

create table EMAIL_ENVIADO ( -- E-mails enviados
  ID             integer primary key,  -- Código
  DATA_HORA      timestamp,            -- Data e hora
  ASSUNTO        varchar(500),         -- Assunto
  DESTINATARIO   varchar(5000),        -- Destinatários
  CORPO          blob sub_type text,   -- Texto da mensagem
  ANEXO          blob sub_type text,   -- Anexos -- one path a line
  ARQUIVO_EML    blob sub_type binary, -- Mensagem original
  ERRO_MSG       varchar(5000),        -- Mensagem de erro
  ERRO_DATA_HORA timestamp             -- Data e hora do erro -- null: sent
);
create sequence GEN_EMAIL;
create descending index EMAIL_ENVIADO_RECENTES on EMAIL_ENVIADO (ID);

-- The version of this database: the files of db/ that it was made or upgraded from.
create table VERSAO_BANCO ( -- Versão do banco de dados
  ARQUIVO varchar(200) primary key, -- Arquivo
  RESUMO  char(64)                  -- Resumo do conteúdo -- SHA-256
);
create sequence DIA_DAS_ESTATISTICAS; -- no counter: the day on which the indexes were last measured
