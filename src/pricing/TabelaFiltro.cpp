// The rate sheet of chosen tables on chosen routes, addressed to a customer or to nobody.
#include "app/FormRegistry.h"
#include "app/forms/TelaComum.h"
#include "data/memorytable.h"
#include "pricing/RelatTabelas.h"

class TfrmTabelaFiltro : public TfrmTelaComum
{
public:
    TfrmTabelaFiltro()
    {
        Titulo("Relatório de Tabelas Avançado");
        qrRota.select("select COD_ROTA, DESCRICAO, 'F' as MARCA from ROTA").key("COD_ROTA")
            .orderedBy("DESCRICAO", "Descrição").open();
        qrRota.column("MARCA").flag = true;
        grdRotas.label("Rotas desejadas (nnhuma para todas)")
            .shows(qrRota, {{"MARCA", "."}, {"COD_ROTA", "Cod"}, {"DESCRICAO", "Descrição"}})
            .ticks("MARCA").onDoubleClick([this] { Marca(); }).lines(12);
        grdTabelas.shows(cdsTabelaSelecionda).lines(9);
        Conteudo
            .row(grdRotas.columns(7),
                 box("Apenas as tabelas Abaixo").columns(5)
                     .row(together(edtNumTabela.label("Nº Tabela"),
                                   btnInclui.action({}, "adicionar", [this] { IncluiTabela(); })
                                       .hint("Incluir a tabela"),
                                   btnExclui.action({}, "remover", [this] {
                                       if (cdsTabelaSelecionda.hasRow()) cdsTabelaSelecionda.remove();
                                   })
                                       .hint("Excluir a tabela")))
                     .row(grdTabelas))
            .row(cbxSelecionaCliente.says("Selecionar um cliente"));
        FormCreate();
        resize(900, sizeHint().height());
    }

    void Marca()
    {
        if (!qrRota.hasRow()) return;
        qrRota.edit();
        qrRota.setFlag("MARCA", !qrRota.flag("MARCA"));
        qrRota.post();
    }

    void IncluiTabela()
    {
        if (edtNumTabela.isEmpty()) return edtNumTabela.clear();
        const QVariant code = edtNumTabela.value();
        const QVariant description =
            Dados->IB_Frelvano.value("select DESCRICAO from TABELA where COD_TABELA = :tabela", {{"tabela", code}});
        if (description.isNull()) return void(edtNumTabela.refuse("Tabela não encontrada", Message::Kind::Information));
        if (!cdsTabelaSelecionda.locate("CodTabela", code))
            cdsTabelaSelecionda.append({{"CodTabela", code}, {"Descricao", description}});
        edtNumTabela.focus();
    }

    void BtGravarClick() override
    {
        QStringList conditions;
        QVariantMap values;
        const auto oneOf = [&](const char *column, const QVariantList &codes) {
            QStringList names;
            for (const QVariant &code : codes) {
                names << QStringLiteral(":c%1").arg(values.size());
                values.insert(names.last().mid(1), code);
            }
            if (!names.isEmpty()) conditions << QString::fromLatin1(column) + " in (" + names.join(", ") + ")";
        };
        QVariantList routes, tables;
        for (int row = 0; row < qrRota.countRows(); ++row)
            if (qrRota.valueAt(row, qrRota.columnIndex(u"MARCA")).toString() == u"T")
                routes << qrRota.valueAt(row, qrRota.columnIndex(u"COD_ROTA"));
        for (int row = 0; row < cdsTabelaSelecionda.fetchedRows(); ++row) tables << cdsTabelaSelecionda.valueAt(row, 0);
        oneOf("C.COD_ROTA", routes);
        oneOf("C.COD_TABELA", tables);

        RelatTabelas::Regras(qrRelat).where(conditions.join(" and "), values);
        qrRelat.reopen();
        if (qrRelat.isEmpty()) return Message::information("Nenhum resultado respondeu a consulta");
        RelatTabelas report(qrRelat);
        if (!cbxSelecionaCliente.isChecked() || report.EscolheCliente()) report.Visualiza();
    }

    QUERIES(qrRota, qrRelat)
    MemoryTable cdsTabelaSelecionda{{.name = "CodTabela", .type = Column::Type::Integer, .label = "Código"},
                                    {.name = "Descricao", .label = "Descrição"}};
    CONTROLS(Grid, grdRotas, grdTabelas)
    CONTROLS(NumberEdit, edtNumTabela)
    CONTROLS(Button, btnInclui, btnExclui)
    CONTROLS(CheckBox, cbxSelecionaCliente)
};
REGISTER_FORM(TfrmTabelaFiltro);
