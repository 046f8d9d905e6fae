// The base of the report dialogs, and the fields that they share.
#include "../programa.h"

#include "app/Listas.h"
#include "app/forms/ModeloRelatorio.h"
#include "app/forms/Selecao.h"
#include "ui/files.h"
#include "ui/keyedit.h"

namespace {

class TfrmRelatDeTeste : public TfrmModeloRelatorio
{
public:
    TfrmRelatDeTeste()
    {
        edtCliente.lists(Listas::Clientes(qrCliente), "RAZAOSOCIAL");
        selStatus.de(Listas::Cadastro(qrStatus, "STATUS_CLIENTE", "COD_STATUS"), "DESCRICAO", "Pesquisa Status");
        Conteudo.row(edtCnpj.of(edtCliente, "CNPJ", "Cliente não encontrado"), edtCliente)
            .row(edtDe, edtAte, edtCidade)
            .row(edtAcima, edtAbaixo)
            .row(rdgTipo.choices({"Todos", "Empresas", "Pessoas"}), selStatus);
        rdgTipo.setIndex(0);
        filtros.periodo(edtDe, edtAte, "DATA_CAD", "Entre %1 e %2; ")
            .periodo(edtAcima, edtAbaixo, {})
            .igual(edtCliente, "COD_CLIENTE", "Cliente: %1; ")
            .com(edtCidade, ":valor = ENDERECO_ENTREGA_CIDADE or :valor = 'TODAS'", "Cidade: %1; ")
            .opcoes(rdgTipo, {{}, {"char_length(CNPJ) = 14", "Empresas; "}, {"char_length(CNPJ) = 11", "Pessoas; "}})
            .umDe(selStatus.escolhidos, "COD_STATUS", "COD_STATUS", "Status: %1; ", "DESCRICAO");
        FormCreate();
    }
    Listagem Escolhida() override
    {
        return {.titulo = "Clientes",
                .modelo = R"(<report><table data="Dados"><column field="RAZAOSOCIAL">Nome</column></table></report>)",
                .sql = "select RAZAOSOCIAL from CLIENTE where RAZAOSOCIAL <> :fora",
                .ordem = "RAZAOSOCIAL desc",
                .parametros = {{"fora", "DELTA"}},
                .saida = saida};
    }

