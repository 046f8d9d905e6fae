#include "dfe/emissao/documento.h"

#include "base/clock.h"
#include "base/message.h"
#include "base/paths.h"
#include "base/rotinas.h"
#include "dfe/arvorexml.h"
#include "dfe/chave.h"
#include "dfe/documentoxml.h"
#include "dfe/emissao/emissor.h"

#include <QFile>

#include <set>

namespace {

QString grupoDe(const QString &xml, const QString &nome)
{
    TLeitor leitor;
    leitor.Arquivo = xml;
    return leitor.rExtrai(1, nome);
}

TProtDFe protocoloDe(const QString &xml, const TFamiliaDFe &familia)
{
    TLeitor leitor;
    leitor.Arquivo = xml;
    TProtDFe protocolo;
    protocolo.ler(leitor, familia.nome);
    return protocolo;
}

// Whether anything stands beside or around the first document of a text: another one, an event, a batch.
bool temMaisQueUmDocumento(const QString &xml, const TFamiliaDFe &familia)
{
    const QStringList documentos = SepararDocumentos(xml, familia);
    if (documentos.isEmpty()) return false;
    const qsizetype inicio = ProximaMarca(xml).inicio;
    return !QStringView(xml).sliced(inicio).startsWith(documentos.first())
           || ProximaMarca(xml, inicio + documentos.first().size());
}

QString comOutraEmissao(const QString &chave, int tpEmis)
{
    const QString digitos = chave.left(34) + QString::number(tpEmis) + chave.mid(35, 8);
    return digitos + QString::number(DigitoChaveModulo11(digitos));
}

// The sending that a protocol answers. Without a digest that is only known when all had the same text.
const TEnvioSemResposta *enviadoPara(const TProtDFe &protocolo, const std::vector<TEnvioSemResposta> &envios)
{
    const TEnvioSemResposta *achado = nullptr;
    std::set<QString> textos;
    for (const TEnvioSemResposta &envio : envios) {
        if (envio.chave() != protocolo.chDFe) continue;
        if (!protocolo.digVal.isEmpty() && !envio.temDigest(protocolo.digVal)) continue;
        textos.insert(envio.digest());
        achado = &envio;
    }
    return textos.size() == 1 ? achado : nullptr;
}

} // namespace

const TFamiliaDFe &TDocumentoEmitido::familia() const { return m_componente.Familia(); }
const QString &TDocumentoEmitido::elemento() const { return familia().modelo(identificacao().modelo).elemento; }
QString TDocumentoEmitido::NumID() const { return SoNumeros(identificacao().Id); }

QString TDocumentoEmitido::semProtocolo(const QString &xml) const
{
    return DocumentoComNamespace(xml, elemento(), familia().espaco);
}

// ---- Text ----------------------------------------------------------------------------------------------------------

void TDocumentoEmitido::configurar(TGeradorOpcoes &gerador, OpcoesDocumento &opcoes, int &IdCSRT, QString &CSRT) const
{
    const TConfiguracoes &conf = m_componente.Configuracoes;
    gerador.FormatoAlerta = conf.Geral.FormatoAlerta();
    gerador.RetirarAcentos = conf.Geral.RetirarAcentos;
    gerador.RetirarEspacos = conf.Geral.RetirarEspacos;
    gerador.IdentarXML = conf.Geral.IdentarXML;
    opcoes.NormatizarMunicipios = conf.Arquivos.NormatizarMunicipios;
    IdCSRT = conf.RespTec.IdCSRT;
    CSRT = conf.RespTec.CSRT.texto();
    ConfFusoHorario() = conf.WebServices.TimeZoneConf;
}

const QString &TDocumentoEmitido::GerarXML()
{
    const QString antes = identificacao().Id, &conteudo = familia().assinado;
    QString texto = escrever();
    if (!assinatura().DigestValue.isEmpty() && !m_xml.isEmpty()
        && grupoDe(texto, conteudo) != grupoDe(m_xml, conteudo)) {
        esquecerAssinatura();
        texto = escrever();
    }
    setXMLOriginal(texto);
    if (identificacao().Id != antes) seguirAChave();
    return m_xml;
}

// With all that was given for what it signed.
void TDocumentoEmitido::esquecerAssinatura()
{
    protocolo() = {};
    assinatura() = {};
    suplemento({});
}

void TDocumentoEmitido::seguirAChave()
{
    if (!NomeArq.isEmpty()) NomeArq = CalcularNomeArquivoCompleto({}, NomeArq.left(NomeArq.lastIndexOf(u'/') + 1));
}

