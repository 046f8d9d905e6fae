// Lists the cheques received. The menu's ready-made lists set its fields by name.
#include "app/FormRegistry.h"
#include "app/forms/ModeloRelatorio.h"
#include "base/rotinas.h"
#include "finance/payables/cheques/Compensacao.h"

#include <QRegularExpression>

class TfrmRelatCheque : public TfrmModeloRelatorio
{
public:
    TfrmRelatCheque()
    {
        Titulo("Relatório de Cheques");
        MontaPagina();
        MontaSql();
        FormCreate();
    }

    CONTROLS(Edit, edtNumero, edtConta)
    CONTROLS(RadioButton, rdbTodos, rdbCompesado, rdbNaoCompensado, rdbNaoDepositado)
    CONTROLS(DateEdit, edtDataCadInicio, edtDataCadFim, edtPreInicio, edtPreFim, edtDeposidadoInicio, edtDepositadoFim,
             edtCompensadoInicio, edtCompensadoFim)
    CONTROLS(MoneyEdit, edtValorInicio, edtValorFim)
    CONTROLS(ComboBox, edtOrdem)

protected:
    bool Confere() override
    {
        static const QRegularExpression zeros(QStringLiteral("^0+"));
        for (Edit *digitos : {&edtNumero, &edtConta}) digitos->setText(SoNumeros(digitos->text()).remove(zeros));
        if (!TfrmModeloRelatorio::Confere()) return false;
        const Money de = edtValorInicio.money(), ate = edtValorFim.money();
        if (!de.isZero() && ate.isZero()) return edtValorFim.refuse("O intervalo final para o valor não pode ser zero");
        return de <= ate || edtValorFim.refuse("O valor final não pode ser menor que o inicial");
    }

    Listagem Escolhida() override
    {
        return {.titulo = "Relatório de Cheques",
                .modelo = "finance/payables/cheques",
                .sql = "select * from CADASTRO_CHEQUE",
                .ordem = edtOrdem.value().toString() + ", BOM_PARA, NUMERO"}; // one customer's, as they fall due
    }

private:
    void MontaPagina()
    {
        edtOrdem
            .choices({{"Nº Cheque", "NUMERO"},
                      {"Pré-datado", "BOM_PARA"},
                      {"Data Compensação", "DATA_COMPESADO"},
                      {"Data Depósito", "DATA_DEPOSITO"},
                      {"Responsável", "RESPONSAVEL"},
                      {"Valor do Cheque", "VALOR"}})
            .setValue("RESPONSAVEL");
        rdbTodos.setChecked(true);
        Conteudo
            .row(edtNumero.limit(20).label("Nº Cheque").columns(3), edtConta.limit(20).label("Conta").columns(3),
                 edtValorInicio.label("Valor entre").columns(3), edtValorFim.label("e").columns(3))
            .row(edtDataCadInicio.label("Cadastrados entre").columns(3), edtDataCadFim.label("e").columns(3),
                 edtPreInicio.label("Pré-datados entre").columns(3), edtPreFim.label("e").columns(3))
            .row(edtDeposidadoInicio.label("Depositados entre").columns(3), edtDepositadoFim.label("e").columns(3),
                 edtCompensadoInicio.label("Compensados entre").columns(3), edtCompensadoFim.label("e").columns(3))
            .row(together(rdbTodos.says("Todos"), rdbCompesado.says("Compensado"),
                          rdbNaoCompensado.says("Não Compensado"), rdbNaoDepositado.says("Não Depositado")))
            .row(edtOrdem.label("Ordenar por").columns(6));
    }

    void MontaSql()
    {
        const auto digitos = [](const QString &coluna) { return "replace(" + SemZeros(coluna) + ", 'X', '')"; };
        filtros.incompleto = "Informe o intervalo completo para a data";
        filtros.igual(edtNumero, digitos("NUMERO"), " - Cheque Nº %1")
            .igual(edtConta, digitos("CONTA"), " - Conta: %1")
            .quando(rdbCompesado, "NAO_COMPESADO = 'F'", " - Cheques Compensados")
            .quando(rdbNaoCompensado, "NAO_COMPESADO = 'T'", " - Cheques Não Compensados")
            .quando(rdbNaoDepositado, "DATA_DEPOSITO is null", " - Não Depositados")
            .periodo(edtDataCadInicio, edtDataCadFim, "DATA_CAD", " - Cadastrados entre %1 e %2")
            .periodo(edtPreInicio, edtPreFim, "BOM_PARA", " - Pré-datados entre %1 e %2")
            .periodo(edtDeposidadoInicio, edtDepositadoFim, "DATA_DEPOSITO", " - Depositados entre %1 e %2")
            .periodo(edtCompensadoInicio, edtCompensadoFim, "DATA_COMPESADO", " - Compensados entre %1 e %2")
            .outro([this](Condicao &condicao) {
                const Money de = edtValorInicio.money(), ate = edtValorFim.money();
                if (ate.isZero()) return;
                condicao.junta("VALOR between :de and :ate",
                               {{"de", QVariant::fromValue(de)}, {"ate", QVariant::fromValue(ate)}},
                               " - Valor entre " + de.toText() + " e " + ate.toText());
            });
    }
};
REGISTER_FORM(TfrmRelatCheque);
