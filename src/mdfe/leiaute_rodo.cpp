// The road: what the transport agency asks, the vehicles, the payment of the freight.
#include "mdfe/leiaute.h"

namespace mdfe {

namespace {

constexpr const char *descricaoCIOT = "Código Identificador da Operação de Transporte";

} // namespace

void LeiauteMDFe::rodo()
{
    const auto g = grupo("rodo", "#01", modal(TModalMDFe::moRodoviario));
    if (!g) return;
    Trodo &rodo = MDFe.rodo;
    if (se(!v3())) {
        rntrc("#02", 0, rodo.RNTRC);
        campo(tcStr, "#03", "CIOT", 12, 12, 0, rodo.CIOT, descricaoCIOT);
    }
    if (v3()) infANTT();
    veicTracao();
    veicReboque();
    if (!v3()) valePed(rodo.valePed);
    campo(tcStr, "#45", "codAgPorto", 1, 16, 0, rodo.codAgPorto, "Código de Agendamento no Porto");
    if (v3()) lacres("lacRodo", "#57", "#58", rodo.lacRodo, "990");
}

// ---- The transport agency ------------------------------------------------------------------------------------------

void LeiauteMDFe::infANTT()
{
    Trodo &rodo = MDFe.rodo;
    TinfANTT &antt = rodo.infANTT;
    // The law wants the toll voucher in the manifest: one that was put into its place of 1.00 is not left behind.
    TvalePed &vales = se(!antt.valePed.disp.empty()) ? antt.valePed : rodo.valePed;
    const bool escrever = !antt.RNTRC.isEmpty() || !antt.infCIOT.empty() || !vales.disp.empty()
                          || !antt.infContratante.empty() || !antt.infPag.empty();
    const auto g = grupo("infANTT", "#02", escrever);
    if (!g) return;

    rntrc("#02", 0, antt.RNTRC);
    for (auto &operacao : lista("infCIOT", "#04", antt.infCIOT, "990")) {
        campo(tcStr, "#05", "CIOT", 12, 12, 0, operacao.CIOT, descricaoCIOT);
        cnpjCpf("#06", "#07", operacao.CNPJCPF);
    }
    valePed(vales);
    for (auto &contratante : lista("infContratante", "#15", antt.infContratante, "990")) {
        parte("#16", "#17", contratante, "***");
        TinfContrato &contrato = contratante.infContrato;
        const bool comContrato = cheio(contrato.NroContrato) && !contrato.vContratoGlobal.isZero();
        if (auto g = envelope("infContrato", "#22", comContrato)) {
            campo(tcStr, "#23", "NroContrato", 1, 20, 1, contrato.NroContrato, "Número do Contrato do Transportador");
            campo(tcDe2, "#24", "vContratoGlobal", 1, 15, 1, contrato.vContratoGlobal, "Valor Global do Contrato");
        }
    }
    infPag(antt.infPag);

    if (!lendo()) return; // who looks into the places of 1.00 finds them there too
    rodo.RNTRC = antt.RNTRC;
    if (!antt.infCIOT.empty()) rodo.CIOT = antt.infCIOT.front().CIOT;
}

void LeiauteMDFe::valePed(TvalePed &vales)
{
    const auto g = grupo("valePed", "#23", !vales.disp.empty());
    if (!g) return;
    for (auto &vale : lista("disp", "#24", vales.disp, "990")) {
        campo(tcStr, "#25", "CNPJForn", 14, 14, 1, vale.CNPJForn, "CNPJ da empresa fornecedora do Vale-Pedágio");
        if (se(!v3() || vale.CNPJPg.size() == 14))
            campo(tcStr, "#26", "CNPJPg", 14, 14, 0, vale.CNPJPg, "CNPJ do responsável pelo pagamento do Vale-Pedágio");
        if (v3() && (lendo() ? vale.CNPJPg.isEmpty() : vale.CNPJPg.size() != 14))
            campo(tcStr, "#26", "CPFPg", 11, 11, 0, vale.CNPJPg, "CPF do responsável pelo pagamento do Vale-Pedágio");
        campo(tcStr, "#27", "nCompra", 1, 20, 0, vale.nCompra, "Número do comprovante de compra");
        if (!v3()) continue;
        campo(tcDe2, "#20", "vValePed", 1, 15, 1, vale.vValePed, "Valor do Vale-Pedágio");
        campo(tcStr, "#", "tpValePed", 1, 2, 0, vale.tpValePed, "Tipo de Vale-Pedágio");
    }
    if (v3()) campo(tcStr, "#", "categCombVeic", 1, 2, 0, vales.categCombVeic, "Categoria de Combinação Veicular");
}

// ---- Vehicles ------------------------------------------------------------------------------------------------------

void LeiauteMDFe::veicTracao()
{
    const auto g = grupo(umDe({"veicTracao", "veicPrincipal"}, "veicTracao"), "#04");
    if (!g) return;
    TveicTracao &veiculo = MDFe.rodo.veicTracao;
    campo(tcStr, "#05", "cInt", 1, 10, 0, veiculo.cInt, "Código interno do veículo");
    campo(tcStr, "#06", "placa", 1, 7, 1, veiculo.placa, "Placa do Veículo");
    campo(tcStr, "#06a", "RENAVAM", 9, 11, 0, veiculo.RENAVAM, "RENAVAM");
    campo(tcInt, "#07", "tara", 1, 6, 1, veiculo.tara, "Tara em kg");
    campo(tcInt, "#08", "capKG", 1, 6, 0, veiculo.capKG, "Capacidade em kg");
    campo(tcInt, "#09", "capM3", 1, 3, 0, veiculo.capM3, "Capacidade em m³");
    prop("#32", 11, veiculo.prop);
    for (auto &condutor : lista("condutor", "#18", veiculo.condutor, "10")) {
        campo(tcStr, "#19", "xNome", 2, 60, 1, condutor.xNome, "Razão Social ou Nome");
        campo(tcStr, "#20", "CPF", 11, 11, 1, condutor.CPF, "CPF");
    }
    campo(tcStr, "#21", "tpRod", 2, 2, 1, veiculo.tpRod, "Tipo de Rodado");
    campo(tcStr, "#22", "tpCar", 2, 2, 1, veiculo.tpCar, "Tipo de Carroceria");
    ufDoVeiculo("#23", veiculo.UF);
}

void LeiauteMDFe::veicReboque()
{
    for (auto &reboque : lista("veicReboque", "#24", MDFe.rodo.veicReboque)) {
        campo(tcStr, "#25", "cInt", 1, 10, 0, reboque.cInt, "Código interno do veículo");
        campo(tcStr, "#26", "placa", 1, 7, 1, reboque.placa, "Placa do Veículo");
        campo(tcStr, "#26a", "RENAVAM", 9, 11, 0, reboque.RENAVAM, "RENAVAM");
        campo(tcInt, "#27", "tara", 1, 6, 1, reboque.tara, "Tara em kg");
        campo(tcInt, "#28", "capKG", 1, 6, 1, reboque.capKG, "Capacidade em kg");
        campo(tcInt, "#29", "capM3", 1, 3, 0, reboque.capM3, "Capacidade em m³");
        prop("#30", 31, reboque.prop);
        campo(tcStr, "#38", "tpCar", 2, 2, 1, reboque.tpCar, "Tipo de Carroceria");
        ufDoVeiculo("#39", reboque.UF);
    }
    maximo("3", MDFe.rodo.veicReboque.size(), "#15", "veicReboque", {});
}

void LeiauteMDFe::prop(QAnyStringView idGrupo, int id, Tprop &dono)
{
    const auto g = grupo("prop", idGrupo, !dono.CNPJCPF.isEmpty() || !dono.RNTRC.isEmpty() || !dono.xNome.isEmpty());
    if (!g) return;
    cnpjCpf(Id(id, 2), Id(id + 1, 2), dono.CNPJCPF);
    rntrc(Id(id + 2, 2), 1, dono.RNTRC);
    campo(tcStr, Id(id + 3, 2), "xNome", 2, 60, 1, dono.xNome, "Razão Social ou Nome");
    if (se(!dono.IE.isEmpty())) ie(Id(id + 4, 2), 2, 1, dono.IE, dono.UF);
    else campo(tcStr, Id(id + 4, 2), "IE", 0, 14, 1, dono.IE, "Inscrição Estadual");
    uf(Id(id + 5, 2), "UF", dono.UF);
    campo(tcStr, Id(id + 6, 2), "tpProp", 1, 1, 1, dono.tpProp, "Tipo de Proprietário");
}

void LeiauteMDFe::rntrc(QAnyStringView id, int ocorrencias, QString &valor)
{
    digitos(tcStr, id, "RNTRC", 8, 8, ocorrencias, valor, "Registro Nacional de Transportadores Rodoviários de Carga");
}

void LeiauteMDFe::ufDoVeiculo(QAnyStringView id, QString &valor)
{
    if (se(cheio(valor))) uf(id, "UF", valor);
}

// ---- Payments ------------------------------------------------------------------------------------------------------

void LeiauteDePagamentos::infPag(TinfPagCollection &pagamentos)
{
    for (auto &pagamento : lista("infPag", "#", pagamentos, "990")) {
        parte("#", "#", pagamento, "Identificação do Estrangeiro");
        for (auto &parte : lista("Comp", "#", pagamento.Comp, "990")) {
            campo(tcStr, "#", "tpComp", 2, 2, 1, parte.tpComp, "Tipo de Componente de Pagamento do Frete");
            campo(tcDe2, "#", "vComp", 1, 15, 1, parte.vComp, "Valor do Componente de Pagamento do Frete");
            campo(tcStr, "#", "xComp", 2, 60, 0, parte.xComp, "Descrição do Componente de Pagamento do Frete (Outros)");
        }
        campo(tcDe2, "#", "vContrato", 1, 15, 1, pagamento.vContrato, "Valor do Contrato");
        indicador("#", "indAltoDesemp", pagamento.indAltoDesemp);
        campo(tcStr, "#", "indPag", 1, 1, 1, pagamento.indPag, "Indicador da forma de pagamento");
        campo(tcDe2, "#", "vAdiant", 1, 15, 0, pagamento.vAdiant, "Valor do Adiantamento");
        indicador("#", "indAntecipaAdiant", pagamento.indAntecipaAdiant);
        if (pagamento.indPag == TIndPag::ipPrazo) infPrazo(pagamento.infPrazo);
        campo(tcStr, "#", "tpAntecip", 1, 1, 0, pagamento.tpAntecip, "Tipo de Permissão de Antecipação das parcelas");
        infBanc(pagamento.infBanc);
    }
}

void LeiauteDePagamentos::infPrazo(TInfPrazoCollection &parcelas)
{
    for (auto &parcela : lista("infPrazo", "#", parcelas, "990")) {
        campo(tcInt, "#", "nParcela", 3, 3, 1, parcela.nParcela, "Número da Parcela");
        campo(tcDat, "#", "dVenc", 10, 10, 1, parcela.dVenc, "Data de vencimento");
        campo(tcDe2, "#", "vParcela", 1, 15, 1, parcela.vParcela, "Valor da Parcela");
    }
}

// One of three ways: the first that is filled.
void LeiauteDePagamentos::infBanc(TinfBanc &banco)
{
    const auto g = grupo("infBanc", "#");
    if (!g) return;
    campo(tcStr, "#", "PIX", 2, 60, 0, banco.PIX, "Chave PIX");
    if (cheio(banco.PIX)) return;
    campo(tcStr, "#", "CNPJIPEF", 14, 14, 0, banco.CNPJIPEF, "CNPJ da Instituição de pagamento Eletrônico do Frete");
    if (cheio(banco.CNPJIPEF)) return;
    campo(tcStr, "#", "codBanco", 3, 5, 1, banco.codBanco, "Código do Banco");
    campo(tcStr, "#", "codAgencia", 1, 10, 1, banco.codAgencia, "Código da Agência");
}

} // namespace mdfe
