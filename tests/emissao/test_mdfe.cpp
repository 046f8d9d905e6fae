// What only the MDF-e's component has: its events, the closing, the lists, its settings.
#include "familias.h"

#include "dfe/ini.h"

#include <QProcess>

using namespace mdfe;

namespace {

class ServicosDoMDFe : public testing::Test, protected ComSefaz, protected EstacaoDeMDFe
{
protected:
    ServicosDoMDFe() { Sefaz::configurar(MDFe); }
    Manifesto &autorizado(int numero = 123)
    {
        novo({.numero = numero});
        MDFe.Enviar(1, false);
        return MDFe.Manifestos[0];
    }
    QString enviarEvento(const char *tipo, const QString &resto = {}) // of the loaded manifest
    {
        const Manifesto &manifesto = MDFe.Manifestos[0];
        MDFe.EventoMDFe.LerFromIni(QString("[EVENTO001]\nchMDFe=%1\ntpEvento=%2\ndhEvento=1-6-2024 09:30\nnProt=%3\n%4")
                                       .arg(manifesto.NumID(), tipo, sefaz.protocolo(manifesto.NumID()), resto));
        return erroDe([&] { return MDFe.EnviarEvento(1); });
    }
    QString encerrar() { return enviarEvento("110112", "dtEnc=01/06/2024\ncUF=29\ncMun=2927408"); }
    bool xmlsecConfirma(const QString &arquivo, const char *assinado)
    {
        QProcess xmlsec;
        xmlsec.start("xmlsec1", {"--verify", "--trusted-pem", pasta.arquivo("Autoridades.pem"), "--id-attr:Id",
                                 assinado, arquivo});
        return xmlsec.waitForFinished() && xmlsec.exitCode() == 0;
    }

    TBrMDFe &MDFe = m_componente;
};

} // namespace

TEST_F(ServicosDoMDFe, RegisterEveryKindOfEvent)
{
    const QString pagamentos = "[infViagens]\nqtdViagens=1\nnroViagem=1\n"
                               "[infPag001]\nCNPJCPF=12345678909\nvContrato=3.000,50\nindPag=1\nindAltoDesemp=1\n"
                               "[Comp001001]\nvComp=3000.5\n[infPrazo001001]\ndVenc=30/06/2024\nvParcela=3000,5\n"
                               "[infBanc001]\nPIX=jose@exemplo.com.br\n"
                               "[infPag002]\nidEstrangeiro=AB-12345\nvContrato=10\n[Comp002001]\nvComp=10\n"
                               "[infBanc002]\ncodBanco=001\ncodAgencia=1234\n";
    const std::tuple<const char *, QString, const char *> casos[] = {
        {"110114", "xNome=MARIA DE SOUZA\nCPF=52998224725", "<condutor><xNome>MARIA DE SOUZA</xNome>"},
        {"110115",
         "cMunCarrega=3550308\nxMunCarrega=SAO PAULO\n"
         "[infDoc0001]\ncMunDescarga=2927408\nxMunDescarga=SALVADOR\nchNFe="
             + exemplos_mdfe::chave(1, 55),
         "<infDoc><cMunDescarga>2927408<"},
        {"110116", pagamentos, "<qtdViagens>00001</qtdViagens><nroViagem>00001<"},
        {"110117", "", "<descEvento>Confirmacao Servico Transporte<"},
        {"110118", pagamentos, "<PIX>jose@exemplo.com.br</PIX></infBanc></infPag></evAlteracaoPagtoServMDFe>"},
        {"110112", "dtEnc=01/06/2024\ncUF=29\ncMun=2927408", "<dtEnc>2024-06-01</dtEnc><cUF>29</cUF><cMun>2927408<"}};
    EXPECT_TRUE(xmlsecConfirma(autorizado().NomeArq, "infMDFe"));
    for (const auto &[tipo, detalhe, escrito] : casos) {
        SCOPED_TRACE(tipo);
        ASSERT_EQ(enviarEvento(tipo, detalhe), "");
        const QString arquivo = MDFe.EventoMDFe.Evento[0].RetInfEvento.NomeArquivo;
        EXPECT_THAT(lido(arquivo), Diz(escrito));
        EXPECT_TRUE(oficial(lido(arquivo), "mdfe", "procEventoMDFe"));
        EXPECT_TRUE(xmlsecConfirma(arquivo, "infEvento"));

        TEventoMDFe relido;
        ASSERT_TRUE(relido.LerXML(arquivo));
        EXPECT_EQ(relido.Evento[0].RetInfEvento.nProt, MDFe.EventoMDFe.Evento[0].RetInfEvento.nProt);
        relido.Versao = "3.00";
        EXPECT_TRUE(relido.GerarXML());
        EXPECT_THAT(lido(arquivo), Diz(relido.Gerador.ArquivoFormatoXML)) << "read back, it is written to the byte";
    }
}

