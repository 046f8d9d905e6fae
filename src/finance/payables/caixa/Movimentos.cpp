#include "finance/payables/caixa/Movimentos.h"

#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "base/atend.h"
#include "base/clock.h"

const QString MovimentosDasContas = QStringLiteral(R"((
    select COD_CONTA_BANCARIA, DATA_REALIZACAO, ENTRADA_SAIDA, DESCRICAO, COD_PLANO_CONTA, COD_FILIAL, ORIGEM, CODIGO,
           iif(ENTRADA_SAIDA = 'E', VALOR, 0) as VALOR_ENTRADA,
           iif(ENTRADA_SAIDA = 'E', 0, -VALOR) as VALOR_SAIDA,
           iif(ENTRADA_SAIDA = 'E', VALOR, -VALOR) as VALOR_REALIZACAO
    from (select COD_CONTA_BANCARIA, DATA_MOVIMENTO as DATA_REALIZACAO, ENTRADA_SAIDA,
                 coalesce(VALOR_MOVIMENTO, 0) as VALOR, JUSTIFICATIVA as DESCRICAO, COD_PLANO_CONTA, COD_FILIAL,
                 1 as ORIGEM, COD_CAIXA_AJUSTE as CODIGO
          from CAIXA_AJUSTE
          union all
          select COD_CONTA_BANCARIA, DATA_REALIZADO, ENTRADA_SAIDA,
                 coalesce(VALOR_PAGAMENTO, 0), DESCRICAO, COD_PLANO_CONTA, COD_FILIAL, 2, CODIGO
          from CONTAS_FINANCEIRO)
    where COD_CONTA_BANCARIA is not null and DATA_REALIZACAO is not null) MOVIMENTOS)");

std::optional<Money> SaldoAnterior(qint64 conta, QDate dia)
{
    Connection &banco = Dados->IB_Frelvano;
    const DataRow daConta =
        banco.row("select SALDO_INICIAL, SALDO_INICIAL_DATA from CONTA_BANCARIA where COD_CONTA_BANCARIA = :conta",
                  {{"conta", conta}});
    const QDate abertura =
        daConta["SALDO_INICIAL_DATA"].isNull() ? QDate(1, 1, 1) : daConta["SALDO_INICIAL_DATA"].toDate();
    if (abertura > dia) return {};
    // Nearly all of the account's rows count. Each table sums its own, without the index of the dates ("+ 0"): that is
    // quicker than a sum over MovimentosDasContas.
    Money saldo = daConta["SALDO_INICIAL"].value<Money>();
    for (const auto &[tabela, data, valor] : {std::tuple{"CAIXA_AJUSTE", "DATA_MOVIMENTO", "VALOR_MOVIMENTO"},
                                              {"CONTAS_FINANCEIRO", "DATA_REALIZADO", "VALOR_PAGAMENTO"}}) {
        const QString sql = QStringLiteral("select sum(iif(ENTRADA_SAIDA = 'E', %3, -%3)) from %1 "
                                           "where COD_CONTA_BANCARIA = :conta and %2 + 0 between :de and :ate")
                                .arg(tabela, data, valor);
        saldo += banco.value(sql, {{"conta", conta}, {"de", abertura}, {"ate", dia.addDays(-1)}}).value<Money>();
    }
    return saldo;
}

void MontaDemonstrativo(MemoryTable &demonstrativo, DataSet &somas)
{
    QHash<QString, Money> proprias; // by key; transfers have none
    for (bool mais = somas.first(); mais; mais = somas.next())
        proprias[somas.string("COD_PLANO_CONTA")] = somas.money("VALOR");

    Query itens(Dados->IB_Frelvano);
    itens.select("select * from PLANO_DE_CONTAS order by CODIGO_DESCRITIVO").open();
    QHash<QString, Money> abaixo; // by dotted code
    for (bool mais = itens.first(); mais; mais = itens.next()) {
        const QString codigo = itens.string("CODIGO_DESCRITIVO");
        for (qsizetype ponto = codigo.indexOf(u'.'); ponto >= 0; ponto = codigo.indexOf(u'.', ponto + 1))
            abaixo[codigo.left(ponto)] += proprias.value(itens.string("COD_PLANO_CONTA"));
    }

    demonstrativo.define({{.name = "CODIGO_DESCRITIVO"},
                          {.name = "DESCRICAO"},
                          {.name = "Simbolo"},
                          {.name = "VALOR", .type = Column::Type::Money, .scale = 2}});
    for (bool mais = itens.first(); mais; mais = itens.next()) {
        const QString codigo = itens.string("CODIGO_DESCRITIVO");
        const Money total = proprias.value(itens.string("COD_PLANO_CONTA")) + abaixo.value(codigo);
        demonstrativo.append({{"CODIGO_DESCRITIVO", codigo},
                              {"DESCRICAO", QString(codigo + "     " + itens.string("DESCRICAO"))},
                              {"Simbolo", itens.value("ENTRADA_SAIDA")},
                              {"VALOR", QVariant::fromValue(total)}});
    }
    if (const Money semPlano = proprias.value({}); !semPlano.isZero())
        demonstrativo.append({{"CODIGO_DESCRITIVO", ""},
                              {"DESCRICAO", "Transferências, sem plano de contas"},
                              {"VALOR", QVariant::fromValue(semPlano)}});
}

void IniciaAjuste(DataSet &ajuste)
{
    ajuste.set("COD_FILIAL", Dados->qrFilial.value("COD_FILIAL"));
    ajuste.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
    ajuste.set("DATA_LANCAMENTO", Clock::today());
}

void GravaTransferencia(Query &ajustes, const Transferencia &transferencia)
{
    const auto lanca = [&](qint64 conta, const char *sentido) {
        ajustes.insert();
        IniciaAjuste(ajustes);
        ajustes.set("COD_CONTA_BANCARIA", conta);
        ajustes.set("ENTRADA_SAIDA", sentido);
        ajustes.set("DATA_MOVIMENTO", transferencia.data);
        ajustes.set("VALOR_MOVIMENTO", QVariant::fromValue(transferencia.valor));
        ajustes.set("JUSTIFICATIVA", transferencia.motivo);
        ajustes.set("OBSERVACAO", transferencia.observacao);
        PostaComCodigoLivre(ajustes, "COD_CAIXA_AJUSTE", ProximoCodigo("CAIXA_AJUSTE", "COD_CAIXA_AJUSTE"));
    };
    TransactionGuard tudo(ajustes.connection());
    const AtEnd desiste([&ajustes] { ajustes.cancel(); });
    lanca(transferencia.origem, "S");
    lanca(transferencia.destino, "E");
    tudo.commit();
}
