// Who issued what for whom, and what the printer adds to it.
#include "cte/dacte_conjuntos.h"

#include "base/rotinas.h"
#include "cte/partes.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/protocolo.h"

namespace cte::dacte {

// ---- Identification ------------------------------------------------------------------------------------------------

// Printing goes on without an address that isn't known.
static QString enderecoDeConsulta(const TCTe &cte, const Impressor &impressor)
{
    try {
        return impressor.BrCTE() ? impressor.BrCTE()->GetURLConsulta(cte.ide.cUF, cte.ide.tpAmb) : QString();
    } catch (const EBrDFeException &) {
        return {};
    }
}

void Identificacao(Tabela &t, const TCTe &cte, const Impressor &impressor)
{
    const TIde &ide = cte.ide;
    const bool globalizado = ide.indGlobalizado == TIndicador::tiSim;
    const auto numero = [](int valor) { return QString::number(valor); };
    t.row([&] {
        t.text("Versao", 4);
        t.text("Id", 44, SoNumeros(cte.infCTe.Id));
        t.text("Chave", 60, ChaveAcessoEmGrupos(cte.infCTe.Id));
        t.text("CUF", 2, numero(ide.cUF));
        t.text("CCT", 9, numero(ide.cCT));
        t.text("CFOP", 4, numero(ide.CFOP));
        t.text("NatOp", 60, ide.natOp);
        t.text("forPag", 50, um(ide.forPag, {"Pago", "A Pagar", "Outros"}));
        t.text("Mod_", 2, numero(ide.modelo));
        t.text("Serie", 3, numero(ide.serie));
        t.text("NCT", 11, NumeroDocumentoFormatado(numero(ide.nCT)));
        t.moment("dhEmi", ide.dhEmi);
        t.text("TpImp", 1, ide.tpImp == TdfeTipoImpressao::tiRetrato ? "1" : "2");
        t.text("TpEmis", 50, ide.tpEmis == TdfeTipoEmissao::teNormal ? "1" : "5");
        t.text("CDV", 1, numero(ide.cDV));
        t.text("TpAmb", 1, TpAmbParaCodigo(ide.tpAmb));
        t.text("TpCT", 50, um(ide.tpCTe, {"Normal", "Complemento", "Anulação", "Substituto"}));
        t.text("ProcEmi", 1, ide.procEmi == TdfeProcessoEmissao::peAplicativoContribuinte ? "0" : "");
        t.text("VerProc", 20, ide.verProc);
        t.text("cMunEmi", 7, numero(ide.cMunEnv));
        t.text("xMunEmi", 60, ide.xMunEnv);
        t.text("UFEmi", 2, ide.UFEnv);
        t.text("modal", 2, TpModalParaCodigo(ide.modal));
        t.text("tpServ", 50,
               um(ide.tpServ, {"Normal", "Subcontratação", "Redespacho", "Intermediário", "Vinc. a Multimodal",
                               "Transporte de Pessoas", "Transporte de Valores", "Excesso de Bagagem"}));
        t.text("indGlobalizado", 3, globalizado ? "Sim" : "Não");
        t.text("ObsGlobalizado", 256, globalizado ? cte.infCTeNorm.infGlobalizado.xObs : QString());
        t.text("cMunIni", 7, numero(ide.cMunIni));
        t.text("xMunIni", 60, ide.xMunIni);
        t.text("UFIni", 2, ide.UFIni);
        t.text("cMunFim", 7, numero(ide.cMunFim));
        t.text("xMunFim", 60, ide.xMunFim);
        t.text("UFFim", 2, ide.UFFim);
        t.text("retira", 1, TcteRetiraParaCodigo(ide.retira));
        t.text("xDetRetira", 160, ide.xDetRetira);
        const bool outros = !ide.toma4.xNome.isEmpty();
        t.text("toma", 50,
               um(outros ? TcteTomador::tmOutros : ide.toma03.Toma,
                  {"Remetente", "Expedidor", "Recebedor", "Destinatário", "Outros"}));
        t.text("refCTE", 44, ide.refCTe);
        t.text("URL", 1000, enderecoDeConsulta(cte, impressor));
    });
}

// ---- Parties -------------------------------------------------------------------------------------------------------

static void endereco(Tabela &t, const TEndereco &e, const QString &xMun, bool comPais = true)
{
    t.text("XLgr", 255, e.xLgr);
    t.text("Nro", 60, e.nro);
    t.text("XCpl", 60, e.xCpl);
    t.text("XBairro", 60, e.xBairro);
    t.text("CMun", 7, QString::number(e.cMun));
    t.text("XMun", 60, xMun);
    t.text("UF", 2, e.UF);
    t.text("CEP", 9, cep(e.CEP));
    t.text("CPais", 4, comPais ? QString::number(e.cPais) : QString());
    t.text("XPais", 60, e.xPais);
}

// A party that the document lacks has its row too.
static void parte(Tabela &t, const TParte &parte, bool comPais = true)
{
    t.text("CNPJ", 18, documento(parte.CNPJCPF));
    t.text("XNome", 60, parte.xNome);
    t.text("XFant", 60, parte.xFant);
    endereco(t, parte.endereco, municipio(parte.endereco.xMun), comPais);
    t.text("Fone", 17, telefone(parte.fone));
    t.text("IE", 20, parte.IE);
    t.text("IM", 15);
    t.text("IEST", 20);
    t.text("CRT", 1);
}

void Emitente(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TEmit &quem = cte.emit_;
    const TEnderEmit &e = quem.enderEmit;
    const TEndereco onde{e.xLgr, e.nro, e.xCpl, e.xBairro, e.cMun, e.xMun, e.CEP, e.UF, 0, {}};
    t.row([&] {
        parte(t, {quem.CNPJ, quem.IE, quem.xNome, quem.xFant, e.fone, {}, onde}, false);
        t.text("DADOS_ENDERECO", 1000);
    });
}

void Remetente(Tabela &t, const TCTe &cte, const Impressor &)
{
    t.row([&] { parte(t, Parte(cte, TcteTomador::tmRemetente)); });
}

void Expedidor(Tabela &t, const TCTe &cte, const Impressor &)
{
    t.row([&] { parte(t, Parte(cte, TcteTomador::tmExpedidor)); });
}

void Recebedor(Tabela &t, const TCTe &cte, const Impressor &)
{
    t.row([&] { parte(t, Parte(cte, TcteTomador::tmRecebedor)); });
}

void Destinatario(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TDest &dest = cte.dest;
    t.row([&] {
        t.text("CNPJCPF", 18, documento(dest.CNPJCPF));
        t.text("XNome", 60, dest.xNome);
        endereco(t, dest.enderDest, municipio(dest.enderDest.xMun));
        t.text("Fone", 17, telefone(dest.fone));
        t.text("IE", 20, dest.IE);
        t.text("ISUF", 9, dest.ISUF);
    });
}

void TomadorDoServico(Tabela &t, const TCTe &cte, const Impressor &)
{
    const TParte tomador = Tomador(cte);
    t.row([&] {
        t.text("CNPJ", 18, documento(tomador.CNPJCPF));
        t.text("IE", 20, tomador.IE);
        t.text("XNome", 60, tomador.xNome);
        t.text("XFant", 60, tomador.xFant);
        t.text("Fone", 17, telefone(tomador.fone));
        endereco(t, tomador.endereco, tomador.endereco.xMun);
        t.text("Email", 60, cte.ide.modelo == 67 ? tomador.email : QString());
    });
}

// ---- What the printer adds: marks, protocol, stub, logo ------------------------------------------------------------

namespace {

bool denegado(const TCTe &cte) { return cStatDenegado(cte.procCTe.cStat); }
bool cancelado(const TCTe &cte, const Impressor &impressor)
{
    return impressor.Cancelada || cStatCancelado(cte.procCTe.cStat);
}

struct Protocolo
{
    QString rotuloDaChave, chave, descricao, valor; // the key is that of the contingency
};

Protocolo protocoloDe(const TCTe &cte, const Impressor &impressor, const QString &nome)
{
    using enum TdfeTipoEmissao;
    const auto &protocolo = cte.procCTe;
    const TdfeTipoEmissao emissao = cte.ide.tpEmis;
    const bool semServico = emissao == teContingencia || emissao == teFSDA;
    const QString autorizado = protocolo.nProt + u' ' + dataHora(protocolo.dhRecbto);

    if (emissao == teNormal || emissao == teSCAN || cStatDefinitivo(protocolo.cStat)) {
        const QString valor = !impressor.Protocolo.isEmpty()             ? impressor.Protocolo
                              : !semServico && protocolo.nProt.isEmpty() ? nome + u" sem Autorização de Uso da SEFAZ"
                                                                         : autorizado;
        return {"CHAVE DE ACESSO",
                {},
                cancelado(cte, impressor) ? "PROTOCOLO DE HOMOLOGAÇÃO DO CANCELAMENTO"
                : denegado(cte)           ? "PROTOCOLO DE DENEGAÇÃO DE USO"
                                          : "PROTOCOLO DE AUTORIZAÇÃO DE USO",
                valor};
    }
    const QString chave = TBrCTe::GerarChaveContingencia(cte);
    const auto emContingencia = [&](const QString &descricao, const QString &valor) -> Protocolo {
        return {"CHAVE DE ACESSO", chave, descricao, valor};
    };
    if (semServico) return emContingencia(u"DADOS DO " + nome.toUpper(), ChaveAcessoEmGrupos(chave));
    if (emissao == teDPEC && protocolo.nProt.isEmpty())
        return emContingencia("NÚMERO DE REGISTRO EPEC", impressor.Protocolo);
    if (emissao == teDPEC || emissao == teSVCRS || emissao == teSVCSP)
        return emContingencia("PROTOCOLO DE AUTORIZAÇÃO DE USO", autorizado);
    return emContingencia({}, {});
}

// Across the page, so that nobody takes the paper for more than it is.
QString marcaDagua(const TCTe &cte, const Impressor &impressor, const QString &nome)
{
    using enum TdfeTipoEmissao;
    if (cte.ide.tpAmb == TdfeTipoAmbiente::taHomologacao) return nome + u" sem Valor Fiscal\nHOMOLOGAÇÃO";
    const bool semServico = cte.ide.tpEmis == teContingencia || cte.ide.tpEmis == teFSDA;
    if (impressor.Protocolo.isEmpty() && cte.procCTe.nProt.isEmpty())
        return semServico ? QString() : nome + u" sem Autorização\nde Uso da SEFAZ";
    if (cancelado(cte, impressor)) return nome + u" Cancelado";
    return denegado(cte) ? nome + u" Denegado" : QString();
}

} // namespace

void Parametros(Tabela &t, const TCTe &cte, const Impressor &impressor)
{
    const QString nome = cte.ide.modelo == 67 ? "CT-e OS" : "CT-e";
    const Protocolo protocolo = protocoloDe(cte, impressor, nome);
    const QString resumo = u"EMIT: " + cte.emit_.xNome + u" - EMISSÃO: " + cte.ide.dhEmi.toString(u"dd/MM/yyyy")
                           + u"  - TOMADOR: " + Tomador(cte).xNome + u" - VALOR A RECEBER: R$ "
                           + cte.vPrest.vRec.toText();
    t.row([&] {
        t.text("ResumoCanhoto", 200, impressor.ExibeResumoCanhoto ? resumo : QString());
        t.text("Mensagem0", 60, marcaDagua(cte, impressor, nome));
        t.text("Versao", 5, cte.infCTe.versao == 2 ? "2.00" : "3.00");
        t.text("Imagem", 256, impressor.Logo);
        t.text("Sistema", 150, impressor.Sistema);
        t.text("Usuario", 60, impressor.Usuario);
        t.text("Site", 60, impressor.Site);
        t.text("Email", 60, impressor.Email);
        t.text("Desconto", 60, impressor.ImprimeDescPorc ? "DESC %" : "V.DESC.");
        t.text("ChaveAcesso_Descricao", 90, protocolo.rotuloDaChave);
        t.text("Contingencia_ID", 36, protocolo.chave);
        t.text("Contingencia_Descricao", 60, protocolo.descricao);
        t.text("Contingencia_Valor", 60, protocolo.valor);
        t.text("PrintCanhoto", 1, QString::number(int(impressor.PosCanhoto)));
        t.number("LinhasPorPagina");
        t.bytes("LogoCarregado", imagem(impressor.Logo));
    });
}

} // namespace cte::dacte
