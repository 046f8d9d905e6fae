// A branch in São Paulo with its accountant, customers and suppliers, on 10 December 2026; and its November.
#pragma once

#include "../app/programa.h"
#include "../report/pages.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "fiscal/notas/ItensNotaEntrada.h"
#include "fiscal/notas/LancamentoNotasEntradas.h"

using testing::ElementsAre;
using testing::Not;

class Fiscal : public Programa
{
public:
    Clock::Fixed relogio{QDate(2026, 12, 10)};
    static inline const QString posto = "11444777000161", transportador = "11222333000181"; // in SP and in MG

    Fiscal()
    {
        for (const char *sql :
             {"update FILIAL set CNPJ = '90710001000112', RAZAO_SOCIAL = 'AÇÃO & CIA TRANSPORTES RODOVIARIOS DE "
              "CARGAS', "
              "INSCRICAO = '244.001.013.116', TELEFONE1 = '(19)3333-0100/35', LOGRADOURO = 'RUA DOS IPÊS', NUMERO = "
              "'1200', "
              "BAIRRO = 'CENTRO', CIDADE = 'CAMPINAS', ENDERECO_CIDADE_IBGE = '3509502', CEP = '13054-000', COD_UF = "
              "35",
              "update PARAMETROS_CTRC set SERIE_CTRC = '1'",
              "insert into CONTABILIDADE (COD_CONTABILIDADE, FILIAL, RAZAO_SOCIAL, CPF, CRC, EMAIL, ENDERECO_CEP, "
              "ENDERECO_CIDADE_IBGE) values (1, 1, 'ANA', '52998224725', '1SP123456', 'A@B.EXAMPLE', '13054000', "
              "'3509502')"})
            banco.execute(sql);
        const auto fornecedor = [this](const QString &cnpj, int codigo, const char *nome, int cidade) {
            banco.execute(
                "insert into FORNECEDOR (CNPJ, COD_FORNECEDOR, RAZAO_SOCIAL, INSCRICAO, ENDERECO_LOGRADOURO, "
                "ENDERECO_CIDADE_IBGE, COD_UF) values (:cnpj, :codigo, :nome, 'ISENTO', 'RUA A', :cidade, :uf)",
                {{"cnpj", cnpj}, {"codigo", codigo}, {"nome", nome}, {"cidade", cidade}, {"uf", cidade / 100000}});
        };
        fornecedor(posto, 1, "POSTO BOA VIAGEM", 3550308);
        fornecedor(transportador, 2, "EXPRESSO MINEIRO", 3106200);
        const auto cliente = [this](const char *codigo, const char *tipo, const char *documento, const char *nome) {
            banco.execute(
                "insert into CLIENTE (COD_CLIENTE, TIPO_CADASTRO, CNPJ, RAZAOSOCIAL, INSCRICAO, "
                "ENDERECO_ENTREGA_LOGRADOURO, "
                "ENDERECO_ENTREGA_CIDADE_IBGE, ENDERECO_ENTREGA_COD_UF, ENDERECO_ENTREGA_CEP, ENDERECO_ENTREGA_PAIS) "
                "values (:codigo, :tipo, :documento, :nome, 'ISENTO', 'RUA B', '3550308', 35, '01310-100', "
                "(select COD_PAIS from PAIS where DESCRICAO = 'ARGENTINA'))",
                {{"codigo", codigo}, {"tipo", tipo}, {"documento", documento}, {"nome", nome}});
        };
        cliente("4599741800015301", "J", "45997418000153", "TECELAGEM");
        cliente("5299822472501", "F", "52998224725", "JOSÉ Ø");
        cliente("701", "E", "7", "HILADOS SA");
        dados.qrFilial.reopen();
        dados.tbParametro_CTRC.reopen();
    }

    // The pages of a report that was shown, their texts divided by bars.
    QStringList folhas(int relatorio) const
    {
        const Document &documento = mostrados.at(relatorio);
        QStringList todas;
        for (int pagina = 0; pagina < documento.pageCount(); ++pagina)
            todas << QString::fromStdString(texts(documento, pagina));
        return todas;
    }

    static QString chave(const QString &cnpj, int modelo, int numero)
    {
        const QString corpo = (cnpj == transportador ? "312611" : "352611") + cnpj
                              + QString::asprintf("%d001%09d112345678", modelo, numero);
        int soma = 0;
        for (int i = 0; i < 43; ++i) soma += corpo[42 - i].digitValue() * (2 + i % 8);
        return corpo + QString::number(soma % 11 < 2 ? 0 : 11 - soma % 11);
    }

    // A CT-e of 500,00 with 60,00 of tax that the sender pays, but for what `mudancas` sets.
    void ctrc(int numero, const QString &mudancas = {})
    {
        banco.execute(
            "insert into CTRC (CODIGO, COD_FILIAL, SERIE_CTRC, CHAVE_ACESSO, DATA_EMISSAO, CANCELADO, CIF_FOB, "
            "COD_CLIENTE_ORIGEM, COD_CLIENTE_DESTINO, COD_IBGE_CIDADE_COLETA, COD_IBGE_CIDADE_ENTREGA, COD_CFOP, "
            "VALOR_TOTAL, BASE_CALCULO, ALIQUOTA, VALOR_ICMS, PROTOCOLO_TRANSMISSAO) "
            "values (:numero, 1, '1', :chave, '2026-11-05', 'F', 'C', '4599741800015301', '5299822472501', "
            "'3509502', '3106200', 6353, 500, 500, 12, 60, '135260000000001')",
            {{"numero", numero}, {"chave", chave("90710001000112", 57, numero)}});
        if (!mudancas.isEmpty())
            banco.execute("update CTRC set " + mudancas + " where CODIGO = :numero", {{"numero", numero}});
        banco.execute("update CTRC set COD_PAGADOR = iif(CIF_FOB = 'C', COD_CLIENTE_ORIGEM, COD_CLIENTE_DESTINO) "
                      "where CODIGO = :numero",
                      {{"numero", numero}});
    }

