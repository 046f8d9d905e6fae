#include "mdfe/familia.h"

#include "dfe/emissao/regras.h"
#include "mdfe/conversao.h"

namespace mdfe {

const TFamiliaDFe &familia()
{
    static const TFamiliaDFe mdfe = {.nome = "MDFe",
                                     .sigla = "MDF-e",
                                     .documento = "Manifesto",
                                     .impresso = "DAMDFE",
                                     .espaco = espacoDeNomes.toString(),
                                     .assinado = "infMDFe",
                                     .modelos = {{58, "MDFe", "mdfeProc"}},
                                     .lerEvento = StrToTpEventoMDFe,
                                     .erro = TFamiliaDFe::erroDoTipo<EBrMDFeException>};
    return mdfe;
}

const TRegrasDeEmissao &regras()
{
    using enum TdfeTpEvento;
    using enum TLayOutMDFe;
    using enum TSchemaMDFe;
    constexpr auto servico = LayOutToServico;
    constexpr auto schema = SchemaMDFeToStr;
    static const TRegrasDeEmissao mdfe = {
        .modais = {{"rodo", schema(schmdfeModalRodoviario)},
                   {"aereo", schema(schmdfeModalAereo)},
                   {"aquav", schema(schmdfeModalAquaviario)},
                   {"ferrov", schema(schmdfeModalFerroviario)}},
        .comQRCodeAssinado = {TdfeTipoEmissao::teContingencia},
        .modos = {{58, {servico(LayMDFeRecepcao), "MDFeRecepcao", "mdfeRecepcaoLote"}, {"retEnviMDFe"}},
                  {58, {servico(LayMDFeRecepcaoSinc), "MDFeRecepcaoSinc", "mdfeRecepcao"}, {"retMDFe"}, "MDF-e", true}},
        .maximoDoLote = 1,
        .maximoDeKbytes = 1024,
        .recibo = {servico(LayMDFeRetRecepcao), "MDFeRetRecepcao", "mdfeRetRecepcao"},
        .naoConfirmados = "Manifesto(s) não confirmado(s):",
        .consulta = {servico(LayMDFeConsulta), "MDFeConsulta", "mdfeConsultaMDF"},
        .canceladoSoMudaOStatus = true,
        .eventos = {{teCancelamento, "evCancMDFe", schema(schevCancMDFe)},
                    {teEncerramento, "evEncMDFe", schema(schevEncMDFe)},
                    {teInclusaoCondutor, "evIncCondutorMDFe", schema(schevIncCondutorMDFe)},
                    {teInclusaoDFe, "evIncDFeMDFe", schema(schevInclusaoDFeMDFe)},
                    {tePagamentoOperacao, "evPagtoOperMDFe", schema(schevPagtoOperMDFe)},
                    {teConfirmaServMDFe, "evConfirmaServMDFe", schema(schevConfirmaServMDFe)},
                    {teAlteracaoPagtoServMDFe, "evAlteracaoPagtoServMDFe", schema(schevAlteracaoPagtoServMDFe)}},
        .evento = {servico(LayMDFeEvento), "MDFeRecepcaoEvento", "mdfeRecepcaoEvento"},
        .maximoDeEventos = 1,
        .eventoRegistrado = {135, 136}};
    return mdfe;
}

} // namespace mdfe
