#include "dfe/emissao/emissor.h"

#include "base/message.h"
#include "base/rotinas.h"
#include "dfe/chave.h"
#include "dfe/impressao.h"

#include <QFile>
#include <QScopeGuard>

#include <map>

bool TEmissorDFe::recusar(const QString &motivo)
{
    GerarException(motivo);
    return false;
}

// ---- The documents at hand -----------------------------------------------------------------------------------------

TDocumentoEmitido *TEmissorDFe::PelaChave(const QString &chave) const
{
    const std::vector<TDocumentoEmitido *> todos = Documentos();
    const auto achado = std::ranges::find(todos, SoNumeros(chave), &TDocumentoEmitido::NumID);
    return achado == todos.end() ? nullptr : *achado;
}

std::vector<TDocumentoEmitido *> TEmissorDFe::Pendentes() const
{
    std::vector<TDocumentoEmitido *> estes = Documentos();
    std::erase_if(estes, [](const TDocumentoEmitido *documento) { return documento->Definitivo(); });
    return estes;
}

void TEmissorDFe::ConferirAmbiente(const TDocumentoEmitido &documento) const
{
    if (documento.identificacao().tpAmb != Configuracoes.WebServices.Ambiente)
        Familia().falhar("Ambiente do XML (tpAmb) é diferente do configurado no Componente "
                         "(Configuracoes.WebServices.Ambiente)");
}

void TEmissorDFe::exigirImpressor() const
{
    if (!Impressor()) Familia().falhar(u"Componente " + Familia().impresso + u" não associado.");
}

void TEmissorDFe::Imprimir(const TDocumentoEmitido *documento, bool emPDF)
{
    exigirImpressor();
    imprimir(documento, emPDF);
}

QByteArray TEmissorDFe::UltimoPDF() const
{
    QFile pdf(Impressor()->ArquivoPDF());
    if (!pdf.open(QIODevice::ReadOnly)) Familia().falhar(pdf.fileName() + u": " + pdf.errorString());
    return pdf.readAll();
}

// ---- Sending -------------------------------------------------------------------------------------------------------

QString TEmissorDFe::Excedido(const QString &oQue, size_t maximo, size_t quantos)
{
    return QStringLiteral("Erro: Conjunto de %1 transmitidos (máximo de %2 %1) excedido. Quantidade atual: %3")
        .arg(oQue, QString::number(maximo), QString::number(quantos));
}

bool TEmissorDFe::Enviar(const QString &ALote, bool Imprimir, bool ASincrono)
{
    const Operacao operacao(*this);
    const auto soDestaVez = qScopeGuard([this] { m_duvidaAceita.clear(); });
    Servicos().Enviar.Clear();
    Servicos().Retorno.Clear();
    const std::vector<TDocumentoEmitido *> todos = Documentos();
    const QString &sigla = Familia().sigla;
    const size_t maximo = ASincrono ? 1 : m_regras.maximoDoLote;
    if (todos.empty()) return recusar(u"Erro: Nenhum " + sigla + u" adicionado ao lote.");
    if (todos.size() > maximo) return recusar(Excedido(sigla, maximo, todos.size()));

    for (TDocumentoEmitido *documento : todos) {
        documento->Assinar();
        ConferirAmbiente(*documento);
    }
    for (TDocumentoEmitido *documento : Pendentes()) documento->Validar();
    for (TDocumentoEmitido *documento : Pendentes())
        if (!esclarecer(*documento)) return false;
    if (!Pendentes().empty() && !transmitir(ALote, ASincrono)) return false;

    // That a document which went alone is denied is an answer, not a failure.
    const TDocumentoEmitido &primeiro = *todos.front();
    const bool negado = primeiro.Processado() && cStatProcessado(Servicos().Enviar.cStat);
    if (std::ranges::none_of(todos, &TDocumentoEmitido::Confirmado) && !negado) return recusar(primeiro.Msg());
    Servicos().Retorno.Relatar(primeiro.protocolo());
    if (primeiro.Confirmado()) Servicos().Enviar.Protocolo = primeiro.protocolo().nProt;

    for (TDocumentoEmitido *documento : todos)
        if (Imprimir && Impressor() && documento->Confirmado())
            SemDesfazer(QStringLiteral("O %1 %2 foi autorizado, mas não foi impresso.")
                            .arg(sigla, QString::number(documento->identificacao().numero)),
                        [documento] { return documento->Imprimir(), true; });
    return true;
}

