// Picks an account of the chart of accounts.
#include "app/RotinasSistema.h"
#include "app/forms/TelaComum.h"

class TfrmSelecionaPlanoConta : public TfrmTelaComum
{
public:
    explicit TfrmSelecionaPlanoConta(QChar tipo)
    {
        Titulo("Selecionar Plano de Contas");
        qrPlanoConta.select("select * from PLANO_DE_CONTAS order by CODIGO_DESCRITIVO, DESCRICAO, COD_PAI")
            .key("COD_PLANO_CONTA");
        if (tipo == u'E' || tipo == u'S') qrPlanoConta.where("ENTRADA_SAIDA = :tipo", {{"tipo", QString(tipo)}});
        qrPlanoConta.open();
        Conteudo.row(
            treePlanoConta.shows(qrPlanoConta, "DESCRICAO", "COD_PLANO_CONTA", "COD_PAI").onDoubleClick([this] {
                if (!treePlanoConta.hasChildren()) BtGravar.click();
            }));
        FormCreate();
        resize(520, 560);
    }

    QUERIES(qrPlanoConta)
    CONTROLS(Tree, treePlanoConta)

protected:
    void FormShow() override
    {
        treePlanoConta.setFocus();
        treePlanoConta.expandCurrent();
    }
};

qint64 EscolhePlanoConta(QChar tipo, const QVariant &atual)
{
    TfrmSelecionaPlanoConta form(tipo);
    if (atual.isNull() || !form.qrPlanoConta.locate("COD_PLANO_CONTA", atual)) form.qrPlanoConta.moveBeforeFirst();
    if (form.exec() != QDialog::Accepted || !form.qrPlanoConta.hasRow()) return -1;
    return form.qrPlanoConta.integer("COD_PLANO_CONTA");
}
