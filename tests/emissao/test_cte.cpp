// What only the CT-e's services have: batches of many, other models, the authority that stands in, voided numbers.
#include "familias.h"

using namespace cte;

namespace {

class ServicosDoCTe : public testing::Test, protected ComSefaz, protected EstacaoDeCTe
{
protected:
    ServicosDoCTe() { Sefaz::configurar(CTe); }
    TCTe &mais(const TCTe &modelo, int numero)
    {
        TCTe &cte = CTe.Conhecimentos.Add().CTe = modelo;
        cte.ide.dhEmi = Clock::today().startOfDay();
        cte.ide.tpAmb = TdfeTipoAmbiente::taHomologacao;
        cte.ide.nCT = numero;
        return cte;
    }
    QString enviar(bool sincrono = false)
    {
        return erroDe([&] { return CTe.Enviar("7", false, sincrono); });
    }

    TBrCTe &CTe = m_componente;
};

} // namespace

TEST_F(ServicosDoCTe, GiveEachDocumentOfABatchItsOwnAnswer)
{
    mais(simples(), 1);
    mais(simples(), 2);
    sefaz.status = 225;
    EXPECT_EQ(enviar(), "Conhecimento(s) não confirmado(s):\r\n1->225-Recusado\r\n2->225-Recusado\r\n");
    sefaz.status = 0;
    EXPECT_EQ(enviar(), "");
    for (const auto &documento : CTe.Conhecimentos)
        EXPECT_EQ(documento->CTe.procCTe.nProt, sefaz.protocolo(documento->NumID()));
    EXPECT_EQ(CTe.WebServices.Retorno.Protocolo, "135230000000001");
    EXPECT_THAT(lido("cte/GERADOS/7-rec.xml"), Diz("<cStat>103<"));
}

// Valid by the schema, and refused all the same: the tests' authority is as strict as the real one.
TEST_F(ServicosDoCTe, GoInVainWithWhatThePublishedRulesRefuse)
{
    sefaz.confere = true;
    const std::pair<int, void (*)(TCTe &)> danos[] = {
        {212, [](TCTe &c) { c.ide.dhEmi = Clock::now().addDays(1); }},
        {228, [](TCTe &c) { c.ide.dhEmi = Clock::now().addDays(-8); }},
        {267,
         [](TCTe &c) {
             c.ide.tpCTe = TcteTipoCTe::tcComplemento;
             c.infCteComp.chave = chaveDeTeste(7);
             c.infCTeNorm = {};
         }},
        {461, [](TCTe &c) { c.ide.toma03.Toma = TcteTomador::tmExpedidor; }},
        {481, [](TCTe &c) { c.rem.IE = "ISENTO"; }},
        {519, [](TCTe &c) { c.ide.CFOP = 6353; }},
        {521, [](TCTe &c) { c.ide.tpServ = TcteTipoServico::tsSubcontratacao; }},
        {524, [](TCTe &c) { c.ide.UFIni = c.ide.UFFim = "RJ", c.ide.cMunIni = c.ide.cMunFim = 3304557; }},
        {527, [](TCTe &c) { c.infCTeNorm.infDoc.infNFe.push_back(c.infCTeNorm.infDoc.infNFe.front()); }},
        {531, [](TCTe &c) { c.vPrest.vRec = Money(1501); }},
        {617, [](TCTe &c) { c.rem.IE = "ISENTO", c.ide.indIEToma = TdfeindIEDest::inIsento; }},
        {675, [](TCTe &c) { c.imp.ICMS.ICMS00.vICMS = Money(181); }},
        {676, [](TCTe &c) { c.ide.CFOP = 5101; }},
        {843, [](TCTe &c) { c.infCTeNorm.infDoc.infNFe[0].chave = chaveDeTeste(1, 65); }}};
    for (const auto &[cStat, danificar] : danos) {
        CTe.Conhecimentos.Clear();
        danificar(mais(simples(), 1));
        EXPECT_THAT(enviar(), Diz(QString("1->%1-Rejeicao").arg(cStat)));
    }
}

TEST_F(ServicosDoCTe, SendOneDocumentAlone)
{
    const std::tuple<TCTe, bool, const char *, const char *> casos[] = {
        {simples(), true, "RecepcaoSinc", "procCTe"},
        {exemplo("pessoas"), false, "RecepcaoOS", "procCTeOS"},
        {exemplo("guia"), false, "RecepcaoGTVe", "procGTVe"}};
    for (const auto &[modelo, sincrono, servico, esquema] : casos) {
        CTe.Conhecimentos.Clear();
        sefaz.esquecerPedidos();
        const TCTe &cte = mais(modelo, 1);
        EXPECT_EQ(enviar(sincrono), "");
        EXPECT_EQ(sefaz.pedidos(), servico);
        EXPECT_TRUE(oficial(CTe.Conhecimentos[0].XMLOriginal(), "cte", esquema));
        EXPECT_EQ(CTe.WebServices.Enviar.Protocolo, cte.procCTe.nProt);
    }
    novo({.numero = 2});
    sefaz.status = 110;
    EXPECT_EQ(enviar(true), "") << "denied, and that is final";
    EXPECT_TRUE(CTe.Conhecimentos[0].Processado() && !CTe.Conhecimentos[0].Confirmado());
}

