#include "dfe/chave.h"

#include <gtest/gtest.h>

TEST(Chave, IsComposedOfTheHeader)
{
    const QString chave = ComporChaveAcesso(35, "11.222.333/0001-81", 1, QDate(2023, 2, 15), 123, 1, 10203040, 57);
    EXPECT_EQ(chave, "35230211222333000181570010000001231102030406");
    EXPECT_TRUE(ChaveAcessoValida(chave));
    for (int digito = 0; digito < 10; ++digito)
        EXPECT_EQ(ChaveAcessoValida(chave.left(43) + QString::number(digito)), digito == 6);
    EXPECT_FALSE(ChaveAcessoValida(""));

    EXPECT_EQ(ModeloDaChave("CTe" + chave), "57");
    EXPECT_EQ(UFDaChave(chave), 35);
    EXPECT_EQ(MesDaChave(chave), QDate(2023, 2, 1));
    EXPECT_EQ(SerieDaChave(chave), 1);
    EXPECT_EQ(NumeroDaChave(chave), 123);
    EXPECT_EQ(TipoEmissaoDaChave(chave), 1);
    EXPECT_EQ(CodigoNumericoDaChave(chave), 10203040);
    EXPECT_EQ(DigitoDaChave(chave), 6);
    EXPECT_EQ(DocumentoEmitenteDaChave(chave), "11222333000181");
    EXPECT_EQ(ChaveAcessoEmGrupos(chave), "3523 0211 2223 3300 0181 5700 1000 0001 2311 0203 0406");
}

TEST(Chave, AcceptsAPersonAsIssuer)
{
    const QString chave = ComporChaveAcesso(31, "123.456.789-09", 920, QDate(2023, 12, 1), 7, 1, -5, 58);
    EXPECT_EQ(chave.mid(6, 14), "00012345678909");
    EXPECT_EQ(chave.mid(35, 8), "00000000");
    EXPECT_EQ(DocumentoEmitenteDaChave(chave), "12345678909");
    EXPECT_TRUE(ChaveAcessoValida(chave));
}

TEST(Chave, DrawsNoCodeThatIsForbidden)
{
    for (int codigo : {0, 11111111, 99999999, 12345678, 1234567, 500})
        EXPECT_FALSE(CodigoNumericoPermitido(codigo, 500));
    EXPECT_TRUE(CodigoNumericoPermitido(501, 500));
    const QString chave = ComporChaveAcesso(35, "11222333000181", 1, QDate(2023, 2, 15), 123, 1, 0, 57);
    EXPECT_TRUE(CodigoNumericoPermitido(CodigoNumericoDaChave(chave), 123));
}
