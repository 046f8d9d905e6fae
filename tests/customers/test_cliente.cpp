#include "clientes.h"

#include "customers/AlteracaoStatusCliente.h"
#include "customers/ClienteDaNota.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(Clientes, ANewOneIsKnownByHisDocument)
{
    banco.execute("update PARAMENTROS_CLIENTE set COD_STATUS_INICIAL = 1, COD_TABELA = 0");
    TfrmCadCliente form;
    form.BtInserir.click();
    digita(form, empresa());
    EXPECT_TRUE(form.BtGravarClick());
    EXPECT_THAT(disse.texts(), IsEmpty());
    EXPECT_EQ(form.TbPrincipal.string("COD_CLIENTE"), "1122233300018101");
    EXPECT_EQ(
        banco
            .value("select CNPJ || ' ' || SEQUENCIAL || TIPO_CADASTRO || ' ' || COD_FILIAL || ' ' || COD_USUARIO || ' "
                   "' || "
                   "DATA_CAD || ' ' || COD_STATUS || COD_TABELA || ' ' || INSCRICAO || ' ' || RAZAOSOCIAL from CLIENTE")
            .toString(),
        "11222333000181 1J 1 201 2026-03-05 10 110042490114 TECIDOS AURORA LTDA");
}

// Everything is missing and everything is required: each refusal names the next thing, in this order.
TEST_F(Clientes, AsksForOneThingAfterTheOther)
{
    QStringList flags;
    Query parameters(dados.IB_Frelvano);
    parameters.select("select * from PARAMENTROS_CLIENTE").open();
    for (const Column &column : parameters.columns())
        if (column.name.endsWith("_OBRIG") && column.name != u"TABELA_TRANS_OBRIG") flags << column.name + " = 'T'";
    banco.execute("update PARAMENTROS_CLIENTE set COD_STATUS_INICIAL = null, COD_TABELA = null, " + flags.join(", "));

    struct Passo
    {
        const char *pede, *coluna;
        QVariant valor;
    };
    const Passo passos[] = {
        {"Informe o CNPJ / CPF do cliente", "CNPJ", "11222333000182"},
        {"CNPJ Inválido!", "CNPJ", "11222333000181"},
        {"Informe a Razão Social do cliente", "RAZAOSOCIAL", "AURORA"},
        {"Informe o número da inscrição estadual", "INSCRICAO", "110042490115"},
        {"Informe o Status do Cliente", "COD_STATUS", 1},
        {"É obrigatório informar o regime de tributação para os clientes com CNPJ", "CODIGO_REGIME_TRIBUTACAO", 2},
        {"É obrigatório informar o nome fantasia", "NOMEFANTASIA", "AURORA"},
        {"É obrigatório informar o Telefone 1", "TELEFONE1", "1133334444"},
        {"É obrigatório informar o Telefone 2", "TELEFONE2", "11933334444"},
        {"É obrigatório informar o E-Mail", "EMAIL", "a@aurora.example/b@aurora.example"},
        {"Para separar vários emails utilize ponto e virgula ( ; )", "EMAIL", "a@aurora.example;b@aurora.example"},
        {"É obrigatório informar o Código CNAE", "COD_CNAE", "4641901"},
        {"É obrigatório informar o número do cep de transporte", "ENDERECO_ENTREGA_CEP", "01310100"},
        {"É obrigatório informar o endereço de transporte", "ENDERECO_ENTREGA_LOGRADOURO", "AVENIDA PAULISTA"},
        {"É obrigatório informar o número do endereço de transporte", "ENDERECO_ENTREGA_NUMERO", "900"},
        {"É obrigatório informar o complemento do endereço de transporte", "ENDERECO_ENTREGA_COMPLEMENTO", "SALA 1"},
        {"É obrigatório informar o bairro do endereço de transporte", "ENDERECO_ENTREGA_BAIRRO", "BELA VISTA"},
        {"É obrigatório informar a cidade do endereço de transporte", "ENDERECO_ENTREGA_CIDADE", "SÃO PAULO"},
        {"É obrigatório informar o UF do endereço de transporte", "ENDERECO_ENTREGA_COD_UF", 35},
        {"É obrigatório informar o contato para transporte", "CONTATO_TRANSPORTE", "ANA"},
        {"É obrigatório informar os horários de funcionamento para transporte", "ABRE", "12:30"},
        {"É obrigatório informar os horários de funcionamento para transporte", "INICIO_ALMOCO", "12:00"},
        {"É obrigatório informar os horários de funcionamento para transporte", "FIM_ALMOCO", "11:00"},
        {"É obrigatório informar os horários de funcionamento para transporte", "FECHA", "07:00"},
        {"É obrigatório informar uma observação para transporte", "OBS_TRANSPORTE", "DOCA 2"},
        {"É obrigatório informar o número do cep de cobrança", "ENDERECO_COBRANCA_CEP", "01310100"},
        {"É obrigatório informar o endereço de cobrança", "ENDERECO_COBRANCA_LOGRADOURO", "AVENIDA PAULISTA"},
        {"É obrigatório informar o número para cobrança", "ENDERECO_COBRANCA_NUMERO", "900"},
        {"É obrigatório informar o complemento para cobrança", "ENDERECO_COBRANCA_COMPLEMENTO", "SALA 2"},
        {"É obrigatório informar o bairro para cobrança", "ENDERECO_COBRANCA_BAIRRO", "BELA VISTA"},
        {"É obrigatório informar a cidade para cobrança", "ENDERECO_COBRANCA_CIDADE", "SÃO PAULO"},
        {"É obrigatório informar a UF para cobrança", "ENDERECO_COBRANCA_COD_UF", 35},
        {"É obrigatório informar o contato para cobrança", "CONTATO_COBRANCA", "RUI"},
        {"É obrigatório informar uma observação para cobrança", "OBS_FATURAMENTO", "DIA 5"},
        {"Informe o codigo IBGE da cidade do endereço de entrega", "ENDERECO_ENTREGA_CIDADE_IBGE", "3550308"},
        {"Informe o codigo IBGE da cidade do endereço de cobrança", "ENDERECO_COBRANCA_CIDADE_IBGE", "3550308"},
        {"A hora de abertura não pode ser menor que \r\nO horário de início do almoço", "ABRE", "11:30"},
        {"A hora de abertura não pode ser menor que \r\nO horário de início do almoço", "ABRE", "08:00"},
        {"A hora de início de almoço não pode ser menor que\r\nO horário de fim do almoço", "FIM_ALMOCO", "13:00"},
        {"Inscrição Estadual inválida para SP", "INSCRICAO", "110.042.490.114"},
        {"Não foi informado a tabela de cálculo do cliente.\r\nDeseja continuar?", "COD_TABELA", 0},
    };
    TfrmCadCliente form;
    form.BtInserir.click();
    for (const auto &[pede, coluna, valor] : passos) {
        disse.clear();
        disse.answer(Message::Answer::No);
        ASSERT_FALSE(form.BtGravarClick());
        ASSERT_TRUE(disse.last().startsWith(pede)) << qPrintable(disse.last());
        digita(form, {{coluna, valor}});
    }
    disse.clear();
    EXPECT_TRUE(form.BtGravarClick());
    EXPECT_THAT(disse.texts(), IsEmpty());
}

