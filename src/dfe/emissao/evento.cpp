#include "dfe/emissao/evento.h"

#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/documentoxml.h"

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
    {teCancelamento, "Cancelamento", "CANCELAMENTO DO "},
    {teManifDestConfirmacao, "Confirmacao da Operacao", "CONFIRMAÇÃO DA OPERAÇÃO"},
    {teManifDestCiencia, "Ciencia da Operacao", "CIÊNCIA DA OPERAÇÃO"},
    {teManifDestDesconhecimento, "Desconhecimento da Operacao", "DESCONHECIMENTO DA OPERAÇÃO"},
    {teManifDestOperNaoRealizada, "Operacao nao Realizada", "OPERAÇÃO NÃO REALIZADA"},
    {teEncerramento, "Encerramento", "ENCERRAMENTO"},
    {teEPEC, "EPEC", nullptr},
    {teEPECNFe, "EPEC", nullptr},
    {teInclusaoCondutor, "Inclusao Condutor", "INCLUSÃO DE CONDUTOR"},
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
    {teAutCteComplementar, "Autorizado CTe Complemetnar", "Autorizado CT-e Complementar"},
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
    {teInclusaoDFe, "Inclusao DF-e", "INCLUSÃO DE DF-e"},
    {tePagamentoOperacao, "Pagamento Operacao MDF-e", nullptr},
    {teEncerramentoFisco, "Encerramento Fisco", "ENCERRAMENTO FISCO"},
    {teConfirmaServMDFe, "Confirmacao Servico Transporte", nullptr},
    {teAlteracaoPagtoServMDFe, "Alteracao Pagamento Servico MDFe", nullptr},
};

const Nome *nomeDe(TdfeTpEvento evento)
{
    for (const Nome &nome : nomes)
        if (nome.evento == evento) return &nome;
    return nullptr;
}

// Any other count of digits than that of a CPF or a CNPJ writes neither.
void escreverAutor(Leiaute &x, QString numero)
{
    if (numero.size() == 11) {
        x.campo(tcStr, "EP07", "CPF", 11, 11, 1, numero, "CPF");
        x.alerta("HP11", "CPF", "CPF", CPFValido(numero));
    } else if (numero.size() == 14) {
        x.campo(tcStr, "EP07", "CNPJ", 14, 14, 1, numero, "CNPJ(MF)");
        x.alerta("HP10", "CNPJ", "CNPJ(MF)", CNPJValido(numero));
    }
}

} // namespace

// ---- One event -----------------------------------------------------------------------------------------------------

QString DescricaoDoEvento(TdfeTpEvento tipo, const TFamiliaDFe &familia)
{
    const Nome *nome = nomeDe(tipo);
    const QString texto = QString::fromUtf8(!nome ? "Não Definido" : nome->impresso ? nome->impresso : nome->noXML);
    return tipo == teCancelamento ? QString(texto + familia.sigla) : texto;
}

QString TInfEventoDFe::DescEvento() const
{
    const Nome *nome = nomeDe(tpEvento);
    return nome ? QString::fromUtf8(nome->noXML) : QString();
}

int TInfEventoDFe::orgaoRecebedor() const { return cOrgao != 0 ? cOrgao : chave().left(2).toInt(); }
QString TInfEventoDFe::numeroDoAutor() { return SoNumeros(campos().autor); }

void TInfEventoDFe::leiaute(Leiaute &x, const QString &versao, const std::function<void()> &detalhe)
{
    const QString inicio = u"infEvento Id=\"" + Id + u'"', ch = u"ch" + familia().nome;
    const auto infEvento = x.grupo(inicio, {});
    if (!infEvento) return;
    if (!x.lendo() && Id.size() < 54) x.gerador().wAlerta("EP04", "ID", {}, QStringLiteral("ID de Evento inválido"));
    int orgao = orgaoRecebedor();
    x.campo(tcInt, "EP05", "cOrgao", 1, 2, 1, x.lendo() ? cOrgao : orgao);
    x.campo(tcStr, "EP06", "tpAmb", 1, 1, 1, tpAmb, "Identificação do Ambiente");
    if (x.lendo()) x.cnpjCpf({}, {}, campos().autor);
    else escreverAutor(x, numeroDoAutor());
    x.campo(tcStr, "EP08", ch, 44, 44, 1, campos().chave, "Chave do DF-e");
    if (!x.lendo() && !ChaveAcessoValida(chave()))
        x.gerador().wAlerta("EP08", ch, {}, QStringLiteral("Chave de %1 inválida").arg(familia().sigla));
    if (x.se(versao == u"3.00")) x.dataHoraUF("EP09", "dhEvento", dhEvento, SiglaUFDeCodigo(orgao), "Data de emissão");
    else x.campo(tcDatHor, "EP09", "dhEvento", 1, 27, 1, dhEvento);
    QString tipo = TipoEvento();
    x.campo(tcInt, "EP10", "tpEvento", 6, 6, 1, tipo);
    if (bool ok; x.lendo()) tpEvento = familia().lerEvento(ok, tipo);
    x.campo(tcInt, "EP11", "nSeqEvento", 1, 2, 1, nSeqEvento);

    const QString doDetalhe = u"detEvento versaoEvento=\"" + versao + u'"';
    if (const auto detEvento = x.grupo(doDetalhe, {})) detalhe();
}

