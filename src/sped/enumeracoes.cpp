#include "sped/enumeracoes.h"

#include <algorithm>

namespace Sped {

namespace {

QString codigo(QStringView lista, int posicao) { return lista.mid(posicao * 3, 2).toString(); }

} // namespace

TBrVersaoLeiauteSPEDFiscal VersaoDoAno(int ano)
{
    return TBrVersaoLeiauteSPEDFiscal(vlVersao101 + std::clamp(ano, anoDaVersao101, ultimoAnoConhecido)
                                      - anoDaVersao101);
}

QString CstIpiToStr(int posicao) { return codigo(u"00 01 02 03 04 05 49 50 51 52 53 54 55 99", posicao); }

QString CstPisToStr(int posicao)
{
    return codigo(u"01 02 03 04 05 06 07 08 09 49 50 51 52 53 54 55 56 60 61 62 63 64 65 66 67 70 71 72 73 74 75 98 99",
                  posicao);
}

QString CstCofinsToStr(int posicao) { return CstPisToStr(posicao); }

} // namespace Sped
