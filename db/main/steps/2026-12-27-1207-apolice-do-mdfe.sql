alter table MANIFESTO add MDFE_APOLICE varchar(60);
update MANIFESTO M set MDFE_APOLICE = (select S.APOLICE from SEGURADORA S where S.CNPJ = M.SEGURADORA_CNPJ)
where MDFE_PLACA1 is not null;
