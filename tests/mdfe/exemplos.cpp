#include "exemplos.h"

#include "dfe/chave.h"
#include "mdfe/documento.h"

#include <stdexcept>

using namespace mdfe;

namespace exemplos_mdfe {

namespace {

const char *cnpjs[] = {"11222333000181", "11444777000161", "33000167000101", "60701190000104"};
const char *cpfs[] = {"12345678909", "52998224725"};

Money quantia(const char *texto) { return *Money::fromText(texto); }

TinfUnidTranspCollection unidades()
{
    using enum TdfeUnidCarga;
    return {{TdfeUnidTransp::utRodoTracao,
             "ABC1D23",
             {{"L1"}, {"L2"}},
             {{ucContainer, "MSCU1234567", {{"L3"}}, quantia("0,75")}, {ucPallet, "P7", {}, quantia("0,75")}},
             quantia("1,5")},
            {TdfeUnidTransp::utRodoReboque, "XYZ9876", {}, {}, {}}};
}

TPeriCTeCollection perigosos() { return {{"1203", "GASOLINA", "3", "II", "200 L", "1 TAMBOR"}}; }

TMDFe completo(TModalMDFe modal)
{
    TMDFe m = simples(2);
    m.rodo = {};
    m.Ide.modal = modal;
    m.Ide.infMunCarrega.push_back({3509502, "CAMPINAS"});
    m.Ide.dhIniViagem = QDateTime(QDate(2024, 5, 31), QTime(14, 0));
    m.Ide.indCanalVerde = m.Ide.indCarregaPosterior = TIndicador::tiSim;
    m.infDoc.infMunDescarga[0].infCTe[0] = {chave(1, 57), QString(36, u'7'), "1", unidades(), perigosos(), {}};
    m.infDoc.infMunDescarga.push_back(
        {2910800, "FEIRA DE SANTANA", {{chave(3, 57), "", "", {}, {}, {}}}, {}, {}, {}, {}});
    m.tot.qCTe = 3;
    m.seg.push_back({TRspSegMDFe::rsTomadorServico, cpfs[0], "OUTRA & CIA", cnpjs[3], "77", {{"A1"}, {"A2"}, {"A3"}}});
    m.prodPred = {
        TCarga::tcPerigosaCargaGeral, "COMBUSTIVEL", "7891000100103", "27101259", {1310100, 0, 0}, {0, -23.5, -46.6}};
    m.lacres = {{"1"}, {"2"}, {"3"}};
    m.autXML = {{cnpjs[1]}, {cpfs[0]}};
    m.infAdic = {"REGIME ESPECIAL 12/2024", "ENTREGAR NO PORTAO 2; TUBOS 3/4\" <FRAGIL> ;NAO EMPILHAR"};
    m.infRespTec = {cnpjs[1], "JOAO", "joao@exemplo.com.br", "1155556666", 0, ""};
    m.signature.DigestValue = "AAECAwQFBgcICQoLDA0ODxAREhM=";
    m.signature.SignatureValue = "AQIDBA==";
    m.signature.X509Certificate = "BQYHCA==";
    return m;
}

TMDFe rodoviario()
{
    using enum TIndicador;
    TMDFe m = completo(TModalMDFe::moRodoviario);
    m.Ide.tpTransp = TTransportadorMDFe::ttTAC;
    Trodo &rodo = m.rodo = simples().rodo;
    TinfANTT &antt = rodo.infANTT;
    antt.infCIOT = {{rodo.CIOT = "123456789012", cpfs[0]}, {"210987654321", cnpjs[1]}};
    antt.valePed = {{{cnpjs[2], cnpjs[0], "4455", quantia("1234,5"), TtpValePed::tvpTAG},
                     {cnpjs[2], cpfs[0], "4456", Money(80), {}}},
                    TcategCombVeic::tcVeicCom5Eixos};
    antt.infContratante.push_back({"FOREIGN INC", "", "AB-12345", {"C-9", Money(90000)}});
    antt.infPag = {
        {"JOSE DA SILVA",
         cpfs[0],
         "",
         {{TComp::tcOutros, Money(3000), "FRETE"}},
         Money(3000),
         tiSim,
         TIndPag::ipPrazo,
         Money(1000),
         tiSim,
         {{7, QDate(2024, 6, 30), Money(2000)}},
         TtpAntecip::taNaoPermiteAntecipar,
         {"", "", "", "jose@exemplo.com.br"}},
        {"",
         "",
         "AB-12345",
         {{TComp::tcImpostos, Money(10), ""}},
         Money(10),
         tiNao,
         {},
         {},
         tiNao,
         {},
         {},
         {"", "", cnpjs[3], ""}},
        {"", cnpjs[1], "", {{{}, Money(5), ""}}, Money(5), tiNao, {}, {}, tiNao, {}, {}, {"001", "1234", "", ""}}};
    rodo.veicTracao.prop = {cpfs[0], "87654321", "JOSE DA SILVA", "ISENTO", "MG", TcteProp::tpTACIndependente};
    rodo.veicTracao.condutor.push_back({"MARIA DE SOUZA", cpfs[1]});
    rodo.veicReboque = {{"R1",
                         "XYZ9876",
                         "987654321",
                         6000,
                         30000,
                         90,
                         {cnpjs[1], "11223344", "LOCADORA LTDA", "", "PR", TcteProp::tpOutros},
                         TcteTipoCarroceria::tcSider,
                         "SC"},
                        {"", "XYZ9877", "", 5000, 20000, 0, {}, {}, ""}};
    rodo.codAgPorto = "AG-77";
    rodo.lacRodo = {{"R-1"}, {"R-2"}};
    return m;
}

TMDFe aereo()
{
    TMDFe m = completo(TModalMDFe::moAereo);
    m.aereo = {"PR", "GTA", "AB1234", "GRU", "SSA", QDate(2024, 6, 1)};
    m.infDoc.infMunDescarga[0].infCTe[0].infEntregaParcial = {Money(10), Money()};
    return m;
}

TMDFe aquaviario()
{
    TMDFe m = completo(TModalMDFe::moAquaviario);
    m.aquav = {"",
               "PP1234",
               "06",
               "EMB1",
               "RIO NEGRO",
               "15",
               "BRSSZ",
               "BRSSA",
               "VITORIA",
               TTipoNavegacao::tnCabotagem,
               {{"T1", "TERMINAL UM"}},
               {{"T2", "TERMINAL DOIS"}},
               {{"B1", "BALSA UM"}},
               {{"ULD55", TdfeUnidCarga::ucULD}},
               {{"DEF4G56", TdfeUnidTransp::utRodoReboque}}};
    m.infDoc.infMunDescarga.push_back(
        {2800308, "ARACAJU", {}, {}, {}, {}, {{chave(9, 58), "1", unidades(), perigosos()}}});
    m.tot.qMDFe = 1;
    return m;
}

// Own goods, by a person: invoices in place of bills of lading, and no insurer.
TMDFe ferroviario()
{
    TMDFe m = completo(TModalMDFe::moFerroviario);
    m.Ide.tpEmit = TTpEmitenteMDFe::teTranspCargaPropria;
    m.Ide.serie = 920;
    m.emit_.CNPJCPF = cpfs[1];
    m.ferrov = {"K12",
                QDateTime(QDate(2024, 5, 31), QTime(9, 0)),
                "ZBL",
                "ZSA",
                2,
                {{quantia("12,5"), Money(12), "HFE", "ABC", 1001, 1, quantia("55,25")},
                 {Money(20), Money(19), "", "ABD", 1002, 0, Money(60)}}};
    m.infDoc.infMunDescarga = {
        {2927408, "SALVADOR", {}, {}, {{chave(5, 55), QString(36, u'7'), "1", unidades(), perigosos()}}, {}, {}}};
    m.seg = {{{}, "", "", "", "123", {}}};
    m.tot = {0, 0, 1, 0, 0, Money(500), TUnidMed::uTON, quantia("115,25")};
    return m;
}

TMDFe antigo(TTpEmitenteMDFe emitente)
{
    TMDFe m = simples();
    m.infMDFe.versao = 1;
    m.Ide.tpEmit = emitente;
    m.seg = {};
    m.prodPred = {};
    m.rodo.infANTT = {};
    m.rodo.CIOT = "123456789012";
    m.rodo.valePed.disp = {{cnpjs[2], cnpjs[0], "4455", {}, {}}};
    TinfMunDescargaCollectionItem &municipio = m.infDoc.infMunDescarga[0];
    if (emitente == TTpEmitenteMDFe::teTransportadora) {
        municipio.infCT = {{"4711", 2, 1, QDate(2024, 5, 30), Money(700), unidades()}};
        m.tot.qCT = 1;
    } else {
        municipio.infCTe = {};
        municipio.infNF = {{cnpjs[1], "SP", 815, 3, QDate(2024, 5, 30), Money(700), 123456, unidades()}};
        m.tot.qNF = std::exchange(m.tot.qCTe, 0);
    }
    return m;
}

} // namespace

QString chave(int numero, int modelo)
{
    return ComporChaveAcesso(35, cnpjs[0], 1, QDate(2024, 5, 31), numero, 1, 10203040, modelo);
}

QString texto(TMDFe documento)
{
    TMDFeW escritor(documento);
    escritor.GerarXml();
    return escritor.Gerador.ArquivoFormatoXML;
}

TMDFe lido(const QString &xml)
{
    TMDFe documento;
    TMDFeR leitor(documento);
    leitor.Leitor.Arquivo = xml;
    leitor.LerXml();
    return documento;
}

TMDFe simples(int conhecimentos)
{
    TMDFe m;
    m.infMDFe.versao = 3;
    TIde &ide = m.Ide;
    ide.cUF = 35;
    ide.modelo = "58";
    ide.serie = 1;
    ide.nMDF = 1234;
    ide.cMDF = 10203040;
    ide.dhEmi = QDateTime(QDate(2024, 5, 31), QTime(8, 30));
    ide.verProc = "1.0";
    ide.UFIni = "SP";
    ide.UFFim = "BA";
    ide.infMunCarrega = {{3550308, "SAO PAULO"}};
    ide.infPercurso = {{"RJ"}, {"MG"}};
    m.emit_ = {cnpjs[0],
               "110042490114",
               "TRANSPORTES EXEMPLO LTDA",
               "EXEMPLO",
               {"AVENIDA BRASIL", "1500", "GALPAO 2", "DISTRITO", 3550308, "SAO PAULO", 1310100, "SP", "1133334444",
                "frete@exemplo.com.br"}};

    m.rodo.RNTRC = m.rodo.infANTT.RNTRC = "12345678";
    m.rodo.infANTT.infContratante.New().CNPJCPF = cnpjs[1];
    m.rodo.veicTracao = {"V1",
                         "ABC1D23",
                         "12345678901",
                         8000,
                         15000,
                         45,
                         {},
                         {{"JOSE DA SILVA", cpfs[0]}},
                         TcteTipoRodado::trCavaloMecanico,
                         TcteTipoCarroceria::tcFechada,
                         "SP"};

    TinfMunDescargaCollectionItem &municipio = m.infDoc.infMunDescarga.New();
    municipio.cMunDescarga = 2927408;
    municipio.xMunDescarga = "SALVADOR";
    for (int i = 1; i <= conhecimentos; ++i) {
        TinfCTeCollectionItem &cte = municipio.infCTe.New();
        cte.chCTe = chave(i, 57);
        cte.infUnidTransp = {{{}, "ABC1D23", {}, {{TdfeUnidCarga::ucOutros, QString::number(i), {}, 1}}, 1}};
    }
    m.seg = {{{}, "", "SEGURADORA MODELO", cnpjs[2], "5500123", {{"00"}}}};
    m.prodPred.tpCarga = TCarga::tcCargaGeral;
    m.prodPred.xProd = "PRODUTOS DIVERSOS";
    m.tot = {conhecimentos, 0, 0, 0, 0, quantia("152.300,50"), TUnidMed::uKG, quantia("12.450,125")};
    return m;
}

TMDFe autorizado(TMDFe m)
{
    TMDFeW(m).GerarXml();
    TProtDFe &protocolo = m.procMDFe;
    protocolo.chDFe = m.infMDFe.Id.mid(4);
    protocolo.verAplic = "RS20240531";
    protocolo.dhRecbto = QDateTime(QDate(2024, 5, 31), QTime(8, 31, 5));
    protocolo.nProt = "935240000012345";
    protocolo.digVal = "AAECAwQFBgcICQoLDA0ODxAREhM=";
    protocolo.cStat = 100;
    protocolo.xMotivo = "Autorizado o uso do MDF-e & <tudo>";
    m.infMDFeSupl.qrCodMDFe = "https://dfe-portal.svrs.rs.gov.br/mdfe/qrCode?chMDFe=" + protocolo.chDFe + "&tpAmb=1";
    return m;
}

const std::vector<Exemplo> &todos()
{
    static const std::vector<Exemplo> exemplos = {
        {"rodoviario", rodoviario(), "rodo", "mdfeModalRodoviario"},
        {"aereo", aereo(), "aereo", "mdfeModalAereo"},
        {"aquaviario", aquaviario(), "aquav", "mdfeModalAquaviario"},
        {"ferroviario", ferroviario(), "ferrov", "mdfeModalFerroviario"},
        {"antigo", antigo(TTpEmitenteMDFe::teTransportadora), "rodo", nullptr},
        {"antigoComNotas", antigo(TTpEmitenteMDFe::teTranspCargaPropria), "rodo", nullptr}};
    return exemplos;
}

TMDFe exemplo(const std::string &nome)
{
    for (const Exemplo &este : todos())
        if (este.nome == nome) return este.documento;
    throw std::invalid_argument(nome);
}

} // namespace exemplos_mdfe
