// A record from "Novo" or "Editar" until it is saved, given up or deleted.
#include "app/forms/ModeloCadastro.h"

#include "app/BancosDasFiliais.h"
#include "app/Contador.h"
#include "app/Filial.h"
#include "app/RotinasSistema.h"
#include "base/atend.h"
#include "data/again.h"
#include "data/catalog.h"
#include "data/outcome.h"

#include <QScopedValueRollback>

#include <algorithm>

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
void esqueceAManha(const TFrModeloCadastro &tela)
{
    if (!tela.OutraTela) readOthersAgain(tela.TbPrincipal);
}

// Who needs the row that can't be deleted: "Parâmetros do CTRC". Nobody would look for it there.
QString quemUsa(const DatabaseError &error)
{
    const QString table = Dados->IB_Frelvano
                              .value("select trim(RDB$RELATION_NAME) from RDB$RELATION_CONSTRAINTS "
                                     "where RDB$CONSTRAINT_NAME = :nome", {{"nome", error.constraint()}}).toString();
    return table.isEmpty() ? QString() : ": " + Catalog::describe(Dados->IB_Frelvano, table);
}

QList<DataSet *> listasDaPagina(const TFrModeloCadastro &tela)
{
    QList<DataSet *> lists;
    for (Control *control : tela.controls())
        if (auto *grid = dynamic_cast<Grid *>(control); grid && grid != &tela.grdPesquisa && grid->model().dataset())
            lists << grid->model().dataset();
    return lists;
}

// Said before a deletion where the page has a list: the line marked there looks like what would be deleted.
QString soDaLinha(const TFrModeloCadastro &tela)
{
    const bool temLista = std::ranges::any_of(tela.controls(), [&tela](Control *control) {
        const auto *lista = dynamic_cast<Grid *>(control);
        return lista && lista->isVisibleTo(&tela) && !lista->isEmpty();
    });
    return temLista ? QStringLiteral("Isto exclui o registro inteiro, e não só a linha marcada na lista.\r\n\r\n")
                    : QString();
}

// Whether it looks like a mistake: no new name, nor the old number with a digit corrected, added or left out. A CNPJ
// has a check of its own.
bool eOutraCoisa(const QString &antes, const QString &agora)
{
    const auto letras = [](const QString &texto) {
        return std::ranges::count_if(texto, [](QChar c) { return c.isLetter(); });
    };
    const auto comeco = std::ranges::mismatch(antes, agora).in1 - antes.begin();
    const auto fim = std::mismatch(antes.rbegin(), antes.rend(), agora.rbegin(), agora.rend()).first - antes.rbegin();
    return letras(agora) < 2 && (comeco + fim) * 2 < antes.size() && (letras(antes) || antes.size() < 11);
}

// Asks about texts that were probably replaced by mistake. "Editar" selects the record's name, and Enter each text that
// it passes: a key touched by chance, or a date meant for another field, replaces it whole.
bool quisTrocar(DataSet &linha, const Page &pagina)
{
    QList<Control *> campos = pagina.fields();
    campos.removeIf([](Control *campo) {
        const auto *texto = dynamic_cast<Edit *>(campo);
        return !texto || texto->echoMode() != QLineEdit::Normal || texto->isReadOnly() || texto->isHidden();
    });
    std::ranges::stable_sort(campos, {}, [](const Control *campo) { return !campo->isFirst(); });
    for (const Control *campo : campos) {
        const QString coluna = campo->column();
        if (campo->dataset() != &linha || linha.columnIndex(coluna) < 0 || !linha.isModified(coluna)) continue;
        const Column::Type tipo = linha.columns()[size_t(linha.columnIndex(coluna))].type;
        const bool texto = tipo == Column::Type::Text;
        const QString antes = linha.oldValue(coluna).toString(), agora = linha.string(coluna);
        if (antes.isEmpty() || agora.isEmpty()) continue;
        const bool nome = campo == campos.first() && (texto || tipo == Column::Type::Integer);
        const bool digitado = dynamic_cast<const Edit *>(campo)->isModified(); // another customer may live at number 1
        const bool estranho =
            (nome && eOutraCoisa(antes, agora)) || (texto && digitado && agora.size() == 1 && antes.size() > 3);
        if (!estranho
            || Message::confirm("Trocar \"" + campo->labelText() + "\"\r\nde " + antes + "\r\npara " + agora + '?',
                                Message::Answer::No))
            continue;
        linha.set(coluna, antes);
        return false;
    }
    return true;
}

} // namespace