void TDocumentoEmitido::Assinar()
{
    if (Definitivo() && XmlAssinado(m_xml)) return;
    TDFeSSL &ssl = m_componente.SSL;
    if (!ssl.AntesDeAssinar) ssl.ValidarCNPJCertificado(identificacao().CNPJ);
    esquecerAssinatura();
    QString assinado = ssl.Assinar(GerarXML(), elemento(), familia().assinado);
    const QString fim = u"</" + familia().assinado + u'>';
    const qsizetype depois = assinado.lastIndexOf(fim) + fim.size();
    TLeitor resto;
    resto.Grupo = assinado.mid(depois);
    assinatura().ler(resto);

    // What was signed stays to the letter; the QR code is put in behind it.
    const Identificacao eu = identificacao();
    const QString qrCode = suplemento(m_componente.GetURLQRCode(eu.cUF, eu.tpAmb, eu.tpEmis, eu.Id));
    setXMLOriginal(assinado.insert(depois, qrCode));

    const TArquivosConf &arquivos = m_componente.Configuracoes.Arquivos;
    if (!arquivos.Salvar) return;
    if (const QString autorizado = autorizadoNosArquivos(); !autorizado.isEmpty()) return voltarA(autorizado);
    if (arquivos.SalvarApenasDFeProcessados) return;
    const QString proprio = arquivoProprio();
    gravar(proprio.isEmpty() ? CalcularNomeArquivoCompleto() : proprio);
}

// Also under the key of another way of issue: the authority that stands in knows nothing of the state's documents.
QString TDocumentoEmitido::autorizadoNosArquivos() const
{
    const QString chave = NumID(), padrao = CalcularNomeArquivoCompleto();
    std::vector<std::pair<QString, QString>> lugares = {{chave, arquivoProprio()}, {chave, padrao}};
    for (int tpEmis = 1; tpEmis <= 9; ++tpEmis) {
        const QString outra = comOutraEmissao(chave, tpEmis), arquivo = QString(padrao).replace(chave, outra);
        if (outra != chave && QFile::exists(arquivo)) lugares.emplace_back(outra, arquivo);
    }
    for (const auto &[esta, arquivo] : lugares)
        if (const QString texto = autorizadoEm(arquivo); protocoloDe(texto, familia()).chDFe == esta) return texto;
    return {};
}

const QString &TDocumentoEmitido::XMLAssinado()
{
    if (!XmlAssinado(m_xml)) Assinar();
    return m_xml;
}

void TDocumentoEmitido::Validar()
{
    const Identificacao eu = identificacao();
    const QString documento = semProtocolo(m_xml);

    // The schema of the document takes anything as the group of its mode of transport, which has one of its own.
    if (const qsizetype onde = documento.indexOf(u"<infModal"); onde >= 0) {
        const QString infModal = documento.mid(onde, documento.indexOf(u"</infModal", onde) - onde);
        const auto &modais = m_componente.Regras().modais;
        const auto dele = std::ranges::find_if(
            modais, [&](const auto &modal) { return infModal.contains(QString(u'<' + modal.elemento + u'>')); });
        if (dele == modais.end()) familia().falhar(falhaEm("do Modal"));
        validar(DocumentoComNamespace(infModal, dele->elemento, familia().espaco),
                m_componente.ArquivoDoSchema(dele->schema, eu.versao), "do Modal");
    }
    validar(documento, m_componente.ArquivoDoSchema(elemento(), eu.versao), "dos dados");
}

QString TDocumentoEmitido::falhaEm(const QString &oQue) const
{
    return QStringLiteral("Falha na validação %1 do %2: %3\r\n")
        .arg(oQue, familia().documento, QString::number(identificacao().numero));
}

void TDocumentoEmitido::validar(const QString &xml, const QString &esquema, const QString &oQue)
{
    QString motivo = elemento() + u" não encontrada no XML";
    if (!xml.isEmpty() && m_componente.SSL.Validar(xml, esquema, motivo)) return;
    m_erro = falhaEm(oQue) + m_alertas;
    m_erroCompleto = m_erro + u"\r\n" + motivo;
    familia().falhar(m_componente.Configuracoes.Geral.ExibirErroSchema ? m_erroCompleto : m_erro);
}

