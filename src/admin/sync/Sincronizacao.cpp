#include "admin/sync/Sincronizacao.h"

#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "base/settings.h"

namespace {

constexpr int shortestKey = 16, scriptsInAFile = 5000;

[[noreturn]] void fail(const QString &reason) { throw std::runtime_error(reason.toStdString()); }

// A table whose keys come from a generator must not give out again what has just arrived.
void passKeysReceived(const QString &table)
{
    Connection &database = Dados->IB_Frelvano;
    const QString generator = "GEN_" + table;
    if (database.row("select 1 as X from RDB$GENERATORS where RDB$GENERATOR_NAME = :nome", {{"nome", generator}})
            .isEmpty())
        return;
    const qint64 behind = ProximoCodigo(table, PegaChavePrimaria(table)) - 1 -
                          database.value("select gen_id(" + generator + ", 0) from RDB$DATABASE").toLongLong();
    if (behind > 0)
        database.value(QStringLiteral("select gen_id(%1, %2) from RDB$DATABASE").arg(generator).arg(behind));
}

// Straight on the connection: what arrives is not a change of this branch, and is not sent on.
void run(const QStringList &scripts)
{
    QSet<QString> tables;
    for (const QString &script : scripts) {
        QString statement = script.trimmed(), verb, table;
        if (statement.endsWith(u';')) statement.chop(1);
        PegaTabelaDoComando(statement, verb, table);
        try {
            if (table.isEmpty()) fail("Não é uma inclusão, alteração ou exclusão.");
            Dados->IB_Frelvano.execute(statement);
        } catch (const std::exception &error) {
            fail(QString::fromUtf8(error.what()) + "\n" + statement);
        }
        tables << table;
    }
    for (const QString &table : tables) passKeysReceived(table);
}

} // namespace

Sincronizacao::Sincronizacao(Relato relato)
    : m_relato(std::move(relato)), m_chave(Settings::text("integracao.chave")),
      m_filial(Dados->tbConfig.integer("COD_FILIAL"))
{
    if (m_chave.size() < shortestKey)
        fail(QStringLiteral("Informe em Instalacao.conf a chave que as filiais têm em comum (integracao.chave), "
                            "com %1 caracteres ou mais.").arg(shortestKey));
}

// ---- Out ------------------------------------------------------------------------------------------------------------

bool Sincronizacao::Empacota(const QList<qint64> &destinos)
{
    Connection &auxiliar = Dados->IB_ConexaoAuxiliar;
    TransactionGuard whole(auxiliar);
    Pacote pacote{.origem = m_filial, .momento = Clock::now().toMSecsSinceEpoch()};
    const QString pending = "select first %1 CODIGO, SCRIPT from SCRIPT_EXPORTACAO "
                            "where JA_EXPORTADO = 'F' order by CODIGO";
    for (const QVariantMap &script : auxiliar.rows(pending.arg(scriptsInAFile)))
        if (auxiliar.execute("update SCRIPT_EXPORTACAO set JA_EXPORTADO = 'T' "
                             "where CODIGO = :codigo and JA_EXPORTADO = 'F'",
                             {{"codigo", script["CODIGO"]}})) // or another station has just taken it
            pacote.scripts << script["SCRIPT"].toString();
    if (pacote.scripts.isEmpty()) return false;
    for (const qint64 destino : destinos) {
        pacote.destino = destino;
        const QVariant last = auxiliar.value(
            "select max(SEQUENCIA) from INTEGRACAO_PACOTES where COD_FILIAL_DESTINO = :filial", {{"filial", destino}});
        pacote.sequencia = last.toLongLong() + 1;
        auxiliar.execute("insert into INTEGRACAO_PACOTES (COD_FILIAL_DESTINO, SEQUENCIA, CONTEUDO) "
                         "values (:filial, :sequencia, :conteudo)",
                         {{"filial", destino}, {"sequencia", pacote.sequencia}, {"conteudo", pacote.conteudo()}});
    }
    whole.commit();
    return true;
}

