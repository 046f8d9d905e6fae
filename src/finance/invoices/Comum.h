// What several windows of the invoices show or ask alike.
#pragma once

#include "app/forms/Formulario.h"
#include "finance/invoices/Duplicata.h"

#include <map>
#include <optional>

namespace Duplicatas {

// The invoice that a typed number means: Chave() when there is none. Where several branches have it, the user chooses;
// nothing when he does not.
std::optional<Chave> Escolhe(qint64 numero);

// Reads it again. False when it is gone, or a colleague has given its number to another customer's; the user knows.
bool ReleAMesma(Query &duplicata);
void Trava(Query &duplicata); // Recusa when a colleague has changed anything in it since it was read

// The bank calls for an invoice as it was sent until somebody tells it otherwise. Says so, and asks whether to go on;
// true for what no bank has.
bool MudaOQueOBancoTem(const DataSet &duplicata);

// What was agreed on for this open invoice alone, once its bills go on to another one, which asks for their sum. Empty
// where there is nothing of it.
QString CombinadoSoNela(const DataSet &duplicata, DataSet &ctrcs);

// Before the customer or the bank gets them: asks about those that charge a bill which no longer counts.
bool PodemSair(const QList<Chave> &duplicatas);

// Asks before an invoice is given up that is paid, or that the bank has. `feito` is what it then is: "Cancelada"
bool AbreMao(const DataSet &duplicata, const QString &feito);

// The commission of an earlier month that a seller has for this receipt, to remind who takes it from him. Else empty.
QString ComissaoDevida(const DataSet &duplicata);

bool ComissoesPagas(QDate mes); // the sellers have theirs, with the salaries

// What receipts leave to be done elsewhere, said once for all of them: the bank still calls for what was paid without
// its slip, and commissions grow that have been paid.
class DepoisDeReceber
{
public:
    void anota(const DataSet &duplicata);
    void lembra();

private:
    QStringList m_noBanco;
    std::map<QString, std::pair<Money, QStringList>> m_comissoes; // of "RAFAEL em 12/2023", for these invoices
};

void Abre(Query &consulta, Chave duplicata); // one with :numero and :filial, anew
Query &Ctrcs(Query &itens);                  // describes the bills of an invoice, for Abre
void MostraCtrcs(Grid &grade, DataSet &ctrcs);
Query &ConveniosAtivos(Query &lista);

// " n° 7 No valor de 1.000,00 do cliente 11222333000181 - ACME", the end of the audit sentences about a payment
QString SobreOPagamento(const DataSet &duplicata);
QString DoCliente(const DataSet &duplicata); // "11222333000181 - ACME"

// The invoice's copy of the customer's two addresses, to be read only.
class Enderecos : public Page
{
public:
    explicit Enderecos(QWidget *parent, const QString &name = {}) : Page(parent, name) {}
    Enderecos &de(DataSet &duplicata);
};

} // namespace Duplicatas
