// The chart of accounts as a tree. Each change is stored at once.
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/TelaComum.h"
#include "finance/payables/cadastros/PlanoDeContas.h"

#include <QAction>

class TfrmItemPlanoConta : public TfrmTelaComum
{
public:
    // `item` is its key; a new one has none.
    TfrmItemPlanoConta(const QVariant &item, const QString &codigo, const QString &descricao, const QString &tipo)
    {
        Titulo("Item do Plano de Contas");
        Conteudo
            .row(edtCodigo.limit(26).label("Código").columns(4).rule([=, this] { return CodigoLivre(item); }),
                 edtDescricao.limit(200).label("Descrição").required("Informe a descrição").first())
            .row(rdgTipo.choices({{"Entrada", "E"}, {"Saída", "S"}}));
        edtCodigo.setText(codigo);
        edtDescricao.setText(descricao);
        rdgTipo.setIndex(tipo == u"S" ? 1 : 0);
        FormCreate();
    }

    void BtGravarClick() override
    {
        if (Conteudo.accepts()) accept();
    }

    QString Codigo() const { return edtCodigo.text().trimmed(); }
    void Escreve(DataSet &item) const
    {
        item.set("CODIGO_DESCRITIVO", Codigo());
        item.set("DESCRICAO", edtDescricao.text());
        item.set("ENTRADA_SAIDA", rdgTipo.value());
    }

    CONTROLS(Edit, edtCodigo, edtDescricao)
    CONTROLS(RadioGroup, rdgTipo)

private:
    // What is below an item is added up by its code: two with the same would both show it.
    bool CodigoLivre(const QVariant &item)
    {
        const QVariant outro =
            Dados->IB_Frelvano.value("select first 1 DESCRICAO from PLANO_DE_CONTAS where CODIGO_DESCRITIVO = :codigo "
                                     "and COD_PLANO_CONTA is distinct from :item",
                                     {{"codigo", Codigo()}, {"item", item}});
        return outro.isNull() || edtCodigo.refuse("O código " + Codigo() + " já é de " + outro.toString());
    }
};

class TfrmCadPlanoConta : public TfrmTelaComum
{
public:
    TfrmCadPlanoConta()
    {
        Titulo("Cadastro de Plano de Contas");
        qrPlanoConta.select("SELECT * FROM PLANO_DE_CONTAS ORDER BY CODIGO_DESCRITIVO, DESCRICAO, COD_PAI")
            .key("COD_PLANO_CONTA")
            .editable()
            .open();
        treePlanoConta.shows(qrPlanoConta, "DESCRICAO", "COD_PLANO_CONTA", "COD_PAI").expandAll();
        treePlanoConta.setContextMenuPolicy(Qt::ActionsContextMenu);
        Conteudo.row(treePlanoConta);
        Comando(btnNovo.action("Novo", "novo", [this] { NovoItem1Click(); }), Qt::Key_Insert);
        Comando(btnAlterar.action("Alterar", "editar", [this] { Alterar1Click(); }), Qt::Key_F2);
        Comando(btnExcluir.action("Excluir Item", "excluir", [this] { NovoGrupo1Click(); }), Qt::Key_Delete);
        BtGravar.hide();
        BtCancelar.setText("Sair");
        FormCreate();
        resize(620, 560);
    }

    void NovoItem1Click()
    {
        constexpr qint64 raiz = -1;
        const qint64 pai = qrPlanoConta.hasRow() ? qrPlanoConta.integer("COD_PLANO_CONTA") : raiz;
        TfrmItemPlanoConta item({}, GeraCodigo(pai), {}, qrPlanoConta.string("ENTRADA_SAIDA"));
        if (item.exec() != Accepted) return;
        Muda(pai, [&] {
            qrPlanoConta.insert();
            qrPlanoConta.set("COD_PAI", pai);
            item.Escreve(qrPlanoConta);
            PostaComCodigoLivre(qrPlanoConta, "COD_PLANO_CONTA", ProximoCodigo("PLANO_DE_CONTAS", "COD_PLANO_CONTA"));
        });
    }

