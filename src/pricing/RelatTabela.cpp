// Lists of the rate tables: who uses which, and what their rules are.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/TelaComum.h"
#include "pricing/CodigoDaRota.h"
#include "pricing/RelatTabelas.h"

class TfrmRelatTabela : public TfrmTelaComum
{
public:
    TfrmRelatTabela()
    {
        Titulo("Listagem de Tabelas");
        BtCancelar.setText("Sair");
        edtRota.lists(Listas::Rotas(qrRota), "DESCRICAO", {"ORIGEM", "DESTINO"})
            .label("Rota")
            .search("Pesquisa Rotas", btnPesquisaRota);
        btnPesquisaRota.hint("Pesquisar Rota");
        CodigoDaRota(edtCodRota, edtRota).label("Código");
        Conteudo.row(rdgTipoTabela.choices({"Tabelas Especiais", "Tabela Comum"}).label("Tabelas"))
            .row(rdgTipoRelatorio.choices({"Tabela com Cliente", "Cliente com Tabela", "Tabela com Regras"})
                     .label("Tipo de Relatório"))
            .row(edtCodRota.columns(2), edtRota.columns(10));
        rdgTipoTabela.setIndex(0);
        rdgTipoRelatorio.setIndex(0);
        FormCreate();
    }

    void BtGravarClick() override
    {
        static const struct
        {
            const char *modelo, *titulo, *consulta;
        } reports[] = {
            {"tabela_com_cliente", "Tabela de cálculo - Tabela com cliente",
             "select T.COD_TABELA, T.DESCRICAO, C.CNPJ, C.NOMEFANTASIA, C.RAZAOSOCIAL, C.OBS_TRANSPORTE from TABELA T "
             "join CLIENTE C on C.COD_TABELA = T.COD_TABELA order by T.COD_TABELA, C.RAZAOSOCIAL"},
            {"cliente_com_tabela", "Tabela de cálculo - Cliente com tabela",
             "select distinct T.COD_TABELA, T.DESCRICAO, C.CNPJ, C.NOMEFANTASIA, C.RAZAOSOCIAL from TABELA T "
             "join CLIENTE C on C.COD_TABELA = T.COD_TABELA order by C.RAZAOSOCIAL, C.NOMEFANTASIA"},
            {"tabela_regras", "Tabela de cálculo - Regras para Cálculo", nullptr}};
        const auto &chosen = reports[std::max(0, rdgTipoRelatorio.index())];
        const bool rules = !chosen.consulta, special = rdgTipoTabela.index() == 0, route = !edtRota.isEmpty();

        if (rules) RelatTabelas::Regras(qrRelat);
        else qrRelat.select(chosen.consulta);
        QString condition = special ? "T.COD_TABELA > 0" : "T.COD_TABELA = 0";
        if (route && rules) condition += " and C.COD_ROTA = :rota";
        else if (route) // only tables with prices there
            condition += " and exists (select * from TABELA_COMPOSICAO R "
                         "where R.COD_TABELA = T.COD_TABELA and R.COD_ROTA = :rota)";
        qrRelat.where(condition, {{"rota", edtRota.value()}});
        qrRelat.reopen();
        if (!rules && qrRelat.isEmpty()) return Message::warning("Nenhum resultado atendeu à consulta");

        QString filter = QStringLiteral("Filtros utilizados: ") + (special ? " Tabelas Especiais" : " Tabela Comum");
        if (route) filter += " - Rota " + qrRota.string("COD_ROTA") + " " + qrRota.string("DESCRICAO");
        Report report(chosen.modelo);
        report.data(rules ? "Regras" : "Clientes", qrRelat);
        VisualizarRelatorio(report, true, chosen.titulo, filter);
    }

    QUERIES(qrRota, qrRelat)
    CONTROLS(RadioGroup, rdgTipoTabela, rdgTipoRelatorio)
    CONTROLS(CodeEdit, edtCodRota)
    CONTROLS(LookupBox, edtRota)
    CONTROLS(Button, btnPesquisaRota)
};
REGISTER_FORM(TfrmRelatTabela);
