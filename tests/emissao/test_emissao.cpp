// Whatever happens on the wire or the disk: no number is authorised twice, no authorised text is lost or replaced, and
// no document carries a protocol that isn't its own.
#include "familias.h"

#include <QRegularExpression>

#include <atomic>
#include <thread>

namespace {

void semElemento(Sefaz &sefaz, const QString &servico, const QString &elemento) // in the answers of that service
{
    sefaz.aoResponder = [=](const QString &este, QString &resposta) {
        if (este == servico) resposta.remove(QRegularExpression(QString("<%1>[^<]*</%1>").arg(elemento)));
    };
}

std::unique_ptr<Estacao> estacaoDe(const std::string &familia, const char *nome = nullptr)
{
    std::unique_ptr<Estacao> nova;
    if (familia == "cte") nova = std::make_unique<EstacaoDeCTe>();
    else nova = std::make_unique<EstacaoDeMDFe>();
    Sefaz::configurar(nova->componente());
    nova->componente().Configuracoes.Geral.ValidarDigest = false; // as the program has it
    if (nome) nova->componente().Configuracoes.Arquivos.setPathSalvar(nome);
    return nova;
}

class Emissao : public testing::TestWithParam<std::string>, protected ComSefaz
{
protected:
    QString enviar(bool sincrono = false)
    {
        return erroDe([&] { return dfe->Enviar(1, true, sincrono); });
    }
    QString enviarEvento()
    {
        return erroDe([&] { return dfe->EnviarEvento(1); });
    }
    void reabrir(const char *outraPasta = nullptr) // the program was closed; or another station
    {
        estacao = estacaoDe(GetParam(), outraPasta);
        dfe = &estacao->componente();
        sefaz.esquecerPedidos();
    }
    TDocumentoEmitido &documento() { return *dfe->Documentos().front(); }
    QString arquivo() { return documento().CalcularNomeArquivoCompleto(); }
    QStringList semResposta()
    {
        return QDir(dfe->Configuracoes.Arquivos.PathSalvar() + "SemResposta").entryList(QDir::Files);
    }
    const TRetInfEvento &registro() { return dfe->Servicos().EnvEvento.EventoRetorno.retEvento.at(0); }
    bool oficial(const QString &xml, const char *esquema)
    {
        const auto vale = ComSefaz::oficial(xml, GetParam().c_str(), QString(esquema) + dfe->Familia().nome);
        EXPECT_TRUE(vale);
        return vale;
    }

    // All that the program relies on after a sending.
    void estaAutorizado()
    {
        const QString chave = documento().NumID(), nProt = sefaz.protocolo(chave);
        ASSERT_FALSE(nProt.isEmpty());
        EXPECT_TRUE(documento().Confirmado());
        EXPECT_EQ(documento().protocolo().nProt, nProt);
        const TDFeRetRecepcao &retorno = dfe->Servicos().Retorno;
        EXPECT_EQ(std::tuple(retorno.Protocolo, retorno.ChaveDFe, retorno.cStat),
                  std::tuple(nProt, chave, documento().cStat()));
        EXPECT_EQ(lido(arquivo()), documento().XMLOriginal());
        EXPECT_THAT(lido(arquivo()), Diz(nProt));
        EXPECT_TRUE(documento().VerificarAssinatura());
    }

    const TdfeTipoEmissao contingencia =
        GetParam() == "cte" ? TdfeTipoEmissao::teSVCRS : TdfeTipoEmissao::teContingencia;
    std::unique_ptr<Estacao> estacao = estacaoDe(GetParam());
    TEmissorDFe *dfe = &estacao->componente();
};

INSTANTIATE_TEST_SUITE_P(, Emissao, testing::Values("cte", "mdfe"), [](auto info) { return info.param; });

} // namespace

// ---- Sending -------------------------------------------------------------------------------------------------------

