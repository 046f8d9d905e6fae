#include "mdfe/documento.h"

#include "dfe/chave.h"
#include "dfe/excecao.h"
#include "mdfe/leiaute.h"

namespace mdfe {

namespace {

QString numeroDaVersao(const TinfMDFe &inf) { return QString::number(inf.versao > 0 ? inf.versao : 1.0, 'f', 2); }

Moldura molduraDe(TMDFe &mdfe)
{
    return {.espacoDeNomes = espacoDeNomes,
            .processado = u"mdfeProc",
            .raiz = u"MDFe",
            .informacoes = u"infMDFe",
            .suplemento = u"infMDFeSupl",
            .tagQrCode = u"qrCodMDFe",
            .descricaoQrCode = u"Texto com o QR-Code impresso no DAMDFE",
            .versaoNaRaiz = false,
            .Id = mdfe.infMDFe.Id,
            .versao = mdfe.infMDFe.versao,
            .qrCode = mdfe.infMDFeSupl.qrCodMDFe,
            .signature = mdfe.signature};
}

} // namespace

QString TinfMDFe::VersaoStr() const { return u"versao=\"" + numeroDaVersao(*this) + u'"'; }

TMDFeW::TMDFeW(TMDFe &mdfe) : EscritorDFe(QStringLiteral("|?xml version|MDFe xmlns|infMDFe versao|")), MDFe(mdfe) {}

Moldura TMDFeW::moldura() { return molduraDe(MDFe); }
void TMDFeW::conteudo() { LeiauteMDFe(Gerador, Opcoes, MDFe).infMDFe(); }
QString TMDFeW::versao() const { return numeroDaVersao(MDFe.infMDFe); }

// A numeric code that was drawn for the key stays with the document.
void TMDFeW::identificar()
{
    TIde &ide = MDFe.Ide;
    bool ok;
    VersaoDF = DblToVersaoMDFe(ok, MDFe.infMDFe.versao);
    const int modelo = ide.modelo.toInt(&ok);
    if (!ok) throw EBrMDFeException(u'"' + ide.modelo + QStringLiteral("\" não é um modelo de documento."));
    const QString chave = ComporChaveAcesso(ide.cUF, MDFe.emit_.CNPJCPF, ide.serie, ide.dhEmi.date(), ide.nMDF,
                                            TpEmisParaCodigo(ide.tpEmis).toInt(), ide.cMDF, modelo);
    MDFe.infMDFe.Id = u"MDFe" + chave;
    ide.cDV = DigitoDaChave(chave);
    ide.cMDF = CodigoNumericoDaChave(chave);
    carimbar(MDFe.infRespTec, chave);
}

// The schema of 3.00 takes the time of receipt only with its offset.
QString TMDFeW::protocolo() const
{
    if (!cheio(MDFe.procMDFe.nProt)) return {};
    const QDateTime &recebido = MDFe.procMDFe.dhRecbto;
    const bool comFuso = VersaoDF == TVersaoMDFe::ve300;
    const QString fuso = comFuso ? FusoHorarioDaUF(SiglaUFDeCodigo(MDFe.Ide.cUF), recebido) : QString();
    return MDFe.procMDFe.xml(u"MDFe", versao(), DataHoraParaTextoXML(recebido) + fuso);
}

bool TMDFeR::LerXml()
{
    molduraDe(MDFe).ler(Leitor, [this] { LeiauteMDFe(Leitor, MDFe).infMDFe(); });
    MDFe.procMDFe.lerDe(MDFe.infMDFe.Id, Leitor, u"MDFe");
    return true;
}

} // namespace mdfe
