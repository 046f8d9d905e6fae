-- What each customer pays for the freight of a period, for CIF and for FOB bills.
set term ^;
create or alter procedure PROC_MELHORES_CLIENTES_CTRC (DATAINICIO date, DATAFIM date)
returns (
  COD_CLIENTE     varchar(20),
  CIF_QTD         integer,
  CIF_VALOR_TOTAL numeric(15, 4),
  FOB_QTD         integer,
  FOB_VALOR_TOTAL numeric(15, 4),
  QTD_TOTAL       integer,
  VALOR_TOTAL     numeric(15, 4)
)
as
begin
  for select
        COD_PAGADOR,
        count(iif(CIF_FOB = 'C', 1, null)), sum(iif(CIF_FOB = 'C', coalesce(VALOR_TOTAL, 0), 0)),
        count(iif(CIF_FOB = 'F', 1, null)), sum(iif(CIF_FOB = 'F', coalesce(VALOR_TOTAL, 0), 0))
      from CTRC
      where DATA_EMISSAO between :DATAINICIO and :DATAFIM and CIF_FOB in ('C', 'F')
        and CTRC_COBRAVEL(CODIGO, COD_FILIAL)
      group by 1
      into COD_CLIENTE, CIF_QTD, CIF_VALOR_TOTAL, FOB_QTD, FOB_VALOR_TOTAL
  do if (COD_CLIENTE is not null) then begin
    QTD_TOTAL = CIF_QTD + FOB_QTD;
    VALOR_TOTAL = CIF_VALOR_TOTAL + FOB_VALOR_TOTAL;
    suspend;
  end
end^
set term ;^
