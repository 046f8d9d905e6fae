// Which route a bill gets when nobody has chosen one for it.
#include "conhecimentos.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

struct Cidade
{
    const char *nome, *ibge;
    int uf, filial; // the branch that serves it; 0: none
};

// Besides Curitiba (1), São Paulo (3) and Londrina (4), routes lead from Campinas to two ports and to another state.
class Rotas : public Conhecimentos
{
public:
    static constexpr auto santos = "90810002000139", paranagua = "90810003000183", pinhais = "90810004000128",
                          maringa = "90810005000172", betim = "90810006000117", gramado = "90810007000161";
    enum { paraSantos = 10, paraParanagua, paraBelo, deSantos, deParanagua };

    Rotas()
    {
        banco.execute("update CLIENTE set COD_ROTA_PADRAO = null");
        const Cidade cidades[]{{"SANTOS", "3548500", 35, 1}, {"PARANAGUÁ", "4118204", 41, 2},
                               {"BELO HORIZONTE", "3106200", 31, 1}, {"SÃO JOSÉ DOS PINHAIS", "4125506", 41, 2},
                               {"MARINGÁ", "4115200", 41, 0}, {"BETIM", "3106705", 31, 0},
                               {"GRAMADO", "4309100", 43, 0}};
        int codigo = paraSantos;
        for (const Cidade &cidade : cidades) {
            if (cidade.filial != 0)
                insere("DESTINO", {{"COD_DESTINO", codigo}, {"APELIDO", cidade.nome}, {"CIDADE", cidade.nome},
                                   {"COD_UF", cidade.uf}, {"COD_IBGE_CIDADE", cidade.ibge},
                                   {"COD_FILIAL", cidade.filial}});
            if (codigo <= paraBelo) novaRota(codigo, 1, codigo, cidade.filial, QString("CAMPINAS - ") + cidade.nome);
            ++codigo;
        }
        for (const auto &[cnpj, qual] : {std::pair(santos, 0), {paranagua, 1}, {pinhais, 3}, {maringa, 4}, {betim, 5},
                                         {gramado, 6}})
            novoCliente(cnpj, cidades[qual]);
    }
    void novaRota(int codigo, int origem, int destino, int filial, const QString &nome)
    {
        insere("ROTA", {{"COD_ROTA", codigo}, {"COD_ORIGEM", origem}, {"COD_DESTINO", destino},
                        {"COD_FILIAL_ORIGEM", 1}, {"COD_FILIAL_DESTINO", filial}, {"COD_FILIAL", 1},
                        {"DESCRICAO", nome}});
        for (const auto &[tabela, chave] : {std::pair("TABELA_COMPOSICAO", "COD_TABELA_COMPOSICAO"),
                                            {"IMPOSTOS_REGRAS", "COD_IMPOSTO_REGRA"}})
            for (DataRow linha : dados.IB_Frelvano.rows(QString("select * from %1 where COD_ROTA = 1").arg(tabela)))
                insere(tabela, linha, {{"COD_ROTA", codigo}, {chave, linha[chave].toInt() + 1000 * codigo}});
    }
    void novoCliente(const QString &cnpj, const Cidade &cidade)
    {
        QVariantMap novo{{"COD_CLIENTE", cnpj + "01"}, {"CNPJ", cnpj}, {"RAZAOSOCIAL", cidade.nome},
                         {"INSCRICAO", "ISENTO"}};
        for (const QString endereco : {"ENDERECO_ENTREGA_", "ENDERECO_COBRANCA_"})
            novo.insert({{endereco + "CIDADE", cidade.nome}, {endereco + "CIDADE_IBGE", cidade.ibge},
                         {endereco + "COD_UF", cidade.uf}});
        QVariantMap modelo =
            dados.IB_Frelvano.row("select * from CLIENTE where CNPJ = :cnpj", {{"cnpj", cnpjAlvorada}});
        modelo.remove("ENDERECO_ENTREGA_UF");
        insere("CLIENTE", modelo, novo);
    }
};

struct Carga
{
    const char *destinatario;
    int rota; // 0: only the user can tell
    const char *recebedor = nullptr, *expedidor = nullptr;
};

