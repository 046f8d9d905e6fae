#include "exemplos.h"

#include "dfe/chave.h"

#include <stdexcept>

using namespace cte;

using enum TcteTipoCTe;
using enum TcteTipoServico;
using enum TcteModal;
using enum TdfeCSTIcms;

QString chaveDeTeste(int numero, int modelo)
{
    return ComporChaveAcesso(35, "11222333000181", 1, QDate(2023, 2, 9), numero, 1, 10203040, modelo);
}

namespace {

const char *cnpjs[] = {"11222333000181", "11444777000161", "33000167000101", "60701190000104", "00000000000191"};

TEndereco endereco()
{
    return {"Rua das Flores", "100", "Sala 2", "Centro", 3550308, "SAO PAULO", 1310100, "SP", 1058, "BRASIL"};
}

TEnderEmit enderecoDoEmitente()
{
    return {"Avenida Brasil", "S/N", "Galpao", "Distrito", 3550308, "SAO PAULO", 1310100, "SP", "1133334444"};
}

// What every document has.
TCTe base(int modelo)
{
    TCTe cte;
    cte.infCTe.versao = 3;
    TIde &ide = cte.ide;
    ide.cUF = 35;
    ide.cCT = 10203040;
    ide.CFOP = 5353;
    ide.natOp = "PRESTACAO DE SERVICO DE TRANSPORTE";
    ide.modelo = modelo;
    ide.serie = 1;
    ide.nCT = 123;
    ide.dhEmi = QDateTime(QDate(2023, 2, 9), QTime(10, 15, 20));
    ide.tpImp = TdfeTipoImpressao::tiRetrato;
    ide.verProc = "1.0";
    ide.cMunEnv = 3550308;
    ide.xMunEnv = "SAO PAULO";
    ide.UFEnv = "SP";

    cte.compl_.xCaracAd = "FRAGIL";
    cte.compl_.xCaracSer = "EXPRESSO";
    cte.compl_.xEmi = "MARIA";
    cte.compl_.xObs = "PRIMEIRA & SEGUNDA";
    cte.compl_.ObsCont = {{"PLACA", "ABC1D23"}, {"A & B", "<TEXTO>"}};
    cte.compl_.ObsFisco = {{"REGIME", "ESPECIAL"}};

    cte.emit_ = {cnpjs[0], "110042490114", "", "TRANSPORTES EXEMPLO LTDA", "EXEMPLO", enderecoDoEmitente(), {}};
    cte.autXML = {{cnpjs[4]}, {"12345678909"}};
    cte.infRespTec = {cnpjs[1], "JOAO", "joao@exemplo.com.br", "1155556666", 0, ""};
    cte.infCTeSupl.qrCodCTe =
        "https://nfe.fazenda.sp.gov.br/CTeConsulta/qrCode?chCTe=" + chaveDeTeste(123, modelo) + "&tpAmb=1";
    cte.signature.DigestValue = "AAECAwQFBgcICQoLDA0ODxAREhM=";
    cte.signature.SignatureValue = "AQIDBA==";
    cte.signature.X509Certificate = "BQYHCA==";
    return cte;
}

void valores(TCTe &cte)
{
    cte.vPrest = {Money(1500), Money(1400), {{"FRETE PESO", Money(1200)}, {"PEDAGIO", Money(300)}}};
    cte.imp.ICMS.ICMS00 = {cst00, Money(1500), Money(12), Money(180)};
    cte.imp.vTotTrib = Money(200);
    cte.imp.infAdFisco = "SEM INFORMACAO";
}

TCTe carga(TcteModal modal)
{
    TCTe cte = base(57);
    cte.ide.modal = modal;
    cte.ide.cMunIni = cte.ide.cMunFim = 3550308;
    cte.ide.xMunIni = cte.ide.xMunFim = "SAO PAULO";
    cte.ide.UFIni = cte.ide.UFFim = "SP";
    cte.ide.xDetRetira = "NO BALCAO";
    cte.compl_.origCalc = cte.compl_.destCalc = "SAO PAULO";
    cte.emit_.IEST = "110042490115";
    cte.rem = {cnpjs[1], "ISENTO", "REMETENTE SA", "REMETENTE", "1122223333", endereco(), "rem@exemplo.com.br", {}};
    cte.exped = {cnpjs[2], "123456789", "EXPEDIDOR SA", "1122223333", endereco(), "exp@exemplo.com.br"};
    cte.receb = {cnpjs[3], "", "RECEBEDOR SA", "", endereco(), ""};
    cte.dest = {"12345678909", "", "DESTINATARIO", "1122223333", "123456789", endereco(), "dest@exemplo.com.br", {}};
    valores(cte);

    TInfCTeNorm &norm = cte.infCTeNorm;
    norm.infCarga = {
        Money(10000),
        "AUTOPECAS",
        "CAIXAS",
        {{TUnidMed::uKG, "PESO BRUTO", Money(1250)}, {TUnidMed::uUNIDADE, "CAIXA", Money::fromParts(105000)}},
        Money(9000)};
    return cte;
}

TCTe rodoviario()
{
    TCTe cte = carga(mdRodoviario);
    cte.ide.indGlobalizado = TIndicador::tiSim;
    cte.compl_.fluxo = {"SAO", {{"CWB"}, {"FLN"}}, "POA", "R1"};
    TEntrega &entrega = cte.compl_.Entrega;
    entrega.TipoData = TcteTipoDataPeriodo::tdNoPeriodo;
    entrega.noPeriodo = {TcteTipoDataPeriodo::tdNoPeriodo, QDate(2023, 2, 10), QDate(2023, 2, 12)};
    entrega.TipoHora = TcteTipoHorarioIntervalo::thNoIntervalo;
    entrega.noInter = {TcteTipoHorarioIntervalo::thNoIntervalo, QTime(0, 0), QTime(18, 30)};

    TInfCTeNorm &norm = cte.infCTeNorm;
    const TinfUnidCargaCollectionItem conteiner = {
        TdfeUnidCarga::ucContainer, "CONT1", {{"L3"}}, Money::fromParts(15000)};
    const TinfUnidTranspCollectionItem carreta = {
        TdfeUnidTransp::utRodoReboque, "ABC1D23", {{"L1"}, {"L2"}}, {conteiner, conteiner}, Money(2)};
    norm.infDoc.infNFe = {{chaveDeTeste(1, 55), "123456789", QDate(2023, 2, 12), {carreta}, {}},
                          {chaveDeTeste(2, 55), "", {}, {}, {conteiner, conteiner}}};
    norm.docAnt.emiDocAnt = {{cnpjs[2],
                              "123456789",
                              "SP",
                              "ANTERIOR SA",
                              {{{{TcteTipoDocumentoAnterior::daATRE, "1", "A", "77", QDate(2023, 2, 1)}}, {}},
                               {{}, {{"", chaveDeTeste(3)}}}}}};
    norm.rodo.RNTRC = "12345678";
    norm.rodo.occ = {{"1", 5, QDate(2023, 2, 8), {cnpjs[3], "7", "110042490114", "SP", "1122223333"}}};
    norm.veicNovos = {{"9BWZZZ377VT004251", "AZ", "AZUL", "GOL", Money(50000), Money(900)}};
    norm.cobr = {{"F1", Money(1500), Money(100), Money(1400)}, {{"D1", QDate(2023, 3, 9), Money(1400)}}};
    norm.infGlobalizado.xObs = "DIVERSOS DESTINATARIOS";
    norm.infServVinc.infCTeMultimodal = {{chaveDeTeste(4)}};
    return cte;
}

TCTe aereo()
{
    TCTe cte = carga(mdAereo);
    cte.ide.toma4 = {TcteTomador::tmOutros, cnpjs[4],   "123456789",          "TOMADOR SA", "TOMADOR",
                     "1122223333",          endereco(), "toma@exemplo.com.br"};
    cte.ide.toma03.Toma = TcteTomador::tmOutros;
    cte.ide.UFFim = "RJ"; // another state, and a taker who pays no ICMS: the tax is shared
    cte.ide.indIEToma = TdfeindIEDest::inNaoContribuinte;
    cte.imp.ICMS.SituTrib = cst90;
    cte.imp.ICMS.ICMS90 = {cst90, Money(10), Money(1350), Money(12), Money(162), Money(5)};
    cte.imp.ICMS.ICMS00 = {};
    TInfNFCollectionItem nf;
    nf.nRoma = "R1";
    nf.nPed = "P1";
    nf.serie = "1";
    nf.nDoc = "123";
    nf.dEmi = QDate(2023, 2, 8);
    nf.vBC = nf.vProd = nf.vNF = Money(1000);
    nf.vICMS = Money(180);
    nf.nCFOP = 5102;
    nf.nPeso = Money::fromParts(125500);
    cte.infCTeNorm.infDoc.infNF = {nf};
    cte.infCTeNorm.aereo = {123456789,
                            "12345678901",
                            QDate(2023, 2, 10),
                            "",
                            "",
                            {"M", "T1", Money(3)},
                            {"10X20X30", {{TpInfManu::imCEEAV}, {TpInfManu::imOUTRO}}, ""}};
    TPeriCollectionItem perigoso;
    perigoso.nONU = "1203";
    perigoso.qTotEmb = "2 CAIXAS";
    perigoso.qTotProd = "10.5000";
    perigoso.uniAP = TpUniMed::umLitros;
    cte.infCTeNorm.peri = {perigoso};
    return cte;
}

TCTe aquaviario()
{
    TCTe cte = carga(mdAquaviario);
    cte.imp.ICMS.SituTrib = cst41;
    cte.imp.ICMS.ICMS45.CST = cst41;
    cte.imp.ICMS.ICMS00 = {};
    cte.infCTeNorm.infDoc.infOutros = {
        {TcteTipoDocumento::tdOutros, "RECIBO", "9", QDate(2023, 2, 8), Money(10), {}, {}, {}}};
    TAquav &aquav = cte.infCTeNorm.aquav;
    aquav.vPrest = Money(1500);
    aquav.vAFRMM = Money(150);
    aquav.xNavio = "ALVORADA";
    aquav.balsa = {{"B1"}, {"B2"}};
    aquav.nViag = "12";
    aquav.direc = TcteDirecao::drSul;
    aquav.tpNav = TTipoNavegacao::tnCabotagem;
    aquav.irin = "IRIN1";
    aquav.detCont = {{"CONT1", {{"L1"}, {"L2"}}, {{}, {{chaveDeTeste(5, 55), Money(1)}}}},
                     {"CONT2", {}, {{{"1", "55", Money()}}, {}}}};
    return cte;
}

TCTe ferroviario()
{
    TCTe cte = carga(mdFerroviario);
    cte.imp.ICMS.SituTrib = cst60;
    cte.imp.ICMS.ICMS60 = {cst60, Money(1500), Money(180), Money(12), Money(1)};
    cte.imp.ICMS.ICMS00 = {};
    cte.infCTeNorm.infDoc.infNFe = {{chaveDeTeste(1, 55), "", {}, {}, {}}};
    TFerrov &ferrov = cte.infCTeNorm.ferrov;
    ferrov.tpTraf = TcteTipoTrafego::ttMutuo;
    ferrov.trafMut = {TcteTrafegoMutuo::tmDestino, TcteTrafegoMutuo::tmOrigem, chaveDeTeste(6)};
    ferrov.vFrete = Money(700);
    ferrov.fluxo = "F1";
    ferrov.ferroEnv = {{cnpjs[2],
                        "3",
                        "123456789",
                        "FERROVIA SA",
                        {"Estacao", "1", "Patio", "Centro", 3550308, "SAO PAULO", 1310100, "SP"}}};
    return cte;
}

TCTe dutoviario()
{
    TCTe cte = carga(mdDutoviario);
    cte.imp.ICMS.SituTrib = cst20;
    cte.imp.ICMS.ICMS20 = {cst20, Money(10), Money(1350), Money(12), Money(162)};
    cte.imp.ICMS.ICMS00 = {};
    cte.infCTeNorm.infDoc.infNFe = {{chaveDeTeste(1, 55), "", {}, {}, {}}};
    cte.infCTeNorm.duto = {Money::fromParts(15000), QDate(2023, 2, 9), QDate(2023, 2, 10)};
    return cte;
}

TCTe multimodal()
{
    TCTe cte = carga(mdMultimodal);
    cte.ide.tpServ = tsMultimodal;
    cte.imp.ICMS.SituTrib = cstICMSOutraUF;
    cte.imp.ICMS.ICMSOutraUF = {cst90, Money(10), Money(1350), Money(12), Money(162)};
    cte.imp.ICMS.ICMS00 = {};
    cte.infCTeNorm.multimodal = {"COTM1", TdfeindNegociavel::inNegociavel, "SEGURADORA", cnpjs[4], "A1", "V1"};
    return cte;
}

TCTe complemento()
{
    TCTe cte = carga(mdRodoviario);
    cte.ide.tpCTe = tcComplemento;
    cte.imp.ICMS.SituTrib = cstICMSSN;
    cte.imp.ICMS.ICMSSN.indSN = 1;
    cte.imp.ICMS.ICMS00 = {};
    cte.infCTeNorm = {};
    cte.infCteComp.chave = chaveDeTeste(7);
    return cte;
}

TCTe anulacao()
{
    TCTe cte = carga(mdRodoviario);
    cte.ide.tpCTe = tcAnulacao;
    cte.infCTeNorm = {};
    cte.infCteAnu = {chaveDeTeste(8), QDate(2023, 2, 7)};
    return cte;
}

TCTe substituto()
{
    TCTe cte = carga(mdRodoviario);
    cte.ide.tpCTe = tcSubstituto;
    cte.infCTeNorm.infDoc.infNFe = {{chaveDeTeste(1, 55), "", {}, {}, {}}};
    cte.infCTeNorm.rodo.RNTRC = "ISENTO";
    TInfCteSub &sub = cte.infCTeNorm.infCteSub;
    sub.chCte = chaveDeTeste(9);
    sub.indAlteraToma = TIndicador::tiSim;
    sub.tomaICMS.refNF = {cnpjs[1], "55", 1, 2, 33, Money(1500), QDate(2023, 2, 8)};
    return cte;
}

TCTe outrosServicos(TcteTipoServico servico)
{
    TCTe cte = base(67);
    cte.ide.tpServ = servico;
    cte.ide.cMunIni = 3550308;
    cte.ide.xMunIni = "SAO PAULO";
    cte.ide.UFIni = "SP";
    cte.ide.infPercurso = {{"MG"}, {"BA"}};
    cte.compl_.Entrega.TipoData = TcteTipoDataPeriodo::tdNaoInformado;
    cte.compl_.Entrega.TipoHora = TcteTipoHorarioIntervalo::thNaoInformado;
    cte.toma = {cnpjs[1], "123456789", "TOMADOR SA", "TOMADOR", "1122223333", endereco(), "toma@exemplo.com.br"};
    valores(cte);
    cte.infCTeNorm.infServico = {"TRANSPORTE", Money(40)};
    cte.infCTeNorm.seg = {{TcteRspSeg::rsEmitenteCTe, "SEGURADORA", "A1", "", Money()}};
    return cte;
}

TCTe pessoas()
{
    TCTe cte = outrosServicos(tsTranspPessoas);
    cte.imp.infTribFed.vPIS = Money(3);
    cte.infCTeNorm.infDocRef = {{"", "", "", {}, Money(), chaveDeTeste(2, 63)},
                                {"9", "1", "2", QDate(2023, 2, 8), Money(5), ""}};
    // The vehicle is registered in another state than its owner, who has no state registration.
    cte.infCTeNorm.rodoOS = {
        "",
        QString(25, u'1'),
        {"ABC1D23", "123456789", {"12345678909", "123456789012", "", "JOSE", "", "MG", TcteProp::tpOutros}, "SP"},
        {TtpFretamento::tfEventual, QDateTime(QDate(2023, 2, 10), QTime(7, 0))}};
    return cte;
}

TCTe valoresOS()
{
    TCTe cte = outrosServicos(tsTranspValores);
    cte.infCTeNorm.refCTeCanc = chaveDeTeste(4, 67);
    cte.infCTeNorm.cobr = {{"F1", Money(1500), Money(), Money(1500)}, {}};
    cte.infCTeNorm.infGTVe = {
        {chaveDeTeste(5, 64), {{TtpComp::tcMalote, Money(100), "MALOTE"}, {TtpComp::tcCustodia, Money(50), ""}}}};
    return cte;
}

TCTe guia()
{
    TCTe cte = base(64);
    cte.ide.tpCTe = tcGTVe;
    cte.ide.tpServ = tsGTV;
    cte.ide.dhSaidaOrig = QDateTime(QDate(2023, 2, 9), QTime(11, 0));
    cte.ide.dhChegadaDest = QDateTime(QDate(2023, 2, 9), QTime(12, 0));
    cte.compl_.Entrega.TipoData = TcteTipoDataPeriodo::tdNaoInformado;
    cte.compl_.Entrega.TipoHora = TcteTipoHorarioIntervalo::thNaoInformado;
    cte.rem = {cnpjs[1], "ISENTO", "REMETENTE SA", "", "", endereco(), "", {}};
    cte.dest = {cnpjs[2], "123456789", "DESTINATARIO SA", "", "", endereco(), "", {}};
    cte.origem = cte.destino = enderecoDoEmitente();
    cte.detGTV = {{{TEspecie::teNumerario, Money(50000), TtpNumerario::tnEstrangeiro, "DOLAR"}},
                  Money(3),
                  {{"ABC1D23", "SP", "12345678"}}};
    return cte;
}

} // namespace

