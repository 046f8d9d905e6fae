#include "dfe/municipios.h"

#include "base/paths.h"
#include "base/rotinas.h"
#include "dfe/leitor.h"

#include <QFileInfo>

#include <map>
#include <vector>

namespace {

struct Municipio
{
    int codigo;
    UFEMunicipio dados;
};

QString semAdornos(const QString &nome) { return TiraAcentos(nome.trimmed()).toUpper(); }

// Each file is read once; it is used from the window thread only.
const std::vector<Municipio> &municipios(const QString &pasta)
{
    static std::map<QString, std::vector<Municipio>> listas;
    const QString caminho = Paths::real((pasta.isEmpty() ? QString() : pasta + QChar(u'/')) + "BrIBGE.txt");
    const auto [lista, nova] = listas.try_emplace(caminho);
    if (!nova || !QFileInfo(caminho).isFile()) return lista->second;

    TLeitor arquivo;
    arquivo.CarregarArquivo(caminho);
    for (const QString &linha : arquivo.Arquivo.split(u'\n'))
        if (const QStringList campos = linha.trimmed().split(u';'); campos.size() == 3)
            lista->second.push_back({campos[0].toInt(), {campos[1], campos[2]}});
    return lista->second;
}

} // namespace

UFEMunicipio UFEMunicipioDoCodigo(int codigo, const QString &pasta)
{
    for (const Municipio &municipio : municipios(pasta))
        if (municipio.codigo == codigo) return municipio.dados;
    return {};
}

int CodigoDoMunicipio(const QString &nome, const QString &uf, const QString &pasta)
{
    const QString procurado = semAdornos(nome);
    for (const Municipio &municipio : municipios(pasta))
        if (municipio.dados.UF == uf && semAdornos(municipio.dados.xMun) == procurado) return municipio.codigo;
    return 0;
}
