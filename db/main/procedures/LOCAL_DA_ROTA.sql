set term ^;
-- Whether another carrier hands the goods over to us ('COLETA') or takes them on from us ('ENTREGA') in such a service.
create or alter function COM_OUTRA_TRANSPORTADORA (TIPO_SERVICO varchar(60), QUAL varchar(7)) returns boolean
as
begin
  return coalesce(TIPO_SERVICO in ('Redespacho Intermediário', 'Serviço Vinculado a Multimodal')
                  or (TIPO_SERVICO = 'Redespacho' and QUAL = 'COLETA'), false);
end^

-- The branches that have a town among their places: ',1,,4,'. Null: nobody serves it.
create or alter function QUEM_SERVE (IBGE_CIDADE varchar(7)) returns varchar(2000)
as
begin
  return (select list(',' || COD_FILIAL || ',', '') from DESTINO where COD_IBGE_CIDADE = :IBGE_CIDADE);
end^

-- How far a town is from an end of a route, which has a place and a branch there:
--   0 at the place, or unknown, or abroad;
--   1 in the place's state, served by the branch;
--   2 beyond its border, served by the branch from its own state;
--   3 in the place's state;
--   4 in another state, served by a branch that isn't in the place's either: one route may lead to several states;
--   5 out of reach, as also the state of the branch that sends them off: full loads are fetched and left at the place.
-- By it goods get their route, a bill its places, and the MDF-e its question about where a full load begins.
create or alter function LONGE_DA_PONTA (IBGE_CIDADE varchar(7), SERVEM varchar(2000), COD_LUGAR integer,
  COD_FILIAL integer, COD_FILIAL_ORIGEM integer) returns smallint
as
  declare LUGAR varchar(7);
  declare SERVE boolean;
begin
  LUGAR = coalesce((select nullif(COD_IBGE_CIDADE, '') from DESTINO where COD_DESTINO = :COD_LUGAR),
                   (select ENDERECO_CIDADE_IBGE from FILIAL where COD_FILIAL = :COD_FILIAL));
  SERVE = coalesce(SERVEM like '%,' || COD_FILIAL || ',%', false);
  return case when coalesce(IBGE_CIDADE, '') in ('', '9999999', LUGAR) then 0
              when left(IBGE_CIDADE, 2) = left(LUGAR, 2) then iif(SERVE, 1, 3)
              when not SERVE then 5
              when exists (select * from FILIAL where COD_FILIAL = :COD_FILIAL
                           and left(ENDERECO_CIDADE_IBGE, 2) = left(:LUGAR, 2)) then 2
              when exists (select * from FILIAL where COD_FILIAL = :COD_FILIAL_ORIGEM
                           and left(ENDERECO_CIDADE_IBGE, 2) = left(:IBGE_CIDADE, 2)) then 5
              else 4 end;
end^

-- Where a bill's goods are fetched (PONTA 'COLETA') and left ('ENTREGA'): in the town of who hands them over or takes
-- them in, if it is in the route's reach and any branch serves it: who opens one has its towns under the former one.
-- Else in the route's own place, as also for a sender from another branch's own town, which would have fetched them,
-- and for one from a third state, who has a yard there.
-- The towns of the parties are those of their registers, or what an NF-e names in their place. TOMADOR is the bill's
-- TOMADOR_SERVICO. PARTE is who has the goods there, and MORA his town; empty where the route alone tells.
create or alter procedure LOCAL_DA_ROTA (COD_ROTA integer, TIPO_SERVICO varchar(60), TOMADOR varchar(20),
  REMETENTE varchar(7), DESTINATARIO varchar(7), EXPEDIDOR varchar(7), RECEBEDOR varchar(7), ENVIA_A_SI boolean)
returns (PONTA varchar(7), IBGE varchar(7), CIDADE varchar(100), UF varchar(2), PARTE varchar(12), MORA varchar(7))
as
  declare FILIAL integer;
  declare FILIAL_ORIGEM integer;
  declare LUGAR integer;
  declare IDA integer;
  declare VOLTA integer;
  declare LONGE smallint;
