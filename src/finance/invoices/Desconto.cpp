#include "finance/invoices/Desconto.h"

namespace Duplicatas {

Money DescontoCom(Money desconto, const Soma &antes, const Soma &agora)
{
    return std::max(Money(), desconto + agora.desconto - antes.desconto);
}

void SegueCtrcs(DataSet &duplicata, const Soma &antes, const Soma &agora, bool mantemValor)
{
    const Money valor = duplicata.money("VALOR"), desconto = duplicata.money("DESCONTO"),
                combinado = duplicata.money("DESCONTO_COMBINADO");
    const Money novoValor = mantemValor || agora.valor == antes.valor ? valor : agora.valor;
    const bool talvezCortado = desconto == valor; // there was no more to take it from
    const Money novo = DescontoCom(talvezCortado ? std::max(desconto, combinado) : desconto, antes, agora);
    QVariant guardado; // of an open one only what waits
    if (!duplicata.isNull("DATA_PAGAMENTO")) guardado = QVariant::fromValue(DescontoCom(combinado, antes, agora));
    else if (novo > novoValor) guardado = QVariant::fromValue(novo);
    duplicata.set("VALOR", QVariant::fromValue(novoValor));
    duplicata.set("DESCONTO", QVariant::fromValue(std::min(novo, novoValor)));
    if (guardado.value<Money>() != combinado) // from 0 to nothing is a change, too, for branches that exchange
        duplicata.set("DESCONTO_COMBINADO", guardado);
}

void SegueCorrecao(DataSet &duplicata)
{
    if (duplicata.isNull("DATA_PAGAMENTO") || duplicata.oldValue("DATA_PAGAMENTO").isNull()) return;
    for (const auto &[combinado, partes] :
         {std::pair{"DESCONTO_COMBINADO", QStringList{"DESCONTO"}},
          {"ACRESCIMOS_COMBINADOS", QStringList{"OUTROS_ACESCIMOS", "MULTA", "JUROS"}}}) {
        Money antes, agora;
        for (const QString &parte : partes) {
            antes += duplicata.oldValue(parte).value<Money>();
            agora += duplicata.money(parte);
        }
        if (antes == duplicata.oldValue(combinado).value<Money>() && agora != duplicata.money(combinado))
            duplicata.set(combinado, QVariant::fromValue(agora));
    }
}

void EstornaRecebimento(DataSet &duplicata)
{
    const bool cabe = duplicata.money("DESCONTO_COMBINADO") <= duplicata.money("VALOR");
    duplicata.set("DESCONTO", duplicata.value(cabe ? "DESCONTO_COMBINADO" : "VALOR"));
    // Else the rest waits for the next bill. One that is taken back from here on would return with it, too.
    if (cabe) duplicata.set("DESCONTO_COMBINADO", {});
    duplicata.set("OUTROS_ACESCIMOS", duplicata.value("ACRESCIMOS_COMBINADOS"));
    for (const char *coluna : {"DATA_PAGAMENTO", "VALOR_PAGO", "VALOR_TARIFA", "MULTA", "JUROS", "OUTROS_DESCONTOS",
                               "COD_FORMA_PAGAMENTO", "COD_LOCAL_PAGAMENTO"})
        duplicata.set(coluna, {});
}

Money NaoRecebido(const DataSet &duplicata)
{
    return duplicata.money("VALOR") - duplicata.money("DESCONTO_COMBINADO") + duplicata.money("ACRESCIMOS_COMBINADOS")
           - duplicata.money("VALOR_PAGO");
}

} // namespace Duplicatas
