-- The customers that paid the freight of a branch's bills in a period, each with the latest of them: the participants
-- that the tax file names.
set term ^;
create or alter procedure CLIENTES_SPED (INICIO timestamp, FIM timestamp, FILIAL integer)
returns (COD_CLIENTE varchar(20), COD_CTRC integer)
as
begin
  for select COD_PAGADOR, max(CODIGO + 0)
      from CTRC
      where COD_FILIAL = :FILIAL and DATA_EMISSAO between cast(:INICIO as date) and cast(:FIM as date)
        and CANCELADO is distinct from 'T' and coalesce(PROTOCOLO_CANCELAMENTO, '') = ''
        and RECUSA_SEFAZ is distinct from 'D' -- CTRC_ESTA_CANCELADO, which is made after this one
      group by 1
      into COD_CLIENTE, COD_CTRC
  do if (COD_CLIENTE is not null) then suspend;
end^
set term ;^
