// Each function fills one data set of the DACTE; src/cte/dacte_dados.cpp lists them under their names.
#pragma once

#include "cte/componente.h"
#include "report/filledtable.h"

namespace cte::dacte {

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

// The text of a coded field, in the order of its members; empty beyond the last.
template <class Enum> QString um(Enum membro, std::initializer_list<const char *> textos)
{
    const size_t indice = size_t(membro);
    return indice < textos.size() ? QString::fromUtf8(textos.begin()[indice]) : QString();
}

template <class Itens, class Campo> QString juntos(const Itens &itens, Campo campo, const QString &entre)
{
    QStringList textos;
    for (const auto &item : itens) textos << item.*campo;
    return textos.join(entre);
}

} // namespace cte::dacte
