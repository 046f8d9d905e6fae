#include "admin/sync/Sincronizacao.h"

#include "admin/sync/AplicacaoNaFilial.h"
#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "app/FaixaDeCodigos.h"
#include "base/clock.h"
#include "base/message.h"
#include "base/settings.h"
#include "net/transfer.h"

namespace {

constexpr int shortestKey = 16;
constexpr size_t changesInAFile = 5000;
constexpr int manyFiles = 20; // that nobody has fetched

[[noreturn]] void fail(const QString &reason) { throw std::runtime_error(reason.toStdString()); }

} // namespace

Sincronizacao::Sincronizacao(Relato relato)
    : m_relato(std::move(relato)), m_chave(Settings::text("integracao.chave")),
      m_filial(Dados->tbConfig.integer("COD_FILIAL")), m_matriz(Matriz()), m_diario(m_filial),
      m_minhaVez((m_vez.setAddress(Dados->IB_Frelvano.address()), m_vez))
{
    if (m_chave.size() < shortestKey) // mostly somebody wonders what the button is for
        fail(QStringLiteral("Quem usa o mesmo servidor já tem os mesmos dados, e não precisa sincronizar.\r\n\r\n"
                            "Para filiais com bancos de dados próprios, informe em Instalacao.conf a chave que elas\r\n"
                            "têm em comum (integracao.chave), com %1 caracteres ou mais.").arg(shortestKey));
    if (!TrocaDados()) // what is entered would have others' codes, and give way to theirs
        fail("Marque em \"Configurar Exportação\" os cadastros e lançamentos que esta filial envia às outras.");
    try {
        m_vez.execute("update CONFIG_IMPORTACAO_EXPORTACAO set CODIGO = CODIGO");
    } catch (const DatabaseError &error) {
        if (error.isLocked()) fail("Outro computador já está sincronizando os dados.");
        throw;
    }
    if (m_diario.copiado()) m_relato({}, "Esta filial começa com a cópia de outra.");
    Recupera();
    m_diario.guardaRecebidos();
}

void Sincronizacao::CompletaTabelas()
{
    Query &shared = Dados->qrTabelasExportacao; // the start has just read them
    if (shared.isEmpty()) return;
    QStringList tables;
    for (bool more = shared.first(); more; more = shared.next()) tables << shared.string("NOME_TABELA");
    const qsizetype ticked = tables.size();
    for (qsizetype i = 0; i < tables.size(); ++i)
        for (const QString &other : Troca::Acompanham(tables[i]))
            if (!tables.contains(other)) tables << other;
    bool lacked = false;
    for (const DataRow &row : Dados->IB_Frelvano.rows(TabelasCompartilhaveis)) {
        const QVariant &table = row["CHAVE"];
        if (tables.indexOf(table.toString()) < ticked) continue;
        Dados->IB_ConexaoAuxiliar.execute("insert into INTEGRACAO_TABELAS_EXPORTAR (NOME_TABELA) values (:tabela)",
                                          {{"tabela", table}});
        lacked = true;
    }
    if (lacked) shared.reopen();
}

// The main database was restored from a backup, and its diary has what it lost since.
void Sincronizacao::Recupera()
{
    if (!m_diario.restaurado()) return;
    TransactionGuard tudo(Dados->IB_Frelvano);
    const Vizinho aqui = Vizinho::De(m_filial);
    const QSet<QString> feitas = Diario::feitas(); // all as it was when it was saved
    for (const DataRow &row : Dados->IB_ConexaoAuxiliar.rows(
             "select COD_FILIAL_DESTINO, RECEBIDO from INTEGRACAO_PACOTES where SEQUENCIA = 0")) {
        Vizinho vizinho = Vizinho::De(row["COD_FILIAL_DESTINO"].toLongLong());
        vizinho.lote = row["RECEBIDO"].toLongLong();
        vizinho.grava();
    }
    m_diario.junta(Base(), true);
    AplicacaoNaFilial aplicacao(m_diario, aqui);
    m_diario.faltam(aqui, aqui.lote, [&](const Mudanca &mudanca) {
        // It left no mark. Where others did, it was there before them; else only what counts must not be done twice.
        const bool older = mudanca.marca.isEmpty();
        if (older ? feitas.isEmpty() && !SqlChange::parse(mudanca.script).counts() : !feitas.contains(mudanca.marca))
            aplicacao.aplica(mudanca);
        return true;
    });
    aplicacao.tentaPendentes();
    aplicacao.commit(false);
    Vizinho agora = aqui;
    agora.lote = m_diario.ultimo();
    agora.grava();
    tudo.commit();
    m_diario.recuperado();
    m_relato({}, "O banco de dados foi restaurado: as alterações feitas depois do backup voltaram.");
}

