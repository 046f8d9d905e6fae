// Records of fixed width. Each is a table with a line a field: where it begins, how wide it is, what stands there.
//
//     constexpr Registro segmentoP(240, {
//         {1, 3, numero<&B::Numero>},           // zeros before it
//         {4, 4, u"0001"},                      // always the same
//         {9, 9},                               // blanks
//         {63, 15, texto<&T::NumeroDocumento>}, // blanks after it
//         {78, 8, data<&T::Vencimento>},        // ddmmyy or ddmmyyyy, by its width; no date is zeros
//         {86, 15, valor<&T::ValorDocumento>},  // cents
//         {107, 2, texto<especie>},             // a function of the title
//         ...
//
// A gap, an overlap or a wrong end does not compile. `segmentoP.com({...})` is the same record with other fields in some
// places. Return files are read by tables of the same form (Leitura), which list only what is wanted.
#pragma once

#include "boleto/titulo.h"

#include <array>
#include <initializer_list>

namespace Boleto {

class Remessa;
class TBrBancoClass;

// What a record is written from. Headers and trailers have no title, a slip's bar code has no remittance.
struct Origem
{
    const TBrBoleto &boleto;
    const TBrTitulo *titulo = nullptr;
    const Remessa *remessa = nullptr;
    int vez = 0; // of a record that the title has several times
};

struct Campo;
constexpr int maiorRegistro = 400;

// A record while it is written, field by field. What is too long keeps its first characters; there are files that keep
// the last digits of a number (`ficaOFim`). Either way a number that lost digits marks the record, and no file is
// written with it.
class Linha
{
public:
    explicit Linha(bool ficaOFim) : m_ficaOFim(ficaOFim) {}
    QStringView em(const Campo *campos, int quantos, int largura, const Origem &origem); // the whole record

    // What the current field holds.
    void texto(QStringView texto);       // blanks after it
    void aDireita(QStringView texto);    // blanks before it
    void zerosDepois(QStringView texto);
    void numero(QStringView texto);      // zeros before it
    void numero(qint64 numero);
    void digitos(QStringView texto);     // zeros before its digits
    void valor(Money valor);             // cents, and never less than nothing
    void data(QDate data);

    const QString &estouro() const { return m_estouro; } // the first number that did not fit, and where

private:
    void preenche(QStringView texto, char16_t antes);
    std::array<char16_t, maiorRegistro> m_texto;
    const Campo *m_campo = nullptr;
    QString m_estouro;
    bool m_ficaOFim;
};

struct Conteudo
{
    const char16_t *fixo = nullptr; // or
    void (*escreve)(Linha &, const Origem &) = nullptr;

    constexpr Conteudo() = default;
    constexpr Conteudo(void (*funcao)(Linha &, const Origem &)) : escreve(funcao) {}
    template <size_t tamanho> constexpr Conteudo(const char16_t (&texto)[tamanho]) : fixo(texto), largura(tamanho - 1) {}
    short largura = 0; // of the fixed text
};

struct Campo
{
    short inicio = 0, largura = 0; // from 1
    Conteudo conteudo{};
    constexpr int fim() const { return inicio + largura - 1; }
};

class Registro
{
public:
    consteval Registro(int largura, std::initializer_list<Campo> campos) : m_largura(largura)
    {
        for (const Campo &campo : campos) junta(campo);
        confere();
    }

    // These fields in the place of those that stand there.
    consteval Registro com(std::initializer_list<Campo> novos) const
    {
        Registro outro(m_largura);
        const Campo *novo = novos.begin();
        for (int i = 0; i < m_quantos; ++i) {
            const Campo &velho = m_campos[i];
            while (novo != novos.end() && novo->inicio <= velho.fim()) outro.junta(*novo++);
            if (outro.m_quantos == 0 || outro.m_campos[outro.m_quantos - 1].fim() < velho.inicio) outro.junta(velho);
        }
        outro.confere();
        return outro;
    }

