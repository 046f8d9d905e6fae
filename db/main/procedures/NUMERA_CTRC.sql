-- The number with which a typed bill is saved: the counter's next, or the one that it has reserved when a reception of
-- goods has passed over it.
set term ^;
create or alter procedure NUMERA_CTRC (COD_FILIAL integer, RESERVADO integer) returns (CODIGO integer)
as
begin
  delete from CTRC_PULADOS where COD_FILIAL = :COD_FILIAL and CODIGO = :RESERVADO;
  if (row_count > 0) then CODIGO = RESERVADO;
  else update PARAMETROS_CTRC set NUMERO = coalesce(NUMERO, 0) + 1 returning NUMERO into CODIGO;
  suspend;
end^
set term ;^