bool Sincronizacao::RecuperaAoIniciar()
{
    try {
        Sincronizacao([](const QString &, const QString &resultado) { Message::information(resultado); });
        return true;
    } catch (const std::runtime_error &error) {
        Message::warning("O banco de dados foi restaurado. Sincronize esta filial antes de digitar.\r\n" +
                         QString::fromUtf8(error.what()));
        return false;
    }
}

// ---- In -------------------------------------------------------------------------------------------------------------

void Sincronizacao::Importa(Caixa &entrada)
{
    QStringList nomes = entrada.lista();
    nomes.sort();
    for (const QString &nome : nomes) {
        std::optional<Pacote> pacote = Pacote::doNome(nome);
        if (!pacote || pacote->destino != m_filial) continue;
        try {
            pacote->abre(entrada.le(nome), m_chave);
            if (pacote->antigo || NaMatriz() || pacote->origem == m_matriz) Recebe(*pacote);
        } catch (const DatabaseError &) {
            throw;
        } catch (const std::runtime_error &error) { // its sender will see that it is needed again
            const auto *ftp = dynamic_cast<const NetError *>(&error);
            if (ftp && ftp->code() != CURLE_REMOTE_FILE_NOT_FOUND) throw; // it broke off: the file waits there
            ++recusados;
            m_relato(nome, "Recusado: " + QString::fromUtf8(error.what()));
        }
        entrada.apaga(nome);
    }
    FaixaDeCodigos::PassaSequencias();
    PassaNumerosQueVoltaram();
}

// A restored branch gets back the bills that it lost, but not the counter of their numbers.
void Sincronizacao::PassaNumerosQueVoltaram()
{
    for (const auto &[contador, tabela, numero] : {std::tuple("PARAMETROS_CTRC", "CTRC", "CODIGO"),
                                                   std::tuple("PARAMETROS_COLETA", "COLETAS", "COD_COLETA")})
        Dados->IB_Frelvano.execute(
            QStringLiteral("update %1 P set NUMERO = (select max(%3) from %2 where COD_FILIAL = :filial) "
                           "where exists (select 1 from %2 where COD_FILIAL = :filial and %3 = P.NUMERO + 1)")
                .arg(contador, tabela, numero), {{"filial", m_filial}});
}

void Sincronizacao::Recebe(const Pacote &pacote)
{
    m_diario.junta(Base()); // with what was known when they were made
    Vizinho vizinho = Vizinho::De(pacote.origem);
    const bool repetido =
        pacote.sequencia <= vizinho.sequencia && (pacote.antigo || pacote.momento <= vizinho.momento);
    if (repetido) {
        m_responde << pacote.origem;
        return m_relato(pacote.nome(), "Já havia sido aplicado");
    }
    // A restored branch may have files of before in the box, with higher numbers: they don't say what it has now.
    // The latest file is known by its time or, if a clock was put back, by its batches.
    const bool ultimo = pacote.momento >= vizinho.momento || pacote.ate >= vizinho.lote;
    if (!pacote.antigo && ultimo) { // what it lacks counts also when its changes can't be taken yet
        if (NaMatriz() && !vizinho.confirmado) m_responde << pacote.origem; // a new one is answered
        const bool contaDeNovo = pacote.sequencia <= vizinho.sequencia; // its files: it was restored
        if (pacote.perdeu || contaDeNovo || pacote.recebido < vizinho.confirmado.value_or(0))
            vizinho.perdido = m_diario.ultimo();
        vizinho.confirmado = pacote.recebido;
        vizinho.grava();
    }
    if (pacote.recebido && !m_diario.tem(pacote.recebido)) { // this branch was restored
        m_perdeu << pacote.origem;
        if (!pacote.perdeu) return m_relato(pacote.nome(), "Este banco de dados foi restaurado: será enviado de novo");
    }
    if (pacote.de > vizinho.lote) {
        m_responde << pacote.origem;
        return m_relato(pacote.nome(), "Falta um arquivo anterior: será enviado de novo");
    }
    Aplica(pacote, vizinho, ultimo);
}

