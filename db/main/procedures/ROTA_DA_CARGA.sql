set term ^;
-- How far a city is from an end of a route: 0 at its place, or unknown; 1 served by its branch; 2 in its state; 3
-- beyond it.
create or alter function LONGE_DA_PONTA (IBGE_CIDADE varchar(7), IBGE_LUGAR varchar(7), COD_FILIAL integer,
  QUEM_SERVE varchar(2000)) returns smallint
as
begin
  return case when IBGE_CIDADE is null or IBGE_CIDADE = IBGE_LUGAR then 0
              when QUEM_SERVE like '%,' || COD_FILIAL || ',%' then 1
              when left(IBGE_CIDADE, 2) is distinct from left(IBGE_LUGAR, 2) then 3
              else 2 end;
end^

-- Whether a route is that of exports: their freight isn't taxed, and that of other goods between the same places is.
create or alter function ROTA_DE_EXPORTACAO (COD_ROTA integer) returns boolean
as
begin
  return exists (
    select * from ROTA E join ROTA R on R.COD_FILIAL_ORIGEM = E.COD_FILIAL_ORIGEM and R.COD_ORIGEM = E.COD_ORIGEM
      and R.COD_DESTINO = E.COD_DESTINO
    where E.COD_ROTA = :COD_ROTA
      and (select max(ALIQUOTA) from IMPOSTOS_REGRAS where COD_ROTA = E.COD_ROTA) = 0
      and (select max(ALIQUOTA) from IMPOSTOS_REGRAS where COD_ROTA = R.COD_ROTA) > 0);
end^

-- The route by which a sender's goods go from one city to another, whatever the bill before had. Null: only the user
-- can tell. It is one of those that lead there most exactly, first at prices of this table: his usual one, else that
-- from branch to branch. Of equal ones (an express beside it) it is that by which most of his went there. What he has
-- sent there since DESDE by one route alone was agreed, and goes by it again. A city is unknown abroad, where another
-- carrier has the goods, and at one end for who sends to himself. What another carrier hands
-- over is its own, whoever sends it.
create or alter procedure ROTA_DA_CARGA (COD_FILIAL integer, TIPO_SERVICO varchar(60), COD_TRANSPORTADORA varchar(20),
  COD_TABELA integer, COD_REMETENTE varchar(20), COD_DESTINATARIO varchar(20), COD_RECEBEDOR varchar(20),
  IBGE_EXPEDIDOR varchar(7), IBGE_COLETA varchar(7), IBGE_ENTREGA varchar(7), DESDE date, ESTE integer)
returns (COD_ROTA integer)
as
  declare A_SI boolean;
  declare CONHECIDAS boolean;
  declare SERVEM_COLETA varchar(2000);
  declare SERVEM_ENTREGA varchar(2000);
  declare EXPORTA boolean;
  declare USUAL integer;
  declare COMBINADA integer;
  declare MAIORIA integer;
  declare POR_ELA integer;
  declare TODAS integer;
  declare ROTA integer;
  declare LONGE integer;
  declare MENOR integer;
  declare VEZ integer;
  declare PRIMEIRA integer = 9;