TEST_F(ServicosDoMDFe, WriteAPersonsEventWithHerCPF)
{
    TEventoMDFe fila;
    TInfEvento &evento = fila.Evento.emplace_back().InfEvento;
    evento.chMDFe = ComporChaveAcesso(31, "12345678909", 920, QDate(2024, 5, 31), 7, 1, 10203040, 58);
    evento.CNPJCPF = "00012345678909";
    fila.GerarXML();
    EXPECT_THAT(fila.Gerador.ArquivoFormatoXML, Diz("<cOrgao>31</cOrgao><tpAmb>1</tpAmb><CPF>12345678909</CPF>"));
}

TEST_F(ServicosDoMDFe, TellOfAClosedManifestByItsClosing)
{
    const QString arquivo = autorizado().NomeArq, texto = lido(arquivo);
    sefaz.falha["RecepcaoEvento"] = Sefaz::Perdida;
    ASSERT_EQ(encerrar(), "");
    sefaz.normalizar();
    EXPECT_EQ(std::pair(MDFe.IdentificaSchema(MDFe.TextoDoEvento()), MDFe.IdentificaSchemaModal(texto)),
              std::pair(TSchemaMDFe::schevEncMDFe, TSchemaMDFe::schmdfeModalRodoviario));
    const QString encerramento = MDFe.EventoMDFe.Evento[0].RetInfEvento.nProt;
    EXPECT_EQ(erroDe([&] { return MDFe.Cancelamento("DIGITADO POR ENGANO", 1); }), "Rejeicao: Ja esta encerrado");

    const Manifesto &manifesto = carregar(arquivo);
    MDFe.Consultar();
    EXPECT_EQ(MDFe.WebServices.Consulta.Protocolo, encerramento);
    EXPECT_EQ(std::pair(manifesto.cStat(), manifesto.MDFe.procMDFe.nProt),
              std::pair(132, sefaz.protocolo(manifesto.NumID())))
        << "which is what its paper names as the authorisation";
    EXPECT_EQ(lido(arquivo), texto);
    EXPECT_THAT(lido("mdfe/GERADOS/" + manifesto.NumID() + "-MDFeDFe.xml"), Diz("</procMDFe><procEventoMDFe"));
}

TEST_F(ServicosDoMDFe, ListAndHandOutWhatTheAuthorityHas)
{
    MDFe.Configuracoes.WebServices.AjustaAguardaConsultaRet = true;
    EXPECT_TRUE(MDFe.WebServices.StatusServico.Executar());
    EXPECT_EQ(MDFe.Configuracoes.WebServices.AguardarConsultaRet, 2000);
    EXPECT_TRUE(oficial(sefaz.mensagem("consStatServMDFe"), "mdfe", "consStatServMDFe"));

    const QString aberto = autorizado(1).NumID(), cancelado = autorizado(2).NumID();
    EXPECT_TRUE(MDFe.Cancelamento("DIGITADO POR ENGANO", 1));
    for (int vez = 1; vez <= 2; ++vez) EXPECT_TRUE(MDFe.ConsultarMDFeNaoEnc("11.222.333/0001-81"));
    EXPECT_TRUE(oficial(sefaz.mensagem("consMDFeNaoEnc"), "mdfe", "consMDFeNaoEnc"));
    ASSERT_EQ(MDFe.WebServices.ConsMDFeNaoEnc.InfMDFe.size(), 1u);
    EXPECT_EQ(MDFe.WebServices.ConsMDFeNaoEnc.InfMDFe[0].chMDFe, aberto);

    MDFe.Configuracoes.Arquivos.DownloadDFe.PathDownload = "baixados";
    EXPECT_TRUE(MDFe.DistribuicaoDFePorUltNSU("11222333000181", "1"));
    const QStringList nomes = {cancelado + "-mdfe.xml", "110111" + cancelado + "01-procEventoMDFe.xml"};
    EXPECT_EQ(MDFe.WebServices.DistribuicaoDFe.ListaArqs, nomes);
    EXPECT_THAT(QDir(pasta.arquivo("baixados")).entryList(QDir::Files), testing::UnorderedElementsAreArray(nomes));
    EXPECT_TRUE(carregar(pasta.arquivo("baixados/" + nomes[0])).VerificarAssinatura());

    sefaz.responde["*"] = 108;
    EXPECT_EQ(erroDe([&] { return MDFe.DistribuicaoDFePorNSU("11222333000181", "1"); }), "Servico paralisado");
    sefaz.falha["*"] = Sefaz::ForaDoAr;
    EXPECT_THAT(erroDe([&] { return MDFe.ConsultarMDFeNaoEnc("11222333000181"); }),
                Diz("Web service Consulta de MDF-e não encerrados:\r\n- Inativo ou inoperante. Tente novamente.\r\n"));
    MDFe.OnEspera = [](const TBrDFe::Trabalho &trabalho) {
        std::stop_source usuario;
        usuario.request_stop();
        trabalho(usuario.get_token());
    };
    EXPECT_EQ(erroDe([&] { return MDFe.ConsultarMDFeNaoEnc("11222333000181"); }),
              "A espera pela SEFAZ foi interrompida.");
}

