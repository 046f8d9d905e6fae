alter table MANIFESTO add MDFE_NCM varchar(8);
