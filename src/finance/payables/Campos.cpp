#include "finance/payables/Campos.h"

#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "data/again.h"

MoneyEdit &ValorObrigatorio(MoneyEdit &valor, const QString &recusa)
{
    valor.required(recusa).rule([&valor, recusa] { return !valor.money().isZero() || valor.refuse(recusa); });
    return valor;
}

bool AceitaVencimento(DateEdit &vencimento, const QString &vencida)
{
    return vencimento.date() >= Clock::today() || vencimento.confirm(vencida);
}

Edit &SemDigito(Edit &numero)
{
    numero.rule([&numero] {
        return SoNumeros(numero.text()) == numero.text()
               || numero.refuse("Informe só os números. O dígito vai no campo DV, ao lado.");
    });
    return numero;
}

CodeEdit &CodigoDe(CodeEdit &codigo, LookupBox &escolha)
{
    const QString desconhecido = QStringLiteral("Código não encontrado");
    codigo.label("Código").columns(1);
    // Lists and statements have an item of the chart of accounts as 02.01, which is no number of ours.
    DataSet &lista = *escolha.list();
    if (lista.columnIndex(u"CODIGO_DESCRITIVO") >= 0)
        QObject::connect(&codigo, &QLineEdit::editingFinished, &codigo, [&codigo, &lista] {
            const QString item = codigo.text().trimmed().replace(u',', u'.'); // the keypad has a comma
            if (item.contains(u'.') && !codigo.isReadOnly()) locateNow(lista, {{"CODIGO_DESCRITIVO", item}});
        });
    return codigo.of(escolha, dynamic_cast<Query &>(*escolha.list()).keys().first(), desconhecido, desconhecido);
}

Button &BotaoNiveis(Button &botao, LookupBox &plano, std::function<QChar()> tipo)
{
    botao.setFocusPolicy(Qt::ClickFocus); // Enter goes on to the next field
    return botao.finds(plano).hint("Pesquisa pelos níveis").whileEditing().action({}, "pasta", [&plano, tipo] {
        if (const qint64 item = EscolhePlanoConta(tipo(), plano.value()); item >= 0) plano.setValue(item);
        plano.focus();
    });
}
