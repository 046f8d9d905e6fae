// What the core needs to know in order to store, send and ask for CT-es.
#include "cte/conversao.h"
#include "cte/proc.h"
#include "dfe/emissao/regras.h"

namespace cte {

const TFamiliaDFe &familia()
{
    static const TFamiliaDFe cte = {
        .nome = "CTe",
        .sigla = "CT-e",
        .documento = "Conhecimento",
        .impresso = "DACTE",
        .espaco = espacoDeNomes.toString(),
        .assinado = "infCte",
        .modelos = {{57, "CTe", "cteProc"}, {64, "GTVe", "GTVeProc"}, {67, "CTeOS", "cteOSProc"}},
        .lerEvento = CodigoParaTpEventoCTe,
        .erro = TFamiliaDFe::erroDoTipo<EBrCTeException>};
    return cte;
}

const TRegrasDeEmissao &regras()
{
    using enum TdfeTpEvento;
    using enum TLayOutCTe;
    using enum TSchemaCTe;
    constexpr auto servico = TLayOutCTeParaServico;
    constexpr auto schema = TSchemaCTeParaCodigo;
    const auto evento = [](TdfeTpEvento tipo, TSchemaCTe detalhe, const QString &naTabela = {}) {
        return TRegrasDeEmissao::Evento{tipo, schema(detalhe), schema(detalhe), naTabela};
    };
    static const TRegrasDeEmissao cte = {
        .modais = {{"rodo", schema(schcteModalRodoviario)},
                   {"rodoOS", schema(schcteModalRodoviarioOS)},
                   {"aereo", schema(schcteModalAereo)},
                   {"aquav", schema(schcteModalAquaviario)},
                   {"duto", schema(schcteModalDutoviario)},
                   {"ferrov", schema(schcteModalFerroviario)},
                   {"multimodal", schema(schcteMultiModal)}},
        .comQRCodeAssinado = {TdfeTipoEmissao::teDPEC, TdfeTipoEmissao::teFSDA},
        .modos =
            {{57, {servico(LayCTeRecepcao), "CteRecepcao", "cteRecepcaoLote"}, {"retEnviCte"}},
             {57, {servico(LayCTeRecepcaoSinc), "CteRecepcaoSinc", "cteRecepcaoSinc"}, {"retCTe"}, "CT-e", true, false},
             {64,
              {servico(LayCTeRecepcaoGTVe), "CTeRecepcaoGTVe", "CTeRecepcaoGTVe"},
              {"retGTVe"},
              "GTV-e",
              true,
              false},
             {67,
              {servico(LayCTeRecepcaoOS), "CteRecepcaoOS", "cteOSRecepcao"},
              {"retCTeOS", "retEnviOS", "retConsReciCTe"},
              "CT-e OS"}},
        .maximoDoLote = 50,
        .maximoDeKbytes = 500,
        .recibo = {servico(LayCTeRetRecepcao), "CteRetRecepcao", "cteRetRecepcao"},
        .naoConfirmados = "Conhecimento(s) não confirmado(s):",
        .consulta = {servico(LayCTeConsulta), "CteConsulta", "cteConsultaCT"},
        .eventos = {evento(teCCe, schevCCeCTe), evento(teCancelamento, schevCancCTe),
                    evento(teEPEC, schevEPECCTe, servico(LayCTeEventoAN)), evento(teMultiModal, schevRegMultimodal),
                    evento(tePrestDesacordo, schevPrestDesacordo), evento(teGTV, schevGTV),
                    evento(teComprEntrega, schevCECTe), evento(teCancComprEntrega, schevCancCECTe)},
        .evento = {servico(LayCTeEvento), "CteRecepcaoEvento", "cteRecepcaoEvento"},
        .maximoDeEventos = 20,
        .eventoRegistrado = {134, 135, 136},
        .ufComPrefixoSoap = 51};
    return cte;
}

} // namespace cte