// ---- New, view, edit, cancel ----------------------------------------------------------------------------------------

void TFrModeloCadastro::BtInserirClick()
{
    if (!BtInserir.isEnabled()) return;
    if (!NaoFecha) m_desfecho = Desfecho::Nenhum;
    LimpaPesquisa(); // the new record would not be among what it finds
    TbPrincipal.open(); // a search that failed while the server was away has closed it
    TiraTabelasReadOnly();
    esqueceAManha(*this);
    if (m_seguraAoInserir) Segura();
    AtEnd undone([this] { Solta(); });
    TbPrincipal.insert();
    undone.dismiss();
    Mostra(Modo::Edicao);
    AtualizaTela();
    Manutencao.beginRecord();
}

void TFrModeloCadastro::BtEditarClick()
{
    if (!BtEditar.isEnabled()) return;
    const bool listava = TbPrincipal.fetchedRows() > 0;
    if (TbPrincipal.isEmpty()) {
        Message::information("Não existem registros a serem visualizados.");
        return m_busca.Foco(); // the next number takes this one's place
    }
    if (!TbPrincipal.hasRow()) {
        TbPrincipal.first();
        if (listava && !OutraTela) { // a colleague has deleted the marked one, and the first isn't meant
            Message::warning("O registro que estava marcado não está mais na lista.\r\nMarque o que deseja ver.");
            return m_busca.Foco();
        }
    }
    esqueceAManha(*this);
    m_ordem.clear(); // the list may have another order by now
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
        Message::warning(error.message() + ComputadoresGravando()); // where to look for him
        return false;
    }
    Message::warning("Este registro foi excluído por outro usuário.");
    TbPrincipal.reopen();
    Mostra(Modo::Pesquisa);
    return false;
}

void TFrModeloCadastro::ReleTela()
{
    onSameRows(listasDaPagina(*this), [this] { AtualizaTela(); });
}

void TFrModeloCadastro::Segura()
{
    if (!m_transacao) m_transacao = std::make_unique<TransactionGuard>(Dados->IB_Frelvano);
}

void TFrModeloCadastro::Solta() { m_transacao.reset(); }

// Only the head office knows all databases. Elsewhere who works as another branch does so because it is at home there.
bool TFrModeloCadastro::CorrigeLa()
{
    const qint64 dela = m_filial.isEmpty() || !TbPrincipal.hasRow() ? 0 : TbPrincipal.integer(m_filial);
    if (dela == 0 || !TemBancoProprio(dela)
        || (dela == Dados->qrFilial.integer("COD_FILIAL") && Dados->tbConfig.integer("COD_FILIAL") != Matriz()))
        return false;
    Message::warning("Este registro é da filial " + LeFilial(dela)["APELIDO"].toString() + ": corrija-o lá.");
    return true;
}

void TFrModeloCadastro::btnEditar2Click()
{
    if (btnEditar2.isEnabled() && !CorrigeLa()) Edita();
}

