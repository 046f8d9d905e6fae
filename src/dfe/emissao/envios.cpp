#include "dfe/emissao/envios.h"

#include "base/clock.h"
#include "base/paths.h"
#include "base/rotinas.h"
#include "dfe/colecao.h"
#include "dfe/componente.h"

#include <QDir>

namespace {

QDir pasta(const TBrDFe &componente) { return componente.Configuracoes.Arquivos.PathSalvar().append("SemResposta"); }

QString emHexa(const QString &digest) { return QString::fromLatin1(QByteArray::fromBase64(digest.toLatin1()).toHex()); }

} // namespace

TEnvioSemResposta TEnvioSemResposta::guardar(TBrDFe &componente, TdfeTipoAmbiente ambiente, const QString &chave,
                                             const QString &digest, const QString &xml)
{
    const QDir esta = pasta(componente);
    const QString arquivo = esta.filePath(chave + u'-' + TpAmbParaCodigo(ambiente) + u'-' + emHexa(digest) + u"-.xml");
    try {
        esta.mkpath(QStringLiteral("."));
        Paths::writeWhole(arquivo, xml.toUtf8());
    } catch (const std::exception &erro) {
        throw EBrDFeException(u"Erro ao salvar.\r\n" + QString::fromUtf8(erro.what()));
    }
    return TEnvioSemResposta(arquivo);
}

std::vector<TEnvioSemResposta> TEnvioSemResposta::doNumero(TBrDFe &componente, TdfeTipoAmbiente ambiente,
                                                           const QString &chave)
{
    const QString mascara =
        QString(6, u'?') + chave.mid(6, 28) + QString(10, u'?') + u'-' + TpAmbParaCodigo(ambiente) + u"-*.xml";
    const QDir esta = pasta(componente);
    std::vector<TEnvioSemResposta> envios;
    for (const QString &nome : esta.entryList({mascara}, QDir::Files))
        envios.push_back(TEnvioSemResposta(esta.filePath(nome)));
    return envios;
}

QString TEnvioSemResposta::parte(int qual) const { return QFileInfo(m_arquivo).baseName().section(u'-', qual, qual); }
bool TEnvioSemResposta::temDigest(const QString &base64) const { return digest() == emHexa(base64); }
QString TEnvioSemResposta::texto() const { return TextoDoArquivo(m_arquivo); }
void TEnvioSemResposta::esquecer() const { QFile::remove(m_arquivo); }

bool TEnvioSemResposta::podeEstarNaFila() const
{
    constexpr int umaHora = 3600; // an authority answers a batch within minutes
    return recibo().isEmpty() && QFileInfo(m_arquivo).lastModified().secsTo(Clock::now()) < umaHora;
}

void TEnvioSemResposta::anotarRecibo(const QString &recibo)
{
    const QString novo = m_arquivo.left(m_arquivo.lastIndexOf(u'-') + 1) + SoNumeros(recibo).left(20) + u".xml";
    if (QFile::rename(m_arquivo, novo)) m_arquivo = novo;
}
