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
        : m_item(item), m_codigo(codigo), m_tipo(tipo)
    {
        Titulo("Item Plano de Contas");
        Conteudo.row(edtCodigo.limit(26).label("Código").columns(4).rule([this] {
                         CompletaCodigo();
                         return CodigoServe();
                     }),
                     edtDescricao.limit(200).label("Descrição").required("Informe a descrição").first())
            .row(rdgTipo.choices({{"Entrada ", "E"}, {"Saída", "S"}}).rule([this] { return TipoServe(); }));
        edtCodigo.setText(codigo);
        edtDescricao.setText(descricao);
        rdgTipo.setIndex(tipo == u"S" ? 1 : 0);
        FormCreate();
    }

    std::function<void()> grava; // what it refuses is still here, to be saved again
    void BtGravarClick() override
    {
        if (!Conteudo.accepts()) return;
        grava();
        accept();
    }

    QString Codigo() const { return edtCodigo.text(); } // once it was accepted
    void Escreve(DataSet &item) const
    {
        item.set("CODIGO_DESCRITIVO", Codigo());
        item.set("DESCRICAO", edtDescricao.text());
        item.set("ENTRADA_SAIDA", rdgTipo.value());
    }

    CONTROLS(Edit, edtCodigo, edtDescricao)
    CONTROLS(RadioGroup, rdgTipo)

private:
    static QVariant QuemTem(const QString &codigo)
    {
        return Dados->IB_Frelvano.value(
            "select first 1 DESCRICAO from PLANO_DE_CONTAS where CODIGO_DESCRITIVO = :codigo", {{"codigo", codigo}});
    }

    static bool TemGruposDeUmDigito()
    {
        return !Dados->IB_Frelvano.value(
            "select first 1 1 from PLANO_DE_CONTAS where char_length(CODIGO_DESCRITIVO) = 1").isNull();
    }

    // Statement and tree know an item's group by its code: 2.3 would be in none. Who has a 2 of his own means that one,
    // and goes on with a 3.
    void CompletaCodigo()
    {
        const QString digitado = edtCodigo.text().trimmed().replace(u',', u'.'); // the keypad has a comma
        const QString acima = digitado.section(u'.', 0, -2);
        const bool assim = acima.isEmpty() ? TemGruposDeUmDigito()
                                           : acima != CodigoDescritivo(acima) && !QuemTem(acima).isNull();
        edtCodigo.setText(assim ? digitado : CodigoDescritivo(digitado));
    }

    // What is below an item is added up by its code: two with the same would both show it.
    bool CodigoServe()
    {
        const bool novo = m_item.isNull();
        if (Codigo().isEmpty() || (!novo && Codigo() == m_codigo)) return true;
        if (!novo && Codigo().startsWith(m_codigo + u'.'))
            return edtCodigo.refuse("Um item não pode ficar abaixo dele mesmo");
        const QVariant outro = QuemTem(Codigo());
        return outro.isNull() || edtCodigo.refuse("O código " + Codigo() + " já é de " + outro.toString());
    }

    // Payables choose among the exits: one whose item is none could be neither changed nor paid.
    bool TipoServe()
    {
        if (m_item.isNull() || rdgTipo.value() == "S" || m_tipo != u"S") return true;
        const QVariant conta = Dados->IB_Frelvano.value(
            "select first 1 CODIGO from CONTAS_FINANCEIRO where COD_PLANO_CONTA = :item", {{"item", m_item}});
        return conta.isNull() || rdgTipo.refuse("Este item tem contas a pagar e precisa continuar como Saída");
    }

    const QVariant m_item;
    const QString m_codigo, m_tipo; // as they were
};

