// The fields that registers are made of. A register is a struct that declares its fields once, in the order of its
// line; each field's type says how it is written:
//
//   X          text                                  Xn<8>   first 8 characters, or zeros before it
//   Xo<2>      the same, empty when the text is      I, In<3>, Io<2>   whole numbers, likewise
//   V<2>       amount                                Vo<2>   empty when zero
//   Vs<2>      amount, empty when zero in a cancelled document
//   V<2, 6>    with the width it has where amounts are written as bare digits
//   M<5>, Mo   amount with that many decimals in any case
//   F<3>, Fo   measured number with exactly 3 decimals; Fq, Fqo: 3 or 6, by layout
//   VL<2>      amount that may be missing            VD<6>   measured number that may be missing
//   D          date, empty when there is none
//   E<T>       choice, written as its position       E<T, "00 01 99">   by these codes, "-" for an empty field
//   CodSit     situation of a document
//
// and in which layouts: Desde<since, X>, Ate<until, X> (not on that day or version itself), Conforme<since, Before, X>.
#pragma once

#include "sped/escrita.h"

#include <algorithm>
#include <optional>
#include <string_view>

namespace Sped {

// Where a field stands in its register, and how it is written.
struct Coluna
{
    const void *lugar;
    void (*escreve)(const void *campo, Escrita &);
};

// While a sample of a register is built, its fields enter themselves here, so that nobody has to list them again.
inline constinit thread_local std::vector<Coluna> *amostra = nullptr;

template <class Forma_> struct Campo : Forma_::Valor
{
    using Forma = Forma_;
    using Valor = typename Forma::Valor;
    using Valor::operator=;

    Campo()
    {
        if (amostra) [[unlikely]]
            amostra->push_back(
                {this, [](const void *campo, Escrita &e) { Forma::escreve(*static_cast<const Campo *>(campo), e); }});
    }
};

template <class Forma> Escrita &operator<<(Escrita &e, const Campo<Forma> &campo)
{
    Forma::escreve(campo, e);
    return e;
}

// ---- Values that Qt has no type for

template <class T> struct Simples // a plain number or choice; starts at zero
{
    T valor{};
    constexpr Simples() = default;
    constexpr Simples(T v) : valor(v) {}
    constexpr operator T() const { return valor; }
};

struct Medida : Simples<double>
{
    using Simples::Simples;
    Medida(Money v) : Simples(v.toDouble()) {}
};

struct MedidaDeZero : std::optional<double> // can be emptied, but starts at zero
{
    using optional::optional;
    MedidaDeZero() : optional(0.0) {}
};

// ---- How they are written

enum Zero { ComZero, SemZero, SemZeroSeCancelado, SemZeroSeConsumidor };

inline bool omite(Zero zero, const Escrita &e)
{
    return zero == SemZero || (zero >= SemZeroSeCancelado && e.cancelado)
           || (zero == SemZeroSeConsumidor && e.consumidor);
}

template <int tamanho, bool opcional> struct Texto
{
    using Valor = QString;
    static void escreve(const QString &v, Escrita &e) { v.isEmpty() && opcional ? e.vazio() : e.texto(v, tamanho); }
};

template <int tamanho, Zero zero> struct Inteiro
{
    using Valor = Simples<int>;
    static void escreve(int v, Escrita &e) { v == 0 && omite(zero, e) ? e.vazio() : e.inteiro(v, tamanho); }
};

template <int casas, int tamanho, Zero zero> struct Quantia
{
    using Valor = Money;
    static void escreve(Money v, Escrita &e)
    {
        v.isZero() && omite(zero, e) ? e.vazio() : e.quantia(v, casas, tamanho, omite(zero, e));
    }
};

template <int casas, Zero zero> struct Mascara
{
    using Valor = Money;
    static void escreve(Money v, Escrita &e) { v.isZero() && omite(zero, e) ? e.vazio() : e.mascara(v, casas); }
};

template <int casas, Zero zero> struct Decimal
{
    using Valor = Medida;
    static void escreve(double v, Escrita &e) { v == 0 && omite(zero, e) ? e.vazio() : e.decimal(v, casas); }
};

template <int casas, int tamanho> struct QuantiaOuNada
{
    using Valor = std::optional<Money>;
    static void escreve(const Valor &v, Escrita &e) { v ? e.quantia(*v, casas, tamanho) : e.vazio(); }
};

template <int casas, class Valor_> struct DecimalOuNada
{
    using Valor = Valor_;
    static void escreve(const std::optional<double> &v, Escrita &e) { v ? e.decimal(*v, casas) : e.vazio(); }
};

struct Data
{
    using Valor = QDate;
    static void escreve(QDate v, Escrita &e) { e.data(v); }
};

template <size_t N> struct Codigos // words between blanks
{
    char palavras[N];
    constexpr Codigos(const char (&texto)[N]) { std::copy_n(texto, N, palavras); }
    constexpr std::string_view operator[](int posicao) const
    {
        std::string_view resto(palavras, N - 1);
        for (; posicao > 0; --posicao) resto.remove_prefix(std::min(resto.find(' '), resto.size() - 1) + 1);
        return resto.substr(0, resto.find(' '));
    }
};

template <class T, Codigos codigos> struct Opcao
{
    using Valor = Simples<T>;
    static void escreve(T v, Escrita &e)
    {
        if constexpr (sizeof codigos.palavras == 1) return e.inteiro(v);
        const std::string_view codigo = codigos[v];
        codigo == "-" ? e.vazio() : e.texto(QString::fromLatin1(codigo.data(), codigo.size()));
    }
};

struct Versao // 001 is vlVersao100
{
    using Valor = Simples<TBrVersaoLeiauteSPEDFiscal>;
    static void escreve(TBrVersaoLeiauteSPEDFiscal v, Escrita &e) { e.inteiro(v + 1, 3); }
};

struct Situacao
{
    using Valor = Simples<TBrCodSit>;
    static void escreve(TBrCodSit v, Escrita &e)
    {
        e.cancelado = semEfeito(v);
        e.inteiro(v, 2);
    }
};

template <class Valor_> struct Ausente // no field at all, not even its delimiter
{
    using Valor = Valor_;
    static void escreve(const Valor &, Escrita &) {}
};

template <auto marco, class Antes, class Depois> struct PorLeiaute
{
    using Valor = typename Depois::Valor;
    static void escreve(const Valor &v, Escrita &e) { e.desde(marco) ? Depois::escreve(v, e) : Antes::escreve(v, e); }
};

// ---- The names that registers use

using X = Campo<Texto<0, false>>;
template <int tamanho> using Xn = Campo<Texto<tamanho, false>>;
template <int tamanho> using Xo = Campo<Texto<tamanho, true>>;

using I = Campo<Inteiro<0, ComZero>>;
template <int tamanho> using In = Campo<Inteiro<tamanho, ComZero>>;
template <int tamanho> using Io = Campo<Inteiro<tamanho, SemZero>>;

template <int casas, int tamanho = 0> using V = Campo<Quantia<casas, tamanho, ComZero>>;
template <int casas, int tamanho = 0> using Vo = Campo<Quantia<casas, tamanho, SemZero>>;
template <int casas> using Vs = Campo<Quantia<casas, 0, SemZeroSeCancelado>>;
template <int casas, int tamanho = 0> using VL = Campo<QuantiaOuNada<casas, tamanho>>;
template <int casas> using M = Campo<Mascara<casas, ComZero>>;
template <int casas> using Mo = Campo<Mascara<casas, SemZero>>;

template <int casas> using F = Campo<Decimal<casas, ComZero>>;
template <int casas> using Fo = Campo<Decimal<casas, SemZero>>;
template <int casas> using VD = Campo<DecimalOuNada<casas, std::optional<double>>>;
template <int casas> using VDz = Campo<DecimalOuNada<casas, MedidaDeZero>>;

using D = Campo<Data>;
template <class T, Codigos codigos = ""> using E = Campo<Opcao<T, codigos>>;
using CodSit = Campo<Situacao>;
using CodVer = Campo<Versao>;

template <auto marco, class Antes, class Depois>
using Conforme = Campo<PorLeiaute<marco, typename Antes::Forma, typename Depois::Forma>>;
template <auto marco, class C> using Desde = Campo<PorLeiaute<marco, Ausente<typename C::Valor>, typename C::Forma>>;
template <auto marco, class C> using Ate = Campo<PorLeiaute<marco, typename C::Forma, Ausente<typename C::Valor>>>;

using Fq = Conforme<vlVersao112, F<3>, F<6>>;
using Fqo = Conforme<vlVersao112, Fo<3>, Fo<6>>;

} // namespace Sped