void Sincronizacao::Aplica(const Pacote &pacote, Vizinho vizinho, bool ultimo)
{
    const qint64 had = vizinho.lote;
    const auto isNew = [&](const Mudanca &mudanca) { return pacote.antigo || mudanca.lote > had; };
    qint64 base = m_diario.ultimo();
    for (const Mudanca &mudanca : pacote.mudancas)
        if (isNew(mudanca)) base = std::min(base, mudanca.base);
    const auto aplicacao = Aplicacao::De(m_diario, vizinho, NaMatriz(), base);
    for (const Mudanca &mudanca : pacote.mudancas) {
        if (isNew(mudanca)) aplicacao->aplica(mudanca);
        else m_responde << pacote.origem;
    }
    aplicacao->tentaPendentes();
    aplicacao->conclui();
    for (const QString &pedido : pacote.pedidos) aplicacao->responde(pedido);
    const qint64 baseAntes = Base();
    vizinho.sequencia = pacote.sequencia;
    if (ultimo) vizinho.momento = pacote.momento;
    vizinho.lote = pacote.perdeu ? pacote.ate : std::max(had, pacote.ate);
    vizinho.grava();
    { // what colleagues have written meanwhile didn't know of this file either
        const TransactionAside colegas(Dados->IB_Frelvano);
        m_diario.junta(baseAntes);
    }
    aplicacao->commit();
    ++aplicados;
    m_relato(pacote.nome(), aplicacao->recusadas ? QStringLiteral("Aplicado; a resolver: %1").arg(aplicacao->recusadas)
                                                 : QStringLiteral("Aplicado"));
}

// ---- Out ------------------------------------------------------------------------------------------------------------

void Sincronizacao::Exporta(Caixa &saida)
{
    if (NaMatriz()) LembraRegime();
    m_diario.junta(Base());
    const bool todas = Dados->qrImportaExpotaDados.flag("EXPORTAR_PARA_TODAS_FILIAIS");
    QSet<qint64> escolhidas;
    for (const DataRow &row : Dados->IB_Frelvano.rows(todas ? "select COD_FILIAL from FILIAL"
                                                                : "select COD_FILIAL from INTEGRACAO_FILIAIS_EXPORTAR"))
        escolhidas << row["COD_FILIAL"].toLongLong();
    if (NaMatriz()) escolhidas.remove(m_filial); // a branch has the head office's list, maybe with itself alone
    if (escolhidas.isEmpty()) m_relato({}, "Nenhuma filial recebe os dados desta: as alterações continuam à espera.");

    EnviaAntigos(saida);
    const QStringList naCaixa = saida.lista();
    if (!NaMatriz()) return Envia(Vizinho::De(m_matriz), !escolhidas.isEmpty(), saida, naCaixa);
    for (const DataRow &row : Dados->IB_Frelvano.rows("select COD_FILIAL, STATUS from FILIAL order by 1")) {
        const Vizinho vizinho = Vizinho::De(row["COD_FILIAL"].toLongLong());
        // A closed one that still exchanges hears of that, and of what is invoiced here.
        const bool parou = row["STATUS"] == "F" && vizinho.momento < Clock::now().addDays(-7).toMSecsSinceEpoch();
        const bool escolhida = escolhidas.contains(vizinho.filial) && !parou;
        if (vizinho.filial != m_filial && (escolhida || vizinho.confirmado)) Envia(vizinho, escolhida, saida, naCaixa);
    }
}

