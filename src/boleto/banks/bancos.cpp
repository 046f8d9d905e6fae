#include "boleto/banks/bancos.h"

#include "boleto/BrBoleto.h"

namespace Boleto {

namespace {

constexpr struct
{
    short numero; // by which it is found; 0: by its type only
    TBrTipoCobranca tipo;
    CriaBanco *cria;
} feitos[] = {
    {1, cobBancoDoBrasil, criaBancoBrasil},
    {0, cobBancoDoBrasilAPI, criaBancoBrasilAPI},
    {0, cobBancoDoBrasilWS, criaBancoBrasil},
    {756, cobBancoob, criaBancoob},
    {104, cobCaixaEconomica, criaCaixaEconomica},
    {237, cobBradesco, criaBancoBradesco},
    {341, cobItau, criaBancoItau},
    {33, cobSantander, criaBancoSantander},
    {399, cobHSBC, criaBancoHSBC},
    {422, cobBancoSafra, criaBancoSafra},
    {41, cobBanrisul, criaBanrisul},
    {21, cobBanestes, criaBancoBanestes},
    {246, cobBancoABCBrasil, criaBancoABCBrasil},
    {47, cobBanese, criaBancoBanese},
    {3, cobBancoDaAmazonia, criaBancoAmazonia},
    {4, cobBancoDoNordeste, criaBancoNordeste},
    {389, cobBancoMercantil, criaBancoMercantil},
    {643, cobBancoPine, criaBancoPine},
    {0, cobBicBanco, criaBancoBic},
    {707, cobDaycoval, criaBancoDaycoval},
    {70, cobBRB, criaBancoBRB},
    {745, cobCitiBank, criaBancoCitiBank},
    {85, cobBancoCECRED, criaBancoCecred},
    {748, cobSicred, criaBancoSicredi},
    {99, cobUniprime, criaUniprime},
    {84, cobUniprimeNortePR, criaUniprimeNortePR},
    {91, cobUnicredRS, criaBancoUnicredRS},
    {136, cobUnicredES, criaBancoUnicredES},
    {97, cobCrediSIS, criaBancoCredisis},
    {0, cobCooperativaSicoob, criaCooperativaSicoob},
    {0, cobCooperativaDiviCred, criaCooperativaDiviCred}};

// Known by number and name only: their slips and files are refused.
constexpr struct
{
    TBrTipoCobranca tipo;
    short numero, digito;
    const char16_t *nome;
} outros[] = {
    {cobCaixaSicob, 104, 0, u"Caixa Economica Federal"},
    {cobBradescoSICOOB, 237, 2, u"Bradesco"},
    {cobSafraBradesco, 237, 2, u"Banco Safra"},
    {cobBancoDoBrasilSICOOB, 1, 9, u"Banco do Brasil"},
    {cobBancoCresolSCRS, 237, 2, u"Bradesco"},
    {cobBancoPineBradesco, 237, 0, u"Bradesco"},
    {cobUnicredSC, 237, 2, u"BRADESCO"},
    {cobBancoAlfa, 25, 2, u"BANCO ALFA S.A."},
    {cobBancoCresol, 133, 3, u"Cresol"},
    {cobMoneyPlus, 274, 7, u"MONEYPLUS"},
    {cobBancoC6, 336, 2, u"C6BANK"},
    {cobBancoRendimento, 633, 2, u"RENDIMENTO"},
    {cobBancoInter, 77, 9, u"INTER"},
    {cobBancoSofisaSantander, 33, 7, u"Banco Sofisa"},
    {cobBS2, 218, 6, u"Banco Bs2"},
    {cobPenseBankAPI, 1, 9, u"Pense Bank"},
    {cobBTGPactual, 208, 1, u"BTG Pactual"},
    {cobBancoOriginal, 212, 7, u"ORIGINAL"}};

} // namespace

std::unique_ptr<TBrBancoClass> criaBanco(TBrTipoCobranca tipo, TBrBoleto &boleto)
{
    for (const auto &banco : feitos)
        if (banco.tipo == tipo) return banco.cria(boleto);
    for (const auto &banco : outros)
        if (banco.tipo == tipo)
            return std::make_unique<TBrBancoClass>(
                boleto,
                DadosBanco{.Numero = banco.numero, .Digito = banco.digito, .Nome = QString::fromUtf16(banco.nome)});
    return std::make_unique<TBrBancoClass>(boleto);
}

TBrTipoCobranca BancoFeito(qint64 numero)
{
    for (const auto &banco : feitos)
        if (banco.numero == numero && numero != 0) return banco.tipo;
    return cobNenhum;
}

TBrTipoCobranca TBrBoleto::GetTipoCobranca(int NumeroBanco, const QString &Carteira)
{
    if (NumeroBanco == 643 && Carteira.toInt() == 9) return cobBancoPineBradesco;
    if (const TBrTipoCobranca feito = BancoFeito(NumeroBanco); feito != cobNenhum) return feito;
    if (NumeroBanco == 8 || NumeroBanco == 353) return cobSantander; // which has taken them over
    if (NumeroBanco == 637) return cobBancoSofisaSantander;
    for (const auto &banco : outros)
        if (banco.numero == NumeroBanco) return banco.tipo;
    throw EBrBoletoException(
        QStringLiteral("Erro ao configurar o tipo de cobrança.\r\nNúmero do banco inválido: %1").arg(NumeroBanco));
}

} // namespace Boleto
