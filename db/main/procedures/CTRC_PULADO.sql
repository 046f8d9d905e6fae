-- The first number after DEPOIS that was passed over and still waits for a bill. It may be that of one that is being
-- typed. Null: there is none, and the counter goes on.
set term ^;
create or alter function CTRC_PULADO (COD_FILIAL integer, DEPOIS integer) returns integer
as
begin
  return (select min(P.CODIGO) from CTRC_PULADOS P
          where P.COD_FILIAL = :COD_FILIAL and P.CODIGO > :DEPOIS
            and not exists (select * from CTRC C where C.CODIGO = P.CODIGO and C.COD_FILIAL = P.COD_FILIAL));
end^
set term ;^
