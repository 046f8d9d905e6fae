-- What a seller has of a customer's payment, in percent: the customer's own percentage goes before the seller's. Of
-- each that which stood on that day; of the customer's, that which he had with this seller last.
set term ^;
create or alter function COMISSAO_COMBINADA (COD_CLIENTE varchar(20), CPF_VENDEDOR varchar(20), PAGA date)
returns numeric(15, 4)
as
declare DE varchar(20);
declare ATE date;
declare ANTERIOR date;
declare COMBINADO numeric(15, 4);
declare PRIMEIRO numeric(15, 4);
declare PERCENTUAL numeric(15, 4);
begin
  for select CPF_VENDEDOR, ATE, coalesce(PERCENTUAL_COMISSAO, 0) from CLIENTE_COMISSAO
      where COD_CLIENTE = :COD_CLIENTE
      union all
      select CPF_VENDEDOR, date '9999-12-31', coalesce(PERCENTUAL_COMISSAO, 0) from CLIENTE
      where COD_CLIENTE = :COD_CLIENTE
      order by 2
      into DE, ATE, COMBINADO
  do begin
    PRIMEIRO = coalesce(PRIMEIRO, COMBINADO);
    if (DE = CPF_VENDEDOR and (PERCENTUAL is null or ANTERIOR < PAGA)) then PERCENTUAL = COMBINADO;
    ANTERIOR = ATE;
  end
  PERCENTUAL = coalesce(PERCENTUAL, PRIMEIRO); -- a seller of before the first change that is noted
  if (PERCENTUAL > 0) then return PERCENTUAL;
  return coalesce(
    (select first 1 PERCENTUAL_COMISSAO from VENDEDOR_COMISSAO
     where CPF_VENDEDOR = :CPF_VENDEDOR and ATE >= :PAGA order by ATE),
    (select PERCENTUAL_COMISSAO from VENDEDOR where CPF_VENDEDOR = :CPF_VENDEDOR), 0);
end^
set term ;^
