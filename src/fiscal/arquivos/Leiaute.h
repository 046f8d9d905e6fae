// Lines of fixed width, each described by a table with a line a field: where it begins, how wide it is, and what stands
// there: blanks, a fixed text, or a column of the query in some form.
//
//     constexpr Campo campos[] = {{1, 2, "50"}, {3, 14, digitos, "CNPJ"}, {17, 110}};
//     const LinhaFixa registro50("50", 126, campos);
//     arquivo.escreve(registro50, linhas);
//
// A gap, an overlap or a wrong end does not compile.
#pragma once

#include "base/wholefile.h"
#include "fiscal/arquivos/Geracao.h"

#include <span>

// A value as a text of exactly that width. An amount that would lose digits comes back longer, and stops the file.
using Forma = QString (*)(const QVariant &valor, int largura);

QString texto(const QVariant &valor, int largura);      // plain capitals, blanks after them
QString zerosAntes(const QVariant &valor, int largura); // keeps its last characters
QString anoMesDia(const QVariant &valor, int largura);  // yyyymmdd, or yyyy/mm/dd in ten

struct Campo
{
    consteval Campo(int inicio, int largura, const char *fixo = "") : inicio(inicio), largura(largura), fonte(fixo)
    {
        if (std::ssize(std::string_view(fixo)) > largura) throw "This text is too long";
    }
    constexpr Campo(int inicio, int largura, Forma forma, const char *coluna)
        : inicio(inicio), largura(largura), forma(forma), fonte(coluna)
    {
    }
    int inicio, largura; // from 1
    Forma forma = nullptr;
    const char *fonte; // the column; without a form, the text itself
};

struct LinhaFixa
{
    consteval LinhaFixa(const char *nome, int largura, std::span<const Campo> campos) : nome(nome), campos(campos)
    {
        int fim = 0;
        for (const Campo &campo : campos) {
            if (campo.inicio != fim + 1) throw "This field does not begin where the one before it ends";
            fim += campo.largura;
        }
        if (fim != largura) throw "The last field does not end where the line ends";
    }
    const char *nome;
    std::span<const Campo> campos;
};

// Takes its name only when it is whole. Everything throws std::runtime_error with words for the user.
class ArquivoFixo
{
public:
    struct NaoCriado : std::runtime_error
    {
        using runtime_error::runtime_error;
    };

    explicit ArquivoFixo(const QString &nome);
    // A query with amounts has the column NUMERO, by which the user finds the document.
    void escreve(const LinhaFixa &leiaute, const Linhas &linha);
    void conclui();

private:
    WholeFile m_arquivo;
    QByteArray m_linha;
};