// Neither of the one before nor of what stood in this one at first.
TEST_F(Rotas, ABillGoesWhereItsGoodsGoWhateverRouteTheOneBeforeHad)
{
    const Carga cargas[]{{cnpjValeVerde, 1}, {"90750005000124", 4}, {cnpjBoaSerra, 3}, {santos, paraSantos},
                         {paranagua, paraParanagua}, {betim, paraBelo},
                         {pinhais, 1}, {maringa, 1}, // by branch
                         {cnpjBoaSerra, paraSantos, santos}, {gramado, 0}, {cnpjAlvorada, 0},
                         {cnpjAlvorada, deParanagua, nullptr, cnpjRioManso}}; // who imports
    int nota = 0;
    banco.execute("update TRANSPORTADORES set ENDERECO_CIDADE = 'PARANAGUÁ', ENDERECO_CIDADE_IBGE = '4118204', "
                  "COD_UF = 41"); // a terminal
    novaRota(deSantos, paraSantos, 1, 1, "SANTOS - CAMPINAS");
    novaRota(deParanagua, paraParanagua, 1, 1, "PARANAGUÁ - CAMPINAS");
    for (const int antes : {1, 4, int(deSantos), int(paraBelo)}) {
        preenche(++nota);
        digita(tela(), {{"COD_ROTA", antes}});
        for (int vez = 0; vez < 4; ++vez) disse.answer(Yes);
        grava();
        banco.execute("update CTRC set CANCELADO = 'T'");
        for (const Carga &carga : cargas) {
            const QString qual = QStringLiteral("to %1 after route %2").arg(carga.destinatario).arg(antes);
            preenche(++nota);
            disse.answer(No); // sender and recipient are the same
            digitaParte(tela().edtCnpjDestino, carga.destinatario);
            if (carga.recebedor) digitaParte(tela().edtCnpjConsignatario, carga.recebedor);
            if (carga.expedidor) digitaParte(tela().edtCnpjRedespacho, carga.expedidor);
            disse.clear();
            if (carga.rota != 0) {
                EXPECT_EQ(tela().edtCodRota.number(), carga.rota) << qPrintable(qual);
            } else {
                EXPECT_FALSE(tela().BtGravarClick()) << qPrintable(qual);
                EXPECT_THAT(disse.texts(), ElementsAre(Contem("não foi escolhida para esta carga")));
            }
            desiste();
        }
    }
}

TEST_F(Rotas, AStoredBillCorrectedToATownThatNothingLeadsToIsAskedAboutOnce)
{
    preenche();
    grava();
    tela().btnEditar2.click();
    digitaParte(tela().edtCnpjDestino, gramado);
    disse.clear();
    disse.answer(Yes);
    grava();
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("não foi escolhida para esta carga")));
}

TEST_F(Rotas, AnOrdinaryCounterIsAskedNothingAboutThem)
{
    const char *destinatarios[]{cnpjValeVerde, santos, "90750005000124", paranagua, cnpjBoaSerra, betim, pinhais,
                                "90020030053", maringa};
    for (int nota = 1; nota <= 18; ++nota) {
        preenche(nota);
        digitaParte(tela().edtCnpjDestino, destinatarios[nota % std::size(destinatarios)]);
        disse.clear();
        grava();
        EXPECT_THAT(disse.texts(), IsEmpty());
    }
}

// All places are its own then, also those where full loads begin.
TEST_F(Rotas, WhoHasOneBranchIsOfferedTheRouteFromTheSendersState)
{
    banco.execute("update DESTINO set COD_FILIAL = 1");
    banco.execute("update ROTA set COD_FILIAL_DESTINO = 1");
    novaRota(20, paraBelo, 2, 1, "BELO HORIZONTE - CURITIBA");
    preenche();
    disse.answer(Yes); // the nota is another sender's
    digitaParte(tela().edtCnpjOrigem, cnpjBoaSerra);
    disse.clear();
    grava();
    EXPECT_EQ(doCtrc(1, "COD_ROTA"), "1");
    EXPECT_THAT(disse.texts().filter("rota"), IsEmpty());
}

TEST_F(Rotas, WhoHasOneBranchDeliversBeyondTheRoutesStateWithAnotherCarrier)
{
    insere("DESTINO", {{"COD_DESTINO", 60}, {"APELIDO", "GRAMADO"}, {"CIDADE", "GRAMADO"}, {"COD_UF", 43},
                       {"COD_IBGE_CIDADE", "4309100"}});
    banco.execute("update DESTINO set COD_FILIAL = 1");
    banco.execute("update ROTA set COD_FILIAL_DESTINO = 1");
    for (const bool primeira : {true, false}) {
        preenche(primeira ? 1 : 2);
        digitaParte(tela().edtCnpjDestino, gramado);
        digita(tela(), {{"COD_ROTA", 1}});
        disse.clear();
        disse.answer(Yes);
        grava();
        EXPECT_EQ(disse.texts().size(), primeira);
        EXPECT_EQ(doCtrc(primeira ? 1 : 2, "CIDADE_ENTREGA"), "GRAMADO");
    }
}

