-- Every whole number from INICIO to FIM, both included. Finds the gaps in the numbers of the bills.
set term ^;
create or alter procedure LISTA_NUMEROS (INICIO integer, FIM integer)
returns (NUMERO integer)
as
begin
  NUMERO = INICIO;
  while (NUMERO <= FIM) do begin
    suspend;
    NUMERO = NUMERO + 1;
  end
end^
set term ;^
