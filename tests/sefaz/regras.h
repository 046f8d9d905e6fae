// The published rules by which the authorities refuse a document that its schema lets pass: one row a rule, the number
// that it answers with, the reason, and the test.
//
//     {693, "Falta o documento transportado", [](C &c) { return comNotas(c) && !c["infCTeNorm/infDoc"]; }},
//
// They read what arrived and what was authorised before, never the program's model, so that a fault of its reader or
// writer can't hide another.
#pragma once

#include "dfe/arvorexml.h"

#include <functional>
#include <memory>

namespace sefaz {

// An element, and what lies below it by its way from there. What is missing reads as empty.
class Grupo
{
public:
    Grupo() = default;
    Grupo(const QString &xml, const QString &elemento); // the first of that name in the text

    Grupo operator[](const QString &caminho) const;         // "ide/toma3/toma"
    std::vector<Grupo> todos(const QString &caminho) const; // also through the repetitions of the groups on the way
    QStringList textos(const QString &caminho) const;

    explicit operator bool() const { return bool(m_elemento); }
    bool operator==(const char *valor) const { return m_elemento.conteudo() == QLatin1StringView(valor); }
    bool um(const QStringList &valores) const { return valores.contains(texto()); }
    QString nome() const { return m_elemento.nome().toString(); }
    QString texto() const { return m_elemento.conteudo().toString(); }
    QString atributo(const char *nome) const { return m_elemento.atributo(nome); }
    int numero() const { return m_elemento.conteudo().toInt(); }
    Money valor() const { return Money::fromPlain(texto()).value_or(0); }
    QDateTime momento() const { return QDateTime::fromString(texto(), Qt::ISODate); } // with the issuer's offset
    std::vector<Grupo> filhos() const;

private:
    Grupo(const Grupo &pai, const ElementoXml &elemento) : m_arvore(pai.m_arvore), m_elemento(elemento) {}

    std::shared_ptr<const ArvoreXml> m_arvore;
    ElementoXml m_elemento;
};

struct Autorizado
{
    Grupo documento; // infCte, infMDFe
    QString chave, nProt;
    int status = 0; // 100; later 101: cancelled, 132: closed
    QDateTime momento;
    std::vector<Grupo> eventos; // infEvento of those that were registered
};

// infCte, infMDFe or infEvento, and what the authority knows besides.
struct Recebido : Grupo
{
    Recebido(const Grupo &grupo) : Grupo(grupo) {}

    QString chave, qrCode;
    QDateTime agora;
    QString cUF;                                              // of the message's header; empty without one
    bool contingencia = false;                                // it arrived at the authority that stands in
    QStringList transportadoras;                              // the register's other issuers of CT-es
    std::vector<const Autorizado *> autorizados;              // of both families, in the same environment
    const Autorizado *autorizado(const QString &chave) const; // null for a key that the authority doesn't know
};

struct Regra
{
    int cStat;
    QString motivo;
    std::function<bool(const Recebido &)> violada;
};
using Regras = std::vector<Regra>;

const Regras &regrasDoCTe(); // model 57
const Regras &regrasDoMDFe();
const Regras &regrasDoEvento();                    // of both
const Regras &regrasDe(const Recebido &documento); // of its model; none for those that the carrier doesn't issue

const Regra *primeiraViolada(const Regras &regras, const Recebido &recebido); // null: it may be authorised

// ---- What several rules ask ----
using C = const Recebido;

QString documentoDe(const Grupo &pessoa);           // its CNPJ or CPF
bool outroMunicipio(int codigo, const QString &uf); // another state's, or none
bool chaveErrada(const QString &chave, const char *modelo, const QDateTime &agora);
bool repetidos(QStringList valores);

} // namespace sefaz