const std::vector<Exemplo> &exemplos()
{
    static const std::vector<Exemplo> todos = {
        {"rodoviario", "cte", "rodo", "cteModalRodoviario", rodoviario()},
        {"aereo", "cte", "aereo", "cteModalAereo", aereo()},
        {"aquaviario", "cte", "aquav", "cteModalAquaviario", aquaviario()},
        {"ferroviario", "cte", "ferrov", "cteModalFerroviario", ferroviario()},
        {"dutoviario", "cte", "duto", "cteModalDutoviario", dutoviario()},
        {"multimodal", "cte", "multimodal", "cteMultiModal", multimodal()},
        {"complemento", "cte", nullptr, nullptr, complemento()},
        {"anulacao", "cte", nullptr, nullptr, anulacao()},
        {"substituto", "cte", "rodo", "cteModalRodoviario", substituto()},
        {"pessoas", "cteOS", "rodoOS", "cteModalRodoviarioOS", pessoas()},
        {"valores", "cteOS", nullptr, nullptr, valoresOS()},
        {"guia", "GTVe", nullptr, nullptr, guia()},
    };
    return todos;
}

TCTe simples()
{
    TCTe cte = carga(mdRodoviario);
    cte.rem.IE = "110042490114";
    cte.dest.ISUF.clear();
    cte.exped = {};
    cte.receb = {};
    cte.infCTeNorm.infDoc.infNFe = {{chaveDeTeste(1, 55), "", {}, {}, {}}};
    cte.infCTeNorm.rodo.RNTRC = "12345678";
    return cte;
}

const TCTe &exemplo(const char *nome)
{
    for (const Exemplo &e : exemplos())
        if (qstrcmp(e.nome, nome) == 0) return e.documento;
    throw std::invalid_argument(nome);
}
