// Two installations that share all they can: what the windows write in one arrives in the other.
#include "demonstracao.h"

#include "admin/sync/Sincronizacao.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "escritorio/escritorio.h"
#include "escritorio/servidor.h"
#include "finance/invoices/Duplicata.h"

namespace {

struct DuasFiliais : NaDemonstracao
{
    TestDatabase outra{TestDatabase::Installation};
    QTemporaryDir caixa;
    QStringList tabelas;

    DuasFiliais()
    {
        instalaEm(outra);
        for (TestDatabase *filial : {&outra, &banco}) {
            Paths::writeWhole(filial->folder() + "Instalacao.conf", "integracao.chave = uma chave bem comprida\n");
            if (filial == &outra) {
                for (const QString tabela : {"CONFIGURACAO", "PARAMETROS_CTRC", "PARAMETROS_COLETA"})
                    filial->execute("update " + tabela + " set COD_FILIAL = 2");
                filial->execute("update PARAMETROS_FATURAMENTO set NUM_DUPLICATA = 200001"); // set apart, once
            }
            filial->execute("update CONFIG_IMPORTACAO_EXPORTACAO set CAMINHO_LOCAL_EXPORTACAO = :pasta, "
                            "CAMINHO_LOCAL_IMPORTACAO = :pasta",
                            {{"pasta", caixa.path()}});
            trabalhaEm(*filial);
            tabelas = filial->value("select list(CHAVE) from (" + TabelasCompartilhaveis + ')').toString().split(u',');
            for (const QString &tabela : tabelas)
                dados.IB_ConexaoAuxiliar.execute("insert into INTEGRACAO_TABELAS_EXPORTAR values (:t)",
                                                 {{"t", tabela}});
        }
    }
    ~DuasFiliais() override { dados.Desconecta(); }

    void em(TestDatabase &filial, const std::function<void(Escritorio &)> &trabalho)
    {
        trabalhaEm(filial);
        Escritorio eu;
        const auto sincroniza = [&] {
            eu.abre("btnIntegracaDados", [&](Tela troca) {
                troca.grava();
                EXPECT_TRUE(eu.conversa.ouvido.last().startsWith("Sincronização concluída"))
                    << qPrintable(parte<Memo>(troca.como<Window>(), "mmoRelato").text());
            });
        };
        sincroniza();
        trabalho(eu);
        sincroniza();
    }

    static void criaTabela(Escritorio &eu, const QString &nome)
    {
        eu.abre("Cadastro.Transporte.Tabelas.Tabelas", [&](Tela tabela) {
            tabela.novo().digita({{"DESCRICAO", nome}});
            tabela.como<Window>().findChild<Query *>("qrRegraPadrao")->locate("DESCRICAO", "GRIS");
            tabela.digita({{"edtValor", "0,3"}}).aperta("btnInserreRegra").aperta("btnSelecionaTodas").grava();
        });
    }

