-- The number of received goods and of the bill that they begin: one that was passed over, or the counter's next. They
-- go past RESERVADO, which a bill that is being typed holds. From here to the commit nobody else gets a number.
set term ^;
create or alter procedure NUMERA_RECEBIMENTO (COD_FILIAL integer, RESERVADO integer) returns (CODIGO integer)
as
declare ULTIMO integer;
begin
  update PARAMETROS_CTRC set NUMERO = coalesce(NUMERO, 0)
  returning maxvalue(NUMERO, coalesce(ULTIMO_RECEBIDO, 0)) into ULTIMO;
  if (RESERVADO > ULTIMO) then begin -- else the counter has passed it: another branch's bill may have it
    update or insert into CTRC_PULADOS (CODIGO, COD_FILIAL) values (:RESERVADO, :COD_FILIAL);
    ULTIMO = RESERVADO;
  end
  CODIGO = coalesce(CTRC_PULADO(COD_FILIAL, RESERVADO), ULTIMO + 1);
  delete from CTRC_PULADOS where CODIGO = :CODIGO and COD_FILIAL = :COD_FILIAL;
  update PARAMETROS_CTRC
  set NUMERO = maxvalue(NUMERO, :CODIGO), ULTIMO_RECEBIDO = maxvalue(coalesce(ULTIMO_RECEBIDO, 0), :CODIGO);
  suspend;
end^
set term ;^
