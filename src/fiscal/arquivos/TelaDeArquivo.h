// A dialog that writes files: it shows how far it is, can be stopped, and lists what the user has to mend.
#pragma once

#include "app/forms/TelaComum.h"
#include "fiscal/arquivos/Geracao.h"

class TfrmArquivo : public TfrmTelaComum
{
public:
    CONTROLS(ProgressBar, barraProgresso)
    CONTROLS(Label, lblInf)
    CONTROLS(Memo, memoError)

protected:
    void FormCreate(); // after the dialog's own fields
    // Runs the work and says how it went; `falha` begins the message of an error. Older files stay unless it succeeds.
    void Gera(const QString &falha, const std::function<void(Geracao &)> &trabalho);

    QString sucesso = QStringLiteral("Arquivo gerado com sucesso"); // empty: only the label says so
};

// The same for the file of one month, which is last month at first. It may replace one that was delivered already.
class TfrmArquivoDoMes : public TfrmArquivo
{
public:
    CONTROLS(ComboBox, cbxMesReferencia, cbxAnoReferencia)
    CONTROLS(CheckBox, cbxRetificadora)

protected:
    explicit TfrmArquivoDoMes(const QString &titulo);
    Periodo Mes() const;
    QString PedeArquivo(const QString &inicioDoNome); // "SINTEGRA" proposes SINTEGRA_MARÇO_2026.TXT; empty: given up
};
