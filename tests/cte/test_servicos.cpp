#include "componente.h"
#include "sefaz.h"

#include "base/clock.h"
#include "base/message.h"

#include <gmock/gmock.h>

using namespace cte;

namespace {

class Servicos : public Componente
{
protected:
    void SetUp() override { EXIGE_ESQUEMAS(); }

    QString gravado(const QString &nome) const { return QString::fromUtf8(m_pasta.ler(nome)); }

    Sefaz m_sefaz;
};

QStringList lista(const char *nomes) { return QString(nomes).split(u' ', Qt::SkipEmptyParts); }

} // namespace

// ---- Sending -------------------------------------------------------------------------------------------------------

TEST_F(Servicos, SendABatchAndFetchItsResult)
{
    const Clock::Fixed relogio(QDateTime::currentDateTime());
    const QDateTime inicio = Clock::now();
    std::vector<TStatusBrCTe> ocupado;
    m_cte.OnStatusChange = [&](TBrDFe &) { ocupado.push_back(m_cte.Status()); };
    m_sefaz.emProcessamento = 2;
    novo("rodoviario", 1);
    Conhecimento &segundo = novo("aereo", 2);
    ASSERT_TRUE(m_cte.Enviar("7"));

    EXPECT_EQ(m_sefaz.servicos(), lista("CTeRecepcao CTeRetRecepcao CTeRetRecepcao CTeRetRecepcao"));
    EXPECT_EQ(inicio.secsTo(Clock::now()), 2) << "a second before each question that is repeated";
    EXPECT_TRUE(valeNoEsquema(m_sefaz.mensagem("enviCTe", 0), "enviCTe"));
    EXPECT_TRUE(valeNoEsquema(m_sefaz.mensagem("consReciCTe"), "consReciCTe"));
    EXPECT_EQ(m_sefaz.ultimo().cliente, "TRANSPORTADORA TRES IRMAOS LTDA:11222333000181");
    using enum TStatusBrCTe;
    EXPECT_THAT(ocupado, testing::ElementsAre(stCTeRecepcao, stCTeIdle, stCTeRetRecepcao, stCTeIdle));

    for (const auto &documento : m_cte.Conhecimentos) {
        EXPECT_TRUE(documento->Confirmado());
        const QString arquivo = gravado("cte/GERADOS/" + documento->NumID() + "-cte.xml");
        EXPECT_EQ(arquivo, documento->XMLOriginal());
        EXPECT_TRUE(valeNoEsquema(arquivo, "procCTe"));
        QString erro;
        EXPECT_TRUE(m_cte.SSL.VerificarAssinatura(arquivo, erro, "infCte")) << qPrintable(erro);
    }
    EXPECT_THAT(arquivos("cte/GERADOS"), testing::IsSupersetOf({QString("7-env-lot.xml"), QString("7-rec.xml")}));
    EXPECT_EQ(m_cte.WebServices.Retorno.ChaveDFe, m_cte.Conhecimentos[0].NumID());
    EXPECT_EQ(segundo.CTe.procCTe.nProt, "135230000000002");

    m_cte.Enviar("8");
    EXPECT_EQ(m_sefaz.servicos().size(), 4) << "what is authorised never goes out again";
}

TEST_F(Servicos, SendOneDocumentAlone)
{
    const std::tuple<const char *, bool, const char *, const char *> casos[] = {
        {"rodoviario", true, "CTeRecepcaoSinc", "procCTe"},
        {"pessoas", false, "CTeRecepcaoOS", "procCTeOS"},
        {"guia", false, "CTeRecepcaoGTVe", "procGTVe"}};
    for (const auto &[exemplo, sincrono, servico, esquema] : casos) {
        m_cte.Conhecimentos.Clear();
        const Conhecimento &documento = novo(exemplo);
        m_cte.Enviar("1", false, sincrono);
        EXPECT_TRUE(documento.Confirmado());
        EXPECT_EQ(m_sefaz.servicos().back(), servico);
        EXPECT_TRUE(valeNoEsquema(documento.XMLOriginal(), esquema));
        EXPECT_EQ(m_cte.WebServices.Enviar.Protocolo, documento.CTe.procCTe.nProt);
    }
}