TEST_F(ServicosDoCTe, SendNothingThatCannotGo)
{
    EXPECT_EQ(enviar(), "Erro: Nenhum CT-e adicionado ao lote.");
    for (int numero = 1; numero <= 51; ++numero) mais(simples(), numero);
    EXPECT_EQ(enviar(true), "Erro: Conjunto de CT-e transmitidos (máximo de 1 CT-e) excedido. Quantidade atual: 51");
    EXPECT_EQ(enviar(), "Erro: Conjunto de CT-e transmitidos (máximo de 50 CT-e) excedido. Quantidade atual: 51");

    CTe.Conhecimentos.Clear();
    TInfDoc &notas = mais(simples(), 1).infCTeNorm.infDoc;
    for (int numero = 1; numero <= 2000; ++numero) notas.infNFe.push_back({chaveDeTeste(numero, 55), "", {}, {}, {}});
    for (int numero = 2; numero <= 5; ++numero) mais(simples(), numero).infCTeNorm.infDoc = notas;
    EXPECT_THAT(enviar(), Diz("Tamanho do XML de Dados superior a 500 Kbytes. Tamanho atual: "));
    EXPECT_EQ(erroDe([&] { return CTe.Consultar("35 1"); }), "Chave \"35 1\" inválida.");
    EXPECT_EQ(erroDe([&] { return CTe.Consultar(); }), "Erro: Nenhum CT-e ou chave informada.");
    EXPECT_EQ(sefaz.pedidos(), "");
}

TEST_F(ServicosDoCTe, GoToTheAuthorityThatStandsInWhenTheUserSaysSo)
{
    sefaz.falha["*"] = Sefaz::ForaDoAr;
    const QString primeira = (novo({}).GerarXML(), CTe.Conhecimentos[0].NumID());
    EXPECT_NE(enviar(), "");
    sefaz.esquecerPedidos();
    novo({.emissao = CTe.Configuracoes.Geral.FormaEmissao = TdfeTipoEmissao::teSVCRS});
    disse.answer(Message::Answer::Yes);
    EXPECT_EQ(enviar(), "");
    EXPECT_EQ(sefaz.pedidos(), "ConsultaProtocolo SVC/Recepcao SVC/RetRecepcao");
    EXPECT_THAT(QDir(Paths::real("cte/GERADOS/SemResposta")).entryList(QDir::Files),
                testing::ElementsAre(Diz(primeira)))
        << "it may be authorised there too";
}

// It knows nothing of what the state's own has authorised before.
TEST_F(ServicosDoCTe, AskAndCancelWhereTheDocumentIsWhoeverStandsInNow)
{
    const auto cancelar = [this] {
        evento(teCancelamento, "DIGITADO POR ENGANO");
        return erroDe([&] { return CTe.EnviarEvento(1); });
    };
    for (const auto &[emissao, servicos] : {std::pair{TdfeTipoEmissao::teNormal, "ConsultaProtocolo RecepcaoEvento"},
                                            {TdfeTipoEmissao::teSVCRS, "SVC/ConsultaProtocolo SVC/RecepcaoEvento"}}) {
        novo({.numero = int(emissao) + 1, .emissao = CTe.Configuracoes.Geral.FormaEmissao = emissao});
        EXPECT_EQ(enviar(), "");
        CTe.Configuracoes.Geral.FormaEmissao = TdfeTipoEmissao::teSVCRS;
        sefaz.esquecerPedidos();
        EXPECT_TRUE(CTe.Consultar());
        EXPECT_EQ(cancelar(), "");
        EXPECT_EQ(sefaz.pedidos(), QString(servicos));
    }
    novo({.numero = 99, .emissao = TdfeTipoEmissao::teSVCRS});
    EXPECT_EQ(enviar(), "");
    sefaz.responde["SVC/RecepcaoEvento"] = 114; // nobody stands in any more, and the settings don't know
    sefaz.esquecerPedidos();
    EXPECT_EQ(cancelar(), "");
    EXPECT_EQ(sefaz.pedidos(), "SVC/RecepcaoEvento RecepcaoEvento");
}

// The authority that stands in can't know of a batch that waits in the state's queue.
TEST_F(ServicosDoCTe, DoubtABatchWithoutReceiptForAnHour)
{
    sefaz.fila = 1;
    sefaz.falha["Recepcao"] = Sefaz::Perdida;
    novo({});
    EXPECT_NE(enviar(), "");
    novo({.emissao = CTe.Configuracoes.Geral.FormaEmissao = TdfeTipoEmissao::teSVCRS});
    sefaz.esquecerPedidos();
    EXPECT_EQ(enviar(), "falso");
    EXPECT_EQ(sefaz.pedidos(), "ConsultaProtocolo");
    Clock::sleep(2 * 3600 * 1000);
    EXPECT_EQ(enviar(), "");
}

