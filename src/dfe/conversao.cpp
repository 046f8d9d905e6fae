#include "dfe/conversao.h"

#include "dfe/auxiliar.h"
#include "dfe/excecao.h"

namespace {

constexpr const char *nomesSchemaDFe[] = { // in the order of TSchemaDFe
    "schresNFe",         "schresEvento", "schprocNFe",       "schprocEventoNFe", "schresCTe",
    "schprocCTe",        "schprocCTeOS", "schprocEventoCTe", "schresMDFe",       "schprocMDFe",
    "schprocEventoMDFe", "schresBPe",    "schprocBPe",       "schprocEventoBPe", "schprocGTVe"};
static_assert(std::size(nomesSchemaDFe) == size_t(TSchemaDFe::schprocGTVe) + 1);

} // namespace

TSchemaDFe CodigoParaSchemaDFe(const QString &schema)
{
    QString nome = schema.section(u'_', 0, 0);
    if (!nome.startsWith(u"sch")) nome.prepend(u"sch");
    for (size_t i = 0; i < std::size(nomesSchemaDFe); ++i)
        if (nome.compare(QLatin1String(nomesSchemaDFe[i]), Qt::CaseInsensitive) == 0) return TSchemaDFe(i);
    throw EBrDFeException(u'"' + nome + QStringLiteral("\" não é um valor TSchemaDFe válido."));
}

QString CodigoUFParaSigla(int cUF) { return cUF > 53 ? QString() : SiglaUFDeCodigo(cUF); }
