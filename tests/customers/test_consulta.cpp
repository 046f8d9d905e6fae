// A customer is filled in from his CNPJ, by a local server that plays the three sources.
#include "../dfe/servidor.h"
#include "clientes.h"

#include "base/ansi.h"
#include "customers/consulta/Consulta_Dados_Cadastrais.h"

namespace {

using Pedido = ServidorFiscal::Pedido;
using Resposta = ServidorFiscal::Resposta;
using Resultado = TfrmConsulta_Dados_Cadastrais_Resultado;
using testing::HasSubstr;

constexpr const char *receitaWs = R"({"atividade_principal": [{"text": "Transporte", "code": "49.30-2-02"}],
    "qsa": [{"nome": "O SOCIO"}], "nome": "Aurora → Têxtil", "fantasia": "********", "cnpj": "11.222.333/0001-81",
    "situacao": "ATIVA", "abertura": "31/02/2001", "logradouro": "R DAS FLORES", "municipio": "CAMPINAS", "uf": "SP",
    "numero": "123456789012345678901234567890", "bairro": "CENTRO", "cep": "13.010-000"})";

struct Consulta : Clientes
{
    std::function<Resposta(const Pedido &)> responde;
    ServidorFiscal servidor{[this](const Pedido &pedido) { return responde(pedido); }};
    std::optional<TfrmCadCliente> form;
    int paciencia = 60; // seconds

    Consulta()
    {
        Paths::writeWhole(Paths::real("Autoridades.pem"), Autoridade::padrao().pem());
        QString settings;
        for (const char *source : {"receita", "receitaws", "cnpjja"})
            settings += QStringLiteral("consulta.%1 = %2\n").arg(source, servidor.url(""));
        Paths::writeWhole(Paths::real("Instalacao.conf"), settings.toUtf8());
        Settings::reload();
        form.emplace();
        form->BtInserir.click();
        digita(*form,
               {{"CNPJ", "11222333000181"}, {"NOMEFANTASIA", "DIGITADO"}, {"ENDERECO_ENTREGA_BAIRRO", "MEU BAIRRO"}});
    }
    void consulta(const char *source)
    {
        banco.execute("update CONFIGURACAO set CONSULTA_RECEITA_LOCAL = :fonte, TIMEOUT_CONSULTA_RECEITA = :segundos, "
                      "TOKEN_CONSULTA_RECEITA = :token",
                      {{"fonte", source}, {"segundos", paciencia}, {"token", Secret::encrypt("segredo")}});
        dados.tbConfig.refreshRow();
        form->btnPesquisaReceitaFederal.click();
    }
    void aceita()
    {
        telas.then<Resultado>([](auto &dialog) { dialog.BtGravar.click(); });
    }
    QString cliente(const QStringList &columns)
    {
        QStringList values;
        for (const QString &column : columns) values << form->TbPrincipal.string(column);
        return values.join(u'|');
    }
};

TEST_F(Consulta, TakesWhatIsTickedAsItCanBeStored)
{
    responde = [](const Pedido &) { return Resposta{200, receitaWs}; };
    consulta("lcReceitaWS"); // cancelled
    EXPECT_EQ(cliente({"RAZAOSOCIAL", "ENDERECO_ENTREGA_CEP"}), "|");

    telas.then<Resultado>([](auto &dialog) {
        dialog.cdsConsulta.locate("Campo_descritivo", "End. Bairro");
        dialog.grdConsulta.setCell("selecionado", "F");
        dialog.BtGravar.click();
    });
    consulta("lcReceitaWS");
    EXPECT_EQ(cliente({"RAZAOSOCIAL", "NOMEFANTASIA", "COD_CNAE", "ENDERECO_ENTREGA_NUMERO", "ENDERECO_ENTREGA_BAIRRO",
                       "ENDERECO_COBRANCA_CEP", "ENDERECO_COBRANCA_CIDADE_IBGE", "ENDERECO_ENTREGA_COD_UF"}),
              u"AURORA ? TÊXTIL|DIGITADO|4930202|12345678901234567890|MEU BAIRRO|13010000|3509502|35"_qs);
    EXPECT_EQ(servidor.pedidos().back().caminho, "/v1/cnpj/11222333000181");
    EXPECT_THAT(servidor.pedidos().back().cabecalhos.toStdString(), HasSubstr("Authorization: segredo"));
    digita(*form, {{"INSCRICAO", "ISENTO"}, {"CODIGO_REGIME_TRIBUTACAO", 2}});
    EXPECT_TRUE(form->BtGravarClick()) << disse.last().toStdString();
}

TEST_F(Consulta, WhoIsBilledElsewhereIsSoAfterwards)
{
    responde = [](const Pedido &) { return Resposta{200, receitaWs}; };
    aceita();
    consulta("lcReceitaWS");
    digita(
        *form,
        {{"INSCRICAO", "ISENTO"}, {"CODIGO_REGIME_TRIBUTACAO", 2}, {"ENDERECO_COBRANCA_LOGRADOURO", "CAIXA POSTAL 9"}});
    ASSERT_TRUE(form->BtGravarClick()) << disse.last().toStdString();
    form->btnEditar2.click();
    aceita();
    consulta("lcReceitaWS");
    EXPECT_EQ(disse.last(), "Os endereços de cobrança e entrega são iguais?");
    EXPECT_EQ(cliente({"ENDERECO_COBRANCA_LOGRADOURO"}), "CAIXA POSTAL 9");
}

