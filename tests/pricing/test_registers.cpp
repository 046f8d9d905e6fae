#include "../app/programa.h"

#include "base/clock.h"

namespace {

using testing::ElementsAre;

struct Registers : Programa {};

// The registers of a description and an abbreviation, which are alike.
struct Goods : Registers, testing::WithParamInterface<const char *> {};
INSTANTIATE_TEST_SUITE_P(Registers, Goods, testing::Values("TIPO_MERCADORIA", "ESPECIE_MERCADORIA"));

TEST_P(Goods, AskForWhatIsMissingAndTakeNothingTwice)
{
    const QString table = GetParam();
    banco.execute("delete from " + table);
    const auto form = abre(table == "TIPO_MERCADORIA" ? "TfrmCadTipoMercadoria" : "TfrmCadEspecieMercadoria");
    const auto save = [&](const char *description, const char *abbreviation) {
        disse.clear();
        digita(*form, {{"DESCRICAO", description}, {"ABREVIATURA", abbreviation}});
        form->BtGravar.click();
        return disse.last();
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
    EXPECT_EQ(save("TECIDOS", "TC"), "Item já cadastrado!");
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
    form->BtGravar.click();
    digita(*form, {{"DATA", "04/03/2026"}});
    form->BtGravar.click();
    digita(*form, {{"VALOR", "12,5"}});
    form->BtGravar.click();
    EXPECT_THAT(disse.texts(), ElementsAre("Informe a data da ultima alteração", "Informe o valor"));
    EXPECT_EQ(banco.value("select VALOR || ' ' || COD_FILIAL || ' ' || (select NOME from USUARIO U where U.COD_USUARIO = "
                          "GRIS.COD_USUARIO) from GRIS").toString(), "12.5000 1 MARIA");
}

} // namespace
