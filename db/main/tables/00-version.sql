-- The version of this database: the files of db/ that it was made or upgraded from.
create table VERSAO_BANCO ( -- Versão do banco de dados
  ARQUIVO varchar(200) primary key, -- Arquivo
  RESUMO  char(64)                  -- Resumo do conteúdo -- SHA-256
);
create sequence DIA_DAS_ESTATISTICAS; -- no counter: the day on which the indexes were last measured
