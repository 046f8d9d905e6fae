alter table MANIFESTO add NCM varchar(8);
