#include "dfe/municipios.h"

#include "base/municipalities.h"

UFEMunicipio UFEMunicipioDoCodigo(int codigo)
{
    const Municipality *municipio = Municipality::byCode(codigo);
    return municipio ? UFEMunicipio{municipio->uf, municipio->name} : UFEMunicipio{};
}

int CodigoDoMunicipio(const QString &nome, const QString &uf)
{
    const Municipality *municipio = Municipality::byName(nome, uf);
    return municipio ? municipio->code : 0;
}
