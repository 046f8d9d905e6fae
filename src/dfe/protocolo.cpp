#include "dfe/protocolo.h"

#include "base/paths.h"
#include "base/rotinas.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/familia.h"
#include "dfe/leitor.h"

#include <QFileInfo>

namespace {

// What stands between `inicio` and the next `fim`; empty when either is missing.
QString entre(const QString &texto, QStringView inicio, QStringView fim)
{
    const qsizetype de = texto.indexOf(inicio);
    const qsizetype ate = de < 0 ? -1 : texto.indexOf(fim, de + inicio.size());
    return ate < 0 ? QString() : texto.mid(de + inicio.size(), ate - de - inicio.size());
}

QString elemento(QStringView nome, const QString &texto)
{
    return u'<' + nome + u'>' + LimparTextoParaXML(false, texto, false) + u"</" + nome + u'>';
}

QString inicioDoProtocolo(QStringView familia, QStringView versao, const QString &id)
{
    const QString atributo = id.isEmpty() ? id : QString(u" Id=\"" + id.toHtmlEscaped() + u'"');
    return u"<prot" + familia + u" versao=\"" + versao + u"\"><infProt" + atributo + u'>';
}

bool existe(const QString &caminho) { return QFileInfo::exists(Paths::real(caminho)) && !caminho.isEmpty(); }

} // namespace

// ---- The protocol --------------------------------------------------------------------------------------------------

bool TProtDFe::ler(TLeitor &leitor, QStringView familia)
{
    if (leitor.rExtrai(1, QString(u"prot" + familia)).isEmpty()) return false;
    lerCampos(leitor, familia);
    return true;
}

void TProtDFe::lerDe(const QString &chave, TLeitor &leitor, QStringView familia)
{
    if (ler(leitor, familia) && !chDFe.isEmpty() && SoNumeros(chDFe) != SoNumeros(chave)) *this = {};
}

void TProtDFe::lerCampos(const TLeitor &leitor, QStringView familia)
{
    leitor.ler("tpAmb", tpAmb);
    leitor.ler("verAplic", verAplic);
    leitor.ler(QString(u"ch" + familia), chDFe);
    leitor.ler("dhRecbto", dhRecbto);
    leitor.ler("nProt", nProt);
    leitor.ler("digVal", digVal);
    leitor.ler("cStat", cStat);
    leitor.ler("xMotivo", xMotivo);
    leitor.ler("cMsg", cMsg);
    leitor.ler("xMsg", xMsg);
    Id = leitor.rAtributo("Id");
}

QString TProtDFe::xml(QStringView familia, QStringView versao, const QString &dhRecbto) const
{
    QString texto = inicioDoProtocolo(familia, versao, Id) + elemento(u"tpAmb", TpAmbParaCodigo(tpAmb))
                    + elemento(u"verAplic", verAplic) + elemento(QString(u"ch" + familia), chDFe)
                    + elemento(u"dhRecbto", dhRecbto) + elemento(u"nProt", nProt) + elemento(u"digVal", digVal)
                    + elemento(u"cStat", QString::number(cStat)) + elemento(u"xMotivo", xMotivo) + u"</infProt>";
    if (cMsg > 0 || !xMsg.isEmpty())
        texto += u"<infFisco>" + elemento(u"cMsg", QString::number(cMsg)) + elemento(u"xMsg", xMsg) + u"</infFisco>";
    return texto + u"</prot" + familia + u'>';
}

QDateTime RecebidoEm(const QString &texto)
{
    TLeitor leitor;
    leitor.Arquivo = texto;
    if (leitor.rExtrai(1, "infProt").isEmpty()) return {};
    return QDateTime::fromString(leitor.rCampo(tcStr, "dhRecbto").toString(), Qt::ISODate).toLocalTime();
}

// ---- The document with its protocol --------------------------------------------------------------------------------