    Listagem::Saida saida = Listagem::Tela;
    QUERIES(qrCliente, qrStatus)
    CONTROLS(DocumentEdit, edtCnpj)
    CONTROLS(LookupBox, edtCliente)
    CONTROLS(DateEdit, edtDe, edtAte)
    CONTROLS(MoneyEdit, edtAcima, edtAbaixo)
    CONTROLS(Edit, edtCidade)
    CONTROLS(RadioGroup, rdgTipo)
    CONTROLS(Selecao, selStatus)
};

struct ReportDialog : Programa
{
    ReportDialog()
    {
        for (const char *status : {"71, 'NOVO'", "72, 'ANTIGO'"})
            banco.execute(QStringLiteral("insert into STATUS_CLIENTE (COD_STATUS, DESCRICAO) values (%1)").arg(status));
        for (const char *customer : {"'1', '90720002000148', 'ALFA', '2026-03-01', 'OLHO D''AGUA', 71",
                                     "'2', '52998224725', 'BETA', '2026-03-31', 'CAMPINAS', 72",
                                     "'3', '90720002000148', 'GAMA', '2026-04-01', 'CAMPINAS', 72",
                                     "'4', '0', 'DELTA', '2026-03-10', 'CAMPINAS', 72"})
            banco.execute(QStringLiteral("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, DATA_CAD, "
                                         "ENDERECO_ENTREGA_CIDADE, COD_STATUS) values (%1)")
                              .arg(customer));
    }
    QString printed(TfrmRelatDeTeste &form)
    {
        form.BtGravar.click();
        const QRegularExpression customer("^(ALF|BET|GAM|DELT)A$");
        QStringList names =
            QString::fromStdString(recolheImpressos()).split(QRegularExpression("\\W+")).filter(customer);
        names.removeDuplicates(); // the heading names a chosen one, too
        return names.join(u' ');
    }
};

TEST_F(ReportDialog, EachRunGoesByTheFiltersAsTheyStandThen)
{
    TfrmRelatDeTeste form;
    EXPECT_EQ(printed(form), "GAMA BETA ALFA");

    form.edtDe.setDate({2026, 3, 1});
    form.edtAte.setDate({2026, 3, 31});
    form.edtCidade.setText("OLHO D'AGUA");
    EXPECT_EQ(printed(form), "ALFA");
    form.edtCidade.setText("TODAS"); // its "or" stays its own
    EXPECT_EQ(printed(form), "BETA ALFA");
    form.rdgTipo.setIndex(2);
    EXPECT_EQ(printed(form), "BETA");
    EXPECT_EQ(form.Filtro, "Entre 01/03/2026 e 31/03/2026; Cidade: TODAS; Pessoas; ");

    for (const int status : {71, 71}) {
        form.selStatus.edtEscolha.setValue(status);
        form.selStatus.btnInclui.click();
    }
    EXPECT_EQ(printed(form), "");
    EXPECT_EQ(disse.last(), "Nenhum resultado atendeu à consulta");
    EXPECT_TRUE(form.Filtro.endsWith("Pessoas; Status: NOVO; "));
    form.show();
    form.selStatus.grdEscolhidos.setFocus();
    QTest::keyClick(&form.selStatus.grdEscolhidos, Qt::Key_F8); // it was there once only
    EXPECT_EQ(printed(form), "BETA");
}

TEST_F(ReportDialog, APeriodIsWholeAndForwards)
{
    TfrmRelatDeTeste form;
    form.edtAte.setDate({2026, 3, 31});
    EXPECT_EQ(printed(form), "");
    EXPECT_EQ(disse.last(), "Informe o início e o fim para o intervalo");
    form.edtDe.setDate({2026, 4, 1});
    EXPECT_EQ(printed(form), "");
    EXPECT_EQ(disse.last(), u"A data final não pode ser menor que a data inicial"_qs);
    form.edtDe.setDate({2026, 3, 31});
    EXPECT_EQ(printed(form), "BETA");

    form.edtAcima.setText("10,5");
    form.edtAbaixo.setText("9");
    EXPECT_EQ(printed(form), "");
    EXPECT_EQ(disse.last(), u"O fim do intervalo não pode ser menor que o início"_qs);
    form.edtAbaixo.setText("100");
    EXPECT_EQ(printed(form), "BETA");
}

TEST_F(ReportDialog, ATypedDocumentChoosesItsCustomerOrIsRefused)
{
    TfrmRelatDeTeste form;
    form.edtCnpj.setText("529.982.247-25");
    EXPECT_EQ(printed(form), "BETA");

    for (const auto &[typed, said] : {std::pair{"5299822472", u"Número de dígitos inválido"},
                                      {"52998224726", u"CPF inválido"},
                                      {"AB.C529.982.247-25", u"CPF ou CNPJ com letras não é aceito."},
                                      {"11.222.333/0001-81", u"Cliente não encontrado"}}) {
        form.edtCnpj.setText(typed);
        EXPECT_EQ(printed(form), "") << typed;
        EXPECT_EQ(disse.last(), QStringView(said).toString());
    }

    form.edtCliente.setValue("3"); // the second of two with one document
    EXPECT_EQ(form.edtCnpj.text(), "90.720.002/0001-48");
    EXPECT_EQ(printed(form), "GAMA");
    form.edtCnpj.clear();
    EXPECT_EQ(printed(form), "GAMA BETA ALFA");
}

TEST_F(ReportDialog, WritesTheRowsToAFileInsteadOfShowingThem)
{
    TfrmRelatDeTeste form;
    FileDialog::Script files;
    for (const auto &[kind, name] : {std::pair{Listagem::Csv, "clientes.csv"}, {Listagem::Planilha, "clientes.xlsx"}}) {
        form.saida = kind;
        files.answer(banco.folder() + name);
        EXPECT_EQ(printed(form), "");
        EXPECT_GT(QFileInfo(banco.folder() + name).size(), 20) << name;
    }
}

} // namespace
