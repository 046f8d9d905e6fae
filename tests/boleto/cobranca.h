// A payee and his titles, for each bank. The benchmark uses them too.
#pragma once

#include "boleto/BrBoleto.h"

#include <QBuffer>

namespace Boleto {

// Every bank, with a carteira that it has and the payee's numbers in its widths.
struct Contrato
{
    TBrTipoCobranca banco;
    int numero;
    const char *carteira = "1", *agencia = "3069", *convenio = "1234567", *codigo = "1234567";
};

inline constexpr Contrato contratos[] = {{cobBancoDoBrasil, 1, "17"},
                                         {cobBancoDoBrasilAPI, 1, "17"},
                                         {cobCaixaEconomica, 104, "RG", "3069", "1234567", "123456"},
                                         {cobItau, 341, "109"},
                                         {cobSantander, 33, "101"},
                                         {cobBradesco, 237, "09"},
                                         {cobHSBC, 399, "CSB", "3069", "12345"},
                                         {cobBancoSafra, 422},
                                         {cobBanrisul, 41, "1", "3069", "1234567", "123456789"},
                                         {cobBanestes, 21, "11", "69"},
                                         {cobBancoABCBrasil, 246},
                                         {cobBanese, 47, "1", "69"},
                                         {cobBancoDaAmazonia, 3, "2", "69", "1234"},
                                         {cobBancoDoNordeste, 4},
                                         {cobBancoMercantil, 389},
                                         {cobBancoPine, 643, "110"},
                                         {cobBicBanco, 237, "09", "3069", "1234567", "123"},
                                         {cobDaycoval, 707, "121"},
                                         {cobBRB, 70, "1", "69"},
                                         {cobCitiBank, 745, "100"},
                                         {cobBancoob, 756},
                                         {cobBancoCECRED, 85, "1", "3069", "123456"},
                                         {cobSicred, 748, "1", "3069", "1234567", "12345"},
                                         {cobUniprime, 99, "09"},
                                         {cobUniprimeNortePR, 84, "09"},
                                         {cobUnicredRS, 91, "09"},
                                         {cobUnicredES, 136, "21"},
                                         {cobCrediSIS, 97, "18", "3069", "456789"},
                                         {cobCooperativaSicoob, 756},
                                         {cobCooperativaDiviCred, 756}};

inline Contrato contratoCom(TBrTipoCobranca banco)
{
    for (const Contrato &contrato : contratos)
        if (contrato.banco == banco) return contrato;
    return {banco, 0};
}

struct Exemplo : TBrBoleto
{
    explicit Exemplo(TBrTipoCobranca banco, TBrLayoutRemessa layout = c400)
    {
        const Contrato contrato = contratoCom(banco);
        carteira = contrato.carteira;
        Banco.setTipoCobranca(banco);
        LayoutRemessa = layout;
        Cedente.Nome = "TRANSPORTES SERRA LTDA";
        Cedente.setCNPJCPF("11222333000181");
        Cedente.setAgencia(contrato.agencia);
        Cedente.AgenciaDigito = "5";
        Cedente.setConta("98765");
        Cedente.ContaDigito = "4";
        Cedente.Convenio = contrato.convenio;
        Cedente.CodigoCedente = contrato.codigo;
        Cedente.Modalidade = "01";
        Cedente.CodigoTransmissao = "3069012345";
        Cedente.Operacao = "7654321";
    }

    TBrTitulo &titulo(int numero = 1, Money valor = 100, QDate vencimento = {2025, 3, 15})
    {
        TBrTitulo &t = CriarTituloNaLista();
        t.setCarteira(carteira);
        t.setNossoNumero(QString::number(numero));
        t.NumeroDocumento = QString::number(numero);
        t.SeuNumero = QString("%1/1").arg(numero);
        t.setVencimento(vencimento);
        t.DataDocumento = vencimento.addDays(-30);
        t.setValorDocumento(valor);
        t.Sacado.Pessoa = pJuridica;
        t.Sacado.CNPJCPF = "60746948000112";
        t.Sacado.NomeSacado = "MOVEIS DO VALE SA";
        t.Sacado.Logradouro = "RUA DAS FLORES";
        t.Sacado.CEP = "35500010";
        t.Sacado.UF = "MG";
        return t;
    }

    QStringList remessa(int numero = 7) const
    {
        QBuffer saida;
        saida.open(QIODevice::WriteOnly);
        GerarRemessaStream(numero, saida);
        return QString::fromLatin1(saida.data()).chopped(2).split("\r\n");
    }

    QString carteira;
};

} // namespace Boleto
