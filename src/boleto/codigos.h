// The numbers that a bank uses, as tables. They are looked up from the top: the first row of a number says its kind,
// the first row of a kind says its number and text. So a row that holds in one direction only stands below the other
// one.
#pragma once

#include "boleto/ocorrencias.h"

#include <QString>

#include <algorithm>
#include <initializer_list>
#include <span>
#include <string_view>

namespace Boleto {

// A code as the number that the tables are searched by. Digits are their value, "A1" to "A9" are 101 to 109 and "B1" is
// 201, as some banks list them; every other text of up to four characters has a number of its own above these.
constexpr int NumeroDoCodigo(std::u16string_view codigo)
{
    const auto digito = [](char16_t c) { return c >= u'0' && c <= u'9'; };
    if (codigo.size() == 2 && codigo[0] >= u'A' && codigo[0] <= u'Z' && digito(codigo[1]))
        return (codigo[0] - u'A' + 1) * 100 + codigo[1] - u'0';
    const bool numero = std::all_of(codigo.begin(), codigo.end(), digito);
    int valor = 0;
    for (const char16_t c : codigo.substr(0, numero ? 8 : 4))
        valor = numero ? valor * 10 + c - u'0' : valor * 128 + c % 128;
    return numero ? valor : 100'000'000 + valor;
}
inline int NumeroDoCodigo(QStringView codigo)
{
    return NumeroDoCodigo(std::u16string_view(codigo.utf16(), codigo.size()));
}

struct Movimento // what is asked of the bank
{
    TBrTipoOcorrencia tipo;
    const char16_t *codigo;
};

struct Ocorrencia // what the bank tells
{
    short codigo;
    TBrTipoOcorrencia tipo;
    const char16_t *texto = nullptr;
};

struct Motivo // why
{
    constexpr Motivo(int codigo, const char16_t *texto) : codigo(codigo), texto(texto) {}
    constexpr Motivo(std::u16string_view codigo, const char16_t *texto) : Motivo(NumeroDoCodigo(codigo), texto) {}
    int codigo;
    const char16_t *texto;
};
QString textoDe(std::span<const Motivo> tabela, QStringView codigo); // empty for a code that is not there

// The reasons of some kinds of occurrence, or of all. A reason that is not among them is looked for in the next group
// of the same kind, has no text, or is one of the "Outros Motivos".
struct Motivos
{
    enum Falta : quint8 { Segue, Vazio, Outros };
    std::initializer_list<TBrTipoOcorrencia> tipos;
    std::span<const Motivo> textos;
    Falta falta;
    quint8 algarismos = 2; // of the number before these words:
    const char16_t *outros = u" - Outros Motivos";
};

struct Codigos
{
    std::span<const Movimento> movimentos;
    std::span<const Ocorrencia> ocorrencias;
    std::span<const Motivos> motivos;
    std::span<const Ocorrencia> comuns{}; // of both layouts, below those of this one
    TBrTipoOcorrencia desconhecida = toRetornoOutrasOcorrencias;
    std::span<const Motivos> motivosComuns{};     // those of another bank, below these
    std::span<const Movimento> movimentosLidos{}; // from code to kind, where that is not `movimentos` backwards

    bool temMovimento(TBrTipoOcorrencia tipo) const;
    QStringView codigoDoMovimento(TBrTipoOcorrencia tipo) const; // "01", a new title, for a kind that is not there
    TBrTipoOcorrencia movimento(int codigo) const;               // toRemessaRegistrar, likewise
    TBrTipoOcorrencia ocorrencia(int codigo) const;
    const Ocorrencia *ocorrencia(TBrTipoOcorrencia tipo) const;
    QString motivo(TBrTipoOcorrencia tipo, QStringView codigo) const;
};

// Texts in the place of others: species of documents and their codes, codes and what they mean.
struct Par
{
    const char16_t *de, *para;
};
QStringView traduz(std::span<const Par> tabela, QStringView texto, QStringView senao); // whatever the letter case

} // namespace Boleto