// What somebody has said of one bill holds for the next one like it.
TEST_F(Rotas, WhatOnlyTheUserCanTellIsAskedOnce)
{
    int nota = 0;
    for (const auto &[recebe, perguntado] : {std::pair(true, true), {true, false}, {false, true}, {false, false}}) {
        preenche(++nota);
        digita(tela(), {{"CONSIGNATARIO_FRETE", "C"}});
        digitaParte(recebe ? tela().edtCnpjConsignatario : tela().edtCnpjDestino, gramado);
        disse.clear();
        disse.answer(Yes);
        grava();
        EXPECT_EQ(disse.texts().size(), perguntado) << nota;
    }
    // By agreement he pays the price of Curitiba for Londrina, and that of Londrina for a town that nobody serves.
    for (const auto &[destinatario, rota] : {std::pair("90750005000124", 1), {maringa, 4}})
        for (const bool primeira : {true, false}) {
            preenche(++nota);
            digitaParte(tela().edtCnpjDestino, destinatario);
            if (primeira) digita(tela(), {{"COD_ROTA", rota}});
            disse.clear();
            EXPECT_EQ(tela().edtCodRota.number(), rota);
            grava();
            EXPECT_THAT(disse.texts(), IsEmpty());
        }
}

TEST_F(Rotas, ATownThatIsTypedIsAskedAboutOnce)
{
    banco.execute("update ROTA set COD_FILIAL_DESTINO = 1"); // nobody serves Maringá, between two regions
    for (const bool primeira : {true, false}) {
        preenche(primeira ? 1 : 2);
        digita(tela(), {{"COD_IBGE_CIDADE_ENTREGA", "4115200"}});
        disse.clear();
        disse.answer(Yes);
        grava();
        EXPECT_EQ(disse.texts().size(), primeira) << qPrintable(disse.last());
    }
    EXPECT_EQ(doCtrc(2, "COD_IBGE_CIDADE_ENTREGA"), "4115200");
}

// Which of two regions a town belongs to doesn't hang on who sends there. What kind of goods he sends does.
TEST_F(Rotas, ATownBetweenTwoRegionsIsAskedAboutOnceForAllWhoSendThere)
{
    constexpr auto jundiai = "90810008000106", vizinho = "90810009000150";
    constexpr int lotacao = 20;
    novoCliente(jundiai, {"JUNDIAÍ", "3525904", 35, 0});
    novoCliente(vizinho, {"CAMPINAS", "3509502", 35, 0});
    novaRota(lotacao, 1, 3, 1, "CAMPINAS - SÃO PAULO LOTAÇÃO");
    preenche(1);
    digitaParte(tela().edtCnpjDestino, jundiai);
    digita(tela(), {{"COD_ROTA", 3}}); // Santos would be as near
    grava();
    for (const bool perguntado : {true, false}) {
        preenche(2);
        disse.answer(Yes); // the notas are another one's
        digitaParte(tela().edtCnpjOrigem, vizinho);
        digitaParte(tela().edtCnpjDestino, jundiai);
        disse.clear();
        EXPECT_EQ(tela().BtGravarClick(), !perguntado) << qPrintable(disse.last());
        EXPECT_EQ(disse.texts().size(), perguntado);
        if (perguntado) desiste();
        banco.execute("update ROTA set COD_DESTINO = 2 where COD_ROTA = :lotacao", {{"lotacao", lotacao}});
    }
    EXPECT_EQ(doCtrc(2, "COD_ROTA"), "3");

    // Nor on which region's town has a branch.
    for (const char *remetente : {cnpjAlvorada, vizinho}) {
        preenche(remetente == vizinho ? 4 : 3);
        disse.answer(Yes);
        digitaParte(tela().edtCnpjOrigem, remetente);
        digitaParte(tela().edtCnpjDestino, maringa);
        if (remetente != vizinho) digita(tela(), {{"COD_ROTA", 4}});
        grava();
        EXPECT_EQ(tela().edtCodRota.number(), 4);
    }
}

