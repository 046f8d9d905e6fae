// The lookup dialog: lists what a query describes, filters it while one types, and gives the chosen row.
#pragma once

#include "app/forms/Busca.h"
#include "app/forms/TelaComum.h"

// Moves `tabela`, which needs a key(), to the row that the user picks. False, and it stays, when he picks none:
//
//     if (Pesquisa(qrRota, "Pesquisa Rotas")) PreencheCidadesDaRota();
//
bool Pesquisa(Query &tabela, const QString &titulo);

// `tabela` stands on a row. Where others have the same value of `coluna`, as customers may share a document, the user
// picks one of them.
bool PesquisaIguais(Query &tabela, const QString &coluna, const QString &titulo);

class TfrmModeloPesquisa : public TfrmTelaComum
{
public:
    explicit TfrmModeloPesquisa(Query &tabela, const QString &titulo = QStringLiteral("Pesquisa"));

    QUERIES(TbPrincipal) // its current row is the picked one
    CONTROLS(Edit, edPesquisa)
    CONTROLS(RadioButton, rdbPesquisaInicio, rdbPesquisaQualquerParte, rdbPalavra)
    CONTROLS(CheckBox, cbxOrdenacao)
    CONTROLS(Grid, grdPesquisa)
    const QString &Indice() const { return m_busca.Indice; } // the filter column

protected:
    void FormShow() override;
    void FormKeyDown(int &key, Qt::KeyboardModifiers shift) override;
    void FormKeyPress(QChar &key) override;

private:
    Busca m_busca{TbPrincipal,
                  {edPesquisa, rdbPesquisaInicio, rdbPesquisaQualquerParte, rdbPalavra, cbxOrdenacao, grdPesquisa},
                  Conteudo};
};
