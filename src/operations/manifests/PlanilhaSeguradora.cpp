#include "operations/manifests/Layout_Averbacao.h"

#include "base/wholefile.h"

#include <QRegularExpression>
#include <QScopeGuard>

#include <xlsxwriter.h>

namespace {

enum Coluna : lxw_col_t { Data, Placa, Numero, Origem, Destino, Valor, Situacao };
constexpr lxw_row_t firstRow = 6; // row 7, where the insurer expects the bills

struct Formats
{
    explicit Formats(lxw_workbook *book)
        : bold(workbook_add_format(book)), date(workbook_add_format(book)), amount(workbook_add_format(book)),
          total(workbook_add_format(book))
    {
        format_set_bold(bold);
        format_set_num_format(date, "dd/mm/yyyy");
        format_set_num_format(amount, "#,##0.00");
        format_set_bold(total);
        format_set_align(total, LXW_ALIGN_RIGHT);
    }
    lxw_format *bold, *date, *amount, *total;
};

// It is called "Sheet2" where the branch's name won't do: empty, or another's too.
lxw_worksheet *addSheet(lxw_workbook *book, QString branch)
{
    static const QRegularExpression forbidden(QStringLiteral(R"([\[\]:*?/\\'])"));
    const QByteArray name = branch.replace(forbidden, " ").left(LXW_SHEETNAME_MAX).trimmed().toUtf8();
    const bool good = !name.isEmpty() && workbook_validate_sheet_name(book, name.constData()) == LXW_NO_ERROR;
    return workbook_add_worksheet(book, good ? name.constData() : nullptr);
}

void fill(lxw_worksheet *sheet, const Formats &formats, const QString &period, const FolhaDaSeguradora &branch)
{
    const auto text = [sheet](lxw_row_t row, lxw_col_t column, const QString &value, lxw_format *format = nullptr) {
        worksheet_write_string(sheet, row, column, value.toUtf8().constData(), format);
    };
    worksheet_set_column(sheet, Data, Situacao, 14, nullptr);
    worksheet_set_column(sheet, Origem, Destino, 28, nullptr);
    text(0, Data, "Relação de embarques", formats.bold);
    text(2, Data, "Filial: " + branch.filial);
    text(3, Data, "Emissão: " + period);
    lxw_col_t column = Data;
    for (const char *title : {"Data", "Placa", "CTRC", "Origem", "Destino", "Valor", "Situação"})
        text(firstRow - 1, column++, title, formats.bold);

    lxw_row_t row = firstRow;
    Money total;
    for (const CtrcAverbado &bill : branch.conhecimentos) {
        const Money value = bill.segurado ? bill.valor.value_or(0) : 0;
        lxw_datetime issued{bill.emissao.year(), bill.emissao.month(), bill.emissao.day(), 0, 0, 0};
        worksheet_write_datetime(sheet, row, Data, &issued, formats.date);
        text(row, Placa, bill.segurado ? bill.placa : QString());
        worksheet_write_number(sheet, row, Numero, double(bill.numero), nullptr);
        text(row, Origem, bill.origem);
        text(row, Destino, bill.destino);
        worksheet_write_number(sheet, row, Valor, value.toDouble(), formats.amount);
        text(row++, Situacao, bill.segurado ? "" : bill.tipo.isEmpty() ? "CANCELADO" : bill.tipo);
        total += value;
    }
    text(row, Destino, "TOTAL: ", formats.total);
    text(row, Valor, total.toText(), formats.total);
}

} // namespace

void GravaPlanilhaDaSeguradora(const QString &arquivo, const QString &periodo, const QList<FolhaDaSeguradora> &folhas)
{
    const QString partial = arquivo + QStringLiteral(".parte");
    const auto drop = qScopeGuard([&] { QFile::remove(partial); });
    lxw_workbook *book = workbook_new(partial.toUtf8().constData());
    const Formats formats(book);
    for (const FolhaDaSeguradora &branch : folhas) fill(addSheet(book, branch.filial), formats, periodo, branch);
    if (workbook_close(book) != LXW_NO_ERROR)
        throw std::runtime_error(QStringLiteral("%1: %2").arg(arquivo, WholeFile::reasonAt(arquivo)).toStdString());
    WholeFile::replace(arquivo, partial);
}