class TfrmCadPlanoConta : public TfrmTelaComum
{
public:
    TfrmCadPlanoConta()
    {
        Titulo("Cadastro de Plano de Contas");
        qrPlanoConta.select("SELECT * FROM PLANO_DE_CONTAS ORDER BY CODIGO_DESCRITIVO, DESCRICAO, COD_PAI")
            .key("COD_PLANO_CONTA").editable().open();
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
        if (!RelerItem()) return;
        const qint64 pai = qrPlanoConta.hasRow() ? qrPlanoConta.integer("COD_PLANO_CONTA") : raiz;
        TfrmItemPlanoConta item({}, GeraCodigo(pai), {}, qrPlanoConta.string("ENTRADA_SAIDA"));
        item.grava = [&, acima = qrPlanoConta.value("CODIGO_DESCRITIVO")] {
            if (pai != raiz && !(qrPlanoConta.refreshRow() && qrPlanoConta.value("CODIGO_DESCRITIVO") == acima))
                throw std::runtime_error("Outro usuário excluiu ou renumerou o item acima deste.\n"
                                         "Cancele, e inclua-o de novo onde ele deve ficar agora.");
            qrPlanoConta.insert();
            qrPlanoConta.set("COD_PAI", PaiPeloCodigo(item.Codigo(), pai));
            item.Escreve(qrPlanoConta);
            PostaComCodigoLivre(qrPlanoConta, "COD_PLANO_CONTA", ProximoCodigo("PLANO_DE_CONTAS", "COD_PLANO_CONTA"));
        };
        if (item.exec() == Accepted) Mostra(pai);
    }

    void Alterar1Click()
    {
        if (!qrPlanoConta.hasRow() || !RelerItem()) return;
        TfrmItemPlanoConta item(qrPlanoConta.value("COD_PLANO_CONTA"), qrPlanoConta.string("CODIGO_DESCRITIVO"),
                                qrPlanoConta.string("DESCRICAO"), qrPlanoConta.string("ENTRADA_SAIDA"));
        item.grava = [&] {
            TransactionGuard tudo(Dados->IB_Frelvano);
            qrPlanoConta.edit();
            const QString antigo = qrPlanoConta.oldValue("CODIGO_DESCRITIVO").toString(); // maybe a colleague's by now
            if (item.Codigo() != antigo)
                qrPlanoConta.set("COD_PAI", PaiPeloCodigo(item.Codigo(), qrPlanoConta.integer("COD_PAI")));
            item.Escreve(qrPlanoConta);
            qrPlanoConta.post([&] {
                RenumeraItensAbaixo(antigo);
                tudo.commit();
            });
        };
        if (item.exec() == Accepted) return Mostra(qrPlanoConta.value("COD_PLANO_CONTA"));
        qrPlanoConta.cancel();
        RelerItem();
    }

    void NovoGrupo1Click()
    {
        if (!qrPlanoConta.hasRow()) return;
        if (TemItensAbaixo())
            return Message::warning("Este item do plano de contas possui itens abaixo dele.\r\n"
                                    "Exclua primeiro esses itens.");
        if (!Message::confirm("Deseja realmente Excluir o item selecionado?\r\n\r\n"
                                  + qrPlanoConta.string("CODIGO_DESCRITIVO") + ' ' + qrPlanoConta.string("DESCRICAO"),
                              Message::Answer::No))
            return;
        const QVariant item = qrPlanoConta.value("COD_PLANO_CONTA"), pai = qrPlanoConta.value("COD_PAI");
        try {
            qrPlanoConta.remove();
        } catch (const DatabaseError &erro) {
            if (erro.code() != DatabaseError::ForeignKey) Message::error(erro.message());
            else Message::warning("Este item do plano de contas já foi usado em lançamentos e não pode ser excluído.");
        }
        Mostra(item);
        if (!qrPlanoConta.hasRow() && !qrPlanoConta.locate("COD_PLANO_CONTA", pai)) qrPlanoConta.first();
    }

