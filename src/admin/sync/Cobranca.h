// An invoice is one thing with its bills, its value and its payment. Where two branches have decided apart, the head
// office's decision stands whole, and somebody does in the invoice's window what the other one had meant.
#pragma once

#include "admin/sync/Linha.h"

namespace Cobranca {

// Stands among an invoice's columns for the bills that it charges.
inline const QString itens = QStringLiteral("DUPLICATA_ITENS");
inline const QString guardadas = QStringLiteral("DUPLICATA_MOVIMENTACAO_ITEM"); // in somebody's custody

// What makes sense only together: who changes one of these columns has decided on all.
QStringList Juntas(const QString &tabela);
// What goes with a decision on a column, but decides nothing itself: a slip follows the value of its invoice.
QStringList Seguem(const QString &tabela, const QString &coluna);
QStringList SeguemItens();                     // of an invoice: they go by its bills
void TiraBoleto(SqlChange &mudanca);           // nobody reads its numbers, unless the change is about nothing else
std::optional<Linha> DuplicataDoItem(const Linha &item);
// The invoices that a change is about by one of their bills: the one that gets it, and the one that has it now.
std::vector<Linha> DuplicatasDe(const SqlChange &mudanca, const Linha &linha);
// The change puts a bill on an invoice that is cancelled: nobody would ever charge it.
bool PoeEmCancelada(const SqlChange &mudanca, const Linha &linha);

// ---- At the bank ----
// It has an invoice as it was sent, and charges it so until somebody tells it otherwise. So the sending stands whatever
// others do with the invoice meanwhile; what it didn't know of is on the lists.
inline const QString enviada = QStringLiteral("ENVIADA_PARA_BANCO");
bool Envia(const SqlChange &mudanca);
bool MudaTitulo(const SqlChange &mudanca); // what a bank would have to hear of
bool EmCobranca(const Linha &duplicata);   // a bank has it, and it is neither paid nor cancelled
// Of a change to an invoice that was sent meanwhile: the columns that stay as the bank has them.
QStringList FicamComoNoBanco(const SqlChange &mudanca, const Linha &duplicata);
QString DoisBoletos(const SqlChange &envio); // what to do when the head office has sent it, too, but otherwise
// What somebody has to tell it. Empty: it has the invoice as it stands here.
QString AvisarOBanco(const Linha &duplicata);

// What has to be done before the row can be as the change has it. Empty when nothing has, or it is about something
// else.
QString Falta(const SqlChange &mudanca, const Linha &linha);
// The bills of an invoice that was just cancelled, or is in force again.
void Conclui(const SqlChange &mudanca, const Linha &linha);
// The change charges a bill that nobody else does: what it had been meanwhile is no matter.
bool Livre(const SqlChange &mudanca, const Linha &linha);
// The invoice of the change still charges the bill, whatever the bill names.
bool AindaCobra(const SqlChange &mudanca, const Linha &linha);
// The bills that an invoice lets go by this change, also those that its branch had not seen on it.
std::vector<Linha> Soltos(const SqlChange &mudanca, const Linha &linha);
// The bill names an invoice that no longer charges it: nobody ever would.
bool Perdido(const Linha &ctrc);

// ---- A bill that one corrects, blocks or annuls while another invoices it ----
inline const QString descontoDoCtrc = QStringLiteral("DESCONTO_PARA_DUPLICATA");
inline const QStringList doCtrc{"VALOR_TOTAL", "COD_PAGADOR", "OBS_BLOQUEIO", descontoDoCtrc}; // an invoice goes by it
struct Acerto
{
    QString script, motivo;
};
std::optional<Linha> Anulado(const SqlChange &mudanca, const Linha &linha); // the bill that this authorised one undoes
// What its invoice has to ask for now, and why; nothing where it does. It may have a discount of its own.
std::optional<Acerto> AcertoDaDuplicata(const Linha &ctrc, bool comDesconto);

// It is as the change wanted it, whoever did it and when; or its invoice no longer charges the bill; or the bank has
// the invoice as it stands here.
bool Resolvida(const SqlChange &mudanca, const Linha &linha);

} // namespace Cobranca
