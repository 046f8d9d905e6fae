#include "dfe/documentoxml.h"

#include "base/paths.h"
#include "dfe/arvorexml.h"
#include "dfe/certificado.h"
#include "dfe/excecao.h"
#include "dfe/leitor.h"

#include <QFile>
#include <QHash>

#include <libxml/c14n.h>
#include <libxml/parser.h>
#include <libxml/xmlschemas.h>

#include <mutex>

// ---- Text ---------------------------------------------------------------------------------------------------------

bool XmlInteiro(const QString &xml)
try {
    return !ArvoreXml(xml).filhos().empty();
} catch (const EBrDFeException &) {
    return false;
}

bool XmlAssinado(QStringView xml)
{
    for (MarcaXml marca; (marca = ProximaMarca(xml, marca.fim));)
        if (marca.nome.size() == 9 && marca.nome.compare(u"signature", Qt::CaseInsensitive) == 0) return true;
    return false;
}

bool DeclaraUtf8(QStringView xml)
{
    const QStringView inicio = xml.left(50);
    const qsizetype onde = inicio.indexOf(u"encoding", 0, Qt::CaseInsensitive);
    return onde >= 0 && inicio.indexOf(u"utf-8", onde, Qt::CaseInsensitive) >= 0;
}

QStringView SemDeclaracao(QStringView xml)
{
    const qsizetype fim = xml.trimmed().startsWith(u"<?xml") ? xml.indexOf(u"?>") : -1;
    return fim < 0 ? xml : xml.sliced(fim + 2);
}

namespace {

// Where "<name" begins; no other character may continue the name.
qsizetype inicioDoElemento(QStringView xml, QStringView nome, qsizetype de = 0)
{
    const QString marca = u'<' + nome;
    for (qsizetype onde = xml.indexOf(marca, de); onde >= 0; onde = xml.indexOf(marca, onde + 1)) {
        const qsizetype fim = onde + marca.size();
        if (fim < xml.size() && QStringView(u"> /\t\r\n").contains(xml[fim])) return onde;
    }
    return -1;
}

} // namespace

QString ComDeclaracaoUtf8(const QString &xml)
{
    if (DeclaraUtf8(xml)) return xml;
    return QStringLiteral("<?xml version=\"1.0\" encoding=\"UTF-8\"?>") + SemDeclaracao(xml);
}

QString URIDaAssinatura(const QString &xml, const QString &docElement, const QString &IdAttr)
{
    const qsizetype de = docElement.isEmpty() ? 0 : std::max<qsizetype>(0, inicioDoElemento(xml, docElement));
    const qsizetype atributo = xml.indexOf((IdAttr.isEmpty() ? QStringLiteral("Id") : IdAttr) + u'=', de);
    if (atributo < 0) return {};
    const qsizetype abre = xml.indexOf(u'"', atributo);
    if (abre < 0) throw EBrDFeException(QStringLiteral("Não encontrei o início do URI: falta a aspa inicial"));
    const qsizetype fecha = xml.indexOf(u'"', abre + 1);
    if (fecha < 0) throw EBrDFeException(QStringLiteral("Não encontrei o fim do URI: falta a aspa final"));
    return xml.mid(abre + 1, fecha - abre - 1);
}

QString DocumentoComNamespace(const QString &xml, const QString &elemento, const QString &ns)
{
    const QString fim = u"</" + elemento + u'>';
    const QString declaracao = xml.left(xml.size() - SemDeclaracao(xml).size());
    if (const qsizetype onde = xml.indexOf(u'<' + elemento + u" xmlns"); onde >= 0) {
        const qsizetype ate = xml.indexOf(fim, onde);
        return ate < 0 ? QString() : declaracao + xml.mid(onde, ate + fim.size() - onde);
    }
    const qsizetype onde = inicioDoElemento(xml, elemento);
    const qsizetype conteudo = xml.indexOf(u'>', onde) + 1, ate = xml.indexOf(fim, conteudo);
    if (onde < 0 || conteudo == 0 || ate < 0) return {};
    const QString versao = AtributoDaMarca(QStringView(xml).sliced(onde, conteudo - onde), "versao"); // a CT-e OS's
    const QString comVersao = versao.isEmpty() ? versao : QString(u" versao=\"" + versao.toHtmlEscaped() + u'"');
    return declaracao + u'<' + elemento + u" xmlns=\"" + ns + u'"' + comVersao + u'>'
           + xml.mid(conteudo, ate - conteudo) + fim;
}