// Its senders and recipients change with each bill.
TEST_F(Rotas, AnotherCarriersGoodsGoAsItsOwnDid)
{
    const QString seguinte = "45997418000153", intermediario = "Redespacho Intermediário";
    novoCliente(cnpjRioManso, {"SÃO PAULO", "3550308", 35, 1});
    novoCliente(seguinte, {"LONDRINA", "4113700", 41, 2});
    novaRota(20, paraBelo, 4, 2, "BELO HORIZONTE - LONDRINA"); // they don't wait there
    struct
    {
        QString servico, remetente, destinatario;
        int digitada, rota;
    } const cargas[]{{"Redespacho", betim, pinhais, 0, 1},
                     {"Redespacho", betim, "90750005000124", 0, 4},
                     {"Redespacho", cnpjBoaSerra, maringa, 4, 4},
                     {"Redespacho", santos, maringa, 0, 4},
                     {"NORMAL", cnpjAlvorada, maringa, 0, 1},
                     {intermediario, betim, pinhais, 0, 4}, // to its town
                     {intermediario, betim, gramado, 1, 1},
                     {intermediario, betim, gramado, 1, 1},
                     {intermediario, santos, maringa, 0, 1}};
    int nota = 0;
    for (const auto &carga : cargas) {
        preenche(++nota);
        disse.answer(Yes); // the nota is somebody else's
        digitaParte(tela().edtCnpjOrigem, carga.remetente);
        digitaParte(tela().edtCnpjDestino, carga.destinatario);
        digita(tela(), {{"TIPO_SERVICO", carga.servico}});
        if (carga.remetente != cnpjAlvorada) {
            digita(tela(), {{"FATURAR_PARA_REDESPACHO", "T"}});
            digitaParte(tela().edtCnpjClienteRedespacho, cnpjRioManso);
        }
        if (carga.servico == intermediario) digitaParte(tela().edtCnpjConsignatario, seguinte);
        if (carga.digitada != 0) digita(tela(), {{"COD_ROTA", carga.digitada}});
        disse.clear();
        EXPECT_EQ(tela().edtCodRota.number(), carga.rota) << nota;
        grava();
        EXPECT_THAT(disse.texts().filter("rota"), IsEmpty()) << nota;
    }
}

// Whoever sent them. On the way home we load at its depot.
TEST_F(Rotas, AnotherCarriersGoodsBeginWhereItHandedOverTheLastOnes)
{
    novaRota(deSantos, paraParanagua, 3, 1, "PARANAGUÁ - SÃO PAULO");
    novaRota(deParanagua, paraParanagua, paraSantos, 1, "PARANAGUÁ - SANTOS");
    const auto redespacho = [this](int nota, const char *destinatario) {
        preenche(nota);
        digitaParte(tela().edtCnpjDestino, destinatario);
        digita(tela(), {{"TIPO_SERVICO", "Redespacho"}, {"FATURAR_PARA_REDESPACHO", "T"}});
        digitaParte(tela().edtCnpjClienteRedespacho, paranagua);
        return tela().edtCodRota.number();
    };
    EXPECT_EQ(redespacho(1, santos), paraSantos); // brought to our branch
    desiste();
    redespacho(2, cnpjBoaSerra);
    digita(tela(), {{"COD_ROTA", int(deSantos)}, {"COD_CFOP", 6932}});
    grava();
    EXPECT_EQ(redespacho(3, santos), deParanagua);
    desiste();
    EXPECT_EQ(redespacho(3, "90750005000124"), 4) << "nothing leads there from its depot";
}

TEST_F(Rotas, AContractWithoutATownsOwnPriceTakesNoNeighboursUnasked)
{
    banco.execute("delete from TABELA_COMPOSICAO where COD_TABELA = 1 and COD_ROTA <> 1");
    preenche(1);
    digitaParte(tela().edtCnpjDestino, "90750005000124");
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("Não existe regra para a tabela na rota escolhida")));
    digita(tela(), {{"COD_ROTA", 1}}); // agreed from now on
    grava();
    preenche(2);
    digitaParte(tela().edtCnpjDestino, "90750005000124");
    disse.clear();
    grava();
    EXPECT_EQ(linhas("select COD_ROTA from CTRC"), QStringList({"1", "1"}));
    EXPECT_THAT(disse.texts(), IsEmpty());
}

