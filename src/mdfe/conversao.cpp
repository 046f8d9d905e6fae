#include "mdfe/conversao.h"

#include <array>

namespace mdfe {

namespace {

using enum TSchemaMDFe;

constexpr std::array<QStringView, 19> schemas = {u"Erro",
                                                 u"MDFe",
                                                 u"EventoMDFe",
                                                 u"consReciMDFe",
                                                 u"consSitMDFe",
                                                 u"consStatServMDFe",
                                                 u"mdfeModalAereo",
                                                 u"mdfeModalAquaviario",
                                                 u"mdfeModalFerroviario",
                                                 u"mdfeModalRodoviario",
                                                 u"evCancMDFe",
                                                 u"evEncMDFe",
                                                 u"evIncCondutorMDFe",
                                                 u"distDFeInt",
                                                 u"consMDFeNaoEnc",
                                                 u"evInclusaoDFeMDFe",
                                                 u"evPagtoOperMDFe",
                                                 u"evConfirmaServMDFe",
                                                 u"evAlteracaoPagtoServMDFe"};

// In the order of the services.
constexpr std::array schemasDosServicos = {schMDFe,       schconsReciMDFe,   schconsSitMDFe, schconsStatServMDFe,
                                           schEventoMDFe, schconsMDFeNaoEnc, schdistDFeInt,  schMDFe};

DFE_TABELA(Servicos, TLayOutMDFe, {u"MDFeRecepcao", LayMDFeRecepcao}, {u"MDFeRetRecepcao", LayMDFeRetRecepcao},
           {u"MDFeConsultaProtocolo", LayMDFeConsulta}, {u"MDFeStatusServico", LayMDFeStatusServico},
           {u"RecepcaoEvento", LayMDFeEvento}, {u"MDFeConsNaoEnc", LayMDFeConsNaoEnc},
           {u"MDFeDistDFeInt", LayMDFeDistDFeInt}, {u"MDFeRecepcaoSinc", LayMDFeRecepcaoSinc})

DFE_TABELA(Eventos, TdfeTpEvento, {u"-99999", teNaoMapeado}, {u"110111", teCancelamento}, {u"110112", teEncerramento},
           {u"110114", teInclusaoCondutor}, {u"110115", teInclusaoDFe}, {u"110116", tePagamentoOperacao},
           {u"310112", teEncerramentoFisco}, {u"510620", teRegistroPassagemBRId}, {u"110117", teConfirmaServMDFe},
           {u"110118", teAlteracaoPagtoServMDFe})

DFE_TABELA(AltoDesempenho, TIndicador, {u"1", tiSim}, {u"", tiNao})
DFE_TABELA(Responsaveis, TRspSegMDFe, {u"EMITENTE", rsEmitente}, {u"TOMADOR SERVICO", rsTomadorServico})

} // namespace

QString RspSeguroMDFeToStrText(TRspSegMDFe responsavel) { return textoFixo(Responsaveis::texto(responsavel)); }

QString IndAltoDesempToStr(TIndicador indicador) { return textoFixo(AltoDesempenho::texto(indicador)); }
TIndicador StrToIndAltoDesemp(bool &ok, QStringView texto) { return AltoDesempenho::membro(ok, texto); }

double VersaoMDFeToDbl(TVersaoMDFe versao) { return codigoDe(versao).toDouble(); }

TVersaoMDFe DblToVersaoMDFe(bool &ok, double numero)
{
    ok = numero == 1.0 || numero == 3.0;
    return numero == 3.0 ? TVersaoMDFe::ve300 : TVersaoMDFe::ve100;
}

QString GetVersaoModalMDFe(TVersaoMDFe versao, TModalMDFe modal)
{
    return codigoDe(modal).isEmpty() ? QString() : VersaoMDFeToStr(versao);
}

QString SchemaMDFeToStr(TSchemaMDFe schema) { return textoFixo(schemas.at(size_t(schema))); }

QString LayOutToServico(TLayOutMDFe layout) { return textoFixo(Servicos::texto(layout)); }
TLayOutMDFe ServicoToLayOut(bool &ok, QStringView servico) { return Servicos::membro(ok, servico); }

TSchemaMDFe LayOutToSchema(TLayOutMDFe layout)
{
    return size_t(layout) < schemasDosServicos.size() ? schemasDosServicos[size_t(layout)] : schErro;
}

TdfeTpEvento StrToTpEventoMDFe(bool &ok, QStringView codigo) { return Eventos::membro(ok, codigo); }

} // namespace mdfe
