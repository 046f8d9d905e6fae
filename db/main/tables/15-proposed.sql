-- What the settings propose stays registered: the next record would get its code, and with it all new customers and
-- bills. A CFOP's code isn't counted.
alter table PARAMETROS_CTRC
  add foreign key (COD_ROTA) references ROTA,
  add foreign key (COD_TIPO_MERCADORIA) references TIPO_MERCADORIA,
  add foreign key (ITEM_CTRC_PADRAO) references ITENS_CTRC,
  add foreign key (CNPJ_SEGURADORA_PADRAO) references SEGURADORA on update cascade,
  add foreign key (COD_IMPRESSORA) references IMPRESSORAS,
  add foreign key (COD_IMPRESSORA_RECEBIMENTO) references IMPRESSORAS;
alter table PARAMETROS_COLETA
  add foreign key (COD_STATUS_COLETA) references COLETA_STATUS,
  add foreign key (COD_ROTA) references ROTA,
  add foreign key (COD_IMPRESSORA) references IMPRESSORAS;
alter table PARAMENTROS_CLIENTE
  add foreign key (COD_STATUS_INICIAL) references STATUS_CLIENTE,
  add foreign key (COD_TABELA) references TABELA,
  add foreign key (COD_GRUPO_FATURAMENTO_PADRAO) references GRUPO_FATURAMENTO;
