-- An account's number as the lines of its statements have it: in sixteen digits.
set term ^;
create or alter function CONTA_NO_EXTRATO (COD_CONTA varchar(40)) returns varchar(40)
as
  declare DIGITOS varchar(40) = '';
  declare LUGAR integer = 1;
begin
  while (LUGAR <= char_length(COD_CONTA)) do
  begin
    if (position(substring(COD_CONTA from LUGAR for 1), '0123456789') > 0) then
      DIGITOS = DIGITOS || substring(COD_CONTA from LUGAR for 1);
    LUGAR = LUGAR + 1;
  end
  return iif(char_length(DIGITOS) < 16, lpad(DIGITOS, 16, '0'), DIGITOS);
end^
set term ;^
