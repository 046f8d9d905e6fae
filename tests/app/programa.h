// The program on databases of its own, with MARIA at work in branch 1, for tests that use windows:
//
//     #include "../app/programa.h"
//
//     TEST_F(Programa, RefusesASecondDepartmentOfTheSameName)
//     {
//         auto form = abre("TfrmCadSetor");
//         form->BtInserir.click();
//         digita(*form, {{"DESCRICAO", "VENDAS"}});
//         form->BtGravar.click();
//         EXPECT_EQ(disse.last(), ...);
//     }
#pragma once

#include "../data/testdatabase.h"
#include "../report/lines.h"
#include "app/DataModulo.h"
#include "app/FormRegistry.h"
#include "app/IniConf.h"
#include "app/RotinasSistema.h"
#include "app/UserControl.h"
#include "app/forms/ModeloCadastro.h"
#include "app/forms/TelaComum.h"
#include "base/ansi.h"
#include "base/paths.h"
#include "base/secret.h"
#include "base/settings.h"
#include "report/preview/dadosrelatorio.h"

#include <gmock/gmock.h>

MATCHER_P(Contem, trecho, "") { return arg.contains(QString(trecho)); } // HasSubstr for a QString

class Programa : public testing::Test
{
public:
    TestDatabase banco; // its connection is another station's
    Message::Script disse;
    TDados dados;
    std::vector<Document> mostrados; // in the preview, which never opens

    explicit Programa(const QString &bancos = inBuild("db/")) : banco(TestDatabase::Installation, bancos)
    {
        Paths::setProgramFolder(banco.folder());
        Settings::reload();
        dados.DefineEnderecos(IniConf::le());
        banco.execute("insert into USUARIO (COD_USUARIO, UCTYPEREC, NOME, LOGIN, SENHA, COD_FILIAL, UCPRIVILEGED, "
                      "UCINATIVE) values (201, 'U', 'MARIA', 'MARIA', :senha, 1, 1, 0)",
                      {{"senha", Secret::hash("ABC", 4)}});
        dados.AbreTabelas();
        dados.qrUsuario.locate("LOGIN", "MARIA");
        PastaTemporaria = banco.folder() + "TMP/";
        PastaRetornos = banco.folder() + "Processamento de Retornos/";
        QDir().mkpath(PastaRetornos);
        TDadosRelatorio::programa().mostra = [this](TfrmVisualizarRelatorio &janela) {
            mostrados.push_back(janela.Relatorio.document());
        };
    }
    ~Programa() override
    {
        TDadosRelatorio::programa().mostra = {};
        dados.Desconecta();
    }

    // ---- Windows ----
    static std::unique_ptr<TFrModeloCadastro> abre(const QString &tela)
    {
        auto form = FormRegistry::create<TFrModeloCadastro>(tela);
        if (!form) throw std::runtime_error("no record form " + tela.toStdString());
        return form;
    }
    static std::unique_ptr<TfrmTelaComum> dialogo(const QString &tela)
    {
        auto form = FormRegistry::create<TfrmTelaComum>(tela);
        if (!form) throw std::runtime_error("no dialog " + tela.toStdString());
        return form;
    }

    // The control that shows a column.
    static Control &campo(const Window &form, const QString &coluna)
    {
        for (Control *control : form.controls())
            if (control->column() == coluna) return *control;
        throw std::runtime_error("no field shows " + coluna.toStdString());
    }
    // A control of a window that has no header, by its name.
    template <class T> static T &parte(const QWidget &form, const QString &nome)
    {
        auto *found = dynamic_cast<T *>(form.findChild<QWidget *>(nome));
        if (!found) throw std::runtime_error("no control " + nome.toStdString());
        return *found;
    }
    static void digita(const Window &form, const QList<std::pair<QString, QVariant>> &valores)
    {
        for (const auto &[coluna, valor] : valores) campo(form, coluna).setValue(valor);
    }

    // ---- Paper and files ----
    // The text of a preview, with single blanks: of the latest unless told which. Empty without one.
    std::string impresso(size_t qual) const
    {
        if (qual >= mostrados.size()) return {};
        return linesOf(mostrados[qual], 30).simplified().toStdString(); // narrow letters: nothing is cut
    }
    std::string impresso() const { return impresso(mostrados.size() - 1); }
    // Of all that were shown since this was last asked.
    std::string recolheImpressos()
    {
        std::string todos;
        for (size_t qual = 0; qual < mostrados.size(); ++qual) todos += (qual ? " " : "") + impresso(qual);
        mostrados.clear();
        return todos;
    }
    // Of a file for a printer, a bank or an authority.
    static QStringList linhasDoArquivo(const QString &caminho)
    {
        QStringList todas = Ansi::decode(contentOf(caminho)).split("\r\n");
        if (todas.last().isEmpty()) todas.removeLast();
        return todas;
    }

    // ---- Rows, as another station writes and sees them ----
    void insere(const QString &tabela, QVariantMap linha, const QVariantMap &outras = {})
    {
        linha.insert(outras);
        const QStringList colunas = linha.keys();
        banco.execute("insert into " + tabela + " (\"" + colunas.join("\", \"") + "\") values (:" + colunas.join(", :")
                          + ')',
                      linha);
    }
    void parametros(const QString &atribuicoes) // the bills' settings: parametros("NUMERO = 7")
    {
        banco.execute("update PARAMETROS_CTRC set " + atribuicoes);
        dados.tbParametro_CTRC.reopen();
    }
    QString valor(const QString &sql) { return banco.value(sql).toString(); }
    QString valorAqui(const QString &sql) { return dados.IB_Frelvano.value(sql).toString(); } // also uncommitted
    QStringList linhas(const QString &sql, QChar entreColunas = u' ')
    {
        QStringList todas;
        Query consulta(banco.connection);
        consulta.select(sql).open();
        for (bool mais = consulta.first(); mais; mais = consulta.next()) {
            QStringList valores;
            for (const Column &coluna : consulta.columns()) valores << consulta.string(coluna.name);
            const QString linha = valores.join(entreColunas);
            todas << (entreColunas == u' ' ? linha.simplified() : linha); // an empty column leaves no gap
        }
        return todas;
    }

    // What the audit trail has, oldest first: "UPDATE ROTA 1 ALTEROU A ROTA 1 ...".
    QStringList auditoria()
    {
        QStringList entries;
        Query trail(dados.IB_ConexaoAuxiliar);
        trail.select("select ACAO, TABELA, CHAVE_TABELA, COMENTARIO from AUDITORIA order by COD_AUDITORIA");
        trail.open();
        for (bool more = trail.first(); more; more = trail.next())
            entries << QStringList{trail.string("ACAO"), trail.string("TABELA"), trail.string("CHAVE_TABELA"),
                                   trail.string("COMENTARIO")}
                           .join(u' ');
        return entries;
    }
};