TEST_F(Rotas, WhoHasNoPriceListIsLedToTheTotal)
{
    banco.execute("delete from TABELA_COMPOSICAO");
    tela().show();
    preenche(1);
    tela().btnCalcular.click();
    EXPECT_EQ(tela().focusWidget(), &tela().edtTotalFrete) << "Enter would go in a circle";
}

TEST_F(Rotas, AnExpressLeavesTheNextBillsTheirUsualRoute)
{
    constexpr int expresso = 20;
    novaRota(expresso, 1, 2, 2, "CAMPINAS - CURITIBA EXPRESSO");
    int nota = 0;
    for (const int rota : {1, expresso, 1}) {
        preenche(++nota);
        digita(tela(), {{"COD_ROTA", 3}, {"COD_ROTA", rota}});
        grava();
    }
    preenche(++nota);
    grava();
    EXPECT_EQ(doCtrc(nota, "COD_ROTA"), "1");
    EXPECT_THAT(disse.texts(), IsEmpty());
    for (int vez = 0; vez < 2; ++vez) { // from now on
        preenche(++nota);
        digita(tela(), {{"COD_ROTA", 3}, {"COD_ROTA", expresso}});
        grava();
    }
    preenche(++nota);
    EXPECT_EQ(tela().edtCodRota.number(), expresso);
}

TEST_F(Rotas, AnExpressIsAskedAboutWhenTheGoodsAreTakenInInAnotherStateAfterAll)
{
    constexpr int expresso = 20;
    novaRota(expresso, 1, 2, 2, "CAMPINAS - CURITIBA EXPRESSO");
    preenche();
    digita(tela(), {{"COD_ROTA", int(expresso)}});
    grava();
    tela().btnEditar2.click();
    digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra);
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.last(), Contem("A rota dela seria CAMPINAS - SÃO PAULO"));
    disse.clear();
    digita(tela(), {{"TOMADOR_SERVICO", "RECEBEDOR"}}); // he only pays
    grava();
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("Será usado a tabela do Recebedor")));
}

TEST_F(Rotas, ARouteTypedBeforeWhoTakesTheGoodsInElsewhereIsAskedAboutOnce)
{
    const auto emite = [this](int nota, Message::Answer resposta) {
        preenche(nota);
        digita(tela(), {{"COD_ROTA", 4}, {"COD_ROTA", 1}, {"CONSIGNATARIO_FRETE", "C"}});
        digitaParte(tela().edtCnpjConsignatario, cnpjBoaSerra);
        disse.clear();
        disse.answer(resposta);
        return tela().BtGravarClick();
    };
    EXPECT_FALSE(emite(1, No));
    EXPECT_THAT(disse.last(), Contem("A rota dela seria CAMPINAS - SÃO PAULO."));
    digita(tela(), {{"COD_ROTA", 3}});
    grava();
    EXPECT_TRUE(emite(2, Yes));
    EXPECT_TRUE(emite(3, No)) << "as he has said of the last ones: " << qPrintable(disse.last());
}

TEST_F(Rotas, AReplacementGoesAsItsFirstBillDidAndWhatItCorrectsDoesNotComeBack)
{
    constexpr int expresso = 20;
    novaRota(expresso, 1, 2, 2, "CAMPINAS - CURITIBA EXPRESSO");
    const auto emite = [&](int rota, const char *tipo = "NORMAL") {
        preenche();
        if (rota != 0) digita(tela(), {{"COD_ROTA", 3}, {"COD_ROTA", rota}});
        else
            for (const int numero : {2, 3}) { // mistyped at first
                digita(tela(), {{"TIPO_CTRC", tipo}, {"ANULAR_COD", numero}});
                tela().edtCodCteAnularExit();
            }
        for (int vez = 0; vez < 3; ++vez) disse.answer(Yes); // the same nota again
        grava();
        banco.execute("update CTRC set CHAVE_ACESSO = CODIGO, PROTOCOLO_TRANSMISSAO = '1'");
        return tela().edtCodRota.number();
    };
    for (const int rota : {1, 1, int(expresso)}) emite(rota);
    EXPECT_EQ(emite(0, "ANULAÇÃO"), expresso);
    EXPECT_THAT(disse.texts(), Not(Contains(Contem("não foi escolhida para esta carga"))));
    EXPECT_EQ(emite(0, "SUBSTITUIÇÃO"), expresso);
    EXPECT_THAT(disse.texts(), Contains(Contem("não foi escolhida para esta carga"))) << "it may be what was wrong";
    banco.execute("update CTRC set COD_ROTA = 1 where CODIGO = 5"); // chosen by mistake, at first
    banco.execute("update CTRC set CANCELADO = 'T' where CODIGO < 3");
    preenche();
    EXPECT_EQ(tela().edtCodRota.number(), 1);
}

