// Remittances: what stands where, and what is refused before there is a file.
#include "exemplo.h"

#include "base/clock.h"
#include "base/paths.h"
#include "folders.h"

#include <QDir>
#include <QTemporaryDir>

#include <functional>

using namespace Boleto;

namespace {

// Where a bank looks for a title, by its own description of the file.
struct Lugares
{
    TBrTipoCobranca banco;
    TBrLayoutRemessa layout;
    const char *convenio; // when it is not the example's
    int registros;        // of a title
    std::pair<int, int> numero, documento, vencimento, valor, pagador;
    int registroDoPagador;
    const char *frete = ""; // as a kind of document
};

const Lugares lugares[] = {
    {cobBancoDoBrasil, c400, "1234567", 2, {71, 10}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "12"},
    {cobBancoDoBrasil, c400, "123456", 2, {69, 5}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "12"},
    {cobBancoDoBrasil, c240, "1234567", 3, {45, 10}, {63, 15}, {78, 8}, {86, 15}, {20, 14}, 1, "04"},
    {cobBancoob, c400, "", 1, {67, 7}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "12"},
    {cobBancoob, c240, "", 4, {40, 7}, {63, 15}, {78, 8}, {86, 15}, {20, 14}, 1, "04"},
    {cobCooperativaSicoob, c240, "", 4, {38, 9}, {63, 15}, {78, 8}, {86, 15}, {20, 14}, 1, "02"},
    {cobCooperativaDiviCred, c240, "", 5, {38, 9}, {63, 15}, {78, 8}, {86, 15}, {20, 14}, 1, "02"},
    {cobCaixaEconomica, c400, "", 1, {59, 15}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "03"},
    {cobCaixaEconomica, c240, "", 3, {43, 15}, {63, 11}, {78, 8}, {86, 15}, {20, 14}, 1, "04"},
    {cobItau, c400, "", 1, {63, 8}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "08"},
    {cobItau, c240, "", 3, {41, 8}, {63, 10}, {78, 8}, {86, 15}, {20, 14}, 1, "08"},
    {cobSantander, c400, "", 1, {63, 7}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "06"},
    {cobSantander, c240, "", 3, {45, 12}, {63, 15}, {78, 8}, {86, 15}, {20, 14}, 1, "04"},
    {cobBradesco, c400, "", 1, {71, 11}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "12"},
    {cobBradesco, c240, "", 2, {46, 11}, {63, 15}, {78, 8}, {86, 15}, {20, 14}, 1, "04"},
    {cobHSBC, c400, "", 1, {68, 5}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "10"},
    {cobBancoSafra, c400, "", 1, {63, 9}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "09"},
    {cobBancoSafra, c240, "", 3, {38, 9}, {63, 10}, {78, 8}, {86, 15}, {20, 14}, 1, "04"},
    {cobBanrisul, c400, "", 1, {63, 8}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0},
    {cobBanrisul, c240, "", 2, {38, 8}, {63, 10}, {78, 8}, {86, 15}, {20, 14}, 1},
    {cobBanestes, c400, "", 1, {63, 8}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0},
    {cobBanestes, c240, "", 4, {38, 8}, {63, 10}, {78, 8}, {86, 15}, {20, 14}, 1, "04"},
    {cobBancoABCBrasil, c400, "", 1, {63, 7}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "06"},
    {cobBancoABCBrasil, c240, "", 3, {47, 10}, {63, 10}, {78, 8}, {86, 15}, {20, 14}, 1, "02"},
    {cobBanese, c400, "", 1, {63, 8}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0},
    {cobBanese, c240, "", 3, {38, 20}, {63, 10}, {78, 8}, {86, 15}, {20, 14}, 1, "04"},
    {cobBancoDoNordeste, c400, "", 1, {63, 7}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "12"},
    {cobBancoMercantil, c400, "", 1, {71, 6}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0},
    {cobBancoPine, c400, "", 1, {63, 10}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "12"},
    {cobBicBanco, c400, "", 2, {64, 6}, {111, 10}, {121, 6}, {127, 13}, {222, 14}, 0, "12"},
    {cobDaycoval, c400, "", 1, {63, 8}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "09"},
    {cobCitiBank, c240, "", 2, {38, 11}, {63, 10}, {78, 8}, {86, 15}, {20, 14}, 1, "99"},
    {cobBancoCECRED, c400, "", 1, {72, 9}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "12"},
    {cobBancoCECRED, c240, "", 2, {46, 9}, {63, 10}, {78, 8}, {86, 15}, {20, 14}, 1, "04"},
    {cobSicred, c400, "", 1, {51, 5}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, " J"},
    {cobSicred, c240, "", 3, {41, 5}, {63, 10}, {78, 8}, {86, 15}, {20, 14}, 1, "05"},
    {cobUniprime, c400, "", 1, {71, 11}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "12"},
    {cobUniprimeNortePR, c400, "", 1, {71, 11}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "12"},
    {cobUnicredRS, c400, "", 1, {193, 10}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0},
    {cobUnicredRS, c240, "", 2, {38, 10}, {63, 10}, {78, 8}, {86, 15}, {20, 14}, 1},
    {cobUnicredES, c400, "", 1, {193, 10}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0},
    {cobUnicredES, c240, "", 2, {38, 10}, {63, 10}, {78, 8}, {86, 15}, {20, 14}, 1},
    {cobCrediSIS, c400, "", 2, {69, 5}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "05"},
    {cobCrediSIS, c400, "1234567", 2, {75, 6}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0, "05"},
    {cobCrediSIS, c240, "", 3, {52, 6}, {63, 10}, {78, 8}, {86, 15}, {20, 14}, 1, "05"}};

TEST(Remessa, TemOsTitulosQueEntraram)
{
    for (const Lugares &l : lugares) {
        Exemplo b(l.banco, l.layout);
        SCOPED_TRACE(b.Banco->Nome.toStdString() + (l.layout == c240 ? " 240" : " 400"));
        if (*l.convenio) b.Cedente.Convenio = l.convenio;
        for (int i = 1; i <= 30; ++i) {
            TBrTitulo &t = b.titulo(i * 321, Money::fromCents(i * 123457), QDate(2025, 1, 30).addDays(i));
            if (i % 2) t.SeuNumero.clear(); // most titles have only their document's
            t.EspecieDoc = b.Banco->EspecieDeServico;
        }
        const QStringList linhas = b.remessa();
        const int largura = l.layout == c240 ? 240 : 400, antes = l.layout == c240 ? 2 : 1;
        ASSERT_EQ(linhas.size(), 30 * l.registros + 2 * antes);
        for (const QString &linha : linhas) ASSERT_EQ(linha.size(), largura);

        for (int i = 1; i <= 30; ++i) {
            const int inicio = antes + (i - 1) * l.registros;
            const auto lido = [&](std::pair<int, int> lugar, int registro = 0) {
                return campo(linhas[inicio + registro], lugar.first, lugar.second);
            };
            EXPECT_EQ(lido(l.numero).toInt(), i * 321);
            EXPECT_EQ(lido(l.documento).trimmed().section('/', 0, 0), QString::number(i * 321));
            EXPECT_EQ(lido(l.vencimento),
                      QDate(2025, 1, 30).addDays(i).toString(l.layout == c240 ? "ddMMyyyy" : "ddMMyy"));
            EXPECT_EQ(lido(l.valor).toLongLong(), i * 123457);
            EXPECT_EQ(lido(l.pagador, l.registroDoPagador), "60746948000112");
            if (*l.frete) EXPECT_EQ(lido({l.layout == c240 ? 107 : 148, 2}), l.frete);
            if (l.layout == c240) EXPECT_FALSE(QString("12").contains(lido({221, 1}))) << "protested unasked";

            for (int r = 0; r < l.registros; ++r) { // numbered through
                const QString &linha = linhas[inicio + r];
                EXPECT_EQ((l.layout == c240 ? campo(linha, 9, 5) : campo(linha, 395, 6)).toInt(),
                          l.layout == c400       ? inicio + r + 1
                          : l.banco == cobBanese ? i
                                                 : inicio + r - 1);
            }
        }
        if (l.layout == c400) continue;
        EXPECT_EQ(campo(linhas[linhas.size() - 2], 18, 6).toInt(), linhas.size() - 2); // the batch counts itself
        EXPECT_EQ(campo(linhas.last(), 24, 6).toInt(), l.banco == cobBanestes ? 0 : linhas.size());
    }
}

// ---- Single fields ------------------------------------------------------------------------------------------------

struct Caso
{
    const char *nome;
    TBrTipoCobranca banco;
    TBrLayoutRemessa layout;
    std::function<void(TBrBoleto &, TBrTitulo &)> com;
    int linha, inicio; // from 1
    const char *esperado;
};

void protesto(TBrTitulo &t, int dias, TBrTipoDiasIntrucao tipo = diCorridos)
{
    t.setTipoDiasProtesto(tipo);
    t.setDiasDeProtesto(dias);
}

const Caso casos[] = {
    // Banco do Brasil, CNAB 400: the due date is a Saturday
    {"no protest", cobBancoDoBrasil, c400, [](auto &, auto &) {}, 2, 157, "0700"},
    {"no protest: no days", cobBancoDoBrasil, c400, [](auto &, auto &) {}, 2, 392, "  "},
    {"protest in 3 working days", cobBancoDoBrasil, c400, [](auto &, auto &t) { protesto(t, 3, diUteis); }, 2, 157,
     "0300"},
    {"its days are in the code", cobBancoDoBrasil, c400, [](auto &, auto &t) { protesto(t, 3, diUteis); }, 2, 392,
     "  "},
    {"protest in 15 days", cobBancoDoBrasil, c400, [](auto &, auto &t) { protesto(t, 15); }, 2, 392, "15"},
    {"a write-off has no 07", cobBancoDoBrasil, c400,
     [](auto &, auto &t) { t.OcorrenciaOriginal.Tipo = toRemessaBaixar; }, 2, 157, "0000"},
    {"a new limit", cobBancoDoBrasil, c400,
     [](auto &, auto &t) {
         t.OcorrenciaOriginal.Tipo = toRemessaAlterarPrazoLimiteRecebimento;
         t.DataLimitePagto = t.Vencimento().addDays(60);
     }, 2, 174, "060000"},
    {"an old discount is for each day", cobBancoDoBrasil, c400,
     [](auto &, auto &t) { t.ValorDesconto = 1; t.DataDesconto = {1999, 1, 1}; }, 2, 174, "777777"},
    {"the bank numbers the title", cobBancoDoBrasil, c400,
     [](auto &b, auto &) { b.Cedente.ResponEmissao = tbBancoEmite; }, 2, 64, "00000000000000000"},
    {"no fine", cobBancoDoBrasil, c400, [](auto &, auto &) {}, 3, 1, "5999000000000000000000   "},
    {"agreement of 7 in the header", cobBancoDoBrasil, c400, [](auto &, auto &) {}, 1, 130, "1234567"},

    // Banco do Brasil, CNAB 240
    {"the oldest version", cobBancoDoBrasil, c240, [](auto &, auto &) {}, 1, 164, "030"},
    {"has a mark", cobBancoDoBrasil, c240, [](auto &, auto &) {}, 1, 223, "CSP000"},
    {"version 84", cobBancoDoBrasil, c240, [](auto &b, auto &) { b.Banco->LayoutVersaoArquivo = 84; }, 1, 164, "084"},
    {"has a batch of its own", cobBancoDoBrasil, c240, [](auto &b, auto &) { b.Banco->LayoutVersaoArquivo = 84; }, 2,
     14, "043"},
    {"the bank numbers the title", cobBancoDoBrasil, c240,
     [](auto &b, auto &t) { b.Cedente.ResponEmissao = tbBancoEmite; t.setNossoNumero(""); }, 3, 38,
     "00000000000000000000"},
    {"protest", cobBancoDoBrasil, c240,
     [](auto &, auto &t) { t.CodigoNegativacao = cnProtestarCorrido; protesto(t, 5); }, 3, 221, "105"},
    {"no protest", cobBancoDoBrasil, c240,
     [](auto &, auto &t) { t.CodigoNegativacao = cnNaoProtestar; protesto(t, 5); }, 3, 221, "300"},

    // Sicoob
    {"interest has four decimals", cobBancoob, c400, [](auto &, auto &t) { t.ValorMoraJuros = Money::fromCents(250); },
     2, 161, "025000"},
    {"so has the fine", cobBancoob, c400, [](auto &, auto &t) { t.PercentualMulta = 2; }, 2, 167, "020000"},
    {"messages in a row", cobBancoob, c400, [](auto &, auto &t) { t.Mensagem = {"AAA", " BBB", "CCC"}; }, 2, 352,
     "AAABBBCCC "},
    {"an account of nine digits", cobBancoob, c400, [](auto &b, auto &) { b.Cedente.setConta("123456789"); }, 2, 23,
     "23456789"},
    {"the name stands on the right", cobBancoob, c400, [](auto &, auto &) {}, 1, 54, " TRANSPORTES SERRA LTDA7"},
    {"numbered by the bank", cobBancoob, c240, [](auto &, auto &t) { t.setNossoNumero("0"); }, 3, 38, "0000000000"},
    {"credit bureau", cobBancoob, c240,
     [](auto &, auto &t) { t.CodigoNegativacao = cnNegativar; t.setDiasDeNegativacao(5); }, 3, 221, "805"},
    {"no interest has no code", cobBancoob, c240, [](auto &, auto &t) { t.setCodigoMora("1"); }, 3, 118,
     "000000000000000000000000"},
    {"no cent of interest is none", cobBancoob, c240,
     [](auto &, auto &t) { t.ValorMoraJuros = Money::fromParts(33); t.DataMoraJuros = {2025, 3, 16}; }, 3, 118,
     "000000000000000000000000"},

    // Caixa
    {"protest in 15 days", cobCaixaEconomica, c400, [](auto &, auto &t) { protesto(t, 15); }, 2, 157, "0100"},
    {"its days", cobCaixaEconomica, c400, [](auto &, auto &t) { protesto(t, 15); }, 2, 392, "15"},
    {"no protest", cobCaixaEconomica, c400, [](auto &, auto &) {}, 2, 392, "99"},
    {"the fine in money", cobCaixaEconomica, c400,
     [](auto &, auto &t) { t.setValorDocumento(150); t.PercentualMulta = 2; }, 2, 358, "0000000300"},
    {"a test", cobCaixaEconomica, c240, [](auto &b, auto &) { b.Homologacao = true; }, 1, 192, "REMESSA-TESTE "},
    {"two messages", cobCaixaEconomica, c240, [](auto &, auto &t) { t.Mensagem = {"A", "B"}; }, 6, 14, "S 01200A / B "},
    {"four messages", cobCaixaEconomica, c240, [](auto &, auto &t) { t.Mensagem = {"A", "B", "C", "D"}; }, 6, 14,
     "S 013C     "},
    {"a fine from the next day", cobCaixaEconomica, c240, [](auto &, auto &t) { t.PercentualMulta = 2; }, 5, 66,
     "216032025"},

    {"returned some day", cobCaixaEconomica, c240, [](auto &, auto &) {}, 3, 224, "1099"},

    // Itaú
    {"protest in calendar days", cobItau, c400, [](auto &, auto &t) { protesto(t, 5); }, 2, 157, "3400"},
    {"the title's own instruction", cobItau, c400, [](auto &, auto &t) { protesto(t, 5); t.Instrucao1 = "09"; }, 2, 157,
     "0900"},
    {"never a protest", cobItau, c400, [](auto &, auto &t) { protesto(t, 5); t.CodigoNegativacao = cnNaoProtestar; }, 2,
     392, "00"},
    {"a fine is a record", cobItau, c400, [](auto &, auto &t) { t.PercentualMulta = 2; }, 3, 1,
     "22000000000000000000200 "},
    {"collected by the payee", cobItau, c400, [](auto &, auto &t) { t.setCarteira("173"); }, 2, 1, "61306900987654173"},
    {"his messages", cobItau, c400, [](auto &, auto &t) { t.setCarteira("173"); t.Mensagem = {"AVISO"}; }, 3, 1,
     "62AVISO "},
    {"account and digit", cobItau, c240, [](auto &, auto &) {}, 1, 59, "000000098765 4"},
    {"sent back after 30 days", cobItau, c240, [](auto &, auto &t) { t.DataBaixa = t.Vencimento().addDays(30); }, 3,
     224, "130"},

    // Santander
    {"agency of the carteira", cobSantander, c400, [](auto &, auto &) {}, 2, 143, "30695"},
    {"another carteira", cobSantander, c400, [](auto &, auto &t) { t.setCarteira("7"); }, 2, 108, "7"},
    {"slips by the bank", cobSantander, c400, [](auto &b, auto &) { b.Cedente.ResponEmissao = tbBancoEmite; }, 2, 143,
     "00000"},
    {"protest is instruction 06", cobSantander, c400, [](auto &, auto &t) { protesto(t, 10); t.Instrucao1 = "02"; }, 2,
     157, "0206"},
    {"a record for each message", cobSantander, c400, [](auto &, auto &t) { t.Mensagem = {"A", "B", "C"}; }, 5, 48,
     "01C "},
    {"account twice", cobSantander, c240, [](auto &, auto &) {}, 3, 18, "3069500009876540000987654  "},
    {"protest and return", cobSantander, c240, [](auto &, auto &t) { protesto(t, 5, diUteis); }, 3, 221, "2052"},
    {"its \"00\" is no instruction", cobSantander, c240, [](auto &, auto &t) { t.Instrucao1 = t.Instrucao2 = "00"; }, 3,
     221, "0002"},

    // Bradesco
    {"system code", cobBradesco, c400, [](auto &, auto &) {}, 1, 108, " MX0000007"},
    {"an amount as percentage", cobBradesco, c400,
     [](auto &, auto &t) { t.MultaValorFixo = true; t.PercentualMulta = 2; }, 2, 66, "20200"},
    {"protest in 30 days", cobBradesco, c400, [](auto &, auto &t) { protesto(t, 30); }, 2, 157, "0630"},
    {"numbered by the bank", cobBradesco, c400, [](auto &b, auto &) { b.Cedente.ResponEmissao = tbBancoEmite; }, 2, 71,
     "000000000000"},
    {"more messages", cobBradesco, c400, [](auto &, auto &t) { t.Mensagem = {"A", "B"}; }, 3, 1, "2B "},

    {"a line break is no new record", cobBradesco, c400,
     [](auto &, auto &t) { t.Sacado.NomeSacado = "MOVEIS\r\nDO VALE"; }, 2, 235, "MOVEIS  DO VALE "},

    // HSBC, Safra
    {"the fine in money", cobHSBC, c400,
     [](auto &, auto &t) {
         t.setValorDocumento(150);
         t.Instrucao1 = "22";
         t.PercentualMulta = 2;
         t.DataMoraJuros = t.Vencimento().addDays(3);
     }, 2, 206, "0000000300003"},
    {"the fine with its date", cobHSBC, c400,
     [](auto &, auto &t) { t.Instrucao1 = "15"; t.PercentualMulta = Money::fromCents(250); t.DataMoraJuros = {2025, 4,
                                                                                                              10}; },
     2, 206, "1004250250   "},
    {"a postal code with its hyphen", cobHSBC, c400, [](auto &, auto &t) { t.Sacado.CEP = "12345-678"; }, 2, 327,
     "12345678"},
    {"instruction 16", cobBancoSafra, c400,
     [](auto &, auto &t) { t.Instrucao1 = "16"; t.PercentualMulta = 2; t.DataMulta = {2025, 4, 10}; }, 2, 206,
     "1004250200000"},
    {"titles keep their letters", cobBancoSafra, c400, [](auto &, auto &t) { t.Sacado.NomeSacado = "Vale"; }, 2, 235,
     "Vale"},
    {"totals", cobBancoSafra, c400, [](auto &, auto &) {}, 3, 369, "00000001000000000010000007"},
    {"protest", cobBancoSafra, c240, [](auto &, auto &t) { t.Instrucao1 = "01"; protesto(t, 5, diUteis); }, 3, 221,
     "205"},
    {"pledged titles", cobBancoSafra, c240, [](auto &b, auto &) { b.Cedente.CaracTitulo = tcCaucionada; }, 6, 70,
     "00000100000000000010000"},

    // The regional banks
    {"no protest", cobBanrisul, c400, [](auto &, auto &t) { t.Instrucao1 = "01"; t.PercentualMulta = 2; }, 2, 157,
     "23180 "},
    {"the fine in tenths", cobBanrisul, c400, [](auto &, auto &t) { t.PercentualMulta = 2; }, 2, 322, "020"},
    {"protest and write-off", cobBanrisul, c240,
     [](auto &, auto &t) { protesto(t, 10); t.DataBaixa = t.Vencimento().addDays(30); }, 3, 221, "1101030"},
    {"the new variant", cobBanrisul, c240, [](auto &b, auto &) { b.Banco->LayoutVersaoArquivo = 103; }, 3, 230,
     "00008050761"},
    {"protest", cobBanestes, c400, [](auto &, auto &t) { protesto(t, 5); }, 2, 143, "0050101N130225P605"},
    {"a fine", cobBanestes, c400, [](auto &, auto &t) { t.PercentualMulta = 2; }, 2, 73, "1000000200"},
    {"the account has its digit", cobBanestes, c400, [](auto &, auto &) {}, 2, 18, "00000987654"},
    {"the account has its digit", cobBanestes, c240, [](auto &, auto &) {}, 3, 24, "0000009876540"},
    {"no interest has no date", cobBanrisul, c240, [](auto &, auto &t) { t.DataMoraJuros = {2025, 3, 16}; }, 3, 118,
     "000000000"},
    {"no cent of interest is none", cobSantander, c240,
     [](auto &, auto &t) { t.ValorMoraJuros = Money::fromParts(33); t.DataMoraJuros = {2025, 3, 16}; }, 3, 118,
     "300000000"},
    {"no interest has no date", cobBanestes, c240, [](auto &, auto &t) { t.DataMoraJuros = {2025, 3, 16}; }, 3, 118,
     "300000000"},
    {"the account has its digit", cobBanese, c400, [](auto &, auto &) {}, 2, 18, "00000987654"},
    {"pledged titles", cobBanestes, c240, [](auto &, auto &t) { t.setCarteira("13"); }, 7, 76,
     "00000100000000000010000"},
    {"protest after another instruction", cobBancoABCBrasil, c400,
     [](auto &, auto &t) { protesto(t, 5); t.Instrucao1 = "02"; }, 2, 157, "0206"},
    {"two of three invoices", cobBancoABCBrasil, c240,
     [](auto &, auto &t) { t.ListaDadosNFe = {{"A", "", 1, {}}, {"B", "", 2, {}}, {"C", "", 3, {}}}; }, 6, 102,
     "B              000000000000200"},
    {"waits for the protest", cobBanese, c240, [](auto &, auto &t) { protesto(t, 5); }, 3, 221, "1052060"},
    {"the number without zeros", cobBancoDaAmazonia, c240, [](auto &, auto &t) { t.setNossoNumero("700000"); }, 3, 38,
     "7000003 "},
    {"due date and amount", cobBancoDaAmazonia, c240, [](auto &, auto &) {}, 3, 78, "15032025000000000010000"},
    {"returned some day", cobBancoDaAmazonia, c240, [](auto &, auto &) {}, 3, 224, "1099"},
    {"an early protest", cobBancoDaAmazonia, c240, [](auto &, auto &t) { protesto(t, 3); }, 3, 221, "2032000"},
    {"an amount as whole percent", cobBancoDoNordeste, c400,
     [](auto &, auto &t) { t.setValorDocumento(200); t.MultaValorFixo = true; t.PercentualMulta = 5; }, 2, 32, "02"},
    {"a fine", cobBancoMercantil, c400, [](auto &, auto &t) { t.PercentualMulta = 2; }, 2, 2, "0920000000000200160325"},
    {"a fixed fine", cobBancoPine, c400, [](auto &, auto &t) { t.PercentualMulta = Money::fromCents(1234); }, 2, 90,
     "10000000001234"},
    {"a rate", cobBancoPine, c400, [](auto &, auto &t) { t.PercentualMulta = 2; t.CodigoMulta = cmPercentual; }, 2, 90,
     "20000000020000"},
    {"instruction 94", cobBancoPine, c400, [](auto &, auto &t) { t.Instrucao2 = "94"; t.Mensagem = {"A", "B"}; }, 3, 1,
     "20B "},
    {"the fourth invoice", cobBancoPine, c400,
     [](auto &, auto &t) { t.ListaDadosNFe.resize(4); t.ListaDadosNFe[3].NumNFe = "d"; }, 4, 1, "4d "},
    {"addressed to its own bank", cobBicBanco, c400, [](auto &, auto &) {}, 1, 77, "320BICBANCO "},
    {"batch layout 4", cobDaycoval, c400,
     [](auto &b, auto &t) { b.Banco->LayoutVersaoLote = 4; t.setNossoNumero("123456"); }, 2, 63,
     "001234560000000123456"},
    {"counts itself", cobBRB, c400, [](auto &, auto &) {}, 1, 34, "000002"},
    {"due date, amount, number", cobBRB, c400, [](auto &b, auto &) { b.Cedente.Modalidade = "1"; }, 2, 188,
     "15032025000000000100001000001070"},
    {"the protest comes first", cobBRB, c400,
     [](auto &, auto &t) {
         t.ValorMoraJuros = t.PercentualMulta = 1;
         t.DataLimitePagto = t.Vencimento().addDays(30);
         protesto(t, 10);
     }, 2, 276, "09100100"},
    {"totals", cobCitiBank, c240, [](auto &, auto &) {}, 5, 18, "00000400000100000000000010000"},

    // The cooperative banks
    {"a write-off", cobBancoCECRED, c400, [](auto &, auto &t) { t.OcorrenciaOriginal.Tipo = toRemessaBaixar; }, 2, 157,
     "4400"},
    {"the fine in money", cobBancoCECRED, c240,
     [](auto &, auto &t) { t.setValorDocumento(150); t.PercentualMulta = 2; }, 5, 66, "100000000000000000000300"},
    {"too early to protest", cobSicred, c400, [](auto &, auto &t) { protesto(t, 2); }, 2, 157, "0000"},
    {"protest", cobSicred, c400, [](auto &, auto &t) { protesto(t, 3); }, 2, 157, "0603"},
    {"a booklet", cobSicred, c400,
     [](auto &, auto &t) { t.TipoImpressao = tipCarne; t.Parcela = 3; t.TotalParcelas = 10; }, 2, 75, "0310"},
    {"unregistered", cobSicred, c400, [](auto &b, auto &) { b.Cedente.Modalidade = "3"; }, 2, 1, "1C A"},
    {"a fifth line of information", cobSicred, c400, [](auto &, auto &t) { t.Informativo = {"A", "B", "C", "D", "E"}; },
     4, 19, "A05E "},
    {"numbered by the bank", cobSicred, c400,
     [](auto &b, auto &t) { b.Cedente.ResponEmissao = tbBancoEmite; t.setNossoNumero(""); }, 2, 48, "000000000"},
    {"other data", cobSicred, c400,
     [](auto &, auto &t) {
         t.OcorrenciaOriginal.Tipo = toRemessaOutrasOcorrencias;
         t.OcorrenciaOriginal.ComplementoOutrosDados = TCompJurosDia;
     }, 2, 71, "B"},
    {"a key keeps its letters", cobSicred, c240, [](auto &b, auto &) { b.Cedente.PIX.Chave = "a@b.c"; }, 6, 82,
     "a@b.c "},
    {"credit bureau", cobSicred, c240, [](auto &, auto &t) { t.setDiasDeNegativacao(5); }, 3, 221, "8051060"},
    {"other data", cobUniprime, c400, [](auto &, auto &t) { t.OcorrenciaOriginal.Tipo = toRemessaOutrasOcorrencias; },
     2, 157, "9999"},
    {"protest", cobUniprimeNortePR, c400, [](auto &, auto &t) { t.Instrucao1 = "02"; protesto(t, 30); }, 2, 157,
     "0230"},
    {"messages fill their record", cobUnicredRS, c400, [](auto &, auto &t) { t.Mensagem = {"A", "B"}; }, 3, 383,
     "000000000010000003"},
    {"the fine in money", cobUnicredRS, c240,
     [](auto &, auto &t) { t.setValorDocumento(1000); t.PercentualMulta = 2; }, 5, 66, "1        000000000002000"},
    {"no interest", cobUnicredRS, c240, [](auto &, auto &) {}, 3, 118, "5"},
    {"protest in 5 working days", cobUnicredRS, c240, [](auto &, auto &t) { protesto(t, 5, diUteis); }, 3, 221, "205"},
    {"in Santa Catarina", cobUnicredES, c240,
     [](auto &b, auto &t) { b.Cedente.UF = "SC"; t.NumeroDocumento = "12345678901234"; }, 3, 63, "     1234567890"},
    {"a short agreement", cobCrediSIS, c400,
     [](auto &b, auto &t) { b.Cedente.Convenio = "1234"; t.setNossoNumero("123"); }, 2, 63, "123400001236"},
    {"protest in 4 days", cobCrediSIS, c400, [](auto &, auto &t) { protesto(t, 4); }, 2, 157, "0400"},
    {"interest", cobCrediSIS, c240,
     [](auto &, auto &t) { t.ValorMoraJuros = Money::fromCents(150); t.DataMoraJuros = {2023, 3, 10}; }, 3, 118,
     "110032023000000000015000"},

    // The cooperatives' own form
    {"plain capitals", cobCooperativaSicoob, c240, [](auto &, auto &t) { t.Sacado.NomeSacado = "José Ação Ltda"; }, 4,
     34, "JOSE ACAO LTDA "},
    {"interest after a week", cobCooperativaSicoob, c240, [](auto &, auto &) {}, 3, 119, "22032025"},
    {"no discount has no date", cobCooperativaSicoob, c240, [](auto &, auto &) {}, 5, 19, "00000000"},
    {"a discount has its code, date and value", cobCooperativaSicoob, c240,
     [](auto &, auto &t) { t.ValorDesconto = 15; t.DataDesconto = t.Vencimento(); }, 3, 142,
     "115032025000000000001500"},
    {"and no second one", cobCooperativaSicoob, c240, [](auto &, auto &t) { t.ValorDesconto = 15; }, 5, 18,
     "000000000000000000000000"},
    {"no fine is none", cobCooperativaSicoob, c240, [](auto &, auto &) {}, 5, 66, "000000000000000000000000"},
    {"the agreement's fine", cobCooperativaSicoob, c240, [](auto &, auto &t) { t.PercentualMulta = 2; }, 5, 66,
     "222032025000000000000200"},
    {"an account digit of two characters", cobBradesco, c240, [](auto &b, auto &) { b.Cedente.ContaDigito = "12"; }, 3,
     36, "1"}};

TEST(Remessa, CamposDeCadaBanco)
{
    for (const Caso &caso : casos) {
        Exemplo b(caso.banco, caso.layout);
        caso.com(b, b.titulo());
        const QString esperado = caso.esperado;
        EXPECT_EQ(campo(b.remessa()[caso.linha - 1], caso.inicio, int(esperado.size())), esperado)
            << caso.nome << " (bank " << caso.banco << ")";
    }
}

TEST(Remessa, BancoDoBrasilPorEmail)
{
    Exemplo b(cobBancoDoBrasil, c240);
    b.titulo(1);
    TBrTitulo &t = b.titulo(2);
    t.CarteiraEnvio = tceBancoEmail;
    t.Sacado.Email = "contas@cliente.com.br";
    const QStringList linhas = b.remessa();
    EXPECT_EQ(campo(linhas[8], 9, 34), "00007S 01800contas@cliente.com.br ");
    EXPECT_EQ(campo(linhas[9], 18, 6), "000009");
    EXPECT_EQ(campo(linhas[10], 24, 6), "000011");
}

TEST(Remessa, ContaOsSegmentosQueEscreveu)
{
    Exemplo itau(cobItau, c240);
    itau.titulo(1);
    itau.titulo(2);
    itau.titulo(3).OcorrenciaOriginal.Tipo = toRemessaBaixar; // has no segment R
    const QStringList tres = itau.remessa();
    EXPECT_EQ(campo(tres[10], 18, 6), "000010");
    EXPECT_EQ(campo(tres[11], 24, 6), "000012");

    Exemplo santander(cobSantander, c240);
    santander.titulo(1).PercentualMulta = 2;
    santander.titulo(2).OcorrenciaOriginal.Tipo = toRemessaBaixar;
    const QStringList dois = santander.remessa();
    EXPECT_EQ(campo(dois[6], 9, 6), "00005P");
    EXPECT_EQ(campo(dois[7], 18, 6), "000007");
    EXPECT_EQ(campo(dois[8], 24, 6), "000009");
}

TEST(Remessa, SomaOsTitulosDeNovoACadaArquivo)
{
    Exemplo b(cobBancoob, c240);
    b.titulo(1, 10);
    TBrTitulo &t = b.titulo(2, Money::fromCents(50));
    t.setCarteira("9"); // stops the first one halfway
    EXPECT_NE(erro([&] { b.remessa(); }), "");
    t.setCarteira("1");
    const QStringList linhas = b.remessa();
    EXPECT_EQ(campo(linhas[10], 18, 29), "00001000000200000000000001050");
    EXPECT_EQ(b.remessa(), linhas);
}

TEST(Remessa, SafraContaAte999)
{
    Exemplo b(cobBancoSafra);
    b.titulo();
    for (const QString &linha : b.remessa(999)) EXPECT_EQ(campo(linha, 392, 3), "999");
    for (const QString &linha : b.remessa(1000)) EXPECT_EQ(campo(linha, 392, 3), "001");
}

// ---- The file -----------------------------------------------------------------------------------------------------

TEST(Remessa, ArquivoInteiroOuNenhum)
{
    const QTemporaryDir pasta;
    Paths::setProgramFolder(pasta.path());
    const QDir saida(pasta.filePath("Bancos/Remessas"));
    const Clock::Fixed hoje(QDate(2024, 5, 14));

    Exemplo b(cobBancoob);
    b.DirArqRemessa = "C:\\Bancos\\Remessas\\";
    b.NomeArqRemessa = "Remessa 15.rem";
    EXPECT_EQ(erro([&] { b.GerarRemessa(15); }), "Lista de boletos está vazia");

    b.titulo().Sacado.NomeSacado = "José Ação";
    b.Cedente.ContaDigito.clear();
    EXPECT_EQ(erro([&] { b.GerarRemessa(15); }), "Dígito da conta não informado");
    b.Cedente.ContaDigito = "4";

    EXPECT_EQ(b.GerarRemessa(15), saida.filePath("Remessa 15.rem"));
    const QByteArray texto = contentOf(saida.filePath("Remessa 15.rem"));
    EXPECT_EQ(texto.size(), 3 * 402);
    EXPECT_EQ(texto.mid(402 + 234, 10), "JOS\xe9 A\xe7\xe3O ");
    EXPECT_TRUE(texto.endsWith("000003\r\n"));

    b.RemoveAcentosArqRemessa = true;
    b.NomeArqRemessa.clear(); // the bank's own names of the day
    EXPECT_EQ(b.GerarRemessa(16), saida.filePath("cb140501.rem"));
    EXPECT_EQ(b.GerarRemessa(17), saida.filePath("cb140502.rem"));
    EXPECT_EQ(contentOf(saida.filePath("cb140501.rem")).mid(402 + 234, 10), "JOSE ACAO ");

    const auto recusa = [&](const char *porque, auto com) {
        SCOPED_TRACE(porque);
        const QStringList antes = saida.entryList(QDir::Files | QDir::Hidden);
        Exemplo ruim(cobBancoob);
        ruim.DirArqRemessa = b.DirArqRemessa;
        ruim.titulo(1);
        com(ruim, ruim.titulo(2));
        const std::string mensagem = erro([&] { ruim.GerarRemessa(18); });
        EXPECT_NE(mensagem.find(porque), std::string::npos) << mensagem;
        EXPECT_EQ(saida.entryList(QDir::Files | QDir::Hidden), antes);
    };
    recusa("Título 2: O número 1000000 (posições 161 a 166) não cabe", [](auto &, auto &t) { t.ValorMoraJuros = 100; });
    recusa("Título 2: O número 120 (posições 392 a 393) não cabe", [](auto &, auto &t) { t.setDiasDeProtesto(120); });
    recusa("Título 2: o código de barras", [](auto &, auto &t) { t.setValorDocumento(100'000'000); });
    recusa("Título 1: o código de barras", [](auto &b, auto &) { b.Cedente.CodigoCedente = "12345678"; });
    recusa("Título 2: o banco SICOOB não tem esta instrução",
           [](auto &, auto &t) { t.OcorrenciaOriginal.Tipo = toRemessaConcederDesconto; });
    recusa("só algarismos", [](auto &b, auto &) { b.Cedente.CodigoCedente = "12345-6"; });
    recusa("CNAB 400 não implementado para o banco INTER.",
           [](auto &b, auto &) { b.Banco.setTipoCobranca(cobBancoInter); });
    recusa("CNAB 400 não implementado", [](auto &b, auto &) { b.Banco.setTipoCobranca(cobCooperativaSicoob); });
}

TEST(Remessa, NomesQueOBancoPede)
{
    const Clock::Fixed hoje(QDate(2024, 10, 15));
    const std::tuple<TBrTipoCobranca, TBrLayoutRemessa, const char *, const char *> casos[] = {
        {cobSicred, c400, "12345O15.crm", "12345O15.rm2"},
        {cobDaycoval, c400, "2HQ15101.txt", "2HQ15102.txt"},
        {cobBancoDaAmazonia, c240, "VAN_AMZ202410150000012345_CNAB240REM.001",
         "VAN_AMZ202410150000012345_CNAB240REM.002"}};
    for (const auto &[banco, layout, primeiro, segundo] : casos) {
        const QTemporaryDir pasta;
        Exemplo b(banco, layout);
        b.Cedente.CodigoCedente = banco == cobBancoDaAmazonia ? "../12345" : "12345";
        b.DirArqRemessa = pasta.path();
        b.titulo();
        EXPECT_EQ(b.GerarRemessa(1), pasta.filePath(primeiro));
        EXPECT_EQ(b.GerarRemessa(2), pasta.filePath(segundo));
        if (banco != cobSicred) continue;
        for (int i = 3; i <= 10; ++i) b.GerarRemessa(i);
        EXPECT_EQ(erro([&] { b.GerarRemessa(11); }), "Número máximo de 10 arquivos de remessa alcançado");
    }
}

TEST(Remessa, RecusaOQueOBancoLeriaErrado)
{
    const struct
    {
        TBrTipoCobranca banco;
        std::function<void(Exemplo &)> com;
        const char *porque;
    } casos[] = {
        {cobBradesco, [](auto &b) { b.titulo(2, -50); }, "-50,00 (posições 9 a 18) é negativo"},
        {cobBradesco, [](auto &b) { b.titulo(2).ValorAbatimento = -1; }, "é negativo"},
        {cobBradesco, [](auto &b) { b.titulo(1); }, "já é de outro título desta remessa"},
        {cobBradesco, [](auto &b) { b.titulo(1).Parcela = 2; }, "já é de outro título desta remessa"},
        {cobBradesco,
         [](auto &b) {
             b.LayoutRemessa = c400;
             b.Cedente.CodigoCedente.clear();
         },
         "Código do cedente não informado"},
        {cobBancoDoBrasil,
         [](auto &b) {
             b.LayoutRemessa = c400;
             b.Cedente.setConta("98765-4");
         },
         "8765-4 (posições 32 a 39) deve ter só algarismos"},
        {cobBancoob, [](auto &b) { b.Cedente.CodigoCedente.clear(); }, "Código do cedente não informado"},
        {cobSantander, [](auto &b) { b.Cedente.CodigoTransmissao.clear(); }, "Código de transmissão não informado"},
        {cobSantander,
         [](auto &b) {
             b.LayoutRemessa = c400;
             b.ListadeBoletos.front().setCarteira("RCR");
         },
         "RCR (posições 108 a 108) deve ter só algarismos"},
        {cobSantander, [](auto &b) { b.Cedente.CodigoTransmissao = "30690123456709876543"; }, // that of its CNAB 400
         "(posições 33 a 47) não cabe"},
        {cobBancoABCBrasil, [](auto &b) { b.Cedente.Operacao.clear(); }, "Operação não informada"},
        {cobBancoABCBrasil, [](auto &b) { b.titulo(2).Instrucao2 = "7"; },
         "Código de baixa/devolução informado incorretamente"},
        {cobBancoSafra, [](auto &b) { b.titulo(2).EspecieDoc = "XX"; },
         "Espécie de documento informada incorretamente"},
        {cobBanese, [](auto &b) { b.titulo(10000001); }, "10000001 (posições 51 a 57) não cabe"},
        {cobSicred, [](auto &b) { b.titulo(2).setDiasDeProtesto(120); }, "120 (posições 222 a 223) não cabe"},
        {cobBancoPine, [](auto &) {}, "CNAB 240 não implementado"},
        {cobBancoDoBrasil, [](auto &b) { b.Cedente.Convenio = "12345678"; }, "mais de 7 dígitos"},
        {cobBancoDoBrasil,
         [](auto &b) {
             b.Cedente.Convenio = "123456";
             b.carteira = "11";
             b.titulo(100142);
         },
         "O nosso número tem no máximo 5 dígitos"}};
    for (const auto &caso : casos) {
        Exemplo b(caso.banco, c240);
        b.titulo(1);
        caso.com(b);
        const std::string dita = erro([&] { b.remessa(); });
        EXPECT_NE(dita.find(caso.porque), std::string::npos) << caso.porque << ": " << dita;
    }

    Exemplo b(cobBradesco); // two instructions for one title are no two titles
    b.titulo(1).OcorrenciaOriginal.Tipo = toRemessaConcederAbatimento;
    b.titulo(1).OcorrenciaOriginal.Tipo = toRemessaAlterarVencimento;
    EXPECT_EQ(b.remessa().size(), 4);
}

TEST(Remessa, CooperativaRecusaFaturaDeOitoDigitos)
{
    Exemplo b(cobCooperativaSicoob, c240);
    b.titulo(9999999);
    EXPECT_EQ(erro([&] { b.remessa(); }), "");
    b.titulo(10000000); // its bar code would be another invoice's
    EXPECT_NE(erro([&] { b.remessa(); }), "");
}

} // namespace
