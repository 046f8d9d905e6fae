// A record from "Novo" or "Editar" until it is saved, given up or deleted.
#include "app/forms/ModeloCadastro.h"

#include "app/BancosDasFiliais.h"
#include "app/Filial.h"
#include "app/RotinasSistema.h"
#include "app/forms/Situacao.h"
#include "base/atend.h"
#include "data/again.h"
#include "data/catalog.h"
#include "data/outcome.h"

#include <QScopedValueRollback>

namespace {

// Whether it is the row's own key, the only one that may be counted up: not that of another unique column, nor of a row
// that is written with it.
bool isCodeTaken(const DatabaseError &error, const QString &table)
{
    return error.code() == DatabaseError::UniqueKey
           && Dados->IB_Frelvano
                  .value("select 1 from RDB$RELATION_CONSTRAINTS where RDB$CONSTRAINT_NAME = :nome "
                         "and (RDB$CONSTRAINT_TYPE = 'UNIQUE' or RDB$RELATION_NAME <> :tabela)",
                         {{"nome", error.constraint()}, {"tabela", table}})
                  .isNull();
}

// A record begins with the customers, routes and settings that stand there now, and from then on keeps what its clerk
// has seen. The list behind it stays as it is: a search through a million bills takes seconds.
void readOthers(const TFrModeloCadastro &form)
{
    if (!form.OutraTela) readOthersAgain(form.TbPrincipal);
}

QList<DataSet *> listsOf(const TFrModeloCadastro &form)
{
    QList<DataSet *> lists;
    for (Control *control : form.controls())
        if (auto *grid = dynamic_cast<Grid *>(control); grid && grid != &form.grdPesquisa && grid->model().dataset())
            lists << grid->model().dataset();
    return lists;
}

} // namespace

// ---- New, view, edit, cancel ----------------------------------------------------------------------------------------

void TFrModeloCadastro::BtInserirClick()
{
    if (!BtInserir.isEnabled()) return;
    if (!NaoFecha) m_desfecho = Desfecho::Nenhum;
    LimpaPesquisa();    // the new record would not be among what it finds
    TbPrincipal.open(); // a search that failed while the server was away has closed it
    TiraTabelasReadOnly();
    readOthers(*this);
    if (m_seguraAoInserir) Segura();
    AtEnd undone([this] { Solta(); });
    TbPrincipal.insert();
    undone.dismiss();
    Mostra(Modo::Edicao);
    AtualizaTela();
    Manutencao.focusFirst();
}

void TFrModeloCadastro::BtEditarClick()
{
    if (!BtEditar.isEnabled()) return;
    if (TbPrincipal.isEmpty()) {
        Message::information("Não existem registros a serem visualizados.");
        return m_busca.Foco(); // the next number takes this one's place
    }
    if (!TbPrincipal.hasRow()) TbPrincipal.first();
    readOthers(*this);
    if (!OutraTela && !Rele(false)) return;
    BtAnterior.setEnabled(true);
    BtProximo.setEnabled(true);
    Mostra(Modo::Consulta);
    AtualizaTela();
    btnVoltar.setFocus();
}

// One goes on from what stands there now, not from what the list has shown.
bool TFrModeloCadastro::Rele(bool travando)
{
    try {
        if ((travando ? TbPrincipal.lockRow() : TbPrincipal.refreshRow()) || TbPrincipal.keys().isEmpty()) return true;
    } catch (const DatabaseError &error) {
        if (!error.isLocked()) throw;
        Message::warning(error.message());
        return false;
    }
    Message::warning("Este registro foi excluído por outro usuário.");
    TbPrincipal.reopen();
    Mostra(Modo::Pesquisa);
    return false;
}

void TFrModeloCadastro::ReleTela()
{
    onSameRows(listsOf(*this), [this] { AtualizaTela(); });
}

void TFrModeloCadastro::Segura()
{
    if (!m_transacao) m_transacao = std::make_unique<TransactionGuard>(Dados->IB_Frelvano);
}

void TFrModeloCadastro::Solta() { m_transacao.reset(); }

// Only the head office knows all databases. Elsewhere who works as another branch does so because it is at home there.
bool TFrModeloCadastro::CorrigeLa()
{
    const qint64 branch = m_filial.isEmpty() || !TbPrincipal.hasRow() ? 0 : TbPrincipal.integer(m_filial);
    if (branch == 0 || !TemBancoProprio(branch)
        || (branch == Dados->qrFilial.integer("COD_FILIAL") && Dados->tbConfig.integer("COD_FILIAL") != Matriz()))
        return false;
    Message::warning("Este registro é da filial " + LeFilial(branch)["APELIDO"].toString() + ": corrija-o lá.");
    return true;
}

void TFrModeloCadastro::btnEditar2Click()
{
    if (btnEditar2.isEnabled() && !CorrigeLa()) Edita();
}

