// How an invoice's discount follows its bills, its receipt and its correction: of a row that is being edited.
//
// DESCONTO is what it grants now. DESCONTO_COMBINADO is, on a paid invoice, what it had granted before the receipt
// brought more (the trigger DUPLICATA_COMBINADO keeps it); on an open one, a discount greater than the amount, of which
// the rest waits for the next bill.
#pragma once

#include "finance/invoices/Itens.h"

namespace Duplicatas {

// Its bills came to `antes` and come to `agora`. A bill brings its own discount and takes it along; what somebody typed
// beyond these stays.
Money DescontoCom(Money desconto, const Soma &antes, const Soma &agora);
// The same of the row, as far as there is something to take it from, and of the one that a reversal gives back.
void SegueCtrcs(DataSet &duplicata, const Soma &antes, const Soma &agora, bool mantemValor);

// What is owed can be corrected on a paid invoice, too: once its receipt is reversed, that is what is asked for. A
// discount that the receipt had brought goes with it.
void SegueCorrecao(DataSet &duplicata);

// It is to be paid again, as it was before the receipt.
void EstornaRecebimento(DataSet &duplicata);
// What a paid one then asks for besides what was received, the discount given at the counter included. It may have been
// charged elsewhere since.
Money NaoRecebido(const DataSet &duplicata);

} // namespace Duplicatas