TEST_P(Emissao, SendsABatchAndFetchesItsResult)
{
    const QDateTime inicio = Clock::now();
    std::vector<TStatusDFe> ocupado;
    dfe->OnStatusChange = [&](TBrDFe &) { ocupado.push_back(dfe->Atividade()); };
    sefaz.fila = 2;
    estacao->novo({});
    ASSERT_EQ(enviar(), "");
    estaAutorizado();
    EXPECT_EQ(sefaz.pedidos(), "Recepcao RetRecepcao RetRecepcao RetRecepcao");
    EXPECT_EQ(inicio.msecsTo(Clock::now()), 2000) << "a second before each question that is repeated";
    using enum TStatusDFe;
    EXPECT_THAT(ocupado, testing::ElementsAre(stRecepcao, stIdle, stRetRecepcao, stIdle));
    oficial(sefaz.mensagem("envi" + dfe->Familia().nome, 0), "envi");
    oficial(sefaz.mensagem("consReci" + dfe->Familia().nome), "consReci");
    oficial(lido(arquivo()), "proc");
    EXPECT_THAT(semResposta(), testing::IsEmpty());

    sefaz.esquecerPedidos();
    EXPECT_EQ(enviar(), "");
    estaAutorizado();
    EXPECT_EQ(sefaz.pedidos(), "") << "what is authorised never goes out again";
    dfe->Configuracoes.WebServices.Ambiente = TdfeTipoAmbiente::taProducao;
    EXPECT_THAT(enviar(), Diz("Ambiente do XML (tpAmb) é diferente"));
    estacao->novo({});
    EXPECT_EQ(enviar(), "") << "the trial of a number doesn't stand in the way of the real one";
    EXPECT_EQ(documento().protocolo().tpAmb, TdfeTipoAmbiente::taProducao);
}

// Attempts at one number, with the program closed between them.
TEST_P(Emissao, EndsWithOneAuthorisationWhateverGoesWrong)
{
    using S = Sefaz;
    struct Tentativa
    {
        void (*como)(S &);
        const char *pedidos, *erro;
    };
    struct Caso
    {
        const char *nome;
        std::vector<Tentativa> tentativas; // from the second on the content is changed
        bool valeOPrimeiro;
    };
    const auto normal = [](S &) {};
    const auto semNoticia = [](S &s) { s.falha = {{"Recepcao", S::Perdida}, {"ConsultaProtocolo", S::ForaDoAr}}; };
    const Tentativa perdida{semNoticia, "Recepcao ConsultaProtocolo", "Erro interno"};
    const Tentativa achada{normal, "ConsultaProtocolo", ""};
    const Caso casos[] = {
        {"answer lost", {{[](S &s) { s.falha["Recepcao"] = S::Perdida; }, "Recepcao ConsultaProtocolo", ""}}, true},
        {"result lost",
         {{[](S &s) { s.falha["RetRecepcao"] = S::Perdida; }, "Recepcao RetRecepcao RetRecepcao ConsultaProtocolo",
           ""}},
         true},
        {"answer lost, authorised late",
         {{[](S &s) { s.falha["Recepcao"] = S::Perdida, s.status = 150; }, "Recepcao ConsultaProtocolo", ""}},
         true},
        {"no news until later", {perdida, achada}, true},
        {"the query is stopped",
         {perdida, {[](S &s) { s.responde["*"] = 108; }, "ConsultaProtocolo", "Servico paralisado"}, achada},
         true},
        {"an answer without a status",
         {{[](S &s) { semElemento(s, "Recepcao", "cStat"); }, "Recepcao ConsultaProtocolo", ""}},
         true},
        {"a protocol without a digest",
         {perdida, {[](S &s) { semElemento(s, "ConsultaProtocolo", "digVal"); }, "ConsultaProtocolo", ""}},
         true},
        {"the receipt knows before the query does",
         {{[](S &s) { s.falha = {{"Recepcao", S::Nenhuma}, {"*", S::ForaDoAr}}; },
           "Recepcao RetRecepcao RetRecepcao ConsultaProtocolo", "Erro HTTP: 503"},
          {[](S &s) { s.responde["ConsultaProtocolo"] = 217; }, "RetRecepcao ConsultaProtocolo", ""}},
         true},
        {"never arrived",
         {{[](S &s) { s.falha["Recepcao"] = S::ForaDoAr; }, "Recepcao ConsultaProtocolo", "Erro HTTP: 503"},
          {normal, "ConsultaProtocolo Recepcao RetRecepcao", ""}},
         false},
        {"refused",
         {{[](S &s) { s.status = 225; }, "Recepcao RetRecepcao", "->225-Recusado\r\n"},
          {[](S &s) { s.responde["*"] = 108; }, "Recepcao", "Servico paralisado"},
          {normal, "Recepcao RetRecepcao", ""}},
         false},
    };
    int numero = 0;
    for (const Caso &caso : casos) {
        SCOPED_TRACE(caso.nome);
        ++numero;
        for (const Tentativa &tentativa : caso.tentativas) {
            if (&tentativa != &caso.tentativas.front()) reabrir();
            sefaz.esquecerPedidos();
            sefaz.normalizar();
            tentativa.como(sefaz);
            estacao->novo({.numero = numero, .mudado = &tentativa != &caso.tentativas.front()});
            const QString erro = enviar();
            EXPECT_TRUE(*tentativa.erro ? erro.contains(tentativa.erro) : erro.isEmpty()) << qPrintable(erro);
            EXPECT_EQ(sefaz.pedidos(), tentativa.pedidos);
        }
        estaAutorizado();
        EXPECT_EQ(sefaz.autorizados().size(), numero);
        EXPECT_EQ(estacao->mudado(), !caso.valeOPrimeiro) << "the model is what was authorised, and no mixture";
        EXPECT_EQ(disse.last().contains("já tinha sido autorizado"), caso.valeOPrimeiro && caso.tentativas.size() > 1);
        EXPECT_THAT(semResposta(), testing::IsEmpty());
        disse.clear();
    }
}

