#include "regras.h"

#include "base/municipalities.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/municipios.h"

namespace sefaz {

Grupo::Grupo(const QString &xml, const QString &elemento)
    : m_arvore(std::make_shared<ArvoreXml>(xml)), m_elemento(m_arvore->procurar(elemento))
{
}

Grupo Grupo::operator[](const QString &caminho) const
{
    const std::vector<Grupo> achados = todos(caminho);
    return achados.empty() ? Grupo() : achados.front();
}

std::vector<Grupo> Grupo::todos(const QString &caminho) const
{
    std::vector<Grupo> achados{*this};
    for (const QString &nome : caminho.split(u'/')) {
        std::vector<Grupo> abaixo;
        for (const Grupo &grupo : achados)
            for (const ElementoXml &filho : grupo.m_elemento.filhos(nome)) abaixo.push_back({grupo, filho});
        achados = std::move(abaixo);
    }
    return achados;
}

QStringList Grupo::textos(const QString &caminho) const
{
    QStringList textos;
    for (const Grupo &grupo : todos(caminho)) textos << grupo.texto();
    return textos;
}

std::vector<Grupo> Grupo::filhos() const
{
    std::vector<Grupo> todos;
    for (const ElementoXml &filho : m_elemento.filhos()) todos.push_back({*this, filho});
    return todos;
}

const Autorizado *Recebido::autorizado(const QString &chave) const
{
    const auto achado = std::ranges::find(autorizados, chave, &Autorizado::chave);
    return achado == autorizados.end() ? nullptr : *achado;
}

const Regra *primeiraViolada(const Regras &regras, const Recebido &recebido)
{
    const auto achada = std::ranges::find_if(regras, [&](const Regra &regra) { return regra.violada(recebido); });
    return achada == regras.end() ? nullptr : &*achada;
}

const Regras &regrasDe(const Recebido &documento)
{
    static const Regras nenhuma;
    const QString modelo = ModeloDaChave(documento.chave);
    return modelo == u"57" ? regrasDoCTe() : modelo == u"58" ? regrasDoMDFe() : nenhuma;
}

QString documentoDe(const Grupo &pessoa) { return pessoa["CNPJ"] ? pessoa["CNPJ"].texto() : pessoa["CPF"].texto(); }

bool outroMunicipio(int codigo, const QString &uf)
{
    return codigo == Municipality::abroad ? uf != u"EX" : UFEMunicipioDoCodigo(codigo).UF != uf;
}

bool chaveErrada(const QString &chave, const char *modelo, const QDateTime &agora)
{
    const QString mes = chave.mid(2, 4);
    return !ChaveAcessoValida(chave) || ModeloDaChave(chave) != QLatin1StringView(modelo) || mes < u"0501"
           || mes > agora.toString(u"yyMM") || !CNPJouCPFValido(DocumentoEmitenteDaChave(chave))
           || chave.mid(25, 9).toInt() == 0 || TipoEmissaoDaChave(chave) == 0;
}

bool repetidos(QStringList valores) { return valores.removeDuplicates() > 0; }

} // namespace sefaz
