// Prints the auxiliary documents (DACTE, DAMDFE, DANFE) by report templates, as their options say. All of it stands in
// this header: the families that print link the report engine, dfe itself doesn't.
#pragma once

#include "base/paths.h"
#include "dfe/impressao.h"
#include "report/preview/dadosrelatorio.h"

#include <QApplication>
#include <QDir>
#include <QFile>
#include <QPrinter>

namespace Impresso {

// `FastFile` is a file that ends in ".fr3", the text of a template, or the name of one that the program brings along.
template <class Erro> Report modelo(const QString &FastFile, const QString &documento)
{
    const QString inicio = QStringLiteral("Caminho do arquivo de impressão do ") + documento;
    if (FastFile.trimmed().isEmpty()) throw Erro(inicio + QStringLiteral(" não assinalado."));
    if (!FastFile.endsWith(u".fr3", Qt::CaseInsensitive)) return Report(FastFile);
    const QString caminho = Paths::real(FastFile);
    if (!QFile::exists(caminho)) throw Erro(inicio + QStringLiteral(" \"") + FastFile + QStringLiteral("\" inválido."));
    return Report::fromFile(caminho);
}

// The document that was given, or else all those of the component's list, as `documento` takes them from its items.
template <class Erro, class Documento, class Componente, class Lista, class Item>
std::vector<const Documento *> documentos(const Documento *dado, const Componente *componente, Lista Componente::*lista,
                                          Documento Item::*documento, const char *propriedade)
{
    if (dado) return {dado};
    if (!componente) throw Erro(QStringLiteral("Propriedade %1 não assinalada.").arg(QLatin1String(propriedade)));
    std::vector<const Documento *> todos;
    for (const auto &item : componente->*lista) todos.push_back(&((*item).*documento));
    return todos;
}

// Appends the pages of the document that the report's data hold now. Its QR code goes into the object ImgQrCode.
inline void acrescentar(Document &paginas, Report &relatorio, const QString &qrCode)
{
    relatorio.beforePrint = [texto = qrCode.trimmed()](PrintedItem &item) {
        if (item.name == u"ImgQrCode" && !texto.isEmpty()) item.value = texto;
    };
    relatorio.prepare(paginas);
}

inline void margens(const TBrDFeReport &opcoes, Document &documento)
{
    documento.setMargins({opcoes.MargemEsquerda, opcoes.MargemSuperior, opcoes.MargemDireita, opcoes.MargemInferior});
}

// On the screen, or straight to the printer.
inline void apresentar(const TBrDFeReport &opcoes, Document documento)
{
    if (documento.isEmpty()) return;
    if (opcoes.MostraPreview) return TDadosRelatorio::Mostra(std::move(documento), false);
    if (!opcoes.MostraSetup) return documento.print(opcoes.Impressora, opcoes.NumCopias());
    QPrinter impressora(QPrinter::HighResolution);
    if (!opcoes.Impressora.isEmpty()) impressora.setPrinterName(opcoes.Impressora);
    impressora.setCopyCount(std::max(1, opcoes.NumCopias()));
    if (documento.choosePrinter(impressora, QApplication::activeWindow())) documento.print(impressora);
}

// Into the folder of the options, under their name or the one given. Where it stands then.
inline QString gravarPdf(const TBrDFeReport &opcoes, Document &documento, const QString &nome, const QString &assunto)
{
    documento.info = {assunto, opcoes.Sistema, assunto};
    const QString pasta = opcoes.PathPDF(), escolhido = opcoes.NomeDocumento().trimmed();
    QDir().mkpath(pasta);
    const QString arquivo = pasta + (escolhido.isEmpty() ? nome : escolhido);
    documento.savePdf(arquivo);
    return arquivo;
}

} // namespace Impresso
