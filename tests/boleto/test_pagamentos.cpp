// Invoice 142 was paid, as each bank tells it: the number comes back as it was sent, and only in our own file.
#include "exemplo.h"

using namespace Boleto;

namespace {

using Campos = std::vector<std::pair<int, QByteArray>>;

QByteArray com(QByteArray linha, const Campos &campos)
{
    for (const auto &[inicio, conteudo] : campos) linha.replace(inicio - 1, conteudo.size(), conteudo);
    return linha;
}

struct Pagamento
{
    TBrTipoCobranca banco;
    TBrLayoutRemessa layout;
    Campos cabecalho, titulo; // besides what all have
};

const QByteArray codigo = "00000000000001234567", conta = "30690098765";

const Pagamento pagamentos[] = {
    {cobBancoDoBrasil, c400, {{27, "3069500098765"}}, {{1, "7"}, {64, "12345670000000142"}, {107, "17"}}},
    {cobBancoDoBrasil, c240, {}, {{38, "12345670000000142"}}},
    {cobCaixaEconomica, c400, {{27, "3069123456"}}, {{57, "14000000000000142"}, {109, "21"}}},
    {cobCaixaEconomica, c240, {{59, "1234560000000"}, {164, "040"}}, {{40, "14000000000000142"}}},
    {cobItau, c400, {{27, "306900987654"}}, {{63, "00000142"}}},
    {cobItau, c240, {}, {{38, "10900000142"}}},
    {cobSantander, c400, {}, {{18, "306900098765"}, {63, "00001425"}}},
    {cobSantander, c240, {{17, "2011222333000181306950000987654"}}, {{41, "0000000001426"}}},
    {cobBradesco, c400, {{27, codigo}}, {{26, conta}, {71, "00000000142P"}}},
    {cobBradesco, c240, {}, {{38, "0090000000000000142P"}}},
    {cobHSBC, c400, {{28, "3069"}, {38, "98765"}, {109, "00001234567"}}, {{108, "1"}, {127, "12345001428"}}},
    {cobHSBC, c400, {{12, "COBRANCA CNR"}, {28, "3069"}, {38, "98765"}, {109, "00001234567"}}, {{63, "0000000000142"}}},
    {cobHSBC, c400, {{28, "3069"}, {38, "98765"}, {109, "00001234567"}}, {{108, "1"}, {127, "00000142545"}}},
    {cobHSBC, c240, {{59, "0000001234567"}}, {{38, "12345001428"}}},
    {cobBancoSafra, c400, {{27, "00000001234567"}}, {{18, "0306900098765"}, {63, "000000142"}}},
    {cobBancoSafra, c240, {}, {{38, "000000142"}}},
    {cobBanrisul, c400, {{27, "3069123456789"}}, {{63, "0000014283"}}},
    {cobBanrisul,
     c400,
     {{27, "3069123456789"}},
     {{63, "0000014283"}, {189, "0000000000000"}, {202, "TEXTO QUALQUER COISA"}}},
    {cobBanrisul, c240, {}, {{38, "0000014283"}}},
    {cobBanestes, c400, {{27, "00000987654"}}, {{63, "0000014291"}}},
    {cobBanestes, c240, {}, {{38, "0000014291"}}},
    {cobBancoABCBrasil, c240, {}, {{47, "00000001425"}}},
    {cobBanese, c400, {{27, "00000098765"}}, {{63, "0000014250"}}},
    {cobBanese, c240, {{53, "00069"}}, {{38, "00000000000000000142"}}},
    {cobBancoDaAmazonia, c400, {{27, "0069500098765"}}, {{63, "00000000142"}, {107, "02"}}},
    {cobBancoDaAmazonia, c240, {}, {{38, "1420"}, {58, "2"}}},
    {cobBancoDoNordeste, c400, {{27, "3069000098765"}}, {{63, "00001425"}}},
    {cobBancoMercantil, c400, {{27, codigo}}, {{26, "30690000098765"}, {63, "306922010001425"}}},
    {cobBancoPine, c400, {{27, "1234567"}}, {{63, "00000001425"}}},
    {cobBicBanco, c400, {{27, "123"}}, {{26, conta}, {71, "01123000142P"}}},
    {cobBicBanco, c400, {{27, "123"}}, {{26, conta}, {71, "0001425"}}},
    {cobDaycoval, c400, {{27, codigo}}, {{63, "00000001425"}}},
    {cobBRB, c400, {}, {{71, "100014207045"}, {153, "    "}, {254, "    0000000015050"}}},
    {cobCitiBank, c240, {}, {{38, "000000001425"}}},
    {cobBancoob, c240, {}, {{38, "000000142301014"}}},
    {cobBancoCECRED, c400, {{27, "3069500098765"}}, {{1, "7"}, {64, "00987654000000142"}, {306, "0000000015050"}}},
    {cobBancoCECRED, c240, {}, {{38, "00987654000000142"}}},
    {cobSicred, c400, {{27, "1234511222333000181"}}, {{14, "A"}, {48, "252001427"}}},
    {cobSicred, c240, {{33, "12345"}}, {{38, "252001427"}}},
    {cobUniprime, c400, {{27, codigo}}, {{26, conta}, {71, "00000000142P"}}},
    {cobUniprime, c240, {}, {{38, "00000000142"}}},
    {cobUniprimeNortePR, c400, {{27, codigo}}, {{26, conta}, {71, "00000000142P"}}},
    {cobUnicredRS, c400, {{27, codigo}}, {{26, "3069000000098765"}, {71, "0000000142"}}},
    {cobUnicredRS, c400, {{27, codigo}}, {{26, "3069000000098765"}, {68, "000000000001425"}}},
    {cobUnicredRS, c240, {}, {{38, "00000001425"}}},
    {cobUnicredES,
     c400,
     {{108, "00000001234567"}},
     {{18, "3069500098765"}, {46, "00000000000001425"}, {306, "0000000015050"}}},
    {cobUnicredES, c240, {}, {{39, "0000000000000001425"}}},
    {cobCrediSIS, c400, {{27, "3069500098765"}}, {{63, "45678900142"}}},
    {cobCooperativaSicoob,
     c400,
     {{32, "001234567"}},
     {{63, "00000000142"}, {153, "0000000015050"}, {182, "0000000"}, {241, "0000000000000"}, {267, "0000000000000"}}},
    {cobCrediSIS, c240, {}, {{38, "09763069456789000142"}}}};

QByteArray retorno(const Pagamento &p)
{
    const QByteArray banco = QByteArray::number(contratoCom(p.banco).numero).rightJustified(3, '0');
    if (p.layout == c400)
        return arquivo(
            {com(linha(400, {{1, "02RETORNO"}, {77, banco}}), p.cabecalho),
             com(linha(400, {{1, "10211222333000181"}, {109, "06"}, {254, "0000000015050"}, {395, "000002"}}),
                 p.titulo),
             linha(400, {{1, "9"}})});
    return arquivo(
        {com(linha(240, {{1, banco}, {4, "00000"}, {18, "211222333000181"}, {53, "0306950000000987654"}, {143, "2"}}),
             p.cabecalho),
         linha(240, {{1, banco}, {4, "00011T01"}, {18, "2011222333000181"}, {54, "0306950000000987654"}}),
         com(linha(240, {{8, "3"}, {14, "T"}, {16, "06"}, {58, "1"}}), p.titulo),
         linha(240, {{8, "3"}, {14, "U"}, {78, "000000000015050000000000015050"}}), linha(240, {{8, "5"}}),
         linha(240, {{8, "9"}})});
}

QByteArray retorno(TBrTipoCobranca banco, TBrLayoutRemessa layout, const Campos &mais = {})
{
    Pagamento p = *std::find_if(std::begin(pagamentos), std::end(pagamentos),
                                [&](const Pagamento &p) { return p.banco == banco && p.layout == layout; });
    p.titulo.insert(p.titulo.end(), mais.begin(), mais.end());
    return retorno(p);
}

TEST(Pagamento, VoltaComONumeroQueFoi)
{
    for (const Pagamento &p : pagamentos) {
        Exemplo b(p.banco);
        SCOPED_TRACE(b.Banco->Nome.toStdString() + (p.layout == c240 ? " 240" : " 400"));
        EXPECT_EQ(erro([&] { b.LerRetorno(retorno(p)); }), "");
        EXPECT_EQ(b.ListadeBoletos.size(), 1u);
        for (const TBrTitulo &t : b.ListadeBoletos) {
            EXPECT_EQ(t.NossoNumero().toLongLong(), 142);
            EXPECT_EQ(t.ValorRecebido, Money::fromCents(15050));
            const bool semCodigos = p.banco == cobBancoMercantil || p.banco == cobCitiBank;
            EXPECT_EQ(t.OcorrenciaOriginal.Tipo, semCodigos ? toRetornoOutrasOcorrencias : toRetornoLiquidado);
        }
    }
}

TEST(Pagamento, DeOutroCedenteERecusado)
{
    for (const Pagamento &p : pagamentos) {
        if (p.banco == cobBRB) continue; // its files don't say whose they are
        Exemplo b(p.banco);
        b.Cedente.setCNPJCPF("60746948000112");
        b.Cedente.setConta("11111");
        b.Cedente.CodigoCedente = b.Cedente.Convenio = "222";
        EXPECT_NE(erro([&] { b.LerRetorno(retorno(p)); }), "") << b.Banco->Nome.toStdString() << " " << p.layout;
    }
}

TEST(Pagamento, ComONumeroCompletoParaQuemOPede)
{
    Exemplo b(cobSicred);
    b.LerNossoNumeroCompleto = true;
    b.LerRetorno(retorno(cobSicred, c240));
    EXPECT_EQ(b.ListadeBoletos[0].NossoNumero(), "252001427");
    EXPECT_EQ(b.titulo(1).NossoNumero(), "00001"); // and the bank's width is what it was
}

TEST(Pagamento, MotivosDeCadaBanco)
{
    const struct
    {
        TBrTipoCobranca banco;
        TBrLayoutRemessa layout;
        Campos campos;
        QStringList codigos, textos;
    } casos[] = {
        {cobBancoSafra, c400, {{105, "007"}, {109, "03"}}, {"007"}, {"007-CEP NÃO CORRESPONDE UF"}},
        {cobBanrisul, c400, {{109, "03"}, {383, "01"}}, {"01"}, {"01-Código do Banco inválido"}},
        {cobBanrisul, c400, {{383, "01"}}, {}, {}},
        {cobBanestes, c400, {{319, "01  06"}}, {"01", "00", "06", "00", "00"}, {"POR SALDO", "POR MEIO ELETRÔNICO"}},
        {cobBancoABCBrasil, c240, {{16, "15"}, {214, "AA00"}}, {"AA"}, {"AA - Outros Motivos"}},
        {cobBancoDoNordeste,
         c400,
         {{109, "51"}, {280, "1"}, {296, "1"}},
         {},
         {"01-Falta valor do IOC.", "17-Falta Valor do Título."}},
        {cobBancoDoNordeste, c400, {{296, "111125"}}, {}, {}}, // the date of the credit
        {cobBancoPine, c400, {{109, "03"}, {378, "1400000000"}}, {"14"}, {"14-Registro em duplicidade"}},
        {cobSicred,
         c400,
         {{319, "0000  X600"}},
         {"00", "X6"},
         {"00-Ocorrência aceita, liquidação normal", "X6-Pago com cheque - bloqueado 24 horas"}},
        {cobUnicredES, c400, {{319, "00000105"}}, {"00000105"}, {"105 - Nome do sacador incompleto ou incorreto"}},
        {cobUnicredES, c240, {{214, "A5"}}, {"A5"}, {"A5 - Título Liquidado"}},
        {cobUnicredES, c240, {{214, "00"}}, {"00"}, {"00 - Sem Complemento a informar"}},
        {cobUnicredES, c240, {{214, "000"}}, {"000"}, {""}}};
    for (const auto &caso : casos) {
        Exemplo b(caso.banco);
        b.LerRetorno(retorno(caso.banco, caso.layout, caso.campos));
        EXPECT_EQ(b.ListadeBoletos[0].MotivoRejeicaoComando.join(u'|'), caso.codigos.join(u'|'));
        EXPECT_EQ(b.ListadeBoletos[0].DescricaoMotivoRejeicaoComando.join(u'|'), caso.textos.join(u'|'));
    }
}

TEST(Pagamento, OQueSoUmBancoFaz)
{
    const auto lido = [](Exemplo &b, TBrLayoutRemessa layout, const Campos &campos) -> const TBrTitulo & {
        b.LerRetorno(retorno(b.Banco.TipoCobranca(), layout, campos));
        return b.ListadeBoletos.at(0);
    };
    Exemplo banestes(cobBanestes), pine(cobBancoPine), banrisul(cobBanrisul), sicredi(cobSicred);
    EXPECT_EQ(lido(banestes, c400, {{176, "0000000000250"}}).ValorRecebido, Money(148));
    EXPECT_EQ(lido(banestes, c400, {{174, "31"}}).EspecieDoc, "DS");
    EXPECT_EQ(lido(pine, c400, {{267, "0000000000050"}}).ValorRecebido, Money::fromCents(15050));
    EXPECT_EQ(lido(banrisul, c240, {{16, "AB"}}).OcorrenciaOriginal.Tipo, toRetornoEmTransito);
    EXPECT_EQ(lido(sicredi, c400, {{329, "20250516"}}).DataCredito, QDate(2025, 5, 16));

    sicredi.LeCedenteRetorno = true; // a person's document among the fourteen digits
    sicredi.LerRetorno(retorno(cobSicred, c400).replace(31, 14, "00012345678909"));
    EXPECT_EQ(sicredi.Cedente.CNPJCPF(), "123.456.789-09");
}

} // namespace
