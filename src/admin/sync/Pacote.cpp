#include "admin/sync/Pacote.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QMessageAuthenticationCode>
#include <QRegularExpression>

#include <openssl/crypto.h>

namespace {

constexpr qsizetype sealLength = 64;

} // namespace

QString Pacote::nome() const { return QString::asprintf("%03lld-%03lld-%08lld.sinc", origem, destino, sequencia); }

std::optional<Pacote> Pacote::doNome(const QString &nome)
{
    static const QRegularExpression pattern(QStringLiteral("^(\\d{1,9})-(\\d{1,9})-(\\d{1,9})\\.sinc$"));
    const QRegularExpressionMatch match = pattern.match(nome);
    const Pacote pacote{match.captured(1).toInt(), match.captured(2).toInt(), match.captured(3).toInt()};
    return pacote.nome() == nome ? std::optional(pacote) : std::nullopt;
}

// The name is sealed with the scripts: a file can't be passed off as another's, or as a later one.
QByteArray Pacote::conteudo() const
{
    const QJsonObject json{{"nome", nome()}, {"momento", momento}, {"scripts", QJsonArray::fromStringList(scripts)}};
    return QJsonDocument(json).toJson();
}

QByteArray Pacote::sela(const QByteArray &conteudo, const QString &chave)
{
    return QMessageAuthenticationCode::hash(conteudo, chave.toUtf8(), QCryptographicHash::Sha256).toHex() + '\n'
           + conteudo;
}

QString Pacote::selo(const QByteArray &arquivo) { return QString::fromLatin1(arquivo.left(sealLength)); }

void Pacote::abre(const QByteArray &arquivo, const QString &chave)
{
    const QByteArray content = arquivo.mid(sealLength + 1), expected = sela(content, chave);
    if (arquivo.size() != expected.size() || CRYPTO_memcmp(arquivo.constData(), expected.constData(), sealLength) != 0)
        throw std::runtime_error(
            "O selo não confere: o arquivo foi alterado, está incompleto ou foi feito com outra chave.");
    const QJsonDocument json = QJsonDocument::fromJson(content);
    if (json["nome"].toString() != nome()) throw std::runtime_error("O arquivo foi gerado com outro nome.");
    scripts = json["scripts"].toVariant().toStringList();
    momento = json["momento"].toInteger();
}
