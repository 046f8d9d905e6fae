set term ^;
-- Whether another carrier hands the goods over to us ('COLETA') or takes them on from us ('ENTREGA') in such a service.
create or alter function COM_OUTRA_TRANSPORTADORA (TIPO_SERVICO varchar(60), QUAL varchar(7)) returns boolean
as
begin
  return coalesce(TIPO_SERVICO in ('Redespacho Intermediário', 'Serviço Vinculado a Multimodal')
                  or (TIPO_SERVICO = 'Redespacho' and QUAL = 'COLETA'), false);
end^

-- Where a bill's goods are fetched (PONTA 'COLETA') and left ('ENTREGA'): in the town of who hands them over or takes
-- them in, when the branch at that end serves it, or another one does in the state of the route's place: who opens a
-- branch there has its towns under the former one. Else in the route's own place, as also for a sender from the town of
-- another branch, which would have fetched them there, and where the route doesn't begin at the branch but in another
-- state than his: a full load is fetched there, from his yard.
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
  declare function PERTO (CIDADE varchar(7), LUGAR integer, FILIAL integer) returns integer
  as
  begin
    return coalesce((select case when L.COD_IBGE_CIDADE = :CIDADE then 3
                                 when left(L.COD_IBGE_CIDADE, 2) is distinct from left(:CIDADE, 2) then 0
                                 when exists (select * from DESTINO D where D.COD_IBGE_CIDADE = :CIDADE
                                              and D.COD_FILIAL = :FILIAL) then 2
                                 else 1 end
                     from DESTINO L where L.COD_DESTINO = :LUGAR), 0);
  end
begin
  -- Who sends to himself lives at the nearer end, and the place that his nota names is the other one. Where neither end
  -- is nearer, nobody knows better than the route.
  if (ENVIA_A_SI) then begin
    if (DESTINATARIO = REMETENTE) then DESTINATARIO = '';
    select PERTO(:REMETENTE, COD_ORIGEM, COD_FILIAL_ORIGEM) + PERTO(:DESTINATARIO, COD_DESTINO, COD_FILIAL_DESTINO),
           PERTO(:DESTINATARIO, COD_ORIGEM, COD_FILIAL_ORIGEM) + PERTO(:REMETENTE, COD_DESTINO, COD_FILIAL_DESTINO)
    from ROTA where COD_ROTA = :COD_ROTA
    into IDA, VOLTA;
    if (VOLTA > IDA) then begin
      MORA = REMETENTE;
      REMETENTE = DESTINATARIO;
      DESTINATARIO = MORA;
    end
    else if (VOLTA = IDA and DESTINATARIO = '') then REMETENTE = '';
  end
  -- A receiver who pays may do no more than that.
  if (TOMADOR in ('RECEBEDOR', 'CONSIGNATARIO')) then RECEBEDOR = '';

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
    if (MORA is null or MORA = '9999999' or COM_OUTRA_TRANSPORTADORA(TIPO_SERVICO, PONTA)) then
      MORA = ''; -- a null would have the branches searched for each place

    select first 1 D.COD_IBGE_CIDADE, D.CIDADE, U.DESCRICAO
    from DESTINO D left join UF U on U.COD_UF = D.COD_UF left join DESTINO L on L.COD_DESTINO = :LUGAR
    where (D.COD_IBGE_CIDADE = :MORA or D.COD_DESTINO = :LUGAR) and D.COD_IBGE_CIDADE <> ''
      and ((D.COD_FILIAL = :FILIAL and (:PONTA = 'ENTREGA' or D.COD_UF = L.COD_UF or exists (
          select * from FILIAL F where F.COD_FILIAL = :FILIAL and F.ENDERECO_CIDADE_IBGE = L.COD_IBGE_CIDADE)))
        or D.COD_DESTINO = :LUGAR
        or (D.COD_UF = L.COD_UF and (:PONTA = 'ENTREGA' or not exists (
          select * from FILIAL F
          where F.ENDERECO_CIDADE_IBGE = D.COD_IBGE_CIDADE and F.COD_FILIAL <> :FILIAL and F.STATUS = 'T'))))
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
