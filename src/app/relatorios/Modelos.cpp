#include "app/relatorios/Modelos.h"

#include "app/DataModulo.h"
#include "base/message.h"
#include "report/preview/dadosrelatorio.h"
#include "ui/icons.h"

#include <QPrintDialog>
#include <QPrinter>
#include <QRegularExpression>

namespace {

// The preview works with the program's own data; here it gets to know them.
const bool connected = [] {
    auto &program = TDadosRelatorio::programa();
    program.nome = NomeSistema();
    program.versao = VersaoExecutavel();
    program.filial = [] { return Dados->qrFilial.string("APELIDO"); };
    program.usuario = [] { return Dados->qrUsuario.string("NOME"); };
    program.pastaTemporaria = [] { return PastaTemporaria; };
    program.email = [](const QString &subject, const QString &file) { AbreTelaEmail({}, subject, {}, file); };
    program.modelo = Modelos::Texto;
    program.consulta = [](const QString &, const QString &sql) { return Modelos::Consulta(sql); };
    Preview::icon = [](const QString &name) { return Icon(name); };

    Telas &windows = TelasDoSistema();
    windows.relatorio = [](Report &report, bool heading, const QString &title, const QString &filter, bool mail, bool pdf) {
        TDadosRelatorio::PreparaImpressaoBaseadaNoModelo(report, heading, title, filter, mail, pdf);
    };
    windows.relatorioModelo = Modelos::Imprime;
    windows.relatorioPdf = TDadosRelatorio::ExportaRelatorioPDF;
    return true;
}();

void print(const Document &document, const Impressao &how)
{
    if (!how.opcoes) return document.print(how.impressora);
    QPrinter printer(QPrinter::HighResolution);
    if (!how.impressora.isEmpty()) printer.setPrinterName(how.impressora);
    QPrintDialog dialog(&printer, QApplication::activeWindow());
    dialog.setMinMax(1, document.pageCount());
    if (dialog.exec() == QDialog::Accepted) document.print(printer);
}

} // namespace

QString Modelos::Texto(const QString &nome)
{
    return QString::fromUtf8(
        Dados->IB_Frelvano.value("select TEMPLATE from RB_ITEM where NAME = :nome", {{"nome", nome}}).toByteArray());
}

// Outside a started transaction the connection reads in one that can't write. Within one the report has to see what was
// just written, so the text itself must be a SELECT: an EXECUTE BLOCK gives rows too, and does as it likes before.
std::unique_ptr<DataSet> Modelos::Consulta(const QString &sql)
{
    static const QRegularExpression query(QStringLiteral(R"(^(\s|--[^\n]*(\n|$)|/\*.*?\*/)*(select|with)\b)"),
                                          QRegularExpression::CaseInsensitiveOption | QRegularExpression::DotMatchesEverythingOption);
    if (!query.match(sql).hasMatch()) throw ReportError(QStringLiteral("a consulta tem de começar com SELECT"));
    auto rows = std::make_unique<Query>(Dados->IB_Frelvano);
    try {
        rows->select(sql).open();
    } catch (const DatabaseError &error) {
        throw ReportError(error.message());
    }
    return rows;
}

QVariantMap Modelos::Pergunta(const QString &texto)
{
    if (texto.contains(QStringLiteral("(select STRING_1 from PARAMETRO_RELATORIO)")))
        return {{"USA_PARAMETRO", "T"}, {"TABELA_PESQUISA", "CLIENTE"}, {"CAMPO_TABELA_PESQUISA", "COD_CLIENTE"},
                {"CAMPO_PARAMETRO_RELATORIO", "STRING_1"}};
    if (!texto.contains(QStringLiteral("PARAMETRO_RELATORIO"), Qt::CaseInsensitive)) return {{"USA_PARAMETRO", "F"}};
    return {};
}

void Modelos::Imprime(const QString &nome, const Impressao &impressao)
{
    if (impressao.visualiza) return TDadosRelatorio::Imprimir_Relatorio_Template(nome);
    Report report = Report::fromText(Texto(nome), nome);
    const Document document = TDadosRelatorio::Prepara(report);
    if (document.isEmpty()) Message::information(QStringLiteral("Nenhum resultado respondeu a consulta"));
    else print(document, impressao);
}
