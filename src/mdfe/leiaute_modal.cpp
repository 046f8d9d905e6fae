// The mode of transport, and those beside the road: air, water, rail.
#include "mdfe/leiaute.h"

namespace mdfe {

using enum TModalMDFe;

void LeiauteMDFe::infModal()
{
    const QString versao = GetVersaoModalMDFe(v3() ? TVersaoMDFe::ve300 : TVersaoMDFe::ve100, MDFe.Ide.modal);
    const auto g = grupo(QString(u"infModal versaoModal=\"" + versao + u'"'), "#041");
    if (!g) return;
    rodo();
    aereo();
    aquav();
    ferrov();
}

void LeiauteMDFe::aereo()
{
    const auto g = grupo("aereo", "#01", modal(moAereo));
    if (!g) return;
    Taereo &aereo = MDFe.aereo;
    campo(tcStr, "#02", "nac", 1, 4, 1, aereo.nac, "Marca da Nacionalidade da Aeronave");
    campo(tcStr, "#03", "matr", 1, 6, 1, aereo.matr, "Marca da Matrícula da Aeronave");
    campo(tcStr, "#04", "nVoo", 5, 9, 1, aereo.nVoo, "Número do Voo");
    campo(tcStr, "#05", "cAerEmb", 3, 4, 1, aereo.cAerEmb, "Aeródromo de Embarque");
    campo(tcStr, "#06", "cAerDes", 3, 4, 1, aereo.cAerDes, "Aeródromo de Destino");
    campo(tcDat, "#07", "dVoo", 10, 10, 0, aereo.dVoo, "Data do Voo");
}

void LeiauteMDFe::aquav()
{
    const auto g = grupo("aquav", "#01", modal(moAquaviario));
    if (!g) return;
    Taquav &aquav = MDFe.aquav;
    if (se(!v3())) campo(tcStr, "#02", "CNPJAgeNav", 14, 14, 1, aquav.CNPJAgeNav, "CNPJ da Agência de Navegação");
    if (se(v3())) campo(tcStr, "#03", "irin", 1, 10, 1, aquav.irin, "IRIN do navio sempre deverá ser informado");
    campo(tcStr, "#04", "tpEmb", 2, 2, 1, aquav.tpEmb, "Tipo de Embarcação");
    campo(tcStr, "#05", "cEmbar", 1, 10, 1, aquav.cEmbar, "Código da Embarcação");
    campo(tcStr, "#06", "xEmbar", 1, 60, 1, aquav.xEmbar, "Nome da Embarcação");
    campo(tcStr, "#07", "nViag", 1, 10, 1, aquav.nViagem, "Número da Viagem");
    campo(tcStr, "#08", "cPrtEmb", 1, 5, 1, aquav.cPrtEmb, "Código do Porto de Embarque");
    campo(tcStr, "#09", "cPrtDest", 1, 5, 1, aquav.cPrtDest, "Código do Porto de Destino");
    if (se(v3())) {
        campo(tcStr, "#10", "prtTrans", 1, 60, 0, aquav.prtTrans, "Porto de Transbordo");
        campo(tcStr, "#11", "tpNav", 1, 1, 0, aquav.tpNav, "Tipo de Navegação");
    }
    listasDoAquav();
}

void LeiauteMDFe::listasDoAquav()
{
    Taquav &aquav = MDFe.aquav;
    for (auto &terminal : lista("infTermCarreg", "#12", aquav.infTermCarreg, "5")) {
        campo(tcStr, "#13", "cTermCarreg", 1, 8, 1, terminal.cTermCarreg, "Código do Terminal de Carregamento");
        campo(tcStr, "#13", "xTermCarreg", 1, 60, 1, terminal.xTermCarreg, "Nome do Terminal de Carregamento");
    }
    for (auto &terminal : lista("infTermDescarreg", "#14", aquav.infTermDescarreg, "5")) {
        campo(tcStr, "#15", "cTermDescarreg", 1, 8, 1, terminal.cTermDescarreg,
              "Código do Terminal de Descarregamento");
        campo(tcStr, "#15", "xTermDescarreg", 1, 60, 1, terminal.xTermDescarreg, "Nome do Terminal de Descarregamento");
    }
    for (auto &embarcacao : lista("infEmbComb", "#16", aquav.infEmbComb, "30")) {
        campo(tcStr, "#17", "cEmbComb", 1, 10, 1, embarcacao.cEmbComb, "Código da Embarcação do comboio");
        if (se(v3())) campo(tcStr, "#18", "xBalsa", 1, 60, 1, embarcacao.xBalsa, "Identificador da Balsa");
    }
    for (auto &vazia : lista("infUnidCargaVazia", "#019", aquav.infUnidCargaVazia)) {
        campo(tcStr, "#020", "idUnidCargaVazia", 1, 20, 1, vazia.idUnidCargaVazia, "Identificação da Unidade de Carga");
        campo(tcStr, "#021", "tpUnidCargaVazia", 1, 1, 1, vazia.tpUnidCargaVazia, "Tipo de Unidade de Carga");
    }
    maximo("999", aquav.infUnidCargaVazia.size(), "#19", "infUnidCargaVazia", {});
    if (!se(v3())) return;
    for (auto &vazia : lista("infUnidTranspVazia", "#022", aquav.infUnidTranspVazia)) {
        campo(tcStr, "#023", "idUnidTranspVazia", 1, 20, 1, vazia.idUnidTranspVazia,
              "Identificação da Unidade de Transporte");
        campo(tcStr, "#024", "tpUnidTranspVazia", 1, 1, 1, vazia.tpUnidTranspVazia, "Tipo de Unidade de Transporte");
    }
    maximo("999", aquav.infUnidTranspVazia.size(), "#22", "infUnidTranspVazia", {});
}

void LeiauteMDFe::ferrov()
{
    const auto g = grupo("ferrov", "#01", modal(moFerroviario));
    if (!g) return;
    Tferrov &ferrov = MDFe.ferrov;
    if (auto g = grupo("trem", "#02")) {
        campo(tcStr, "#03", "xPref", 1, 10, 1, ferrov.xPref, "Prefixo do Trem");
        if (se(ferrov.dhTrem.isValid()))
            dataHora("#04", "dhTrem", ferrov.dhTrem, "Data e Hora de liberação do Trem na origem");
        campo(tcStr, "#05", "xOri", 1, 3, 1, ferrov.xOri, "Origem do Trem");
        campo(tcStr, "#06", "xDest", 1, 3, 1, ferrov.xDest, "Destino do Trem");
        campo(tcInt, "#07", "qVag", 1, 3, 1, ferrov.qVag, "Quantidade de vagões carregados");
    }
    for (auto &vagao : lista("vag", "#08", ferrov.vag, "990")) {
        if (se(desde3())) {
            campo(tcDe3, "#09", "pesoBC", 1, 7, 1, vagao.pesoBC, "****");
            campo(tcDe3, "#10", "pesoR", 1, 7, 1, vagao.pesoR, "****");
            campo(tcStr, "#11", "tpVag", 1, 3, 0, vagao.tpVag, "****");
        }
        campo(tcStr, "#12", "serie", 3, 3, 1, vagao.serie, "Número de série");
        campo(tcInt, "#13", "nVag", 1, 8, 1, vagao.nVag, "Número de Identificação do vagão");
        campo(tcInt, "#14", "nSeq", 1, 3, 0, vagao.nSeq, "Sequência do vagão na composição");
        campo(tcDe3, "#15", "TU", 1, 7, 1, vagao.TU, "Tonelada Útil");
    }
}

} // namespace mdfe
