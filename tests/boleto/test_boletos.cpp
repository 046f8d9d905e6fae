// Slips: titles and their rules, check digits, bar codes.
#include "exemplo.h"

#include "boleto/codigobarras.h"
#include "boleto/cooperativa.h"

using namespace Boleto;

namespace {

// What a bank's reader does with a bar code and the typed line, none of it taken from the program: every digit checks,
// and both say the same.
void confere(const QString &barras, int banco, QDate vencimento, Money valor)
{
    SCOPED_TRACE(barras.toStdString());
    ASSERT_EQ(barras.size(), 44);
    EXPECT_EQ(barras.left(3).toInt(), banco);
    EXPECT_EQ(barras[3], u'9');
    const int fator = barras.mid(5, 4).toInt();
    EXPECT_EQ(vencimento < QDate(2025, 2, 22) ? QDate(1997, 10, 7).addDays(fator) : QDate(2025, 2, 22).addDays(fator - 1000),
              vencimento);
    EXPECT_EQ(Money::fromCents(barras.mid(9, 10).toLongLong()), valor);

    int soma = barras[4].digitValue(); // with its digit, the number is a multiple of 11
    const QString outros = barras.left(4) + barras.mid(5);
    for (int i = 0; i < 43; ++i) soma += outros[42 - i].digitValue() * (2 + i % 8);
    EXPECT_TRUE(soma % 11 == 0 || (barras[4] == u'1' && (soma - 1) % 11 <= 1)) << soma;

    QString linha = MontarLinhaDigitavel(barras);
    linha.remove(u' ').remove(u'.');
    ASSERT_EQ(linha.size(), 47);
    EXPECT_EQ(linha.left(4) + linha.mid(32) + linha.mid(4, 5) + linha.mid(10, 10) + linha.mid(21, 10), barras);
    for (const auto &[de, ate] : {std::pair(0, 10), {10, 21}, {21, 32}}) {
        int total = 0;
        for (int i = ate - 1, peso = 1; i >= de; --i, peso = 3 - peso) {
            const int produto = linha[i].digitValue() * peso;
            total += produto > 9 ? produto - 9 : produto;
        }
        EXPECT_EQ(total % 10, 0);
    }
}

TEST(Vencimento, FatorRecomecaEmFevereiroDe2025)
{
    const std::pair<QDate, const char *> casos[] = {{{}, "0000"},
                                                    {{1997, 10, 7}, "0000"},
                                                    {{2000, 7, 3}, "1000"},
                                                    {{2025, 2, 21}, "9999"},
                                                    {{2025, 2, 22}, "1000"},
                                                    {{2049, 10, 13}, "9999"}};
    for (const auto &[dia, fator] : casos) EXPECT_EQ(CalcularFatorVencimento(dia), fator) << dia.toString(Qt::ISODate).toStdString();
}

TEST(Sicoob, NumeroECodigoDeBarras)
{
    Exemplo b(cobBancoob);
    TBrTitulo &t = b.titulo(1, Money::fromCents(25050), {2023, 3, 15});
    EXPECT_EQ(b.Banco->MontarCodigoBarras(t), "75696929000000250501306901123456700000011001");
    EXPECT_EQ(b.Banco->MontarCampoNossoNumero(t), "0000001-1");
    EXPECT_EQ(b.Banco->MontarCampoCodigoCedente(t), "3069/123456-7");

    t.Parcela = 12;
    t.setCarteira("03"); // held as the bank's one digit
    EXPECT_EQ(b.Banco->MontarCodigoBarras(t).right(3), "012");
    t.setCarteira("2");
    EXPECT_EQ(erro([&] { b.Banco->MontarCodigoBarras(t); }), "Carteira Inválida.\r\nUtilize \"1\" ou \"3\"");
}

TEST(Cooperativa, DadosDoBoletoDaDuplicata)
{
    const auto dados = GeraDadosBancariosDuplicata("Remessa CNAB 240 Sicoob", 1, 150, {2023, 3, 31}, "3069", "123", "1");
    EXPECT_EQ(dados.NossoNumero, "000000001901011     ");
    EXPECT_EQ(dados.CodigoBarras, "75695930600000150001306901000012300000019001");
    EXPECT_EQ(dados.LinhaDigitavel, "75691.30698  01000.012300  00000.190017  5  93060000015000");

    const auto depois = GeraDadosBancariosDuplicata("Remessa CNAB 240 DiviCred", 1, 150, {2025, 2, 22}, "3069", "123", "1");
    EXPECT_EQ(depois.CodigoBarras.mid(5, 4), "1000");
    EXPECT_TRUE(GeraDadosBancariosDuplicata("Bancoob 240", 1, 150, {2023, 3, 31}, "3069", "123", "1").CodigoBarras.isEmpty());
    EXPECT_NE(erro([] { GeraDadosBancariosDuplicata("Remessa CNAB 240 Sicoob", 1, 150, {2023, 3, 31}, "30-9", "123", "1"); }), "");
    for (const auto &[fatura, codigo, carteira] : {std::tuple(1, "123", "A"), {1, "12345678", "1"}, {12345678, "123", "1"}}) {
        const auto pede = [=, fatura = fatura, codigo = codigo, carteira = carteira] {
            GeraDadosBancariosDuplicata("Remessa CNAB 240 Sicoob", fatura, 150, {2023, 3, 31}, "3069", codigo, carteira);
        };
        EXPECT_NE(erro(pede).find("o código de barras não pode ser montado"), std::string::npos);
    }
}

TEST(BancoDoBrasil, NumeroPeloTamanhoDoConvenio)
{
    const struct
    {
        const char *convenio, *carteira, *numero, *noBoleto, *campoLivre;
    } casos[] = {
        {"1234", "17", "1", "12340000001-1", "1234000000130690009876517"},
        {"123456", "17", "12", "12345600012-2", "1234560001230690009876517"},
        {"123456", "11", "12", "12345600012-2", "1234560001230690009876511"},
        {"1234567", "17", "12", "12345670000000012", "0000001234567000000001217"},
        {"001234567", "17", "12", "12345670000000012", "0000001234567000000001217"},
        {"123456", "18", "12345678901234567", "12345678901234567", "1234561234567890123456721"}};
    for (const auto &caso : casos) {
        SCOPED_TRACE(std::string(caso.convenio) + " " + caso.carteira);
        Exemplo b(cobBancoDoBrasil);
        b.Cedente.Convenio = caso.convenio;
        TBrTitulo &t = b.CriarTituloNaLista();
        t.setCarteira(caso.carteira);
        t.setNossoNumero(caso.numero);
        EXPECT_EQ(b.Banco->MontarCampoNossoNumero(t), caso.noBoleto);
        EXPECT_EQ(b.Banco->MontarCodigoBarras(t).mid(19), caso.campoLivre);
    }

    Exemplo b(cobBancoDoBrasil);
    b.Cedente.Convenio.clear();
    EXPECT_EQ(erro([&] { b.titulo(); }), "Banco do Brasil requer que o Convênio do Cedente seja informado.");

    Exemplo api(cobBancoDoBrasilAPI);
    const TBrTitulo &t = api.titulo(12);
    EXPECT_EQ(api.Banco->MontarCampoNossoNumero(t), "00012345670000000012");
    EXPECT_EQ(api.Banco->MontarCodigoBarras(t).mid(19), "0000001234567000000001217");
    EXPECT_EQ(api.Banco->MontarCampoCodigoCedente(t), "3069/98765");
}

TEST(Caixa, ModalidadePelaCarteiraEPorQuemImprime)
{
    Exemplo b(cobCaixaEconomica);
    TBrTitulo &t = b.titulo(123);
    EXPECT_EQ(b.Banco->MontarCampoNossoNumero(t), "14000000000000123-1");
    // code and its digit 0, then the number with the two digits of the modality among its own
    EXPECT_EQ(b.Banco->MontarCodigoBarras(t).mid(19, 24), QString("1234560" "000" "1" "000" "4" "000000123"));
    t.setCarteira("SR");
    t.CarteiraEnvio = tceBanco;
    EXPECT_EQ(b.Banco->MontarCampoNossoNumero(t).left(17), "21000000000000123");
    t.setCarteira("CS");
    EXPECT_EQ(erro([&] { b.Banco->MontarCodigoBarras(t); }), "Carteira Inválida.\r\nUtilize \"RG\" ou \"SR\"");
}

TEST(Itau, DigitoPelaCarteira)
{
    Exemplo b(cobItau);
    b.Cedente.setAgencia("57");
    b.Cedente.setConta("12345");
    b.Cedente.ContaDigito = "6";
    TBrTitulo &t = b.titulo(1);
    EXPECT_EQ(b.Banco->MontarCampoNossoNumero(t), "109/00000001-6");
    EXPECT_EQ(b.Banco->MontarCampoCodigoCedente(t), "0057/12345-6");
    EXPECT_EQ(b.Banco->MontarCodigoBarras(t).mid(19), "1090000000160057123456000");
    t.setNossoNumero("12345678");
    t.setCarteira("110");
    EXPECT_EQ(b.Banco->CalcularDigitoVerificador(t), "8");
    t.setCarteira("112"); // without agency and account
    EXPECT_EQ(b.Banco->CalcularDigitoVerificador(t), "5");
}

TEST(Santander, NumeroECampoLivre)
{
    Exemplo b(cobSantander);
    b.Cedente.Modalidade = "101";
    TBrTitulo &t = b.titulo(1);
    EXPECT_EQ(b.Banco->MontarCampoNossoNumero(t), "000000000001 9");
    EXPECT_EQ(b.Banco->MontarCodigoBarras(t).mid(19), "9123456700000000000190101");
    t.setCarteira("4");
    EXPECT_EQ(b.Banco->MontarCampoCarteira(t), "102");
}

TEST(Bradesco, DigitoP)
{
    Exemplo b(cobBradesco);
    TBrTitulo &t = b.titulo(2);
    EXPECT_EQ(b.Banco->MontarCampoNossoNumero(t), "09/00000000002-P");
    EXPECT_EQ(b.Banco->MontarCodigoBarras(t).mid(19), "3069090000000000200987650");
    const std::tuple<const char *, const char *, const char *> casos[] = {{"9", "7", "0"}, {"9", "1", "1"}, {"19", "2", "8"}};
    for (const auto &[carteira, numero, digito] : casos) {
        t.setCarteira(carteira);
        t.setNossoNumero(numero);
        EXPECT_EQ(b.Banco->CalcularDigitoVerificador(t), digito);
    }
}

TEST(CodigoDeBarras, LeSeDeVoltaEmTodosOsBancos)
{
    const std::pair<TBrTipoCobranca, int> bancos[] = {
        {cobBancoDoBrasil, 1}, {cobBancoob, 756}, {cobCooperativaSicoob, 756}, {cobCaixaEconomica, 104},
        {cobItau, 341},        {cobSantander, 33}, {cobBradesco, 237}};
    for (const auto &[banco, numero] : bancos) {
        Exemplo b(banco);
        for (int i = 1; i < 200; ++i) { // every value of the digits comes up
            const QDate vencimento = QDate(2024, 1, 5).addDays(i * 11);
            const Money valor = Money::fromCents(i * 98765);
            confere(b.Banco->MontarCodigoBarras(b.titulo(i, valor, vencimento)), numero, vencimento, valor);
        }
    }
}

// ---- Titles and the payee -------------------------------------------------------------------------------------------

TEST(Titulo, ValoresNaLarguraDoBanco)
{
    Exemplo b(cobBancoob);
    TBrTitulo &t = b.CriarTituloNaLista();
    t.setNossoNumero("12-34");
    EXPECT_EQ(t.NossoNumero(), "0001234");
    EXPECT_EQ(erro([&] { t.setNossoNumero("12345678"); }), "Tamanho Máximo do Nosso Número é: 7");
    EXPECT_EQ(t.NossoNumero(), "0001234");
    EXPECT_EQ(erro([&] { t.setCodigoMora("3"); }), "Código de Mora/Juros informado não é permitido para este banco!");

    t.setValorDocumento(Money::fromParts(101250));
    EXPECT_EQ(t.ValorDocumento(), Money::fromCents(1012));
    t.setValorDocumento(Money::fromParts(101350));
    EXPECT_EQ(t.ValorDocumento(), Money::fromCents(1014));

    b.Banco.setTipoCobranca(cobBancoDoBrasil);
    t.setCarteira("1");
    EXPECT_EQ(t.Carteira(), "01");
    t.setCarteira("SR");
    EXPECT_EQ(t.Carteira(), "SR");
    b.Cedente.setConta("123");
    EXPECT_EQ(b.Cedente.Conta(), "000000000123");
    b.Cedente.setConta("12345-6");
    EXPECT_EQ(b.Cedente.Conta(), "12345-6");
    EXPECT_NE(erro([&] { b.Cedente.setCNPJCPF("11222333000182"); }), "");
    EXPECT_EQ(b.Cedente.CNPJCPF(), "11.222.333/0001-81");
}

TEST(Titulo, ProtestoSegueOVencimento)
{
    Exemplo b(cobBancoob);
    const QDate sexta(2025, 3, 14);
    TBrTitulo &t = b.titulo(1, 100, sexta);
    t.setDiasDeProtesto(3);
    EXPECT_EQ(t.DataProtesto(), QDate(2025, 3, 17)); // calendar days
    t.setTipoDiasProtesto(diUteis);
    EXPECT_EQ(t.DataProtesto(), QDate(2025, 3, 19)); // working days
    t.setDataProtesto({2025, 3, 22});                // a Saturday
    EXPECT_EQ(t.DataProtesto(), QDate(2025, 3, 24));
    EXPECT_EQ(t.DiasDeProtesto(), 6);
    t.setVencimento({2025, 3, 20});
    EXPECT_EQ(t.DiasDeProtesto(), 2);
}

TEST(Banco, TrocaTrazOsValoresDoOutro)
{
    TBrBoleto b;
    b.Banco.setTipoCobranca(cobBancoob);
    EXPECT_EQ(b.Banco.LocalPagamento(), "Pagar preferencialmente nas agencias do SICOOB");
    b.Banco->LayoutVersaoArquivo = 99;
    b.Banco.setTipoCobranca(cobBancoDoBrasil);
    EXPECT_EQ(b.Banco->LayoutVersaoArquivo, 0);
    EXPECT_EQ(b.CriarTituloNaLista().LocalPagamento, "Pagar preferencialmente nas agencias do Banco do Brasil");
    b.Banco.setLocalPagamento("QUALQUER BANCO");
    b.Banco.setTipoCobranca(cobBancoob);
    EXPECT_EQ(b.Banco.LocalPagamento(), "QUALQUER BANCO");

    EXPECT_EQ(TBrBoleto::GetTipoCobranca(353), cobSantander);
    EXPECT_EQ(TBrBoleto::GetTipoCobranca(643, "09"), cobBancoPineBradesco);
    EXPECT_EQ(erro([] { TBrBoleto::GetTipoCobranca(999); }),
              "Erro ao configurar o tipo de cobrança.\r\nNúmero do Banco inválido: 999");
}

} // namespace
