#include "boleto/banks/bancos.h"

namespace Boleto {

namespace {

constexpr struct
{
    TBrTipoCobranca tipo;
    CriaBanco *cria;
} feitos[] = {
    {cobBancoDoBrasil, criaBancoBrasil},
    {cobBancoDoBrasilAPI, criaBancoBrasilAPI},
    {cobBancoDoBrasilWS, criaBancoBrasil},
    {cobBancoob, criaBancoob},
    {cobCaixaEconomica, criaCaixaEconomica},
    {cobBradesco, criaBancoBradesco},
    {cobItau, criaBancoItau},
    {cobSantander, criaBancoSantander},
    {cobHSBC, criaBancoHSBC},
    {cobBancoSafra, criaBancoSafra},
    {cobBanrisul, criaBanrisul},
    {cobBanestes, criaBancoBanestes},
    {cobBancoABCBrasil, criaBancoABCBrasil},
    {cobBanese, criaBancoBanese},
    {cobBancoDaAmazonia, criaBancoAmazonia},
    {cobBancoDoNordeste, criaBancoNordeste},
    {cobBancoMercantil, criaBancoMercantil},
    {cobBancoPine, criaBancoPine},
    {cobBicBanco, criaBancoBic},
    {cobDaycoval, criaBancoDaycoval},
    {cobBRB, criaBancoBRB},
    {cobCitiBank, criaBancoCitiBank},
    {cobBancoCECRED, criaBancoCecred},
    {cobSicred, criaBancoSicredi},
    {cobUniprime, criaUniprime},
    {cobUniprimeNortePR, criaUniprimeNortePR},
    {cobUnicredRS, criaBancoUnicredRS},
    {cobUnicredES, criaBancoUnicredES},
    {cobCrediSIS, criaBancoCredisis},
    {cobCooperativaSicoob, criaCooperativaSicoob},
    {cobCooperativaDiviCred, criaCooperativaDiviCred}};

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

} // namespace Boleto
