-- Whether a bill still counts: what was cancelled, denied or annulled is no charge, nor is the annulment itself.
-- COD_FILIAL + 0: while hardly any bill was annulled, the server would rather read all those of the branch.
set term ^;
-- By a bill's columns: whether it is cancelled, or denied. On an invoice it isn't marked as such before it leaves that.
create or alter function CTRC_ESTA_CANCELADO (CANCELADO char(1), PROTOCOLO_CANCELAMENTO varchar(60),
  RECUSA_SEFAZ char(1)) returns boolean
as
begin
  return coalesce(CANCELADO = 'T' or PROTOCOLO_CANCELAMENTO > '' or RECUSA_SEFAZ = 'D', false);
end^

-- The bill that annuls this one or takes its place. An annulment that the authority hasn't taken annuls nothing, nor
-- does what it has as cancelled.
create or alter function CTRC_ANULADO_POR (CODIGO integer, COD_FILIAL integer) returns integer
as
begin
  return (select first 1 A.CODIGO from CTRC A
          where A.ANULAR_COD = :CODIGO and A.COD_FILIAL + 0 = :COD_FILIAL
            and not CTRC_ESTA_CANCELADO(A.CANCELADO, A.PROTOCOLO_CANCELAMENTO, A.RECUSA_SEFAZ)
            and (A.TIPO_CTRC = 'SUBSTITUIÇÃO' or A.TIPO_CTRC = 'ANULAÇÃO'
              and (A.MODELO is distinct from 57 or A.PROTOCOLO_TRANSMISSAO > ''))
          order by A.TIPO_CTRC, A.CODIGO); -- the annulment, where there are both
end^

-- The replacement that counts: a bill has one. Of several it is the one that is on an invoice, else that of the
-- authority, else the first.
create or alter function CTRC_SUBSTITUTO (CODIGO integer, COD_FILIAL integer) returns integer
as
begin
  return (select first 1 S.CODIGO from CTRC S
          where S.ANULAR_COD = :CODIGO and S.COD_FILIAL + 0 = :COD_FILIAL and S.TIPO_CTRC = 'SUBSTITUIÇÃO'
            and not CTRC_ESTA_CANCELADO(S.CANCELADO, S.PROTOCOLO_CANCELAMENTO, S.RECUSA_SEFAZ)
          order by iif(S.COD_DUPLICATA is null, 1, 0), iif(S.PROTOCOLO_TRANSMISSAO > '', 0, 1), S.CODIGO);
end^

create or alter function CTRC_COBRAVEL (CODIGO integer, COD_FILIAL integer) returns boolean
as
begin
  return exists (select * from CTRC C
                 where C.CODIGO = :CODIGO and C.COD_FILIAL = :COD_FILIAL
                   and not CTRC_ESTA_CANCELADO(C.CANCELADO, C.PROTOCOLO_CANCELAMENTO, C.RECUSA_SEFAZ)
                   and C.TIPO_CTRC is distinct from 'ANULAÇÃO')
         and CTRC_ANULADO_POR(CODIGO, COD_FILIAL) is null;
end^
set term ;^
