// What several windows of the invoices show or ask alike.
#pragma once

#include "app/forms/Formulario.h"
#include "finance/invoices/Duplicata.h"

#include <optional>

namespace Duplicatas {

// The invoice that a typed number means: Chave() when there is none. Where several branches have it, the user chooses;
// nothing when he does not.
std::optional<Chave> Escolhe(qint64 numero);

// Reads it again. False when it is gone, or a colleague has given its number to another customer's; the user knows.
bool ReleAMesma(Query &duplicata);

// The bank calls for an invoice as it was sent until somebody tells it otherwise. Says so, and asks whether to go on;
// true for what no bank has.
bool MudaOQueOBancoTem(const DataSet &duplicata);

// Nor does it hear of what was paid without its slip, wherever the money came: this invoice as it has it, or nothing.
QStringList RecebidaSemOBanco(const DataSet &duplicata);
void LembraDoBanco(const QStringList &recebidas); // says so, once for all of them

// What was agreed on for this open invoice alone, once its bills go on to another one, which asks for their sum. Empty
// where there is nothing of it.
QString CombinadoSoNela(const DataSet &duplicata, DataSet &ctrcs);
void LembraDoCombinado(const QString &combinado);

// Before the customer or the bank gets them: asks about those that charge a bill which no longer counts.
bool PodemSair(const QList<Chave> &duplicatas);

// Asks before a paid invoice is cancelled or deleted. `feito` is what then has been done: "Cancelada"
bool AbreMaoDoPagamento(const DataSet &duplicata, const QString &feito);

// The commission of an earlier month that a seller has for this receipt, to remind who takes it from him. Else empty.
QString ComissaoDevida(const DataSet &duplicata);

struct Comissao
{
    QString deQuem, duplicata; // "RAFAEL em 12/2023"
    Money valor;
};
// The sellers have theirs of this month, with the salaries. What a receipt adds to it all the same, or nothing.
bool ComissoesPagas(QDate mes);
QList<Comissao> ComissaoTardia(const DataSet &duplicata);
void LembraDaComissao(const QList<Comissao> &tardias); // says so once, with what each seller is still owed

void Abre(Query &consulta, Chave duplicata); // one with :numero and :filial, anew
Query &Ctrcs(Query &itens);                  // describes the bills of an invoice, for Abre
void MostraCtrcs(Grid &grade, DataSet &ctrcs);
Query &ConveniosAtivos(Query &lista);

// " n° 7 No valor de 1.000,00 do cliente 11222333000181 - ACME", the end of the audit sentences about a payment
QString SobreOPagamento(const DataSet &duplicata);
QString DoCliente(const DataSet &duplicata); // "11222333000181 - ACME"

void Imprime(qint64 primeira, qint64 ultima, qint64 filial, bool porEmail = false);

// The invoice's copy of the customer's two addresses, to be read only.
class Enderecos : public Page
{
public:
    explicit Enderecos(QWidget *parent, const QString &name = {}) : Page(parent, name) {}
    Enderecos &de(DataSet &duplicata);
};

} // namespace Duplicatas
