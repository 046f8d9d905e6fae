#include "app/forms/ModeloRelatorio.h"

#include "report/report.h"
#include "ui/files.h"

namespace {

void saveWorkbook(Report &report, const QString &title)
{
    const QString chosen = FileDialog::save(title, {}, QStringLiteral("Planilhas (*.xlsx)"));
    if (!chosen.isEmpty()) report.prepare().saveSpreadsheet(chosen);
}

} // namespace

TfrmModeloRelatorio::TfrmModeloRelatorio() { BtCancelar.setText("Sair"); }

bool TfrmModeloRelatorio::Confere() { return Conteudo.accepts() && filtros.confere(); }

Query &TfrmModeloRelatorio::Abre(Query &consulta, const QString &sql, const QVariantMap &parametros)
{
    const Sql condition = filtros.monta().sql;
    consulta.close();
    consulta.select(sql).filter(condition.text, condition.values);
    for (auto value = parametros.begin(); value != parametros.end(); ++value)
        consulta.parameter(value.key(), value.value());
    consulta.open();
    return consulta;
}

void TfrmModeloRelatorio::BtGravarClick()
{
    if (!Confere()) return;
    const Listagem list = Escolhida();
    Filtro = filtros.monta().palavras;
    Abre(qrRelat, list.ordem.isEmpty() ? list.sql : list.sql + " order by " + list.ordem, list.parametros);
    if (qrRelat.isEmpty()) return void(Message::show({.kind = tipoSemResultado, .text = semResultado}));
    if (list.saida == Listagem::Csv) return ExportaCSV(qrRelat);

    Report report(list.modelo);
    report.data(qrRelat);
    if (list.completa) list.completa(report);
    if (list.saida == Listagem::Planilha) saveWorkbook(report, list.titulo);
    else VisualizarRelatorio(report, true, list.titulo, Filtro);
}
