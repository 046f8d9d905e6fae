// Events from an INI text: one section an event, numbered sections for what an event repeats.
#include "cte/evento.h"

#include "base/paths.h"
#include "dfe/ini.h"

#include <QFileInfo>

namespace cte {

namespace {

using enum TdfeTpEvento;

// A section's keys, read as what the fields are. What is missing leaves the field as it is.
class Secao
{
public:
    Secao(const Ini &ini, const QString &nome) : m_ini(ini), m_nome(nome) {}
    Secao(const Ini &ini, const char *nome, int numero, int largura = 3)
        : Secao(ini, nome + QStringLiteral("%1").arg(numero, largura, 10, QChar(u'0')))
    {
    }

    QString texto(const char *chave) const { return m_ini.valor(m_nome, chave).value_or(QString()); }
    // A list is over at the first section without the key that marks it.
    bool tem(const char *chave) const { return !texto(chave).isEmpty() && texto(chave) != u"FIM"; }

    void ler(const char *chave, QString &valor) const { valor = texto(chave); }
    template <class Inteiro> requires std::is_integral_v<Inteiro> void ler(const char *chave, Inteiro &valor) const
    {
        bool certo;
        const qint64 lido = texto(chave).trimmed().toLongLong(&certo);
        if (certo) valor = Inteiro(lido);
    }
    void ler(const char *chave, double &valor) const { valor = decimal(texto(chave)).toDouble(); }
    void ler(const char *chave, Money &valor) const { valor = Money::fromDouble(decimal(texto(chave)).toDouble()); }
    void ler(const char *chave, QDateTime &valor) const
    {
        const QString data = texto(chave).trimmed();
        valor = QDateTime::fromString(data, QStringLiteral("dd/MM/yyyy HH:mm:ss"));
        if (!valor.isValid()) valor = QDate::fromString(data.left(10), QStringLiteral("dd/MM/yyyy")).startOfDay();
    }
    void ler(const char *chave, QDate &valor) const
    {
        QDateTime momento;
        ler(chave, momento);
        valor = momento.date();
    }
    template <class Enum> requires std::is_enum_v<Enum>
    void ler(const char *chave, Enum &valor, const char *ausente = "") const
    {
        const QString codigo = texto(chave);
        membroDe(codigo.isEmpty() ? QString::fromLatin1(ausente) : codigo, valor);
    }

private:
    // Point and comma both separate decimals; of several only the last one does.
    static QString decimal(QString texto)
    {
        texto.replace(u',', u'.');
        for (qsizetype i = texto.lastIndexOf(u'.') - 1; i >= 0; --i)
            if (texto[i] == u'.') texto.remove(i, 1);
        return texto;
    }

