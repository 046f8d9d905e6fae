#include "cte/evento.h"

#include <algorithm>

namespace cte {

using enum TdfeTpEvento;

const QString TDetEvento::xCondUso = QStringLiteral(
    u"A Carta de Correcao e disciplinada pelo Art. 58-B do CONVENIO/SINIEF 06/89: Fica permitida a "
    u"utilizacao de carta de correcao, para regularizacao de erro ocorrido na emissao de documentos "
    u"fiscais relativos a prestacao de servico de transporte, desde que o erro nao esteja relacionado com:"
    u" I - as variaveis que determinam o valor do imposto tais como: base de calculo, aliquota, diferenca "
    u"de preco, quantidade, valor da prestacao;II - a correcao de dados cadastrais que implique mudanca do"
    u" emitente, tomador, remetente ou do destinatario;III - a data de emissao ou de saida.");

int OrgaoDaContingencia(int uf)
{
    constexpr int deSaoPaulo[] = {0,  11, 12, 13, 15, 17, 21, 22, 23, 24, 25,
                                  27, 28, 29, 31, 32, 33, 41, 42, 43, 52, 53};
    constexpr int doRioGrande[] = {14, 16, 26,
                                   35, 50, 51}; // most are São Paulo's otherwise, which is the one that is down
    if (std::find(std::begin(deSaoPaulo), std::end(deSaoPaulo), uf) != std::end(deSaoPaulo)) return 35;
    return std::find(std::begin(doRioGrande), std::end(doRioGrande), uf) != std::end(doRioGrande) ? 43 : 0;
}

int TInfEvento::orgaoRecebedor() const
{
    return tpEvento == teEPEC ? OrgaoDaContingencia(chCTe.left(2).toInt()) : TInfEventoDFe::orgaoRecebedor();
}

QString TEventoCTe::ObterNomeArquivo(TdfeTpEvento tipo) const
{
    switch (tipo) {
    case teCCe: return QString::number(idLote) + u"-cce.xml";
    case teCancelamento: return Evento.at(0).InfEvento.chCTe + u"-can-eve.xml";
    case teEPEC: return Evento.at(0).InfEvento.chCTe + u"-ped-epec.xml";
    default: throw EventoCTeException(QStringLiteral("Obter nome do arquivo de evento não implementado."));
    }
}

} // namespace cte
