// One shipment the whole way, from the main window of a company that has just been installed.
#include "../app/programa.h"

#include "../net/testmail.h"
#include "../report/pages.h"
#include "base/clock.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "escritorio/escritorio.h"
#include "escritorio/servidor.h"
#include "sefaz/sefaz.h"
#include "ui/files.h"

namespace {

using testing::AllOf;
using testing::HasSubstr;
using Valores = Tela::Valores;

const QString remetente = "90720002000148", vendedor = "90010020055", motorista = "90040050050",
              seguradora = "90760006000150";

// The postal code brings the rest.
Valores endereco(const QString &prefixo) { return {{prefixo + "CEP", "13010111"}, {prefixo + "NUMERO", "1200"}}; }

std::string arquivo(const QString &caminho) { return contentOf(Paths::real(caminho)).toStdString(); }

// As a scanner reads the first page.
QString barrasDe(const Document &documento)
{
    const QString pdf = Paths::real("boleto.pdf");
    documento.savePdf(pdf);
    run("pdftoppm", {"-r", "300", "-singlefile", "-png", pdf, pdf});
    return QString::fromStdString(run("zbarimg", {"-q", "--raw", pdf + ".png"})).trimmed();
}

struct Estrada : Programa, testing::WithParamInterface<bool> // on a server
{
    Clock::Fixed relogio{QDate(2026, 11, 9)};
    std::optional<TestServer> servidor;
    Sefaz sefaz;
    TestMail &correio = TestMail::server();
    std::optional<Escritorio> eu;

    Estrada()
    {
        dados.Desconecta();
        banco.connection.close();
        if (GetParam()) {
            mudaParaServidor(servidor.emplace().address());
            dados.DefineEnderecos(IniConf::le());
        }
        dados.AbreTabelas();
        dados.qrUsuario.locate("LOGIN", "MARIA");
        correio.trust();
        correio.forget();
        eu.emplace();
    }
    ~Estrada() override
    {
        eu.reset();
        dados.Desconecta();
    }

    void passaPara(QDate dia) { relogio.moveTo(QDateTime(dia, {12, 0})); }
    std::string impresso() const
    {
        return eu->impressos.empty() ? "" : linesOf(eu->impressos.back(), 30).simplified().toStdString();
    }

    void instala()
    {
        eu->abre("Cadastro.Filiais", [](Tela filial) {
            filial.mostra("COD_FILIAL", 1).edita().digita(endereco(""));
            filial.digita({{"CNPJ", Sefaz::cnpjDaDemonstracao},
                           {"RAZAO_SOCIAL", "TRANSPORTADORA SERRA CLARA LTDA"},
                           {"INSCRICAO", "244001013116"},
                           {"TELEFONE1", "1933330100"},
                           {"RNTRC", "90710001"},
                           {"CERTIFICADO_DIGITAL", Sefaz::instalarCertificado()}});
            filial.grava();
        });
        eu->cadastra("Cadastro.Financeiro.Contabilidades", Valores{{"RAZAO_SOCIAL", "PONTO CERTO"},
                                                                   {"CPF", "90050060058"},
                                                                   {"CRC", "SP123456"},
                                                                   {"EMAIL", "contato@pontocerto.example"}}
                                                               + endereco("ENDERECO_"));
        eu->cadastra("Cadastro.Transporte.Seguradoras",
                     {{"CNPJ", seguradora}, {"RAZAO_SOCIAL", "SEGURADORA HORIZONTE S/A"}, {"APOLICE", "540012345"}});
        eu->abre("Ferramentas.Parametros", [this](Tela parametros) {
            parametros.digita({{"CNPJ_SEGURADORA_PADRAO", seguradora},
                               {"EMAIL_CTE_SMTP", correio.host},
                               {"EMAIL_CTE_PORTA", correio.smtps},
                               {"EMAIL_CTE_USUARIO", "maria"},
                               {"EMAIL_CTE_SENHA", correio.password},
                               {"EMAIL_CTE_EMAIL", "cte@serraclara.example"}});
            parametros.grava();
        });
        eu->cadastra("Cadastro.Transporte.Motoristas", {{"CPF", motorista},
                                                        {"NOME", "CÉLIA ANDRADE"},
                                                        {"RG", "204005006"},
                                                        {"RG_EMISSAO", QDate(2005, 4, 1)},
                                                        {"INSS", "12045006007"},
                                                        {"VALIDADE_CNH", QDate(2030, 9, 2)}});
        eu->cadastra("Cadastro.Transporte.Veiculos.CadastroDeVeiculo",
                     {{"PLACA", "SRC1A01"}, {"TARA", 9000}, {"CAPACIDADE", 14000}});
        eu->cadastra(
            "Cadastro.Vendedores",
            {{"CPF_VENDEDOR", vendedor}, {"NOME", "RAFAEL"}, {"COD_FILIAL", 1}, {"PERCENTUAL_COMISSAO", "2,5"}});
    }

