-- Whether a bill still counts: what was cancelled, denied or annulled is no charge, nor is the annulment itself.
-- COD_FILIAL + 0: while hardly any bill was annulled, the server would rather read all those of the branch.
set term ^;
-- The bill that annuls this one or takes its place. An annulment that the authority hasn't taken annuls nothing, nor
-- does what it has as cancelled.
create or alter function CTRC_ANULADO_POR (CODIGO integer, COD_FILIAL integer) returns integer
as
begin
  return (select first 1 A.CODIGO from CTRC A
          where A.ANULAR_COD = :CODIGO and A.COD_FILIAL + 0 = :COD_FILIAL
            and A.CANCELADO is distinct from 'T' and coalesce(A.PROTOCOLO_CANCELAMENTO, '') = ''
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
            and S.CANCELADO is distinct from 'T' and coalesce(S.PROTOCOLO_CANCELAMENTO, '') = ''
          order by iif(S.COD_DUPLICATA is null, 1, 0), iif(S.PROTOCOLO_TRANSMISSAO > '', 0, 1), S.CODIGO);
end^

create or alter function CTRC_COBRAVEL (CODIGO integer, COD_FILIAL integer) returns boolean
as
begin
  return exists (select * from CTRC C
                 where C.CODIGO = :CODIGO and C.COD_FILIAL = :COD_FILIAL
                   and C.CANCELADO is distinct from 'T' and C.RECUSA_SEFAZ is distinct from 'D'
                   and coalesce(C.PROTOCOLO_CANCELAMENTO, '') = ''
                   and C.TIPO_CTRC is distinct from 'ANULAÇÃO')
         and CTRC_ANULADO_POR(CODIGO, COD_FILIAL) is null;
end^
set term ;^
