set term ^;
-- Whether another carrier hands the goods over to us ('COLETA') or takes them on from us ('ENTREGA') in such a service.
create or alter function COM_OUTRA_TRANSPORTADORA (TIPO_SERVICO varchar(60), QUAL varchar(7)) returns boolean
as
begin
  return coalesce(TIPO_SERVICO in ('Redespacho Intermediário', 'Serviço Vinculado a Multimodal')
                  or (TIPO_SERVICO = 'Redespacho' and QUAL = 'COLETA'), false);
end^

-- Whether a bill's receiver does no more than pay. TOMADOR is its TOMADOR_SERVICO. Another carrier that pays as the
-- dispatcher may have the goods taken to its depot.
create or alter function RECEBEDOR_SO_PAGA (TOMADOR varchar(20)) returns boolean
as
begin
  return coalesce(TOMADOR in ('RECEBEDOR', 'CONSIGNATARIO'), false);
end^

-- The branches that have a town among their places: ',1,,4,'. Null: nobody serves it.
create or alter function QUEM_SERVE (IBGE_CIDADE varchar(7)) returns varchar(2000)
as
begin
  return (select list(',' || COD_FILIAL || ',', '') from DESTINO where COD_IBGE_CIDADE = :IBGE_CIDADE);
end^

-- How far a town is from an end of a route (PONTA 'COLETA' or 'ENTREGA'), which has a place and a branch there:
--   0 at the place, or unknown, or abroad;
--   1 in the place's state, served by the branch;
--   2 in another state, served by the branch;
--   3 in the place's state;
--   null: out of reach. So is the branch's own state where its route begins in another, or ends there without another
--     branch: who lives beside the branch, and yet has his goods there, has a yard at the route's place.
-- By it goods get their route, a bill its places, and the MDF-e its question about where a full load begins.
create or alter function LONGE_DA_PONTA (IBGE_CIDADE varchar(7), SERVEM varchar(2000), COD_ROTA integer,
  PONTA varchar(7)) returns smallint
as
  declare LUGAR varchar(7);
  declare SERVE boolean;
  declare EM_CASA boolean;
begin
  select coalesce(nullif(L.COD_IBGE_CIDADE, ''), F.ENDERECO_CIDADE_IBGE),
    :SERVEM like '%,' || F.COD_FILIAL || ',%',
    F.COD_FILIAL = R.COD_FILIAL_ORIGEM and left(F.ENDERECO_CIDADE_IBGE, 2) = left(:IBGE_CIDADE, 2)
  from ROTA R
  left join FILIAL F on F.COD_FILIAL = iif(:PONTA = 'COLETA', R.COD_FILIAL_ORIGEM, R.COD_FILIAL_DESTINO)
  left join DESTINO L on L.COD_DESTINO = iif(:PONTA = 'COLETA', R.COD_ORIGEM, R.COD_DESTINO)
  where R.COD_ROTA = :COD_ROTA
  into LUGAR, SERVE, EM_CASA;
  return case when coalesce(IBGE_CIDADE, '') in ('', '9999999', LUGAR) then 0
              when left(IBGE_CIDADE, 2) = left(LUGAR, 2) then iif(SERVE, 1, 3)
              when SERVE and EM_CASA is not true then 2 end;
end^

-- Where a bill's goods are fetched (PONTA 'COLETA') and left ('ENTREGA'): in the town of who hands them over or takes
-- them in, if it is in the route's reach and any branch serves it (who opens one has its towns under the former one);
-- else in the route's own place.
-- The towns of the parties are those of their registers, or what an NF-e names in their place. TOMADOR is the bill's
-- TOMADOR_SERVICO. PARTE is who has the goods there, and MORA his town; empty where the route alone tells.
create or alter procedure LOCAL_DA_ROTA (COD_ROTA integer, TIPO_SERVICO varchar(60), TOMADOR varchar(20),
  REMETENTE varchar(7), DESTINATARIO varchar(7), EXPEDIDOR varchar(7), RECEBEDOR varchar(7), ENVIA_A_SI boolean)
returns (PONTA varchar(7), IBGE varchar(7), CIDADE varchar(100), UF varchar(2), PARTE varchar(12), MORA varchar(7))
as
  declare FILIAL integer;
  declare LUGAR integer;
  declare IDA integer;
  declare VOLTA integer;
  declare LONGE smallint;
begin
  -- Who sends to himself lives at the nearer end, and the place that his nota names is the other one. Where neither is
  -- nearer, and no nota tells, nobody knows better than the route.
  if (ENVIA_A_SI) then begin
    if (DESTINATARIO = REMETENTE) then DESTINATARIO = '';
    IDA = coalesce(LONGE_DA_PONTA(REMETENTE, QUEM_SERVE(REMETENTE), COD_ROTA, 'COLETA'), 9);
    VOLTA = coalesce(LONGE_DA_PONTA(REMETENTE, QUEM_SERVE(REMETENTE), COD_ROTA, 'ENTREGA'), 9);
    if (VOLTA < IDA) then begin
      MORA = REMETENTE;
      REMETENTE = DESTINATARIO;
      DESTINATARIO = MORA;
    end
    else if (VOLTA = IDA and DESTINATARIO = '') then REMETENTE = '';
  end
  if (RECEBEDOR_SO_PAGA(TOMADOR)) then RECEBEDOR = '';

  for select trim('COLETA'), COD_FILIAL_ORIGEM, COD_ORIGEM, trim(iif(:EXPEDIDOR <> '', 'EXPEDIDOR', 'REMETENTE')),
        iif(:EXPEDIDOR <> '', :EXPEDIDOR, :REMETENTE)
      from ROTA where COD_ROTA = :COD_ROTA
      union all
      select 'ENTREGA', COD_FILIAL_DESTINO, COD_DESTINO, trim(iif(:RECEBEDOR <> '', 'RECEBEDOR', 'DESTINATARIO')),
        iif(:RECEBEDOR <> '', :RECEBEDOR, :DESTINATARIO)
      from ROTA where COD_ROTA = :COD_ROTA
  into PONTA, FILIAL, LUGAR, PARTE, MORA
  do begin
    -- From another carrier, to the next, or abroad: as far as the route goes.
    if (MORA is null or MORA = '9999999' or COM_OUTRA_TRANSPORTADORA(TIPO_SERVICO, PONTA)) then MORA = '';
    LONGE = LONGE_DA_PONTA(MORA, QUEM_SERVE(MORA), COD_ROTA, PONTA);
    select first 1 D.COD_IBGE_CIDADE, D.CIDADE, U.DESCRICAO from DESTINO D left join UF U on U.COD_UF = D.COD_UF
    where D.COD_IBGE_CIDADE <> '' and (D.COD_DESTINO = :LUGAR or (D.COD_IBGE_CIDADE = :MORA and :LONGE is not null))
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