    static QStringList linhas(TestDatabase &filial, const QString &tabela)
    {
        QStringList todas;
        Query linha(filial.connection);
        linha.select("select * from " + tabela).open();
        for (bool mais = linha.first(); mais; mais = linha.next())
            for (const Column &coluna : linha.columns())
                if (!linha.isNull(coluna.name))
                    todas << linha.string(linha.columns()[0].name) + ' ' + coluna.name + '='
                                 + linha.string(coluna.name);
        todas.sort();
        return todas;
    }
};

TEST_F(DuasFiliais, HaveTheSameRowsAfterADaysWorkInEach)
{
    const QDate hoje = Clock::today();
    const Clock::Fixed relogio(hoje); // scripts carry whole seconds
    const qint64 antes = banco.value("select count(*) from CTRC").toLongLong();
    em(banco, [&](Escritorio &eu) {
        criaTabela(eu, "D'ÁGUA");
        Escritorio::Carga carga; // to a new customer
        carga.nota.emitente = Escritorio::parte("90720002000148");
        eu.cota(carga);
        eu.digitaConhecimento(carga);
        eu.fatura(hoje.addYears(-1), hoje);
    });
    em(outra, [&](Escritorio &eu) {
        criaTabela(eu, "SUL");
        Escritorio::Carga carga{.rota = 2};
        carga.nota.emitente = Escritorio::parte("90730003000173");
        carga.nota.destinatario = Escritorio::parte("90720002000148");
        eu.digitaConhecimento(carga);
        eu.recebe(eu.fatura(hoje, hoje).value(0));
    });
    em(banco, [](Escritorio &) {});

    EXPECT_EQ(banco.value("select count(*) from CTRC"), antes + 2);
    for (const QString &tabela : tabelas) {
        if (tabela == u"USUARIO") continue; // each has salted MARIA's password by itself
        const QStringList aqui = linhas(banco, tabela), la = linhas(outra, tabela);
        QStringList diferentes;
        std::ranges::set_symmetric_difference(aqui, la, std::back_inserter(diferentes));
        EXPECT_EQ(diferentes.mid(0, 8), QStringList()) << qPrintable(tabela);
    }
}

TEST_F(DuasFiliais, ExchangeWhatAServerKeeps)
{
    dados.Desconecta();
    const TestServer servidor;
    mudaParaServidor(servidor.address());
    Paths::writeWhole(Paths::real("Instalacao.conf"),
                      "banco.senha = segredo\nintegracao.chave = uma chave bem comprida\n");
    em(banco, [](Escritorio &eu) { eu.cadastra("Cadastro.Setores", {{"DESCRICAO", "FROTA"}}); });
    em(outra, [](Escritorio &) {});
    EXPECT_EQ(outra.value("select count(*) from SETOR where DESCRICAO = 'FROTA'"), 1);
}

// The bank knows a title by this number alone, and neither branch waits for the other.
TEST_F(DuasFiliais, NumberTheirInvoicesApart)
{
    QSet<qint64> numeros;
    for (TestDatabase *filial : {&banco, &outra, &banco, &outra})
        em(*filial, [&](Escritorio &) {
            const qint64 numero = Duplicatas::ProximoNumero();
            numeros << numero;
            Dados->script.execute("insert into DUPLICATA (COD_DUPLICATA, COD_FILIAL) values (:numero, :filial)",
                                  {{"numero", numero}, {"filial", Dados->tbConfig.value("COD_FILIAL")}});
        });
    trabalhaEm(banco);
    numeros << Duplicatas::ProximoNumero();
    trabalhaEm(outra);
    numeros << Duplicatas::ProximoNumero();
    EXPECT_EQ(numeros.size(), 6);
}

TEST_F(DuasFiliais, CorrectEachItsOwnDocuments)
{
    qint64 ctrc = 0;
    em(outra, [&](Escritorio &eu) {
        Escritorio::Carga carga{.rota = 2};
        carga.nota.emitente = Escritorio::parte("90730003000173");
        carga.nota.destinatario = Escritorio::parte("90720002000148");
        ctrc = eu.digitaConhecimento(carga);
    });
    em(banco, [&](Escritorio &eu) {
        eu.conversa.recusa = {"logado em outra filial."};
        eu.trabalhaNa(2);
        for (const char *botao : {"btnEditar2", "BtExcluir", "BtInserir"}) {
            eu.comConhecimento(ctrc, [&](Tela tela) { tela.aperta(botao); });
            EXPECT_TRUE(eu.conversa.ouvido.last().endsWith(" lá.")) << qPrintable(eu.conversa.ouvido.last());
        }
    });
}

// From a branch where they were unloaded, in the name of the one that issued their bill.
TEST_F(DuasFiliais, MakeManifestsInOneNameAtOnce)
{
    qint64 primeiro = 0, segundo = 0;
    const auto manifesta = [](Escritorio &eu, qint64 ctrc) {
        eu.conversa.recusa = {"Deseja cancelar"};
        eu.trabalhaNa(1);
        eu.manifesta({1, "90040050050", "SRC1A01", {ctrc}});
    };
    em(banco, [&](Escritorio &eu) {
        Escritorio::Carga carga;
        carga.nota.emitente = Escritorio::parte("90720002000148");
        primeiro = eu.digitaConhecimento(carga);
        segundo = eu.digitaConhecimento(carga);
    });
    em(outra, [&](Escritorio &eu) {
        manifesta(eu, segundo);
        EXPECT_GT(ProximoCodigo("RPA", "COD_RPA"), 20'000'000);
        trabalhaEm(banco);
        manifesta(eu, primeiro);
        trabalhaEm(outra);
    });
    em(banco, [](Escritorio &) {});
    EXPECT_EQ(banco.value("select count(distinct COD_MANIFESTO) from CTRC where CODIGO in (:um, :outro) "
                          "and COD_FILIAL = 1 and exists (select * from MANIFESTO M "
                          "where M.COD_MANIFESTO = CTRC.COD_MANIFESTO and M.COD_FILIAL_CADASTRO = 1)",
                          {{"um", primeiro}, {"outro", segundo}}),
              2);
}

TEST_F(DuasFiliais, GoOnInTheHeadOfficesDatabase)
{
    const auto digita = [](Escritorio &eu) {
        Escritorio::Carga carga{.rota = 2};
        carga.nota.emitente = Escritorio::parte("90730003000173");
        carga.nota.destinatario = Escritorio::parte("90720002000148");
        return eu.digitaConhecimento(carga);
    };
    qint64 ultimo = 0;
    em(outra, [&](Escritorio &eu) { ultimo = digita(eu); });
    em(banco, [&](Escritorio &eu) {
        Dados->script.execute("update CONFIG_IMPORTACAO_EXPORTACAO set EXPORTAR_PARA_TODAS_FILIAIS = 'F'");
        eu.trabalhaNa(2);
        eu.conversa.recusa = {"logado em outra filial."};
        EXPECT_THROW(digita(eu), std::runtime_error) << "the head office's counter is behind";
        EXPECT_TRUE(eu.conversa.ouvido.last().contains("Número do último"));
        Dados->script.execute("update PARAMETROS_CTRC set NUMERO = :ultimo", {{"ultimo", ultimo}});
        EXPECT_EQ(digita(eu), ultimo + 1);
        eu.altera(ultimo, {{"OBS", "ENTREGAR PELA MANHA"}}); // it came along as a draft
        eu.exclui(ultimo);
        Dados->script.execute("update CONFIG_IMPORTACAO_EXPORTACAO set EXPORTAR_PARA_TODAS_FILIAIS = 'T'");
    });
}

} // namespace
