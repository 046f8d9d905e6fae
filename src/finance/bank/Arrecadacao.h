// An invoice as a title of a collection agreement. The remittance and the printed slip both get it from here, so that
// what the customer pays is what the bank was told.
#pragma once

#include "boleto/BrBoleto.h"
#include "data/query.h"
#include "finance/invoices/Duplicata.h"

// The layout of an agreement's bank (COD_BANCO), unless the remittance standard names one of its own; cobNenhum when
// there is none.
Boleto::TBrTipoCobranca CobrancaDoConvenio(const QString &padraoRemessa, qint64 banco);

DataRow LeConvenio(qint64 codigo);                                        // its row; empty when there is none
void PreencheConta(Boleto::TBrCedente &cedente, const DataRow &convenio); // the numbers that the bank knows us by

// Of two agreements: they are wallets of one payee. Those share their title numbers, their count of remittances and
// their return files. Some banks give no number.
inline const QString sqlMesmoCedente =
    QStringLiteral("DELA.COD_BANCO is not distinct from ESTE.COD_BANCO "
                   "and DELA.COD_CEDENTE is not distinct from ESTE.COD_CEDENTE "
                   "and DELA.NUMERO_CONVENIO is not distinct from ESTE.NUMERO_CONVENIO");

// Of an invoice: it went to the bank under :convenio, or under another wallet of the same payee.
inline const QString sqlEnviadaPeloCedente =
    "(DUPLICATA.ENVIADA_PARA_BANCO = 'T' and exists (select 1 from CONVENIO_COBRANCA DELA, CONVENIO_COBRANCA ESTE "
    "where DELA.COD_CONVENIO = DUPLICATA.COD_CONVENIO_COBRANCA and ESTE.COD_CONVENIO = :convenio and "
    + sqlMesmoCedente + "))";

// The titles of one agreement and of one branch, which is their payee. What can't be a title throws Duplicatas::Recusa
// or Boleto::EBrBoletoException.
class TDados_Arrecadacao
{
public:
    TDados_Arrecadacao(const DataRow &convenio, const DataRow &filial); // LeConvenio(), LeFilial()

    Boleto::TBrBoleto BrBoleto;

    // Adds the invoice to the titles, and tells what stands on its slip: the nosso número as the bank prints it.
    // Nothing when the bank gives the number, and with it the slip.
    Duplicatas::DadosDoBoleto CriaTitulo(const DataSet &duplicata);
    // The same, and the invoice counts as sent, with that slip. Needs a transaction, which keeps it locked. One that
    // was sent before is refused: the bank would register it twice.
    void Envia(Duplicatas::Chave duplicata, bool jaEnviada = false);

    bool Cooperativa() const; // one of the two standards that the program writes in a form of its own

    // The slip of an invoice that went to the bank without one, by the invoice's own agreement.
    static void Gerar_Boleto_Bancario(Duplicatas::Chave duplicata);

private:
    void PreencheCedente(const DataRow &filial);
    void PreencheEncargos(Boleto::TBrTitulo &titulo) const;

    DataRow m_convenio;
    Query m_duplicata;
};
