#include "dfe/ssl.h"

#include "base/clock.h"
#include "base/secret.h"
#include "dfe/excecao.h"
#include "net/https.h"
#include "pasta.h"
#include "servidor.h"

#include <gmock/gmock.h>

#include <csignal>
#include <sys/resource.h>
#include <utime.h>

using testing::HasSubstr;

namespace {

using Resposta = ServidorFiscal::Resposta;

struct Componente
{
    Componente()
    {
        conf.Geral.setSSLLib(TSSLLib::libWinCrypt);
        conf.Certificados.DadosPFX = Autoridade::pfxDaEmpresa();
        conf.Certificados.Senha = QStringLiteral("1234");
    }
    PastaDoPrograma pasta;
    TConfiguracoes conf;
    TDFeSSL ssl{conf};
};

} // namespace

// ---- Certificate --------------------------------------------------------------------------------------------------

TEST(Certificado, TellsWhoseItIs)
{
    const QDateTime hoje = QDateTime::currentDateTime();
    const TDadosCertificado dados = Certificado(Autoridade::pfxDaEmpresa(), "1234").dados();
    EXPECT_EQ(dados.RazaoSocial, "TRANSPORTADORA TRES IRMAOS LTDA");
    EXPECT_EQ(dados.CNPJ, "11222333000181");
    EXPECT_EQ(dados.Certificadora, "AC TESTE");
    EXPECT_TRUE(dados.SubjectName.startsWith("C=BR, O=ICP-Brasil, CN=")) << dados.SubjectName.toStdString();
    EXPECT_EQ(hoje.daysTo(dados.DataVenc), 365);
    EXPECT_EQ(dados.ThumbPrint.size(), 40);
    EXPECT_EQ(dados.Tipo, TSSLTipoCertificado::tpcA1);
}

TEST(Certificado, FindsTheNumberInTheAlternativeNames)
{
    const Autoridade &ac = Autoridade::padrao();
    const QByteArray estranho = ac.pfx(ac.emitir("SEM NUMERO", "otherName:2.16.76.1.3.3;OID:1.2.3.4"), "x");
    EXPECT_EQ(Certificado(estranho, "x").dados().CNPJ, "") << "what is no text is no number";
    const auto cnpj = [&](const QString &nome, const QByteArray &alternativo) {
        return Certificado(ac.pfx(ac.emitir(nome, alternativo), "x"), "x").dados().CNPJ;
    };
    EXPECT_EQ(cnpj("EMPRESA", "otherName:2.16.76.1.3.3;OCTETSTRING:11222333000181"), "11222333000181");
    EXPECT_EQ(cnpj("FULANO", "otherName:2.16.76.1.3.1;OCTETSTRING:0101198012345678909000000000000000"), "12345678909");
    EXPECT_EQ(cnpj("EMPRESA:99999999999999", "DNS:x"), "");
}

TEST(Certificado, OpensOldFilesAndRefusesWrongPasswords)
{
    const Autoridade &ac = Autoridade::padrao();
    const QByteArray antigo = ac.pfx(ac.emitir("EMPRESA ANTIGA"), "senha", true);
    EXPECT_EQ(Certificado(antigo, "senha").dados().RazaoSocial, "EMPRESA ANTIGA");
    for (const QByteArray &senha : {QByteArray("errada"), QByteArray()})
        EXPECT_EQ(erroDe([&] { Certificado(antigo, senha); }),
                  "Erro ao ler informações do certificado.\r\nProvavelmente a senha está errada.");
    EXPECT_THAT(erroDe([&] { Certificado(antigo.left(900), "senha"); }), HasSubstr("está danificado."));
    Autoridade::Emitido semChave = ac.emitir("EMPRESA");
    semChave.chave.reset();
    EXPECT_THAT(erroDe([&] { Certificado(ac.pfx(semChave, "senha"), "senha"); }), HasSubstr("a chave privada"));
}

