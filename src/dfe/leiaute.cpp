#include "dfe/leiaute.h"

#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/municipios.h"

#include <cstdlib>

namespace {

constexpr int brasil = 1058;
constexpr int municipioNoExterior = 9999999;

bool parteDeNome(QChar c) { return c.isLetterOrNumber() || c == u'_' || c == u':' || c == u'-' || c == u'.'; }

QStringView nomeEm(QStringView texto, qsizetype inicio)
{
    if (inicio >= texto.size() || !texto[inicio].isLetter()) return {};
    qsizetype fim = inicio;
    while (fim < texto.size() && parteDeNome(texto[fim])) ++fim;
    return texto.sliced(inicio, fim - inicio);
}

// Where the element that begins at `inicio` is over; -1 when nothing closes it, and then it is text.
qsizetype fimDoElemento(QStringView texto, qsizetype inicio, QStringView nome)
{
    qsizetype p = texto.indexOf(u'>', inicio);
    if (p > 0 && texto[p - 1] == u'/') return p + 1;
    for (int abertos = 1; p >= 0 && (p = texto.indexOf(u'<', p)) >= 0; ++p) {
        const bool fecha = p + 1 < texto.size() && texto[p + 1] == u'/';
        if (nomeEm(texto, p + (fecha ? 2 : 1)) != nome) continue;
        if (!fecha) ++abertos;
        else if (--abertos == 0) return texto.indexOf(u'>', p) + 1;
    }
    return -1;
}

QAnyStringView semAtributos(QAnyStringView tag, QString &guardado)
{
    guardado = tag.toString();
    guardado.truncate(guardado.indexOf(u' ') < 0 ? guardado.size() : guardado.indexOf(u' '));
    return guardado;
}

} // namespace

// ---- Reading -------------------------------------------------------------------------------------------------------

Leiaute::Leiaute(TLeitor &leitor, QAnyStringView grupo) : m_leitor(&leitor), m_texto(leitor.rExtrai(1, grupo))
{
    m_niveis.push_back(filhos(m_texto));
}

Leiaute::Filhos Leiaute::filhos(QStringView elemento)
{
    Filhos resultado;
    const QStringView texto = elemento.first(std::max<qsizetype>(0, elemento.lastIndexOf(u"</")));
    for (qsizetype p = texto.indexOf(u'>'); p >= 0 && (p = texto.indexOf(u'<', p)) >= 0;) {
        const QStringView nome = nomeEm(texto, p + 1);
        const qsizetype fim = nome.isEmpty() ? -1 : fimDoElemento(texto, p, nome);
        if (fim > 0) resultado.push_back({nome, texto.sliced(p, fim - p)});
        p = fim > 0 ? fim : p + 1;
    }
    return resultado;
}

const Leiaute::Elemento *Leiaute::proximo(QAnyStringView tag, size_t &posicao) const
{
    for (const Filhos &irmaos = m_niveis.back(); posicao < irmaos.size();)
        if (const Elemento &elemento = irmaos[posicao++]; elemento.nome == tag) return &elemento;
    return nullptr;
}

// The reader then stands on that field alone.
TLeitor &Leiaute::campoLido(QAnyStringView tag)
{
    m_leitor->Grupo.clear();
    for (const Elemento &elemento : m_niveis.back())
        if (QAnyStringView::compare(elemento.nome, tag, Qt::CaseInsensitive) == 0) {
            m_leitor->Grupo = elemento.texto.toString();
            break;
        }
    return *m_leitor;
}

QStringList Leiaute::textos(QAnyStringView tag) const
{
    QStringList resultado;
    for (size_t posicao = 0; const Elemento *elemento = proximo(tag, posicao);) {
        m_leitor->Grupo = elemento->texto.toString();
        m_leitor->ler(tag, resultado.emplace_back());
    }
    return resultado;
}

QString Leiaute::atributo(const Elemento &elemento, QAnyStringView nome)
{
    m_leitor->Grupo = elemento.texto.first(elemento.texto.indexOf(u'>') + 1).toString();
    return m_leitor->rAtributo(nome);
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
    size_t posicao = 0;
    const Elemento *elemento = leiaute.proximo(semAtributos(tag, nome), posicao);
    if (elemento) leiaute.entrar(*elemento);
    m_lido = elemento;
    m_aberto = elemento || dispensavel;
}

const char *Leiaute::umDe(std::initializer_list<const char *> nomes, const char *escrito) const
{
    if (lendo())
        for (const char *nome : nomes)
            if (size_t posicao = 0; proximo(nome, posicao)) return nome;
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

void Leiaute::campoExigido(TdfeTipoCampo tipo, QAnyStringView id, QAnyStringView tag, int min, int max,
                           int ocorrencias, int &valor, QAnyStringView descricao)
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
    if (m_opcoes.ValidarInscricoes)
        alerta(id, "IE", "Inscrição Estadual", InscricaoEstadualValida(valor, uf));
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
    digitos(tipo, id, tag, 44, 44, ocorrencias, valor, descricao);
    if (!SoNumeros(valor).isEmpty()) alerta(id, tag, descricaoAlerta, ChaveAcessoValida(valor));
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
    if (cPais != brasil && cPais != 0) escrito = {municipioNoExterior, "EXTERIOR", "EX"};
    if (!m_opcoes.NormatizarMunicipios) return escrito;
    const QString &pasta = m_opcoes.PathArquivoMunicipios;
    if (escrito.cMun == 0 && escrito.xMun != u"EXTERIOR") {
        escrito.cMun = CodigoDoMunicipio(escrito.xMun, escrito.UF, pasta);
    } else if (escrito.xMun.isEmpty() && escrito.cMun != municipioNoExterior) {
        const UFEMunicipio achado = UFEMunicipioDoCodigo(escrito.cMun, pasta);
        if (!achado.xMun.isEmpty()) escrito = {escrito.cMun, achado.xMun, achado.UF};
    }
    return escrito;
}
