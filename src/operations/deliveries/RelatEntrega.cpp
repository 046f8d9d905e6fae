// The bills that went out for delivery: with whom, and whether they have arrived.
#include "app/Anulado.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloRelatorio.h"
#include "ui/keyedit.h"

namespace {

// A cancelled bill may be listed, and its freight doesn't count.
const QString frete = "iif(" + EstaCancelado("CTRC") + ", null, CTRC.VALOR_TOTAL)";
const QString impressas = "SELECT CTRC.CODIGO, CTRC.COD_FILIAL, D.RAZAOSOCIAL AS CLIENTE_DESTINO, CTRC.DATA_EMISSAO, "
                          + frete
                          + " AS VALOR_TOTAL, CTRC.CIDADE_ENTREGA, CTRC.DATA_ENTREGA, S.COD_ENTREGAS_SAIDA, "
                            "V.PLACA, V.MODELO, M.CPF, M.NOME";
const QString exportadas = "SELECT S.COD_ENTREGAS_SAIDA, S.COD_FILIAL, S.DATA_CAD, S.HORA_CAD, S.AJUDANTE, S.OBS, "
                           "I.COD_CTRC, I.COD_FILIAL_CTRC, I.COD_FILIAL_ENTREGA_SAIDA, M.CPF, M.NOME, M.CATEGORIA_CNH, "
                           "M.VALIDADE_CNH, V.PLACA, V.MODELO, V.CAPACIDADE, F.APELIDO, "
                           "D.RAZAOSOCIAL AS CLIENTE_DESTINO, CTRC.DATA_EMISSAO, CTRC.DATA_ENTREGA, CTRC.COD_CFOP, "
                           + frete + " AS TOTAL_FRETE, CTRC.CIDADE_COLETA, CTRC.CIDADE_ENTREGA";
constexpr auto dasSaidas = " FROM ENTREGA_SAIDA_ITENS I "
                           "JOIN CTRC ON CTRC.CODIGO = I.COD_CTRC AND CTRC.COD_FILIAL = I.COD_FILIAL_CTRC "
                           "JOIN ENTREGAS_SAIDA S ON S.COD_ENTREGAS_SAIDA = I.COD_ENTREGAS_SAIDA "
                           "AND S.COD_FILIAL = I.COD_FILIAL_ENTREGA_SAIDA "
                           "LEFT JOIN FILIAL F ON F.COD_FILIAL = S.COD_FILIAL "
                           "LEFT JOIN MOTORISTA M ON M.CPF = S.CPF_MOTORISTA "
                           "LEFT JOIN VEICULO V ON V.PLACA = S.PLACA_VEICULO "
                           "LEFT JOIN CLIENTE D ON D.COD_CLIENTE = CTRC.COD_CLIENTE_DESTINO";

} // namespace

class TfrmRelatEntrega : public TfrmModeloRelatorio
{
public:
    TfrmRelatEntrega()
    {
        Titulo("Relatório de Entregas");
        cmbMotorista.lists(Listas::Motoristas(qrMotoritsta), "NOME", {"CPF"}).search("Pesquisa Motoristas");
        cmbPlaca.lists(Listas::Veiculos(qrPlaca), "MODELO", {"PLACA"}).search("Pesquisa Veículo");
        cmbFilial.lists(Listas::Filiais(qrFilial), "APELIDO").search("Pesquisa Filiais");
        edtMotorista.of(cmbMotorista, "CPF", "Motorista não disponível");
        edtPlaca.of(cmbPlaca, "PLACA", "Veículo não disponível");
        edtFilial.of(cmbFilial, "COD_FILIAL", "O código informado não é válido", "Filial não disponível");
        rdgOrdem
            .choices({{"Data Saída", "S.DATA_CAD"},
                      {"Data Entrega", "CTRC.DATA_ENTREGA"},
                      {"Número CTRC", "CTRC.CODIGO"},
                      {"Número Entrega", "S.COD_ENTREGAS_SAIDA"}})
            .setIndex(0);
        rdgTipo.choices({"Simples", "Dados para Excel"}).setIndex(0);
        Conteudo.row(edtMotorista.label("CPF").first().columns(4), cmbMotorista.label("Motorista").columns(8))
            .row(edtPlaca.label("Placa").columns(4), cmbPlaca.label("Veículo").columns(8))
            .row(edtFilial.label("Código").columns(4), cmbFilial.label("Filial").columns(8))
            .row(box("Saídas entre").row(edtDataInicio.label("De"), edtDataFim.label("Até")),
                 box("Entregues entre").row(edtEntregaInicio.label("De"), edtEntregaFim.label("Até")))
            .row(rdgOrdem.label("Ordenar por"))
            .row(rdgTipo.label("Tipo de Relatório"));
        filtros.periodo(edtDataInicio, edtDataFim, "I.DATA_CAD", "Saídas entre %1 e %2; ")
            .periodo(edtEntregaInicio, edtEntregaFim, "CTRC.DATA_ENTREGA", "Entregues entre %1 e %2; ")
            .igual(edtPlaca, "V.PLACA", "PLACA %1; ")
            .outro([this](Condicao &toda) {
                if (cmbMotorista.isEmpty()) return;
                toda.junta("M.CPF = :cpf", {{"cpf", cmbMotorista.value()}},
                           "Motorista: " + edtMotorista.key() + u'-' + cmbMotorista.text() + "; ");
            })
            .igual(edtFilial, "S.COD_FILIAL", " Filial de Entrega: %1");
        FormCreate();
    }

    Listagem Escolhida() override
    {
        const bool exports = rdgTipo.index() == 1;
        return {.titulo = "Relatório de Entregas",
                .modelo = "operations/deliveries/entregas",
                .sql = (exports ? exportadas : impressas) + dasSaidas,
                .ordem = rdgOrdem.value().toString() + ", I.COD_CTRC",
                .saida = exports ? Listagem::Csv : Listagem::Tela};
    }

    QUERIES(qrMotoritsta, qrPlaca, qrFilial)
    CONTROLS(DocumentEdit, edtMotorista)
    CONTROLS(KeyEdit, edtPlaca)
    CONTROLS(CodeEdit, edtFilial)
    CONTROLS(LookupBox, cmbMotorista, cmbPlaca, cmbFilial)
    CONTROLS(DateEdit, edtDataInicio, edtDataFim, edtEntregaInicio, edtEntregaFim)
    CONTROLS(RadioGroup, rdgOrdem, rdgTipo)
};

REGISTER_FORM(TfrmRelatEntrega);