TEST(Certificado, IsFoundByTheNumberThatTheBranchRecords)
{
    Componente c;
    const QString numero = Certificados::instalar(Autoridade::pfxDaEmpresa(), "1234");
    EXPECT_FALSE(c.pasta.ler("Certificados/" + numero + ".senha").contains("1234"));
    Paths::writeWhole(Paths::real("Certificados/vazio.pfx"), "");
    Paths::writeWhole(Paths::real("Certificados/outro.pfx"), "no certificate");
    EXPECT_EQ(Certificados::instalados().size(), 1u);
    c.conf.Certificados = {};
    c.conf.Certificados.NumeroSerie = ' ' + numero.toLower();
    EXPECT_EQ(c.ssl.DadosCertificado().CNPJ, "11222333000181");
    const QString chave = Paths::real("Chave.conf");
    ASSERT_TRUE(QFile::rename(chave, chave + "-daqui"));
    Secret::encrypt("de outro computador");
    EXPECT_THAT(erroDe([&] { Certificados::abrir(numero); }), HasSubstr("escolha de novo o arquivo do certificado"));
    ASSERT_TRUE(QFile::remove(chave) && QFile::rename(chave + "-daqui", chave));

    c.conf.Certificados.NumeroSerie = "77";
    EXPECT_EQ(erroDe([&] { c.ssl.DadosCertificado(); }), "Certificado de série \"77\" não encontrado.");
    EXPECT_FALSE(c.ssl.CertificadoLido());
    c.conf.Certificados.NumeroSerie.clear();
    EXPECT_EQ(erroDe([&] { c.ssl.DadosCertificado(); }),
              "DadosPFX, ArquivoPFX, URLPFX ou NumeroSerie não especificados.");

    EXPECT_EQ(erroDe([&] { c.ssl.SelecionarCertificado(); }),
              "\"SelecionarCertificado\" não suportado em: TDFeOpenSSL");
    Certificados::escolha() = [&](const QString &) { return numero; };
    EXPECT_EQ(c.ssl.SelecionarCertificado(), numero);
    EXPECT_TRUE(c.ssl.CertificadoLido());
    Certificados::escolha() = nullptr;
}

// The same one under another password, where the disk has room for that, but not for the certificate.
TEST(Certificado, StaysInstalledUntilItIsReplacedWhole)
{
    const Componente c;
    const Autoridade::Emitido certificado = Autoridade::padrao().emitir("TRANSPORTADORA TRES IRMAOS LTDA");
    const QString numero = Certificados::instalar(Autoridade::padrao().pfx(certificado, "1234"), "1234");
    const QByteArray outro = Autoridade::padrao().pfx(certificado, "outra");
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit antes{};
    getrlimit(RLIMIT_FSIZE, &antes);
    const rlimit cheio{rlim_t(outro.size() - 1), antes.rlim_max};
    setrlimit(RLIMIT_FSIZE, &cheio);
    const auto comoEstava = qScopeGuard([&] { setrlimit(RLIMIT_FSIZE, &antes); });
    EXPECT_THAT([&] { Certificados::instalar(outro, "outra"); },
                testing::ThrowsMessage<std::runtime_error>(HasSubstr("não há espaço no disco")));
    EXPECT_TRUE(Certificados::abrir(numero));
}

TEST(Certificado, SignsOnlyForItsCompany)
{
    Componente c;
    c.ssl.ValidarCNPJCertificado("11.222.333/0001-81");
    c.ssl.ValidarCNPJCertificado("11222333000262"); // another branch
    c.ssl.ValidarCNPJCertificado("12345678909");    // a person's document is not compared
    EXPECT_EQ(erroDe([&] { c.ssl.ValidarCNPJCertificado("33000167000101"); }),
              "O CNPJ do documento é diferente do CNPJ do certificado digital.");
    EXPECT_THAT(erroDe([&] { c.ssl.ValidarCNPJCertificado("11222333000182"); }),
                HasSubstr("Erro no CNPJ do documento: "));
}

