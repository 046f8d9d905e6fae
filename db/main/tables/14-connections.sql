-- How often each connection to the server has committed. Its row outlives it, so that a commit whose answer was lost can
-- be asked for (src/data/outcome.cpp). The trigger CONEXAO_CONFIRMADA keeps it.
create table CONEXAO ( -- Conexões com o servidor
  MARCA       char(32) primary key, -- Marca -- chosen by the connection
  DESDE       date,                 -- Desde
  CONFIRMADAS integer not null,     -- Transações confirmadas
  ENCERRADA   FLAG                  -- Encerrada -- it was asked about: what is still under way comes too late
);
create index CONEXAO_DESDE on CONEXAO (DESDE);