// ---- Documents ----------------------------------------------------------------------------------------------------

namespace {

const QByteArray espacoDaAssinatura = "http://www.w3.org/2000/09/xmldsig#";

void iniciar()
{
    static const bool pronta = [] {
        xmlInitParser();
        xmlSetExternalEntityLoader(xmlNoNetExternalEntityLoader);
        return true;
    }();
    Q_UNUSED(pronta)
}

using Documento = std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)>;

QString erroDaBiblioteca(const QString &prefixo, const xmlError *erro)
{
    if (!erro || erro->code == XML_ERR_OK) return prefixo;
    return prefixo + u" --> " + QString::number(erro->code) + u" - " + QString::fromUtf8(erro->message);
}

// Fiscal documents have no document type; one that has could hide entities of any size in it.
Documento interpretar(const QByteArray &utf8, QString &erro)
{
    iniciar();
    const std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> leitor(xmlNewParserCtxt(), xmlFreeParserCtxt);
    constexpr int opcoes = XML_PARSE_NONET | XML_PARSE_NOERROR | XML_PARSE_NOWARNING | XML_PARSE_COMPACT;
    Documento documento(xmlCtxtReadMemory(leitor.get(), utf8.constData(), int(utf8.size()), nullptr, "UTF-8", opcoes),
                        xmlFreeDoc);
    if (documento && xmlDocGetRootElement(documento.get()) && !documento->intSubset) return documento;
    erro = erroDaBiblioteca(QStringLiteral("Erro: Falha ao interpretar o XML \"xmlParseDoc\""),
                            xmlCtxtGetLastError(leitor.get()));
    return Documento(nullptr, xmlFreeDoc);
}

// In document order, from the node itself on.
xmlNode *procurar(xmlNode *no, QByteArrayView nome, QByteArrayView espaco = {})
{
    for (; no; no = no->next) {
        if (no->type != XML_ELEMENT_NODE) continue;
        if (nome == reinterpret_cast<const char *>(no->name)
            && (espaco.isEmpty() || (no->ns && espaco == reinterpret_cast<const char *>(no->ns->href))))
            return no;
        if (xmlNode *achado = procurar(no->children, nome, espaco)) return achado;
    }
    return nullptr;
}

// For xmlC14NExecute: whether a node is the element or stands in it.
int contem(void *elemento, xmlNode *no, xmlNode *pai)
{
    while (no != elemento && pai) no = std::exchange(pai, pai->parent);
    return no == elemento;
}

// The canonical form of one element, with the namespaces that it inherits; of the whole document without one.
QByteArray canonico(xmlDoc *documento, xmlNode *elemento)
{
    const std::unique_ptr<xmlOutputBuffer, decltype(&xmlOutputBufferClose)> texto(xmlAllocOutputBuffer(nullptr),
                                                                                  xmlOutputBufferClose);
    if (xmlC14NExecute(documento, elemento ? contem : nullptr, elemento, XML_C14N_1_0, nullptr, 0, texto.get()) < 0)
        throw EBrDFeException(QStringLiteral("Erro ao aplicar transformação C14N"));
    return QByteArray(reinterpret_cast<const char *>(xmlOutputBufferGetContent(texto.get())),
                      qsizetype(xmlOutputBufferGetSize(texto.get())));
}

// Declarations with a prefix, in the order in which the canonical form writes them.
QString espacosComPrefixo(xmlDoc *documento, xmlNode *elemento)
{
    QStringList espacos;
    const std::unique_ptr<xmlNs *, decltype(xmlFree)> lista(xmlGetNsList(documento, elemento), xmlFree);
    for (xmlNs **ns = lista.get(); ns && *ns; ++ns)
        if ((*ns)->prefix)
            espacos << QStringLiteral(" xmlns:%1=\"%2\"")
                           .arg(QString::fromUtf8(reinterpret_cast<const char *>((*ns)->prefix)),
                                QString::fromUtf8(reinterpret_cast<const char *>((*ns)->href)));
    espacos.sort();
    return espacos.join(QString());
}

// What an element is signed as: its canonical form, and the prefixed namespaces that a signature beside it inherits.
struct Assinavel
{
    QByteArray canonico;
    QString espacos;
};