TEST_P(Emissao, WaitsForABatchThatIsStillQueued)
{
    sefaz.fila = 100;
    estacao->novo({});
    EXPECT_EQ(enviar(), "Lote em processamento");
    reabrir();
    estacao->novo({});
    EXPECT_EQ(enviar(), "Lote em processamento");
    EXPECT_EQ(sefaz.pedidos(), "RetRecepcao ConsultaProtocolo") << "217 says nothing of a batch in the queue";
    sefaz.normalizar();
    EXPECT_EQ(enviar(), "");
    estaAutorizado();
}

TEST_P(Emissao, ARefusedRepeatLeavesTheFirstSendingInDoubt)
{
    sefaz.fila = 1; // the batch waits, and nobody has its receipt
    sefaz.falha["Recepcao"] = Sefaz::Perdida;
    estacao->novo({});
    EXPECT_THAT(enviar(), Diz("Erro interno"));
    sefaz.falha.clear();
    sefaz.responde["Recepcao"] = 656;
    EXPECT_EQ(enviar(), "Recusado");

    sefaz.normalizar();
    estacao->novo({.mudado = true});
    EXPECT_EQ(enviar(), "");
    estaAutorizado();
    EXPECT_FALSE(estacao->mudado());
}

TEST_P(Emissao, FindsTheNumberUnderTheKeyThatItWentOutWith)
{
    sefaz.falha = {{"Recepcao", Sefaz::Perdida}, {"*", Sefaz::ForaDoAr}};
    estacao->novo({});
    EXPECT_NE(enviar(), "");
    const QString primeira = documento().NumID();

    reabrir();
    dfe->Configuracoes.Geral.FormaEmissao = contingencia;
    estacao->novo({.codigo = 55501234, .emissao = contingencia}).GravarXML();
    disse.answer(Message::Answer::No);
    EXPECT_EQ(enviar(), "falso");
    EXPECT_THAT(disse.last(), Diz(primeira));
    EXPECT_EQ(sefaz.pedidos(), "ConsultaProtocolo") << "asked of the authority that it went to";

    sefaz.normalizar();
    disse.clear();
    dfe->Consultar();
    EXPECT_THAT(disse.last(), Diz(primeira)) << "that the new key is unknown doesn't mean the number was never sent";
    EXPECT_EQ(enviar(), "");
    EXPECT_THAT(disse.last(), Diz("o motorista precisa da nova impressão"));
    EXPECT_EQ(documento().NumID(), primeira);
    EXPECT_EQ(documento().NomeArq, arquivo());
    estaAutorizado();
    EXPECT_EQ(sefaz.autorizados().size(), 1);
}

