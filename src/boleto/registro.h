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
// A gap, an overlap or a wrong end does not compile. `segmentoP.com({...})` is the same record with other fields in
// some places. Return files are read by tables of the same form (Leitura), which list only what is wanted.
#pragma once

#include "boleto/titulo.h"

#include <algorithm>
#include <array>
#include <functional>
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

// A record while it is written, field by field. A text that is too long keeps its first characters. A number that would
// lose digits, is negative or holds something else than digits marks the record, and no file or slip is made with it.
class Linha
{
public:
    QStringView em(const Campo *campos, int quantos, int largura, const Origem &origem); // the whole record

    // What the current field holds.
    void texto(QStringView texto);       // blanks after it
    void aDireita(QStringView texto);    // blanks before it
    void zerosDepois(QStringView texto);
    void numero(QStringView texto);      // zeros before it
    void numero(qint64 numero);
    void digitos(QStringView texto);     // zeros before its digits
    void zerosAntes(QStringView texto);  // of a text that need not be a number
    void valor(Money valor);             // cents
    void data(QDate data);

    const QString &falha() const { return m_falha; } // what is wrong with the first such number, and where

private:
    void preenche(QStringView texto, char16_t antes);
    void marca(QStringView numero, QStringView porque);
    std::array<char16_t, maiorRegistro> m_texto;
    const Campo *m_campo = nullptr;
    QString m_falha;
};

struct Conteudo
{
    const char16_t *fixo = nullptr; // or
    void (*escreve)(Linha &, const Origem &) = nullptr;

    constexpr Conteudo() : enchimento(true) {} // blanks
    constexpr Conteudo(void (*funcao)(Linha &, const Origem &), bool enchimento = false)
        : escreve(funcao), enchimento(enchimento)
    {
    }
    template <size_t tamanho>
    constexpr Conteudo(const char16_t (&texto)[tamanho]) : fixo(texto), largura(tamanho - 1) {}
    short largura = 0;       // of the fixed text
    bool enchimento = false; // the same at any width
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

    // These fields in the place of those that stand there. Of blanks and zeros, what they don't cover stays.
    consteval Registro com(std::initializer_list<Campo> novos) const
    {
        Registro outro(m_largura);
        const Campo *novo = novos.begin();
        for (int i = 0; i < m_quantos; ++i) {
            const Campo &velho = m_campos[i];
            for (; novo != novos.end() && novo->inicio <= velho.fim(); ++novo) {
                outro.enche(velho, novo->inicio - 1);
                outro.junta(*novo);
            }
            outro.enche(velho, velho.fim());
            if (outro.fim() < velho.inicio) outro.junta(velho);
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
    consteval int fim() const { return m_quantos ? m_campos[m_quantos - 1].fim() : 0; }
    consteval void enche(const Campo &velho, int ate)
    {
        const int de = std::max<int>(fim() + 1, velho.inicio);
        if (velho.conteudo.enchimento && de <= ate) junta({short(de), short(ate - de + 1), velho.conteudo});
    }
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

// A part of a slip: its free field, or what goes into a check digit. Throws when a number in it is not whole.
QString Monta(const Registro &registro, const TBrTitulo &titulo);
// (Templates on a bank's table are static: by g++ 14 all banks would get one instance for their tables of one name.)
template <const Registro &registro> static QString Montado(const TBrTitulo &titulo) { return Monta(registro, titulo); }

// Letters without their accents; what is then no printable ASCII becomes a blank.
QString SemAcentos(QString texto);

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

// What a slip that has a place for it can't do without: zeros there would be somebody else's account, or nobody's.
template <auto fonte> inline constexpr const char16_t *falta = nullptr;
template <> inline constexpr const char16_t *falta<&C::Agencia> = u"Agência não informada";
template <> inline constexpr const char16_t *falta<&C::AgenciaDigito> = u"Dígito da agência não informado";
template <> inline constexpr const char16_t *falta<&C::Conta> = u"Conta não informada";
template <> inline constexpr const char16_t *falta<&C::ContaDigito> = u"Dígito da conta não informado";
template <> inline constexpr const char16_t *falta<&T::Carteira> = u"Carteira não informada";
QString exigido(const QString &dado, const char16_t *mensagem); // trimmed; throws the message when nothing is left

// A member of one of these, or a function of one of them.
template <auto fonte> decltype(auto) valorDe(const Origem &origem)
{
    if constexpr (std::is_member_pointer_v<decltype(fonte)>) {
        const auto &dono = objeto<typename De<decltype(fonte)>::Classe>(origem);
        if constexpr (falta<fonte> != nullptr)
            if (!origem.remessa) exigido(std::invoke(fonte, dono), falta<fonte>);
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
template <auto fonte> void zerosAntes(Linha &l, const Origem &o) { l.zerosAntes(Fonte::valorDe<fonte>(o)); }
template <auto fonte> constexpr auto dv = zerosAntes<fonte>; // a check digit, which may be a letter; "0" for none
template <auto fonte> void simples(Linha &l, const Origem &o) { l.texto(SemAcentos(Fonte::valorDe<fonte>(o))); }
inline void escreveZeros(Linha &l, const Origem &) { l.numero(0); }
inline constexpr Conteudo zeros(escreveZeros, true);

// One character or the other.
template <auto condicao, char16_t sim, char16_t nao> void escolha(Linha &l, const Origem &o)
{
    const char16_t letra = Fonte::valorDe<condicao>(o) ? sim : nao;
    l.texto(QStringView(&letra, 1));
}

// A number, an amount or a date; blanks when there is none.
template <auto fonte> void seHouver(Linha &l, const Origem &o)
{
    const auto dado = Fonte::valorDe<fonte>(o);
    using Tipo = std::remove_const_t<decltype(dado)>;
    if (dado == Tipo()) l.texto({});
    else if constexpr (std::is_same_v<Tipo, Money>) l.valor(dado);
    else if constexpr (std::is_same_v<Tipo, QDate>) l.data(dado);
    else l.numero(dado);
}

template <auto fonte> void anoMesDia(Linha &l, const Origem &o)
{
    const QDate dia = Fonte::valorDe<fonte>(o);
    l.numero(dia.year() * 10000 + dia.month() * 100 + dia.day());
}

} // namespace Boleto