begin
  -- Who sends to himself lives at the nearer end, and the place that his nota names is the other one. Where neither end
  -- is nearer, nobody knows better than the route.
  if (ENVIA_A_SI) then begin
    if (DESTINATARIO = REMETENTE) then DESTINATARIO = '';
    select LONGE_DA_PONTA(:REMETENTE, QUEM_SERVE(:REMETENTE), COD_ORIGEM, SAI, SAI)
             + LONGE_DA_PONTA(:DESTINATARIO, QUEM_SERVE(:DESTINATARIO), COD_DESTINO, CHEGA, SAI),
           LONGE_DA_PONTA(:DESTINATARIO, QUEM_SERVE(:DESTINATARIO), COD_ORIGEM, SAI, SAI)
             + LONGE_DA_PONTA(:REMETENTE, QUEM_SERVE(:REMETENTE), COD_DESTINO, CHEGA, SAI)
    from (select R.*, COD_FILIAL_ORIGEM as SAI, COD_FILIAL_DESTINO as CHEGA from ROTA R where COD_ROTA = :COD_ROTA)
    into IDA, VOLTA;
    if (VOLTA < IDA) then begin
      MORA = REMETENTE;
      REMETENTE = DESTINATARIO;
      DESTINATARIO = MORA;
    end
    else if (VOLTA = IDA and DESTINATARIO = '') then REMETENTE = '';
  end
  -- A receiver who pays may do no more than that.
  if (TOMADOR in ('RECEBEDOR', 'CONSIGNATARIO')) then RECEBEDOR = '';

  for select trim('COLETA'), COD_FILIAL_ORIGEM, COD_FILIAL_ORIGEM, COD_ORIGEM,
        trim(iif(:EXPEDIDOR <> '', 'EXPEDIDOR', 'REMETENTE')),
        iif(:EXPEDIDOR <> '', :EXPEDIDOR, :REMETENTE)
      from ROTA where COD_ROTA = :COD_ROTA
      union all
      select 'ENTREGA', COD_FILIAL_ORIGEM, COD_FILIAL_DESTINO, COD_DESTINO,
        trim(iif(:RECEBEDOR <> '', 'RECEBEDOR', 'DESTINATARIO')),
        iif(:RECEBEDOR <> '', :RECEBEDOR, :DESTINATARIO)
      from ROTA where COD_ROTA = :COD_ROTA
  into PONTA, FILIAL_ORIGEM, FILIAL, LUGAR, PARTE, MORA
  do begin
    -- From another carrier, to the next, or abroad: as far as the route goes.
    if (MORA is null or MORA = '9999999' or COM_OUTRA_TRANSPORTADORA(TIPO_SERVICO, PONTA)) then MORA = '';
    LONGE = LONGE_DA_PONTA(MORA, QUEM_SERVE(MORA), LUGAR, FILIAL, FILIAL_ORIGEM);
    if (PONTA = 'COLETA' and (LONGE = 4 or (LONGE = 3 and exists (
          select * from FILIAL
          where ENDERECO_CIDADE_IBGE = :MORA and COD_FILIAL <> :FILIAL and STATUS = 'T')))) then LONGE = 5;

    select first 1 D.COD_IBGE_CIDADE, D.CIDADE, U.DESCRICAO from DESTINO D left join UF U on U.COD_UF = D.COD_UF
    where D.COD_IBGE_CIDADE <> '' and (D.COD_DESTINO = :LUGAR or (D.COD_IBGE_CIDADE = :MORA and :LONGE < 5))
    order by iif(D.COD_IBGE_CIDADE = :MORA, 0, 1)
    into IBGE, CIDADE, UF;
    if (row_count = 0) then
      select F.ENDERECO_CIDADE_IBGE, F.CIDADE, U.DESCRICAO from FILIAL F left join UF U on U.COD_UF = F.COD_UF
      where F.COD_FILIAL = :FILIAL
      into IBGE, CIDADE, UF;
    suspend;
  end
end^
set term ;^
