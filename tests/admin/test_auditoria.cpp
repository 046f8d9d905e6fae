#include "../app/programa.h"

#include "app/Registros.h"
#include "app/forms/TelaComum.h"

namespace {

struct Trail : Programa
{
    std::unique_ptr<TfrmTelaComum> form;

    Trail()
    {
        const auto entry = [&](const char *moment, const char *action, const char *table, const char *key,
                               const char *comment) {
            const Registros::Alteracao change{action, table, table, key, comment};
            QList<Registros::Detalhe> lines;
            if (QString(action) == "UPDATE") lines << Registros::Detalhe{"Descrição", "IDA", "VOLTA"};
            const qint64 code = Registros::GravaAuditoria(change, lines);
            const QDateTime then = QDateTime::fromString(moment, Qt::ISODate);
            dados.IB_ConexaoAuxiliar.execute("update AUDITORIA set DATA = :data, HORA = :hora "
                                             "where COD_AUDITORIA = :codigo",
                                             {{"data", then.date()}, {"hora", then.time()}, {"codigo", code}});
        };
        entry("2026-03-05T08:00:59", "UPDATE", "ROTA", "1", "ALTEROU A ROTA 1 IDA");
        entry("2026-03-05T09:30:00", "LOGON", "", "201", "LOGOU NO SISTEMA");
        entry("2026-03-06T08:00:00", "DELETE", "SETOR", "7", "EXCLUIU O SETOR 7");
        form = dialogo("TfrmAuditoria");
    }
    template <class T> T &controle(const char *nome) { return parte<T>(*form, nome); }

    QStringList acha(const QList<std::pair<const char *, QVariant>> &filtros)
    {
        controle<Button>("btnNova").click();
        for (const auto &[name, value] : filtros) dynamic_cast<Control &>(controle<QWidget>(name)).setValue(value);
        form->BtGravar.click();
        DataSet &rows = *controle<Grid>("grdAuditoria").model().dataset();
        QStringList actions;
        for (bool more = rows.first(); more; more = rows.next()) actions << rows.string("ACAO");
        return actions;
    }
};

TEST_F(Trail, FindsWhatOneRemembers)
{
    const struct
    {
        QList<std::pair<const char *, QVariant>> filters;
        QStringList found;
    } cases[] = {
        {{}, {"UPDATE", "LOGON", "DELETE"}},
        {{{"edtDataInicio", QDate(2026, 3, 5)}, {"edtDataFim", QDate(2026, 3, 5)}}, {"UPDATE", "LOGON"}},
        {{{"edtDataInicio", QDate(2026, 3, 5)}}, {}},
        {{{"edtHoraInicio", QTime(8, 0)}, {"edtHoraFim", QTime(8, 0)}}, {"UPDATE", "DELETE"}},
        {{{"edtAcao", "LOGON"}, {"edtComentario", "LOGOU NO SISTEMA"}}, {"LOGON"}},
        {{{"edtTabela", "SETOR"}, {"edtChave", "7"}}, {"DELETE"}},
        {{{"edtComentario", "rota 1"}}, {"UPDATE"}},
        {{{"edtComentario", "' or 1=1 --"}}, {}},
        {{{"edtUsuario", 201}}, {"UPDATE", "LOGON", "DELETE"}},
    };
    for (const auto &[filters, found] : cases) EXPECT_EQ(acha(filters), found);
}

TEST_F(Trail, FollowsWhoWasRenamed)
{
    banco.execute("update USUARIO set NOME = 'MARIA DE SOUZA' where LOGIN = 'MARIA'");
    form = dialogo("TfrmAuditoria");
    EXPECT_EQ(acha({{"edtUsuario", 201}}).size(), 3);
}

TEST_F(Trail, ShowsWhatAnEntryChanged)
{
    acha({{"edtTabela", "ROTA"}});
    DataSet &details = *controle<Grid>("grdDetalhe").model().dataset();
    EXPECT_EQ(details.countRows(), 1);
    EXPECT_EQ(controle<Memo>("mmoOriginal").text() + " > " + controle<Memo>("mmoAtual").text(), "IDA > VOLTA");
    acha({{"edtTabela", "SETOR"}});
    EXPECT_EQ(details.countRows(), 0);
    EXPECT_EQ(controle<Memo>("mmoAtual").text(), "");
    acha({{"edtChave", "999"}});
    controle<Button>("btnImprimir").click();
    EXPECT_EQ(disse.last(), "Nenhum resultado atendeu à consulta");
}

} // namespace