bool TEmissorDFe::transmitir(const QString &lote, bool sincrono)
{
    bool atendido = false;
    std::exception_ptr recusa;
    try {
        atendido = Servicos().Envia(lote, sincrono);
    } catch (const EBrDFeException &) {
        recusa = std::current_exception();
    }
    // The answer may have got lost, or say that the document is there already.
    const std::vector<TDocumentoEmitido *> emDuvida = Pendentes();
    constexpr int emProcessamento = 105;
    if (Servicos().Retorno.cStat != emProcessamento)
        for (TDocumentoEmitido *documento : emDuvida) procurarEnviados(*documento);
    if (atendido || (!emDuvida.empty() && Pendentes().empty())) return true;
    if (recusa) std::rethrow_exception(recusa);
    return false;
}

// ---- Answers that never came ---------------------------------------------------------------------------------------

// Whether the document may go on. Under its own key it waits until the authority can tell; under another one, as in
// contingency while the state's authority is down, the user decides.
bool TEmissorDFe::esclarecer(TDocumentoEmitido &documento)
{
    for (const auto &[chave, motivo] : procurarEnviados(documento)) {
        if (chave == documento.NumID() || Desistiu()) return recusar(motivo);
        if (chave != m_duvidaAceita && !EnviarNaDuvida(documento, chave)) return false;
    }
    return true;
}

bool TEmissorDFe::EnviarNaDuvida(const TDocumentoEmitido &documento, const QString &chave)
{
    const bool aOutro =
        AutorizadorDe(chave) != AutorizadorDe(documento.NumID()); // the one that has it refuses the number
    const QString pergunta =
        QStringLiteral("O %1 %2 já foi enviado com a chave\n%3\ne a SEFAZ ainda não disse se o autorizou.\n\n%4\n\n"
                       "Enviar assim mesmo?")
            .arg(Familia().sigla, QString::number(documento.identificacao().numero), chave,
                 aOutro ? "Enviado de novo, o mesmo número pode ficar autorizado duas vezes. Nesse caso, consulte "
                          "aquela chave mais tarde e cancele-a."
                        : "Ele não é autorizado duas vezes: quando ela voltar, transmita-o outra vez, e vale a chave "
                          "que ela tiver.");
    if (!Message::confirm(pergunta, aOutro ? Message::Answer::No : Message::Answer::Yes)) return false;
    m_duvidaAceita = chave;
    return true;
}

std::vector<TEmissorDFe::Duvida> TEmissorDFe::procurarEnviados(TDocumentoEmitido &documento)
{
    std::map<QString, std::vector<TEnvioSemResposta>> porChave;
    for (const TEnvioSemResposta &envio : documento.EnviosSemResposta()) porChave[envio.chave()].push_back(envio);
    QStringList chaves; // its own first: the others may be repetitions
    for (const auto &[chave, envios] : porChave) chaves.insert(chave == documento.NumID() ? 0 : chaves.size(), chave);

    std::vector<Duvida> duvidas;
    for (const QString &chave : std::as_const(chaves)) {
        if (documento.Processado()) break;
        QString motivo;
        try {
            motivo = procurar(documento, chave, porChave[chave]);
        } catch (const EBrDFeException &erro) {
            motivo = erro.message();
        }
        if (!motivo.isEmpty()) duvidas.push_back({chave, motivo});
    }
    return documento.Definitivo() ? std::vector<Duvida>() : duvidas;
}

