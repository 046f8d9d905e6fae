// A payee and his titles to try the banks on, and lines as banks send them.
#pragma once

#include "boleto/BrBoleto.h"

#include <QBuffer>
#include <gtest/gtest.h>

QT_BEGIN_NAMESPACE
inline void PrintTo(const QString &texto, std::ostream *o) { *o << '"' << texto.toStdString() << '"'; }
QT_END_NAMESPACE

namespace Boleto {

// A carteira that the bank has.
inline QString carteiraDe(TBrTipoCobranca banco)
{
    switch (banco) {
    case cobBancoDoBrasil: case cobBancoDoBrasilAPI: return "17";
    case cobCaixaEconomica: return "RG";
    case cobItau: return "109";
    case cobSantander: return "101";
    case cobBradesco: return "09";
    default: return "1";
    }
}

struct Exemplo : TBrBoleto
{
    explicit Exemplo(TBrTipoCobranca banco, TBrLayoutRemessa layout = c400) : carteira(carteiraDe(banco))
    {
        Banco.setTipoCobranca(banco);
        LayoutRemessa = layout;
        Cedente.Nome = "TRANSPORTES SERRA LTDA";
        Cedente.setCNPJCPF("11222333000181");
        Cedente.setAgencia("3069");
        Cedente.AgenciaDigito = "5";
        Cedente.setConta("98765");
        Cedente.ContaDigito = "4";
        Cedente.Convenio = "1234567";
        Cedente.CodigoCedente = banco == cobCaixaEconomica ? "123456" : "1234567";
        Cedente.Modalidade = "01";
        Cedente.CodigoTransmissao = "3069012345";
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

    QStringList remessa() const
    {
        QBuffer saida;
        saida.open(QIODevice::WriteOnly);
        GerarRemessaStream(7, saida);
        const QString texto = QString::fromLatin1(saida.data());
        EXPECT_TRUE(texto.endsWith("\r\n"));
        return texto.chopped(2).split("\r\n");
    }

    QString carteira;
};

inline QString campo(const QString &linha, int inicio, int largura) { return linha.mid(inicio - 1, largura); }

// A line of blanks with these texts in it.
inline QByteArray linha(int largura, std::initializer_list<std::pair<int, QByteArray>> campos)
{
    QByteArray texto(largura, ' ');
    for (const auto &[inicio, conteudo] : campos) texto.replace(inicio - 1, conteudo.size(), conteudo);
    return texto;
}

inline std::string erro(auto acao)
{
    try {
        acao();
    } catch (const EBrBoletoException &e) {
        return e.what();
    }
    return "";
}

} // namespace Boleto
