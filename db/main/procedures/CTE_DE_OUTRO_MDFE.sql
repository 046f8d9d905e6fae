-- Whether another MDF-e, which wasn't cancelled, has declared this CT-e: by it the goods came to where they are.
set term ^;
create or alter function CTE_DE_OUTRO_MDFE (CHAVE_CTE varchar(60), COD_MANIFESTO integer, COD_FILIAL integer)
returns boolean
as
begin
  return exists (
    select * from MANIFESTO_CTE D
    join MANIFESTO M on M.COD_MANIFESTO = D.COD_MANIFESTO and M.COD_FILIAL_CADASTRO = D.COD_FILIAL
      and M.MODELO = D.MODELO
    where D.CHAVE_CTE = :CHAVE_CTE and coalesce(M.PROTOCOLO_CANCELAMENTO, '') = ''
      and (M.COD_MANIFESTO <> :COD_MANIFESTO or M.COD_FILIAL_CADASTRO <> :COD_FILIAL));
end^
set term ;^
