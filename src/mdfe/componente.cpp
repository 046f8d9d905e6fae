#include "mdfe/componente.h"

#include "dfe/documentoxml.h"

namespace mdfe {

// ---- Settings ------------------------------------------------------------------------------------------------------

namespace {

// One list of keys serves both directions.
template <class Arquivos, class Campo> void chavesDosArquivos(Arquivos &arquivos, Campo campo)
{
    campo("SalvarApenasMDFeProcessados", arquivos.SalvarApenasDFeProcessados);
    campo("EmissaoPathMDFe", arquivos.EmissaoPathDFe);
    campo("NormatizarMunicipios", arquivos.NormatizarMunicipios);
    campo("PathMDFe", arquivos.PathDFe);
    campo("PathEvento", arquivos.PathEvento);
}

QString escrito(const QString &texto) { return texto; }
QString escrito(int numero) { return QString::number(numero); }
void ler(const QString &texto, QString &valor) { valor = texto; }
void ler(const QString &texto, bool &valor) { valor = texto.toInt() != 0; }

} // namespace

TConfiguracoesMDFe::TConfiguracoesMDFe()
{
    SessaoIni = QStringLiteral("MDFe");
    WebServices.ResourceName = QStringLiteral("BrMDFeServicos");
}

void TConfiguracoesMDFe::GravarIni(Ini &ini) const
{
    TConfiguracoes::GravarIni(ini);
    ini.definir(SessaoIni, "VersaoDF", escrito(int(VersaoDF)));
    chavesDosArquivos(Arquivos, [&](const char *chave, auto &valor) { ini.definir(SessaoIni, chave, escrito(valor)); });
}

void TConfiguracoesMDFe::LerIni(const Ini &ini)
{
    TConfiguracoes::LerIni(ini);
    if (const auto versao = ini.valor(SessaoIni, "VersaoDF"))
        VersaoDF = *versao == u"0" ? TVersaoMDFe::ve100 : TVersaoMDFe::ve300;
    chavesDosArquivos(Arquivos, [&](const char *chave, auto &valor) {
        if (const auto texto = ini.valor(SessaoIni, chave)) ler(*texto, valor);
    });
}

// ---- Names ---------------------------------------------------------------------------------------------------------

QString TBrMDFe::NomeSchemaDoServico(const QString &servico) const
{
    bool ok;
    const TLayOutMDFe layout = ServicoToLayOut(ok, servico);
    return ok ? SchemaMDFeToStr(LayOutToSchema(layout)) : QString();
}

TSchemaMDFe TBrMDFe::IdentificaSchema(const QString &AXML)
{
    using enum TSchemaMDFe;
    if (AXML.contains(u"<infMDFe") || !AXML.contains(u"<infEvento")) return schMDFe;
    TRetEventoDFe evento(familia());
    evento.Leitor.Arquivo = AXML;
    evento.LerXml();
    switch (evento.Pedido.tpEvento) {
    case TdfeTpEvento::teCancelamento: return schevCancMDFe;
    case TdfeTpEvento::teEncerramento: return schevEncMDFe;
    default: return schevIncCondutorMDFe;
    }
}

TSchemaMDFe TBrMDFe::IdentificaSchemaModal(const QString &AXML)
{
    using enum TSchemaMDFe;
    constexpr std::pair<const char *, TSchemaMDFe> modais[] = {{"rodo", schmdfeModalRodoviario},
                                                               {"aereo", schmdfeModalAereo},
                                                               {"aquav", schmdfeModalAquaviario},
                                                               {"ferrov", schmdfeModalFerroviario}};
    TLeitor leitor;
    leitor.Arquivo = AXML;
    if (leitor.rExtrai(1, "infModal").isEmpty()) return schErro;
    for (const auto &[elemento, schema] : modais)
        if (!leitor.rExtrai(2, elemento).isEmpty()) return schema;
    return schErro;
}

TStatusBrMDFe TBrMDFe::Status() const
{
    static_assert(int(TStatusBrMDFe::stMDFeEnvioWebService) == int(TStatusDFe::stEnvioWebService));
    return TStatusBrMDFe(Atividade()); // both have these in the same order
}

// ---- Services ------------------------------------------------------------------------------------------------------

bool TBrMDFe::Cancelamento(const QString &AJustificativa, qint64 ALote)
{
    const Operacao operacao(*this);
    if (Manifestos.Count() == 0) return recusar("Erro: Nenhum MDF-e informado.");
    for (const auto &manifesto : Manifestos) {
        WebServices.Consulta.setChave(manifesto->NumID());
        if (!WebServices.Consulta.Exigir()) return false;
        TInfEvento evento;
        evento.tpEvento = TdfeTpEvento::teCancelamento;
        evento.chMDFe = WebServices.Consulta.Chave();
        evento.CNPJCPF = manifesto->MDFe.emit_.CNPJCPF;
        evento.dhEvento = DataHoraAtual();
        evento.detEvento.nProt = WebServices.Consulta.Retorno.protDFe.nProt;
        evento.detEvento.xJust = AJustificativa;
        EventoMDFe.Evento = {{evento, {}, {}}};
        if (!EnviarEvento(ALote)) return false;
    }
    return true;
}

bool TBrMDFe::DistribuicaoDFePorUltNSU(const QString &ACNPJCPF, const QString &AultNSU)
{
    return WebServices.DistribuicaoDFe.Buscar(0, ACNPJCPF, AultNSU);
}

bool TBrMDFe::DistribuicaoDFePorNSU(const QString &ACNPJCPF, const QString &ANSU)
{
    return WebServices.DistribuicaoDFe.Buscar(0, ACNPJCPF, {}, ANSU);
}

bool TBrMDFe::DistribuicaoDFePorChaveMDFe(const QString &, const QString &)
{
    return recusar("Aguardando a SEFAZ implementar este recurso, já existente para a NF-e.");
}

// ---- Print and mail ------------------------------------------------------------------------------------------------

void TBrMDFe::imprimir(const TDocumentoEmitido *documento, bool emPDF)
{
    const TMDFe *mdfe = documento ? &static_cast<const Manifesto *>(documento)->MDFe : nullptr;
    if (emPDF) DAMDFE()->ImprimirDAMDFePDF(mdfe);
    else DAMDFE()->ImprimirDAMDFe(mdfe);
}

void TBrMDFe::ImprimirEvento()
{
    exigirImpressor();
    DAMDFE()->ImprimirEVENTO();
}

void TBrMDFe::ImprimirEventoPDF()
{
    exigirImpressor();
    DAMDFE()->ImprimirEVENTOPDF();
}

QString TBrMDFe::TextoDoEvento()
{
    if (EventoMDFe.Count() == 0) Familia().falhar("Erro: Nenhum evento adicionado ao lote.");
    const TInfEventoCollectionItem &evento = EventoMDFe.Evento.front();
    const QString &Id = evento.InfEvento.Id;
    for (const QString &texto : {evento.RetInfEvento.XML, EventoMDFe.XML}) // as it was sent, or read
        if (!Id.isEmpty() && texto.contains(Id) && XmlAssinado(texto)) return ComDeclaracaoUtf8(texto);
    if (EventoMDFe.Versao.isEmpty()) EventoMDFe.Versao = VersaoParaTexto(VersaoConfigurada());
    EventoMDFe.GerarXML();
    return ComDeclaracaoUtf8(EventoMDFe.Gerador.ArquivoFormatoXML);
}

void TBrMDFe::EnviarEmailEvento(TEmailDFe email)
{
    const QString texto = TextoDoEvento();
    ImprimirEventoPDF();
    const QString &folha = DAMDFE()->ArquivoPDF();
    email.anexos.push_back({folha.mid(folha.lastIndexOf(u'/') + 1), UltimoPDF()});
    email.anexos.push_back({Familia().arquivoDoEvento(EventoMDFe.Evento.front().InfEvento.Id), texto.toUtf8()});
    EnviarEmail(std::move(email));
}

} // namespace mdfe
