#include "customers/Comissao.h"

#include "app/DataModulo.h"

Edit &PercentualComissao(MoneyEdit &campo)
{
    return campo.places(4).noNegatives().bind("PERCENTUAL_COMISSAO").label("Comissão (%)").rule([&campo] {
        return campo.money() <= 100 || campo.refuse("A comissão é uma porcentagem, de 0 a 100");
    });
}

void MantemComissaoPaga(const DataSet &registro, const QString &chave)
{
    if (registro.state() != DataState::Edit || !registro.isModified("PERCENTUAL_COMISSAO")) return;
    const QString pagas = " where " + chave + " = :chave and DATA_PAGAMENTO is not null and CPF_VENDEDOR is not null "
                          "and PERCENTUAL_COMISSAO is null";
    const QVariantMap dele{{"chave", registro.oldValue(chave)}};
    if (!Dados->IB_Frelvano.value("select first 1 1 from DUPLICATA" + pagas, dele).isNull()
        && !Message::confirm("A nova comissão vale para as duplicatas que forem pagas daqui em diante.\r\n"
                             "Deseja mudar também a das que já foram pagas?", Message::Answer::No))
        Dados->script.execute("update DUPLICATA set PERCENTUAL_COMISSAO = "
                              "COMISSAO_COMBINADA(COD_CLIENTE, CPF_VENDEDOR)" + pagas, dele);
}