void TFrModeloCadastro::Edita()
{
    if (!TbPrincipal.hasRow() || Editando()) return;
    if (!NaoFecha) m_desfecho = Desfecho::Nenhum;
    readOthers(*this);
    if (m_seguraAoEditar) Segura();
    AtEnd undone([this] { Solta(); });
    if (!Rele(m_trava) || !PodeEditar()) return;
    TiraTabelasReadOnly();
    TbPrincipal.edit();
    undone.dismiss();
    Mostra(Modo::Edicao);
    // Who marks a bill and then clicks "Editar", to take it off, means that one, and none when a colleague has done so.
    for (DataSet *list : onSameRows(listsOf(*this), [this] { AtualizaTela(); })) list->moveBeforeFirst();
    Manutencao.focusFirst();
}

bool TFrModeloCadastro::PodeCancelar()
{
    return !m_novo || !m_digitado || Message::confirm("Deseja realmente cancelar?", Message::Answer::No);
}

void TFrModeloCadastro::BtCancelarClick()
{
    if (Editando() || m_transacao) {
        const bool inserted = TbPrincipal.state() == DataState::Insert;
        const QList<Query *> givenUp = m_transacao ? Tabelas() : QList<Query *>{&TbPrincipal};
        Solta(); // first: a row that was sent early goes with all that refers to it
        for (Query *query : givenUp) query->cancel();
        if (inserted && OutraTela && !NaoFecha) TbPrincipal.moveBeforeFirst(); // or its neighbour would be taken for it
        Mostra(Modo::Consulta);
        inserted ? AtualizaTela() : ReleTela();
        // In the place of a new one stands its neighbour, which not everybody may look at.
        if (inserted && !BtEditar.isEnabled()) Mostra(Modo::Pesquisa);
    }
    if (Paginas.isActive(Manutencao)) btnVoltar.setFocus();
    FechaSeOutraTela();
}

void TFrModeloCadastro::TrocaPeloExistente(const QString &coluna, const QVariant &valor)
{
    {
        const QScopedValueRollback staysOpen(NaoFecha, true);
        BtCancelarClick();
    }
    if (Localiza(coluna, valor)) m_desfecho = Desfecho::Existente;
    FechaSeOutraTela();
}

// ---- Save -----------------------------------------------------------------------------------------------------------

bool TFrModeloCadastro::BtGravarClick()
{
    if (!Editando() && !m_transacao) return false;
    TbPrincipal.edit(); // again, when it was sent early inside the held transaction
    if (!Confere() || (Descricao_Unica && DescricaoRepetida())) return false;
    for (const DataSet::Hook &preenche : m_aoGravar) preenche(TbPrincipal);
    if (!Posta()) return false;
    m_desfecho = Desfecho::Gravado;
    Mostra(Modo::Consulta);
    btnVoltar.setFocus();
    descricao_auditoria.clear();
    FechaSeOutraTela();
    return true;
}

bool TFrModeloCadastro::Repetido(const QString &coluna)
{
    Chave_Tabela = PegaChavePrimaria(Nome_Tabela);
    qryPesquisa.close();
    qryPesquisa.select("SELECT * \r\n   FROM " + Nome_Tabela + "\r\n   WHERE " + coluna + "=:VARDESCRICAO")
        .parameter("VARDESCRICAO", TbPrincipal.value(coluna));
    qryPesquisa.open();
    for (bool found = qryPesquisa.first(); found; found = qryPesquisa.next()) {
        // An edited row is found under the key it still has on the server.
        if (TbPrincipal.state() == DataState::Insert
            || qryPesquisa.value(Chave_Tabela) != TbPrincipal.oldValue(Chave_Tabela))
            return true;
    }
    return false;
}

bool TFrModeloCadastro::DescricaoRepetida()
{
    try {
        if (!Repetido(Campo_Tabela)) return false;
        Message::warning("Item já cadastrado");
        return true;
    } catch (const DatabaseError &) {
        Message::error("Falha na verificação de descrição única.\r\n"
                       "Comunique este erro ao administrador do sistema.");
        return false;
    }
}

void TFrModeloCadastro::ZeraValoresNulos()
{
    for (const Column &column : TbPrincipal.columns())
        if (column.type == Column::Type::Money && !column.readOnly && TbPrincipal.isNull(column.name))
            TbPrincipal.set(column.name, QVariant::fromValue(Money()));
}

void TFrModeloCadastro::Escreve()
{
    // Around the audit entry too, which then shares the fate of the change.
    const bool withDetails = !m_itens.empty() || m_transacao;
    std::optional<TransactionGuard> whole;
    if (withDetails || !Dados->transacao.inTransaction()) whole.emplace(Dados->IB_Frelvano);
    GravaAuditoria(false, TbPrincipal);
    ZeraValoresNulos();
    if (!whole) return TbPrincipal.post();
    // A detail that is refused does not stay behind, to be posted without its row.
    QList<Query *> idle = Tabelas();
    idle.removeIf([](const Query *query) { return query->isEditing(); });
    const AtEnd tidy([&idle] {
        for (Query *query : idle) Errors::guard(query, [query] { query->cancel(); });
    });
    // A new row goes first: from here on its number is its own.
    if (withDetails && TbPrincipal.state() == DataState::Insert && !TbPrincipal.isRetained())
        TbPrincipal.postRetaining();
    for (const auto &grava : m_itens) grava();
    TbPrincipal.post([&] { m_transacao ? m_transacao->commit() : whole->commit(); });
    m_transacao.reset();
}

