-- The tax situations of fuels, in place of "substituição tributária" since May 2023: for each origin of the goods, whose
-- text is that of its first row.
merge into CST C using (
  select left(O.CODIGO, 1) || T.CODIGO as COD,
         left(O.DESCRICAO, position(' - Tributada integralmente' in O.DESCRICAO)) || '- ' || trim(T.TEXTO) as TEXTO
  from CST O
  cross join (
    select '02' as CODIGO, 'Tributação monofásica própria sobre combustíveis' as TEXTO from RDB$DATABASE
    union all select '15', 'Tributação monofásica própria e com responsabilidade pela retenção sobre combustíveis'
      from RDB$DATABASE
    union all select '53', 'Tributação monofásica sobre combustíveis com recolhimento diferido' from RDB$DATABASE
    union all select '61', 'Tributação monofásica sobre combustíveis cobrada anteriormente' from RDB$DATABASE
  ) T
  where O.CODIGO like '_00'
) N on C.CODIGO = N.COD
when not matched then insert (CODIGO, DESCRICAO) values (N.COD, N.TEXTO);

-- The operation codes and economic activities that the first lists lacked. One that somebody has registered himself
-- stays as he has it.
merge into CFOP C using (
  select 1131 as COD, 'E' as ES, 'D' as DF, 'Entrada de mercadoria, com previsão de posterior ajuste ou fixação de '
    || 'preço, em ato cooperativo' as TEXTO from RDB$DATABASE union all
  select 1132, 'E', 'D', 'Fixação de preço de produção do estabelecimento produtor, inclusive quando remetidas '
    || 'anteriormente com previsão de posterior ajuste ou fixação de preço, em ato cooperativo, para comercialização'
    from RDB$DATABASE union all
  select 1135, 'E', 'D', 'Fixação de preço de produção do estabelecimento produtor, inclusive quando remetidas '
    || 'anteriormente com previsão de posterior ajuste ou fixação de preço, em ato cooperativo, para industrialização'
    from RDB$DATABASE union all
  select 1159, 'E', 'D', 'Entrada decorrente do fornecimento de produto ou mercadoria em ato cooperativo'
    from RDB$DATABASE union all
  select 1212, 'E', 'D', 'Devolução de venda no mercado interno de mercadoria industrializada e insumo importado sob '
    || 'o Regime Aduaneiro Especial de Entreposto Industrial sob Controle Informatizado do Sistema Público de '
    || 'Escrituração Digital (Recof-Sped)' from RDB$DATABASE union all
  select 1213, 'E', 'D', 'Devolução de remessa de produção do estabelecimento, com previsão de posterior ajuste ou '
    || 'fixação de preço, em ato cooperativo' from RDB$DATABASE union all
  select 1214, 'E', 'D', 'Devolução referente à fixação de preço de produção do estabelecimento produtor em ato '
    || 'cooperativo' from RDB$DATABASE union all
  select 1215, 'E', 'D', 'Devolução de fornecimento de produção do estabelecimento em ato cooperativo'
    from RDB$DATABASE union all
  select 1216, 'E', 'D', 'Devolução de fornecimento de mercadoria adquirida ou recebida de terceiros em ato '
    || 'cooperativo' from RDB$DATABASE union all
  select 1453, 'E', 'D', 'Retorno do animal ou da produção - Sistema de Integração e Parceria Rural'
    from RDB$DATABASE union all
  select 1454, 'E', 'D', 'Retorno simbólico do animal ou da produção - Sistema de Integração e Parceria Rural'
    from RDB$DATABASE union all
  select 1455, 'E', 'D', 'Retorno de insumo não utilizado na produção - Sistema de Integração e Parceria Rural'
    from RDB$DATABASE union all
  select 1456, 'E', 'D', 'Entrada referente à remuneração do produtor no Sistema de Integração e Parceria Rural'
    from RDB$DATABASE union all
  select 1651, 'E', 'D', 'Compra de combustíveis ou lubrificantes para industrialização subsequente'
    from RDB$DATABASE union all
  select 1657, 'E', 'D', 'Retorno de remessa de combustíveis ou lubrificantes para venda fora do estabelecimento'
    from RDB$DATABASE union all
  select 1934, 'E', 'D', 'Entrada simbólica de mercadoria recebida para depósito em depósito fechado ou armazém geral'
    from RDB$DATABASE union all
  select 2131, 'E', 'F', 'Entrada de mercadoria, com previsão de posterior ajuste ou fixação de preço, em ato '
    || 'cooperativo' from RDB$DATABASE union all
  select 2132, 'E', 'F', 'Fixação de preço de produção do estabelecimento produtor, inclusive quando remetidas '
    || 'anteriormente com previsão de posterior ajuste ou fixação de preço, em ato cooperativo, para comercialização'
    from RDB$DATABASE union all
  select 2135, 'E', 'F', 'Fixação de preço de produção do estabelecimento produtor, inclusive quando remetidas '
    || 'anteriormente com previsão de posterior ajuste ou fixação de preço, em ato cooperativo, para industrialização'
    from RDB$DATABASE union all
  select 2159, 'E', 'F', 'Entrada decorrente do fornecimento de produto ou mercadoria em ato cooperativo'
    from RDB$DATABASE union all
  select 2212, 'E', 'F', 'Devolução de venda no mercado interno de mercadoria industrializada e insumo importado sob '
    || 'o Regime Aduaneiro Especial de Entreposto Industrial sob Controle Informatizado do Sistema Público de '
    || 'Escrituração Digital (Recof-Sped)' from RDB$DATABASE union all
  select 2213, 'E', 'F', 'Devolução de remessa de produção do estabelecimento, com previsão de posterior ajuste ou '
    || 'fixação de preço, em ato cooperativo' from RDB$DATABASE union all
  select 2214, 'E', 'F', 'Devolução referente à fixação de preço de produção do estabelecimento produtor, em ato '
    || 'cooperativo' from RDB$DATABASE union all
  select 2215, 'E', 'F', 'Devolução de fornecimento de produção do estabelecimento em ato cooperativo'
    from RDB$DATABASE union all
  select 2216, 'E', 'F', 'Devolução de fornecimento de mercadoria adquirida ou recebida de terceiros em ato '
    || 'cooperativo' from RDB$DATABASE union all
  select 2451, 'E', 'F', 'Entrada de animal - Sistema de Integração e Parceria Rural' from RDB$DATABASE union all
  select 2452, 'E', 'F', 'Entrada de insumo - Sistema de Integração e Parceria Rural' from RDB$DATABASE union all
  select 2453, 'E', 'F', 'Retorno do animal ou da produção - Sistema de Integração e Parceria Rural'
    from RDB$DATABASE union all
  select 2454, 'E', 'F', 'Retorno simbólico do animal ou da produção - Sistema de Integração e Parceria Rural'
    from RDB$DATABASE union all
  select 2455, 'E', 'F', 'Retorno de insumo não utilizado na produção - Sistema de Integração e Parceria Rural'
    from RDB$DATABASE union all
  select 2456, 'E', 'F', 'Entrada referente à remuneração do produtor no Sistema de Integração e Parceria Rural'
    from RDB$DATABASE union all
  select 2657, 'E', 'F', 'Retorno de remessa de combustíveis ou lubrificantes para venda fora do estabelecimento'
    from RDB$DATABASE union all
  select 2934, 'E', 'F', 'Entrada simbólica de mercadoria recebida para depósito em depósito fechado ou armazém geral'
    from RDB$DATABASE union all
  select 3128, 'E', null, 'Compra para utilização na prestação de serviço sujeita ao ISSQN' from RDB$DATABASE union all
  select 3129, 'E', null, 'Compra para industrialização sob o Regime Aduaneiro Especial de Entreposto Industrial sob '
    || 'Controle Informatizado do Sistema Público de Escrituração Digital (Recof-Sped)' from RDB$DATABASE union all
  select 3212, 'E', null, 'Devolução de venda no mercado externo de mercadoria industrializada sob o Regime Aduaneiro '
    || 'Especial de Entreposto Industrial sob Controle Informatizado do Sistema Público de Escrituração Digital '
    || '(Recof-Sped)' from RDB$DATABASE union all
  select 3552, 'E', null, 'Entrada de produto destinado para uso ou consumo de bordo, em embarcações ou aeronaves '
    || 'exclusivamente em tráfego internacional com destino ao exterior' from RDB$DATABASE union all
  select 3667, 'E', null, 'Entrada de combustíveis ou lubrificantes para consumo final, em embarcações ou aeronaves '
    || 'exclusivamente em tráfego internacional com destino ao exterior' from RDB$DATABASE union all
  select 5129, 'S', 'D', 'Venda de mercadoria industrializada e de insumo importado sob o amparo do Regime Aduaneiro '
    || 'Especial de Entreposto Industrial sob Controle Informatizado do Sistema Público de Escrituração Digital '
    || '(Recof-Sped)' from RDB$DATABASE union all
  select 5131, 'S', 'D', 'Remessa de produção do estabelecimento, com previsão de posterior ajuste ou fixação de '
    || 'preço, em ato cooperativo' from RDB$DATABASE union all
  select 5132, 'S', 'D', 'Fixação de preço de produção do estabelecimento, inclusive quando remetidas anteriormente '
    || 'com previsão de posterior ajuste ou fixação de preço, em ato cooperativo' from RDB$DATABASE union all
  select 5159, 'S', 'D', 'Fornecimento de produção do estabelecimento em ato cooperativo' from RDB$DATABASE union all
  select 5160, 'S', 'D', 'Fornecimento de mercadoria adquirida ou recebida de terceiros em ato cooperativo'
    from RDB$DATABASE union all
  select 5213, 'S', 'D', 'Devolução de entrada, inclusive simbólica, de mercadoria com previsão de posterior ajuste '
    || 'ou fixação de preço, em ato cooperativo' from RDB$DATABASE union all
  select 5214, 'S', 'D', 'Devolução referente à fixação de preço de produção do estabelecimento produtor, inclusive '
    || 'quando remetidas anteriormente com previsão de posterior ajuste ou fixação de preço, em ato cooperativo, '
    || 'para comercialização' from RDB$DATABASE union all
  select 5215, 'S', 'D', 'Devolução referente à fixação de preço de produção do estabelecimento produtor, inclusive '
    || 'quando remetidas anteriormente com previsão de posterior ajuste ou fixação de preço, em ato cooperativo, '
    || 'para industrialização' from RDB$DATABASE union all
  select 5216, 'S', 'D', 'Devolução de entrada decorrente do fornecimento de produto ou mercadoria em ato cooperativo'
    from RDB$DATABASE union all
  select 5452, 'S', 'D', 'Remessa de insumo - Sistema de Integração e Parceria Rural' from RDB$DATABASE union all
  select 5453, 'S', 'D', 'Retorno de animal ou da produção - Sistema de Integração e Parceria Rural'
    from RDB$DATABASE union all
  select 5454, 'S', 'D', 'Retorno simbólico de animal ou da produção - Sistema de Integração e Parceria Rural'
    from RDB$DATABASE union all
  select 5455, 'S', 'D', 'Retorno de insumos não utilizados na produção - Sistema de Integração e Parceria Rural'
    from RDB$DATABASE union all
  select 5456, 'S', 'D', 'Saída referente à remuneração do produtor - Sistema de Integração e Parceria Rural'
    from RDB$DATABASE union all
  select 5667, 'S', 'D', 'Venda de combustíveis ou lubrificantes a consumidor ou usuário final estabelecido em outra '
    || 'unidade da Federação' from RDB$DATABASE union all
  select 5934, 'S', 'D', 'Remessa simbólica de mercadoria depositada em armazém geral ou depósito fechado'
    from RDB$DATABASE union all
  select 6129, 'S', 'F', 'Venda de mercadoria industrializada e de insumo importado sob o amparo do Regime Aduaneiro '
    || 'Especial de Entreposto Industrial sob Controle Informatizado do Sistema Público de Escrituração Digital '
    || '(Recof-Sped)' from RDB$DATABASE union all
  select 6131, 'S', 'F', 'Remessa de produção do estabelecimento, com previsão de posterior ajuste ou fixação de '
    || 'preço, em ato cooperativo' from RDB$DATABASE union all
  select 6132, 'S', 'F', 'Fixação de preço de produção do estabelecimento, inclusive quando remetidas anteriormente '
    || 'com previsão de posterior ajuste ou fixação de preço, em ato cooperativo' from RDB$DATABASE union all
  select 6159, 'S', 'F', 'Fornecimento de produção do estabelecimento em ato cooperativo' from RDB$DATABASE union all
  select 6160, 'S', 'F', 'Fornecimento de mercadoria adquirida ou recebida de terceiros em ato cooperativo'
    from RDB$DATABASE union all
  select 6213, 'S', 'F', 'Devolução de entrada, inclusive simbólica, de mercadoria, com previsão de posterior ajuste '
    || 'ou fixação de preço, em ato cooperativo' from RDB$DATABASE union all
  select 6214, 'S', 'F', 'Devolução referente à fixação de preço de produção do estabelecimento produtor, inclusive '
    || 'quando remetidas anteriormente com previsão de posterior ajuste ou fixação de preço, em ato cooperativo, '
    || 'para comercialização' from RDB$DATABASE union all
  select 6215, 'S', 'F', 'Devolução referente à fixação de preço de produção do estabelecimento produtor, inclusive '
    || 'quando remetidas anteriormente com previsão de posterior ajuste ou fixação de preço, em ato cooperativo, '
    || 'para industrialização' from RDB$DATABASE union all
  select 6216, 'S', 'F', 'Devolução de entrada decorrente do fornecimento de produto ou mercadoria em ato cooperativo'
    from RDB$DATABASE union all
  select 6451, 'S', 'F', 'Remessa de animal - Sistema de Integração e Parceria Rural' from RDB$DATABASE union all
  select 6452, 'S', 'F', 'Remessa de insumo - Sistema de Integração e Parceria Rural' from RDB$DATABASE union all
  select 6453, 'S', 'F', 'Retorno de animal ou da produção - Sistema de Integração e Parceria Rural'
    from RDB$DATABASE union all
  select 6454, 'S', 'F', 'Retorno simbólico de animal ou da produção - Sistema de Integração e Parceria Rural'
    from RDB$DATABASE union all
  select 6455, 'S', 'F', 'Retorno de insumos não utilizados na produção - Sistema de Integração e Parceria Rural'
    from RDB$DATABASE union all
  select 6456, 'S', 'F', 'Saída referente à remuneração do produtor - Sistema de Integração e Parceria Rural'
    from RDB$DATABASE union all
  select 6667, 'S', 'F', 'Venda de combustíveis ou lubrificantes a consumidor ou usuário final estabelecido em outra '
    || 'unidade da Federação diferente da que ocorrer o consumo' from RDB$DATABASE union all
  select 6934, 'S', 'F', 'Remessa simbólica de mercadoria depositada em armazém geral ou depósito fechado'
    from RDB$DATABASE union all
  select 7129, 'S', null, 'Venda de produção do estabelecimento ao mercado externo de mercadoria industrializada sob '
    || 'o amparo do Regime Aduaneiro Especial de Entreposto Industrial sob Controle Informatizado do Sistema Público '
    || 'de Escrituração Digital (Recof-Sped)' from RDB$DATABASE union all
  select 7212, 'S', null, 'Devolução de compras para industrialização sob o Regime Aduaneiro Especial de Entreposto '
    || 'Industrial sob Controle Informatizado do Sistema Público de Escrituração Digital (Recof-Sped)'
    from RDB$DATABASE union all
  select 7504, 'S', null, 'Exportação de mercadoria que foi objeto de formação de lote de exportação'
    from RDB$DATABASE union all
  select 7552, 'S', null, 'Saída de produto destinado para uso ou consumo de bordo, em embarcações ou aeronaves '
    || 'exclusivamente em tráfego internacional com destino ao exterior' from RDB$DATABASE union all
  select 7667, 'S', null, 'Saída de combustíveis ou lubrificantes a consumidor ou usuário final' from RDB$DATABASE
) N on C.COD_CFOP = N.COD
when not matched then insert (COD_CFOP, ENTRADA_SAIDA, DENTRO_FORA, DESCRICAO) values (N.COD, N.ES, N.DF, N.TEXTO);
merge into CNAE C using (
  select '0112102' as COD, 'Cultivo de juta' as TEXTO from RDB$DATABASE union all
  select '0112199', 'Cultivo de outras fibras de lavoura temporária não especificadas anteriormente'
    from RDB$DATABASE union all
  select '0116401', 'Cultivo de amendoim' from RDB$DATABASE union all
  select '0116402', 'Cultivo de girassol' from RDB$DATABASE union all
  select '0116403', 'Cultivo de mamona' from RDB$DATABASE union all
  select '0116499', 'Cultivo de outras oleaginosas de lavoura temporária não especificadas anteriormente'
    from RDB$DATABASE union all
  select '0119901', 'Cultivo de abacaxi' from RDB$DATABASE union all
  select '0119902', 'Cultivo de alho' from RDB$DATABASE union all
  select '0119903', 'Cultivo de batata inglesa' from RDB$DATABASE union all
  select '0119904', 'Cultivo de cebola' from RDB$DATABASE union all
  select '0119907', 'Cultivo de melão' from RDB$DATABASE union all
  select '0119908', 'Cultivo de melancia' from RDB$DATABASE union all
  select '0119909', 'Cultivo de tomate rasteiro' from RDB$DATABASE union all
  select '0119999', 'Cultivo de outras plantas de lavoura temporária não especificadas anteriormente'
    from RDB$DATABASE union all
  select '0121102', 'Cultivo de morango' from RDB$DATABASE union all
  select '0133401', 'Cultivo de açaí' from RDB$DATABASE union all
  select '0133403', 'Cultivo de caju' from RDB$DATABASE union all
  select '0133404', 'Cultivo de cítricos, exceto laranja' from RDB$DATABASE union all
  select '0133405', 'Cultivo de coco da baía' from RDB$DATABASE union all
  select '0133406', 'Cultivo de guaraná' from RDB$DATABASE union all
  select '0133407', 'Cultivo de maçã' from RDB$DATABASE union all
  select '0133408', 'Cultivo de mamão' from RDB$DATABASE union all
  select '0133409', 'Cultivo de maracujá' from RDB$DATABASE union all
  select '0133410', 'Cultivo de manga' from RDB$DATABASE union all
  select '0133411', 'Cultivo de pêssego' from RDB$DATABASE union all
  select '0133499', 'Cultivo de frutas de lavoura permanente não especificadas anteriormente'
    from RDB$DATABASE union all
  select '0139301', 'Cultivo de chá-da-índia' from RDB$DATABASE union all
  select '0139302', 'Cultivo de erva mate' from RDB$DATABASE union all
  select '0139303', 'Cultivo de pimenta do reino' from RDB$DATABASE union all
  select '0139304', 'Cultivo de plantas para condimento, exceto pimenta do reino' from RDB$DATABASE union all
  select '0139305', 'Cultivo de dendê' from RDB$DATABASE union all
  select '0139306', 'Cultivo de seringueira' from RDB$DATABASE union all
  select '0139399', 'Cultivo de outras plantas de lavoura permanente não especificadas anteriormente'
    from RDB$DATABASE union all
  select '0141502', 'Produção de sementes certificadas de forrageiras para formação de pasto'
    from RDB$DATABASE union all
  select '0142300', 'Produção de mudas e outras formas de propagação vegetal, certificadas' from RDB$DATABASE union all
  select '0151203', 'Criação de bovinos, exceto para corte e leite' from RDB$DATABASE union all
  select '0152101', 'Criação de bufalinos' from RDB$DATABASE union all
  select '0152102', 'Criação de equinos' from RDB$DATABASE union all
  select '0152103', 'Criação de asininos e muares' from RDB$DATABASE union all
  select '0153901', 'Criação de caprinos' from RDB$DATABASE union all
  select '0153902', 'Criação de ovinos, inclusive para produção de lã' from RDB$DATABASE union all
  select '0155502', 'Produção de pintos de um dia' from RDB$DATABASE union all
  select '0155503', 'Criação de outros galináceos, exceto para corte' from RDB$DATABASE union all
  select '0155504', 'Criação de aves, exceto galináceos' from RDB$DATABASE union all
  select '0159801', 'Apicultura' from RDB$DATABASE union all
  select '0159802', 'Criação de animais de estimação' from RDB$DATABASE union all
  select '0159803', 'Criação de escargô' from RDB$DATABASE union all
  select '0159804', 'Criação de bicho da seda' from RDB$DATABASE union all
  select '0159899', 'Criação de outros animais não especificados anteriormente' from RDB$DATABASE union all
  select '0161001', 'Serviço de pulverização e controle de pragas agrícolas' from RDB$DATABASE union all
  select '0161002', 'Serviço de poda de árvores para lavouras' from RDB$DATABASE union all
  select '0161099', 'Atividades de apoio à agricultura não especificadas anteriormente' from RDB$DATABASE union all
  select '0162801', 'Serviço de inseminação artificial de animais' from RDB$DATABASE union all
  select '0162802', 'Serviço de tosquiamento de ovinos' from RDB$DATABASE union all
  select '0162803', 'Serviço de manejo de animais' from RDB$DATABASE union all
  select '0162899', 'Atividades de apoio à pecuária não especificadas anteriormente' from RDB$DATABASE union all
  select '0170900', 'Caça e serviços relacionados' from RDB$DATABASE union all
  select '0210102', 'Cultivo de acácia negra' from RDB$DATABASE union all
  select '0210103', 'Cultivo de pinus' from RDB$DATABASE union all
  select '0210104', 'Cultivo de teca' from RDB$DATABASE union all
  select '0210105', 'Cultivo de espécies madeireiras, exceto eucalipto, acácia negra, pinus e teca'
    from RDB$DATABASE union all
  select '0210106', 'Cultivo de mudas em viveiros florestais' from RDB$DATABASE union all
  select '0210108', 'Produção de carvão vegetal - florestas plantadas' from RDB$DATABASE union all
  select '0210109', 'Produção de casca de acácia negra - florestas plantadas' from RDB$DATABASE union all
  select '0210199', 'Produção de produtos não madeireiros não especificados anteriormente em florestas plantadas'
    from RDB$DATABASE union all
  select '0220901', 'Extração de madeira em florestas nativas' from RDB$DATABASE union all
  select '0220902', 'Produção de carvão vegetal - florestas nativas' from RDB$DATABASE union all
  select '0220903', 'Coleta de castanha-do-pará em florestas nativas' from RDB$DATABASE union all
  select '0220904', 'Coleta de látex em florestas nativas' from RDB$DATABASE union all
  select '0220905', 'Coleta de palmito em florestas nativas' from RDB$DATABASE union all
  select '0220906', 'Conservação de florestas nativas' from RDB$DATABASE union all
  select '0220999', 'Coleta de produtos não madeireiros não especificados anteriormente em florestas nativas'
    from RDB$DATABASE union all
  select '0230600', 'Atividades de apoio à produção florestal' from RDB$DATABASE union all
  select '0311601', 'Pesca de peixes em água salgada' from RDB$DATABASE union all
  select '0311602', 'Pesca de crustáceos e moluscos em água salgada' from RDB$DATABASE union all
  select '0311603', 'Coleta de outros produtos marinhos' from RDB$DATABASE union all
  select '0311604', 'Atividades de apoio à pesca em água salgada' from RDB$DATABASE union all
  select '0312401', 'Pesca de peixes em água doce' from RDB$DATABASE union all
  select '0312402', 'Pesca de crustáceos e moluscos em água doce' from RDB$DATABASE union all
  select '0312403', 'Coleta de outros produtos aquáticos de água doce' from RDB$DATABASE union all
  select '0312404', 'Atividades de apoio à pesca em água doce' from RDB$DATABASE union all
  select '0321301', 'Criação de peixes em água salgada e salobra' from RDB$DATABASE union all
  select '0321302', 'Criação de camarões em água salgada e salobra' from RDB$DATABASE union all
  select '0321303', 'Criação de ostras e mexilhões em água salgada e salobra' from RDB$DATABASE union all
  select '0321304', 'Criação de peixes ornamentais em água salgada e salobra' from RDB$DATABASE union all
  select '0321305', 'Atividades de apoio à aquicultura em água salgada e salobra' from RDB$DATABASE union all
  select '0321399', 'Cultivos e semicultivos da aquicultura em água salgada e salobra não especificados anteriormente'
    from RDB$DATABASE union all
  select '0322101', 'Criação de peixes em água doce' from RDB$DATABASE union all
  select '0322102', 'Criação de camarões em água doce' from RDB$DATABASE union all
  select '0322103', 'Criação de ostras e mexilhões em água doce' from RDB$DATABASE union all
  select '0322104', 'Criação de peixes ornamentais em água doce' from RDB$DATABASE union all
  select '0322105', 'Ranicultura' from RDB$DATABASE union all
  select '0322106', 'Criação de jacaré' from RDB$DATABASE union all
  select '0322107', 'Atividades de apoio à aquicultura em água doce' from RDB$DATABASE union all
  select '0322199', 'Cultivos e semicultivos da aquicultura em água doce não especificados anteriormente'
    from RDB$DATABASE union all
  select '0500302', 'Beneficiamento de carvão mineral' from RDB$DATABASE union all
  select '0600002', 'Extração e beneficiamento de xisto' from RDB$DATABASE union all
  select '0600003', 'Extração e beneficiamento de areias betuminosas' from RDB$DATABASE union all
  select '0710302', 'Pelotização, sinterização e outros beneficiamentos de minério de ferro' from RDB$DATABASE union all
  select '0721901', 'Extração de minério de alumínio' from RDB$DATABASE union all
  select '0721902', 'Beneficiamento de minério de alumínio' from RDB$DATABASE union all
  select '0722701', 'Extração de minério de estanho' from RDB$DATABASE union all
  select '0722702', 'Beneficiamento de minério de estanho' from RDB$DATABASE union all
  select '0723501', 'Extração de minério de manganês' from RDB$DATABASE union all
  select '0723502', 'Beneficiamento de minério de manganês' from RDB$DATABASE union all
  select '0724301', 'Extração de minério de metais preciosos' from RDB$DATABASE union all
  select '0724302', 'Beneficiamento de minério de metais preciosos' from RDB$DATABASE union all
  select '0725100', 'Extração de minerais radioativos' from RDB$DATABASE union all
  select '0729401', 'Extração de minérios de nióbio e titânio' from RDB$DATABASE union all
  select '0729402', 'Extração de minério de tungstênio' from RDB$DATABASE union all
  select '0729403', 'Extração de minério de níquel' from RDB$DATABASE union all
  select '0729404', 'Extração de minérios de cobre, chumbo, zinco e outros minerais metálicos não ferrosos não '
    || 'especificados anteriormente' from RDB$DATABASE union all
  select '0729405', 'Beneficiamento de minérios de cobre, chumbo, zinco e outros minerais metálicos não ferrosos não '
    || 'especificados anteriormente' from RDB$DATABASE union all
  select '0810001', 'Extração de ardósia e beneficiamento associado' from RDB$DATABASE union all
  select '0810003', 'Extração de mármore e beneficiamento associado' from RDB$DATABASE union all
  select '0810005', 'Extração de gesso e caulim' from RDB$DATABASE union all
  select '0810008', 'Extração de saibro e beneficiamento associado' from RDB$DATABASE union all
  select '0810009', 'Extração de basalto e beneficiamento associado' from RDB$DATABASE union all
  select '0810010', 'Beneficiamento de gesso e caulim associado à extração' from RDB$DATABASE union all
  select '0810099', 'Extração e britamento de pedras e outros materiais para construção e beneficiamento associado'
    from RDB$DATABASE union all
  select '0891600', 'Extração de minerais para fabricação de adubos, fertilizantes e outros produtos químicos'
    from RDB$DATABASE union all
  select '0892401', 'Extração de sal marinho' from RDB$DATABASE union all
  select '0892402', 'Extração de sal gema' from RDB$DATABASE union all
  select '0893200', 'Extração de gemas (pedras preciosas e semipreciosas)' from RDB$DATABASE union all
  select '0899101', 'Extração de grafita' from RDB$DATABASE union all
  select '0899102', 'Extração de quartzo' from RDB$DATABASE union all
  select '0899103', 'Extração de amianto' from RDB$DATABASE union all
  select '0899199', 'Extração de outros minerais não metálicos não especificados anteriormente'
    from RDB$DATABASE union all
  select '0910600', 'Atividades de apoio à extração de petróleo e gás natural' from RDB$DATABASE union all
  select '0990401', 'Atividades de apoio à extração de minério de ferro' from RDB$DATABASE union all
  select '0990402', 'Atividades de apoio à extração de minerais metálicos não ferrosos' from RDB$DATABASE union all
  select '0990403', 'Atividades de apoio à extração de minerais não metálicos' from RDB$DATABASE union all
  select '1011202', 'Frigorífico - abate de equinos' from RDB$DATABASE union all
  select '1011203', 'Frigorífico - abate de ovinos e caprinos' from RDB$DATABASE union all
  select '1011204', 'Frigorífico - abate de bufalinos' from RDB$DATABASE union all
  select '1011205', 'Matadouro - abate de reses sob contrato - exceto abate de suínos' from RDB$DATABASE union all
  select '1012102', 'Abate de pequenos animais' from RDB$DATABASE union all
  select '1012104', 'Matadouro - abate de suínos sob contrato' from RDB$DATABASE union all
  select '1020102', 'Fabricação de conservas de peixes, crustáceos e moluscos' from RDB$DATABASE union all
  select '1032501', 'Fabricação de conservas de palmito' from RDB$DATABASE union all
  select '1033302', 'Fabricação de sucos de frutas, hortaliças e legumes, exceto concentrados'
    from RDB$DATABASE union all
  select '1065102', 'Fabricação de óleo de milho em bruto' from RDB$DATABASE union all
  select '1065103', 'Fabricação de óleo de milho refinado' from RDB$DATABASE union all
  select '1072402', 'Fabricação de açúcar de cereais (dextrose) e de beterraba' from RDB$DATABASE union all
  select '1091102', 'Fabricação de produtos de padaria e confeitaria com predominância de produção própria'
    from RDB$DATABASE union all
  select '1099602', 'Fabricação de pós alimentícios' from RDB$DATABASE union all
  select '1099603', 'Fabricação de fermentos e leveduras' from RDB$DATABASE union all
  select '1099605', 'Fabricação de produtos para infusão (chá, mate, etc.)' from RDB$DATABASE union all
  select '1099606', 'Fabricação de adoçantes naturais e artificiais' from RDB$DATABASE union all
  select '1099607', 'Fabricação de alimentos dietéticos e complementos alimentares' from RDB$DATABASE union all
  select '1113501', 'Fabricação de malte, inclusive malte uísque' from RDB$DATABASE union all
  select '1122402', 'Fabricação de chá mate e outros chás prontos para consumo' from RDB$DATABASE union all
  select '1122404', 'Fabricação de bebidas isotônicas' from RDB$DATABASE union all
  select '1220402', 'Fabricação de cigarrilhas e charutos' from RDB$DATABASE union all
  select '1220403', 'Fabricação de filtros para cigarros' from RDB$DATABASE union all
  select '1220499', 'Fabricação de outros produtos do fumo, exceto cigarros, cigarrilhas e charutos'
    from RDB$DATABASE union all
  select '1312000', 'Preparação e fiação de fibras têxteis naturais, exceto algodão' from RDB$DATABASE union all
  select '1313800', 'Fiação de fibras artificiais e sintéticas' from RDB$DATABASE union all
  select '1322700', 'Tecelagem de fios de fibras têxteis naturais, exceto algodão' from RDB$DATABASE union all
  select '1340502', 'Alvejamento, tingimento e torção em fios, tecidos, artefatos têxteis e peças do vestuário'
    from RDB$DATABASE union all
  select '1340599', 'Outros serviços de acabamento em fios, tecidos, artefatos têxteis e peças do vestuário'
    from RDB$DATABASE union all
  select '1411802', 'Facção de roupas íntimas' from RDB$DATABASE union all
  select '1412602', 'Confecção, sob medida, de peças do vestuário, exceto roupas íntimas' from RDB$DATABASE union all
  select '1412603', 'Facção de peças do vestuário, exceto roupas íntimas' from RDB$DATABASE union all
  select '1413402', 'Confecção, sob medida, de roupas profissionais' from RDB$DATABASE union all
  select '1413403', 'Facção de roupas profissionais' from RDB$DATABASE union all
  select '1531902', 'Acabamento de calçados de couro sob contrato' from RDB$DATABASE union all
  select '1610204', 'Serrarias sem desdobramento de madeira em bruto - resserragem' from RDB$DATABASE union all
  select '1610205', 'Serviço de tratamento de madeira realizado sob contrato' from RDB$DATABASE union all
  select '1622601', 'Fabricação de casas de madeira pré-fabricadas' from RDB$DATABASE union all
  select '1622699', 'Fabricação de outros artigos de carpintaria para construção' from RDB$DATABASE union all
  select '1629302', 'Fabricação de artefatos diversos de cortiça, bambu, palha, vime e outros materiais trançados, '
    || 'exceto móveis' from RDB$DATABASE union all
  select '1749400', 'Fabricação de produtos de pastas celulósicas, papel, cartolina, papel-cartão e papelão ondulado '
    || 'não especificados anteriormente' from RDB$DATABASE union all
  select '1812100', 'Impressão de material de segurança' from RDB$DATABASE union all
  select '1822901', 'Serviços de encadernação e plastificação' from RDB$DATABASE union all
  select '1822999', 'Serviços de acabamentos gráficos, exceto encadernação e plastificação' from RDB$DATABASE union all
  select '1830001', 'Reprodução de som em qualquer suporte' from RDB$DATABASE union all
  select '1830002', 'Reprodução de vídeo em qualquer suporte' from RDB$DATABASE union all
  select '1830003', 'Reprodução de software em qualquer suporte' from RDB$DATABASE union all
  select '1910100', 'Coquerias' from RDB$DATABASE union all
  select '1922599', 'Fabricação de outros produtos derivados do petróleo, exceto produtos do refino'
    from RDB$DATABASE union all
  select '2019301', 'Elaboração de combustíveis nucleares' from RDB$DATABASE union all
  select '2022300', 'Fabricação de intermediários para plastificantes, resinas e fibras' from RDB$DATABASE union all
  select '2092401', 'Fabricação de pólvoras, explosivos e detonantes' from RDB$DATABASE union all
  select '2092402', 'Fabricação de artigos pirotécnicos' from RDB$DATABASE union all
  select '2092403', 'Fabricação de fósforos de segurança' from RDB$DATABASE union all
  select '2099101', 'Fabricação de chapas, filmes, papéis e outros materiais e produtos químicos para fotografia'
    from RDB$DATABASE union all
  select '2121102', 'Fabricação de medicamentos homeopáticos para uso humano' from RDB$DATABASE union all
  select '2121103', 'Fabricação de medicamentos fitoterápicos para uso humano' from RDB$DATABASE union all
  select '2330303', 'Fabricação de artefatos de fibrocimento para uso na construção' from RDB$DATABASE union all
  select '2330304', 'Fabricação de casas pré-moldadas de concreto' from RDB$DATABASE union all
  select '2330399', 'Fabricação de outros artefatos e produtos de concreto, cimento, fibrocimento, gesso e materiais '
    || 'semelhantes' from RDB$DATABASE union all
  select '2349499', 'Fabricação de produtos cerâmicos não refratários não especificados anteriormente'
    from RDB$DATABASE union all
  select '2391501', 'Britamento de pedras, exceto associado à extração' from RDB$DATABASE union all
  select '2391502', 'Aparelhamento de pedras para construção, exceto associado à extração' from RDB$DATABASE union all
  select '2399101', 'Decoração, lapidação, gravação, vitrificação e outros trabalhos em cerâmica, louça, vidro e '
    || 'cristal' from RDB$DATABASE union all
  select '2399102', 'Fabricação de abrasivos' from RDB$DATABASE union all
  select '2422902', 'Produção de laminados planos de aços especiais' from RDB$DATABASE union all
  select '2423702', 'Produção de laminados longos de aço, exceto tubos' from RDB$DATABASE union all
  select '2439300', 'Produção de outros tubos de ferro e aço' from RDB$DATABASE union all
  select '2441501', 'Produção de alumínio e suas ligas em formas primárias' from RDB$DATABASE union all
  select '2442300', 'Metalurgia dos metais preciosos' from RDB$DATABASE union all
  select '2449101', 'Produção de zinco em formas primárias' from RDB$DATABASE union all
  select '2449102', 'Produção de laminados de zinco' from RDB$DATABASE union all
  select '2449103', 'Fabricação de ânodos para galvanoplastia' from RDB$DATABASE union all
  select '2449199', 'Metalurgia de outros metais não ferrosos e suas ligas não especificados anteriormente'
    from RDB$DATABASE union all
  select '2513600', 'Fabricação de obras de caldeiraria pesada' from RDB$DATABASE union all
  select '2522500', 'Fabricação de caldeiras geradoras de vapor, exceto para aquecimento central e para veículos'
    from RDB$DATABASE union all
  select '2531402', 'Produção de forjados de metais não ferrosos e suas ligas' from RDB$DATABASE union all
  select '2532202', 'Metalurgia do pó' from RDB$DATABASE union all
  select '2539002', 'Serviços de tratamento e revestimento em metais' from RDB$DATABASE
) N on C.COD_CNAE = N.COD
when not matched then insert (COD_CNAE, ATIVIDADE_PRINCIPAL) values (N.COD, N.TEXTO);
merge into CNAE C using (
  select '2550101' as COD, 'Fabricação de equipamento bélico pesado, exceto veículos militares de combate'
    as TEXTO from RDB$DATABASE union all
  select '2550102', 'Fabricação de armas de fogo, outras armas e munições' from RDB$DATABASE union all
  select '2592602', 'Fabricação de produtos de trefilados de metal, exceto padronizados' from RDB$DATABASE union all
  select '2599301', 'Serviços de confecção de armações metálicas para a construção' from RDB$DATABASE union all
  select '2599302', 'Serviço de corte e dobra de metais' from RDB$DATABASE union all
  select '2652300', 'Fabricação de cronômetros e relógios' from RDB$DATABASE union all
  select '2660400', 'Fabricação de aparelhos eletromédicos e eletroterapêuticos e equipamentos de irradiação'
    from RDB$DATABASE union all
  select '2670101', 'Fabricação de equipamentos e instrumentos ópticos, peças e acessórios' from RDB$DATABASE union all
  select '2670102', 'Fabricação de aparelhos fotográficos e cinematográficos, peças e acessórios'
    from RDB$DATABASE union all
  select '2680900', 'Fabricação de mídias virgens, magnéticas e ópticas' from RDB$DATABASE union all
  select '2721000', 'Fabricação de pilhas, baterias e acumuladores elétricos, exceto para veículos automotores'
    from RDB$DATABASE union all
  select '2722802', 'Recondicionamento de baterias e acumuladores para veículos automotores' from RDB$DATABASE union all
  select '2759701', 'Fabricação de aparelhos elétricos de uso pessoal, peças e acessórios' from RDB$DATABASE union all
  select '2790201', 'Fabricação de eletrodos, contatos e outros artigos de carvão e grafita para uso elétrico, '
    || 'eletroímãs e isoladores' from RDB$DATABASE union all
  select '2790202', 'Fabricação de equipamentos para sinalização e alarme' from RDB$DATABASE union all
  select '2790299', 'Fabricação de outros equipamentos e aparelhos elétricos não especificados anteriormente'
    from RDB$DATABASE union all
  select '2812700', 'Fabricação de equipamentos hidráulicos e pneumáticos, peças e acessórios, exceto válvulas'
    from RDB$DATABASE union all
  select '2814302', 'Fabricação de compressores para uso não industrial, peças e acessórios' from RDB$DATABASE union all
  select '2815101', 'Fabricação de rolamentos para fins industriais' from RDB$DATABASE union all
  select '2815102', 'Fabricação de equipamentos de transmissão para fins industriais, exceto rolamentos'
    from RDB$DATABASE union all
  select '2821601', 'Fabricação de fornos industriais, aparelhos e equipamentos não elétricos para instalações '
    || 'térmicas, peças e acessórios' from RDB$DATABASE union all
  select '2821602', 'Fabricação de estufas e fornos elétricos para fins industriais, peças e acessórios'
    from RDB$DATABASE union all
  select '2823200', 'Fabricação de máquinas e aparelhos de refrigeração e ventilação para uso industrial e '
    || 'comercial, peças e acessórios' from RDB$DATABASE union all
  select '2824101', 'Fabricação de aparelhos e equipamentos de ar condicionado para uso industrial'
    from RDB$DATABASE union all
  select '2824102', 'Fabricação de aparelhos e equipamentos de ar condicionado para uso não industrial'
    from RDB$DATABASE union all
  select '2825900', 'Fabricação de máquinas e equipamentos para saneamento básico e ambiental, peças e acessórios'
    from RDB$DATABASE union all
  select '2829101', 'Fabricação de máquinas de escrever, calcular e outros equipamentos não eletrônicos para '
    || 'escritório, peças e acessórios' from RDB$DATABASE union all
  select '2832100', 'Fabricação de equipamentos para irrigação agrícola, peças e acessórios' from RDB$DATABASE union all
  select '2851800', 'Fabricação de máquinas e equipamentos para a prospecção e extração de petróleo, peças e '
    || 'acessórios' from RDB$DATABASE union all
  select '2852600', 'Fabricação de outras máquinas e equipamentos para uso na extração mineral, peças e acessórios, '
    || 'exceto na extração de petróleo' from RDB$DATABASE union all
  select '2853400', 'Fabricação de tratores, peças e acessórios, exceto agrícolas' from RDB$DATABASE union all
  select '2854200', 'Fabricação de máquinas e equipamentos para terraplenagem, pavimentação e construção, peças e '
    || 'acessórios, exceto tratores' from RDB$DATABASE union all
  select '2861500', 'Fabricação de máquinas para a indústria metalúrgica, peças e acessórios, exceto máquinas '
    || 'ferramenta' from RDB$DATABASE union all
  select '2863100', 'Fabricação de máquinas e equipamentos para a indústria têxtil, peças e acessórios'
    from RDB$DATABASE union all
  select '2864000', 'Fabricação de máquinas e equipamentos para as indústrias do vestuário, do couro e de calçados, '
    || 'peças e acessórios' from RDB$DATABASE union all
  select '2865800', 'Fabricação de máquinas e equipamentos para as indústrias de celulose, papel e papelão e '
    || 'artefatos, peças e acessórios' from RDB$DATABASE union all
  select '2866600', 'Fabricação de máquinas e equipamentos para a indústria do plástico, peças e acessórios'
    from RDB$DATABASE union all
  select '2910702', 'Fabricação de chassis com motor para automóveis, camionetas e utilitários'
    from RDB$DATABASE union all
  select '2910703', 'Fabricação de motores para automóveis, camionetas e utilitários' from RDB$DATABASE union all
  select '2920402', 'Fabricação de motores para caminhões e ônibus' from RDB$DATABASE union all
  select '2930102', 'Fabricação de carrocerias para ônibus' from RDB$DATABASE union all
  select '2930103', 'Fabricação de cabines, carrocerias e reboques para outros veículos automotores, exceto '
    || 'caminhões e ônibus' from RDB$DATABASE union all
  select '2949201', 'Fabricação de bancos e estofados para veículos automotores' from RDB$DATABASE union all
  select '3011301', 'Construção de embarcações de grande porte' from RDB$DATABASE union all
  select '3011302', 'Construção de embarcações para uso comercial e para usos especiais, exceto de grande porte'
    from RDB$DATABASE union all
  select '3012100', 'Construção de embarcações para esporte e lazer' from RDB$DATABASE union all
  select '3031800', 'Fabricação de locomotivas, vagões e outros materiais rodantes' from RDB$DATABASE union all
  select '3032600', 'Fabricação de peças e acessórios para veículos ferroviários' from RDB$DATABASE union all
  select '3041500', 'Fabricação de aeronaves' from RDB$DATABASE union all
  select '3042300', 'Fabricação de turbinas, motores e outros componentes e peças para aeronaves'
    from RDB$DATABASE union all
  select '3050400', 'Fabricação de veículos militares de combate' from RDB$DATABASE union all
  select '3091102', 'Fabricação de peças e acessórios para motocicletas' from RDB$DATABASE union all
  select '3099700', 'Fabricação de equipamentos de transporte não especificados anteriormente'
    from RDB$DATABASE union all
  select '3211601', 'Lapidação de gemas' from RDB$DATABASE union all
  select '3211603', 'Cunhagem de moedas e medalhas' from RDB$DATABASE union all
  select '3212400', 'Fabricação de bijuterias e artefatos semelhantes' from RDB$DATABASE union all
  select '3220500', 'Fabricação de instrumentos musicais, peças e acessórios' from RDB$DATABASE union all
  select '3240001', 'Fabricação de jogos eletrônicos' from RDB$DATABASE union all
  select '3240002', 'Fabricação de mesas de bilhar, de sinuca e acessórios não associada à locação'
    from RDB$DATABASE union all
  select '3240003', 'Fabricação de mesas de bilhar, de sinuca e acessórios associada à locação'
    from RDB$DATABASE union all
  select '3250702', 'Fabricação de mobiliário para uso médico, cirúrgico, odontológico e de laboratório'
    from RDB$DATABASE union all
  select '3250703', 'Fabricação de aparelhos e utensílios para correção de defeitos físicos e aparelhos ortopédicos '
    || 'em geral sob encomenda' from RDB$DATABASE union all
  select '3250704', 'Fabricação de aparelhos e utensílios para correção de defeitos físicos e aparelhos ortopédicos '
    || 'em geral, exceto sob encomenda' from RDB$DATABASE union all
  select '3250705', 'Fabricação de materiais para medicina e odontologia' from RDB$DATABASE union all
  select '3250706', 'Serviços de prótese dentária' from RDB$DATABASE union all
  select '3250707', 'Fabricação de artigos ópticos' from RDB$DATABASE union all
  select '3250709', 'Serviço de laboratório óptico' from RDB$DATABASE union all
  select '3292201', 'Fabricação de roupas de proteção e segurança e resistentes a fogo' from RDB$DATABASE union all
  select '3299001', 'Fabricação de guarda-chuvas e similares' from RDB$DATABASE union all
  select '3299003', 'Fabricação de letras, letreiros e placas de qualquer material, exceto luminosos'
    from RDB$DATABASE union all
  select '3299004', 'Fabricação de painéis e letreiros luminosos' from RDB$DATABASE union all
  select '3299005', 'Fabricação de aviamentos para costura' from RDB$DATABASE union all
  select '3299006', 'Fabricação de velas, inclusive decorativas' from RDB$DATABASE union all
  select '3311200', 'Manutenção e reparação de tanques, reservatórios metálicos e caldeiras, exceto para veículos'
    from RDB$DATABASE union all
  select '3312102', 'Manutenção e reparação de aparelhos e instrumentos de medida, teste e controle'
    from RDB$DATABASE union all
  select '3312103', 'Manutenção e reparação de aparelhos eletromédicos e eletroterapêuticos e equipamentos de '
    || 'irradiação' from RDB$DATABASE union all
  select '3312104', 'Manutenção e reparação de equipamentos e instrumentos ópticos' from RDB$DATABASE union all
  select '3313901', 'Manutenção e reparação de geradores, transformadores e motores elétricos'
    from RDB$DATABASE union all
  select '3313902', 'Manutenção e reparação de baterias e acumuladores elétricos, exceto para veículos'
    from RDB$DATABASE union all
  select '3313999', 'Manutenção e reparação de máquinas, aparelhos e materiais elétricos não especificados '
    || 'anteriormente' from RDB$DATABASE union all
  select '3314701', 'Manutenção e reparação de máquinas motrizes não elétricas' from RDB$DATABASE union all
  select '3314702', 'Manutenção e reparação de equipamentos hidráulicos e pneumáticos, exceto válvulas'
    from RDB$DATABASE union all
  select '3314703', 'Manutenção e reparação de válvulas industriais' from RDB$DATABASE union all
  select '3314704', 'Manutenção e reparação de compressores' from RDB$DATABASE union all
  select '3314705', 'Manutenção e reparação de equipamentos de transmissão para fins industriais'
    from RDB$DATABASE union all
  select '3314706', 'Manutenção e reparação de máquinas, aparelhos e equipamentos para instalações térmicas'
    from RDB$DATABASE union all
  select '3314707', 'Manutenção e reparação de máquinas e aparelhos de refrigeração e ventilação para uso industrial '
    || 'e comercial' from RDB$DATABASE union all
  select '3314708', 'Manutenção e reparação de máquinas, equipamentos e aparelhos para transporte e elevação de '
    || 'cargas' from RDB$DATABASE union all
  select '3314709', 'Manutenção e reparação de máquinas de escrever, calcular e de outros equipamentos não '
    || 'eletrônicos para escritório' from RDB$DATABASE union all
  select '3314710', 'Manutenção e reparação de máquinas e equipamentos para uso geral não especificados anteriormente'
    from RDB$DATABASE union all
  select '3314711', 'Manutenção e reparação de máquinas e equipamentos para agricultura e pecuária'
    from RDB$DATABASE union all
  select '3314712', 'Manutenção e reparação de tratores agrícolas' from RDB$DATABASE union all
  select '3314713', 'Manutenção e reparação de máquinas ferramenta' from RDB$DATABASE union all
  select '3314714', 'Manutenção e reparação de máquinas e equipamentos para a prospecção e extração de petróleo'
    from RDB$DATABASE union all
  select '3314715', 'Manutenção e reparação de máquinas e equipamentos para uso na extração mineral, exceto na '
    || 'extração de petróleo' from RDB$DATABASE union all
  select '3314716', 'Manutenção e reparação de tratores, exceto agrícolas' from RDB$DATABASE union all
  select '3314717', 'Manutenção e reparação de máquinas e equipamentos de terraplenagem, pavimentação e construção, '
    || 'exceto tratores' from RDB$DATABASE union all
  select '3314718', 'Manutenção e reparação de máquinas para a indústria metalúrgica, exceto máquinas ferramenta'
    from RDB$DATABASE union all
  select '3314719', 'Manutenção e reparação de máquinas e equipamentos para as indústrias de alimentos, bebidas e '
    || 'fumo' from RDB$DATABASE union all
  select '3314720', 'Manutenção e reparação de máquinas e equipamentos para a indústria têxtil, do vestuário, do '
    || 'couro e calçados' from RDB$DATABASE union all
  select '3314721', 'Manutenção e reparação de máquinas e aparelhos para a indústria de celulose, papel e papelão e '
    || 'artefatos' from RDB$DATABASE union all
  select '3314722', 'Manutenção e reparação de máquinas e aparelhos para a indústria do plástico'
    from RDB$DATABASE union all
  select '3314799', 'Manutenção e reparação de outras máquinas e equipamentos para usos industriais não '
    || 'especificados anteriormente' from RDB$DATABASE union all
  select '3315500', 'Manutenção e reparação de veículos ferroviários' from RDB$DATABASE union all
  select '3316301', 'Manutenção e reparação de aeronaves, exceto a manutenção na pista' from RDB$DATABASE union all
  select '3316302', 'Manutenção de aeronaves na pista' from RDB$DATABASE union all
  select '3317101', 'Manutenção e reparação de embarcações e estruturas flutuantes' from RDB$DATABASE union all
  select '3317102', 'Manutenção e reparação de embarcações para esporte e lazer' from RDB$DATABASE union all
  select '3319800', 'Manutenção e reparação de equipamentos e produtos não especificados anteriormente'
    from RDB$DATABASE union all
  select '3321000', 'Instalação de máquinas e equipamentos industriais' from RDB$DATABASE union all
  select '3329501', 'Serviços de montagem de móveis de qualquer material' from RDB$DATABASE union all
  select '3329599', 'Instalação de outros equipamentos não especificados anteriormente' from RDB$DATABASE union all
  select '3511501', 'Geração de energia elétrica' from RDB$DATABASE union all
  select '3511502', 'Atividades de coordenação e controle da operação da geração e transmissão de energia elétrica'
    from RDB$DATABASE union all
  select '3512300', 'Transmissão de energia elétrica' from RDB$DATABASE union all
  select '3513100', 'Comércio atacadista de energia elétrica' from RDB$DATABASE union all
  select '3520401', 'Produção de gás; processamento de gás natural' from RDB$DATABASE union all
  select '3520402', 'Distribuição de combustíveis gasosos por redes urbanas' from RDB$DATABASE union all
  select '3530100', 'Produção e distribuição de vapor, água quente e ar condicionado' from RDB$DATABASE union all
  select '3600601', 'Captação, tratamento e distribuição de água' from RDB$DATABASE union all
  select '3600602', 'Distribuição de água por caminhões' from RDB$DATABASE union all
  select '3701100', 'Gestão de redes de esgoto' from RDB$DATABASE union all
  select '3702900', 'Atividades relacionadas a esgoto, exceto a gestão de redes' from RDB$DATABASE union all
  select '3812200', 'Coleta de resíduos perigosos' from RDB$DATABASE union all
  select '3821100', 'Tratamento e disposição de resíduos não perigosos' from RDB$DATABASE union all
  select '3822000', 'Tratamento e disposição de resíduos perigosos' from RDB$DATABASE union all
  select '3831901', 'Recuperação de sucatas de alumínio' from RDB$DATABASE union all
  select '3839401', 'Usinas de compostagem' from RDB$DATABASE union all
  select '3839499', 'Recuperação de materiais não especificados anteriormente' from RDB$DATABASE union all
  select '3900500', 'Descontaminação e outros serviços de gestão de resíduos' from RDB$DATABASE union all
  select '4211102', 'Pintura para sinalização em pistas rodoviárias e aeroportos' from RDB$DATABASE union all
  select '4212000', 'Construção de obras de arte especiais' from RDB$DATABASE union all
  select '4213800', 'Obras de urbanização - ruas, praças e calçadas' from RDB$DATABASE union all
  select '4221901', 'Construção de barragens e represas para geração de energia elétrica' from RDB$DATABASE union all
  select '4221902', 'Construção de estações e redes de distribuição de energia elétrica' from RDB$DATABASE union all
  select '4221903', 'Manutenção de redes de distribuição de energia elétrica' from RDB$DATABASE union all
  select '4221904', 'Construção de estações e redes de telecomunicações' from RDB$DATABASE union all
  select '4221905', 'Manutenção de estações e redes de telecomunicações' from RDB$DATABASE union all
  select '4222701', 'Construção de redes de abastecimento de água, coleta de esgoto e construções correlatas, exceto '
    || 'obras de irrigação' from RDB$DATABASE union all
  select '4222702', 'Obras de irrigação' from RDB$DATABASE union all
  select '4223500', 'Construção de redes de transportes por dutos, exceto para água e esgoto'
    from RDB$DATABASE union all
  select '4291000', 'Obras portuárias, marítimas e fluviais' from RDB$DATABASE union all
  select '4292801', 'Montagem de estruturas metálicas' from RDB$DATABASE union all
  select '4292802', 'Obras de montagem industrial' from RDB$DATABASE union all
  select '4299501', 'Construção de instalações esportivas e recreativas' from RDB$DATABASE union all
  select '4311801', 'Demolição de edifícios e outras estruturas' from RDB$DATABASE union all
  select '4311802', 'Preparação de canteiro e limpeza de terreno' from RDB$DATABASE union all
  select '4312600', 'Perfurações e sondagens' from RDB$DATABASE union all
  select '4319300', 'Serviços de preparação do terreno não especificados anteriormente' from RDB$DATABASE union all
  select '4322301', 'Instalações hidráulicas, sanitárias e de gás' from RDB$DATABASE union all
  select '4322302', 'Instalação e manutenção de sistemas centrais de ar condicionado, de ventilação e refrigeração'
    from RDB$DATABASE union all
  select '4322303', 'Instalações de sistema de prevenção contra incêndio' from RDB$DATABASE union all
  select '4329101', 'Instalação de painéis publicitários' from RDB$DATABASE union all
  select '4329102', 'Instalação de equipamentos para orientação à navegação marítima fluvial e lacustre'
    from RDB$DATABASE union all
  select '4329103', 'Instalação, manutenção e reparação de elevadores, escadas e esteiras rolantes'
    from RDB$DATABASE union all
  select '4329104', 'Montagem e instalação de sistemas e equipamentos de iluminação e sinalização em vias públicas, '
    || 'portos e aeroportos' from RDB$DATABASE union all
  select '4329105', 'Tratamentos térmicos, acústicos ou de vibração' from RDB$DATABASE union all
  select '4329199', 'Outras obras de instalações em construções não especificadas anteriormente'
    from RDB$DATABASE union all
  select '4330401', 'Impermeabilização em obras de engenharia civil' from RDB$DATABASE union all
  select '4330402', 'Instalação de portas, janelas, tetos, divisórias e armários embutidos de qualquer material'
    from RDB$DATABASE union all
  select '4330403', 'Obras de acabamento em gesso e estuque' from RDB$DATABASE union all
  select '4330404', 'Serviços de pintura de edifícios em geral' from RDB$DATABASE union all
  select '4330405', 'Aplicação de revestimentos e de resinas em interiores e exteriores' from RDB$DATABASE union all
  select '4330499', 'Outras obras de acabamento da construção' from RDB$DATABASE union all
  select '4391600', 'Obras de fundações' from RDB$DATABASE union all
  select '4399101', 'Administração de obras' from RDB$DATABASE union all
  select '4399102', 'Montagem e desmontagem de andaimes e outras estruturas temporárias' from RDB$DATABASE union all
  select '4399104', 'Serviços de operação e fornecimento de equipamentos para transporte e elevação de cargas e '
    || 'pessoas para uso em obras' from RDB$DATABASE union all
  select '4399105', 'Perfuração e construção de poços de água' from RDB$DATABASE union all
  select '4399199', 'Serviços especializados para construção não especificados anteriormente'
    from RDB$DATABASE union all
  select '4511103', 'Comércio por atacado de automóveis, camionetas e utilitários novos e usados'
    from RDB$DATABASE union all
  select '4511105', 'Comércio por atacado de reboques e semirreboques novos e usados' from RDB$DATABASE union all
  select '4511106', 'Comércio por atacado de ônibus e microônibus novos e usados' from RDB$DATABASE union all
  select '4512901', 'Representantes comerciais e agentes do comércio de veículos automotores'
    from RDB$DATABASE union all
  select '4512902', 'Comércio sob consignação de veículos automotores' from RDB$DATABASE union all
  select '4520004', 'Serviços de alinhamento e balanceamento de veículos automotores' from RDB$DATABASE union all
  select '4520007', 'Serviços de instalação, manutenção e reparação de acessórios para veículos automotores'
    from RDB$DATABASE union all
  select '4520008', 'Serviços de capotaria' from RDB$DATABASE union all
  select '4530706', 'Representantes comerciais e agentes do comércio de peças e acessórios novos e usados para '
    || 'veículos automotores' from RDB$DATABASE union all
  select '4541201', 'Comércio por atacado de motocicletas e motonetas' from RDB$DATABASE union all
  select '4541202', 'Comércio por atacado de peças e acessórios para motocicletas e motonetas'
    from RDB$DATABASE union all
  select '4541204', 'Comércio a varejo de motocicletas e motonetas usadas' from RDB$DATABASE union all
  select '4541207', 'Comércio a varejo de peças e acessórios usados para motocicletas e motonetas'
    from RDB$DATABASE union all
  select '4542101', 'Representantes comerciais e agentes do comércio de motocicletas e motonetas, peças e acessórios'
    from RDB$DATABASE union all
  select '4542102', 'Comércio sob consignação de motocicletas e motonetas' from RDB$DATABASE union all
  select '4543900', 'Manutenção e reparação de motocicletas e motonetas' from RDB$DATABASE union all
  select '4611700', 'Representantes comerciais e agentes do comércio de matérias-primas agrícolas e animais vivos'
    from RDB$DATABASE union all
  select '4612500', 'Representantes comerciais e agentes do comércio de combustíveis, minerais, produtos '
    || 'siderúrgicos e químicos' from RDB$DATABASE union all
  select '4613300', 'Representantes comerciais e agentes do comércio de madeira, material de construção e ferragens'
    from RDB$DATABASE union all
  select '4614100', 'Representantes comerciais e agentes do comércio de máquinas, equipamentos, embarcações e '
    || 'aeronaves' from RDB$DATABASE union all
  select '4615000', 'Representantes comerciais e agentes do comércio de eletrodomésticos, móveis e artigos de uso '
    || 'doméstico' from RDB$DATABASE union all
  select '4616800', 'Representantes comerciais e agentes do comércio de têxteis, vestuário, calçados e artigos de '
    || 'viagem' from RDB$DATABASE union all
  select '4617600', 'Representantes comerciais e agentes do comércio de produtos alimentícios, bebidas e fumo'
    from RDB$DATABASE union all
  select '4618401', 'Representantes comerciais e agentes do comércio de medicamentos, cosméticos e produtos de '
    || 'perfumaria' from RDB$DATABASE union all
  select '4618402', 'Representantes comerciais e agentes do comércio de instrumentos e materiais '
    || 'odonto-médico-hospitalares' from RDB$DATABASE union all
  select '4618403', 'Representantes comerciais e agentes do comércio de jornais, revistas e outras publicações'
    from RDB$DATABASE union all
  select '4623101', 'Comércio atacadista de animais vivos' from RDB$DATABASE union all
  select '4623102', 'Comércio atacadista de couros, lãs, peles e outros subprodutos não comestíveis de origem animal'
    from RDB$DATABASE union all
  select '4623103', 'Comércio atacadista de algodão' from RDB$DATABASE union all
  select '4623104', 'Comércio atacadista de fumo em folha não beneficiado' from RDB$DATABASE union all
  select '4623105', 'Comércio atacadista de cacau' from RDB$DATABASE union all
  select '4623107', 'Comércio atacadista de sisal' from RDB$DATABASE union all
  select '4623108', 'Comércio atacadista de matérias-primas agrícolas com atividade de fracionamento e '
    || 'acondicionamento associada' from RDB$DATABASE union all
  select '4632003', 'Comércio atacadista de cereais e leguminosas beneficiados, farinhas, amidos e féculas, com '
    || 'atividade de fracionamento e acondicionamento associada' from RDB$DATABASE union all
  select '4633803', 'Comércio atacadista de coelhos e outros pequenos animais vivos para alimentação'
    from RDB$DATABASE union all
  select '4634699', 'Comércio atacadista de carnes e derivados de outros animais' from RDB$DATABASE union all
  select '4635403', 'Comércio atacadista de bebidas com atividade de fracionamento e acondicionamento associada'
    from RDB$DATABASE union all
  select '4636201', 'Comércio atacadista de fumo beneficiado' from RDB$DATABASE union all
  select '4645102', 'Comércio atacadista de próteses e artigos de ortopedia' from RDB$DATABASE union all
  select '4649407', 'Comércio atacadista de filmes, CDs, DVDs, fitas e discos' from RDB$DATABASE union all
  select '4649409', 'Comércio atacadista de produtos de higiene, limpeza e conservação domiciliar, com atividade de '
    || 'fracionamento e acondicionamento associada' from RDB$DATABASE
) N on C.COD_CNAE = N.COD
when not matched then insert (COD_CNAE, ATIVIDADE_PRINCIPAL) values (N.COD, N.TEXTO);
merge into CNAE C using (
  select '4681802' as COD, 'Comércio atacadista de combustíveis realizado por transportador retalhista (TRR)'
    as TEXTO from RDB$DATABASE union all
  select '4681803', 'Comércio atacadista de combustíveis de origem vegetal, exceto álcool carburante'
    from RDB$DATABASE union all
  select '4681804', 'Comércio atacadista de combustíveis de origem mineral em bruto' from RDB$DATABASE union all
  select '4687702', 'Comércio atacadista de resíduos e sucatas não metálicos, exceto de papel e papelão'
    from RDB$DATABASE union all
  select '4689301', 'Comércio atacadista de produtos da extração mineral, exceto combustíveis'
    from RDB$DATABASE union all
  select '4689302', 'Comércio atacadista de fios e fibras beneficiados' from RDB$DATABASE union all
  select '4713004', 'Lojas de departamentos ou magazines, exceto lojas francas (duty free)' from RDB$DATABASE union all
  select '4713005', 'Lojas francas (duty free) de aeroportos, portos e em fronteiras terrestres'
    from RDB$DATABASE union all
  select '4722902', 'Peixaria' from RDB$DATABASE union all
  select '4729601', 'Tabacaria' from RDB$DATABASE union all
  select '4729602', 'Comércio varejista de mercadorias em lojas de conveniência' from RDB$DATABASE union all
  select '4744004', 'Comércio varejista de cal, areia, pedra britada, tijolos e telhas' from RDB$DATABASE union all
  select '4744006', 'Comércio varejista de pedras para revestimento' from RDB$DATABASE union all
  select '4751202', 'Recarga de cartuchos para equipamentos de informática' from RDB$DATABASE union all
  select '4761002', 'Comércio varejista de jornais e revistas' from RDB$DATABASE union all
  select '4762800', 'Comércio varejista de discos, CDs, DVDs e fitas' from RDB$DATABASE union all
  select '4763604', 'Comércio varejista de artigos de caça, pesca e camping' from RDB$DATABASE union all
  select '4763605', 'Comércio varejista de embarcações e outros veículos recreativos; peças e acessórios'
    from RDB$DATABASE union all
  select '4771703', 'Comércio varejista de produtos farmacêuticos homeopáticos' from RDB$DATABASE union all
  select '4783102', 'Comércio varejista de artigos de relojoaria' from RDB$DATABASE union all
  select '4785701', 'Comércio varejista de antiguidades' from RDB$DATABASE union all
  select '4785799', 'Comércio varejista de outros artigos usados' from RDB$DATABASE union all
  select '4789001', 'Comércio varejista de suvenires, bijuterias e artesanatos' from RDB$DATABASE union all
  select '4789003', 'Comércio varejista de objetos de arte' from RDB$DATABASE union all
  select '4789006', 'Comércio varejista de fogos de artifício e artigos pirotécnicos' from RDB$DATABASE union all
  select '4789008', 'Comércio varejista de artigos fotográficos e para filmagem' from RDB$DATABASE union all
  select '4789009', 'Comércio varejista de armas e munições' from RDB$DATABASE union all
  select '4912401', 'Transporte ferroviário de passageiros intermunicipal e interestadual' from RDB$DATABASE union all
  select '4912402', 'Transporte ferroviário de passageiros municipal e em região metropolitana'
    from RDB$DATABASE union all
  select '4912403', 'Transporte metroviário' from RDB$DATABASE union all
  select '4921302', 'Transporte rodoviário coletivo de passageiros, com itinerário fixo, intermunicipal em região '
    || 'metropolitana' from RDB$DATABASE union all
  select '4922102', 'Transporte rodoviário coletivo de passageiros, com itinerário fixo, interestadual'
    from RDB$DATABASE union all
  select '4922103', 'Transporte rodoviário coletivo de passageiros, com itinerário fixo, internacional'
    from RDB$DATABASE union all
  select '4923002', 'Serviço de transporte de passageiros - locação de automóveis com motorista'
    from RDB$DATABASE union all
  select '4924800', 'Transporte escolar' from RDB$DATABASE union all
  select '4929901', 'Transporte rodoviário coletivo de passageiros, sob regime de fretamento, municipal'
    from RDB$DATABASE union all
  select '4929902', 'Transporte rodoviário coletivo de passageiros, sob regime de fretamento, intermunicipal, '
    || 'interestadual e internacional' from RDB$DATABASE union all
  select '4929903', 'Organização de excursões em veículos rodoviários próprios, municipal' from RDB$DATABASE union all
  select '4929904', 'Organização de excursões em veículos rodoviários próprios, intermunicipal, interestadual e '
    || 'internacional' from RDB$DATABASE union all
  select '4929999', 'Outros transportes rodoviários de passageiros não especificados anteriormente'
    from RDB$DATABASE union all
  select '4940000', 'Transporte dutoviário' from RDB$DATABASE union all
  select '4950700', 'Trens turísticos, teleféricos e similares' from RDB$DATABASE union all
  select '5011402', 'Transporte marítimo de cabotagem - passageiros' from RDB$DATABASE union all
  select '5012201', 'Transporte marítimo de longo curso - carga' from RDB$DATABASE union all
  select '5012202', 'Transporte marítimo de longo curso - passageiros' from RDB$DATABASE union all
  select '5021102', 'Transporte por navegação interior de carga, intermunicipal, interestadual e internacional, '
    || 'exceto travessia' from RDB$DATABASE union all
  select '5022001', 'Transporte por navegação interior de passageiros em linhas regulares, municipal, exceto '
    || 'travessia' from RDB$DATABASE union all
  select '5022002', 'Transporte por navegação interior de passageiros em linhas regulares, intermunicipal, '
    || 'interestadual e internacional, exceto travessia' from RDB$DATABASE union all
  select '5030101', 'Navegação de apoio marítimo' from RDB$DATABASE union all
  select '5030102', 'Navegação de apoio portuário' from RDB$DATABASE union all
  select '5030103', 'Serviço de rebocadores e empurradores' from RDB$DATABASE union all
  select '5091201', 'Transporte por navegação de travessia, municipal' from RDB$DATABASE union all
  select '5091202', 'Transporte por navegação de travessia intermunicipal, interestadual e internacional'
    from RDB$DATABASE union all
  select '5099801', 'Transporte aquaviário para passeios turísticos' from RDB$DATABASE union all
  select '5099899', 'Outros transportes aquaviários não especificados anteriormente' from RDB$DATABASE union all
  select '5112901', 'Serviço de táxi aéreo e locação de aeronaves com tripulação' from RDB$DATABASE union all
  select '5112999', 'Outros serviços de transporte aéreo de passageiros não regular' from RDB$DATABASE union all
  select '5130700', 'Transporte espacial' from RDB$DATABASE union all
  select '5221400', 'Concessionárias de rodovias, pontes, túneis e serviços relacionados' from RDB$DATABASE union all
  select '5222200', 'Terminais rodoviários e ferroviários' from RDB$DATABASE union all
  select '5229001', 'Serviços de apoio ao transporte por táxi, inclusive centrais de chamada'
    from RDB$DATABASE union all
  select '5229099', 'Outras atividades auxiliares dos transportes terrestres não especificadas anteriormente'
    from RDB$DATABASE union all
  select '5231101', 'Administração da infraestrutura portuária' from RDB$DATABASE union all
  select '5231103', 'Gestão de terminais aquaviários' from RDB$DATABASE union all
  select '5239701', 'Serviços de praticagem' from RDB$DATABASE union all
  select '5239799', 'Atividades auxiliares dos transportes aquaviários não especificadas anteriormente'
    from RDB$DATABASE union all
  select '5240101', 'Operação dos aeroportos e campos de aterrissagem' from RDB$DATABASE union all
  select '5240199', 'Atividades auxiliares dos transportes aéreos, exceto operação dos aeroportos e campos de '
    || 'aterrissagem' from RDB$DATABASE union all
  select '5310502', 'Atividades de franqueadas do correio nacional' from RDB$DATABASE union all
  select '5510802', 'Apart hotéis' from RDB$DATABASE union all
  select '5510803', 'Motéis' from RDB$DATABASE union all
  select '5590601', 'Albergues, exceto assistenciais' from RDB$DATABASE union all
  select '5590602', 'Campings' from RDB$DATABASE union all
  select '5590603', 'Pensões (alojamento)' from RDB$DATABASE union all
  select '5590699', 'Outros alojamentos não especificados anteriormente' from RDB$DATABASE union all
  select '5611204', 'Bares e outros estabelecimentos especializados em servir bebidas, sem entretenimento'
    from RDB$DATABASE union all
  select '5611205', 'Bares e outros estabelecimentos especializados em servir bebidas, com entretenimento'
    from RDB$DATABASE union all
  select '5612100', 'Serviços ambulantes de alimentação' from RDB$DATABASE union all
  select '5620101', 'Fornecimento de alimentos preparados preponderantemente para empresas' from RDB$DATABASE union all
  select '5620102', 'Serviços de alimentação para eventos e recepções - bufê' from RDB$DATABASE union all
  select '5620103', 'Cantinas - serviços de alimentação privativos' from RDB$DATABASE union all
  select '5620104', 'Fornecimento de alimentos preparados preponderantemente para consumo domiciliar'
    from RDB$DATABASE union all
  select '5812301', 'Edição de jornais diários' from RDB$DATABASE union all
  select '5812302', 'Edição de jornais não diários' from RDB$DATABASE union all
  select '5813100', 'Edição de revistas' from RDB$DATABASE union all
  select '5819100', 'Edição de cadastros, listas e de outros produtos gráficos' from RDB$DATABASE union all
  select '5821200', 'Edição integrada à impressão de livros' from RDB$DATABASE union all
  select '5822101', 'Edição integrada à impressão de jornais diários' from RDB$DATABASE union all
  select '5822102', 'Edição integrada à impressão de jornais não diários' from RDB$DATABASE union all
  select '5823900', 'Edição integrada à impressão de revistas' from RDB$DATABASE union all
  select '5829800', 'Edição integrada à impressão de cadastros, listas e de outros produtos gráficos'
    from RDB$DATABASE union all
  select '5911101', 'Estúdios cinematográficos' from RDB$DATABASE union all
  select '5911102', 'Produção de filmes para publicidade' from RDB$DATABASE union all
  select '5911199', 'Atividades de produção cinematográfica, de vídeos e de programas de televisão não especificadas '
    || 'anteriormente' from RDB$DATABASE union all
  select '5912001', 'Serviços de dublagem' from RDB$DATABASE union all
  select '5912002', 'Serviços de mixagem sonora em produção audiovisual' from RDB$DATABASE union all
  select '5912099', 'Atividades de pós-produção cinematográfica, de vídeos e de programas de televisão não '
    || 'especificadas anteriormente' from RDB$DATABASE union all
  select '5913800', 'Distribuição cinematográfica, de vídeo e de programas de televisão' from RDB$DATABASE union all
  select '5914600', 'Atividades de exibição cinematográfica' from RDB$DATABASE union all
  select '5920100', 'Atividades de gravação de som e de edição de música' from RDB$DATABASE union all
  select '6010100', 'Atividades de rádio' from RDB$DATABASE union all
  select '6021700', 'Atividades de televisão aberta' from RDB$DATABASE union all
  select '6022501', 'Programadoras' from RDB$DATABASE union all
  select '6022502', 'Atividades relacionadas à televisão por assinatura, exceto programadoras'
    from RDB$DATABASE union all
  select '6110801', 'Serviços de telefonia fixa comutada - stfc' from RDB$DATABASE union all
  select '6110802', 'Serviços de redes de transportes de telecomunicações - srtt' from RDB$DATABASE union all
  select '6110803', 'Serviços de comunicação multimídia - SCM' from RDB$DATABASE union all
  select '6110899', 'Serviços de telecomunicações por fio não especificados anteriormente' from RDB$DATABASE union all
  select '6120501', 'Telefonia móvel celular' from RDB$DATABASE union all
  select '6120502', 'Serviço móvel especializado - SME' from RDB$DATABASE union all
  select '6120599', 'Serviços de telecomunicações sem fio não especificados anteriormente' from RDB$DATABASE union all
  select '6130200', 'Telecomunicações por satélite' from RDB$DATABASE union all
  select '6141800', 'Operadoras de televisão por assinatura por cabo' from RDB$DATABASE union all
  select '6142600', 'Operadoras de televisão por assinatura por microondas' from RDB$DATABASE union all
  select '6143400', 'Operadoras de televisão por assinatura por satélite' from RDB$DATABASE union all
  select '6190601', 'Provedores de acesso às redes de comunicações' from RDB$DATABASE union all
  select '6190602', 'Provedores de voz sobre protocolo internet - VOIP' from RDB$DATABASE union all
  select '6190699', 'Outras atividades de telecomunicações não especificadas anteriormente' from RDB$DATABASE union all
  select '6201502', 'Web design' from RDB$DATABASE union all
  select '6203100', 'Desenvolvimento e licenciamento de programas de computador não customizáveis'
    from RDB$DATABASE union all
  select '6209100', 'Suporte técnico, manutenção e outros serviços em tecnologia da informação'
    from RDB$DATABASE union all
  select '6311900', 'Tratamento de dados, provedores de serviços de aplicação e serviços de hospedagem na internet'
    from RDB$DATABASE union all
  select '6319400', 'Portais, provedores de conteúdo e outros serviços de informação na internet'
    from RDB$DATABASE union all
  select '6391700', 'Agências de notícias' from RDB$DATABASE union all
  select '6399200', 'Outras atividades de prestação de serviços de informação não especificadas anteriormente'
    from RDB$DATABASE union all
  select '6410700', 'Banco central' from RDB$DATABASE union all
  select '6421200', 'Bancos comerciais' from RDB$DATABASE union all
  select '6422100', 'Bancos múltiplos, com carteira comercial' from RDB$DATABASE union all
  select '6423900', 'Caixas econômicas' from RDB$DATABASE union all
  select '6424701', 'Bancos cooperativos' from RDB$DATABASE union all
  select '6424702', 'Cooperativas centrais de crédito' from RDB$DATABASE union all
  select '6424703', 'Cooperativas de crédito mútuo' from RDB$DATABASE union all
  select '6424704', 'Cooperativas de crédito rural' from RDB$DATABASE union all
  select '6431000', 'Bancos múltiplos, sem carteira comercial' from RDB$DATABASE union all
  select '6432800', 'Bancos de investimento' from RDB$DATABASE union all
  select '6433600', 'Bancos de desenvolvimento' from RDB$DATABASE union all
  select '6434400', 'Agências de fomento' from RDB$DATABASE union all
  select '6435201', 'Sociedades de crédito imobiliário' from RDB$DATABASE union all
  select '6435202', 'Associações de poupança e empréstimo' from RDB$DATABASE union all
  select '6435203', 'Companhias hipotecárias' from RDB$DATABASE union all
  select '6436100', 'Sociedades de crédito, financiamento e investimento - financeiras' from RDB$DATABASE union all
  select '6437900', 'Sociedades de crédito ao microempreendedor' from RDB$DATABASE union all
  select '6438701', 'Bancos de câmbio' from RDB$DATABASE union all
  select '6438799', 'Outras instituições de intermediação não monetária' from RDB$DATABASE union all
  select '6440900', 'Arrendamento mercantil' from RDB$DATABASE union all
  select '6450600', 'Sociedades de capitalização' from RDB$DATABASE union all
  select '6461100', 'Holdings de instituições financeiras' from RDB$DATABASE union all
  select '6462000', 'Holdings de instituições não financeiras' from RDB$DATABASE union all
  select '6463800', 'Outras sociedades de participação, exceto holdings' from RDB$DATABASE union all
  select '6470101', 'Fundos de investimento, exceto previdenciários e imobiliários' from RDB$DATABASE union all
  select '6470102', 'Fundos de investimento previdenciários' from RDB$DATABASE union all
  select '6470103', 'Fundos de investimento imobiliários' from RDB$DATABASE union all
  select '6491300', 'Sociedades de fomento mercantil - factoring' from RDB$DATABASE union all
  select '6492100', 'Securitização de créditos' from RDB$DATABASE union all
  select '6493000', 'Administração de consórcios para aquisição de bens e direitos' from RDB$DATABASE union all
  select '6499901', 'Clubes de investimento' from RDB$DATABASE union all
  select '6499902', 'Sociedades de investimento' from RDB$DATABASE union all
  select '6499903', 'Fundo garantidor de crédito' from RDB$DATABASE union all
  select '6499904', 'Caixas de financiamento de corporações' from RDB$DATABASE union all
  select '6499905', 'Concessão de crédito pelas OSCIP' from RDB$DATABASE union all
  select '6499999', 'Outras atividades de serviços financeiros não especificadas anteriormente'
    from RDB$DATABASE union all
  select '6511101', 'Sociedade seguradora de seguros vida' from RDB$DATABASE union all
  select '6511102', 'Planos de auxílio funeral' from RDB$DATABASE union all
  select '6512000', 'Sociedade seguradora de seguros não vida' from RDB$DATABASE union all
  select '6520100', 'Sociedade seguradora de seguros saúde' from RDB$DATABASE union all
  select '6530800', 'Resseguros' from RDB$DATABASE union all
  select '6541300', 'Previdência complementar fechada' from RDB$DATABASE union all
  select '6542100', 'Previdência complementar aberta' from RDB$DATABASE union all
  select '6550200', 'Planos de saúde' from RDB$DATABASE union all
  select '6611801', 'Bolsa de valores' from RDB$DATABASE union all
  select '6611802', 'Bolsa de mercadorias' from RDB$DATABASE union all
  select '6611803', 'Bolsa de mercadorias e futuros' from RDB$DATABASE union all
  select '6611804', 'Administração de mercados de balcão organizados' from RDB$DATABASE union all
  select '6612601', 'Corretoras de títulos e valores mobiliários' from RDB$DATABASE union all
  select '6612602', 'Distribuidoras de títulos e valores mobiliários' from RDB$DATABASE union all
  select '6612603', 'Corretoras de câmbio' from RDB$DATABASE union all
  select '6612604', 'Corretoras de contratos de mercadorias' from RDB$DATABASE union all
  select '6612605', 'Agentes de investimentos em aplicações financeiras' from RDB$DATABASE union all
  select '6613400', 'Administração de cartões de crédito' from RDB$DATABASE union all
  select '6619301', 'Serviços de liquidação e custódia' from RDB$DATABASE union all
  select '6619302', 'Correspondentes de instituições financeiras' from RDB$DATABASE union all
  select '6619303', 'Representações de bancos estrangeiros' from RDB$DATABASE union all
  select '6619304', 'Caixas eletrônicos' from RDB$DATABASE union all
  select '6619305', 'Operadoras de cartões de débito' from RDB$DATABASE union all
  select '6619399', 'Outras atividades auxiliares dos serviços financeiros não especificadas anteriormente'
    from RDB$DATABASE union all
  select '6621501', 'Peritos e avaliadores de seguros' from RDB$DATABASE union all
  select '6621502', 'Auditoria e consultoria atuarial' from RDB$DATABASE union all
  select '6622300', 'Corretores e agentes de seguros, de planos de previdência complementar e de saúde'
    from RDB$DATABASE union all
  select '6629100', 'Atividades auxiliares dos seguros, da previdência complementar e dos planos de saúde não '
    || 'especificadas anteriormente' from RDB$DATABASE union all
  select '6630400', 'Atividades de administração de fundos por contrato ou comissão' from RDB$DATABASE union all
  select '6810202', 'Aluguel de imóveis próprios' from RDB$DATABASE union all
  select '6810203', 'Loteamento de imóveis próprios' from RDB$DATABASE union all
  select '6821801', 'Corretagem na compra e venda e avaliação de imóveis' from RDB$DATABASE union all
  select '6821802', 'Corretagem no aluguel de imóveis' from RDB$DATABASE union all
  select '6822600', 'Gestão e administração da propriedade imobiliaria' from RDB$DATABASE union all
  select '6911702', 'Atividades auxiliares da justiça' from RDB$DATABASE union all
  select '6911703', 'Agente de propriedade industrial' from RDB$DATABASE union all
  select '6912500', 'Cartórios' from RDB$DATABASE union all
  select '6920602', 'Atividades de consultoria e auditoria contábil e tributária' from RDB$DATABASE union all
  select '7111100', 'Serviços de arquitetura' from RDB$DATABASE union all
  select '7119701', 'Serviços de cartografia, topografia e geodésia' from RDB$DATABASE union all
  select '7119702', 'Atividades de estudos geológicos' from RDB$DATABASE union all
  select '7119703', 'Serviços de desenho técnico relacionados à arquitetura e engenharia' from RDB$DATABASE union all
  select '7119704', 'Serviços de perícia técnica relacionados à segurança do trabalho' from RDB$DATABASE union all
  select '7119799', 'Atividades técnicas relacionadas à engenharia e arquitetura não especificadas anteriormente'
    from RDB$DATABASE union all
  select '7120100', 'Testes e análises técnicas' from RDB$DATABASE union all
  select '7210000', 'Pesquisa e desenvolvimento experimental em ciências físicas e naturais' from RDB$DATABASE union all
  select '7220700', 'Pesquisa e desenvolvimento experimental em ciências sociais e humanas' from RDB$DATABASE union all
  select '7312200', 'Agenciamento de espaços para publicidade, exceto em veículos de comunicação'
    from RDB$DATABASE union all
  select '7319001', 'Criação estandes para feiras e exposições' from RDB$DATABASE union all
  select '7319002', 'Promoção de vendas' from RDB$DATABASE
) N on C.COD_CNAE = N.COD
when not matched then insert (COD_CNAE, ATIVIDADE_PRINCIPAL) values (N.COD, N.TEXTO);
merge into CNAE C using (
  select '7319003' as COD, 'Marketing direto' as TEXTO from RDB$DATABASE union all
  select '7319004', 'Consultoria em publicidade' from RDB$DATABASE union all
  select '7319099', 'Outras atividades de publicidade não especificadas anteriormente' from RDB$DATABASE union all
  select '7320300', 'Pesquisas de mercado e de opinião pública' from RDB$DATABASE union all
  select '7410202', 'Design de interiores' from RDB$DATABASE union all
  select '7410203', 'Design de produto' from RDB$DATABASE union all
  select '7410299', 'Atividades de design não especificadas anteriormente' from RDB$DATABASE union all
  select '7420001', 'Atividades de produção de fotografias, exceto aérea e submarina' from RDB$DATABASE union all
  select '7420002', 'Atividades de produção de fotografias aéreas e submarinas' from RDB$DATABASE union all
  select '7420003', 'Laboratórios fotográficos' from RDB$DATABASE union all
  select '7420004', 'Filmagem de festas e eventos' from RDB$DATABASE union all
  select '7420005', 'Serviços de microfilmagem' from RDB$DATABASE union all
  select '7490101', 'Serviços de tradução, interpretação e similares' from RDB$DATABASE union all
  select '7490102', 'Escafandria e mergulho' from RDB$DATABASE union all
  select '7490103', 'Serviços de agronomia e de consultoria às atividades agrícolas e pecuárias'
    from RDB$DATABASE union all
  select '7490104', 'Atividades de intermediação e agenciamento de serviços e negócios em geral, exceto imobiliários'
    from RDB$DATABASE union all
  select '7490105', 'Agenciamento de profissionais para atividades esportivas, culturais e artísticas'
    from RDB$DATABASE union all
  select '7490199', 'Outras atividades profissionais, científicas e técnicas não especificadas anteriormente'
    from RDB$DATABASE union all
  select '7500100', 'Atividades veterinárias' from RDB$DATABASE union all
  select '7719501', 'Locação de embarcações sem tripulação, exceto para fins recreativos' from RDB$DATABASE union all
  select '7719502', 'Locação de aeronaves sem tripulação' from RDB$DATABASE union all
  select '7721700', 'Aluguel de equipamentos recreativos e esportivos' from RDB$DATABASE union all
  select '7722500', 'Aluguel de fitas de vídeo, DVDs e similares' from RDB$DATABASE union all
  select '7723300', 'Aluguel de objetos do vestuário, joias e acessórios' from RDB$DATABASE union all
  select '7729201', 'Aluguel de aparelhos de jogos eletrônicos' from RDB$DATABASE union all
  select '7729202', 'Aluguel de móveis, utensílios e aparelhos de uso doméstico e pessoal; instrumentos musicais'
    from RDB$DATABASE union all
  select '7729203', 'Aluguel de material médico' from RDB$DATABASE union all
  select '7729299', 'Aluguel de outros objetos pessoais e domésticos não especificados anteriormente'
    from RDB$DATABASE union all
  select '7731400', 'Aluguel de máquinas e equipamentos agrícolas sem operador' from RDB$DATABASE union all
  select '7732202', 'Aluguel de andaimes' from RDB$DATABASE union all
  select '7733100', 'Aluguel de máquinas e equipamentos para escritórios' from RDB$DATABASE union all
  select '7739001', 'Aluguel de máquinas e equipamentos para extração de minérios e petróleo, sem operador'
    from RDB$DATABASE union all
  select '7739002', 'Aluguel de equipamentos científicos, médicos e hospitalares, sem operador'
    from RDB$DATABASE union all
  select '7739003', 'Aluguel de palcos, coberturas e outras estruturas de uso temporário, exceto andaimes'
    from RDB$DATABASE union all
  select '7740300', 'Gestão de ativos intangíveis não financeiros' from RDB$DATABASE union all
  select '7810800', 'Seleção e agenciamento de mão de obra' from RDB$DATABASE union all
  select '7820500', 'Locação de mão de obra temporária' from RDB$DATABASE union all
  select '7830200', 'Fornecimento e gestão de recursos humanos para terceiros' from RDB$DATABASE union all
  select '7911200', 'Agências de viagens' from RDB$DATABASE union all
  select '7912100', 'Operadores turísticos' from RDB$DATABASE union all
  select '7990200', 'Serviços de reservas e outros serviços de turismo não especificados anteriormente'
    from RDB$DATABASE union all
  select '8011101', 'Atividades de vigilância e segurança privada' from RDB$DATABASE union all
  select '8011102', 'Serviços de adestramento de cães de guarda' from RDB$DATABASE union all
  select '8012900', 'Atividades de transporte de valores' from RDB$DATABASE union all
  select '8020001', 'Atividades de monitoramento de sistemas de segurança eletrônico' from RDB$DATABASE union all
  select '8020002', 'Outras atividades de serviços de segurança' from RDB$DATABASE union all
  select '8030700', 'Atividades de investigação particular' from RDB$DATABASE union all
  select '8111700', 'Serviços combinados para apoio a edifícios, exceto condomínios prediais'
    from RDB$DATABASE union all
  select '8112500', 'Condomínios prediais' from RDB$DATABASE union all
  select '8121400', 'Limpeza em prédios e em domicílios' from RDB$DATABASE union all
  select '8122200', 'Imunização e controle de pragas urbanas' from RDB$DATABASE union all
  select '8129000', 'Atividades de limpeza não especificadas anteriormente' from RDB$DATABASE union all
  select '8130300', 'Atividades paisagísticas' from RDB$DATABASE union all
  select '8219901', 'Fotocópias' from RDB$DATABASE union all
  select '8219999', 'Preparação de documentos e serviços especializados de apoio administrativo não especificados '
    || 'anteriormente' from RDB$DATABASE union all
  select '8220200', 'Atividades de teleatendimento' from RDB$DATABASE union all
  select '8230001', 'Serviços de organização de feiras, congressos, exposições e festas' from RDB$DATABASE union all
  select '8230002', 'Casas de festas e eventos' from RDB$DATABASE union all
  select '8291100', 'Atividades de cobranças e informações cadastrais' from RDB$DATABASE union all
  select '8299701', 'Medição de consumo de energia elétrica, gás e água' from RDB$DATABASE union all
  select '8299702', 'Emissão de vales alimentação, vales transporte e similares' from RDB$DATABASE union all
  select '8299703', 'Serviços de gravação de carimbos, exceto confecção' from RDB$DATABASE union all
  select '8299704', 'Leiloeiros independentes' from RDB$DATABASE union all
  select '8299705', 'Serviços de levantamento de fundos sob contrato' from RDB$DATABASE union all
  select '8299706', 'Casas lotéricas' from RDB$DATABASE union all
  select '8299707', 'Salas de acesso à internet' from RDB$DATABASE union all
  select '8412400', 'Regulação das atividades de saúde, educação, serviços culturais e outros serviços sociais'
    from RDB$DATABASE union all
  select '8413200', 'Regulação das atividades econômicas' from RDB$DATABASE union all
  select '8421300', 'Relações exteriores' from RDB$DATABASE union all
  select '8422100', 'Defesa' from RDB$DATABASE union all
  select '8423000', 'Justiça' from RDB$DATABASE union all
  select '8424800', 'Segurança e ordem pública' from RDB$DATABASE union all
  select '8425600', 'Defesa civil' from RDB$DATABASE union all
  select '8430200', 'Seguridade social obrigatória' from RDB$DATABASE union all
  select '8511200', 'Educação infantil - creche' from RDB$DATABASE union all
  select '8512100', 'Educação infantil - préescola' from RDB$DATABASE union all
  select '8520100', 'Ensino médio' from RDB$DATABASE union all
  select '8531700', 'Educação superior - graduação' from RDB$DATABASE union all
  select '8532500', 'Educação superior - graduação e pós-graduação' from RDB$DATABASE union all
  select '8533300', 'Educação superior - pós-graduação e extensão' from RDB$DATABASE union all
  select '8541400', 'Educação profissional de nível técnico' from RDB$DATABASE union all
  select '8542200', 'Educação profissional de nível tecnológico' from RDB$DATABASE union all
  select '8550301', 'Administração de caixas escolares' from RDB$DATABASE union all
  select '8550302', 'Atividades de apoio à educação, exceto caixas escolares' from RDB$DATABASE union all
  select '8591100', 'Ensino de esportes' from RDB$DATABASE union all
  select '8592901', 'Ensino de dança' from RDB$DATABASE union all
  select '8592902', 'Ensino de artes cênicas, exceto dança' from RDB$DATABASE union all
  select '8592903', 'Ensino de música' from RDB$DATABASE union all
  select '8592999', 'Ensino de arte e cultura não especificado anteriormente' from RDB$DATABASE union all
  select '8593700', 'Ensino de idiomas' from RDB$DATABASE union all
  select '8599601', 'Formação de condutores' from RDB$DATABASE union all
  select '8599602', 'Cursos de pilotagem' from RDB$DATABASE union all
  select '8599603', 'Treinamento em informática' from RDB$DATABASE union all
  select '8599604', 'Treinamento em desenvolvimento profissional e gerencial' from RDB$DATABASE union all
  select '8599605', 'Cursos preparatórios para concursos' from RDB$DATABASE union all
  select '8599699', 'Outras atividades de ensino não especificadas anteriormente' from RDB$DATABASE union all
  select '8610102', 'Atividades de atendimento em pronto socorro e unidades hospitalares para atendimento a urgências'
    from RDB$DATABASE union all
  select '8621601', 'UTI móvel' from RDB$DATABASE union all
  select '8621602', 'Serviços móveis de atendimento a urgências, exceto por UTI móvel' from RDB$DATABASE union all
  select '8622400', 'Serviços de remoção de pacientes, exceto os serviços móveis de atendimento a urgências'
    from RDB$DATABASE union all
  select '8630501', 'Atividade médica ambulatorial com recursos para realização de procedimentos cirúrgicos'
    from RDB$DATABASE union all
  select '8630502', 'Atividade médica ambulatorial com recursos para realização de exames complementares'
    from RDB$DATABASE union all
  select '8630504', 'Atividade odontológica' from RDB$DATABASE union all
  select '8630506', 'Serviços de vacinação e imunização humana' from RDB$DATABASE union all
  select '8630507', 'Atividades de reprodução humana assistida' from RDB$DATABASE union all
  select '8630599', 'Atividades de atenção ambulatorial não especificadas anteriormente' from RDB$DATABASE union all
  select '8640201', 'Laboratórios de anatomia patológica e citológica' from RDB$DATABASE union all
  select '8640203', 'Serviços de diálise e nefrologia' from RDB$DATABASE union all
  select '8640204', 'Serviços de tomografia' from RDB$DATABASE union all
  select '8640205', 'Serviços de diagnóstico por imagem com uso de radiação ionizante, exceto tomografia'
    from RDB$DATABASE union all
  select '8640206', 'Serviços de ressonância magnética' from RDB$DATABASE union all
  select '8640207', 'Serviços de diagnóstico por imagem sem uso de radiação ionizante, exceto ressonância magnética'
    from RDB$DATABASE union all
  select '8640208', 'Serviços de diagnóstico por registro gráfico - ECG, EEG e outros exames análogos'
    from RDB$DATABASE union all
  select '8640209', 'Serviços de diagnóstico por métodos ópticos - endoscopia e outros exames análogos'
    from RDB$DATABASE union all
  select '8640210', 'Serviços de quimioterapia' from RDB$DATABASE union all
  select '8640211', 'Serviços de radioterapia' from RDB$DATABASE union all
  select '8640212', 'Serviços de hemoterapia' from RDB$DATABASE union all
  select '8640213', 'Serviços de litotripcia' from RDB$DATABASE union all
  select '8640214', 'Serviços de bancos de células e tecidos humanos' from RDB$DATABASE union all
  select '8640299', 'Atividades de serviços de complementação diagnóstica e terapêutica não especificadas '
    || 'anteriormente' from RDB$DATABASE union all
  select '8650001', 'Atividades de enfermagem' from RDB$DATABASE union all
  select '8650002', 'Atividades de profissionais da nutrição' from RDB$DATABASE union all
  select '8650003', 'Atividades de psicologia e psicanálise' from RDB$DATABASE union all
  select '8650004', 'Atividades de fisioterapia' from RDB$DATABASE union all
  select '8650005', 'Atividades de terapia ocupacional' from RDB$DATABASE union all
  select '8650006', 'Atividades de fonoaudiologia' from RDB$DATABASE union all
  select '8650007', 'Atividades de terapia de nutrição enteral e parenteral' from RDB$DATABASE union all
  select '8650099', 'Atividades de profissionais da área de saúde não especificadas anteriormente'
    from RDB$DATABASE union all
  select '8660700', 'Atividades de apoio à gestão de saúde' from RDB$DATABASE union all
  select '8690901', 'Atividades de práticas integrativas e complementares em saúde humana' from RDB$DATABASE union all
  select '8690902', 'Atividades de banco de leite humano' from RDB$DATABASE union all
  select '8690903', 'Atividades de acupuntura' from RDB$DATABASE union all
  select '8690904', 'Atividades de podologia' from RDB$DATABASE union all
  select '8690999', 'Outras atividades de atenção à saúde humana não especificadas anteriormente'
    from RDB$DATABASE union all
  select '8711501', 'Clínicas e residências geriátricas' from RDB$DATABASE union all
  select '8711502', 'Instituições de longa permanência para idosos' from RDB$DATABASE union all
  select '8711503', 'Atividades de assistência a deficientes físicos, imunodeprimidos e convalescentes'
    from RDB$DATABASE union all
  select '8711504', 'Centros de apoio a pacientes com câncer e com aids' from RDB$DATABASE union all
  select '8711505', 'Condomínios residenciais para idosos' from RDB$DATABASE union all
  select '8712300', 'Atividades de fornecimento de infraestrutura de apoio e assistência a paciente no domicílio'
    from RDB$DATABASE union all
  select '8720401', 'Atividades de centros de assistência psicossocial' from RDB$DATABASE union all
  select '8720499', 'Atividades de assistência psicossocial e à saúde a portadores de distúrbios psíquicos, '
    || 'deficiência mental e dependência química e grupos similares não especificadas anteriormente'
    from RDB$DATABASE union all
  select '8730101', 'Orfanatos' from RDB$DATABASE union all
  select '8730102', 'Albergues assistenciais' from RDB$DATABASE union all
  select '8730199', 'Atividades de assistência social prestadas em residências coletivas e particulares não '
    || 'especificadas anteriormente' from RDB$DATABASE union all
  select '8800600', 'Serviços de assistência social sem alojamento' from RDB$DATABASE union all
  select '9001901', 'Produção teatral' from RDB$DATABASE union all
  select '9001902', 'Produção musical' from RDB$DATABASE union all
  select '9001903', 'Produção de espetáculos de dança' from RDB$DATABASE union all
  select '9001904', 'Produção de espetáculos circenses, de marionetes e similares' from RDB$DATABASE union all
  select '9001905', 'Produção de espetáculos de rodeios, vaquejadas e similares' from RDB$DATABASE union all
  select '9001906', 'Atividades de sonorização e de iluminação' from RDB$DATABASE union all
  select '9001999', 'Artes cênicas, espetáculos e atividades complementares não especificadas anteriormente'
    from RDB$DATABASE union all
  select '9002701', 'Atividades de artistas plásticos, jornalistas independentes e escritores'
    from RDB$DATABASE union all
  select '9002702', 'Restauração de obras de arte' from RDB$DATABASE union all
  select '9003500', 'Gestão de espaços para artes cênicas, espetáculos e outras atividades artísticas'
    from RDB$DATABASE union all
  select '9101500', 'Atividades de bibliotecas e arquivos' from RDB$DATABASE union all
  select '9102301', 'Atividades de museus e de exploração de lugares e prédios históricos e atrações similares'
    from RDB$DATABASE union all
  select '9102302', 'Restauração e conservação de lugares e prédios históricos' from RDB$DATABASE union all
  select '9103100', 'Atividades de jardins botânicos, zoológicos, parques nacionais, reservas ecológicas e áreas de '
    || 'proteção ambiental' from RDB$DATABASE union all
  select '9200301', 'Casas de bingo' from RDB$DATABASE union all
  select '9200302', 'Exploração de apostas em corridas de cavalos' from RDB$DATABASE union all
  select '9200399', 'Exploração de jogos de azar e apostas não especificados anteriormente' from RDB$DATABASE union all
  select '9311500', 'Gestão de instalações de esportes' from RDB$DATABASE union all
  select '9312300', 'Clubes sociais, esportivos e similares' from RDB$DATABASE union all
  select '9313100', 'Atividades de condicionamento físico' from RDB$DATABASE union all
  select '9319101', 'Produção e promoção de eventos esportivos' from RDB$DATABASE union all
  select '9319199', 'Outras atividades esportivas não especificadas anteriormente' from RDB$DATABASE union all
  select '9321200', 'Parques de diversão e parques temáticos' from RDB$DATABASE union all
  select '9329801', 'Discotecas, danceterias, salões de dança e similares' from RDB$DATABASE union all
  select '9329802', 'Exploração de boliches' from RDB$DATABASE union all
  select '9329803', 'Exploração de jogos de sinuca, bilhar e similares' from RDB$DATABASE union all
  select '9329804', 'Exploração de jogos eletrônicos recreativos' from RDB$DATABASE union all
  select '9329899', 'Outras atividades de recreação e lazer não especificadas anteriormente' from RDB$DATABASE union all
  select '9411100', 'Atividades de organizações associativas patronais e empresariais' from RDB$DATABASE union all
  select '9412001', 'Atividades de fiscalização profissional' from RDB$DATABASE union all
  select '9412099', 'Outras atividades associativas profissionais' from RDB$DATABASE union all
  select '9420100', 'Atividades de organizações sindicais' from RDB$DATABASE union all
  select '9492800', 'Atividades de organizações políticas' from RDB$DATABASE union all
  select '9493600', 'Atividades de organizações associativas ligadas à cultura e à arte' from RDB$DATABASE union all
  select '9499500', 'Atividades associativas não especificadas anteriormente' from RDB$DATABASE union all
  select '9512600', 'Reparação e manutenção de equipamentos de comunicação' from RDB$DATABASE union all
  select '9529101', 'Reparação de calçados, de bolsas e artigos de viagem' from RDB$DATABASE union all
  select '9529102', 'Chaveiros' from RDB$DATABASE union all
  select '9529103', 'Reparação de relógios' from RDB$DATABASE union all
  select '9529104', 'Reparação de bicicletas, triciclos e outros veículos não motorizados' from RDB$DATABASE union all
  select '9529105', 'Reparação de artigos do mobiliário' from RDB$DATABASE union all
  select '9529106', 'Reparação de joias' from RDB$DATABASE union all
  select '9529199', 'Reparação e manutenção de outros objetos e equipamentos pessoais e domésticos não especificados '
    || 'anteriormente' from RDB$DATABASE union all
  select '9601701', 'Lavanderias' from RDB$DATABASE union all
  select '9601702', 'Tinturarias' from RDB$DATABASE union all
  select '9601703', 'Toalheiros' from RDB$DATABASE union all
  select '9602501', 'Cabeleireiros, manicure e pedicure' from RDB$DATABASE union all
  select '9602502', 'Atividades de estética e outros serviços de cuidados com a beleza' from RDB$DATABASE union all
  select '9603301', 'Gestão e manutenção de cemitérios' from RDB$DATABASE union all
  select '9603302', 'Serviços de cremação' from RDB$DATABASE union all
  select '9603303', 'Serviços de sepultamento' from RDB$DATABASE union all
  select '9603304', 'Serviços de funerárias' from RDB$DATABASE union all
  select '9603305', 'Serviços de somatoconservação' from RDB$DATABASE union all
  select '9603399', 'Atividades funerárias e serviços relacionados não especificados anteriormente'
    from RDB$DATABASE union all
  select '9609202', 'Agências matrimoniais' from RDB$DATABASE union all
  select '9609204', 'Exploração de máquinas de serviços pessoais acionadas por moeda' from RDB$DATABASE union all
  select '9609205', 'Atividades de sauna e banhos' from RDB$DATABASE union all
  select '9609206', 'Serviços de tatuagem e colocação de piercing' from RDB$DATABASE union all
  select '9609207', 'Alojamento de animais domésticos' from RDB$DATABASE union all
  select '9609208', 'Higiene e embelezamento de animais domésticos' from RDB$DATABASE union all
  select '9609299', 'Outras atividades de serviços pessoais não especificadas anteriormente' from RDB$DATABASE union all
  select '9700500', 'Serviços domésticos' from RDB$DATABASE union all
  select '9900800', 'Organismos internacionais e outras instituições extraterritoriais' from RDB$DATABASE
) N on C.COD_CNAE = N.COD
when not matched then insert (COD_CNAE, ATIVIDADE_PRINCIPAL) values (N.COD, N.TEXTO);
