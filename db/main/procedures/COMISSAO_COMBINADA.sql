-- What a seller has of this customer's payments, in percent: the customer's own percentage goes before the seller's.
set term ^;
create or alter function COMISSAO_COMBINADA (COD_CLIENTE varchar(20), CPF_VENDEDOR varchar(20)) returns numeric(15, 4)
as
begin
  return coalesce((select nullif(PERCENTUAL_COMISSAO, 0) from CLIENTE where COD_CLIENTE = :COD_CLIENTE),
                  (select PERCENTUAL_COMISSAO from VENDEDOR where CPF_VENDEDOR = :CPF_VENDEDOR), 0);
end^
set term ;^
