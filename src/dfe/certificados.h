// The certificates installed for this program: the folder Certificados in the program's folder, readable only by its
// owner. Each stands there under its serial number, which is what a branch records.
#pragma once

#include "dfe/certificado.h"

#include <functional>

namespace Certificados {

// Takes a PKCS#12 file in, with its password. Throws when the password doesn't open it.
QString instalar(const QByteArray &pfx, const QString &senha);
std::vector<TDadosCertificado> instalados(); // those that open
// Null when there is none of that number.
std::shared_ptr<const Certificado> abrir(const QString &numeroSerie);

// How the user picks one, beginning at the one in use; the windows set it. Returns the serial number, empty when he
// declines.
using Escolha = std::function<QString(const QString &atual)>;
Escolha &escolha();

} // namespace Certificados
