#include "app/ImpressoraTexto.h"

#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "base/ansi.h"
#include "base/paths.h"
#include "base/rotinas.h"

#include <QFile>
#include <QPrinterInfo>
#include <QProcess>
#include <QRegularExpression>

namespace {

[[noreturn]] void fail(const QString &output, const QString &reason)
{
    throw std::runtime_error(("Não foi possível imprimir em " + output + "\r\n" + reason).toStdString());
}

void write(const QString &path, QIODevice::OpenMode mode, const QByteArray &text)
{
    QFile file(path);
    if (!file.open(mode) || file.write(text) != text.size() || !file.flush()) fail(path, file.errorString());
}

void sendToQueue(const QString &queue, const QByteArray &text)
{
    QProcess lp;
    lp.start(QStringLiteral("lp"), {"-d", queue, "-o", "raw"});
    if (!lp.waitForStarted()) fail(queue, lp.errorString());
    lp.write(text);
    lp.closeWriteChannel();
    if (!lp.waitForFinished() || lp.exitStatus() != QProcess::NormalExit || lp.exitCode() != 0)
        fail(queue, QString::fromLocal8Bit(lp.readAllStandardError()));
}

// LPT1 is /dev/lp0.
QString deviceOf(const QString &port)
{
    static const QRegularExpression numbered(QStringLiteral("^(LPT|COM|USB)(\\d+)$"));
    static const QHash<QString, QString> devices{{"LPT", "/dev/lp"}, {"COM", "/dev/ttyS"}, {"USB", "/dev/usb/lp"}};
    const QRegularExpressionMatch match = numbered.match(port);
    if (!match.hasMatch()) return Paths::real(port);
    return devices[match.captured(1)] + QString::number(match.captured(2).toInt() - 1);
}

void sendToPort(const QString &port, const QByteArray &text)
{
    for (const QString &queue : QPrinterInfo::availablePrinterNames())
        if (queue.compare(port, Qt::CaseInsensitive) == 0) return sendToQueue(queue, text);
    write(deviceOf(port), QIODevice::WriteOnly | QIODevice::ExistingOnly, text); // a missing port is not made a file
}

} // namespace

SaidaDeImpressao SaidaDaImpressora(qint64 codImpressora)
{
    const QVariantMap printer = Dados->IB_Frelvano.row(
        "select TIPO, PORTA from IMPRESSORAS where COD_IMPRESSORA = :codigo", {{"codigo", codImpressora}});
    const QString port = printer["PORTA"].toString();
    const bool file = printer["TIPO"].toString() == u"TXT";
    return {file ? port : TiraCaractere(port, u':'), file};
}

FolhaPreImpressa::FolhaPreImpressa(const DataSet &parametros, int linhas)
    : m_linhas(linhas), m_impressora(parametros.integer("COD_IMPRESSORA")),
      m_topo(std::max(0, int(parametros.integer("MARGEM_TOPO")))),
      m_esquerda(std::max(0, int(parametros.integer("MARGEM_ESQUERDA")))),
      m_semAcentos(parametros.string("IMPRIME_ACENTUADOS") == u"F")
{
}

FolhaPreImpressa &FolhaPreImpressa::poe(int linha, int coluna, const QString &texto)
{
    QString &line = m_linhas[linha - 1];
    line = line.leftJustified(m_esquerda + coluna - 1);
    return junta(linha, texto);
}

FolhaPreImpressa &FolhaPreImpressa::junta(int linha, const QString &texto)
{
    // The number of lines is the length of the page: one more would shift every form that follows.
    static const QRegularExpression breaks(QStringLiteral("[\\r\\n\\f\\v]+"));
    m_linhas[linha - 1] += QString(m_semAcentos ? TiraAcentos(texto) : texto).replace(breaks, QStringLiteral(" "));
    return *this;
}

bool FolhaPreImpressa::imprime() const
{
    const SaidaDeImpressao output = SaidaDaImpressora(m_impressora);
    const QString name = output.arquivo && !output.nome.isEmpty() ? output.nome : CaminhoImpressora(output.nome);
    if (name.isEmpty()) return false;
    const QByteArray text = QByteArray("\r\n").repeated(m_topo) + Ansi::encode(m_linhas.join(u"\r\n")) + "\r\n";
    if (output.arquivo) write(Paths::real(name), QIODevice::WriteOnly, text);
    else sendToPort(name, text);
    return true;
}
