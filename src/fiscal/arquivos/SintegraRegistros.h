// The records of the Sintegra file, over the columns that the queries of Sintegra.cpp give.
#pragma once

#include "fiscal/arquivos/Leiaute.h"
#include "issuing/Telefone.h"

namespace Sintegra {

inline QString digitos(const QVariant &valor, int largura) { return zerosAntes(SoNumeros(valor.toString()), largura); }
inline QString telefone(const QVariant &valor, int largura) { return zerosAntes(Telefone(valor.toString()), largura); }

template <int casas> QString quantia(const QVariant &valor, int largura) // without point and sign
{
    return SoNumeros(ComoValor(valor).toPlain(casas)).rightJustified(largura, u'0');
}
inline constexpr Forma valor = quantia<2>, quantidade = quantia<3>;

inline QString inscricao(const QVariant &valor, int largura) // "N CONTRIBUINTE" is none
{
    const QString escrita = valor.toString().removeIf([](QChar c) { return !c.isLetterOrNumber(); });
    return texto(SoNumeros(escrita).isEmpty() ? QStringLiteral("ISENTO") : escrita, largura);
}

inline QString ncm(const QVariant &valor, int largura) // "7318.15.00" has its points from the tariff
{
    const QString codigo = SoNumeros(valor.toString());
    return texto(codigo.isEmpty() ? QStringLiteral("0") : codigo, largura);
}

inline QString serie(const QVariant &valor, int largura) // only one that is a number
{
    const QString escrita = valor.toString().trimmed();
    return texto(escrita == SoNumeros(escrita) ? escrita : QString(), largura);
}

inline QString serieDoFrete(const QVariant &valor, int largura) // in one place: "001" is 1
{
    const QString escrita = valor.toString().trimmed(), semZeros = TiraZerosEsquerda(escrita);
    return texto(semZeros.isEmpty() ? escrita : semZeros, largura);
}

inline constexpr Campo campos10[] = {
    {1, 2, "10"},
    {3, 14, digitos, "CNPJ"},
    {17, 14, inscricao, "INSCRICAO"},
    {31, 35, texto, "RAZAO_SOCIAL"},
    {66, 30, texto, "CIDADE"},
    {96, 2, texto, "UF"},
    {98, 10, telefone, "TELEFONE1"},
    {108, 8, anoMesDia, "INICIO"},
    {116, 8, anoMesDia, "FIM"},
    {124, 1, "3"}, // the agreement
    {125, 1, "3"}, // all operations
    {126, 1, texto, "FINALIDADE"},
};

inline constexpr Campo campos11[] = {
    {1, 2, "11"},
    {3, 34, texto, "LOGRADOURO"},
    {37, 5, digitos, "NUMERO"},
    {42, 22, texto, "COMPLEMENTO"},
    {64, 15, texto, "BAIRRO"},
    {79, 8, digitos, "CEP"},
    {87, 28, texto, "RESPONSAVEL"},
    {115, 12, telefone, "TELEFONE1"},
};

inline constexpr Campo campos50[] = {
    {1, 2, "50"},
    {3, 14, digitos, "FORNECEDOR"},
    {17, 14, inscricao, "INSCRICAO"},
    {31, 8, anoMesDia, "DATA_ENTRADA"},
    {39, 2, texto, "UF"},
    {41, 2, zerosAntes, "MODELO"},
    {43, 3, serie, "SERIE"},
    {46, 6, digitos, "NUMERO"},
    {52, 4, digitos, "CFOP"},
    {56, 1, texto, "EMITENTE"},
    {57, 13, valor, "VALOR_TOTAL_NF"},
    {70, 13, valor, "BASE_CALCULO"},
    {83, 13, valor, "VALOR_ICMS"},
    {96, 13, valor, "VALOR_ISENTO"},
    {109, 13, valor, "VALOR_OUTROS"},
    {122, 4, "0000"}, // rate
    {126, 1, "N"},
};

inline constexpr Campo campos54[] = {
    {1, 2, "54"},
    {3, 14, digitos, "FORNECEDOR"},
    {17, 2, zerosAntes, "MODELO"},
    {19, 3, serie, "SERIE"},
    {22, 6, digitos, "NUMERO"},
    {28, 4, digitos, "COD_CFOP"},
    {32, 3, texto, "CST"},
    {35, 3, digitos, "ITEM"},
    {38, 14, texto, "PRODUTO"},
    {52, 11, quantidade, "QUANTIDADE"},
    {63, 12, valor, "VALOR_TOTAL"},
    {75, 12, "000000000000"},  // discount
    {87, 12, "000000000000"},  // ICMS base
    {99, 12, "000000000000"},  // base of the substitution
    {111, 12, "000000000000"}, // IPI
    {123, 4, "0000"},          // ICMS rate
};

inline constexpr Campo campos70[] = {
    {1, 2, "70"},
    {3, 14, digitos, "CNPJ"},
    {17, 14, inscricao, "INSCRICAO"},
    {31, 8, anoMesDia, "DATA"},
    {39, 2, texto, "UF"},
    {41, 2, digitos, "MODELO"},
    {43, 1, serieDoFrete, "SERIE"},
    {44, 2, texto, "SUB_SERIE"},
    {46, 6, digitos, "NUMERO"},
    {52, 4, digitos, "CFOP"},
    {56, 13, valor, "VALOR_TOTAL"},
    {69, 14, valor, "BASE_CALCULO"},
    {83, 14, valor, "VALOR_ICMS"},
    {97, 14, valor, "VALOR_ISENTO"},
    {111, 14, valor, "VALOR_OUTROS"},
    {125, 1, digitos, "FRETE"},
    {126, 1, texto, "SITUACAO"},
};

inline constexpr Campo campos71[] = {
    {1, 2, "71"},
    {3, 14, digitos, "CNPJ"},
    {17, 14, inscricao, "INSCRICAO"},
    {31, 8, anoMesDia, "DATA"},
    {39, 2, texto, "UF"},
    {41, 2, digitos, "MODELO"},
    {43, 1, serieDoFrete, "SERIE"},
    {44, 2},
    {46, 6, digitos, "NUMERO"},
    {52, 2, texto, "OUTRO_UF"},
    {54, 14, digitos, "OUTRO_CNPJ"},
    {68, 14, inscricao, "OUTRO_INSCRICAO"},
    {82, 8, anoMesDia, "NOTA_DATA"},
    {90, 2, "01"}, // model of the invoice
    {92, 3, texto, "NOTA_SERIE"},
    {95, 6, digitos, "NOTA_NUMERO"},
    {101, 14, valor, "NOTA_VALOR"},
    {115, 12},
};

inline constexpr Campo campos75[] = {
    {1, 2, "75"},
    {3, 8, anoMesDia, "INICIO"},
    {11, 8, anoMesDia, "FIM"},
    {19, 14, texto, "PRODUTO"},
    {33, 8, ncm, "NCM"},
    {41, 53, texto, "DESCRICAO_PRODUTO"},
    {94, 6, texto, "UNIDADE"},
    {100, 5, valor, "VALOR_ALIQUOTA_IPI"},
    {105, 4, valor, "ALIQUOTA_ICMS"},
    {109, 5, "00000"},          // reduction of the base
    {114, 13, "0000000000000"}, // base of the substitution
};

inline constexpr Campo campos90[] = {
    {1, 2, "90"},
    {3, 14, digitos, "CNPJ"},
    {17, 14, inscricao, "INSCRICAO"},
    {31, 2, digitos, "TIPO"},
    {33, 8, digitos, "LINHAS"},
    {41, 85},
    {126, 1, digitos, "TOTAIS"},
};

inline constexpr LinhaFixa MontaRegistro10("10", 126, campos10), MontaRegistro11("11", 126, campos11),
    MontaRegistro50("50", 126, campos50), MontaRegistro54("54", 126, campos54), MontaRegistro70("70", 126, campos70),
    MontaRegistro71("71", 126, campos71), MontaRegistro75("75", 126, campos75), MontaRegistro90("90", 126, campos90);

} // namespace Sintegra
