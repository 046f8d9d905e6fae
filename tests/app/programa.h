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
#include "app/DataModulo.h"
#include "app/FormRegistry.h"
#include "app/IniConf.h"
#include "app/RotinasSistema.h"
#include "app/UserControl.h"
#include "app/forms/ModeloCadastro.h"
#include "base/paths.h"
#include "base/secret.h"
#include "base/settings.h"

#include <gmock/gmock.h>

inline void PrintTo(const QString &text, std::ostream *out) { *out << '"' << text.toStdString() << '"'; }

class Programa : public testing::Test
{
public:
    TestDatabase banco{TestDatabase::Installation}; // its connection is another station's
    Message::Script disse;
    TDados dados;

    Programa()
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
    }
    ~Programa() override { dados.Desconecta(); }

    static std::unique_ptr<TFrModeloCadastro> abre(const QString &tela)
    {
        auto form = FormRegistry::create<TFrModeloCadastro>(tela);
        if (!form) throw std::runtime_error("no record form " + tela.toStdString());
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
    template <class T> static T &parte(const Window &form, const char *nome)
    {
        auto *found = dynamic_cast<T *>(form.findChild<QWidget *>(nome));
        if (!found) throw std::runtime_error(std::string("no control ") + nome);
        return *found;
    }
    static void digita(const Window &form, const QList<std::pair<QString, QVariant>> &valores)
    {
        for (const auto &[coluna, valor] : valores) campo(form, coluna).setValue(valor);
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
                                   trail.string("COMENTARIO")}.join(u' ');
        return entries;
    }
};
