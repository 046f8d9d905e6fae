// Does a bill of lading still count? Whoever reads bills asks one of these, in SQL:
//
//     EstaCancelado      it is cancelled or denied: it is declared without its tax, and not charged
//     CTRC_COBRAVEL      its freight is owed: it isn't annulled or replaced either (a database function)
//     PorQueNaoVale      the reason why it isn't
//     LevaMercadoria     its freight is owed, and goods travel with it
//     FaltaAutorizar     it is a CT-e, and the authority hasn't authorised it
//
// A row that is at hand is asked by ctrc/bill/Travas.h. Below stands what an annulment makes of another bill.
#pragma once

#include <QString>

// Also while it stands on an invoice, where it isn't marked as such.
inline QString EstaCancelado(const QString &ctrc)
{
    return QString("CTRC_ESTA_CANCELADO(%1.CANCELADO, %1.PROTOCOLO_CANCELAMENTO, %1.RECUSA_SEFAZ)").arg(ctrc);
}

inline QString FaltaAutorizar(const QString &ctrc)
{
    return QString("(%1.MODELO = 57 and coalesce(%1.PROTOCOLO_TRANSMISSAO, '') = '')").arg(ctrc);
}

// Empty for a bill that counts.
inline QString PorQueNaoVale(const QString &ctrc)
{
    return QString("trim(case when %1.CANCELADO = 'T' or %1.PROTOCOLO_CANCELAMENTO > '' then 'CANCELADO' "
                   "when %1.RECUSA_SEFAZ = 'D' then 'DENEGADO' when %1.TIPO_CTRC = 'ANULAÇÃO' then 'ANULAÇÃO' "
                   "when CTRC_SUBSTITUTO(%1.CODIGO, %1.COD_FILIAL) is not null then 'SUBSTITUÍDO' "
                   "when CTRC_ANULADO_POR(%1.CODIGO, %1.COD_FILIAL) is not null then 'ANULADO' else '' end)")
        .arg(ctrc);
}

// A complement, an annulment and a replaced bill have the notas of another one that does.
inline QString LevaMercadoria(const QString &ctrc)
{
    return QString("(%1.TIPO_CTRC is distinct from 'COMPLEMENTO' and CTRC_COBRAVEL(%1.CODIGO, %1.COD_FILIAL))")
        .arg(ctrc);
}

// The bill O, of whatever month, that C annuls or replaces: it is taken back in C's month, in books, files and reports.
inline const QString queEleAnula =
    " left join CTRC O on O.CODIGO = C.ANULAR_COD and O.COD_FILIAL = C.COD_FILIAL and not " + EstaCancelado("O")
    + " and CTRC_ANULADO_POR(O.CODIGO, O.COD_FILIAL) = C.CODIGO ";

// When the goods of the bill C were delivered, and on which manifest they are. A complement and a replacement travel
// nowhere: their goods did, with the bill that they name.
inline const QString daCargaDeC =
    QStringLiteral("from CTRC V where V.COD_FILIAL = C.COD_FILIAL "
                   "and (V.CODIGO = C.ANULAR_COD or V.CHAVE_ACESSO = nullif(C.CHAVE_ACESSO_CTE_COMPLEMENTADO, ''))))");
inline const QString entregueEm = "coalesce(C.DATA_ENTREGA, (select max(V.DATA_ENTREGA) " + daCargaDeC;
inline const QString viajaEm = "coalesce(CTRC_MANIFESTADO_EM(C.CODIGO, C.COD_FILIAL), "
                               "(select max(CTRC_MANIFESTADO_EM(V.CODIGO, V.COD_FILIAL)) "
                               + daCargaDeC;
