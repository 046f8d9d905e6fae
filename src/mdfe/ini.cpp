// Sections and keys are declared once, in the order in which they are written; the same lines read them.
#include "mdfe/ini.h"

#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "dfe/excecao.h"
#include "dfe/secao.h"

#include <QRegularExpression>

namespace mdfe {

namespace {

using enum TIndicador;
using enum TModalMDFe;

// A line break would end the value: it becomes ";", as in the XML.
QString escrito(QString texto)
{
    static const QRegularExpression quebra(QStringLiteral("\r\n|[\r\n]"));
    return texto.replace(quebra, QStringLiteral(";"));
}
QString escrito(int numero) { return QString::number(numero); }
QString escrito(double numero)
{
    return QString::number(numero, 'f', QLocale::FloatingPointShortest).replace(u'.', u',');
}
QString escrito(Money quantia) { return quantia.toShortest(u','); }
QString escrito(QDate data) { return data.toString(u"dd/MM/yyyy"); }
QString escrito(const QDateTime &momento) { return escrito(momento.date()); }
template <class Enum>
    requires std::is_enum_v<Enum>
QString escrito(Enum membro)
{
    return codigoDe(membro).toString();
}

// The keys of one section, in either direction.
struct Campos
{
    Ini &ini;
    bool lendo;
    QString nome;
    QString numeros; // of this item and those around it: the sections inside it go on from there

    SecaoIni lida() const { return {ini, nome}; }
    bool contem(const char *chave) const { return ini.valor(nome, QLatin1StringView(chave)).has_value(); }

    // `ausente` stands in for a missing key, and for an empty code.
    template <class Valor>
    const Campos &operator()(const char *chave, Valor &valor, const std::type_identity_t<Valor> &ausente = {}) const
    {
        if (!lendo) ini.definir(nome, QLatin1StringView(chave), escrito(valor));
        else if (std::is_enum_v<Valor> ? lida().texto(chave).isEmpty() : !contem(chave)) valor = ausente;
        else lida().ler(chave, valor);
        return *this;
    }
};

// What tells the reader that a list has one more item.
using Continua = std::function<bool(const Campos &)>;
Continua com(const char *chave)
{
    return [chave](const Campos &c) { return c.contem(chave); };
}
Continua preenchida(const char *chave)
{
    return [chave](const Campos &c) { return !c.lida().texto(chave).isEmpty(); };
}
bool identificada(const Campos &c) { return c.contem("CNPJCPF") || c.contem("idEstrangeiro"); }

class Descricao
{
public:
    Descricao(Ini &ini, TMDFe &mdfe, bool lendo) : m_ini(ini), MDFe(mdfe), lendo(lendo) {}

    void documento(TdfeTipoEmissao emissao);
    void protocolo();
    void pagamentos();

private:
    void ide(TdfeTipoEmissao emissao);
    void emitente();
    void aereo();
    void aquav();
    void ferrov();
    void rodo();
    void infANTT();
    void pagamento(const Campos &c, TinfPagCollectionItem &pagamento);
    void veiculos();
    void dono(const Campos &c, Tprop &dono, const char *ieAusente);
    void documentos();
    void perigosos(const Campos &documento, TPeriCTeCollection &produtos);
    void unidades(const Campos &documento, TinfUnidTranspCollection &unidades);
    void lacres(const char *nome, const QString &numeros, TLacreCollection &lacres);
    void seguros();
    void produto();
    void totais();

    Campos secao(const char *nome, const QString &numeros = {}) const
    {
        return {m_ini, lendo, nome + numeros, numeros};
    }
    // The reader asks the text, the writer the document.
    bool se(const char *nome, const char *chave, bool escrever) const
    {
        return lendo ? preenchida(chave)(secao(nome)) : escrever;
    }

