// Three branches live two months, each with its own rhythm, while everything happens to them that happens to branches.
// In the end all have the same, or a list says what somebody has to settle.
//
//     FILIAIS_SEMENTES=100-200 build/tests/admin/test_admin --gtest_filter='MesesDasFiliais.*'
#include "comparacao.h"
#include "faturas.h"
#include "filiais.h"

#include "app/Registros.h"
#include "base/clock.h"
#include "finance/invoices/Duplicata.h"

#include <random>

namespace {

const QStringList registros{"SETOR",
                            "CLIENTE",
                            "TIPO_ATENDIMENTO",
                            "ATENDIMENTO_CLIENTE",
                            "GRIS",
                            "CONTAS_FINANCEIRO",
                            "DUPLICATA",
                            "DUPLICATA_ITENS",
                            "CTRC",
                            "FILIAL",
                            "USUARIO",
                            "VEICULO",
                            "ESTOQUE_SAIDA",
                            "ITEM_ESTOQUE_SAIDA",
                            "PRODUTO_ESTOQUE"};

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
    int placas = 0; // none is given twice
    bool poupada;   // from restored databases, after which a number may be another bill's

    explicit Meses(unsigned semente) : Filiais(3, registros), acaso(semente), poupada(semente % 2 == 0)
    {
        for (int filial = 1; filial <= 3; ++filial) {
            de(filial).execute("insert into PRODUTO_ESTOQUE (COD_PRODUTO, ESTOQUE_ATUAL) values (1, 0)");
            de(filial).execute("insert into CONVENIO_COBRANCA (COD_CONVENIO, DESCRICAO) values (1, 'BANCO')");
        }
    }

    void TestBody() override {}

