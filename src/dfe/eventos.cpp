#include "dfe/eventos.h"

#include <vector>

namespace {

struct Evento
{
    QStringView codigo, pasta;
};

constexpr Evento eventos[] = {
    // in the order of TdfeTpEvento
    {u"-99999", u"NaoMapeado"},                   // teNaoMapeado
    {u"110110", u"CCe"},                          // teCCe
    {u"110111", u"Cancelamento"},                 // teCancelamento
    {u"210200", u"ManifDestConfirmacao"},         // teManifDestConfirmacao
    {u"210210", u"ManifDestCiencia"},             // teManifDestCiencia
    {u"210220", u"ManifDestDesconhecimento"},     // teManifDestDesconhecimento
    {u"210240", u"ManifDestOperNaoRealizada"},    // teManifDestOperNaoRealizada
    {u"110112", u"Encerramento"},                 // teEncerramento
    {u"110113", u"EPEC"},                         // teEPEC
    {u"110114", u"InclusaoCondutor"},             // teInclusaoCondutor
    {u"110160", u"MultiModal"},                   // teMultiModal
    {u"310620", u"RegistroPassagem"},             // teRegistroPassagem
    {u"510620", u"RegistroPassagemBRId"},         // teRegistroPassagemBRId
    {u"110140", u"EPECNFe"},                      // teEPECNFe
    {u"610600", u"RegistroCTe"},                  // teRegistroCTe
    {u"610501", u"RegistroPassagemNFeCancelado"}, // teRegistroPassagemNFeCancelado
    {u"610550", u"RegistroPassagemNFeRFID"},      // teRegistroPassagemNFeRFID
    {u"610601", u"CTeCancelado"},                 // teCTeCancelado
    {u"610611", u"MDFeCancelado"},                // teMDFeCancelado
    {u"990900", u"VistoriaSuframa"},              // teVistoriaSuframa
    {u"111500", u"PedProrrog1"},                  // tePedProrrog1
    {u"111501", u"PedProrrog2"},                  // tePedProrrog2
    {u"111502", u"CanPedProrrog1"},               // teCanPedProrrog1
    {u"111503", u"CanPedProrrog2"},               // teCanPedProrrog2
    {u"411500", u"EventoFiscoPP1"},               // teEventoFiscoPP1
    {u"411501", u"EventoFiscoPP2"},               // teEventoFiscoPP2
    {u"411502", u"EventoFiscoCPP1"},              // teEventoFiscoCPP1
    {u"411503", u"EventoFiscoCPP2"},              // teEventoFiscoCPP2
    {u"610500", u"RegistroPassagemNFe"},          // teRegistroPassagemNFe
    {u"990910", u"ConfInternalizacao"},           // teConfInternalizacao
    {u"000000", u"CTeAutorizado"},                // teCTeAutorizado
    {u"610610", u"MDFeAutorizado"},               // teMDFeAutorizado
    {u"610110", u"PrestDesacordo"},               // tePrestDesacordo
    {u"110170", u"GTV"},                          // teGTV
    {u"310610", u"MDFeAutorizado2"},              // teMDFeAutorizado2
    {u"110115", u"NaoEmbarque"},                  // teNaoEmbarque
    {u"310611", u"MDFeCancelado2"},               // teMDFeCancelado2
    {u"610614", u"MDFeAutorizadoComCTe"},         // teMDFeAutorizadoComCTe
    {u"610510", u"RegPasNfeProMDFe"},             // teRegPasNfeProMDFe
    {u"610514", u"RegPasNfeProMDFeCte"},          // teRegPasNfeProMDFeCte
    {u"610554", u"RegPasAutMDFeComCte"},          // teRegPasAutMDFeComCte
    {u"610615", u"CancelamentoMDFeAutComCTe"},    // teCancelamentoMDFeAutComCTe
    {u"790700", u"AverbacaoExportacao"},          // teAverbacaoExportacao
    {u"240130", u"AutCteComplementar"},           // teAutCteComplementar
    {u"240131", u"CancCteComplementar"},          // teCancCteComplementar
    {u"240140", u"CTeSubstituicao"},              // teCTeSubstituicao
    {u"240150", u"CTeAnulacao"},                  // teCTeAnulacao
    {u"240160", u"LiberacaoEPEC"},                // teLiberacaoEPEC
    {u"240170", u"LiberacaoPrazoCanc"},           // teLiberacaoPrazoCanc
    {u"440130", u"AutorizadoRedespacho"},         // teAutorizadoRedespacho
    {u"440140", u"AutorizadoRedespIntermed"},     // teautorizadoRedespIntermed
    {u"440150", u"AutorizadoSubcontratacao"},     // teAutorizadoSubcontratacao
    {u"440160", u"AutorizadoServMultimodal"},     // teautorizadoServMultimodal
    {u"110112", u"CancelamentoPorSubstituicao"},  // teCancSubst
    {u"110116", u"AlteracaoPoltrona"},            // teAlteracaoPoltrona
    {u"110180", u""},                             // teComprEntrega
    {u"110181", u""},                             // teCancComprEntrega
    {u"110115", u""},                             // teInclusaoDFe
    {u"240140", u""},                             // teAutorizadoSubstituicao
    {u"240150", u""},                             // teAutorizadoAjuste
    {u"240170", u""},                             // teLiberacaoPrazoCancelado
    {u"110116", u""},                             // tePagamentoOperacao
    {u"110117", u"ExcessoBagagem"},               // teExcessoBagagem
    {u"310112", u"EncerramentoFisco"},            // teEncerramentoFisco
    {u"110130", u"teComprEntregaNFe"},            // teComprEntregaNFe
    {u"110131", u"CancComprEntregaNFe"},          // teCancComprEntregaNFe
    {u"110150", u"AtorInteressadoNFe"},           // teAtorInteressadoNFe
    {u"610130", u"teComprEntregaCTe"},            // teComprEntregaCTe
    {u"610131", u"CancComprEntregaCTe"},          // teCancComprEntregaCTe
    {u"110117", u""},                             // teConfirmaServMDFe
    {u"110118", u""},                             // teAlteracaoPagtoServMDFe
};
static_assert(std::size(eventos) == size_t(TdfeTpEvento::teAlteracaoPagtoServMDFe) + 1);

struct Conversor
{
    QString familia;
    TStrToTpEvento ler;
};

std::vector<Conversor> &conversores()
{
    static std::vector<Conversor> registrados;
    return registrados;
}

TStrToTpEvento conversorDe(const QString &familia)
{
    for (const Conversor &conversor : conversores())
        if (conversor.familia.compare(familia, Qt::CaseInsensitive) == 0) return conversor.ler;
    return nullptr;
}

} // namespace

QStringView codigoDe(TdfeTpEvento evento) { return eventos[size_t(evento)].codigo; }
QString TpEventoParaCodigo(TdfeTpEvento evento) { return textoFixo(codigoDe(evento)); }
QString TpEventoParaDescricao(TdfeTpEvento evento) { return textoFixo(eventos[size_t(evento)].pasta); }

void RegistrarConversorEvento(TStrToTpEvento conversor, const QString &familia)
{
    if (!conversorDe(familia)) conversores().push_back({familia, conversor});
}

TdfeTpEvento CodigoParaTpEventoDFe(bool &ok, QStringView texto, const QString &familia)
{
    ok = false;
    const TStrToTpEvento ler = conversorDe(familia);
    return ler ? ler(ok, texto) : TdfeTpEvento::teNaoMapeado;
}
