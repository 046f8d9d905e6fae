#include "admin/sync/Sincronizacao.h"

#include "admin/sync/Aplicacao.h"
#include "admin/sync/Pendencias.h"
#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "app/FaixaDeCodigos.h"
#include "app/Registros.h"
#include "base/clock.h"
#include "base/settings.h"
#include "net/transfer.h"

namespace {

constexpr int shortestKey = 16;
constexpr size_t changesInAFile = 5000;
constexpr int manyFiles = 20; // that nobody has fetched

[[noreturn]] void fail(const QString &reason) { throw std::runtime_error(reason.toStdString()); }

// The numbers of the files that one branch has left for another.
QList<qint64> naoBuscados(const QStringList &naCaixa, qint64 origem, qint64 destino)
{
    QList<qint64> numbers;
    for (const QString &name : naCaixa)
        if (const auto file = Pacote::doNome(name); file && file->origem == origem && file->destino == destino)
            numbers << file->sequencia;
    return numbers;
}

} // namespace

Sincronizacao::Sincronizacao(Relato relato)
    : m_relato(std::move(relato)), m_chave(Settings::text("integracao.chave")),
      m_filial(Dados->tbConfig.integer("COD_FILIAL")), m_matriz(Matriz()), m_diario(m_filial),
      m_minhaVez((m_vez.setAddress(Dados->IB_Frelvano.address()), m_vez))
{
    if (m_chave.size() < shortestKey) // mostly somebody wonders what the button is for
        fail(QStringLiteral("Quem usa o mesmo servidor já tem os mesmos dados, e não precisa sincronizar.\r\n\r\n"
                            "Para filiais com bancos de dados próprios, informe em Instalacao.conf a chave que elas\r\n"
                            "têm em comum (integracao.chave), com %1 caracteres ou mais.")
                 .arg(shortestKey));
    if (!TrocaDados()) // what is entered would have others' codes, and give way to theirs
        fail("Marque em \"Configurar Exportação\" os cadastros e lançamentos que esta filial envia às outras.");
    try {
        m_vez.execute("update CONFIG_IMPORTACAO_EXPORTACAO set CODIGO = CODIGO");
    } catch (const DatabaseError &error) {
        if (error.isLocked()) fail("Outro computador já está sincronizando os dados.");
        throw;
    }
    m_diario.segueOPrincipal();
}

// ---- In -------------------------------------------------------------------------------------------------------------

void Sincronizacao::Importa(Caixa &entrada)
{
    QStringList names = entrada.lista();
    names.sort();
    for (const QString &name : names) {
        std::optional<Pacote> pacote = Pacote::doNome(name);
        if (!pacote || pacote->destino != m_filial) continue;
        try {
            pacote->abre(entrada.le(name), m_chave);
            if (NaMatriz() || pacote->origem == m_matriz) Recebe(*pacote);
        } catch (const DatabaseError &) {
            throw;
        } catch (const std::runtime_error &error) { // its sender will see that it is needed again
            const auto *ftp = dynamic_cast<const NetError *>(&error);
            if (ftp && ftp->code() != CURLE_REMOTE_FILE_NOT_FOUND) throw; // it broke off: the file waits there
            ++recusados;
            m_relato(name, "Recusado: " + QString::fromUtf8(error.what()));
        }
        entrada.apaga(name);
    }
    FaixaDeCodigos::PassaSequencias();
}