TEST(Certificado, IsDownloadedWhenTheKeptOneIsAboutToExpire)
{
    Componente c;
    const Autoridade &ac = Autoridade::padrao();
    const char *empresa = "EMPRESA:11222333000181";
    int status = 200;
    QByteArray novo = ac.pfx(ac.emitir(empresa, {}, 100), "1234");
    ServidorFiscal servidor([&](const ServidorFiscal::Pedido &) { return Resposta{status, novo}; });
    c.conf.Certificados.DadosPFX.clear();
    c.conf.Certificados.URLPFX = servidor.url("/empresa.pfx");
    c.conf.Certificados.ArquivoPFX = "empresa.pfx";
    const auto guardar = [&](int dias, int idade) {
        const QString nome = c.pasta.gravar("empresa.pfx", ac.pfx(ac.emitir(empresa, {}, dias), "1234"));
        const time_t quando = time(nullptr) - idade * 86400;
        const utimbuf datas{quando, quando};
        utime(QFile::encodeName(nome).constData(), &datas);
        c.ssl.DescarregarCertificado();
        return c.ssl.DadosCertificado().DataVenc;
    };
    const auto pedidos = [&] { return servidor.pedidos().size(); };
    guardar(16, 1);
    EXPECT_EQ(pedidos(), 0u);
    guardar(15, 0); // tried today already
    EXPECT_EQ(pedidos(), 0u);
    EXPECT_GT(QDateTime::currentDateTime().daysTo(guardar(15, 1)), 90);
    EXPECT_EQ(pedidos(), 1u);
    EXPECT_EQ(c.pasta.ler("empresa.pfx"), novo);
    EXPECT_EQ(servidor.pedidos()[0].cliente, "");

    novo = ac.pfx(ac.emitir("OUTRA:33000167000101"), "1234");
    EXPECT_THAT(erroDe([&] { guardar(3, 1); }), HasSubstr("é diferente do CNPJ atual."));
    status = 404;
    EXPECT_THAT(erroDe([&] { guardar(3, 1); }), HasSubstr("Erro HTTP 404 ao baixar o certificado de https://127"));
    EXPECT_NE(c.pasta.ler("empresa.pfx"), novo);
}

// ---- Digests ------------------------------------------------------------------------------------------------------

TEST(Digest, GivesThePublishedValues)
{
    Componente c;
    EXPECT_EQ(c.ssl.CalcHash("abc", TSSLDgst::dgstSHA1), "A9993E364706816ABA3E25717850C26C9CD0D89D");
    EXPECT_EQ(c.ssl.CalcHash("abc", TSSLDgst::dgstSHA256, TSSLHashOutput::outBase64),
              "ungWv48Bz+pBQUDeXa4iI7ADYaOWF3qctBD/YfIAFa0=");
    EXPECT_EQ(c.ssl.CalcHMAC("what do ya want for nothing?", "Jefe", TSSLDgst::dgstSHA256).toHex(),
              "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843");
    const QByteArray assinado = c.ssl.CalcHash("abc", TSSLDgst::dgstSHA256, TSSLHashOutput::outBinary, true);
    EXPECT_TRUE(c.ssl.ValidarHash("abc", TSSLDgst::dgstSHA256, assinado, true));
    EXPECT_FALSE(c.ssl.ValidarHash("abd", TSSLDgst::dgstSHA256, assinado, true));
    EXPECT_EQ(erroDe([&] { c.ssl.CalcHash("", TSSLDgst::dgstSHA1); }), "Stream vazio");
    EXPECT_EQ(erroDe([&] { c.ssl.CalcHash("abc", TSSLDgst::dgstMD2); }), "Erro ao carregar o digest: md2");
    c.conf.Geral.setSSLLib(TSSLLib::libNone);
    EXPECT_EQ(erroDe([&] { c.ssl.CalcHash("abc", TSSLDgst::dgstSHA1); }),
              "\"CalcHash\" não suportado em: TDFeSSLCryptClass");
}

// ---- Exchanges ----------------------------------------------------------------------------------------------------

TEST(Troca, PresentsTheCompanyAndItsMessage)
{
    Componente c;
    ServidorFiscal::Opcoes opcoes;
    opcoes.exigirCliente = true;
    ServidorFiscal servidor([](const auto &) { return Resposta{200, "<ret>Ação</ret>"}; }, opcoes);
    EXPECT_EQ(c.ssl.Enviar("<a>é</a>", servidor.url("/ws"), "urn:acao"), "<ret>Ação</ret>");
    const ServidorFiscal::Pedido pedido = servidor.pedidos().at(0);
    EXPECT_EQ(pedido.metodo + ' ' + pedido.caminho + ' ' + pedido.corpo, "POST /ws <a>\xc3\xa9</a>");
    EXPECT_EQ(pedido.cliente, "TRANSPORTADORA TRES IRMAOS LTDA:11222333000181");
    for (const char *linha : {"\r\nContent-Type: application/soap+xml; charset=utf-8\r\n",
                              "\r\nSOAPAction: \"urn:acao\"\r\n", "\r\nUser-Agent: Synapse OpenSSL Br/1.0\r\n"})
        EXPECT_THAT(pedido.cabecalhos.toStdString(), HasSubstr(linha));

    c.ssl.UseCertificateHTTP = false;
    EXPECT_THAT(erroDe([&] { c.ssl.Enviar("<a/>", servidor.url(), ""); }), HasSubstr("Erro interno: "));
}

