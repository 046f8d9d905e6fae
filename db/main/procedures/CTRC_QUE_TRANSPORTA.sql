-- Of a bill and those that replaced one another with it: the one that carries the goods. It is the one that travelled,
-- else the last one; null when nothing travels.
set term ^;
create or alter function CTRC_QUE_TRANSPORTA (CODIGO integer, COD_FILIAL integer) returns integer
as
declare SEGUINTE integer;
declare VEZ integer = 0;
begin
  if (exists (select * from CTRC where CODIGO = :CODIGO and COD_FILIAL = :COD_FILIAL and TIPO_CTRC = 'COMPLEMENTO'))
  then return null;
  SEGUINTE = coalesce((select ANULAR_COD from CTRC where CODIGO = :CODIGO and COD_FILIAL = :COD_FILIAL
                       and TIPO_CTRC in ('ANULAÇÃO', 'SUBSTITUIÇÃO')), CODIGO);
  while (SEGUINTE is not null and VEZ < 20) do begin -- a circle would have no end
    CODIGO = SEGUINTE;
    if (exists (select * from CTRC where CODIGO = :CODIGO and COD_FILIAL = :COD_FILIAL
                and (DATA_ENTREGA is not null or CTRC_MANIFESTADO_EM(CODIGO, COD_FILIAL) is not null)))
    then return CODIGO;
    VEZ = VEZ + 1;
    SEGUINTE = CTRC_SUBSTITUTO(CODIGO, COD_FILIAL);
  end
  return iif(CTRC_ANULADO_POR(CODIGO, COD_FILIAL) is null, CODIGO, null);
end^
set term ;^
