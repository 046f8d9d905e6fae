// What keeps a bill of lading from being changed or deleted.
#pragma once

#include "app/Anulado.h"
#include "data/dataset.h"

// The bills of an earlier month are closed from this day of each month on, and those of two months ago for good.
bool MesFechado(QDate emissao, QDate hoje, int dia);
bool CTRCMesAnteriorBloqueado(QDate emissao); // the same for today, when the settings close months
QString MensagemMesBloqueado();
bool EmissaoForaDoMes(QDate emissao); // it is not of the current month, and the settings mind that

bool ExisteLivroRegistro(QDate data, qint64 filial); // an exit book covers the day, and the settings mind that

// For a bill that was just cancelled: its recorded book may have it still, or what the accountant got of its month.
void AvisaSeJaDeclarado(QDate data, qint64 filial);

// These say why not, and ask what has to be asked.
bool DaFilialDeTrabalho(const DataSet &ctrc); // its routes, its state and its certificate are that one's
bool PodeEditarCTRC(const DataSet &ctrc);
bool PodeExcluirCTRC(const DataSet &ctrc);

// SQL, of the bill CTRC: somebody has typed it, where its goods' reception began it; and it isn't cancelled.
inline const QString digitado =
    "(CTRC.DATA_EMISSAO is not null or CTRC.COD_CLIENTE_ORIGEM is not null) and not " + EstaCancelado("CTRC");

QStringList CamposAptosCorrecao();         // the columns that may still change once a bill has its date of issue
bool EhCTe(const DataSet &ctrc);           // not on paper
bool CompletaOuAnula(const DataSet &ctrc); // another CT-e, whose goods, route and price it has
bool Transmitido(const DataSet &ctrc);
bool Denegado(const DataSet &ctrc);     // its number is spent, and it is worth nothing
bool Cancelado(const DataSet &ctrc);    // or denied, as EstaCancelado(): also while it stands on an invoice
bool PrecoFechado(const DataSet &ctrc); // authorised; or printed on paper, and the settings mind that
