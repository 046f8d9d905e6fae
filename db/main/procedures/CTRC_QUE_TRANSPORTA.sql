-- Of a bill and those that replaced one another with it: the one that carries the goods. It is the one that travelled,
-- else the last one; null when nothing travels. For a file on the bills from DESDE to ATE: without a trip, goods that
-- an earlier file has declared stay with their bill, so that each load is declared once.
set term ^;
create or alter function CTRC_QUE_TRANSPORTA (CODIGO integer, COD_FILIAL integer, DESDE date, ATE date) returns integer
as
declare SEGUINTE integer;
declare EMISSAO date;
declare EMISSAO_SEGUINTE date;
declare VIAGEM integer;
declare VEZ integer = 0;
begin
  if (exists (select * from CTRC where CODIGO = :CODIGO and COD_FILIAL = :COD_FILIAL and TIPO_CTRC = 'COMPLEMENTO'))
  then return null;
  SEGUINTE = coalesce((select ANULAR_COD from CTRC where CODIGO = :CODIGO and COD_FILIAL = :COD_FILIAL
                       and TIPO_CTRC in ('ANULAÇÃO', 'SUBSTITUIÇÃO')), CODIGO);
  while (SEGUINTE is not null and VEZ < 20) do begin -- a circle would have no end
    select C.DATA_EMISSAO, iif(C.DATA_ENTREGA is null, CTRC_MANIFESTADO_EM(C.CODIGO, C.COD_FILIAL), C.CODIGO)
    from CTRC C where C.CODIGO = :SEGUINTE and C.COD_FILIAL = :COD_FILIAL
    into EMISSAO_SEGUINTE, VIAGEM;
    if (VIAGEM is not null) then return SEGUINTE;
    if (VEZ = 0 or EMISSAO_SEGUINTE <= ATE and (EMISSAO >= DESDE or EMISSAO_SEGUINTE < DESDE)) then begin
      CODIGO = SEGUINTE;
      EMISSAO = EMISSAO_SEGUINTE;
    end
    VEZ = VEZ + 1;
    SEGUINTE = CTRC_SUBSTITUTO(SEGUINTE, COD_FILIAL);
  end
  if (CTRC_SUBSTITUTO(CODIGO, COD_FILIAL) is null and CTRC_ANULADO_POR(CODIGO, COD_FILIAL) is not null) then
    return null;
  return CODIGO;
end^
set term ;^
