// What has to be so before a collection or a bill of lading takes a customer. Each check tells the user itself what is
// wrong; the caller only goes by the answer.
#pragma once

#include <QDate>
#include <QString>
#include <QVariant>

class DataSet;

namespace TfrmRegrasNegocio {

bool VerificaStatusCliente(const QString &codCliente); // his situation allows collections

// "DATA": no collection is dated after this new one. "CLIENTE": he has none today, or the user wants another one.
bool VerificaColeta(const QString &tipo, const QString &codCliente, QDate data = {});

bool VerificarCadastro(QDate ultimaMovimentacao); // true: he has been away so long that his data need a look
void ReverCadastro(const QString &codCliente);    // opens the customer for that look
// Today is the latest day on which something was done for him, or for both.
void RegistraMovimentacao(const QVariant &codCliente, const QVariant &outroCliente = {});

bool FaltaRegime(const DataSet &cliente); // he has a state registration and no tax regime; says nothing
// True: the user was asked to look at his data.
bool AvisaFaltaDeRegime(const DataSet &cliente);
bool AvisaRevisaoVencida(const DataSet &cliente); // the last look is older than the bills' settings allow

} // namespace TfrmRegrasNegocio
