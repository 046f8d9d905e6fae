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
        {"Informe o CNPJ/CPF do cliente", "CNPJ", "11222333000182"},
        {"CNPJ inválido", "CNPJ", "11222333000181"},
        {"Informe a razão social do cliente", "RAZAOSOCIAL", "AURORA"},
        {"Informe o número da inscrição estadual", "INSCRICAO", "110042490115"},
        {"Informe o status do cliente", "COD_STATUS", 1},
        {"É obrigatório informar o regime de tributação para os clientes com CNPJ", "CODIGO_REGIME_TRIBUTACAO", 2},
        {"É obrigatório informar o nome fantasia", "NOMEFANTASIA", "AURORA"},
        {"É obrigatório informar o telefone 1", "TELEFONE1", "1133334444"},
        {"É obrigatório informar o telefone 2", "TELEFONE2", "11933334444"},
        {"É obrigatório informar o e-mail", "EMAIL", "a@aurora.example/b@aurora.example"},
        {"Para separar vários e-mails, utilize ponto e vírgula (;)", "EMAIL", "a@aurora.example;b@aurora.example"},
        {"É obrigatório informar o código CNAE", "COD_CNAE", "4641901"},
        {"É obrigatório informar o número do CEP de transporte", "ENDERECO_ENTREGA_CEP", "01310100"},
        {"É obrigatório informar o endereço de transporte", "ENDERECO_ENTREGA_LOGRADOURO", "AVENIDA PAULISTA"},
        {"É obrigatório informar o número do endereço de transporte", "ENDERECO_ENTREGA_NUMERO", "900"},
        {"É obrigatório informar o complemento do endereço de transporte", "ENDERECO_ENTREGA_COMPLEMENTO", "SALA 1"},
        {"É obrigatório informar o bairro do endereço de transporte", "ENDERECO_ENTREGA_BAIRRO", "BELA VISTA"},
        {"É obrigatório informar a cidade do endereço de transporte", "ENDERECO_ENTREGA_CIDADE", "SÃO PAULO"},
        {"É obrigatório informar a UF do endereço de transporte", "ENDERECO_ENTREGA_COD_UF", 35},
        {"É obrigatório informar o contato para transporte", "CONTATO_TRANSPORTE", "ANA"},
        {"É obrigatório informar os horários de funcionamento para transporte", "ABRE", "12:30"},
        {"É obrigatório informar os horários de funcionamento para transporte", "INICIO_ALMOCO", "12:00"},
        {"É obrigatório informar os horários de funcionamento para transporte", "FIM_ALMOCO", "11:00"},
        {"É obrigatório informar os horários de funcionamento para transporte", "FECHA", "07:00"},
        {"É obrigatório informar uma observação para transporte", "OBS_TRANSPORTE", "DOCA 2"},
        {"É obrigatório informar o número do CEP de cobrança", "ENDERECO_COBRANCA_CEP", "01310100"},
        {"É obrigatório informar o endereço de cobrança", "ENDERECO_COBRANCA_LOGRADOURO", "AVENIDA PAULISTA"},
        {"É obrigatório informar o número para cobrança", "ENDERECO_COBRANCA_NUMERO", "900"},
        {"É obrigatório informar o complemento para cobrança", "ENDERECO_COBRANCA_COMPLEMENTO", "SALA 2"},
        {"É obrigatório informar o bairro para cobrança", "ENDERECO_COBRANCA_BAIRRO", "BELA VISTA"},
        {"É obrigatório informar a cidade para cobrança", "ENDERECO_COBRANCA_CIDADE", "SÃO PAULO"},
        {"É obrigatório informar a UF para cobrança", "ENDERECO_COBRANCA_COD_UF", 35},
        {"É obrigatório informar o contato para cobrança", "CONTATO_COBRANCA", "RUI"},
        {"É obrigatório informar uma observação para cobrança", "OBS_FATURAMENTO", "DIA 5"},
        {"Informe o código IBGE da cidade do endereço de entrega", "ENDERECO_ENTREGA_CIDADE_IBGE", "3550308"},
        {"Informe o código IBGE da cidade do endereço de cobrança", "ENDERECO_COBRANCA_CIDADE_IBGE", "3550308"},
        {"A hora de abertura não pode ser maior que\r\no horário de início do almoço", "ABRE", "11:30"},
        {"A hora de abertura não pode ser maior que\r\no horário de início do almoço", "ABRE", "08:00"},
        {"A hora de início de almoço não pode ser maior que\r\no horário de fim do almoço", "FIM_ALMOCO", "13:00"},
        {"Inscrição estadual inválida para SP", "INSCRICAO", "110.042.490.114"},
        {"Não foi informada a tabela de cálculo do cliente.\r\nDeseja continuar?", "COD_TABELA", 0},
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

