-- A branch as it was on a day: what the books and tax files of that time say of it. Who answers for it is today's.
set term ^;
create or alter procedure FILIAL_EM (COD_FILIAL integer, DIA date)
returns (
  CNPJ         varchar(20),
  APELIDO      varchar(100),
  RAZAO_SOCIAL varchar(150),
  INSCRICAO    varchar(30),
  LOGRADOURO   varchar(150),
  NUMERO       varchar(20),
  COMPLEMENTO  varchar(100),
  BAIRRO       varchar(100),
  CIDADE       varchar(100),
  CIDADE_IBGE  varchar(7),
  CEP          varchar(10),
  UF           varchar(2),
  RESPONSAVEL  varchar(100),
  TELEFONE1    varchar(20),
  TELEFONE2    varchar(20),
  EMAIL        varchar(500)
)
as
begin
  select first 1 E.CNPJ, E.APELIDO, E.RAZAO_SOCIAL, E.INSCRICAO, E.LOGRADOURO, E.NUMERO, E.COMPLEMENTO, E.BAIRRO,
    E.CIDADE, E.ENDERECO_CIDADE_IBGE, E.CEP, (select DESCRICAO from UF where COD_UF = E.COD_UF),
    F.RESPONSAVEL, F.TELEFONE1, F.TELEFONE2, F.EMAIL
  from FILIAL F
  join (
    select COD_FILIAL, VALE_DESDE as DESDE, CNPJ, APELIDO, RAZAO_SOCIAL, INSCRICAO, LOGRADOURO, NUMERO, COMPLEMENTO,
      BAIRRO, CIDADE, ENDERECO_CIDADE_IBGE, CEP, COD_UF
    from FILIAL
    union all
    select COD_FILIAL, DESDE, CNPJ, APELIDO, RAZAO_SOCIAL, INSCRICAO, LOGRADOURO, NUMERO, COMPLEMENTO,
      BAIRRO, CIDADE, ENDERECO_CIDADE_IBGE, CEP, COD_UF
    from FILIAL_ANTERIOR
  ) E on E.COD_FILIAL = F.COD_FILIAL
  where F.COD_FILIAL = :COD_FILIAL
  order by iif(E.DESDE > :DIA, E.DESDE, null) nulls first, E.DESDE desc nulls last
  into CNPJ, APELIDO, RAZAO_SOCIAL, INSCRICAO, LOGRADOURO, NUMERO, COMPLEMENTO, BAIRRO, CIDADE, CIDADE_IBGE, CEP, UF,
    RESPONSAVEL, TELEFONE1, TELEFONE2, EMAIL;
  if (row_count > 0) then suspend;
end^
set term ;^