TEST_F(Servicos, TellWhatWasRefused)
{
    const Clock::Fixed relogio(QDateTime::currentDateTime());
    const Conhecimento &documento = novo("rodoviario");
    const auto enviar = [this](bool sincrono = false) { return erroDe([&] { m_cte.Enviar("1", false, sincrono); }); };

    m_sefaz.recusa = 225;
    EXPECT_EQ(enviar(), "RecusadoConhecimento(s) não confirmados:\r\n123->225-Recusado\r\n");
    EXPECT_EQ(enviar(true), "Recusado");
    m_sefaz.recusaLote = true;
    EXPECT_EQ(enviar(), "Lote recusado");
    EXPECT_EQ(enviar(true), "Servico paralisado");
    EXPECT_FALSE(m_sefaz.servicos().contains("CTeConsultaProtocolo")) << "a refusal leaves nothing to ask for";

    m_sefaz.recusaLote = false;
    m_sefaz.recusa = 110;
    EXPECT_EQ(enviar(true), "nenhum erro") << "denied, and that is final";
    EXPECT_TRUE(documento.Processado() && !documento.Confirmado());
    EXPECT_TRUE(valeNoEsquema(documento.XMLOriginal(), "procCTe"));
}

TEST_F(Servicos, SendNothingThatCannotGo)
{
    const auto enviar = [this](bool sincrono) { return erroDe([&] { m_cte.Enviar("1", false, sincrono); }); };
    EXPECT_EQ(enviar(false), "ERRO: Nenhum CT-e adicionado ao Lote");
    novo("rodoviario").CTe.ide.tpAmb = TdfeTipoAmbiente::taProducao;
    EXPECT_EQ(enviar(false), "Ambiente do XML (tpAmb) é diferente do configurado no Componente "
                             "(Configuracoes.WebServices.Ambiente)");
    novo("rodoviario");
    EXPECT_EQ(enviar(true), "ERRO: Conjunto de CT-e transmitidos (máximo de 1 CT-e) excedido. Quantidade atual: 2");
    for (int numero = 3; numero <= 51; ++numero) novo("rodoviario", numero);
    EXPECT_EQ(enviar(false), "ERRO: Conjunto de CT-e transmitidos (máximo de 50 CT-e) excedido. Quantidade atual: 51");

    m_cte.Conhecimentos.Clear();
    TInfDoc &notas = novo("substituto").CTe.infCTeNorm.infDoc;
    for (int numero = 1; numero <= 2000; ++numero) notas.infNFe.push_back({chaveDeTeste(numero, 55), "", {}, {}, {}});
    for (int numero = 2; numero <= 5; ++numero) novo("substituto", numero).CTe.infCTeNorm.infDoc = notas;
    EXPECT_TRUE(enviar(false).startsWith("Tamanho do XML de Dados superior a 500 Kbytes. Tamanho atual: "));
    EXPECT_EQ(m_sefaz.servicos(), QStringList());
}

// ---- Answers that never came ---------------------------------------------------------------------------------------

TEST_F(Servicos, FindTheDocumentWhoseAnswerGotLost)
{
    m_cte.Configuracoes.WebServices.TimeOut = 1500;
    int numero = 0;
    for (const auto resposta : {Sefaz::Resposta::Perdida, Sefaz::Resposta::Atrasada}) {
        m_sefaz.resposta = resposta;
        m_cte.Conhecimentos.Clear();
        const Conhecimento &documento = novo("rodoviario", ++numero);
        EXPECT_TRUE(m_cte.Enviar("1", false, true));
        EXPECT_TRUE(documento.Confirmado());
        EXPECT_EQ(documento.CTe.procCTe.digVal, documento.CTe.signature.DigestValue);
    }
    EXPECT_EQ(m_sefaz.servicos(), lista("CTeRecepcaoSinc CTeConsultaProtocolo CTeRecepcaoSinc CTeConsultaProtocolo"));
    EXPECT_EQ(arquivos("cte/GERADOS/SemResposta"), QStringList());
}

