// The layout of a fiscal document, declared once and in its order, both writes the document and reads it back:
//
//     if (auto grupo = x.grupo("ide", "#004")) {
//         x.campo(tcInt, "#005", "cUF", 2, 2, 1, ide.cUF, "Código da UF (Unidade da Federação)");
//         for (auto &percurso : x.lista("infPercurso", "#023", ide.infPercurso))
//             x.campo(tcStr, "#024", "UFPer", 2, 2, 1, percurso.UFPer, "Sigla da UF do percurso do veículo");
//     }
//
// Writing goes through TGerador, which checks each value. Reading takes what is there: a missing group is passed by, a
// missing field is empty, what the layout doesn't name is ignored. Only a group's own fields count, never those of the
// groups inside it.
#pragma once

#include "dfe/arvorexml.h"
#include "dfe/gerador.h"

#include <initializer_list>
#include <optional>
#include <vector>

// How the writer of a document fills in and checks what the layout leaves open.
struct OpcoesDocumento
{
    bool NormatizarMunicipios = false; // completes a municipality's code or name from the table
    TdfeTagAssinatura GerarTagAssinatura = TdfeTagAssinatura::taSomenteSeAssinada;
    bool ValidarInscricoes = false; // state registrations and SUFRAMA
    bool ValidarListaServicos = false;
};

class Leiaute
{
public:
    explicit Leiaute(TGerador &gerador, const OpcoesDocumento &opcoes = {}) : m_gerador(&gerador), m_opcoes(opcoes) {}
    // Reads the first `grupo` of the text; the layout goes on with what stands inside it. Throws when it isn't
    // there, or not whole.
    Leiaute(TLeitor &leitor, QAnyStringView grupo);
    Leiaute(const Leiaute &) = delete;
    Leiaute &operator=(const Leiaute &) = delete;

    bool lendo() const { return m_arvore.has_value(); }
    // A condition that only the writer knows: the reader takes the field or group whenever it is there.
    bool se(bool condicao) const { return lendo() || condicao; }

    // ---- Groups ----

    class Grupo // open for as long as it lives
    {
    public:
        Grupo(Leiaute &leiaute, QAnyStringView tag, QAnyStringView id, bool escrever, bool dispensavel);
        ~Grupo()
        {
            if (m_lido) m_leiaute.sair();
        }
        explicit operator bool() const { return m_aberto; }
        Grupo(const Grupo &) = delete;
        Grupo &operator=(const Grupo &) = delete;

    private:
        Leiaute &m_leiaute;
        std::optional<TGerador::Grupo> m_escrito;
        bool m_lido = false;
        bool m_aberto;
    };

    // `escrever`: whether the writer has something to put into it.
    [[nodiscard]] Grupo grupo(QAnyStringView tag, QAnyStringView id, bool escrever = true)
    {
        return {*this, tag, id, escrever, false};
    }
    // A group whose fields count as well when a document carries them without it.
    [[nodiscard]] Grupo envelope(QAnyStringView tag, QAnyStringView id, bool escrever = true)
    {
        return {*this, tag, id, escrever, true};
    }

    // A group that has gone by several names: the one to write, or the first of them that is there.
    const char *umDe(std::initializer_list<const char *> nomes, const char *escrito) const;

    // One group an item; the reader fills the list anew. More items than `maximo` raise an alert.
    template <class Item> class Lista;
    template <class Item>
    Lista<Item> lista(const char *tag, QAnyStringView id, std::vector<Item> &itens, const char *maximo = nullptr,
                      QAnyStringView descricao = {})
    {
        return {*this, tag, id, itens, {}, nullptr, maximo, descricao};
    }
    // The same for groups that carry an attribute.
    template <class Item>
    Lista<Item> lista(const char *tag, QAnyStringView id, std::vector<Item> &itens, QAnyStringView atributo,
                      QString Item::*valor)
    {
        return {*this, tag, id, itens, atributo, valor, nullptr, {}};
    }
    void maximo(const char *limite, size_t itens, QAnyStringView id, QAnyStringView tag, QAnyStringView descricao);

    // ---- Fields ----

    template <class Valor>
    void campo(TdfeTipoCampo tipo, QAnyStringView id, QAnyStringView tag, int min, int max, int ocorrencias,
               Valor &valor, QAnyStringView descricao = {})
    {
        if (lendo()) ler(tag, valor);
        else m_gerador->wCampo(tipo, id, tag, min, max, ocorrencias, valor, descricao);
    }
    // A document without it is none: reading throws when it is missing or no number.
    void campoExigido(TdfeTipoCampo tipo, QAnyStringView id, QAnyStringView tag, int min, int max, int ocorrencias,
                      int &valor, QAnyStringView descricao = {});
    // Written as its digits only.
    void digitos(TdfeTipoCampo tipo, QAnyStringView id, QAnyStringView tag, int min, int max, int ocorrencias,
                 QString &valor, QAnyStringView descricao = {});

    // ---- Fields that every document has, with the checks that go with them ----

