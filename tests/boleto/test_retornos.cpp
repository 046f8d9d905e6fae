// Return files: whose they are, and what they say.
#include "exemplo.h"

#include "base/paths.h"

#include <QFile>
#include <QTemporaryDir>

using namespace Boleto;

namespace {

// ---- CNAB 400 -----------------------------------------------------------------------------------------------------

const QByteArray trailer400 = linha(400, {{1, "9201756"}});

QByteArray cabecalhoBB(const char *convenio6, const char *convenio7)
{
    return linha(400, {{1, "02RETORNO01COBRANCA"},
                       {27, "3069500098765"},
                       {40, "4"},
                       {41, convenio6},
                       {47, "TRANSPORTES SERRA LTDA"},
                       {77, "001BANCO DO BRASIL"},
                       {95, "1505250000012"},
                       {150, convenio7}});
}

const std::initializer_list<std::pair<int, QByteArray>> pagamento = {{1, "7"},
                                                                     {39, "S142/1"},
                                                                     {64, "12345670000000142"},
                                                                     {87, "01"},
                                                                     {107, "17"},
                                                                     {109, "06"},
                                                                     {111, "140525"},
                                                                     {117, "142"},
                                                                     {147, "100525"},
                                                                     {153, "0000000123456"},
                                                                     {176, "1605250000350"},
                                                                     {189, "0000000000000"},
                                                                     {241, "0000000001000"},
                                                                     {254, "0000000122706"},
                                                                     {267, "0000000000250"}};

TEST(Retorno, BancoDoBrasil400)
{
    Exemplo b(cobBancoDoBrasil, c240);
    b.LerRetorno(arquivo({cabecalhoBB("000000", "1234567"), linha(400, pagamento),
                          linha(400, {{1, "7"}, {71, "0000000143"}, {107, "17"}, {109, "99"}}), linha(400, {{1, "5"}}),
                          trailer400}));
    EXPECT_EQ(b.LayoutRemessa, c400);
    EXPECT_EQ(b.NumeroArquivo, 12);
    EXPECT_EQ(b.DataArquivo, QDate(2025, 5, 15));
    ASSERT_EQ(b.ListadeBoletos.size(), 2u);

    const TBrTitulo &t = b.ListadeBoletos[0];
    EXPECT_EQ(t.NossoNumero(), "0000000142");
    EXPECT_EQ(t.SeuNumero.trimmed(), "S142/1");
    EXPECT_EQ(t.OcorrenciaOriginal.Tipo, toRetornoLiquidado);
    EXPECT_EQ(t.OcorrenciaOriginal.Descricao(), "06-Liquidação Normal");
    EXPECT_EQ(t.DescricaoMotivoRejeicaoComando, QStringList("01-Liquidação normal"));
    EXPECT_EQ(t.DataOcorrencia, QDate(2025, 5, 14));
    EXPECT_EQ(t.DataCredito, QDate(2025, 5, 16));
    EXPECT_EQ(t.Vencimento(), QDate(2025, 5, 10));
    EXPECT_EQ(t.ValorDocumento(), Money::fromCents(123456));
    EXPECT_EQ(t.ValorRecebido, Money::fromCents(122706));
    EXPECT_EQ(t.ValorMoraJuros, Money::fromCents(250));
    EXPECT_EQ(t.ValorDesconto, Money::fromCents(1000));
    EXPECT_EQ(t.ValorDespesaCobranca, Money::fromCents(350));

    // What the bank's tables don't know is no confirmed entry.
    EXPECT_EQ(b.ListadeBoletos[1].OcorrenciaOriginal.Tipo, toRetornoOutrasOcorrencias);
    EXPECT_EQ(b.ListadeBoletos[1].OcorrenciaOriginal.Descricao(), "99-Ocorrência desconhecida");
}

TEST(Retorno, BancoDoBrasilComConvenioDoArquivo)
{
    const struct
    {
        const char *convenio, *carteira, *campo, *numero;
    } casos[] = {{"001234", "17", "12341234567", "1234567"}, // all seven digits, not only five
                 {"123456", "17", "12345600012", "00012"},
                 {"123456", "16", "00000100001", "00000100001"}, // the payee's own eleven
                 {"123456", "11", "12345600012", "00000000012"}};
    for (const auto &caso : casos) {
        Exemplo b(cobBancoDoBrasil);
        b.LeCedenteRetorno = true;
        b.LerRetorno(
            arquivo({cabecalhoBB(caso.convenio, ""),
                     linha(400, {{1, "1"}, {63, caso.campo}, {107, caso.carteira}, {109, "06"}}), trailer400}));
        ASSERT_EQ(b.ListadeBoletos.size(), 1u);
        EXPECT_EQ(b.ListadeBoletos[0].NossoNumero(), caso.numero);
        EXPECT_EQ(b.Cedente.Convenio.toInt(), QString(caso.convenio).toInt());
    }
}

QByteArray cabecalhoSicoob(const char *codigo = "01234567")
{
    return linha(400, {{1, "02RETORNO01COBRANCA"}, {32, codigo}, {77, "756BANCOOBCED"}, {95, "1505250000012"}});
}

TEST(Retorno, Sicoob400ECooperativa)
{
    const QByteArray texto = arquivo({cabecalhoSicoob("001234567"),
                                      linha(400, {{1, "1"},
                                                  {63, "00000000142"},
                                                  {86, "001"},
                                                  {109, "06"},
                                                  {111, "140525"},
                                                  {117, "142/1"},
                                                  {147, "100525"},
                                                  {153, "0000000015050"},
                                                  {176, "000000"},
                                                  {182, "0000250"},
                                                  {241, "0000000000000"},
                                                  {254, "0000000015050"},
                                                  {267, "0000000000000"}}),
                                      trailer400});
    for (const auto banco : {cobBancoob, cobCooperativaSicoob}) {
        Exemplo b(banco);
        b.LerRetorno(texto);
        ASSERT_EQ(b.ListadeBoletos.size(), 1u);
        const TBrTitulo &t = b.ListadeBoletos[0];
        EXPECT_EQ(t.NossoNumero().toInt(), 142);
        EXPECT_EQ(t.ValorRecebido, Money::fromCents(15050));
        EXPECT_EQ(t.ValorDespesaCobranca, Money::fromCents(250));
        EXPECT_FALSE(t.DataCredito.isValid());
        EXPECT_EQ(t.OcorrenciaOriginal.CodigoBanco, "06");
        EXPECT_EQ(t.OcorrenciaOriginal.Descricao(), banco == cobBancoob ? "06-LIQUIDAÇÃO NORMAL" : "Liquidação Normal");
    }
    Exemplo semCodigo(cobCooperativaSicoob);
    semCodigo.LerRetorno(QByteArray(texto).replace(402 + 109 - 1, 2, "  "));
    EXPECT_EQ(semCodigo.ListadeBoletos[0].OcorrenciaOriginal.Descricao(), "Sem Codigo do comando movimento");

    // The cooperatives' files settle invoices by themselves: somebody else's, or one with a broken amount, does
    // nothing.
    Exemplo outro(cobCooperativaSicoob);
    outro.Cedente.CodigoCedente = "7654321";
    EXPECT_EQ(erro([&] { outro.LerRetorno(texto); }),
              "O arquivo é do código de cedente 1234567, e o convênio tem o 7654321");
    Exemplo b(cobCooperativaSicoob);
    const std::pair<int, QByteArray> danos[] = {
        {254, "00000 0015050"}, {254, QByteArray(13, ' ')}, {111, "311325"}, {109, "X6"}};
    for (const auto &[onde, dano] : danos) {
        const QByteArray ruim = QByteArray(texto).replace(402 + onde - 1, dano.size(), dano);
        EXPECT_NE(erro([&] { b.LerRetorno(ruim); }), "") << dano.toStdString();
    }
}

// ---- CNAB 240 -----------------------------------------------------------------------------------------------------

const QByteArray trailers240 = linha(240, {{1, "75600015"}}) + "\r\n" + linha(240, {{1, "75699999"}});

QByteArray cabecalhos240(const char *banco, const char *conta = "0000000987654")
{
    return linha(240, {{1, banco},
                       {4, "00000"},
                       {18, "211222333000181"},
                       {33, "001234567"},
                       {53, "030695"},
                       {59, conta},
                       {143, "215052025"},
                       {158, "000012"}})
           + "\r\n" + linha(240, {{1, banco}, {4, "00011T01"}, {18, "2011222333000181"}, {200, "16052025"}});
}

TEST(Retorno, Sicoob240)
{
    Exemplo b(cobBancoob);
    b.LerRetorno(arquivo(
        {cabecalhos240("756"), linha(240, {{8, "3"}, {14, "U"}, {78, "000000000099999"}}), // belongs to nobody
         linha(240, {{8, "3"},
                     {14, "T"},
                     {16, "06"},
                     {38, "000000142301014"},
                     {58, "1"},
                     {74, "10052025"},
                     {82, "000000000015050"},
                     {133, "2060746948000112"},
                     {149, "MOVEIS DO VALE"},
                     {214, "0600000000"}}),
         linha(240, {{8, "3"}, {14, "U"}, {78, "000000000015050"}, {93, "000000000014900"}, {138, "1405202516052025"}}),
         linha(240, {{8, "3"}, {14, "T"}, {16, "03"}, {40, "0000143"}, {58, "1"}, {214, "08A4      "}}),
         linha(240, {{8, "3"}, {14, "W"}, {16, "28"}, {29, "04"}}), trailers240}));
    ASSERT_EQ(b.ListadeBoletos.size(), 2u);
    const TBrTitulo &pago = b.ListadeBoletos[0], &recusado = b.ListadeBoletos[1];
    EXPECT_EQ(pago.NossoNumero(), "0000142");
    EXPECT_EQ(pago.ValorPago, Money::fromCents(15050));
    EXPECT_EQ(pago.ValorRecebido, Money::fromCents(14900));
    EXPECT_EQ(pago.DataCredito, QDate(2025, 5, 16));
    EXPECT_EQ(pago.CodigoLiquidacao, "06");
    EXPECT_EQ(pago.Sacado.CNPJCPF, "60746948000112");
    EXPECT_EQ(pago.DescricaoMotivoRejeicaoComando, QStringList("Por Meio Eletrônico"));
    EXPECT_EQ(recusado.MotivoRejeicaoComando, QStringList({"08", "A4", "04"}));
    EXPECT_EQ(recusado.DescricaoMotivoRejeicaoComando,
              QStringList({"Nosso Número Inválido", "Pagador DDA", "Tarifa de Protesto"}));
    EXPECT_EQ(b.DataCreditoLanc, QDate(2025, 5, 16));

    EXPECT_EQ(erro([&] { b.LerRetorno(arquivo({cabecalhos240("756", "0000000111110"), trailers240})); }),
              "Conta do arquivo inválida: 000000011111. No convênio está 0000000987654");
    b.LeCedenteRetorno = true;
    b.LerRetorno(arquivo({cabecalhos240("756", "0000000111110"), trailers240}));
    EXPECT_EQ(b.Cedente.Conta(), "000000011111");
}

TEST(Retorno, BancoDoBrasil240)
{
    const struct
    {
        const char *convenio, *campo, *numero;
    } casos[] = {{"1234567", "12345670000000142   ", "0000000142"},
                 {"123456", "123456001428        ", "00000000142"},
                 {"1234", "123400001428        ", "0000142"},
                 {"123456", "12345678901234567   ", "12345678901234567"}}; // a number of the payee's own
    for (const auto &caso : casos) {
        SCOPED_TRACE(caso.campo);
        Exemplo b(cobBancoDoBrasil);
        b.Cedente.Convenio = caso.convenio;
        b.LerRetorno(arquivo({cabecalhos240("001"),
                              linha(240, {{8, "3"}, {14, "T"}, {16, "09"}, {38, caso.campo}, {58, "7"}, {214, "14"}}),
                              trailers240}));
        ASSERT_EQ(b.ListadeBoletos.size(), 1u);
        EXPECT_EQ(b.ListadeBoletos[0].NossoNumero(), caso.numero);
        EXPECT_EQ(b.ListadeBoletos[0].DescricaoMotivoRejeicaoComando, QStringList("14-Protestado"));
    }
}

TEST(Retorno, Caixa)
{
    Exemplo b(cobCaixaEconomica);
    b.LerRetorno(arquivo(
        {linha(400, {{1, "02RETORNO"}, {27, "3069123456"}, {77, "104"}, {390, "00012"}}),
         linha(400,
               {{1, "1"}, {57, "14000000000000142"}, {80, "08"}, {109, "99"}, {189, "0041021605250"}, {294, "160525"}}),
         trailer400}));
    ASSERT_EQ(b.ListadeBoletos.size(), 1u);
    EXPECT_EQ(b.ListadeBoletos[0].ValorOutrasDespesas, Money()); // those positions tell how it was paid
    EXPECT_EQ(b.ListadeBoletos[0].Carteira(), "RG");
    EXPECT_EQ(b.ListadeBoletos[0].NossoNumero(), "000000000000142");
    EXPECT_EQ(b.ListadeBoletos[0].DataCredito, QDate(2025, 5, 16));
    EXPECT_EQ(b.ListadeBoletos[0].MotivoRejeicaoComando, QStringList("8"));

    b.LerRetorno(arquivo(
        {linha(240, {{1, "10400000"}, {18, "2"}, {53, "03069"}, {59, "1234560000000"}, {143, "2"}, {158, "000012040"}}),
         linha(240, {{1, "10400011T01"}, {18, "2011222333000181"}, {192, "1505202516052025"}}),
         linha(240,
               {{8, "3"}, {14, "T"}, {16, "06"}, {40, "14000000000000142"}, {97, "000"}, {133, "2"}, {214, "0302"}}),
         linha(240, {{8, "3"}, {14, "U"}, {78, "000000000015050"}}), trailers240}));
    ASSERT_EQ(b.ListadeBoletos.size(), 1u);
    const TBrTitulo &t = b.ListadeBoletos[0];
    EXPECT_EQ(t.CodigoLiquidacaoDescricao, QString("Agências CAIXA"));
    EXPECT_EQ(t.Liquidacao.FormaPagto, "Cheque");
    EXPECT_EQ(t.Liquidacao.Banco, 104);
    EXPECT_EQ(t.ValorPago, Money::fromCents(15050));
    EXPECT_EQ(b.DataArquivo, QDate(2025, 5, 15));

    b.Cedente.CodigoCedente = "654321";
    EXPECT_NE(erro([&] {
                  b.LerRetorno(arquivo({linha(400, {{1, "02RETORNO"}, {27, "3069123456"}, {77, "104"}}), trailer400}));
              }).find("não correspondem aos dados do cedente"),
              std::string::npos);
}

TEST(Retorno, Itau)
{
    Exemplo b(cobItau);
    const QByteArray cabecalho =
        linha(400, {{1, "02RETORNO"}, {27, "3069"}, {33, "987654"}, {77, "341"}, {95, "150525"}, {109, "00012160525"}});
    b.LerRetorno(
        arquivo({cabecalho,
                 linha(400, {{1, "10211222333000181"},
                             {63, "00000142"},
                             {83, "109"},
                             {109, "16140525"},
                             {174, "08"},
                             {378, "00030005"},
                             {393, "BL"}}),
                 linha(400, {{1, "1"}, {63, "00000143"}, {83, "109"}, {109, "25140525"}, {302, "1339"}}), trailer400}));
    ASSERT_EQ(b.ListadeBoletos.size(), 2u);
    EXPECT_EQ(b.ListadeBoletos[0].MotivoRejeicaoComando, QStringList({"03", "05"}));
    EXPECT_EQ(b.ListadeBoletos[0].CodigoLiquidacaoDescricao, QString("ITAÚ BANKLINE"));
    EXPECT_EQ(b.ListadeBoletos[0].EspecieDoc, "DS");
    EXPECT_EQ(b.ListadeBoletos[1].DescricaoMotivoRejeicaoComando, QStringList(QString("NÃO RECEBEU A MERCADORIA")));
    EXPECT_EQ(b.DataCreditoLanc, QDate(2025, 5, 16));

    b.Cedente.setCNPJCPF("60746948000112");
    EXPECT_EQ(erro([&] { b.LerRetorno(arquivo({cabecalho, linha(400, {{1, "10211222333000181"}}), trailer400})); }),
              "CNPJ/CPF: 11222333000181 do arquivo não corresponde aos dados do cedente");
}

TEST(Retorno, Santander)
{
    Exemplo b(cobSantander);
    b.LerRetorno(arquivo({linha(400, {{1, "02RETORNO"}, {77, "353"}, {95, "150525"}}), // its older number
                          linha(400, {{1, "10211222333000181306900009876"},
                                      {63, "0000142"},
                                      {108, "5"},
                                      {109, "03"},
                                      {135, "01012   034"},
                                      {202, "0000000000150"},
                                      {267, "0000000000050"},
                                      {294, "N"},
                                      {384, "54"}}),
                          trailer400}));
    ASSERT_EQ(b.ListadeBoletos.size(), 1u);
    EXPECT_EQ(b.ListadeBoletos[0].ValorMoraJuros, Money(2));
    EXPECT_EQ(b.ListadeBoletos[0].MotivoRejeicaoComando, QStringList({"012", "034"}));
    EXPECT_EQ(b.ListadeBoletos[0].DescricaoMotivoRejeicaoComando[0], "012-VALOR DO TITULO EM OUTRA UNIDADE");
    b.LerRetorno(arquivo({linha(400, {{1, "02RETORNO"}, {77, "033"}}), // an account of eight digits
                          linha(400, {{1, "10211222333000181306900098765"}, {63, "0000142"}}), trailer400}));

    b.LerRetorno(arquivo({linha(240, {{1, "03300000"}, {17, "2011222333000181"}, {33, "306950000987654"}, {143, "2"}}),
                          linha(240, {{8, "3"},
                                      {14, "T"},
                                      {16, "26"},
                                      {41, "0000000001426"},
                                      {54, "5"},
                                      {70, "10052025"},
                                      {78, "000000000015050"},
                                      {128, "2060746948000112"},
                                      {209, "0100000000"}}),
                          linha(240, {{8, "3"}, {14, "U"}, {93, "000000000014900"}}), trailers240}));
    ASSERT_EQ(b.ListadeBoletos.size(), 1u);
    EXPECT_EQ(b.ListadeBoletos[0].NossoNumero(), "000000000142"); // as it was sent
    EXPECT_EQ(b.ListadeBoletos[0].OcorrenciaOriginal.Tipo, toRetornoInstrucaoRejeitada);
    EXPECT_EQ(b.ListadeBoletos[0].MotivoRejeicaoComando, QStringList("01"));
    EXPECT_EQ(b.ListadeBoletos[0].ValorRecebido, Money(149));
}

TEST(Retorno, Bradesco)
{
    Exemplo b(cobBradesco);
    const QByteArray cabecalho =
        linha(400, {{1, "02RETORNO"}, {27, "00000000000001234567"}, {77, "237"}, {109, "00012"}});
    const QByteArray dele = "102112223330001810000009030690098765";
    b.LerRetorno(arquivo({cabecalho,
                          linha(400, {{1, dele}, {37, "4"}, {71, "00000000142"}, {109, "06"}, {254, "0000000015050"}}),
                          linha(400, {{1, dele}, {71, "00000000143"}, {109, "12"}}),
                          linha(400, {{1, dele}, {71, "00000000144"}, {109, "19"}, {295, "D"}}), trailer400}));
    ASSERT_EQ(b.ListadeBoletos.size(), 3u);
    EXPECT_EQ(b.ListadeBoletos[0].ValorPago, Money::fromCents(15050));
    EXPECT_EQ(b.ListadeBoletos[0].Carteira(), "09");
    EXPECT_EQ(b.ListadeBoletos[0].MotivoRejeicaoComando, QStringList("00"));
    EXPECT_NE(b.ListadeBoletos[0].DescricaoMotivoRejeicaoComando, QStringList("Sem Motivo"));
    EXPECT_EQ(b.ListadeBoletos[1].DescricaoMotivoRejeicaoComando, QStringList("Sem Motivo"));
    EXPECT_EQ(b.ListadeBoletos[2].DescricaoMotivoRejeicaoComando, QStringList("D - Desprezado"));

    b.Cedente.CodigoCedente = "7654321";
    EXPECT_EQ(erro([&] { b.LerRetorno(arquivo({cabecalho, linha(400, {{1, dele}}), trailer400})); }),
              "Código da empresa do arquivo inválido");
}

// ---- What is no return file ---------------------------------------------------------------------------------------

TEST(Retorno, SoLeRetornosInteirosDoBanco)
{
    const QByteArray titulo = linha(400, {{1, "1"}, {63, "00000000142"}, {86, "001"}, {109, "06"}});
    const QByteArray bom = arquivo({cabecalhoSicoob(), titulo, trailer400});
    QByteArray remessa = bom;
    remessa.replace(0, 9, "01REMESSA");
    QByteArray remessa240 = arquivo({cabecalhos240("756"), trailers240});
    remessa240[142] = '1';
    QByteArray bradesco = bom;
    bradesco.replace(76, 3, "237");
    const std::pair<QByteArray, const char *> casos[] = {
        {"", "está vazio."},
        {"\r\n\r\n", "está vazio."},
        {linha(401, {{1, "02RETORNO"}, {401, "1"}}), "Não é um arquivo de retorno de cobrança CNAB 240 ou CNAB 400"},
        {remessa, "Não é um arquivo de retorno de cobrança com leiaute CNAB 400"},
        {remessa240, "Não é um arquivo de retorno de cobrança com leiaute CNAB 240"},
        {bom.left(402), "incompleto"},
        {bom.left(402 * 2), "incompleto"},
        {bom.left(402 * 2 - 100), "incompleto"},
        {bradesco, "O arquivo de retorno é de outro banco que o do cedente"},
        {arquivo({cabecalhoSicoob(), QByteArray(titulo).replace(253, 13, "00000001500  "), trailer400}),
         "Valor inválido"}};
    Exemplo b(cobBancoob);
    for (const auto &[conteudo, mensagem] : casos) {
        const std::string dita = erro([&, conteudo = conteudo] { b.LerRetorno(conteudo); });
        EXPECT_NE(dita.find(mensagem), std::string::npos) << dita;
    }

    // With the payee to be taken from the file, another bank's is read by that bank.
    b.LeCedenteRetorno = true;
    b.LerRetorno(arquivo({cabecalhoBB("000000", "1234567"), linha(400, pagamento), trailer400}));
    EXPECT_EQ(b.Banco.TipoCobranca(), cobBancoDoBrasil);
    EXPECT_EQ(b.ListadeBoletos[0].NossoNumero(), "0000000142");
}

TEST(Retorno, DoArquivo)
{
    const QTemporaryDir pasta;
    Paths::setProgramFolder(pasta.path());
    Exemplo b(cobBancoob);
    EXPECT_EQ(erro([&] { b.LerRetorno(); }), "NomeArqRetorno deve ser informado.");
    b.DirArqRetorno = "C:\\Retornos\\";
    b.NomeArqRetorno = "dia.ret";
    EXPECT_NE(erro([&] { b.LerRetorno(); }).find("Arquivo não encontrado:"), std::string::npos);

    QDir(pasta.path()).mkdir("retornos");
    QFile arquivo(pasta.filePath("retornos/DIA.RET")); // CR only, and the mark of old programs at the end
    ASSERT_TRUE(arquivo.open(QIODevice::WriteOnly));
    arquivo.write(cabecalhoSicoob() + "\r" + linha(400, {{1, "1"}, {63, "00000000142"}, {86, "001"}, {109, "02"}})
                  + "\r" + trailer400 + "\r\x1a");
    arquivo.close();
    b.LerRetorno();
    ASSERT_EQ(b.ListadeBoletos.size(), 1u);
    EXPECT_EQ(b.ListadeBoletos[0].OcorrenciaOriginal.Descricao(), QString("02-CONFIRMAÇÃO ENTRADA TÍTULO"));
}

} // namespace
