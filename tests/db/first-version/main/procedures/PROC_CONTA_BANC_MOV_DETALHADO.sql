-- Every movement of every account: adjustments, transfers and what was paid. Callers filter, order and sum. An account
-- without movements has no row, so take its opening balance from CONTA_BANCARIA.
set term ^;
create or alter procedure PROC_CONTA_BANC_MOV_DETALHADO
returns (
  CONTA_BANCARIA_CODIGO        varchar(11), -- text, since the callers compare it with a quoted value
  CONTA_BANCARIA_DESCRICAO     varchar(100),
  CONTA_BANCARIA_SALDO_INICIAL numeric(15, 2),
  CONTA_BANCARIA_DATA_SALDO    date,
  DATA_REALIZACAO              date,
  ENTRADA_SAIDA                char(1),
  VALOR_ENTRADA                numeric(15, 2),
  VALOR_SAIDA                  numeric(15, 2), -- negative
  VALOR_REALIZACAO             numeric(15, 2),
  DESCRICAO                    varchar(500),
  COD_PLANO_CONTA              integer,
  PLANO_CONTA_DESCRITIVO       varchar(200),
  CODIGO_DESCRITIVO            varchar(40),
  COD_FILIAL                   integer
)
as
declare VALOR numeric(15, 2);
begin
  for select
        C.COD_CONTA_BANCARIA, C.DESCRICAO, C.SALDO_INICIAL, C.SALDO_INICIAL_DATA,
        M.DATA_REALIZACAO, M.ENTRADA_SAIDA, coalesce(M.VALOR, 0), M.DESCRICAO,
        P.COD_PLANO_CONTA, P.DESCRICAO, P.CODIGO_DESCRITIVO, M.COD_FILIAL
      from (
        select COD_CONTA_BANCARIA, DATA_MOVIMENTO as DATA_REALIZACAO, ENTRADA_SAIDA, VALOR_MOVIMENTO as VALOR,
          JUSTIFICATIVA as DESCRICAO, COD_PLANO_CONTA, COD_FILIAL
        from CAIXA_AJUSTE
        union all
        select COD_CONTA_BANCARIA, DATA_REALIZADO, ENTRADA_SAIDA, VALOR_PAGAMENTO,
          DESCRICAO, COD_PLANO_CONTA, COD_FILIAL
        from CONTAS_FINANCEIRO
      ) M
      join CONTA_BANCARIA C on C.COD_CONTA_BANCARIA = M.COD_CONTA_BANCARIA
      left join PLANO_DE_CONTAS P on P.COD_PLANO_CONTA = M.COD_PLANO_CONTA
      where M.DATA_REALIZACAO is not null
      into CONTA_BANCARIA_CODIGO, CONTA_BANCARIA_DESCRICAO, CONTA_BANCARIA_SALDO_INICIAL, CONTA_BANCARIA_DATA_SALDO,
        DATA_REALIZACAO, ENTRADA_SAIDA, VALOR, DESCRICAO,
        COD_PLANO_CONTA, PLANO_CONTA_DESCRITIVO, CODIGO_DESCRITIVO, COD_FILIAL
  do begin
    VALOR_ENTRADA = iif(ENTRADA_SAIDA = 'E', VALOR, 0);
    VALOR_SAIDA = iif(ENTRADA_SAIDA = 'E', 0, -VALOR);
    VALOR_REALIZACAO = VALOR_ENTRADA + VALOR_SAIDA;
    suspend;
  end
end^
set term ;^
