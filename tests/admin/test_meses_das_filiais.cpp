// Three branches work on the same registers, each with its own rhythm, while programs die and files get lost. In the
// end all have the same.
//
//     FILIAIS_SEMENTES=100-200 build/tests/admin/test_admin --gtest_filter='MesesDasFiliais.*'
#include "comparacao.h"
#include "filiais.h"

#include "app/Registros.h"
#include "base/clock.h"

#include <random>

namespace {

const QStringList registros{"SETOR",  "CLIENTE", "TIPO_ATENDIMENTO", "ATENDIMENTO_CLIENTE", "GRIS", "CONTAS_FINANCEIRO",
                            "FILIAL", "USUARIO", "VEICULO",          "PRODUTO_ESTOQUE"};

// The program dies where it writes, reads or removes a file.
struct Morre : Caixa
{
    std::unique_ptr<Caixa> real;
    int &faltam;
    Morre(Sentido sentido, int &passos) : real(Configurada(sentido)), faltam(passos) {}
    void passo() const
    {
        if (faltam-- == 0) throw 0;
    }
    QStringList lista() override { return passo(), real->lista(); }
    QByteArray le(const QString &nome) override { return passo(), real->le(nome); }
    void grava(const QString &nome, const QByteArray &conteudo) override
    {
        passo();
        real->grava(nome, conteudo);
        passo();
    }
    void apaga(const QString &nome) override { passo(), real->apaga(nome); }
};

struct Meses : Filiais
{
    std::mt19937 acaso;
    QDate hoje{2026, 3, 2};
    int placas = 0;   // none is given twice
    int entraram = 0; // into the stock

    explicit Meses(unsigned semente) : Filiais(3, registros), acaso(semente)
    {
        for (int filial = 1; filial <= 3; ++filial)
            de(filial).execute("insert into PRODUTO_ESTOQUE (COD_PRODUTO, ESTOQUE_ATUAL) values (1, 0)");
    }

    void TestBody() override {}

    int sorteia(int quantos) { return int(acaso() % unsigned(quantos)); }

    // ---- A day's work ----
    static void grava(const QString &tabela, const QString &onde, const std::function<void(Query &)> &como)
    {
        Query linha(Dados->IB_Frelvano);
        linha.select("select * from " + tabela + (onde.isEmpty() ? " where 1 = 0" : " where " + onde)).editable();
        if (tabela == u"CLIENTE") linha.column("ENDERECO_ENTREGA_UF").readOnly = true; // computed
        Registros::Replica(linha);
        linha.open();
        if (!onde.isEmpty() && !linha.first()) return;
        try {
            como(linha);
        } catch (const DatabaseError &) { // in use: the clerk is told
            linha.cancel();
        }
    }
    QString alguma(const QString &tabela, const QString &chave)
    {
        const QList<DataRow> todas =
            Dados->IB_Frelvano.rows("select " + chave + " as CHAVE from " + tabela + " order by 1");
        if (todas.isEmpty()) return QStringLiteral("1 = 0");
        return chave + " = '" + todas[sorteia(int(todas.size()))]["CHAVE"].toString() + u'\'';
    }
    void inclui(const QString &tabela, const QString &chave, const QVariantMap &valores)
    {
        grava(tabela, {}, [&](Query &linha) {
            linha.insert();
            if (!valores.contains(chave)) linha.set(chave, ProximoCodigo(tabela, chave));
            for (const auto &[coluna, valor] : valores.asKeyValueRange()) linha.set(coluna, valor);
            linha.post();
        });
    }
    void altera(const QString &tabela, const QString &chave, const QString &coluna, const QVariant &valor)
    {
        grava(tabela, alguma(tabela, chave), [&](Query &linha) {
            linha.edit();
            linha.set(coluna, valor);
            linha.post();
        });
    }
    void exclui(const QString &tabela, const QString &chave)
    {
        grava(tabela, alguma(tabela, chave), [](Query &linha) { linha.remove(); });
    }
    void trabalha()
    {
        const QString texto = "T" + QString::number(acaso() % 1000);
        const QString cliente = QString::number(11000000000100 + sorteia(30)) + "01"; // the same shippers for all
        const QVariant doCliente = Dados->IB_Frelvano.value("select first 1 COD_CLIENTE from CLIENTE where "
                                                            + alguma("CLIENTE", "COD_CLIENTE"));
        const qint64 filial = Dados->tbConfig.integer("COD_FILIAL");
        switch (sorteia(20)) {
        case 0: return inclui("SETOR", "COD_SETOR", {{"DESCRICAO", texto}});
        case 1: return altera("SETOR", "COD_SETOR", "DESCRICAO", texto);
        case 2: return exclui("SETOR", "COD_SETOR");
        case 3:
        case 4:
            return inclui(
                "CLIENTE", "COD_CLIENTE",
                {{"COD_CLIENTE", cliente}, {"CNPJ", cliente.chopped(2)}, {"RAZAOSOCIAL", texto}, {"TELEFONE1", texto}});
        case 5:
        case 6: return altera("CLIENTE", "COD_CLIENTE", sorteia(2) ? "TELEFONE1" : "TELEFONE2", texto);
        case 7: return exclui("CLIENTE", "COD_CLIENTE");
        case 8:
        case 9:
            return inclui("ATENDIMENTO_CLIENTE", "COD_ATEND_CLIENTE",
                          {{"COD_CLIENTE", doCliente}, {"DESCRICAO", texto}, {"DATA", hoje}});
        case 10: return inclui("CONTAS_FINANCEIRO", "CODIGO", {{"DESCRICAO", texto}, {"COD_FILIAL", filial}});
        case 11: return altera("CONTAS_FINANCEIRO", "CODIGO", "DESCRICAO", texto);
        case 12:
            return inclui("GRIS", "COD_GRIS", {{"COD_GRIS", ValorGenerator("GEN_GRIS")}, {"DATA", hoje}, {"VALOR", 1}});
        case 13: return exclui("ATENDIMENTO_CLIENTE", "COD_ATEND_CLIENTE");
        case 14: {
            const int quantos = 1 + sorteia(9);
            entraram += quantos;
            return Dados->script.execute("update PRODUTO_ESTOQUE set ESTOQUE_ATUAL = ESTOQUE_ATUAL + :quantos "
                                         "where COD_PRODUTO = 1",
                                         {{"quantos", quantos}});
        }
        case 15: return altera("PRODUTO_ESTOQUE", "COD_PRODUTO", "DESCRICAO", texto);
        case 16: return inclui("VEICULO", "PLACA", {{"PLACA", "A" + QString::number(++placas)}, {"MODELO", texto}});
        case 17: return altera("VEICULO", "PLACA", "MODELO", texto);
        case 18: // one office has them registered anew
            if (filial == 2) altera("VEICULO", "PLACA", "PLACA", "N" + QString::number(++placas));
            return;
        case 19: return exclui("VEICULO", "PLACA");
        }
    }