    int sorteia(int quantos) { return int(acaso() % unsigned(quantos)); }
    template <class T> const T &um(const std::vector<T> &de) { return de[size_t(sorteia(int(de.size())))]; }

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
        const QVariant doCliente = Dados->IB_Frelvano.value("select first 1 COD_CLIENTE from CLIENTE where " +
                                                            alguma("CLIENTE", "COD_CLIENTE"));
        const qint64 filial = Dados->tbConfig.integer("COD_FILIAL");
        switch (sorteia(32)) {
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
        case 14:
            return inclui("DUPLICATA", "COD_DUPLICATA",
                          {{"COD_DUPLICATA", ProximoCodigo("DUPLICATA", "COD_DUPLICATA")},
                           {"COD_FILIAL", filial},
                           {"COD_CLIENTE", doCliente}});
        case 15:
            Dados->script.execute("update DUPLICATA set OBS = :texto where COD_FILIAL = :filial and OBS is null",
                                  {{"texto", texto}, {"filial", filial}});
            return;
        case 16: return inclui("VEICULO", "PLACA", {{"PLACA", "A" + QString::number(++placas)}, {"MODELO", texto}});
        case 17: return altera("VEICULO", "PLACA", "MODELO", texto);
        case 18: return altera("VEICULO", "PLACA", "PLACA", "N" + QString::number(++placas));
        case 19: return exclui("VEICULO", "PLACA");
        case 20:
        case 21: return documento();
        case 22:
        case 23:
            return Dados->script.execute(
                "insert into CTRC (CODIGO, COD_FILIAL, CANCELADO, VALOR_TOTAL) "
                "values (:numero, :filial, 'F', :valor)",
                {{"numero", ProximoCodigo("CTRC", "CODIGO")}, {"filial", filial}, {"valor", 1 + sorteia(100)}});
        default:
            try {
                TransactionGuard tudo(Dados->IB_Frelvano);
                cobra();
                tudo.commit();
            } catch (const std::runtime_error &) { // the clerk is told
            }
        }
    }
    // Entered, corrected with all its lines, or deleted; and what that moves.
    void documento()
    {
        const QList<DataRow> todos = Dados->IB_Frelvano.rows("select COD_ESTOQUE_SAIDA from ESTOQUE_SAIDA order by 1");
        const int qual = sorteia(int(todos.size()) + 2);
        const bool novo = qual >= todos.size(), exclui = !novo && sorteia(3) == 0;
        const QVariant codigo =
            novo ? ProximoCodigo("ESTOQUE_SAIDA", "COD_ESTOQUE_SAIDA") : todos[qual]["COD_ESTOQUE_SAIDA"];
        TransactionGuard tudo(Dados->IB_Frelvano);
        if (novo)
            Dados->script.execute("insert into ESTOQUE_SAIDA (COD_ESTOQUE_SAIDA) values (:codigo)",
                                  {{"codigo", codigo}});
        qint64 item = ProximoCodigo("ITEM_ESTOQUE_SAIDA", "CODIGO");
        const auto move = [](int quantidade) {
            Dados->script.execute("update PRODUTO_ESTOQUE set ESTOQUE_ATUAL = ESTOQUE_ATUAL - :quantidade "
                                  "where COD_PRODUTO = 1",
                                  {{"quantidade", quantidade}});
        };
        for (const DataRow &linha : Dados->IB_Frelvano.rows("select CODIGO, cast(QUANTIDADE as integer) as QUANTIDADE "
                                                            "from ITEM_ESTOQUE_SAIDA where COD_ESTOQUE_SAIDA = :codigo",
                                                            {{"codigo", codigo}})) {
            Dados->script.execute("delete from ITEM_ESTOQUE_SAIDA where CODIGO = :CODIGO and COD_PRODUTO = 1 "
                                  "and QUANTIDADE = :QUANTIDADE",
                                  linha);
            move(-linha["QUANTIDADE"].toInt());
        }
        for (int linhas = exclui ? 0 : 1 + sorteia(3); linhas > 0; --linhas) {
            const int quantidade = 1 + sorteia(9);
            Dados->script.execute("insert into ITEM_ESTOQUE_SAIDA (CODIGO, COD_ESTOQUE_SAIDA, COD_PRODUTO, QUANTIDADE) "
                                  "values (:item, :codigo, 1, :quantidade)",
                                  {{"item", item++}, {"codigo", codigo}, {"quantidade", quantidade}});
            move(quantidade);
        }
        if (exclui)
            Dados->script.execute("delete from ESTOQUE_SAIDA where COD_ESTOQUE_SAIDA = :codigo", {{"codigo", codigo}});
        tudo.commit();
    }
    std::optional<Duplicatas::Chave> sorteada(const char *tabela, const char *numero, const QString &onde)
    {
        const QList<DataRow> todas =
            Dados->IB_Frelvano.rows(QStringLiteral("select %2 as N, COD_FILIAL from %1 where %3 "
                                                   "order by 2, 1")
                                        .arg(tabela, numero, onde));
        if (todas.isEmpty()) return {};
        const DataRow &esta = todas[sorteia(int(todas.size()))];
        return Duplicatas::Chave{esta["N"].toLongLong(), esta["COD_FILIAL"].toLongLong()};
    }
    // As far as the invoice's windows would allow it without a question.
    void cobra()
    {
        const auto livre = sorteada("CTRC", "CODIGO", "COD_DUPLICATA is null and CANCELADO = 'F'");
        const int que = sorteia(12);
        const bool encerra = que == 7 || que == 8; // also what a bank has
        const auto aberta = sorteada("DUPLICATA", "COD_DUPLICATA",
                                     "CANCELADO = 'F' and DATA_PAGAMENTO is null and VALOR is not null" +
                                         QString(encerra ? "" : " and ENVIADA_PARA_BANCO is distinct from 'T'"));
        if (que < 3 && livre)
            return Fatura{{Duplicatas::ProximoNumero(), Dados->tbConfig.integer("COD_FILIAL")}}.emite({*livre});
        if (!aberta) return;
        const Fatura esta{*aberta};
        const auto dela = sorteada(
            "CTRC", "CODIGO",
            QStringLiteral("COD_DUPLICATA = %1 and COD_FILIAL_DUPLICATA = %2").arg(aberta->numero).arg(aberta->filial));
        if (que < 5 && livre) return esta.inclui(*livre);
        if (que == 5 && dela) return esta.tira(*dela);
        if (que == 6) return esta.desconta();
        if (que == 7) return esta.cancela();
        if (que == 8) return void(esta.recebe());
        if (que > 9) return esta.remete(QString::number(aberta->numero));
        if (const auto paga = sorteada("DUPLICATA", "COD_DUPLICATA", "DATA_PAGAMENTO is not null"))
            return Fatura{*paga}.estorna();
        if (const auto cancelada = sorteada("DUPLICATA", "COD_DUPLICATA", "CANCELADO = 'T'");
            cancelada && Duplicatas::CtrcsEmOutras(*cancelada).isEmpty())
            Fatura{*cancelada}.retoma();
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
    void restauraESincroniza(int filial)
    {
        if (QDir(copias[filial].path()).isEmpty()) return;
        restaura(filial, sorteia(2)); // with the auxiliary database, or the main one alone
        sincronizaSeNaoMorrer();      // before anybody types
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
                if (sorteia(20) == 0) guarda(filial);
                const Clock::Fixed tarde(QDateTime(hoje, QTime(18 + filial, sorteia(60))));
                if (sorteia(40) == 0 && !poupada) restauraESincroniza(filial);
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

// The bills and invoices that a list speaks of.
QSet<QString> NaLista(const Bancos &bancos)
{
    QSet<QString> ids;
    for (Connection *banco : bancos)
        for (const DataRow &linha : banco->rows("select SCRIPT from INTEGRACAO_PENDENCIAS where TENTAR is not null")) {
            const SqlChange change = SqlChange::parse(linha["SCRIPT"].toString());
            const QStringList chave = Catalog::primaryKey(*banco, change.table);
            const auto valores = change.row(chave);
            if (!valores) continue;
            ids << Linha{change.table, chave, *valores}.id();
            if (change.table == u"DUPLICATA_ITENS")
                ids << "CTRC|" + valores->mid(0, 2).join(u'|') << "DUPLICATA|" + valores->mid(2).join(u'|');
        }
    return ids;
}

TEST(MesesDasFiliais, TerminamIguaisOuNaLista)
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
        const QStringList diferencas = Diferencas(principais, registros);
        EXPECT_EQ(diferencas.size(), 0) << "seed " << semente << '\n'
                                        << qPrintable(diferencas.mid(0, 5).join(u'\n'))
                                        << qPrintable(diferencas.isEmpty() ? QString()
                                                                           : Historia(diarios, diferencas[0]));
        EXPECT_GT(meses.banco.value("select count(*) from CLIENTE").toInt(), 3);
        EXPECT_EQ(meses.banco.value("select -sum(QUANTIDADE) from ITEM_ESTOQUE_SAIDA"),
                  meses.banco.value("select ESTOQUE_ATUAL from PRODUTO_ESTOQUE"))
            << "seed " << semente;
        if (meses.poupada)
            for (Connection *principal : principais)
                for (const QString &errada : FaturasErradas(*principal))
                    EXPECT_TRUE(NaLista(principais).contains(errada))
                        << "seed " << semente << ": " << qPrintable(errada + Historia(diarios, errada));
    }
}

} // namespace
