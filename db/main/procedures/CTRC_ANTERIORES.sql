-- The bills behind an annulment or a replacement, latest first: the one that it names, the one that that one replaced...
set term ^;
create or alter procedure CTRC_ANTERIORES (CODIGO integer, COD_FILIAL integer)
returns (ANTERIOR integer, VEZ integer)
as
begin
  VEZ = 0;
  while (VEZ < 20) do begin -- a circle would have no end
    ANTERIOR = (select ANULAR_COD from CTRC where CODIGO = :CODIGO and COD_FILIAL = :COD_FILIAL
                and TIPO_CTRC in ('ANULAÇÃO', 'SUBSTITUIÇÃO'));
    if (ANTERIOR is null) then exit;
    VEZ = VEZ + 1;
    suspend;
    CODIGO = ANTERIOR;
  end
end^
set term ;^
