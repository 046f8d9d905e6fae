#include "dfe/mensagens.h"

#include "base/clock.h"
#include "base/rotinas.h"

namespace {

const QString espacoNFe = QStringLiteral("http://www.portalfiscal.inf.br/nfe");

QString raiz(const QString &nome, const QString &ns, const QString &versao)
{
    return nome + u" xmlns=\"" + ns + u"\" versao=\"" + versao + u'"';
}

QString completo(const QString &numero, int largura)
{
    return numero.isEmpty() ? numero : numero.rightJustified(largura, u'0');
}

} // namespace

bool RespostaDFe::lerCabecalho(const QString &grupo)
{
    if (Leitor.rExtrai(1, grupo).isEmpty()) return false;
    versao = Leitor.rAtributo("versao", grupo);
    Leitor.ler("tpAmb", tpAmb);
    Leitor.ler("verAplic", verAplic);
    Leitor.ler("cStat", cStat);
    Leitor.ler("xMotivo", xMotivo);
    Leitor.ler("cUF", cUF);
    return true;
}

// ---- Status of the service ----------------------------------------------------------------------------------------

bool TConsStatServ::GerarXML()
{
    Gerador.limpar();
    TGerador::Grupo consulta(Gerador, raiz(u"consStatServ" + m_grupo, m_ns, m_versao));
    Gerador.wCampo(tcStr, "FP03", "tpAmb", 1, 1, 1, tpAmb, "Identificação do Ambiente");
    if (m_comUF) Gerador.wCampo(tcInt, "FP04", "cUF", 2, 2, 1, cUF, "Código da UF (Unidade da Federação)");
    Gerador.wCampo(tcStr, "FP05", "xServ", 6, 6, 1, "STATUS", "Descrição do serviço");
    return Gerador.ListaDeAlertas.isEmpty();
}

QString TConsStatServ::ObterNomeArquivo() { return Clock::now().toString(u"yyyyMMddHHmmss") + u"-ped-sta.xml"; }

bool TRetConsStatServ::LerXml()
{
    return tentar([this] {
        if (!lerCabecalho(u"retConsStatServ" + m_grupo)) return false;
        Leitor.ler("dhRecbto", dhRecbto);
        Leitor.ler("tMed", tMed);
        Leitor.ler("dhRetorno", dhRetorno);
        Leitor.ler("xObs", xObs);
        return true;
    });
}

// ---- Result of a batch --------------------------------------------------------------------------------------------

bool TConsReciDFe::GerarXML()
{
    Gerador.limpar();
    TGerador::Grupo consulta(Gerador, raiz(u"consReci" + m_grupo, m_ns, m_versao));
    Gerador.wCampo(tcStr, "BP03", "tpAmb", 1, 1, 1, tpAmb, "Identificação do Ambiente");
    Gerador.wCampo(tcEsp, "BP04", "nRec", 15, 15, 1, nRec, "Número do recibo");
    return Gerador.ListaDeAlertas.isEmpty();
}

QString TConsReciDFe::ObterNomeArquivo() const { return SoNumeros(nRec) + u"-ped-rec.xml"; }

bool TRetConsReciDFe::LerXML()
{
    ProtDFe.clear();
    return tentar([this] {
        if (!lerCabecalho(u"retConsReci" + m_grupo)) return false;
        Leitor.ler("nRec", nRec);
        Leitor.ler("cMsg", cMsg);
        Leitor.ler("xMsg", xMsg);
        if (cStat != 104) return true;
        for (int i = 1; !Leitor.rExtrai(1, u"prot" + m_grupo, {}, i).isEmpty(); ++i) {
            TProtDFeRecebido &prot = ProtDFe.emplace_back();
            prot.XMLprotDFe = Leitor.Grupo;
            prot.lerCampos(Leitor, m_grupo);
        }
        return true;
    });
}

// ---- Register of taxpayers ----------------------------------------------------------------------------------------

bool TConsCad::GerarXML()
{
    Gerador.limpar();
    TGerador::Grupo consulta(Gerador, raiz(QStringLiteral("ConsCad"), espacoNFe, Versao));
    TGerador::Grupo info(Gerador, "infCons");
    Gerador.wCampo(tcStr, "GP04", "xServ", 8, 8, 1, "CONS-CAD", "Descrição do serviço");
    Gerador.wCampo(tcStr, "GP05", "UF", 2, 2, 1, UF, "Sigla da UF");
    if (!IE.isEmpty()) Gerador.wCampo(tcStr, "GP06", "IE", 2, 14, 1, IE, "Inscrição Estadual");
    else if (!CNPJ.isEmpty()) Gerador.wCampoCNPJCPF("GP07", "CNPJ", CNPJ);
    else Gerador.wCampoCNPJCPF("GP08", "CPF", CPF);
    return Gerador.ListaDeAlertas.isEmpty();
}

bool TRetConsCad::LerXML()
{
    InfCad.clear();
    return tentar([this] {
        Leitor.Grupo = Leitor.Arquivo;
        const QString versaoDaResposta = Leitor.rAtributo("versao");
        if (!lerCabecalho(QStringLiteral("infCons"))) return false;
        versao = versaoDaResposta;
        const auto numeros = [this](QString &cnpj, QString &cpf) {
            Leitor.ler("CNPJ", cnpj);
            Leitor.ler("CPF", cpf);
            cnpj = completo(cnpj, 14);
            cpf = completo(cpf, 11);
        };
        numeros(CNPJ, CPF);
        Leitor.ler("UF", UF);
        Leitor.ler("IE", IE); // asked by another number, it is that of the first record
        Leitor.ler("dhCons", dhCons);
        for (int i = 1; !Leitor.rExtrai(2, "infCad", {}, i).isEmpty(); ++i) {
            TInfCad &cad = InfCad.emplace_back();
            numeros(cad.CNPJ, cad.CPF);
            CNPJ = cad.CNPJ;
            CPF = cad.CPF;
            Leitor.ler("IE", cad.IE);
            Leitor.ler("UF", cad.UF);
            Leitor.ler("cSit", cad.cSit);
            Leitor.ler("indCredNFe", cad.indCredNFe);
            Leitor.ler("indCredCTe", cad.indCredCTe);
            Leitor.ler("xNome", cad.xNome);
            Leitor.ler("xFant", cad.xFant);
            Leitor.ler("xRegApur", cad.xRegApur);
            Leitor.ler("CNAE", cad.CNAE);
            Leitor.ler("dIniAtiv", cad.dIniAtiv);
            Leitor.ler("dUltSit", cad.dUltSit);
            Leitor.ler("dBaixa", cad.dBaixa);
            Leitor.ler("IEUnica", cad.IEUnica);
            Leitor.ler("IEAtual", cad.IEAtual);
            Leitor.ler("xLgr", cad.xLgr);
            Leitor.ler("nro", cad.nro);
            Leitor.ler("xCpl", cad.xCpl);
            Leitor.ler("xBairro", cad.xBairro);
            Leitor.ler("cMun", cad.cMun);
            Leitor.ler("xMun", cad.xMun);
            Leitor.ler("CEP", cad.CEP);
        }
        if (InfCad.empty()) InfCad.emplace_back();
        return true;
    });
}