void Sincronizacao::Recebe(const Pacote &pacote)
{
    m_diario.junta(Base()); // with what was known when they were made
    Vizinho vizinho = Vizinho::De(pacote.origem);
    const bool numbersAnew = pacote.sequencia <= vizinho.sequencia; // its files: it was restored
    if (numbersAnew && pacote.momento <= vizinho.momento) {
        m_responde << pacote.origem;
        return m_relato(pacote.nome(), "Já havia sido aplicado");
    }
    const qint64 received = m_diario.ultimo(pacote.recebido);
    const bool restored = received != pacote.recebido; // this database; its next file says so
    // A restored branch may have files of before in the box, with higher numbers: they don't say what it has now.
    // The latest file is known by its time or, if a clock was put back, by its batches.
    const bool latest = pacote.momento >= vizinho.momento || pacote.ate >= vizinho.lote;
    if (latest) { // what it lacks counts also when its changes can't be taken yet
        if (NaMatriz() && !vizinho.confirmado) m_responde << pacote.origem; // a new one is answered
        if (numbersAnew || pacote.recebido < vizinho.confirmado.value_or(0)) vizinho.perdido = m_diario.ultimo();
        if (numbersAnew) vizinho.lote = std::min(vizinho.lote, pacote.de); // a batch that it has still
        vizinho.confirmado = received;
        vizinho.grava();
    }
    if (restored || pacote.de > vizinho.lote) {
        m_responde << pacote.origem;
        return m_relato(pacote.nome(), restored ? "Este banco de dados foi restaurado: será enviado de novo"
                                                : "Falta um arquivo anterior: será enviado de novo");
    }
    std::vector<Mudanca> fresh = pacote.mudancas;
    if (std::erase_if(fresh, [&](const Mudanca &mudanca) { return mudanca.lote <= vizinho.lote; }))
        m_responde << pacote.origem;
    Aplicacao aplicacao(m_diario, vizinho, NaMatriz(), fresh);
    for (const Mudanca &mudanca : fresh) aplicacao.recebe(mudanca);
    aplicacao.tentaPendentes();
    for (const QString &request : pacote.pedidos)
        if (const auto linha = Linha::DoPedido(request); linha && Registros::TabelaExportada(linha->tabela))
            for (const Linha &each : linha->comAsPartes()) aplicacao.devolve(each);
    const qint64 baseBefore = Base();
    vizinho.sequencia = pacote.sequencia;
    if (latest) vizinho.momento = pacote.momento;
    vizinho.lote = std::max(vizinho.lote, pacote.ate);
    vizinho.grava();
    { // what colleagues have written meanwhile didn't know of this file either
        const TransactionAside colleagues(Dados->IB_Frelvano);
        m_diario.junta(baseBefore);
    }
    aplicacao.commit();
    ++aplicados;
    m_relato(pacote.nome(), aplicacao.recusadas ? QStringLiteral("Aplicado; a resolver: %1").arg(aplicacao.recusadas)
                                                : QStringLiteral("Aplicado"));
}

// ---- Out ------------------------------------------------------------------------------------------------------------

