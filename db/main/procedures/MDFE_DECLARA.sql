-- What the MDF-e of a manifest declares otherwise than the manifest says by now: "veículo SRC1A01; CTRC 5, 6". Null when
-- they agree, none was authorised, or it was cancelled. Of a full lorry's bills the first 300 are named.
set term ^;
create or alter function MDFE_DECLARA (COD_MANIFESTO integer, COD_FILIAL integer, MODELO integer) returns varchar(8000)
as
  declare variable CTRCS varchar(8000);
  declare variable OUTROS varchar(8000);
begin
  select list(NUMERO, ', ') || iif(max(TODOS) > 300, ' e mais ' || (max(TODOS) - 300), '') from (
    select first 300 cast(substring(D.CHAVE_CTE from 26 for 9) as integer) as NUMERO, count(*) over () as TODOS
    from MANIFESTO_CTE D
    where D.COD_MANIFESTO = :COD_MANIFESTO and D.COD_FILIAL = :COD_FILIAL and D.MODELO = :MODELO
      and not exists (select * from CTRC B
                      where B.CHAVE_ACESSO = D.CHAVE_CTE and B.COD_MANIFESTO = D.COD_MANIFESTO
                        and B.COD_FILIAL_MANIFESTO = D.COD_FILIAL and B.MODELO_MANIFESTO = D.MODELO)
    order by 1)
  into CTRCS;
  select list(CODIGO, ', ') || iif(max(TODOS) > 300, ' e mais ' || (max(TODOS) - 300), '') from (
    select first 300 B.CODIGO, count(*) over () as TODOS from CTRC B
    where B.COD_MANIFESTO = :COD_MANIFESTO and B.COD_FILIAL_MANIFESTO = :COD_FILIAL and B.MODELO_MANIFESTO = :MODELO
      and B.MODELO = 57
      and exists (select * from MANIFESTO_CTE D -- another branch may not have been told
                  where D.COD_MANIFESTO = B.COD_MANIFESTO and D.COD_FILIAL = B.COD_FILIAL_MANIFESTO
                    and D.MODELO = B.MODELO_MANIFESTO)
      and not exists (select * from MANIFESTO_CTE D
                      where D.COD_MANIFESTO = B.COD_MANIFESTO and D.COD_FILIAL = B.COD_FILIAL_MANIFESTO
                        and D.MODELO = B.MODELO_MANIFESTO and D.CHAVE_CTE = B.CHAVE_ACESSO)
    order by 1)
  into OUTROS;

  return (
    select nullif(substring(
        iif(M.MDFE_PLACA1 = MANIFESTO_PLACA(M.PLACA_VEICULO1, M.MDFE_PLACA1), '', '; veículo ' || M.MDFE_PLACA1)
        || iif(M.MDFE_PLACA2 is not distinct from MANIFESTO_PLACA(M.PLACA_VEICULO2, M.MDFE_PLACA2), '',
               coalesce('; reboque ' || M.MDFE_PLACA2, '; nenhum reboque'))
        || iif(M.MDFE_MOTORISTA = M.CPF_MOTORISTA, '',
               '; motorista ' || coalesce((select NOME from MOTORISTA where CPF = M.MDFE_MOTORISTA), M.MDFE_MOTORISTA))
        || iif(O.COD_IBGE_CIDADE = M.MDFE_ORIGEM and D.COD_IBGE_CIDADE = M.MDFE_DESTINO, '',
               coalesce('; viagem de ' || (select min(CIDADE) from DESTINO where COD_IBGE_CIDADE = M.MDFE_ORIGEM)
                        || ' a ' || (select min(CIDADE) from DESTINO where COD_IBGE_CIDADE = M.MDFE_DESTINO), ''))
        || coalesce('; CTRC ' || :CTRCS, '') || coalesce('; sem o CTRC ' || :OUTROS, '') from 3), '')
    from MANIFESTO M
    left join ROTA R on R.COD_ROTA = M.COD_ROTA
    left join DESTINO O on O.COD_DESTINO = R.COD_ORIGEM
    left join DESTINO D on D.COD_DESTINO = R.COD_DESTINO
    where M.COD_MANIFESTO = :COD_MANIFESTO and M.COD_FILIAL_CADASTRO = :COD_FILIAL and M.MODELO = :MODELO
      and M.MDFE_PLACA1 is not null and coalesce(M.PROTOCOLO_CANCELAMENTO, '') = '');
end^
set term ;^