bool TProcDFe::GerarXML()
{
    Gerador.ListaDeAlertas.clear();
    if (XML_DFe.isEmpty() && XML_prot.isEmpty()) reunirArquivos();
    if (!Gerador.ListaDeAlertas.isEmpty()) return false;

    chDFe = chaveDe(XML_DFe);
    const auto &[modelo, nome, raiz] = m_familia.modelo(ModeloDaChave(chDFe).toInt());
    // From the element's own start tag on: a declaration or an earlier protocol stays behind.
    const QString inicio = u'<' + nome + u" xmlns", fim = u"</" + nome + u'>';
    const QString documento = entre(XML_DFe, inicio, fim);
    const QString falta = QStringLiteral("Nenhum valor informado");
    if (documento.isEmpty()) Gerador.wAlerta("XR04", m_familia.nome, m_familia.nome, falta);
    if (XML_prot.isEmpty()) Gerador.wAlerta("XR06", "PROTOCOLO", "PROTOCOLO", falta);
    if (!Gerador.ListaDeAlertas.isEmpty()) return false;

    Gerador.ArquivoFormatoXML.clear();
    Gerador.wGrupo("?xml version=\"1.0\" encoding=\"UTF-8\"?", {}, false);
    Gerador.wGrupo(raiz + u" versao=\"" + Versao + u"\" xmlns=\"" + m_familia.espaco + u'"');
    Gerador.wTexto(inicio + documento + fim);
    Gerador.wTexto(XML_prot);
    Gerador.wGrupo(u'/' + raiz);
    return true;
}

QString TProcDFe::chaveDe(const QString &documento) const
{
    return entre(documento, QString(u"Id=\"" + m_familia.nome), u"\"").trimmed();
}

void TProcDFe::reunirArquivos()
{
    const auto alerta = [this](const char *id, QAnyStringView tag, const char *mensagem) {
        Gerador.wAlerta(id, tag, tag, QString::fromUtf8(mensagem));
    };
    TLeitor documento;
    if (existe(PathDFe)) documento.CarregarArquivo(PathDFe);
    else alerta("XR04", m_familia.nome, "Arquivo não encontrado");
    chDFe = chaveDe(documento.Arquivo);
    if (chDFe.isEmpty())
        Gerador.wAlerta("XR01", QString(u"ID/" + m_familia.nome), QString(u"Número da chave do " + m_familia.sigla),
                        "Nenhum valor informado");

    QString protocolo;
    const bool comRecibo = !PathRetConsReciDFe.isEmpty(), comSituacao = !PathRetConsSitDFe.isEmpty();
    if (comRecibo && !comSituacao) {
        if (existe(PathRetConsReciDFe)) protocolo = protocoloDoRecibo();
        else alerta("XR06", "PROTOCOLO", "Arquivo não encontrado");
    } else if (comSituacao && !comRecibo) {
        if (existe(PathRetConsSitDFe)) protocolo = protocoloDaSituacao();
        else alerta("XR06", "SITUAÇÃO", "Arquivo não encontrado");
    } else if (!comRecibo && !chDFe.isEmpty()) {
        protocolo = xml(m_familia.nome, Versao, DataHoraParaTextoXML(dhRecbto));
    } else {
        alerta("XR06", "RECIBO/SITUAÇÃO", "Arquivo não encontrado");
    }
    XML_DFe = documento.Arquivo;
    XML_prot = protocolo;
}

// A receipt answers for a whole batch: the protocol of this document is one of several.
QString TProcDFe::protocoloDoRecibo()
{
    TLeitor resposta;
    resposta.CarregarArquivo(PathRetConsReciDFe);
    const QStringList antes = Gerador.ListaDeAlertas;
    for (int item = 1;; ++item) {
        const QString protocolo = resposta.rExtrai(1, QString(u"prot" + m_familia.nome), {}, item);
        if (protocolo.isEmpty()) return {};
        QString chave;
        resposta.ler(QString(u"ch" + m_familia.nome), chave);
        if (chave == chDFe) resposta.ler("nProt", nProt);
        if (chave == chDFe && !nProt.isEmpty()) {
            Gerador.ListaDeAlertas = antes;
            return protocolo;
        }
        Gerador.wAlerta("XR01", QString(u"PROTOCOLO/" + m_familia.nome), "Número do protocolo",
                        "Nenhum valor informado");
    }
}

// A cancelled document answers with its cancellation in place of its authorisation.
QString TProcDFe::protocoloDaSituacao()
{
    TLeitor resposta;
    resposta.CarregarArquivo(PathRetConsSitDFe);
    const bool cancelado = entre(resposta.Arquivo, u"<cStat>", u"</cStat>").trimmed() == u"101";
    if (cancelado && !resposta.rExtrai(1, "infCanc").isEmpty()) lerCampos(resposta, m_familia.nome);
    else if (!ler(resposta, m_familia.nome)) return {};
    QString quando; // as it stands there, with its time zone
    resposta.ler("dhRecbto", quando);
    return xml(m_familia.nome, Versao, quando);
}
