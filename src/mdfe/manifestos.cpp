#include "mdfe/componente.h"
#include "mdfe/documento.h"
#include "mdfe/ini.h"
#include "mdfe/regras.h"

#include <QIODevice>

namespace mdfe {

Manifesto::Manifesto(TBrMDFe &componente) : TDocumentoEmitido(componente), m_mdfe(componente)
{
    MDFe.infMDFe.versao = componente.VersaoConfigurada();
    MDFe.Ide.modelo = "58";
    MDFe.Ide.verProc = "BrMDFe";
    MDFe.Ide.tpAmb = componente.Configuracoes.WebServices.Ambiente;
    MDFe.Ide.tpEmis = componente.Configuracoes.Geral.FormaEmissao;
}

Manifesto::Identificacao Manifesto::identificacao() const
{
    const TIde &ide = MDFe.Ide;
    return {MDFe.infMDFe.Id, MDFe.infMDFe.versao, ide.modelo.toInt(), ide.nMDF,           ide.cUF,
            ide.tpAmb,       ide.tpEmis,          ide.dhEmi.date(),   MDFe.emit_.CNPJCPF, MDFe.emit_.IE};
}

void Manifesto::ler(const QString &xml)
{
    MDFe = {};
    TMDFeR leitor(MDFe);
    leitor.Leitor.Arquivo = xml;
    leitor.LerXml();
}

QString Manifesto::escrever() { return usar(TMDFeW(MDFe)); }

QString Manifesto::suplemento(const QString &qrCode)
{
    MDFe.infMDFeSupl.qrCodMDFe = qrCode;
    return TMDFeW(MDFe).GerarSuplemento();
}

bool Manifesto::ValidarRegrasdeNegocios()
{
    m_regras = ErrosNasRegrasDeNegocios(MDFe, m_mdfe.Configuracoes.WebServices, m_mdfe.Configuracoes.VersaoDF);
    return m_regras.isEmpty();
}

bool Manifesto::LerArqIni(const QString &texto)
{
    TConfiguracoesMDFe &conf = m_mdfe.Configuracoes;
    conf.VersaoDF = LerIniDoMDFe(MDFe, texto, conf.VersaoDF, conf.Geral.FormaEmissao);
    GerarXML();
    return true;
}

QString Manifesto::GerarMDFeIni() const { return IniDoMDFe(MDFe); }

// ---- All of them ---------------------------------------------------------------------------------------------------

bool TManifestos::VerificarAssinatura(QString &Erros)
{
    Erros = Count() == 0 ? QStringLiteral("Nenhum MDF-e carregado.") : QString();
    for (const auto &manifesto : *this)
        if (!manifesto->VerificarAssinatura()) Erros += manifesto->ErroValidacao() + u"\r\n";
    return Erros.isEmpty();
}

bool TManifestos::ValidarRegrasdeNegocios(QString &Erros)
{
    Erros.clear();
    for (const auto &manifesto : *this)
        if (!manifesto->ValidarRegrasdeNegocios()) Erros += manifesto->ErroRegrasdeNegocios() + u"\r\n";
    return Erros.isEmpty();
}

bool TManifestos::GravarXML(const QString &NomeArquivo)
{
    return std::ranges::all_of(*this, [&](const auto &manifesto) { return manifesto->GravarXML(NomeArquivo); });
}

bool TManifestos::LoadFromStream(QIODevice &AStream, bool AGerarMDFe)
{
    AStream.reset();
    return LoadFromString(TextoRecebido(AStream.readAll()), AGerarMDFe);
}

QString TManifestos::GerarIni() const { return Count() == 0 ? QString() : (*this)[0].GerarMDFeIni(); }

} // namespace mdfe
