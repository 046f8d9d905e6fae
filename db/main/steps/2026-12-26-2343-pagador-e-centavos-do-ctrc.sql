alter table CTRC add COD_PAGADOR varchar(20) references CLIENTE on update cascade;
create index CTRC_ANULAR on CTRC (ANULAR_COD);

-- The party that the CT-e names; where there is none, the one that was invoiced.
update CTRC set COD_PAGADOR = case
  when TOMADOR_SERVICO = 'REMETENTE' then COD_CLIENTE_ORIGEM
  when TOMADOR_SERVICO in ('DESTINARIO', 'DESTINATARIO') then COD_CLIENTE_DESTINO
  when TOMADOR_SERVICO in ('RECEBEDOR', 'CONSIGNATARIO') and COD_CONSIGNATARIO is not null then COD_CONSIGNATARIO
  when TOMADOR_SERVICO in ('EXPEDIDOR', 'REDESPACHO') and COD_CLIENTE_REDESPACHO is not null then COD_CLIENTE_REDESPACHO
  when COD_CONSIGNATARIO is not null and CONSIGNATARIO_FRETE <> 'C' then COD_CONSIGNATARIO
  when FATURAR_PARA_REDESPACHO = 'T' and COD_CLIENTE_REDESPACHO is not null then COD_CLIENTE_REDESPACHO
  when CIF_FOB = 'C' then COD_CLIENTE_ORIGEM
  when CIF_FOB = 'F' then COD_CLIENTE_DESTINO
end;

-- Amounts in fractions of a cent become what the CT-e says: halves go to the even cent.
update CTRC set
  VALOR_TOTAL = iif(mod(cast(VALOR_TOTAL * 10000 as bigint), 200) = 50, trunc(VALOR_TOTAL, 2), round(VALOR_TOTAL, 2)),
  BASE_CALCULO = iif(mod(cast(BASE_CALCULO * 10000 as bigint), 200) = 50, trunc(BASE_CALCULO, 2), round(BASE_CALCULO, 2)),
  VALOR_ICMS = iif(mod(cast(VALOR_ICMS * 10000 as bigint), 200) = 50, trunc(VALOR_ICMS, 2), round(VALOR_ICMS, 2)),
  VALOR_ISENTO = iif(mod(cast(VALOR_ISENTO * 10000 as bigint), 200) = 50, trunc(VALOR_ISENTO, 2), round(VALOR_ISENTO, 2)),
  IMPOSTO_VALOR_RESTITUIDO = round(IMPOSTO_VALOR_RESTITUIDO, 2)
where VALOR_TOTAL <> trunc(VALOR_TOTAL, 2) or BASE_CALCULO <> trunc(BASE_CALCULO, 2)
   or VALOR_ICMS <> trunc(VALOR_ICMS, 2) or VALOR_ISENTO <> trunc(VALOR_ISENTO, 2)
   or IMPOSTO_VALOR_RESTITUIDO <> trunc(IMPOSTO_VALOR_RESTITUIDO, 2);
update CTRC_COMPOSICAO set
  VALOR = iif(mod(cast(VALOR * 10000 as bigint), 200) = 50, trunc(VALOR, 2), round(VALOR, 2))
where VALOR <> trunc(VALOR, 2);