// The program stopped before it could note the protocol, and meanwhile the way of issue has changed.
TEST_P(Emissao, FindsTheFileOfANumberThatWasIssuedInAnotherWay)
{
    estacao->novo({});
    enviar();
    reabrir();
    estacao->novo({.emissao = dfe->Configuracoes.Geral.FormaEmissao = contingencia});
    EXPECT_EQ(enviar(), "");
    EXPECT_EQ(sefaz.autorizados(), QStringList(documento().NumID()));
    estaAutorizado();
}

TEST_P(Emissao, DoesNotDoubtWhatNeverLeft)
{
    dfe->OnTransmit = [](auto...) { return TBrDFe::Transmissao{{}, 0, 12029}; }; // no connection
    estacao->novo({});
    EXPECT_THAT(enviar(), Diz("Erro ao Transmitir"));
    EXPECT_THAT(semResposta(), testing::IsEmpty());
}

TEST_P(Emissao, TakesTheProtocolOfADuplicateOnlyForTheSameText)
{
    estacao->novo({});
    enviar();
    for (const bool sincrono : {false, true}) {
        reabrir(sincrono ? "estacao2" : "estacao3");
        estacao->novo({.mudado = true});
        for (int vez = 1; vez <= 2; ++vez) EXPECT_THAT(enviar(sincrono), Diz("Duplicidade"));
        EXPECT_FALSE(documento().Definitivo());
        estacao->novo({});
        EXPECT_EQ(enviar(sincrono), "");
        estaAutorizado();
    }
}

