// Money that takes more than one step: cheques that come back and go to the bank again, what a driver had before his
// receipt, another carrier's part of the way.
#include "variado.h"

#include "app/DataModulo.h"
#include "finance/invoices/Duplicata.h"

std::vector<Sorteado::Tarefa> Variado::doDinheiro()
{
    return {{"andar com cheque", 3, [this] { andaCheque(umDos("select COD_CHEQUE from CADASTRO_CHEQUE")); }},
            {"repassar cheque", 1, [this] { repassaCheque(conta("DATA_REALIZADO is null")); }},
            {"receber em cheque", 1, [this] { recebeEmCheque(duplicata("DATA_PAGAMENTO is null")); }},
            {"transferir por cheque", 1, [this] { transferePorCheque(); }},
            {"acertar com o motorista", 2, [this] { acertaComMotorista(); }},
            {"receber CT-e do parceiro", 1, [this] {
                 recebeNota({.fornecedor = parceiro,
                             .codigo = "F1",
                             .produto = "REDESPACHO",
                             .modelo = "57",
                             .numero = sorteia(10'000, 99'999),
                             .cfop = Dados->qrFilial.integer("COD_FILIAL") == 1 ? 1353 : 2353,
                             .quantidade = 1,
                             .preco = Money::fromCents(sorteia(5000, 90'000))});
             }}};
}

// To the bank, back from there, and once more, until it is paid.
void Variado::andaCheque(qint64 cheque)
{
    const auto dele = [cheque](const char *coluna) {
        return consulta(QStringLiteral("select %1 from CADASTRO_CHEQUE where COD_CHEQUE = :n").arg(coluna),
                        {{"n", cheque}});
    };
    const QDate hoje = Clock::today();
    const bool voltou = dele("NAO_COMPESADO") == "T", noBanco = !dele("DATA_DEPOSITO").isNull() && !voltou;
    const Tela::Valores passo = !noBanco   ? Tela::Valores{{"DATA_DEPOSITO", hoje}, {"NAO_COMPESADO", "F"}}
                                : umaEm(2) ? Tela::Valores{{"NAO_COMPESADO", "T"}}
                                           : Tela::Valores{{"DATA_COMPESADO", hoje}};
    abre("Financeiro.Cheques.CadastroConsulta",
         [&](Tela tela) { tela.mostra("COD_CHEQUE", cheque).edita().digita(passo).grava(); });
    for (const auto &[coluna, valor] : passo)
        confere(dele(qPrintable(coluna)) == valor, QStringLiteral("Cheque %1 isn't where it was put").arg(cheque));
}

Tela::Passo Variado::chequeDeAlguem()
{
    return [numero = sorteia(100'000, 100'020)](Tela cheque) { // now and then one that is known already
        cheque.digita({{"NUMERO", QString::number(numero)},
                       {"AGENCIA", "0410"},
                       {"CONTA", "22871"},
                       {"VALOR", 150},
                       {"RESPONSAVEL", "MARINA DUARTE"}});
        cheque.grava();
    };
}

// A customer's cheque pays a supplier. When it comes back he is still to be paid.
void Variado::repassaCheque(qint64 conta)
{
    abre("Financeiro.ContasAPagar", [&](Tela tela) {
        tela.mostra("CODIGO", conta)
            .aperta("btnPagar", {[&](Tela pagamento) {
                        pagamento.digita({{"edtFormaPgto", 2}}).aperta("cxButton1", {chequeDeAlguem()}).grava();
                    }});
    });
    if (umaEm(2)) estornaConta(conta);
}

void Variado::recebeEmCheque(qint64 duplicata)
{
    const auto deve = [duplicata] {
        return consulta("select VALOR - coalesce(DESCONTO, 0) + coalesce(OUTROS_ACESCIMOS, 0) from DUPLICATA "
                        "where COD_DUPLICATA = :n",
                        {{"n", duplicata}});
    };
    const QVariant antes = deve();
    recebe(duplicata, {{"edtFormaPagamento", 2}});
    if (umaEm(2)) return;
    estorna(duplicata);
    confere(deve() == antes, QStringLiteral("Invoice %1 asks for another amount").arg(duplicata));
}

// Some pay late, and the bank's file may come once more.
void Variado::recebeDoBanco(qint64 duplicata)
{
    const QString doMesmo = "ENVIADA_PARA_BANCO = 'T' and DATA_PAGAMENTO is null and COD_CONVENIO_COBRANCA = "
                            "(select COD_CONVENIO_COBRANCA from DUPLICATA where COD_DUPLICATA = %1)";
    QList<qint64> pagas{duplicata};
    if (const qint64 outra = this->duplicata(doMesmo.arg(duplicata)); outra != duplicata) pagas << outra;
    recebePeloBanco(pagas, Money::fromCents(umaEm(2) ? sorteia(1, 900) : 0));
    if (umaEm(2)) return;
    const auto recebido = [] { return consulta("select sum(VALOR_PAGO) from DUPLICATA"); };
    const QVariant antes = recebido();
    const QFileInfoList lidos = QDir(Paths::real("Retornos")).entryInfoList({"*.prc"}, QDir::Files, QDir::Time);
    QFile::copy(lidos.value(0).filePath(), lidos.value(0).dir().filePath("copia.ret"));
    abre("Faturamento.ProcessarRetornos", confirma());
    confere(recebido() == antes, "The bank's money came in twice");
}

// The customer reads there what he owes, and for which bills.
void Variado::imprimeBoleto(qint64 duplicata)
{
    imprimeBoletos({duplicata});
    QStringList dados{consulta("select " + Duplicatas::sqlValorAPagar + " from DUPLICATA where COD_DUPLICATA = :n",
                               {{"n", duplicata}})
                          .value<Money>()
                          .toText()};
    for (const DataRow &ctrc : Dados->IB_Frelvano.rows("select CODIGO || '-' || COD_FILIAL as N, VALOR_TOTAL from CTRC "
                                                       "where COD_DUPLICATA = :n",
                                                       {{"n", duplicata}}))
        dados << ctrc["N"].toString() << ctrc["VALOR_TOTAL"].value<Money>().toText();
    for (const QString &dado : dados)
        confere(!impressos.empty() && !impressos.back().find(dado, 1).empty(),
                QStringLiteral("Invoice %1 is printed without %2").arg(duplicata).arg(dado));
}

void Variado::transferePorCheque()
{
    const int valor = sorteia(1, 900);
    abre("Financeiro.Caixa.Transferencia", [&](Tela transferencia) {
        transferencia.digita({{"edtData", Clock::today()},
                              {"edtValor", valor},
                              {"edtOrigem", movimento},
                              {"edtDestino", caixa},
                              {"edtFormaPgto", 2},
                              {"edtMotivo", "CAIXA DO MÊS"}});
        transferencia.aperta("btnCheque", {[this](Tela cheque) {
                                 cheque.digita({{"NUMERO", QString::number(sorteia(100'000, 999'999))}}).grava();
                             }});
        transferencia.grava();
    });
}

// He had money for the way, and something for a tyre. What he signs for is what is left.
void Variado::acertaComMotorista()
{
    const int frete = sorteia(300, 12'000);
    const QDate dia = Clock::today();
    Money adiantado;
    abre("Financeiro.RPA", [&](Tela recibo) {
        recibo.novo().digita({{"edtDescricao", "VIAGENS"},
                              {"edtReferenciaInicio", dia.addDays(1 - dia.day())},
                              {"edtReferenciaFim", dia},
                              {"edtMotorista", um({"90030040051", "90040050050"})},
                              {"edtPlaca1", um({"JQS2B04", "SRC1A01"})},
                              {"edtValor", frete}});
        for (int vezes = sorteia(0, 3); vezes > 0; --vezes) {
            const Money valor = Money::fromCents(sorteia(100, 9'000));
            recibo.aperta("btnInsereItemRpa", {[valor](Tela item) {
                              item.digita({{"DESCRICAO", "ADIANTAMENTO"}, {"VALOR", reais(valor)}}).grava();
                          }});
            adiantado += valor;
        }
        recibo.grava().aperta("btnImprimir");
        Money liquido = Money(frete) - adiantado;
        for (const char *retido : {"SES_SENAT", "INSS", "IRPF"}) liquido -= recibo[retido].value<Money>().rounded(2);
        confere(!impressos.empty() && !impressos[0].find(liquido.toText() + " ( ").empty(),
                "A driver's receipt isn't over " + liquido.toText());
    });
}