    // 431,70 a tonne and 0,3 % of the goods' value, with 12 % of ICMS.
    void fazPrecos()
    {
        for (const char *cidade : {"CAMPINAS", "BELO HORIZONTE"})
            eu->abre("Cadastro.Transporte.Destino", [&](Tela destino) {
                destino.novo().aperta("btnCidade",
                                      {[&](Tela lista) { lista.digita({{"edPesquisa", cidade}}).grava(); }});
                destino.digita({{"COD_FILIAL", 1}}).grava();
            });
        eu->cadastra("Cadastro.Transporte.Rotas", {{"COD_ORIGEM", 1},
                                                   {"COD_DESTINO", 2},
                                                   {"DESCRICAO", "CPQ - BHZ"},
                                                   {"COD_FILIAL_ORIGEM", 1},
                                                   {"COD_FILIAL_DESTINO", 1}});
        eu->cadastra("Cadastro.Transporte.Impostos.RegrasParaImpostos",
                     {{"COD_IMPOSTO", 1}, {"COD_ROTA", 1}, {"ALIQUOTA", 12}, {"CONTRIBUINTE", "T"}});
        eu->abre("Cadastro.Transporte.Tabelas.Tabelas", [](Tela tabela) {
            Query &regras = *tabela.como<Window>().findChild<Query *>("qrRegraPadrao");
            tabela.novo().digita({{"DESCRICAO", "INDÚSTRIA"}});
            regras.locate("DESCRICAO", "FRETE PESO POR TONELADA");
            tabela.digita({{"edtInicio", 1}, {"edtValor", "431,70"}}).aperta("btnInserreRegra");
            regras.locate("DESCRICAO", "GRIS");
            tabela.digita({{"edtValor", "0,3"}}).aperta("btnInserreRegra");
            tabela.aperta("btnSelecionaTodas").grava();
        });
    }

    void abreCobranca()
    {
        for (const char *pasta : {"Remessas", "Retornos"}) QDir().mkpath(Paths::real(pasta));
        eu->cadastra("Cadastro.Faturamento.Bancos", {{"COD_BANCO", 1}, {"DESCRICAO", "BANCO DO BRASIL"}});
        eu->cadastra("Cadastro.Financeiro.ContaBancaria",
                     {{"COD_BANCO", 1}, {"AGENCIA", "1234"}, {"CONTA", "45678"}, {"DESCRICAO", "MOVIMENTO"}});
        eu->cadastra("Cadastro.Faturamento.Convenios", {{"DESCRICAO", "SIMPLES"},
                                                        {"COD_BANCO", 1},
                                                        {"COD_CONTA_BANCARIA", 1},
                                                        {"AGENCIA", "1234"},
                                                        {"AGENCIA_DV", "3"},
                                                        {"CONTA", "45678"},
                                                        {"CONTA_DV", "9"},
                                                        {"NUMERO_CONVENIO", "1234567"},
                                                        {"COD_CEDENTE", "1234567"},
                                                        {"CARTEIRA", "17"},
                                                        {"CARTEIRA_MODALIDADE", "019"},
                                                        {"TIPO_CARTEIRA", "S"},
                                                        {"GERA_REMESSA", "T"},
                                                        {"PADRAO_ARQUIVO_REMESSA", "Banco Brasil CNAB 240"},
                                                        {"LOCAL_ARQ_REMESSA", "Remessas"},
                                                        {"PADRAO_ARQUIVO_RETORNO", "Banco Brasil CNAB 400"},
                                                        {"LOCAL_ARQ_RETORNO", "Retornos"}});
        eu->cadastra("Cadastro.Faturamento.GrupoDeFaturamento", {{"DESCRICAO", "DIA 10"},
                                                                 {"DIA_VENCIMENTO", 10},
                                                                 {"COD_TIPO_COBRANCA_FATURAMENTO", 1},
                                                                 {"COD_CONVENIO_COBRANCA", 1}});
    }

