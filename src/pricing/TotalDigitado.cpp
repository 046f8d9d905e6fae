#include "pricing/TotalDigitado.h"

#include "app/DataModulo.h"
#include "app/Pergunta.h"

Message::Answer AceitaTotalDigitado(const DataSet &documento)
{
    if (documento.string("TIPO_CALCULO") == u"M") return Message::Answer::Yes;
    if (!Dados->tbParametro_CTRC.isNull("ITEM_CTRC_PADRAO"))
        return Pergunta("O valor total foi alterado para um valor diferente\r\n"
                        "do cálculo realizado pelo sistema.\r\n\r\nDeseja forçar o valor informado?\r\n\r\n"
                        "Não: fica o valor calculado.",
                        Message::Answer::Yes);
    Message::warning("Não é possível alterar o valor total,\r\n"
                     "pois o item CTRC padrão não foi definido nas\r\nconfigurações do CTRC.");
    return Message::Answer::No;
}

void AcrescentaItemPadrao(ComposicaoFrete &composicao, const DataSet &documento)
{
    const QVariant item = Dados->tbParametro_CTRC.value("ITEM_CTRC_PADRAO");
    const QVariant description =
        Dados->IB_Frelvano.value("select DESCRICAO from ITENS_CTRC where COD_ITEM_CTRC = :item", {{"item", item}});
    composicao.append({{"COD_ITEM_CTRC", item},
                       {"DESCRICAO", description.isNull() ? "FRETE" : description},
                       {"VALOR", QVariant::fromValue(documento.money("VALOR_TOTAL"))}});
}