TEST_F(Clientes, InTheMiddleOfABillOnlyItsTaxAsksForTheRegime)
{
    banco.execute("update PARAMENTROS_CLIENTE set COD_STATUS_INICIAL = 1, COD_TABELA = 0");
    for (const bool peloRegime : {true, false}) {
        banco.execute("update PARAMETROS_CTRC set ICMS_POR_REGIME_TRIBUTACAO = :qual",
                      {{"qual", peloRegime ? "T" : "F"}});
        Dados->tbParametro_CTRC.reopen();
        TfrmCadCliente form;
        form.OutraTela = true;
        form.BtInserir.click();
        digita(form, empresa() + Valores{{"CODIGO_REGIME_TRIBUTACAO", QVariant()}});
        EXPECT_EQ(form.BtGravarClick(), !peloRegime) << disse.last().toStdString();
        if (form.Editando()) form.BtCancelarClick();
    }
}

// Who may not say where the bills go registers customers all the same.
TEST_F(Clientes, NobodyIsAskedForWhatHeMayNotFillIn)
{
    banco.execute("update PARAMENTROS_CLIENTE set COD_STATUS_INICIAL = 1, COD_TABELA = 0, CEP_COBRAN_OBRIG = 'T'");
    TfrmCadCliente form;
    form.pnlEnderecoCobranca.setEnabled(false);
    form.BtInserir.click();
    digita(form, empresa() + Valores{{"ENDERECO_COBRANCA_CIDADE_IBGE", QVariant()}});
    EXPECT_TRUE(form.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(guardado("ENDERECO_COBRANCA_CIDADE_IBGE"), guardado("ENDERECO_ENTREGA_CIDADE_IBGE"));
}

// Who typed one address isn't asked for its city again, but half of another is no address.
TEST_F(Clientes, TheBillsGoWhereTheGoodsGoUnlessAnotherAddressIsTyped)
{
    TfrmCadCliente form;
    form.BtInserir.click();
    digita(form, empresa() + Valores{{"ENDERECO_COBRANCA_CIDADE_IBGE", QVariant()}});
    digita(form, {{"ENDERECO_COBRANCA_LOGRADOURO", "RUA B"}});
    EXPECT_FALSE(form.BtGravarClick());
    digita(form, {{"ENDERECO_COBRANCA_LOGRADOURO", QVariant()}});
    EXPECT_TRUE(form.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(guardado("ENDERECO_COBRANCA_CIDADE_IBGE"), guardado("ENDERECO_ENTREGA_CIDADE_IBGE"));

    // Registers that were taken over from elsewhere often have one address.
    for (const char *parte : {"TIPO", "LOGRADOURO", "NUMERO", "COMPLEMENTO", "BAIRRO", "CEP", "CIDADE", "COD_UF"})
        banco.execute(QString("update CLIENTE set ENDERECO_COBRANCA_CIDADE_IBGE = null, ENDERECO_COBRANCA_%1 = null")
                          .arg(parte));
    form.TbPrincipal.reopen();
    form.btnEditar2.click();
    digita(form, {{"TELEFONE1", "1133334444"}});
    EXPECT_TRUE(form.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(guardado("ENDERECO_COBRANCA_CIDADE_IBGE || ENDERECO_COBRANCA_LOGRADOURO"),
              guardado("ENDERECO_ENTREGA_CIDADE_IBGE || ENDERECO_ENTREGA_LOGRADOURO"));
}

TEST_F(Clientes, TheDocumentTellsWhoHeIs)
{
    const struct { const char *documento, *legenda, *tipo, *inscricao, *mensagem; } casos[] = {
        {"11222333000181", "CNPJ", "J", "", ""},
        {"52998224725", "CPF", "F", "ISENTO", ""},
        {"52998224726", "CPF", "J", "", "CPF Inválido!"},
        {"1234567", "CPF/CNPJ", "J", "", "Dígitos insuficientes!"},
    };
    for (const auto &c : casos) {
        TfrmCadCliente form;
        disse.clear();
        form.BtInserir.click();
        form.edtCnpj.setValue(c.documento);
        form.edtCnpjExit();
        EXPECT_EQ(form.edtCnpj.labelText(), c.legenda);
        EXPECT_EQ(form.TbPrincipal.string("TIPO_CADASTRO"), c.tipo) << c.documento;
        EXPECT_EQ(form.edtInscricao.text(), c.inscricao);
        EXPECT_EQ(disse.last(), c.mensagem);
        EXPECT_EQ(form.TbPrincipal.string("CNPJ"), c.documento) << "what was typed stays";
        form.BtCancelar.click();
    }
}

TEST_F(Clientes, AFarmerKeepsTheRegistrationThatHeTyped)
{
    TfrmCadCliente form;
    form.BtInserir.click();
    digita(form, empresa("52998224725") + Valores{{"INSCRICAO", "P-01100424.3/002"}});
    EXPECT_TRUE(form.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(guardado("INSCRICAO", "5299822472501"), "011004243002");
    form.btnEditar2.click();
    EXPECT_TRUE(form.BtGravarClick()) << "also when he is saved again";
}

TEST_F(Clientes, WhoIsExemptStaysSoHoweverItIsWritten)
{
    TfrmCadCliente form;
    form.BtInserir.click();
    digita(form, empresa() + Valores{{"INSCRICAO", "ISENTO."}});
    EXPECT_TRUE(form.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(form.TbPrincipal.string("INSCRICAO"), "ISENTO");
}

TEST_F(Clientes, WhoIsRegisteredAlreadyIsShownInstead)
{
    cadastra("11444777000161");
    const QString codigo = cadastra();
    disse.clear();
    TfrmCadCliente form;
    form.OutraTela = true;
    form.BtInserirClick();
    telas.then<TfrmCadCliente>([](auto &form) {
        form.edtCnpj.setValue("11222333000181");
        form.edtCnpjExit();
    });
    EXPECT_EQ(form.exec(), QDialog::Accepted);
    EXPECT_EQ(form.TbPrincipal.string("COD_CLIENTE"), codigo);
    EXPECT_FALSE(form.Editando());
    EXPECT_THAT(disse.texts(), IsEmpty());
}

// The caller says his name first, and a wrong number may be another customer's.
TEST_F(Clientes, WhoTurnsOutToBeRegisteredIsShown)
{
    const QString codigo = cadastra();
    disse.clear();
    TfrmCadCliente form;
    form.BtInserir.click();
    form.edtCnpj.setValue("11222333000181");
    form.edtCnpjExit();
    EXPECT_FALSE(form.Editando());
    EXPECT_EQ(form.TbPrincipal.string("COD_CLIENTE"), codigo);
    EXPECT_THAT(disse.texts(), IsEmpty());
}

TEST_F(Clientes, ForeignOnesGetNumbersAndCorporateOnesShareADocument)
{
    for (int numero = 1; numero <= 2; ++numero) {
        TfrmCadCliente form;
        form.setProperty("Cliente_Exterior", true); // as the menu does
        form.BtInserir.click();
        EXPECT_FALSE(form.edtPais.isHidden());
        digita(form, {{"RAZAOSOCIAL", "ACME INC"}, {"ENDERECO_ENTREGA_PAIS", 4}});
        EXPECT_TRUE(form.BtGravarClick()) << disse.last().toStdString();
        const QString codigo = QString::number(numero);
        EXPECT_EQ(guardado("CNPJ || ' ' || SEQUENCIAL || ' ' || INSCRICAO || ' ' || ENDERECO_ENTREGA_PAIS", codigo),
                  codigo + ' ' + codigo + " ISENTO 4");
        EXPECT_EQ(guardado("ENDERECO_COBRANCA_CIDADE || ' ' || ENDERECO_COBRANCA_CIDADE_IBGE", codigo),
                  "EXTERIOR 9999999");
    }
    cadastra();
    const auto corporativo = [this] {
        TfrmCadCliente form;
        form.Cliente_Corporativo = true;
        form.BtInserir.click();
        digita(form, empresa());
        EXPECT_TRUE(form.BtGravarClick()) << disse.last().toStdString();
        return form.TbPrincipal.string("COD_CLIENTE") + form.TbPrincipal.string("TIPO_CADASTRO");
    };
    EXPECT_EQ(corporativo(), "1122233300018102C");
    EXPECT_EQ(corporativo(), "1122233300018103C");
    banco.execute("update CLIENTE set COD_CLIENTE = '1122233300018199' where COD_CLIENTE = '1122233300018103'");
    EXPECT_EQ(corporativo(), "1122233300018121401C") << "the hundred is full";
}

// He was typed with another company's document, or moved his business to a new one.
TEST_F(Clientes, WhoeverOwnsACorrectedDocumentCanStillBeRegistered)
{
    cadastra();
    {
        TfrmCadCliente form;
        form.BtEditar.click();
        form.btnEditar2.click();
        digita(form, {{"CNPJ", "11444777000161"}});
        ASSERT_TRUE(form.BtGravarClick()) << disse.last().toStdString();
    }
    EXPECT_EQ(cadastra(), "1122233300018102");
    EXPECT_EQ(cadastra("11444777000242"), "1144477700024201");
    EXPECT_EQ(linhas("select CNPJ from CLIENTE order by COD_CLIENTE"),
              QStringList({"11444777000161", "11222333000181", "11444777000242"}));
}

// A foreign customer is changed in the common register, too.
TEST_F(Clientes, ForeignOnesStayEditable)
{
    {
        TfrmCadCliente form;
        form.Cliente_Exterior = true;
        form.BtInserir.click();
        digita(form, {{"RAZAOSOCIAL", "ACME INC"}});
        EXPECT_FALSE(form.BtGravarClick());
        EXPECT_EQ(disse.last(), "Informe o país do cliente");
        digita(form, {{"ENDERECO_ENTREGA_PAIS", 4}});
        EXPECT_TRUE(form.BtGravarClick());
    }
    TfrmCadCliente form;
    form.BtEditar.click();
    form.btnEditar2.click();
    digita(form, {{"RAZAOSOCIAL", "ACME CORP"}});
    EXPECT_TRUE(form.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(guardado("RAZAOSOCIAL || ' ' || ENDERECO_ENTREGA_PAIS", "1"), "ACME CORP 4");
}

// What his former seller sold him is often paid only when he has the next one.
TEST_F(Clientes, ANewSellersPercentageIsNotForTheFormerOnesInvoices)
{
    const QString ana = "52998224725", bruno = "11144477735", carla = "39053344705";
    for (const QString &cpf : {ana, bruno, carla})
        insere("VENDEDOR", {{"CPF_VENDEDOR", cpf}, {"NOME", cpf}, {"PERCENTUAL_COMISSAO", 1}});
    hoje.moveTo(QDateTime({2026, 1, 5}, {9, 0}));
    const QString codigo = cadastra("11222333000181", {{"CPF_VENDEDOR", ana}, {"PERCENTUAL_COMISSAO", 5}});
    insere("DUPLICATA", {{"COD_DUPLICATA", 1}, {"COD_FILIAL", 1}, {"COD_CLIENTE", codigo}, {"CPF_VENDEDOR", ana}});
    const auto muda = [&](int dia, const Valores &valores) {
        hoje.moveTo(QDateTime({2026, 3, dia}, {9, 0}));
        TfrmCadCliente form;
        form.BtEditar.click();
        form.btnEditar2.click();
        digita(form, valores);
        EXPECT_TRUE(form.BtGravarClick()) << disse.last().toStdString();
    };
    const auto comissoes = [&] {
        return linhas(QString("select COMISSAO_COMBINADA('%1', '%2', '2026-03-25') as ANA, "
                              "COMISSAO_COMBINADA('%1', '%3', '2026-03-25') as BRUNO from RDB$DATABASE")
                          .arg(codigo, ana, bruno)).join('|');
    };
    disse.clear();
    muda(10, {{"CPF_VENDEDOR", bruno}, {"PERCENTUAL_COMISSAO", 2}});
    EXPECT_EQ(comissoes(), "5 2");
    muda(12, {{"PERCENTUAL_COMISSAO", 3}});
    EXPECT_EQ(comissoes(), "5 3");
    muda(20, {{"CPF_VENDEDOR", carla}, {"PERCENTUAL_COMISSAO", 4}});
    EXPECT_EQ(comissoes(), "5 3") << "nor a third one's";
    Dados->script.execute("delete from CLIENTE_COMISSAO where CPF_VENDEDOR = :ana", {{"ana", ana}});
    EXPECT_EQ(comissoes(), "2 3") << "a former seller of before these notes has what the first of them tells";
    EXPECT_THAT(disse.texts().filter("comissão"), testing::IsEmpty()) << "nothing was paid yet";
}

TEST_F(Clientes, AWrongPercentageIsCorrectedAlsoForWhatWasPaidBeforeAnotherSellerStoodIn)
{
    const QString ana = "52998224725", bruno = "11144477735";
    for (const QString &cpf : {ana, bruno}) insere("VENDEDOR", {{"CPF_VENDEDOR", cpf}, {"NOME", cpf}});
    hoje.moveTo(QDateTime({2026, 1, 5}, {9, 0}));
    const QString codigo = cadastra("11222333000181", {{"CPF_VENDEDOR", ana}, {"PERCENTUAL_COMISSAO", 1}});
    insere("DUPLICATA", {{"COD_DUPLICATA", 1}, {"COD_FILIAL", 1}, {"COD_CLIENTE", codigo}, {"CPF_VENDEDOR", ana},
                         {"DATA_PAGAMENTO", QDate(2026, 1, 20)}});
    const auto muda = [&](QDate dia, const Valores &valores) {
        hoje.moveTo(QDateTime(dia, {9, 0}));
        TfrmCadCliente form;
        form.BtEditar.click();
        form.btnEditar2.click();
        digita(form, valores);
        EXPECT_TRUE(form.BtGravarClick()) << disse.last().toStdString();
    };
    muda({2026, 2, 1}, {{"PERCENTUAL_COMISSAO", 5}});
    muda({2026, 3, 1}, {{"CPF_VENDEDOR", bruno}});
    muda({2026, 4, 1}, {{"CPF_VENDEDOR", ana}});
    const auto comissoes = [&] {
        return linhas(QString("select COMISSAO_COMBINADA('%1', '%2', '2026-01-20') as A, COMISSAO_COMBINADA('%1', "
                              "'%2', '2026-02-20') as B, COMISSAO_COMBINADA('%1', '%2', '2026-05-20') as C "
                              "from RDB$DATABASE").arg(codigo, ana)).join('|');
    };
    disse.answer(Message::Answer::Yes);
    muda({2026, 5, 1}, {{"PERCENTUAL_COMISSAO", 3}});
    EXPECT_EQ(comissoes(), "1 3 3");
    muda({2026, 6, 1}, {{"CPF_VENDEDOR", bruno}, {"PERCENTUAL_COMISSAO", 2}});
    muda({2026, 7, 1}, {{"CPF_VENDEDOR", ana}}); // with Bruno's percentage
    disse.answer(Message::Answer::Yes);
    muda({2026, 7, 1}, {{"PERCENTUAL_COMISSAO", 4}});
    EXPECT_EQ(comissoes(), "1 4 4");
}

// He is registered in a hurry, and missed in the month's commissions.
TEST_F(Clientes, DuplicatasWithoutASellerMayBeTheFirstOnes)
{
    const QString ana = "52998224725";
    insere("VENDEDOR", {{"CPF_VENDEDOR", ana}, {"NOME", "ANA"}, {"PERCENTUAL_COMISSAO", 1}});
    const QString codigo = cadastra("11222333000181");
    hoje.moveTo(QDateTime({2026, 3, 5}, {9, 0}));
    const QVariant pagamentos[] = {{}, QDate(2026, 1, 31), QDate(2026, 2, 1)};
    for (int numero = 0; const QVariant &paga : pagamentos)
        insere("DUPLICATA", {{"COD_DUPLICATA", ++numero}, {"COD_FILIAL", 1}, {"COD_CLIENTE", codigo},
                             {"DATA_PAGAMENTO", paga}});
    const auto muda = [&](const QVariant &vendedor) {
        TfrmCadCliente form;
        form.BtEditar.click();
        form.btnEditar2.click();
        digita(form, {{"CPF_VENDEDOR", vendedor}});
        EXPECT_TRUE(form.BtGravarClick()) << disse.last().toStdString();
        return linhas("select list(COD_DUPLICATA, ' ') from DUPLICATA where CPF_VENDEDOR is not null").join(' ');
    };
    disse.answer(Message::Answer::No);
    EXPECT_EQ(muda(ana), "");
    EXPECT_TRUE(disse.last().contains("pagas desde 01/02/2026")) << disse.last().toStdString();
    muda({});
    disse.answer(Message::Answer::Yes);
    EXPECT_EQ(muda(ana), "1 3");

    disse.answer(Message::Answer::Yes);
    EXPECT_EQ(muda({}), "") << "she was a mistake";
}

TEST_F(Clientes, AChangedStatusNeedsAReason)
{
    const QString codigo = cadastra();
    TfrmCadCliente form;
    const auto muda = [&](qint64 status, const char *nome) {
        form.BtEditar.click();
        form.btnEditar2.click();
        digita(form, {{"COD_STATUS", status}, {"NOMEFANTASIA", nome}});
        EXPECT_TRUE(form.BtGravarClick());
        return guardado("COD_STATUS || NOMEFANTASIA").toString();
    };
    telas.then<TfrmAlteracaoStatusCliente>([&](auto &janela) {
        janela.edtDescricao.setText("  ");
        janela.BtGravar.click();
        EXPECT_EQ(disse.last(), "É necessário informar uma justificativa");
        janela.BtCancelar.click();
    });
    EXPECT_EQ(muda(5, "A"), "1A") << "the rest is saved";
    EXPECT_EQ(banco.value("select count(*) from ALTERACAO_STATUS_CLIENTE"), 0);

    telas.then<TfrmAlteracaoStatusCliente>([&](auto &janela) {
        janela.edtDescricao.setText(u8"NÃO PAGO \U0001F64F"); // from his message
        janela.BtGravar.click();
        EXPECT_EQ(disse.last(), u8"O banco de dados não guarda o caractere \"\U0001F64F\" de Justificativa.");
        janela.edtDescricao.setText("SEM PAGAMENTO");
        janela.BtGravar.click();
    });
    EXPECT_EQ(muda(5, "B"), "5B");
    EXPECT_EQ(banco
                  .value("select COD_ALTERACAO_STATUS_CLIENTE || ' ' || COD_FILIAL || ' ' || COD_USUARIO || ' ' || "
                         "COD_CLIENTE || ' ' || "
                         "DATA || ' ' || HORA || ' ' || COMENTARIO from ALTERACAO_STATUS_CLIENTE")
                  .toString(),
              "1 1 201 " + codigo + " 2026-03-05 12:00:00.0000 ALTERAÇÃO PARA O STATUS BLOQUEADO\rSEM PAGAMENTO");
    EXPECT_EQ(muda(5, "C"), "5C") << "nothing to justify";
    EXPECT_EQ(form.lblPorqueDoStatus.text(), u"05/03/2026 MARIA: ALTERAÇÃO PARA O STATUS BLOQUEADO: SEM PAGAMENTO");
    EXPECT_THAT(auditoria(),
                ElementsAre("UPDATE CLIENTE " + codigo
                                + " ALTEROU O CLIENTE  CNPJ/CPF 11222333000181 SEQUENCIAL 1 COD INTERNO " + codigo,
                            "UPDATE CLIENTE " + codigo
                                + " ALTEROU O CLIENTE A CNPJ/CPF 11222333000181 SEQUENCIAL 1 COD INTERNO " + codigo,
                            "INSERT ALTERACAO_STATUS_CLIENTE 1 JUSTIFICOU UMA ALTERAÇÃO NO CADASTRO DO CLIENTE "
                                + codigo + " TECIDOS AURORA LTDA",
                            "UPDATE CLIENTE " + codigo
                                + " ALTEROU O CLIENTE B CNPJ/CPF 11222333000181 SEQUENCIAL 1 COD INTERNO " + codigo));
    telas.then<TfrmAlteracaoStatusCliente>([](auto &janela) {
        janela.edtDescricao.setText("PAGOU");
        janela.BtGravar.click();
    });
    EXPECT_EQ(muda(1, "D"), "1D");
    EXPECT_TRUE(form.lblPorqueDoStatus.isHidden());
}

TEST_F(Clientes, ARefusedChangeOfStatusLeavesNoReason)
{
    const QString codigo = cadastra();
    TfrmCadCliente form;
    form.BtEditar.click();
    form.btnEditar2.click();
    digita(form, {{"COD_STATUS", 5}});
    telas.then<TfrmAlteracaoStatusCliente>([](auto &janela) { // once for both tries
        janela.edtDescricao.setText("SEM PAGAMENTO");
        janela.BtGravar.click();
    });
    const auto justificativas = [this] { return banco.value("select count(*) from ALTERACAO_STATUS_CLIENTE"); };
    {
        TransactionGuard colega(banco.connection);
        banco.execute("update CLIENTE set OBS_TRANSPORTE = 'X'");
        EXPECT_FALSE(form.BtGravarClick());
    }
    EXPECT_EQ(justificativas(), 0);
    EXPECT_TRUE(form.BtGravarClick()) << disse.last().toStdString();
    EXPECT_EQ(justificativas(), 1);
}

// As a bill of lading does it with the parties of an electronic invoice.
TEST_F(Clientes, OtherWindowsRegisterOneWithoutShowingTheForm)
{
    ClienteDaNota nota{.documento = "11222333000181", .razaoSocial = "Tecidos Aurora Ltda", .inscricao = "110042490114",
                       .telefone = "33334444", .numero = "KM 12 GALPAO 3 MODULO B", .complemento = "fundos",
                       .cep = "1310100", .cidade = "São Paulo", .codigoIbge = "3550308"};
    const Registro novo = CadastraClienteNFe(nota);
    EXPECT_TRUE(novo.gravado()) << disse.last().toStdString();
    EXPECT_EQ(novo["COD_CLIENTE"], "1122233300018101");
    EXPECT_EQ(guardado("ENDERECO_ENTREGA_COD_UF || ' ' || ENDERECO_COBRANCA_COD_UF || ' ' || TELEFONE1"),
              "35 35 33334444");
    EXPECT_EQ(guardado("ENDERECO_ENTREGA_CEP || ' ' || ENDERECO_COBRANCA_COMPLEMENTO"),
              "01310100 KM 12 GALPAO 3 MODULO B FUNDOS");

    nota.razaoSocial = "Outro nome";
    const Registro deNovo = CadastraClienteNFe(nota);
    EXPECT_FALSE(deNovo.gravado());
    EXPECT_EQ(deNovo["RAZAOSOCIAL"], "TECIDOS AURORA LTDA");
    EXPECT_THAT(disse.texts(), IsEmpty()) << "an invoice does not tell the tax regime, nor always the whole telephone";

    banco.execute("update PARAMENTROS_CLIENTE set EMAIL_OBRIG = 'T'");
    nota.documento = "11444777000161";
    telas.then<TfrmCadCliente>([](auto &tela) {
        EXPECT_EQ(tela.edtRazaoSocial.text(), "OUTRO NOME") << "what the invoice tells is there";
        tela.edtEmail.setText("outro@aurora.example");
        tela.BtGravar.click();
    });
    EXPECT_TRUE(CadastraClienteNFe(nota).gravado()) << "completed by the user";
}

TEST_F(Clientes, ANewShopOfAChainHasThePricesOfTheOthers)
{
    for (const char *cnpj : {"11222333000181", "11222333000262"}) cadastra(cnpj);
    banco.execute("insert into TABELA (COD_TABELA, DESCRICAO) values (7, 'REDE')");
    const auto tabelaDaNova = [this](const QString &cnpj) {
        CadastraClienteNFe({.documento = cnpj, .razaoSocial = "REDE", .inscricao = "110042490114",
                            .cidade = "São Paulo", .codigoIbge = "3550308"});
        return banco.value("select COD_TABELA from CLIENTE where CNPJ = :cnpj", {{"cnpj", cnpj}}).toInt();
    };
    banco.execute("update CLIENTE set COD_TABELA = 7 where CNPJ = '11222333000181'");
    EXPECT_NE(tabelaDaNova("11222333000343"), 7) << "one shop alone has them";
    banco.execute("update CLIENTE set COD_TABELA = 7");
    EXPECT_EQ(tabelaDaNova("11222333000424"), 7);
    EXPECT_EQ(guardado("COD_TABELA", cadastra("11222333000696")), 7) << "also typed by hand";

    banco.execute("update CLIENTE set COD_TABELA = (select COD_TABELA from PARAMENTROS_CLIENTE)");
    banco.execute("insert into COTACAO (COD_COTACAO, COD_FILIAL, CNPJ, COD_TABELA, DATA) "
                  "values (1, 1, '11222333000505', 7, '2026-02-20')");
    EXPECT_EQ(tabelaDaNova("11222333000505"), 7) << "by the common one nothing was agreed on with them";
}

TEST_F(Clientes, WhoWasQuotedAPricePaysByItsTable)
{
    for (const char *sql : {"insert into TABELA (COD_TABELA, DESCRICAO) values (7, 'BALCÃO')",
                            "insert into TABELA (COD_TABELA, DESCRICAO) values (8, 'ANTIGA')",
                            "insert into COTACAO (COD_COTACAO, COD_FILIAL, CNPJ, COD_TABELA, DATA) "
                            "values (1, 1, '11222333000181', 7, '2026-02-20')",
                            "insert into COTACAO (COD_COTACAO, COD_FILIAL, CNPJ, COD_TABELA, DATA) "
                            "values (2, 1, '11444777000161', 8, '2025-02-20')"})
        banco.execute(sql);
    EXPECT_EQ(guardado("COD_TABELA", cadastra()), 7);
    EXPECT_NE(guardado("COD_TABELA", cadastra("11444777000161")), 8) << "a year ago";

    banco.execute("update COTACAO set CNPJ = '11444777000242' where COD_COTACAO = 1");
    TfrmCadCliente form;
    form.BtInserirClick();
    const QVariant usual = form.edtTabela.value();
    form.edtCnpj.setValue("11444777000242");
    EXPECT_EQ(form.edtTabela.text(), "BALCÃO");
    form.edtCnpj.setValue("11444777000323");
    EXPECT_EQ(form.edtTabela.value(), usual) << "it was another one's";
    form.edtTabela.setValue(8);
    form.edtCnpj.setValue("11444777000242");
    EXPECT_EQ(form.edtTabela.text(), "ANTIGA") << "agreed on since";
}

TEST_F(Clientes, OtherWindowsShowOne)
{
    cadastra("11444777000161");
    const QString codigo = cadastra();
    TfrmCadCliente form;
    form.OutraTela = true;
    form.TbPrincipal.locate("COD_CLIENTE", codigo);
    form.BtEditarClick();
    EXPECT_EQ(form.edtCnpj.text(), "11.222.333/0001-81");
    EXPECT_EQ(form.edtStatus.text(), "ATIVA");
    EXPECT_EQ(form.edtRegime.text(), "LUCRO PRESUMIDO");
    EXPECT_EQ(form.entrega.edtUF.text(), "SP");
    telas.then<TfrmCadCliente>([](auto &form) { form.btnVoltar.click(); });
    EXPECT_EQ(form.exec(), QDialog::Rejected) << "nothing was saved";
    EXPECT_EQ(form.TbPrincipal.string("COD_CLIENTE"), codigo);
    EXPECT_FALSE(form.TbPrincipal.isEditing());
}

TEST_F(Clientes, GoWithTheirReferences)
{
    cadastra();
    TfrmCadCliente form;
    form.BtEditar.click();
    disse.answer(Message::Answer::Yes);
    EXPECT_TRUE(form.BtExcluirClick());
    EXPECT_THAT(
        auditoria(),
        ElementsAre("DELETE CLIENTE 1122233300018101 EXCLUIU O CLIENTE TECIDOS AURORA LTDA CPF/CNPJ 11222333000181"));
}

} // namespace
