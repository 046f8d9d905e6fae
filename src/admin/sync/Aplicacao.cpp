#include "admin/sync/Aplicacao.h"

#include "admin/sync/Pendencias.h"
#include "app/DataModulo.h"
#include "app/Registros.h"

#include <QRegularExpression>

namespace {

const QString haviaExcluido = QStringLiteral("A matriz o havia excluído.");

Connection &database() { return Dados->IB_Frelvano; }

[[noreturn]] void espera(const char *motivo) { throw std::runtime_error(motivo); }

// Less who wrote something down, and when: each branch has its own, and there is nothing to settle.
SqlChange semAnotacoes(SqlChange change)
{
    static const QRegularExpression notes(
        QStringLiteral("^(DATA|HORA|DATA_HORA|COD_USUARIO)_(CAD|CADASTRO|VERIF_CAD|IMPRESSAO|(ULTIMA_)?ALTERACAO)$|"
                       "^(DATACADASTRO|COD_FILIAL|COD_USUARIO|ULTIMA_.*)$"));
    std::erase_if(change.values, [](const auto &value) { return notes.match(value.first).hasMatch(); });
    return change;
}

} // namespace

Aplicacao::Aplicacao(const Diario &diario, const Vizinho &de, bool naMatriz, const std::vector<Mudanca> &mudancas)
    : m_diario(diario), m_de(de), m_naMatriz(naMatriz), m_tudo(database())
{
    qint64 base = naMatriz ? diario.ultimo() : de.confirmado.value_or(0);
    for (const DataRow &row : database().rows("select CODIGO, BASE, SCRIPT, IDENTIDADE from INTEGRACAO_PENDENCIAS "
                                              "where COD_FILIAL_ORIGEM = :filial and TENTAR = 'T'",
                                              {{"filial", de.filial}})) {
        const Mudanca waiting{row["SCRIPT"].toString(), 0, row["BASE"].toLongLong(), row["IDENTIDADE"].toString()};
        const auto linha = Linha::De(SqlChange::parse(waiting.script));
        m_esperam[row["CODIGO"].toLongLong()] = {waiting, linha ? linha->id() : QString()};
        if (naMatriz) base = std::min(base, waiting.base);
    }
    for (const Mudanca &one : mudancas)
        if (naMatriz) base = std::min(base, one.base);
        else if (one.ehLinha()) m_daqui.insert(Linha::De(SqlChange::parse(one.script))->id(), {}); // judged just now
    diario.faltam(de, base, [this](const Mudanca &ours) {
        const SqlChange change = SqlChange::parse(ours.script);
        const auto linha = ours.ehLinha() || !ours.motivo.isEmpty() ? std::nullopt : Linha::De(change);
        if (!linha) return true;
        const Linha later = linha->depoisDe(change);
        std::vector<Daqui> changes = m_daqui.take(linha->id());
        changes.push_back({ours.lote, change});
        m_daqui[later.id()] = changes;
        if (later.id() == linha->id()) return true;
        for (Linha &now : m_hoje)
            if (now.id() == linha->id()) now = later;
        m_hoje[linha->id()] = later;
        return true;
    });
}

bool Aplicacao::mudou(const Linha &linha, qint64 base, const QString &coluna) const
{
    return std::ranges::any_of(m_daqui.value(linha.id()), [&](const Daqui &one) {
        return one.lote > base
               && (coluna.isEmpty() || one.change.kind == SqlChange::Delete || one.change.value(coluna));
    });
}

// It was entered anew, which the head office doesn't know yet.
bool Aplicacao::eNova(const Linha &linha) const
{
    return std::ranges::any_of(m_daqui.value(linha.id()),
                               [](const Daqui &one) { return one.change.kind == SqlChange::Insert; });
}

// ---- One change -----------------------------------------------------------------------------------------------------

void Aplicacao::recebe(const Mudanca &mudanca)
{
    if (mudanca.motivo == Pendencias::resolvida)
        return database().execute("delete from INTEGRACAO_PENDENCIAS where IDENTIDADE = :identidade and TENTAR = 'F'",
                                  {{"identidade", mudanca.identidade}});
    if (Pendencias::Tem(mudanca.identidade)) return;
    if (!mudanca.motivo.isEmpty()) { // of this branch's own
        Pendencias::Anota(Dados->tbConfig.integer("COD_FILIAL"), mudanca, mudanca.motivo, false);
        return void(++recusadas);
    }
    if (!mudanca.ehLinha() && m_diario.tem(mudanca.identidade)) return; // who was restored sends again what he had sent
    const QString reason = tenta(mudanca);
    if (reason.isEmpty()) return;
    pendura(mudanca, reason, Linha::De(SqlChange::parse(mudanca.script)));
    ++recusadas;
}

