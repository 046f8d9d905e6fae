// What happens while one types: addresses, telephones and sellers, key by key in a window that is shown.
#include "clientes.h"

#include <QDesktopServices>
#include <QTest>
#include <QUrlQuery>

namespace {

using testing::ElementsAre;

struct Digitando : Clientes
{
    TfrmCadCliente form;

    Digitando()
    {
        form.BtInserir.click();
        form.show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&form));
    }
    // Types it over what is there and goes on with Enter.
    void digita(Control &campo, const QString &texto)
    {
        form.activateWindow(); // a scripted window that has gone leaves none active
        campo.focus();
        QCoreApplication::processEvents();
        if (texto.isEmpty()) QTest::keyClick(campo.widget(), Qt::Key_Delete);
        QTest::keyClicks(campo.widget(), texto);
        QTest::keyClick(campo.widget(), Qt::Key_Return);
        QCoreApplication::processEvents();
    }
    QString endereco() const
    {
        QStringList partes;
        for (const char *parte : {"LOGRADOURO", "BAIRRO", "CIDADE", "CIDADE_IBGE", "COD_UF"})
            partes << form.TbPrincipal.string("ENDERECO_ENTREGA_" + QLatin1String(parte));
        return partes.join(u'|');
    }
};

TEST_F(Digitando, APostalCodeBringsTheAddressThatHasNoStreetYet)
{
    digita(form.entrega.edtCep, "0131010");
    EXPECT_EQ(disse.last(), "CEP inválido");
    EXPECT_TRUE(form.entrega.edtCep.hasFocus());
    digita(form.entrega.edtCep, "01310100");
    EXPECT_EQ(endereco(), QString("AVENIDA PAULISTA|BELA VISTA|SÃO PAULO|3550308|35"));
    EXPECT_EQ(form.entrega.edtUF.text(), "SP");
    digita(form.entrega.edtLogradouro, "LARGO");
    digita(form.entrega.edtCep, "20040020");
    EXPECT_EQ(endereco(), QString("LARGO|BELA VISTA|SÃO PAULO|3550308|35"));
    digita(form.entrega.edtLogradouro, "");
    digita(form.entrega.edtCep, "20040020");
    EXPECT_EQ(endereco(), QString("PRAÇA FLORIANO|CENTRO|RIO DE JANEIRO|3304557|33"));
}

TEST_F(Digitando, AnAddressWithoutAStreetIsLookedUpOnlyWhenItsCodeIsTyped)
{
    form.BtCancelar.click();
    cadastra();
    banco.execute("update CLIENTE set ENDERECO_ENTREGA_CEP = '01310100', ENDERECO_ENTREGA_LOGRADOURO = ' ', "
                  "ENDERECO_ENTREGA_BAIRRO = 'ZONA RURAL', ENDERECO_ENTREGA_CIDADE = 'OSASCO'");
    form.TbPrincipal.reopen();
    form.BtEditar.click();
    form.btnEditar2.click();
    const QString antes = endereco();
    form.entrega.edtCep.focus();
    QCoreApplication::processEvents();
    QTest::keyClick(&form.entrega.edtCep, Qt::Key_Return);
    QCoreApplication::processEvents();
    EXPECT_EQ(endereco(), antes);
    digita(form.entrega.edtCep, "01310999"); // too new to be known
    EXPECT_EQ(endereco(), antes);
    digita(form.entrega.edtCep, "01310100");
    EXPECT_TRUE(endereco().startsWith("AVENIDA PAULISTA|")) << endereco().toStdString();
}

TEST_F(Digitando, ACodeTellsTheCity)
{
    digita(form.entrega.edtIbge, "4106902");
    EXPECT_EQ(endereco(), "||CURITIBA|4106902|41");
    digita(form.entrega.edtIbge, "4106999");
    EXPECT_EQ(disse.last(), "Cidade não encontrada no banco de dados com o código do IBGE informado");
    EXPECT_EQ(endereco(), "|||4106999|");
}

