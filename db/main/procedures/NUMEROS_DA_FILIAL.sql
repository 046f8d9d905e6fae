-- The numbers from MENOR to MAIOR of which the branch needs a bill: neither voided nor another branch's, for they draw
-- from one counter.
set term ^;
create or alter procedure NUMEROS_DA_FILIAL (COD_FILIAL integer, MENOR integer, MAIOR integer)
returns (NUMERO integer)
as
begin
  for select N.NUMERO from LISTA_NUMEROS(:MENOR, :MAIOR) N
      where not exists (select * from CTE_INUTILIZADOS
                        where N.NUMERO between CTRC_INICIAL and CTRC_FINAL and PROTOCOLO <> '')
        and not exists (select * from CTRC where CODIGO = N.NUMERO and COD_FILIAL + 0 <> :COD_FILIAL)
      into NUMERO do suspend;
end^
set term ;^
