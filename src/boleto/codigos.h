// The numbers that a bank uses, as tables. They are looked up from the top: the first row of a number says its kind, the
// first row of a kind says its number and text. So a row that holds in one direction only stands below the other one.
#pragma once

#include "boleto/ocorrencias.h"

#include <QString>

#include <initializer_list>
#include <span>

namespace Boleto {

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
    short codigo;
    const char16_t *texto;
};

// The reasons of some kinds of occurrence, or of all. A reason that is not among them is looked for in the next group
// of the same kind, has no text, or is one of the "Outros Motivos".
struct Motivos
{
    enum Falta : quint8 { Segue, Vazio, Outros };
    std::initializer_list<TBrTipoOcorrencia> tipos;
    std::span<const Motivo> textos;
    Falta falta;
    quint8 algarismos = 2; // of the number before " - Outros Motivos"
};

struct Codigos
{
    std::span<const Movimento> movimentos;
    std::span<const Ocorrencia> ocorrencias;
    std::span<const Motivos> motivos;
    std::span<const Ocorrencia> comuns{}; // of both layouts, below those of this one
    TBrTipoOcorrencia desconhecida = toRetornoOutrasOcorrencias;

    bool temMovimento(TBrTipoOcorrencia tipo) const;
    QStringView codigoDoMovimento(TBrTipoOcorrencia tipo) const; // "01", a new title, for a kind that is not there
    TBrTipoOcorrencia movimento(int codigo) const;               // toRemessaRegistrar, likewise
    TBrTipoOcorrencia ocorrencia(int codigo) const;
    const Ocorrencia *ocorrencia(TBrTipoOcorrencia tipo) const;
    QString motivo(TBrTipoOcorrencia tipo, int codigo) const;
};

// Texts in the place of others: species of documents and their codes, codes and what they mean.
struct Par
{
    const char16_t *de, *para;
};
QStringView traduz(std::span<const Par> tabela, QStringView texto, QStringView senao); // whatever the letter case

} // namespace Boleto
