#include "finance/payables/Campos.h"

#include "app/RotinasSistema.h"
#include "app/forms/Filtros.h"
#include "base/clock.h"
#include "data/again.h"
#include "finance/payables/cadastros/PlanoDeContas.h"

MoneyEdit &ValorObrigatorio(MoneyEdit &valor, const QString &recusa)
{
    valor.required(recusa).rule([&valor, recusa] { return !valor.money().isZero() || valor.refuse(recusa); });
    return valor;
}

bool AceitaVencimento(DateEdit &vencimento, const QString &vencida)
{
    const QDate hoje = Clock::today();
    return vencimento.date() < hoje ? vencimento.confirm(vencida) : AceitaDistante(vencimento, hoje.addYears(1));
}

bool AceitaMovimento(DateEdit &dia, QDate devido)
{
    const QDate hoje = Clock::today();
    if (dia.date() > hoje)
        return dia.confirm("A data informada é maior que a data atual\r\n\r\nDeseja continuar?");
    return AceitaAntiga(dia, std::min(devido, hoje));
}

bool AceitaMovimento(DateEdit &dia) { return AceitaMovimento(dia, Clock::today()); }

bool AceitaSairComCheque(const QString &oQue)
{
    return Message::confirm(QStringLiteral("O cheque já foi gravado, mas %1 ainda não.\r\n\r\n"
                                           "Deseja sair sem gravar %1?").arg(oQue),
                            Message::Answer::No);
}

bool AceitaSentido(MoneyEdit &valor)
{
    return valor.money() >= 0
           || valor.confirm("Com o sinal de menos, o dinheiro vai no sentido contrário ao escolhido.\r\n\r\n"
                            "Deseja continuar?");
}

CodeEdit &CodigoDe(CodeEdit &codigo, LookupBox &escolha)
{
    const QString unknown = QStringLiteral("Código não encontrado");
    codigo.label("Código").columns(1);
    // Lists and statements have an item of the chart of accounts as 02.01, which is no number of ours.
    DataSet &lista = *escolha.list();
    if (lista.columnIndex(u"CODIGO_DESCRITIVO") >= 0)
        QObject::connect(&codigo, &QLineEdit::editingFinished, &codigo, [&codigo, &lista] {
            const QString item = codigo.text().trimmed().replace(u',', u'.'); // the keypad has a comma
            if (item.contains(u'.') && !codigo.isReadOnly() && !locateNow(lista, {{"CODIGO_DESCRITIVO", item}}))
                locateNow(lista, {{"CODIGO_DESCRITIVO", CodigoDescritivo(item)}});
        });
    return codigo.of(escolha, dynamic_cast<Query &>(*escolha.list()).keys().first(), unknown, unknown);
}

Button &BotaoNiveis(Button &botao, LookupBox &plano, std::function<QChar()> tipo)
{
    botao.setFocusPolicy(Qt::ClickFocus); // Enter goes on to the next field
    return botao.finds(plano).hint("Pesquisa pelos níveis").whileEditing().action({}, "pasta", [&plano, tipo] {
        if (const qint64 item = EscolhePlanoConta(tipo(), plano.value()); item >= 0) plano.setValue(item);
        plano.focus();
    });
}
