#include "finance/payables/PlanoPelosNiveis.h"

#include "app/RotinasSistema.h"

Button &BotaoNiveis(Button &botao, LookupBox &plano, std::function<QChar()> tipo)
{
    botao.setFocusPolicy(Qt::ClickFocus); // Enter goes on to the next field
    return botao.hint("Pesquisa pelos níveis").whileEditing().action({}, "pasta", [&plano, tipo] {
        if (const qint64 item = EscolhePlanoConta(tipo()); item >= 0) plano.setValue(item);
        plano.focus();
    });
}
