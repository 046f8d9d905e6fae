set term ^;
-- Whether another carrier hands the goods over to us ('COLETA') or takes them on from us ('ENTREGA') in such a service.
create or alter function COM_OUTRA_TRANSPORTADORA (TIPO_SERVICO varchar(60), QUAL varchar(7)) returns boolean
as
begin
  return coalesce(TIPO_SERVICO in ('Redespacho Intermediário', 'Serviço Vinculado a Multimodal')
                  or (TIPO_SERVICO = 'Redespacho' and QUAL = 'COLETA'), false);
end^

-- Where a route fetches the goods of a customer ('COLETA') or leaves them ('ENTREGA'): in his own city, or that of who
-- takes them in for him, when the branch at that end serves it, or another one does in the state of the route's place:
-- who opens a branch there has its towns under the former one. Else in the route's own place, as also where a terminal
-- hands the goods over there, and for a sender from the town of another branch, which would have fetched them there.
-- TOMADOR is the bill's TOMADOR_SERVICO. COD_DONO: the customer, when he is sender and recipient.
create or alter procedure LOCAL_DA_ROTA (COD_ROTA integer, QUAL varchar(7), TIPO_SERVICO varchar(60),
  TOMADOR varchar(20), IBGE_CLIENTE varchar(7), IBGE_RECEBEDOR varchar(7), IBGE_EXPEDIDOR varchar(7),
  COD_DONO varchar(20))
returns (IBGE varchar(7), CIDADE varchar(100), UF varchar(2))
as
  declare FILIAL integer;
  declare LUGAR integer;
  declare ESTADO integer;
  declare IBGE_LUGAR varchar(7);
  declare PONTA_DELE varchar(7);
begin
  select iif(:QUAL = 'COLETA', COD_FILIAL_ORIGEM, COD_FILIAL_DESTINO), iif(:QUAL = 'COLETA', COD_ORIGEM, COD_DESTINO)
  from ROTA where COD_ROTA = :COD_ROTA
  into FILIAL, LUGAR;
  select COD_UF, COD_IBGE_CIDADE from DESTINO where COD_DESTINO = :LUGAR into ESTADO, IBGE_LUGAR;
  -- A receiver who pays may do no more than that.
  if (TOMADOR in ('RECEBEDOR', 'CONSIGNATARIO')) then IBGE_RECEBEDOR = '';
  -- Who imports, or sends his goods to a port or a fair, lives at the nearer end of the route. Where both are as near,
  -- it is that of his last bill by this route, and in the first one he receives.
  if (COD_DONO <> '') then
    select first 1 P.PONTA
    from (select 'COLETA' as PONTA, COD_ORIGEM as LUGAR, COD_FILIAL_ORIGEM as FILIAL from ROTA
          where COD_ROTA = :COD_ROTA
          union all
          select 'ENTREGA', COD_DESTINO, COD_FILIAL_DESTINO from ROTA where COD_ROTA = :COD_ROTA) P
    left join DESTINO L on L.COD_DESTINO = P.LUGAR
    order by case when L.COD_IBGE_CIDADE = :IBGE_CLIENTE then 0
                  when left(L.COD_IBGE_CIDADE, 2) is distinct from left(:IBGE_CLIENTE, 2) then 3
                  when exists (select * from DESTINO D where D.COD_IBGE_CIDADE = :IBGE_CLIENTE
                               and D.COD_FILIAL = P.FILIAL) then 1
                  else 2 end,
             iif(P.PONTA = (select first 1 iif(C.COD_IBGE_CIDADE_COLETA = :IBGE_CLIENTE, 'COLETA', 'ENTREGA')
                            from CTRC C where C.COD_CLIENTE_ORIGEM = :COD_DONO and C.COD_CLIENTE_DESTINO = :COD_DONO
                            and C.COD_ROTA + 0 = :COD_ROTA order by C.CODIGO + 0 desc), 0, 1),
             P.PONTA desc
    into PONTA_DELE;
  if (PONTA_DELE <> QUAL or (QUAL = 'COLETA' and IBGE_EXPEDIDOR = IBGE_LUGAR)) then IBGE_CLIENTE = '';
  if (QUAL = 'ENTREGA' and IBGE_RECEBEDOR <> '') then IBGE_CLIENTE = IBGE_RECEBEDOR;
  -- From another carrier, to the next, or abroad: as far as the route goes.
  if (IBGE_CLIENTE is null or IBGE_CLIENTE = '9999999' or COM_OUTRA_TRANSPORTADORA(TIPO_SERVICO, QUAL)) then
    IBGE_CLIENTE = ''; -- a null would have the branches searched for each place

  select first 1 D.COD_IBGE_CIDADE, D.CIDADE, U.DESCRICAO from DESTINO D left join UF U on U.COD_UF = D.COD_UF
  where (D.COD_IBGE_CIDADE = :IBGE_CLIENTE or D.COD_DESTINO = :LUGAR) and D.COD_IBGE_CIDADE <> ''
    and (D.COD_FILIAL = :FILIAL or D.COD_DESTINO = :LUGAR
      or (D.COD_UF = :ESTADO and (:QUAL = 'ENTREGA' or not exists (
        select * from FILIAL F
        where F.ENDERECO_CIDADE_IBGE = D.COD_IBGE_CIDADE and F.COD_FILIAL <> :FILIAL and F.STATUS = 'T'))))
  order by iif(D.COD_IBGE_CIDADE = :IBGE_CLIENTE, 0, 1)
  into IBGE, CIDADE, UF;
  if (row_count = 0) then
    select F.ENDERECO_CIDADE_IBGE, F.CIDADE, U.DESCRICAO from FILIAL F left join UF U on U.COD_UF = F.COD_UF
    where F.COD_FILIAL = :FILIAL
    into IBGE, CIDADE, UF;
  suspend;
end^
set term ;^
