// Remittances: what stands where, and what is refused before there is a file.
#include "exemplo.h"

#include "base/clock.h"
#include "base/paths.h"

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
    const char *convenio;
    int registros; // of a title
    std::pair<int, int> numero, documento, vencimento, valor, pagador;
    int registroDoPagador;
};

const Lugares lugares[] = {
    {cobBancoDoBrasil, c400, "1234567", 2, {71, 10}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0},
    {cobBancoDoBrasil, c400, "123456", 2, {69, 5}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0},
    {cobBancoDoBrasil, c240, "1234567", 3, {45, 10}, {63, 15}, {78, 8}, {86, 15}, {20, 14}, 1},
    {cobBancoob, c400, "", 1, {67, 7}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0},
    {cobBancoob, c240, "", 4, {40, 7}, {63, 15}, {78, 8}, {86, 15}, {20, 14}, 1},
    {cobCooperativaSicoob, c240, "", 4, {38, 9}, {63, 15}, {78, 8}, {86, 15}, {20, 14}, 1},
    {cobCooperativaDiviCred, c240, "", 5, {38, 9}, {63, 15}, {78, 8}, {86, 15}, {20, 14}, 1},
    {cobCaixaEconomica, c400, "", 1, {59, 15}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0},
    {cobCaixaEconomica, c240, "", 3, {43, 15}, {63, 11}, {78, 8}, {86, 15}, {20, 14}, 1},
    {cobItau, c400, "", 1, {63, 8}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0},
    {cobItau, c240, "", 3, {41, 8}, {63, 10}, {78, 8}, {86, 15}, {20, 14}, 1},
    {cobSantander, c400, "", 1, {63, 7}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0},
    {cobSantander, c240, "", 3, {45, 12}, {63, 15}, {78, 8}, {86, 15}, {20, 14}, 1},
    {cobBradesco, c400, "", 1, {71, 11}, {111, 10}, {121, 6}, {127, 13}, {221, 14}, 0},
    {cobBradesco, c240, "", 2, {46, 11}, {63, 15}, {78, 8}, {86, 15}, {20, 14}, 1}};

