-- Settings that name a deleted record propose nothing.
update PARAMETROS_CTRC set COD_ROTA = null where COD_ROTA not in (select COD_ROTA from ROTA);
update PARAMETROS_CTRC set COD_TIPO_MERCADORIA = null
where COD_TIPO_MERCADORIA not in (select COD_TIPO_MERCADORIA from TIPO_MERCADORIA);
update PARAMETROS_CTRC set ITEM_CTRC_PADRAO = null
where ITEM_CTRC_PADRAO not in (select COD_ITEM_CTRC from ITENS_CTRC);
update PARAMETROS_CTRC set CNPJ_SEGURADORA_PADRAO = null
where CNPJ_SEGURADORA_PADRAO not in (select CNPJ from SEGURADORA);
update PARAMETROS_CTRC set COD_IMPRESSORA = null where COD_IMPRESSORA not in (select COD_IMPRESSORA from IMPRESSORAS);
update PARAMETROS_CTRC set COD_IMPRESSORA_RECEBIMENTO = null
where COD_IMPRESSORA_RECEBIMENTO not in (select COD_IMPRESSORA from IMPRESSORAS);
update PARAMETROS_COLETA set COD_STATUS_COLETA = null
where COD_STATUS_COLETA not in (select COD_STATUS_COLETA from COLETA_STATUS);
update PARAMETROS_COLETA set COD_ROTA = null where COD_ROTA not in (select COD_ROTA from ROTA);
update PARAMETROS_COLETA set COD_IMPRESSORA = null where COD_IMPRESSORA not in (select COD_IMPRESSORA from IMPRESSORAS);
update PARAMENTROS_CLIENTE set COD_STATUS_INICIAL = null
where COD_STATUS_INICIAL not in (select COD_STATUS from STATUS_CLIENTE);
update PARAMENTROS_CLIENTE set COD_TABELA = null where COD_TABELA not in (select COD_TABELA from TABELA);
update PARAMENTROS_CLIENTE set COD_GRUPO_FATURAMENTO_PADRAO = null
where COD_GRUPO_FATURAMENTO_PADRAO not in (select COD_GRUPO_FATURAMENTO from GRUPO_FATURAMENTO);
update REGISTRO set CODIGO_REGIME_TRIBUTACAO = null
where CODIGO_REGIME_TRIBUTACAO not in (select CODIGO_REGIME_TRIBUTACAO from REGIME_TRIBUTACAO);
alter table REGISTRO add foreign key (CODIGO_REGIME_TRIBUTACAO) references REGIME_TRIBUTACAO;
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