// The older version told nobody which tax regime was chosen here.
void Sincronizacao::LembraRegime()
{
    const Query &empresa = Dados->qrRegistro;
    if (empresa.isNull("REGIME_DESDE") ||
        !Dados->IB_ConexaoAuxiliar.value("select first 1 1 from SCRIPT_EXPORTACAO where TABELA = 'REGISTRO'").isNull())
        return;
    Dados->script.execute("update REGISTRO set CODIGO_REGIME_TRIBUTACAO = :regime, REGIME_DESDE = :desde "
                          "where CNPJ = :cnpj",
                          {{"regime", empresa.value("CODIGO_REGIME_TRIBUTACAO")},
                           {"desde", empresa.value("REGIME_DESDE")},
                           {"cnpj", empresa.value("CNPJ")}});
}

// What the older version had packed when the program was upgraded.
void Sincronizacao::EnviaAntigos(Caixa &saida)
{
    Connection &auxiliar = Dados->IB_ConexaoAuxiliar;
    for (const DataRow &row :
         auxiliar.rows("select COD_FILIAL_DESTINO, SEQUENCIA, CONTEUDO from INTEGRACAO_PACOTES "
                       "where CONTEUDO is not null order by 1, 2")) {
        const QString nome =
            Pacote{m_filial, row["COD_FILIAL_DESTINO"].toLongLong(), row["SEQUENCIA"].toLongLong()}.nome();
        saida.grava(nome, Pacote::sela(row["CONTEUDO"].toByteArray(), m_chave));
        auxiliar.execute("update INTEGRACAO_PACOTES set CONTEUDO = null where COD_FILIAL_DESTINO = :filial "
                         "and SEQUENCIA = :sequencia",
                         {{"filial", row["COD_FILIAL_DESTINO"]}, {"sequencia", row["SEQUENCIA"]}});
        ++enviados;
        m_relato(nome, "Enviado");
    }
}

// What it has told, and then the files that still lie there for it. All else is sent again.
qint64 Sincronizacao::Coberto(const Vizinho &vizinho, const QStringList &naCaixa) const
{
    Connection &auxiliar = Dados->IB_ConexaoAuxiliar;
    const QVariantMap filial{{"filial", vizinho.filial}};
    QVariant begin = vizinho.confirmado ? QVariant(*vizinho.confirmado) : QVariant();
    if (begin.isNull())
        begin = auxiliar.value("select min(DE) from INTEGRACAO_PACOTES where COD_FILIAL_DESTINO = :filial", filial);
    if (begin.isNull()) begin = auxiliar.value("select max(DE) from INTEGRACAO_PACOTES"); // a new one has a recent copy
    qint64 covered = begin.toLongLong();
    for (const DataRow &row : auxiliar.rows("select SEQUENCIA, DE, ATE from INTEGRACAO_PACOTES "
                                                "where COD_FILIAL_DESTINO = :filial and ATE > :ate order by SEQUENCIA",
                                                {{"filial", vizinho.filial}, {"ate", covered}}))
        if (row["DE"].toLongLong() <= covered
            && naCaixa.contains(Pacote{m_filial, vizinho.filial, row["SEQUENCIA"].toLongLong()}.nome()))
            covered = std::max(covered, row["ATE"].toLongLong());
    return covered;
}

qint64 Sincronizacao::Numera(const Pacote &pacote)
{
    return Dados->IB_ConexaoAuxiliar
        .value("insert into INTEGRACAO_PACOTES (COD_FILIAL_DESTINO, SEQUENCIA, DE, ATE) "
               "select :filial, coalesce(max(SEQUENCIA), 0) + 1, :de, :ate from INTEGRACAO_PACOTES "
               "where COD_FILIAL_DESTINO = :filial returning SEQUENCIA",
               {{"filial", pacote.destino}, {"de", pacote.de}, {"ate", pacote.ate}})
        .toLongLong();
}

