#include "dfe/certificados.h"

#include "base/paths.h"
#include "base/secret.h"
#include "base/wholefile.h"
#include "dfe/excecao.h"

#include <QDir>
#include <QScopeGuard>

namespace {

QString arquivo(const QString &numeroSerie, const char *tipo)
{
    return Paths::real(QStringLiteral("Certificados/")) + Paths::fileName(numeroSerie) + QLatin1String(tipo);
}

QByteArray ler(const QString &caminho)
{
    QFile file(caminho);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// The key of the stored passwords may have come to this computer after its certificate was installed.
QString senhaDe(const QString &numeroSerie)
try {
    return Secret::decrypt(QString::fromUtf8(ler(arquivo(numeroSerie, ".senha"))));
} catch (const Secret::ForeignKey &) {
    throw EBrDFeException(
        QStringLiteral("O certificado digital %1 foi instalado com outro arquivo Chave.conf.\n"
                       "Copie-o de onde isso foi feito ou, no cadastro de filiais, escolha de novo o arquivo do "
                       "certificado (.pfx).")
            .arg(numeroSerie));
}

} // namespace

QString Certificados::instalar(const QByteArray &pfx, const QString &senha)
{
    const QString numeroSerie = Certificado(pfx, senha.toUtf8()).dados().NumeroSerie;
    QDir().mkpath(Paths::real(QStringLiteral("Certificados")));
    const std::pair<QString, QByteArray> arquivos[] = {
        {arquivo(numeroSerie, ".senha"), Secret::encrypt(senha).toUtf8()}, {arquivo(numeroSerie, ".pfx"), pfx}};
    const QString novo = QStringLiteral(".novo");
    const auto limpar = [&] {
        for (const auto &[nome, conteudo] : arquivos) QFile::remove(nome + novo);
    };
    limpar();
    const auto depois = qScopeGuard(limpar);
    // One that is installed already stays as it is until both are whole.
    for (const auto &[nome, conteudo] : arquivos) Secret::createPrivateFile(nome + novo, conteudo);
    for (const auto &[nome, conteudo] : arquivos) WholeFile::replace(nome, nome + novo);
    return numeroSerie;
}

std::shared_ptr<const Certificado> Certificados::abrir(const QString &numeroSerie)
{
    const QByteArray pfx = ler(arquivo(numeroSerie, ".pfx"));
    if (pfx.isEmpty()) return nullptr;
    return std::make_shared<const Certificado>(pfx, senhaDe(numeroSerie).toUtf8());
}

std::vector<TDadosCertificado> Certificados::instalados()
{
    std::vector<TDadosCertificado> lista;
    const QDir pasta(Paths::real(QStringLiteral("Certificados")));
    for (const QString &nome : pasta.entryList({QStringLiteral("*.pfx")}, QDir::Files, QDir::Name)) {
        try {
            if (const auto certificado = abrir(nome.chopped(4))) lista.push_back(certificado->dados());
        } catch (const std::exception &) { // it must not keep the user from the others, nor from installing it anew
        }
    }
    return lista;
}

Certificados::Escolha &Certificados::escolha()
{
    static Escolha atual;
    return atual;
}
