// What the customer window lists of a customer, and the seller's view of them.
#include "clientes.h"

#include "app/forms/ModeloPesquisa.h"
#include "app/forms/ModeloRelatorio.h"
#include "app/forms/Selecao.h"
#include "customers/paginas/AtendimentoCliente.h"

namespace {

using enum Message::Answer;
using testing::AllOf;
using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;

QString listed(DataSet &list, const char *column)
{
    QStringList values;
    for (bool more = list.first(); more; more = list.next()) values << list.string(column);
    return values.join(u' ');
}

struct Atendimentos : Clientes
{
    Atendimentos()
    {
        banco.execute("insert into SETOR (COD_SETOR, DESCRICAO) values (71, 'BALCAO')");
        banco.execute(
            "insert into TIPO_ATENDIMENTO (COD_TIPO_ATENDIMENTO, DESCRICAO, AVISAR) values (71, 'QUEIXA', 'T')");
        banco.execute(
            "insert into TIPO_ATENDIMENTO (COD_TIPO_ATENDIMENTO, DESCRICAO, AVISAR) values (72, 'CONTATO', 'F')");
    }
};

TEST_F(Atendimentos, ACallWaitsForItsCustomerRemindsTheClerkAndLeavesItsTrail)
{
    TfrmCadCliente form;
    form.BtInserir.click();
    digita(form, empresa());
    disse.answer(No);
    form.atendimentos.btnRegistrarAtendimento.click();
    EXPECT_TRUE(telas.opened().isEmpty());

    disse.answer(Yes);
    telas.then<TfrmAtendimentoCliente>([&](auto &call) {
        call.edtTipoAtendimento.setValue(71);
        call.edtDescricao.setText("carga molhada");
        call.BtGravar.click();
        EXPECT_EQ(disse.last(), u"Selecione o setor responsável"_qs);
        call.edtSetor.setValue(71);
        call.BtGravar.click();
    });
    form.atendimentos.btnRegistrarAtendimento.click();
    const char *stored =
        "select list(COD_ATEND_CLIENTE || COD_CLIENTE || AVISAR || DESCRICAO) from ATENDIMENTO_CLIENTE";
    EXPECT_EQ(banco.value(stored), "11122233300018101TCARGA MOLHADA");
    EXPECT_EQ(form.atendimentos.lblTotalAtendimentos.text(), "Total 1");
    MostraAvisosAtendimento("1122233300018101");
    EXPECT_EQ(telas.opened().size(), 2);

    telas
        .then<TfrmAtendimentoCliente>([](auto &call) { // deleting one that was never stored
            call.btnExcluir.click();
        })
        .then<TfrmAtendimentoCliente>([](auto &call) {
            call.cbxAvisar.setChecked(false);
            call.BtGravar.click();
        });
    disse.answer(Yes);
    form.atendimentos.btnRegistrarAtendimento.click();
    form.atendimentos.btnEditarAtendimento.click();
    EXPECT_EQ(banco.value(stored), "21122233300018101FCARGA MOLHADA");
    EXPECT_THAT(auditoria().last().toStdString(),
                HasSubstr("ATENDIMENTO_CLIENTE 1 ALTEROU O ATENDIMENTO QUEIXA Nº 1 DO"));
}

// "Detalhar" then leads to the call that was just taken, not to the oldest.
TEST_F(Atendimentos, ACallStaysChosenAfterItWasWritten)
{
    insere("ATENDIMENTO_CLIENTE", {{"COD_ATEND_CLIENTE", 1},
                                   {"COD_FILIAL", 1},
                                   {"COD_CLIENTE", cadastra()},
                                   {"DATA", QDate(2026, 3, 2)},
                                   {"DESCRICAO", "ANTIGO"}});
    TfrmCadCliente form;
    form.BtEditar.click();
    for (const char *texto : {"novo", "corrigido"}) {
        telas.then<TfrmAtendimentoCliente>([texto](auto &call) {
            call.edtTipoAtendimento.setValue(*texto == 'n' ? 71 : 72); // of a new one it tells whether to remind
            call.edtSetor.setValue(71);
            call.edtDescricao.setText(texto);
            call.BtGravar.click();
        });
        (*texto == 'n' ? form.atendimentos.btnRegistrarAtendimento : form.atendimentos.btnEditarAtendimento).click();
    }
    EXPECT_EQ(linhas("select DESCRICAO from ATENDIMENTO_CLIENTE order by 1").join(' '), "ANTIGO CORRIGIDO");
    EXPECT_EQ(valor("select AVISAR from ATENDIMENTO_CLIENTE where DESCRICAO = 'CORRIGIDO'"), "T");
}

TEST_F(Atendimentos, ContactsAndPendingIssuesAreWrittenWhileHeIsOnlyViewed)
{
    cadastra();
    TfrmCadCliente form;
    form.BtEditar.click();
    telas
        .then<TfrmTelaComum>([](auto &dialog) {
            digita(dialog, {{"NOME", "ana"}});
            dialog.BtGravar.click();
        })
        .then<TfrmTelaComum>([](auto &dialog) { digita(dialog, {{"NOME", "GIVEN UP"}}); })
        .then<TfrmTelaComum>([](auto &dialog) {
            digita(dialog, {{"COMENTARIO", "falta o pedido"}});
            dialog.BtGravar.click();
        });
    form.contatos.btnNovoContato.click();
    form.contatos.btnDetalharContato.click();
    form.pendencias.btnRegistraPendenciaFaturamento.click();
    EXPECT_EQ(banco.value("select list(CODIGO || NOME) from CONTATO_CLIENTE"), "1ANA");

    form.pendencias.rdgPendencias.setIndex(2);
    form.pendencias.btnExcluirPendenciaFaturamento.click(); // none is concluded
    EXPECT_EQ(banco.value("select count(*) from DUPLICATA_PENDENCIAS"), 1);
    form.pendencias.rdgPendencias.setIndex(1);
    disse.answer(Yes);
    form.pendencias.btnExcluirPendenciaFaturamento.click();
    EXPECT_EQ(banco.value("select count(*) from DUPLICATA_PENDENCIAS"), 0);
    EXPECT_THAT(auditoria().last().toStdString(), HasSubstr("DO CLIENTE 11222333000181 TECIDOS AURORA LTDA"));
}

TEST_F(Clientes, WhatAColleaguesChangeRefusesCanBeSavedAgain)
{
    insere("DUPLICATA_PENDENCIAS", {{"COD_DUPLICATA_PENDENCIA", 7},
                                    {"COD_FILIAL", 1},
                                    {"COD_CLIENTE", cadastra()},
                                    {"COMENTARIO", "ANTES"},
                                    {"CONCLUIDO", "F"}});
    TfrmCadCliente form;
    form.BtEditar.click();
    telas
        .then<TfrmTelaComum>([this](auto &dialog) {
            banco.execute("update DUPLICATA_PENDENCIAS set COMENTARIO = 'DELE'");
            digita(dialog, {{"COMENTARIO", "meu"}});
            dialog.BtGravar.click();
            EXPECT_THAT(disse.last().toStdString(), AllOf(HasSubstr("DELE"), HasSubstr("Salve de novo")));
            dialog.BtGravar.click();
        })
        .then<TfrmTelaComum>([this](auto &dialog) {
            EXPECT_EQ(banco.value("select COMENTARIO from DUPLICATA_PENDENCIAS"), "meu");
            banco.execute("delete from DUPLICATA_PENDENCIAS");
            digita(dialog, {{"COMENTARIO", "tarde demais"}});
            dialog.BtGravar.click();
        });
    form.pendencias.btnDetalharPendenciaFaturamento.click();
    form.pendencias.btnDetalharPendenciaFaturamento.click();
    EXPECT_TRUE(form.pendencias.qrLista.isEmpty());
}

TEST_F(Clientes, APrivateEntryOfThePhoneBookIsItsOwnersAlone)
{
    banco.execute("insert into USUARIO (COD_USUARIO, UCTYPEREC, NOME, LOGIN) values (301, 'U', 'JOAO', 'JOAO')");
    for (const char *entry : {"1, 301, 'T', 'DELE'", "2, 301, 'F', 'DE TODOS'", "3, 201, 'T', 'MINHA'"})
        banco.execute(
            QStringLiteral("insert into AGENDA_TELEFONICA (COD_FILIAL, COD_AGENDA, COD_USUARIO, PARTICULAR, NOME) "
                           "values (1, %1)")
                .arg(entry));
    auto form = abre("TfrmAgenda");
    EXPECT_EQ(listed(form->TbPrincipal, "COD_AGENDA"), "2 3");
    form->TbPrincipal.first();
    form->BtEditar.click();
    form->btnEditar2.click();
    EXPECT_FALSE(campo(*form, "PARTICULAR").isWritable());
}

struct Vendas : Programa
{
    Clock::Fixed hoje{QDate(2026, 3, 15)};
    ModalScript telas;