void Sincronizacao::Exporta(Caixa &saida)
{
    const QString filiais =
        Dados->qrImportaExpotaDados.flag("EXPORTAR_PARA_TODAS_FILIAIS") ? "FILIAL" : "INTEGRACAO_FILIAIS_EXPORTAR";
    QList<qint64> destinos;
    for (const QVariantMap &filial : Dados->IB_Frelvano.rows("select distinct COD_FILIAL from " + filiais))
        destinos << filial["COD_FILIAL"].toLongLong();
    destinos.removeAll(m_filial);
    if (destinos.isEmpty()) m_relato({}, "Nenhuma filial recebe os dados desta: as alterações continuam à espera.");
    else while (Empacota(destinos)) {}

    Connection &auxiliar = Dados->IB_ConexaoAuxiliar;
    const QString which = " where COD_FILIAL_DESTINO = :filial and SEQUENCIA = :sequencia";
    for (const QVariantMap &row : auxiliar.rows("select COD_FILIAL_DESTINO, SEQUENCIA from INTEGRACAO_PACOTES "
                                                "where ENVIADO_EM is null order by 1, 2")) {
        const qint64 destino = row["COD_FILIAL_DESTINO"].toLongLong(), sequencia = row["SEQUENCIA"].toLongLong();
        const QString nome = Pacote{m_filial, destino, sequencia}.nome();
        const QVariantMap values{{"filial", destino}, {"sequencia", sequencia}, {"agora", Clock::now()}};
        const QByteArray conteudo =
            auxiliar.value("select CONTEUDO from INTEGRACAO_PACOTES" + which, values).toByteArray();
        saida.grava(nome, Pacote::sela(conteudo, m_chave));
        auxiliar.execute("update INTEGRACAO_PACOTES set ENVIADO_EM = :agora" + which, values);
        ++enviados;
        m_relato(nome, "Enviado");
    }
}

// ---- In -------------------------------------------------------------------------------------------------------------

void Sincronizacao::Recusa(const Pacote &pacote, const std::exception &motivo)
{
    ++recusados;
    m_relato(pacote.nome(), "Recusado: " + QString::fromUtf8(motivo.what()));
}

// In the order in which they were made: one branch may have changed what it got from a third, and a change that comes
// before its row finds nothing and is lost.
std::vector<Sincronizacao::Recebido> Sincronizacao::Recebe(Caixa &entrada)
{
    QStringList nomes = entrada.lista();
    nomes.sort();
    std::vector<Recebido> recebidos;
    for (const QString &nome : nomes) {
        std::optional<Pacote> pacote = Pacote::doNome(nome);
        if (!pacote || pacote->destino != m_filial) continue;
        const QByteArray arquivo = entrada.le(nome);
        try {
            pacote->abre(arquivo, m_chave);
        } catch (const std::runtime_error &error) {
            Recusa(*pacote, error);
            continue;
        }
        if (!recebidos.empty() && recebidos.back().pacote.origem == pacote->origem) // its clock may have been set back
            pacote->momento = std::max(pacote->momento, recebidos.back().pacote.momento);
        recebidos.push_back({*pacote, Pacote::selo(arquivo)});
    }
    std::ranges::stable_sort(recebidos, {}, [](const Recebido &recebido) { return recebido.pacote.momento; });
    return recebidos;
}

bool Sincronizacao::Aplica(const Pacote &pacote, const QString &selo)
{
    Connection &database = Dados->IB_Frelvano;
    const QVariantMap values{{"origem", pacote.origem}, {"sequencia", pacote.sequencia},
                             {"selo", selo}, {"agora", Clock::now()}};
    const QString received = " from INTEGRACAO_RECEBIDOS where COD_FILIAL_ORIGEM = :origem";
    if (database.value("select SELO" + received + " and SEQUENCIA = :sequencia", values) == values["selo"])
        return false;
    const qint64 next = database.value("select max(SEQUENCIA)" + received, values).toLongLong() + 1;
    if (pacote.sequencia != next)
        fail(QStringLiteral("Fora de sequência: o próximo desta filial é o nº %1.").arg(next));

    TransactionGuard whole(database);
    database.execute("insert into INTEGRACAO_RECEBIDOS (COD_FILIAL_ORIGEM, SEQUENCIA, SELO, RECEBIDO_EM) "
                     "values (:origem, :sequencia, :selo, :agora)", values);
    run(pacote.scripts);
    whole.commit();
    return true;
}

void Sincronizacao::Importa(Caixa &entrada)
{
    for (const auto &[pacote, selo] : Recebe(entrada)) {
        try {
            const bool novo = Aplica(pacote, selo);
            aplicados += novo;
            m_relato(pacote.nome(), novo ? "Aplicado" : "Já havia sido aplicado");
        } catch (const std::runtime_error &error) {
            Recusa(pacote, error);
            continue;
        }
        entrada.apaga(pacote.nome());
    }
}
