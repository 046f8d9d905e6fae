-- A seller's commission: one row for every invoice paid in the period whose customer was his when it was made or, if
-- nobody's then, is his today. The base is what was paid less the ICMS of the invoice's bills. A customer's own percentage
-- goes before the seller's.
set term ^;
create or alter procedure PROC_COMISSAO_VENDEDOR (CPF varchar(20), DATAINICIO date, DATAFIM date)
returns (
  CLIENTE_CNPJ                 varchar(20),
  CLIENTE_RAZAO_SOCIAL         varchar(150),
  COD_DUPLICATA                integer,
  DUPLICATA_DATAPGTO           date,
  DUPLICATA_VALOR              numeric(15, 2),
  DUPLICATA_VALOR_PAGAR        numeric(15, 2),
  DUPLICATA_VALOR_PAGO         numeric(15, 2),
  IMPOSTO_VALOR_DESCONTAR      numeric(15, 2),
  VALOR_CALCULAR               numeric(15, 2),
  PERCENTUAL_COMISSAO_VENDEDOR numeric(15, 4),
  PERCENTUAL_COMISSAO_CLIENTE  numeric(15, 4),
  PERCENTUAL_COMISSAO_ATUAL    numeric(15, 4),
  VALOR_COMISSAO               numeric(15, 2)
)
as
begin
  if (trim(coalesce(CPF, '')) = '') then exit;

  for select
        C.CNPJ, C.RAZAOSOCIAL, D.COD_DUPLICATA, D.DATA_PAGAMENTO,
        coalesce(D.VALOR, 0), coalesce(D.VALOR_PAGO, 0),
        coalesce(D.VALOR, 0) - coalesce(D.DESCONTO, 0)
          + coalesce(D.MULTA, 0) + coalesce(D.JUROS, 0) + coalesce(D.OUTROS_ACESCIMOS, 0),
        coalesce((select sum(B.VALOR_ICMS)
                  from DUPLICATA_ITENS I
                  join CTRC B on B.CODIGO = I.COD_CTRC and B.COD_FILIAL = I.COD_FILIAL_CTRC
                  where I.COD_DUPLICATA = D.COD_DUPLICATA and I.COD_FILIAL_DUPLICATA = D.COD_FILIAL), 0),
        coalesce(V.PERCENTUAL_COMISSAO, 0), coalesce(C.PERCENTUAL_COMISSAO, 0),
        coalesce(iif(C.PERCENTUAL_COMISSAO > 0, C.PERCENTUAL_COMISSAO, V.PERCENTUAL_COMISSAO), 0)
      from DUPLICATA D
      join CLIENTE C on C.COD_CLIENTE = D.COD_CLIENTE
      join VENDEDOR V on V.CPF_VENDEDOR = coalesce(D.CPF_VENDEDOR, C.CPF_VENDEDOR)
      where V.CPF_VENDEDOR = :CPF and D.DATA_PAGAMENTO between :DATAINICIO and :DATAFIM
        and coalesce(D.CANCELADO, 'F') <> 'T'
      into CLIENTE_CNPJ, CLIENTE_RAZAO_SOCIAL, COD_DUPLICATA, DUPLICATA_DATAPGTO,
        DUPLICATA_VALOR, DUPLICATA_VALOR_PAGO,
        DUPLICATA_VALOR_PAGAR,
        IMPOSTO_VALOR_DESCONTAR,
        PERCENTUAL_COMISSAO_VENDEDOR, PERCENTUAL_COMISSAO_CLIENTE, PERCENTUAL_COMISSAO_ATUAL
  do begin
    VALOR_CALCULAR = maxvalue(DUPLICATA_VALOR_PAGO - IMPOSTO_VALOR_DESCONTAR, 0);
    VALOR_COMISSAO = VALOR_CALCULAR * PERCENTUAL_COMISSAO_ATUAL / 100;
    suspend;
  end
end^
set term ;^
