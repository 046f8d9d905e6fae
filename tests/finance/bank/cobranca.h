// The carrier of carteira.h with all that a bank asks for: agreement 1 is complete, and has its two folders.
#pragma once

#include "../invoices/carteira.h"
#include "finance/bank/Arrecadacao.h"
#include "finance/bank/Remessa.h"

#include <QDir>

class Cobranca : public Carteira
{
protected:
    const QString remessas = banco.folder() + "Remessas/", retornos = banco.folder() + "Retornos/";

    Cobranca()
    {
        banco.execute("update FILIAL set CNPJ = '90710001000112', RAZAO_SOCIAL = 'VIAÇÃO SERRA LTDA', CIDADE = 'ITU', "
                      "COD_UF = 35, TELEFONE1 = '1133330100' where COD_FILIAL = 1");
        dados.qrFilial.refreshRow();
        convenio({{"COD_BANCO", 756},
                  {"AGENCIA_DV", "5"},
                  {"CONTA", "98765"},
                  {"CONTA_DV", "4"},
                  {"NUMERO_CONVENIO", "1234567"},
                  {"CARTEIRA_MODALIDADE", "01"},
                  {"TIPO_CARTEIRA", "S"},
                  {"MULTA_VALOR", 2},
                  {"JUROS_VALOR", 1},
                  {"LOCAL_ARQ_REMESSA", "Remessas\\"},
                  {"LOCAL_ARQ_RETORNO", "Retornos"},
                  {"PADRAO_ARQUIVO_RETORNO", "Retorno CNAB 400"}});
        for (const QString &pasta : {retornos, PastaTemporaria}) QDir().mkpath(pasta);
    }

    void convenio(const QVariantMap &colunas)
    {
        if (colunas.contains("COD_BANCO"))
            banco.execute("update or insert into BANCO (COD_BANCO, DESCRICAO) values (:COD_BANCO, 'BANCO DA PRAÇA')",
                          colunas);
        for (const QString &coluna : colunas.keys())
            banco.execute("update CONVENIO_COBRANCA set " + coluna + " = :" + coluna + " where COD_CONVENIO = 1",
                          colunas);
    }
    void remete(const QList<Duplicatas::Chave> &duplicatas, int convenio = 1) { RemeteAoBanco(duplicatas, convenio); }
    static QStringList arquivosEm(const QString &pasta) { return QDir(pasta).entryList(QDir::Files | QDir::Hidden); }
};
