#include "relatorios.h"

#include <QHeaderView>

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

namespace {

constexpr auto byCustomer = R"(<report><data name="Dados">select CLIENTE.RAZAOSOCIAL from CLIENTE
where CLIENTE.COD_CLIENTE = (select STRING_1 from PARAMETRO_RELATORIO)</data>
<detail><text field="RAZAOSOCIAL"/></detail></report>)";

TEST_F(Relatorios, TheMenuGetsEachStoredReportOnce)
{
    modelo("CLIENTES", byCustomer);
    auto form = abre("TfrmCadRelatorioSistema");
    DataSet &list = *dynamic_cast<LookupBox &>(campo(*form, "COD_RELATORIO")).list();
    const auto offered = [&] {
        QStringList names;
        for (int row = 0; row < list.countRows(); ++row) names << list.valueAt(row, "NAME").toString();
        return names;
    };
    form->BtInserir.click();
    form->BtGravar.click();
    EXPECT_EQ(disse.last(), "É necessário selecionar um relatório");
    list.locate("NAME", "CLIENTES");
    form->BtGravar.click();
    EXPECT_EQ(disse.last(), "Informe uma descrição para o relatório");
    digita(*form, {{"DESCRICAO", "Ficha do cliente"}, {"OPCOES_IMPRESSAO", "T"}});
    form->BtGravar.click();
    const DataRow row =
        dados.IB_Frelvano.row("select R.* from RELATORIO_SISTEMA R join RB_ITEM I on I.ITEM_ID = R.COD_RELATORIO");
    EXPECT_EQ(row["NOME"], "CLIENTES");
    EXPECT_EQ(row["VISUALIZA_IMPRESSAO"], "T");
    EXPECT_EQ(row["OPCOES_IMPRESSAO"], "T");
    EXPECT_EQ(row["USA_PARAMETRO"], "T");
    EXPECT_TRUE(offered().contains("CLIENTES"));
    EXPECT_EQ(campo(*form, "COD_RELATORIO").value(), row["COD_RELATORIO"]);
    form->BtInserir.click();
    EXPECT_FALSE(offered().contains("CLIENTES"));
    EXPECT_TRUE(offered().contains("COLETA_MERCADORIA"));
}

TEST_F(Relatorios, AReportAsksForItsCustomer)
{
    modelo("CLIENTES", byCustomer);
    banco.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL) values ('1', '30', 'Tecidos Aurora')");
    banco.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL) values ('2', '20', 'Casa das Linhas')");
    banco.execute("insert into RELATORIO_SISTEMA (COD_RELATORIO_SISTEMA, COD_RELATORIO, DESCRICAO, NOME, "
                  "USA_PARAMETRO, TABELA_PESQUISA, CAMPO_TABELA_PESQUISA, CAMPO_PARAMETRO_RELATORIO) "
                  "values (1, 9, 'Ficha', 'CLIENTES', 'T', 'cliente', 'COD_CLIENTE', 'STRING_1')");
    dados.qrRelatorioNoSistema.reopen();
    const auto form = dialogo("TfrmFiltroRelatSistema");
    Grid &list = parte<Grid>(*form, "grdPesquisa");
    DataSet &customers = *list.model().dataset();
    Edit &search = parte<Edit>(*form, "edPesquisa");
    EXPECT_EQ(customers.string("CNPJ"), "20") << "ordered by it";
    emit list.horizontalHeader()->sectionClicked(1);
    search.setText("AURO");
    EXPECT_EQ(customers.countRows(), 1);
    form->BtGravar.click();
    search.setText({});
    customers.locate("CNPJ", "20");
    form->BtGravar.click();
    ASSERT_EQ(mostrados.size(), 2u);
    EXPECT_THAT(impresso(0), AllOf(HasSubstr("Tecidos"), Not(HasSubstr("Linhas"))));
    EXPECT_THAT(impresso(1), AllOf(HasSubstr("Linhas"), Not(HasSubstr("Tecidos"))));
    EXPECT_EQ(dados.IB_Frelvano.value("select count(*) from PARAMETRO_RELATORIO").toInt(), 1);
    search.setText("NINGUÉM");
    form->BtGravar.click();
    EXPECT_EQ(mostrados.size(), 2u);
}

} // namespace
