// Manifests that together fill every field of the layout. They stand as the reader gives them back: plain capitals,
// a made-up signature, no protocol.
#pragma once

#include "mdfe/modelo.h"

#include <ostream>

namespace exemplos_mdfe {

QString chave(int numero, int modelo);
QString texto(mdfe::TMDFe documento); // as the writer writes it
mdfe::TMDFe lido(const QString &xml);

mdfe::TMDFe simples(int conhecimentos = 1);    // a carrier's everyday manifest, unsigned
mdfe::TMDFe autorizado(mdfe::TMDFe documento); // with key, QR code and protocol

struct Exemplo
{
    const char *nome;
    mdfe::TMDFe documento;
    const char *modal, *esquemaModal; // no schema: layout 1.00
    friend void PrintTo(const Exemplo &exemplo, std::ostream *saida) { *saida << exemplo.nome; }
};
const std::vector<Exemplo> &todos();
mdfe::TMDFe exemplo(const std::string &nome);

} // namespace exemplos_mdfe
