// The coded fields that only the NF-e has.
#pragma once

#include "dfe/eventos.h"

namespace nfe {

// Who pays the freight. A missing or unknown code makes nobody the payer.
enum class TModalidadeFrete : quint8 {
    mfSemFrete,
    mfContaEmitente,
    mfContaDestinatario,
    mfContaTerceiros,
    mfProprioRemetente,
    mfProprioDestinatario
};
DFE_CODIGOS(ModFrete, TModalidadeFrete, {u"9", mfSemFrete}, {u"0", mfContaEmitente}, {u"1", mfContaDestinatario},
            {u"2", mfContaTerceiros}, {u"3", mfProprioRemetente}, {u"4", mfProprioDestinatario})
QString ModFreteParaDescricao(TModalidadeFrete modalidade); // "0 - Remetente (CIF)"

TdfeTpEvento CodigoParaTpEventoNFe(bool &ok, QStringView codigo);

} // namespace nfe