TEST(Remessa, TemOsTitulosQueEntraram)
{
    for (const Lugares &l : lugares) {
        Exemplo b(l.banco, l.layout);
        SCOPED_TRACE(b.Banco->Nome.toStdString() + (l.layout == c240 ? " 240" : " 400"));
        b.Cedente.Convenio = l.convenio;
        for (int i = 1; i <= 30; ++i) b.titulo(i * 321, Money::fromCents(i * 123457), QDate(2025, 1, 30).addDays(i));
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
            EXPECT_EQ(lido(l.vencimento), QDate(2025, 1, 30).addDays(i).toString(l.layout == c240 ? "ddMMyyyy" : "ddMMyy"));
            EXPECT_EQ(lido(l.valor).toLongLong(), i * 123457);
            EXPECT_EQ(lido(l.pagador, l.registroDoPagador), "60746948000112");

            for (int r = 0; r < l.registros; ++r) { // numbered through
                const QString &linha = linhas[inicio + r];
                EXPECT_EQ((l.layout == c240 ? campo(linha, 9, 5) : campo(linha, 395, 6)).toInt(),
                          inicio + r + (l.layout == c240 ? -1 : 1));
            }
        }
        if (l.layout == c400) continue;
        EXPECT_EQ(campo(linhas[linhas.size() - 2], 18, 6).toInt(), linhas.size() - 2); // the batch counts itself
        EXPECT_EQ(campo(linhas.last(), 24, 6).toInt(), linhas.size());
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
    {"protest in 3 working days", cobBancoDoBrasil, c400, [](auto &, auto &t) { protesto(t, 3, diUteis); }, 2, 157, "0300"},
    {"its days are in the code", cobBancoDoBrasil, c400, [](auto &, auto &t) { protesto(t, 3, diUteis); }, 2, 392, "  "},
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
    {"has a batch of its own", cobBancoDoBrasil, c240, [](auto &b, auto &) { b.Banco->LayoutVersaoArquivo = 84; }, 2, 14, "043"},
    {"the bank numbers the title", cobBancoDoBrasil, c240,
     [](auto &b, auto &t) { b.Cedente.ResponEmissao = tbBancoEmite; t.setNossoNumero(""); }, 3, 38, "00000000000000000000"},
    {"protest", cobBancoDoBrasil, c240,
     [](auto &, auto &t) { t.CodigoNegativacao = cnProtestarCorrido; protesto(t, 5); }, 3, 221, "105"},
    {"no protest", cobBancoDoBrasil, c240,
     [](auto &, auto &t) { t.CodigoNegativacao = cnNaoProtestar; protesto(t, 5); }, 3, 221, "300"},

    // Sicoob
    {"interest has four decimals", cobBancoob, c400, [](auto &, auto &t) { t.ValorMoraJuros = Money::fromCents(250); }, 2, 161, "025000"},
    {"so has the fine", cobBancoob, c400, [](auto &, auto &t) { t.PercentualMulta = 2; }, 2, 167, "020000"},
    {"messages in a row", cobBancoob, c400, [](auto &, auto &t) { t.Mensagem = {"AAA", " BBB", "CCC"}; }, 2, 352, "AAABBBCCC "},
    {"an account of nine digits", cobBancoob, c400, [](auto &b, auto &) { b.Cedente.setConta("123456789"); }, 2, 23, "23456789"},
    {"the name stands on the right", cobBancoob, c400, [](auto &, auto &) {}, 1, 54, " TRANSPORTES SERRA LTDA7"},
    {"no modality", cobBancoob, c240, [](auto &b, auto &) { b.Cedente.Modalidade.clear(); }, 3, 50, "02"},
    {"numbered by the bank", cobBancoob, c240, [](auto &, auto &t) { t.setNossoNumero("0"); }, 3, 38, "0000000000"},
    {"credit bureau", cobBancoob, c240,
     [](auto &, auto &t) { t.CodigoNegativacao = cnNegativar; t.setDiasDeNegativacao(5); }, 3, 221, "805"},
    {"no interest has no code", cobBancoob, c240, [](auto &, auto &t) { t.setCodigoMora("1"); }, 3, 118, "000000000000000000000000"},

    // Caixa
    {"protest in 15 days", cobCaixaEconomica, c400, [](auto &, auto &t) { protesto(t, 15); }, 2, 157, "0100"},
    {"its days", cobCaixaEconomica, c400, [](auto &, auto &t) { protesto(t, 15); }, 2, 392, "15"},
    {"no protest", cobCaixaEconomica, c400, [](auto &, auto &) {}, 2, 392, "99"},
    {"the fine in money", cobCaixaEconomica, c400, [](auto &, auto &t) { t.setValorDocumento(150); t.PercentualMulta = 2; }, 2, 358, "0000000300"},
    {"a test", cobCaixaEconomica, c240, [](auto &b, auto &) { b.Homologacao = true; }, 1, 192, "REMESSA-TESTE "},
    {"two messages", cobCaixaEconomica, c240, [](auto &, auto &t) { t.Mensagem = {"A", "B"}; }, 6, 14, "S 01200A / B "},
    {"four messages", cobCaixaEconomica, c240, [](auto &, auto &t) { t.Mensagem = {"A", "B", "C", "D"}; }, 6, 14, "S 013C     "},
    {"a fine from the next day", cobCaixaEconomica, c240, [](auto &, auto &t) { t.PercentualMulta = 2; }, 5, 66, "216032025"},

    // Itaú
    {"protest in calendar days", cobItau, c400, [](auto &, auto &t) { protesto(t, 5); }, 2, 157, "3400"},
    {"the title's own instruction", cobItau, c400, [](auto &, auto &t) { protesto(t, 5); t.Instrucao1 = "09"; }, 2, 157, "0900"},
    {"never a protest", cobItau, c400, [](auto &, auto &t) { protesto(t, 5); t.CodigoNegativacao = cnNaoProtestar; }, 2, 392, "00"},
    {"a fine is a record", cobItau, c400, [](auto &, auto &t) { t.PercentualMulta = 2; }, 3, 1, "22000000000000000000200 "},
    {"collected by the payee", cobItau, c400, [](auto &, auto &t) { t.setCarteira("173"); }, 2, 1, "61306900987654173"},
    {"his messages", cobItau, c400, [](auto &, auto &t) { t.setCarteira("173"); t.Mensagem = {"AVISO"}; }, 3, 1, "62AVISO "},
    {"account and digit", cobItau, c240, [](auto &, auto &) {}, 1, 59, "000000098765 4"},
    {"sent back after 30 days", cobItau, c240, [](auto &, auto &t) { t.DataBaixa = t.Vencimento().addDays(30); }, 3, 224, "130"},

    // Santander
    {"agency of the carteira", cobSantander, c400, [](auto &, auto &) {}, 2, 143, "30695"},
    {"slips by the bank", cobSantander, c400, [](auto &b, auto &) { b.Cedente.ResponEmissao = tbBancoEmite; }, 2, 143, "00000"},
    {"protest is instruction 06", cobSantander, c400, [](auto &, auto &t) { protesto(t, 10); t.Instrucao1 = "02"; }, 2, 157, "0206"},
    {"a record for each message", cobSantander, c400, [](auto &, auto &t) { t.Mensagem = {"A", "B", "C"}; }, 5, 48, "01C "},
    {"account twice", cobSantander, c240, [](auto &, auto &) {}, 3, 18, "3069500009876540000987654  "},
    {"protest and return", cobSantander, c240, [](auto &, auto &t) { protesto(t, 5, diUteis); }, 3, 221, "2052"},
    {"its \"00\" is no instruction", cobSantander, c240, [](auto &, auto &t) { t.Instrucao1 = t.Instrucao2 = "00"; }, 3, 221, "0002"},

    // Bradesco
    {"system code", cobBradesco, c400, [](auto &, auto &) {}, 1, 108, " MX0000007"},
    {"an amount as percentage", cobBradesco, c400, [](auto &, auto &t) { t.MultaValorFixo = true; t.PercentualMulta = 2; }, 2, 66, "20200"},
    {"protest in 30 days", cobBradesco, c400, [](auto &, auto &t) { protesto(t, 30); }, 2, 157, "0630"},
    {"numbered by the bank", cobBradesco, c400, [](auto &b, auto &) { b.Cedente.ResponEmissao = tbBancoEmite; }, 2, 71, "000000000000"},
    {"more messages", cobBradesco, c400, [](auto &, auto &t) { t.Mensagem = {"A", "B"}; }, 3, 1, "2B "},

    {"a line break is no new record", cobBradesco, c400, [](auto &, auto &t) { t.Sacado.NomeSacado = "MOVEIS\r\nDO VALE"; }, 2, 235, "MOVEIS  DO VALE "},

    // The cooperatives' own form
    {"plain capitals", cobCooperativaSicoob, c240, [](auto &, auto &t) { t.Sacado.NomeSacado = "José Ação Ltda"; }, 4, 34, "JOSE ACAO LTDA "},
    {"interest after a week", cobCooperativaSicoob, c240, [](auto &, auto &) {}, 3, 119, "22032025"},
    {"no discount has no date", cobCooperativaSicoob, c240, [](auto &, auto &) {}, 5, 19, "00000000"},
    {"no fine is none", cobCooperativaSicoob, c240, [](auto &, auto &) {}, 5, 66, "000000000000000000000000"},
    {"the agreement's fine", cobCooperativaSicoob, c240, [](auto &, auto &t) { t.PercentualMulta = 2; }, 5, 66, "222032025000000000000200"},
    {"an account digit of two characters", cobBradesco, c240, [](auto &b, auto &) { b.Cedente.ContaDigito = "12"; }, 3, 36, "1"}};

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
    EXPECT_EQ(erro([&] { b.GerarRemessa(15); }), "Lista de Boletos está vazia");

    b.titulo().Sacado.NomeSacado = "José Ação";
    b.Cedente.ContaDigito.clear();
    EXPECT_EQ(erro([&] { b.GerarRemessa(15); }), "Dígito da conta não informado");
    b.Cedente.ContaDigito = "4";

    EXPECT_EQ(b.GerarRemessa(15), saida.filePath("Remessa 15.rem"));
    QFile arquivo(saida.filePath("Remessa 15.rem"));
    ASSERT_TRUE(arquivo.open(QIODevice::ReadOnly));
    const QByteArray texto = arquivo.readAll();
    EXPECT_EQ(texto.size(), 3 * 402);
    EXPECT_EQ(texto.mid(402 + 234, 10), "JOS\xe9 A\xe7\xe3O ");
    EXPECT_TRUE(texto.endsWith("000003\r\n"));

    b.RemoveAcentosArqRemessa = true;
    b.NomeArqRemessa.clear(); // the bank's own names of the day
    EXPECT_EQ(b.GerarRemessa(16), saida.filePath("cb140501.rem"));
    EXPECT_EQ(b.GerarRemessa(17), saida.filePath("cb140502.rem"));
    QFile simples(saida.filePath("cb140501.rem"));
    ASSERT_TRUE(simples.open(QIODevice::ReadOnly));
    EXPECT_EQ(simples.readAll().mid(402 + 234, 10), "JOSE ACAO ");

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
    recusa("CNAB 400 não implementado para o banco INTER.", [](auto &b, auto &) { b.Banco.setTipoCobranca(cobBancoInter); });
    recusa("CNAB 400 não implementado", [](auto &b, auto &) { b.Banco.setTipoCobranca(cobCooperativaSicoob); });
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
        {cobBancoob, [](auto &b) { b.Cedente.setConta("98765-4"); }, "98765-4 (posições 24 a 35) deve ter só algarismos"},
        {cobBancoob, [](auto &b) { b.Cedente.CodigoCedente.clear(); }, "Código do cedente não informado"},
        {cobSantander, [](auto &b) { b.Cedente.CodigoTransmissao.clear(); }, "Código de transmissão não informado"},
        {cobBancoDoBrasil, [](auto &b) { b.Cedente.Convenio = "12345678"; }, "mais de 7 dígitos"},
        {cobBancoDoBrasil, [](auto &b) { b.Cedente.Convenio = "123456"; b.carteira = "11"; b.titulo(100142); },
         "Tamanho Máximo do Nosso Número é: 5"}};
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
