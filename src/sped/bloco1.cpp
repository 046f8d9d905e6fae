#include "sped/bloco1.h"

#include <algorithm>

namespace Sped {

namespace {

void confereNumero(const Escrita &e, const QString &numero, const char *documento, const char *qual)
{
    const QString digitos = numero.trimmed();
    const auto digito = [](QChar c) { return c >= u'0' && c <= u'9'; };
    if (digitos.isEmpty() || !std::all_of(digitos.begin(), digitos.end(), digito))
        e.falha("(1-%1) %2: Numeração incorreta \"%3\" para %4", e.codigo(), QString::fromUtf8(documento), numero,
                QString::fromUtf8(qual));
}

} // namespace

void Registro1700::confere(Escrita &e)
{
    confereNumero(e, NUM_DOC_INI, "Documento Fiscal", "Documento Inicial");
    confereNumero(e, NUM_DOC_FIN, "Documento Fiscal", "Documento Final");
    confereNumero(e, NUM_AUT, "Documento Fiscal", "Número Autorização");
}

void Registro1710::confere(Escrita &e)
{
    confereNumero(e, NUM_DOC_INI, "Documento Fiscal Cancelado", "Documento Inicial");
    confereNumero(e, NUM_DOC_FIN, "Documento Fiscal Cancelado", "Documento Final");
}

} // namespace Sped