bool TDocumentoEmitido::VerificarAssinatura()
{
    const QString documento = semProtocolo(XMLAssinado());
    QString motivo = elemento() + u" não encontrada no XML";
    if (!documento.isEmpty() && m_componente.SSL.VerificarAssinatura(documento, motivo, familia().assinado))
        return true;
    m_erro = falhaEm("da assinatura") + motivo;
    return false;
}

// ---- What the authority said ---------------------------------------------------------------------------------------

std::vector<TEnvioSemResposta> TDocumentoEmitido::EnviosSemResposta() const
{
    return TEnvioSemResposta::doNumero(m_componente, identificacao().tpAmb, NumID());
}

TEnvioSemResposta TDocumentoEmitido::GuardarEnvio()
{
    const QString &xml = XMLAssinado();
    return TEnvioSemResposta::guardar(m_componente, identificacao().tpAmb, NumID(), assinatura().DigestValue, xml);
}

QDateTime TDocumentoEmitido::AutorizadoEm() const
{
    const QDateTime recebido = RecebidoEm(m_xml);
    return recebido.isValid() ? recebido : protocolo().dhRecbto;
}

bool TDocumentoEmitido::Confere(const TProtDFe &protocolo)
{
    const QString &digest = assinatura().DigestValue;
    if (SoNumeros(protocolo.chDFe) != NumID()) return false;
    if (protocolo.digVal.isEmpty()) { // it answers one of the texts that were sent, if any was
        std::vector<TEnvioSemResposta> envios = EnviosSemResposta();
        std::erase_if(envios, [this](const TEnvioSemResposta &envio) { return envio.chave() != NumID(); });
        const auto este = [&](const TEnvioSemResposta &envio) { return envio.temDigest(digest); };
        if (!envios.empty() && std::ranges::none_of(envios, este)) return false;
    } else if (digest.compare(protocolo.digVal, Qt::CaseInsensitive) != 0) {
        return false;
    }
    QString erro; // a text may have been changed under its signature
    return XmlAssinado(m_xml) && DocumentoXml::assinaturaConfere(semProtocolo(m_xml), familia().assinado, erro);
}

// The text that the authority holds takes the place of this one.
void TDocumentoEmitido::voltarA(const QString &autorizado)
{
    const QString chave = NumID(), digest = assinatura().DigestValue;
    LerXML(autorizado);
    if (NumID() != chave) seguirAChave();
    if (assinatura().DigestValue == digest) return;
    // What was printed in contingency travels with a key that the authority doesn't have.
    const QString papel = "\nSe a carga já saiu com outra chave, o motorista precisa da nova impressão.";
    Message::warning(QStringLiteral("O %1 %2 já tinha sido autorizado num envio anterior, com a chave\n%3\n"
                                    "Vale o documento daquele envio: o que foi alterado depois não está nele.")
                         .arg(familia().sigla, QString::number(identificacao().numero), NumID())
                     + (NumID() == chave ? QString() : papel));
}

bool TDocumentoEmitido::ReceberProtocolo(const TProtDFe &recebido, const QString &texto, const QString &versao)
{
    const std::vector<TEnvioSemResposta> envios = EnviosSemResposta();
    // Also when this one says the same: under a renewed certificate its signature differs from that of the one sent.
    const TEnvioSemResposta *enviado = enviadoPara(recebido, envios);
    const bool confere = Confere(recebido);
    if (!confere && !enviado) return false;
    if (enviado && (!confere || enviado->texto() != m_xml)) voltarA(enviado->texto());
    protocolo() = recebido;
    TProcDFe processado(familia());
    processado.XML_DFe = semProtocolo(m_xml);
    processado.XML_prot = texto;
    processado.Versao = versao;
    if (!processado.GerarXML()) return true; // without the protocol's text the signed one stays, and is asked for again
    setXMLOriginal(processado.Gerador.ArquivoFormatoXML);
    if (!gravarProcessado()) return true;

    // What went to another authority may be authorised there too: its text stays.
    for (const TEnvioSemResposta &envio : envios)
        if (m_componente.AutorizadorDe(envio.chave()) == m_componente.AutorizadorDe(NumID())) envio.esquecer();
    return true;
}

// A file that can't be written doesn't undo the authorisation.
bool TDocumentoEmitido::gravarProcessado()
{
    const TArquivosConf &arquivos = m_componente.Configuracoes.Arquivos;
    if (!arquivos.Salvar || (arquivos.SalvarApenasDFeProcessados && !Definitivo())) return true;
    const QString oQue = QStringLiteral("O %1 %2 tem o protocolo %3, mas o seu arquivo não foi gravado.")
                             .arg(familia().sigla, QString::number(identificacao().numero), protocolo().nProt);
    return m_componente.SemDesfazer(oQue, [this] {
        const QString proprio = arquivoProprio();
        const bool existe = !proprio.isEmpty() && QFile::exists(Paths::real(proprio));
        if (existe && !gravar(proprio)) return false;
        return (existe && proprio == CalcularNomeArquivoCompleto()) || GravarXML();
    });
}