TEST_F(Clientes, NobodyIsStoredWithoutTheCityOfHisCode)
{
    TfrmCadCliente form;
    form.BtInserir.click();
    digita(form, empresa() + Valores{{"INSCRICAO", "ISENTO"}, {"ENDERECO_ENTREGA_CIDADE", ""}});
    EXPECT_FALSE(form.BtGravarClick());
    EXPECT_EQ(disse.last(), "Informe o código IBGE da cidade do endereço de entrega");
}

TEST_F(Digitando, AnIncompleteTelephoneIsRefused)
{
    digita(form.edtTele1, "333344");
    EXPECT_EQ(disse.last(), "Telefone inválido");
    EXPECT_TRUE(form.edtTele1.hasFocus());
    digita(form.edtTele1, "1133334444");
    digita(form.edtTele2, "");
    EXPECT_EQ(disse.texts().size(), 1);
    EXPECT_EQ(form.edtTele1.text(), "(11)3333-4444");
}

TEST_F(Digitando, EnterLeadsPastATelephoneThatANotaBroughtWithoutItsAreaCode)
{
    form.TbPrincipal.set("TELEFONE1", "33334444");
    form.edtTele1.focus();
    QTest::keyClick(&form.edtTele1, Qt::Key_Return);
    QCoreApplication::processEvents();
    EXPECT_TRUE(form.edtTele2.hasFocus());
    EXPECT_TRUE(disse.texts().isEmpty());
}

TEST_F(Digitando, AnUnknownSellerIsRegisteredOnTheWay)
{
    digita(form.edtCpfVendedor, "52998224726");
    EXPECT_EQ(disse.last(), "O CPF informado não é válido");
    EXPECT_TRUE(form.edtCpfVendedor.hasFocus());

    digita(form.edtCpfVendedor, "52998224725"); // the register is cancelled
    EXPECT_TRUE(form.TbPrincipal.isNull("CPF_VENDEDOR"));
    EXPECT_TRUE(form.edtCpfVendedor.hasFocus());

    telas.then<TFrModeloCadastro>([](auto &vendedor) {
        EXPECT_EQ(vendedor.TbPrincipal.string("CPF_VENDEDOR"), "52998224725");
        Programa::digita(vendedor, {{"NOME", "RAFAEL"}, {"COD_FILIAL", 1}, {"CIDADE", "CAMPINAS"}});
        vendedor.BtGravar.click();
    });
    digita(form.edtCpfVendedor, "52998224725");
    EXPECT_EQ(form.edtVendedor.text(), "RAFAEL");
    EXPECT_EQ(form.edtVendedorCidade.text(), "CAMPINAS");
    EXPECT_THAT(telas.opened(), ElementsAre("TfrmCadVendedor", "TfrmCadVendedor"));
}

