-- The manifest with which a bill travels. A cancelled one went nowhere.
set term ^;
create or alter function CTRC_MANIFESTADO_EM (CODIGO integer, COD_FILIAL integer) returns integer
as
begin
  return (select C.COD_MANIFESTO from CTRC C
          where C.CODIGO = :CODIGO and C.COD_FILIAL = :COD_FILIAL
            and not exists (select * from MANIFESTO M
                            where M.COD_MANIFESTO = C.COD_MANIFESTO and M.COD_FILIAL_CADASTRO = C.COD_FILIAL_MANIFESTO
                              and M.MODELO = C.MODELO_MANIFESTO and M.PROTOCOLO_CANCELAMENTO > ''));
end^
set term ;^
