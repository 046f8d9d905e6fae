#include "dfe/configuracoes.h"

#include "base/paths.h"
#include "base/secret.h"
#include "dfe/excecao.h"
#include "dfe/gerador.h"
#include "dfe/ini.h"

namespace {

struct Conjunto
{
    TSSLLib lib;
    TSSLCryptLib crypt;
    TSSLHttpLib http;
    TSSLXmlSignLib assinatura;
};

constexpr Conjunto conjuntos[] = {
    {TSSLLib::libNone, TSSLCryptLib::cryNone, TSSLHttpLib::httpNone, TSSLXmlSignLib::xsNone},
    {TSSLLib::libOpenSSL, TSSLCryptLib::cryOpenSSL, TSSLHttpLib::httpOpenSSL, TSSLXmlSignLib::xsLibXml2},
    {TSSLLib::libCapicom, TSSLCryptLib::cryCapicom, TSSLHttpLib::httpWinINet, TSSLXmlSignLib::xsMsXmlCapicom},
    {TSSLLib::libCapicomSoap, TSSLCryptLib::cryCapicom, TSSLHttpLib::httpIndy, TSSLXmlSignLib::xsMsXmlCapicom},
    {TSSLLib::libWinCrypt, TSSLCryptLib::cryWinCrypt, TSSLHttpLib::httpWinHttp, TSSLXmlSignLib::xsLibXml2},
};

[[noreturn]] void semSuporte(const char *biblioteca, const char *resto)
{
    throw EBrDFeException(
        QStringLiteral("Suporte a %1 %2").arg(QString::fromUtf8(biblioteca), QString::fromUtf8(resto)));
}

} // namespace

// ---- Libraries ----------------------------------------------------------------------------------------------------

TSSLLib TGeralConf::SSLLib() const
{
    for (const Conjunto &c : conjuntos)
        if (c.crypt == m_crypt && c.http == m_http && c.assinatura == m_assinatura) return c.lib;
    return TSSLLib::libCustom;
}

void TGeralConf::setSSLLib(TSSLLib lib)
{
    for (const Conjunto &c : conjuntos) {
        if (c.lib != lib) continue;
        setSSLCryptLib(c.crypt);
        setSSLXmlSignLib(c.assinatura);
        setSSLHttpLib(c.http);
    }
}

void TGeralConf::setSSLCryptLib(TSSLCryptLib lib)
{
    if (lib == TSSLCryptLib::cryCapicom) semSuporte("libCapicom", "foi desativado por compilação: DFE_SEM_CAPICOM");
    m_crypt = lib;
}

void TGeralConf::setSSLXmlSignLib(TSSLXmlSignLib lib)
{
    if (lib == TSSLXmlSignLib::xsXmlSec)
        semSuporte("\"xsXmlSec\"", "foi desativado por compilação: DFE_SEM_OPENSSL, DFE_SEM_XMLSEC");
    if (lib == TSSLXmlSignLib::xsMsXmlCapicom)
        semSuporte("\"xsMsXmlCapicom\"",
                   "disponível apenas em MSWINDOWS, e sem a diretiva de compilação DFE_SEM_CAPICOM");
    m_assinatura = lib;
}

// ---- Rules of single settings -------------------------------------------------------------------------------------

QString TGeralConf::FormatoAlerta() const
{
    for (const char *marca : {"%TAGNIVEL%", "%TAG%", "%ID%", "%MSG%", "%DESCRICAO%"})
        if (m_formatoAlerta.contains(QLatin1String(marca))) return m_formatoAlerta;
    return TGeradorOpcoes().FormatoAlerta;
}

void TWebServicesConf::setUF(const QString &uf)
{
    if (CodigoUFDeSigla(uf) != 0) m_uf = uf;
}

QString TArquivosConf::pasta(const QString &caminho, QStringView padrao)
{
    const QString dada = caminho.trimmed();
    const QString real = Paths::real(dada.isEmpty() ? padrao.toString() : dada);
    return real.endsWith(u'/') ? real : real + u'/';
}

const QString &TArquivosConf::PathSchemas() const
{
    if (m_schemasReal.isEmpty() || m_schemasDada != m_schemas) {
        m_schemasReal = pasta(m_schemas, u"Schemas");
        m_schemasDada = m_schemas;
    }
    return m_schemasReal;
}

// ---- Kept as text -------------------------------------------------------------------------------------------------

namespace {

// One list of keys serves both directions: each value turns into text or takes it.
struct Gravador
{
    Ini &ini;
    template <class Valor> void operator()(const QString &secao, const char *chave, const Valor &valor)
    {
        ini.definir(secao, QString::fromLatin1(chave), texto(valor));
    }
    static QString texto(const QString &valor) { return valor; }
    static QString texto(const QByteArray &valor) { return QString::fromLatin1(valor.toBase64()); }
    static QString texto(const Segredo &valor) { return Secret::encrypt(valor.texto()); }
    template <class Numero> static QString texto(Numero valor) { return QString::number(int(valor)); }
};

struct Leitura
{
    const Ini &ini;
    template <class Valor> void operator()(const QString &secao, const char *chave, Valor &valor)
    {
        if (const auto texto = ini.valor(secao, QString::fromLatin1(chave))) ler(*texto, valor);
    }
    static void ler(const QString &texto, QString &valor) { valor = texto; }
    static void ler(const QString &texto, QByteArray &valor) { valor = QByteArray::fromBase64(texto.toLatin1()); }
    static void ler(const QString &texto, Segredo &valor) { valor = Secret::decrypt(texto); }
    template <class Numero> static void ler(const QString &texto, Numero &valor) { valor = Numero(texto.toInt()); }
};

} // namespace

