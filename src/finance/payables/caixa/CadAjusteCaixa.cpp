// Money that enters or leaves an account by hand. The two sides of a transfer are among these rows.
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"
#include "finance/Listas.h"
#include "finance/payables/Campos.h"
#include "finance/payables/caixa/Movimentos.h"

class TfrmCadAjusteCaixa : public TFrModeloCadastro
{
public:
    TfrmCadAjusteCaixa()
    {
        Titulo("Ajuste de Caixa");
        TbPrincipal
            .select("SELECT CAIXA_AJUSTE.*, B.DESCRICAO AS CONTABANCARIA, "
                    "decode(ENTRADA_SAIDA, 'E', 'Entrada', 'S', 'Saída') AS TIPO FROM CAIXA_AJUSTE "
                    "LEFT JOIN CONTA_BANCARIA B ON B.COD_CONTA_BANCARIA = CAIXA_AJUSTE.COD_CONTA_BANCARIA "
                    "WHERE COD_FILIAL = :codfilial")
            .parameter("codfilial", Dados->qrFilial.value("COD_FILIAL"))
            .key("COD_CAIXA_AJUSTE")
            .editable()
            .orderedBy("COD_CAIXA_AJUSTE", "Código")
            .orderedBy("DATA_MOVIMENTO", "Data")
            .orderedBy("JUSTIFICATIVA", "Descrição")
            .orderedBy({"CONTABANCARIA", "B.DESCRICAO", "B.DESCRICAO DESC", "Conta Bancária"})
            .orderedBy("VALOR_MOVIMENTO", "Valor")
            .orderedBy("TIPO", "Entrada/Saída")
            .setOrderingItem(-1);
        Gera_Codigo = true;
        TravaAoEditar();
        AoInserir(IniciaAjuste);
        MontaPagina();
        FormCreate();
    }

    QUERIES(qrContaBancaria, qrPlanoConta)
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(LookupBox, edtConta, edtPlanoConta)
    CONTROLS(CodeEdit, edtCodPlanoConta)
    CONTROLS(Button, btnNiveis)
    CONTROLS(RadioGroup, rdgTipo)
    CONTROLS(DateEdit, edtData)
    CONTROLS(MoneyEdit, edtValor)
    CONTROLS(Edit, edtMotivo)
    CONTROLS(Memo, mmObs)

private:
    void MontaPagina()
    {
        edtConta.lists(Listas::ContasBancarias(qrContaBancaria), "DESCRICAO", {"BANCO_DESCRICAO"});
        edtPlanoConta.lists(Listas::PlanoDeContas(qrPlanoConta), "DESCRICAO", {"CODIGO_DESCRITIVO"})
            .search("Pesquisa Plano de Contas");
        BotaoNiveis(btnNiveis, edtPlanoConta,
                    [this] { return rdgTipo.isEmpty() ? QChar() : rdgTipo.value().toString()[0]; });
        rdgTipo.choices({{"Entrada", "E"}, {"Saída", "S"}}).label("Tipo de movimento");
        edtData.label("Data da Movimentação");
        Manutencao
            .row(edtCodigo.bind("COD_CAIXA_AJUSTE").readOnly().columns(2),
                 edtConta.bind("COD_CONTA_BANCARIA").required("Selecione uma conta para movimentação").columns(6),
                 rdgTipo.bind("ENTRADA_SAIDA").required("Informe se o tipo de movimento é entrada ou saída").columns(4))
            .row(CodigoDe(edtCodPlanoConta, edtPlanoConta).columns(2),
                 together(edtPlanoConta.bind("COD_PLANO_CONTA").important().rule([this] { return ConferePlano(); }),
                          btnNiveis))
            .row(edtData.bind("DATA_MOVIMENTO").required("Informe a data da movimentação").columns(3),
                 ValorObrigatorio(edtValor, "Informe o valor da movimentação").bind("VALOR_MOVIMENTO").columns(3),
                 edtMotivo.bind("JUSTIFICATIVA").label("Motivo").columns(6))
            .row(mmObs.bind("OBSERVACAO").label("Observações"));
    }

    // A transfer has no item, and needs none when it is corrected.
    bool ConferePlano()
    {
        const bool nuncaTeve = TbPrincipal.state() == DataState::Edit && !TbPrincipal.isModified("COD_PLANO_CONTA");
        return !edtPlanoConta.isEmpty() || nuncaTeve || edtPlanoConta.refuse("Informe o plano de contas");
    }
};
REGISTER_FORM(TfrmCadAjusteCaixa);
