#include "dfe/leiaute.h"

#include "base/municipalities.h"
#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/excecao.h"
#include "dfe/municipios.h"

#include <cstdlib>

namespace {

constexpr int brasil = 1058;

QAnyStringView semAtributos(QAnyStringView tag, QString &guardado)
{
    guardado = tag.toString();
    guardado.truncate(guardado.indexOf(u' ') < 0 ? guardado.size() : guardado.indexOf(u' '));
    return guardado;
}

} // namespace

// ---- Reading -------------------------------------------------------------------------------------------------------

Leiaute::Leiaute(TLeitor &leitor, QAnyStringView grupo)
{
    // Of a group without an end, the whole text tells where it is damaged.
    const QString texto = leitor.rExtrai(1, grupo);
    entrar(m_arvore.emplace(texto.isEmpty() ? leitor.Arquivo : texto).procurar(grupo));
    if (!m_abertos.back()) throw EBrDFeException(u"Não encontrei a tag <" + grupo.toString() + u"> no XML.");
}

QStringList Leiaute::textos(QAnyStringView tag) const
{
    QStringList resultado;
    for (const ElementoXml &elemento : m_abertos.back().filhos(tag))
        resultado << DecodificarTextoXML(elemento.conteudo());
    return resultado;
}

// ---- Groups --------------------------------------------------------------------------------------------------------

Leiaute::Grupo::Grupo(Leiaute &leiaute, QAnyStringView tag, QAnyStringView id, bool escrever, bool dispensavel)
    : m_leiaute(leiaute), m_aberto(escrever)
{
    if (!leiaute.lendo()) {
        if (escrever) m_escrito.emplace(leiaute.gerador(), tag, id);
        return;
    }
    QString nome;
    const ElementoXml elemento = leiaute.m_abertos.back()[semAtributos(tag, nome)];
    m_lido = bool(elemento);
    m_aberto = m_lido || dispensavel;
    if (m_lido) leiaute.entrar(elemento);
}

const char *Leiaute::umDe(std::initializer_list<const char *> nomes, const char *escrito) const
{
    if (lendo())
        for (const char *nome : nomes)
            if (m_abertos.back()[nome]) return nome;
    return escrito;
}

void Leiaute::abrir(std::optional<TGerador::Grupo> &grupo, QAnyStringView tag, QAnyStringView id,
                    QAnyStringView atributo, const QString *valor)
{
    if (!valor) {
        grupo.emplace(*m_gerador, tag, id);
        return;
    }
    QString inicio = tag.toString() + u' ' + atributo.toString() + u"=\"";
    const TGeradorOpcoes &opcoes = m_gerador->Opcoes;
    AcrescentarTextoXML(inicio, *valor, opcoes.RetirarEspacos, opcoes.RetirarAcentos, true, opcoes.QuebraLinha);
    grupo.emplace(*m_gerador, inicio + u'"', id);
}

void Leiaute::maximo(const char *limite, size_t itens, QAnyStringView id, QAnyStringView tag, QAnyStringView descricao)
{
    if (lendo() || itens <= size_t(std::atoi(limite))) return;
    m_gerador->wAlerta(id, tag, descricao,
                       u"Número de ocorrências maior que o máximo permitido - Máximo " + QString::fromLatin1(limite));
}

// ---- Fields --------------------------------------------------------------------------------------------------------

void Leiaute::campoExigido(TdfeTipoCampo tipo, QAnyStringView id, QAnyStringView tag, int min, int max, int ocorrencias,
                           int &valor, QAnyStringView descricao)
{
    if (lendo()) exigir(tag, valor);
    else campo(tipo, id, tag, min, max, ocorrencias, valor, descricao);
}

void Leiaute::digitos(TdfeTipoCampo tipo, QAnyStringView id, QAnyStringView tag, int min, int max, int ocorrencias,
                      QString &valor, QAnyStringView descricao)
{
    if (lendo()) ler(tag, valor);
    else m_gerador->wCampo(tipo, id, tag, min, max, ocorrencias, SoNumeros(valor), descricao);
}

void Leiaute::alerta(QAnyStringView id, QAnyStringView tag, QAnyStringView descricao, bool valido)
{
    if (!valido && !lendo()) m_gerador->wAlerta(id, tag, descricao, QStringLiteral("Conteúdo inválido"));
}

void Leiaute::cnpj(QAnyStringView id, QString &valor)
{
    if (lendo()) ler("CNPJ", valor);
    else m_gerador->wCampoCNPJ(id, valor, brasil, true);
}

