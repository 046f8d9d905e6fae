// Each function fills one data set of the DACTE; src/cte/dacte_dados.cpp lists them under their names.
#pragma once

#include "cte/componente.h"
#include "dfe/conjuntos.h"
#include "dfe/impressao.h"

namespace cte::dacte {

using namespace Impresso;

using Tabela = FilledTable;
using Impressor = TBrCTeDACTEClass;
using Conjunto = void(Tabela &t, const TCTe &cte, const Impressor &impressor);

// dacte_partes.cpp
Conjunto Identificacao, Emitente, Remetente, Destinatario, Expedidor, Recebedor, TomadorDoServico, Parametros;

// dacte_carga.cpp
Conjunto DadosNotasFiscais, Volumes, DocAnterior, AnuladoComple, ProdutosPerigosos, VeiculosNovos, Seguro, InfServico,
    CalculoImposto, ComponentesPrestacao, InfTribFed, InformacoesAdicionais, Percurso;

// dacte_modais.cpp
Conjunto ModalRodoviario, Veiculos, ValePedagio, Motorista, ModalAereo, ModalAquaviario, MultiModal, Eventos,
    Inutilizacao;

} // namespace cte::dacte
