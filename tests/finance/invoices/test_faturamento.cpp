#include "carteira.h"

#include "finance/invoices/faturamento/PrevisaoFaturamento.h"

namespace {

using namespace Duplicatas;

TEST(Vencimento, IsTheGroupsDayOfNextMonthOrFollowsTheBills)
{
    const auto vence = [](std::optional<int> dia, QDate hoje, int dias) {
        Fatura fatura{{}, dia, {}};
        for (int emissao : {1, 4}) fatura.ctrcs << CtrcAFaturar{.emissao = {2024, 1, emissao}};
        return MontaDataVencimento(fatura, hoje, dias);
    };
    EXPECT_EQ(vence(10, {2024, 1, 20}, 30), QDate(2024, 2, 10));
    EXPECT_EQ(vence(31, {2024, 1, 31}, 30), QDate(2024, 2, 29));
    EXPECT_EQ(vence({}, {2024, 1, 20}, 0), QDate(2024, 1, 2));
    EXPECT_EQ(vence({}, {2024, 1, 20}, 30), QDate(2024, 2, 1));
}

class Faturamento : public Carteira
{
protected:
    Criterio janeiro{{2024, 1, 1}, {2024, 1, 31}};

    Faturamento()
    {
        ctrc(1, 100, {{"DESCONTO_PARA_DUPLICATA", 4}, {"DATA_ENTREGA", QDate(2024, 1, 8)}});
        ctrc(2, 50, {{"COD_PAGADOR", "BETA"}});
        ctrc(3, 20, {{"COD_FILIAL", 2}});
        ctrc(4, 70, {{"COD_PAGADOR", "GAMA"}});
    }
    static QString numeros(const Criterio &criterio)
    {
        QString todos;
        for (const Previsao previsao = *Preve(criterio); const Fatura &fatura : previsao.faturas)
            for (const CtrcAFaturar &ctrc : fatura.ctrcs) todos += QString::number(ctrc.chave.numero);
        return todos;
    }
    static void preve(TfrmPrevisaoFaturamento &tela, const Criterio &periodo)
    {
        tela.edtDataInicio.setDate(periodo.inicio);
        tela.edtDatafim.setDate(periodo.fim);
        tela.BtGravarClick();
    }
};

TEST_F(Faturamento, TakesTheFreeBillsThatAreAskedFor)
{
    duplicata(7);
    faturado(5, 10, 7);
    ctrc(6, 10, {{"CANCELADO", "T"}});
    ctrc(7, 10, {{"DATA_EMISSAO", QDate(2024, 2, 1)}});
    ctrc(8, 10);
    insere("CTRC_BLOQUEADOS", {{"COD_CTRC", 8}, {"COD_FILIAL_CTRC", 1}});
    ctrc(9, 10, {{"COD_PAGADOR", {}}});
    const auto com = [this](auto muda) {
        Criterio criterio = janeiro;
        muda(criterio);
        return numeros(criterio);
    };
    EXPECT_EQ(numeros(janeiro), "1324");
    EXPECT_EQ(com([](Criterio &c) { c.grupo = 1; }), "132");
    EXPECT_EQ(com([](Criterio &c) { c.clientes = {"BETA", "GAMA"}; }), "24");
    EXPECT_EQ(com([](Criterio &c) { c.mercadorias = Criterio::Mercadorias::Entregues; }), "1");
    EXPECT_EQ(com([](Criterio &c) { c.mercadorias = Criterio::Mercadorias::NaoEntregues; }), "324");
    EXPECT_EQ(com([](Criterio &c) { c.soManifestados = true; }), "");
    EXPECT_EQ(Preve(janeiro)->semPagador, (QList<Chave>{{9, 1}}));
}

TEST_F(Faturamento, AComplementIsDeliveredWithTheBillThatItComplements)
{
    banco.execute("delete from CTRC");
    ctrc(1, 100, {{"CHAVE_ACESSO", "35"}, {"DATA_ENTREGA", QDate(2024, 1, 9)}, {"COD_MANIFESTO", 7}});
    ctrc(2, 10, {{"CHAVE_ACESSO_CTE_COMPLEMENTADO", "35"}});
    ctrc(3, 90, {{"CHAVE_ACESSO", "36"}, {"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 1}});
    ctrc(4, 50);
    ctrc(5, 70, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 4}});
    Criterio entregues = janeiro;
    entregues.mercadorias = Criterio::Mercadorias::Entregues;
    entregues.soManifestados = true;
    EXPECT_EQ(numeros(entregues), "23");
    insere("MANIFESTO",
           {{"COD_MANIFESTO", 7}, {"COD_FILIAL_CADASTRO", 1}, {"MODELO", 58}, {"PROTOCOLO_CANCELAMENTO", "135"}});
    banco.execute("update CTRC set COD_FILIAL_MANIFESTO = 1, MODELO_MANIFESTO = 58 where COD_MANIFESTO = 7");
    EXPECT_EQ(numeros(entregues), "") << "it travelled nowhere";
    banco.execute("update MANIFESTO set PROTOCOLO_CANCELAMENTO = null");
}

TEST_F(Faturamento, AShipmentIsChargedOnceHoweverOftenItWasBilled)
{
    banco.execute("delete from CTRC");
    const auto quem = [](const char *tipo, int anula) {
        return QVariantMap{{"TIPO_CTRC", tipo}, {"ANULAR_COD", anula}};
    };
    ctrc(1, 100);
    ctrc(2, 100, quem("ANULAÇÃO", 1));
    ctrc(3, 90, quem("SUBSTITUIÇÃO", 1));
    EXPECT_EQ(numeros(janeiro), "3");
    banco.execute("update CTRC set PROTOCOLO_CANCELAMENTO = '135' where CODIGO <> 1"); // found by "Verificar"
    EXPECT_EQ(numeros(janeiro), "1");
    banco.execute("update CTRC set CANCELADO = 'T', PROTOCOLO_CANCELAMENTO = null where CODIGO <> 1");
    EXPECT_EQ(numeros(janeiro), "1");

    duplicata(7);
    faturado(4, 100, 7);
    ctrc(5, 80, quem("SUBSTITUIÇÃO", 4));
    ctrc(6, 10, {{"MODELO", 57}});
    const Fatura fatura = Preve(janeiro)->faturas.first();
    EXPECT_EQ(fatura.ctrcs.size(), 2);
    ASSERT_EQ(fatura.pendencias.size(), 2);
    EXPECT_THAT(fatura.pendencias[0].texto,
                Contem("O CTRC 5 (80,00) substitui o CTRC 4 (100,00), já cobrado na duplicata 7"));
    EXPECT_EQ(fatura.pendencias[1].tipo, u"CT-e não autorizado");
    banco.execute("update CTRC set COD_DUPLICATA = null");
    EXPECT_EQ(numeros(janeiro), "156");
}

TEST_F(Faturamento, ABlankThatIsRequiredOfACustomerIsNamed)
{
    banco.execute("insert into FATURAMENTO_DADOS_CLIENTE_OBRIG values ('ENDERECO_COBRANCA_NUMERO', 'Número')");
    const auto pendencias = [this](const char *numero) {
        banco.execute("update CLIENTE set ENDERECO_COBRANCA_NUMERO = :numero", {{"numero", numero}});
        return Preve(janeiro)->faturas.first().pendencias.size();
    };
    EXPECT_EQ(pendencias("12"), 0);
    EXPECT_EQ(pendencias(" "), 1); // as his register keeps an address without one
}

TEST_F(Faturamento, EachPayerHasHisOwnOpenRestrictionsOldestFirst)
{
    int numero = 0;
    const auto restringe = [&](const char *cliente, const char *comentario, int dia, const char *concluido) {
        insere("DUPLICATA_PENDENCIAS", {{"COD_DUPLICATA_PENDENCIA", ++numero},
                                        {"COD_FILIAL", 1},
                                        {"COD_CLIENTE", cliente},
                                        {"COMENTARIO", comentario},
                                        {"DATA_CAD", QDate(2024, 1, dia)},
                                        {"CONCLUIDO", concluido}});
    };
    restringe("BETA", "segunda", 9, "F");
    restringe("GAMA", "dele", 5, "F");
    restringe("BETA", "resolvida", 2, "T");
    restringe("BETA", "primeira", 3, "F");
    banco.execute("update DUPLICATA_PENDENCIAS set CONCLUIDO = null where COMENTARIO = 'dele'");
    ctrc(5, 10, {{"COD_PAGADOR", "BETA"}});
    banco.execute("update CLIENTE set COD_CLIENTE = 'Beta' where COD_CLIENTE = 'BETA'"); // his bills keep the capitals
    EXPECT_EQ(numeros(janeiro), "13254");
    QStringList todas;
    for (const Previsao previsao = *Preve(janeiro); const Fatura &fatura : previsao.faturas)
        for (const Pendencia &pendencia : fatura.pendencias)
            if (pendencia.tipo == u"Pendências cadastradas")
                todas << fatura.colunas["COD_CLIENTE"].toString() + u' ' + pendencia.texto;
    EXPECT_EQ(todas, QStringList({"Beta primeira", "Beta segunda", "GAMA dele"}));
}

TEST_F(Faturamento, MakesOneInvoiceForEachPayerAfterAForecast)
{
    duplicata(5, {{"COD_FILIAL", 2}}); // the counter lags behind it
    banco.execute("update CLIENTE set ENDERECO_COBRANCA_CEP = null where COD_CLIENTE = 'BETA'");
    TfrmPrevisaoFaturamento tela;
    tela.edtDataInicio.setDate(janeiro.inicio);
    tela.edtDatafim.setDate(janeiro.fim);
    tela.btnFaturarClick();
    EXPECT_TRUE(disse.last().startsWith("Para garantir a geração correta"));

    tela.edtCliente.setValue("BETA"); // chosen, but not added to the list
    tela.BtGravarClick();
    EXPECT_THAT(recolheImpressos(), testing::AllOf(testing::Not(testing::HasSubstr("ACME")),
                                                   testing::HasSubstr("Somente os clientes selecionados")));
    tela.cdsClientesSelecionados.clear();
    tela.BtGravarClick();
    ASSERT_EQ(mostrados.size(), 2u);
    EXPECT_THAT(impresso(0), testing::AllOf(testing::HasSubstr("BETA"), testing::HasSubstr("CEP de cobran")));
    for (const char *trecho : {"Total: 120,00", "236,00", "529.982.247-25", "o faturados: 1 CTRC, 70,00"})
        EXPECT_THAT(impresso(1), testing::HasSubstr(trecho));

    tela.cbxClienteEmCadaFolha.setChecked(true); // for three customers, none of whom sees what the others pay
    tela.BtGravarClick();
    EXPECT_EQ(mostrados.back().pageCount(), 4);

    sim(3);
    tela.btnFaturarClick();
    EXPECT_EQ(le("select COD_DUPLICATA, NOME_CLIENTE, VALOR, DESCONTO, DATA_VENCIMENTO, SEU_NUMERO, "
                 "COD_CONVENIO_COBRANCA from DUPLICATA order by 1"),
              "5|ACME|1000||2024-02-10|52|; 6|ACME|120|4|2024-02-10|61|1; 7|BETA|50|0|2024-02-10|71|1");
    EXPECT_EQ(vinculos(), "1|6; 2|7; 3|6; 4|");
    EXPECT_EQ(le("select NUM_DUPLICATA from PARAMETROS_FATURAMENTO"), "8");
    EXPECT_EQ(tela.lblMensagem.text(), "Concluído: 2 duplicata(s) com 3 CTRC(s); 1 CTRC(s) sem grupo de faturamento ou "
                                       "convênio");
    EXPECT_TRUE(auditou("CTRC: 3 Filial 2 Duplicata: 6 Cliente: 11222333000181 - ACME"));

    tela.BtGravarClick();
    sim(2);
    tela.btnFaturarClick();
    EXPECT_TRUE(disse.last().startsWith("Nenhum resultado atendeu à consulta.\r\n1 CTRC(s) sem grupo de faturamento"));
}

TEST_F(Faturamento, ListsWhatIsPendingByItsKind)
{
    duplicata(7);
    faturado(5, 10, 7);
    ctrc(6, 10, {{"MODELO", 57}});
    ctrc(7, 10, {{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", 5}});
    ctrc(8, 10, {{"MODELO", 57}});
    TfrmPrevisaoFaturamento tela;
    preve(tela, janeiro);
    const auto pendencias = QByteArray::fromStdString(impresso(0));
    EXPECT_EQ(pendencias.count("foi autorizado"), 2);
    EXPECT_EQ(pendencias.count("o autorizado"), 1) << pendencias.toStdString();
}

TEST_F(Faturamento, LeavesNothingBehindWhenItIsStoppedOrSomebodyElseIsFirst)
{
    const Previsao previsao = *Preve(janeiro);
    int passos = 0;
    EXPECT_FALSE(Gera(previsao, {}, [&passos](const QString &) { return ++passos < 3; }));
    {
        TransactionGuard colega(banco.connection);
        banco.execute("update PARAMETROS_FATURAMENTO set NUM_DUPLICATA = NUM_DUPLICATA");
        EXPECT_THROW(Gera(previsao, {}), Recusa);
    }
    const auto recusa = [&]() -> std::string {
        try {
            Gera(previsao, {});
        } catch (const Recusa &motivo) {
            return motivo.what();
        }
        return {};
    };
    {
        TransactionGuard colega(banco.connection); // who has left one of them open
        banco.execute("update CTRC set OBS = 'FRÁGIL' where CODIGO = 3");
        EXPECT_THAT(recusa(), testing::StartsWith("O CTRC 3 da filial 2 está em uso por outro usuário"));
    }
    banco.execute("insert into CTRC_BLOQUEADOS (COD_CTRC, COD_FILIAL_CTRC, MOTIVO) values (1, 1, 'AVARIA')");
    EXPECT_EQ(recusa(), "O CTRC 1 da filial 1 está bloqueado.\r\nMotivo: AVARIA");
    banco.execute("delete from CTRC_BLOQUEADOS");
    banco.execute("update CTRC set COD_PAGADOR = 'BETA' where CODIGO = 3");
    EXPECT_EQ(recusa(), "O CTRC 3 acaba de mudar: outro cliente paga o frete");
    banco.execute("update CTRC set COD_PAGADOR = 'ACME' where CODIGO = 3");
    duplicata(9);
    banco.execute("update CTRC set COD_DUPLICATA = 9, COD_FILIAL_DUPLICATA = 1 where CODIGO = 2");
    EXPECT_EQ(recusa(), "O CTRC 2 da filial 1 já foi faturado, cancelado ou anulado");

    EXPECT_EQ(vinculos(), "1|; 2|9; 3|; 4|");
    EXPECT_EQ(le("select COD_DUPLICATA, NUM_DUPLICATA from DUPLICATA, PARAMETROS_FATURAMENTO"), "9|1");
    EXPECT_FALSE(auditou("automática"));
}

} // namespace
