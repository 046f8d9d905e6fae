// What a program folder needs in order to work with this authority: its addresses and root certificate, a certificate
// of the company, and schemas.
#include "sefaz.h"

#include "cte/proc.h"
#include "dfe/certificados.h"
#include "dfe/emissao/regras.h"
#include "dfe/servidor.h"
#include "folders.h"
#include "mdfe/familia.h"

#include <QTemporaryDir>

namespace {

// Each under the name that the tables have for it.
QString enderecos(const QString &url, const QString &familia, const QStringList &servicos)
{
    QString linhas;
    for (const QString &servico : servicos) {
        const QString nome = servico.startsWith(familia, Qt::CaseInsensitive) ? servico.mid(familia.size()) : servico;
        linhas += servico + u'=' + url + nome + u'\n';
    }
    return linhas + "URL-QRCode=https://fazenda.exemplo.gov.br/qrcode\nURL-Consulta" + familia
           + "=https://fazenda.exemplo.gov.br/consulta\n";
}

void gravarTabela(const QString &servidor, const QString &familia, const QStringList &modelos,
                  const QStringList &servicos)
{
    const QString url = servidor + familia + u'/';
    QString tabela =
        "[Estado]\n" + enderecos(url, familia, servicos) + "[SVC]\n" + enderecos(url + "SVC/", familia, servicos);
    QStringList autorizadores = {"AN", "SVC-RS", "SVC-SP"};
    for (int cUF = 11; cUF <= 53; ++cUF)
        if (CodigoUFValido(cUF)) autorizadores << SiglaUFDeCodigo(cUF);
    for (const QString &modelo : modelos)
        for (const QString &quem : autorizadores)
            tabela += QString("[%1_%2_P]\nUsar=%3\n[%1_%2_H]\nUsar=%3\n")
                          .arg(modelo, quem, quem.startsWith("SVC") ? "SVC" : "Estado");
    Paths::writeWhole(Paths::real("Br" + familia + "Servicos.ini"), tabela.toUtf8());
}

// A schema for everything that the family validates, each of which takes its element with any content.
void gravarSubstitutos(const QDir &pasta, const TFamiliaDFe &familia, const TRegrasDeEmissao &regras)
{
    const auto gravar = [&](const QString &schema, const QString &elemento) {
        const QString texto = QString("<!-- Para testes: aceita qualquer conteúdo. -->\n"
                                      "<schema xmlns=\"http://www.w3.org/2001/XMLSchema\" targetNamespace=\"%1\">"
                                      "<element name=\"%2\"/></schema>\n")
                                  .arg(familia.espaco, elemento);
        Paths::writeWhole(pasta.filePath(schema + "_v3.00.xsd"), texto.toUtf8());
    };
    pasta.mkpath(".");
    for (const auto &modelo : familia.modelos) gravar(modelo.elemento, modelo.elemento);
    for (const auto &modal : regras.modais) gravar(modal.schema, modal.elemento);
    for (const auto &evento : regras.eventos) gravar(evento.schema, evento.elemento);
    gravar("evento" + familia.nome, "evento" + familia.nome);
}

} // namespace

QString Sefaz::esquemas(const QString &familia)
{
    const QString oficiais = inSchemas(familia);
    if (QFileInfo(oficiais).isDir()) return QDir(oficiais).canonicalPath();
    static const QTemporaryDir substitutos;
    if (QDir(substitutos.path()).isEmpty()) {
        gravarSubstitutos(substitutos.filePath("cte"), cte::familia(), cte::regras());
        gravarSubstitutos(substitutos.filePath("mdfe"), mdfe::familia(), mdfe::regras());
    }
    return substitutos.filePath(familia);
}

void Sefaz::instalar() const
{
    Paths::writeWhole(Paths::real("Autoridades.pem"), Autoridade::padrao().pem());
    const QString servidor = m_servidor->url("/");
    gravarTabela(servidor, "CTe", {"CTe", "CTeOS", "GTVe"},
                 {"CTeRecepcao", "CTeRecepcaoSinc", "CTeRecepcaoOS", "CTeRecepcaoGTVe", "CTeRetRecepcao",
                  "CTeConsultaProtocolo", "CTeInutilizacao", "RecepcaoEvento"});
    gravarTabela(servidor, "MDFe", {"MDFe"},
                 {"MDFeRecepcao", "MDFeRecepcaoSinc", "MDFeRetRecepcao", "MDFeConsultaProtocolo", "RecepcaoEvento",
                  "MDFeStatusServico", "MDFeConsNaoEnc", "MDFeDistDFeInt"});
    gravarTabela(servidor, "NFe", {"NFe"}, {"NFeDistribuicaoDFe", "NfeConsultaCadastro"});

    for (const QString familia : {"cte", "mdfe"}) { // schemas that the installation has stay
        const QDir origem(esquemas(familia)), destino(Paths::real(familia + "/Schemas"));
        if (!destino.isEmpty(QDir::Files)) continue;
        destino.mkpath(".");
        for (const QString &nome : origem.entryList(QDir::Files))
            QFile::copy(origem.filePath(nome), destino.filePath(nome));
    }
}

QString Sefaz::instalarCertificado(const QString &cnpj)
{
    static std::map<QString, QByteArray> emitidos; // keys take their time
    QByteArray &pfx = emitidos[cnpj];
    const Autoridade &autoridade = Autoridade::padrao();
    if (pfx.isEmpty())
        pfx = autoridade.pfx(autoridade.emitir("TRANSPORTADORA DE TESTE LTDA:" + cnpj, {}, 3000), "1234");
    return Certificados::instalar(pfx, "1234");
}

void Sefaz::configurar(TBrDFe &componente)
{
    TConfiguracoes &conf = componente.Configuracoes;
    const QString familia = componente.Familia().nome.toLower();
    conf.Certificados.DadosPFX = Autoridade::pfxDaEmpresa();
    conf.Certificados.Senha = QString("1234");
    conf.Geral.setSSLLib(TSSLLib::libOpenSSL);
    conf.Arquivos.setPathSalvar(familia + "\\GERADOS\\");
    conf.Arquivos.setPathSchemas(esquemas(familia));
}
