alter table FILIAL add VALE_DESDE date;
create table FILIAL_ANTERIOR (
  COD_FILIAL           integer references FILIAL (COD_FILIAL) on update cascade on delete cascade,
  DESDE                date,
  CNPJ                 varchar(20),
  APELIDO              varchar(100),
  RAZAO_SOCIAL         varchar(150),
  INSCRICAO            varchar(30),
  LOGRADOURO           varchar(150),
  NUMERO               varchar(20),
  COMPLEMENTO          varchar(100),
  BAIRRO               varchar(100),
  CIDADE               varchar(100),
  ENDERECO_CIDADE_IBGE varchar(7),
  CEP                  varchar(10),
  COD_UF               integer,
  primary key (COD_FILIAL, DESDE)
);
