// What a correction letter tells the tax authority.
#pragma once

#include "cte/evento.h"
#include "cte/modelo.h"
#include "issuing/Montagem.h"

// Where a column of CTRC, CTRC_DADOS_IMPRESSOS or NOTAS_FISCAIS_CTRC stands in the CT-e, as MontagemCTe.cpp writes it.
struct CampoXml
{
    QString grupo, campo;
};
CampoXml CampoXmlCartaCorrecao(const QString &coluna); // empty for what the CT-e doesn't have

// For a query: whether this row of CARTA_CORRECAO concerns the CT-e, which a discount doesn't, and was never sent.
QString CartaPorTransmitir(const QString &carta);

// Of the rows of PROC_CARTA_CORRECAO. `ctrc`: the bill as it is by now.
std::vector<cte::TInfCorrecaoCollectionItem> Correcoes(const std::vector<Linha> &itens, const Linha &ctrc,
                                                       const cte::TCTe &autorizado);
