// Slips: titles and their rules, check digits, bar codes.
#include "exemplo.h"

#include "boleto/codigobarras.h"
#include "boleto/cooperativa.h"

#include <QSet>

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
    EXPECT_EQ(vencimento < QDate(2025, 2, 22) ? QDate(1997, 10, 7).addDays(fator)
                                              : QDate(2025, 2, 22).addDays(fator - 1000),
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
    for (const auto &[dia, fator] : casos)
        EXPECT_EQ(CalcularFatorVencimento(dia), fator) << dia.toString(Qt::ISODate).toStdString();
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
    EXPECT_EQ(erro([&] { b.Banco->MontarCodigoBarras(t); }), "Carteira inválida.\r\nUtilize \"1\" ou \"3\".");
}

TEST(Cooperativa, DadosDoBoletoDaDuplicata)
{
    const auto dados =
        GeraDadosBancariosDuplicata("Remessa CNAB 240 Sicoob", 1, 150, {2023, 3, 31}, "3069", "123", "1");
    EXPECT_EQ(dados.NossoNumero, "000000001901011     ");
    EXPECT_EQ(dados.CodigoBarras, "75695930600000150001306901000012300000019001");
    EXPECT_EQ(dados.LinhaDigitavel, "75691.30698  01000.012300  00000.190017  5  93060000015000");

    const auto depois =
        GeraDadosBancariosDuplicata("Remessa CNAB 240 DiviCred", 1, 150, {2025, 2, 22}, "3069", "123", "1");
    EXPECT_EQ(depois.CodigoBarras.mid(5, 4), "1000");
    EXPECT_TRUE(
        GeraDadosBancariosDuplicata("Bancoob 240", 1, 150, {2023, 3, 31}, "3069", "123", "1").CodigoBarras.isEmpty());
    EXPECT_NE(
        erro([] { GeraDadosBancariosDuplicata("Remessa CNAB 240 Sicoob", 1, 150, {2023, 3, 31}, "30-9", "123", "1"); }),
        "");
    for (const auto &[fatura, codigo, carteira] :
         {std::tuple(1, "123", "A"), {1, "12345678", "1"}, {12345678, "123", "1"}}) {
        const auto pede = [=, fatura = fatura, codigo = codigo, carteira = carteira] {
            GeraDadosBancariosDuplicata("Remessa CNAB 240 Sicoob", fatura, 150, {2023, 3, 31}, "3069", codigo,
                                        carteira);
        };
        EXPECT_NE(erro(pede).find("o código de barras não pode ser montado"), std::string::npos);
    }
}

