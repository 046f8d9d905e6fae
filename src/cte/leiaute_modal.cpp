#include "cte/leiaute.h"

#include "dfe/auxiliar.h"

namespace cte {

using enum TcteModal;

namespace {

constexpr const char *dscRNTRC = "Registro Nacional de Transportadores Rodoviários de Carga";
constexpr const char *dscUF = "Código da UF (Unidade da Federação)";

} // namespace

// The group of the document's own mode. The reader takes whichever is there.
void LeiauteCTe::infModal()
{
    const TcteModal modal = CTe.ide.modal;
    const auto g = envelope(v3() ? "infModal versaoModal=\"3.00\"" : "infModal versaoModal=\"2.00\"", "#366");
    if (auto g = grupo("rodo", "#01", modal == mdRodoviario && !modelo(67))) rodo();
    if (auto g = grupo("rodoOS", "#01", modal == mdRodoviario && modelo(67))) rodoOS();
    if (auto g = grupo("aereo", "#01", modal == mdAereo)) aereo();
    if (auto g = grupo("aquav", "#01", modal == mdAquaviario)) aquav();
    if (auto g = grupo("ferrov", "#01", modal == mdFerroviario)) ferrov();
    if (auto g = grupo("duto", "#01", modal == mdDutoviario)) duto();
    if (auto g = grupo("multimodal", "#01", modal == mdMultimodal)) multimodal();
}

// ---- Road ----------------------------------------------------------------------------------------------------------

void LeiauteCTe::rodo()
{
    TRodo &rodo = CTe.infCTeNorm.rodo;
    rntrc("#02", rodo.RNTRC);
    if (se(!v3())) {
        campo(tcDat, "#03", "dPrev", 10, 10, 1, rodo.dPrev, "Data prevista de entrega");
        campo(tcStr, "#04", "lota", 1, 1, 1, rodo.lota, "Indicador de lotação");
        campo(tcStr, "#05", "CIOT", 12, 12, 0, rodo.CIOT, "Código Identificador da Operação de Transporte");
    }
    if (lendo() && CTe.infCTe.versao < 2) { // the carried documents had no date of their own
        TInfDoc &documentos = CTe.infCTeNorm.infDoc;
        for (auto &nf : documentos.infNF) nf.dPrev = rodo.dPrev;
        for (auto &nfe : documentos.infNFe) nfe.dPrev = rodo.dPrev;
        for (auto &outro : documentos.infOutros) outro.dPrev = rodo.dPrev;
    }
    occ();
    if (!se(!v3())) return;

    for (auto &vale : lista("valePed", "#16", rodo.valePed, "990", "Valor do Vale-Pedágio")) {
        campo(tcStr, "#17", "CNPJForn", 14, 14, 1, vale.CNPJForn, "CNPJ(MF)");
        campo(tcStr, "#18", "nCompra", 1, 20, 1, vale.nCompra, "Número do Comprovante de Compra");
        campo(tcStr, "#19", "CNPJPg", 14, 14, 0, vale.CNPJPg, "CNPJ(MF)");
        campo(tcDe2, "#20", "vValePed", 1, 15, 1, vale.vValePed, "Valor do Vale-Pedágio");
    }
    const bool lotacao = rodo.lota == TcteLotacao::ltSim;
    if (se(lotacao)) veic();
    lacres("lacRodo", "#41", "#42", rodo.lacRodo, "990", "Grupo de lacres");
    if (se(lotacao))
        for (auto &motorista : lista("moto", "#43", rodo.moto, "990", "Grupo de lacres")) {
            campo(tcStr, "#44", "xNome", 2, 60, 1, motorista.xNome, "Razão Social ou Nome");
            campo(tcStr, "#45", "CPF", 11, 11, 1, motorista.CPF, "CPF");
        }
}

void LeiauteCTe::occ()
{
    for (auto &ordem : lista("occ", "#06", CTe.infCTeNorm.rodo.occ, "10", "Ordens de Coleta associadas")) {
        campo(tcStr, "#07", "serie", 1, 3, 0, ordem.serie, "Série do Documento Fiscal");
        campo(tcInt, "#08", "nOcc", 1, 6, 1, ordem.nOcc, "Número da Ordem de Coleta");
        campo(tcDat, "#09", "dEmi", 10, 10, 1, ordem.dEmi, "Data de emissão");
        if (auto g = grupo("emiOcc", "#10")) {
            cnpj("#11", ordem.emiOcc.CNPJ);
            campo(tcStr, "#12", "cInt", 1, 10, 0, ordem.emiOcc.cInt, "Código interno do emitente");
            ieDigitos("#13", ordem.emiOcc.IE, ordem.emiOcc.UF);
            uf("#14", "UF", ordem.emiOcc.UF, dscUF);
            fone("#15", ordem.emiOcc.fone);
        }
    }
}

void LeiauteCTe::veic()
{
    for (auto &veiculo : lista("veic", "#21", CTe.infCTeNorm.rodo.veic, "4", "Veiculos")) {
        campo(tcStr, "#22", "cInt", 1, 10, 0, veiculo.cInt, "Código interno do Veículo");
        campo(tcStr, "#23", "RENAVAM", 9, 11, 1, veiculo.RENAVAM, "RENAVAM");
        campo(tcStr, "#24", "placa", 1, 7, 1, veiculo.placa, "Placa do Veículo");
        campo(tcInt, "#25", "tara", 1, 6, 1, veiculo.tara, "Tara em kg");
        campo(tcInt, "#26", "capKG", 1, 6, 1, veiculo.capKG, "Capacidade em kg");
        campo(tcInt, "#27", "capM3", 1, 3, 1, veiculo.capM3, "Capacidade em m³");
        campo(tcStr, "#28", "tpProp", 1, 1, 1, veiculo.tpProp, "Tipo de Proprietário");
        campo(tcStr, "#29", "tpVeic", 1, 1, 1, veiculo.tpVeic, "Tipo de Veículo");
        campo(tcStr, "#30", "tpRod", 2, 2, 1, veiculo.tpRod, "Tipo de Rodado");
        campo(tcStr, "#31", "tpCar", 2, 2, 1, veiculo.tpCar, "Tipo de Carroceria");
        uf("#32", "UF", veiculo.UF, dscUF);

        TProp &dono = veiculo.Prop;
        if (auto g = grupo("prop", "#33", cheio(dono.CNPJCPF) || cheio(dono.RNTRC) || cheio(dono.xNome))) {
            cnpjCpf("#34", "#35", dono.CNPJCPF);
            rntrc("#36", dono.RNTRC);
            campo(tcStr, "#37", "xNome", 2, 60, 1, dono.xNome, "Razão Social ou Nome");
            if (se(cheio(dono.IE))) ie("#38", 2, 1, dono.IE, dono.UF);
            uf("#39", "UF", dono.UF, dscUF);
            campo(tcStr, "#40", "tpProp", 1, 1, 1, dono.tpProp, "Tipo de Proprietário");
        }
    }
}

void LeiauteCTe::rntrc(QAnyStringView id, QString &valor)
{
    if (!lendo() && valor == u"ISENTO") campo(tcStr, id, "RNTRC", 6, 6, 1, valor, dscRNTRC);
    else digitos(tcStr, id, "RNTRC", 8, 8, 1, valor, dscRNTRC);
}

// ---- Road of a CT-e OS ---------------------------------------------------------------------------------------------

void LeiauteCTe::rodoOS()
{
    TRodoOS &rodo = CTe.infCTeNorm.rodoOS;
    autorizacao("#02", "#03", rodo.TAF, rodo.NroRegEstadual);
    if (auto g = grupo("veic", "#04", cheio(rodo.veic.placa))) veicOS();

    TinfFretamento &fretamento = rodo.infFretamento;
    const bool fretado =
        CTe.ide.tpServ == TcteTipoServico::tsTranspPessoas && fretamento.tpFretamento != TtpFretamento::tfNenhum;
    if (auto g = grupo("infFretamento", "#17", fretado)) {
        campo(tcStr, "#18", "tpFretamento", 1, 1, 1, fretamento.tpFretamento, "Tipo de Fretamento");
        if (se(fretamento.tpFretamento == TtpFretamento::tfEventual && fretamento.dhViagem.isValid()))
            dataHora("#19", "dhViagem", fretamento.dhViagem, "Data / Hora da Viagem");
    }
}

void LeiauteCTe::veicOS()
{
    TVeicOS &veiculo = CTe.infCTeNorm.rodoOS.veic;
    TPropOS &dono = veiculo.prop;
    campo(tcStr, "#05", "placa", 1, 7, 1, veiculo.placa, "Placa do Veículo");
    campo(tcStr, "#06", "RENAVAM", 9, 11, 0, veiculo.RENAVAM, "RENAVAM");
    if (auto g = grupo("prop", "#07", cheio(dono.CNPJCPF) || cheio(dono.xNome))) {
        cnpjCpf("#08", "#09", dono.CNPJCPF);
        autorizacao("#10", "#11", dono.TAF, dono.NroRegEstadual);
        campo(tcStr, "#12", "xNome", 2, 60, 1, dono.xNome, "Razão Social ou Nome");
        ie("#13", 0, 1, dono.IE, dono.UF); // stands there empty for an owner without one
        uf("#14", "UF", dono.UF, dscUF);
        campo(tcStr, "#15", "tpProp", 1, 1, 1, dono.tpProp, "Tipo de Proprietário");
    }
    campo(tcStr, "#16", "UF", 2, 2, 0, veiculo.UF, dscUF);
    if (!veiculo.UF.isEmpty()) alerta("#16", "UF", "Sigla da UF", SiglaUFValida(veiculo.UF));
}

// By what right people are carried: the national authorisation, else the state's.
void LeiauteCTe::autorizacao(QAnyStringView idTAF, QAnyStringView idRegistro, QString &TAF, QString &NroRegEstadual)
{
    const bool nacional = !TAF.isEmpty();
    if (se(nacional)) campo(tcStr, idTAF, "TAF", 12, 12, 1, TAF, "Termo de Autorização de Fretamento");
    if (se(!nacional))
        campo(tcStr, idRegistro, "NroRegEstadual", 25, 25, 1, NroRegEstadual, "Número do Registro Estadual");
}

// ---- Air -----------------------------------------------------------------------------------------------------------

void LeiauteCTe::aereo()
{
    TAereo &aereo = CTe.infCTeNorm.aereo;
    campo(tcInt, "#02", "nMinu", 9, 9, 0, aereo.nMinu, "Número da Minuta");
    campo(tcStr, "#03", "nOCA", 11, 11, 0, aereo.nOCA, "Número Operacional do Conhecimento Aéreo");
    campo(tcDat, "#04", "dPrevAereo", 10, 10, 0, aereo.dPrevAereo, "Data prevista de entrega");
    if (v3()) {
        natCarga();
        tarifa();
        periAereo();
    } else {
        campo(tcStr, "#05", "xLAgEmi", 1, 20, 0, aereo.xLAgEmi, "Identificação do Emissor");
        campo(tcStr, "#06", "IdT", 1, 14, 0, aereo.IdT, "Identificação Interna do Tomador");
        tarifa();
        natCarga();
    }
}

void LeiauteCTe::tarifa()
{
    TTarifa &tarifa = CTe.infCTeNorm.aereo.tarifa;
    const auto g = grupo("tarifa", "#07");
    if (!g) return;
    campo(tcStr, "#08", "CL", 1, 2, 1, tarifa.CL, "Classe");
    campo(tcStr, "#09", "cTar", 1, 4, 0, tarifa.cTar, "Código da Tarifa");
    campo(tcDe2, "#10", "vTar", 1, 15, 1, tarifa.vTar, "Valor da Tarifa");
}

// From 3.00 on the schema asks for the group even when there is nothing to say.
void LeiauteCTe::natCarga()
{
    TNatCarga &carga = CTe.infCTeNorm.aereo.natCarga;
    const auto g = grupo("natCarga", "#11", v3() || cheio(carga.xDime) || cheio(carga.cIMP) || !carga.cinfManu.empty());
    if (!g) return;
    campo(tcStr, "#12", "xDime", 5, 14, 0, carga.xDime, "Dimensão");
    if (lendo()) {
        carga.cinfManu.clear();
        bool ok;
        for (const QString &codigo : textos("cInfManu"))
            carga.cinfManu.push_back({v3() ? CodigoParaTpInfManu(ok, codigo) : CodigoParaTpInfManuV200(ok, codigo)});
    }
    for (const auto &manuseio : carga.cinfManu) {
        QString codigo = v3() ? TpInfManuParaCodigo(manuseio.nInfManu) : TpInfManuParaCodigoV200(manuseio.nInfManu);
        if (!lendo()) campo(tcInt, "#13", "cInfManu", v3() ? 2 : 1, 2, 0, codigo, "Informações de Manuseio");
    }
    if (!v3()) campo(tcStr, "#14", "cIMP", 3, 3, 1, carga.cIMP, "Carga Especial");
}

void LeiauteCTe::periAereo()
{
    auto &produtos = CTe.infCTeNorm.peri;
    for (auto &produto : lista("peri", "#12", produtos)) {
        campo(tcStr, "#13", "nONU", 1, 4, 1, produto.nONU, "Número ONU/UN");
        campo(tcStr, "#14", "qTotEmb", 1, 20, 1, produto.qTotEmb, "Quantidade Total de Embalagens");
        if (auto g = grupo("infTotAP", "#15")) {
            campo(tcStr, "#16", "qTotProd", 1, 20, 1, produto.qTotProd, "Quantidade total por produto");
            campo(tcStr, "#17", "uniAP", 1, 1, 1, produto.uniAP, "Unidade de Medida");
        }
    }
    maximo("990", produtos.size(), "#369", "peri", "Produtos Perigosos");
}

// ---- Water ---------------------------------------------------------------------------------------------------------

void LeiauteCTe::aquav()
{
    TAquav &aquav = CTe.infCTeNorm.aquav;
    campo(tcDe2, "#02", "vPrest", 1, 15, 1, aquav.vPrest, "Valor da prestação BC do AFRMM");
    campo(tcDe2, "#03", "vAFRMM", 1, 15, 1, aquav.vAFRMM, "Valor do AFRMM");
    if (se(!v3())) {
        campo(tcStr, "#04", "nBooking", 1, 10, 0, aquav.nBooking, "Número do Booking");
        campo(tcStr, "#05", "nCtrl", 1, 10, 0, aquav.nCtrl, "Número de Controle");
    }
    campo(tcStr, "#06", "xNavio", 1, 60, 1, aquav.xNavio, "Identificação do Navio");
    for (auto &balsa : lista("balsa", "#07", aquav.balsa, "3", "Identificador da Balsa"))
        campo(tcStr, "#08", "xBalsa", 1, 60, 1, balsa.xBalsa, "Identificador da Balsa");
    campo(tcStr, "#09", "nViag", 1, 10, 0, aquav.nViag, "Número da Viagem");
    campo(tcStr, "#10", "direc", 1, 1, 1, aquav.direc, "Direção");
    if (se(!v3())) {
        campo(tcStr, "#11", "prtEmb", 1, 60, 0, aquav.prtEmb, "Porto de Embarque");
        campo(tcStr, "#12", "prtTrans", 1, 60, 0, aquav.prtTrans, "Porto de Transbordo");
        campo(tcStr, "#13", "prtDest", 1, 60, 0, aquav.prtDest, "Porto de Destino");
        campo(tcStr, "#14", "tpNav", 1, 1, 1, aquav.tpNav, "Tipo de Navegação");
    }
    campo(tcStr, "#15", "irin", 1, 10, 1, aquav.irin, "IRIN do navio sempre deverá ser informado");
    detCont();
    if (v3()) campo(tcStr, "#28", "tpNav", 1, 1, 0, aquav.tpNav, "Tipo de Navegação");
}

void LeiauteCTe::detCont()
{
    auto &conteineres = CTe.infCTeNorm.aquav.detCont;
    for (auto &conteiner : lista("detCont", "#16", conteineres, "999", "Detalhamento dos Contêineres")) {
        campo(tcStr, "#17", "nCont", 1, 20, 1, conteiner.nCont, "Identificação do Contêiner");
        lacres("lacre", "#18", "#19", conteiner.Lacre, "3", "Número dos Lacres");

        TInfDocAquav &doc = conteiner.infDoc;
        if (auto g = grupo("infDoc", "#20", !doc.infNF.empty() || !doc.infNFe.empty())) {
            for (auto &nf : lista("infNF", "#21", doc.infNF, "999", "Informações da Nota Fiscal")) {
                campo(tcStr, "#22", "serie", 1, 3, 1, nf.serie, "Série do Documento Fiscal");
                digitos(tcEsp, "#23", "nDoc", 1, 20, 1, nf.nDoc, "Número da Nota Fiscal");
                campo(tcDe2, "#24", "unidRat", 1, 5, 0, nf.unidRat, "Quantidade Rateada");
            }
            for (auto &nfe : lista("infNFe", "#25", doc.infNFe, "999", "Informações da Nota Fiscal")) {
                chave(tcStr, "#26", "chave", 1, nfe.chave, "Chave de acesso das NF-e referenciadas");
                campo(tcDe2, "#27", "unidRat", 1, 5, 0, nfe.unidRat, "Quantidade Rateada");
            }
        }
    }
}

// ---- Rail ----------------------------------------------------------------------------------------------------------

void LeiauteCTe::ferrov()
{
    TFerrov &ferrov = CTe.infCTeNorm.ferrov;
    campo(tcStr, "#02", "tpTraf", 1, 1, 1, ferrov.tpTraf, "Tipo de Tráfego");
    if (auto g = grupo("trafMut", "#03", ferrov.tpTraf == TcteTipoTrafego::ttMutuo)) {
        campo(tcStr, "#04", "respFat", 1, 1, 1, ferrov.trafMut.respFat, "Responsável pelo Faturamento");
        campo(tcStr, "#05", "ferrEmi", 1, 1, 1, ferrov.trafMut.ferrEmi, "Ferrovia Emitente do CT-e");
        if (v3()) {
            campo(tcDe2, "#06", "vFrete", 1, 15, 1, ferrov.vFrete, "Valor Total do Frete");
            chave(tcStr, "#07", "chCTeFerroOrigem", 0, ferrov.trafMut.chCTeFerroOrigem, "Chave do DF-e",
                  "Chave do DF-e");
            ferroEnv();
        }
    }
    campo(tcStr, "#22", "fluxo", 1, 10, 1, ferrov.fluxo, "Fluxo Ferroviário");
    if (v3()) return;

    campo(tcStr, "#07", "idTrem", 1, 7, 0, ferrov.idTrem, "Identificação do Trem");
    campo(tcDe2, "#08", "vFrete", 1, 15, 1, ferrov.vFrete, "Valor Total do Frete");
    ferroEnv();
    for (auto &vagao : lista("detVag", "#23", ferrov.detVag, "990", "Identificação do vagão")) {
        campo(tcInt, "#24", "nVag", 8, 8, 1, vagao.nVag, "Identificação do vagão");
        campo(tcDe2, "#25", "cap", 1, 5, 0, vagao.cap, "Capacidade em Toneladas");
        campo(tcStr, "#26", "tpVag", 3, 3, 0, vagao.tpVag, "Tipo de Vagão");
        campo(tcDe2, "#27", "pesoR", 1, 5, 1, vagao.pesoR, "Peso Real em Toneladas");
        campo(tcDe2, "#28", "pesoBC", 1, 5, 1, vagao.pesoBC, "Peso Base de Cálculo de Frete em Toneladas");
    }
}

void LeiauteCTe::ferroEnv()
{
    auto &ferrovias = CTe.infCTeNorm.ferrov.ferroEnv;
    auto escritas = ferrovias;
    std::erase_if(escritas, [](const auto &ferrovia) { return !cheio(ferrovia.CNPJ) && !cheio(ferrovia.xNome); });
    for (auto &ferrovia : lista("ferroEnv", "#09", lendo() ? ferrovias : escritas)) {
        cnpj("#10", ferrovia.CNPJ);
        campo(tcStr, "#11", "cInt", 1, 10, 0, ferrovia.cInt, "Código interno da Ferrovia envolvida");
        if (se(cheio(ferrovia.IE))) ieDigitos("#12", ferrovia.IE, ferrovia.enderFerro.UF);
        campo(tcStr, "#13", "xNome", 2, 60, 1, ferrovia.xNome, "Razão Social ou Nome");
        endereco("enderFerro", 14, ferrovia.enderFerro);
    }
}

// ---- Pipeline, multimodal ------------------------------------------------------------------------------------------

void LeiauteCTe::duto()
{
    TDuto &duto = CTe.infCTeNorm.duto;
    campo(tcDe6, "#02", "vTar", 1, 15, 0, duto.vTar, "Valor da Tarifa");
    campo(tcDat, "#03", "dIni", 10, 10, 1, duto.dIni, "Data inicial");
    campo(tcDat, "#04", "dFim", 10, 10, 1, duto.dFim, "Data final");
}

void LeiauteCTe::multimodal()
{
    TMultimodal &multimodal = CTe.infCTeNorm.multimodal;
    campo(tcStr, "#02", "COTM", 1, 255, 1, multimodal.COTM,
          "Número do Certificado do Operador de Transporte Multimodal");
    campo(tcStr, "#03", "indNegociavel", 1, 1, 1, multimodal.indNegociavel, "Indicador Negociável");
    if (auto g = envelope("seg", "#04", v3() && !multimodal.xSeg.isEmpty())) {
        if (auto g = envelope("infSeg", "#05")) {
            campo(tcStr, "#06", "xSeg", 1, 30, 0, multimodal.xSeg, "Nome da Seguradora");
            cnpj("#07", multimodal.CNPJ);
        }
        campo(tcStr, "#08", "nApol", 1, 20, 0, multimodal.nApol, "Número da Apólice");
        campo(tcStr, "#09", "nAver", 1, 20, 0, multimodal.nAver, "Número da Averbação");
    }
}

// ---- GTV-e ---------------------------------------------------------------------------------------------------------

void LeiauteCTe::detGTV()
{
    TdetGTV &guia = CTe.detGTV;
    const auto g = grupo("detGTV", "#137");
    if (!g) return;
    for (auto &especie : lista("infEspecie", "#138", guia.infEspecie, "999")) {
        campo(tcStr, "#139", "tpEspecie", 1, 1, 1, especie.tpEspecie, "Tipo de Espécie");
        campo(tcDe2, "#140", "vEspecie", 1, 15, 1, especie.vEspecie, "Valor em Espécie");
        campo(tcStr, "#141", "tpNumerario", 1, 1, 1, especie.tpNumerario, "Tipo de Numerário");
        campo(tcStr, "#142", "xMoedaEstr", 2, 60, 0, especie.xMoedaEstr, "Nome da Moeda Estrangeira");
    }
    campo(tcDe4, "#143", "qCarga", 1, 15, 1, guia.qCarga, "Logradouro");
    for (auto &veiculo : lista("infVeiculo", "#144", guia.infVeiculo)) {
        campo(tcStr, "#145", "placa", 1, 7, 1, veiculo.placa, "Placa do Veículo");
        campo(tcStr, "#146", "UF", 2, 2, 0, veiculo.UF, "Sigla da UF");
        campo(tcStr, "#147", "RNTRC", 8, 8, 0, veiculo.RNTRC, dscRNTRC);
    }
    maximo("999", guia.infVeiculo.size(), "#148", "infVeiculo", {});
}

} // namespace cte
