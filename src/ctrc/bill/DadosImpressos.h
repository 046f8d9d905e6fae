// A bill shows, prints and declares its parties as they were when it was written, not as the register has them later.
// That copy is its row of CTRC_DADOS_IMPRESSOS; until the bill is saved it is a map of the columns.
#pragma once

#include "ctrc/bill/Conhecimento.h"
#include "pricing/Frete.h"

// Once the bill has been printed or authorised, and for a complement, only a party or a species that was exchanged is
// copied again.
void CopiaPartes(QVariantMap &impressos, const Conhecimento &ctrc);
void CopiaCarga(QVariantMap &impressos, const DataSet &ctrc, const CargaDoFrete &carga,
                const MercadoriasFrete &mercadorias, const QString &especie);

// For the screen. `parte`: "REMETENTE", "DESTINATARIO", "CONSIGNATARIO" or "REDESPACHO".
QString NomeImpresso(const QVariantMap &impressos, const QString &parte);
QString EnderecoImpresso(const QVariantMap &impressos, const QString &parte);
QString CadastroImpresso(const QVariantMap &impressos, const QString &parte); // registration, phone, rate table
