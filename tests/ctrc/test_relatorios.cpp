// The lists of bills, and keeping a bill off invoices.
#include "../app/programa.h"

#include "app/forms/ModeloRelatorio.h"
#include "ui/files.h"

namespace {

using testing::AllOf;
using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;

struct ListasDeCtrc : Programa
{
    ListasDeCtrc()
    {
        for (const char *sql :
             {"insert into FILIAL (COD_FILIAL, APELIDO, CNPJ) values (7, 'SANTOS', '11222333000181')",
              "insert into GRUPO_FATURAMENTO (COD_GRUPO_FATURAMENTO, DESCRICAO) values (71, 'QUINZENAL')",
              "insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, COD_GRUPO_FATURAMENTO) "
              "values ('A', '90720002000148', 'ALFA', 71)",
              "insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL) values ('B', '52998224725', 'BETA')",
              "insert into GRUPO_FATURAMENTO (COD_GRUPO_FATURAMENTO, DESCRICAO) values (72, 'PARCEIROS')",
              "insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, COD_GRUPO_FATURAMENTO) "
              "values ('C', '90770007000185', 'CARRIER', 72)",
              "insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL, NOME_CLIENTE, DATA_EMISSAO, DATA_VENCIMENTO) "
              "values (5, 1, 'ALFA', '2026-04-02', '2026-04-30')"})
            banco.execute(sql);
        // Their amounts tell them apart; the last has the first one's number in another branch.
        for (const char *row : {"1, 1, 101, 'C', 'A', 'B', '2026-03-01', 'F', 5353, null, null",
                                "2, 1, 202, 'F', 'A', 'B', '2026-03-02', 'F', 6353, 5, 1",
                                "3, 1, 303, 'F', 'B', 'B', '2026-04-01', 'T', 5353, null, null",
                                "1, 7, 404, 'F', 'B', 'A', '2026-03-03', 'F', 5353, null, null"})
            banco.execute(QStringLiteral("insert into CTRC (CODIGO, COD_FILIAL, VALOR_TOTAL, CIF_FOB, "
                                         "COD_CLIENTE_ORIGEM, COD_CLIENTE_DESTINO, DATA_EMISSAO, CANCELADO, COD_CFOP, "
                                         "COD_DUPLICATA, COD_FILIAL_DUPLICATA) values (%1)")
                              .arg(row));
        banco.execute("insert into CTRC (CODIGO, COD_FILIAL) values (8, 1)"); // its goods were received, no more
        banco.execute("update CTRC set COD_PAGADOR = iif(VALOR_TOTAL = 202, 'C', "
                      "iif(CIF_FOB = 'C', COD_CLIENTE_ORIGEM, COD_CLIENTE_DESTINO))");
        for (const char *row : {"1, 1, 1, 1000", "2, 1, 1, 500", "1, 1, 7, 70", "1, 8, 1, 20"})
            banco.execute(QStringLiteral("insert into NOTAS_FISCAIS_CTRC (CODIGO, COD_CTRC, COD_FILIAL_CTRC, VALOR) "
                                         "values (%1)")
                              .arg(row));
    }
    using Fields = QList<std::pair<const char *, QVariant>>;
    std::string printed(const Fields &fields, const char *window = "TfrmRelatCTRC")
    {
        auto form = FormRegistry::create<TfrmModeloRelatorio>(window);
        for (const auto &[name, value] : fields) parte<Control>(*form, name).setValue(value);
        disse.clear();
        form->BtGravar.click();
        return recolheImpressos() + disse.texts().join(u' ').toStdString();
    }
    bool block(int number, int branch)
    {
        auto form = abre("TfrmCadCtrcBloqueado");
        form->BtInserir.click();
        digita(*form, {{"COD_FILIAL_CTRC", branch}, {"COD_CTRC", number}, {"MOTIVO", "D'AGUA"}});
        return form->BtGravarClick();
    }
};

TEST_F(ListasDeCtrc, EachFilterSelectsItsBills)
{
    ASSERT_TRUE(block(1, 7));
    const struct
    {
        Fields fields;
        const char *amounts;
    } cases[] = {{{}, "101 202 303 404"},
                 {{{"edtDataInicio", QDate(2026, 3, 2)}, {"edtDataFim", QDate(2026, 3, 3)}}, "202 404"},
                 {{{"cbxCondicaoCfop", "<>"}, {"edtCfop", 5353}}, "202"},
                 {{{"edtCnpj", "90720002000148"}}, "101 202 404"},
                 {{{"edtCnpj", "11144477735"}}, ""},
                 {{{"rdgCifFob", "CIF"}, {"edtGrupoFaturamento", 71}}, "101"},
                 {{{"rdgCifFob", "FOB"}, {"edtGrupoFaturamento", 71}}, "404"},
                 {{{"rdgCifFob", "FOB"}, {"edtGrupoFaturamento", 72}}, "202"},
                 {{{"rdgCancelados", "Cancelados"}}, "303"},
                 {{{"cbxFaturamento", "Faturados e Não Pagos"}}, "202"},
                 {{{"cbxFaturamento", "Faturados entre:"},
                   {"edtFaturaInicio", QDate(2026, 4, 2)},
                   {"edtFaturaFim", QDate(2026, 4, 2)}},
                  "202"},
                 {{{"edtManifestoInicio", QDate(2026, 1, 1)}, {"edtManifestoFim", QDate(2026, 12, 1)}}, ""},
                 {{{"rdgBloqueados", "Que estejam na lista de bloqueados"}}, "404"},
                 {{{"rdgBloqueados", "Que não estejam na lista de bloqueados"}, {"edtFilial", 1}}, "101 202 303"}};
    for (const auto &[fields, amounts] : cases) {
        const std::string text = printed(fields);
        QStringList found;
        for (const char *amount : {"101", "202", "303", "404"})
            if (text.find(std::string(amount) + ",00") != text.npos) found << amount;
        EXPECT_EQ(found.join(u' '), amounts) << text;
    }
    printed({{"edtCfop", 5353}});
    EXPECT_EQ(disse.last(), u"Selecione uma condição para filtrar pelo CFOP"_qs);
}

TEST_F(ListasDeCtrc, TheLayoutsAddUp)
{
    // A bill with two invoices counts once; those without any are neither listed nor counted.
    EXPECT_THAT(printed({{"rdgTipo", "Detalhado"}, {"rdgOrdem", "MANIFESTO.COD_MANIFESTO"}}),
                AllOf(ContainsRegex("1.570,00[^0-9]+0,00[^0-9]+0,00[^0-9]+505,00"), HasSubstr("404,00"),
                      Not(HasSubstr("202,00"))));
    EXPECT_THAT(printed({{"rdgTipo", "Resumido"}}), HasSubstr("Valor Total: 1.010,00"));
    EXPECT_THAT(printed({{"rdgTipo", "Por Cidade de Coleta"}}), ContainsRegex("Totais +4 +1.010,00"));
    EXPECT_THAT(printed({}), AllOf(HasSubstr("BETA · paga CARRIER"), Not(HasSubstr("paga ALFA"))));
    ASSERT_TRUE(block(1, 1));
    EXPECT_THAT(printed({{"rdgTipo", "Bloqueados p/ Faturar"}}), AllOf(HasSubstr("D'AGUA"), HasSubstr("QUINZENAL")));
    EXPECT_THAT(
        printed({{"edtDataInicio", QDate(2026, 3, 1)}, {"edtDataFim", QDate(2026, 3, 31)}}, "TfrmRelatMovimentacaoCte"),
        ContainsRegex("Totais: 3 +707,00"));

    FileDialog::Script files;
    files.answer(banco.folder() + "ctrc.csv").answer(banco.folder() + "ctrc.xlsx");
    printed({{"rdgTipo", "Dados para Excel"}});
    printed({{"rdgTipo", "Dados para Excel"}}, "TfrmRelatMovimentacaoCte");
    QStringList values;
    for (const QString &line : linhasDoArquivo(banco.folder() + "ctrc.csv"))
        values << QStringList{line.section(';', 1, 1), line.section(';', 3, 3), line.section(';', 19, 19)}
                      .join(' ')
                      .remove(u'"');
    EXPECT_EQ(values,
              (QStringList{"CTE_CODIGO CTE_VALOR NF_VALOR", "1 101,00 1.000,00", "1 101,00 500,00", "1 404,00 70,00"}));
    EXPECT_TRUE(QFile::exists(banco.folder() + "ctrc.xlsx"));
}

TEST_F(ListasDeCtrc, TheListsSayWhatRemainsOfFreightThatWasAnnulled)
{
    for (const char *row : {"4, 1, 101, 'ANULAÇÃO', 1", "5, 1, 111, 'SUBSTITUIÇÃO', 1"})
        banco.execute(QStringLiteral("insert into CTRC (CODIGO, COD_FILIAL, VALOR_TOTAL, TIPO_CTRC, ANULAR_COD, "
                                     "DATA_EMISSAO, CANCELADO) values (%1, '2026-03-04', 'F')")
                          .arg(row));
    const QDate first(2026, 3, 1), last(2026, 4, 30);
    const struct
    {
        Fields fields;
        const char *window, *remains;
    } cases[] = {{{{"rdgTipo", "Simples"}}, "TfrmRelatCTRC", "717,00"},
                 {{{"rdgTipo", "Resumido"}, {"rdgCancelados", "Não Cancelados"}}, "TfrmRelatCTRC", "717,00"},
                 {{{"rdgTipo", "Detalhado"}}, "TfrmRelatCTRC", "404,00"},
                 {{{"edtDataInicio", first}, {"edtDataFim", last}}, "TfrmRelatMovimentacaoCte", "717,00"}};
    const std::string said = "Sem cancelados, anulados e anulações: ";
    for (const auto &[fields, window, remains] : cases) EXPECT_THAT(printed(fields, window), HasSubstr(said + remains));
    EXPECT_THAT(printed({{"rdgTipo", "Por Cidade de Coleta"}}), ContainsRegex("Totais +6 +1.222,00 +717,00"));
    banco.execute("update CTRC set IMPOSTO_VALOR_RESTITUIDO = 7");
    EXPECT_THAT(printed({}), ContainsRegex("anulações: 717,00 +ICMS a Restituir: 21,00"));
    EXPECT_THAT(printed({{"rdgTipo", "Detalhado"}}), ContainsRegex("anulações: 404,00 .*ICMS a Restituir: 7,00"));
    EXPECT_THAT(printed({{"edtFilial", 7}}), AllOf(HasSubstr("404,00"), Not(HasSubstr(said))))
        << "nothing to leave out";
    const std::pair<Fields, const char *> lists[] = {
        {{}, "TfrmRelatCTRC"}, {{{"rdgTipo", "Resumido"}}, "TfrmRelatCTRC"}, {{}, "TfrmRelatMovimentacaoCte"}};
    for (const auto &[fields, window] : lists)
        EXPECT_THAT(printed(fields, window),
                    AllOf(HasSubstr("CANCELADO"), HasSubstr("ANULAÇÃO"), HasSubstr("SUBSTITUÍDO")))
            << "which they are";
}

TEST_F(ListasDeCtrc, GoodsCountOnceThoughAComplementAndAReplacementHaveTheirNotas)
{
    const std::string said = "Mercadoria sem cancelados, anulados e complementos: ";
    EXPECT_THAT(printed({{"rdgTipo", "Detalhado"}}), Not(HasSubstr(said))) << "nothing to leave out";
    for (const char *row : {"4, 1, 50, 'COMPLEMENTO', null", "5, 1, 101, 'SUBSTITUIÇÃO', 1"}) {
        banco.execute(QStringLiteral("insert into CTRC (CODIGO, COD_FILIAL, VALOR_TOTAL, TIPO_CTRC, ANULAR_COD, "
                                     "DATA_EMISSAO) values (%1, '2026-03-04')")
                          .arg(row));
        banco.execute(QStringLiteral("insert into NOTAS_FISCAIS_CTRC (CODIGO, COD_CTRC, COD_FILIAL_CTRC, VALOR) "
                                     "values (1, %1, 1, 1500)")
                          .arg(QLatin1Char(row[0])));
        EXPECT_THAT(printed({{"rdgTipo", "Detalhado"}}), HasSubstr(said + "1.570,00")) << row;
    }
    banco.execute("update CTRC set CANCELADO = 'T' where COD_FILIAL = 7");
    EXPECT_THAT(printed({{"rdgTipo", "Detalhado"}}), HasSubstr(said + "1.500,00"));
}

TEST_F(ListasDeCtrc, ABillIsBlockedOnceAndOnlyBeforeItIsBilled)
{
    EXPECT_FALSE(block(9, 1));
    EXPECT_EQ(disse.last(), "Informe um CTRC para bloquear");
    EXPECT_FALSE(block(2, 1));
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("Nº Duplicata: 5\r\nEmissão: 02/04/2026"));
    {
        TransactionGuard colleague(banco.connection);
        banco.execute("update CTRC set OBS = 'X' where CODIGO = 1 and COD_FILIAL = 1");
        EXPECT_FALSE(block(1, 1));
    }
    EXPECT_EQ(banco.value("select count(*) from CTRC_BLOQUEADOS"), 0);
    EXPECT_TRUE(block(1, 1));
    EXPECT_EQ(banco.value("select list(COD_FILIAL || OBS_BLOQUEIO) from CTRC"), "1D'AGUA");
    EXPECT_FALSE(block(1, 1));
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("pelo usuário: MARIA\r\nMotivo: D'AGUA"));

    // The reason may be changed. That doesn't block it anew.
    banco.execute("update CTRC_BLOQUEADOS set DATA_CAD = '2026-03-05', COD_USUARIO_CAD = null");
    auto form = abre("TfrmCadCtrcBloqueado");
    form->BtEditar.click();
    form->btnEditar2.click();
    digita(*form, {{"MOTIVO", "AVARIA"}});
    EXPECT_TRUE(form->BtGravarClick());
    EXPECT_EQ(linhas("select DATA_CAD, COD_USUARIO_CAD, MOTIVO from CTRC_BLOQUEADOS", u'|'),
              QStringList("2026-03-05||AVARIA"));
}

} // namespace
