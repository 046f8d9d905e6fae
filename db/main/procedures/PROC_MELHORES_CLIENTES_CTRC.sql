-- What each customer paid in freight in a period, as sender (CIF) and as recipient (FOB).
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
        iif(CIF_FOB = 'C', COD_CLIENTE_ORIGEM, COD_CLIENTE_DESTINO),
        count(iif(CIF_FOB = 'C', 1, null)), sum(iif(CIF_FOB = 'C', coalesce(VALOR_TOTAL, 0), 0)),
        count(iif(CIF_FOB = 'F', 1, null)), sum(iif(CIF_FOB = 'F', coalesce(VALOR_TOTAL, 0), 0))
      from CTRC
      where DATA_EMISSAO between :DATAINICIO and :DATAFIM and CIF_FOB in ('C', 'F')
        and CANCELADO || '' = 'F' -- not by its index, which lists nearly all bills
      group by 1
      into COD_CLIENTE, CIF_QTD, CIF_VALOR_TOTAL, FOB_QTD, FOB_VALOR_TOTAL
  do if (COD_CLIENTE is not null) then begin
    QTD_TOTAL = CIF_QTD + FOB_QTD;
    VALOR_TOTAL = CIF_VALOR_TOTAL + FOB_VALOR_TOTAL;
    suspend;
  end
end^
set term ;^
