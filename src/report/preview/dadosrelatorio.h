// How windows show their reports: the heading that all listings share, the message when there is nothing to list, and
// the preview window.
#pragma once

#include "report/preview/preview.h"
#include "report/report.h"

#include <QDialog>

class TfrmVisualizarRelatorio : public QDialog
{
public:
    explicit TfrmVisualizarRelatorio(Document relatorio, QWidget *parent = nullptr);
    Preview Relatorio;

    // Writes the PDF into the temporary folder and hands it to the mail window; it is deleted when that returns.
    void EnviarPorEmail();
    void reject() override; // not while something is being printed

protected:
    void showEvent(QShowEvent *event) override;
};

class TDadosRelatorio
{
public:
    // What the program supplies, once, when it has started and somebody has logged in.
    struct Programa
    {
        QString nome = QStringLiteral("FRELVANO"), versao;
        std::function<QString()> filial;          // the working branch's short name
        std::function<QString()> usuario;         // who is logged in
        std::function<QString()> pastaTemporaria; // where a PDF lies until it is mailed; ends in a separator
        std::function<void(const QString &assunto, const QString &anexo)> email;
        std::function<void(TfrmVisualizarRelatorio &)> mostra; // for tests; without it the window opens modally
        // Stored reports: their text by name, empty when there is none, and the data that their SQL describes.
        std::function<QString(const QString &nome)> modelo;
        std::function<std::unique_ptr<DataSet>(const QString &nome, const QString &sql)> consulta;
    };
    static Programa &programa();

    // Prepares and shows a report; says so when nothing answers the query. An empty title keeps the report's own.
    static void PreparaImpressaoBaseadaNoModelo(Report &relatorio, bool Colocar_Cabecalho,
                                                const QString &TituloDoRelatorio, const QString &DescricaoFiltros,
                                                bool BotaoEmail = true, bool BotaoPdf = true,
                                                bool ZebrarDetalhes = false);
    // A document that is prepared already, in the same window.
    static void Mostra(Document documento, bool BotaoEmail = true, bool BotaoPdf = true);
    // What that work would show one by one stands in one window at its end.
    static void MostraJuntos(const QString &title, const std::function<void()> &work);
    // The same without a preview: what is printed at once or becomes a file. Empty when nothing answers the query.
    static Document Prepara(Report &relatorio, bool Colocar_Cabecalho = false, const QString &TituloDoRelatorio = {},
                            const QString &DescricaoFiltros = {}, bool ZebrarDetalhes = false);
    static void ExportaRelatorioPDF(Report &relatorio, const QString &arquivo);

    // A report that users have made.
    static void Imprimir_Relatorio_Template(const QString &nome, const QString &impressora = {},
                                            const QString &nomeDoArquivo = {});
};