void Aplicacao::pendura(const Mudanca &mudanca, const QString &motivo, const std::optional<Linha> &linha)
{
    m_esperam[Pendencias::Anota(m_de.filial, mudanca, motivo, true)] = {mudanca, linha ? linha->id() : QString()};
}

QString Aplicacao::tenta(const Mudanca &mudanca, qint64 codigo)
{
    const SqlChange change = SqlChange::parse(mudanca.script);
    const std::optional<Linha> linha = Linha::De(change);
    const auto before = std::ssize(m_registros);
    QString reason;
    try {
        TransactionGuard part(database());
        const auto isEarlier = [&](const auto &other) {
            return other.first < codigo && linha && other.second.linha == linha->id();
        };
        if (!linha) faz(mudanca, mudanca.script);
        else if (mudanca.ehLinha()) recebeLinha(mudanca, change, *linha);
        else if (change.kind == SqlChange::Update && std::ranges::any_of(m_esperam, isEarlier))
            espera("Espera por outra alteração do mesmo registro.");
        else if (m_naMatriz) julga(mudanca, change, *linha);
        else toma(mudanca, change, *linha, codigo);
        if (!m_naMatriz && linha) m_registros.push_back({mudanca.script, m_de.filial, 0, mudanca.identidade});
        part.commit();
        return {};
    } catch (const DatabaseError &error) {
        if (error.isConnectionLost()) throw;
        reason = error.message();
    } catch (const std::runtime_error &error) {
        reason = QString::fromUtf8(error.what());
    }
    m_registros.erase(m_registros.begin() + before, m_registros.end());
    return reason;
}

// The branch may still call it by a key that it no longer has here.
void Aplicacao::julga(const Mudanca &mudanca, const SqlChange &change, const Linha &daLa)
{
    const Linha linha = daLa.existe() ? daLa : m_hoje.value(daLa.id(), daLa), depois = linha.depoisDe(change);
    if (mudou(linha, mudanca.base) || depois.id() != linha.id())
        for (const Linha &each : {daLa, linha, depois}) devolve(each);
    if (change.kind == SqlChange::Insert) julgaInclusao(mudanca, change, linha);
    else if (change.kind == SqlChange::Update) julgaAlteracao(mudanca, change, linha);
    else julgaExclusao(mudanca, linha);
    if (depois.id() != linha.id()) m_daqui[depois.id()] = m_daqui.take(linha.id());
}

void Aplicacao::julgaInclusao(const Mudanca &mudanca, const SqlChange &change, const Linha &linha)
{
    if (!linha.existe()) return faz(mudanca, mudanca.script);
    SqlChange typed = semAnotacoes(linha.diferenca(change));
    std::erase_if(typed.values, [](const auto &value) { return Troca::eNulo(value.second); });
    if (!typed.values.empty())
        recusa(mudanca.com(linha.alteracaoPara(typed)),
               "Já estava cadastrado na matriz com outros dados, que ficaram valendo.");
    devolve(linha);
}

void Aplicacao::julgaAlteracao(const Mudanca &mudanca, SqlChange change, const Linha &linha)
{
    if (!linha.existe()) {
        if (!mudou(linha, mudanca.base)) espera("O registro não existe aqui.");
        return recusa(mudanca, haviaExcluido);
    }
    const auto isDecided = [&](const auto &value) {
        return SqlChange::isLiteral(value.second) && mudou(linha, mudanca.base, value.first);
    };
    SqlChange lost = change;
    std::erase_if(lost.values, std::not_fn(isDecided));
    std::erase_if(change.values, isDecided);
    lost = semAnotacoes(linha.diferenca(lost));
    if (!lost.values.empty())
        recusa(mudanca.com(linha.alteracaoPara(lost)), "A matriz já o havia alterado: ficou o valor dela.");
    if (!change.values.empty()) faz(mudanca, linha.alteracaoPara(change));
}

void Aplicacao::julgaExclusao(const Mudanca &mudanca, const Linha &linha)
{
    solta(linha);
    if (!linha.existe()) return;
    const std::vector<Linha> all = linha.comAsPartes();
    if (std::ranges::any_of(all, [&](const Linha &each) { return mudou(each, mudanca.base); })) {
        recusa(mudanca, "A matriz o havia alterado: continua cadastrado.");
    } else {
        try {
            return faz(mudanca, linha.exclusao());
        } catch (const DatabaseError &error) {
            if (error.code() != DatabaseError::ForeignKey) throw;
        }
        recusa(mudanca, "Está em uso na matriz: continua cadastrado.");
    }
    for (const Linha &each : all) devolve(each);
}

