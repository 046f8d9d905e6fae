#include "issuing/Arquivos.h"

#include "base/clock.h"
#include "base/paths.h"
#include "base/rotinas.h"
#include "cte/proc.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/colecao.h"
#include "dfe/documentoxml.h"
#include "mdfe/familia.h"

#include <QDirIterator>

namespace Arquivos {

namespace {

QString pasta(const QString &guardada)
{
    const QString real = Paths::real(guardada);
    return real.endsWith(u'/') ? real : QString(real + u'/');
}

QString arquivo(const QString &pasta, const QString &chave, const QString &final)
{
    return pasta.isEmpty() || !EhChave(chave) ? QString() : Paths::real(pasta + chave + final);
}

// Not cut by an interrupted copy, nor emptied by a disk that failed.
bool inteiro(const QString &arquivo)
{
    QFile lido(arquivo);
    if (lido.size() == 0 || !lido.open(QIODevice::ReadOnly)) return false;
    if (!arquivo.endsWith(".pdf")) return XmlInteiro(TextoDoArquivo(arquivo));
    const QByteArray texto = lido.readAll();
    return texto.startsWith("%PDF") && texto.last(std::min<qsizetype>(texto.size(), 1024)).contains("%%EOF");
}

// The first that is whole: here, or where the stations share them, by year or not.
QString achado(const QString &daqui, const QString &compartilhada, const QString &chave, const QString &nome)
{
    QStringList pastas{daqui};
    if (!compartilhada.isEmpty()) pastas << compartilhada + AnoDaChaveAcesso(chave, {}) + u'/' << compartilhada;
    for (const QString &pasta : std::as_const(pastas))
        if (const QString arquivo = Paths::real(pasta + nome); inteiro(arquivo)) return arquivo;
    return {};
}

} // namespace

bool EhChave(const QString &texto) { return texto.size() == 44 && SoNumeros(texto) == texto; }

QString PastaGerados() { return pasta("cte/GERADOS"); }
QString PastaTransmitidos(const QString &chave)
{
    return pasta("cte/Transmitidos/" + AnoDaChaveAcesso(chave, Clock::today()));
}
QString PastaCompartilhada(const QString &configurada)
{
    return configurada.trimmed().isEmpty() ? QString() : pasta(configurada.trimmed());
}
QString CTe(const QString &pasta, const QString &chave, const char *tipo)
{
    return arquivo(pasta, chave, QStringLiteral("-cte.") + tipo);
}
QString CTeTransmitido(const QString &chave, const QString &compartilhada, const char *tipo)
{
    return EhChave(chave) ? achado(PastaTransmitidos(chave), compartilhada, chave, chave + "-cte." + tipo) : QString();
}
QString PastaEventos() { return pasta("cte/CCe"); }
QString CancelamentoDoCTe(const QString &chave)
{
    return EhChave(chave) ? Paths::real(PastaEventos() + cte::familia().arquivoDoEvento("110111" + chave + "01"))
                          : QString();
}

QString PastaMDFeGerados() { return pasta("mdfe/GERADOS"); }
QString PastaMDFeTransmitidos() { return pasta("mdfe/Transmitidos"); }
QString MDFe(const QString &pasta, const QString &chave) { return arquivo(pasta, chave, "-mdfe.xml"); }
QString MDFeTransmitido(const QString &chave)
{
    return EhChave(chave) ? achado(PastaMDFeTransmitidos(), {}, chave, chave + "-mdfe.xml") : QString();
}
QString CancelamentoDoMDFe(const QString &chave)
{
    return EhChave(chave) ? Paths::real(PastaMDFeGerados() + mdfe::familia().arquivoDoEvento("110111" + chave + "01"))
                          : QString();
}

QString PastaNFe() { return pasta("NFe/IMPORTADAS"); }
QString NFe(const QString &chave)
{
    const QString arquivada = arquivo(PastaNFe(), chave, "-nfe.xml");
    if (arquivada.isEmpty() || QFile::exists(arquivada)) return arquivada;
    // One by one: with a million files in the folder, listing it takes more than a second.
    const QString pasta = PastaNFe();
    for (const char *nome : {"%1-procNFe", "%1-procNfe", "%1-procnfe", "%1-PROCNFE", "NFe%1", "nfe%1", "NFE%1", "%1"})
        for (const char *tipo : {".xml", ".XML"})
            if (const QString doRemetente = pasta + QString(nome).arg(chave) + tipo; QFile::exists(doRemetente))
                return doRemetente;
    return arquivada;
}

qint64 UltimoMDFe(const QString &cnpj, QDate desde)
{
    const QString mes = desde.toString(u"yyMM");
    qint64 maior = 0;
    QDirIterator achado(PastaMDFeTransmitidos(), {"??????" + SoNumeros(cnpj) + "58*.xml"}, QDir::Files);
    while (achado.hasNext()) {
        achado.next();
        const QString chave = achado.fileName().left(44);
        if (EhChave(chave) && chave.mid(2, 4) >= mes) maior = std::max<qint64>(maior, NumeroDaChave(chave));
    }
    return maior;
}

void Copia(const QString &origem, const QString &destino)
{
    QFile lido(origem);
    if (!lido.open(QIODevice::ReadOnly))
        throw std::runtime_error(QString(origem + ": " + lido.errorString()).toStdString());
    Paths::writeWhole(destino, lido.readAll());
}

} // namespace Arquivos
