// Asks for the customer of a report of the menu "Personalizados" and prints it. The report is the current row of
// Dados->qrRelatorioNoSistema.
#include "app/FormRegistry.h"
#include "app/forms/TelaComum.h"
#include "app/relatorios/Modelos.h"

class TfrmFiltroRelatSistema : public TfrmTelaComum
{
public:
    TfrmFiltroRelatSistema()
    {
        Titulo("Selecione para Filtrar");
        BtGravar.action("Salvar", "salvar", [this] { BtGravarClick(); });
        BtCancelar.action("Sair", "sair", [this] { BtCancelarClick(); });
        Conteudo.row(edPesquisa.label("Pesquisar")).row(grdPesquisa.lines(14));
        edPesquisa.onChange([this] { Filtra(); });
        grdPesquisa.onDoubleClick([this] { BtGravar.click(); }).onTitleClick([this](const QString &column) {
            Ordena(column);
        });
        FormCreate();
        setWindowTitle("Filtro para Relatório Personalizado");

        qrPesquisa.select("SELECT * FROM CLIENTE")
            .key("COD_CLIENTE")
            .orderedBy("CNPJ", "CNPJ")
            .orderedBy("RAZAOSOCIAL", "Razão Social")
            .orderedBy("NOMEFANTASIA", "Nome Fantasia")
            .orderedBy("TELEFONE1", "Fone")
            .orderedBy("ENDERECO_ENTREGA_CIDADE", "Cidade")
            .setOrderingItem(1);
        if (m_relatorio.string("TABELA_PESQUISA").compare(u"CLIENTE", Qt::CaseInsensitive) != 0) return;
        qrPesquisa.open();
        grdPesquisa.shows(qrPesquisa);
    }

    void BtGravarClick() override
    {
        if (!qrPesquisa.hasRow()) return Message::warning("Selecione um registro na lista");
        Query &asked = Dados->qrParamRelatorio;
        asked.close();
        Dados->script.execute("delete from PARAMETRO_RELATORIO ");
        asked.open();
        asked.insert();
        asked.set(m_relatorio.string("CAMPO_PARAMETRO_RELATORIO"),
                  qrPesquisa.value(m_relatorio.string("CAMPO_TABELA_PESQUISA")));
        asked.post();
        Modelos::ImprimeDoMenu({.visualiza = m_relatorio.string("VISUALIZA_IMPRESSAO") != u"F",
                                .opcoes = m_relatorio.flag("OPCOES_IMPRESSAO"),
                                .impressora = m_relatorio.string("IMPRESSORA_PADRAO")});
    }

    QUERIES(qrPesquisa)
    CONTROLS(Edit, edPesquisa)
    CONTROLS(Grid, grdPesquisa)

protected:
    void FormKeyDown(int &key, Qt::KeyboardModifiers shift) override
    {
        constexpr int up = 38, down = 40;
        if (focusWidget() == &edPesquisa && (key == up || key == down)) {
            key = 0;
            grdPesquisa.setFocus();
        }
        TfrmTelaComum::FormKeyDown(key, shift);
    }

private:
    void Filtra()
    {
        const Ordering &by = qrPesquisa.orderings()[size_t(qrPesquisa.orderingItem()) - 1];
        qrPesquisa.close();
        qrPesquisa.search(by.ascending, edPesquisa.text().trimmed(), Query::Search::Contains);
        qrPesquisa.open();
    }

    void Ordena(const QString &column)
    {
        const std::vector<Ordering> &all = qrPesquisa.orderings();
        for (size_t i = 0; i < all.size(); ++i)
            if (all[i].name.compare(column, Qt::CaseInsensitive) == 0) qrPesquisa.setOrderingItem(int(i) + 1);
        Filtra();
        edPesquisa.setFocus();
    }

    Query &m_relatorio = Dados->qrRelatorioNoSistema;
};
REGISTER_FORM(TfrmFiltroRelatSistema);