void Aplicacao::faz(const Mudanca &mudanca, const QString &script)
{
    database().execute(script);
    m_registros.push_back({script, m_de.filial, 0, mudanca.identidade});
}

void Aplicacao::toma(const Mudanca &mudanca, const SqlChange &change, const Linha &linha, qint64 codigo)
{
    if (change.kind == SqlChange::Delete) {
        solta(linha, codigo);
        if (!eNova(linha)) database().execute(linha.exclusao());
    } else if (change.kind == SqlChange::Insert) {
        const bool isKnownThere = !solta(linha, codigo).empty() || m_daqui.contains(linha.id());
        if (!isKnownThere && linha.existe() && !linha.diferenca(change).values.empty()) // from before any exchange
            Pendencias::Anota(Dados->tbConfig.integer("COD_FILIAL"), mudanca.com(linha.inclusao()),
                              "O código já era usado aqui, e ficou o registro da matriz. Se este era outro, cadastre-o "
                              "de novo.",
                              false);
        database().execute(linha.substituicaoPor(change));
    } else if (database().executeCounting(linha.alteracaoPara(change)) == 0 && !linha.depoisDe(change).existe()) {
        espera("O registro não existe aqui.");
    }
}

// As the other side has it after all its changes.
void Aplicacao::recebeLinha(const Mudanca &mudanca, const SqlChange &change, const Linha &linha)
{
    const bool isGone = change.kind == SqlChange::Delete;
    if (m_naMatriz) { // which has asked for it
        if (!isGone && !linha.existe()) {
            database().execute(mudanca.script);
            m_registros.push_back({mudanca.script, m_de.filial});
            devolve(linha); // the branch may be about to hear that it was deleted here
        }
    } else { // what the head office hasn't judged yet stands
        if (!isGone) database().execute(linha.substituicaoPor(change));
        else if (!eNova(linha)) database().execute(linha.exclusao());
        for (const Daqui &one : m_daqui.value(linha.id()))
            if (!isGone && one.change.kind != SqlChange::Insert)
                database().execute(one.change.kind == SqlChange::Delete ? linha.exclusao()
                                                                        : linha.alteracaoPara(one.change));
    }
    for (const Mudanca &waited : solta(linha)) {
        const Linha later = linha.depoisDe(SqlChange::parse(waited.script)); // it may be there under this key by now
        if (isGone && m_naMatriz) {
            recusa(waited, haviaExcluido);
            devolve(later);
        } else if (isGone && later.id() != linha.id()) {
            pendura(waited, "O registro não existe aqui.", later);
        }
    }
}

// ---- What is told of it ---------------------------------------------------------------------------------------------

void Aplicacao::recusa(const Mudanca &mudanca, const QString &motivo)
{
    Pendencias::Anota(m_de.filial, mudanca, motivo, false);
    m_registros.push_back({mudanca.script, 0, m_de.filial, mudanca.identidade, motivo});
    ++recusadas;
}

void Aplicacao::devolve(const Linha &linha)
{
    if (!m_naMatriz) solta(linha); // the head office needs it: it isn't deleted here either
    m_registros.push_back(Diario::Devolve(linha, m_de.filial));
}

std::vector<Mudanca> Aplicacao::solta(const Linha &linha, qint64 antesDe)
{
    std::vector<Mudanca> loose;
    std::erase_if(m_esperam, [&](const auto &one) {
        if (one.second.linha != linha.id() || one.first >= antesDe) return false;
        Pendencias::Apaga(one.first);
        loose.push_back(one.second.mudanca);
        return true;
    });
    return loose;
}

void Aplicacao::tentaPendentes()
{
    for (bool moved = true; std::exchange(moved, false);)
        for (const auto &[code, waiting] : std::map(m_esperam)) {
            if (!m_esperam.contains(code)) continue; // it went with another
            const QString reason = tenta(waiting.mudanca, code);
            if (reason.isEmpty()) {
                Pendencias::Apaga(code);
                m_esperam.erase(code);
                moved = true;
            } else {
                database().execute("update INTEGRACAO_PENDENCIAS set MOTIVO = :motivo where CODIGO = :codigo",
                                   {{"codigo", code}, {"motivo", reason.left(1000)}});
            }
        }
}

void Aplicacao::commit()
{
    if (!m_registros.empty()) m_diario.grava(m_registros);
    m_tudo.commit();
}
