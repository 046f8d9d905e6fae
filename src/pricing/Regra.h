// What the editors of rate-table rules have in common.
#pragma once

#include "data/memorytable.h"
#include "data/query.h"
#include "ui/choices.h"
#include "ui/page.h"

namespace Regra {

// What a rule does beside adding its amount (column FLAG), and for how many units a variable one charges it.
inline const QList<Choice> flags{{"Embutir ICM", "E"}, {"Comparar Igualdade", "="}, {"Volumosa", "V"},
                                 {"Valor Mínimo", "M"}};
inline const QList<Choice> divisores{{"1.000 ou Tonelada", 1000}, {"  100  ou Porcentagem (%)", 100}};

// Every column that both have, but for those named.
void Copia(const DataSet &de, DataSet &para, const QStringList &menos = {});

// Rules being prepared, with the columns of TABELA_COMPOSICAO.
void Prepara(MemoryTable &regras);
void Le(MemoryTable &regras, const QVariant &tabela, const QVariant &rota); // those that are stored for a route

// The item, and by what it is measured: bands of rules that have the same follow one another.
QString Medida(const DataSet &regras, int row);

// Whether the options of a rule go together; if not, the field says why. Weight and value stand for `relacao`.
bool Confere(const DataSet &regra, const Page &campos, RadioGroup &relacao, bool relacionada);

// What the rules of one route (from Prepara) would charge twice or not at all, in words for the user.
QStringList Falhas(const MemoryTable &regras);

// SQL: as C, the route :rota of the table :tabela, priced or not.
inline const QString daTabelaNaRota = QStringLiteral(
    "(select cast(:tabela as integer) as COD_TABELA, cast(:rota as integer) as COD_ROTA from RDB$DATABASE) C");

// SQL: whether the settings leave the tax out of the freights of a table's route C.
inline const QString semIcmsEmbutido = QStringLiteral(
    "exists (select * from NAO_IMBUTE_ICMS_TEMP N where N.ROTA_SEM_ICMS = C.COD_ROTA "
    "or (N.TABELA = C.COD_TABELA and coalesce(N.COD_ROTA, C.COD_ROTA) = C.COD_ROTA))");

// SQL: and whether they add it there, so that a customer pays more than the sheet's prices.
inline const QString embuteIcms = "iif((select first 1 IMBUTIR_ICMS from PARAMETROS_CTRC) = 'F' or " + semIcmsEmbutido
                                  + ", 'F', 'T') as EMBUTE_ICMS";

// SQL: whether what a table's own rule embeds is this rate of the state's. Who takes no presumed credit has a fourth
// more there.
inline QString embuteAliquota(const QString &embutida, const QString &aliquota)
{
    return embutida + " in (" + aliquota + ", " + aliquota + " / 0.8)";
}

// SQL: the unit in which a rule of TABELA_COMPOSICAO C is paid. One that names none has what the calculation makes of it.
inline const QString unidade = QStringLiteral(
    "coalesce(nullif(trim(C.MASCARA), ''), "
    "case when C.FLAG = 'E' then '%' "
    "when C.VARIAVEL = 'T' and C.NF = 'T' "
    "then decode(C.DIVISOR, 100, '%', 1000, 'R$/MIL', 'R$/R$ ' || C.DIVISOR) "
    "when C.VARIAVEL = 'T' and C.PESO = 'T' then 'R$/' || iif(C.DIVISOR = 1000, 'T', C.DIVISOR || ' Kg') "
    "when C.TIPO_MERCADORIA = 'T' and C.COBRAR_POR_VOLUME = 'T' and C.VARIAVEL is distinct from 'T' "
    "then 'R$/UNID.' else 'R$' end)");

// SQL: the band of such a rule as paper shows it. Measures count with two decimals: up to 9,999 kg is up to 9,99.
inline const QString faixa =
    QStringLiteral("ceil(cast(C.INICIO as numeric(15, 4)) * 100) / 100.00 as DE, "
                   "floor(cast(C.FIM as numeric(15, 4)) * 100) / 100.00 as ATE");

// SQL: how it stands beside the others of its route, where it isn't simply added to them.
inline const QString efeito = QStringLiteral(
    "case when C.FRETE_FINAL = 'T' then 'FRETE FINAL' when C.FLAG = '=' then 'VALE O MAIOR' else '' end as EFEITO");

} // namespace Regra
