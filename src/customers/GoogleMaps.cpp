#include "customers/GoogleMaps.h"

#include "app/RotinasSistema.h"
#include "base/settings.h"

#include <QUrl>

void AbreMapaEndereco(const QString &Logradouro, const QString &Numero, const QString &Bairro, const QString &Cidade,
                      const QString &UF)
{
    const QString endereco = Logradouro + ", " + Numero + ',' + Bairro + ',' + Cidade + '-' + UF;
    const QString busca = Settings::text("mapa.endereco", "https://maps.google.com/maps")
                          + "?f=q&source=s_q&hl=pt-BR&geocode=&q=" + QUrl::toPercentEncoding(endereco);
    AbrirArquivo(busca);
}
