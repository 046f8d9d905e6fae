// What doesn't go as it should: an annulment that was a mistake, customers who pay less than they owe, a branch that is
// closed for some days. And who rings up hears what he owes.
#include "variado.h"

#include "app/DataModulo.h"
#include "finance/invoices/Duplicata.h"
#include "report/lines.h"

std::vector<Sorteado::Tarefa> Variado::doContratempo()
{
    return {{"desistir da anulação", 1, [this] { cancela(ctrc(autorizado + " and TIPO_CTRC = 'ANULAÇÃO'"), motivo); }},
            {"receber várias", 1, [this] { recebeVarias(duplicata("DATA_PAGAMENTO is null")); }},
            {"dizer o que deve", 1,
             [this] {
                 mostraOQueDeve(consulta("select COD_CLIENTE from DUPLICATA where COD_DUPLICATA = :n",
                                         {{"n", duplicata("1 = 1")}}));
             }},
            {"fechar a outra filial", 1, [this] { fechaAOutraFilial(); }}};
}

// One transfer for all that he owes, and it falls short. The rest is owed by an invoice of its own.
void Variado::recebeVarias(qint64 duplicata)
{
    const DataRow dele =
        Dados->IB_Frelvano.row("select COD_CLIENTE, CNPJ from DUPLICATA where COD_DUPLICATA = :n", {{"n", duplicata}});
    const QList<DataRow> devidas = Dados->IB_Frelvano.rows(
        "select first 3 COD_DUPLICATA, " + Duplicatas::sqlValorAPagar
            + " as VALOR from DUPLICATA "
              "where COD_CLIENTE = :cliente and DATA_PAGAMENTO is null and CANCELADO = 'F' order by COD_DUPLICATA",
        {{"cliente", dele["COD_CLIENTE"]}});
    if (devidas.isEmpty()) return; // another branch's invoice has this number, and is paid
    const Money falta = Money::fromCents(sorteia(0, 900)), ultima = devidas.last()["VALOR"].value<Money>();
    if (ultima <= falta) return;
    abre("Faturamento.Duplicatas.Baixar", [&](Tela baixa) {
        baixa.digita({{"edtDataPagamento", Clock::today()}, {"edtFormaPagamento", 4}, {"edtLocalPagamento", 1}});
        for (const DataRow &devida : devidas) {
            baixa.digita({{"edtNumero", devida["COD_DUPLICATA"]}});
            if (&devida == &devidas.last()) baixa.digita({{"edtValorPago", reais(ultima - falta)}});
            baixa.grava();
        }
    });
    for (const DataRow &devida : devidas) {
        const QVariant numero = devida["COD_DUPLICATA"],
                       pago = consulta("select VALOR_PAGO from DUPLICATA where COD_DUPLICATA = :n", {{"n", numero}});
        confere(pago.value<Money>() == devida["VALOR"].value<Money>() - (&devida == &devidas.last() ? falta : Money()),
                "Another amount was received for invoice " + numero.toString());
    }
    if (!falta.isZero()) cobraSemCtrc(dele["CNPJ"], falta, resto);
}

void Variado::mostraOQueDeve(const QVariant &quem)
{
    abre("btnCliente", [&](Tela cliente) {
        cliente.mostra("COD_CLIENTE", quem).aba("tabGeradas").escolhe("rdgDuplicatas", 2); // those that are open
        cliente.aperta("btnListagemDuplicata");
    });
    const QString impresso = impressos.empty() ? QString() : linesOf(impressos[0], 30).simplified();
    for (const DataRow &devida :
         Dados->IB_Frelvano.rows("select COD_DUPLICATA, VALOR from DUPLICATA where CANCELADO = 'F' "
                                 "and DATA_PAGAMENTO is null and COD_CLIENTE = :quem",
                                 {{"quem", quem}})) {
        const QString numero = devida["COD_DUPLICATA"].toString().rightJustified(6, u'0');
        const QString dela = impresso.section(numero, 1).section("Duplicata", 0, 0);
        confere(dela.contains(devida["VALOR"].value<Money>().toText()),
                "The customer doesn't read the amount of invoice " + numero);
    }
}

// Its clerks are on holiday. What goes there waits, or goes by another route.
void Variado::fechaAOutraFilial()
{
    trabalhaNa(1); // with which the program opens
    const auto fica = [this](const char *ativa) {
        abre("Cadastro.Filiais",
             [&](Tela filial) { filial.mostra("COD_FILIAL", 2).edita().digita({{"STATUS", ativa}}).grava(); });
    };
    fica("F");
    const std::optional<QString> recusa = tenta([this] { digita(); });
    fica("T");
    if (!recusa.value_or(QString()).isEmpty()) throw std::runtime_error(recusa->toStdString());
}
