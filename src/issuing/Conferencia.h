// What the authority or its schema is sure to refuse, told before anything is sent and in the clerk's own words: what
// to fill in, and where. A row is a test of the built document and its sentence; all that fail are told at once.
#pragma once

#include <QDateTime>
#include <QString>

#include <vector>

namespace cte {
struct TCTe;
}
namespace mdfe {
struct TMDFe;
}

struct Impedimento
{
    bool existe;
    QString frase; // "Informe a chave do CT-e anterior, na página Doc Anteriores."
};
QString Frases(const std::vector<Impedimento> &impedimentos); // of those that exist, one a line
// The issuer, alike in both. `endereco`: street, number, district, city.
void ConfereFilial(std::vector<Impedimento> &lista, const QString &IE, const QStringList &endereco, int cMun,
                   const QString &uf);
template <class Emitente> void ConfereFilial(std::vector<Impedimento> &lista, const Emitente &emitente)
{
    const auto &e = emitente.enderEmit;
    ConfereFilial(lista, emitente.IE, {e.xLgr, e.nro, e.xBairro, e.xMun}, e.cMun, e.UF);
}

QString ImpedimentosDoCTe(const cte::TCTe &CTe, const QDateTime &agora);
QString ProblemaDoCTeAnterior(const QString &chave, const QString &tomador); // both in digits
// Of the CT-e that it complements, annuls or replaces. This one reads the rows.
QString ImpedimentosDoReferido(const cte::TCTe &CTe, QDate hoje);
// Why nothing can annul a bill of this kind, or replace it; empty when something can.
QString SemAnulacao(const QString &numero, const QString &tipo, bool cancelado, bool substitui);
constexpr int prazoDaAnulacao = 60; // days after its authorisation, also for a replacement
// A normal bill instead of the replacement would count as a load still to come. A customer who doesn't object first
// keeps the credit that the annulment takes back.
inline const QString comoAnular =
    "Emita um CTRC de anulação e, se o frete é devido, depois um de substituição.\n"
    "Peça antes ao tomador o evento \"Prestação do Serviço em Desacordo\" ou, se ele não for contribuinte, uma "
    "declaração.";
QString ImpedimentosDoMDFe(const mdfe::TMDFe &MDFe);
// Refusals that we know only as others tell of them: these may be wrong, and must keep no lorry standing. So may be what
// the rows tell of earlier manifests, which may have been closed elsewhere.
QString DuvidasDoMDFe(const mdfe::TMDFe &MDFe);
QString ManifestosAbertos(const mdfe::TMDFe &MDFe, QDate hoje);
// Each has a setting of its own, and the authority looks for the CT-es where the manifest goes.
QString AmbientesDiferentes(const mdfe::TMDFe &MDFe);
