// The reports of the menu "Personalizados": which stored report an entry prints, and what the menu calls it.
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"
#include "app/relatorios/Modelos.h"

class TfrmCadRelatorioSistema : public TFrModeloCadastro
{
public:
    TfrmCadRelatorioSistema()
    {
        Titulo("Relatório Personalizado");
        TbPrincipal.select("SELECT * FROM RELATORIO_SISTEMA")
            .key("COD_RELATORIO_SISTEMA", "GEN_RELATORIO_SISTEMA")
            .editable()
            .orderedBy("DESCRICAO", "Descrição");
        qrModelos.select("SELECT ITEM_ID, NAME FROM RB_ITEM order by NAME").key("ITEM_ID");
        TbPrincipal.column("VISUALIZA_IMPRESSAO").defaultValue = "T";
        TbPrincipal.column("OPCOES_IMPRESSAO").defaultValue = "F";
        TbPrincipal.column("USA_PARAMETRO").defaultValue = "F";
        Sentenca("O RELATÓRIO", {"DESCRICAO"});
        AoGravar([this](DataSet &row) {
            row.set("NOME", qrModelos.value("NAME"));
            const QVariantMap asked =
                Modelos::Pergunta(Modelos::Texto(qrModelos.string("NAME"), qrModelos.value("ITEM_ID")));
            for (auto column = asked.begin(); column != asked.end(); ++column) row.set(column.key(), *column);
        });
        Manutencao
            .row(edtRelatorio.lists(qrModelos, "NAME")
                     .bind("COD_RELATORIO")
                     .label("Relatórios Criados")
                     .required("É necessário selecionar um relatório"))
            .row(edtDescricao.bind("DESCRICAO")
                     .label("Descrição no menu")
                     .required("Informe uma descrição para o relatório"))
            .row(together(cbxVisualiza.bind("VISUALIZA_IMPRESSAO").says("Visualiza impressão"),
                          cbxOpcoes.bind("OPCOES_IMPRESSAO").says("Mostra opções de impressão")));
        FormCreate();
    }

    // A new entry is for a report that has none yet.
    void AtualizaTela() override
    {
        const bool inserting = TbPrincipal.state() == DataState::Insert;
        qrModelos.close();
        qrModelos.where(
            inserting
                ? "FOLDER_ID >= 0 and not exists (select 1 from RELATORIO_SISTEMA R where R.COD_RELATORIO = ITEM_ID)"
                : "FOLDER_ID >= 0");
        qrModelos.open();
    }

    QUERIES(qrModelos)
    CONTROLS(LookupBox, edtRelatorio)
    CONTROLS(Edit, edtDescricao)
    CONTROLS(CheckBox, cbxVisualiza, cbxOpcoes)
};
REGISTER_FORM(TfrmCadRelatorioSistema);