// Why it isn't known whether that key is authorised; empty when it is known. That it is not there counts only once its
// batches have left the queue. The same authority refuses a number twice; another one would not.
QString TEmissorDFe::procurar(TDocumentoEmitido &documento, const QString &chave,
                              const std::vector<TEnvioSemResposta> &envios)
{
    const auto porque = [](const TClienteDFe &cliente) {
        return cliente.xMotivo.isEmpty() ? QStringLiteral("Erro ao obter resposta do web service.") : cliente.xMotivo;
    };
    const bool deOutro = AutorizadorDe(chave) != AutorizadorDe(documento.NumID());
    QString naFila;
    std::optional<TProtDFeRecebido> doLote;
    TDFeRecibo &recibo = Servicos().Recibo;
    for (const TEnvioSemResposta &envio : envios) {
        if (deOutro && envio.podeEstarNaFila()) naFila = QStringLiteral("Lote em processamento");
        if (envio.recibo().isEmpty()) continue;
        try {
            // Queued; the service is stopped, or refuses us.
            constexpr int semResultado[] = {0, 105, cStatParado, cStatParadoSemPrevisao, 656, 678, 999};
            if (!recibo.Perguntar(envio) && std::ranges::count(semResultado, recibo.cStat)) naFila = porque(recibo);
            for (const TProtDFeRecebido &item : recibo.Retorno.ProtDFe)
                if (item.chDFe == chave && item.Processado()) doLote = item;
        } catch (const EBrDFeException &erro) {
            naFila = erro.message();
        }
    }
    TDFeConsulta &consulta = Servicos().Consulta;
    if (consulta.Perguntar(chave, EmissaoDe(chave))) // it alone knows of a cancellation
        tomarSituacao(documento, envios);
    else if (doLote) // it may lag behind the authorisation
        documento.ReceberProtocolo(*doLote, doLote->XMLprotDFe, recibo.VersaoServico());
    else if (cStatNaoConsta(consulta.cStat)) return naFila;
    return documento.Definitivo() ? QString() : porque(consulta);
}

// The authority has a document with the key of these sendings.
void TEmissorDFe::tomarSituacao(TDocumentoEmitido &documento, const std::vector<TEnvioSemResposta> &envios)
{
    const TDFeConsulta &consulta = Servicos().Consulta;
    const TRetConsSitDFe &resposta = consulta.Retorno;
    if (cStatCancelado(consulta.cStat)) { // nothing is stored: whoever sends it again is told so again
        documento.protocolo() = {};
        documento.protocolo().cStat = consulta.cStat;
        documento.protocolo().xMotivo = consulta.xMotivo;
        return;
    }
    if (!resposta.protDFe.Processado()) return;
    if (documento.ReceberProtocolo(resposta.protDFe, resposta.XMLprotDFe, consulta.VersaoServico())) return;
    if (!resposta.protDFe.digVal.isEmpty())
        for (const TEnvioSemResposta &envio : envios) envio.esquecer(); // what the authority has is none of these texts
    Familia().falhar(u"DigestValue do documento " + consulta.Chave() + u" não confere.");
}

// ---- Asking, events ------------------------------------------------------------------------------------------------

bool TEmissorDFe::Consultar(const QString &AChave, bool AExtrairEventos)
{
    const Operacao operacao(*this);
    QStringList chaves;
    if (!AChave.isEmpty()) limparDocumentos(), chaves << AChave;
    for (const TDocumentoEmitido *documento : Documentos()) chaves << documento->NumID();
    if (chaves.isEmpty()) return recusar(u"Erro: Nenhum " + Familia().sigla + u" ou chave informada.");
    TDFeConsulta &consulta = Servicos().Consulta;
    for (const QString &chave : std::as_const(chaves)) {
        consulta.setChave(chave);
        consulta.ExtrairEventos = AExtrairEventos;
        consulta.Executar();
    }
    for (const TDocumentoEmitido *documento : Pendentes()) lembrarEnviados(*documento);
    return true;
}

// That the authority doesn't have its key must not pass for "this number was never sent".
void TEmissorDFe::lembrarEnviados(const TDocumentoEmitido &documento)
{
    for (const TEnvioSemResposta &envio : documento.EnviosSemResposta())
        if (envio.chave() != documento.NumID())
            return Message::warning(
                QStringLiteral("O %1 %2 foi enviado antes com a chave\n%3\ne esse envio ficou sem resposta.\n\n"
                               "Transmita-o de novo: se a SEFAZ o autorizou, vale aquele envio.")
                    .arg(Familia().sigla, QString::number(documento.identificacao().numero), envio.chave()));
}