void TFrModeloCadastro::Edita()
{
    if (!TbPrincipal.hasRow() || Editando()) return;
    LembraOrdem();
    if (!NaoFecha) m_desfecho = Desfecho::Nenhum;
    esqueceAManha(*this);
    if (m_seguraAoEditar) Segura();
    AtEnd undone([this] { Solta(); });
    if (!Rele(m_trava) || !PodeEditar()) return;
    TiraTabelasReadOnly();
    TbPrincipal.edit();
    undone.dismiss();
    Mostra(Modo::Edicao);
    // Who marks a bill and then clicks "Editar", to take it off, means that one, and none when a colleague has done so.
    for (DataSet *list : onSameRows(listasDaPagina(*this), [this] { AtualizaTela(); })) list->moveBeforeFirst();
    Manutencao.beginRecord();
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
    const bool digitado = !OutraTela || isVisible(); // and not filled in by that one
    if (!m_novo && digitado && !quisTrocar(TbPrincipal, Manutencao)) return false;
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
        Message::warning("Item já cadastrado!");
        return true;
    } catch (const DatabaseError &) {
        Message::error("              FALHA NO SISTEMA\r\nFalha na verificação de Descrição Única.\r\n"
                       "Comunique este erro ao Administrador do Sistema");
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
                taken += "\r\nO campo " + (*refused)->labelText() + " é o de outro cadastro.";
            QString words = error.message();
            if (error.isLocked()) // a key that is corrected goes to all that name it
                words += "\r\nEle pode ter aberto um documento que usa este registro." + ComputadoresGravando();
            if (!error.column().isEmpty()) { // called as the user reads it
                const QString name = refused != fields.end()
                                         ? (*refused)->labelText()
                                         : Catalog::describe(Dados->IB_Frelvano, Nome_Tabela, error.column());
                words.replace("campo " + error.column(), "campo " + name);
            }
            Message::error(codeTaken ? taken
                           : undone ? "A conexão com o banco de dados caiu, e esta janela não pode mais salvar.\n\n"
                                      "Anote o que precisar, cancele e digite de novo quando a conexão voltar."
                                    : "Erro ao salvar o Cadastro\r\n" + words);
            if (refused != fields.end()) (*refused)->focus();
            return false;
        } catch (...) {
            if (Editando()) ApagaItemAuditoria(std::exchange(AuditoriaChave, 0));
            throw;
        }
    }
}

// ---- Delete ---------------------------------------------------------------------------------------------------------

void TFrModeloCadastro::AvisaEmUso(const QString &onde)
{
    Message::error("Não é possível excluir este registro !\r\n\r\n"
                   "Existem dados cadastrados no sistema que necessitam \r\n"
                   "da informação deste item. \r\n\r\n"
                   "[ Restrição de chave estrangeira no banco de dados" + onde + " ]\r\n\r\n"
                   "Para mais informações consulte o administrador do sistema\r\n"
                   "___________________________________________________");
}

// Nobody deletes what he hasn't seen, such as a payment that a colleague has entered meanwhile.
bool TFrModeloCadastro::BtExcluirClick()
{
    const AtEnd semSentenca([this] { descricao_auditoria.clear(); });
    const QVariantMap visto = TbPrincipal.values();
    const auto mudou = [&] {
        if (TbPrincipal.values() == visto) return false;
        DsPrincipalStateChanged();
        ReleTela();
        Message::warning("Este registro mudou desde que foi aberto.\r\nVeja como ele está agora antes de excluir.");
        return true;
    };
    if (!BtExcluir.isEnabled() || CorrigeLa() || (TbPrincipal.hasRow() && !(Rele(false) && PodeExcluir())) || mudou()) return false;
    MostraAcao("Excluindo");
    bool deleted = false;
    if (TbPrincipal.hasRow()
        && Message::confirm(AvisoDaExclusao() + soDaLinha(*this) + "Deseja realmente excluir esse registro?",
                            Message::Answer::No)) {
        descricao_auditoria = SentencaDe("EXCLUIU");
        try {
            TransactionGuard whole(TbPrincipal.connection());
            TbPrincipal.lockRow(); // the questions may have stood for minutes
            if (TbPrincipal.values() == visto) {
                ExcluiComAuditoria(TbPrincipal);
                whole.commit();
                deleted = true;
                m_desfecho = Desfecho::Excluido;
            }
        } catch (const DatabaseError &error) {
            if (error.code() == DatabaseError::ForeignKey) AvisaEmUso(quemUsa(error));
            else Message::error(error.message() + QuemTrava());
        }
        if (!deleted && mudou()) return false;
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
