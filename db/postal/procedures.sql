-- Finds addresses: places first, a municipality before its districts, then streets. An empty argument is no condition; the
-- street is compared with LIKE, the rest for equality. Arguments may come as SQL literals, in quotes; they are only ever
-- compared, never run.
set term ^;
create or alter procedure V_CEP (
  CEP_PROCURADO    varchar(250),
  RUA_PROCURADA    varchar(250),
  CIDADE_PROCURADA varchar(250),
  UF_PROCURADA     varchar(250)
)
returns (
  CEP                varchar(10),  -- null: the streets of the place have their own
  TIPO               varchar(30),
  RUA                varchar(150), -- without the type
  BAIRRO             varchar(100),
  BAIRRO_COMPLEMENTO varchar(100),
  CIDADE             varchar(100),
  UF                 varchar(2),
  COMENTARIO         varchar(250), -- the part of the street that the code covers
  CEP_UNICO          varchar(3),   -- Sim: one code for all streets of the place
  COD_UF_IBGE        varchar(2),
  COD_CIDADE_IBGE    varchar(7),
  TIPO_LOCALIDADE    varchar(30)
)
as
-- The text of an argument without the quotes of a literal; null when there is none.
declare function TEXTO (ARGUMENTO varchar(250)) returns varchar(250)
as
begin
  ARGUMENTO = trim(ARGUMENTO);
  if (ARGUMENTO similar to '''%''' and char_length(ARGUMENTO) > 1) then
    ARGUMENTO = trim(replace(substring(ARGUMENTO from 2 for char_length(ARGUMENTO) - 2), '''''', ''''));
  return nullif(ARGUMENTO, '');
end

declare function DIGITOS (ARGUMENTO varchar(250)) returns varchar(250)
as
declare RESULTADO varchar(250) = '';
declare I integer = 1;
begin
  while (I <= char_length(ARGUMENTO)) do begin
    if (substring(ARGUMENTO from I for 1) between '0' and '9') then
      RESULTADO = RESULTADO || substring(ARGUMENTO from I for 1);
    I = I + 1;
  end
  return nullif(RESULTADO, '');
end

declare PRIMEIRO_LUGAR integer;
begin
  CEP_PROCURADO = DIGITOS(CEP_PROCURADO);
  RUA_PROCURADA = TEXTO(RUA_PROCURADA);
  CIDADE_PROCURADA = TEXTO(CIDADE_PROCURADA);
  UF_PROCURADA = TEXTO(UF_PROCURADA);

  if (RUA_PROCURADA is null) then
    for select CEP, LOC_NO, UFE_SG, iif(CEP is null, 'Não', 'Sim'), left(MUN_NU, 2), MUN_NU, TIPO_LOCALIDADE
        from LOG_LOCALIDADE
        where (CEP = :CEP_PROCURADO or :CEP_PROCURADO is null)
          and (LOC_NO = :CIDADE_PROCURADA or :CIDADE_PROCURADA is null)
          and (UFE_SG = :UF_PROCURADA or :UF_PROCURADA is null)
        order by iif(TIPO_LOCALIDADE = 'Município', 0, 1), LOC_NO, UFE_SG
        into CEP, CIDADE, UF, CEP_UNICO, COD_UF_IBGE, COD_CIDADE_IBGE, TIPO_LOCALIDADE
    do suspend;

  -- Two ways in, each with its index: by the code, or place by place. The one that is not asked for ends at once.
  PRIMEIRO_LUGAR = iif(CEP_PROCURADO is null, 0, 2147483647);
  for select CEP, TIPO, RUA, BAIRRO, BAIRRO_COMPLEMENTO, COMENTARIO,
        LOC_NO, UFE_SG, iif(CEP_LUGAR is null, 'Não', 'Sim'), left(MUN_NU, 2), MUN_NU, TIPO_LOCALIDADE
      from (
        select S.*, L.LOC_NO, L.UFE_SG, L.CEP as CEP_LUGAR, L.MUN_NU, L.TIPO_LOCALIDADE
        from LOGRADOURO S
        join LOG_LOCALIDADE L on L.LOC_NU = S.LOC_NU
        where S.CEP = :CEP_PROCURADO
        union all
        select S.*, L.LOC_NO, L.UFE_SG, L.CEP, L.MUN_NU, L.TIPO_LOCALIDADE
        from LOG_LOCALIDADE L
        join LOGRADOURO S on S.LOC_NU = L.LOC_NU + 0 -- else it would read all streets of the country
        where L.LOC_NU > :PRIMEIRO_LUGAR
          and (L.LOC_NO = :CIDADE_PROCURADA or :CIDADE_PROCURADA is null)
          and (L.UFE_SG = :UF_PROCURADA or :UF_PROCURADA is null)
      )
      where (RUA like :RUA_PROCURADA or :RUA_PROCURADA is null)
        and (LOC_NO = :CIDADE_PROCURADA or :CIDADE_PROCURADA is null)
        and (UFE_SG = :UF_PROCURADA or :UF_PROCURADA is null)
      into CEP, TIPO, RUA, BAIRRO, BAIRRO_COMPLEMENTO, COMENTARIO,
        CIDADE, UF, CEP_UNICO, COD_UF_IBGE, COD_CIDADE_IBGE, TIPO_LOCALIDADE
  do suspend;
end^
set term ;^
