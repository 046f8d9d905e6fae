// The stored reports: where one is made, changed, tried and put on the menu.
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/ConfirmarExcluir.h"
#include "app/relatorios/EditorRelatorio.h"
#include "app/relatorios/Modelos.h"

#include <QApplication>

class TfrmDesenhar_Relatorio : public TfrmTelaComum
{
public:
    TfrmDesenhar_Relatorio()
    {
        Titulo("Gerador de Relatórios");
        qrModelos
            .select("select I.ITEM_ID, I.NAME, R.DESCRICAO as MENU, "
                    "dateadd(cast(floor(I.MODIFIED) as integer) day to date '1899-12-30') as MODIFICADO "
                    "from RB_ITEM I "
                    "left join RELATORIO_SISTEMA R on R.COD_RELATORIO = I.ITEM_ID "
                    "where I.FOLDER_ID >= 0 order by I.NAME")
            .key("ITEM_ID")
            .open();
        Conteudo
            .row(grdModelos
                     .shows(
                         qrModelos,
                         {{"NAME", "Relatório", 34}, {"MENU", "No menu como", 34}, {"MODIFICADO", "Modificado em", 14}})
                     .lines(12)
                     .emptyText("Ainda não há relatórios"))
            .row(together(edtTeste.label("Nome do relatório"), btnTeste));
        grdModelos.onDoubleClick([this] { btnAbrir.click(); });
        btnTeste.action("Teste de impressão", "imprimir",
                        [this] { ImprimeRelatorioModelo(edtTeste.text().trimmed()); });
        BtGravar.action("Criar um novo relatório", "novo", [this] { BtGravarClick(); }).hint("Começa um relatório");
        BtCancelar.action("Sair", "sair", [this] { BtCancelarClick(); }).hint("Fecha a tela");
        Botao(btnAbrir
                  .action("Alterar", "editar", [this] { Abre(qrModelos.string("NAME"), qrModelos.integer("ITEM_ID")); })
                  .hint("Abre o relatório escolhido"));
        Botao(btnMenu.action("Colocar relatório no menu", "relatorio", [this] { ColocaNoMenu(); }));
        Botao(btnExcluir.action("Excluir", "excluir", [this] { Exclui(); }).hint("Exclui o relatório escolhido"));
        Conteudo.row(lblStatus);
        connect(&qrModelos, &DataSet::rowChanged, this, [this] { edtTeste.setText(qrModelos.string("NAME")); });
        edtTeste.setText(qrModelos.string("NAME"));
        FormCreate();
    }

    void BtGravarClick() override { Abre({}); }

    void Abre(const QString &nome, qint64 codigo = 0)
    {
        try {
            TfrmEditorRelatorio editor(nome, codigo);
            lblStatus.says("Editor aberto com sucesso");
            editor.exec();
        } catch (const std::exception &error) {
            QApplication::beep();
            lblStatus.says("Erro: " + QString::fromUtf8(error.what()));
        }
        atualiza();
    }

    void ColocaNoMenu()
    {
        if (qrModelos.hasRow()) Modelos::ColocaNoMenu(qrModelos.integer("ITEM_ID"), qrModelos.string("NAME"));
        atualiza();
    }

    void Exclui()
    {
        if (!qrModelos.hasRow()) return;
        if (const QString original = Modelos::Original(qrModelos.string("NAME")); !original.isEmpty())
            return Devolve(original);
        if (!qrModelos.isNull("MENU"))
            return Message::warning("Este relatório está no menu. Tire-o do menu antes de excluí-lo.");
        if (ConfirmaExclusao("Deseja realmente excluir o relatório " + qrModelos.string("NAME") + "?"))
            Modelos::Exclui(qrModelos.integer("ITEM_ID"));
        atualiza();
    }

    // Whoever has spoilt a paper that the company needs gets back the one that the program came with.
    void Devolve(const QString &original)
    {
        const QString name = qrModelos.string("NAME");
        const qint64 code = qrModelos.integer("ITEM_ID");
        const QString cannot = "O programa imprime com este relatório. Ele pode ser alterado, mas não excluído.";
        if (Modelos::Texto(name, code) == original) return Message::warning(cannot);
        if (!Message::confirm(cannot + "\r\n\r\nDeseja desfazer tudo o que foi alterado nele?", Message::Answer::No))
            return;
        Modelos::Grava(code, name, original);
        atualiza();
    }

    QUERIES(qrModelos)
    CONTROLS(Grid, grdModelos)
    CONTROLS(Edit, edtTeste)
    CONTROLS(Button, btnTeste, btnAbrir, btnMenu, btnExcluir)
    CONTROLS(Label, lblStatus)

private:
    void atualiza()
    {
        const QVariant current = qrModelos.value("ITEM_ID");
        qrModelos.reopen();
        qrModelos.locate("ITEM_ID", current);
    }
};
REGISTER_FORM(TfrmDesenhar_Relatorio);