TEST_F(Clientes, AddressesRememberWhoChangedThem)
{
    banco.execute("insert into VENDEDOR (CPF_VENDEDOR, NOME) values ('52998224725', 'RAFAEL')");
    cadastra();
    const auto datas = [this] {
        return guardado(
                   "coalesce(ALTERACAO_END_TRANSPORTE, '-') || coalesce(USUARIO_ALTE_END_TRANSPORTE, '') || ' ' || "
                   "coalesce(ALTERACAO_END_COBRANCA, '-') || ' ' || coalesce(VENDEDOR_ALTERADO_EM, '-')")
            .toString();
    };
    EXPECT_EQ(datas(), "2026-03-05MARIA 2026-03-05 -");
    EXPECT_EQ(
        guardado(
            "'[' || ENDERECO_ENTREGA_NUMERO || '] ' || ENDERECO_COBRANCA_LOGRADOURO || ' ' || ENDERECO_COBRANCA_CEP"),
        "[ ] AVENIDA PAULISTA 01310100")
        << "bills go where the goods go, unless told otherwise";

    const struct
    {
        const char *coluna;
        QVariant valor;
        const char *datas;
    } casos[] = {
        {"TELEFONE1", "1133334444", "2026-03-05MARIA 2026-03-05 -"},
        {"ENDERECO_ENTREGA_CIDADE_IBGE", "3509502", "2026-03-05MARIA 2026-03-05 -"},
        {"ENDERECO_ENTREGA_COMPLEMENTO", "DOCA 2", "2026-03-06MARIA 2026-03-05 -"},
        {"CPF_VENDEDOR", "52998224725", "2026-03-06MARIA 2026-03-05 2026-03-07"},
        {"ENDERECO_COBRANCA_CEP", "", "2026-03-06MARIA 2026-03-08 2026-03-07"},
        {"ENDERECO_ENTREGA_COD_UF", QVariant(), "2026-03-09MARIA 2026-03-08 2026-03-07"},
    };
    TfrmCadCliente form;
    form.BtEditar.click();
    int dia = 4;
    for (const auto &[coluna, valor, esperado] : casos) {
        hoje.moveTo(QDateTime(QDate(2026, 3, dia++), QTime(9, 0)));
        form.btnEditar2.click();
        digita(form, {{"INSCRICAO", "ISENTO"}, {coluna, valor}});
        EXPECT_TRUE(form.BtGravarClick()) << disse.last().toStdString();
        EXPECT_EQ(datas(), esperado) << coluna;
    }
    EXPECT_TRUE(guardado("ENDERECO_ENTREGA_COD_UF").isNull());
    EXPECT_EQ(form.edtAlteracaoTransporte.text(), "09/03/2026 MARIA");
}

TEST_F(Clientes, TakeACarriersData)
{
    banco.execute("insert into TRANSPORTADORES (COD_TRANSPORTADOR, COD_FILIAL, CNPJ, RAZAO_SOCIAL, ENDERECO_CIDADE, "
                  "COD_UF, CONTATO) "
                  "values (1, 1, '11222333000181', 'RIO MANSO', 'SÃO PAULO', 35, 'ANA')");
    TfrmCadCliente form;
    EXPECT_TRUE(form.btnImportarTransportador.isHidden());
    EXPECT_NE(form.btnImportarTransportador.parentWidget(), &form); // it has a place for when it is shown
    form.BtInserir.click();
    form.edtCnpj.setValue("11444777000161");
    form.btnImportarTransportador.click();
    EXPECT_EQ(disse.last(), "Transportador não encontrado com este CNPJ");
    form.edtCnpj.setValue("11222333000181");
    form.btnImportarTransportador.click();
    const QStringList recebidos{form.edtRazaoSocial.text(), form.entrega.edtCidade.text(), form.entrega.edtUF.text(),
                                form.edtContatoTransporte.text()};
    EXPECT_THAT(recebidos, ElementsAre("RIO MANSO", "SÃO PAULO", "SP", "ANA"));
}

struct Navegador : QObject
{
    Q_OBJECT
public:
    QUrl aberto;
    Navegador() { QDesktopServices::setUrlHandler("https", this, "abre"); }
    ~Navegador() override { QDesktopServices::unsetUrlHandler("https"); }
    Q_INVOKABLE void abre(const QUrl &url) { aberto = url; }
};

TEST_F(Clientes, ShowAddressesOnTheMap)
{
    Navegador navegador;
    TfrmCadCliente form;
    form.BtInserir.click();
    digita(form,
           empresa() + Valores{{"ENDERECO_ENTREGA_LOGRADOURO", "RUA A & B #2"}, {"ENDERECO_ENTREGA_BAIRRO", "SÉ"}});
    form.imgGoolgleMapsTransporte.click();
    EXPECT_EQ(QUrlQuery(navegador.aberto).queryItemValue("q", QUrl::FullyDecoded), "RUA A & B #2, ,SÉ,SÃO PAULO-SP");
}

} // namespace

#include "test_enderecos.moc"
