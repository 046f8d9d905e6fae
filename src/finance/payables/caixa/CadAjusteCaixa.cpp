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
            .key("COD_CAIXA_AJUSTE").editable()
            .orderedBy("COD_CAIXA_AJUSTE", "Código").orderedBy("DATA_MOVIMENTO", "Data")
            .orderedBy("JUSTIFICATIVA", "Descrição")
            .orderedBy({"CONTABANCARIA", "B.DESCRICAO", "B.DESCRICAO DESC", "Conta Bancária"})
            .orderedBy("VALOR_MOVIMENTO", "Valor").orderedBy("TIPO", "Entrad / Saída")
            .setOrderingItem(-1);
        Gera_Codigo = true;
        TravaAoEditar();
        AoInserir(IniciaAjuste);
        MontaPagina();
        FormCreate();
    }

    bool BtGravarClick() override
    {
        const auto mudou = [this](const char *coluna) { return TbPrincipal.isModified(coluna); };
        const bool lado = TbPrincipal.state() == DataState::Edit
                          && (mudou("ENTRADA_SAIDA") || mudou("VALOR_MOVIMENTO") || mudou("DATA_MOVIMENTO"));
        DataRow outro = lado ? OutroLado() : DataRow();
        if (Combina(outro)) outro.clear();
        return Lembra(outro, TFrModeloCadastro::BtGravarClick());
    }

    bool BtExcluirClick() override
    {
        const DataRow outro = OutroLado();
        return Lembra(outro, TFrModeloCadastro::BtExcluirClick());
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

protected:
    bool Confere() override
    {
        return TFrModeloCadastro::Confere() && (!TbPrincipal.isModified("VALOR_MOVIMENTO") || AceitaSentido(edtValor))
               && AceitaIgual();
    }

private:
    bool AceitaIgual()
    {
        if (TbPrincipal.state() != DataState::Insert) return true;
        const QString colega = ColegaQueLancou(edtConta.value(), rdgTipo.value(), edtData.date(), edtValor.value(),
                                               edtPlanoConta.value());
        return colega.isEmpty()
               || edtValor.confirm(colega + " já lançou este valor nesta conta e neste dia.\r\n\r\n"
                                            "Deseja gravar este também?");
    }

    void MontaPagina()
    {
        edtConta.lists(Listas::ContasBancarias(qrContaBancaria), "DESCRICAO", {"BANCO_DESCRICAO"});
        edtPlanoConta.lists(Listas::PlanoDeContas(qrPlanoConta), "DESCRICAO", {"CODIGO_DESCRITIVO"})
            .search("Pesquisa Plano de Contas");
        BotaoNiveis(btnNiveis, edtPlanoConta,
                    [this] { return rdgTipo.isEmpty() ? QChar() : rdgTipo.value().toString()[0]; });
        rdgTipo.choices({{"Entrada", "E"}, {"Saída", "S"}}).label("Tipo de movimento");
        edtData.label("Data Da Movimentação");
        Manutencao
            .row(edtCodigo.bind("COD_CAIXA_AJUSTE").readOnly().columns(2),
                 edtConta.bind("COD_CONTA_BANCARIA").required("Selecione uma conta para movimentação").columns(6),
                 rdgTipo.bind("ENTRADA_SAIDA").required("Informe se o Tipo de movimento é Entrada ou Saída").columns(4))
            .row(CodigoDe(edtCodPlanoConta, edtPlanoConta).columns(2),
                 together(edtPlanoConta.bind("COD_PLANO_CONTA").important().rule([this] { return ConferePlano(); }),
                          btnNiveis))
            .row(edtData.bind("DATA_MOVIMENTO").required("Informe a data da movimentação").rule([this] {
                     return !TbPrincipal.isModified("DATA_MOVIMENTO") || AceitaMovimento(edtData);
                 }).columns(3),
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

    // The two sides of a transfer are changed one at a time; in between money comes from nowhere.
    static bool Lembra(const DataRow &outroLado, bool gravou)
    {
        if (gravou && !outroLado.isEmpty())
            Message::warning(QStringLiteral("O outro lado desta transferência continua como estava:\r\n"
                                            "código %1, %2.\r\nMude ou exclua também esse lançamento.")
                                 .arg(outroLado["COD_CAIXA_AJUSTE"].toString(), outroLado["DESCRICAO"].toString()));
        return gravou;
    }

    bool Combina(const DataRow &outroLado) const
    {
        return outroLado["VALOR_MOVIMENTO"] == TbPrincipal.value("VALOR_MOVIMENTO")
               && outroLado["DATA_MOVIMENTO"] == TbPrincipal.value("DATA_MOVIMENTO")
               && outroLado["ENTRADA_SAIDA"] != TbPrincipal.value("ENTRADA_SAIDA");
    }

    // Known by what no correction changes: amount and day of one of them may have been corrected already.
    DataRow OutroLado() const
    {
        const auto era = [this](const char *coluna) { return TbPrincipal.oldValue(coluna); };
        if (!era("COD_PLANO_CONTA").isNull()) return {};
        const int adiante = era("ENTRADA_SAIDA") == "S" ? 1 : -1; // the entry is written right after the exit
        return Dados->IB_Frelvano.row(
            "select A.COD_CAIXA_AJUSTE, A.VALOR_MOVIMENTO, A.DATA_MOVIMENTO, A.ENTRADA_SAIDA, B.DESCRICAO "
            "from CAIXA_AJUSTE A "
            "join CONTA_BANCARIA B on B.COD_CONTA_BANCARIA = A.COD_CONTA_BANCARIA "
            "where COD_CAIXA_AJUSTE = :codigo and COD_PLANO_CONTA is null and ENTRADA_SAIDA <> :tipo "
            "and DATA_LANCAMENTO is not distinct from :lancada and COD_USUARIO is not distinct from :usuario",
            {{"codigo", era("COD_CAIXA_AJUSTE").toLongLong() + adiante}, {"tipo", era("ENTRADA_SAIDA")},
             {"lancada", era("DATA_LANCAMENTO")}, {"usuario", era("COD_USUARIO")}});
    }
};
REGISTER_FORM(TfrmCadAjusteCaixa);
