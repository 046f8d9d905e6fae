// The settings of a fiscal-document component. They are values: the component reads them when it needs them, and a
// certificate is loaded again when its source has changed.
#pragma once

#include "dfe/auxiliar.h"
#include "dfe/conversao.h"
#include "dfe/segredo.h"

#include <vector>

// The libraries behind certificates, transport and signatures. Every choice but "none" means the same ones here.
enum class TSSLLib : quint8 { libNone, libOpenSSL, libCapicom, libCapicomSoap, libWinCrypt, libCustom };
enum class TSSLCryptLib : quint8 { cryNone, cryOpenSSL, cryCapicom, cryWinCrypt };
enum class TSSLHttpLib : quint8 { httpNone, httpWinINet, httpWinHttp, httpOpenSSL, httpIndy };
enum class TSSLXmlSignLib : quint8 { xsNone, xsXmlSec, xsMsXml, xsMsXmlCapicom, xsLibXml2 };
enum class TSSLType : quint8 { LT_all, LT_SSLv2, LT_SSLv3, LT_TLSv1, LT_TLSv1_1, LT_TLSv1_2, LT_TLSv1_3, LT_SSHv2 };

class TGeralConf
{
public:
    // An unsupported choice throws and changes nothing.
    TSSLLib SSLLib() const; // libCustom when the three don't belong together
    void setSSLLib(TSSLLib lib);
    TSSLCryptLib SSLCryptLib() const { return m_crypt; }
    void setSSLCryptLib(TSSLCryptLib lib);
    TSSLHttpLib SSLHttpLib() const { return m_http; }
    void setSSLHttpLib(TSSLHttpLib lib) { m_http = lib; }
    TSSLXmlSignLib SSLXmlSignLib() const { return m_assinatura; }
    void setSSLXmlSignLib(TSSLXmlSignLib lib);

    TdfeTipoEmissao FormaEmissao = TdfeTipoEmissao::teNormal;
    int FormaEmissaoCodigo() const { return TpEmisParaCodigo(FormaEmissao).toInt(); }
    bool Salvar = true; // the messages sent and received
    bool ExibirErroSchema = true;
    bool RetirarAcentos = true, RetirarEspacos = true, IdentarXML = false;
    bool ValidarDigest = true;

    QString FormatoAlerta() const; // the standard one unless the given one says something about the alert
    void setFormatoAlerta(const QString &formato) { m_formatoAlerta = formato; }

private:
    friend struct ChavesIni;
    TSSLCryptLib m_crypt = TSSLCryptLib::cryNone;
    TSSLHttpLib m_http = TSSLHttpLib::httpNone;
    TSSLXmlSignLib m_assinatura = TSSLXmlSignLib::xsNone;
    QString m_formatoAlerta;
};

class TWebServicesConf
{
public:
    const QString &UF() const { return m_uf; }
    void setUF(const QString &uf); // what is no state is ignored
    int UFCodigo() const { return CodigoUFDeSigla(m_uf); }

    TdfeTipoAmbiente Ambiente = TdfeTipoAmbiente::taHomologacao;
    int AmbienteCodigo() const { return TpAmbParaCodigo(Ambiente).toInt(); }
    bool Visualizar = false; // shows the messages of the services
    bool Salvar = false;     // the SOAP envelopes too

    QString ProxyHost, ProxyPort, ProxyUser;
    Segredo ProxyPass;
    TSSLType SSLType = TSSLType::LT_TLSv1_2; // TLS 1.2 is the least that is ever spoken
    int TimeOut = 5000;                      // milliseconds
    bool TimeOutPorThread = false;

    // How a receipt is waited for, in milliseconds.
    int AguardarConsultaRet = 0;
    bool AjustaAguardaConsultaRet = false;
    int Tentativas() const { return m_tentativas > 0 ? m_tentativas : 5; }
    void setTentativas(int vezes) { m_tentativas = vezes; }
    int IntervaloTentativas() const { return std::max(m_intervalo, 1000); }
    void setIntervaloTentativas(int milissegundos) { m_intervalo = milissegundos; }

    QString QuebradeLinha = QStringLiteral("|"); // what a line break in a text becomes
    TTimeZoneConf TimeZoneConf;
    QString ResourceName = QStringLiteral("BrServicos"); // of the address table

private:
    friend struct ChavesIni;
    QString m_uf = QStringLiteral("SP");
    int m_tentativas = 5, m_intervalo = 1000;
};

// Where the certificate comes from, the first that is given: an address, the bytes of a PKCS#12 file, the file, or the
// serial number of one in the certificate store (certificados.h).
struct TCertificadosConf
{
    QString URLPFX, ArquivoPFX;
    QByteArray DadosPFX;
    QString NumeroSerie;
    Segredo Senha;
    bool VerificarValidade = true; // nothing is sent with an expired one

    bool operator==(const TCertificadosConf &) const = default;
};

enum class TTagOrdenacaoPath : quint8 { opNenhum, opCNPJ, opModelo, opData, opLiteral, opIE };

class TArquivosConf
{
public:
    bool Salvar = true;
    // Folders end in a separator; empty ones lie below the program's folder.
    QString PathSalvar() const { return pasta(m_salvar, u"Docs"); }
    void setPathSalvar(const QString &caminho) { m_salvar = caminho; }
    const QString &PathSchemas() const;
    void setPathSchemas(const QString &caminho) { m_schemas = caminho; }
    QString IniServicos; // replaces the built-in address table

    // Subfolders. An empty order takes CNPJ, IE, model, date and literal, as chosen here.
    bool AdicionarLiteral = false, SepararPorCNPJ = false, SepararPorIE = false, SepararPorModelo = false,
         SepararPorAno = false;
    bool SepararPorMes() const { return m_porMes; }
    void setSepararPorMes(bool sim) { m_porMes = sim, m_porDia = m_porDia && sim; }
    bool SepararPorDia() const { return m_porDia; }
    void setSepararPorDia(bool sim) { m_porDia = sim, m_porMes = m_porMes || sim; }
    std::vector<TTagOrdenacaoPath> OrdenacaoPath;

    struct
    {
        QString PathDownload;
        bool SepararPorNome = false;
    } DownloadDFe;

    // The base folders of documents, number voidings and events; empty: PathSalvar.
    QString PathDFe, PathInu, PathEvento;
    bool EmissaoPathDFe = false;             // date folders follow the date of issue, not today
    bool SalvarApenasDFeProcessados = false; // signing alone writes no file
    bool NormatizarMunicipios = false;       // a town's missing code or name is filled in

private:
    friend struct ChavesIni;
    static QString pasta(const QString &caminho, QStringView padrao);
    QString m_salvar, m_schemas;
    mutable QString m_schemasDada, m_schemasReal; // asked for with every document
    bool m_porMes = false, m_porDia = false;
};

// The software house that answers for the program.
struct TRespTecConf
{
    int IdCSRT = 0;
    Segredo CSRT;
};

class Ini;

class TConfiguracoes
{
public:
    virtual ~TConfiguracoes() = default;

    TGeralConf Geral;
    TWebServicesConf WebServices;
    TCertificadosConf Certificados;
    TArquivosConf Arquivos;
    TRespTecConf RespTec;
    QString SessaoIni; // the section of this kind of document; empty: only what all kinds share

    // Secrets are written encrypted with the installation's key. What the text lacks stays as it is.
    void GravarIni(Ini &ini) const;
    void LerIni(const Ini &ini);
};