    Vendas()
    {
        const auto rows = [&](const char *into, std::initializer_list<const char *> values) {
            for (const char *row : values) banco.execute(QStringLiteral("insert into %1 values (%2)").arg(into, row));
        };
        rows("VENDEDOR (CPF_VENDEDOR, NOME, COD_USUARIO, PERCENTUAL_COMISSAO)", {"'52998224725', 'MARIA', 201, 2.5"});
        rows("CLIENTE (COD_CLIENTE, CNPJ, RAZAOSOCIAL, COD_STATUS, CPF_VENDEDOR, ULTIMA_MOVIMENTACAO, "
             "ENDERECO_ENTREGA_CIDADE)",
             {"'A', '1', 'ALFA', 1, '52998224725', '2026-03-10', 'ITU'",
              "'B', '2', 'BETA', 1, '52998224725', '2026-03-10', 'LINS'",
              "'C', '3', 'GAMA', 1, '52998224725', null, 'ITU'", "'D', '4', 'DELTA', 1, null, '2026-03-10', 'ITU'"});
        rows("CTRC (CODIGO, COD_FILIAL, COD_CLIENTE_ORIGEM, COD_CLIENTE_DESTINO, DATA_EMISSAO, VALOR_TOTAL, "
             "VALOR_ICMS, CIF_FOB, COD_PAGADOR)",
             {"1, 1, 'A', 'A', '2026-03-10', 100, 12, 'C', 'A'", "2, 1, 'A', 'D', '2026-03-10', 100, 12, 'C', 'A'",
              "3, 1, 'D', 'B', '2026-03-10', 900, 0, 'F', 'B'", "4, 1, 'D', 'A', '2025-03-20', 5, 0, 'C', 'D'",
              "5, 1, 'D', 'A', '2025-03-19', 5, 0, 'C', 'D'"});
        rows("DUPLICATA (COD_DUPLICATA, COD_FILIAL, COD_CLIENTE, VALOR, VALOR_PAGO, DATA_PAGAMENTO, DATA_VENCIMENTO)",
             {"1, 1, 'A', 200, 200, '2026-03-12', '2026-03-12'", "2, 1, 'A', 7, null, null, '2026-03-14'",
              "3, 1, 'A', 8, null, null, '2026-03-15'"});
        rows("DUPLICATA_ITENS (COD_CTRC, COD_FILIAL_CTRC, COD_DUPLICATA, COD_FILIAL_DUPLICATA)",
             {"1, 1, 1, 1", "2, 1, 1, 1"});
    }
    std::string seen() { return recolheImpressos() + disse.texts().join(u' ').toStdString(); }
};

TEST_F(Vendas, ACustomersPagesListHisDocumentsWhenTheyAreLookedAt)
{
    banco.execute("update CTRC set DATA_ENTREGA = '2026-03-11' where CODIGO = 1");
    banco.execute("update CTRC set TIPO_CTRC = 'SUBSTITUIÇÃO', ANULAR_COD = 1 where CODIGO = 2");
    banco.execute("update CTRC set COD_PAGADOR = 'A' where CODIGO = 3"); // which he neither sends nor gets
    TfrmCadCliente form;
    form.show();
    form.BtEditar.click();
    EXPECT_FALSE(form.conhecimentos.qrLista.isActive());
    form.pgcOutros.activate(form.conhecimentos);
    EXPECT_EQ(listed(form.conhecimentos.qrLista, "CODIGO"), "2 1");
    form.conhecimentos.rdgCtrc.setIndex(3); // 360 days
    EXPECT_EQ(listed(form.conhecimentos.qrLista, "CODIGO"), "4 2 1");
    form.conhecimentos.btnListagemCTRC.click();
    EXPECT_THAT(seen(), AllOf(HasSubstr("ALFA"), HasSubstr("20/03/2025")));

    form.pgcOutros.activate(form.tabDuplicatas);
    for (const auto &[filter, numbers] : {std::pair{2, "3 2"}, {4, "2"}, {3, "1"}}) {
        form.duplicatas.rdgDuplicatas.setIndex(filter);
        EXPECT_EQ(listed(form.duplicatas.qrLista, "COD_DUPLICATA"), numbers);
    }
    form.duplicatas.btnListagemDuplicata.click();
    const std::string invoices = seen();
    EXPECT_THAT(invoices, AllOf(HasSubstr("000001"), HasSubstr("2 CTRC(s)"), Not(HasSubstr("000002"))));
    EXPECT_EQ(QString::fromStdString(invoices).count("11/03/2026"), 2)
        << "replaced, the goods are delivered all the same";

    form.pgcOutros.activate(form.conhecimentos);
    form.BtProximo.click();
    EXPECT_EQ(listed(form.conhecimentos.qrLista, "CODIGO"), "3");
}

TEST_F(Vendas, ASellerSeesHisOwnCustomersAndCommission)
{
    auto form = dialogo("TfrmMinhaAreaVendedor");
    form->show();
    const auto page = [&](const char *name, const char *column) {
        Page &shown = parte<Page>(*form, name);
        parte<Pages>(*form, "pgcPaginas").activate(shown);
        return listed(*shown.findChild<Query *>(), column);
    };
    EXPECT_EQ(page("tabMeusClientes", "RAZAOSOCIAL"), "ALFA BETA GAMA");
    EXPECT_EQ(page("tabMelhoresClientes", "QTD"), "4 1");
    parte<RadioGroup>(*form, "rdgOrdem").setIndex(1);
    EXPECT_EQ(page("tabMelhoresClientes", "VALOR"), "900 210");
    for (Control *field : parte<Page>(*form, "tabMelhoresClientes").fields())
        if (field->name() == u"rdgPeriodo") field->setValue("mês");
    EXPECT_EQ(page("tabMelhoresClientes", "VALOR"), "900 200");
    EXPECT_EQ(page("tabMovimentacao", "RAZAOSOCIAL"), "ALFA BETA");
    EXPECT_EQ(page("tabSemMovimentacao", "RAZAOSOCIAL"), "GAMA");
    EXPECT_EQ(page("tabComissao", "VALOR_COMISSAO"), "4,4"); // 2,5 % of 200,00 less 24,00 of tax
    EXPECT_EQ(parte<Label>(*form, "lblInfComissao").text(), u"Sua comissão é de 2,5%"_qs);
    EXPECT_THAT(disse.texts(), testing::IsEmpty());
}

TEST_F(Vendas, TheBestCustomersOfASellerAreThoseOfTheReport)
{
    banco.execute("update CTRC set CANCELADO = 'T' where CODIGO = 3"); // typed anew, its freight would count twice
    auto form = dialogo("TfrmMinhaAreaVendedor");
    form->show();
    Page &best = parte<Page>(*form, "tabMelhoresClientes");
    parte<Pages>(*form, "pgcPaginas").activate(best);
    for (const char *period : {"", "mês"}) {
        dynamic_cast<RadioGroup &>(*best.findChild<QWidget *>("rdgPeriodo")).setValue(period);
        EXPECT_EQ(listed(*best.findChild<Query *>(), "RAZAOSOCIAL"), "ALFA") << period;
    }
}

TEST_F(Vendas, TheReportsRankFilterAndAddUp)
{
    const auto print = [&](const char *window, const QList<std::pair<const char *, QVariant>> &fields,
                           const char *city = "") {
        auto form = FormRegistry::create<TfrmModeloRelatorio>(window);
        for (const auto &[name, value] : fields) parte<Control>(*form, name).setValue(value);
        if (*city) {
            ModalScript modal;
            modal.then<TfrmModeloPesquisa>([city](auto &search) {
                search.edPesquisa.setText(city);
                search.BtGravar.click();
            });
            parte<Selecao>(*form, "selCidades").edtEscolha.openSearch();
        }
        form->BtGravar.click();
        return seen();
    };
    const QDate from(2026, 3, 1), to(2026, 3, 31);
    EXPECT_THAT(print("TfrmRelatFiltroCliente", {{"edtVendedor", "52998224725"}}, "ITU"),
                AllOf(HasSubstr("GAMA"), Not(HasSubstr("BETA")), HasSubstr("Total: 2")));
    EXPECT_THAT(print("TfrmRelatMelhoresClientes", {{"edtDataMovimentacaoInicio", from},
                                                    {"edtDataMovimentacaoFim", to},
                                                    {"edtQtdCliente", 1},
                                                    {"rdgListar", "Listar os melhores clientes"},
                                                    {"rdgAnalise", "M.VALOR_TOTAL desc"}}),
                AllOf(HasSubstr("BETA"), Not(HasSubstr("ALFA")), HasSubstr("1 melhores clientes")));
    for (const char *kind : {"Simples", "Detalhado"})
        EXPECT_THAT(
            print("TfrmRelatComissaoVendedor",
                  {{"edtVendedor", "52998224725"}, {"edtDataInicio", from}, {"edtDataFim", to}, {"rdgTipo", kind}}),
            ContainsRegex("Totais.* 176,00 +4,40"));
}

} // namespace