    void cnpj(QAnyStringView id, QString &valor);
    void cnpjCpf(QAnyStringView idCNPJ, QAnyStringView idCPF, QString &valor);
    // Of a party that may be abroad: there the number is fourteen zeros. A missing country becomes Brazil.
    void cnpjCpf(QAnyStringView idCNPJ, QAnyStringView idCPF, QString &valor, int &cPais);
    // A state registration: "ISENTO" as it stands, else its digits.
    void ie(QAnyStringView id, int min, int ocorrencias, QString &valor, const QString &uf);
    void ieDigitos(QAnyStringView id, QString &valor, const QString &uf);
    void suframa(QAnyStringView id, QAnyStringView tag, int min, QString &valor);
    void fone(QAnyStringView id, QString &valor);
    void uf(QAnyStringView id, QAnyStringView tag, QString &valor, QAnyStringView descricao = "Sigla da UF");
    void municipio(QAnyStringView id, QAnyStringView tag, int &valor, QAnyStringView descricao);
    // The access key of another document.
    void chave(TdfeTipoCampo tipo, QAnyStringView id, QAnyStringView tag, int ocorrencias, QString &valor,
               QAnyStringView descricao, QAnyStringView descricaoAlerta = "Chave de acesso das NF-e referenciadas");

    // A municipality as an address is written: abroad it has one code and name, and NormatizarMunicipios completes it.
    struct Municipio
    {
        int cMun;
        QString xMun, UF;
    };
    Municipio normalizado(int cMun, const QString &xMun, const QString &uf, int cPais = 1058) const;

    // A moment in the time of that state: 2023-02-09T10:15:20-03:00.
    void dataHoraUF(QAnyStringView id, QAnyStringView tag, QDateTime &valor, const QString &uf,
                    QAnyStringView descricao);

    // ---- For what no declaration can say ----

    TGerador &gerador() { return *m_gerador; }
    // "Conteúdo inválido", when it isn't valid. Reading takes what it gets.
    void alerta(QAnyStringView id, QAnyStringView tag, QAnyStringView descricao, bool valido);
    template <class Valor> void ler(QAnyStringView tag, Valor &valor) { m_abertos.back().ler(tag, valor); }
    template <class Valor> void exigir(QAnyStringView tag, Valor &valor)
    {
        TLeitor::exigir(tag, m_abertos.back().filho(tag, Qt::CaseInsensitive).conteudo(), valor);
    }
    QStringList textos(QAnyStringView tag) const; // of every field of that name

private:
    void entrar(const ElementoXml &elemento) { m_abertos.push_back(elemento); }
    void sair() { m_abertos.pop_back(); }
    void abrir(std::optional<TGerador::Grupo> &grupo, QAnyStringView tag, QAnyStringView id, QAnyStringView atributo,
               const QString *valor);

    TGerador *m_gerador = nullptr;
    OpcoesDocumento m_opcoes;
    std::optional<ArvoreXml> m_arvore;
    std::vector<ElementoXml> m_abertos; // the groups being read, the innermost last
};

// Goes through the items with `for`: each turn opens the item's group and closes it.
template <class Item> class Leiaute::Lista
{
public:
    struct Fim
    {
    };
    class Iterador
    {
    public:
        explicit Iterador(Lista &lista) : m_lista(lista) {}
        bool operator!=(Fim) { return m_lista.abrir(); }
        void operator++() { m_lista.fechar(); }
        Item &operator*() { return m_lista.m_itens[m_lista.m_atual]; }

    private:
        Lista &m_lista;
    };

    Lista(Leiaute &leiaute, const char *tag, QAnyStringView id, std::vector<Item> &itens, QAnyStringView atributo,
          QString Item::*valor, const char *maximo, QAnyStringView descricao)
        : m_leiaute(leiaute), m_tag(tag), m_itens(itens), m_valor(valor), m_maximo(maximo)
    {
        if (!leiaute.lendo() && itens.empty()) return; // as most are
        m_id = id.toString();
        m_atributo = atributo.toString();
        m_descricao = descricao.toString();
        if (!leiaute.lendo()) return;
        m_lidos = leiaute.m_abertos.back().filhos(tag);
        itens.clear();
    }
    Iterador begin() { return Iterador(*this); }
    Fim end() { return {}; }

private:
    bool abrir()
    {
        if (m_leiaute.lendo()) {
            if (m_atual == m_lidos.size()) return false;
            Item &item = m_itens.emplace_back();
            if (m_valor) item.*m_valor = m_lidos[m_atual].atributo(m_atributo);
            m_leiaute.entrar(m_lidos[m_atual]);
            return true;
        }
        if (m_atual == m_itens.size()) {
            if (m_maximo) m_leiaute.maximo(m_maximo, m_itens.size(), m_id, m_tag, m_descricao);
            return false;
        }
        m_leiaute.abrir(m_grupo, m_tag, m_id, m_atributo, m_valor ? &(m_itens[m_atual].*m_valor) : nullptr);
        return true;
    }
    void fechar()
    {
        if (m_leiaute.lendo()) m_leiaute.sair();
        m_grupo.reset();
        ++m_atual;
    }

    Leiaute &m_leiaute;
    const QLatin1StringView m_tag; // a literal
    QString m_id;                  // copies: what `for` was given is gone by the first turn
    std::vector<Item> &m_itens;
    QString m_atributo;
    QString Item::*m_valor;
    const char *m_maximo;
    QString m_descricao;
    size_t m_atual = 0; // the item that is open
    std::vector<ElementoXml> m_lidos;
    std::optional<TGerador::Grupo> m_grupo;
};