    void Alterar1Click()
    {
        if (!qrPlanoConta.hasRow()) return;
        const QVariant este = qrPlanoConta.value("COD_PLANO_CONTA");
        const QString antigo = qrPlanoConta.string("CODIGO_DESCRITIVO");
        TfrmItemPlanoConta item(este, antigo, qrPlanoConta.string("DESCRICAO"), qrPlanoConta.string("ENTRADA_SAIDA"));
        if (item.exec() != Accepted) return;
        Muda(este, [&] {
            TransactionGuard junto(Dados->IB_Frelvano);
            if (item.Codigo() != antigo) RenumeraAbaixo(antigo, item.Codigo());
            qrPlanoConta.edit();
            item.Escreve(qrPlanoConta);
            qrPlanoConta.post([&junto] { junto.commit(); });
        });
    }

    void NovoGrupo1Click() // "Excluir Item"
    {
        if (!qrPlanoConta.hasRow()
            || !Message::confirm("Deseja realmente excluir o item selecionado?\r\n\r\n"
                                     + qrPlanoConta.string("CODIGO_DESCRITIVO") + ' '
                                     + qrPlanoConta.string("DESCRICAO"),
                                 Message::Answer::No))
            return;
        const QVariant pai = qrPlanoConta.value("COD_PAI");
        Muda(qrPlanoConta.value("COD_PLANO_CONTA"), [this] { qrPlanoConta.remove(); });
        if (!qrPlanoConta.hasRow() && !qrPlanoConta.locate("COD_PLANO_CONTA", pai)) qrPlanoConta.first();
    }

    QString GeraCodigo(qint64 pai)
    {
        const QVariant maior = Dados->IB_Frelvano.value(
            "select max(CODIGO_DESCRITIVO) from PLANO_DE_CONTAS where COD_PAI = :pai", {{"pai", pai}});
        return ProximoCodigoDescritivo(qrPlanoConta.string("CODIGO_DESCRITIVO"), maior.toString());
    }

    QUERIES(qrPlanoConta)
    CONTROLS(Tree, treePlanoConta)
    CONTROLS(Button, btnNovo, btnAlterar, btnExcluir)

protected:
    void FormShow() override { treePlanoConta.setFocus(); }

private:
    // The statement adds up by code: what is below an item begins with its code.
    static void RenumeraAbaixo(const QString &antigo, const QString &novo)
    {
        Dados->script.execute("update PLANO_DE_CONTAS set CODIGO_DESCRITIVO = cast(:novo as varchar(40)) "
                              "|| substring(CODIGO_DESCRITIVO from cast(:resto as integer)) "
                              "where CODIGO_DESCRITIVO starting with cast(:antigo as varchar(41))",
                              {{"novo", novo}, {"resto", antigo.size() + 1}, {"antigo", QString(antigo + u'.')}});
    }

    // A button of the bar, an entry of the tree's menu and a key in the tree.
    void Comando(Button &botao, Qt::Key tecla)
    {
        auto *entrada = new QAction(botao.icon(), botao.text(), &treePlanoConta);
        entrada->setShortcut(tecla);
        entrada->setShortcutContext(Qt::WidgetShortcut);
        connect(entrada, &QAction::triggered, &botao, &Button::click);
        treePlanoConta.addAction(entrada);
        Botao(botao.hint(botao.text() + " (" + entrada->shortcut().toString() + u')'));
    }

    // Whatever comes of the change, the tree then shows what is stored and stands on that item, if it is still there.
    void Muda(const QVariant &item, const std::function<void()> &mudanca)
    {
        try {
            mudanca();
        } catch (const DatabaseError &erro) {
            qrPlanoConta.cancel();
            if (erro.code() != DatabaseError::ForeignKey && !erro.message().contains("PLANO_DE_CONTAS_COM_ITENS"))
                Message::error(erro.message());
            else
                Message::warning("Este item do plano de contas tem lançamentos ou itens abaixo dele, e não pode ser "
                                 "excluído.");
        }
        qrPlanoConta.reopen();
        if (!qrPlanoConta.locate("COD_PLANO_CONTA", item)) qrPlanoConta.moveBeforeFirst();
        treePlanoConta.expandAll();
        treePlanoConta.setFocus();
    }
};
REGISTER_FORM(TfrmCadPlanoConta);
