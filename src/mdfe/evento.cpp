#include "mdfe/evento.h"

#include "dfe/chave.h"
#include "dfe/secao.h"
#include "mdfe/ini.h"
#include "mdfe/leiaute.h"

namespace mdfe {

using enum TdfeTpEvento;

// ---- What each kind of event says, for its writer and its reader ---------------------------------------------------

namespace {

class LeiauteEvento : public LeiauteDePagamentos
{
public:
    LeiauteEvento(TGerador &gerador, const OpcoesDocumento &opcoes, TInfEvento &evento)
        : LeiauteDePagamentos(gerador, opcoes), m_evento(evento)
    {
    }
    LeiauteEvento(TLeitor &leitor, const QString &pedido, TInfEvento &evento)
        : LeiauteDePagamentos(leitor, pedido), m_evento(evento)
    {
    }

    void infEvento(const QString &versao = {})
    {
        m_evento.leiaute(*this, versao, [this] { detEvento(); });
    }

private:
    void detEvento();
    void comProtocolo(const char *idDescricao, const char *idProtocolo);
    void evEncMDFe();
    void evIncCondutorMDFe();
    void evIncDFeMDFe();
    void evPagtoOperMDFe();
    void pagamentos(size_t maximo);

    TInfEvento &m_evento;
    TDetEvento &m_det = m_evento.detEvento;
};

// One group for each kind. The reader takes whichever is there.
void LeiauteEvento::detEvento()
{
    const TdfeTpEvento tipo = m_evento.tpEvento;
    if (auto g = grupo("evCancMDFe", {}, tipo == teCancelamento)) {
        comProtocolo("EP02", "EP03");
        campo(tcStr, "EP04", "xJust", 15, 255, 1, m_det.xJust);
    }
    if (auto g = grupo("evEncMDFe", {}, tipo == teEncerramento)) evEncMDFe();
    if (auto g = grupo("evIncCondutorMDFe", {}, tipo == teInclusaoCondutor)) evIncCondutorMDFe();
    if (auto g = grupo("evIncDFeMDFe", {}, tipo == teInclusaoDFe)) evIncDFeMDFe();
    if (auto g = grupo("evPagtoOperMDFe", {}, tipo == tePagamentoOperacao)) evPagtoOperMDFe();
    if (auto g = grupo("evConfirmaServMDFe", {}, tipo == teConfirmaServMDFe)) comProtocolo("HP02", "HP03");
    if (auto g = grupo("evAlteracaoPagtoServMDFe", {}, tipo == teAlteracaoPagtoServMDFe)) {
        comProtocolo("HP02", "HP03");
        pagamentos(1);
    }
}

void LeiauteEvento::comProtocolo(const char *idDescricao, const char *idProtocolo)
{
    m_evento.descEvento(*this, idDescricao);
    campo(tcStr, idProtocolo, "nProt", 15, 15, 1, m_det.nProt);
}

void LeiauteEvento::evEncMDFe()
{
    comProtocolo("EP02", "EP03");
    campo(tcDat, "EP04", "dtEnc", 10, 10, 1, m_det.dtEnc);
    campo(tcInt, "EP05", "cUF", 2, 2, 1, m_det.cUF);
    campo(tcInt, "EP06", "cMun", 7, 7, 1, m_det.cMun);
}

void LeiauteEvento::evIncCondutorMDFe()
{
    m_evento.descEvento(*this, "EP02");
    if (auto g = grupo("condutor", {})) {
        campo(tcStr, "EP04", "xNome", 1, 60, 1, m_det.xNome);
        campo(tcStr, "EP05", "CPF", 11, 11, 1, m_det.CPF);
    }
}

void LeiauteEvento::evIncDFeMDFe()
{
    comProtocolo("HP02", "HP03");
    campo(tcInt, "HP04", "cMunCarrega", 7, 7, 1, m_det.cMunCarrega);
    campo(tcStr, "HP05", "xMunCarrega", 2, 60, 1, m_det.xMunCarrega);
    for (auto &nota : lista("infDoc", {}, m_det.infDoc)) {
        campo(tcInt, "HP07", "cMunDescarga", 7, 7, 1, nota.cMunDescarga);
        campo(tcStr, "HP08", "xMunDescarga", 2, 60, 1, nota.xMunDescarga);
        campo(tcStr, "HP09", "chNFe", 44, 44, 1, nota.chNFe);
    }
}

void LeiauteEvento::evPagtoOperMDFe()
{
    comProtocolo("HP02", "HP03");
    if (auto g = grupo("infViagens", {})) {
        campo(tcInt, "#", "qtdViagens", 5, 5, 1, m_det.infViagens.qtdViagens);
        campo(tcInt, "#", "nroViagem", 5, 5, 1, m_det.infViagens.nroViagem);
    }
    pagamentos(m_det.infPag.size());
}

// As in the manifest, but for the mark of high performance, which an event doesn't have.
void LeiauteEvento::pagamentos(size_t maximo)
{
    TinfPagCollection estes = m_det.infPag;
    estes.resize(std::min(maximo, estes.size()));
    for (TinfPagCollectionItem &pagamento : estes) pagamento.indAltoDesemp = TIndicador::tiNao;
    infPag(lendo() ? m_det.infPag : estes);
}

} // namespace

void TInfEvento::escrever(TGerador &gerador, const OpcoesDocumento &opcoes, const QString &versao)
{
    LeiauteEvento(gerador, opcoes, *this).infEvento(versao);
}

void TInfEvento::ler(TLeitor &leitor, const QString &pedido) { LeiauteEvento(leitor, pedido, *this).infEvento(); }

// These series are those of persons, whose CPF stands in the key filled up to fourteen digits.
QString TInfEvento::numeroDoAutor()
{
    const QString numero = TInfEventoDFe::numeroDoAutor();
    const int serie = SerieDaChave(chMDFe);
    return numero.size() == 14 && serie >= 910 && serie <= 969 ? numero.right(11) : numero;
}

// ---- The list ------------------------------------------------------------------------------------------------------

QString TEventoMDFe::ObterNomeArquivo(TdfeTpEvento tipo) const
{
    switch (tipo) {
    case teCancelamento: return Evento.at(0).InfEvento.chMDFe + u"-can-eve.xml";
    case teEncerramento: return Evento.at(0).InfEvento.chMDFe + u"-ped-eve.xml";
    case teInclusaoCondutor:
    case teInclusaoDFe: return Evento.at(0).InfEvento.chMDFe + u"-inc-eve.xml";
    default: throw EventoException(QStringLiteral("Obter nome do arquivo de evento não implementado."));
    }
}

namespace {

void lerDetalhe(const Ini &ini, const SecaoIni &evento, TDetEvento &det)
{
    evento.ler("xJust", det.xJust);
    evento.ler("nProt", det.nProt);
    evento.ler("dtEnc", det.dtEnc);
    evento.ler("cUF", det.cUF);
    evento.ler("cMun", det.cMun);
    evento.ler("xNome", det.xNome);
    evento.ler("CPF", det.CPF);
    evento.ler("cMunCarrega", det.cMunCarrega);
    evento.ler("xMunCarrega", det.xMunCarrega);
    for (int i = 1; SecaoIni(ini, "infDoc", i, 4).tem("chNFe"); ++i) {
        const SecaoIni secao(ini, "infDoc", i, 4);
        TInfDocCollectionItem &nota = det.infDoc.New();
        secao.ler("cMunDescarga", nota.cMunDescarga);
        secao.ler("xMunDescarga", nota.xMunDescarga);
        secao.ler("chNFe", nota.chNFe);
    }
    SecaoIni(ini, "infViagens").ler("qtdViagens", det.infViagens.qtdViagens);
    SecaoIni(ini, "infViagens").ler("nroViagem", det.infViagens.nroViagem);
    det.infPag = PagamentosDoIni(ini);
}

} // namespace

bool TEventoMDFe::LerFromIni(const QString &arquivoOuTexto)
{
    const Ini ini = IniDe(arquivoOuTexto);
    Evento.clear();
    idLote = 0;
    SecaoIni(ini, "EVENTO").ler("idLote", idLote);
    for (int i = 1; SecaoIni(ini, "EVENTO", i).tem("chMDFe"); ++i) {
        const SecaoIni secao(ini, "EVENTO", i);
        TInfEvento &evento = Evento.emplace_back().InfEvento;
        secao.ler("chMDFe", evento.chMDFe);
        secao.ler("cOrgao", evento.cOrgao);
        secao.ler("CNPJCPF", evento.CNPJCPF);
        secao.ler("dhEvento", evento.dhEvento);
        bool ok;
        evento.tpEvento = StrToTpEventoMDFe(ok, secao.texto("tpEvento"));
        secao.ler("nSeqEvento", evento.nSeqEvento = 1);
        lerDetalhe(ini, secao, evento.detEvento);
    }
    return true;
}

} // namespace mdfe
