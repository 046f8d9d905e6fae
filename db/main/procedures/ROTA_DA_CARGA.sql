set term ^;
-- Whether a bill's goods were sold abroad.
create or alter function CTRC_EXPORTADO (CODIGO integer, COD_FILIAL integer) returns boolean
as
begin
  return exists (select * from CTRC_DADOS_IMPRESSOS where COD_CTRC = :CODIGO and COD_FILIAL_CTRC = :COD_FILIAL
                 and DESTINATARIO_COD_MUNICIPIO = '9999999')
    or exists (select * from NOTAS_FISCAIS_CTRC where COD_CTRC = :CODIGO and COD_FILIAL_CTRC = :COD_FILIAL
               and NOTA_CFOP starting with '7');
end^

-- Whether a route is that of exports: it isn't taxed, and they go by it. Cattle and newspapers pay no tax either.
create or alter function ROTA_DE_EXPORTACAO (COD_ROTA integer, DESDE date) returns boolean
as
begin
  return not exists (select * from IMPOSTOS_REGRAS where COD_ROTA = :COD_ROTA and ALIQUOTA > 0)
    and exists (
      select * from (
        select first 99 CODIGO, COD_FILIAL from CTRC
        where COD_ROTA = :COD_ROTA and DATA_EMISSAO >= :DESDE and CANCELADO is distinct from 'T'
        order by DATA_EMISSAO desc)
      where CTRC_EXPORTADO(CODIGO, COD_FILIAL));
end^

-- Goods go by their sender's usual route, else as such goods went before, else by the nearest one:
--   1. by his usual one, if no other's ends are nearer to both towns, nor such goods have gone as to another region;
--   2. else by that of most of the last three such goods: his own, or what the same payer has had carried;
--   3. else by the one whose ends are nearest, and of several by that of the others' last goods between these towns, or
--      the one from branch to branch.
-- What the payer's table prices goes before all others. Null: only the user can tell. He is asked once, as the next
-- such goods go by what he chose.
-- There is no 3 for what goes abroad or comes from there, nor for who sends to himself: no town tells where these begin
-- or end. What another carrier takes on goes to its town, or to where it took over the last ones.
-- PARA_FORA: the nota sells them abroad. The recipient may be the terminal all the same.
create or alter procedure ROTA_DA_CARGA (COD_FILIAL integer, TIPO_SERVICO varchar(60), COD_PAGADOR varchar(20),
  COD_TABELA integer, COD_REMETENTE varchar(20), COD_DESTINATARIO varchar(20), COD_RECEBEDOR varchar(20),
  IBGE_EXPEDIDOR varchar(7), IBGE_COLETA varchar(7), IBGE_ENTREGA varchar(7), PARA_FORA boolean, DESDE date,
  ESTE integer)
returns (COD_ROTA integer)
as
  declare A_SI boolean;
  declare SERVEM_COLETA varchar(2000);
  declare SERVEM_ENTREGA varchar(2000);
  declare DEPOSITO integer;
  declare USUAL integer;
  declare COSTUME integer;
