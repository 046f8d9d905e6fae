#include "app/Vigencia.h"

#include "app/MesAberto.h"
#include "app/forms/Filtros.h"
#include "base/clock.h"
#include "base/message.h"
#include "base/rotinas.h"

namespace {

// In January last year's is typed by habit, and all its months would lose what they had.
bool AceitaInicio(DateEdit &valeDesde, const QString &coisas)
{
    const QDate hoje = Clock::today();
    if (valeDesde.isEmpty()) return true;
    if (valeDesde.date() >= hoje.addMonths(-11)) return AceitaDistante(valeDesde, hoje.addYears(1)); // usual: 01/01
    return valeDesde.confirm(QStringLiteral("Todos os meses desde %1 ficam com estes %2, e não com os que tinham."
                                            "\r\n\r\nDeseja continuar?").arg(valeDesde.text(), coisas));
}

} // namespace

// In January the accountant still needs December by the old values; a typing mistake is mended for its months, too.
bool OfereceInicio(DateEdit &valeDesde, const DataSet &registro, const QString &coisas)
{
    const QDate hoje = Clock::today(), mes = PrimeiroDoMes(hoje), antes = valeDesde.date();
    if (registro.isModified("VALE_DESDE")) return AceitaInicio(valeDesde, coisas);
    if (!registro.isModified() || antes >= mes) return true;
    using enum Message::Answer;
    const QString pergunta =
        QStringLiteral("Os novos %1 começam em %2?\r\n\r\n"
                       "Sim: os meses de antes ficam com os %1 que tinham.\r\n"
                       "Não: é a correção de um erro, e vale %3.\r\n"
                       "Cancelar: começam em outro dia, a informar em \"Vale desde\".")
            .arg(coisas, DataParaTexto(mes), antes.isValid() ? "desde " + DataParaTexto(antes) : "para todos os meses");
    const Message::Answer resposta = Message::show({Message::Kind::Confirmation, pergunta, {Yes, No, Cancel}, Yes});
    if (resposta == Yes) valeDesde.setDate(mes);
    if (resposta == Cancel) valeDesde.focus();
    return resposta != Cancel;
}