// The user sent it to both, and neither answered.
TEST_F(ServicosDoCTe, TakeItsOwnKeyOfANumberThatBothAuthoritiesHave)
{
    using enum TdfeTipoEmissao;
    sefaz.falha = {{"Recepcao", Sefaz::Perdida},
                   {"*", Sefaz::ForaDoAr},
                   {"SVC/Recepcao", Sefaz::Perdida},
                   {"SVC/ConsultaProtocolo", Sefaz::ForaDoAr}};
    disse.answer(Message::Answer::Yes);
    for (const TdfeTipoEmissao emissao : {teNormal, teSVCRS}) {
        novo({.emissao = CTe.Configuracoes.Geral.FormaEmissao = emissao});
        EXPECT_THAT(enviar(), Diz("Erro interno"));
    }
    sefaz.normalizar();
    EXPECT_EQ(enviar(), "");
    EXPECT_EQ(CTe.Conhecimentos[0].protocolo().nProt, sefaz.protocolo(sefaz.autorizados().last()));
}

TEST_F(ServicosDoCTe, SendEachEventByItself)
{
    const auto enviar = [this] { return erroDe([&] { return CTe.EnviarEvento(1); }); };
    std::vector<TInfEventoCollectionItem> &eventos = CTe.EventoCTe.Evento;
    EXPECT_EQ(enviar(), "Erro: Nenhum evento adicionado ao lote.");
    evento(teCCe, "PORTARIA 2");
    eventos[0].InfEvento.chCTe = chaveDeTeste(1);
    eventos[0].InfEvento.CNPJ = "11222333000181";
    eventos.resize(21, eventos[0]);
    EXPECT_EQ(enviar(), "Erro: Conjunto de eventos transmitidos (máximo de 20) excedido. Quantidade atual: 21");
    eventos.resize(2);
    eventos[1].InfEvento.nSeqEvento = 2;
    EXPECT_EQ(enviar(), "");
    EXPECT_NE(eventos[0].RetInfEvento.nProt, eventos[1].RetInfEvento.nProt);
    EXPECT_TRUE(sefaz.envelope().startsWith("<?xml version=\"1.0\" encoding=\"UTF-8\"?><soap12:Envelope"));

    CTe.Configuracoes.WebServices.setUF("MT");
    sefaz.status = 634;
    EXPECT_EQ(enviar(), "Recusado");
    EXPECT_EQ(eventos[0].RetInfEvento.nProt, "") << "not that of the last time";
    EXPECT_THAT(sefaz.envelope(), Diz("<soap:Envelope")) << "this state knows no other prefix";
    eventos[0].InfEvento.tpEvento = teRegistroPassagem;
    EXPECT_THAT(enviar(), Diz("Falha na validação dos dados do Evento: "));
    novo({}).GerarXML();
    EXPECT_EQ(enviar(), "Não existe CT-e com a chave [" + chaveDeTeste(1) + "] carregado");
    EXPECT_EQ(sefaz.pedidos(), "RecepcaoEvento RecepcaoEvento RecepcaoEvento");
}

TEST_F(ServicosDoCTe, VoidNumbersAndKeepTheProof)
{
    const auto inutilizar = [this](const char *cnpj, const char *motivo, int modelo = 57) {
        return erroDe([&] { return CTe.WebServices.Inutiliza(cnpj, motivo, 2023, modelo, 1, 10, 20), true; });
    };
    const TCTeInutilizacao &servico = CTe.WebServices.Inutilizacao;
    EXPECT_EQ(inutilizar("1122233300018", "NUMEROS PULADOS"), "CNPJ 1122233300018 inválido.");
    EXPECT_EQ(inutilizar("11.222.333/0001-81", "  "),
              "Informar uma justificativa para inutilização de numeração do conhecimento eletrônico.");
    EXPECT_THAT(inutilizar("11.222.333/0001-81", "NUMERO PULADO "), Diz("deve ter no mínimo 15 caracteres."));
    EXPECT_EQ(inutilizar("11.222.333/0001-81", "NUMEROS PULADOS", 58), "Modelo inválido: 58");

    EXPECT_EQ(inutilizar("11.222.333/0001-81", "NUMEROS PULADOS"), "");
    EXPECT_EQ(servico.Protocolo, "135230000000001");
    const QString prova = servico.XML_ProcInutCTe;
    EXPECT_TRUE(oficial(prova, "cte", "procInutCTe"));
    EXPECT_THAT(inutilizar("11222333000181", "NUMEROS PULADOS"), Diz("Ja existe pedido de inutilizacao"));
    EXPECT_EQ(lido("cte/GERADOS/351122233300018157001000000010000000020-procInutCTe.xml"), prova);
}
