// Runs typed statements on a connection of its own. Nothing stays before "Confirmar"; every statement is audited, and
// none goes to the other branches.
#include "app/FormRegistry.h"
#include "app/Registros.h"
#include "app/forms/TelaComum.h"

#include <QFontDatabase>

class TfrmScriptSql : public TfrmTelaComum
{
public:
    TfrmScriptSql()
    {
        Titulo("Scripts SQL");
        m_conexao.setAddress(Dados->IB_Frelvano.address());
        BtGravar.action("Executar", "proximo", [this] { BtGravarClick(); }).hint("Executa o comando, ou o trecho marcado");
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
        const QString marcado = mmoSql.textCursor().selectedText().replace(QChar::ParagraphSeparator, u'\n');
        QString sql = (marcado.isEmpty() ? mmoSql.text() : marcado).trimmed();
        if (sql.endsWith(u';')) sql.chop(1);
        const QString verbo = Verbo(sql);
        if (verbo.isEmpty()) return;
        if (verbo == u"COMMIT" || verbo == u"ROLLBACK") return Encerra(verbo == u"COMMIT");

        Audita(sql);
        try {
            if (!m_transacao) m_transacao.emplace(m_conexao);
            qrResultado.close();
            lblResultado.clear();
            if (verbo == u"SELECT" || verbo == u"WITH") {
                qrResultado.select(sql).open();
                grdResultado.shows(qrResultado);
            } else {
                lblResultado.setText(QStringLiteral("%1 registro(s) alterado(s).").arg(m_conexao.execute(sql)));
                MostraPendente(true);
            }
        } catch (const std::exception &error) {
            lblResultado.setText(QString::fromUtf8(error.what()));
        }
    }

    void BtCancelarClick() override
    {
        if (btnConfirmar.isEnabled()) {
            if (!Message::confirm("Há alterações não confirmadas. Deseja desfazê-las e sair?", Message::Answer::No)) return;
            Encerra(false);
        }
        TfrmTelaComum::BtCancelarClick();
    }

private:
    Connection m_conexao;
    std::optional<TransactionGuard> m_transacao;
    Query qrResultado{m_conexao};
    CONTROLS(Memo, mmoSql)
    CONTROLS(Label, lblResultado)
    CONTROLS(Grid, grdResultado)
    CONTROLS(Button, btnConfirmar, btnDesfazer)

    void FormKeyPress(QChar &) override {} // Enter breaks the line

    static QString Verbo(const QString &sql) // the first word that is no comment
    {
        static const QRegularExpression first(QStringLiteral("^(?:\\s|--[^\\n]*|/\\*.*?\\*/)*+(\\w*)"),
                                              QRegularExpression::DotMatchesEverythingOption);
        return first.match(sql).captured(1).toUpper();
    }

    static void Audita(const QString &texto)
    {
        Registros::GravaAuditoria({"SQL", "SCRIPT SQL", "Scripts SQL", {}, texto}, {{"Comando", {}, texto.left(5000)}});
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
