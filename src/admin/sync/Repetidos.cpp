#include "admin/sync/Repetidos.h"

#include "app/DataModulo.h"
#include "app/Script.h"
#include "ctrc/bill/Validacao.h"
#include "finance/payables/Campos.h"

namespace {

const QString bills = QStringLiteral("CTRC"), payables = QStringLiteral("CONTAS_FINANCEIRO");

// By which the lists tell it.
QString coluna(const QString &tabela)
{
    return tabela == bills ? "DATA_EMISSAO" : tabela == payables ? "CODIGO_DE_BARRAS" : QString();
}

QString dita(const DataRow &outro, const char *oQue)
{
    return QString::fromUtf8(oQue) + u' ' + outro["CODIGO"].toString() + " da filial " + outro["COD_FILIAL"].toString();
}

std::optional<Repetidos::Repetido> outroCtrc(const DataRow &ctrc)
{
    if (ctrc["TIPO_CTRC"] == "COMPLEMENTO") return {};
    const DataRow outro = OutroCtrcDaNota(ctrc);
    if (outro.isEmpty() || outro["RECEBIDA"] == "T") return {};
    return Repetidos::Repetido{
        {bills, {"CODIGO", "COD_FILIAL"}, {SqlLiteral(outro["CODIGO"]), SqlLiteral(outro["COD_FILIAL"])}},
        "Tem nota do " + dita(outro, "CTRC") +
            ", digitado ao mesmo tempo. Se o frete é um só, cancele um dos dois. Senão, descarte esta linha."};
}

std::optional<Repetidos::Repetido> outraConta(const DataRow &conta)
{
    if (conta["TABELA_RELACIONADA"] != "CONTAS_PAGAR") return {};
    const QList<DataRow> outras =
        ContasDoDocumento(conta["CODIGO_DE_BARRAS"].toString(), conta["VALOR_A_PAGAR"].value<Money>(),
                          conta["DATA_VENCIMENTO"].toDate(), conta["FORNECEDOR_CNPJ"], conta["CODIGO"]);
    if (outras.isEmpty()) return {};
    return Repetidos::Repetido{{payables, {"CODIGO"}, {SqlLiteral(outras[0]["CODIGO"])}},
                               "Parece ser a " + dita(outras[0], "conta") +
                                   ", lançada ao mesmo tempo. Se é a mesma, exclua uma das duas. Senão, "
                                   "descarte esta linha."};
}

} // namespace

std::optional<Linha> Repetidos::Lancamento(const SqlChange &inclusao)
{
    if (inclusao.kind != SqlChange::Insert) return {};
    if (inclusao.table == payables) return Linha::De(inclusao);
    const auto bill =
        inclusao.table == u"NOTAS_FISCAIS_CTRC" ? inclusao.row({"COD_CTRC", "COD_FILIAL_CTRC"}) : std::nullopt;
    return bill ? std::optional(Linha{bills, {"CODIGO", "COD_FILIAL"}, *bill}) : std::nullopt;
}

std::optional<Repetidos::Repetido> Repetidos::De(const Linha &lancamento)
{
    const bool isBill = lancamento.tabela == bills;
    const DataRow row = Dados->IB_Frelvano.row("select * from " + lancamento.tabela + " where " + lancamento.onde() +
                                               (isBill ? " and CTRC_COBRAVEL(CODIGO, COD_FILIAL)" : ""));
    return row.isEmpty() ? std::nullopt : isBill ? outroCtrc(row) : outraConta(row);
}

QString Repetidos::Anotacao(const Linha &lancamento)
{
    return lancamento.alteracao({SqlChange::Update, lancamento.tabela, {}, {{coluna(lancamento.tabela), {}}}, {}});
}

QString Repetidos::Falta(const SqlChange &anotacao, const Linha &lancamento)
{
    const QString column = coluna(anotacao.table);
    const bool isOne = !column.isEmpty() && anotacao.kind == SqlChange::Update && anotacao.values.size() == 1 &&
                       anotacao.value(column) && lancamento.diferenca(anotacao).values.empty();
    const std::optional<Repetido> repetido = isOne ? De(lancamento) : std::nullopt;
    return repetido ? repetido->motivo : QString();
}
