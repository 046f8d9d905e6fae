-- What a seller has of a customer's payment, in percent: the customer's own percentage goes before the seller's. Of
-- each that which stood on that day; or on the last one on which the customer was still his.
set term ^;
create or alter function COMISSAO_COMBINADA (COD_CLIENTE varchar(20), CPF_VENDEDOR varchar(20), PAGA date)
returns numeric(15, 4)
as
declare PERCENTUAL numeric(15, 4);
declare DIA date;
begin
  DIA = minvalue(PAGA, coalesce(
    (select VENDEDOR_ALTERADO_EM - 1 from CLIENTE
     where COD_CLIENTE = :COD_CLIENTE and CPF_VENDEDOR is distinct from :CPF_VENDEDOR), PAGA));
  PERCENTUAL = coalesce(
    (select first 1 PERCENTUAL_COMISSAO from CLIENTE_COMISSAO
     where COD_CLIENTE = :COD_CLIENTE and ATE >= :DIA order by ATE),
    (select PERCENTUAL_COMISSAO from CLIENTE where COD_CLIENTE = :COD_CLIENTE), 0);
  if (PERCENTUAL > 0) then return PERCENTUAL;
  return coalesce(
    (select first 1 PERCENTUAL_COMISSAO from VENDEDOR_COMISSAO
     where CPF_VENDEDOR = :CPF_VENDEDOR and ATE >= :PAGA order by ATE),
    (select PERCENTUAL_COMISSAO from VENDEDOR where CPF_VENDEDOR = :CPF_VENDEDOR), 0);
end^
set term ;^
