// The cheques that the carrier issues.
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"
#include "base/clock.h"
#include "finance/Listas.h"
#include "finance/payables/cheques/ChequeImpressao.h"

class TfrmCadChequeEmitido : public TFrModeloCadastro
{
public:
    TfrmCadChequeEmitido()
    {
        Titulo("Cheques Emitidos");
        TbPrincipal.select("SELECT * FROM CADASTRO_CHEQUE_EMITIDO")
            .key("CODIGO")
            .editable()
            .orderedBy("CODIGO", "Código")
            .orderedBy("FILIAL", "Filial")
            .orderedBy("NUMERO", "Número")
            .orderedBy("DATA_CAD", "Data Cadastro")
            .orderedBy("VALOR", "Valor")
            .orderedBy("BOM_PARA", "Bom Para")
            .orderedBy("DATA_SAIDA", "Data Saída")
            .orderedBy("DATA_MOVIMENTACAO", "Data Movimentação")
            .orderedBy("DATA_COMPENSACAO", "Data Compensação")
            .setOrderingItem(-1);
        Gera_Codigo = true;
        AoInserir([](DataSet &cheque) {
            cheque.set("USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
            cheque.set("DATA_CAD", Clock::today());
        });
        MontaPagina();
        BotaoRegistro(btnImprimir.whileViewing().action("&Imprimir", "imprimir", [this] { btnImprimirClick(); }));
        FormCreate();
    }

    void btnImprimirClick()
    {
        if (TbPrincipal.hasRow() && !TbPrincipal.refreshRow()) // a colleague may have corrected its amount
            return Message::warning("Este registro foi excluído por outro usuário.");
        TfrmChequeImpressao impressao;
        impressao.edtValor.setValue(edtValor.value());
        impressao.edtNumCheque.setText(edtNumero.text());
        if (!edtSaida.isEmpty()) impressao.edtData.setDate(edtSaida.date());
        impressao.edtConta.setValue(qrContaBancaria.value("COD_CONTA_BANCARIA"));
        impressao.exec();
    }

    QUERIES(qrUsuarioCad, qrContaBancaria)
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(LookupBox, edtUsuario, edtConta)
    CONTROLS(Edit, edtNumero, edtBanco)
    CONTROLS(MoneyEdit, edtValor)
    CONTROLS(DateEdit, edtDataCad, edtBomPara, edtSaida, edtCompensacao)
    CONTROLS(Label, lblPrazo)
    CONTROLS(Memo, mmObs)
    CONTROLS(Button, btnImprimir)

private:
    void MontaPagina()
    {
        qrContaBancaria.filter("COD_CONTA is not null"); // a cheque knows its account by that number
        edtConta.lists(Listas::ContasBancarias(qrContaBancaria), "DESCRICAO", {"NOME_BANCO"}, "COD_CONTA");
        edtUsuario.lists(Listas::Usuarios(qrUsuarioCad), "NOME");
        connect(&edtBomPara, &QLineEdit::textChanged, &lblPrazo,
                [this](const QString &data) { lblPrazo.setText(data.isEmpty() ? "À Vista" : "Pré-datado"); });
        Manutencao
            .row(edtCodigo.bind("CODIGO").readOnly().columns(3), edtDataCad.bind("DATA_CAD").readOnly().columns(3),
                 edtUsuario.bind("USUARIO").readOnly().columns(6))
            .row(edtConta.bind("COD_CONTA").columns(6), edtBanco.bind(qrContaBancaria, "BANCO_DESCRICAO")
                                                            .label("Agência - Conta - Banco")
                                                            .readOnly()
                                                            .columns(6))
            .row(edtNumero.bind("NUMERO").label("Número").columns(3), edtValor.bind("VALOR").columns(3),
                 edtBomPara.bind("BOM_PARA").columns(3), lblPrazo.says("À Vista").columns(3))
            .row(edtSaida.bind("DATA_SAIDA").label("Saída Caixa").columns(3),
                 edtCompensacao.bind("DATA_COMPENSACAO").label("Compensado em").columns(3))
            .row(mmObs.bind("OBS").label("Obs"));
    }
};
REGISTER_FORM(TfrmCadChequeEmitido);
