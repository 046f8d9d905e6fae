-- The number with which a typed bill is saved: the one that it has reserved, when others have gone past it, else the
-- counter's next. It goes past those that bills of colleagues hold, who keep them. That happens where branches share
-- the counter: each bill of another one lets one more colleague begin.
set term ^;
create or alter procedure NUMERA_CTRC (COD_FILIAL integer, RESERVADO integer) returns (CODIGO integer)
as
begin
  delete from CTRC_PULADOS where COD_FILIAL = :COD_FILIAL and CODIGO = :RESERVADO;
  if (row_count > 0) then CODIGO = RESERVADO;
  while (CODIGO is null) do begin
    update PARAMETROS_CTRC set NUMERO = coalesce(NUMERO, 0) + 1 returning NUMERO into CODIGO;
    if (CODIGO <> RESERVADO) then begin
      insert into CTRC (CODIGO, COD_FILIAL) values (:CODIGO, :COD_FILIAL); -- what isn't committed shows only so
      delete from CTRC where CODIGO = :CODIGO and COD_FILIAL = :COD_FILIAL;
      when gdscode unique_key_violation, gdscode lock_conflict, gdscode deadlock do
        if (not exists (select * from CTRC where CODIGO = :CODIGO and COD_FILIAL = :COD_FILIAL)) then begin
          update or insert into CTRC_PULADOS (CODIGO, COD_FILIAL) values (:CODIGO, :COD_FILIAL);
          CODIGO = null;
        end
    end
  end
  suspend;
end^
set term ;^