    // After 02.05 comes 02.06, also where the last one is "02.99 OUTRAS": 03.00 would be in another group.
    QString GeraCodigo(qint64 pai)
    {
        QStringList irmaos;
        for (const DataRow &irmao : Dados->IB_Frelvano.rows(
                 "select CODIGO_DESCRITIVO from PLANO_DE_CONTAS where COD_PAI = :pai order by 1 desc", {{"pai", pai}}))
            irmaos << irmao.first().toString();
        const QString acima = qrPlanoConta.string("CODIGO_DESCRITIVO");
        for (const QString &irmao : irmaos + QStringList(QString()))
            if (const QString proximo = ProximoCodigoDescritivo(acima, irmao);
                !irmao.endsWith(u"99") && !irmaos.contains(proximo))
                return proximo;
        return ProximoCodigoDescritivo(acima, irmaos.first());
    }

    QUERIES(qrPlanoConta)
    CONTROLS(Tree, treePlanoConta)
    CONTROLS(Button, btnNovo, btnAlterar, btnExcluir)

protected:
    void FormShow() override { treePlanoConta.setFocus(); }

private:
    static constexpr qint64 raiz = -1;

    // The tree has an item where its code says, as the statement does: 03.05 below 03. `atual` where there is no 03.
    static qint64 PaiPeloCodigo(const QString &codigo, qint64 atual)
    {
        if (codigo.isEmpty()) return atual;
        if (!codigo.contains(u'.')) return raiz;
        const QVariant acima = Dados->IB_Frelvano.value(
            "select first 1 COD_PLANO_CONTA from PLANO_DE_CONTAS where CODIGO_DESCRITIVO = :acima",
            {{"acima", codigo.section(u'.', 0, -2)}});
        return acima.isNull() ? atual : acima.toLongLong();
    }

    // The tree may have been open for long.
    bool RelerItem()
    {
        if (!qrPlanoConta.hasRow()) return true;
        if (qrPlanoConta.refreshRow()) {
            treePlanoConta.expandAll(); // built anew, it is closed
            return true;
        }
        Message::warning("Este item foi excluído por outro usuário.");
        Mostra({});
        return false;
    }

    bool TemItensAbaixo() const
    {
        return !Dados->IB_Frelvano.value("select first 1 1 from PLANO_DE_CONTAS where COD_PAI = :item",
                                         {{"item", qrPlanoConta.value("COD_PLANO_CONTA")}}).isNull();
    }

    // The statement adds up by code: what is below an item begins with its code.
    void RenumeraItensAbaixo(const QString &antigo)
    {
        const QString novo = qrPlanoConta.string("CODIGO_DESCRITIVO");
        if (antigo.isEmpty() || novo == antigo) return;
        Dados->script.execute(R"(
            update PLANO_DE_CONTAS
            set CODIGO_DESCRITIVO =
                cast(:novo as varchar(40)) || substring(CODIGO_DESCRITIVO from cast(:resto as integer))
            where CODIGO_DESCRITIVO starting with cast(:antigo as varchar(41)) and COD_PLANO_CONTA in (
                with recursive ABAIXO as (
                    select COD_PLANO_CONTA from PLANO_DE_CONTAS where COD_PAI = :item
                    union all
                    select P.COD_PLANO_CONTA from PLANO_DE_CONTAS P join ABAIXO on P.COD_PAI = ABAIXO.COD_PLANO_CONTA)
                select COD_PLANO_CONTA from ABAIXO))",
                              {{"novo", novo}, {"resto", antigo.size() + 1}, {"antigo", QString(antigo + u'.')},
                               {"item", qrPlanoConta.value("COD_PLANO_CONTA")}});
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

    // As it is stored now, standing on that item if it is still there.
    void Mostra(const QVariant &item)
    {
        qrPlanoConta.reopen();
        if (!qrPlanoConta.locate("COD_PLANO_CONTA", item)) qrPlanoConta.moveBeforeFirst();
        treePlanoConta.expandAll();
        treePlanoConta.setFocus();
    }
};
REGISTER_FORM(TfrmCadPlanoConta);
