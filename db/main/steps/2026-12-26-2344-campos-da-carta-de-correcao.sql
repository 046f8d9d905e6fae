-- What earlier letters named wrongly. A new letter repeats them, so they have to name what was meant.
update CARTA_CORRECAO_ITENS set XML_GRUPO = 'exped'
where XML_GRUPO = 'receb' and NOME_CAMPO starting with 'REDESPACHO_';
update CARTA_CORRECAO_ITENS set XML_GRUPO = 'enderExped'
where XML_GRUPO = 'enderReceb' and NOME_CAMPO starting with 'REDESPACHO_';
update CARTA_CORRECAO_ITENS set XML_CAMPO = 'qCarga' where XML_GRUPO = 'infQ' and NOME_CAMPO in ('PESO', 'QUANTIDADE');
update CARTA_CORRECAO_ITENS set XML_GRUPO = 'infCarga', XML_CAMPO = 'vCarga' where NOME_CAMPO = 'VALOR_MERCADORIA';
update CARTA_CORRECAO_ITENS set XML_GRUPO = null, XML_CAMPO = null
where NOME_CAMPO in ('CIF_FOB', 'DATA_EMISSAO', 'TOMADOR_SERVICO', 'COD_ICMS');