TEST_P(Emissao, NeverReportsACancelledOrDeniedDocumentAsSent)
{
    sefaz.falha = {{"Recepcao", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
    estacao->novo({});
    enviar();
    sefaz.normalizar();
    sefaz.cancelar(documento().NumID());
    for (int vez = 1; vez <= 2; ++vez) {
        estacao->novo({});
        EXPECT_EQ(enviar(), "Cancelamento homologado");
        EXPECT_FALSE(documento().Confirmado());
    }

    sefaz.status = 110;
    sefaz.esquecerPedidos();
    for (int vez = 1; vez <= 2; ++vez) {
        estacao->novo({.numero = 2});
        EXPECT_THAT(enviar(), Diz("Uso denegado"));
        EXPECT_THAT(lido(arquivo()), Diz("<cStat>110<"));
    }
    EXPECT_EQ(sefaz.pedidos(), "Recepcao RetRecepcao");
}

TEST_P(Emissao, IsFalseWhenTheLogTakesTheRefusal)
{
    dfe->OnGerarLog = [](const QString &, bool &tratado) { tratado = true; };
    estacao->novo({});
    sefaz.responde["Recepcao"] = 108;
    EXPECT_EQ(enviar(), "falso");
    EXPECT_EQ(sefaz.pedidos(), "Recepcao");
    sefaz.responde.clear();
    sefaz.falha["Recepcao"] = Sefaz::Perdida;
    EXPECT_EQ(enviar(), "");
    estaAutorizado();
}

// ---- Files ---------------------------------------------------------------------------------------------------------

TEST_P(Emissao, NeverReplacesAnAuthorisedFile)
{
    estacao->impressorQueFalha();
    estacao->novo({});
    EXPECT_EQ(enviar(), "");
    EXPECT_THAT(disse.last(), Diz("foi autorizado, mas não foi impresso.\n\nSem papel"));
    const QString autorizado = lido(arquivo());

    reabrir();
    EXPECT_THAT(erroDe([&] { return estacao->novo({.mudado = true}).GravarXML(); }), Diz("não é substituído"));
    EXPECT_EQ(enviar(), "");
    EXPECT_THAT(disse.last(), Diz("já tinha sido autorizado"));
    EXPECT_FALSE(estacao->mudado());
    estaAutorizado();
    EXPECT_EQ(lido(arquivo()), autorizado);
    EXPECT_EQ(sefaz.pedidos(), "");
}

TEST_P(Emissao, KeepsWhatWasGrantedWhenItsFileCannotBeWritten)
{
    const QString impossivel = pasta.gravar("arquivo", "") + "/pasta";
    TArquivosConf &arquivos = dfe->Configuracoes.Arquivos;
    arquivos.SalvarApenasDFeProcessados = true;
    arquivos.PathDFe = arquivos.PathEvento = impossivel;
    estacao->novo({});
    EXPECT_EQ(enviar(), "");
    EXPECT_TRUE(documento().Confirmado());
    EXPECT_THAT(disse.last(), Diz(sefaz.protocolo(documento().NumID()) + ", mas o seu arquivo não foi gravado"));
    EXPECT_EQ(semResposta().size(), 1) << "its text stays until it is saved";

    estacao->evento(teCancelamento, "DIGITADO POR ENGANO");
    EXPECT_EQ(enviarEvento(), "");
    EXPECT_THAT(disse.last(), Diz(registro().nProt + ", mas o seu arquivo não foi gravado"));
    EXPECT_EQ(dfe->Eventos().item(0).RetInfEvento.nProt, "135230000000002");
}

TEST_P(Emissao, TakesNoPathFromTheServer)
{
    sefaz.aoResponder = [this](const QString &, QString &resposta) {
        resposta.replace("<nRec>", "<nRec>" + pasta.arquivo("fora/"));
    };
    estacao->novo({});
    enviar();
    EXPECT_FALSE(QFile::exists(pasta.arquivo("fora")));
}

TEST_P(Emissao, NamesTheSchemaThatIsMissing)
{
    pasta.gravar("outro.xsd", "");
    dfe->Configuracoes.Arquivos.setPathSchemas(pasta.arquivo(""));
    estacao->novo({});
    EXPECT_THAT(enviar(), Diz("ModalRodoviario_v3.00.xsd"));
}

// ---- Asking --------------------------------------------------------------------------------------------------------

TEST_P(Emissao, AQueryGivesTheProtocolOnlyToTheTextThatWasAuthorised)
{
    estacao->novo({.numero = 2}).Assinar();
    const QString outro = documento().XMLOriginal();
    estacao->novo({}).Assinar();
    const QString assinado = documento().XMLOriginal();
    EXPECT_TRUE(dfe->Consultar());
    EXPECT_EQ(dfe->Servicos().Consulta.cStat, 217);
    oficial(sefaz.mensagem("consSit" + dfe->Familia().nome), "consSit");
    enviar();
    const QString autorizado = documento().XMLOriginal();

    reabrir("estacao2");
    for (const bool assinar : {false, true}) {
        estacao->novo({.mudado = true}).GerarXML();
        if (assinar) documento().Assinar();
        const QString antes = documento().XMLOriginal();
        dfe->Consultar();
        EXPECT_EQ(dfe->Servicos().Consulta.Protocolo, "135230000000001");
        EXPECT_EQ(std::pair(documento().XMLOriginal(), documento().cStat()), std::pair(antes, 0));
        EXPECT_THAT(disse.last(), Diz("com outro conteúdo"));
    }
    dfe->Configuracoes.Geral.ValidarDigest = true;
    EXPECT_THAT(erroDe([&] { return dfe->Consultar(); }), Diz("DigestValue do documento"));

    const QString retocado = QString(assinado).replace("</xNome>", " ME</xNome>"); // under the signature that it had
    estacao->carregar(pasta.gravar("retocado.xml", retocado.toUtf8()));
    EXPECT_THAT(erroDe([&] { return dfe->Consultar(); }), Diz("DigestValue do documento"));

    const QString evento = "<procEvento><nProt>135230000000002</nProt></procEvento>";
    const QString sozinho = pasta.gravar("um.xml", assinado.toUtf8());
    const QString varios = pasta.gravar("dois.xml", QString(assinado + outro).toUtf8());
    const QString misto = pasta.gravar("misto.xml", QString(assinado + evento).toUtf8());
    for (const QString &origem : {sozinho, varios, misto, sozinho}) { // the last time it has its protocol already
        estacao->carregar(origem);
        dfe->Consultar();
        EXPECT_EQ(lido(arquivo()), autorizado);
    }
    EXPECT_EQ(lido(sozinho), autorizado);
    EXPECT_EQ(lido(varios), assinado + outro);
    EXPECT_EQ(lido(misto), assinado + evento);
}

TEST_P(Emissao, AnAnswerAboutAnotherDocumentChangesNothing)
{
    QString daOutra;
    estacao->novo({});
    enviar();
    sefaz.aoResponder = [&](const QString &, QString &resposta) {
        if (daOutra.isEmpty()) daOutra = resposta;
    };
    dfe->Consultar();
    sefaz.falha = {{"Recepcao", Sefaz::Perdida}, {"*", Sefaz::ForaDoAr}};
    estacao->novo({.numero = 2});
    enviar();
    const QStringList emDuvida = semResposta();
    EXPECT_EQ(emDuvida.size(), 1);

    sefaz.falha.clear();
    sefaz.aoResponder = [&](const QString &servico, QString &resposta) {
        if (servico == u"ConsultaProtocolo") resposta = daOutra;
    };
    EXPECT_THAT(enviar(), Diz("sobre outro documento"));
    EXPECT_EQ(semResposta(), emDuvida);
    sefaz.normalizar();
    EXPECT_EQ(enviar(), "");
    estaAutorizado();
    EXPECT_EQ(sefaz.autorizados().size(), 2);
}

TEST_P(Emissao, TakesNoProtocolThatAFileHasForAnotherKey)
{
    estacao->novo({});
    enviar();
    const QString ch = "<ch" + dfe->Familia().nome + ">", chave = documento().NumID();
    const QString trocado = lido(arquivo()).replace(ch + chave, ch + chaveDeTeste(9));
    EXPECT_EQ(estacao->carregar(pasta.gravar("trocado.xml", trocado.toUtf8())).protocolo(), TProtDFe());
}

TEST_P(Emissao, WrittenAnewADocumentKeepsItsProtocolOnlyWhileItSaysTheSame)
{
    estacao->novo({});
    enviar();
    EXPECT_THAT(documento().GerarXML(), Diz(sefaz.protocolo(documento().NumID())));
    EXPECT_TRUE(documento().VerificarAssinatura());
    estacao->mudar();
    EXPECT_THAT(documento().GerarXML(), testing::Not(testing::AnyOf(Diz("<nProt>"), Diz("<Signature"))));
    EXPECT_FALSE(documento().Confirmado());
}

// ---- Events --------------------------------------------------------------------------------------------------------

TEST_P(Emissao, CancelsAndSavesWhatHappened)
{
    estacao->novo({});
    enviar();
    const QString autorizado = lido(arquivo());
    documento().protocolo().nProt.clear(); // it can be asked for
    estacao->evento(teCancelamento, "DIGITADO POR ENGANO");
    ASSERT_EQ(enviarEvento(), "");
    const TRetInfEvento cancelamento = dfe->Eventos().item(0).RetInfEvento;
    EXPECT_TRUE(cancelamento.NomeArquivo.endsWith("/110111" + documento().NumID() + "01-procEvento"
                                                  + dfe->Familia().nome + ".xml"));
    EXPECT_EQ(lido(cancelamento.NomeArquivo), cancelamento.XML);
    oficial(cancelamento.XML, "procEvento");

    QFile::remove(cancelamento.NomeArquivo);
    dfe->Consultar({}, true);
    EXPECT_EQ(dfe->Servicos().Consulta.Protocolo, cancelamento.nProt);
    EXPECT_TRUE(documento().Cancelado());
    EXPECT_EQ(lido(cancelamento.NomeArquivo), cancelamento.XML);
    EXPECT_EQ(lido(arquivo()), autorizado);
}

TEST_P(Emissao, FindsAnEventWhoseAnswerGotLost)
{
    estacao->novo({});
    enviar();
    sefaz.falha["RecepcaoEvento"] = Sefaz::Perdida;
    estacao->evento(estacao->repetivel(), "O PRIMEIRO");
    EXPECT_EQ(enviarEvento(), "");
    EXPECT_EQ(registro().nProt, "135230000000002");
    sefaz.normalizar();
    estacao->evento(estacao->repetivel(), "OUTRO COM O MESMO NUMERO");
    EXPECT_EQ(enviarEvento(), "Rejeicao: Duplicidade de evento") << "that protocol is another event's";

    sefaz.falha = {{"RecepcaoEvento", Sefaz::Perdida}, {"ConsultaProtocolo", Sefaz::ForaDoAr}};
    estacao->evento(teCancelamento, "DIGITADO POR ENGANO");
    EXPECT_THAT(enviarEvento(), Diz("Erro interno"));
    sefaz.normalizar();
    estacao->evento(teCancelamento, "A MESMA RAZAO, EM OUTRAS PALAVRAS");
    EXPECT_EQ(enviarEvento(), "");
    EXPECT_EQ(registro().nProt, "135230000000003");
    EXPECT_THAT(lido(registro().NomeArquivo), Diz("DIGITADO POR ENGANO"));
    oficial(lido(registro().NomeArquivo), "procEvento");
}

// ---- Waiting -------------------------------------------------------------------------------------------------------

TEST_P(Emissao, WaitsBesideTheCallersThreadAndCanBeGivenUp)
{
    bool desistir = true;
    dfe->OnEspera = [&](const TBrDFe::Trabalho &trabalho) {
        std::exception_ptr erro;
        std::atomic_bool terminou = false;
        std::jthread aoLado([&](std::stop_token parar) {
            try {
                trabalho(parar);
            } catch (...) {
                erro = std::current_exception();
            }
            terminou = true;
        });
        for (; desistir && !terminou; std::this_thread::yield()) { // once the authority has it
            const std::lock_guard guarda(sefaz.trava);
            if (!sefaz.autorizados().isEmpty()) desistir = !aoLado.request_stop();
        }
        aoLado.join();
        if (erro) std::rethrow_exception(erro);
    };
    dfe->OnGerarLog = [aqui = std::this_thread::get_id()](const QString &, bool &) {
        EXPECT_EQ(std::this_thread::get_id(), aqui);
    };
    sefaz.falha["Recepcao"] = Sefaz::Atrasada;
    estacao->novo({});
    EXPECT_EQ(enviar(), "A espera pela SEFAZ foi interrompida.");
    EXPECT_EQ(sefaz.pedidos(), "Recepcao");
    EXPECT_EQ(enviar(), "");
    EXPECT_EQ(sefaz.pedidos(), "Recepcao ConsultaProtocolo");
    estaAutorizado();
}