bool TFrModeloCadastro::Posta()
{
    const QString sentence = SentencaDe(TbPrincipal.state() == DataState::Insert ? "CADASTROU" : "ALTEROU");
    for (;;) {
        descricao_auditoria = sentence;
        AuditoriaChave = 0;
        try {
            Escreve();
            return true;
        } catch (const OutcomeUnknown &error) {
            Message::warning(error.message());
            Errors::guard(this, [this] { BtCancelarClick(); }); // a second save might store it twice
            return false;
        } catch (const DatabaseError &error) {
            ApagaItemAuditoria(std::exchange(AuditoriaChave, 0));
            const bool codeTaken = isCodeTaken(error, Nome_Tabela);
            if (codeTaken && Gera_Codigo) {
                TbPrincipal.set(Chave_Tabela, TbPrincipal.integer(Chave_Tabela) + 1);
                continue;
            }
            const bool undone = m_transacao && error.isConnectionLost();
            const QList<Control *> fields = Manutencao.fields();
            const QString wrong = codeTaken ? PegaChavePrimaria(Nome_Tabela) : error.column();
            const auto refused = std::ranges::find_if(fields, [&](const Control *field) {
                return !wrong.isEmpty() && field->dataset() == &TbPrincipal && field->column() == wrong;
            });
            QString taken = "Código já cadastrado"; // a driver's is his CPF
            if (refused != fields.end() && (*refused)->isWritable() && (*refused)->labelText() != u"Código")
                taken += ".\r\nO campo " + (*refused)->labelText() + " é o de outro cadastro.";
            QString words = error.message();
            if (!error.column().isEmpty()) { // called as the user reads it
                const QString name = refused != fields.end()
                                         ? (*refused)->labelText()
                                         : Catalog::describe(Dados->IB_Frelvano, Nome_Tabela, error.column());
                words.replace("campo " + error.column(), "campo " + name);
            }
            Message::error(codeTaken ? taken
                           : undone  ? "A conexão com o banco de dados caiu, e esta janela não pode mais salvar.\n\n"
                                       "Anote o que precisar, cancele e digite de novo quando a conexão voltar."
                                     : "Erro ao salvar o cadastro\r\n" + words);
            if (refused != fields.end()) (*refused)->focus();
            return false;
        } catch (...) {
            if (Editando()) ApagaItemAuditoria(std::exchange(AuditoriaChave, 0));
            throw;
        }
    }
}

// ---- Delete ---------------------------------------------------------------------------------------------------------

void TFrModeloCadastro::AvisaEmUso()
{
    Message::error("Não é possível excluir este registro.\r\n\r\n"
                   "Existem dados cadastrados no sistema que necessitam\r\n"
                   "da informação deste item.\r\n\r\n"
                   "[Restrição de chave estrangeira no banco de dados]\r\n\r\n"
                   "Para mais informações, consulte o administrador do sistema.\r\n"
                   "___________________________________________________");
}

bool TFrModeloCadastro::BtExcluirClick()
{
    const AtEnd semSentenca([this] { descricao_auditoria.clear(); });
    if (!BtExcluir.isEnabled() || CorrigeLa() || (TbPrincipal.hasRow() && !(Rele(false) && PodeExcluir())))
        return false;
    MostraAcao("Excluindo");
    bool deleted = false;
    if (TbPrincipal.hasRow() && Message::confirm("Deseja realmente excluir este registro?", Message::Answer::No)) {
        descricao_auditoria = SentencaDe("EXCLUIU");
        try {
            TransactionGuard whole(TbPrincipal.connection());
            if (!TravaComoVisto(TbPrincipal)) // the question may have stood for minutes
                throw DatabaseError(DatabaseError::RowGone, "Outro usuário acaba de alterar ou excluir este registro.");
            ExcluiComAuditoria(TbPrincipal);
            whole.commit();
            deleted = true;
            m_desfecho = Desfecho::Excluido;
        } catch (const DatabaseError &error) {
            error.code() == DatabaseError::ForeignKey ? AvisaEmUso() : Message::error(error.message());
        }
        ColocaTabelasReadOnly();
    }
    Mostra(Modo::Pesquisa);
    AtualizaTela();
    if (OutraTela) Fecha();
    return deleted;
}

// ---- Audit and replication ------------------------------------------------------------------------------------------

QString TFrModeloCadastro::ChaveDaTabela(const QString &tabela) const { return PegaChavePrimaria(tabela); }

bool TFrModeloCadastro::Replica(Query &) const
{
    Query &settings = Dados->qrImportaExpotaDados; // another station may have changed them
    if (settings.hasRow() && !settings.isEditing()) settings.refreshRow();
    // The lines of a document go with it, whatever becomes of each.
    if (TbPrincipal.state() == DataState::Delete) return settings.flag("EXPORTA_DELETE");
    return settings.flag(m_novo || TbPrincipal.state() == DataState::Insert ? "EXPORTA_INSERT" : "EXPORTA_UPDATE");
}
