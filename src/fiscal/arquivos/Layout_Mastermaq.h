// The four kinds of lines that the accountant's program imports, over the columns that the queries of Contabil.cpp
// give.
#pragma once

#include "base/rotinas.h"
#include "fiscal/arquivos/Leiaute.h"

namespace Contabil {

inline QString ValorLayout(const QVariant &quantia) { return ComoValor(quantia).toPlain(2); }
inline QString valor(const QVariant &v, int largura) { return ValorLayout(v).rightJustified(largura); }
inline QString valorComZeros(const QVariant &v, int largura) { return ValorLayout(v).rightJustified(largura, u'0'); }
inline QString fimDoValor(const QVariant &v, int largura) { return AjustaTexto(ValorLayout(v), largura, false); }
inline QString volumes(const QVariant &v, int largura) { return ComoValor(v).toShortest(u',').rightJustified(largura); }
inline QString volumesEmTexto(const QVariant &v, int largura) { return texto(ComoValor(v).toShortest(u','), largura); }
inline QString digitos(const QVariant &v, int largura) { return texto(SoNumeros(v.toString()), largura); }
inline QString documento(const QVariant &v, int largura)
{
    return texto(FormataCpfCnpj(SoNumeros(v.toString())), largura);
}
inline QString fimDoNumero(const QVariant &v, int largura) { return texto(v.toString().right(largura), largura); }
inline QString cfop(const QVariant &v, int largura)
{
    return texto(v.toString().leftJustified(1).insert(1, u'.'), largura);
}

inline QString participante(const QVariant &v, int largura) // of a CNPJ, its root and the end of its branch number
{
    const QString cnpj = SoNumeros(v.toString());
    return zerosAntes(cnpj.size() == 14 ? QString(cnpj.left(8) + cnpj.mid(10, 2)) : cnpj, largura);
}

constexpr const char *zero = "         0.00";

inline constexpr Campo camposSRC[] = {
    {1, 5},
    {6, 3, texto, "TIPO"},
    {9, 3, texto, "SERIE"},
    {12, 5},
    {17, 10, "100.000000"},
    {27, 2, "22"},
    {29, 5, fimDoValor, "TAXA"},
    {34, 1, "1"},
    {35, 117},
    {152, 10, "100,000000"},
    {162, 10, participante, "CNPJ"},
    {172, 40, texto, "NOME"},
    {212, 2, "NS"},
    {214, 40, texto, "ENDERECO"},
    {254, 20, texto, "CIDADE"},
    {274, 8, digitos, "CEP"},
    {282, 2, texto, "UF"},
    {284, 18, documento, "CNPJ"},
    {302, 18, digitos, "INSCRICAO"},
    {320, 1, texto, "PAPEL"},
    {321, 10, anoMesDia, "DATA_EMISSAO"},
    {331, 12},
    {343, 5, cfop, "CFOP"},
    {348, 5, cfop, "CFOP"},
    {353, 2, texto, "MODELO"},
    {355, 25},
    {380, 40, texto, "LOGRADOURO"},
    {420, 6, texto, "PORTA"},
    {426, 20, texto, "COMPLEMENTO"},
    {446, 10},
    {456, 20, texto, "BAIRRO"},
    {476, 6},
    {482, 2, " 0"},
    {484, 1, "1"},
    {485, 8, "4930203"},
    {493, 50},
    {543, 5, " 0.00"},
    {548, 5, " 0.00"},
};

inline constexpr Campo camposFMVIM[] = {
    {1, 1, texto, "SENTIDO"},
    {2, 8, zerosAntes, "NUMERO"},
    {10, 6},
    {16, 2, zerosAntes, "FILIAL"},
    {18, 8, zerosAntes, "NUMERO"},
    {26, 2, "00"},
    {28, 8, anoMesDia, "DATA_EMISSAO"},
    {36, 8, anoMesDia, "DATA_ENTRADA"},
    {44, 5, cfop, "CFOP"},
    {49, 10, participante, "CNPJ"},
    {59, 3, texto, "MODELO"},
    {62, 3, texto, "SERIE"},
    {65, 13, valor, "VALOR_TOTAL"},
    {78, 13, valor, "VALOR_TOTAL"},
    {91, 13, zero},
    {104, 2, texto, "UF"},
    {106, 2, "1"},
    {108, 8, anoMesDia, "DATA_EMISSAO"},
    {116, 13, valor, "VALOR_TOTAL"},
    {129, 3, "001"},
    {132, 50, texto, "HISTORICO"},
    {182, 13, zero},
    {195, 13, zero},
    {208, 13, zero},
    {221, 13, zero},
    {234, 1},
    {235, 13, zero},
    {248, 2, texto, "FRETE"},
    {250, 13},
    {263, 2, texto, "MODELO"},
    {265, 14},
    {279, 13, zero},
    {292, 13, valor, "SEGURO"},
    {305, 13, valor, "DESPESAS"},
};

inline constexpr Campo camposFMV12[] = {
    {1, 1, "E"},
    {2, 8, zerosAntes, "NUMERO"},
    {10, 1, "1"},
    {11, 13, valor, "BASE"},
    {24, 5, valor, "ALIQUOTA"},
    {29, 5, " 0.00"},
    {34, 13, valor, "VALOR_ICMS"},
    {47, 5, texto, "CFOP"},
    {52, 1},
    {53, 1, texto, "TRIBUTACAO"},
    {54, 27, texto, "OBS"},
    {81, 9},
};

inline constexpr Campo camposFMV16[] = {
    {1, 8, zerosAntes, "NUMERO"},
    {9, 1, texto, "PAGADOR"},
    {10, 10, texto, "CONTRAPARTE"},
    {20, 8, anoMesDia, "DATA_EMISSAO"},
    {28, 2, "8"},
    {30, 2, texto, "SERIE"},
    {32, 2},
    {34, 6, fimDoNumero, "NUMERO"},
    {40, 13, valorComZeros, "VALOR_TOTAL"},
    {53, 13, valorComZeros, "VALOR_TOTAL"},
    {66, 13, valorComZeros, "MERCADORIA"},
    {79, 20, "DIVERSOS"},
    {99, 13, volumes, "VOLUMES"},
    {112, 20, volumesEmTexto, "VOLUMES"},
    {132, 20, texto, "ESPECIE"},
    {152, 20},
    {172, 13, "            0"},
    {185, 13, valor, "PESO"},
    {198, 13, valor, "PESO"},
};

inline constexpr LinhaFixa LinhaSRC("SRC", 552, camposSRC), // a participant
    LinhaFMVIM("FMVIM", 317, camposFMVIM),                  // a document
    LinhaFMV12("FMV12", 89, camposFMV12),                   // its tax
    LinhaFMV16("FMV16", 210, camposFMV16);                  // the load of a bill

} // namespace Contabil