TEST_F(Servicos, AskBeforeTheySendAgain)
{
    const Clock::Fixed relogio(QDateTime::currentDateTime());
    Message::Script mensagens;
    novo("rodoviario");
    m_sefaz.emProcessamento = 100;
    m_sefaz.foraDoAr = "CTeConsulta";
    EXPECT_EQ(erroDe([&] { m_cte.Enviar("1", false); }), "Lote em processamento");
    EXPECT_TRUE(erroDe([&] { m_cte.Enviar("1", false); }).contains("Erro HTTP: 503"));
    EXPECT_EQ(m_sefaz.servicos().count("CTeRecepcao"), 1) << "nothing goes out while it can't be asked for";
    m_sefaz.foraDoAr.clear();

    // The program was closed, and the bill of lading changed, before it is sent once more.
    TBrCTe depois;
    configurar(depois);
    Conhecimento &mudado = novo(depois, "rodoviario");
    mudado.CTe.compl_.xObs = "OUTRA OBSERVACAO";
    const int antes = int(m_sefaz.servicos().size());
    EXPECT_TRUE(depois.Enviar("2", false));
    EXPECT_EQ(m_sefaz.servicos().mid(antes), lista("CTeRetRecepcao CTeConsultaProtocolo"));
    EXPECT_TRUE(mudado.Confirmado());
    EXPECT_EQ(mudado.CTe.compl_.xObs, exemplo("rodoviario").compl_.xObs) << "what was authorised, not what it is now";
    EXPECT_TRUE(gravado("cte/GERADOS/" + mudado.NumID() + "-cte.xml").contains("<nProt>135230000000001</nProt>"));
    EXPECT_THAT(mensagens.texts().join(u'\n').toStdString(), testing::HasSubstr("já tinha sido autorizado"));
}

TEST_F(Servicos, TakeTheProtocolOfADuplicate)
{
    const Clock::Fixed relogio(QDateTime::currentDateTime());
    Conhecimento &documento = novo("rodoviario");
    m_cte.Enviar("1", false);
    const TProtCTe protocolo = documento.CTe.procCTe;
    for (const bool sincrono : {false, true}) { // another station, which knows nothing of it
        TBrCTe outra;
        configurar(outra);
        outra.Configuracoes.Geral.ValidarDigest = outra.Configuracoes.Arquivos.Salvar = false;
        const Conhecimento &mesmo = novo(outra, "rodoviario");
        EXPECT_TRUE(outra.Enviar("1", false, sincrono));
        EXPECT_EQ(mesmo.CTe.procCTe.nProt, protocolo.nProt);

        outra.Conhecimentos.Clear();
        Conhecimento &diferente = novo(outra, "rodoviario");
        diferente.CTe.compl_.xObs = "OUTRA OBSERVACAO";
        EXPECT_TRUE(erroDe([&] { outra.Enviar("1", false, sincrono); }).startsWith("Duplicidade de CT-e"));
        EXPECT_FALSE(diferente.Confirmado()) << "that protocol is for another content";
    }
}

// ---- Asking --------------------------------------------------------------------------------------------------------

