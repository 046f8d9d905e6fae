// An address on the map, in the user's browser.
#pragma once

class QString;

void AbreMapaEndereco(const QString &Logradouro, const QString &Numero, const QString &Bairro, const QString &Cidade,
                      const QString &UF);