    struct Item
    {
        const char *codigo, *quantidade, *unitario;
        int cfop = 1556;
    };
    static void digitaItem(TfrmItensNotasEntrada &dialogo, const Item &item)
    {
        dialogo.edtCodProduto.setValue(item.codigo);
        dialogo.edtCodProdutoExit();
        dialogo.edtDescricao.setValue(QStringLiteral("PRODUTO ") + item.codigo);
        dialogo.edtUnidade.setValue("LT");
        dialogo.edtQuantidade.setValue(item.quantidade);
        dialogo.edtValorUnitario.setValue(item.unitario);
        dialogo.edtAliqICMS.setValue("17,5");
        dialogo.edtValorBase.setValue(dialogo.edtValorTotal.value());
        dialogo.edtCFOP.setValue(item.cfop);
        dialogo.BitBtn1.click();
    }
    static void incluiItens(TfrmLancamentoNotasEntrada &tela, const QList<Item> &itens)
    {
        ModalScript modal;
        modal.then<TfrmItensNotasEntrada>([&](auto &dialogo) {
            for (const Item &item : itens) digitaItem(dialogo, item);
            dialogo.BtGravar.click();
        });
        tela.btnAdd.click();
    }
    // An NF-e of 12 November from the filling station, typed as far as its items.
    static void novaNota(TfrmLancamentoNotasEntrada &tela, int numero)
    {
        tela.BtInserir.click();
        digita(tela, {{"NUMERO_NOTA", QString::number(numero)},
                      {"MODELO", "55"},
                      {"DATA_EMISSAO", QDate(2026, 11, 12)},
                      {"DATA_ENTRADA", QDate(2026, 11, 12)},
                      {"COD_TIPO_DOCUMENTO", 1},
                      {"CFOP_ENTRADA", 1556},
                      {"FORNECEDOR", posto},
                      {"CHAVE_FISCAL", chave(posto, 55, numero)}});
    }

    // Bills: 2.410,11 with 277,21 of tax. Entries: 560,00.
    void novembro()
    {
        ctrc(100);
        ctrc(101, "CANCELADO = 'T', VALOR_ISENTO = 5");
        ctrc(102, "TIPO_CTRC = 'COMPLEMENTO', CHAVE_ACESSO_CTE_COMPLEMENTADO = '" + chave("90710001000112", 57, 100)
                      + "', VALOR_TOTAL = 110.11, BASE_CALCULO = 110.11, VALOR_ICMS = 13.21");
        ctrc(103, "CHAVE_ACESSO = null, CIF_FOB = 'F', PLACA_VEICULO = 'ABC-1234', COD_IBGE_CIDADE_COLETA = '3106200'");
        ctrc(104,
             "COD_CFOP = 6360, VALOR_TOTAL = 1200, BASE_CALCULO = 1200, VALOR_ICMS = 144, COD_CLIENTE_ORIGEM = '701'");
        ctrc(105,
             "COD_CFOP = 5353, VALOR_TOTAL = 100, BASE_CALCULO = 0, ALIQUOTA = 0, VALOR_ICMS = 0, VALOR_ISENTO = 100, "
             "COD_IBGE_CIDADE_COLETA = '3550308'");
        ctrc(106, "DATA_EMISSAO = '2026-12-01'");
        for (int nota : {1, 2})
            banco.execute("insert into NOTAS_FISCAIS_CTRC (CODIGO, COD_CTRC, COD_FILIAL_CTRC, NUM_NOTA, SERIE, VALOR, "
                          "PESO, VOLUMES) "
                          "values (:n, 100, 1, :numero, '2', 617.25, 10, 1.25)",
                          {{"n", nota}, {"numero", 123456780 + nota}});

        TfrmLancamentoNotasEntrada tela;
        novaNota(tela, 77);
        digita(tela, {{"SERIE", "1"}});
        incluiItens(tela, {{"7", "2,5", "40"}, {"DIESEL", "50", "4", 1653}});
        digita(tela, {{"VALOR_IPI", "10"}, {"VALOR_ICMS", "52,50"}});
        tela.AtualizaTotais();
        ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();

        novaNota(tela, 78);
        digita(tela, {{"MODELO", "1"}, {"CHAVE_FISCAL", ""}});
        incluiItens(tela, {{"DIESEL", "10", "5"}});
        ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();

        novaNota(tela, 900);
        digita(tela, {{"MODELO", "08"},
                      {"CHAVE_FISCAL", ""},
                      {"COD_TIPO_DOCUMENTO", 2},
                      {"FORNECEDOR", transportador},
                      {"CFOP_ENTRADA", 2351},
                      {"VALOR_TOTAL_NF", "200"},
                      {"VALOR_OUTROS", "200"},
                      {"MODALIDADE_FRETE", "F"}});
        ASSERT_TRUE(tela.BtGravarClick()) << disse.last().toStdString();
    }
};
