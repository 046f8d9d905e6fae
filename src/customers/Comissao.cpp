#include "customers/Comissao.h"

#include "app/DataModulo.h"
#include "app/MesAberto.h"
#include "base/clock.h"
#include "base/rotinas.h"

Edit &PercentualComissao(MoneyEdit &campo)
{
    return campo.places(4).noNegatives().bind("PERCENTUAL_COMISSAO").label("Comissão (%)").rule([&campo] {
        return campo.money() <= 100 || campo.refuse("A comissão é uma porcentagem, de 0 a 100");
    });
}

namespace {

// The wrong percentage may stand in several rows: the customer was another seller's for a while. What was changed today
// already never held before.
void corrigeAnteriores(const QString &tabela, const QString &dele, const QVariantMap &ontem, Money percentual,
                       bool mudouHoje)
{
    const QString coluna = "PERCENTUAL_COMISSAO";
    std::optional<Money> errado;
    if (!mudouHoje) errado = ontem[coluna].value<Money>();
    for (const DataRow &linha : Dados->IB_Frelvano.rows(
             "select ATE, " + coluna + " from " + tabela + dele + " order by ATE desc", ontem)) {
        const Money este = linha[coluna].value<Money>();
        if (este != errado.value_or(este)) return;
        errado = este;
        QVariantMap valores = ontem;
        valores.insert({{"ATE", linha["ATE"]}, {"certo", QVariant::fromValue(percentual)}});
        Dados->script.execute("update " + tabela + " set " + coluna + " = :certo" + dele + " and ATE = :ATE", valores);
    }
}

} // namespace

// CLIENTE_COMISSAO and VENDEDOR_COMISSAO have the percentages of before, each with the last day on which it held.
void MantemComissaoPaga(const Query &registro, const QString &chave)
{
    if (registro.state() != DataState::Edit) return;
    const QString vendedor = "CPF_VENDEDOR", percentual = "PERCENTUAL_COMISSAO";
    const Money antes = registro.oldValue(percentual).value<Money>();
    const bool deOutro = chave != vendedor && registro.isModified(vendedor); // who has no part in what was paid before
    if (!deOutro && antes == registro.money(percentual)) return; // a null that became a zero isn't another one
    const QVariantMap ontem{{chave, registro.oldValue(chave)}, {vendedor, registro.oldValue(vendedor)},
                            {percentual, QVariant::fromValue(antes)}, {"ATE", Clock::today().addDays(-1)}};
    const QString dele = " where " + chave + " = :" + chave, anteriores = registro.table() + "_COMISSAO",
                  ateOntem = anteriores + dele + " and ATE = :ATE", comEle = " and CPF_VENDEDOR = :CPF_VENDEDOR";
    const auto ha = [&](const QString &onde) {
        return !Dados->IB_Frelvano.value("select first 1 1 from " + onde, ontem).isNull();
    };
    if (!ha("DUPLICATA" + dele + " and CPF_VENDEDOR is not null")) return; // open ones count, too
    if (!deOutro && ha("DUPLICATA" + dele + comEle + " and DATA_PAGAMENTO <= :ATE")
        && Message::confirm("A nova comissão vale para as duplicatas pagas de hoje em diante.\r\n"
                            "Deseja mudar também a das que foram pagas antes?", Message::Answer::No))
        return corrigeAnteriores(anteriores, dele + comEle, ontem, registro.money(percentual), ha(ateOntem));
    if (ha(ateOntem)) return; // changed twice today
    const QStringList colunas = ontem.keys();
    Dados->script.execute("insert into " + anteriores + " (" + colunas.join(", ") + ") values (:" + colunas.join(", :")
                              + ')', ontem);
}

QList<DataRow> DuplicatasDoVendedorDeAntes(const Query &cliente)
{
    if (cliente.state() != DataState::Edit || !cliente.isModified("CPF_VENDEDOR")) return {};
    // It is when the last month's commissions are added up that a missing or a wrong one is noticed.
    const QDate hoje = Clock::today(), desde = PrimeiroDoMes(hoje).addMonths(-1),
                informado = cliente.oldValue("VENDEDOR_ALTERADO_EM").toDate();
    const QVariant antes = cliente.oldValue("CPF_VENDEDOR");
    if (!antes.isNull() && informado < desde) return {}; // he was the customer's
    const QList<DataRow> duplicatas = Dados->IB_Frelvano.rows(
        "select COD_DUPLICATA, COD_FILIAL from DUPLICATA where COD_CLIENTE = :cliente "
        "and CPF_VENDEDOR is not distinct from :antes and CANCELADO is distinct from 'T' "
        "and (DATA_PAGAMENTO is null or DATA_PAGAMENTO >= :desde)",
        {{"cliente", cliente.value("COD_CLIENTE")}, {"antes", antes}, {"desde", desde}});
    if (duplicatas.isEmpty()) return {};
    const bool sao = antes.isNull()
        ? Message::confirm("Este cliente tem duplicatas sem vendedor, em aberto ou pagas desde " + DataParaTexto(desde)
                           + ".\r\nA comissão delas também é do vendedor informado agora?")
        : Message::confirm("Este cliente tem duplicatas do vendedor de antes, que foi informado em "
                               + DataParaTexto(informado)
                               + ".\r\nEle foi um engano, e a comissão delas também deixa de ser dele?",
                           Message::Answer::No);
    return sao ? duplicatas : QList<DataRow>();
}

void DaAoVendedor(const QList<DataRow> &duplicatas, const QVariant &vendedor)
{
    for (const DataRow &duplicata : duplicatas)
        Dados->script.execute("update DUPLICATA set CPF_VENDEDOR = :vendedor where COD_DUPLICATA = :numero "
                              "and COD_FILIAL = :filial",
                              {{"vendedor", vendedor}, {"numero", duplicata["COD_DUPLICATA"]},
                               {"filial", duplicata["COD_FILIAL"]}});
}
