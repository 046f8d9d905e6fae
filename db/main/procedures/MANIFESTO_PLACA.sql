-- The plate with which a manifest's vehicle travelled. Manifests follow a vehicle that gets a new one; of before, the
-- MDF-e tells: what it DECLARA is then no vehicle's any more.
set term ^;
create or alter function MANIFESTO_PLACA (PLACA varchar(10), DECLARADA varchar(10)) returns varchar(10)
as
begin
  return iif(DECLARADA is null or PLACA is null or exists (select * from VEICULO V where V.PLACA = :DECLARADA), PLACA,
             DECLARADA);
end^
set term ;^
