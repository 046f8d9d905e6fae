#include "cte/componente.h"
#include "cte/documento.h"

namespace cte {

Conhecimento::Conhecimento(TBrCTe &componente) : TDocumentoEmitido(componente)
{
    const TConfiguracoesCTe &conf = componente.Configuracoes;
    CTe.infCTe.versao = componente.VersaoConfigurada();
    CTe.ide.modelo = conf.ModeloDFCodigo();
    CTe.ide.verProc = "BrCTe";
    CTe.ide.tpAmb = conf.WebServices.Ambiente;
    CTe.ide.tpEmis = conf.Geral.FormaEmissao;
    if (componente.DACTE()) CTe.ide.tpImp = componente.DACTE()->TipoDACTE;
}

Conhecimento::Identificacao Conhecimento::identificacao() const
{
    const TIde &ide = CTe.ide;
    return {CTe.infCTe.Id, CTe.infCTe.versao, ide.modelo,       ide.nCT,        ide.cUF,
            ide.tpAmb,     ide.tpEmis,        ide.dhEmi.date(), CTe.emit_.CNPJ, CTe.emit_.IE};
}

void Conhecimento::ler(const QString &xml)
{
    CTe = {};
    TCTeR leitor(CTe);
    leitor.Leitor.Arquivo = xml;
    leitor.LerXml();
}

QString Conhecimento::escrever() { return usar(TCTeW(CTe)); }

QString Conhecimento::suplemento(const QString &qrCode)
{
    CTe.infCTeSupl.qrCodCTe = qrCode;
    return TCTeW(CTe).GerarSuplemento();
}

} // namespace cte
