alter table DUPLICATA add DESCONTO_COMBINADO numeric(15, 2), add ACRESCIMOS_COMBINADOS numeric(15, 2);
-- What was agreed before an older receipt isn't known.
update DUPLICATA set DESCONTO_COMBINADO = DESCONTO, ACRESCIMOS_COMBINADOS = OUTROS_ACESCIMOS
where DATA_PAGAMENTO is not null;
