#include "app/relatorios/Modelos.h"

#include "app/DataModulo.h"
#include "app/FormRegistry.h"
#include "app/Registros.h"
#include "app/forms/OutraTela.h"
#include "base/clock.h"
#include "base/message.h"
#include "data/sqltext.h"
#include "data/statement.h"
#include "db/schema.h"
#include "report/preview/dadosrelatorio.h"
#include "ui/icons.h"

#include <QPrinter>
#include <QRegularExpression>

namespace {

// The preview works with the program's own data; here it gets to know them. It happens when the program starts, for
// before that the preview's own variables may not be there yet.
void connectPreview()
{
    auto &program = TDadosRelatorio::programa();
    program.nome = NomeSistema();
    program.versao = VersaoExecutavel();
    program.filial = [] { return Dados->qrFilial.string("APELIDO"); };
    program.usuario = [] { return Dados->qrUsuario.string("NOME"); };
    program.pastaTemporaria = [] { return PastaTemporaria; };
    program.email = [](const QString &subject, const QString &file) { AbreTelaEmail({}, subject, {}, file); };
    program.modelo = [](const QString &nome) { return Modelos::Texto(nome); };
    program.consulta = [](const QString &, const QString &sql) { return Modelos::Consulta(sql); };
    Preview::icon = [](const QString &name) { return Icon(name); };

    Telas &windows = TelasDoSistema();
    windows.relatorio = [](Report &report, bool heading, const QString &title, const QString &filter, bool mail,
                           bool pdf) {
        TDadosRelatorio::PreparaImpressaoBaseadaNoModelo(report, heading, title, filter, mail, pdf);
    };
    windows.relatorioModelo = [](const QString &nome, const Impressao &how) {
        TDadosRelatorio::Imprimir_Relatorio_Template(nome, how.impressora, how.nome);
    };
}
Q_COREAPP_STARTUP_FUNCTION(connectPreview)

void print(const Document &document, const Impressao &how)
{
    if (!how.opcoes) return document.print(how.impressora);
    QPrinter printer(QPrinter::HighResolution);
    if (!how.impressora.isEmpty()) printer.setPrinterName(how.impressora);
    if (document.choosePrinter(printer, QApplication::activeWindow())) document.print(printer);
}

} // namespace

void ExportaRelatorioPDF(Report &relatorio, const QString &arquivo)
{
    TDadosRelatorio::ExportaRelatorioPDF(relatorio, arquivo);
}

QString Modelos::Texto(const QString &nome, const QVariant &codigo)
{
    const QVariant text = Dados->IB_Frelvano.value("select first 1 TEMPLATE from RB_ITEM where NAME = :nome "
                                                   "order by iif(ITEM_ID = :codigo, 0, 1), ITEM_ID",
                                                   {{"nome", nome}, {"codigo", codigo}});
    return QString::fromUtf8(text.toByteArray());
}

QString Modelos::Original(const QString &nome)
{
    return QString::fromUtf8(Schema::main().files().value("main/reports/" + nome + ".xml"));
}