// The layout gives each name its own length: none raises an alert.
void TInfEventoDFe::descEvento(Leiaute &x, const char *id)
{
    QString nome = DescEvento();
    const int tamanho = int(nome.size());
    x.campo(tcStr, id, "descEvento", tamanho, tamanho, 1, x.lendo() ? campos().descEvento : nome);
}

// ---- The events to send --------------------------------------------------------------------------------------------

bool TFilaDeEventos::GerarXML(size_t evento)
{
    const auto [info, signature, retorno] = item(evento);
    const TFamiliaDFe &familia = info.familia();
    info.Id =
        u"ID" + info.TipoEvento() + SoNumeros(info.chave()) + QString::number(info.nSeqEvento).rightJustified(2, u'0');
    Gerador.limpar();
    const QString raiz = u"evento" + familia.nome + u" xmlns=\"" + familia.espaco + u"\" versao=\"" + Versao + u'"';
    TGerador::Grupo pedido(Gerador, raiz);
    info.escrever(Gerador, Opcoes, Versao);
    if (!signature.URI.isEmpty()) signature.GerarXML(Gerador);
    return Gerador.ListaDeAlertas.isEmpty();
}

bool TFilaDeEventos::LerXML(const QString &caminho)
{
    TLeitor arquivo;
    return arquivo.CarregarArquivo(caminho) && LerXMLFromString(arquivo.Arquivo);
}

bool TFilaDeEventos::LerXMLFromString(const QString &xml)
{
    XML = xml;
    const auto [info, signature, retorno] = novo();
    TRetEventoDFe leitura(info.familia());
    leitura.Leitor.Arquivo = xml;
    const bool lido = leitura.LerXml(&info);
    info.cOrgao = info.orgaoRecebedor();
    signature = leitura.signature;
    if (!leitura.retEvento.empty()) retorno = leitura.retEvento.front();
    return lido;
}

// ---- Reading -------------------------------------------------------------------------------------------------------

bool TRetEventoDFe::LerXml(TInfEventoDFe *pedido)
{
    try {
        const bool comPedido = lerPedido(pedido);
        return lerResposta() || comPedido;
    } catch (const std::exception &) {
        return false;
    }
}

TdfeTpEvento TRetEventoDFe::lerTipo() const
{
    QString codigo;
    Leitor.ler("tpEvento", codigo);
    bool ok;
    return m_familia->lerEvento(ok, codigo);
}

bool TRetEventoDFe::lerPedido(TInfEventoDFe *pedido)
{
    QString raiz = u"evento" + m_familia->nome;
    if (Leitor.rExtrai(1, raiz).isEmpty() && Leitor.rExtrai(1, raiz = "evento").isEmpty()) return false;
    signature.ler(Leitor);
    Pedido = {Leitor.rAtributo("Id", "infEvento"), Leitor.rCampoCNPJCPF("detEvento"), {}, lerTipo()};
    if (pedido) {
        pedido->Id = Pedido.Id;
        pedido->versaoEvento = Leitor.rAtributo("versaoEvento", "detEvento");
        // Other authorities' events, whose layout is not ours, say at least this.
        Leitor.ler("descEvento", pedido->campos().descEvento);
        Leitor.ler("nProt", pedido->campos().nProt);
        Leitor.ler("xJust", pedido->campos().xJust);
    }
    Pedido.detalhe = Leitor.rExtrai(2, "detEvento");
    if (pedido) pedido->ler(Leitor, raiz);
    return true;
}

bool TRetEventoDFe::lerResposta()
{
    const QStringList raizes = {"retEnvEvento", u"retEvento" + m_familia->nome, "retEvento"};
    const auto raiz = std::ranges::find_if(raizes, [this](auto &nome) { return !Leitor.rExtrai(1, nome).isEmpty(); });
    if (raiz == raizes.end()) return false;
    versao = Leitor.rAtributo("versao", *raiz);
    for (int item = 1; !Leitor.rExtrai(2, "infEvento", {}, item).isEmpty(); ++item) {
        TRetInfEvento &ret = retEvento.emplace_back();
        ret.XML = Leitor.Grupo;
        ret.Id = Leitor.rAtributo("Id", "infEvento");
        Leitor.ler("tpAmb", ret.tpAmb);
        Leitor.ler("verAplic", ret.verAplic);
        Leitor.ler("cOrgao", ret.cOrgao);
        Leitor.ler("cStat", ret.cStat);
        Leitor.ler("xMotivo", ret.xMotivo);
        Leitor.ler(QString(u"ch" + m_familia->nome), ret.chDFe);
        ret.tpEvento = lerTipo();
        Leitor.ler("xEvento", ret.xEvento);
        Leitor.ler("nSeqEvento", ret.nSeqEvento);
        Leitor.ler("CNPJDest", ret.CNPJDest);
        Leitor.ler("emailDest", ret.emailDest);
        Leitor.ler("dhRegEvento", ret.dhRegEvento);
        Leitor.ler("nProt", ret.nProt);
    }
    if (retEvento.empty()) retEvento.emplace_back();
    tpAmb = retEvento.back().tpAmb;
    cStat = retEvento.back().cStat;
    xMotivo = retEvento.back().xMotivo;
    return true;
}

QString ConteudoDoElemento(const QString &xml)
{
    const qsizetype de = xml.indexOf(u'>', xml.size() - SemDeclaracao(xml).size()) + 1;
    return xml.mid(de, xml.lastIndexOf(u"</") - de);
}