TEST(Troca, ReportsWhatWentWrong)
{
    Componente c;
    Resposta resposta;
    ServidorFiscal servidor([&](const auto &) { return resposta; });
    const auto enviar = [&](const QString &url) { return erroDe([&] { c.ssl.Enviar("<a/>", url, ""); }); };

    resposta = {500, "<falha/>"};
    EXPECT_EQ(enviar(servidor.url()),
              "Erro interno: 0\r\nErro HTTP: 500\r\nURL: " + servidor.url().toStdString() + "\r\n\r\n<falha/>");
    EXPECT_EQ(c.ssl.HTTPResultCode(), 500);
    resposta = {202, ""};
    EXPECT_EQ(enviar(servidor.url()), "nenhum erro");
    resposta = {203, ""};
    EXPECT_THAT(enviar(servidor.url()), HasSubstr("Erro HTTP: 203"));
    resposta = {200, "<metade/>"};
    resposta.quebrada = true;
    EXPECT_THAT(enviar(servidor.url()), HasSubstr("Erro HTTP: 200"));
    EXPECT_NE(c.ssl.InternalErrorCode(), 0);

    resposta = {200, "<ret/>"};
    resposta.atraso = 3000;
    c.conf.WebServices.TimeOut = 200;
    EXPECT_THAT(enviar(servidor.url()), HasSubstr("Erro: 12002 - Tempo esgotado da requisição"));
    c.conf.WebServices.TimeOutPorThread = true;
    ServidorFiscal livre([&](const auto &) { return resposta; }); // the other one still waits
    EXPECT_EQ(enviar(livre.url()), "Timeout - Não foi possível obter a resposta do servidor.");
    c.conf.WebServices.TimeOut = 5000;
    EXPECT_THAT(enviar("https://127.0.0.1:1/"), HasSubstr("Erro: 12029 - A conexão com o servidor falhou"));

    const int mudo = socket(AF_INET, SOCK_STREAM, 0); // takes no connection up: nothing can have reached it
    sockaddr_in endereco{};
    endereco.sin_family = AF_INET;
    socklen_t tamanho = sizeof endereco;
    listen(mudo, 1);
    getsockname(mudo, reinterpret_cast<sockaddr *>(&endereco), &tamanho);
    c.conf.WebServices.TimeOut = 1000;
    EXPECT_THAT(enviar(QString("https://127.0.0.1:%1/").arg(ntohs(endereco.sin_port))), HasSubstr("Erro: 12029"));
    close(mudo);
}

TEST(Troca, LastsAsLongAsSomethingArrives)
{
    Componente c;
    Resposta resposta{200, QByteArray(50000, 'x')};
    resposta.demora = 2500;
    ServidorFiscal servidor([&](const auto &) { return resposta; });
    c.conf.WebServices.TimeOut = 1000;
    EXPECT_EQ(c.ssl.Enviar("<a/>", servidor.url(), "").size(), 50000);
}

TEST(Troca, TalksToNobodyWhoCannotProveHisName)
{
    Componente c;
    const Autoridade falsa("AC FALSA");
    struct
    {
        const char *caso;
        ServidorFiscal::Opcoes opcoes;
    } casos[3] = {{"another authority", {}}, {"another name", {}}, {"old TLS", {}}};
    casos[0].opcoes.autoridade = &falsa;
    casos[1].opcoes.nome = "DNS:outro.servidor";
    casos[2].opcoes.versaoMaxima = TLS1_1_VERSION;
    c.conf.WebServices.SSLType = TSSLType::LT_all;
    for (const auto &caso : casos) {
        ServidorFiscal servidor([](const auto &) { return Resposta{200, "<ret/>"}; }, caso.opcoes);
        EXPECT_THAT(erroDe([&] { c.ssl.Enviar("<segredo/>", servidor.url(), ""); }), HasSubstr("Erro HTTP: 0"))
            << caso.caso;
        EXPECT_TRUE(servidor.pedidos().empty()) << caso.caso;
    }
}