void Sincronizacao::Exporta(Caixa &saida)
{
    m_diario.junta(Base());
    const bool all = Dados->qrImportaExpotaDados.flag("EXPORTAR_PARA_TODAS_FILIAIS");
    QSet<qint64> chosen;
    for (const DataRow &row : Dados->IB_Frelvano.rows(all ? "select COD_FILIAL from FILIAL"
                                                          : "select COD_FILIAL from INTEGRACAO_FILIAIS_EXPORTAR"))
        chosen << row["COD_FILIAL"].toLongLong();
    if (NaMatriz()) chosen.remove(m_filial); // a branch has the head office's list, maybe with itself alone
    if (chosen.isEmpty()) m_relato({}, "Nenhuma filial recebe os dados desta: as alterações continuam à espera.");

    const QStringList naCaixa = saida.lista();
    if (!NaMatriz()) return Envia(Vizinho::De(m_matriz), !chosen.isEmpty(), saida, naCaixa);
    for (const DataRow &row : Dados->IB_Frelvano.rows("select COD_FILIAL, STATUS from FILIAL order by 1")) {
        const Vizinho vizinho = Vizinho::De(row["COD_FILIAL"].toLongLong());
        // A closed one that still exchanges hears of that, and of what is invoiced here.
        const bool stopped = row["STATUS"] == "F" && vizinho.momento < Clock::now().addDays(-7).toMSecsSinceEpoch();
        const bool isChosen = chosen.contains(vizinho.filial) && !stopped;
        if (vizinho.filial != m_filial && (isChosen || vizinho.confirmado)) Envia(vizinho, isChosen, saida, naCaixa);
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

// A restored database numbers its files anew: one that nobody has read yet, with what was lost, would be replaced.
qint64 Sincronizacao::Numera(const Pacote &pacote, const QStringList &naCaixa)
{
    TransactionGuard whole(Dados->IB_ConexaoAuxiliar);
    const qint64 number =
        Dados->IB_ConexaoAuxiliar
            .value("insert into INTEGRACAO_PACOTES (COD_FILIAL_DESTINO, SEQUENCIA, DE, ATE) "
                   "select :filial, coalesce(max(SEQUENCIA), 0) + 1, :de, :ate from INTEGRACAO_PACOTES "
                   "where COD_FILIAL_DESTINO = :filial returning SEQUENCIA",
                   {{"filial", pacote.destino}, {"de", pacote.de}, {"ate", pacote.ate}})
            .toLongLong();
    for (const qint64 other : naoBuscados(naCaixa, m_filial, pacote.destino))
        if (other >= number) fail("Este banco de dados foi restaurado. Sincronize antes as outras filiais.");
    whole.commit();
    return number;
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
    const qsizetype unread = naoBuscados(naCaixa, m_filial, vizinho.filial).size();
    if (unread >= manyFiles)
        m_relato({}, QStringLiteral("A filial %1 ainda não buscou %2 arquivos. Ela continua a sincronizar?")
                         .arg(vizinho.filial)
                         .arg(unread));
}

bool Sincronizacao::DizAlgo(const Vizinho &vizinho, bool comMudancas) const
{
    const DataRow before = Dados->IB_ConexaoAuxiliar.row(
        "select first 1 RECEBIDO, DIA from INTEGRACAO_PACOTES where COD_FILIAL_DESTINO = :filial "
        "order by SEQUENCIA desc",
        {{"filial", vizinho.filial}});
    const bool introduces = before["RECEBIDO"].isNull() && !NaMatriz();
    // Once a day also without news: whoever was restored hears then that the others know more.
    const bool greets = comMudancas && vizinho.confirmado && before["DIA"].toDate() != Clock::today();
    const bool confirms = before["RECEBIDO"].toLongLong() != vizinho.lote;
    return introduces || greets || confirms || m_responde.contains(vizinho.filial);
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
                      .pedidos = Pendencias::Pedidos(vizinho.filial)};
        if (comMudancas) Enche(pacote, vizinho);
        if (pacote.mudancas.empty() && pacote.pedidos.isEmpty() && !tells) return;
        pacote.sequencia = Numera(pacote, naCaixa);
        saida.grava(pacote.nome(), Pacote::sela(pacote.conteudo(), m_chave));
        Enviado(pacote);
        tells = false;
        covered = pacote.ate;
        if (covered >= last || !comMudancas) return;
    }
}

// The rows that go back come last, as they are after all these changes.
void Sincronizacao::Enche(Pacote &pacote, const Vizinho &vizinho) const
{
    std::vector<Mudanca> rows;
    size_t count = 0;
    qint64 batch = 0;
    m_diario.faltam(vizinho, pacote.de, [&](const Mudanca &mudanca) {
        if (count++ >= changesInAFile && mudanca.lote != batch) {
            pacote.ate = batch;
            return false;
        }
        batch = mudanca.lote;
        if (mudanca.ehLinha()) // once, by its latest batch: who has the earlier ones would pass over it
            std::erase_if(rows, [&](const Mudanca &other) { return other.script == mudanca.script; });
        (mudanca.ehLinha() ? rows : pacote.mudancas).push_back(mudanca);
        return true;
    });
    for (const Mudanca &row : rows) {
        const QString now = Linha::De(SqlChange::parse(row.script))->inclusao();
        pacote.mudancas.push_back(now.isEmpty() ? row : row.com(now));
    }
    for (Mudanca &mudanca : pacote.mudancas) { // without the semicolon that some end with
        mudanca.script = mudanca.script.trimmed();
        if (mudanca.script.endsWith(u';')) mudanca.script.chop(1);
    }
}