TEST_F(Servicos, GiveALoadedDocumentItsProtocol)
{
    const Clock::Fixed relogio(QDateTime::currentDateTime());
    TCTeConsulta &consulta = m_cte.WebServices.Consulta;
    Conhecimento &documento = novo("rodoviario");
    documento.Assinar();
    const QString assinado = documento.XMLOriginal();
    EXPECT_TRUE(m_cte.Consultar());
    EXPECT_EQ(consulta.Msg(), "CT-e nao consta na base de dados");
    EXPECT_EQ(documento.XMLOriginal(), assinado);

    m_cte.Enviar("1", false);
    const QString autorizado = documento.XMLOriginal();
    m_cte.Conhecimentos.Clear();
    m_cte.Conhecimentos.LoadFromString(assinado, false);
    for (int vez = 1; vez <= 2; ++vez) { // the second time it has one already
        m_cte.Consultar();
        EXPECT_EQ(m_cte.Conhecimentos[0].XMLOriginal(), autorizado);
        EXPECT_EQ(consulta.Protocolo, "135230000000001");
    }
    EXPECT_TRUE(valeNoEsquema(m_sefaz.mensagem("consSitCTe"), "consSitCTe"));

    m_cte.Conhecimentos.Clear();
    m_cte.Configuracoes.Arquivos.Salvar = false;
    novo("rodoviario").CTe.compl_.xObs = "OUTRA OBSERVACAO";
    m_cte.Conhecimentos.Assinar();
    EXPECT_EQ(erroDe([&] { m_cte.Consultar(); }),
              "DigestValue do documento " + m_cte.Conhecimentos[0].NumID() + " não confere.");
    EXPECT_EQ(erroDe([&] { m_cte.Consultar("35 1"); }), "Chave \"35 1\" inválida.");
    EXPECT_EQ(erroDe([&] { m_cte.Consultar(); }), "ERRO: Nenhum CT-e ou Chave Informada!");
}

// ---- Events and numbers --------------------------------------------------------------------------------------------

TEST_F(Servicos, CancelADocumentAndSaveWhatHappenedToIt)
{
    const Clock::Fixed relogio(QDateTime::currentDateTime());
    Conhecimento &documento = novo("rodoviario");
    m_cte.Enviar("1", false);
    const QString chave = documento.NumID(), arquivo = "110111" + chave + "01-procEventoCTe.xml";
    documento.CTe.procCTe.nProt.clear(); // it can be asked for

    TInfEventoCollectionItem &evento = m_cte.EventoCTe.Evento.emplace_back();
    evento.InfEvento.tpEvento = TdfeTpEvento::teCancelamento;
    evento.InfEvento.dhEvento = Clock::now();
    evento.InfEvento.detEvento.xJust = "DIGITADO POR ENGANO";
    EXPECT_TRUE(m_cte.EnviarEvento(9));
    EXPECT_EQ(evento.InfEvento.detEvento.nProt, "135230000000001");
    EXPECT_EQ(evento.RetInfEvento.NomeArquivo, m_pasta.arquivo("cte/CCe/" + arquivo));
    const QString gravadoAoEnviar = gravado("cte/CCe/" + arquivo);
    EXPECT_EQ(gravadoAoEnviar, evento.RetInfEvento.XML);
    EXPECT_TRUE(valeNoEsquema(gravadoAoEnviar, "procEventoCTe"));
    EXPECT_TRUE(arquivos("cte/GERADOS").contains("9-ped-eve.xml"));

    QFile::remove(m_pasta.arquivo("cte/CCe/" + arquivo));
    const TCTeConsulta &consulta = m_cte.WebServices.Consulta;
    m_cte.Consultar({}, true);
    EXPECT_EQ(std::pair(consulta.cStat, consulta.Protocolo), std::pair(101, evento.RetInfEvento.nProt));
    EXPECT_TRUE(valeNoEsquema(gravado("cte/CCe/" + arquivo), "procEventoCTe"));
    EXPECT_TRUE(gravado("cte/GERADOS/" + chave + "-CTeDFe.xml").contains("</procCTe><procEventoCTe"));
    m_cte.Consultar(chave);
    EXPECT_EQ(m_cte.Conhecimentos.Count(), 0u);
    EXPECT_EQ(consulta.cStat, 101);
}

