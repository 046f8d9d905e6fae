// Sending an event, and finding it again when its answer got lost.
#include "dfe/documentoxml.h"
#include "dfe/emissao/emissor.h"

#include <QDir>
#include <QScopedValueRollback>

TDFeEnvEvento::TDFeEnvEvento(TEmissorDFe &componente)
    : TClienteDeEmissao(componente, TStatusDFe::stEvento, componente.Regras().evento, "ped-eve", "eve"),
      EventoRetorno(m_familia)
{
}

void TDFeEnvEvento::Clear()
{
    TClienteDeEmissao::Clear();
    EventoRetorno = TRetEventoDFe(m_familia);
}

TInfEventoDFe &TDFeEnvEvento::evento() const { return m_emissor.Eventos().item(Indice).InfEvento; }

const TRegrasDeEmissao::Evento &TDFeEnvEvento::regra() const
{
    for (const TRegrasDeEmissao::Evento &regra : m_regras.eventos)
        if (regra.tipo == evento().tpEvento) return regra;
    m_familia.falhar(u"Falha na validação dos dados do Evento: o tipo \"" + evento().DescEvento()
                     + u"\" não é enviado pelo emitente");
}

bool TDFeEnvEvento::Executar()
{
    const TBrDFe::Operacao operacao(m_emissor);
    try {
        if (TClienteDeEmissao::Executar()) return true;
    } catch (const EBrDFeException &) {
        if (PodeTerChegado() && recuperar()) return true;
        throw;
    }
    using enum TdfeTipoEmissao;
    if (cStat == cStatContingenciaEncerrada && FPConfiguracoes.Geral.FormaEmissao != teNormal) {
        const QScopedValueRollback doEstado(FPConfiguracoes.Geral.FormaEmissao, teNormal);
        return Executar(); // by the state's authority, which has its documents by now
    }
    constexpr int semResposta = 0, jaCancelado = 420;
    const bool talvezRegistrado = cStat == semResposta || cStat == jaCancelado || cStatRepetido(cStat);
    return PodeTerChegado() && talvezRegistrado && recuperar();
}

void TDFeEnvEvento::DefinirURL()
{
    m_servico = m_regras.evento;
    if (!regra().naTabela.isEmpty()) m_servico.naTabela = regra().naTabela;
    TpAmb = evento().tpAmb;
    localizarPelaChave(evento().chave(), FPConfiguracoes.Geral.FormaEmissao);
}

void TDFeEnvEvento::DefinirDadosMsg()
{
    TFilaDeEventos &pedido = m_emissor.Eventos();
    pedido.idLote = idLote;
    pedido.Versao = FPVersaoServico;
    pedido.item(Indice).RetInfEvento = {};
    CopiarOpcoesGerador(pedido.Gerador.Opcoes);
    pedido.GerarXML(Indice);
    AssinarDadosMsg(pedido.Gerador.ArquivoFormatoXML, u"evento" + m_familia.nome, "infEvento",
                    "Falha ao assinar o Envio de Evento ");

    QString motivo;
    const auto vale = [&](const QString &xml, const QString &schema) {
        return m_emissor.SSL.Validar(xml, m_emissor.ArquivoDoSchema(schema, TextoParaVersao(FPVersaoServico)), motivo);
    };
    if (!vale(FPDadosMsg, m_emissor.NomeSchemaDoServico(m_servico.naTabela))
        || !vale(DocumentoComNamespace(FPDadosMsg, regra().elemento, m_familia.espaco), regra().schema))
        m_familia.falhar(u"Falha na validação dos dados do Evento: " + motivo);
}

void TDFeEnvEvento::MontarEnvelopeSoap()
{
    FPSoapVersion = FPConfiguracoes.WebServices.UFCodigo() == m_regras.ufComPrefixoSoap ? "soap" : "soap12";
    TClienteDeEmissao::MontarEnvelopeSoap();
    FPEnvelopeSoap = ComDeclaracaoUtf8(FPEnvelopeSoap);
}

bool TDFeEnvEvento::TratarResposta()
{
    EventoRetorno.Leitor.Arquivo = extrairResposta();
    const bool lida = EventoRetorno.LerXml();
    const bool deOutro = std::ranges::any_of(EventoRetorno.retEvento, [this](const TRetInfEvento &resultado) {
        return !resultado.chDFe.isEmpty() && resultado.chDFe != evento().chave(); // mixed up on its way
    });
    ExigirResposta(lida && !deOutro);
    return aceitar(SemDeclaracao(FPDadosMsg) + SemDeclaracao(FPRetWS));
}

// Takes what EventoRetorno has read. `processado` is the event with its answer: what is stored and handed on.
bool TDFeEnvEvento::aceitar(const QString &processado)
{
    versao = EventoRetorno.versao;
    cStat = EventoRetorno.cStat;
    TpAmb = EventoRetorno.tpAmb;
    FPMsg = xMotivo = EventoRetorno.xMotivo;
    if (std::ranges::count(m_regras.eventoRegistrado, cStat) == 0) return false;

    TInfEventoDFe &info = evento();
    const auto resultado = std::ranges::find(EventoRetorno.retEvento, info.chave(), &TRetInfEvento::chDFe);
    if (resultado == EventoRetorno.retEvento.end()) return true;
    verAplic = resultado->verAplic;
    resultado->XML = ComDeclaracaoUtf8(m_familia.envolver(u"procEvento" + m_familia.nome, FPVersaoServico, processado));
    if (FPConfiguracoes.Arquivos.Salvar) {
        const QString oQue =
            u"O evento foi registrado com o protocolo " + resultado->nProt + u", mas o seu arquivo não foi gravado.";
        m_emissor.SemDesfazer(oQue, [&] {
            const QDir pasta(m_emissor.GetPathEvento(info.tpEvento, info.campos().autor, info.inscricao()));
            const QString arquivo = pasta.filePath(m_familia.arquivoDoEvento(info.Id));
            if (m_emissor.Gravar(arquivo, resultado->XML)) resultado->NomeArquivo = arquivo;
            return true;
        });
    }
    m_emissor.Eventos().item(Indice).RetInfEvento = *resultado;
    return true;
}

// A document is cancelled or closed once, whatever was said then. Any other event under this Id is ours only when it
// says the same: a second correction letter may carry the number of the first.
bool TDFeEnvEvento::recuperar()
{
    TDFeConsulta &consulta = m_emissor.Servicos().Consulta;
    try {
        if (!consulta.Perguntar(evento().chave(), FPConfiguracoes.Geral.FormaEmissao)) return false;
    } catch (const EBrDFeException &) {
        return false; // still unknown: the next attempt is refused as a duplicate, and asks again
    }
    TRetEventoDFe nosso(m_familia);
    nosso.Leitor.Arquivo = FPDadosMsg;
    nosso.LerXml();
    for (const TRetEventoDFe &registrado : consulta.Retorno.procEventoDFe) {
        if (registrado.Pedido.Id != evento().Id) continue;
        if (!EventoFinal(evento().tpEvento) && registrado.Pedido.detalhe != nosso.Pedido.detalhe) continue;
        EventoRetorno = registrado;
        return aceitar(ConteudoDoElemento(registrado.XML));
    }
    return false;
}

QString TDFeEnvEvento::TextoLogResposta()
{
    const std::vector<TRetInfEvento> &resultados = EventoRetorno.retEvento;
    return LinhasDoLog({layout(), ambiente(), aplicativo(), status(), motivo()})
           + (resultados.empty() ? QString() : LinhasDoLog({{"Recebimento", data(resultados.front().dhRegEvento)}}));
}