TEST_F(Consulta, WhoMovedLosesTheFormerTownsCode)
{
    responde = [](const Pedido &) { return Resposta{200, QByteArray(receitaWs).replace("CAMPINAS", "MOJI MIRIM")}; };
    digita(*form, {{"ENDERECO_ENTREGA_CIDADE", "CAMPINAS"}, {"ENDERECO_ENTREGA_CIDADE_IBGE", "3509502"}});
    aceita();
    consulta("lcReceitaWS");
    EXPECT_EQ(cliente({"ENDERECO_ENTREGA_CIDADE", "ENDERECO_ENTREGA_CIDADE_IBGE"}), "MOJI MIRIM|");
}

TEST_F(Consulta, TheSecondServiceIsAskedAgainAndTellsTheStateRegistration)
{
    responde = [first = true](const Pedido &) mutable {
        if (std::exchange(first, false)) return Resposta{503, "ocupado"};
        return Resposta{200, R"({"name": "Aurora", "alias": null, "tax_id": "11222333000181",
            "registration": {"status": "NULA"}, "primary_activity": {"code": 1234567},
            "sintegra": {"home_state_registration": "110.042.490.114"}})"};
    };
    aceita();
    consulta("lcCnpjJa");
    EXPECT_EQ(cliente({"RAZAOSOCIAL", "INSCRICAO", "COD_CNAE", "ENDERECO_ENTREGA_CIDADE_IBGE"}),
              "AURORA|110042490114||"); // nor the code of just any town
    EXPECT_THAT(disse.last().toStdString(), HasSubstr("situação cadastral NULA"));
    EXPECT_EQ(servidor.pedidos().back().caminho, "/companies/11222333000181?company_max_age=30");
}

TEST_F(Consulta, ABadAnswerIsToldAndCopiesNothing)
{
    const std::pair<Resposta, const char *> cases[] = {
        {{429, "{}"}, "Aguarde um minuto"},
        {{500, "{}"}, "erro 500"},
        {{200, "<html>"}, "não pôde ser lida"},
        {{200, R"({"status": "ERROR", "message": "CNPJ rejeitado"})"}, "CNPJ rejeitado"},
        {{200, R"({"nome": "OUTRA", "cnpj": "90720002000148"})"}, "não é do CNPJ consultado"},
        {{.corpo = receitaWs, .quebrada = true}, "Não foi possível"},
        {{.corpo = receitaWs, .atraso = 2500}, "Não foi possível"}};
    paciencia = 1;
    for (const auto &[answer, said] : cases) {
        responde = [answer = answer](const Pedido &) { return answer; };
        disse.clear();
        consulta("lcReceitaWS");
        EXPECT_THAT(disse.last().toStdString(), testing::AllOf(HasSubstr(said), testing::Not(HasSubstr("segredo"))));
    }
    EXPECT_TRUE(telas.opened().isEmpty());
    EXPECT_EQ(cliente({"RAZAOSOCIAL", "NOMEFANTASIA"}), "|DIGITADO");
}

TEST_F(Consulta, TheRegistryPageWantsItsCaptchaAndItsCookie)
{
    responde = [](const Pedido &pedido) -> Resposta {
        if (pedido.metodo == "GET") return {200, "png", "Set-Cookie: visita=7; Path=/\r\n"};
        if (!pedido.corpo.contains("_gov_br=A%26B&") || !pedido.cabecalhos.contains("visita=7"))
            return {200, "Imagem com os caracteres anti robô"};
        QString page;
        for (const char *cell : {"NÚMERO DE INSCRIÇÃO", "11.222.333/0001-81", "NOME EMPRESARIAL", "AURORA   LTDA",
                                 "NÚMERO", "12", "COMPLEMENTO", "&nbsp;", "MUNICÍPIO", "**CAMPINAS", "UF", "SP"})
            page += QStringLiteral("<td><font\nsize=1>\n  %1\r\n</font></td>\n").arg(cell);
        return {200, Ansi::encode(page)};
    };
    telas.then<TfrmBuscaDadosReceitaFederal>([&](auto &page) {
        page.edtCaptcha.setText("ERRADO");
        page.BtGravar.click();
        EXPECT_EQ(disse.last(), "Tente novamente\r\nCaptcha errado.");
        page.edtCaptcha.setText(" A&B ");
        page.BtGravar.click();
    });
    aceita();
    consulta("");
    EXPECT_EQ(
        cliente({"RAZAOSOCIAL", "ENDERECO_ENTREGA_NUMERO", "ENDERECO_ENTREGA_COMPLEMENTO", "ENDERECO_ENTREGA_CIDADE"}),
        "AURORA LTDA|12||CAMPINAS");
}

} // namespace
