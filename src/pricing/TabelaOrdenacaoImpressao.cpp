// In which order the rules of all rate tables are printed, by their descriptions.
#include "app/FormRegistry.h"
#include "app/forms/TelaComum.h"
#include "data/memorytable.h"
#include "ui/longrun.h"

class TfrmTabelaOrdenacaoImpressao : public TfrmTelaComum
{
public:
    TfrmTabelaOrdenacaoImpressao()
    {
        Titulo("Ordenação");
        cdsOrdemTabela.sortBy("ORDEM");
        grdOrdem.shows(cdsOrdemTabela, {"ORDEM", "Descricao"}).lines(14);
        Conteudo
            .row(grdOrdem.label("Posição dos itens na impressão").columns(10),
                 box()
                     .columns(2)
                     .row(btnSobe.hint("Mover o item para cima").action({}, "subir", [this] { Move(-1); }))
                     .row(btnDesce.hint("Mover o item para baixo").action({}, "descer", [this] { Move(1); })))
            .row(lblAndamento.columns(5), prgAndamento);
        prgAndamento.hide();
        Botao(btnReinicia.action("Reiniciar", "atualizar", [this] { btnReiniciaClick(); }));
        FormCreate();
        resize(560, sizeHint().height());
        MontaLista();
    }

    // An order that is missing or taken already becomes the next one.
    void MontaLista()
    {
        Query orders(Dados->IB_Frelvano);
        orders.select("select distinct DESCRICAO, ORDEM from TABELA_COMPOSICAO order by ORDEM, DESCRICAO").open();
        cdsOrdemTabela.clear();
        qint64 highest = -1;
        for (bool more = orders.first(); more; more = orders.next()) {
            const QVariant order = orders.value("ORDEM");
            highest = order.isNull() || order.toLongLong() <= highest ? highest + 1 : order.toLongLong();
            cdsOrdemTabela.append({{"Descricao", orders.value("DESCRICAO")}, {"ORDEM", highest}});
        }
        cdsOrdemTabela.first();
    }

    void Move(int passo)
    {
        const int here = cdsOrdemTabela.row(), there = here + passo;
        if (here < 0 || there < 0 || there >= cdsOrdemTabela.fetchedRows()) return;
        const QVariant mine = cdsOrdemTabela.value("ORDEM");
        const QVariant other = cdsOrdemTabela.valueAt(there, "ORDEM");
        const auto give = [this](int row, const QVariant &order) {
            cdsOrdemTabela.moveTo(row);
            cdsOrdemTabela.edit();
            cdsOrdemTabela.set("ORDEM", order);
            cdsOrdemTabela.post();
        };
        give(there, mine); // equal for a moment: both keep their places
        give(here, other);
    }

    void btnReiniciaClick()
    {
        if (!Message::confirm("Deseja realmente reiniciar a ordenação de impressão?", Message::Answer::No)) return;
        Dados->script.execute("update TABELA_COMPOSICAO set ORDEM = null");
        MontaLista();
    }

    void BtGravarClick() override
    {
        lblAndamento.setText("Atualizando. Aguarde um instante...");
        {
            TransactionGuard whole(Dados->IB_Frelvano);
            LongRun run(*this, prgAndamento, cdsOrdemTabela.fetchedRows());
            QStringList done; // one that was found with several orders has its first place
            for (int row = 0; row < cdsOrdemTabela.countRows(); ++row) { // he may choose another one meanwhile
                run.step();
                const QString description = cdsOrdemTabela.valueAt(row, "Descricao").toString();
                if (done.contains(description, Qt::CaseInsensitive)) continue;
                done << description;
                Dados->script.execute("update TABELA_COMPOSICAO set ORDEM = :ordem where DESCRICAO = :descricao",
                                      {{"ordem", cdsOrdemTabela.valueAt(row, "ORDEM")}, {"descricao", description}});
            }
            whole.commit();
        }
        accept();
    }

    MemoryTable cdsOrdemTabela{{.name = "Descricao", .size = 80, .label = "Descrição"},
                               {.name = "ORDEM", .type = Column::Type::Integer, .label = "Ordem"}};
    CONTROLS(Grid, grdOrdem)
    CONTROLS(Button, btnSobe, btnDesce, btnReinicia)
    CONTROLS(Label, lblAndamento)
    CONTROLS(ProgressBar, prgAndamento)
};
REGISTER_FORM(TfrmTabelaOrdenacaoImpressao);