Assinavel assinavel(const QString &xml, const QString &docElement, const QString &infElement)
{
    QString erro;
    const Documento documento = interpretar(xml.toUtf8(), erro);
    if (!documento) throw EBrDFeException(erro);
    xmlNode *raiz = xmlDocGetRootElement(documento.get());
    xmlNode *pai = docElement.isEmpty() ? raiz : procurar(raiz, docElement.toUtf8());
    if (!pai) throw EBrDFeException(QStringLiteral("Nenhum elemento encontrado"));
    xmlNode *elemento = infElement.isEmpty() ? nullptr : procurar(raiz, infElement.toUtf8());
    if (!elemento && !infElement.isEmpty())
        throw EBrDFeException(QStringLiteral("Erro: Falha ao localizar o nó de Assinatura"));
    return {canonico(documento.get(), elemento), espacosComPrefixo(documento.get(), pai)};
}

} // namespace

QString DocumentoXml::assinar(const QString &original, const QString &docElement, const QString &infElement,
                              TSSLDgst digest, const Certificado &certificado, const QString &IdSignature,
                              const QString &IdAttr)
{
    const auto exigir = [](bool certo, const char *mensagem) {
        if (!certo) throw EBrDFeException(QString::fromUtf8(mensagem));
    };
    // What is signed must be what is sent: the line breaks go first.
    QString xml = DeclaraUtf8(original) ? original : SemDeclaracao(original).toString();
    xml.remove(u'\n').remove(u'\r');

    TSignature assinatura;
    assinatura.URI = URIDaAssinatura(xml, docElement, IdAttr);
    assinatura.Digest = digest;
    const bool inteiro = assinatura.URI.isEmpty();
    if (!inteiro) assinatura.URI.prepend(u'#');

    const QString fimInf = u"</" + infElement + u'>';
    const qsizetype inf = inteiro ? 0 : xml.indexOf(fimInf, std::max<qsizetype>(0, inicioDoElemento(xml, infElement)));
    exigir(inf >= 0, "Erro: Falha ao localizar o nó de Assinatura");
    const auto fimDoc = [&] {
        return docElement.isEmpty() || inteiro ? xml.lastIndexOf(u"</" + docElement)
                                               : xml.indexOf(u"</" + docElement + u'>', inf);
    };
    const QString fimAssinatura = QStringLiteral("</Signature>");
    if (const qsizetype velha = inicioDoElemento(xml, u"Signature", inf); velha >= 0 && velha < fimDoc())
        xml.remove(velha, xml.indexOf(fimAssinatura, velha) + fimAssinatura.size() - velha);
    const qsizetype lugar = fimDoc();
    exigir(lugar >= 0, "Nenhum elemento encontrado");

    const auto [canonico, espacos] = assinavel(xml, docElement, inteiro ? QString() : infElement);
    const auto base64 = [](const QByteArray &bytes) { return QString::fromLatin1(bytes.toBase64()); };
    assinatura.DigestValue = base64(Digest::calcular(canonico, digest));
    assinatura.SignatureValue = base64(certificado.assinar(assinatura.SignedInfoCanonico(espacos).toUtf8(), digest));
    assinatura.X509Certificate = certificado.dados().DERBase64;
    return xml.insert(lugar, assinatura.XML(IdSignature));
}

