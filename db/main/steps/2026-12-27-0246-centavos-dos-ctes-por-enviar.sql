-- Total and lines were brought to cents each by itself. Where the CT-e still has to be sent, its largest line takes the
-- cent by which they differ.
merge into CTRC_COMPOSICAO L
using (
  select C.CODIGO, C.COD_FILIAL, C.VALOR_TOTAL - (select sum(VALOR) from CTRC_COMPOSICAO
                                                  where COD_CTRC = C.CODIGO and COD_FILIAL = C.COD_FILIAL) as FALTA,
    (select first 1 COD_CTRC_COMPOSICAO from CTRC_COMPOSICAO
     where COD_CTRC = C.CODIGO and COD_FILIAL = C.COD_FILIAL order by VALOR desc) as MAIOR
  from CTRC C where C.MODELO = 57 and C.PROTOCOLO_TRANSMISSAO is null and C.CANCELADO is distinct from 'T'
) D on L.COD_CTRC = D.CODIGO and L.COD_FILIAL = D.COD_FILIAL and L.COD_CTRC_COMPOSICAO = D.MAIOR
  and D.FALTA <> 0 and abs(D.FALTA) < 0.10
when matched then update set VALOR = VALOR + D.FALTA;