bool TEmissorDFe::EnviarEvento(qint64 idLote)
{
    const Operacao operacao(*this);
    TDFeEnvEvento &servico = Servicos().EnvEvento;
    servico.Clear();
    const size_t quantos = Eventos().Count();
    if (quantos == 0) return recusar("Erro: Nenhum evento adicionado ao lote.");
    if (quantos > m_regras.maximoDeEventos)
        return recusar(
            QStringLiteral("Erro: Conjunto de eventos transmitidos (máximo de %1) excedido. Quantidade atual: %2")
                .arg(m_regras.maximoDeEventos)
                .arg(quantos));

    for (size_t i = 0; i < quantos; ++i)
        if (!completar(Eventos().item(i).InfEvento)) return false;
    servico.idLote = idLote;
    for (servico.Indice = 0; servico.Indice < quantos; ++servico.Indice)
        if (!servico.Exigir()) return false;
    return true;
}

// What the program left open comes from the loaded document that the event is about.
bool TEmissorDFe::completar(TInfEventoDFe &evento)
{
    if (evento.nSeqEvento == 0) evento.nSeqEvento = 1;
    evento.tpAmb = Configuracoes.WebServices.Ambiente;
    const TInfEventoDFe::Campos campos = evento.campos();
    campos.chave = SoNumeros(campos.chave);
    if (Documentos().empty()) return true;
    const TDocumentoEmitido *documento = campos.chave.isEmpty() ? Documentos().front() : PelaChave(campos.chave);
    if (!documento)
        return recusar(u"Não existe " + Familia().sigla + u" com a chave [" + campos.chave + u"] carregado");
    if (campos.autor.trimmed().isEmpty()) campos.autor = documento->identificacao().CNPJ;
    campos.chave = documento->NumID();
    // Only the tests' environment knows what was authorised there.
    if (documento->identificacao().tpAmb == TdfeTipoAmbiente::taHomologacao)
        evento.tpAmb = TdfeTipoAmbiente::taHomologacao;
    // By a clock that lags, or is right but in the wrong time zone, it would come before the authorisation, and be
    // refused.
    constexpr int umDia = 24 * 3600;
    const QDateTime autorizado = documento->AutorizadoEm();
    if (const qint64 atraso = evento.dhEvento.secsTo(autorizado); atraso > 0 && atraso < umDia)
        evento.dhEvento = autorizado;

    if (evento.tpEvento != TdfeTpEvento::teCancelamento || !campos.nProt.trimmed().isEmpty()) return true;
    campos.nProt = documento->protocolo().nProt;
    if (!campos.nProt.isEmpty()) return true;
    TDFeConsulta &consulta = Servicos().Consulta;
    consulta.setChave(campos.chave);
    if (!consulta.Exigir()) return false;
    campos.nProt = consulta.Protocolo;
    return true;
}

// ---- Folders and addresses -----------------------------------------------------------------------------------------

QString TEmissorDFe::GetPathDFe(const QDate &Data, const QString &CNPJ, const QString &IE, const QString &modelo)
{
    const QString nome = modelo.isEmpty() ? GetNomeModeloDFe() : modelo;
    return GetPath(Configuracoes.Arquivos.PathDFe, nome, CNPJ, IE, Data, nome);
}

TdfeTipoEmissao TEmissorDFe::EmissaoDe(const QString &chave)
{
    return CodigoParaTpEmis(QString::number(TipoEmissaoDaChave(chave)));
}

QString TEmissorDFe::AutorizadorDe(const QString &chave) const
{
    return Autorizador(UFDaChave(chave), EmissaoDe(chave));
}

QString TEmissorDFe::GetURLQRCode(int CUF, TdfeTipoAmbiente ambiente, TdfeTipoEmissao emissao, const QString &chave)
{
    QString url = LerURLDeParams(Familia().nome, ufDoQRCode(CUF, ambiente, emissao), ambiente, "URL-QRCode");
    if (!url.contains(u'?')) url += u'?';
    const QString digitos = SoNumeros(chave);
    url += u"ch" + Familia().nome + u'=' + digitos + u"&tpAmb=" + TpAmbParaCodigo(ambiente);
    if (std::ranges::count(m_regras.comQRCodeAssinado, emissao))
        url += u"&sign="
               + QString::fromLatin1(
                   SSL.CalcHash(digitos.toLatin1(), TSSLDgst::dgstSHA1, TSSLHashOutput::outBase64, true));
    return url;
}

QString TEmissorDFe::GetURLConsulta(int CUF, TdfeTipoAmbiente ambiente)
{
    return LerURLDeParams(Familia().nome, SiglaUFDeCodigo(CUF), ambiente, u"URL-Consulta" + Familia().nome);
}
