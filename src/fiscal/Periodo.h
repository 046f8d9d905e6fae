// What every book and tax file is about: some days of one branch.
#pragma once

#include "app/Anulado.h"
#include "app/Cfop.h"

#include <QDate>
#include <QVariantMap>

struct Periodo
{
    QDate inicio, fim; // both belong to it
    qint64 filial = 0;

    // Of the working branch.
    static Periodo De(QDate inicio, QDate fim);
    static Periodo Mes(int ano, int mes);
    static Periodo MesAnterior();

    bool mesCompleto() const { return inicio.day() == 1 && fim == inicio.addMonths(1).addDays(-1); }
    QVariantMap parametros() const { return {{"inicio", inicio}, {"fim", fim}, {"filial", filial}}; }
};

// SQL: the branch of the period, as E.
inline const QString filialDoPeriodo =
    QStringLiteral(" (select F.*, U.DESCRICAO as UF from FILIAL F left join UF U on U.COD_UF = F.COD_UF "
                   "where F.COD_FILIAL = :filial) E ");
// Its bills are C, and its entry invoices N.
inline const QString conhecimentosDoPeriodo =
    QStringLiteral(" C.COD_FILIAL = :filial and C.DATA_EMISSAO between :inicio and :fim ");
// Those of them that are declared with their tax.
inline const QString conhecimentosQueValem = conhecimentosDoPeriodo + "and not " + EstaCancelado("C") + ' ';
inline const QString entradasDoPeriodo =
    QStringLiteral(" N.COD_FILIAL = :filial and N.DATA_ENTRADA between :inicio and :fim ");
// The amounts of the bill C, which is declared without any once it is cancelled.
inline const QString valoresDoConhecimento = QStringLiteral(R"(
    iif(%1, 0, C.VALOR_TOTAL) as VALOR_TOTAL, iif(%1, 0, C.BASE_CALCULO) as BASE_CALCULO,
    iif(%1, 0, C.ALIQUOTA) as ALIQUOTA, iif(%1, 0, C.VALOR_ICMS) as VALOR_ICMS,
    iif(%1, 0, coalesce(C.VALOR_ISENTO, 0)) as VALOR_ISENTO)")
                                                 .arg(EstaCancelado("C"));
inline QString temCfopDe(const ParDeCfops &par, const char *ctrc)
{
    return QStringLiteral(" coalesce(%1.COD_CFOP, 0) in (%2, %3) ").arg(ctrc).arg(par.dentro).arg(par.fora);
}
inline QString pagoPeloSubstituto(const char *ctrc) { return temCfopDe(cfopsDoSubstituto, ctrc); }
// The bill's tax is owed to another state, where the transport began, as its CT-e says.
inline QString devidoAOutraUF(const char *ctrc) { return temCfopDe(cfopsDeOutraUF, ctrc); }
// The party of the bill C at the other end than its payer. A dispatcher pays at the sender's, a receiver at the
// recipient's.
inline const QString outraParte =
    QStringLiteral(" case C.COD_PAGADOR when C.COD_CLIENTE_ORIGEM then C.COD_CLIENTE_DESTINO "
                   "when C.COD_CLIENTE_DESTINO then C.COD_CLIENTE_ORIGEM "
                   "else iif(C.CIF_FOB = 'C', C.COD_CLIENTE_DESTINO, C.COD_CLIENTE_ORIGEM) end ");
// The items I of the invoice N.
inline const QString itensDaNota =
    QStringLiteral(" I.NUMERO_NOTA = N.NUMERO_NOTA and I.SERIE_NOTA = N.SERIE and I.FORNECEDOR = N.FORNECEDOR ");
// The shipper's invoices that the bill C carries.
inline const QString notasDoConhecimento =
    QStringLiteral(" from NOTAS_FISCAIS_CTRC where COD_CTRC = C.CODIGO and COD_FILIAL_CTRC = C.COD_FILIAL ");
