#include "cte/dacte_dados.h"

#include "cte/dacte_conjuntos.h"

namespace cte {

namespace {

struct Nomeado
{
    const char *nome;
    dacte::Conjunto *carregar;
};

constexpr std::array<Nomeado, 30> conjuntos = {{
    {"Identificacao", dacte::Identificacao},
    {"Emitente", dacte::Emitente},
    {"Destinatario", dacte::Destinatario},
    {"DadosNotasFiscais", dacte::DadosNotasFiscais},
    {"Parametros", dacte::Parametros},
    {"Volumes", dacte::Volumes},
    {"InformacoesAdicionais", dacte::InformacoesAdicionais},
    {"Tomador", dacte::TomadorDoServico},
    {"Expedidor", dacte::Expedidor},
    {"Recebedor", dacte::Recebedor},
    {"Remetente", dacte::Remetente},
    {"CalculoImposto", dacte::CalculoImposto},
    {"ComponentesPrestacao", dacte::ComponentesPrestacao},
    {"Seguro", dacte::Seguro},
    {"ModalRodoviario", dacte::ModalRodoviario},
    {"ModalAquaviario", dacte::ModalAquaviario},
    {"ModalAereo", dacte::ModalAereo},
    {"MultiModal", dacte::MultiModal},
    {"Veiculos", dacte::Veiculos},
    {"ValePedagio", dacte::ValePedagio},
    {"Motorista", dacte::Motorista},
    {"DocAnterior", dacte::DocAnterior},
    {"AnuladoComple", dacte::AnuladoComple},
    {"Eventos", dacte::Eventos},
    {"ProdutosPerigosos", dacte::ProdutosPerigosos},
    {"VeiculosNovos", dacte::VeiculosNovos},
    {"Inutilizacao", dacte::Inutilizacao},
    {"InfServico", dacte::InfServico},
    {"InfTribFed", dacte::InfTribFed},
    {"Percurso", dacte::Percurso},
}};

} // namespace

void DadosDoDACTE::anexar(Report &relatorio)
{
    for (size_t i = 0; i < conjuntos.size(); ++i) relatorio.data(QLatin1String(conjuntos[i].nome), m_tabelas[i]);
}

void DadosDoDACTE::carregar(const TCTe &cte, const TBrCTeDACTEClass &impressor)
{
    for (size_t i = 0; i < conjuntos.size(); ++i)
        m_tabelas[i].fill([&, i] { conjuntos[i].carregar(m_tabelas[i], cte, impressor); });
}

const FilledTable &DadosDoDACTE::operator[](const char *nome) const
{
    const auto este = std::find_if(conjuntos.begin(), conjuntos.end(),
                                   [&](const Nomeado &conjunto) { return qstrcmp(conjunto.nome, nome) == 0; });
    return m_tabelas.at(size_t(este - conjuntos.begin()));
}

} // namespace cte