begin
  -- A terminal hands the goods over there, where a route begins at it.
  if (IBGE_EXPEDIDOR <> '' and exists (
        select * from DESTINO D join ROTA R on R.COD_ORIGEM = D.COD_DESTINO
        where D.COD_IBGE_CIDADE = :IBGE_EXPEDIDOR and R.COD_FILIAL_ORIGEM = :COD_FILIAL)) then
    IBGE_COLETA = IBGE_EXPEDIDOR;
  A_SI = coalesce(COD_REMETENTE = COD_DESTINATARIO and IBGE_COLETA = IBGE_ENTREGA, false);
  PARA_FORA = PARA_FORA or exists (
    select * from CLIENTE where COD_CLIENTE = :COD_DESTINATARIO and TIPO_CADASTRO = 'E');
  if (not COM_OUTRA_TRANSPORTADORA(TIPO_SERVICO, 'ENTREGA')) then COD_RECEBEDOR = null;
  if (COM_OUTRA_TRANSPORTADORA(TIPO_SERVICO, 'COLETA')) then begin
    COD_REMETENTE = null; -- its own goods, whoever sends them
    -- They begin where most of its last ones did, at its depot or at the branch, if a route leads on from there.
    select first 1 COD_ORIGEM from (
      select first 3 C.CODIGO, R.COD_ORIGEM from CTRC C join ROTA R on R.COD_ROTA = C.COD_ROTA
      where C.COD_PAGADOR = :COD_PAGADOR and C.TIPO_SERVICO = :TIPO_SERVICO and C.COD_FILIAL = :COD_FILIAL
        and C.DATA_EMISSAO >= :DESDE and C.CODIGO + 0 is distinct from :ESTE and C.CANCELADO is distinct from 'T'
      order by C.CODIGO desc)
    group by COD_ORIGEM order by count(*) desc, max(CODIGO) desc
    into DEPOSITO;
  end
  if (COD_REMETENTE is null or A_SI) then IBGE_COLETA = null;
  if (IBGE_ENTREGA = '9999999' or A_SI) then IBGE_ENTREGA = null;
  SERVEM_COLETA = QUEM_SERVE(IBGE_COLETA);
  SERVEM_ENTREGA = QUEM_SERVE(IBGE_ENTREGA);

  -- It may begin at a yard, out of his town's reach. But by one that ends with him his goods come, as from a port.
  select COD_ROTA_PADRAO from CLIENTE
  where COD_CLIENTE = :COD_REMETENTE and ROTA_DE_EXPORTACAO(COD_ROTA_PADRAO, :DESDE) = :PARA_FORA
    and (LONGE_DA_PONTA(:IBGE_COLETA, :SERVEM_COLETA, COD_ROTA_PADRAO, 'COLETA') is not null
      or (ENDERECO_ENTREGA_CIDADE_IBGE = :IBGE_COLETA
        and LONGE_DA_PONTA(:IBGE_COLETA, :SERVEM_COLETA, COD_ROTA_PADRAO, 'ENTREGA') is null))
  into USUAL;

  -- The route's place stands in for a party's town that nobody serves, or that is abroad, not for one that was typed or
  -- that a nota names. What was annulled may have gone by the wrong one, and a complement isn't a load.
  with CTRCS as (
    select first 3 C.COD_ROTA from CTRC C
    left join CTRC_DADOS_IMPRESSOS I on I.COD_CTRC = C.CODIGO and I.COD_FILIAL_CTRC = C.COD_FILIAL
    where (C.COD_CLIENTE_ORIGEM = :COD_REMETENTE or C.COD_PAGADOR = :COD_PAGADOR)
      and C.TIPO_SERVICO = coalesce(:TIPO_SERVICO, 'NORMAL') and C.TIPO_CTRC is distinct from 'COMPLEMENTO'
      and C.DATA_EMISSAO >= :DESDE and C.COD_FILIAL = :COD_FILIAL and C.CODIGO + 0 is distinct from :ESTE
      and (not :A_SI or C.COD_CLIENTE_DESTINO = C.COD_CLIENTE_ORIGEM)
      and (:IBGE_COLETA is null or :IBGE_COLETA in (
        iif(I.REMETENTE_COD_MUNICIPIO = '9999999', null, C.COD_IBGE_CIDADE_COLETA),
        iif(:SERVEM_COLETA is null, I.REMETENTE_COD_MUNICIPIO, null)))
      and (C.COD_CONSIGNATARIO = :COD_RECEBEDOR or :COD_RECEBEDOR is null and (
        :IBGE_ENTREGA is null or :IBGE_ENTREGA in (C.COD_IBGE_CIDADE_ENTREGA, iif(:SERVEM_ENTREGA is null,
          iif(C.COD_CONSIGNATARIO is null or RECEBEDOR_SO_PAGA(C.TOMADOR_SERVICO), I.DESTINATARIO_COD_MUNICIPIO,
              I.CONSIGNATARIO_COD_MUNICIPIO), null))))
      -- coalesce: these are asked last, of the few that are left
      and CTRC_EXPORTADO(coalesce(I.COD_CTRC, C.CODIGO), C.COD_FILIAL) = :PARA_FORA
      and CTRC_COBRAVEL(coalesce(I.COD_CTRC, C.CODIGO), C.COD_FILIAL)
    order by C.CODIGO desc),
  MINUTAS as (
    select first 3 M.COD_ROTA from MINUTAS_DESPACHO M
    join (select distinct CIDADE from DESTINO where COD_IBGE_CIDADE = :IBGE_COLETA) A
      on A.CIDADE = M.REMETENTE_MUNICIPIO
    join (select distinct CIDADE from DESTINO where COD_IBGE_CIDADE = :IBGE_ENTREGA) B
      on B.CIDADE = M.DESTINATARIO_MUNICIPIO
    where M.COD_REMETENTE = :COD_REMETENTE and M.DATA >= :DESDE and M.COD_FILIAL + 0 = :COD_FILIAL
    order by M.COD_MINUTA_DESPACHO desc)
  select COD_ROTA from (
    select COD_ROTA, count(*) as VEZES, sum(count(*)) over () as TODAS
    from (select COD_ROTA from CTRCS union all select COD_ROTA from MINUTAS) group by COD_ROTA)
  where VEZES * 2 > TODAS
  into COSTUME;
  -- Of a town beside its end somebody has said that it belongs to another region.
  if (LONGE_DA_PONTA(IBGE_ENTREGA, SERVEM_ENTREGA, USUAL, 'ENTREGA') > 0 and exists (
        select * from ROTA C join ROTA U on U.COD_ORIGEM = C.COD_ORIGEM and U.COD_DESTINO <> C.COD_DESTINO
        where C.COD_ROTA = :COSTUME and U.COD_ROTA = :USUAL)) then
    USUAL = null;

  with ROTAS as ( -- null: it leads elsewhere
    select R.*,
      A.COD_IBGE_CIDADE = O.ENDERECO_CIDADE_IBGE and B.COD_IBGE_CIDADE = D.ENDERECO_CIDADE_IBGE as ENTRE_FILIAIS,
      iif(R.COD_ORIGEM = :DEPOSITO, -5, -- before all that begin at the branch
          LONGE_DA_PONTA(iif(:COD_REMETENTE is null, O.ENDERECO_CIDADE_IBGE, :IBGE_COLETA), :SERVEM_COLETA, R.COD_ROTA,
                         'COLETA')) as DA_COLETA,
      LONGE_DA_PONTA(:IBGE_ENTREGA, :SERVEM_ENTREGA, R.COD_ROTA, 'ENTREGA')
        + iif(exists (select * from TABELA_COMPOSICAO T where T.COD_ROTA = R.COD_ROTA), 0, 10) as DA_ENTREGA
    from ROTA R
    join FILIAL O on O.COD_FILIAL = R.COD_FILIAL_ORIGEM and O.STATUS = 'T'
    join FILIAL D on D.COD_FILIAL = R.COD_FILIAL_DESTINO and D.STATUS = 'T'
    left join DESTINO A on A.COD_DESTINO = R.COD_ORIGEM
    left join DESTINO B on B.COD_DESTINO = R.COD_DESTINO
    where R.COD_FILIAL_ORIGEM = :COD_FILIAL),
  DISTANCIAS as ( -- a yard counts as far as the others begin
    select R.*,
      DA_ENTREGA + coalesce(DA_COLETA, iif(COD_ROTA = :USUAL, coalesce(min(DA_COLETA) over (), 0), null)) as LONGE
    from ROTAS R),
  VEZES as (
    select D.*,
      case when COD_ROTA = :USUAL and LONGE = min(LONGE) over () then 1
           when COD_ROTA = :COSTUME then 2
           when :IBGE_ENTREGA <> '' and coalesce(:IBGE_COLETA, '-') not in ('', '9999999')
             and LONGE = min(LONGE) over () then 3 end as VEZ
    from DISTANCIAS D),
  CANDIDATAS as (select V.*, count(*) over (partition by VEZ) as QUANTAS from VEZES V where VEZ is not null)
  select iif(count(*) = 1, min(COD_ROTA), null) from (
    select COD_ROTA, rank() over (order by
      iif(exists (select * from TABELA_COMPOSICAO T where T.COD_ROTA = P.COD_ROTA and T.COD_TABELA + 0 = :COD_TABELA),
          0, 1),
      VEZ,
      iif(QUANTAS = 1 or COD_ORIGEM || ' ' || COD_DESTINO = (
        select first 1 PONTAS from (
          select first 3 R.COD_ORIGEM || ' ' || R.COD_DESTINO as PONTAS -- two of the same differ by the kind of goods
          from CLIENTE B
          join CTRC C on C.COD_CLIENTE_DESTINO = B.COD_CLIENTE
          join CLIENTE A on A.COD_CLIENTE = C.COD_CLIENTE_ORIGEM
          join ROTA R on R.COD_ROTA = C.COD_ROTA
          where A.ENDERECO_ENTREGA_CIDADE_IBGE = :IBGE_COLETA and B.ENDERECO_ENTREGA_CIDADE_IBGE = :IBGE_ENTREGA
            and C.COD_FILIAL + 0 = :COD_FILIAL and C.DATA_EMISSAO >= :DESDE and C.CODIGO + 0 is distinct from :ESTE
            and C.CANCELADO is distinct from 'T'
          order by C.CODIGO desc)
        group by 1 order by count(*) desc), 0, 1),
      iif(QUANTAS = 1 or ROTA_DE_EXPORTACAO(COD_ROTA, :DESDE) = :PARA_FORA, 0, 1),
      iif(ENTRE_FILIAIS, 0, 1)) as POSTO
    from CANDIDATAS P)
  where POSTO = 1
  into COD_ROTA;
  suspend;
end^
set term ;^