// The text in capitals without what is no code. A quoted name becomes one word, so that it is known again.
static QString namesIn(const QString &sql)
{
    static const QRegularExpression noCode(R"re("((?:[^"]|"")*)"|([qQ]')|'[^']*'|--[^\n]*|/\*.*?\*/)re",
                                           QRegularExpression::DotMatchesEverythingOption);
    static const QRegularExpression noLetter(QStringLiteral("[^A-Za-z0-9_$]"));
    QString names;
    qsizetype at = 0;
    for (const QRegularExpressionMatch &found : noCode.globalMatch(sql)) {
        names += sql.mid(at, found.capturedStart() - at) + u' '
                 + found.captured(1).replace(noLetter, QStringLiteral("_")) + found.captured(2) + u' ';
        at = found.capturedEnd();
    }
    return (names + sql.mid(at)).toUpper();
}

// Generators change even in a transaction that can't write. A secret column can be renamed and computed with, so it may
// not be read at all: neither by its name nor through a "*" that stands for its table.
static void refuseWhatNoReportMay(const QString &typed)
{
    const QString sql = namesIn(typed);
    const auto has = [&](const QString &pattern) { return sql.contains(QRegularExpression(pattern)); };
    if (sql.contains(u"Q'")) // such a text may hold apostrophes, and so hide what follows it
        throw ReportError(QStringLiteral("a consulta não pode ter textos na forma q'...'"));
    if (const QStringList asked = SqlText::parameters(typed).names; !asked.isEmpty())
        throw ReportError(QStringLiteral("a consulta não pode ter o parâmetro :%1; indique um valor").arg(asked[0]));
    if (has(R"(\bGEN_ID\b|\bNEXT\s+VALUE\b)")) throw ReportError(QStringLiteral("a consulta não pode usar geradores"));

    Query secrets(Dados->IB_Frelvano);
    secrets.select("select RDB$RELATION_NAME T, RDB$FIELD_NAME C "
                   "from RDB$RELATION_FIELDS where RDB$FIELD_SOURCE = 'SECRET'");
    secrets.open();
    for (bool more = secrets.first(); more; more = secrets.next()) {
        const QString table = secrets.string("T"), column = secrets.string("C");
        QStringList names;
        for (const auto &use : QRegularExpression("\\b" + table + R"(\b(?=(?:\s+AS\b)?\s*([\w$]*)))").globalMatch(sql))
            names << table << QRegularExpression::escape(use.captured(1));
        if (names.isEmpty()) continue;
        names.removeAll(QString());
        if (has("\\b" + column + "\\b") || has(R"([^.\s]\s*\*\s*FROM\b)")
            || has("\\b(" + names.join(u'|') + R"()\s*\.\s*\*)"))
            throw ReportError(QStringLiteral("a consulta não pode ler %1.%2; indique as outras colunas pelo nome")
                                  .arg(table, column));
    }
}

// Outside a started transaction the connection reads in one that can't write. Within one the report has to see what was
// just written, so the text itself must be a SELECT: an EXECUTE BLOCK gives rows too, and does as it likes before.
std::unique_ptr<Query> Modelos::Consulta(const QString &texto, int linhas)
{
    const QStringList statements = SqlText::statements(texto);
    const QString sql = statements.size() == 1 ? statements.first() : texto; // without the semicolon at its end
    static const QRegularExpression query(QStringLiteral(R"(^(\s|--[^\n]*(\n|$)|/\*.*?\*/)*(select|with)\b)"),
                                          QRegularExpression::CaseInsensitiveOption
                                              | QRegularExpression::DotMatchesEverythingOption);
    if (!query.match(sql).hasMatch()) throw ReportError(QStringLiteral("a consulta tem de começar com SELECT"));
    refuseWhatNoReportMay(sql);
    auto rows = std::make_unique<Query>(Dados->IB_Frelvano);
    try {
        Statement(Dados->IB_Frelvano, sql); // as it was typed, so that an error names the right line
        const SqlSelect parts = SqlSelect::parse(sql);
        const bool all = linhas == 0 || !parts.limit.isEmpty() || !parts.after.isEmpty();
        rows->select(all ? sql : sql + QStringLiteral("\nrows %1").arg(linhas)).open();
        if (linhas > 0) rows->fetchMore(linhas); // a value among them may be the mistake
    } catch (const DatabaseError &error) {
        throw ReportError(error.message());
    }
    return rows;
}

QVariantMap Modelos::Pergunta(const QString &texto)
{
    if (texto.contains(clienteEscolhido))
        return {{"USA_PARAMETRO", "T"},
                {"TABELA_PESQUISA", "CLIENTE"},
                {"CAMPO_TABELA_PESQUISA", "COD_CLIENTE"},
                {"CAMPO_PARAMETRO_RELATORIO", "STRING_1"}};
    if (!texto.contains(QStringLiteral("PARAMETRO_RELATORIO"), Qt::CaseInsensitive)) return {{"USA_PARAMETRO", "F"}};
    return {};
}

qint64 Modelos::Grava(qint64 codigo, const QString &nome, const QString &texto)
{
    const QDateTime now = Clock::now();
    const QByteArray text = texto.toUtf8();
    TransactionGuard whole(Dados->IB_Frelvano);
    Query item(Dados->IB_Frelvano);
    item.select("select * from RB_ITEM where ITEM_ID = :codigo").key("ITEM_ID", "GEN_RB_ITEM").editable();
    Registros::Replica(item);
    item.column("FOLDER_ID").defaultValue = 0;
    item.column("ITEM_TYPE").defaultValue = 1;
    item.parameter("codigo", codigo).open();
    item.hasRow() ? item.edit() : item.insert();
    item.set("NAME", nome);
    item.set("TEMPLATE", text);
    item.set("ITEM_SIZE", text.size());
    item.set("MODIFIED",
             double(QDate(1899, 12, 30).daysTo(now.date())) + now.time().msecsSinceStartOfDay() / 86400000.0);
    item.post();
    codigo = item.integer("ITEM_ID");

    Query entries(Dados->IB_Frelvano); // the menu asks for what the text now reads
    entries.select("select * from RELATORIO_SISTEMA where COD_RELATORIO = :codigo")
        .key("COD_RELATORIO_SISTEMA")
        .editable();
    Registros::Replica(entries);
    entries.parameter("codigo", codigo).open();
    const QVariantMap asked = Pergunta(texto);
    for (bool more = entries.first(); more; more = entries.next()) {
        entries.edit();
        for (auto column = asked.begin(); column != asked.end(); ++column) entries.set(column.key(), *column);
        entries.post();
    }
    whole.commit();
    return codigo;
}

void Modelos::Exclui(qint64 codigo)
{
    Dados->script.execute("delete from RB_ITEM where ITEM_ID = :codigo", {{"codigo", codigo}});
}

void Modelos::ColocaNoMenu(qint64 codigo, const QString &descricao)
{
    const QString tela = QStringLiteral("TfrmCadRelatorioSistema");
    const QVariantMap chave{{"COD_RELATORIO", codigo}};
    Query &menu = Dados->qrRelatorioNoSistema;
    if (!Dados->IB_Frelvano.row("select 1 from " + menu.table() + " where COD_RELATORIO = :COD_RELATORIO", chave)
             .isEmpty()) {
        MostraRegistro(tela, chave);
        return;
    }
    NovoRegistro(tela, [&](TFrModeloCadastro &form) {
        form.TbPrincipal.set("COD_RELATORIO", codigo);
        form.TbPrincipal.set("DESCRICAO", descricao);
    });
}

void Modelos::ImprimeDoMenu(const Impressao &impressao)
{
    const Query &entry = Dados->qrRelatorioNoSistema;
    const QString name = entry.string("NOME"), text = Texto(name, entry.value("COD_RELATORIO"));
    if (text.isEmpty()) return Message::warning(QStringLiteral("Relatório %1 não encontrado").arg(name));
    Report report = Report::fromText(text, name);
    report.printer = impressao.impressora;
    if (impressao.visualiza) return VisualizarRelatorio(report, false, {}, {});
    const Document document = TDadosRelatorio::Prepara(report);
    if (document.isEmpty()) Message::information(QStringLiteral("Nenhum resultado atendeu à consulta"));
    else print(document, impressao);
}
