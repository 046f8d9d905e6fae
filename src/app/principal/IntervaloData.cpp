#include "app/principal/IntervaloData.h"

#include "base/clock.h"

#include <stdexcept>

TfrmIntervaloData::TfrmIntervaloData()
{
    Titulo("Informe o período");
    Conteudo.row(edtDataInicio.label("De"), edtDataFim.label("Até"));
    FormCreate();
}

std::optional<Dias> PeriodoDe(const QString &nome)
{
    const QDate today = Clock::today();
    const auto week = [](QDate day) {
        const QDate monday = day.addDays(1 - day.dayOfWeek());
        return Dias{monday, monday.addDays(6)};
    };
    const auto month = [](QDate day) {
        return Dias{QDate(day.year(), day.month(), 1), QDate(day.year(), day.month(), day.daysInMonth())};
    };
    const auto year = [](int number) { return Dias{QDate(number, 1, 1), QDate(number, 12, 31)}; };
    if (nome == u"hoje") return Dias{today, today};
    if (nome == u"semana") return week(today);
    if (nome == u"semana passada") return week(today.addDays(-7));
    if (nome == u"mês") return month(today);
    if (nome == u"mês passado") return month(today.addMonths(-1));
    if (nome == u"ano") return year(today.year());
    if (nome == u"ano passado") return year(today.year() - 1);
    if (nome == u"15 dias") return Dias{today.addDays(-15), today};
    if (nome == u"6 meses") return Dias{month(today.addMonths(-6)).inicio, month(today).fim};
    if (nome == u"240 meses") return Dias{today.addMonths(-240), today};
    if (nome != u"pergunta") throw std::logic_error("no period " + nome.toStdString());
    TfrmIntervaloData dialog;
    if (dialog.exec() != QDialog::Accepted) return {};
    return Dias{dialog.edtDataInicio.date(), dialog.edtDataFim.date()};
}