    QStringView em(Linha &linha, const Origem &origem) const
    {
        return linha.em(m_campos.data(), m_quantos, m_largura, origem);
    }

private:
    consteval explicit Registro(int largura) : m_largura(largura) {}
    consteval void junta(const Campo &campo) { m_campos[m_quantos++] = campo; }
    consteval void confere() const
    {
        int fim = 0;
        for (int i = 0; i < m_quantos; ++i) {
            const Campo &campo = m_campos[i];
            if (campo.inicio > fim + 1) throw "There is a gap before this field";
            if (campo.inicio <= fim) throw "This field overlaps the one before it";
            if (campo.conteudo.largura > campo.largura) throw "This text is longer than its field";
            fim = campo.fim();
        }
        if (fim != m_largura) throw "The last field does not end where the record ends";
        if (fim > maiorRegistro) throw "There are no records as long as this";
    }

    std::array<Campo, 80> m_campos;
    int m_quantos = 0, m_largura;
};

// ---- Where a field's content comes from ----------------------------------------------------------------------------

// Names for the tables.
using T = TBrTitulo;
using C = TBrCedente;
using S = TBrSacado;
using A = TBrSacadoAvalista;
using B = TBrBancoClass;
using R = Remessa;

namespace Fonte {

const TBrBancoClass &banco(const Origem &origem);
const TBrCedente &cedente(const Origem &origem);

// The class that a member belongs to, or that a function takes.
template <class> struct De;
template <class Tipo, class Classe_> struct De<Tipo Classe_::*> { using Classe = Classe_; };
template <class Tipo, class Classe_> struct De<Tipo (*)(const Classe_ &)> { using Classe = Classe_; };

template <class Classe> const Classe &objeto(const Origem &origem)
{
    if constexpr (std::is_same_v<Classe, Origem>) return origem;
    else if constexpr (std::is_same_v<Classe, T>) return *origem.titulo;
    else if constexpr (std::is_same_v<Classe, S>) return origem.titulo->Sacado;
    else if constexpr (std::is_same_v<Classe, A>) return origem.titulo->Sacado.SacadoAvalista;
    else if constexpr (std::is_same_v<Classe, C>) return cedente(origem);
    else if constexpr (std::is_same_v<Classe, R>) return *origem.remessa;
    else return static_cast<const Classe &>(banco(origem)); // one of the bank's own
}

// A member of one of these, or a function of one of them.
template <auto fonte> decltype(auto) valorDe(const Origem &origem)
{
    if constexpr (std::is_member_pointer_v<decltype(fonte)>) {
        const auto &dono = objeto<typename De<decltype(fonte)>::Classe>(origem);
        if constexpr (std::is_member_object_pointer_v<decltype(fonte)>) return dono.*fonte;
        else return (dono.*fonte)();
    } else {
        return fonte(objeto<typename De<decltype(+fonte)>::Classe>(origem));
    }
}

} // namespace Fonte

template <auto fonte> void texto(Linha &l, const Origem &o) { l.texto(Fonte::valorDe<fonte>(o)); }
template <auto fonte> void aDireita(Linha &l, const Origem &o) { l.aDireita(Fonte::valorDe<fonte>(o)); }
template <auto fonte> void numero(Linha &l, const Origem &o) { l.numero(Fonte::valorDe<fonte>(o)); }
template <auto fonte> void digitos(Linha &l, const Origem &o) { l.digitos(Fonte::valorDe<fonte>(o)); }
template <auto fonte> void zerosDepois(Linha &l, const Origem &o) { l.zerosDepois(Fonte::valorDe<fonte>(o)); }
template <auto fonte> void valor(Linha &l, const Origem &o) { l.valor(Fonte::valorDe<fonte>(o)); }
template <auto fonte> void data(Linha &l, const Origem &o) { l.data(Fonte::valorDe<fonte>(o)); }
inline void zeros(Linha &l, const Origem &) { l.numero(0); }

} // namespace Boleto