bool DocumentoXml::assinaturaConfere(const QString &xml, const QString &infElement, QString &erro)
{
    erro.clear();
    const Documento documento = interpretar(SemDeclaracao(xml).toUtf8(), erro);
    if (!documento) return false;
    xmlNode *raiz = xmlDocGetRootElement(documento.get());
    xmlNode *assinado = procurar(raiz, infElement.toUtf8());
    xmlNode *elemento = assinado ? procurar(assinado, "Signature", espacoDaAssinatura) : nullptr; // among its brothers
    if (!elemento) elemento = procurar(raiz, "Signature", espacoDaAssinatura);
    if (!elemento || !assinado) {
        erro = QStringLiteral("Erro: Falha ao localizar o nó de Assinatura");
        return false;
    }

    // The values are read as text, out of the signature alone.
    const std::unique_ptr<xmlBuffer, decltype(&xmlBufferFree)> texto(xmlBufferCreate(), xmlBufferFree);
    xmlNodeDump(texto.get(), documento.get(), elemento, 0, 0);
    TLeitor leitor;
    leitor.Grupo = QString::fromUtf8(reinterpret_cast<const char *>(xmlBufferContent(texto.get())));
    TSignature assinatura;
    assinatura.ler(leitor);
    assinatura.Digest = LerAlgoritmoAssinatura(leitor.Grupo);
    const auto bytes = [](const QString &base64) { return QByteArray::fromBase64(base64.toLatin1()); };
    const bool inteiro = assinatura.URI.isEmpty();
    xmlNode *info = procurar(elemento->children, "SignedInfo", espacoDaAssinatura);

    const QByteArray assinadoInfo = info ? canonico(documento.get(), info) : QByteArray();
    if (inteiro) {
        xmlUnlinkNode(elemento);
        xmlFreeNode(elemento);
    }
    const QByteArray resumo =
        Digest::calcular(canonico(documento.get(), inteiro ? nullptr : assinado), assinatura.Digest);
    if (resumo != bytes(assinatura.DigestValue)) {
        erro = QStringLiteral("DigestValue não confere. Conteúdo de \"%1\" foi alterado").arg(infElement);
        return false;
    }
    return Certificado(assinatura.X509Certificate)
        .conferir(assinadoInfo, assinatura.Digest, bytes(assinatura.SignatureValue));
}

// ---- Schemas ------------------------------------------------------------------------------------------------------

namespace {

struct Esquema
{
    std::unique_ptr<xmlSchema, decltype(&xmlSchemaFree)> regras{nullptr, xmlSchemaFree};
    std::unique_ptr<xmlSchemaValidCtxt, decltype(&xmlSchemaFreeValidCtxt)> validador{nullptr, xmlSchemaFreeValidCtxt};
    std::mutex emUso;
};

struct Mensagem
{
    QString texto;
    static void guardar(void *mensagem, xmlError *erro)
    {
        static_cast<Mensagem *>(mensagem)->texto = erroDaBiblioteca(QString(), erro);
    }
};

// Read when first needed and then kept: with the files that it includes that takes much longer than to validate by it.
std::shared_ptr<Esquema> esquemaDe(const QString &arquivo, QString &erro)
{
    static std::mutex trava;
    static QHash<QString, std::shared_ptr<Esquema>> conhecidos;
    const std::lock_guard guarda(trava);
    if (const auto conhecido = conhecidos.constFind(arquivo); conhecido != conhecidos.cend()) return *conhecido;

    const QString caminho = Paths::real(arquivo);
    if (!QFile::exists(caminho)) throw EBrDFeException(u"Arquivo \r\n" + arquivo + u"\r\nnão encontrado");
    iniciar();
    Mensagem mensagem;
    const std::unique_ptr<xmlSchemaParserCtxt, decltype(&xmlSchemaFreeParserCtxt)> leitor(
        xmlSchemaNewParserCtxt(QFile::encodeName(caminho).constData()), xmlSchemaFreeParserCtxt);
    xmlSetStructuredErrorFunc(&mensagem, &Mensagem::guardar);
    auto novo = std::make_shared<Esquema>();
    novo->regras.reset(xmlSchemaParse(leitor.get()));
    xmlSetStructuredErrorFunc(nullptr, nullptr);
    if (novo->regras) return conhecidos[arquivo] = novo;
    erro = QStringLiteral("Erro: Schema inválido") + mensagem.texto;
    return nullptr;
}

} // namespace

bool DocumentoXml::validar(const QString &xml, const QString &arquivo, QString &erro)
{
    erro.clear();
    const Documento documento = interpretar(SemDeclaracao(xml).toUtf8(), erro);
    if (!documento) return false;
    const std::shared_ptr<Esquema> esquema = esquemaDe(arquivo, erro);
    if (!esquema) return false;

    const std::lock_guard guarda(esquema->emUso);
    auto &validador = esquema->validador;
    if (!validador) validador.reset(xmlSchemaNewValidCtxt(esquema->regras.get()));
    Mensagem mensagem;
    xmlSchemaSetValidStructuredErrors(validador.get(), &Mensagem::guardar, &mensagem);
    if (xmlSchemaValidateDoc(validador.get(), documento.get()) == 0) return true;
    validador.reset(); // only one that ended well serves again
    erro = mensagem.texto.isEmpty() ? QStringLiteral("Erro indefinido ao validar o documento com o schema.")
                                    : mensagem.texto;
    return false;
}
