// The file that registers invoices at the bank.
#pragma once

#include "finance/invoices/Duplicata.h"

#include <functional>
#include <optional>

struct PedidoDeRemessa
{
    qint64 convenio = 0;
    QList<Duplicatas::Chave> duplicatas;
    std::function<bool()> passo{}; // before each invoice; false stops the run
    // A file of its name is there already, and may be one that the bank has not had yet. Without an answer it stays.
    std::function<bool(const QString &arquivo)> substitui{};
};

// For invoices of one branch, which is the payee. Their marks, the agreement's counter and the file come about together
// or not at all. Gives the file, an empty name for a cooperative agreement that wants none, and nothing when it was
// stopped. Throws with the reason.
std::optional<QString> GeraRemessa(const PedidoDeRemessa &pedido);

// The same for invoices of several branches, each with its own file, before the user's eyes: he is told what came of it
// (GerarArquivoRemessa.cpp).
void RemeteAoBanco(const QList<Duplicatas::Chave> &duplicatas, qint64 convenio);
