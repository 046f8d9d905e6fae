alter table CONVENIO_COBRANCA add CODIGO_TRANSMISSAO varchar(20);
alter table CONVENIO_COBRANCA add OPERACAO varchar(20);
