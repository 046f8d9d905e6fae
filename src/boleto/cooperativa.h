// The slips of the cooperative agreements (bank 756) whose files the program writes and reads in a form of its own:
// "Remessa CNAB 240 Sicoob", "Remessa CNAB 240 DiviCred" and "Retorno CNAB 400". For the component they are two more
// banks (cobCooperativaSicoob, cobCooperativaDiviCred); the number of the invoice is the nosso número.
#pragma once

#include "boleto/BrBanco.h"

namespace Boleto {

// The bank of an agreement's remittance standard (PADRAO_ARQUIVO_REMESSA); cobNenhum for all others.
TBrTipoCobranca CobrancaCooperativa(const QString &PadraoRemessa);

struct DadosBancarios
{
    QString NossoNumero, LinhaDigitavel, CodigoBarras;
};

// What stands on an invoice's slip; all empty for other standards.
DadosBancarios GeraDadosBancariosDuplicata(const QString &PadraoRemessa, int CodDuplicata, Money Valor,
                                           QDate Vencimento, const QString &Agencia, const QString &CodCedente,
                                           const QString &Carteira);

QString DigitoNossoNumero(const QString &Agencia, const QString &CodCedente, const QString &Numero);

} // namespace Boleto
