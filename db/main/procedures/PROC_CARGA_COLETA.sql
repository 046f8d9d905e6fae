-- What a collection fetches, in one line: what its destinations say, else what is kept in the collection itself.
set term ^;
create or alter procedure PROC_CARGA_COLETA (COD_COLETA integer, COD_FILIAL integer)
returns (VOLUME numeric(15, 4), PESO numeric(15, 4), DESTINATARIO varchar(150), TIPO_MERCADORIA varchar(100),
  ROTA varchar(150))
as
declare DESTINOS integer;
declare OUTRO_TIPO varchar(100);
begin
  select C.VOLUME, C.PESO, C.DESTINATARIO, T.DESCRICAO, R.DESCRICAO
  from COLETAS C
  left join TIPO_MERCADORIA T on T.COD_TIPO_MERCADORIA = C.COD_TIPO_MERCADORIA
  left join ROTA R on R.COD_ROTA = C.COD_ROTA
  where C.COD_COLETA = :COD_COLETA and C.COD_FILIAL = :COD_FILIAL
  into VOLUME, PESO, DESTINATARIO, TIPO_MERCADORIA, ROTA;

  select coalesce(nullif(sum(D.NOTA_VOLUMES), 0), nullif(:VOLUME, 0)),
    coalesce(nullif(sum(D.NOTA_PESO), 0), nullif(:PESO, 0)),
    count(distinct D.COD_CLIENTE_DESTINO), coalesce(min(K.RAZAOSOCIAL), :DESTINATARIO),
    coalesce(min(T.DESCRICAO), :TIPO_MERCADORIA), max(T.DESCRICAO)
  from COLETAS_DESTINOS D
  left join CLIENTE K on K.COD_CLIENTE = D.COD_CLIENTE_DESTINO
  left join TIPO_MERCADORIA T on T.COD_TIPO_MERCADORIA = D.NOTA_TIPO_MERCADORIA
  where D.COD_COLETA = :COD_COLETA and D.COD_FILIAL = :COD_FILIAL
  into VOLUME, PESO, DESTINOS, DESTINATARIO, TIPO_MERCADORIA, OUTRO_TIPO;
  if (DESTINOS > 1) then DESTINATARIO = DESTINOS || ' DESTINATÁRIOS';
  if (OUTRO_TIPO <> TIPO_MERCADORIA) then TIPO_MERCADORIA = 'DIVERSOS';
  suspend;
end^
set term ;^
