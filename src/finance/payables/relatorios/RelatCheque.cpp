// Lists the cheques received. The menu's ready-made lists set its fields by name.
#include "app/DataModulo.h"
#include "app/FormRegistry.h"
#include "app/forms/ModeloRelatorio.h"
#include "base/rotinas.h"
#include "finance/payables/cheques/Compensacao.h"
#include "report/report.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

// Told of a cheque that a supplier has: it isn't in the drawer any more.
const QString sqlParaConta = "iif(DATA_DEPOSITO is null and NAO_COMPESADO = 'F', ' (para a conta ' || "
                             + sqlContaPaga + " || ')', null)";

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
        if (!de.isZero() && ate.isZero())
            return edtValorFim.refuse("O intervalo final para o valor não pode ser zero");
        return de <= ate || edtValorFim.refuse("O valor final não pode ser menor que o inicial");
    }

    Listagem Escolhida() override
    {
        const QString esperam = Esperam();
        semResultado = ("Nenhum registro respondeu a consulta\n" + esperam).trimmed();
        return {.titulo = "Relatório de cheques", .modelo = "finance/payables/cheques",
                .sql = "select CADASTRO_CHEQUE.*, " + sqlParaConta + " as PARA_CONTA from CADASTRO_CHEQUE",
                .ordem = edtOrdem.value().toString() + ", BOM_PARA, NUMERO", // one customer's, as they fall due
                .completa = [esperam](Report &cheques) { cheques.set("Esperam", esperam); }};
    }

private:
    // "Não Compensado" is ticked by hand, for a cheque that came back. One that still waits has only no date, and
    // counts among the others. What came back keeps the day of its deposit.
    QString Esperam()
    {
        if (rdbTodos.isChecked()) return {};
        const bool compensados = rdbCompesado.isChecked();
        const QScopedValueRollback so(m_soOsQueEsperam, true);
        Query cheques(Dados->IB_Frelvano);
        cheques.where(qrRelat.where().text); // that of the menu's list
        // First those that nobody has deposited: they may still lie in the drawer.
        Abre(cheques, "select NUMERO, VALOR, " + sqlParaConta + " as PARA_CONTA from CADASTRO_CHEQUE "
                      "order by PARA_CONTA nulls first, DATA_DEPOSITO, BOM_PARA, NUMERO");
        Money valor;
        QStringList numeros;
        for (bool mais = cheques.first(); mais; mais = cheques.next()) {
            valor += cheques.money("VALOR");
            numeros << cheques.string("NUMERO") + cheques.string("PARA_CONTA");
        }
        if (numeros.isEmpty()) return {};
        return QStringLiteral("%1 cheque(s) %2, no valor de %3, %4")
            .arg(QString::number(numeros.size()),
                 rdbNaoDepositado.isChecked() ? "que voltaram do banco" : "ainda sem data de compensação",
                 valor.toText(),
                 compensados ? "estão nesta lista" : "não estão nesta lista: nº " + Message::list(numeros, 20, ", "));
    }
    Filtros &FiltraMarca(RadioButton &opcao, const char *marca, const char *palavras,
                         const char *esperam = "NAO_COMPESADO = 'F' and DATA_COMPESADO is null")
    {
        return filtros.outro([=, this, &opcao](Condicao &condicao) {
            if (opcao.isChecked()) condicao.junta(m_soOsQueEsperam ? esperam : marca, {}, palavras);
        });
    }

    void MontaPagina()
    {
        edtOrdem.choices({{"Nº Cheque", "NUMERO"}, {"Pré Datado", "BOM_PARA"}, {"Data Compensado", "DATA_COMPESADO"},
                          {"Data Despósito", "DATA_DEPOSITO"}, {"Responsável", "RESPONSAVEL"},
                          {"Valor do cheque", "VALOR"}}).setValue("RESPONSAVEL");
        rdbTodos.setChecked(true);
        Conteudo
            .row(edtNumero.limit(20).label("Nº Cheque").columns(3),
                 edtConta.limit(20).label("Conta").columns(3),
                 edtValorInicio.label("Valor entre").columns(3),
                 edtValorFim.label("e").columns(3))
            .row(edtDataCadInicio.label("Cadastrados entre").columns(3), edtDataCadFim.label("e").columns(3),
                 edtPreInicio.label("Pré-Datados entre").columns(3), edtPreFim.label("e").columns(3))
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
        filtros.igual(edtNumero, digitos("NUMERO"), " - Cheque nº: %1")
            .igual(edtConta, digitos("CONTA"), " - Conta: %1");
        FiltraMarca(rdbCompesado, "NAO_COMPESADO = 'F'", " - Cheques Compensados");
        FiltraMarca(rdbNaoCompensado, "NAO_COMPESADO = 'T'", " - Cheques Não Compensados");
        FiltraMarca(rdbNaoDepositado, "DATA_DEPOSITO is null", " - Não Depositados ",
                    "NAO_COMPESADO = 'T' and DATA_DEPOSITO is not null")
            .periodo(edtDataCadInicio, edtDataCadFim, "DATA_CAD", " - Cadastrados entre: %1 e %2")
            .periodo(edtPreInicio, edtPreFim, "BOM_PARA", " - Pré-Datados entre: %1 e %2")
            .periodo(edtDeposidadoInicio, edtDepositadoFim, "DATA_DEPOSITO", " - Depositados entre: %1 e %2")
            .periodo(edtCompensadoInicio, edtCompensadoFim, "DATA_COMPESADO", " - Compensados entre: %1 e %2")
            .outro([this](Condicao &condicao) {
                const Money de = edtValorInicio.money(), ate = edtValorFim.money();
                if (ate.isZero()) return;
                condicao.junta("VALOR between :de and :ate",
                               {{"de", QVariant::fromValue(de)}, {"ate", QVariant::fromValue(ate)}},
                               " - Valor entre: " + de.toText() + " e " + ate.toText());
            });
    }

    bool m_soOsQueEsperam = false;
};
REGISTER_FORM(TfrmRelatCheque);
