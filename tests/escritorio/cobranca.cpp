// From the bills to the money.
#include "escritorio.h"

#include "base/clock.h"
#include "finance/bank/Arrecadacao.h"
#include "finance/bank/retorno.h"

namespace {

const QString paga = "DUPLICATA where COD_DUPLICATA = :numero and DATA_PAGAMENTO is not null";

} // namespace

QList<qint64> Escritorio::fatura(QDate de, QDate ate)
{
    const qint64 ultima = consulta("select max(COD_DUPLICATA) from DUPLICATA").toLongLong();
    abre("Faturamento.Duplicatas.PrevisaoGeracaoDeDuplicatas", [&](Tela previsao) {
        previsao.digita({{"edtDataInicio", de}, {"edtDatafim", ate}}).grava().aperta("btnFaturar");
    });
    return numeros("select COD_DUPLICATA from DUPLICATA where COD_DUPLICATA > :ultima order by 1",
                   {{"ultima", ultima}});
}

void Escritorio::imprimeBoletos(const QList<qint64> &duplicatas)
{
    abre("Faturamento.Duplicatas.Imprimir", [&](Tela impressao) {
        impressao.digita({{"edtInicio", duplicatas.first()}, {"edtFim", duplicatas.last()}}).grava();
    });
}

qint64 Escritorio::convenioDe(const QList<qint64> &duplicatas)
{
    return consulta("select COD_CONVENIO_COBRANCA from DUPLICATA where COD_DUPLICATA = :n", {{"n", duplicatas.first()}})
        .toLongLong();
}

void Escritorio::remete(const QList<qint64> &duplicatas)
{
    abre("Relatorios.Faturamento.FiltroDuplicatas", [&](Tela selecao) {
        selecao.aba("tabSelecionar").digita({{"edtConvenioCobranca", convenioDe(duplicatas)}}).escolhe("rdgEnvio", 0);
        for (const qint64 duplicata : duplicatas)
            selecao.digita({{"edtNumDuplicata", duplicata}}).aperta("btnInserirDuplciata");
        selecao.grava();
    });
    for (const qint64 duplicata : duplicatas)
        exige("DUPLICATA where COD_DUPLICATA = :numero and ENVIADA_PARA_BANCO = 'T'", duplicata, "Não houve remessa");
}

void Escritorio::recebePeloBanco(const QList<qint64> &duplicatas, Money juros)
{
    QList<TituloDoRetorno> titulos;
    for (const qint64 duplicata : duplicatas) {
        const QVariant valor = consulta(
            "select " + Duplicatas::sqlValorAPagar + " from DUPLICATA where COD_DUPLICATA = :n", {{"n", duplicata}});
        titulos << TituloDoRetorno{
            .numero = duplicata, .pago = valor.value<Money>() + juros, .juros = juros, .dia = Clock::today()};
    }
    const DataRow convenio = LeConvenio(convenioDe(duplicatas));
    const QDir pasta(Paths::real(convenio["LOCAL_ARQ_RETORNO"].toString()));
    pasta.mkpath(".");
    Paths::writeWhole(pasta.filePath(Clock::today().toString("'CBR'yyMMdd'.ret'")),
                      ArquivoDeRetorno(convenio, titulos));
    abre("Faturamento.ProcessarRetornos", confirma());
    for (const qint64 duplicata : duplicatas) exige(paga, duplicata, "O retorno não baixou a duplicata");
}

void Escritorio::recebe(qint64 duplicata, const Tela::Valores &acertos)
{
    abre("Faturamento.Duplicatas.Baixar", [&](Tela baixa) {
        baixa.digita({{"edtDataPagamento", Clock::today()},
                      {"edtFormaPagamento", 3},
                      {"edtLocalPagamento", 1},
                      {"edtNumero", duplicata}});
        baixa.digita(acertos).grava();
    });
    exige(paga, duplicata, "A duplicata não foi baixada");
}

void Escritorio::estorna(qint64 duplicata)
{
    abre("btnDuplicata", [&](Tela tela) { tela.mostra("COD_DUPLICATA", duplicata).aperta("btnEstornar"); });
}

void Escritorio::adia(qint64 duplicata, QDate vencimento)
{
    abre("btnDuplicata", [&](Tela tela) {
        tela.mostra("COD_DUPLICATA", duplicata).edita().digita({{"DATA_VENCIMENTO", vencimento}}).grava();
    });
}

void Escritorio::cancelaDuplicata(qint64 duplicata, const QString &motivo)
{
    aciona("Faturamento.Duplicatas.Cancelar",
           {pesquisa("COD_DUPLICATA", duplicata), [&](Tela tela) { tela.grava({justifica(motivo)}); }});
    exige("DUPLICATA where COD_DUPLICATA = :numero and CANCELADO = 'T'", duplicata, "A duplicata não foi cancelada");
}

void Escritorio::entregaEmCustodia(qint64 duplicata)
{
    abre("Faturamento.MovimentoDeDuplicatas", [&](Tela movimento) {
        movimento.novo().digita({{"edtTipoMovimentacao", 1}});
        movimento.aperta("btnInserirItem", {[&](Tela item) { item.digita({{"edtNumDuplicata", duplicata}}).grava(); }});
        movimento.grava();
    });
}
