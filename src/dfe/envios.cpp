#include "dfe/envios.h"

#include "dfe/auxiliar.h"
#include "dfe/componente.h"

#include <QDir>

namespace {

QString pasta(const TBrDFe &componente)
{
    return componente.Configuracoes.Arquivos.PathSalvar() + QStringLiteral("SemResposta/");
}

QString arquivo(const QString &chave, const QString &digest) // of what went out with this digest, or a mask for all
{
    const QByteArray bytes = QByteArray::fromBase64(digest.toLatin1()).toHex();
    return chave + u'-' + (bytes.isEmpty() ? QStringLiteral("*") : QString::fromLatin1(bytes)) + u".xml";
}

QStringList existentes(TBrDFe &componente, const QString &chave, const QString &digest)
{
    const QDir esta(pasta(componente));
    QStringList caminhos;
    for (const QString &nome : esta.entryList({arquivo(chave, digest)}, QDir::Files)) caminhos << esta.filePath(nome);
    return caminhos;
}

} // namespace

void EnviosSemResposta::guardar(TBrDFe &componente, const QString &chave, const QString &digest, const QString &xml)
{
    componente.Gravar(arquivo(chave, digest), xml, pasta(componente));
}

bool EnviosSemResposta::ha(TBrDFe &componente, const QString &chave)
{
    return !existentes(componente, chave, {}).isEmpty();
}

QString EnviosSemResposta::texto(TBrDFe &componente, const QString &chave, const QString &digest)
{
    const QStringList caminhos = digest.isEmpty() ? QStringList() : existentes(componente, chave, digest);
    if (caminhos.isEmpty()) return {};
    QFile file(caminhos.first());
    return file.open(QIODevice::ReadOnly) ? TextoRecebido(file.readAll()) : QString();
}

void EnviosSemResposta::esquecer(TBrDFe &componente, const QString &chave, const QString &digest)
{
    for (const QString &caminho : existentes(componente, chave, digest)) QFile::remove(caminho);
}