    void ganhaCliente()
    {
        eu->cadastra("btnCliente", Valores{{"CNPJ", remetente},
                                           {"RAZAOSOCIAL", "TECELAGEM ALVORADA LTDA"},
                                           {"INSCRICAO", "244002029119"},
                                           {"CODIGO_REGIME_TRIBUTACAO", 2},
                                           {"EMAIL", "fiscal@alvorada.example"},
                                           {"COD_TABELA", 1},
                                           {"COD_GRUPO_FATURAMENTO", 1},
                                           {"CPF_VENDEDOR", vendedor}}
                                       + endereco("ENDERECO_ENTREGA_") + endereco("ENDERECO_COBRANCA_"));
    }
};
INSTANTIATE_TEST_SUITE_P(ArquivoEServidor, Estrada, testing::Bool());

TEST_P(Estrada, TheQuotedAmountArrivesEverywhereToTheCent)
{
    instala();
    fazPrecos();
    abreCobranca();
    ganhaCliente();

    // 340 kg make 146,778 and goods of 790,65 make 2,37195. The receiver is new: the NF-e registers him.
    Escritorio::Carga carga;
    carga.nota.emitente = Escritorio::parte(remetente);
    carga.nota.emissao = Clock::now();
    EXPECT_EQ(eu->cota(carga).toText(), "149,15");
    EXPECT_EQ(eu->pedeColeta(carga), 1);

    const qint64 ctrc = eu->digitaConhecimento(carga);
    eu->transmite(ctrc);
    const QString chave = sefaz.autorizados().value(0);
    EXPECT_THAT(impresso(), HasSubstr("149,15"));
    EXPECT_THAT(arquivo("cte/Transmitidos/2026/" + chave + "-cte.xml"),
                AllOf(HasSubstr("<vTPrest>149.15<"), HasSubstr("<vRec>149.15<"), HasSubstr("<vICMS>17.90<"),
                      HasSubstr(sefaz.protocolo(chave).toStdString())));
    eu->comConhecimento(ctrc, [](Tela tela) { tela.como<TfrmCadCTRC>().EnviaXmlPorEmail(); });
    ASSERT_EQ(correio.received().size(), 1) << qPrintable(eu->conversa.ouvido.join(u'\n'));
    EXPECT_THAT(QJsonDocument(correio.received()[0]).toJson().toStdString(),
                AllOf(HasSubstr("fiscal@alvorada.example"), HasSubstr(chave.toStdString() + "-cte.xml")));

    const Escritorio::Viagem viagem{1, motorista, "SRC1A01", {ctrc}};
    const qint64 manifesto = eu->manifesta(viagem);
    eu->autoriza(manifesto);
    EXPECT_THAT(arquivo("mdfe/Transmitidos/" + sefaz.autorizados().value(1) + "-mdfe.xml"),
                HasSubstr("<chCTe>" + chave.toStdString()));
    passaPara({2026, 11, 10});
    eu->encerra(manifesto);
    eu->saiParaEntrega(viagem);
    eu->confirmaEntrega({ctrc});

    passaPara({2026, 11, 30});
    const QList<qint64> duplicatas = eu->fatura({2026, 11, 1}, {2026, 11, 30});
    ASSERT_EQ(duplicatas.size(), 1);
    eu->remete(duplicatas);
    const QStringList remessas = QDir(Paths::real("Remessas")).entryList(QDir::Files);
    ASSERT_EQ(remessas.size(), 1);
    EXPECT_THAT(arquivo("Remessas/" + remessas[0]), HasSubstr("10122026000000000014915"));
    eu->imprimeBoletos(duplicatas);
    const QString barras = barrasDe(eu->impressos.back());
    EXPECT_EQ(barras.size(), 44);
    EXPECT_EQ(barras.mid(5, 14), "16560000014915"); // due on 10/12/2026

    passaPara({2026, 12, 10});
    eu->recebePeloBanco(duplicatas);
    EXPECT_EQ(Escritorio::consulta("select VALOR_PAGO || ' ' || COD_BARRA from DUPLICATA").toString(),
              "149.15 " + barras);
    eu->abre("Relatorios.Vendas.Comissao", [](Tela comissao) {
        comissao.digita({{"edtVendedor", vendedor}, {"edtDataInicio", Clock::today()}, {"edtDataFim", Clock::today()}});
        comissao.grava();
    });
    EXPECT_THAT(impresso(), HasSubstr("131,25 3,28")); // 2,5 % of what is left after the tax

    passaPara({2026, 12, 15}); // the books are those of the month before
    eu->abre("Faturamento.LivrosDeRegistros.DeSaida",
             [](Tela livro) { livro.grava({[](Tela primeira) { primeira.digita({{"edtNumPagina", 1}}).grava(); }}); });
    EXPECT_THAT(impresso(), AllOf(HasSubstr("149,15"), HasSubstr("17,90")));
    eu->abre("Faturamento.LivrosDeRegistros.Apuracao", Escritorio::confirma());
    EXPECT_THAT(impresso(), HasSubstr("149,15 149,15 17,90"));
    FileDialog::Script escolhe;
    escolhe.answer(Paths::real("sped.txt"));
    eu->abre("Faturamento.SpedFiscal", Escritorio::confirma());
    EXPECT_THAT(arquivo("sped.txt"),
                AllOf(HasSubstr(chave.toStdString() + "|09112026|09112026|0||149,15|"),
                      HasSubstr("|D190|000|6352|12,00|149,15|149,15|17,90|"), HasSubstr("|E110|17,90|")));
}

} // namespace
