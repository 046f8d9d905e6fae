#include "base/validator.h"

#include <gtest/gtest.h>

TEST(Validator, FederalNumbers)
{
    const struct
    {
        const char *number;
        bool cpf, cnpj;
    } cases[] = {{"529.982.247-25", true, false},  {"52998224726", false, false},
                 {"22222222222", false, false},    {"11.222.333/0001-81", false, true},
                 {"11222333000182", false, false}, {"00000000000000", false, false},
                 {"5299822472X", false, false},    {"", false, false}};
    for (const auto &c : cases) {
        EXPECT_EQ(Validator::cpf(c.number), c.cpf) << c.number;
        EXPECT_EQ(Validator::cnpj(c.number), c.cnpj) << c.number;
        EXPECT_EQ(Validator::cpfOrCnpj(c.number), c.cpf || c.cnpj) << c.number;
    }
}

// The examples that the states publish with their rules.
TEST(Validator, StateRegistrations)
{
    const struct
    {
        const char *uf, *number;
    } cases[] = {
        {"AC", "01.004.823/001-12"},  {"AL", "240000048"},     {"AP", "030123459"},       {"AM", "04.145.871-0"},
        {"BA", "123456-63"},          {"BA", "612345-57"},     {"BA", "1000003-06"},      {"CE", "06000001-5"},
        {"DF", "07300001001-09"},     {"ES", "99999999-0"},    {"GO", "10.987.654-7"},    {"MA", "12000038-5"},
        {"MT", "0013000001-9"},       {"MT", "13000001-9"},    {"MS", "28000000-6"},      {"MG", "062.307.904/0081"},
        {"PA", "15-999999-5"},        {"PB", "16000001-7"},    {"PR", "123.45678-50"},    {"PE", "0321418-40"},
        {"PE", "18.1.001.0000004-9"}, {"PI", "01234567-9"},    {"RJ", "99.999.99-3"},     {"RN", "20.040.040-1"},
        {"RN", "20.0.040.040-0"},     {"RS", "224/365879-2"},  {"RO", "101.62521-3"},     {"RO", "0000000062521-3"},
        {"RR", "24006628-1"},         {"SC", "251.040.852"},   {"SP", "110.042.490.114"}, {"SP", "P-01100424.3/002"},
        {"SE", "27123456-3"},         {"TO", "29.01.022783-6"}};
    for (const auto &c : cases) {
        const QString number = c.number, uf = c.uf;
        EXPECT_TRUE(Validator::stateRegistration(number, uf)) << c.uf << " " << c.number;
        // One wrong digit, wherever a weight reaches it, is found.
        QString wrong = number;
        QChar &digit = wrong[uf == "SP" && number[0] == u'P' ? 11 : number.size() - 1];
        digit = digit == u'9' ? u'0' : QChar(digit.unicode() + 1);
        EXPECT_FALSE(Validator::stateRegistration(wrong, uf)) << c.uf << " " << c.number;
    }
    EXPECT_TRUE(Validator::stateRegistration("011004243002", u"SP")) << "the farmer's above, as an NF-e has it";
    EXPECT_FALSE(Validator::stateRegistration("011004244002", u"SP"));
    EXPECT_TRUE(Validator::stateRegistration("ISENTO", u"SP"));
    EXPECT_FALSE(Validator::stateRegistration("", u"SP"));
    EXPECT_FALSE(Validator::stateRegistration("000000000000", u"SP"));
    EXPECT_FALSE(Validator::stateRegistration("251040852", u"EX"));
    EXPECT_FALSE(Validator::stateRegistration("251040852", u"C"));
}

TEST(Validator, PlacesAndBarCodes)
{
    EXPECT_TRUE(Validator::postalCode("30110-000", u"MG") && Validator::postalCode("01001000", u"SP"));
    EXPECT_FALSE(Validator::postalCode("30110-000", u"SP") || Validator::postalCode("", u"SP"));
    EXPECT_FALSE(Validator::postalCode("3011000", u"MG"));

    for (int code : {3550308, 3106200, 9999999, 2201919}) EXPECT_TRUE(Validator::municipality(code)) << code;
    for (int code : {3550309, 9950308, 2201910, 355030, 3500002, 0})
        EXPECT_FALSE(Validator::municipality(code)) << code;

    const struct
    {
        const char *number;
        bool valid, inTrade;
    } cases[] = {{"7891000315507", true, true},  {"7891000315508", false, false},
                 {"96385074", true, true},       {"036000291452", true, true},
                 {"17891000315504", true, true}, {"2000000000008", true, false},
                 {"789100031550", false, false}, {"", false, false}};
    for (const auto &c : cases) {
        EXPECT_EQ(Validator::gtin(c.number), c.valid) << c.number;
        EXPECT_EQ(Validator::gtinPrefix(c.number), c.inTrade) << c.number;
    }

    EXPECT_EQ(Validator::stateCode(u"MG"), 31);
    EXPECT_EQ(Validator::stateCode(u"mg") + Validator::stateCode(u"EX"), 0);
    EXPECT_EQ(Validator::stateUf(53).toStdString() + Validator::stateUf(99).toStdString(), "DF");
}