TEST_F(Rotas, WhoLoadsAtAYardInAnotherStateHasItsRouteAsHisUsualOne)
{
    constexpr int doPatio = 20;
    novaRota(doPatio, paraBelo, 2, 2, "BELO HORIZONTE - CURITIBA");
    banco.execute("update CLIENTE set COD_ROTA_PADRAO = :dele where CNPJ = :ele",
                  {{"dele", doPatio}, {"ele", cnpjAlvorada}});
    preenche();
    EXPECT_EQ(tela().edtCodRota.number(), doPatio);
    EXPECT_EQ(tela().edtCidadeColeta.text(), u"BELO HORIZONTE");
    digitaParte(tela().edtCnpjDestino, santos); // whereto it doesn't lead
    EXPECT_EQ(tela().edtCodRota.number(), paraSantos);
}

TEST_F(Rotas, WhoseContainersComeFromAPortSendsWhatHeSellsFromHisDoor)
{
    novaRota(deParanagua, paraParanagua, 1, 1, "PARANAGUÁ - CAMPINAS");
    banco.execute("update CLIENTE set COD_ROTA_PADRAO = :dele, ENDERECO_ENTREGA_CIDADE_IBGE = '3550308' "
                  "where CNPJ = :ele", {{"dele", deParanagua}, {"ele", cnpjAlvorada}});
    banco.execute("update ROTA set COD_DESTINO = 1 where COD_ROTA = :regiao", {{"regiao", paraSantos}});
    preenche();
    digitaParte(tela().edtCnpjDestino, santos); // as near to Campinas as he is
    EXPECT_EQ(tela().edtCodRota.number(), paraSantos);
}

TEST_F(Rotas, TheUsualRouteOfANeighbourLeavesATownItsOwn)
{
    banco.execute("update CLIENTE set COD_ROTA_PADRAO = 1, ENDERECO_ENTREGA_CIDADE_IBGE = '3550308' where CNPJ = :ele",
                  {{"ele", cnpjAlvorada}});
    preenche();
    EXPECT_EQ(tela().edtCodRota.number(), 1);
    digitaParte(tela().edtCnpjDestino, "90750005000124");
    EXPECT_EQ(tela().edtCodRota.number(), 4);
}

TEST_F(Rotas, TheUsualRouteLeavesATownToTheRegionThatWasChosenForIt)
{
    banco.execute("update CLIENTE set COD_ROTA_PADRAO = 1");
    for (const auto &[nota, proposta] : {std::pair(1, 1), {2, 4}}) {
        preenche(nota);
        digitaParte(tela().edtCnpjDestino, maringa);
        EXPECT_EQ(tela().edtCodRota.number(), proposta);
        if (nota == 1) digita(tela(), {{"COD_ROTA", 4}});
        grava();
    }
    preenche(3);
    EXPECT_EQ(tela().edtCodRota.number(), 1);
}

TEST_F(Rotas, ATownThatWasTypedStaysWhenTheRouteHasFollowedIt)
{
    preenche(); // for Curitiba
    digita(tela(), {{"COD_IBGE_CIDADE_ENTREGA", "3548500"}});
    tela().edtCodIbgeEntrega.setModified(true); // as a person's typing does
    EXPECT_TRUE(tela().edtCodIbgeEntrega.accepts());
    incluiNota(4712);
    EXPECT_EQ(tela().edtCodRota.number(), paraSantos);
    EXPECT_EQ(tela().TbPrincipal.string("CIDADE_ENTREGA"), "SANTOS");
}

TEST_F(Rotas, ATownThatWasTypedBeforeAPartyStaysThoughTheUsualRouteEndsThere)
{
    for (const bool destinatarioAntes : {false, true}) {
        tela().BtInserir.click();
        if (destinatarioAntes) digitaParte(tela().edtCnpjDestino, santos);
        EXPECT_EQ(tela().TbPrincipal.string("CIDADE_ENTREGA"), "CURITIBA");
        tela().edtCodIbgeEntrega.setText("4106902");
        tela().edtCodIbgeEntrega.setModified(true);
        EXPECT_TRUE(tela().edtCodIbgeEntrega.accepts());
        digitaParte(tela().edtCnpjOrigem, cnpjAlvorada);
        digitaParte(tela().edtCnpjDestino, santos);
        EXPECT_EQ(tela().edtCodRota.number(), 1);
        EXPECT_EQ(tela().TbPrincipal.string("CIDADE_ENTREGA"), "CURITIBA");
        desiste();
    }
}

