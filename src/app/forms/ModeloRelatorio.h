// The base of every dialog that prints a list: its fields, the filters that they stand for, and what is printed.
//
//     TfrmRelatEntrega::TfrmRelatEntrega()
//     {
//         Titulo("Relatório de Entregas");
//         Conteudo.row(edtDataInicio.label("Saídas entre"), edtDataFim.label("Até"))
//             .row(rdgOrdem.choices({{"Data Saída", "S.DATA_CAD"}, {"Número CTRC", "CTRC.CODIGO"}})
//                      .label("Ordenar por"));
//         filtros.periodo(edtDataInicio, edtDataFim, "I.DATA_CAD", "Saidas entre %1 e %2; ");
//         FormCreate();
//     }
//     Listagem TfrmRelatEntrega::Escolhida()
//     {
//         return {.titulo = "Relatório de Entregas", .modelo = "operations/deliveries/entregas", .sql = entregas,
//                 .ordem = rdgOrdem.value().toString()};
//     }
//
// "Ok" checks the fields, reads the rows and shows them; the dialog stays for the next report. It works unseen, too.
#pragma once

#include "app/RotinasSistema.h"
#include "app/forms/Filtros.h"
#include "app/forms/TelaComum.h"

class Report;

struct Listagem
{
    enum Saida {
        Tela,    // the preview, from which it is printed, saved or mailed
        Csv,     // the query's columns, without a template
        Planilha // the template's columns as a workbook
    };

    QString titulo{};
    QString modelo{}; // below templates/; it knows the rows as "Dados"
    QString sql{};    // the filters come on top of its own WHERE
    QString ordem{};
    QVariantMap parametros{}; // of the SQL itself
    Saida saida = Tela;
    std::function<void(Report &)> completa{}; // further data and values for the template; the rows are open by then
};

class TfrmModeloRelatorio : public TfrmTelaComum
{
public:
    QUERIES(qrRelat)
    QString Filtro; // the filters of the latest run, in words

    void BtGravarClick() override;

protected:
    TfrmModeloRelatorio();

    Filtros filtros;
    QString semResultado = QStringLiteral("Nenhum resultado atendeu à consulta");
    Message::Kind tipoSemResultado = Message::Kind::Warning;

    virtual bool Confere(); // the fields' own checks, then the periods; the first that fails says so
    virtual Listagem Escolhida() = 0;
    // Opens a query under the filters: the base does it for the rows, a dialog for its totals.
    Query &Abre(Query &consulta, const QString &sql, const QVariantMap &parametros = {});
};
