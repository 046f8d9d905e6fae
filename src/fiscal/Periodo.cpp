#include "fiscal/Periodo.h"

#include "app/DataModulo.h"
#include "base/clock.h"

Periodo Periodo::De(QDate inicio, QDate fim) { return {inicio, fim, Dados->qrFilial.integer("COD_FILIAL")}; }

Periodo Periodo::Mes(int ano, int mes)
{
    const QDate primeiro(ano, mes, 1);
    return De(primeiro, primeiro.addMonths(1).addDays(-1));
}

Periodo Periodo::MesAnterior()
{
    const QDate dia = Clock::today().addMonths(-1);
    return Mes(dia.year(), dia.month());
}
