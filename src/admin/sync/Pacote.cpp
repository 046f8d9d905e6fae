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
    QJsonArray scripts, lotes, avisos;
    for (const Mudanca &mudanca : mudancas) {
        if (!mudanca.motivo.isEmpty()) {
            avisos << QJsonArray{mudanca.lote, mudanca.identidade, mudanca.script, mudanca.motivo};
            continue;
        }
        scripts << mudanca.script;
        lotes << QJsonArray{mudanca.lote, mudanca.identidade, mudanca.base, mudanca.perdida};
    }
    const QJsonObject json{{"nome", nome()},
                           {"momento", momento},
                           {"de", de},
                           {"ate", ate},
                           {"recebido", recebido},
                           {"perdeu", perdeu},
                           {"scripts", scripts},
                           {"lotes", lotes},
                           {"avisos", avisos},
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
    perdeu = json["perdeu"].toBool();
    pedidos = json["pedidos"].toVariant().toStringList();
    antigo = !json.object().contains("lotes");
    const QJsonArray scripts = json["scripts"].toArray(), lotes = json["lotes"].toArray();
    for (qsizetype i = 0; i < scripts.size(); ++i) {
        const QJsonArray lote = lotes[i].toArray();
        const QString antiga = QStringLiteral("antiga %1-%2-%3").arg(origem).arg(momento).arg(i); // in each one's file
        mudancas.push_back({scripts[i].toString(), lote[0].toInteger(), lote[2].toInteger(),
                            antigo ? antiga : lote[1].toString()});
        mudancas.back().perdida = lote[3].toBool();
    }
    for (const QJsonValue &aviso : json["avisos"].toArray())
        mudancas.push_back({aviso[2].toString(), aviso[0].toInteger(), 0, aviso[1].toString(), aviso[3].toString()});
}
