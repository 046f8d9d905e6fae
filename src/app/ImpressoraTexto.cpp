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

#include <filesystem>

namespace {

[[noreturn]] void fail(const QString &output, const QString &reason)
{
    throw std::runtime_error(("Não foi possível imprimir em " + output + "\r\n" + reason).toStdString());
}

void write(const QString &path, const QByteArray &text, QIODevice::OpenMode mode = QIODevice::WriteOnly)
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

QString queueOf(const QString &port)
{
    for (const QString &queue : QPrinterInfo::availablePrinterNames())
        if (queue.compare(port, Qt::CaseInsensitive) == 0) return queue;
    return {};
}

// LPT1 is /dev/lp0. Empty when that is no device: a port is never made a file, nor does it overwrite one.
QString deviceOf(const QString &port)
{
    static const QRegularExpression numbered(QStringLiteral(R"(^(LPT|COM|USB)(\d+):?$)"));
    static const QHash<QString, QString> devices{{"LPT", "/dev/lp"}, {"COM", "/dev/ttyS"}, {"USB", "/dev/usb/lp"}};
    const QRegularExpressionMatch match = numbered.match(port);
    const QString path = match.hasMatch() ? devices[match.captured(1)] + QString::number(match.captured(2).toInt() - 1)
                                          : Paths::real(port);
    std::error_code missing;
    return std::filesystem::is_character_file(QFile::encodeName(path).toStdString(), missing) ? path : QString();
}

void sendToPort(const QString &port, const QByteArray &text)
{
    if (const QString queue = queueOf(port); !queue.isEmpty()) return sendToQueue(queue, text);
    const QString device = deviceOf(port);
    if (device.isEmpty()) fail(port, "Este computador não tem impressora nem porta com esse nome");
    write(device, text);
}

} // namespace

bool PortaResponde(const QString &porta)
{
    const QString port = CaminhoImpressora(porta);
    if (!queueOf(port).isEmpty()) return true;
    const QString device = deviceOf(port);
    return !device.isEmpty() && QFile(device).open(QIODevice::WriteOnly);
}

SaidaDeImpressao SaidaDaImpressora(qint64 codImpressora)
{
    const DataRow printer = Dados->IB_Frelvano.row(
        "select TIPO, PORTA, NOME from IMPRESSORAS where COD_IMPRESSORA = :codigo", {{"codigo", codImpressora}});
    const QString port = printer["PORTA"].toString();
    const bool file = printer["TIPO"].toString() == u"TXT";
    return {file ? port : TiraCaractere(port.isEmpty() ? printer["NOME"].toString() : port, u':'), file};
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
    ImpressaoEmSerie *const serie = ImpressaoEmSerie::s_atual;
    const bool segue = serie && serie->m_comecou;
    if (output.arquivo) write(Paths::real(name), text, segue ? QIODevice::Append : QIODevice::WriteOnly);
    else sendToPort(name, text);
    if (serie) serie->m_comecou = true;
    return true;
}
