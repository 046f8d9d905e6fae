-- Every number from MENOR to MAIOR, and why the branch needs no bill of it: it was voided, or is another branch's.
-- Null: without a bill, it is missing. Branches that share a database draw from one counter; with one that has its own,
-- some numbers are found at both.
set term ^;
create or alter procedure NUMEROS_EXPLICADOS (COD_FILIAL integer, MENOR integer, MAIOR integer)
returns (NUMERO integer, EXPLICACAO varchar(120))
as
declare OUTRA integer;
declare DO_CONTADOR varchar(4000); -- the branches that draw from the same one, between commas
begin
  DO_CONTADOR = ',' || COD_FILIAL || ',';
  for select F.COD_FILIAL from FILIAL F where F.COD_FILIAL <> :COD_FILIAL
      and not exists (select * from CTRC A join CTRC O on O.CODIGO = A.CODIGO and O.COD_FILIAL = F.COD_FILIAL
                      where A.COD_FILIAL = :COD_FILIAL and A.CODIGO between :MENOR and :MAIOR)
      into OUTRA do DO_CONTADOR = DO_CONTADOR || OUTRA || ',';
  for select NUMERO from LISTA_NUMEROS(:MENOR, :MAIOR) into NUMERO do begin
    EXPLICACAO = (select first 1 'Inutilizado, protocolo ' || I.PROTOCOLO from CTE_INUTILIZADOS I
                  where :NUMERO between I.CTRC_INICIAL and I.CTRC_FINAL and I.PROTOCOLO <> ''
                    and :DO_CONTADOR containing ',' || coalesce(I.COD_FILIAL_CTRC, :COD_FILIAL) || ',');
    if (EXPLICACAO is null) then
      EXPLICACAO = (select first 1 'Emitido por ' || F.APELIDO from CTRC C join FILIAL F on F.COD_FILIAL = C.COD_FILIAL
                    where C.CODIGO = :NUMERO and C.COD_FILIAL + 0 <> :COD_FILIAL
                      and :DO_CONTADOR containing ',' || C.COD_FILIAL || ',');
    suspend;
  end
end^
set term ;^