void Leiaute::cnpjCpf(QAnyStringView idCNPJ, QAnyStringView idCPF, QString &valor)
{
    if (!lendo()) return m_gerador->wCampoCNPJCPF(idCNPJ, idCPF, valor);
    ler("CNPJ", valor);
    if (valor.isEmpty()) ler("CPF", valor);
}

void Leiaute::cnpjCpf(QAnyStringView idCNPJ, QAnyStringView idCPF, QString &valor, int &cPais)
{
    if (!lendo() && cPais == 0) cPais = brasil;
    if (lendo() || cPais == brasil) cnpjCpf(idCNPJ, idCPF, valor);
    else m_gerador->wCampo(tcStr, idCNPJ, "CNPJ", 0, 14, 1, u"00000000000000", "CNPJ(MF)");
}

void Leiaute::ie(QAnyStringView id, int min, int ocorrencias, QString &valor, const QString &uf)
{
    if (lendo()) return ler("IE", valor);
    const bool isento = valor.trimmed() == u"ISENTO";
    const QString texto = isento ? valor : SoNumeros(valor);
    m_gerador->wCampo(tcStr, id, "IE", isento ? 0 : min, 14, isento ? 1 : ocorrencias, texto, "Inscrição Estadual");
    if (m_opcoes.ValidarInscricoes && (ocorrencias == 1 || !texto.isEmpty()))
        alerta(id, "IE", "Inscrição Estadual", InscricaoEstadualValida(valor, uf));
}

void Leiaute::ieDigitos(QAnyStringView id, QString &valor, const QString &uf)
{
    digitos(tcStr, id, "IE", 2, 14, 1, valor, "Inscrição Estadual");
    if (m_opcoes.ValidarInscricoes) alerta(id, "IE", "Inscrição Estadual", InscricaoEstadualValida(valor, uf));
}

void Leiaute::suframa(QAnyStringView id, QAnyStringView tag, int min, QString &valor)
{
    campo(tcStr, id, tag, min, 9, 0, valor, "Inscrição na SUFRAMA");
    if (m_opcoes.ValidarInscricoes && !valor.trimmed().isEmpty())
        alerta(id, tag, "Inscrição na SUFRAMA", InscricaoSuframaValida(valor));
}

void Leiaute::fone(QAnyStringView id, QString &valor) { digitos(tcStr, id, "fone", 7, 12, 0, valor, "Telefone"); }

void Leiaute::uf(QAnyStringView id, QAnyStringView tag, QString &valor, QAnyStringView descricao)
{
    campo(tcStr, id, tag, 2, 2, 1, valor, descricao);
    alerta(id, tag, "Sigla da UF", SiglaUFValida(valor));
}

void Leiaute::municipio(QAnyStringView id, QAnyStringView tag, int &valor, QAnyStringView descricao)
{
    campo(tcInt, id, tag, 7, 7, 1, valor, descricao);
    alerta(id, tag, descricao, MunicipioValido(valor));
}

void Leiaute::chave(TdfeTipoCampo tipo, QAnyStringView id, QAnyStringView tag, int ocorrencias, QString &valor,
                    QAnyStringView descricao, QAnyStringView descricaoAlerta)
{
    if (lendo()) return ler(tag, valor);
    const QString numero = SoNumeros(valor);
    m_gerador->wCampo(tipo, id, tag, 44, 44, ocorrencias, numero, descricao);
    if (!numero.isEmpty()) alerta(id, tag, descricaoAlerta, ChaveAcessoValida(numero));
}

void Leiaute::dataHoraUF(QAnyStringView id, QAnyStringView tag, QDateTime &valor, const QString &uf,
                         QAnyStringView descricao)
{
    if (lendo()) return ler(tag, valor);
    const QString texto = valor.isValid() ? DataHoraParaTextoXML(valor) + FusoHorarioDaUF(uf, valor) : QString();
    m_gerador->wCampo(tcStr, id, tag, 25, 25, 1, texto, descricao);
}

Leiaute::Municipio Leiaute::normalizado(int cMun, const QString &xMun, const QString &uf, int cPais) const
{
    Municipio escrito{cMun, xMun, uf};
    if (cPais != brasil && cPais != 0) escrito = {Municipality::abroad, "EXTERIOR", "EX"};
    if (!m_opcoes.NormatizarMunicipios) return escrito;
    if (escrito.cMun == 0 && escrito.xMun != u"EXTERIOR") {
        escrito.cMun = CodigoDoMunicipio(escrito.xMun, escrito.UF);
    } else if (escrito.xMun.isEmpty() && escrito.cMun != Municipality::abroad) {
        const UFEMunicipio achado = UFEMunicipioDoCodigo(escrito.cMun);
        if (!achado.xMun.isEmpty()) escrito = {escrito.cMun, achado.xMun, achado.UF};
    }
    return escrito;
}
