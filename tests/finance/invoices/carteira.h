// A carrier with two branches, three customers and an agreement with a bank, on 20 January 2024. ACME and BETA belong
// to a billing group whose due day is the 10th; GAMA to none.
#pragma once

#include "../../app/programa.h"
#include "base/clock.h"
#include "finance/invoices/Duplicata.h"

class Carteira : public Programa
{
protected:
    Clock::Fixed hoje{QDate(2024, 1, 20)};

    Carteira()
    {
        insere("FILIAL", {{"COD_FILIAL", 2},
                          {"CNPJ", "90710001000201"},
                          {"APELIDO", "SUL"},
                          {"RAZAO_SOCIAL", "SUL"},
                          {"STATUS", "T"}});
        insere("CONVENIO_COBRANCA", {{"COD_CONVENIO", 1},
                                     {"DESCRICAO", "COOPERATIVA"},
                                     {"STATUS", "T"},
                                     {"AGENCIA", "3069"},
                                     {"COD_CEDENTE", "123"},
                                     {"CARTEIRA", "1"},
                                     {"TIPO_CARTEIRA", "D"},
                                     {"GERA_REMESSA", "T"},
                                     {"PADRAO_ARQUIVO_REMESSA", "Remessa CNAB 240 Sicoob"}});
        insere("GRUPO_FATURAMENTO", {{"COD_GRUPO_FATURAMENTO", 1},
                                     {"DESCRICAO", "DIA 10"},
                                     {"DIA_VENCIMENTO", 10},
                                     {"COD_TIPO_COBRANCA_FATURAMENTO", 1},
                                     {"COD_CONVENIO_COBRANCA", 1}});
        for (const auto &[nome, cnpj] :
             {std::pair{"ACME", "11222333000181"}, {"BETA", "11444777000161"}, {"GAMA", "52998224725"}})
            insere("CLIENTE", {{"COD_CLIENTE", nome},
                               {"CNPJ", cnpj},
                               {"RAZAOSOCIAL", nome},
                               {"COD_GRUPO_FATURAMENTO", *nome == 'G' ? QVariant() : 1},
                               {"ENDERECO_COBRANCA_LOGRADOURO", "RUA A"},
                               {"ENDERECO_COBRANCA_NUMERO", "5"},
                               {"ENDERECO_COBRANCA_CIDADE", "ITU"},
                               {"ENDERECO_COBRANCA_CEP", "13300000"},
                               {"ENDERECO_COBRANCA_COD_UF", 35}});
    }

    // From ACME, who pays, to BETA.
    void ctrc(int numero, int valor, const QVariantMap &outras = {})
    {
        insere("CTRC",
               {{"CODIGO", numero},
                {"COD_FILIAL", 1},
                {"DATA_EMISSAO", QDate(2024, 1, 5)},
                {"VALOR_TOTAL", valor},
                {"COD_CLIENTE_ORIGEM", "ACME"},
                {"COD_CLIENTE_DESTINO", "BETA"},
                {"CIF_FOB", "C"},
                {"COD_PAGADOR", "ACME"}},
               outras);
    }
    // ACME's, over 1.000,00.
    void duplicata(int numero, const QVariantMap &outras = {})
    {
        const int filial = outras.value("COD_FILIAL", 1).toInt();
        insere("DUPLICATA",
               {{"COD_DUPLICATA", numero},
                {"COD_FILIAL", filial},
                {"COD_CLIENTE", "ACME"},
                {"SEU_NUMERO", QString::number(numero) + QString::number(filial)},
                {"CNPJ", "11222333000181"},
                {"NOME_CLIENTE", "ACME"},
                {"VALOR", 1000},
                {"DATA_EMISSAO", QDate(2024, 1, 10)},
                {"DATA_VENCIMENTO", QDate(2024, 2, 10)},
                {"COD_TIPO_COBRANCA_FATURAMENTO", 1},
                {"ENDERECO_COBRANCA", "RUA A 5"},
                {"CIDADE_COBRANCA", "ITU"},
                {"UF_COBRANCA", "SP"},
                {"CEP_COBRANCA", "13300000"}},
               outras);
    }
    // A new bill that stands on that invoice.
    void faturado(int numero, int valor, int naDuplicata, int daFilial = 1)
    {
        const QVariantMap dela{{"COD_DUPLICATA", naDuplicata}, {"COD_FILIAL_DUPLICATA", daFilial}};
        ctrc(numero, valor, dela);
        insere("DUPLICATA_ITENS", {{"COD_CTRC", numero}, {"COD_FILIAL_CTRC", 1}}, dela);
    }

    // As another station reads it: "1|7|; 2||"
    QString le(const QString &sql) { return linhas(sql, u'|').join("; "); }
    QString vinculos() { return le("select CODIGO, COD_DUPLICATA from CTRC order by 1"); }
    void sim(int vezes = 1)
    {
        while (vezes-- > 0) disse.answer(Message::Answer::Yes);
    }
    bool auditou(const QString &trecho) { return !auditoria().filter(trecho, Qt::CaseInsensitive).isEmpty(); }
};
