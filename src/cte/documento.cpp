#include "cte/documento.h"

#include "base/rotinas.h"
#include "cte/leiaute.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/excecao.h"

namespace cte {

QString TInfCTe::VersaoStr() const { return u"versao=\"" + QString::number(versao > 0 ? versao : 2.0, 'f', 2) + u'"'; }

// ---- Writing -------------------------------------------------------------------------------------------------------

TCTeW::TCTeW(TCTe &cte) : CTe(cte)
{
    Gerador.FIgnorarTagNivel =
        QStringLiteral("|?xml version|cteProc|cteOSProc|GTVeProc|CTe xmlns|CTeOS xmlns|GTVe xmlns|"
                       "infCte versao|infModal|ObsCont|ObsFisco|");
    Gerador.Opcoes.QuebraLinha = u';';
}

bool TCTeW::GerarXml()
{
    Gerador.limpar();
    identificar();

    const QString versao = CTe.infCTe.VersaoStr();
    const QString xmlns = u"xmlns=\"" + espacoDeNomes + u'"';
    const int modelo = CTe.ide.modelo;
    const auto [processado, raiz] = modelo == 64   ? std::pair("GTVeProc ", "GTVe ")
                                    : modelo == 67 ? std::pair("cteOSProc ", "CTeOS ")
                                                   : std::pair("cteProc ", "CTe ");
    std::optional<TGerador::Grupo> comProtocolo;
    if (cheio(CTe.procCTe.nProt)) comProtocolo.emplace(Gerador, processado + versao + u' ' + xmlns);
    {
        const bool deCarga = modelo != 64 && modelo != 67;
        TGerador::Grupo documento(Gerador, raiz + xmlns + (deCarga ? QString() : u' ' + versao));
        {
            TGerador::Grupo informacoes(Gerador, u"infCte " + versao + u" Id=\"" + CTe.infCTe.Id + u'"');
            LeiauteCTe(Gerador, Opcoes, CTe).infCte();
        }
        suplemento();
        assinatura();
    }
    if (comProtocolo) {
        const QDateTime &recebido = CTe.procCTe.dhRecbto;
        const QString fuso = FusoHorarioDaUF(SiglaUFDeCodigo(CTe.ide.cUF), recebido);
        const QString numero = QString::number(CTe.infCTe.versao > 0 ? CTe.infCTe.versao : 2.0, 'f', 2);
        Gerador.wTexto(CTe.procCTe.xml(numero, DataHoraParaTextoXML(recebido) + fuso));
    }
    comProtocolo.reset();
    Gerador.gtAjustarRegistros(CTe.infCTe.Id);
    return Gerador.ListaDeAlertas.isEmpty();
}

QString TCTeW::GerarSuplemento()
{
    Gerador.limpar();
    suplemento();
    return Gerador.ArquivoFormatoXML;
}

// The key names the document. A numeric code that was drawn for it stays with the document.
void TCTeW::identificar()
{
    TIde &ide = CTe.ide;
    const QString chave = ComporChaveAcesso(ide.cUF, CTe.emit_.CNPJ, ide.serie, ide.dhEmi.date(), ide.nCT,
                                            TpEmisParaCodigo(ide.tpEmis).toInt(), ide.cCT, ide.modelo);
    CTe.infCTe.Id = u"CTe" + chave;
    ide.cDV = DigitoDaChave(chave);
    ide.cCT = CodigoNumericoDaChave(chave);
    if (IdCSRT != 0 && !CSRT.isEmpty()) {
        CTe.infRespTec.idCSRT = IdCSRT;
        CTe.infRespTec.hashCSRT = HashCSRT(CSRT, chave);
    }
}

void TCTeW::suplemento()
{
    if (CTe.infCTeSupl.qrCodCTe.isEmpty()) return;
    const QString qrCode = u"<![CDATA[" + CTe.infCTeSupl.qrCodCTe + u"]]>";
    TGerador::Grupo suplemento(Gerador, "infCTeSupl");
    Gerador.wCampo(tcStr, "#196", "qrCodCTe", 50, 1000, 1, qrCode, "Texto com o QR-Code impresso no DACTE", false);
}

void TCTeW::assinatura()
{
    using enum TdfeTagAssinatura;
    TSignature &assinatura = CTe.signature;
    const bool inteira =
        cheio(assinatura.DigestValue) && cheio(assinatura.SignatureValue) && cheio(assinatura.X509Certificate);
    const bool nenhuma =
        !cheio(assinatura.DigestValue) && !cheio(assinatura.SignatureValue) && !cheio(assinatura.X509Certificate);
    const TdfeTagAssinatura quando = Opcoes.GerarTagAssinatura;
    const bool escrever = quando == taSomenteSeAssinada        ? inteira
                          : quando == taSomenteParaNaoAssinada ? nenhuma
                                                               : quando == taSempre;
    if (!escrever) return;
    assinatura.URI = u"#" + CTe.infCTe.Id;
    assinatura.GerarXML(Gerador);
}

// ---- Reading -------------------------------------------------------------------------------------------------------

bool TCTeR::LerXml()
{
    Leitor.Grupo = Leitor.Arquivo;
    CTe.infCTe.Id = Leitor.rAtributo("Id", "infCte");
    if (SoNumeros(CTe.infCTe.Id).isEmpty()) throw EBrException(QStringLiteral("Não encontrei o atributo: Id"));
    bool numero;
    CTe.infCTe.versao = Leitor.rAtributo("versao", "infCte").replace(u',', u'.').toDouble(&numero);
    if (!numero) throw EBrException(QStringLiteral("Não encontrei o atributo: versao"));

    LeiauteCTe(Leitor, CTe).infCte();

    Leitor.Grupo = Leitor.Arquivo;
    CTe.signature.ler(Leitor);
    if (!Leitor.rExtrai(1, "infCTeSupl").isEmpty()) Leitor.ler("qrCodCTe", CTe.infCTeSupl.qrCodCTe);
    CTe.procCTe.ler(Leitor);
    return true;
}

} // namespace cte
