#include "cte/componente.h"

#include "base/rotinas.h"
#include "base/validator.h"
#include "cte/partes.h"
#include "dfe/envios.h"

#include <QScopeGuard>

namespace cte {

namespace {

bool umDe(int status, std::initializer_list<int> valores)
{
    return std::find(valores.begin(), valores.end(), status) != valores.end();
}

} // namespace

QString TBrCTe::NomeSchemaDoServico(const QString &servico) const
{
    bool ok;
    const TLayOutCTe layout = ServicoParaTLayOutCTe(ok, servico);
    return ok ? TSchemaCTeParaCodigo(TLayOutCTeParaTSchemaCTe(layout)) : QString();
}

bool TBrCTe::cStatConfirmado(int status) { return umDe(status, {100, 150}); }
bool TBrCTe::cStatProcessado(int status) { return umDe(status, {100, 110, 150, 301, 302}); }
bool TBrCTe::cStatCancelado(int status) { return umDe(status, {101, 151, 155}); }

QString TBrCTe::GetPathCTe(const QDate &Data, const QString &CNPJ, const QString &IE, int Modelo)
{
    bool ok;
    const TModeloCTe modelo = CodigoParaTModeloCTe(ok, QString::number(Modelo));
    const QString nome = Modelo == 0 ? GetNomeModeloDFe() : ok ? TModeloCTeParaNome(modelo) : QString();
    return GetPath(Configuracoes.Arquivos.PathDFe, nome, CNPJ, IE, Data, nome);
}

// ---- Printer, status, mail -----------------------------------------------------------------------------------------

void TBrCTe::setDACTE(TBrCTeDACTEClass *impressor)
{
    if (impressor == m_dacte) return;
    if (m_dacte) m_dacte->m_cte = nullptr;
    if (impressor && impressor->m_cte) impressor->m_cte->m_dacte = nullptr;
    if (impressor) impressor->m_cte = this;
    m_dacte = impressor;
}

void TBrCTeDACTEClass::setBrCTE(TBrCTe *componente)
{
    TBrCTe *outro = componente ? componente : m_cte;
    if (outro) outro->setDACTE(componente ? this : nullptr);
}

void TBrCTe::SetStatus(TStatusBrCTe status)
{
    if (status == m_status) return;
    m_status = status;
    if (OnStatusChange) OnStatusChange(*this);
}

void TBrCTe::EnviarEmail(TEmailDFe email)
{
    SetStatus(TStatusBrCTe::stCTeEmail);
    const auto livre = qScopeGuard([this] { SetStatus(TStatusBrCTe::stCTeIdle); });
    TBrDFe::EnviarEmail(std::move(email));
}

// ---- Sending -------------------------------------------------------------------------------------------------------

bool TBrCTe::Enviar(const QString &ALote, bool Imprimir, bool ASincrono)
{
    const size_t quantos = Conhecimentos.Count(), maximo = ASincrono ? 1 : 50;
    if (quantos == 0) GerarException("ERRO: Nenhum CT-e adicionado ao Lote");
    if (quantos > maximo)
        GerarException(QStringLiteral("ERRO: Conjunto de CT-e transmitidos (máximo de %1 CT-e) excedido. "
                                      "Quantidade atual: %2").arg(maximo).arg(quantos));
    if (quantos == 0 || quantos > maximo) return false;

    const std::vector<Conhecimento *> novos = Conhecimentos.SemAutorizacao();
    for (Conhecimento *documento : novos) documento->Assinar();
    for (Conhecimento *documento : novos) documento->Validar();
    procurarEnviados();
    if (!Conhecimentos.SemAutorizacao().empty()) {
        std::exception_ptr recusa;
        try {
            WebServices.Envia(ALote, ASincrono);
        } catch (const EBrDFeException &) {
            recusa = std::current_exception();
        }
        try {
            procurarEnviados(); // the answer may have got lost, or say that the document is there already
        } catch (const EBrDFeException &) {
            // Still unknown: the next attempt asks again.
        }
        if (recusa && !Conhecimentos.SemAutorizacao().empty()) std::rethrow_exception(recusa);
    }
    for (const auto &documento : Conhecimentos)
        if (m_dacte && Imprimir && documento->Confirmado()) documento->Imprimir();
    return true;
}

// Documents that went out and whose answer never came get their protocol if there is one.
void TBrCTe::procurarEnviados()
{
    // Only a protocol for this very content counts.
    bool &validar = Configuracoes.Geral.ValidarDigest;
    const auto comoAntes = qScopeGuard([&validar, antes = std::exchange(validar, true)] { validar = antes; });
    for (const Conhecimento *documento : Conhecimentos.SemAutorizacao()) {
        if (!EnviosSemResposta::ha(*this, documento->NumID())) continue;
        WebServices.Consulta.setCTeChave(documento->NumID());
        WebServices.Consulta.ExtrairEventos = false;
        WebServices.Consulta.Executar();
    }
}

// ---- Asking, events ------------------------------------------------------------------------------------------------

bool TBrCTe::Consultar(const QString &AChave, bool AExtrairEventos)
{
    QStringList chaves(AChave);
    if (AChave.isEmpty()) {
        chaves.clear();
        for (const auto &documento : Conhecimentos) chaves << documento->NumID();
        if (chaves.isEmpty()) GerarException("ERRO: Nenhum CT-e ou Chave Informada!");
    } else {
        Conhecimentos.Clear();
    }
    for (const QString &chave : std::as_const(chaves)) {
        WebServices.Consulta.setCTeChave(chave);
        WebServices.Consulta.ExtrairEventos = AExtrairEventos;
        WebServices.Consulta.Executar();
    }
    return !chaves.isEmpty();
}

bool TBrCTe::EnviarEvento(qint64 idLote)
{
    const size_t quantos = EventoCTe.Evento.size();
    if (quantos == 0) GerarException("ERRO: Nenhum Evento adicionado ao Lote");
    if (quantos > 20)
        GerarException(QStringLiteral("ERRO: Conjunto de Eventos transmitidos (máximo de 20) excedido. "
                                      "Quantidade atual: %1").arg(quantos));
    if (quantos == 0 || quantos > 20) return false;

    for (TInfEventoCollectionItem &item : EventoCTe.Evento) completar(item.InfEvento);
    TCTeEnvEvento &servico = WebServices.EnvEvento;
    servico.idLote = idLote;
    for (servico.Indice = 0; servico.Indice < quantos; ++servico.Indice) {
        if (servico.Executar()) continue;
        GerarException(servico.Msg());
        return false;
    }
    return true;
}

// What the program left open comes from the loaded document that the event is about.
void TBrCTe::completar(TInfEvento &evento)
{
    if (evento.nSeqEvento == 0) evento.nSeqEvento = 1;
    evento.tpAmb = Configuracoes.WebServices.Ambiente;
    if (Conhecimentos.Count() == 0) return;
    evento.chCTe = SoNumeros(evento.chCTe);
    const Conhecimento *documento =
        evento.chCTe.isEmpty() ? &Conhecimentos[0] : Conhecimentos.PelaChave(evento.chCTe);
    if (!documento) return GerarException(u"Não existe CTe com a chave [" + evento.chCTe + u"] carregado");
    if (evento.CNPJ.trimmed().isEmpty()) evento.CNPJ = documento->CTe.emit_.CNPJ;
    if (evento.chCTe.isEmpty()) evento.chCTe = documento->NumID();

    QString &protocolo = evento.detEvento.nProt;
    if (evento.tpEvento != TdfeTpEvento::teCancelamento || !protocolo.trimmed().isEmpty()) return;
    protocolo = documento->CTe.procCTe.nProt;
    if (!protocolo.isEmpty()) return;
    WebServices.Consulta.setCTeChave(evento.chCTe);
    if (!WebServices.Consulta.Executar()) GerarException(WebServices.Consulta.Msg());
    protocolo = WebServices.Consulta.Protocolo;
}

// ---- Addresses -----------------------------------------------------------------------------------------------------

QString TBrCTe::UFDaFormaEmissao() const
{
    switch (Configuracoes.Geral.FormaEmissao) {
    case TdfeTipoEmissao::teSVCAN: return "SVC-AN";
    case TdfeTipoEmissao::teSVCRS: return "SVC-RS";
    case TdfeTipoEmissao::teSVCSP: return "SVC-SP";
    case TdfeTipoEmissao::teDPEC:
        return OrgaoDaContingencia(Configuracoes.WebServices.UFCodigo()) == 43 ? "SVC-RS" : "SVC-SP";
    default: return Configuracoes.WebServices.UF();
    }
}

QString TBrCTe::GetURLQRCode(int CUF, TdfeTipoAmbiente ambiente, TdfeTipoEmissao emissao, const QString &chave)
{
    // These states have no test address of their own for documents issued in contingency.
    const bool substituta = ambiente == TdfeTipoAmbiente::taHomologacao && emissao == TdfeTipoEmissao::teSVCSP &&
                            umDe(CUF, {41, 50, 51});
    const QString uf = substituta ? UFDaFormaEmissao() : SiglaUFDeCodigo(CUF);
    QString url = LerURLDeParams("CTe", uf, ambiente, "URL-QRCode");
    if (!url.contains(u'?')) url += u'?';
    const QString digitos = SoNumeros(chave);
    url += u"chCTe=" + digitos + u"&tpAmb=" + TpAmbParaCodigo(ambiente);
    // Nobody has seen such a document yet, so it proves itself.
    if (emissao == TdfeTipoEmissao::teDPEC || emissao == TdfeTipoEmissao::teFSDA)
        url += u"&sign=" + QString::fromLatin1(SSL.CalcHash(digitos.toLatin1(), TSSLDgst::dgstSHA1,
                                                            TSSLHashOutput::outBase64, true));
    return url;
}

QString TBrCTe::GetURLConsulta(int CUF, TdfeTipoAmbiente ambiente)
{
    return LerURLDeParams("CTe", SiglaUFDeCodigo(CUF), ambiente, "URL-ConsultaCTe");
}

QString TBrCTe::GerarChaveContingencia(const TCTe &cte)
{
    using enum TdfeTipoEmissao;
    const TParte tomador = Tomador(cte);
    const bool noExterior = tomador.endereco.UF == u"EX";
    const TdfeTipoEmissao emissao = cte.ide.tpEmis;
    const TICMS &icms = cte.imp.ICMS;
    const QString chave =
        (noExterior ? QStringLiteral("99") : QString::number(tomador.endereco.cMun).left(2)) +
        (emissao == teContingencia || emissao == teDPEC ? u'2' : emissao == teFSDA ? u'5' : u'0') +
        (noExterior ? QString() : SoNumeros(tomador.CNPJCPF)).rightJustified(14, u'0') +
        InteiroComZeros(cte.vPrest.vTPrest.cents(), 14) + (icms.ICMS00.vICMS.isZero() ? u'2' : u'1') +
        (icms.ICMSOutraUF.vICMSOutraUF.isZero() ? u'2' : u'1') + InteiroComZeros(cte.ide.dhEmi.date().day(), 2);
    const int digito = chave.size() == 35 ? Validator::elevenDigit(Validator::weightedSum(chave)) : 0;
    return chave + QString::number(digito);
}

// ---- Schemas -------------------------------------------------------------------------------------------------------

QString TBrCTe::GerarNomeArqSchema(TLayOutCTe layout, double versao)
{
    return GerarNomeArqSchema(TLayOutCTeParaTSchemaCTe(layout), versao);
}

QString TBrCTe::GerarNomeArqSchema(TSchemaCTe schema, double versao)
{
    return LocalizarSchema(TSchemaCTeParaCodigo(schema), versao);
}

} // namespace cte
