#include "boleto/codigos.h"

#include <algorithm>

namespace Boleto {

namespace {

template <class Linha, class Qual> const Linha *primeira(std::span<const Linha> tabela, Qual qual)
{
    const auto achada = std::find_if(tabela.begin(), tabela.end(), qual);
    return achada == tabela.end() ? nullptr : &*achada;
}

template <class Qual> const Ocorrencia *primeiraOcorrencia(const Codigos &codigos, Qual qual)
{
    const Ocorrencia *linha = primeira(codigos.ocorrencias, qual);
    return linha ? linha : primeira(codigos.comuns, qual);
}

QString outroMotivo(const Motivos &grupo, QStringView codigo)
{
    const QStringView outros(grupo.outros);
    QString texto;
    texto.reserve(grupo.algarismos + codigo.size() + outros.size());
    texto.resize(std::max<qsizetype>(grupo.algarismos - codigo.size(), 0), u'0');
    return texto.append(codigo).append(outros);
}

} // namespace

bool Codigos::temMovimento(TBrTipoOcorrencia tipo) const
{
    return tipo == toRemessaRegistrar || primeira(movimentos, [tipo](const Movimento &m) { return m.tipo == tipo; });
}

QStringView Codigos::codigoDoMovimento(TBrTipoOcorrencia tipo) const
{
    const Movimento *linha = primeira(movimentos, [tipo](const Movimento &m) { return m.tipo == tipo; });
    return linha ? linha->codigo : u"01";
}

TBrTipoOcorrencia Codigos::movimento(int codigo) const
{
    const Movimento *linha = primeira(movimentosLidos.empty() ? movimentos : movimentosLidos,
                                      [codigo](const Movimento &m) { return QStringView(m.codigo).toInt() == codigo; });
    return linha ? linha->tipo : toRemessaRegistrar;
}

TBrTipoOcorrencia Codigos::ocorrencia(int codigo) const
{
    const Ocorrencia *linha = primeiraOcorrencia(*this, [codigo](const Ocorrencia &o) { return o.codigo == codigo; });
    return linha ? linha->tipo : desconhecida;
}

const Ocorrencia *Codigos::ocorrencia(TBrTipoOcorrencia tipo) const
{
    return primeiraOcorrencia(*this, [tipo](const Ocorrencia &o) { return o.tipo == tipo; });
}

QString textoDe(std::span<const Motivo> tabela, QStringView codigo)
{
    const int numero = NumeroDoCodigo(codigo);
    const Motivo *linha = primeira(tabela, [numero](const Motivo &m) { return m.codigo == numero; });
    if (!linha) return {};
    const QStringView texto(linha->texto); // the tables stay: no copy is needed
    return QString::fromRawData(texto.data(), texto.size());
}

QString Codigos::motivo(TBrTipoOcorrencia tipo, QStringView codigo) const
{
    for (const auto grupos : {motivos, motivosComuns})
        for (const Motivos &grupo : grupos) {
            const auto tipos = grupo.tipos;
            if (tipos.size() && std::find(tipos.begin(), tipos.end(), tipo) == tipos.end()) continue;
            if (const QString texto = textoDe(grupo.textos, codigo); !texto.isEmpty()) return texto;
            if (grupo.falta == Motivos::Vazio) return {};
            if (grupo.falta == Motivos::Outros) return outroMotivo(grupo, codigo);
        }
    return {};
}

QStringView traduz(std::span<const Par> tabela, QStringView texto, QStringView senao)
{
    const QStringView de = texto.trimmed();
    const Par *linha =
        primeira(tabela, [de](const Par &par) { return !de.compare(QStringView(par.de), Qt::CaseInsensitive); });
    return linha ? QStringView(linha->para) : senao;
}

} // namespace Boleto
