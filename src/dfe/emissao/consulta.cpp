// Asking what became of one document.
#include "base/rotinas.h"
#include "dfe/chave.h"
#include "dfe/emissao/emissor.h"

#include <QScopeGuard>

TDFeConsulta::TDFeConsulta(TEmissorDFe &componente)
    : TClienteDeEmissao(componente, TStatusDFe::stConsulta, componente.Regras().consulta, "ped-sit", "sit"),
      Retorno(m_familia)
{
}

void TDFeConsulta::setChave(const QString &chave)
{
    if (!ChaveAcessoValida(chave)) m_familia.falhar(u"Chave \"" + chave + u"\" inválida.");
    m_chave = SoNumeros(chave);
}

void TDFeConsulta::Clear()
{
    TClienteDeEmissao::Clear();
    Protocolo.clear();
    DhRecbto = {};
    Retorno = TRetConsSitDFe(m_familia);
    RetDFe.clear();
}

bool TDFeConsulta::Perguntar(const QString &chave, TdfeTipoEmissao emissao)
{
    setChave(chave);
    m_soPergunta = emissao;
    const auto depois = qScopeGuard([this] { m_soPergunta.reset(); });
    const bool respondeu = Executar();
    if (cStat != cStatContingenciaEncerrada) return respondeu;
    m_soPergunta = TdfeTipoEmissao::teNormal; // whose documents it has by now
    return Executar();
}

void TDFeConsulta::DefinirURL()
{
    const std::vector<TDocumentoEmitido *> documentos = m_emissor.Documentos();
    if (!m_soPergunta && !documentos.empty()) TpAmb = documentos.front()->identificacao().tpAmb;
    localizarPelaChave(m_chave, m_soPergunta.value_or(FPConfiguracoes.Geral.FormaEmissao));
}

QString TDFeConsulta::CabecalhoUF() const { return u"<cUF>" + QString::number(UFDaChave(m_chave)) + u"</cUF>"; }

void TDFeConsulta::DefinirDadosMsg()
{
    TConsSitDFe consulta(m_familia);
    consulta.tpAmb = TpAmb;
    consulta.chDFe = m_chave;
    consulta.Versao = FPVersaoServico;
    escrever(consulta);
}

bool TDFeConsulta::TratarResposta()
{
    Retorno.Leitor.Arquivo = extrairResposta();
    ler(Retorno, Retorno.LerXml());
    if (const QString &outra = Retorno.protDFe.chDFe; !outra.isEmpty() && outra != m_chave) { // mixed up on its way
        Retorno = TRetConsSitDFe(m_familia);
        cStat = 0;
        xMotivo = QStringLiteral("A SEFAZ respondeu sobre outro documento. Tente de novo.");
        return false;
    }
    escolherProtocolo();
    if (!cStatDefinitivo(cStat)) return false;
    if (m_soPergunta) return true;
    TDocumentoEmitido *documento = m_emissor.PelaChave(m_chave);
    if (documento) atualizar(*documento);
    if (ExtrairEventos && (documento || m_emissor.Documentos().empty())) gravarEventos();
    return true;
}

void TDFeConsulta::escolherProtocolo()
{
    const auto vale = [this](const QString &nProt, const QDateTime &quando, const QString &motivo) {
        Protocolo = nProt;
        DhRecbto = quando;
        FPMsg = motivo;
    };
    const TProtDFe &autorizacao = Retorno.protDFe, &cancelamento = Retorno.retCancDFe;
    if (!autorizacao.nProt.isEmpty()) vale(autorizacao.nProt, autorizacao.dhRecbto, autorizacao.xMotivo);
    if (cancelamento.cStat > 0) vale(cancelamento.nProt, cancelamento.dhRecbto, xMotivo);
    for (const TRetEventoDFe &evento : Retorno.procEventoDFe)
        for (const TRetInfEvento &resultado : evento.retEvento)
            if (EventoFinal(resultado.tpEvento)) vale(resultado.nProt, resultado.dhRegEvento, resultado.xMotivo);
}

// The text takes the authorisation, which is never replaced by less; the model tells how the document stands now.
void TDFeConsulta::atualizar(TDocumentoEmitido &documento)
{
    TProtDFe protocolo = Retorno.protDFe;
    const bool deMatoGrosso = cUF == 51 && cStat == 101; // answers with the cancellation as the document's protocol
    const bool semAutorizacao = Retorno.XMLprotDFe.isEmpty() || (cStatCancelado(protocolo.cStat) && !deMatoGrosso);
    if (semAutorizacao || (cStatCancelado(cStat) && m_regras.canceladoSoMudaOStatus)) {
        if (!cStatConfirmado(cStat)) documento.protocolo().cStat = cStat;
        return;
    }
    if (!cStatEncerrado(cStat)) { // a closed one stays authorised
        protocolo.dhRecbto = DhRecbto;
        protocolo.nProt = Protocolo;
    }
    if (std::exchange(protocolo.cStat, cStat) != cStat) protocolo.xMotivo = xMotivo;
    if (!documento.ReceberProtocolo(protocolo, Retorno.XMLprotDFe, FPVersaoServico))
        return outroConteudo(documento, Retorno.protDFe);
    gravarComEventos(documento);
}

// The document and all that happened to it, in one file.
void TDFeConsulta::gravarComEventos(const TDocumentoEmitido &documento)
{
    if (Retorno.procEventoDFe.empty()) return;
    const QString &nome = m_familia.nome;
    QString eventos;
    for (const TRetEventoDFe &evento : Retorno.procEventoDFe) eventos += evento.XML;
    RetDFe = QStringLiteral(R"(<%1DFe><proc%1 versao="%2">%3</proc%1>)"
                            R"(<procEvento%1 versao="%2">%4</procEvento%1></%1DFe>)")
                 .arg(nome, versao, ConteudoDoElemento(documento.XMLOriginal()), eventos);
    if (FPConfiguracoes.Arquivos.Salvar)
        m_emissor.Gravar(documento.CalcularNomeArquivoCompleto(m_chave + u'-' + nome + u"DFe.xml"), RetDFe);
}

void TDFeConsulta::gravarEventos()
{
    if (!FPConfiguracoes.Arquivos.Salvar) return;
    for (TRetEventoDFe &evento : Retorno.procEventoDFe) {
        evento.XML = m_familia.envolver(u"procEvento" + m_familia.nome, versao, ConteudoDoElemento(evento.XML));
        m_emissor.Gravar(m_familia.arquivoDoEvento(evento.Pedido.Id), evento.XML,
                         m_emissor.GetPathEvento(evento.Pedido.tpEvento, evento.Pedido.autor, {}));
    }
}

QString TDFeConsulta::TextoLogResposta()
{
    return LinhasDoLog({layout(),
                        {"Identificador", m_chave},
                        ambiente(),
                        aplicativo(),
                        status(),
                        motivo(),
                        uf(),
                        {"Chave de Acesso", m_chave},
                        {"Recebimento", data(DhRecbto)},
                        {"Protocolo", Protocolo},
                        {"Digest Value", Retorno.protDFe.digVal}});
}
