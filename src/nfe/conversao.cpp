#include "nfe/conversao.h"

namespace nfe {

namespace {

DFE_TABELA(Fretes, TModalidadeFrete, {u"Remetente (CIF)", mfContaEmitente},
           {u"Destinatário (FOB)", mfContaDestinatario}, {u"Terceiros", mfContaTerceiros},
           {u"Próprio Remetente", mfProprioRemetente}, {u"Próprio Destinatário", mfProprioDestinatario},
           {u"Sem Transporte", mfSemFrete})

DFE_TABELA(Eventos, TdfeTpEvento, {u"-99999", teNaoMapeado},
           // of the issuer
           {u"110110", teCCe}, {u"110111", teCancelamento}, {u"110112", teCancSubst}, {u"110130", teComprEntregaNFe},
           {u"110131", teCancComprEntregaNFe}, {u"110140", teEPECNFe}, {u"110150", teAtorInteressadoNFe},
           {u"111500", tePedProrrog1}, {u"111501", tePedProrrog2}, {u"111502", teCanPedProrrog1},
           {u"111503", teCanPedProrrog2},
           // of the addressee
           {u"210200", teManifDestConfirmacao}, {u"210210", teManifDestCiencia},
           {u"210220", teManifDestDesconhecimento}, {u"210240", teManifDestOperNaoRealizada},
           // of the transport
           {u"610500", teRegistroPassagemNFe}, {u"610510", teRegPasNfeProMDFe}, {u"610514", teRegPasNfeProMDFeCte},
           {u"610554", teRegPasAutMDFeComCte}, {u"610600", teRegistroCTe}, {u"610601", teCTeCancelado},
           {u"610610", teMDFeAutorizado}, {u"610611", teMDFeCancelado}, {u"610614", teMDFeAutorizadoComCTe},
           {u"610615", teCancelamentoMDFeAutComCTe},
           // of other authorities
           {u"790700", teAverbacaoExportacao}, {u"990900", teVistoriaSuframa}, {u"990910", teConfInternalizacao})

} // namespace

QString ModFreteParaDescricao(TModalidadeFrete modalidade)
{
    return codigoDe(modalidade) + u" - " + Fretes::texto(modalidade);
}

TdfeTpEvento CodigoParaTpEventoNFe(bool &ok, QStringView codigo) { return Eventos::membro(ok, codigo); }

} // namespace nfe
