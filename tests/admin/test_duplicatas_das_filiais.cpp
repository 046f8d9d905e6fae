// Two branches change one invoice between two exchanges: its bills, its value and its payment are one thing.
#include "faturas.h"
#include "filiais.h"

#include "admin/sync/Pendencias.h"
#include "finance/invoices/faturamento/Faturamento.h"

using Duplicatas::Chave;

namespace {

// Invoice 1 charges the bills 11 and 12, 100 each; 13 is free. So does any other number.
struct Dupla : Fatura
{
    explicit Dupla(qint64 numero) : Fatura{{numero, 1}} {}
    Chave ctrc(int qual) const { return {chave.numero * 10 + qual, 1}; }

    void comeca() const
    {
        for (const int qual : {1, 2, 3})
            Dados->script.execute("insert into CTRC (CODIGO, COD_FILIAL, CANCELADO, VALOR_TOTAL) "
                                  "values (:numero, :filial, 'F', 100)", ctrc(qual).valores());
        emite({ctrc(1), ctrc(2)});
    }
    void incluiOTerceiro() const { inclui(ctrc(3)); }
    void tiraOPrimeiro() const { tira(ctrc(1)); }
    void paga() const { EXPECT_TRUE(recebe()); }
    void vencePara15() const { vence("15.12.2026"); }
    void remeteTambem() const { remete("8" + QString::number(chave.numero)); }

    // "F 200.00 0.00 - | 1 2 | 1 2": the invoice, the bills that name it, its items.
    QString estado(TestDatabase &banco) const
    {
        return banco.connection.value(R"(
            select coalesce((select CANCELADO || ' ' || VALOR || ' ' || coalesce(DESCONTO, 0) || ' '
                                    || coalesce(VALOR_PAGO, '-') from DUPLICATA where COD_DUPLICATA = :numero),
                            'none') || ' |' ||
                coalesce((select list(' ' || mod(CODIGO, 10), '')
                          from (select * from CTRC where COD_DUPLICATA = :numero order by CODIGO)), '') || ' |' ||
                coalesce((select list(' ' || mod(COD_CTRC, 10), '')
                          from (select * from DUPLICATA_ITENS where COD_DUPLICATA = :numero order by COD_CTRC)), '')
            from RDB$DATABASE)", {{"numero", chave.numero}}).toString();
    }
};

struct Ato
{
    const char *nome;
    void (Dupla::*faz)() const;
};
constexpr Ato atos[] = {
    {"recebe", &Dupla::paga},        {"cancela", &Dupla::cancela},   {"inclui", &Dupla::incluiOTerceiro},
    {"tira", &Dupla::tiraOPrimeiro}, {"desconta", &Dupla::desconta}, {"exclui", &Dupla::exclui}};

struct Caso
{
    Ato primeiro, segundo;
    Dupla fatura;
    QString fica{};
};

struct DuasMudam : Filiais, testing::WithParamInterface<std::pair<int, int>> // the first to be heard of, and the other
{
    std::vector<Caso> casos;

