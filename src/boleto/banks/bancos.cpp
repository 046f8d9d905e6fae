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
    {cobBancoMercantil, 389, 1, u"Banco Mercantil"},
    {cobSicred, 748, 10, u"Sicredi"},
    {cobBanrisul, 41, 8, u"Banrisul"},
    {cobBanestes, 21, 3, u"Banestes"},
    {cobHSBC, 399, 9, u"HSBC"},
    {cobBancoDoNordeste, 4, 3, u"Banco do Nordeste"},
    {cobBRB, 70, 1, u"BRB"},
    {cobBicBanco, 237, 2, u"Bradesco"},
    {cobBradescoSICOOB, 237, 2, u"Bradesco"},
    {cobBancoSafra, 422, 7, u"Banco Safra"},
    {cobSafraBradesco, 237, 2, u"Banco Safra"},
    {cobBancoCECRED, 85, 1, u"Banco Cecred"},
    {cobBancoDaAmazonia, 3, 5, u"Banco da Amazônia"},
    {cobBancoDoBrasilSICOOB, 1, 9, u"Banco do Brasil"},
    {cobUniprime, 99, 10, u"Uniprime"},
    {cobUnicredRS, 91, 4, u"UNICRED"},
    {cobBanese, 47, 7, u"Banese"},
    {cobCrediSIS, 97, 3, u"CrediSIS"},
    {cobUnicredES, 136, 8, u"UNICRED DO BRASIL"},
    {cobBancoCresolSCRS, 237, 2, u"Bradesco"},
    {cobCitiBank, 745, 5, u"CITIBANK"},
    {cobBancoABCBrasil, 246, 2, u"ABC Brasil"},
    {cobDaycoval, 707, 2, u"Banco Daycoval"},
    {cobUniprimeNortePR, 84, 1, u"Uniprime"},
    {cobBancoPine, 643, 2, u"Pine"},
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