struct ChavesIni
{
    template <class Conf, class Campo> static void percorrer(Conf &conf, Campo &&campo)
    {
        auto &geral = conf.Geral;
        auto &ws = conf.WebServices;
        auto &certificado = conf.Certificados;
        auto &arquivos = conf.Arquivos;
        const QString dfe = QStringLiteral("DFe"), proxy = QStringLiteral("Proxy");
        campo(dfe, "SSLCryptLib", geral.m_crypt);
        campo(dfe, "SSLHttpLib", geral.m_http);
        campo(dfe, "SSLXmlSignLib", geral.m_assinatura);
        campo(dfe, "URLPFX", certificado.URLPFX);
        campo(dfe, "ArquivoPFX", certificado.ArquivoPFX);
        campo(dfe, "DadosPFX", certificado.DadosPFX);
        campo(dfe, "Senha", certificado.Senha);
        campo(dfe, "NumeroSerie", certificado.NumeroSerie);
        campo(dfe, "VerificarValidade", certificado.VerificarValidade);
        campo(proxy, "Servidor", ws.ProxyHost);
        campo(proxy, "Porta", ws.ProxyPort);
        campo(proxy, "Usuario", ws.ProxyUser);
        campo(proxy, "Senha", ws.ProxyPass);
        if (conf.SessaoIni.isEmpty()) return;

        const QString &sessao = conf.SessaoIni;
        campo(sessao, "FormaEmissao", geral.FormaEmissao);
        campo(sessao, "SalvarGer", geral.Salvar);
        campo(sessao, "ExibirErroSchema", geral.ExibirErroSchema);
        campo(sessao, "FormatoAlerta", geral.m_formatoAlerta);
        campo(sessao, "RetirarAcentos", geral.RetirarAcentos);
        campo(sessao, "RetirarEspacos", geral.RetirarEspacos);
        campo(sessao, "IdentarXML", geral.IdentarXML);
        campo(sessao, "ValidarDigest", geral.ValidarDigest);
        campo(sessao, "Ambiente", ws.Ambiente);
        campo(sessao, "SalvarWS", ws.Salvar);
        campo(sessao, "Timeout", ws.TimeOut);
        campo(sessao, "TimeoutPorThread", ws.TimeOutPorThread);
        campo(sessao, "Visualizar", ws.Visualizar);
        campo(sessao, "AjustaAguardaConsultaRet", ws.AjustaAguardaConsultaRet);
        campo(sessao, "AguardarConsultaRet", ws.AguardarConsultaRet);
        campo(sessao, "IntervaloTentativas", ws.m_intervalo);
        campo(sessao, "Tentativas", ws.m_tentativas);
        campo(sessao, "SSLType", ws.SSLType);
        campo(sessao, "QuebradeLinha", ws.QuebradeLinha);
        campo(sessao, "PathSalvar", arquivos.m_salvar);
        campo(sessao, "PathSchemas", arquivos.m_schemas);
        campo(sessao, "IniServicos", arquivos.IniServicos);
        campo(sessao, "SalvarArq", arquivos.Salvar);
        campo(sessao, "AdicionarLiteral", arquivos.AdicionarLiteral);
        campo(sessao, "SepararPorCNPJ", arquivos.SepararPorCNPJ);
        campo(sessao, "SepararPorIE", arquivos.SepararPorIE);
        campo(sessao, "SepararPorModelo", arquivos.SepararPorModelo);
        campo(sessao, "SepararPorAno", arquivos.SepararPorAno);
        campo(sessao, "SepararPorMes", arquivos.m_porMes);
        campo(sessao, "SepararPorDia", arquivos.m_porDia);
        campo(sessao, "Download.PathDownload", arquivos.DownloadDFe.PathDownload);
        campo(sessao, "Download.SepararPorNome", arquivos.DownloadDFe.SepararPorNome);
        campo(sessao, "IdCSRT", conf.RespTec.IdCSRT);
        campo(sessao, "CSRT", conf.RespTec.CSRT);
    }
};

void TConfiguracoes::GravarIni(Ini &ini) const
{
    Gravador campo{ini};
    const QString dfe = QStringLiteral("DFe");
    campo(dfe, "UF", WebServices.UF());
    campo(dfe, "TimeZone.Modo", WebServices.TimeZoneConf.ModoDeteccao());
    campo(dfe, "TimeZone.Str", WebServices.TimeZoneConf.TimeZoneStr());
    ChavesIni::percorrer(*this, campo);
}

void TConfiguracoes::LerIni(const Ini &ini)
{
    Leitura campo{ini};
    const QString dfe = QStringLiteral("DFe");
    QString uf = WebServices.UF(), fuso = WebServices.TimeZoneConf.TimeZoneStr();
    TTimeZoneModoDeteccao modo = WebServices.TimeZoneConf.ModoDeteccao();
    campo(dfe, "UF", uf);
    campo(dfe, "TimeZone.Modo", modo);
    campo(dfe, "TimeZone.Str", fuso);
    WebServices.setUF(uf);
    WebServices.TimeZoneConf.setModoDeteccao(modo);
    WebServices.TimeZoneConf.setTimeZoneStr(fuso);
    ChavesIni::percorrer(*this, campo);
}