    DuasMudam() : Filiais(3) {}
    void comeca()
    {
        for (const Ato &primeiro : atos)
            for (const Ato &segundo : atos) casos.push_back({primeiro, segundo, Dupla(qint64(casos.size()) + 1)});
        for (const Caso &caso : casos) caso.fatura.comeca();
        todasSincronizam(2);
    }
    QSet<qint64> naLista(int filial) // the invoices: "CTRC da duplicata 11 1 1 1"
    {
        em(filial);
        QSet<qint64> numeros;
        for (const QVariantMap &uma : Pendencias::Lista())
            numeros << uma["REGISTRO"].toString().section(u' ', -2, -2).toLongLong();
        return numeros;
    }
};
INSTANTIATE_TEST_SUITE_P(Filiais, DuasMudam, testing::Values(std::pair(1, 2), std::pair(2, 3)));

TEST_P(DuasMudam, TheFirstDecisionStandsWholeAndTheOtherIsListed)
{
    const auto [primeira, segunda] = GetParam();
    comeca();
    em(primeira);
    for (Caso &caso : casos) {
        (caso.fatura.*caso.primeiro.faz)();
        caso.fica = caso.fatura.estado(de(primeira));
    }
    em(segunda);
    for (const Caso &caso : casos) (caso.fatura.*caso.segundo.faz)();
    todasSincronizam();
    const QSet<qint64> listadas = naLista(segunda);
    EXPECT_EQ(naLista(1), listadas);
    for (const Caso &caso : casos) {
        SCOPED_TRACE(testing::Message() << caso.primeiro.nome << ", " << caso.segundo.nome);
        for (const int filial : {1, 2, 3}) EXPECT_EQ(caso.fatura.estado(de(filial)), caso.fica) << filial;
        const bool nadaMais = caso.primeiro.faz == caso.segundo.faz ||
                              (caso.primeiro.faz == &Dupla::cancela && caso.segundo.faz == &Dupla::tiraOPrimeiro);
        EXPECT_EQ(listadas.contains(caso.fatura.chave.numero), !nadaMais);
    }

    em(1); // whoever insists is told what to do first, or gets it whole
    for (const QVariantMap &uma : Pendencias::Lista())
        try {
            Pendencias::Usa(uma["CODIGO"].toLongLong());
        } catch (const std::runtime_error &) {
        }
    todasSincronizam();
    for (const int filial : {1, 2, 3}) EXPECT_EQ(FaturasErradas(de(filial).connection), QStringList());
}

// Its first file is lost. So the head office hears at once of two decisions, and the second one was made on what both
// had made of the invoice.
TEST_F(Filiais, AnInvoicesValueIsThatOfItsBills)
{
    const Dupla fatura(1);
    fatura.comeca();
    todasSincronizam(2);
    em(1);
    fatura.desconta();
    em(2);
    fatura.tiraOPrimeiro();
    for (const int filial : {1, 2}) {
        em(filial);
        sincroniza();
    }
    for (const QString &arquivo : arquivos())
        if (arquivo.startsWith("002")) QFile::remove(pasta() + arquivo);
    fatura.incluiOTerceiro();
    todasSincronizam();
    for (const int filial : {1, 2}) EXPECT_EQ(FaturasErradas(de(filial).connection), QStringList()) << filial;
}

// One branch sends an invoice to the bank, which charges it so until it is told; the other changes it meanwhile.
struct Remetidas : Filiais, testing::WithParamInterface<std::pair<int, int>>
{
    Remetidas() : Filiais(3) {}
    QStringList daLista(int filial, const QString &numero) // why an invoice stands there
    {
        em(filial);
        QStringList motivos;
        for (const QVariantMap &uma : Pendencias::Lista())
            if (uma["REGISTRO"].toString().section(u' ', -2, -2) == numero) motivos << uma["MOTIVO"].toString();
        return motivos;
    }
};
INSTANTIATE_TEST_SUITE_P(Filiais, Remetidas,
                         testing::Values(std::pair(1, 2), std::pair(2, 1), std::pair(3, 2), std::pair(2, 3)));

TEST_P(Remetidas, StaySentAndTheListsSayWhatTheBankHasToHear)
{
    const auto [remete, muda] = GetParam();
    const bool antes = remete == 1 || (muda != 1 && remete < muda); // the head office hears of it before the change
    struct
    {
        Ato ato;
        const char *falta; // "..." when the change isn't made, as the bank has it otherwise
        Dupla fatura{0};
        QString fica{};
    } casos[] = {{{"recebe", &Dupla::paga}, "recebida. Avise-o"},
                 {{"cancela", &Dupla::cancela}, "cancelada. Avise-o"},
                 {{"inclui", &Dupla::incluiOTerceiro}, antes ? "havia enviado ao banco" : "alterada. Avise-o"},
                 {{"tira", &Dupla::tiraOPrimeiro}, antes ? "havia enviado ao banco" : "alterada. Avise-o"},
                 {{"desconta", &Dupla::desconta}, antes ? "faça-a no cadastro" : "alterada. Avise-o"},
                 {{"adia", &Dupla::vencePara15}, antes ? "faça-a no cadastro" : "alterada. Avise-o"},
                 {{"remete", &Dupla::remeteTambem}, "dois boletos"},
                 {{"exclui", &Dupla::exclui}, antes ? "continua cadastrado" : "excluída. Peça a baixa"}};
    em(1);
    Dados->script.execute("insert into CONVENIO_COBRANCA (COD_CONVENIO, DESCRICAO) values (1, 'BANCO')");
    for (auto &caso : casos) {
        caso.fatura.chave.numero = 1 + (&caso - casos);
        caso.fatura.comeca();
        caso.fatura.vence("10.12.2026");
    }
    todasSincronizam();
    em(remete);
    for (const auto &caso : casos) caso.fatura.remete("9" + QString::number(caso.fatura.chave.numero));
    em(muda);
    for (auto &caso : casos) {
        const QString era = caso.fatura.estado(de(muda));
        (caso.fatura.*caso.ato.faz)();
        const bool feita = !antes || caso.ato.faz == &Dupla::paga || caso.ato.faz == &Dupla::cancela;
        caso.fica = feita ? caso.fatura.estado(de(muda)) : era;
    }
    todasSincronizam();
    for (const auto &caso : casos) {
        SCOPED_TRACE(caso.ato.nome);
        const QString numero = QString::number(caso.fatura.chave.numero);
        for (const int filial : {1, 2, 3}) {
            EXPECT_EQ(caso.fatura.estado(de(filial)), caso.fica) << filial;
            if (!caso.fica.startsWith("none"))
                EXPECT_EQ(de(filial).value("select ENVIADA_PARA_BANCO || NOSSO_NUMERO from DUPLICATA "
                                           "where COD_DUPLICATA = " +
                                           numero),
                          (!antes && caso.ato.faz == &Dupla::remeteTambem ? "T8" : "T9") + numero)
                    << filial;
        }
        for (const int filial : {1, antes ? muda : remete}) // and whoever came second
            EXPECT_THAT(daLista(filial, numero), testing::ElementsAre(Contem(caso.falta))) << filial;
    }
    em(1);
    for (const QVariantMap &uma : Pendencias::Lista()) {
        if (uma["MOTIVO"].toString().contains("Avise-o"))
            EXPECT_THROW(Pendencias::Usa(uma["CODIGO"].toLongLong()), std::runtime_error);
        Pendencias::Descarta(uma["CODIGO"].toLongLong());
    }
    todasSincronizam();
    for (const int filial : {1, 2, 3}) EXPECT_EQ(pendencias(filial), QStringList());
}

struct Cobrados : Filiais {};
TEST_F(Cobrados, ABillIsFreeWhenABranchGivesUpTheInvoiceThatItHasJustGot)
{
    const Dupla uma(1), outra(2);                                // the head office's
    const Fatura cancelada{{200001, 2}}, corrigida{{200002, 2}}; // the branch's, for the same bills
    em(1);
    uma.comeca();
    outra.comeca();
    todasSincronizam();
    em(1);
    uma.incluiOTerceiro();
    outra.incluiOTerceiro();
    em(2);
    cancelada.emite({uma.ctrc(3)});
    corrigida.emite({outra.ctrc(3)});
    todasSincronizam();
    em(1);
    uma.tira(uma.ctrc(3));
    outra.tira(outra.ctrc(3));
    for (const int filial : {1, 2, 1}) { // now the branch's invoices have them, of which it hasn't heard
        em(filial);
        sincroniza();
    }
    ASSERT_EQ(banco.value("select count(*) from CTRC where COD_FILIAL_DUPLICATA = 2"), 2);
    em(2);
    cancelada.cancela();
    corrigida.tira(outra.ctrc(3));
    todasSincronizam();
    for (const int filial : {1, 2}) {
        EXPECT_EQ(FaturasErradas(de(filial).connection), QStringList());
        EXPECT_EQ(pendencias(filial), QStringList());
    }
}

// It is on the branch's invoice, as nobody else charges it any more; and the branch cancels the other's.
TEST_F(Cobrados, ABillStaysOnItsInvoiceWhenAnotherIsCancelledThatHadItMeanwhile)
{
    const Dupla uma(1);
    const Fatura outra{{200001, 2}};
    uma.comeca();
    todasSincronizam();
    em(2);
    outra.emite({uma.ctrc(3)});
    em(1);
    uma.incluiOTerceiro();
    sincroniza();
    em(2);
    Sincronizacao([](const QString &, const QString &) {}).Importa(*Caixa::Configurada(Caixa::Sentido::Importacao));
    em(1);
    uma.tira(uma.ctrc(3));
    em(2);
    uma.cancela();
    todasSincronizam();
    for (const int filial : {1, 2})
        EXPECT_EQ(de(filial).value("select COD_DUPLICATA from CTRC where CODIGO = 13"), 200001) << filial;
}

// As the branch goes on with its bills while the head office invoices what it had got; or the other way round.
TEST_F(Cobrados, ABillThatWasCorrectedMeanwhileIsOnTheListsUntilItsInvoiceFollows)
{
    const Dupla primeira(1), segunda(2);
    const QString correcoes[] = {"VALOR_TOTAL = 150", "DESCONTO_PARA_DUPLICATA = 20", "COD_PAGADOR = '22'",
                                 "OBS_BLOQUEIO = 'AVARIA'"};
    for (const int fatura : {1, 2}) {
        const Dupla &dupla = fatura == 1 ? primeira : segunda;
        em(1);
        dupla.comeca();
        for (const QString cliente : {"11", "22"})
            if (fatura == 1)
                Dados->script.execute("insert into CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL) values (:c, :c, :c)",
                                      {{"c", cliente}});
        dupla.exclui();
        Dados->script.execute("insert into CTRC (CODIGO, COD_FILIAL, CANCELADO, VALOR_TOTAL) values (:numero, :filial, "
                              "'F', 100)", dupla.ctrc(4).valores());
        Dados->script.execute("update CTRC set COD_PAGADOR = '11' where COD_DUPLICATA is null");
        todasSincronizam();
        em(fatura);
        for (const int qual : {1, 2, 3, 4}) {
            const Fatura nova{{200000 * fatura + dupla.ctrc(qual).numero, fatura}};
            nova.emite({dupla.ctrc(qual)});
            Dados->script.execute("update DUPLICATA set COD_CLIENTE = '11' where " + Duplicatas::daChave,
                                  nova.chave.valores());
        }
        em(3 - fatura);
        for (const int qual : {1, 2, 3, 4})
            Dados->script.execute(
                "update CTRC set " + correcoes[qual - 1] + " where CODIGO = :numero and COD_FILIAL = :filial",
                dupla.ctrc(qual).valores());
        Dados->script.execute("insert into CTRC_BLOQUEADOS (COD_CTRC, COD_FILIAL_CTRC, MOTIVO) "
                              "values (:numero, :filial, 'AVARIA')", dupla.ctrc(4).valores());
        todasSincronizam();
        for (const int filial : {1, 2})
            EXPECT_THAT(pendencias(filial),
                        testing::UnorderedElementsAre(Contem("SET VALOR = 150 "), Contem("SET DESCONTO = 20 "),
                                                      Contem("agora é pago por outro cliente"),
                                                      Contem("foi bloqueado (AVARIA)")))
                << filial;
        em(1);
        for (const QVariantMap &uma : Pendencias::Lista())
            if (uma["MOTIVO"].toString().contains("Use esta")) Pendencias::Usa(uma["CODIGO"].toLongLong());
        for (const int qual : {3, 4})
            Fatura{{200000 * fatura + dupla.ctrc(qual).numero, fatura}}.tira(dupla.ctrc(qual));
        todasSincronizam();
        for (const int filial : {1, 2}) {
            EXPECT_EQ(FaturasErradas(de(filial).connection), QStringList()) << filial;
            EXPECT_EQ(pendencias(filial), QStringList()) << filial;
        }
    }
}

TEST_F(Cobrados, AValueThatWaitsOnTheListIsntUsedOnceItsInvoiceHasOtherBills)
{
    const Dupla fatura(1);
    fatura.comeca();
    todasSincronizam();
    em(1);
    fatura.incluiOTerceiro();
    em(2);
    Dados->script.execute("update CTRC set VALOR_TOTAL = 150 where CODIGO = 13");
    todasSincronizam();
    em(1);
    ASSERT_THAT(pendencias(1), testing::ElementsAre(Contem("SET VALOR = 350 ")));
    fatura.tiraOPrimeiro();
    EXPECT_THROW(Pendencias::Usa(Pendencias::Lista()[0]["CODIGO"].toLongLong()), std::runtime_error);
    EXPECT_EQ(FaturasErradas(banco.connection), QStringList());
}

struct Contas : Filiais {};
TEST_F(Contas, APayableIsPaidWithTheValueThatItHad)
{
    const char *paga =
        "update CONTAS_FINANCEIRO set DATA_REALIZADO = '01.12.2026', VALOR_PAGAMENTO = 100 where CODIGO = 7";
    const char *corrige = "update CONTAS_FINANCEIRO set VALOR_A_PAGAR = 150 where CODIGO = 7";
    for (const auto &[matriz, filial, fica, falta] :
         {std::tuple{paga, corrige, "100/100", "já foi paga. Estorne"},
          {corrige, paga, "150/0", "Foram pagos 100,00, mas a conta é de 150,00"}}) {
        em(1);
        Dados->script.execute(
            "insert into CONTAS_FINANCEIRO (CODIGO, DESCRICAO, VALOR_A_PAGAR) values (7, 'LUZ', 100)");
        todasSincronizam();
        em(1);
        Dados->script.execute(matriz);
        em(2);
        Dados->script.execute(filial);
        todasSincronizam();
        for (const int cada : {1, 2}) {
            EXPECT_EQ(de(cada).value("select cast(VALOR_A_PAGAR as integer) || '/' || "
                                     "cast(coalesce(VALOR_PAGAMENTO, 0) as integer) from CONTAS_FINANCEIRO"), fica);
            EXPECT_THAT(pendencias(cada), testing::ElementsAre(Contem(falta)));
        }
        em(1);
        parte<Button>(*dialogo("TfrmImportacaoExportacao"), "btnUsar").click();
        EXPECT_THAT(disse.last().toStdString(), testing::HasSubstr(falta));
        Dados->script.execute("delete from CONTAS_FINANCEIRO where CODIGO = 7");
        for (const int cada : {1, 2}) de(cada).execute("delete from INTEGRACAO_PENDENCIAS");
    }
}

// Both do so on the day when it is due.
TEST_F(Contas, WhatIsPaidFromTwoAccountsIsPaidTwice)
{
    for (const int filial : {1, 2})
        for (const int conta : {1, 2})
            de(filial).execute("insert into CONTA_BANCARIA (COD_CONTA_BANCARIA, DESCRICAO) values (:conta, 'CAIXA')",
                               {{"conta", conta}});
    em(1);
    for (const int codigo : {7, 8})
        Dados->script.execute("insert into CONTAS_FINANCEIRO (CODIGO, DESCRICAO, VALOR_A_PAGAR) "
                              "values (:codigo, 'LUZ', 100)", {{"codigo", codigo}});
    todasSincronizam();
    for (const auto &[filial, codigo, conta] : {std::tuple(1, 7, 1), {1, 8, 1}, {2, 7, 1}, {2, 8, 2}}) {
        em(filial);
        Dados->script.execute("update CONTAS_FINANCEIRO set DATA_REALIZADO = '01.12.2026', VALOR_PAGAMENTO = 100, "
                              "COD_CONTA_BANCARIA = :conta where CODIGO = :codigo",
                              {{"conta", conta}, {"codigo", codigo}});
    }
    todasSincronizam();
    for (const int filial : {1, 2})
        EXPECT_THAT(pendencias(filial), testing::ElementsAre(Contem("CODIGO = 8 -- Esta conta já foi paga")));
}

TEST_F(Cobrados, ABillThatIsCancelledWhileItsGoodsAreDeliveredIsOnTheLists)
{
    em(1);
    for (const int numero : {1, 2, 3})
        Dados->script.execute("insert into CTRC (CODIGO, COD_FILIAL, CANCELADO, VALOR_TOTAL) "
                              "values (:numero, 1, 'F', 100)", {{"numero", numero}});
    todasSincronizam();
    const auto muda = [](const char *como, int numero) {
        Dados->script.execute("update CTRC set " + QString(como) + " where CODIGO = :n and COD_FILIAL = 1",
                              {{"n", numero}});
    };
    const char *cancela = "CANCELADO = 'T', DATA_CANCELADO = '01.12.2026'", *entrega = "DATA_ENTREGA = '01.12.2026'";
    em(1);
    muda(cancela, 1), muda(entrega, 2), muda(cancela, 3);
    em(2);
    muda(entrega, 1), muda(cancela, 2);
    todasSincronizam();
    for (const int filial : {1, 2})
        EXPECT_THAT(pendencias(filial),
                    testing::ElementsAre(Contem("CODIGO = 1 and COD_FILIAL = 1 -- Este conhecimento foi cancelado, mas "
                                                "a mercadoria foi entregue"),
                                         Contem("CODIGO = 2 and COD_FILIAL = 1 -- Este")));
    em(1);
    muda("DATA_ENTREGA = null", 1); // it was another's
    Pendencias::Descarta(Pendencias::Lista().last()["CODIGO"].toLongLong());
    todasSincronizam();
    for (const int filial : {1, 2}) EXPECT_EQ(pendencias(filial), QStringList());
}

TEST_F(Cobrados, OnePersonAtATimeHasAnInvoice)
{
    em(1);
    Fatura{{1, 1}}.emite({});
    todasSincronizam();
    for (const int filial : {1, 2}) {
        em(filial);
        Dados->script.execute("insert into DUPLICATA_MOVIMENTACAO (COD_DUPLICATA_MOVIMENTACAO, COD_FILIAL) "
                              "values (5, :filial)", {{"filial", filial}});
        Dados->script.execute("insert into DUPLICATA_MOVIMENTACAO_ITEM (COD_MOVIMENTACAO_ITEM, COD_FILIAL, "
                              "COD_DUPLICATA_MOVIMENTACAO, TIPO, COD_DUPLICATA, COD_FILIAL_DUPLICATA, BLOQUEADO) "
                              "values (5, :filial, 5, 'D', 1, 1, 'T')", {{"filial", filial}});
    }
    todasSincronizam();
    const QString com = "select list(COD_FILIAL) from DUPLICATA_MOVIMENTACAO_ITEM where BLOQUEADO = 'T'";
    for (const int filial : {1, 2}) {
        EXPECT_EQ(de(filial).value(com), "1");
        EXPECT_THAT(pendencias(filial), testing::ElementsAre(Contem("já está na movimentação 5 da filial 1.")));
    }
    em(1);
    const qint64 aviso = Pendencias::Lista()[0]["CODIGO"].toLongLong();
    EXPECT_THROW(Pendencias::Usa(aviso), std::runtime_error);
    Dados->script.execute("update DUPLICATA_MOVIMENTACAO_ITEM set BLOQUEADO = 'F' where COD_FILIAL = 1");
    Pendencias::Usa(aviso);
    todasSincronizam();
    for (const int filial : {1, 2}) {
        EXPECT_EQ(de(filial).value(com), "2");
        EXPECT_EQ(pendencias(filial), QStringList());
    }
}

} // namespace
