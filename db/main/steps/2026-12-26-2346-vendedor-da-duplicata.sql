alter table DUPLICATA add CPF_VENDEDOR varchar(20) references VENDEDOR on update cascade;
update DUPLICATA D set CPF_VENDEDOR = (select CPF_VENDEDOR from CLIENTE C where C.COD_CLIENTE = D.COD_CLIENTE);
