-- A branch's accountant on a day: whom the tax file names, and who may fetch its CT-es from the authority.
set term ^;
create or alter function CONTABILIDADE_EM (COD_FILIAL integer, DIA date) returns integer
as
begin
  return (select first 1 COD_CONTABILIDADE from CONTABILIDADE
          where FILIAL = :COD_FILIAL and coalesce(DATA_INICIO, :DIA) <= :DIA and coalesce(DATA_FIM, :DIA) >= :DIA
          order by COD_CONTABILIDADE desc);
end^
set term ;^
