-- "98.765-4" is account 98765 and its digit, as the agreements' window takes it apart by now. Where another digit stands
-- beside it, nobody but the clerk can tell which is right.
update CONVENIO_COBRANCA set
  AGENCIA_DV = trim(substring(AGENCIA from position('-' in AGENCIA) + 1)),
  AGENCIA = trim(left(AGENCIA, position('-' in AGENCIA) - 1))
where trim(AGENCIA) similar to '[0-9. ]+\-[ ]*[0-9A-Za-z]{1,2}' escape '\'
  and coalesce(trim(AGENCIA_DV), '') in ('', trim(substring(AGENCIA from position('-' in AGENCIA) + 1)));
update CONVENIO_COBRANCA set
  CONTA_DV = trim(substring(CONTA from position('-' in CONTA) + 1)),
  CONTA = trim(left(CONTA, position('-' in CONTA) - 1))
where trim(CONTA) similar to '[0-9. ]+\-[ ]*[0-9A-Za-z]{1,2}' escape '\'
  and coalesce(trim(CONTA_DV), '') in ('', trim(substring(CONTA from position('-' in CONTA) + 1)));
update CONVENIO_COBRANCA set AGENCIA = replace(AGENCIA, '.', ''), CONTA = replace(CONTA, '.', '')
where AGENCIA containing '.' or CONTA containing '.';