// ---- Files, mail, print --------------------------------------------------------------------------------------------

QString TDocumentoEmitido::CalcularNomeArquivoCompleto(const QString &NomeArquivo, const QString &PathArquivo) const
{
    if (NomeArquivo.isEmpty() && NumID().isEmpty()) familia().falhar("ID inválido. Impossível salvar o XML.");
    const QString nome = NomeArquivo.isEmpty() ? familia().arquivo(NumID()) : NomeArquivo;
    if (nome.contains(u'/') || nome.contains(u'\\')) return nome;
    QString pasta = PathArquivo;
    if (pasta.isEmpty()) {
        const Identificacao eu = identificacao();
        const bool pelaEmissao = m_componente.Configuracoes.Arquivos.EmissaoPathDFe;
        pasta = m_componente.GetPathDFe(pelaEmissao ? eu.emissao : Clock::today(), eu.CNPJ, eu.IE);
    }
    return pasta.endsWith(u'/') || pasta.endsWith(u'\\') ? QString(pasta + nome) : QString(pasta + u'/' + nome);
}

QString TDocumentoEmitido::arquivoProprio() const
{
    if (NomeArq.isEmpty() || !QFile::exists(Paths::real(NomeArq))) return NomeArq;
    return temMaisQueUmDocumento(TextoDoArquivo(NomeArq), familia()) ? QString() : NomeArq;
}

// The text of a file that has a final protocol. One of the tests' environment gives way to a real document, and a
// damaged one to any.
QString TDocumentoEmitido::autorizadoEm(const QString &arquivo) const
{
    if (arquivo.isEmpty() || !QFile::exists(Paths::real(arquivo))) return {};
    const QString texto = TextoDoArquivo(arquivo);
    const TProtDFe guardado = protocoloDe(texto, familia());
    const bool soDeTeste = guardado.tpAmb == TdfeTipoAmbiente::taHomologacao && guardado.tpAmb != identificacao().tpAmb;
    return guardado.Definitivo() && !soDeTeste && XmlInteiro(texto) ? texto : QString();
}

bool TDocumentoEmitido::gravar(const QString &arquivo)
{
    const QString autorizado = autorizadoEm(arquivo);
    const bool pode = autorizado.isEmpty()
                      || (protocoloDe(m_xml, familia()).Definitivo()
                          && grupoDe(m_xml, familia().assinado) == grupoDe(autorizado, familia().assinado));
    if (!pode) familia().falhar(u"O arquivo " + arquivo + u" guarda um documento com protocolo e não é substituído.");
    if (arquivo == NomeArq && arquivoProprio().isEmpty())
        familia().falhar(u"O arquivo " + arquivo + u" guarda outros documentos e não é substituído.");
    return m_componente.Gravar(arquivo, m_xml);
}

bool TDocumentoEmitido::GravarXML(const QString &NomeArquivo, const QString &PathArquivo)
{
    if (m_xml.isEmpty()) GerarXML();
    const QString arquivo = CalcularNomeArquivoCompleto(NomeArquivo, PathArquivo);
    const bool gravado = gravar(arquivo);
    NomeArq = arquivo;
    return gravado;
}

bool TDocumentoEmitido::GravarStream(QIODevice &AStream)
{
    if (m_xml.isEmpty()) GerarXML();
    return AStream.write(m_xml.toUtf8()) >= 0;
}

void TDocumentoEmitido::EnviarEmail(TEmailDFe email, bool EnviaPDF)
{
    if (m_xml.isEmpty()) GerarXML();
    if (EnviaPDF && m_componente.Impressor()) {
        ImprimirPDF();
        email.anexos.push_back({familia().arquivo(NumID(), "pdf"), m_componente.UltimoPDF()});
    }
    email.anexos.push_back({familia().arquivo(NumID()), m_xml.toUtf8()});
    m_componente.EnviarEmail(std::move(email));
}

void TDocumentoEmitido::Imprimir() { m_componente.Imprimir(this, false); }
void TDocumentoEmitido::ImprimirPDF() { m_componente.Imprimir(this, true); }