TEST_F(Servicos, SendEachEventByItself)
{
    const auto enviar = [this] { return erroDe([&] { m_cte.EnviarEvento(1); }); };
    std::vector<TInfEventoCollectionItem> &eventos = m_cte.EventoCTe.Evento;
    EXPECT_EQ(enviar(), "ERRO: Nenhum Evento adicionado ao Lote");
    TInfEventoCollectionItem carta;
    carta.InfEvento.tpEvento = TdfeTpEvento::teCCe;
    carta.InfEvento.chCTe = chaveDeTeste(1);
    carta.InfEvento.CNPJ = "11222333000181";
    carta.InfEvento.dhEvento = Clock::now();
    carta.InfEvento.detEvento.infCorrecao = {{"compl", "xObs", "PORTARIA 2", 0}};
    eventos.assign(21, carta);
    EXPECT_EQ(enviar(), "ERRO: Conjunto de Eventos transmitidos (máximo de 20) excedido. Quantidade atual: 21");
    eventos.assign(2, carta);
    eventos[1].InfEvento.nSeqEvento = 2;
    EXPECT_EQ(enviar(), "nenhum erro");
    EXPECT_EQ(m_sefaz.servicos(), lista("RecepcaoEvento RecepcaoEvento"));
    EXPECT_NE(eventos[0].RetInfEvento.nProt, eventos[1].RetInfEvento.nProt);
    EXPECT_TRUE(m_sefaz.ultimo().corpo.startsWith("<?xml version=\"1.0\" encoding=\"UTF-8\"?><soap12:Envelope"));

    m_cte.Configuracoes.WebServices.setUF("MT");
    m_sefaz.recusa = 634;
    EXPECT_EQ(enviar(), "Evento recusado");
    EXPECT_TRUE(m_sefaz.ultimo().corpo.contains("<soap:Envelope")) << "this state knows no other prefix";
    eventos[0].InfEvento.detEvento.infCorrecao.clear();
    EXPECT_TRUE(enviar().startsWith("Falha na validação dos dados do Evento: "));
    eventos[0].InfEvento.tpEvento = TdfeTpEvento::teRegistroPassagem;
    EXPECT_TRUE(enviar().startsWith("Falha na validação dos dados do Evento: "));
    novo("rodoviario").GerarXML();
    EXPECT_EQ(enviar(), "Não existe CTe com a chave [" + chaveDeTeste(1) + "] carregado");
    EXPECT_EQ(m_sefaz.servicos().size(), 3);
}

TEST_F(Servicos, VoidNumbers)
{
    const auto inutilizar = [this](const char *cnpj, const char *motivo, int modelo = 57) {
        return erroDe([&] { m_cte.WebServices.Inutiliza(cnpj, motivo, 2023, modelo, 1, 10, 20); });
    };
    const TCTeInutilizacao &servico = m_cte.WebServices.Inutilizacao;
    EXPECT_EQ(inutilizar("1122233300018", "NUMEROS PULADOS"), "CNPJ: 1122233300018, inválido.");
    EXPECT_EQ(inutilizar("11.222.333/0001-81", "  "),
              "Informar uma Justificativa para Inutilização de numeração do Conhecimento Eletronico");
    EXPECT_TRUE(inutilizar("11.222.333/0001-81", "NUMERO PULADO ").endsWith("deve ter no minimo 15 caracteres"));
    EXPECT_EQ(inutilizar("11.222.333/0001-81", "NUMEROS PULADOS", 58), "Modelo Inválido: 58");

    EXPECT_EQ(inutilizar("11.222.333/0001-81", "NUMEROS PULADOS"), "nenhum erro");
    EXPECT_EQ(servico.Protocolo, "135230000000001");
    EXPECT_TRUE(valeNoEsquema(m_sefaz.mensagem("inutCTe"), "inutCTe"));
    EXPECT_EQ(servico.NomeArquivo,
              m_pasta.arquivo("cte/GERADOS/351122233300018157001000000010000000020-procInutCTe.xml"));
    EXPECT_EQ(QString::fromUtf8(m_pasta.ler("cte/GERADOS/351122233300018157001000000010000000020-procInutCTe.xml")),
              servico.XML_ProcInutCTe);

    m_sefaz.recusa = 682;
    EXPECT_EQ(inutilizar("11222333000181", "NUMEROS PULADOS"), "Inutilizacao recusada");
    EXPECT_FALSE(servico.XML_ProcInutCTe.isEmpty()) << "voided before: the proof is kept all the same";
}
