-- The other bills in force that speak of the same goods, for they replaced one another with this one, or with the one
-- that it complements: on which manifest each is, and when it was delivered.
set term ^;
create or alter procedure CTRC_OUTROS_DA_CARGA (CODIGO integer, COD_FILIAL integer)
returns (OUTRO integer, MANIFESTADO_EM integer, DATA_ENTREGA date)
as
declare PRIMEIRO integer;
begin
  PRIMEIRO = coalesce((select first 1 V.CODIGO from CTRC C
                       join CTRC V on V.CHAVE_ACESSO = nullif(C.CHAVE_ACESSO_CTE_COMPLEMENTADO, '')
                         and V.COD_FILIAL = C.COD_FILIAL
                       where C.CODIGO = :CODIGO and C.COD_FILIAL = :COD_FILIAL), CODIGO);
  PRIMEIRO = coalesce((select first 1 A.ANTERIOR from CTRC_ANTERIORES(:PRIMEIRO, :COD_FILIAL) A order by A.VEZ desc),
                      PRIMEIRO);
  for with recursive TODOS as (
        select cast(:PRIMEIRO as integer) as CODIGO, 0 as VEZ from RDB$DATABASE
        union all
        select S.CODIGO, T.VEZ + 1 from TODOS T
        join CTRC S on S.ANULAR_COD = T.CODIGO and S.COD_FILIAL + 0 = :COD_FILIAL and S.TIPO_CTRC = 'SUBSTITUIÇÃO'
        where T.VEZ < 20) -- a circle would have no end
      select C.CODIGO, CTRC_MANIFESTADO_EM(C.CODIGO, C.COD_FILIAL), C.DATA_ENTREGA
      from TODOS T join CTRC C on C.CODIGO = T.CODIGO and C.COD_FILIAL = :COD_FILIAL
      where C.CODIGO <> :CODIGO
        and not CTRC_ESTA_CANCELADO(C.CANCELADO, C.PROTOCOLO_CANCELAMENTO, C.RECUSA_SEFAZ)
      into OUTRO, MANIFESTADO_EM, DATA_ENTREGA
  do suspend;
end^
set term ;^
