#include "admin/sync/AplicacaoNaFilial.h"

#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"

static Connection &database() { return Dados->IB_Frelvano; }

AplicacaoNaFilial::AplicacaoNaFilial(Diario &diario, const Vizinho &de)
    : Aplicacao(diario, de, Matriz()), m_matriz(Matriz()), m_repete(de.filial == diario.filial()),
      m_daMatriz(!m_repete && de.filial == m_matriz)
{
    if (m_matriz == diario.filial()) return;
    const Vizinho matriz = Vizinho::De(m_matriz);
    diario.faltam(matriz, matriz.confirmado.value_or(0), [this](const Mudanca &mine) {
        const SqlChange change = SqlChange::parse(mine.script);
        if (const auto linha = Linha::De(change)) m_minhas[linha->id()].push_back(change);
        return true;
    });
}

void AplicacaoNaFilial::aplica(const Mudanca &mudanca)
{
    if (m_repete) m_lista.tira(mudanca.identidade); // if it had waited, it stands here as it was settled
    // In its own diary a change that was made in part stands beside what the list says of the rest.
    if (jaVeio(mudanca, m_repete && mudanca.motivo.isEmpty())) return;
    // What counts (ESTOQUE_ATUAL + 3) is made only once, though who was restored sends again what he had sent.
    if (!m_repete && SqlChange::parse(mudanca.script).counts() && m_diario.tem(mudanca.identidade)) return;
    if (soAnota(mudanca)) return;
    if (m_repete && mudanca.resposta) // it had to wait; today it might find a plate that the lorry got later
        return anota(mudanca.origem, mudanca, "Espera por outra alteração.", true);
    if (m_daMatriz || (m_repete && mudanca.origem == m_matriz)) pedeSeMudou(mudanca);
    if (tentaOuPendura(mudanca) && m_daMatriz && mudanca.copia())
        refazMinhas(*Linha::De(SqlChange::parse(mudanca.script)));
}

// It may fall upon a change of this branch that the head office has not judged yet, or has judged long ago: the row
// comes once more as it is there then.
void AplicacaoNaFilial::pedeSeMudou(const Mudanca &mudanca)
{
    const SqlChange change = SqlChange::parse(mudanca.script);
    const std::optional<Linha> linha = Linha::De(change);
    if (!linha) return;
    if (change.kind != SqlChange::Update) ListaDePendencias::Recebeu(*linha);
    if (m_minhas.contains(linha->id()) || (m_daMatriz && m_diario.tem(mudanca.identidade)))
        ListaDePendencias::Pede(*linha);
}

// The row came as the head office had it before it heard of them. What it makes of them comes later.
void AplicacaoNaFilial::refazMinhas(const Linha &linha)
{
    for (const SqlChange &mine : m_minhas.value(linha.id())) {
        const bool renames = linha.depoisDe(mine).id() != linha.id(); // it stands here under its new key, too
        if (mine.kind != SqlChange::Update || renames) continue;
        try {
            TransactionGuard attempt(database());
            database().execute(linha.alteracaoPara(mine));
            attempt.commit();
        } catch (const DatabaseError &error) { // the row names something that is gone by now
            if (error.isConnectionLost()) throw;
        }
    }
}

bool AplicacaoNaFilial::inclui(const Mudanca &mudanca, const SqlChange &change, const std::optional<Linha> &linha)
{
    const bool exists = linha && linha->existe();
    if (linha && !exists && m_diario.tem(mudanca.identidade)) // it comes again, and may have got another key meanwhile
        if (Linha now = *linha; m_diario.renomeia(now)) return true;
    if (exists && m_daMatriz && !mudanca.copia() && !mudanca.antiga()) anotaOQueHavia(mudanca, change, *linha);
    executaInclusao(change, exists ? linha->substituicaoPor(change) : Linha::comando(mudanca.script));
    return true;
}

// Entered while nothing was exchanged yet, when both numbered alike. The head office has never heard of it.
void AplicacaoNaFilial::anotaOQueHavia(const Mudanca &mudanca, const SqlChange &change, const Linha &linha)
{
    if (m_minhas.contains(linha.id()) || m_diario.tem(mudanca.identidade)) return;
    const SqlChange others = linha.diferenca(change);
    if (others.values.empty()) return;
    SqlChange before = SqlChange::parse(linha.alteracao(others));
    if (soOQueFoiDigitado(before))
        anota(m_diario.filial(), mudanca.com(linha.alteracaoPara(before)),
              "Este código já era usado aqui, e ficou o cadastro da matriz. Se o daqui era outro, cadastre-o de novo e "
              "descarte esta linha.",
              false);
}

// As it became there, whatever its conditions.
bool AplicacaoNaFilial::altera(const Mudanca &mudanca, SqlChange change, const std::optional<Linha> &linha, QString &)
{
    if (!linha) {
        database().execute(Linha::comando(mudanca.script));
        return true;
    }
    if (executaAlteracao(change, linha->alteracaoPara(change), *linha) > 0 || linha->existeDepoisDe(change))
        return true;
    if (!linha->existe()) espera("O registro não existe aqui.");
    return naoPermite(mudanca, *linha);
}

// Two new plates waited for their lorry, and it came with the second one: the first is no longer its own.
void AplicacaoNaFilial::mantemChave(const Mudanca &mudanca, SqlChange &change, const Linha &linha)
{
    const bool waited = m_daMatriz && ListaDePendencias::Tem(mudanca.identidade, true);
    if (Linha later = linha.depoisDe(change); waited && m_diario.renomeia(later) && later.id() == linha.id())
        Troca::Tira(change, linha.chave);
}

bool AplicacaoNaFilial::exclui(const Mudanca &mudanca, const SqlChange &, std::optional<Linha> linha, QString &feita)
{
    if (linha && m_chaves.renomeia(*linha)) feita = linha->exclusao();
    const std::vector<Linha> all = linha ? queSairiam(*linha) : std::vector<Linha>();
    if (linha && all.empty()) // a document that was deleted here, too: what came of it since has no foreign key
        for (const Linha &each : linha->queVaoJunto()) database().execute(each.exclusao());
    return executaExclusao(mudanca.com(feita), all.empty() ? Linha::comando(feita) : linha->exclusao(), linha, all);
}

// Should the head office be restored, it gets it back; and this branch has from there what it never made itself.
void AplicacaoNaFilial::larga(const Mudanca &mudanca, const Linha &linha)
{
    m_registros.push_back({mudanca.script, m_de.filial, 0, mudanca.identidade});
    if (m_daMatriz) ListaDePendencias::Pede(linha);
}

void AplicacaoNaFilial::conclui() { ListaDePendencias::RiscaOQueVale(false); }

// For the head office, which passes it on. It hears also that the row is gone here, too: then nothing waits for it.
void AplicacaoNaFilial::registra(const Linha &devolvida)
{
    const QString script = devolvida.inclusao();
    if (Linha now = devolvida; script.isEmpty() && m_diario.renomeia(now)) return;
    m_registros.push_back({script.isEmpty() ? devolvida.exclusao() : script, 0, 0, Mudanca::novaCopia()});
}
