#include "cte/conversao.h"

#include <array>

namespace cte {

namespace {

using enum TSchemaCTe;

constexpr std::array<QStringView, 27> schemas = {u"Erro",
                                                 u"CTe",
                                                 u"CTeOS",
                                                 u"GTVe",
                                                 u"cancCTe",
                                                 u"InutCTe",
                                                 u"EventoCTe",
                                                 u"consReciCTe",
                                                 u"consSitCTe",
                                                 u"consStatServCTe",
                                                 u"consCad",
                                                 u"cteModalAereo",
                                                 u"cteModalAquaviario",
                                                 u"cteModalDutoviario",
                                                 u"cteModalFerroviario",
                                                 u"cteModalRodoviario",
                                                 u"cteMultiModal",
                                                 u"evEPECCTe",
                                                 u"evCancCTe",
                                                 u"evRegMultimodal",
                                                 u"evCCeCTe",
                                                 u"distDFeInt",
                                                 u"cteModalRodoviarioOS",
                                                 u"evPrestDesacordo",
                                                 u"evGTV",
                                                 u"evCECTe",
                                                 u"evCancCECTe"};

struct Servico
{
    QStringView nome;
    TSchemaCTe schema;
};
constexpr std::array<Servico, 13> servicos = {{
    {u"CTeRecepcao", schCTe},
    {u"CTeRetRecepcao", schconsReciCTe},
    {u"CTeCancelamento", schcancCTe},
    {u"CTeInutilizacao", schInutCTe},
    {u"CTeConsultaProtocolo", schconsSitCTe},
    {u"CTeStatusServico", schconsStatServCTe},
    {u"CTeConsultaCadastro", schconsCad},
    {u"RecepcaoEvento", schEventoCTe},
    {u"RecepcaoEventoAN", schEventoCTe},
    {u"CTeDistribuicaoDFe", schdistDFeInt},
    {u"CTeRecepcaoOS", schCTeOS},
    {u"CTeRecepcaoSinc", schCTe},
    {u"CTeRecepcaoGTVe", schGTVe},
}};

DFE_TABELA(Eventos, TdfeTpEvento, {u"-99999", teNaoMapeado}, {u"110110", teCCe}, {u"110111", teCancelamento},
           {u"110113", teEPEC}, {u"110160", teMultiModal}, {u"110170", teGTV}, {u"110180", teComprEntrega},
           {u"110181", teCancComprEntrega}, {u"610110", tePrestDesacordo}, {u"310610", teMDFeAutorizado2},
           {u"310611", teMDFeCancelado2})

} // namespace

double TVersaoCTeParaNumero(TVersaoCTe versao) { return versao == TVersaoCTe::ve300 ? 3.0 : 2.0; }

TVersaoCTe NumeroParaTVersaoCTe(bool &ok, double numero)
{
    ok = numero == 2.0 || numero == 3.0;
    return numero == 3.0 ? TVersaoCTe::ve300 : TVersaoCTe::ve200;
}

QString TModeloCTeParaNome(TModeloCTe modelo)
{
    return modelo == TModeloCTe::moCTeOS ? "CTeOS" : modelo == TModeloCTe::moGTVe ? "GTVe" : "CTe";
}

QString TSchemaCTeParaCodigo(TSchemaCTe schema) { return schemas[size_t(schema)].toString(); }

QString TLayOutCTeParaServico(TLayOutCTe layout) { return servicos[size_t(layout)].nome.toString(); }

TLayOutCTe ServicoParaTLayOutCTe(bool &ok, QStringView servico)
{
    for (size_t i = 0; i < servicos.size(); ++i)
        if (servicos[i].nome.compare(servico, Qt::CaseInsensitive) == 0) return ok = true, TLayOutCTe(i);
    ok = false;
    return {};
}

TSchemaCTe TLayOutCTeParaTSchemaCTe(TLayOutCTe layout) { return servicos[size_t(layout)].schema; }

TdfeTpEvento CodigoParaTpEventoCTe(bool &ok, QStringView codigo) { return Eventos::membro(ok, codigo); }

} // namespace cte
