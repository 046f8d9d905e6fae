-- What came with a payment had been taken for agreed before it, where the receipt is of a version that didn't tell them
-- apart. Agreed is what the bank has of the invoice, else what its bills say. Where a newer version has been at work
-- the trigger isn't empty: there it stays as it is.
merge into DUPLICATA D using (
  select COD_DUPLICATA, COD_FILIAL,
    case when ENVIADA_PARA_BANCO = 'T' and VALOR > 0 and COD_BARRA similar to '[0-9]{44}'
      then VALOR - cast(substring(COD_BARRA from 10 for 10) as bigint) / 100.00 end as NO_BANCO,
    (select sum(C.DESCONTO_PARA_DUPLICATA) from DUPLICATA_ITENS I
     join CTRC C on C.CODIGO = I.COD_CTRC and C.COD_FILIAL = I.COD_FILIAL_CTRC
     where I.COD_DUPLICATA = P.COD_DUPLICATA and I.COD_FILIAL_DUPLICATA = P.COD_FILIAL) as DOS_CTRC
  from DUPLICATA P where DATA_PAGAMENTO is not null
) A on D.COD_DUPLICATA = A.COD_DUPLICATA and D.COD_FILIAL = A.COD_FILIAL
  and A.NO_BANCO is distinct from coalesce(D.DESCONTO, 0) - coalesce(D.OUTROS_ACESCIMOS, 0)
  and exists (select * from RDB$TRIGGERS where RDB$TRIGGER_NAME = 'DUPLICATA_COMBINADO'
              and RDB$TRIGGER_SOURCE not containing 'COMBINADO')
when matched then update set
  DESCONTO_COMBINADO = maxvalue(coalesce(A.NO_BANCO, A.DOS_CTRC, 0), 0),
  ACRESCIMOS_COMBINADOS = maxvalue(-coalesce(A.NO_BANCO, 0), 0);
