create table CONEXAO (
  MARCA       char(32) primary key,
  DESDE       date,
  CONFIRMADAS integer not null,
  ENCERRADA   FLAG
);
create index CONEXAO_DESDE on CONEXAO (DESDE);
