-- Territories that the list of countries lacked: offshore buyers have their seat in some. No window adds one.
merge into PAIS P using (
  select 208 as COD, '1504' as BACEN, 'GUERNSEY' as NOME from RDB$DATABASE union all
  select 209, '1508', 'JERSEY' from RDB$DATABASE union all
  select 210, '1651', 'COCOS, ILHAS' from RDB$DATABASE union all
  select 211, '1830', 'COOK, ILHAS' from RDB$DATABASE union all
  select 212, '2550', 'FALKLAND (MALVINAS), ILHAS' from RDB$DATABASE union all
  select 213, '2593', 'FEROE, ILHAS' from RDB$DATABASE union all
  select 214, '3093', 'GUADALUPE' from RDB$DATABASE union all
  select 215, '3131', 'GUAM' from RDB$DATABASE union all
  select 216, '3595', 'MAN, ILHA DE' from RDB$DATABASE union all
  select 217, '4723', 'MARIANAS DO NORTE, ILHAS' from RDB$DATABASE union all
  select 218, '4774', 'MARTINICA' from RDB$DATABASE union all
  select 219, '4885', 'MAYOTTE' from RDB$DATABASE union all
  select 220, '5010', 'MONTSERRAT' from RDB$DATABASE union all
  select 221, '5118', 'CHRISTMAS, ILHA' from RDB$DATABASE union all
  select 222, '5312', 'NIUE' from RDB$DATABASE union all
  select 223, '5355', 'NORFOLK, ILHA' from RDB$DATABASE union all
  select 224, '5428', 'NOVA CALEDÔNIA' from RDB$DATABASE union all
  select 225, '5932', 'PITCAIRN' from RDB$DATABASE union all
  select 226, '5991', 'POLINÉSIA FRANCESA' from RDB$DATABASE union all
  select 227, '6602', 'REUNIÃO' from RDB$DATABASE union all
  select 228, '6858', 'SAARA OCIDENTAL' from RDB$DATABASE union all
  select 229, '6912', 'SAMOA AMERICANA' from RDB$DATABASE union all
  select 230, '7005', 'SÃO PEDRO E MIQUELÃO' from RDB$DATABASE union all
  select 231, '7102', 'SANTA HELENA' from RDB$DATABASE union all
  select 232, '8052', 'TOQUELAU' from RDB$DATABASE union all
  select 233, '8230', 'TURCAS E CAICOS, ILHAS' from RDB$DATABASE union all
  select 234, '8630', 'VIRGENS BRITÂNICAS, ILHAS' from RDB$DATABASE union all
  select 235, '8664', 'VIRGENS AMERICANAS, ILHAS' from RDB$DATABASE
) N on P.COD_PAIS = N.COD or P.COD_BACEN = N.BACEN
when not matched then insert (COD_PAIS, COD_BACEN, DESCRICAO) values (N.COD, N.BACEN, trim(N.NOME));
