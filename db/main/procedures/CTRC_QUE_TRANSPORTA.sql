-- Of a bill and its replacement: the one that carries the goods. It is the first one when that has travelled, else the
-- other; null when nothing travels.
set term ^;
create or alter function CTRC_QUE_TRANSPORTA (CODIGO integer, COD_FILIAL integer) returns integer
as
begin
  if (exists (select * from CTRC where CODIGO = :CODIGO and COD_FILIAL = :COD_FILIAL and TIPO_CTRC = 'COMPLEMENTO'))
  then return null;
  CODIGO = coalesce((select ANULAR_COD from CTRC where CODIGO = :CODIGO and COD_FILIAL = :COD_FILIAL
                     and TIPO_CTRC in ('ANULAÇÃO', 'SUBSTITUIÇÃO')), CODIGO);
  if (CTRC_ANULADO_POR(CODIGO, COD_FILIAL) is null
      or exists (select * from CTRC where CODIGO = :CODIGO and COD_FILIAL = :COD_FILIAL
                 and (DATA_ENTREGA is not null or CTRC_MANIFESTADO_EM(CODIGO, COD_FILIAL) is not null)))
  then return CODIGO;
  return CTRC_SUBSTITUTO(CODIGO, COD_FILIAL);
end^
set term ;^