    // The sections of a repeated group: its name, the numbers of the groups around it, its own number.
    struct Nome
    {
        const char *base;
        QString numeros = {};
        int largura = 3;
        const char *outraBase = nullptr; // by which other programs call it, always with three digits
    };
    template <class Item, class Corpo>
    void lista(const Nome &nome, const Continua &continua, Colecao<Item> &itens, Corpo corpo)
    {
        for (size_t i = 0; lendo || i < itens.size(); ++i) {
            const auto numerada = [&](const char *base, int largura) {
                return secao(base, nome.numeros + QString::number(i + 1).rightJustified(largura, u'0'));
            };
            const Campos propria = numerada(nome.base, nome.largura);
            const bool outra = lendo && nome.outraBase && !continua(propria);
            const Campos campos = outra ? numerada(nome.outraBase, 3) : propria;
            if (lendo && !continua(campos)) return;
            corpo(campos, lendo ? itens.New() : itens[i]);
        }
    }

    Ini &m_ini;
    TMDFe &MDFe;
    const bool lendo;
};

void Descricao::documento(TdfeTipoEmissao emissao)
{
    ide(emissao);
    emitente();
    aereo();
    aquav();
    ferrov();
    rodo();
    documentos();
    seguros();
    produto();
    totais();
}

void Descricao::ide(TdfeTipoEmissao emissao)
{
    TIde &ide = MDFe.Ide;
    const Campos c = secao("ide");
    c("cUF", ide.cUF, CodigoUFDeSigla(secao("emit").lida().texto("UF")));
    c("tpEmit", ide.tpEmit)("tpTransp", ide.tpTransp, TTransportadorMDFe::ttETC)("mod", ide.modelo, "58");
    c("serie", ide.serie, 1)("nMDF", ide.nMDF)("cMDF", ide.cMDF)("modal", ide.modal)("dhEmi", ide.dhEmi);
    c("tpEmis", ide.tpEmis, emissao)("procEmi", ide.procEmi)("verProc", ide.verProc, "BrMDFe");
    c("UFIni", ide.UFIni)("UFFim", ide.UFFim)("dhIniViagem", ide.dhIniViagem);
    c("indCanalVerde", ide.indCanalVerde, tiNao)("indCarregaPosterior", ide.indCarregaPosterior, tiNao);
    lista({"CARR"}, preenchida("xMunCarrega"), ide.infMunCarrega, [](const Campos &c, auto &municipio) {
        c("cMunCarrega", municipio.cMunCarrega)("xMunCarrega", municipio.xMunCarrega);
    });
    lista({"PERC"}, preenchida("UFPer"), ide.infPercurso, [](const Campos &c, auto &uf) { c("UFPer", uf.UFPer); });
}

void Descricao::emitente()
{
    Temit &emitente = MDFe.emit_;
    TenderEmit &e = emitente.enderEmit;
    const Campos c = secao("emit");
    c(c.contem("CNPJCPF") ? "CNPJCPF" : "CNPJ", emitente.CNPJCPF);
    c("IE", emitente.IE)("xNome", emitente.xNome)("xFant", emitente.xFant);
    c("xLgr", e.xLgr)("nro", e.nro)("xCpl", e.xCpl)("xBairro", e.xBairro)("cMun", e.cMun)("xMun", e.xMun);
    c("CEP", e.CEP)("UF", e.UF)("fone", e.fone)("email", e.email);
}

// ---- Air, water, rail ----------------------------------------------------------------------------------------------

void Descricao::aereo()
{
    if (!se("aereo", "nac", MDFe.Ide.modal == moAereo)) return;
    Taereo &a = MDFe.aereo;
    const Campos c = secao("aereo");
    c("nac", a.nac)("matr", a.matr)("nVoo", a.nVoo)("cAerEmb", a.cAerEmb)("cAerDes", a.cAerDes)("dVoo", a.dVoo);
}

void Descricao::aquav()
{
    if (!se("aquav", "CNPJAgeNav", MDFe.Ide.modal == moAquaviario) && !se("aquav", "irin", false)) return;
    Taquav &a = MDFe.aquav;
    const Campos c = secao("aquav");
    c("CNPJAgeNav", a.CNPJAgeNav)("irin", a.irin)("tpEmb", a.tpEmb)("cEmbar", a.cEmbar)("xEmbar", a.xEmbar);
    c("nViag", a.nViagem)("cPrtEmb", a.cPrtEmb)("cPrtDest", a.cPrtDest)("prtTrans", a.prtTrans)("tpNav", a.tpNav);
    lista({"infTermCarreg", {}, 1}, com("cTermCarreg"), a.infTermCarreg, [](const Campos &c, auto &terminal) {
        c("cTermCarreg", terminal.cTermCarreg)("xTermCarreg", terminal.xTermCarreg);
    });
    lista({"infTermDescarreg", {}, 1}, com("cTermDescarreg"), a.infTermDescarreg, [](const Campos &c, auto &terminal) {
        c("cTermDescarreg", terminal.cTermDescarreg)("xTermDescarreg", terminal.xTermDescarreg);
    });
    lista({"infEmbComb", {}, 2}, com("cEmbComb"), a.infEmbComb,
          [](const Campos &c, auto &embarcacao) { c("cEmbComb", embarcacao.cEmbComb)("xBalsa", embarcacao.xBalsa); });
    lista({"infUnidCargaVazia"}, com("idUnidCargaVazia"), a.infUnidCargaVazia, [](const Campos &c, auto &vazia) {
        c("idUnidCargaVazia", vazia.idUnidCargaVazia)("tpUnidCargaVazia", vazia.tpUnidCargaVazia);
    });
    lista({"infUnidTranspVazia"}, com("idUnidTranspVazia"), a.infUnidTranspVazia, [](const Campos &c, auto &vazia) {
        c("idUnidTranspVazia", vazia.idUnidTranspVazia)("tpUnidTranspVazia", vazia.tpUnidTranspVazia);
    });
}

void Descricao::ferrov()
{
    if (!se("ferrov", "xPref", MDFe.Ide.modal == moFerroviario)) return;
    Tferrov &f = MDFe.ferrov;
    secao("ferrov")("xPref", f.xPref)("dhTrem", f.dhTrem)("xOri", f.xOri)("xDest", f.xDest)("qVag", f.qVag);
    lista({"vag"}, com("serie"), f.vag, [](const Campos &c, auto &vagao) {
        c("serie", vagao.serie)("nVag", vagao.nVag)("nSeq", vagao.nSeq)("TU", vagao.TU);
        c("pesoBC", vagao.pesoBC)("pesoR", vagao.pesoR)("tpVag", vagao.tpVag);
    });
}

// ---- Road ----------------------------------------------------------------------------------------------------------

void Descricao::rodo()
{
    if (!lendo && MDFe.Ide.modal != moRodoviario) return;
    secao("Rodo")("codAgPorto", MDFe.rodo.codAgPorto);
    infANTT();
    veiculos();
    lacres("lacRodo", {}, MDFe.rodo.lacRodo);
}

// Read whenever any of it is there: a toll voucher or a payment doesn't depend on an RNTRC.
void Descricao::infANTT()
{
    TinfANTT &antt = MDFe.rodo.infANTT;
    secao("infANTT")("RNTRC", antt.RNTRC);
    lista({"infCIOT"}, com("CNPJCPF"), antt.infCIOT,
          [](const Campos &c, auto &operacao) { c("CIOT", operacao.CIOT)("CNPJCPF", operacao.CNPJCPF); });
    secao("valePed")("categCombVeic", antt.valePed.categCombVeic);
    lista({"disp", {}, 3, "valePed"}, com("CNPJForn"), antt.valePed.disp, [](const Campos &c, auto &vale) {
        c("CNPJForn", vale.CNPJForn)("CNPJPg", vale.CNPJPg)("nCompra", vale.nCompra);
        c("vValePed", vale.vValePed)("tpValePed", vale.tpValePed);
    });
    lista({"infContratante"}, identificada, antt.infContratante, [](const Campos &c, auto &parte) {
        c("CNPJCPF", parte.CNPJCPF)("idEstrangeiro", parte.idEstrangeiro)("xNome", parte.xNome);
        TinfContrato &contrato = parte.infContrato;
        if (c.lendo || (!contrato.NroContrato.isEmpty() && !contrato.vContratoGlobal.isZero()))
            c("NroContrato", contrato.NroContrato)("vContratoGlobal", contrato.vContratoGlobal);
    });
    pagamentos();
}

void Descricao::pagamentos()
{
    lista({"infPag"}, identificada, MDFe.rodo.infANTT.infPag,
          [this](const Campos &c, auto &item) { pagamento(c, item); });
}

void Descricao::pagamento(const Campos &c, TinfPagCollectionItem &p)
{
    c("xNome", p.xNome)("idEstrangeiro", p.idEstrangeiro);
    if (!lendo || p.idEstrangeiro.isEmpty()) c("CNPJCPF", p.CNPJCPF);
    QString altoDesempenho = IndAltoDesempToStr(p.indAltoDesemp);
    c("vContrato", p.vContrato)("indAltoDesemp", altoDesempenho)("indPag", p.indPag)("vAdiant", p.vAdiant);
    c("indAntecipaAdiant", p.indAntecipaAdiant, tiNao)("tpAntecip", p.tpAntecip);
    p.indAltoDesemp = altoDesempenho == u"1" ? tiSim : tiNao;

    lista({"Comp", c.numeros}, com("vComp"), p.Comp,
          [](const Campos &c, auto &parte) { c("tpComp", parte.tpComp)("vComp", parte.vComp)("xComp", parte.xComp); });
    if (!lendo || p.indPag == TIndPag::ipPrazo)
        lista({"infPrazo", c.numeros}, com("vParcela"), p.infPrazo, [](const Campos &c, auto &parcela) {
            c("nParcela", parcela.nParcela, 1)("dVenc", parcela.dVenc)("vParcela", parcela.vParcela);
        });

    TinfBanc &b = p.infBanc;
    const Campos banco = secao("infBanc", c.numeros);
    banco("PIX", b.PIX);
    if (!lendo || b.PIX.isEmpty()) banco("CNPJIPEF", b.CNPJIPEF);
    if (!lendo || (b.PIX.isEmpty() && b.CNPJIPEF.isEmpty())) banco("codBanco", b.codBanco)("codAgencia", b.codAgencia);
}

void Descricao::veiculos()
{
    const auto veiculo = [](const Campos &c, auto &v) {
        c("cInt", v.cInt)("placa", v.placa)("RENAVAM", v.RENAVAM)("tara", v.tara)("capKG", v.capKG)("capM3", v.capM3);
        if constexpr (requires { v.tpRod; }) c("tpRod", v.tpRod, TcteTipoRodado::trTruck);
        c("tpCar", v.tpCar)("UF", v.UF);
    };
    TveicTracao &tracao = MDFe.rodo.veicTracao;
    if (se("veicTracao", "placa", !tracao.placa.isEmpty())) {
        veiculo(secao("veicTracao"), tracao);
        dono(secao("veicTracao"), tracao.prop, "ISENTO");
    }
    lista({"moto"}, com("xNome"), tracao.condutor,
          [](const Campos &c, auto &condutor) { c("CPF", condutor.CPF)("xNome", condutor.xNome); });
    lista({"reboque", {}, 2}, com("placa"), MDFe.rodo.veicReboque, [&](const Campos &c, auto &reboque) {
        veiculo(c, reboque);
        dono(c, reboque.prop, "");
    });
}

void Descricao::dono(const Campos &c, Tprop &dono, const char *ieAusente)
{
    c("CNPJCPF", dono.CNPJCPF);
    if (lendo && dono.CNPJCPF.isEmpty()) return;
    c("RNTRC", dono.RNTRC)("xNome", dono.xNome)("IE", dono.IE, ieAusente)("UFProp", dono.UF)("tpProp", dono.tpProp);
}

// ---- The documents carried -----------------------------------------------------------------------------------------

// The sections inside a document carry the numbers of town and document, not its kind: the first CT-e and the first
// NF-e of one town share them.
void Descricao::documentos()
{
    lista({"DESC"}, preenchida("xMunDescarga"), MDFe.infDoc.infMunDescarga, [this](const Campos &c, auto &municipio) {
        c("cMunDescarga", municipio.cMunDescarga)("xMunDescarga", municipio.xMunDescarga);
        lista({"infCTe", c.numeros}, com("chCTe"), municipio.infCTe, [this](const Campos &c, auto &cte) {
            c("chCTe", cte.chCTe)("SegCodBarra", cte.SegCodBarra)("indReentrega", cte.indReentrega);
            perigosos(c, cte.peri);
            TinfEntregaParcial &parcial = cte.infEntregaParcial;
            secao("infEntregaParcial", c.numeros)("qtdTotal", parcial.qtdTotal)("qtdParcial", parcial.qtdParcial);
            unidades(c, cte.infUnidTransp);
        });
        lista({"infNFe", c.numeros}, com("chNFe"), municipio.infNFe, [this](const Campos &c, auto &nfe) {
            c("chNFe", nfe.chNFe)("SegCodBarra", nfe.SegCodBarra)("indReentrega", nfe.indReentrega);
            perigosos(c, nfe.peri);
            unidades(c, nfe.infUnidTransp);
        });
        lista({"infMDFeTransp", c.numeros}, com("chMDFe"), municipio.infMDFeTransp, [this](const Campos &c, auto &m) {
            c("chMDFe", m.chMDFe)("indReentrega", m.indReentrega);
            perigosos(c, m.peri);
            unidades(c, m.infUnidTransp);
        });
    });
}

void Descricao::perigosos(const Campos &documento, TPeriCTeCollection &produtos)
{
    lista({"peri", documento.numeros}, com("nONU"), produtos, [](const Campos &c, auto &p) {
        c("nONU", p.nONU)("xNomeAE", p.xNomeAE)("xClaRisco", p.xClaRisco)("grEmb", p.grEmb);
        c("qTotProd", p.qTotProd)("qVolTipo", p.qVolTipo);
    });
}

void Descricao::unidades(const Campos &documento, TinfUnidTranspCollection &unidades)
{
    lista({"infUnidTransp", documento.numeros}, com("idUnidTransp"), unidades, [this](const Campos &c, auto &u) {
        c("idUnidTransp", u.idUnidTransp)("qtdRat", u.qtdRat)("tpUnidTransp", u.tpUnidTransp);
        lacres("lacUnidTransp", c.numeros, u.lacUnidTransp);
        lista({"infUnidCarga", c.numeros}, com("idUnidCarga"), u.infUnidCarga, [this](const Campos &c, auto &carga) {
            c("idUnidCarga", carga.idUnidCarga)("qtdRat", carga.qtdRat)("tpUnidCarga", carga.tpUnidCarga);
            lacres("lacUnidCarga", c.numeros, carga.lacUnidCarga);
        });
    });
}

void Descricao::lacres(const char *nome, const QString &numeros, TLacreCollection &lacres)
{
    lista({nome, numeros}, com("nLacre"), lacres, [](const Campos &c, auto &lacre) { c("nLacre", lacre.nLacre); });
}

// ---- Insurance, product, totals ------------------------------------------------------------------------------------

void Descricao::seguros()
{
    const auto continua = [this](const Campos &c) {
        return preenchida("xSeg")(c) || preenchida("nApol")(c) || secao("aver", c.numeros + u"001").lida().existe();
    };
    lista({"seg"}, continua, MDFe.seg, [this](const Campos &c, auto &seguro) {
        c("respSeg", seguro.respSeg)("CNPJCPF", seguro.CNPJCPF);
        c("xSeg", seguro.xSeg)("CNPJ", seguro.CNPJ)("nApol", seguro.nApol);
        lista({"aver", c.numeros}, com("nAver"), seguro.aver, [](const Campos &c, auto &a) { c("nAver", a.nAver); });
    });
}

void Descricao::produto()
{
    TprodPred &p = MDFe.prodPred;
    const Campos c = secao("prodPred");
    if (lendo && !c.lida().existe()) return;
    c("tpCarga", p.tpCarga)("xProd", p.xProd)("cEAN", p.cEAN)("NCM", p.NCM);
    const auto local = [this](const char *nome, TinfLocal &local) {
        secao(nome)("CEP", local.CEP)("latitude", local.latitude)("longitude", local.longitude);
    };
    local("infLocalCarrega", p.infLocalCarrega);
    local("infLocalDescarrega", p.infLocalDescarrega);
}

void Descricao::totais()
{
    Ttot &tot = MDFe.tot;
    const Campos c = secao("tot");
    c("qCTe", tot.qCTe)("qNFe", tot.qNFe)("qMDFe", tot.qMDFe);
    if (lendo) c("qCT", tot.qCT)("qNF", tot.qNF);
    c("vCarga", tot.vCarga)("qCarga", tot.qCarga)("cUnid", tot.cUnid, TUnidMed::uKG);

    lacres("lacres", {}, MDFe.lacres);
    lista({"autXML", {}, 2, "autXML"}, preenchida("CNPJCPF"), MDFe.autXML,
          [](const Campos &c, auto &autorizado) { c("CNPJCPF", autorizado.CNPJCPF); });
    secao("infAdic")("infAdFisco", MDFe.infAdic.infAdFisco)("infCpl", MDFe.infAdic.infCpl);
    TinfRespTec &r = MDFe.infRespTec;
    if (const Campos c = secao("infRespTec"); !lendo || c.lida().existe())
        c("CNPJ", r.CNPJ)("xContato", r.xContato)("email", r.email)("fone", r.fone);
}

void Descricao::protocolo()
{
    TProtDFe &p = MDFe.procMDFe;
    QString recebido = p.dhRecbto.toString(u"dd/MM/yyyy HH:mm:ss");
    const Campos c = secao("procMDFe");
    c("tpAmb", p.tpAmb)("verAplic", p.verAplic)("chMDFe", p.chDFe)("dhRecbto", recebido);
    c("nProt", p.nProt)("digVal", p.digVal)("cStat", p.cStat)("xMotivo", p.xMotivo);
}

} // namespace

TVersaoMDFe LerIniDoMDFe(TMDFe &mdfe, const QString &texto, TVersaoMDFe versao, TdfeTipoEmissao emissao)
{
    Ini ini(texto);
    Campos{ini, true, QStringLiteral("infMDFe"), {}}("versao", mdfe.infMDFe.versao, VersaoMDFeToDbl(versao));
    Descricao(ini, mdfe, true).documento(emissao);
    return CodigoParaVersaoMDFe(QString::number(mdfe.infMDFe.versao, 'f', 2));
}

TinfPagCollection PagamentosDoIni(Ini ini)
{
    TMDFe mdfe;
    Descricao(ini, mdfe, true).pagamentos();
    return mdfe.rodo.infANTT.infPag;
}

QString IniDoMDFe(const TMDFe &mdfe)
{
    if (!ChaveAcessoValida(mdfe.infMDFe.Id))
        throw EBrMDFeException(QStringLiteral("MDF-e inconsistente para gerar INI. Chave inválida."));
    Ini ini;
    TMDFe copia = mdfe; // the description serves the reader too, and so takes a document that it may change
    Descricao descricao(ini, copia, false);
    descricao.documento(copia.Ide.tpEmis);
    descricao.protocolo();
    return ini.texto();
}

} // namespace mdfe