    const Ini &m_ini;
    QString m_nome;
};

void correcoes(const Ini &ini, TDetEvento &det)
{
    for (int i = 1; Secao(ini, "DETEVENTO", i).tem("grupoAlterado"); ++i) {
        const Secao secao(ini, "DETEVENTO", i);
        TInfCorrecaoCollectionItem &correcao = det.infCorrecao.emplace_back();
        secao.ler("grupoAlterado", correcao.grupoAlterado);
        secao.ler("campoAlterado", correcao.campoAlterado);
        secao.ler("valorAlterado", correcao.valorAlterado);
        secao.ler("nroItemAlterado", correcao.nroItemAlterado);
    }
}

void epec(const Ini &ini, const Secao &evento, TDetEvento &det)
{
    evento.ler("vICMS", det.vICMS);
    evento.ler("vICMSST", det.vICMSST);
    evento.ler("vTPrest", det.vTPrest);
    evento.ler("vCarga", det.vCarga);
    evento.ler("modal", det.modal, "01");
    evento.ler("UFIni", det.UFIni);
    evento.ler("UFFim", det.UFFim);
    evento.ler("dhEmi", det.dhEmi);
    const Secao tomador(ini, "TOMADOR");
    tomador.ler("toma", det.toma, "1");
    tomador.ler("UF", det.UF);
    tomador.ler("CNPJCPF", det.CNPJCPF);
    tomador.ler("IE", det.IE);
}

bool parte(const Secao &secao, TInfRemDest &parte)
{
    if (!secao.tem("CNPJCPF")) return false;
    secao.ler("CNPJCPF", parte.CNPJCPF);
    secao.ler("IE", parte.IE);
    secao.ler("UF", parte.UF);
    secao.ler("xNome", parte.xNome);
    return true;
}

void guias(const Ini &ini, TDetEvento &det)
{
    for (int i = 1; Secao(ini, "infGTV", i).tem("nDoc"); ++i) {
        const Secao secao(ini, "infGTV", i);
        TInfGTVCollectionItem &guia = det.infGTV.emplace_back();
        secao.ler("nDoc", guia.nDoc);
        secao.ler("id", guia.id);
        secao.ler("serie", guia.serie);
        secao.ler("subserie", guia.subserie);
        secao.ler("dEmi", guia.dEmi);
        secao.ler("nDV", guia.nDV);
        secao.ler("qCarga", guia.qCarga);
        secao.ler("placa", guia.placa);
        secao.ler("UF", guia.UF);
        secao.ler("RNTRC", guia.RNTRC);
        for (int j = 1; Secao(ini, "infEspecie", i * 1000 + j, 6).tem("tpEspecie"); ++j) {
            const Secao especie(ini, "infEspecie", i * 1000 + j, 6);
            especie.ler("tpEspecie", guia.infEspecie.emplace_back().tpEspecie);
            especie.ler("vEspecie", guia.infEspecie.back().vEspecie);
        }
        if (!parte(Secao(ini, "rem", i), guia.rem) || !parte(Secao(ini, "dest", i), guia.dest)) return;
    }
}

void entrega(const Ini &ini, const Secao &evento, TDetEvento &det)
{
    evento.ler("UF", det.UF);
    evento.ler("dhEntrega", det.dhEntrega);
    evento.ler("nDoc", det.nDoc);
    evento.ler("xNome", det.xNome);
    evento.ler("latitude", det.latitude);
    evento.ler("longitude", det.longitude);
    evento.ler("hashEntrega", det.hashEntrega);
    evento.ler("dhHashEntrega", det.dhHashEntrega);
    for (int i = 1; Secao(ini, "infEntrega", i, 4).tem("chNFe"); ++i)
        Secao(ini, "infEntrega", i, 4).ler("chNFe", det.infEntrega.emplace_back().chNFe);
}

void ler(const Ini &ini, const Secao &secao, TInfEvento &evento)
{
    TDetEvento &det = evento.detEvento;
    secao.ler("chCTe", evento.chCTe);
    secao.ler("cOrgao", evento.cOrgao);
    secao.ler("CNPJ", evento.CNPJ);
    secao.ler("dhEvento", evento.dhEvento);
    bool ok;
    evento.tpEvento = CodigoParaTpEventoCTe(ok, secao.texto("tpEvento"));
    evento.nSeqEvento = 1;
    secao.ler("nSeqEvento", evento.nSeqEvento);
    secao.ler("xJust", det.xJust);
    secao.ler("nProt", det.nProt);
    secao.ler("nProtCE", det.nProtCE);
    switch (evento.tpEvento) {
    case teCCe: return correcoes(ini, det);
    case teEPEC: return epec(ini, secao, det);
    case teMultiModal:
        secao.ler("xRegistro", det.xRegistro);
        secao.ler("nDoc", det.nDoc);
        return;
    case tePrestDesacordo: return secao.ler("xObs", det.xOBS);
    case teGTV: return guias(ini, det);
    case teComprEntrega: return entrega(ini, secao, det);
    default: return;
    }
}

} // namespace

bool TEventoCTe::LerFromIni(const QString &arquivoOuTexto)
{
    TLeitor fonte;
    fonte.Arquivo = arquivoOuTexto;
    if (!arquivoOuTexto.contains(u'\n') && QFileInfo(Paths::real(arquivoOuTexto)).isFile())
        fonte.CarregarArquivo(arquivoOuTexto);
    const Ini ini(fonte.Arquivo);

    Evento.clear();
    idLote = 0;
    Secao(ini, "EVENTO").ler("idLote", idLote);
    for (int i = 1; Secao(ini, "EVENTO", i).tem("chCTe"); ++i)
        ler(ini, Secao(ini, "EVENTO", i), Evento.emplace_back().InfEvento);
    return true;
}

} // namespace cte