TEST_F(Rotas, ATownThatWasTypedIsAskedAboutWhenAWrongRecipientIsPutRight)
{
    for (const auto &[resposta, entrega] : {std::pair(Yes, "SANTOS"), std::pair(No, "CURITIBA")}) {
        preenche(resposta == Yes ? 1 : 2);
        digitaParte(tela().edtCnpjDestino, "90750005000124");
        tela().edtCodIbgeEntrega.setText("3548500");
        tela().edtCodIbgeEntrega.setModified(true);
        EXPECT_TRUE(tela().edtCodIbgeEntrega.accepts());
        EXPECT_EQ(tela().edtCodRota.number(), int(paraSantos));
        disse.clear();
        disse.answer(resposta);
        digitaParte(tela().edtCnpjDestino, cnpjValeVerde);
        EXPECT_THAT(disse.texts(), ElementsAre(Contem("Pela rota e pelo cliente, seria CURITIBA/PR")));
        digita(tela(), {{"TOMADOR_SERVICO", "DESTINARIO"}});
        grava();
        EXPECT_EQ(tela().TbPrincipal.string("CIDADE_ENTREGA"), entrega);
    }
}

// They end at the same port, untaxed.
TEST_F(Rotas, ExportsLeaveGoodsForThePortTheirOwnRoute)
{
    constexpr int exportacao = 20;
    novaRota(exportacao, 1, paraParanagua, 2, "CAMPINAS - PARANAGUÁ EXPORTAÇÃO");
    banco.execute("update CLIENTE set TIPO_CADASTRO = 'E', ENDERECO_ENTREGA_CIDADE_IBGE = '9999999' where CNPJ in "
                  "(:um, :outro)", {{"um", gramado}, {"outro", betim}});
    int nota = 0;
    const auto para = [&](const char *destinatario, int rota = 0, const char *terminal = nullptr,
                          const char *cfop = "6101") {
        preenche(++nota);
        ModalScript modal;
        modal.then<TfrmNotasFiscaisCTRC>([cfop](TfrmNotasFiscaisCTRC &notas) {
            notas.btnEditar2.click();
            digita(notas, {{"NOTA_CFOP", cfop}});
            EXPECT_TRUE(notas.BtGravarClick());
        });
        tela().btnNotasFiscais.click();
        digitaParte(tela().edtCnpjDestino, destinatario);
        if (terminal) digitaParte(tela().edtCnpjConsignatario, terminal);
        if (terminal) digita(tela(), {{"CONSIGNATARIO_FRETE", "C"}});
        if (rota != 0) digita(tela(), {{"COD_ROTA", 3}, {"COD_ROTA", rota}});
        disse.clear();
        grava();
        EXPECT_THAT(disse.texts(), IsEmpty());
        return doCtrc(nota, "COD_ROTA").toInt();
    };
    para(paranagua, paraParanagua); // both are taxed
    for (const int rota : {int(exportacao), 0, 0}) EXPECT_EQ(para(gramado, rota), exportacao);
    EXPECT_EQ(para(paranagua), paraParanagua);

    banco.execute("update IMPOSTOS_REGRAS set ALIQUOTA = 0 where COD_ROTA = :rota", {{"rota", exportacao}});
    for (const int usual : {1, int(exportacao)}) {
        banco.execute("update CTRC set CANCELADO = 'T'");
        banco.execute("update CLIENTE set COD_ROTA_PADRAO = :usual where CNPJ = :ele",
                      {{"usual", usual}, {"ele", cnpjAlvorada}});
        para(gramado, exportacao); // by which port is asked once
        EXPECT_EQ(para(betim), exportacao) << usual;
        EXPECT_EQ(para(paranagua), paraParanagua) << usual;
    }
    // A terminal takes them in beside his customer there, whichever he has had more of.
    for (const int vezes : {1, 4}) {
        EXPECT_EQ(para(gramado, 0, paranagua), exportacao);
        for (int vez = 0; vez < vezes; ++vez) EXPECT_EQ(para(paranagua), paraParanagua);
    }
    for (int vez = 0; vez < 8; ++vez) EXPECT_EQ(para(gramado, 0, paranagua), exportacao);
    EXPECT_EQ(para(paranagua), paraParanagua);
    // Or is named as their recipient.
    for (int vez = 0; vez < 10; ++vez) EXPECT_EQ(para(paranagua, 0, nullptr, "7101"), exportacao);
    EXPECT_EQ(para(paranagua), paraParanagua);
}