TEST(BancoDoBrasil, NumeroPeloTamanhoDoConvenio)
{
    const struct
    {
        const char *convenio, *carteira, *numero, *noBoleto, *campoLivre;
    } casos[] = {{"1234", "17", "1", "12340000001-1", "1234000000130690009876517"},
                 {"123456", "17", "12", "12345600012-2", "1234560001230690009876517"},
                 {"123456", "11", "12", "12345600012-2", "1234560001230690009876511"},
                 {"1234567", "17", "12", "12345670000000012", "0000001234567000000001217"},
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
    EXPECT_EQ(erro([&] { b.titulo(); }), "Banco do Brasil requer que o convênio do cedente seja informado.");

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
    EXPECT_EQ(b.Banco->MontarCodigoBarras(t).mid(19, 24), QString("1234560"
                                                                  "000"
                                                                  "1"
                                                                  "000"
                                                                  "4"
                                                                  "000000123"));
    t.setCarteira("SR");
    t.CarteiraEnvio = tceBanco;
    EXPECT_EQ(b.Banco->MontarCampoNossoNumero(t).left(17), "21000000000000123");
    t.setCarteira("CS");
    EXPECT_EQ(erro([&] { b.Banco->MontarCodigoBarras(t); }), "Carteira inválida.\r\nUtilize \"RG\" ou \"SR\".");
}

TEST(Caixa, CodigoDeSeisOuSeteDigitos)
{
    const struct
    {
        const char *codigo;
        int arquivo, lote;
        const char *noBoleto, *noCampoLivre, *versao400, *versao240;
    } casos[] = {{"123456", 50, 30, "3069/123456-0", "1234560", "   ", "050030"},
                 {"1234567", 107, 67, "3069/1234567-9", "1234567", "007", "107067"}};
    for (const auto &caso : casos) {
        SCOPED_TRACE(caso.codigo);
        Exemplo b(cobCaixaEconomica);
        b.Cedente.CodigoCedente = caso.codigo;
        b.Banco->LayoutVersaoArquivo = caso.arquivo;
        b.Banco->LayoutVersaoLote = caso.lote;
        const TBrTitulo &t = b.titulo();
        EXPECT_EQ(b.Banco->MontarCampoCodigoCedente(t), caso.noBoleto);
        EXPECT_EQ(b.Banco->MontarCodigoBarras(t).mid(19, 7), caso.noCampoLivre);
        EXPECT_EQ(b.remessa()[0].mid(100, 3), caso.versao400);
        b.LayoutRemessa = c240;
        const QStringList arquivo = b.remessa();
        EXPECT_EQ(arquivo[0].mid(163, 3) + arquivo[1].mid(13, 3), caso.versao240);
        EXPECT_EQ(arquivo[2].mid(23, 6), QString(caso.noCampoLivre).left(6));
    }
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
    TBrTitulo &t = b.titulo(1);
    EXPECT_EQ(b.Banco->MontarCampoNossoNumero(t), "000000000001 9");
    b.Cedente.Modalidade = "101";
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
    const std::tuple<const char *, const char *, const char *> casos[] = {
        {"9", "7", "0"}, {"9", "1", "1"}, {"19", "2", "8"}};
    for (const auto &[carteira, numero, digito] : casos) {
        t.setCarteira(carteira);
        t.setNossoNumero(numero);
        EXPECT_EQ(b.Banco->CalcularDigitoVerificador(t), digito);
    }
}

TEST(CodigoDeBarras, LeSeDeVoltaEmTodosOsBancos)
{
    for (const Contrato &contrato : contratos) {
        Exemplo b(contrato.banco);
        QSet<QString> livres;
        for (int i = 1; i < 200; ++i) { // every value of the digits comes up
            const QDate vencimento = QDate(2024, 1, 5).addDays(i * 11);
            const Money valor = Money::fromCents(i * 98765);
            const QString barras = b.Banco->MontarCodigoBarras(b.titulo(i, valor, vencimento));
            confere(barras, contrato.numero, vencimento, valor);
        }

        // However long the invoice's number: its slip is its own, or there is none.
        for (qint64 milhares = 0; milhares <= 1'000'000'000'000'000; milhares = std::max<qint64>(1, milhares * 10))
            erro([&] {
                TBrTitulo &t = b.titulo();
                t.setNossoNumero(QString::number(milhares * 1000 + 142));
                const QString livre = b.Banco->MontarCodigoBarras(t).mid(19);
                EXPECT_FALSE(livres.contains(livre)) << contrato.numero << ": " << t.NossoNumero().toStdString();
                livres << livre;
            });
        EXPECT_GE(livres.size(), 3);
    }
}

// Zeros in the place of what nobody gave would be a good bar code of nobody's account.
TEST(CodigoDeBarras, NaoSaiSemUmNumeroQueVaiNele)
{
    const std::pair<const char *, void (*)(Exemplo &)> faltas[] = {
        {"agency", [](Exemplo &b) { b.Cedente.setAgencia(""); }},
        {"agency's digit", [](Exemplo &b) { b.Cedente.AgenciaDigito.clear(); }},
        {"account", [](Exemplo &b) { b.Cedente.setConta(""); }},
        {"account's digit",
         [](Exemplo &b) {
             if (b.Banco->exigeContaDigito) b.Cedente.ContaDigito.clear();
         }},
        {"agreement", [](Exemplo &b) { b.Cedente.Convenio.clear(); }},
        {"payee's code", [](Exemplo &b) { b.Cedente.CodigoCedente.clear(); }},
        {"carteira", [](Exemplo &b) { b.carteira.clear(); }}};
    const auto barras = [](Exemplo &b) { return b.Banco->MontarCodigoBarras(b.titulo()); };
    for (const Contrato &contrato : contratos)
        for (const auto &[falta, tira] : faltas) {
            Exemplo com(contrato.banco), sem(contrato.banco);
            tira(sem);
            erro([&, falta = falta] { EXPECT_EQ(barras(sem), barras(com)) << contrato.numero << ": " << falta; });
        }
    for (const auto banco : {cobSantander, cobBancoABCBrasil, cobBicBanco, cobBancoob}) { // others have a usual one
        Exemplo b(banco);
        b.Cedente.Modalidade.clear();
        EXPECT_EQ(erro([&] { barras(b); }), "Modalidade da carteira não informada");
    }
}

TEST(ChaveASBACE, SobeOPrimeiroDigitoQuandoOSegundoNaoServe)
{
    for (const auto &[chave, digitos] :
         {std::pair("00000001", "83"), {"12345678", "25"}, {"00009194", "38"}, {"0000", "00"}})
        EXPECT_EQ(CalculaDigitosChaveASBACE(chave), digitos);
    EXPECT_EQ(FormatarASBACE("0000000100000012345402163"), "0000 0001 0000 0012 3454 0216 3");
}

TEST(Boleto, ComoCadaBancoOImprime)
{
    const struct
    {
        TBrTipoCobranca banco;
        const char *agenciaContaEDigitos, *convenio, *codigo, *modalidade, *carteira, *numero;
        const char *noBoleto, *cedente, *campoLivre;
    } casos[] = {
        {cobHSBC, "3069 5 98765 4", "12345", "77", "", "CSB", "67", "12345000672", "3069-77",
         "1234500067230699876504001"},
        {cobHSBC, "3069 5 98765 4", "12345", "77", "", "1", "67", "12345000672", "3069-77",
         "1234500067230699876504001"},
        {cobHSBC, "3069 5 98765 4", "", "1234567", "", "CNR", "12345", "0000000012345-545", "1234567",
         "1234567000000001234507452"},
        {cobBancoSafra, "1234 5 56789 9", "", "", "", "1", "17", "000000017", "01234 / 000567899",
         "7012340005678990000000172"},
        {cobBanrisul, "1102 4 1 1", "", "900015046", "", "1", "22832563", "22832563.51", "1102-4/900015.0.46",
         "2111029000150228325634059"},
        {cobBanrisul, "1102 4 1 1", "", "1102900015046", "", "1", "22832563", "22832563.51", "1102900015046",
         "2111029000150228325634059"},
        {cobBanestes, "69 5 12345 ", "", "", "", "11", "1", "00000001-91", "069/00000012345",
         "0000000100000012345402163"},
        {cobBancoABCBrasil, "1 9 98765 4", "", "", "001", "1", "1", "001/0000000001-5", "0001-9/00098765-4",
         "0001001765432100000000015"},
        {cobBanese, "14 0 3100 4", "", "", "", "1", "1", "000000019", "14/000031004", "14000031004000000019047"},
        {cobBancoDaAmazonia, "7 8 123 4", "1234", "", "", "2", "700000", "0000000000700000.3", "007-8 / 123-4",
         "0078123400000000007000008"},
        {cobBancoDaAmazonia, "7 8 123 4", "1234", "", "", "1", "142", "00000000000000000142", "007-8 / 123-4",
         "0078000014215032500000000"},
        {cobBancoDoNordeste, "16 0 1193 2", "", "", "", "1", "53", "0000053-1", "0016 / 0001193-2",
         "0016000119320000053121000"},
        {cobBancoMercantil, "3069 5 1 1", "", "123456789", "", "1", "1", "22010000013", "3069-5/123456789",
         "3069220100000131234567890"},
        {cobBancoMercantil, "3069 5 1 1", "", "4567", "", "1", "1", "22010000013", "3069-5/4567",
         "3069220100000130000045670"}, // the code that the remittance has
        {cobBancoPine, "1 9 1 1", "", "77", "", "1", "1", "0000000001-5", "0001/77", "0001001765432100000000015"},
        {cobBicBanco, "3069 5 98765 4", "", "000", "000", "9", "2", "09/00000000002-P", "3069-5/0098765-4",
         "3069090000000000200987650"},
        {cobDaycoval, "1 9 1 1", "", "", "", "1", "1", "001/0000000001-5", "0001-9/0000001-1",
         "0001001765432100000000015"},
        {cobDaycoval, "1 9 1 1", "", "", "", "112", "12345678", "112/0012345678-5", "0001-9/0000001-1",
         "0001112765432100123456785"},
        {cobBRB, "58 0 600200 6", "", "", "01", "1", "1", "100000107045", "000-058.600.200-6",
         "0000586002006100000107045"},
        {cobCitiBank, "1  0123456789 1", "", "", "", "100", "1", "00000000001-9", "00001/000123456789-1",
         "3100123456789000000000019"},
        {cobBancoCECRED, "101 2 1234 5", "0101002", "", "", "1", "15", "00012345000000015", "0101-2/00001234-5",
         "1010020001234500000001501"},
        {cobUniprime, "3069 5 98765 4", "", "", "", "9", "2", "09/00000000002-P", "3069-5/0098765-4",
         "3069090000000000200987650"},
        {cobUnicredRS, "123 4 12345 6", "", "", "", "1", "12345", "01/0000012345-0", "0123-4/0012345-6",
         "0123000012345600000123450"},
        {cobUnicredES, "123 4 12345 6", "", "", "", "1", "12345", "0000012345-5", "0123-4/0000012345-6",
         "0123000012345600000123455"},
        {cobCrediSIS, "123 4 12345 6", "456789", "", "", "18", "123", "09760123456789000123", "0123-4/12345-6",
         "0000009760123456789000123"},
        {cobSicred, "100 2 1 1", "", "12345", "", "1", "1", "23/200001-7", "0100.02.12345",
         "1123200001701000212345109"},
        {cobSicred, "100 2 1 1", "", "12345", "01", "1", "1", "23/200001-7", "0100.02.12345",
         "1123200001701000212345109"}};
    for (const auto &caso : casos) {
        SCOPED_TRACE(caso.noBoleto);
        Exemplo b(caso.banco);
        const QStringList conta = QString(caso.agenciaContaEDigitos).split(u' ');
        b.Cedente.setAgencia(conta[0]);
        b.Cedente.AgenciaDigito = conta[1];
        b.Cedente.setConta(conta[2]);
        b.Cedente.ContaDigito = conta[3];
        b.Cedente.Convenio = caso.convenio;
        b.Cedente.CodigoCedente = caso.codigo;
        b.Cedente.Modalidade = caso.modalidade;
        b.carteira = caso.carteira;
        TBrTitulo &t = b.titulo(QString(caso.numero).toInt());
        t.DataDocumento = {2023, 2, 1};
        EXPECT_EQ(b.Banco->MontarCampoNossoNumero(t), caso.noBoleto);
        EXPECT_EQ(b.Banco->MontarCampoCodigoCedente(t), caso.cedente);
        const QString barras = b.Banco->MontarCodigoBarras(t);
        EXPECT_EQ(barras.mid(19, qsizetype(strlen(caso.campoLivre))), caso.campoLivre);
        if (b.carteira == u"CNR") continue; // no bank takes unregistered titles any more
        t.setVencimento({2025, 4, 30});     // an invoice that falls due later gets the slip that it would have had
        EXPECT_EQ(ComVencimentoEValor(barras, t.Vencimento(), 10000), b.Banco->MontarCodigoBarras(t));
    }
}

TEST(Boleto, DigitosQueNaoVaoNoBoleto)
{
    const std::tuple<TBrTipoCobranca, int, const char *> casos[] = {
        {cobBancoSafra, 17, "5"},      {cobBancoSafra, 0, "1"},          {cobBancoSafra, 6, "0"},
        {cobBanestes, 12345678, "90"}, {cobCrediSIS, 14, "1"},           {cobBancoCECRED, 1, "1"},
        {cobUnicredRS, 123, "7"},      {cobBancoDaAmazonia, 500000, "X"}};
    for (const auto &[banco, numero, digito] : casos) {
        Exemplo b(banco);
        b.Cedente.setConta("1234567");
        b.Cedente.ContaDigito = "8";
        EXPECT_EQ(b.Banco->CalcularDigitoVerificador(b.titulo(numero)), digito) << banco << " " << numero;
    }
}

TEST(HSBC, UmTituloRegistradoNaoEstreitaOsOutros)
{
    Exemplo b(cobHSBC);
    b.titulo(1);
    b.carteira = "CNR";
    EXPECT_EQ(b.titulo(123456789).NossoNumero(), "0000123456789");
    b.carteira = "3";
    EXPECT_EQ(erro([&] { b.Banco->MontarCodigoBarras(b.titulo()); }),
              "Carteira inválida.\r\nUtilize \"CSB\", \"CNR\", \"1\" ou \"2\".");
}

// ---- Titles and the payee -------------------------------------------------------------------------------------------

TEST(Titulo, ValoresNaLarguraDoBanco)
{
    Exemplo b(cobBancoob);
    TBrTitulo &t = b.CriarTituloNaLista();
    t.setNossoNumero("12-34");
    EXPECT_EQ(t.NossoNumero(), "0001234");
    EXPECT_EQ(erro([&] { t.setNossoNumero("12345678"); }), "O nosso número tem no máximo 7 dígitos");
    EXPECT_EQ(t.NossoNumero(), "0001234");
    EXPECT_EQ(erro([&] { t.setCodigoMora("3"); }), "Código de mora/juros informado não é permitido para este banco");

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
    EXPECT_EQ(b.Banco.LocalPagamento(), "Pagar preferencialmente nas agências do SICOOB");
    b.Banco->LayoutVersaoArquivo = 99;
    b.Banco.setTipoCobranca(cobBancoDoBrasil);
    EXPECT_EQ(b.Banco->LayoutVersaoArquivo, 0);
    EXPECT_EQ(b.CriarTituloNaLista().LocalPagamento, "Pagar preferencialmente nas agências do Banco do Brasil");
    b.Banco.setLocalPagamento("QUALQUER BANCO");
    b.Banco.setTipoCobranca(cobBancoob);
    EXPECT_EQ(b.Banco.LocalPagamento(), "QUALQUER BANCO");

    EXPECT_EQ(TBrBoleto::GetTipoCobranca(353), cobSantander);
    EXPECT_EQ(TBrBoleto::GetTipoCobranca(643, "09"), cobBancoPineBradesco);
    EXPECT_EQ(erro([] { TBrBoleto::GetTipoCobranca(999); }),
              "Erro ao configurar o tipo de cobrança.\r\nNúmero do banco inválido: 999");
}

} // namespace
