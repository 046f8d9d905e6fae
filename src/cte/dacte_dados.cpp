#include "cte/dacte_dados.h"

#include "cte/dacte_conjuntos.h"

namespace cte {

DadosDoDACTE::DadosDoDACTE()
    : ConjuntosDeDados{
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
      }
{
}

} // namespace cte