begin
  -- A terminal hands the goods over there, where a route begins at it.
  if (IBGE_EXPEDIDOR <> '' and exists (
        select * from DESTINO D join ROTA R on R.COD_ORIGEM = D.COD_DESTINO
        where D.COD_IBGE_CIDADE = :IBGE_EXPEDIDOR and R.COD_FILIAL_ORIGEM = :COD_FILIAL)) then
    IBGE_COLETA = IBGE_EXPEDIDOR;
  A_SI = COD_REMETENTE = COD_DESTINATARIO and IBGE_COLETA = IBGE_ENTREGA;
  if (IBGE_COLETA in ('', '9999999')) then IBGE_COLETA = null;
  if (IBGE_ENTREGA in ('', '9999999')) then IBGE_ENTREGA = null;
  if (COM_OUTRA_TRANSPORTADORA(TIPO_SERVICO, 'ENTREGA')) then begin
    IBGE_ENTREGA = null;
    COD_DESTINATARIO = COD_RECEBEDOR;
  end
  CONHECIDAS = not A_SI and IBGE_COLETA is not null and IBGE_ENTREGA is not null;
  if (COM_OUTRA_TRANSPORTADORA(TIPO_SERVICO, 'COLETA')) then begin
    IBGE_COLETA = null; -- it brings them to the branch
    COD_REMETENTE = null;
  end
  else COD_TRANSPORTADORA = null;
  select list(iif(COD_IBGE_CIDADE = :IBGE_COLETA, ',' || COD_FILIAL || ',', null), ''),
    list(iif(COD_IBGE_CIDADE = :IBGE_ENTREGA, ',' || COD_FILIAL || ',', null), '')
  from DESTINO where COD_IBGE_CIDADE in (:IBGE_COLETA, :IBGE_ENTREGA)
  into SERVEM_COLETA, SERVEM_ENTREGA;
  select COD_ROTA_PADRAO from CLIENTE where COD_CLIENTE = coalesce(:COD_TRANSPORTADORA, :COD_REMETENTE) into USUAL;
  EXPORTA = exists (select * from CLIENTE where COD_CLIENTE = :COD_DESTINATARIO and TIPO_CADASTRO = 'E');
  -- What he exports doesn't go where he sells at home, nor the other way round, until it has.
  if (EXPORTA <> ROTA_DE_EXPORTACAO(USUAL) and not exists (
        select * from CTRC C join CLIENTE D on D.COD_CLIENTE = C.COD_CLIENTE_DESTINO
        where C.COD_CLIENTE_ORIGEM = :COD_REMETENTE and C.COD_ROTA + 0 = :USUAL and C.DATA_EMISSAO >= :DESDE
          and C.CODIGO + 0 is distinct from :ESTE and C.CANCELADO is distinct from 'T'
          and :EXPORTA = (D.TIPO_CADASTRO is not distinct from 'E'))
      -- By an untaxed one without exports newspapers go, which pay no tax either.
      and (EXPORTA or exists (
        select * from CTRC C join CLIENTE D on D.COD_CLIENTE = C.COD_CLIENTE_DESTINO
        where C.COD_ROTA = :USUAL and C.DATA_EMISSAO >= :DESDE and C.CANCELADO is distinct from 'T'
          and D.TIPO_CADASTRO = 'E'))) then
    USUAL = null;
  select first 1 COD_ROTA, count(*), sum(count(*)) over () from (
    select C.COD_ROTA from CTRC C
    where (C.COD_CLIENTE_ORIGEM = :COD_REMETENTE
        or C.COD_PAGADOR = :COD_TRANSPORTADORA and C.TIPO_SERVICO = :TIPO_SERVICO)
      and C.DATA_EMISSAO >= :DESDE and C.COD_FILIAL + 0 = :COD_FILIAL
      and C.CODIGO + 0 is distinct from :ESTE and C.CANCELADO is distinct from 'T'
      and (C.COD_IBGE_CIDADE_COLETA = :IBGE_COLETA or :SERVEM_COLETA is null)
      and (C.COD_IBGE_CIDADE_ENTREGA = :IBGE_ENTREGA
        or (:SERVEM_ENTREGA is null and exists ( -- the route's place stands in for a town that nobody serves
          select * from CTRC_DADOS_IMPRESSOS I where I.COD_CTRC = C.CODIGO and I.COD_FILIAL_CTRC = C.COD_FILIAL
          and I.DESTINATARIO_COD_MUNICIPIO = :IBGE_ENTREGA)))
      and :EXPORTA = exists (select * from CLIENTE E
                             where E.COD_CLIENTE = C.COD_CLIENTE_DESTINO and E.TIPO_CADASTRO = 'E')
    union all
    select M.COD_ROTA from MINUTAS_DESPACHO M
    join DESTINO A on A.CIDADE = M.REMETENTE_MUNICIPIO and A.COD_IBGE_CIDADE = :IBGE_COLETA
    join DESTINO B on B.CIDADE = M.DESTINATARIO_MUNICIPIO and B.COD_IBGE_CIDADE = :IBGE_ENTREGA
    where M.COD_REMETENTE = :COD_REMETENTE and M.DATA >= :DESDE and M.COD_FILIAL + 0 = :COD_FILIAL)
  group by COD_ROTA order by 2 desc
  into MAIORIA, POR_ELA, TODAS;
  if (POR_ELA = TODAS) then COMBINADA = MAIORIA;
  if (POR_ELA * 2 <= TODAS) then MAIORIA = null;
  for
    select P.COD_ROTA,
      case when exists (select * from TABELA_COMPOSICAO T
                        where T.COD_TABELA = :COD_TABELA and T.COD_ROTA = P.COD_ROTA)
             then iif(:A_SI, minvalue(P.DA_COLETA, P.DA_ENTREGA), P.DA_COLETA + P.DA_ENTREGA) * 2
                  + iif(:EXPORTA and not P.DE_EXPORTACAO, 1, 0)
           -- Others pay a price of its own between these very towns: that of a neighbour's isn't his unasked.
           when P.DA_COLETA + P.DA_ENTREGA = 0
             and exists (select * from TABELA_COMPOSICAO T where T.COD_ROTA = P.COD_ROTA) then 1
           else iif(:A_SI, minvalue(P.DA_COLETA, P.DA_ENTREGA), P.DA_COLETA + P.DA_ENTREGA) + 10 end,
      case P.COD_ROTA when :USUAL then 0 when :COMBINADA then 1 else
        iif(P.DE_EXPORTACAO, iif(:EXPORTA, 2, 4), iif(:CONHECIDAS and P.ENTRE_FILIAIS, 2, 3)) end
    from (
      select R.COD_ROTA,
        LONGE_DA_PONTA(:IBGE_COLETA, coalesce(nullif(A.COD_IBGE_CIDADE, ''), O.ENDERECO_CIDADE_IBGE), O.COD_FILIAL,
                       :SERVEM_COLETA) as DA_COLETA,
        LONGE_DA_PONTA(:IBGE_ENTREGA, coalesce(nullif(B.COD_IBGE_CIDADE, ''), D.ENDERECO_CIDADE_IBGE), D.COD_FILIAL,
                       :SERVEM_ENTREGA) as DA_ENTREGA,
        A.COD_IBGE_CIDADE = O.ENDERECO_CIDADE_IBGE and B.COD_IBGE_CIDADE = D.ENDERECO_CIDADE_IBGE as ENTRE_FILIAIS,
        ROTA_DE_EXPORTACAO(R.COD_ROTA) as DE_EXPORTACAO
      from ROTA R
      join FILIAL O on O.COD_FILIAL = R.COD_FILIAL_ORIGEM
      join FILIAL D on D.COD_FILIAL = R.COD_FILIAL_DESTINO
      left join DESTINO A on A.COD_DESTINO = R.COD_ORIGEM
      left join DESTINO B on B.COD_DESTINO = R.COD_DESTINO
      where R.COD_FILIAL_ORIGEM = :COD_FILIAL and O.STATUS = 'T' and D.STATUS = 'T') P
    where iif(:A_SI, minvalue(P.DA_COLETA, P.DA_ENTREGA), maxvalue(P.DA_COLETA, P.DA_ENTREGA)) < 3
    order by 2
    into ROTA, LONGE, VEZ
  do begin
    if (MENOR is null) then MENOR = LONGE;
    if (LONGE = MENOR or (ROTA = COMBINADA and LONGE / 10 = MENOR / 10)) then
      if (VEZ < PRIMEIRA) then begin
        PRIMEIRA = VEZ;
        COD_ROTA = ROTA;
      end
      else if (VEZ = PRIMEIRA and ROTA = MAIORIA) then COD_ROTA = ROTA;
      else if (VEZ = PRIMEIRA and COD_ROTA is distinct from MAIORIA) then COD_ROTA = null;
  end
  if (COD_ROTA is null) then -- he may have told before
    select iif(min(C.COD_ROTA) = max(C.COD_ROTA), min(C.COD_ROTA), null) from CTRC C
    where (C.COD_CLIENTE_ORIGEM = :COD_REMETENTE and C.COD_CLIENTE_DESTINO = :COD_DESTINATARIO
        or C.COD_PAGADOR = :COD_TRANSPORTADORA and C.TIPO_SERVICO = :TIPO_SERVICO
          and :COD_DESTINATARIO in (C.COD_CLIENTE_DESTINO, C.COD_CONSIGNATARIO))
      and C.DATA_EMISSAO >= :DESDE and C.COD_FILIAL + 0 = :COD_FILIAL and C.CODIGO + 0 is distinct from :ESTE
      and C.CANCELADO is distinct from 'T'
    into COD_ROTA;
  suspend;
end^
set term ;^
