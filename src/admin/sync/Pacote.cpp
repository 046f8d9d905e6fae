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
    QJsonArray changes;
    for (const Mudanca &one : mudancas)
        changes << QJsonArray{one.lote, one.base, one.identidade, one.script, one.motivo};
    const QJsonObject json{{"nome", nome()},
                           {"momento", momento},
                           {"de", de},
                           {"ate", ate},
                           {"recebido", recebido},
                           {"mudancas", changes},
                           {"pedidos", QJsonArray::fromStringList(pedidos)}};
    return QJsonDocument(json).toJson(QJsonDocument::Compact);
}

QByteArray Pacote::sela(const QByteArray &conteudo, const QString &chave)
{
    return QMessageAuthenticationCode::hash(conteudo, chave.toUtf8(), QCryptographicHash::Sha256).toHex() + '\n'
           + conteudo;
}

void Pacote::abre(const QByteArray &arquivo, const QString &chave)
{
    const QByteArray content = arquivo.mid(sealLength + 1), expected = sela(content, chave);
    if (arquivo.size() != expected.size() || CRYPTO_memcmp(arquivo.constData(), expected.constData(), sealLength) != 0)
        throw std::runtime_error(
            "O selo não confere: o arquivo foi alterado, está incompleto ou foi feito com outra chave.");
    const QJsonDocument json = QJsonDocument::fromJson(content);
    if (json["nome"].toString() != nome()) throw std::runtime_error("O arquivo foi gerado com outro nome.");
    momento = json["momento"].toInteger();
    de = json["de"].toInteger();
    ate = json["ate"].toInteger();
    recebido = json["recebido"].toInteger();
    pedidos = json["pedidos"].toVariant().toStringList();
    for (const QJsonValue &one : json["mudancas"].toArray())
        mudancas.push_back(
            {one[3].toString(), one[0].toInteger(), one[1].toInteger(), one[2].toString(), one[4].toString()});
}
