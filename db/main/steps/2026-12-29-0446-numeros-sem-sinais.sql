-- Numbers that were typed as papers have them, in the one form in which they are stored by now: without the points,
-- blanks and hyphens of a code, and a nota's also without the zeros in front.
update NF_ENTRADA set CHAVE_FISCAL = replace(replace(replace(CHAVE_FISCAL, ' ', ''), '.', ''), '-', '')
where CHAVE_FISCAL similar to '[0-9]+([ .\-]+[0-9]+)+' escape '\';
update CONVENIO_COBRANCA set NUMERO_CONVENIO = replace(replace(replace(NUMERO_CONVENIO, ' ', ''), '.', ''), '-', '')
where NUMERO_CONVENIO similar to '[0-9]+([ .\-]+[0-9]+)+' escape '\';
update CONVENIO_COBRANCA set COD_CEDENTE = replace(COD_CEDENTE, '.', '') where COD_CEDENTE containing '.';
update MOTORISTA set CNH = replace(replace(replace(CNH, ' ', ''), '.', ''), '-', '')
where CNH similar to '[0-9]+([ .\-]+[0-9]+)+' escape '\';
update PROPRIETARIO_VEICULO set CNH = replace(replace(replace(CNH, ' ', ''), '.', ''), '-', '')
where CNH similar to '[0-9]+([ .\-]+[0-9]+)+' escape '\';
update NOTAS_FISCAIS_CTRC set NUM_NOTA = coalesce(nullif(trim(leading '0' from replace(NUM_NOTA, '.', '')), ''), '0')
where NUM_NOTA similar to '0[0-9]+|[0-9]{1,3}([.][0-9]{3})+';
update NOTAS_FISCAIS_CTRC set SERIE = coalesce(nullif(trim(leading '0' from SERIE), ''), '0')
where SERIE similar to '0[0-9]+';

-- Of an entry invoice zeros may tell a second document of that number, so only points say that they are the paper's.
update NF_ENTRADA N set NUMERO_NOTA = trim(leading '0' from replace(NUMERO_NOTA, '.', ''))
where NUMERO_NOTA similar to '[0-9]{1,3}([.][0-9]{3})+' and NUMERO_NOTA similar to '%[1-9]%'
  and not exists (select * from NF_ENTRADA where FORNECEDOR = N.FORNECEDOR and SERIE = N.SERIE
    and NUMERO_NOTA <> N.NUMERO_NOTA
    and trim(leading '0' from replace(NUMERO_NOTA, '.', '')) = trim(leading '0' from replace(N.NUMERO_NOTA, '.', '')));
