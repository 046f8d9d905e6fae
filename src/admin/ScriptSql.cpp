// Runs typed statements on a connection of its own. Nothing stays before "Confirmar"; every statement is audited, and
// none goes to the other branches.
#include "app/FormRegistry.h"
#include "app/Registros.h"
#include "app/forms/TelaComum.h"
#include "data/sqltext.h"

#include <QFontDatabase>

namespace {

// Outside comments and quoted texts, in capitals.
QStringList Palavras(const QString &sql)
{
    static const QRegularExpression piece(QStringLiteral(R"(--[^\n]*|/\*.*?\*/|'[^']*'|([A-Za-z][\w$]*))"),
                                          QRegularExpression::DotMatchesEverythingOption);
    QStringList words;
    for (const QRegularExpressionMatch &match : piece.globalMatch(sql))
        if (match.capturedLength(1) > 0) words << match.captured(1).toUpper();
    return words;
}

// A block or a procedure has semicolons of its own: it stands alone, unless SET TERM says where it ends.
QStringList Comandos(const QString &texto)
{
    const QStringList words = Palavras(texto);
    return words.contains(u"BEGIN") && !words.contains(u"TERM") ? QStringList{texto} : SqlText::statements(texto);
}

// Any text of a statement that names a secret column may be a password.
QString SemSegredos(QString sql)
{
    static const QRegularExpression text(QStringLiteral(R"(--[^\n]*(*SKIP)(*F)|/\*.*?\*/(*SKIP)(*F)|(?:'[^']*')+)"),
                                         QRegularExpression::DotMatchesEverythingOption);
    QStringList words = Palavras(sql);
    words.removeDuplicates();
    for (const QString &table : words)
        for (const QString &column : words)
            if (Registros::ColunaSecreta(table, column)) return sql.replace(text, "'********'");
    return sql;
}

void Audita(const QString &comando)
{
    const QString text = SemSegredos(comando);
    Registros::GravaAuditoria({"SQL", "SCRIPT SQL", "Scripts SQL", {}, text}, {{"Comando", {}, text}});
}

} // namespace

class TfrmScriptSql : public TfrmTelaComum
{
public:
    TfrmScriptSql()
    {
        Titulo("Scripts SQL");
        m_conexao.setAddress(Dados->IB_Frelvano.address());
        BtGravar.action("Executar", "proximo", [this] { BtGravarClick(); })
            .hint("Executa os comandos, ou o trecho marcado");
        BtCancelar.setText("Sair");
        Botao(btnConfirmar.action("Confirmar", "salvar", [this] { Encerra(true); }));
        Botao(btnDesfazer.action("Desfazer", "desfazer", [this] { Encerra(false); }));
        mmoSql.setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
        lblResultado.setWordWrap(true);
        lblResultado.setTextFormat(Qt::PlainText);
        Conteudo.wide().row(mmoSql.lines(7).label("Comando")).row(lblResultado).row(grdResultado.lines(9));
        MostraPendente(false);
        FormCreate();
    }

    void BtGravarClick() override
    {
        if (std::exchange(m_executa, true)) return;
        const auto done = qScopeGuard([this] {
            QCoreApplication::processEvents(); // who presses again, because a long command seems to hang, means one run
            m_executa = false;
        });
        const QString marked = mmoSql.textCursor().selectedText().replace(QChar::ParagraphSeparator, u'\n');
        const QStringList statements = Comandos(marked.isEmpty() ? mmoSql.text() : marked);
        for (const QString &sql : statements) {
            try {
                Executa(sql);
            } catch (const std::exception &error) {
                const QString where =
                    statements.size() > 1 ? "\nA execução parou em: " + sql.simplified().left(200) : "";
                return lblResultado.setText(QString::fromUtf8(error.what()) + where);
            }
        }
    }

    void BtCancelarClick() override
    {
        if (btnConfirmar.isEnabled()) {
            if (!Message::confirm("Há alterações não confirmadas. Deseja desfazê-las e sair?", Message::Answer::No))
                return;
            Encerra(false);
        }
        TfrmTelaComum::BtCancelarClick();
    }

private:
    Connection m_conexao;
    std::optional<TransactionGuard> m_transacao;
    bool m_executa = false;
    Query qrResultado{m_conexao};
    CONTROLS(Memo, mmoSql)
    CONTROLS(Label, lblResultado)
    CONTROLS(Grid, grdResultado)
    CONTROLS(Button, btnConfirmar, btnDesfazer)

    void FormKeyPress(QChar &) override {} // Enter breaks the line

    void Executa(const QString &sql)
    {
        const QString verb = Palavras(sql).value(0);
        if (verb == u"COMMIT" || verb == u"ROLLBACK") return Encerra(verb == u"COMMIT");
        Audita(sql);
        if (!m_transacao) m_transacao.emplace(m_conexao);
        qrResultado.close();
        lblResultado.clear();
        if (verb == u"SELECT" || verb == u"WITH") {
            qrResultado.select(sql).open();
            grdResultado.shows(qrResultado);
        } else {
            const qint64 changed = m_conexao.executeCounting(sql);
            const bool counts = QStringList{"INSERT", "UPDATE", "DELETE"}.contains(verb)
                                && !Palavras(sql).contains(u"RETURNING"); // of a block, nobody knows
            lblResultado.setText(counts ? QStringLiteral("%1 registro(s) alterado(s).").arg(changed)
                                        : QStringLiteral("Comando executado."));
            MostraPendente(true);
        }
    }

    void MostraPendente(bool pendente)
    {
        btnConfirmar.setEnabled(pendente);
        btnDesfazer.setEnabled(pendente);
    }

    void Encerra(bool confirma)
    {
        qrResultado.close();
        if (confirma && m_transacao) m_transacao->commit();
        m_transacao.reset();
        MostraPendente(false);
        Audita(confirma ? "COMMIT" : "ROLLBACK");
        lblResultado.setText(confirma ? "Alterações confirmadas." : "Alterações desfeitas.");
    }
};
REGISTER_FORM(TfrmScriptSql);
