// What the bank's return files do to the invoices, without a window.
#pragma once

#include "finance/invoices/Duplicata.h"

#include <functional>
#include <optional>

namespace Retorno {

// Of an agreement (PADRAO_ARQUIVO_RETORNO). With any other nothing is read.
inline const QString padraoProprio = QStringLiteral("Retorno CNAB 400");
inline const QString padraoBancoDoBrasil = QStringLiteral("Banco Brasil CNAB 400");

// What the bank says of one title.
struct Linha
{
    QString nossoNumero, seuNumero;
    QString codigo, evento; // "06", and the bank's words for it
    QString motivos{};      // and for its reasons
    QDate vencimento{}, ocorrencia{}, credito{};
    Money valor{}, pago{}, juros{}, desconto{}, tarifa{};
    bool numeroDoBanco = false; // the nosso número names no invoice: the line is only listed
};

// And what came of it.
struct Resultado
{
    enum class Tipo { Baixa, Movimentacao, Erro };

    Tipo tipo = Tipo::Erro;
    QString comentario; // heads its group in the report
    Linha linha{};
    std::optional<Duplicatas::Chave> duplicata{};
    QString cnpj{}, cliente{};
    Money aPagar{};
};

// Throws with the reason when the file is damaged, cut, or not this agreement's.
QList<Linha> Le(const DataRow &convenio, const QString &arquivo);

// Settles the invoices that were paid and writes the custody movements, all or nothing: nothing when `passo`, which is
// asked before each line, says false, and an exception when a colleague holds one of the invoices.
std::optional<QList<Resultado>> Processa(const DataRow &convenio, const QString &arquivo, const QList<Linha> &linhas,
                                         const std::function<bool()> &passo = {});

// Gives the file its name as a processed one. Comes after Processa: when the program is killed in between, the next run
// finds the invoices paid, whereas the other way round their payments would be lost.
bool MarcaProcessado(const QString &arquivo);

// `nome` + `extensao`, with a number between them when there is such a file.
QString NomeLivre(const QString &nome, const QString &extensao);

} // namespace Retorno