// What a file tells counts as told once it lies there: else it is told by the next one, also without news.
void Sincronizacao::Enviado(const Pacote &pacote)
{
    Dados->IB_ConexaoAuxiliar.execute("update INTEGRACAO_PACOTES set RECEBIDO = :recebido, DIA = :hoje "
                                      "where COD_FILIAL_DESTINO = :filial and SEQUENCIA = :sequencia",
                                      {{"recebido", pacote.recebido},
                                       {"hoje", Clock::today()},
                                       {"filial", pacote.destino},
                                       {"sequencia", pacote.sequencia}});
    ++enviados;
    m_relato(pacote.nome(), "Enviado");
}

void Sincronizacao::AvisaSeNaoBusca(const Vizinho &vizinho, const QStringList &naCaixa) const
{
    const auto unread = std::ranges::count_if(naCaixa, [&](const QString &nome) {
        const std::optional<Pacote> pacote = Pacote::doNome(nome);
        return pacote && pacote->origem == m_filial && pacote->destino == vizinho.filial;
    });
    if (unread >= manyFiles)
        m_relato({}, QStringLiteral("A filial %1 ainda não buscou %2 arquivos. Ela continua a sincronizar?")
                         .arg(vizinho.filial).arg(unread));
}

bool Sincronizacao::DizAlgo(const Vizinho &vizinho, bool comMudancas) const
{
    const DataRow before = Dados->IB_ConexaoAuxiliar.row(
        "select first 1 RECEBIDO, DIA from INTEGRACAO_PACOTES where COD_FILIAL_DESTINO = :filial and SEQUENCIA > 0 "
        "order by SEQUENCIA desc",
        {{"filial", vizinho.filial}});
    const bool introduces = before["RECEBIDO"].isNull() && !NaMatriz();
    // Once a day also without news: whoever was restored hears then that the others know more.
    const bool greets = comMudancas && vizinho.confirmado && before["DIA"].toDate() != Clock::today();
    const bool confirms = before["RECEBIDO"].toLongLong() != vizinho.lote;
    return introduces || greets || confirms || m_responde.contains(vizinho.filial) || m_perdeu.contains(vizinho.filial);
}

void Sincronizacao::Envia(const Vizinho &vizinho, bool comMudancas, Caixa &saida, const QStringList &naCaixa)
{
    AvisaSeNaoBusca(vizinho, naCaixa);
    bool tells = DizAlgo(vizinho, comMudancas);
    const qint64 last = m_diario.ultimo();
    for (qint64 covered = Coberto(vizinho, naCaixa);;) {
        Pacote pacote{.origem = m_filial,
                      .destino = vizinho.filial,
                      .momento = Clock::now().toMSecsSinceEpoch(),
                      .de = covered,
                      .ate = comMudancas ? last : covered,
                      .recebido = vizinho.lote,
                      .perdeu = m_perdeu.contains(vizinho.filial),
                      .pedidos = ListaDePendencias::PedidosA(vizinho.filial)};
        if (comMudancas)
            m_diario.faltam(vizinho, covered, [&](const Mudanca &mudanca) {
                const bool full = pacote.mudancas.size() >= changesInAFile;
                if (full && mudanca.lote != pacote.mudancas.back().lote) {
                    pacote.ate = pacote.mudancas.back().lote;
                    return false;
                }
                pacote.mudancas.push_back(mudanca);
                pacote.mudancas.back().perdida = mudanca.origem != 0 || mudanca.lote <= vizinho.perdido;
                return true;
            });
        if (pacote.mudancas.empty() && pacote.pedidos.isEmpty() && !tells) return;
        pacote.sequencia = Numera(pacote);
        saida.grava(pacote.nome(), Pacote::sela(pacote.conteudo(), m_chave));
        Enviado(pacote);
        tells = false;
        covered = pacote.ate;
        if (covered >= last || !comMudancas) return;
    }
}
