-- A manifest on paper may have the number of an MDF-e, and an older step may have taken the MDF-e's route from it.
merge into MANIFESTO M using (
  select distinct A.COD_MANIFESTO, A.COD_FILIAL_CADASTRO, O.COD_IBGE_CIDADE as ORIGEM, D.COD_IBGE_CIDADE as DESTINO
  from MANIFESTO A
  join MANIFESTO P on P.COD_MANIFESTO = A.COD_MANIFESTO and P.COD_FILIAL_CADASTRO = A.COD_FILIAL_CADASTRO
    and P.MODELO <> A.MODELO
  left join ROTA R on R.COD_ROTA = A.COD_ROTA
  left join DESTINO O on O.COD_DESTINO = R.COD_ORIGEM
  left join DESTINO D on D.COD_DESTINO = R.COD_DESTINO
  left join ROTA PR on PR.COD_ROTA = P.COD_ROTA
  left join DESTINO PO on PO.COD_DESTINO = PR.COD_ORIGEM
  left join DESTINO PD on PD.COD_DESTINO = PR.COD_DESTINO
  where A.MODELO = 58 and A.PROTOCOLO_TRANSMISSAO > ''
    and A.MDFE_ORIGEM is not distinct from PO.COD_IBGE_CIDADE
    and A.MDFE_DESTINO is not distinct from PD.COD_IBGE_CIDADE
) V on M.COD_MANIFESTO = V.COD_MANIFESTO and M.COD_FILIAL_CADASTRO = V.COD_FILIAL_CADASTRO and M.MODELO = 58
when matched then update set MDFE_ORIGEM = V.ORIGEM, MDFE_DESTINO = V.DESTINO;
