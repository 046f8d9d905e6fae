#include "cte/componente.h"

#include "base/clock.h"
#include "base/message.h"
#include "base/paths.h"
#include "base/rotinas.h"
#include "cte/documento.h"
#include "dfe/documentoxml.h"
#include "dfe/envios.h"

#include <QFile>
#include <QRegularExpression>

namespace cte {

namespace {

TBrCTeDACTEClass &impressor(const TBrCTe &componente)
{
    if (!componente.DACTE()) throw EBrCTeException(QStringLiteral("Componente DACTE não associado."));
    return *componente.DACTE();
}

// Some programs write letters as the entities of web pages. Those of XML stay: the reader knows them.
QString semEntidadesDaWeb(QString xml)
{
    static const QRegularExpression letra(QStringLiteral("&([A-Za-z])(acute|grave|circ|tilde|cedil);"));
    static const std::pair<const char *, char16_t> acentos[] = {
        {"acute", u'\u0301'}, {"grave", u'\u0300'}, {"circ", u'\u0302'}, {"tilde", u'\u0303'}, {"cedil", u'\u0327'}};
    for (QRegularExpressionMatch achado; (achado = letra.match(xml)).hasMatch();)
        for (const auto &[nome, acento] : acentos)
            if (achado.captured(2) == QLatin1String(nome))
                xml.replace(achado.captured(0),
                            QString(achado.captured(1) + QChar(acento)).normalized(QString::NormalizationForm_C));
    return xml.replace("&#45;", "-").replace("&apos;", "'");
}

struct Modal
{
    const char *elemento;
    TSchemaCTe schema;
};

constexpr Modal modais[] = {{"rodo", TSchemaCTe::schcteModalRodoviario},
                            {"rodoOS", TSchemaCTe::schcteModalRodoviarioOS},
                            {"aereo", TSchemaCTe::schcteModalAereo},
                            {"aquav", TSchemaCTe::schcteModalAquaviario},
                            {"duto", TSchemaCTe::schcteModalDutoviario},
                            {"ferrov", TSchemaCTe::schcteModalFerroviario},
                            {"multimodal", TSchemaCTe::schcteMultiModal}};

TLayOutCTe layoutDo(int modelo)
{
    return modelo == 67   ? TLayOutCTe::LayCTeRecepcaoOS
           : modelo == 64 ? TLayOutCTe::LayCTeRecepcaoGTVe
                          : TLayOutCTe::LayCTeRecepcao;
}

QString elementoDo(int modelo) { return modelo == 67 ? "CTeOS" : modelo == 64 ? "GTVe" : "CTe"; }

} // namespace

// ---- One document --------------------------------------------------------------------------------------------------

Conhecimento::Conhecimento(TBrCTe &componente) : m_componente(componente)
{
    const TConfiguracoesCTe &conf = componente.Configuracoes;
    CTe.infCTe.versao = TVersaoCTeParaNumero(conf.VersaoDF);
    CTe.ide.modelo = conf.ModeloDFCodigo();
    CTe.ide.verProc = "BrCTe";
    CTe.ide.tpAmb = conf.WebServices.Ambiente;
    CTe.ide.tpEmis = conf.Geral.FormaEmissao;
    if (componente.DACTE()) CTe.ide.tpImp = componente.DACTE()->TipoDACTE;
}

bool Conhecimento::Confirmado() const { return TBrCTe::cStatConfirmado(cStat()); }
bool Conhecimento::Processado() const { return TBrCTe::cStatProcessado(cStat()); }
QString Conhecimento::NumID() const { return SoNumeros(CTe.infCTe.Id); }

void Conhecimento::setXMLOriginal(const QString &xml)
{
    m_xml = ComDeclaracaoUtf8(xml);
    m_assinado = XmlAssinado(m_xml) ? m_xml : QString();
}

const QString &Conhecimento::XMLAssinado()
{
    if (m_assinado.isEmpty()) Assinar();
    return m_assinado;
}

const QString &Conhecimento::GerarXML()
{
    const TConfiguracoesCTe &conf = m_componente.Configuracoes;
    const QString antes = CTe.infCTe.Id;
    TCTeW escritor(CTe);
    escritor.Gerador.Opcoes.FormatoAlerta = conf.Geral.FormatoAlerta();
    escritor.Gerador.Opcoes.RetirarAcentos = conf.Geral.RetirarAcentos;
    escritor.Gerador.Opcoes.RetirarEspacos = conf.Geral.RetirarEspacos;
    escritor.Gerador.Opcoes.IdentarXML = conf.Geral.IdentarXML;
    escritor.Opcoes.NormatizarMunicipios = conf.Arquivos.NormatizarMunicipios;
    escritor.Opcoes.PathArquivoMunicipios = conf.Arquivos.PathArquivoMunicipios;
    escritor.IdCSRT = conf.RespTec.IdCSRT;
    escritor.CSRT = conf.RespTec.CSRT.texto();
    ConfFusoHorario() = conf.WebServices.TimeZoneConf;
    escritor.GerarXml();

    setXMLOriginal(escritor.Gerador.ArquivoFormatoXML);
    m_alertas = escritor.Gerador.ListaDeAlertas.join(u'\n');
    if (!NomeArq.isEmpty() && CTe.infCTe.Id != antes)
        NomeArq = CalcularNomeArquivoCompleto({}, NomeArq.left(NomeArq.lastIndexOf(u'/') + 1));
    return m_xml;
}

void Conhecimento::Assinar()
{
    TDFeSSL &ssl = m_componente.SSL;
    if (!ssl.AntesDeAssinar) ssl.ValidarCNPJCertificado(CTe.emit_.CNPJ);
    CTe.signature = {}; // both are made anew
    CTe.infCTeSupl = {};
    TLeitor assinado;
    assinado.Grupo = ssl.Assinar(GerarXML(), elementoDo(CTe.ide.modelo), "infCte");
    CTe.signature.ler(assinado);

    // What was signed stays to the letter; the QR code is put in behind it.
    CTe.infCTeSupl.qrCodCTe = m_componente.GetURLQRCode(CTe.ide.cUF, CTe.ide.tpAmb, CTe.ide.tpEmis, CTe.infCTe.Id);
    const QString fim = QStringLiteral("</infCte>");
    setXMLOriginal(assinado.Grupo.insert(assinado.Grupo.indexOf(fim) + fim.size(), TCTeW(CTe).GerarSuplemento()));

    const TArquivosConf &arquivos = m_componente.Configuracoes.Arquivos;
    if (arquivos.Salvar && !arquivos.SalvarApenasDFeProcessados)
        m_componente.Gravar(NomeArq.isEmpty() ? CalcularNomeArquivoCompleto() : NomeArq, m_assinado);
}

void Conhecimento::LerXML(const QString &xml)
{
    setXMLOriginal(xml);
    TCTeR leitor(CTe);
    leitor.Leitor.Arquivo = semEntidadesDaWeb(xml);
    leitor.LerXml();
}

void Conhecimento::Validar()
{
    const QString xml = m_assinado.isEmpty() ? m_xml : m_assinado;
    const int modelo = CTe.ide.modelo;
    const double versao = CTe.infCTe.versao;
    const QString documento = DocumentoComNamespace(xml, elementoDo(modelo), espacoDeNomes.toString());

    // The schema of the document takes anything as the group of its mode of transport, which has one of its own.
    if (const qsizetype onde = documento.indexOf(u"<infModal"); onde >= 0) {
        const QString infModal = documento.mid(onde, documento.indexOf(u"</infModal", onde) - onde);
        for (const Modal &modal : modais)
            if (infModal.contains(QStringLiteral("<%1>").arg(modal.elemento)))
                validar(DocumentoComNamespace(infModal, modal.elemento, espacoDeNomes.toString()),
                        m_componente.GerarNomeArqSchema(modal.schema, versao), "do Modal");
    }
    validar(documento, m_componente.GerarNomeArqSchema(layoutDo(modelo), versao), "dos dados");
}

void Conhecimento::validar(const QString &xml, const QString &esquema, const QString &oQue)
{
    QString motivo = elementoDo(CTe.ide.modelo) + u" não encontrada no XML";
    if (!xml.isEmpty() && m_componente.SSL.Validar(xml, esquema, motivo)) return;
    m_erro = u"Falha na validação " + oQue + u" do Conhecimento: " + QString::number(CTe.ide.nCT) + u"\r\n" + m_alertas;
    m_erroCompleto = m_erro + u"\r\n" + motivo;
    throw EBrCTeException(m_componente.Configuracoes.Geral.ExibirErroSchema ? m_erroCompleto : m_erro);
}

// ---- What the authority said ---------------------------------------------------------------------------------------

namespace {

constexpr int duplicidade = 204; // the authority has the document already

} // namespace

void Conhecimento::GuardarEnvio()
{
    EnviosSemResposta::guardar(m_componente, NumID(), CTe.signature.DigestValue, XMLAssinado());
}

void Conhecimento::EnvioRecusado(int status)
{
    if (status != duplicidade) EnviosSemResposta::esquecer(m_componente, NumID(), CTe.signature.DigestValue);
}

bool Conhecimento::digestConfere(const TProtCTe &protocolo) const
{
    const QString &digest = CTe.signature.DigestValue;
    return digest.isEmpty() || protocolo.digVal.isEmpty() ||
           digest.compare(protocolo.digVal, Qt::CaseInsensitive) == 0;
}

void Conhecimento::ReceberProtocolo(const TProtCTe &protocolo, const QString &texto, const QString &versao)
{
    const QString chave = NumID();
    if (!digestConfere(protocolo)) {
        const QString enviado = EnviosSemResposta::texto(m_componente, chave, protocolo.digVal);
        if (!enviado.isEmpty()) {
            LerXML(enviado);
            Message::warning(QStringLiteral("O CT-e %1 já tinha sido autorizado no envio anterior, cuja resposta não "
                                            "chegou.\nVale o documento daquele envio: o que foi alterado depois não "
                                            "está nele.")
                                 .arg(CTe.ide.nCT));
        } else if (m_componente.Configuracoes.Geral.ValidarDigest) {
            throw EBrCTeException(u"DigestValue do documento " + chave + u" não confere.");
        }
    }
    CTe.procCTe = protocolo;
    const bool definitivo = Processado() || TBrCTe::cStatCancelado(cStat());
    if (!definitivo) return EnvioRecusado(cStat());
    if (!texto.isEmpty()) {
        TProcCTe processado;
        processado.XML_CTe =
            DocumentoComNamespace(XMLAssinado(), elementoDo(CTe.ide.modelo), espacoDeNomes.toString());
        processado.XML_prot = texto;
        processado.Versao = versao;
        processado.GerarXML();
        setXMLOriginal(processado.Gerador.ArquivoFormatoXML);
        gravarProcessado();
    }
    EnviosSemResposta::esquecer(m_componente, chave);
}

void Conhecimento::gravarProcessado()
{
    const TArquivosConf &arquivos = m_componente.Configuracoes.Arquivos;
    if (!arquivos.Salvar || (arquivos.SalvarApenasDFeProcessados && !Processado())) return;
    const bool existe = !NomeArq.isEmpty() && QFile::exists(Paths::real(NomeArq));
    if (existe) m_componente.Gravar(NomeArq, m_xml);
    if (!existe || NomeArq != CalcularNomeArquivoCompleto()) GravarXML();
}

// ---- Files, mail, print --------------------------------------------------------------------------------------------

QString Conhecimento::CalcularNomeArquivoCompleto(const QString &NomeArquivo, const QString &PathArquivo) const
{
    const QString nome = NomeArquivo.isEmpty() ? QString(NumID() + u"-cte.xml") : NomeArquivo;
    if (nome == u"-cte.xml") throw EBrCTeException(QStringLiteral("ID Inválido. Impossível Salvar XML"));
    if (nome.contains(u'/') || nome.contains(u'\\')) return nome;
    QString pasta = PathArquivo;
    if (pasta.isEmpty()) {
        const bool pelaEmissao = m_componente.Configuracoes.Arquivos.EmissaoPathDFe;
        const QDate data = pelaEmissao ? CTe.ide.dhEmi.date() : Clock::today();
        pasta = m_componente.GetPathCTe(data, CTe.emit_.CNPJ, CTe.emit_.IE);
    }
    return pasta.endsWith(u'/') || pasta.endsWith(u'\\') ? QString(pasta + nome) : QString(pasta + u'/' + nome);
}

bool Conhecimento::GravarXML(const QString &NomeArquivo, const QString &PathArquivo)
{
    if (m_xml.isEmpty()) GerarXML();
    NomeArq = CalcularNomeArquivoCompleto(NomeArquivo, PathArquivo);
    return m_componente.Gravar(NomeArq, m_xml);
}

void Conhecimento::EnviarEmail(TEmailDFe email, bool EnviaPDF)
{
    if (m_xml.isEmpty()) GerarXML();
    if (EnviaPDF && m_componente.DACTE()) {
        m_componente.DACTE()->ImprimirDACTePDF(&CTe);
        QFile pdf(m_componente.DACTE()->ArquivoPDF());
        if (!pdf.open(QIODevice::ReadOnly)) throw EBrCTeException(pdf.fileName() + u": " + pdf.errorString());
        email.anexos.push_back({NumID() + u"-cte.pdf", pdf.readAll()});
    }
    email.anexos.push_back({NumID() + u"-cte.xml", m_xml.toUtf8()});
    m_componente.EnviarEmail(std::move(email));
}

void Conhecimento::Imprimir() { impressor(m_componente).ImprimirDACTe(&CTe); }

// ---- All of them ---------------------------------------------------------------------------------------------------

TModeloCTe TConhecimentos::Modelo() const
{
    return m_itens.empty() ? m_componente.Configuracoes.ModeloDF
                           : CodigoParaTModeloCTe(QString::number(m_itens.front()->CTe.ide.modelo));
}

Conhecimento *TConhecimentos::PelaChave(const QString &chave) const
{
    const QString digitos = SoNumeros(chave);
    for (const auto &conhecimento : m_itens)
        if (conhecimento->NumID() == digitos) return conhecimento.get();
    return nullptr;
}

std::vector<Conhecimento *> TConhecimentos::SemAutorizacao() const
{
    std::vector<Conhecimento *> estes;
    for (const auto &conhecimento : m_itens)
        if (!conhecimento->Confirmado()) estes.push_back(conhecimento.get());
    return estes;
}

void TConhecimentos::GerarCTe()
{
    for (const auto &conhecimento : m_itens) conhecimento->GerarXML();
}

void TConhecimentos::Assinar()
{
    for (const auto &conhecimento : m_itens) conhecimento->Assinar();
}

void TConhecimentos::Validar()
{
    for (const auto &conhecimento : m_itens) conhecimento->Validar();
}

void TConhecimentos::Imprimir() { impressor(m_componente).ImprimirDACTe(); }
void TConhecimentos::ImprimirPDF() { impressor(m_componente).ImprimirDACTePDF(); }

bool TConhecimentos::LoadFromFile(const QString &CaminhoArquivo, bool AGerarCTe)
{
    TLeitor arquivo;
    arquivo.CarregarArquivo(CaminhoArquivo);
    const size_t antes = Count();
    const bool carregado = LoadFromString(arquivo.Arquivo, AGerarCTe);
    for (size_t i = antes; i < Count(); ++i) m_itens[i]->NomeArq = Paths::real(CaminhoArquivo);
    return carregado;
}

bool TConhecimentos::LoadFromString(const QString &AXMLString, bool AGerarCTe)
{
    const int modelo = AXMLString.contains("</CTeOS>") ? 67 : AXMLString.contains("</GTVe>") ? 64 : 57;
    const QString elemento = elementoDo(modelo);
    const QString inicio = u'<' + elemento, fim = u"</" + elemento + u'>';
    for (qsizetype de = 0, ate; (ate = AXMLString.indexOf(fim, de)) >= 0; de = ate) {
        ate += fim.size();
        // Its protocol belongs to it when that comes before the next document.
        const qsizetype proximo = AXMLString.indexOf(inicio, ate);
        for (const char *processado :
             {"</cteProc>", "</procCTe>", "</cteOSProc>", "</procCTeOS>", "</GTVeProc>", "</procGTVe>"})
            if (const qsizetype onde = AXMLString.indexOf(QLatin1String(processado), ate);
                onde >= 0 && (proximo < 0 || onde < proximo))
                ate = onde + qsizetype(qstrlen(processado));
        Conhecimento &novo = Add();
        novo.LerXML(AXMLString.mid(de, ate - de).trimmed());
        if (AGerarCTe) novo.GerarXML();
    }
    return Count() > 0;
}

} // namespace cte
