// What has to be so before a collection or a bill of lading takes a customer. Each check tells the user itself what is
// wrong; the caller only goes by the answer.
#pragma once

#include <QDate>
#include <QString>

namespace TfrmRegrasNegocio {

bool VerificaStatusCliente(const QString &documento); // his situation allows collections

// "DATA": no collection is dated after today. "CLIENTE": this customer has none today, or the user wants another one.
bool VerificaColeta(const QString &tipo, const QString &codCliente);

bool VerificarCadastro(QDate ultimaMovimentacao); // true: he has been away so long that his data need a look
void ReverCadastro(const QString &codCliente);    // opens the customer for that look
void MostraObsCliente(const QString &cliente, const QString &obs);

} // namespace TfrmRegrasNegocio