TEST_F(Clientes, InTheMiddleOfABillNoTaxRegimeIsAskedFor)
{
    banco.execute("update PARAMENTROS_CLIENTE set COD_STATUS_INICIAL = 1, COD_TABELA = 0");
    for (const bool outraTela : {false, true}) {
        TfrmCadCliente form;
        form.OutraTela = outraTela;
        form.BtInserir.click();
        digita(form, empresa() + Valores{{"CODIGO_REGIME_TRIBUTACAO", QVariant()}});
        EXPECT_EQ(form.BtGravarClick(), outraTela) << disse.last().toStdString();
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
}

TEST_F(Clientes, TheDocumentTellsWhoHeIs)
{
    const struct
    {
        const char *documento, *legenda, *tipo, *inscricao, *mensagem;
    } casos[] = {
        {"11222333000181", "CNPJ", "J", "", ""},
        {"52998224725", "CPF", "F", "ISENTO", ""},
        {"52998224726", "CPF", "J", "", "CPF inválido"},
        {"1234567", "CNPJ/CPF", "J", "", "Dígitos insuficientes"},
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
    const auto digitaCnpj = [](TfrmCadCliente &form) {
        form.edtCnpj.setValue("11222333000181");
        form.edtCnpjExit();
    };
    for (const bool outraTela : {false, true}) {
        TfrmCadCliente form;
        form.OutraTela = outraTela;
        form.BtInserirClick();
        if (outraTela) {
            telas.then<TfrmCadCliente>(digitaCnpj);
            EXPECT_EQ(form.exec(), QDialog::Accepted);
        } else {
            digitaCnpj(form);
        }
        EXPECT_EQ(form.TbPrincipal.string("COD_CLIENTE"), codigo);
        EXPECT_FALSE(form.Editando());
    }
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
    EXPECT_THAT(auditoria(),
                ElementsAre("UPDATE CLIENTE " + codigo
                                + " ALTEROU O CLIENTE  CNPJ/CPF 11222333000181 SEQUENCIAL 1 CÓD. INTERNO " + codigo,
                            "UPDATE CLIENTE " + codigo
                                + " ALTEROU O CLIENTE A CNPJ/CPF 11222333000181 SEQUENCIAL 1 CÓD. INTERNO " + codigo,
                            "INSERT ALTERACAO_STATUS_CLIENTE 1 JUSTIFICOU UMA ALTERAÇÃO NO CADASTRO DO CLIENTE "
                                + codigo + " TECIDOS AURORA LTDA",
                            "UPDATE CLIENTE " + codigo
                                + " ALTEROU O CLIENTE B CNPJ/CPF 11222333000181 SEQUENCIAL 1 CÓD. INTERNO " + codigo));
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
    ClienteDaNota nota{.documento = "11222333000181",
                       .razaoSocial = "Tecidos Aurora Ltda",
                       .inscricao = "110042490114",
                       .telefone = "33334444",
                       .numero = "KM 12 GALPAO 3 MODULO B",
                       .complemento = "fundos",
                       .cep = "1310100",
                       .cidade = "São Paulo",
                       .codigoIbge = "3550308"};
    const Registro novo = CadastraClienteNFe(nota);
    EXPECT_TRUE(novo) << disse.last().toStdString();
    EXPECT_EQ(novo["COD_CLIENTE"], "1122233300018101");
    EXPECT_EQ(guardado("ENDERECO_ENTREGA_COD_UF || ' ' || ENDERECO_COBRANCA_COD_UF || ' ' || TELEFONE1"),
              "35 35 33334444");
    EXPECT_EQ(guardado("ENDERECO_ENTREGA_CEP || ' ' || ENDERECO_COBRANCA_COMPLEMENTO"),
              "01310100 KM 12 GALPAO 3 MODULO B FUNDOS");

    nota.razaoSocial = "Outro nome";
    const Registro deNovo = CadastraClienteNFe(nota);
    EXPECT_EQ(deNovo.desfecho, TFrModeloCadastro::Desfecho::Existente);
    EXPECT_EQ(deNovo["RAZAOSOCIAL"], "TECIDOS AURORA LTDA");
    EXPECT_THAT(disse.texts(), IsEmpty()) << "an invoice does not tell the tax regime, nor always the whole telephone";

    banco.execute("update PARAMENTROS_CLIENTE set EMAIL_OBRIG = 'T'");
    nota.documento = "11444777000161";
    telas.then<TfrmCadCliente>([](auto &tela) {
        EXPECT_EQ(tela.edtRazaoSocial.text(), "OUTRO NOME") << "what the invoice tells is there";
        tela.edtEmail.setText("outro@aurora.example");
        tela.BtGravar.click();
    });
    EXPECT_TRUE(CadastraClienteNFe(nota)) << "completed by the user";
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
        ElementsAre("DELETE CLIENTE 1122233300018101 EXCLUIU O CLIENTE TECIDOS AURORA LTDA CNPJ/CPF 11222333000181"));
}

} // namespace
