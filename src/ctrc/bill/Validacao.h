// Whether a bill of lading may be saved as it stands.
#pragma once

#include "ctrc/bill/Conhecimento.h"

#include <optional>

struct ConhecimentoAValidar
{
    const Conhecimento &ctrc;
    const DataSet &cfop;
    const DataSet &nota; // the one by which a bill that was entered before is recognised
    bool notasMudaram = false; // in this edit
    bool outrosValoresInformados = false; // and not calculated since
    // Where nobody has chosen the route for these towns: the one by which such goods go; null: only the user can tell.
    std::optional<QVariant> rotaCerta{};
    const QMap<QString, LocalDoCTRC> &locais; // "COLETA" and "ENTREGA", as route and parties have them
    const QMap<QString, QString> &moravam;    // who has the goods there, when the bill was saved
};

// The transport begins in another state than the branch's, which gets the tax.
bool ColhidoEmOutroEstado(const DataSet &linha);

// Another bill that charges the way of a nota of this one, by CODIGO and COD_FILIAL, or that was begun when its goods
// came in (RECEBIDA). `ctrc` is a row of CTRC; its notas are stored already. Empty: there is none.
DataRow OutroCtrcDaNota(const QVariantMap &ctrc);

// The first thing that is wrong. What is only doubtful is asked on the way.
std::optional<Objecao> ValidaConhecimento(const ConhecimentoAValidar &dados);
