#include "mdfe/damdfe.h"

#include "base/rotinas.h"
#include "dfe/impresso.h"
#include "mdfe/componente.h"

namespace mdfe {

namespace {

using Eventos = std::vector<TInfEventoCollectionItem>;

const QString assunto = QStringLiteral("Manifesto de Documento Eletrônico");

void carregar(FilledTable &t, const Eventos &eventos)
{
    t.fill([&] {
        t.rows(eventos, [&](const auto &item) {
            const auto &evento = item.InfEvento;
            const auto &detalhe = evento.detEvento;
            const TRetInfEvento &resposta = item.RetInfEvento;
            Impresso::campos(t, {TInfEvento::DescricaoTipoEvento(evento.tpEvento), evento.chMDFe,
                                 evento.orgaoRecebedor(), evento.tpAmb, evento.dhEvento, evento.TipoEvento(),
                                 evento.DescEvento(), evento.nSeqEvento, evento.versaoEvento, resposta.cStat,
                                 resposta.xMotivo, resposta.nProt, resposta.dhRegEvento});
            t.text("xJust", 0, detalhe.xJust);
            t.text("xCondUso", 0);
            t.text("xCorrecao", 0);
            t.text("xNome", 60, detalhe.xNome);
            t.text("CPF", 14, Impresso::documento(detalhe.CPF));
            t.text("nProtEvento", 15, detalhe.nProt);
            t.moment("dtEnc", detalhe.dtEnc.startOfDay());
            t.number("cUf", detalhe.cUF);
            t.number("cMun", detalhe.cMun);
        });
    });
}

} // namespace

// ---- The manifest --------------------------------------------------------------------------------------------------

void TBrMDFeDAMDFEFR::ImprimirDAMDFe(const TMDFe *documento) { Impresso::apresentar(*this, PreparedReport(documento)); }

void TBrMDFeDAMDFEFR::ImprimirDAMDFePDF(const TMDFe *documento)
{
    Document paginas = PreparedReport(documento);
    if (paginas.isEmpty()) return;
    for (const TMDFe *mdfe : documentos(documento))
        m_arquivo = Impresso::gravarPdf(*this, paginas, SoNumeros(mdfe->infMDFe.Id) + u"-mdfe.pdf", assunto);
}

Document TBrMDFeDAMDFEFR::PreparedReport(const TMDFe *documento)
{
    Report relatorio = modelo(FastFile, QStringLiteral("DAMDFe"));
    carregar(m_eventos, {});
    Document paginas;
    for (const TMDFe *mdfe : documentos(documento)) {
        acrescentar(paginas, relatorio, *mdfe);
        paginas.title = SoNumeros(mdfe->infMDFe.Id) + u"-mdfe";
    }
    return paginas;
}

// ---- Its events ----------------------------------------------------------------------------------------------------

void TBrMDFeDAMDFEFR::ImprimirEVENTO() { Impresso::apresentar(*this, PreparedReportEvento()); }

void TBrMDFeDAMDFEFR::ImprimirEVENTOPDF()
{
    Document paginas = PreparedReportEvento();
    if (paginas.isEmpty()) return;
    m_arquivo = Impresso::gravarPdf(*this, paginas, paginas.title + u".pdf", assunto + u" - Evento");
}

Document TBrMDFeDAMDFEFR::PreparedReportEvento()
{
    Report relatorio = modelo(FastFileEvento, QStringLiteral("EVENTO"));
    const std::vector<const TMDFe *> carregados = documentos(nullptr);
    const Eventos &eventos = BrMDFe()->EventoMDFe.Evento;
    if (eventos.empty()) throw EBrMDFeDAMDFEFR(QStringLiteral("Evento não foi assinalado."));
    carregar(m_eventos, eventos);
    relatorio.set(QStringLiteral("HOMOLOGACAO"), std::ranges::any_of(eventos, [](const auto &item) {
                      return item.InfEvento.tpAmb == TdfeTipoAmbiente::taHomologacao;
                  }));

    // Only the event's own manifest lends its issuer to the sheet.
    const auto &primeiro = eventos.front().InfEvento;
    const auto seu = std::ranges::find(carregados, SoNumeros(primeiro.chMDFe),
                                       [](const TMDFe *mdfe) { return SoNumeros(mdfe->infMDFe.Id); });
    Document paginas;
    acrescentar(paginas, relatorio, seu == carregados.end() ? TMDFe() : **seu);
    QString id = primeiro.Id;
    if (id.isEmpty()) id = primeiro.TipoEvento() + primeiro.chMDFe; // it was never written
    paginas.title = SoNumeros(id) + u"-procEventoMDFe";
    return paginas;
}

// ---- Both ----------------------------------------------------------------------------------------------------------

std::vector<const TMDFe *> TBrMDFeDAMDFEFR::documentos(const TMDFe *dado) const
{
    return Impresso::documentos<EBrMDFeDAMDFEFR>(dado, BrMDFe(), &TBrMDFe::Manifestos, &Manifesto::MDFe, "BrMDFe");
}

Report TBrMDFeDAMDFEFR::modelo(const QString &arquivoOuTexto, const QString &nome)
{
    Report relatorio = Impresso::modelo<EBrMDFeDAMDFEFR>(arquivoOuTexto, nome);
    m_dados.anexar(relatorio);
    relatorio.data(QStringLiteral("Eventos"), m_eventos);
    relatorio.set(QStringLiteral("ENCERRADO"), Encerrado);
    relatorio.set(QStringLiteral("PREVISAO"), false);
    relatorio.set(QStringLiteral("MUNDESCARGA"), ExibirMunicipioDescarregamento);
    relatorio.set(QStringLiteral("HOMOLOGACAO"), false);
    return relatorio;
}

void TBrMDFeDAMDFEFR::acrescentar(Document &paginas, Report &relatorio, const TMDFe &documento)
{
    const int status = documento.procMDFe.cStat;
    m_dados.carregar(documento, *this);
    relatorio.set(QStringLiteral("CANCELADO"), Cancelada || cStatCancelado(status));
    relatorio.set(QStringLiteral("DENEGADO"), cStatDenegado(status));
    Impresso::acrescentar(paginas, relatorio, documento.infMDFeSupl.qrCodMDFe);
    Impresso::margens(*this, paginas);
}

} // namespace mdfe
