alter table CTRC add RECUSA_SEFAZ char(1);
alter table MANIFESTO add RECUSA_SEFAZ char(1);
