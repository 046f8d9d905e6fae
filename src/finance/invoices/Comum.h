// What several windows of the invoices show or ask alike.
#pragma once

#include "app/forms/Formulario.h"
#include "finance/invoices/Duplicata.h"

#include <optional>

namespace Duplicatas {

// The invoice that a typed number means: Chave() when there is none. Where several branches have it, the user chooses;
// nothing when he does not.
std::optional<Chave> Escolhe(qint64 numero);

void Trava(Query &duplicata); // Recusa when a colleague has changed anything in it since it was read

void Abre(Query &consulta, Chave duplicata); // one with :numero and :filial, anew
Query &Ctrcs(Query &itens);                  // describes the bills of an invoice, for Abre
void MostraCtrcs(Grid &grade, DataSet &ctrcs);
Query &ConveniosAtivos(Query &lista);

// " Nº 7 no valor de 1.000,00 do cliente 11222333000181 - ACME", the end of the audit sentences about a payment
QString SobreOPagamento(const DataSet &duplicata);
QString DoCliente(const DataSet &duplicata);  // "11222333000181 - ACME"
QStringList Marcas(const DataSet &duplicata); // that it is paid, and at the bank

// The invoice's copy of the customer's two addresses, to be read only.
class Enderecos : public Page
{
public:
    explicit Enderecos(QWidget *parent, const QString &name = {}) : Page(parent, name) {}
    Enderecos &de(DataSet &duplicata);
};

} // namespace Duplicatas
