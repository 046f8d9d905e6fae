// The rate sheet of chosen tables on chosen routes, addressed to a customer or to nobody.
#include "app/FormRegistry.h"
#include "app/forms/Filtros.h"
#include "app/forms/Selecao.h"
#include "app/forms/TelaComum.h"
#include "pricing/RelatTabelas.h"
#include "pricing/TabelasEscolhidas.h"

class TfrmTabelaFiltro : public TfrmTelaComum
{
public:
    TfrmTabelaFiltro()
    {
        Titulo("Relatório de Tabelas Avançado");
        Query routes(Dados->IB_Frelvano);
        routes.select("select COD_ROTA, DESCRICAO, 'F' as MARCA from ROTA order by DESCRICAO").open();
        routes.column("MARCA").flag = true;
        cdsRotas.copyStructure(routes); // a list of the server's loses its marks when it is read again
        cdsRotas.copyRows(routes);
        cdsRotas.first();
        grdRotas.label("Rotas desejadas (nenhuma para todas)")
            .shows(cdsRotas, {{"MARCA", "."}, {"COD_ROTA", "Cód."}, {"DESCRICAO", "Descrição"}})
            .ticks("MARCA")
            .onDoubleClick([this] { Marca(); })
            .lines(12);
        grdTabelas.shows(cdsTabelaSelecionda).lines(9).emptyText("Todas");
        Conteudo
            .row(grdRotas.columns(7),
                 box("Apenas as tabelas abaixo")
                     .columns(5)
                     .row(together(edtNumTabela.label("Nº Tabela"),
                                   btnInclui.hint("Incluir a tabela")
                                       .action({}, "adicionar", [this] { cdsTabelaSelecionda.Inclui(edtNumTabela); }),
                                   BotaoRetira(btnExclui, grdTabelas, cdsTabelaSelecionda, "Excluir a tabela")))
                     .row(grdTabelas))
            .row(cbxSelecionaCliente.says("Selecionar um cliente"));
        FormCreate();
        resize(900, sizeHint().height());
    }

    void Marca()
    {
        if (!cdsRotas.hasRow()) return;
        cdsRotas.edit();
        cdsRotas.setFlag("MARCA", !cdsRotas.flag("MARCA"));
        cdsRotas.post();
    }

    void BtGravarClick() override
    {
        Condicao chosen;
        chosen.junta(RelatTabelas::impressas);
        chosen.umDe("C.COD_ROTA", grdRotas.ticked("COD_ROTA"));
        chosen.umDe("C.COD_TABELA", cdsTabelaSelecionda.Codigos());
        RelatTabelas::Regras(qrRelat).where(chosen.sql.text, chosen.sql.values);
        qrRelat.reopen();
        if (qrRelat.isEmpty()) return Message::information("Nenhum resultado atendeu à consulta");
        RelatTabelas report(qrRelat);
        if (!cbxSelecionaCliente.isChecked() || report.EscolheCliente()) report.Visualiza();
    }

    QUERIES(qrRelat)
    MemoryTable cdsRotas;
    TabelasEscolhidas cdsTabelaSelecionda;
    CONTROLS(Grid, grdRotas, grdTabelas)
    CONTROLS(NumberEdit, edtNumTabela)
    CONTROLS(Button, btnInclui, btnExclui)
    CONTROLS(CheckBox, cbxSelecionaCliente)
};
REGISTER_FORM(TfrmTabelaFiltro);
