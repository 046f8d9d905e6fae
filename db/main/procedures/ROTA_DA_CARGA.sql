set term ^;
-- Whether a route is that of exports: their freight isn't taxed, and that of other goods between the same places is.
create or alter function ROTA_DE_EXPORTACAO (COD_ROTA integer) returns boolean
as
begin
  if ((select max(ALIQUOTA) from IMPOSTOS_REGRAS where COD_ROTA = :COD_ROTA) is distinct from 0) then return false;
  return exists (
    select * from ROTA E join ROTA R on R.COD_FILIAL_ORIGEM = E.COD_FILIAL_ORIGEM and R.COD_ORIGEM = E.COD_ORIGEM
      and R.COD_DESTINO = E.COD_DESTINO
    where E.COD_ROTA = :COD_ROTA
      and (select max(ALIQUOTA) from IMPOSTOS_REGRAS where COD_ROTA = R.COD_ROTA) > 0);
end^

-- The route by which goods go from one city to another, whatever the bill before had. It is
--   1. the usual one of who sends them, if none leads there more exactly;
--   2. else the one by which most such goods went since DESDE: his own, or what the same payer has had carried;
--   3. else the one that leads there most exactly, and of several the one from branch to branch, or that by which most
--      goods of others went between these two cities.
-- Null: only the user can tell. He is asked once, as the next such goods go by what he chose.
-- A city is unknown where another carrier has the goods. What it hands over is its own, whoever sends it.
-- PARA_FORA: the nota sells them abroad. The recipient may be the terminal all the same.
create or alter procedure ROTA_DA_CARGA (COD_FILIAL integer, TIPO_SERVICO varchar(60), COD_PAGADOR varchar(20),
  COD_TABELA integer, COD_REMETENTE varchar(20), COD_DESTINATARIO varchar(20), COD_RECEBEDOR varchar(20),
  IBGE_EXPEDIDOR varchar(7), IBGE_COLETA varchar(7), IBGE_ENTREGA varchar(7), PARA_FORA boolean, DESDE date,
  ESTE integer)
returns (COD_ROTA integer)
as
  declare A_SI boolean;
  declare EXPORTA boolean;
  declare CONHECIDAS boolean;
  declare IBGE_DEPOSITO varchar(7);
  declare SERVEM_COLETA varchar(2000);
  declare SERVEM_ENTREGA varchar(2000);
  declare USUAL integer;
  declare DE_CASA boolean;
  declare DO_PATIO smallint;
  declare COSTUME integer;
  declare IGUAIS varchar(2000);
  declare function COBRA (TABELA integer, ROTA integer) returns boolean -- or it has no prices at all
  as
  begin
    return exists (select * from TABELA_COMPOSICAO where COD_ROTA = :ROTA and COD_TABELA + 0 = :TABELA)
      or not exists (select * from TABELA_COMPOSICAO where COD_TABELA = :TABELA);
  end
  -- That by which goods are sold at home isn't for exports, nor theirs for the country. Cattle and newspapers pay no
  -- tax either: an untaxed route is one of exports only if they go by it.
  declare function DE_OUTRAS (ROTA integer, EXPORTA boolean, DESDE date) returns boolean
  as
  begin
    return ROTA_DE_EXPORTACAO(ROTA) <> EXPORTA and (EXPORTA or exists (
      select * from CTRC C join CLIENTE D on D.COD_CLIENTE = C.COD_CLIENTE_DESTINO
      where C.COD_ROTA = :ROTA and C.DATA_EMISSAO >= :DESDE and C.CANCELADO is distinct from 'T'
        and (D.TIPO_CADASTRO = 'E' or exists (
          select * from NOTAS_FISCAIS_CTRC N where N.COD_CTRC = C.CODIGO and N.COD_FILIAL_CTRC = C.COD_FILIAL
          and N.NOTA_CFOP starting with '7'))));
  end
