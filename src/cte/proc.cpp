#include "cte/proc.h"

#include "base/paths.h"
#include "cte/conversao.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/leitor.h"

#include <QFileInfo>

namespace cte {

namespace {

// What stands between `inicio` and the next `fim`; empty when either is missing.
QString entre(const QString &texto, QStringView inicio, QStringView fim)
{
    const qsizetype de = texto.indexOf(inicio);
    const qsizetype ate = de < 0 ? -1 : texto.indexOf(fim, de + inicio.size());
    return ate < 0 ? QString() : texto.mid(de + inicio.size(), ate - de - inicio.size());
}

QString chaveDoTexto(const QString &documento) { return entre(documento, u"Id=\"CTe", u"\""); }

QString elemento(QStringView nome, const QString &texto)
{
    return u'<' + nome + u'>' + LimparTextoParaXML(false, texto, false) + u"</" + nome + u'>';
}

QString inicioDoProtocolo(QStringView versao, const QString &id)
{
    return u"<protCTe versao=\"" + versao + u"\"><infProt" + (id.isEmpty() ? id : u" Id=\"" + id + u'"') + u'>';
}

bool existe(const QString &caminho) { return QFileInfo::exists(Paths::real(caminho)) && !caminho.isEmpty(); }

} // namespace

const TFamiliaDFe &familia()
{
    static const TFamiliaDFe cte = {
        .nome = "CTe",
        .sigla = "CT-e",
        .documento = "Conhecimento",
        .impresso = "DACTE",
        .espaco = espacoDeNomes.toString(),
        .assinado = "infCte",
        .modelos = {{57, "CTe", "cteProc"}, {64, "GTVe", "GTVeProc"}, {67, "CTeOS", "cteOSProc"}},
        .lerEvento = CodigoParaTpEventoCTe,
        .erro = TFamiliaDFe::erroDoTipo<EBrCTeException>};
    return cte;
}

// ---- The protocol --------------------------------------------------------------------------------------------------

bool TProtCTe::ler(TLeitor &leitor, const char *grupo)
{
    if (leitor.rExtrai(1, grupo).isEmpty()) return false;
    leitor.ler("tpAmb", tpAmb);
    leitor.ler("verAplic", verAplic);
    leitor.ler("chCTe", chCTe);
    leitor.ler("dhRecbto", dhRecbto);
    leitor.ler("nProt", nProt);
    leitor.ler("digVal", digVal);
    leitor.ler("cStat", cStat);
    leitor.ler("xMotivo", xMotivo);
    leitor.ler("cMsg", cMsg);
    leitor.ler("xMsg", xMsg);
    Id = leitor.rAtributo("Id");
    return true;
}

QString TProtCTe::xml(QStringView versao, const QString &dhRecbto) const
{
    QString texto = inicioDoProtocolo(versao, Id) + elemento(u"tpAmb", TpAmbParaCodigo(tpAmb)) +
                    elemento(u"verAplic", verAplic) + elemento(u"chCTe", chCTe) + elemento(u"dhRecbto", dhRecbto) +
                    elemento(u"nProt", nProt) + elemento(u"digVal", digVal) +
                    elemento(u"cStat", QString::number(cStat)) + elemento(u"xMotivo", xMotivo) + u"</infProt>";
    if (cMsg > 0 || !xMsg.isEmpty())
        texto += u"<infFisco>" + elemento(u"cMsg", QString::number(cMsg)) + elemento(u"xMsg", xMsg) + u"</infFisco>";
    return texto + u"</protCTe>";
}

// ---- The document with its protocol --------------------------------------------------------------------------------

bool TProcCTe::GerarXML()
{
    Gerador.ListaDeAlertas.clear();
    if (XML_CTe.isEmpty() && XML_prot.isEmpty()) reunirArquivos();
    if (!Gerador.ListaDeAlertas.isEmpty()) return false;

    chCTe = chaveDoTexto(XML_CTe);
    const QString modelo = ModeloDaChave(chCTe);
    const QString raiz = modelo == u"64" ? "GTVeProc" : modelo == u"67" ? "cteOSProc" : "cteProc";
    const QString nome = modelo == u"64" ? "GTVe" : modelo == u"67" ? "CTeOS" : "CTe";
    // From the element's own start tag on: a declaration or an earlier protocol stays behind.
    const QString inicio = u'<' + nome + u" xmlns", fim = u"</" + nome + u'>';
    const QString documento = entre(XML_CTe, inicio, fim);
    if (documento.isEmpty()) Gerador.wAlerta("XR04", "CTe", "CTe", QStringLiteral("Nenhum valor informado"));
    if (XML_prot.isEmpty()) Gerador.wAlerta("XR06", "PROTOCOLO", "PROTOCOLO", QStringLiteral("Nenhum valor informado"));
    if (!Gerador.ListaDeAlertas.isEmpty()) return false;

    Gerador.ArquivoFormatoXML.clear();
    Gerador.wGrupo("?xml version=\"1.0\" encoding=\"UTF-8\"?", {}, false);
    Gerador.wGrupo(raiz + u" versao=\"" + Versao + u"\" xmlns=\"" + espacoDeNomes + u'"');
    Gerador.wTexto(inicio + documento + fim);
    Gerador.wTexto(XML_prot);
    Gerador.wGrupo(u'/' + raiz);
    return true;
}

void TProcCTe::reunirArquivos()
{
    const auto alerta = [this](const char *id, const char *tag, const char *mensagem) {
        Gerador.wAlerta(id, tag, tag, QString::fromUtf8(mensagem));
    };
    TLeitor documento;
    if (existe(PathCTe)) documento.CarregarArquivo(PathCTe);
    else alerta("XR04", "CTe", "Arquivo não encontrado");
    chCTe = chaveDoTexto(documento.Arquivo).trimmed();
    if (chCTe.isEmpty()) Gerador.wAlerta("XR01", "ID/CTe", "Numero da chave do CTe", "Nenhum valor informado");

    QString protocolo;
    const bool comRecibo = !PathRetConsReciCTe.isEmpty(), comSituacao = !PathRetConsSitCTe.isEmpty();
    if (comRecibo && !comSituacao) {
        if (existe(PathRetConsReciCTe)) protocolo = protocoloDoRecibo();
        else alerta("XR06", "PROTOCOLO", "Arquivo não encontrado");
    } else if (comSituacao && !comRecibo) {
        if (existe(PathRetConsSitCTe)) protocolo = protocoloDaSituacao();
        else alerta("XR06", "SITUAÇÃO", "Arquivo não encontrado");
    } else if (!comRecibo && !chCTe.isEmpty()) {
        protocolo = xml(Versao, DataHoraParaTextoXML(dhRecbto));
    } else {
        alerta("XR06", "RECIBO/SITUAÇÃO", "Arquivo não encontrado");
    }
    XML_CTe = documento.Arquivo;
    XML_prot = protocolo;
}

// A receipt answers for a whole batch: the protocol of this document is one of several.
QString TProcCTe::protocoloDoRecibo()
{
    TLeitor resposta;
    resposta.CarregarArquivo(PathRetConsReciCTe);
    const QStringList antes = Gerador.ListaDeAlertas;
    for (int item = 1;; ++item) {
        const QString protocolo = resposta.rExtrai(1, "protCTe", {}, item);
        if (protocolo.isEmpty()) return {};
        QString chave;
        resposta.ler("chCTe", chave);
        if (chave == chCTe) resposta.ler("nProt", nProt);
        if (chave == chCTe && !nProt.isEmpty()) {
            Gerador.ListaDeAlertas = antes;
            return protocolo;
        }
        Gerador.wAlerta("XR01", "PROTOCOLO/CTe", "Numero do protocolo", "Nenhum valor informado");
    }
}

// A cancelled document answers with its cancellation in place of its authorisation.
QString TProcCTe::protocoloDaSituacao()
{
    TLeitor resposta;
    resposta.CarregarArquivo(PathRetConsSitCTe);
    QString corpo;
    if (entre(resposta.Arquivo, u"<cStat>", u"</cStat>").trimmed() == u"101")
        corpo = entre(resposta.Arquivo, u"<infCanc", u"</infCanc>");
    if (corpo.isEmpty()) corpo = entre(resposta.Arquivo, u"<infProt", u"</infProt>");
    if (corpo.isEmpty()) return {};

    QString protocolo = inicioDoProtocolo(Versao, entre(corpo, u"Id=\"", u"\">"));
    for (const char *nome : {"tpAmb", "verAplic", "chCTe", "dhRecbto", "nProt", "digVal", "cStat", "xMotivo"}) {
        const QString inicio = QStringLiteral("<%1>").arg(nome), fim = QStringLiteral("</%1>").arg(nome);
        protocolo += inicio + entre(corpo, inicio, fim) + fim;
    }
    protocolo += u"</infProt>";
    if (const QString fisco = entre(resposta.Arquivo, u"<infFisco>", u"</infFisco>"); !fisco.isEmpty())
        protocolo += u"<infFisco>" + fisco + u"</infFisco>";
    return protocolo + u"</protCTe>";
}

} // namespace cte
