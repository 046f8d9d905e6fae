// An authorised CT-e can't be changed: what is edited afterwards is declared in a correction letter, one item a value.
#pragma once

#include "ctrc/bill/Conhecimento.h"

#include <optional>

struct Alteracao
{
    QString original, alteradoPara, campo, descricao;
};
using Alteracoes = QList<Alteracao>;

// Each of a row that is being edited, in the order of its columns. What a letter has no use for is left out.
Alteracoes AlteracoesDoCTRC(const DataSet &ctrc);
Alteracoes AlteracoesDosDadosImpressos(const DataSet &impressos);
Alteracoes AlteracoesDaNota(const DataSet &nota);

// What no letter may correct stays as the authority has it: these columns of CTRC, and who sends, receives and pays.
const QStringList &ColunasSemCorrecao();
std::optional<Objecao> AlteracaoSemCorrecao(const DataSet &ctrc, const QVariantMap &impressos);

// Writes the letter through these two queries, which it opens itself, and gives its number.
qint64 GeraCartaCorrecao(const Conhecimento &ctrc, const Alteracoes &alteracoes, Query &cartas, Query &itens);
// Posts a new row whose `coluna` is the table's highest plus one, or the next that no other station is about to use.
void InsereComCodigoLivre(Query &linhas, const QString &coluna, const QVariantMap &valores);