begin
  -- A terminal hands the goods over there, where a route begins at it.
  if (IBGE_EXPEDIDOR <> '' and exists (
        select * from DESTINO D join ROTA R on R.COD_ORIGEM = D.COD_DESTINO
        where D.COD_IBGE_CIDADE = :IBGE_EXPEDIDOR and R.COD_FILIAL_ORIGEM = :COD_FILIAL)) then
    IBGE_COLETA = IBGE_EXPEDIDOR;
  IBGE_COLETA = nullif(IBGE_COLETA, '');
  IBGE_ENTREGA = nullif(IBGE_ENTREGA, '');
  A_SI = coalesce(COD_REMETENTE = COD_DESTINATARIO and IBGE_COLETA = IBGE_ENTREGA, false);
  EXPORTA = PARA_FORA or exists (select * from CLIENTE where COD_CLIENTE = :COD_DESTINATARIO and TIPO_CADASTRO = 'E');
  if (COM_OUTRA_TRANSPORTADORA(TIPO_SERVICO, 'ENTREGA')) then IBGE_ENTREGA = null;
  else COD_RECEBEDOR = null;
  CONHECIDAS = coalesce(not A_SI and IBGE_COLETA <> '9999999' and IBGE_ENTREGA <> '9999999', false);
  if (COM_OUTRA_TRANSPORTADORA(TIPO_SERVICO, 'COLETA')) then begin
    IBGE_COLETA = null; -- it brings them to the branch, or has them in its state
    COD_REMETENTE = null;
    select ENDERECO_CIDADE_IBGE from FILIAL where COD_FILIAL = :COD_FILIAL into IBGE_DEPOSITO;
  end
  SERVEM_COLETA = QUEM_SERVE(IBGE_COLETA);
  SERVEM_ENTREGA = QUEM_SERVE(IBGE_ENTREGA);

  select COD_ROTA_PADRAO, ENDERECO_ENTREGA_CIDADE_IBGE = :IBGE_COLETA
  from CLIENTE where COD_CLIENTE = coalesce(:COD_REMETENTE, :COD_PAGADOR)
  into USUAL, DE_CASA;
  if (DE_OUTRAS(USUAL, EXPORTA, DESDE)) then USUAL = null;
  -- Where it begins out of his town's reach, he has a yard there, which counts as far as the others begin from his
  -- door. But by one that also ends with him his goods come, as containers from a port, and what he sells doesn't go.
  if (DE_CASA and USUAL is not null and LONGE_DA_PONTA(IBGE_COLETA, SERVEM_COLETA, USUAL, 'COLETA') is null
      and (A_SI or LONGE_DA_PONTA(IBGE_COLETA, SERVEM_COLETA, USUAL, 'ENTREGA') is null)) then
    select iif(:A_SI, 0, coalesce(min(LONGE_DA_PONTA(:IBGE_COLETA, :SERVEM_COLETA, COD_ROTA, 'COLETA')), 0))
    from ROTA where COD_FILIAL_ORIGEM = :COD_FILIAL
    into DO_PATIO;

  -- The route's place stands in for a town that nobody serves, and for one abroad. Exports and goods for the port's own
  -- town may both be left there, and only these are taxed.
  select COD_ROTA from (
    select COD_ROTA, count(*) as VEZES, sum(count(*)) over () as TODAS from (
      select C.COD_ROTA from CTRC C
      left join CTRC_DADOS_IMPRESSOS I on I.COD_CTRC = C.CODIGO and I.COD_FILIAL_CTRC = C.COD_FILIAL
      where (C.COD_CLIENTE_ORIGEM = :COD_REMETENTE or C.COD_PAGADOR = :COD_PAGADOR)
        and C.TIPO_SERVICO = coalesce(:TIPO_SERVICO, 'NORMAL')
        and C.DATA_EMISSAO >= :DESDE and C.COD_FILIAL + 0 = :COD_FILIAL
        and C.CODIGO + 0 is distinct from :ESTE and C.CANCELADO is distinct from 'T'
        and (:COD_RECEBEDOR is null or C.COD_CONSIGNATARIO = :COD_RECEBEDOR)
        and (:A_SI or :SERVEM_ENTREGA is null or C.COD_IBGE_CIDADE_ENTREGA = :IBGE_ENTREGA) -- most drop out here
        and (I.DESTINATARIO_COD_MUNICIPIO is not distinct from '9999999' or (coalesce(C.ALIQUOTA, 0) = 0 and exists (
          select * from NOTAS_FISCAIS_CTRC N where N.COD_CTRC = C.CODIGO and N.COD_FILIAL_CTRC = C.COD_FILIAL
          and N.NOTA_CFOP starting with '7'))) = :EXPORTA
        and iif(:A_SI, C.COD_CLIENTE_DESTINO = C.COD_CLIENTE_ORIGEM,
                (:IBGE_COLETA is null
                 or :IBGE_COLETA = iif(:SERVEM_COLETA is null or I.REMETENTE_COD_MUNICIPIO = '9999999',
                                       I.REMETENTE_COD_MUNICIPIO, C.COD_IBGE_CIDADE_COLETA))
                and (:IBGE_ENTREGA is null
                     or :IBGE_ENTREGA = iif(:SERVEM_ENTREGA is null,
                       iif(C.COD_CONSIGNATARIO <> C.COD_PAGADOR, I.CONSIGNATARIO_COD_MUNICIPIO,
                           I.DESTINATARIO_COD_MUNICIPIO),
                       C.COD_IBGE_CIDADE_ENTREGA)))
      union all
      select M.COD_ROTA from MINUTAS_DESPACHO M
      join DESTINO A on A.CIDADE = M.REMETENTE_MUNICIPIO and A.COD_IBGE_CIDADE = :IBGE_COLETA
      join DESTINO B on B.CIDADE = M.DESTINATARIO_MUNICIPIO and B.COD_IBGE_CIDADE = :IBGE_ENTREGA
      where M.COD_REMETENTE = :COD_REMETENTE and M.DATA >= :DESDE and M.COD_FILIAL + 0 = :COD_FILIAL
        and (M.DESTINATARIO_UF is not distinct from 'EX') = :EXPORTA)
    group by COD_ROTA)
  where VEZES * 2 > TODAS
  into COSTUME;

  if (not COBRA(COD_TABELA, USUAL)) then USUAL = null;
  if (not COBRA(COD_TABELA, COSTUME)) then COSTUME = null;

  -- Of equally exact ones those of exports are for exports, and then that counts for which the table has a price. But a
  -- town's own route, for which others pay, isn't passed over for a neighbour's price.
  with ROTAS as (
    select R.COD_ROTA,
      A.COD_IBGE_CIDADE = O.ENDERECO_CIDADE_IBGE and B.COD_IBGE_CIDADE = D.ENDERECO_CIDADE_IBGE as ENTRE_FILIAIS,
      coalesce(LONGE_DA_PONTA(coalesce(:IBGE_COLETA, :IBGE_DEPOSITO), :SERVEM_COLETA, R.COD_ROTA, 'COLETA'),
               iif(R.COD_ROTA = :USUAL, :DO_PATIO, null)) as DA_COLETA,
      LONGE_DA_PONTA(:IBGE_ENTREGA, :SERVEM_ENTREGA, R.COD_ROTA, 'ENTREGA') as DA_ENTREGA
    from ROTA R
    join FILIAL O on O.COD_FILIAL = R.COD_FILIAL_ORIGEM
    join FILIAL D on D.COD_FILIAL = R.COD_FILIAL_DESTINO
    left join DESTINO A on A.COD_DESTINO = R.COD_ORIGEM
    left join DESTINO B on B.COD_DESTINO = R.COD_DESTINO
    where R.COD_FILIAL_ORIGEM = :COD_FILIAL and O.STATUS = 'T' and D.STATUS = 'T'),
  DISTANCIAS as ( -- null: it leads elsewhere
    select COD_ROTA, ENTRE_FILIAIS,
      case when :A_SI then coalesce(minvalue(DA_COLETA, DA_ENTREGA), DA_COLETA, DA_ENTREGA)
           when DA_ENTREGA is not null then DA_COLETA + DA_ENTREGA end -- most drop out here
        + iif(exists (select * from TABELA_COMPOSICAO T where T.COD_ROTA = ROTAS.COD_ROTA), 0, 10) as LONGE
    from ROTAS),
  PERTO as (select COD_ROTA, ENTRE_FILIAIS, LONGE, min(LONGE) over () as MENOR from DISTANCIAS),
  VEZES as (
    select COD_ROTA, rank() over (order by
      case when COD_ROTA = :USUAL and LONGE = MENOR then 1
           when COD_ROTA = :COSTUME then 2
           else 3 + iif(DE_OUTRAS(COD_ROTA, :EXPORTA, :DESDE), 4, 0) + iif(COBRA(:COD_TABELA, COD_ROTA), 0, 2)
                + iif(:CONHECIDAS and ENTRE_FILIAIS, 0, 1) end) as VEZ
    from PERTO where LONGE = MENOR or COD_ROTA = :COSTUME)
  select iif(count(*) = 1, min(V.COD_ROTA), null),
    iif(count(*) = count(distinct R.COD_ORIGEM || ' ' || R.COD_DESTINO), list(V.COD_ROTA), null)
  from VEZES V join ROTA R on R.COD_ROTA = V.COD_ROTA
  where V.VEZ = 1
  into COD_ROTA, IGUAIS;

  -- Two between the same places differ by the kind of goods or service, which others' goods don't tell.
  if (COD_ROTA is null and IGUAIS <> '' and CONHECIDAS and not EXPORTA) then
    select COD_ROTA from (
      select C.COD_ROTA, count(*) as VEZES, sum(count(*)) over () as TODAS
      from CTRC C
      join CTRC_DADOS_IMPRESSOS I on I.COD_CTRC = C.CODIGO and I.COD_FILIAL_CTRC = C.COD_FILIAL
      where C.COD_FILIAL = :COD_FILIAL and C.DATA_EMISSAO >= :DESDE and C.CODIGO + 0 is distinct from :ESTE
        and ',' || :IGUAIS || ',' like '%,' || C.COD_ROTA || ',%'
        and C.TIPO_SERVICO = coalesce(:TIPO_SERVICO, 'NORMAL') and C.CANCELADO is distinct from 'T'
        and I.REMETENTE_COD_MUNICIPIO = :IBGE_COLETA and I.DESTINATARIO_COD_MUNICIPIO = :IBGE_ENTREGA
      group by C.COD_ROTA)
    where VEZES * 2 > TODAS
    into COD_ROTA;

  -- Goods from abroad begin where they come in. Once some did so elsewhere, a town's only route no longer tells.
  if (IBGE_COLETA = '9999999' and COD_ROTA is distinct from USUAL and COD_ROTA is distinct from COSTUME and exists (
        select * from CLIENTE E join CTRC C on C.COD_CLIENTE_ORIGEM = E.COD_CLIENTE
        join ROTA R on R.COD_ROTA = C.COD_ROTA
        where E.TIPO_CADASTRO = 'E' and C.COD_FILIAL + 0 = :COD_FILIAL and C.DATA_EMISSAO >= :DESDE
          and C.CANCELADO is distinct from 'T'
          and R.COD_ORIGEM <> (select COD_ORIGEM from ROTA where COD_ROTA = :COD_ROTA))) then
    COD_ROTA = null;
  suspend;
end^
set term ;^
