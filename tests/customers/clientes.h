// The program with a customer form, and what a clerk types for an ordinary company.
#pragma once

#include "../app/programa.h"
#include "base/clock.h"
#include "customers/CadCliente.h"

class Clientes : public Programa
{
protected:
    Clock::Fixed hoje{QDate(2026, 3, 5)};
    ModalScript telas;

    using Valores = QList<std::pair<QString, QVariant>>;
    static Valores empresa(const QString &cnpj = "11222333000181")
    {
        return {{"CNPJ", cnpj},
                {"RAZAOSOCIAL", "Tecidos Aurora Ltda"},
                {"INSCRICAO", "110.042.490.114"},
                {"CODIGO_REGIME_TRIBUTACAO", 2},
                {"ENDERECO_ENTREGA_CEP", "01310100"},
                {"ENDERECO_ENTREGA_LOGRADOURO", "Avenida Paulista"},
                {"ENDERECO_ENTREGA_CIDADE", "SÃO PAULO"},
                {"ENDERECO_ENTREGA_CIDADE_IBGE", "3550308"},
                {"ENDERECO_ENTREGA_COD_UF", 35},
                {"ENDERECO_COBRANCA_CIDADE_IBGE", "3550308"}};
    }
    // A stored customer; gives his key.
    QString cadastra(const QString &cnpj = "11222333000181", const Valores &mais = {})
    {
        TfrmCadCliente form;
        form.BtInserir.click();
        digita(form, empresa(cnpj) + mais);
        EXPECT_TRUE(form.BtGravarClick()) << disse.last().toStdString();
        return form.TbPrincipal.string("COD_CLIENTE");
    }
    // One column of the first customer that the condition finds.
    QVariant guardado(const QString &coluna, const QString &codigo = "1122233300018101")
    {
        return banco.value("select " + coluna + " from CLIENTE where COD_CLIENTE = :codigo", {{"codigo", codigo}});
    }
};
