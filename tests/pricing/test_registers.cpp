// The registers on which pricing stands, driven as a clerk drives them.
#include "../app/programa.h"

#include "app/forms/ModeloPesquisa.h"
#include "base/clock.h"

#include <QTest>

namespace {

using testing::ElementsAre;

struct Registers : Programa
{
    static LookupBox &lista(const Window &form, const QString &coluna)
    {
        return dynamic_cast<LookupBox &>(campo(form, coluna));
    }
    // Presses "Salvar"; what the program has said to it.
    QString salva(TFrModeloCadastro &form)
    {
        disse.clear();
        form.BtGravar.click();
        return disse.last();
    }
    void local(int codigo, const char *apelido)
    {
        banco.execute("insert into DESTINO (COD_DESTINO, APELIDO, CIDADE, COD_UF, COD_FILIAL) "
                      "values (:codigo, :apelido, :apelido, 35, 1)",
                      {{"codigo", codigo}, {"apelido", apelido}});
    }
};

// The registers of a description and an abbreviation, which are alike.
struct Goods : Registers, testing::WithParamInterface<const char *>
{
};
INSTANTIATE_TEST_SUITE_P(Registers, Goods, testing::Values("TIPO_MERCADORIA", "ESPECIE_MERCADORIA"));

TEST_P(Goods, AskForWhatIsMissingAndTakeNothingTwice)
{
    const QString table = GetParam();
    parametros("COD_TIPO_MERCADORIA = null");
    banco.execute("delete from " + table);
    const auto form = abre(table == "TIPO_MERCADORIA" ? "TfrmCadTipoMercadoria" : "TfrmCadEspecieMercadoria");
    const auto save = [&](const char *description, const char *abbreviation) {
        digita(*form, {{"DESCRICAO", description}, {"ABREVIATURA", abbreviation}});
        return salva(*form);
    };
    form->BtInserir.click();
    EXPECT_EQ(save("", ""), "Informe a descrição");
    EXPECT_EQ(save("tecidos", ""), "Informe a abreviatura");
    EXPECT_EQ(save("tecidos", "tec"), "");
    EXPECT_EQ(form->TbPrincipal.string("DESCRICAO"), "TECIDOS");
    EXPECT_EQ(form->TbPrincipal.isNull("COD_FILIAL"), table == "ESPECIE_MERCADORIA");

    form->btnEditar2.click();
    EXPECT_EQ(save("TECIDOS", "TEC"), "") << "it is the row itself";
    form->BtInserir.click();
    EXPECT_EQ(save("AUTOPEÇAS", "TEC"), "Abreviatura já cadastrada");
    EXPECT_EQ(save("TECIDOS", "TC"), "Item já cadastrado");
    EXPECT_EQ(save("AUTOPEÇAS", "AUTO"), "");
    EXPECT_EQ(form->TbPrincipal.integer("COD_" + table), 2);
}

TEST_F(Registers, AGrisValueStartsToday)
{
    const Clock::Fixed day(QDate(2026, 3, 5));
    const auto form = abre("TfrmCadGris");
    form->BtInserir.click();
    EXPECT_EQ(form->TbPrincipal.date("DATA"), QDate(2026, 3, 5));
    EXPECT_FALSE(form->TbPrincipal.flag("CALCULADO"));
    digita(*form, {{"DATA", ""}});
    EXPECT_EQ(salva(*form), "Informe a data da última alteração");
    digita(*form, {{"DATA", "04/03/2026"}});
    EXPECT_EQ(salva(*form), "Informe o valor");
    digita(*form, {{"VALOR", "12,5"}});
    EXPECT_EQ(salva(*form), "");
    EXPECT_EQ(banco
                  .value("select VALOR || ' ' || COD_FILIAL || ' ' || "
                         "(select NOME from USUARIO U where U.COD_USUARIO = GRIS.COD_USUARIO) "
                         "from GRIS")
                  .toString(),
              "12.5000 1 MARIA");
}

TEST_F(Registers, ACityFillsInThePlace)
{
    ModalScript user;
    const auto city = [](const char *name) {
        return [name](TfrmModeloPesquisa &dialog) {
            dialog.edPesquisa.setText(name);
            dialog.BtGravar.click();
        };
    };
    const auto form = abre("TfrmCadDestino");
    parte<Button>(*form, "btnCidade").click();
    EXPECT_TRUE(user.opened().isEmpty()) << "nothing to fill in";
    form->BtInserir.click();
    EXPECT_EQ(salva(*form), "Informe o apelido");
    user.then<TfrmModeloPesquisa>(city("LONDRINA"));
    parte<Button>(*form, "btnCidade").click();
    const auto shown = [&] {
        return QStringList{form->TbPrincipal.string("APELIDO"), form->TbPrincipal.string("CIDADE"),
                           form->TbPrincipal.string("COD_IBGE_CIDADE"), lista(*form, "COD_UF").text()};
    };
    EXPECT_THAT(shown(), ElementsAre("LONDRINA", "LONDRINA", "4113700", "PR"));
    user.then<TfrmModeloPesquisa>(city("CURITIBA"));
    parte<Button>(*form, "btnCidade").click();
    EXPECT_THAT(shown(), ElementsAre("LONDRINA", "CURITIBA", "4106902", "PR")) << "a name that is there stays";
    digita(*form, {{"APELIDO", "LDB"}});
    user.then<TfrmModeloPesquisa>(city("EXTERIOR"));
    parte<Button>(*form, "btnCidade").click();
    EXPECT_THAT(shown(), ElementsAre("LDB", "EXTERIOR", "9999999", "EX"));
    user.then<TfrmModeloPesquisa>(city("CAMPINAS"));
    parte<Button>(*form, "btnCidade").click();
    EXPECT_THAT(shown(), ElementsAre("LDB", "CAMPINAS", "3509502", "SP"));
    EXPECT_TRUE(salva(*form).startsWith("Informe a filial\n"));
    digita(*form, {{"COD_FILIAL", 1}});
    EXPECT_EQ(salva(*form), "");
    form->btnEditar2.click();
    digita(*form, {{"APELIDO", "CPQ"}});
    EXPECT_EQ(salva(*form), "");
    EXPECT_THAT(auditoria(), ElementsAre("UPDATE DESTINO 1 ALTEROU O DESTINO 1 LDB DA CIDADE DE CAMPINAS"));
}

TEST_F(Registers, ARouteLeadsFromOnePlaceToAnother)
{
    local(1, "CPQ");
    local(2, "CWB");
    const auto form = abre("TfrmCadRota");
    form->BtInserir.click();
    EXPECT_EQ(form->focusWidget(), campo(*form, "DESCRICAO").widget());
    const struct
    {
        const char *column;
        QVariant value;
        const char *nextMessage;
    } steps[] = {{"COD_ROTA", "", "Informe o código"},
                 {"COD_ROTA", 7, "Informe a descrição da rota"},
                 {"DESCRICAO", "IDA", "Selecione uma origem"},
                 {"COD_ORIGEM", 1, "Selecione um destino"},
                 {"COD_DESTINO", 1, "A origem e o destino não podem ser iguais"},
                 {"COD_DESTINO", 2, "Informe a filial de origem"},
                 {"COD_FILIAL_ORIGEM", 1, "Informe a filial de destino"},
                 {"COD_FILIAL_DESTINO", 1, ""}};
    for (const auto &[column, value, message] : steps) {
        digita(*form, {{column, value}});
        EXPECT_EQ(salva(*form), message);
    }
    EXPECT_EQ(form->TbPrincipal.string("ORIGEM") + form->TbPrincipal.string("DESTINO"), "CPQCWB")
        << "the list shows the names";
    EXPECT_EQ(form->TbPrincipal.integer("COD_FILIAL"), 1);

    form->BtInserir.click();
    digita(*form, {{"COD_ROTA", 7},
                   {"DESCRICAO", "VOLTA"},
                   {"COD_ORIGEM", 2},
                   {"COD_DESTINO", 1},
                   {"COD_FILIAL_ORIGEM", 1},
                   {"COD_FILIAL_DESTINO", 1}});
    EXPECT_EQ(salva(*form), "Código já cadastrado");
}

// The key that saves may be pressed while the cursor is still in a list.
TEST_F(Registers, WhatIsBeingTypedInAListIsSaved)
{
    local(1, "CPQ");
    local(2, "CWB");
    local(3, "LDB");
    banco.execute("insert into ROTA (COD_ROTA, DESCRICAO, COD_ORIGEM, COD_DESTINO, COD_FILIAL_ORIGEM, "
                  "COD_FILIAL_DESTINO) values (1, 'IDA', 1, 2, 1, 1)");
    const auto form = abre("TfrmCadRota");
    form->BtEditar.click();
    form->btnEditar2.click();
    LookupBox &destination = lista(*form, "COD_DESTINO");
    destination.selectAll();
    QTest::keyClicks(&destination, "ldb");
    EXPECT_EQ(salva(*form), "");
    EXPECT_EQ(banco.value("select COD_DESTINO from ROTA").toInt(), 3);
}

TEST_F(Registers, ANewPlaceIsChosenAtOnce)
{
    local(1, "CPQ");
    ModalScript user;
    const auto form = abre("TfrmCadRota");
    form->BtInserir.click();
    digita(*form, {{"COD_ORIGEM", 1}});
    user.then<TFrModeloCadastro>([](TFrModeloCadastro &place) { place.BtCancelar.click(); });
    parte<Button>(*form, "btnNovoDestino").click();
    EXPECT_TRUE(form->TbPrincipal.isNull("COD_DESTINO")) << "he thought better of it";
    user.then<TFrModeloCadastro>([](TFrModeloCadastro &place) {
        digita(place, {{"APELIDO", "LDB"}, {"CIDADE", "LONDRINA"}, {"COD_UF", 41}, {"COD_FILIAL", 1}});
        place.BtGravar.click();
    });
    parte<Button>(*form, "btnNovoDestino").click();
    EXPECT_EQ(lista(*form, "COD_DESTINO").text(), "LDB");
    EXPECT_EQ(lista(*form, "COD_ORIGEM").text(), "CPQ");
    digita(*form, {{"COD_ORIGEM", 2}});
    EXPECT_EQ(lista(*form, "COD_ORIGEM").text(), "LDB") << "the other list has it too";
}

// The next table would get its code, and new customers its prices.
TEST_F(Registers, TheTableThatNewCustomersGetStays)
{
    insere("TABELA", {{"COD_TABELA", 7}, {"DESCRICAO", "TABELA DE 2026"}});
    banco.execute("update PARAMENTROS_CLIENTE set COD_TABELA = 7");
    const auto form = abre("TfrmCadTabela");
    form->TbPrincipal.locate("COD_TABELA", 7);
    disse.answer(Message::Answer::Yes);
    form->BtExcluir.click();
    EXPECT_THAT(disse.last(), Contem("Não é possível excluir"));
    EXPECT_EQ(valor("select count(*) from TABELA where COD_TABELA = 7"), "1");
}

// Two people at one route: neither loses what the other wrote, and none can take away what bills refer to.
TEST_F(Registers, ARouteIsSharedWithOtherStations)
{
    local(1, "CPQ");
    local(2, "CWB");
    banco.execute("insert into ROTA (COD_ROTA, DESCRICAO, COD_ORIGEM, COD_DESTINO, COD_FILIAL_ORIGEM, "
                  "COD_FILIAL_DESTINO) values (1, 'IDA', 1, 2, 1, 1)");
    const auto form = abre("TfrmCadRota");
    form->BtEditar.click();
    banco.execute("update ROTA set DESCRICAO = 'CAMPINAS - CURITIBA'");
    form->btnEditar2.click();
    EXPECT_EQ(form->TbPrincipal.string("DESCRICAO"), "CAMPINAS - CURITIBA") << "as it stands now";
    digita(*form, {{"DESCRICAO", "CAMPINAS A CURITIBA"}});
    banco.execute("update ROTA set COD_DESTINO = 1, COD_ORIGEM = 2");
    EXPECT_EQ(salva(*form), "");
    EXPECT_EQ(banco.value("select DESCRICAO || COD_ORIGEM || COD_DESTINO from ROTA").toString(),
              "CAMPINAS A CURITIBA21");

    banco.execute("insert into CTRC (CODIGO, COD_FILIAL, COD_ROTA) values (1, 1, 1)");
    disse.clear();
    disse.answer(Message::Answer::Yes);
    form->BtExcluir.click();
    EXPECT_TRUE(disse.last().startsWith("Não é possível excluir este registro"));
    EXPECT_THAT(auditoria(), ElementsAre("UPDATE ROTA 1 ALTEROU A ROTA 1 CAMPINAS - CURITIBA"))
        << "nothing of the refused deletion";
    const auto trail = dialogo("TfrmAuditoria");
    parte<LookupBox>(*trail, "edtTabela").setValue("ROTA");
    trail->BtGravar.click();
    EXPECT_EQ(parte<Memo>(*trail, "mmoOriginal").text(), "CAMPINAS - CURITIBA");
    EXPECT_EQ(parte<Memo>(*trail, "mmoAtual").text(), "CAMPINAS A CURITIBA");

    banco.execute("delete from CTRC");
    form->BtEditar.click();
    banco.execute("delete from ROTA");
    form->btnEditar2.click();
    EXPECT_EQ(disse.last(), "Este registro foi excluído por outro usuário.");
    EXPECT_FALSE(form->Editando());
}

TEST_F(Registers, ACarrierIsKnownByItsDocument)
{
    const auto form = abre("TfrmCadTransportadores");
    const auto type = [&](const char *document) {
        digita(*form, {{"CNPJ", document}});
        return salva(*form); // asks the field first
    };
    form->BtInserir.click();
    EXPECT_EQ(type("90770007000184"), "CNPJ inválido");
    EXPECT_EQ(type("123"), "Dígitos insuficientes");
    EXPECT_EQ(type("90020030053"), "Informe a razão social");
    EXPECT_EQ(form->TbPrincipal.string("JF") + form->TbPrincipal.string("INSCRICAO"), "FISENTO");
    EXPECT_EQ(campo(*form, "CNPJ").labelText() + campo(*form, "RAZAO_SOCIAL").labelText(), "CPFNome");
    EXPECT_EQ(type("90770007000185"), "Informe a razão social");
    EXPECT_EQ(form->TbPrincipal.string("JF"), "J");
    EXPECT_EQ(dynamic_cast<Edit &>(campo(*form, "CNPJ")).text(), "90.770.007/0001-85");

    const struct
    {
        const char *column;
        QVariant value;
        const char *nextMessage;
    } steps[] = {{"RAZAO_SOCIAL", "EXPRESSO", "Informe o CEP"},
                 {"ENDERECO_CEP", "1301", "CEP inválido"},
                 {"ENDERECO_CEP", "13010111", "Informe o endereço"},
                 {"ENDERECO_LOGRADOURO", "AVENIDA", "Informe o número"},
                 {"ENDERECO_NUMERO", "1", "Informe o bairro"},
                 {"ENDERECO_BAIRRO", "CENTRO", "Informe o código IBGE da cidade"},
                 {"ENDERECO_CIDADE_IBGE", "3509502", "Informe a UF"},
                 {"COD_UF", 35, ""}};
    for (const auto &[column, value, message] : steps) {
        digita(*form, {{column, value}});
        EXPECT_EQ(salva(*form), message);
    }

    // Typed again, also while the list shows others only.
    form->btnVoltar.click();
    form->edPesquisa.setText("ZZZ");
    EXPECT_TRUE(form->TbPrincipal.isEmpty());
    form->BtInserir.click();
    EXPECT_EQ(type("90770007000185"), "");
    EXPECT_FALSE(form->Editando());
    EXPECT_EQ(form->TbPrincipal.string("RAZAO_SOCIAL"), "EXPRESSO");
    EXPECT_EQ(banco.value("select count(*) from TRANSPORTADORES").toInt(), 1);

    form->BtInserir.click();
    digita(*form, {{"CNPJ", "90770007000266"}, {"INSCRICAO", "ISENTO"}});
    for (const auto &step : steps)
        if (*step.nextMessage || step.value == 35) digita(*form, {{step.column, step.value}});
    EXPECT_EQ(salva(*form), "Item já cadastrado") << "two of one name";
}

TEST_F(Registers, AnInsurerKeepsTheStatePickedByHand)
{
    const auto form = abre("TfrmCadSeguradora");
    form->BtInserir.click();
    digita(
        *form,
        {{"CNPJ", "90770007000185"}, {"RAZAO_SOCIAL", "SEGURA"}, {"COD_UF", 41}, {"LIMITE_MANIFESTO", "1.500.000,00"}});
    EXPECT_EQ(salva(*form), "");
    EXPECT_EQ(
        banco.value("select COD_UF || ' ' || LIMITE_MANIFESTO || ' ' || LIMITE_COLETAS from SEGURADORA").toString(),
        "41 1500000.0000 0.0000");
}

} // namespace
