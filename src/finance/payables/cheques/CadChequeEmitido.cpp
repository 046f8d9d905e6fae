// The cheques that the carrier issues: for a transfer, or for a payable of the older table CONTAS_PAGAR.
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"
#include "app/principal/Menu.h"
#include "base/clock.h"
#include "finance/Listas.h"
#include "finance/payables/cheques/ChequeImpressao.h"
#include "finance/payables/cheques/Compensacao.h"

class TfrmCadChequeEmitido : public TFrModeloCadastro
{
public:
    TfrmCadChequeEmitido()
    {
        Titulo("Cheques Emitidos");
        TbPrincipal.select("SELECT * FROM CADASTRO_CHEQUE_EMITIDO").key("CODIGO").editable()
            .orderedBy("CODIGO", "Código").orderedBy("FILIAL", "Filial").orderedBy("NUMERO", "Número")
            .orderedBy("DATA_CAD", "Data Cadastro").orderedBy("VALOR", "Valor").orderedBy("BOM_PARA", "Bom Para")
            .orderedBy("DATA_SAIDA", "Data Saída").orderedBy("DATA_MOVIMENTACAO", "Data Movimentação")
            .orderedBy("DATA_COMPENSACAO", "Data Compensação").setOrderingItem(-1);
        qrContaPagar.select(R"(
            SELECT P.COD_CONTA_PAGAR, P.DESCRICAO, P.DATA_VENC, P.VALOR, P.COD_BARRA, G.COD_CONTA, F.RAZAO_SOCIAL
            FROM CONTAS_PAGAR P
            LEFT JOIN CENTRO_CUSTO C ON C.COD_CENTRO_CUSTO = P.COD_CENTRO_CUSTO
            LEFT JOIN GRUPO_CUSTO G ON G.COD_GRUPO_CUSTO = C.COD_GRUPO_CUSTO
            LEFT JOIN FORNECEDOR F ON F.COD_FORNECEDOR = P.COD_FORNECEDOR
            WHERE P.COD_CONTA_PAGAR = :COD_CONTA_PAGAR)");
        Gera_Codigo = true;
        AoInserir([](DataSet &cheque) {
            cheque.set("USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
            cheque.set("DATA_CAD", Clock::today());
        });
        AoGravar([this](DataSet &cheque) {
            cheque.set("COD_CONTA_PAGAR", qrContaPagar.integer("COD_CONTA_PAGAR"));
        });
        GravaJunto([this] {
            if (!edtCompensacao.isEmpty() && TbPrincipal.string("TABELA_RELACIONADA") == u"CONTAS_PAGAR")
                BaixaContaAntiga(TbPrincipal.integer("COD_TABELA_RELACIONADA"), TbPrincipal, edtCompensacao.date());
        });
        MontaPagina();
        BotaoRegistro(btnImprimir.whileViewing().action("&Imprimir", "imprimir", [this] { btnImprimirClick(); }));
        FormCreate();
        AtualizaTela();
    }

    void AtualizaTela() override
    {
        qrContaPagar.parameter("COD_CONTA_PAGAR", TbPrincipal.integer("COD_CONTA_PAGAR")).reopen();
        pnlContaPagar.setVisible(qrContaPagar.first());
        if (TbPrincipal.state() == DataState::Insert && qrContaPagar.hasRow())
            edtConta.setValue(qrContaPagar.value("COD_CONTA"));
    }

    void btnImprimirClick()
    {
        if (TbPrincipal.hasRow() && !TbPrincipal.refreshRow()) // a colleague may have corrected its amount
            return Message::warning("Este registro foi excluído por outro usuário.");
        TfrmChequeImpressao impressao;
        QString usadoPara = qrContaPagar.string("DESCRICAO");
        if (!edtNumero.isEmpty()) usadoPara += u' ' + qrContaPagar.string("COD_BARRA");
        impressao.edtValor.setValue(edtValor.value());
        impressao.edtNumCheque.setText(edtNumero.text());
        impressao.edtNominal.setText(qrContaPagar.string("RAZAO_SOCIAL"));
        impressao.edtUsadoPara.setText(usadoPara.trimmed());
        if (!edtSaida.isEmpty()) impressao.edtData.setDate(edtSaida.date());
        impressao.edtConta.setValue(qrContaBancaria.value("COD_CONTA_BANCARIA"));
        impressao.exec();
    }

    QUERIES(qrUsuarioCad, qrContaBancaria, qrContaPagar)
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(LookupBox, edtUsuario, edtConta)
    CONTROLS(Edit, edtNumero, edtBanco, edtNumeroConta, edtFornecedor)
    CONTROLS(MoneyEdit, edtValor, edtValorConta)
    CONTROLS(DateEdit, edtDataCad, edtBomPara, edtSaida, edtCompensacao, edtVencimento)
    CONTROLS(Label, lblPrazo, edtDescricaoConta)
    CONTROLS(Memo, mmObs)
    CONTROLS(Button, btnImprimir)
    Page pnlContaPagar{this, "pnlContaPagar"};

private:
    void MontaPagina()
    {
        qrContaBancaria.filter("COD_CONTA is not null"); // a cheque knows its account by that number
        edtConta.lists(Listas::ContasBancarias(qrContaBancaria), "DESCRICAO", {"NOME_BANCO"}, "COD_CONTA");
        edtUsuario.lists(Listas::Usuarios(qrUsuarioCad), "NOME");
        connect(&edtBomPara, &QLineEdit::textChanged, &lblPrazo,
                [this](const QString &data) { lblPrazo.setText(data.isEmpty() ? "À Vista" : "Pré-Datado"); });
        edtDescricaoConta.onClick([] {
            if (PodeAbrir("TfrmCadContasPagar")) FormRegistry::open("TfrmCadContasPagar");
        });
        pnlContaPagar.of(qrContaPagar).title("Conta à Pagar")
            .row(edtDescricaoConta.bind("DESCRICAO"))
            .row(edtFornecedor.bind("RAZAO_SOCIAL").label("Fornecedor").readOnly(),
                 edtNumeroConta.bind("COD_BARRA").label("Número").readOnly(),
                 edtVencimento.bind("DATA_VENC").label("Vencimento").readOnly(),
                 edtValorConta.bind("VALOR").label("Valor").readOnly());
        Manutencao
            .row(edtCodigo.bind("CODIGO").readOnly().columns(3),
                 edtDataCad.bind("DATA_CAD").readOnly().columns(3),
                 edtUsuario.bind("USUARIO").readOnly().columns(6))
            .row(edtConta.bind("COD_CONTA").columns(6),
                 edtBanco.bind(qrContaBancaria, "BANCO_DESCRICAO").label("Agência - Conta - Banco").readOnly()
                     .columns(6))
            .row(edtNumero.bind("NUMERO").label("Numero").columns(3),
                 edtValor.bind("VALOR").columns(3),
                 edtBomPara.bind("BOM_PARA").columns(3),
                 lblPrazo.says("À Vista").columns(3))
            .row(edtSaida.bind("DATA_SAIDA").label("Saída Caixa").columns(3),
                 edtCompensacao.bind("DATA_COMPENSACAO").label("Compensado em").columns(3))
            .row(pnlContaPagar)
            .row(mmObs.bind("OBS").label("Obs"));
    }
};
REGISTER_FORM(TfrmCadChequeEmitido);
