#include "ctrc/bill/Anulacao.h"

#include "app/Cfop.h"
#include "app/DataModulo.h"
#include "base/message.h"
#include "ctrc/bill/Pagador.h"

namespace {

// The books take back what has such a CFOP. Only for a collection in another state the authority knows no other than
// that of the transport itself.
int cfopDaAnulacao(int anulado)
{
    return cfopsDeOutraUF.tem(anulado) ? anulado : anulado / 1000 * 1000 + cfopDeAnulacoes;
}

} // namespace

bool EhAnulacao(const DataSet &ctrc) { return ctrc.string("TIPO_CTRC") == u"ANULAÇÃO"; }

void AvisaDaDuplicata(const DataSet &ctrc)
{
    const QString duplicata =
        Dados->IB_Frelvano
            .value("select COD_DUPLICATA from CTRC where CODIGO = :numero and COD_FILIAL = :filial",
                   {{"numero", ctrc.value("ANULAR_COD")}, {"filial", ctrc.value("COD_FILIAL")}})
            .toString();
    if (!duplicata.isEmpty())
        Message::warning("O CTRC " + ctrc.string("ANULAR_COD") + " está na duplicata " + duplicata
                         + ": confira a duplicata");
}

std::optional<Objecao> CalculaAnulacao(const Conhecimento &ctrc, ComposicaoFrete &composicao)
{
    const QVariantMap chave{{"numero", ctrc.linha.value("ANULAR_COD")}, {"filial", ctrc.linha.value("COD_FILIAL")}};
    const DataRow anulado = Dados->IB_Frelvano.row(
        "select VALOR_TOTAL, VALOR_OUTROS, VALOR_ISENTO, BASE_CALCULO, ALIQUOTA, VALOR_ICMS, IMPOSTO_VALOR_RESTITUIDO, "
        "IMPOSTO_TEXTO_IMPRESSAO, IMPOSTO_PERGUNTA, IMPOSTO_RESPOSTA, TIPO_CALCULO, COD_TABELA, COD_TABELA_PROMOCAO, "
        "COD_CFOP, COD_IBGE_CIDADE_COLETA, CIDADE_COLETA, UF_COLETA, "
        "COD_IBGE_CIDADE_ENTREGA, CIDADE_ENTREGA, UF_ENTREGA "
        "from CTRC where CODIGO = :numero and COD_FILIAL = :filial",
        chave);
    if (anulado.isEmpty()) return Objecao{"ANULAR_COD", "Informe o número do CT-e que está sendo anulado"};
    for (const auto &[coluna, valor] : anulado.asKeyValueRange()) ctrc.linha.set(coluna, valor);
    if (!ctrc.linha.isNull("COD_CFOP")) ctrc.linha.set("COD_CFOP", cfopDaAnulacao(int(ctrc.linha.integer("COD_CFOP"))));
    Query itens(Dados->IB_Frelvano);
    itens
        .select("select COD_ITEM_CTRC, DESCRICAO, VALOR from CTRC_COMPOSICAO "
                "where COD_CTRC = :numero and COD_FILIAL = :filial")
        .parameters(chave)
        .open();
    composicao.clear();
    composicao.copyRows(itens);
    DefinePagador(ctrc);
    return {};
}