// Newspapers and books aren't taxed either, and may have a route for that.
TEST_F(Rotas, WhoseGoodsAreUntaxedKeepsHisUsualRoute)
{
    constexpr int isenta = 20;
    novaRota(isenta, 1, 2, 2, "CAMPINAS - CURITIBA ISENTA");
    banco.execute("update IMPOSTOS_REGRAS set ALIQUOTA = 0 where COD_ROTA = :isenta", {{"isenta", isenta}});
    banco.execute("update CLIENTE set COD_ROTA_PADRAO = :isenta where CNPJ = :ele",
                  {{"isenta", isenta}, {"ele", cnpjAlvorada}});
    preenche();
    EXPECT_EQ(tela().edtCodRota.number(), isenta);
    desiste();
    // Nor are cattle. Without a usual route, only their table can tell.
    banco.execute("update CLIENTE set COD_ROTA_PADRAO = null");
    preenche(2);
    disse.clear();
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("não foi escolhida para esta carga")));
    desiste();
    banco.execute("delete from TABELA_COMPOSICAO where COD_TABELA = 1 and COD_ROTA = 1");
    preenche(3);
    EXPECT_EQ(tela().edtCodRota.number(), isenta);
}

// His usual route is that of what he sells at home.
TEST_F(Rotas, WhereAnExporterSendsHisFirstLoadIsAsked)
{
    banco.execute("update CLIENTE set TIPO_CADASTRO = 'E', ENDERECO_ENTREGA_CIDADE_IBGE = '9999999' where CNPJ = :ele",
                  {{"ele", gramado}});
    banco.execute("update CLIENTE set COD_ROTA_PADRAO = 1");
    preenche();
    digitaParte(tela().edtCnpjDestino, gramado);
    disse.clear();
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("não foi escolhida para esta carga")));
}

// Whom he sells to, or buys from, changes.
TEST_F(Rotas, WhoseGoodsGoAbroadOrComeFromThereIsAskedOnce)
{
    banco.execute("update CLIENTE set TIPO_CADASTRO = 'E', ENDERECO_ENTREGA_CIDADE_IBGE = '9999999' where CNPJ in "
                  "(:um, :outro)", {{"um", gramado}, {"outro", betim}});
    novaRota(deSantos, paraSantos, 1, 1, "SANTOS - CAMPINAS");
    novaRota(deParanagua, paraParanagua, 1, 1, "PARANAGUÁ - CAMPINAS");
    int nota = 0;
    for (const bool importa : {false, true})
        for (const char *outro : {gramado, betim}) {
            const bool primeira = outro == gramado;
            preenche(++nota);
            disse.answer(Yes); // the nota is its recipient's
            if (importa) digitaParte(tela().edtCnpjOrigem, outro);
            digitaParte(tela().edtCnpjDestino, importa ? cnpjAlvorada : outro);
            const int rota = importa ? int(deParanagua) : int(paraParanagua);
            digita(tela(), {{"TOMADOR_SERVICO", importa ? "DESTINARIO" : "REMETENTE"}});
            if (primeira) digita(tela(), {{"COD_ROTA", rota}});
            disse.clear();
            EXPECT_EQ(tela().edtCodRota.number(), rota) << nota;
            grava();
            EXPECT_THAT(disse.texts().filter("rota"), IsEmpty()) << nota;
        }
    // The only route to Londrina begins in Campinas, and such goods came in elsewhere.
    preenche(++nota);
    disse.answer(Yes);
    digitaParte(tela().edtCnpjOrigem, gramado);
    digitaParte(tela().edtCnpjDestino, "90750005000124");
    digita(tela(), {{"TOMADOR_SERVICO", "DESTINARIO"}});
    disse.clear();
    EXPECT_FALSE(tela().BtGravarClick());
    EXPECT_THAT(disse.texts(), ElementsAre(Contem("não foi escolhida para esta carga")));
}

} // namespace