TEST(Troca, SendsADocumentToItsOwnAddressOnlyAndNeverInClear)
{
    Componente c;
    ServidorFiscal outro([](const auto &) { return Resposta{405, ""}; });
    ServidorFiscal servidor(
        [&](const auto &) { return Resposta{307, "", "Location: " + outro.url().toUtf8() + "\r\n"}; });
    EXPECT_THAT(erroDe([&] { c.ssl.Enviar("<a/>", servidor.url(), "", "", "segredo"); }), HasSubstr("Erro HTTP: 405"));
    const ServidorFiscal::Pedido pedido = outro.pedidos().at(0);
    EXPECT_EQ(pedido.metodo + pedido.corpo, "GET");
    EXPECT_FALSE(pedido.cabecalhos.contains("segredo"));

    EXPECT_THAT(erroDe([&] { c.ssl.Enviar("<a/>", servidor.url().replace("https", "http"), ""); }),
                HasSubstr("não é de uma conexão segura"));
}

TEST(Troca, TellsWhereTheRootsBelong)
{
    Componente c;
    ServidorFiscal servidor([](const auto &) { return Resposta{200, "<ret/>"}; });
    const auto enviar = [&] { return erroDe([&] { c.ssl.Enviar("<a/>", servidor.url(), ""); }); };
    QFile::remove(Paths::real("Autoridades.pem"));
    EXPECT_THAT(enviar(), testing::ContainsRegex("12045.*ICP-Brasil.*Autoridades.pem"));
    Paths::writeWhole(Paths::real("Autoridades.pem"), "no certificate");
    EXPECT_THAT(enviar(), testing::ContainsRegex("não puderam ser lidos.*Autoridades.pem"));

    const QByteArray juntas = Autoridade("AC OUTRA").pem().trimmed() + Autoridade::padrao().pem(); // on one line
    Paths::writeWhole(Paths::real("Autoridades.pem"), juntas);
    EXPECT_EQ(enviar(), "nenhum erro");
}

TEST(Troca, AComputerWithTheWrongDateIsToldSo)
{
    Componente c;
    ServidorFiscal servidor([](const auto &) { return Resposta{200, "<ret/>"}; }, {.dias = -1});
    const std::string erro = erroDe([&] { c.ssl.Enviar("<a/>", servidor.url(), ""); });
    EXPECT_THAT(erro, HasSubstr("12045"));
    EXPECT_THAT(erro, HasSubstr("acerte a data dele"));
    EXPECT_THAT(erro, testing::Not(HasSubstr("ICP-Brasil")));
}

TEST(Troca, AVisitKeepsItsCookies)
{
    const PastaDoPrograma pasta;
    ServidorFiscal servidor([](const ServidorFiscal::Pedido &pedido) {
        if (pedido.caminho == "/imagem") return Resposta{200, "png", "Set-Cookie: sessao=7\r\n"};
        return pedido.metodo == "POST" ? Resposta{302, "", "Location: /dados\r\n"} : Resposta{404, "nada"};
    });
    Https visita;
    EXPECT_EQ(visita.get(servidor.url("/imagem")).body, "png");
    visita.setCookie(servidor.url(), "flag=1");
    const Https::Reply resposta = visita.post(servidor.url("/valida"), "cnpj=1", {"Referer: aqui"});
    EXPECT_EQ(QByteArray::number(resposta.status) + resposta.body, "404nada");
    const auto pedidos = servidor.pedidos();
    ASSERT_EQ(pedidos.size(), 3u);
    EXPECT_EQ(pedidos[1].corpo, "cnpj=1");
    for (const char *parte : {"GET /dados ", "sessao=7", "flag=1", "Referer: aqui"})
        EXPECT_THAT(pedidos[2].cabecalhos.toStdString(), HasSubstr(parte));
}

TEST(Troca, CanBeGivenUp)
{
    Componente c;
    Resposta resposta{200, "<ret/>"};
    resposta.atraso = 10000;
    ServidorFiscal servidor([&](const auto &) { return resposta; });
    std::thread outra([&] {
        while (servidor.pedidos().empty()) usleep(1000);
        c.ssl.Abortar();
    });
    c.conf.WebServices.TimeOut = 20000;
    EXPECT_THAT(erroDe([&] { c.ssl.Enviar("<a/>", servidor.url(), ""); }), HasSubstr("A conexão foi abortada"));
    outra.join();
}
