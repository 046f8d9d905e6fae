#include "cte/evento.h"

#include <algorithm>

namespace cte {

namespace {

using enum TdfeTpEvento;

struct Nome
{
    TdfeTpEvento evento;
    const char *noXML;
    const char *impresso; // null: the same
};

constexpr Nome nomes[] = {
    {teCCe, "Carta de Correcao", "CARTA DE CORREÇÃO ELETRÔNICA"},
    {teCancelamento, "Cancelamento", "CANCELAMENTO DO CT-e"},
    {teManifDestConfirmacao, "Confirmacao da Operacao", "CONFIRMAÇÃO DA OPERAÇÃO"},
    {teManifDestCiencia, "Ciencia da Operacao", "CIÊNCIA DA OPERAÇÃO"},
    {teManifDestDesconhecimento, "Desconhecimento da Operacao", "DESCONHECIMENTO DA OPERAÇÃO"},
    {teManifDestOperNaoRealizada, "Operacao nao Realizada", "OPERAÇÃO NÃO REALIZADA"},
    {teEncerramento, "Encerramento", "ENCERRAMENTO"},
    {teEPEC, "EPEC", nullptr},
    {teEPECNFe, "EPEC", nullptr},
    {teInclusaoCondutor, "Inclusao Condutor", "INCLUSAO CONDUTOR"},
    {teMultiModal, "Registro Multimodal", "REGISTRO MULTIMODAL"},
    {teRegistroPassagem, "Registro de Passagem", "REGISTRO DE PASSAGEM"},
    {teRegistroPassagemBRId, "Registro de Passagem BRId", "REGISTRO DE PASSAGEM BRId"},
    {teRegistroCTe, "CT-e Autorizado para NF-e", nullptr},
    {teRegistroPassagemNFeCancelado, "Registro de Passagem para NF-e Cancelado", nullptr},
    {teRegistroPassagemNFeRFID, "Registro de Passagem para NF-e RFID", nullptr},
    {teCTeCancelado, "CT-e Cancelado", nullptr},
    {teMDFeCancelado, "MDF-e Cancelado", nullptr},
    {teMDFeCancelado2, "MDF-e Cancelado", nullptr},
    {teVistoriaSuframa, "Vistoria SUFRAMA", nullptr},
    {teConfInternalizacao, "Confirmacao de Internalizacao da Mercadoria na SUFRAMA", nullptr},
    {teCTeAutorizado, "CT-e Autorizado", nullptr},
    {teMDFeAutorizado, "MDF-e Autorizado", nullptr},
    {teMDFeAutorizado2, "MDF-e Autorizado", nullptr},
    {tePrestDesacordo, "Prestacao do Servico em Desacordo", "Prestação do Serviço em Desacordo"},
    {teGTV, "Informacoes da GTV", "Informações da GTV"},
    {teAutCteComplementar, "Autorizado CTe Complemetnar", "Autorizado CTe Complementar"},
    {teCancCteComplementar, "Cancelado CTe Complementar", nullptr},
    {teCTeSubstituicao, "CTe de Substituicao", nullptr},
    {teCTeAnulacao, "CTe de Anulacao", nullptr},
    {teLiberacaoEPEC, "Liberacao de EPEC", nullptr},
    {teLiberacaoPrazoCanc, "Liberacao Prazo Cancelamento", nullptr},
    {teAutorizadoRedespacho, "Autorizado Redespacho", nullptr},
    {teautorizadoRedespIntermed, "Autorizado Redespacho Intermediario", nullptr},
    {teAutorizadoSubcontratacao, "Autorizado Subcontratacao", nullptr},
    {teautorizadoServMultimodal, "Autorizado Servico Vinculado Multimodal", nullptr},
    {teComprEntrega, "Comprovante de Entrega do CT-e", nullptr},
    {teCancComprEntrega, "Cancelamento do Comprovante de Entrega do CT-e", nullptr},
};

const Nome *nomeDe(TdfeTpEvento evento)
{
    for (const Nome &nome : nomes)
        if (nome.evento == evento) return &nome;
    return nullptr;
}

} // namespace

const QString TDetEvento::xCondUso = QStringLiteral(
    u"A Carta de Correcao e disciplinada pelo Art. 58-B do CONVENIO/SINIEF 06/89: Fica permitida a "
    u"utilizacao de carta de correcao, para regularizacao de erro ocorrido na emissao de documentos "
    u"fiscais relativos a prestacao de servico de transporte, desde que o erro nao esteja relacionado com:"
    u" I - as variaveis que determinam o valor do imposto tais como: base de calculo, aliquota, diferenca "
    u"de preco, quantidade, valor da prestacao;II - a correcao de dados cadastrais que implique mudanca do"
    u" emitente, tomador, remetente ou do destinatario;III - a data de emissao ou de saida.");

int OrgaoDaContingencia(int uf)
{
    constexpr int deSaoPaulo[] = {0,  11, 12, 13, 14, 15, 16, 17, 21, 22, 23, 24, 25,
                                  27, 28, 29, 31, 32, 33, 41, 42, 43, 52, 53};
    constexpr int doRioGrande[] = {26, 35, 50, 51};
    if (std::find(std::begin(deSaoPaulo), std::end(deSaoPaulo), uf) != std::end(deSaoPaulo)) return 35;
    return std::find(std::begin(doRioGrande), std::end(doRioGrande), uf) != std::end(doRioGrande) ? 43 : 0;
}

int TInfEvento::orgaoRecebedor() const
{
    const int uf = chCTe.left(2).toInt();
    if (tpEvento == teEPEC) return OrgaoDaContingencia(uf);
    return cOrgao != 0 ? cOrgao : uf;
}

QString TInfEvento::DescEvento() const
{
    const Nome *nome = nomeDe(tpEvento);
    return nome ? QString::fromUtf8(nome->noXML) : QString();
}

QString TInfEvento::DescricaoTipoEvento(TdfeTpEvento tipo)
{
    const Nome *nome = nomeDe(tipo);
    return QString::fromUtf8(!nome ? "Não Definido" : nome->impresso ? nome->impresso : nome->noXML);
}

QString TEventoCTe::ObterNomeArquivo(TdfeTpEvento tipo) const
{
    switch (tipo) {
    case teCCe: return QString::number(idLote) + u"-cce.xml";
    case teCancelamento: return Evento.at(0).InfEvento.chCTe + u"-can-eve.xml";
    case teEPEC: return Evento.at(0).InfEvento.chCTe + u"-ped-epec.xml";
    default: throw EventoCTeException(QStringLiteral("Obter nome do arquivo de Evento não Implementado!"));
    }
}

} // namespace cte