TEST_F(ServicosDoMDFe, SendTheCallersOwnMessage)
{
    TMDFeEnvioWebService &servico = MDFe.WebServices.EnvioWebService;
    servico.URLEnvio = MDFe.LerURLDeParams("MDFe", "SP", {}, "MDFeStatusServico");
    servico.SoapActionEnvio = "urn:status";
    servico.XMLEnvio = "<?xml version=\"1.0\"?><consulta versao=\"9.10\"/>";
    EXPECT_TRUE(servico.Executar());
    EXPECT_THAT(sefaz.envelope(), Diz("<versaoDados>9.10</versaoDados>"));
    EXPECT_TRUE(servico.RetWS().startsWith("<ns2:mdfeStatusServicoResult"));
}

TEST_F(ServicosDoMDFe, SendOneManifestAtATime)
{
    novo({.emissao = TdfeTipoEmissao::teContingencia});
    EXPECT_TRUE(MDFe.Enviar(1, false, true));
    EXPECT_EQ(sefaz.pedidos(), "RecepcaoSinc");
    EXPECT_THAT(MDFe.Manifestos[0].MDFe.infMDFeSupl.qrCodMDFe, Diz("&tpAmb=2&sign="));
    novo({.numero = 7});
    sefaz.status = 611;
    EXPECT_EQ(erroDe([&] { return MDFe.Enviar(1); }), "Manifesto(s) não confirmado(s):\r\n7->611-Recusado\r\n");
    MDFe.Manifestos.Add();
    EXPECT_EQ(erroDe([&] { return MDFe.Enviar(1); }),
              "Erro: Conjunto de MDF-e transmitidos (máximo de 1 MDF-e) excedido. Quantidade atual: 2");
}

TEST_F(ServicosDoMDFe, TellWhichSignatureIsBroken)
{
    QString erros;
    EXPECT_FALSE(MDFe.Manifestos.VerificarAssinatura(erros));
    EXPECT_EQ(erros, "Nenhum MDF-e carregado.");
    const QString texto = novo({}).XMLAssinado();
    EXPECT_TRUE(MDFe.Manifestos.VerificarAssinatura(erros));
    MDFe.Manifestos.LoadFromString(QString(texto).replace("<nMDF>123<", "<nMDF>124<"));
    EXPECT_FALSE(MDFe.Manifestos.VerificarAssinatura(erros));
    EXPECT_TRUE(erros.startsWith("Falha na validação da assinatura do Manifesto: 124\r\n")) << qPrintable(erros);
}

TEST_F(ServicosDoMDFe, MailTheManifestAndItsEvent)
{
    QMap<QString, QByteArray> anexos;
    MDFe.MAIL = [&](const TEmailDFe &email) {
        for (const auto &[nome, conteudo] : email.anexos) anexos[nome] = conteudo;
    };
    const QString chave = autorizado().NumID();
    encerrar();
    EXPECT_EQ(erroDe([&] { return MDFe.EnviarEmailEvento({}), true; }), "Componente DAMDFE não associado.");
    impressorQueFalha(); // on paper only
    MDFe.Manifestos[0].EnviarEmail({}, true);
    MDFe.EnviarEmailEvento({});
    const QString evento = "110112" + chave + "01-procEventoMDFe.xml";
    EXPECT_EQ(anexos.keys(), QStringList({evento, chave + "-mdfe.pdf", chave + "-mdfe.xml", "evento.pdf"}));
    EXPECT_EQ(anexos[evento], lido("mdfe/GERADOS/" + evento).toUtf8());
}

TEST_F(ServicosDoMDFe, KeepTheirSettingsAsText)
{
    MDFe.Configuracoes.VersaoDF = TVersaoMDFe::ve100;
    MDFe.Configuracoes.Arquivos.EmissaoPathDFe = true;
    Ini ini;
    MDFe.Configuracoes.GravarIni(ini);
    TConfiguracoesMDFe outra;
    outra.Arquivos.PathDFe = "fica";
    outra.LerIni(Ini(ini.texto().remove("PathMDFe=\r\n")));
    EXPECT_EQ(std::tuple(outra.VersaoDF, outra.Arquivos.EmissaoPathDFe, outra.Arquivos.PathDFe),
              std::tuple(TVersaoMDFe::ve100, true, QString("fica")));
}
