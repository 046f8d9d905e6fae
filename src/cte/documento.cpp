#include "cte/documento.h"

#include "cte/leiaute.h"
#include "dfe/chave.h"

namespace cte {

namespace {

QString numeroDaVersao(const TInfCTe &inf) { return QString::number(inf.versao > 0 ? inf.versao : 2.0, 'f', 2); }

Moldura molduraDe(TCTe &cte)
{
    const bool valores = cte.ide.modelo == 64, outrosServicos = cte.ide.modelo == 67;
    return {.espacoDeNomes = espacoDeNomes,
            .processado = valores          ? u"GTVeProc"
                          : outrosServicos ? u"cteOSProc"
                                           : u"cteProc",
            .raiz = valores          ? u"GTVe"
                    : outrosServicos ? u"CTeOS"
                                     : u"CTe",
            .informacoes = u"infCte",
            .suplemento = u"infCTeSupl",
            .tagQrCode = u"qrCodCTe",
            .descricaoQrCode = u"Texto com o QR-Code impresso no DACTE",
            .versaoNaRaiz = valores || outrosServicos,
            .Id = cte.infCTe.Id,
            .versao = cte.infCTe.versao,
            .qrCode = cte.infCTeSupl.qrCodCTe,
            .signature = cte.signature};
}

} // namespace

QString TInfCTe::VersaoStr() const { return u"versao=\"" + numeroDaVersao(*this) + u'"'; }

TCTeW::TCTeW(TCTe &cte)
    : EscritorDFe(QStringLiteral("|?xml version|cteProc|cteOSProc|GTVeProc|CTe xmlns|CTeOS xmlns|GTVe xmlns|"
                                 "infCte versao|infModal|ObsCont|ObsFisco|")),
      CTe(cte)
{
}

Moldura TCTeW::moldura() { return molduraDe(CTe); }
void TCTeW::conteudo() { LeiauteCTe(Gerador, Opcoes, CTe).infCte(); }
QString TCTeW::versao() const { return numeroDaVersao(CTe.infCTe); }

// The key names the document. A numeric code that was drawn for it stays with the document.
void TCTeW::identificar()
{
    TIde &ide = CTe.ide;
    const QString chave = ComporChaveAcesso(ide.cUF, CTe.emit_.CNPJ, ide.serie, ide.dhEmi.date(), ide.nCT,
                                            TpEmisParaCodigo(ide.tpEmis).toInt(), ide.cCT, ide.modelo);
    CTe.infCTe.Id = u"CTe" + chave;
    ide.cDV = DigitoDaChave(chave);
    ide.cCT = CodigoNumericoDaChave(chave);
    carimbar(CTe.infRespTec, chave);
}

QString TCTeW::protocolo() const
{
    if (!cheio(CTe.procCTe.nProt)) return {};
    const QDateTime &recebido = CTe.procCTe.dhRecbto;
    const QString fuso = FusoHorarioDaUF(SiglaUFDeCodigo(CTe.ide.cUF), recebido);
    return CTe.procCTe.xml(u"CTe", versao(), DataHoraParaTextoXML(recebido) + fuso);
}

bool TCTeR::LerXml()
{
    molduraDe(CTe).ler(Leitor, [this] { LeiauteCTe(Leitor, CTe).infCte(); });
    CTe.procCTe.lerDe(CTe.infCTe.Id, Leitor, u"CTe");
    return true;
}

} // namespace cte