    // ---- What happens to branches ----
    int sincronizaSeNaoMorrer(bool morre = true) // the files sent
    {
        int passos = morre && sorteia(4) == 0 ? sorteia(12) : std::numeric_limits<int>::max();
        try {
            Sincronizacao uma([](const QString &, const QString &) {});
            Morre entrada(Caixa::Sentido::Importacao, passos), saida(Caixa::Sentido::Exportacao, passos);
            uma.Importa(entrada);
            uma.Exporta(saida);
            return uma.enviados;
        } catch (int) {
            return 0;
        }
    }
    void perdeArquivo()
    {
        const QStringList todos = arquivos();
        if (!todos.isEmpty()) QFile::remove(pasta() + todos[sorteia(int(todos.size()))]);
    }

    void vive(int dias)
    {
        const int ritmos[] = {1 + sorteia(2), 1 + sorteia(4), 7 + sorteia(25)};
        for (int dia = 0; dia < dias; ++dia) {
            hoje = hoje.addDays(1);
            for (int filial = 1; filial <= 3; ++filial) {
                const Clock::Fixed relogio(QDateTime(hoje, QTime(8 + filial, sorteia(60))));
                const bool troca = dia % ritmos[filial - 1] == 0;
                if (!troca && sorteia(3)) continue;
                em(filial);
                for (int vezes = sorteia(12); vezes > 0; --vezes) trabalha();
                const Clock::Fixed tarde(QDateTime(hoje, QTime(18 + filial, sorteia(60))));
                if (sorteia(25) == 0) perdeArquivo();
                if (troca) sincronizaSeNaoMorrer();
            }
        }
        int enviados = 1;
        hoje = hoje.addDays(1);
        for (int hora = 8; hora < 16 && enviados > 0; ++hora) {
            enviados = 0;
            for (int filial = 3; filial >= 1; --filial) {
                const Clock::Fixed relogio(QDateTime(hoje, QTime(hora, filial)));
                em(filial);
                enviados += sincronizaSeNaoMorrer(false);
            }
        }
    }
};

TEST(MesesDasFiliais, TerminamIguais)
{
    const QString sementes = qEnvironmentVariable("FILIAIS_SEMENTES", "0-1");
    for (int semente = sementes.section(u'-', 0, 0).toInt(); semente <= sementes.section(u'-', -1).toInt(); ++semente) {
        Meses meses{unsigned(semente)};
        meses.vive(qEnvironmentVariableIsSet("FILIAIS_SEMENTES") ? 60 : 15);
        Bancos principais, diarios;
        for (int filial = 1; filial <= 3; ++filial) {
            meses.em(filial);
            principais.push_back(&Dados->IB_Frelvano);
            diarios.push_back(&Dados->IB_ConexaoAuxiliar);
        }
        QStringList erradas = Diferencas(principais, registros);
        for (Connection *principal : principais) // what waits would be a difference, too
            for (const DataRow &linha : principal->rows("select * from INTEGRACAO_PENDENCIAS where TENTAR = 'T'"))
                if (const auto qual = Linha::De(SqlChange::parse(linha["SCRIPT"].toString())))
                    erradas << qual->id() + "\n  " + linha["MOTIVO"].toString();
        EXPECT_EQ(erradas.size(), 0) << "seed " << semente << '\n'
                                     << qPrintable(erradas.mid(0, 5).join(u'\n'))
                                     << qPrintable(erradas.isEmpty() ? QString() : Historia(diarios, erradas[0]));
        EXPECT_GT(meses.banco.value("select count(*) from CLIENTE").toInt(), 3);
        EXPECT_EQ(meses.banco.value("select cast(ESTOQUE_ATUAL as integer) from PRODUTO_ESTOQUE"), meses.entraram);
    }
}

} // namespace
