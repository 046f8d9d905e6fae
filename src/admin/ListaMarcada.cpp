#include "admin/ListaMarcada.h"

#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "ui/errors.h"
#include "ui/window.h"

#include <QSet>

ListaMarcada::ListaMarcada(Window &janela, const QString &nome, const Fatos &fatos)
    : grid(&janela, nome), m_fatos(fatos), m_linhas{{.name = "MARCADO", .label = " ", .width = 3, .flag = true},
                                                    {.name = "DESCRICAO", .size = 150, .label = "Descrição"},
                                                    {.name = "CHAVE", .size = 31, .visible = false},
                                                    {.name = "ANTES", .visible = false}}
{
    grid.shows(m_linhas, {"MARCADO", "DESCRICAO"}).ticks("MARCADO");
    grid.installEventFilter(this);
}

bool ListaMarcada::eventFilter(QObject *objeto, QEvent *evento)
{
    if (evento->type() == QEvent::Show && !m_lida) Errors::guard(this, [this] { le(); });
    return QObject::eventFilter(objeto, evento);
}

void ListaMarcada::le()
{
    Query ticked(m_fatos.auxiliar ? Dados->IB_ConexaoAuxiliar : Dados->IB_Frelvano), all(Dados->IB_Frelvano);
    ticked.select(QStringLiteral("select %1 from %2").arg(m_fatos.coluna, m_fatos.tabela)).open();
    QSet<QString> keys;
    for (bool more = ticked.first(); more; more = ticked.next()) keys << ticked.string(m_fatos.coluna);

    m_linhas.clear();
    all.select(m_fatos.todos).open();
    for (bool more = all.first(); more; more = all.next()) {
        const QString is = keys.contains(all.string("CHAVE")) ? "T" : "F";
        m_linhas.append(
            {{"CHAVE", all.string("CHAVE")}, {"DESCRICAO", all.value("DESCRICAO")}, {"MARCADO", is}, {"ANTES", is}});
    }
    m_linhas.first();
    m_lida = true;
}

void ListaMarcada::marcaJunto()
{
    if (!m_fatos.exige) return;
    QStringList keys;
    for (bool more = m_linhas.first(); more; more = m_linhas.next())
        if (m_linhas.flag("MARCADO")) keys << m_linhas.string("CHAVE");
    for (qsizetype i = 0; i < keys.size(); ++i)
        for (const QString &other : m_fatos.exige(keys[i])) {
            if (keys.contains(other) || !m_linhas.locate("CHAVE", other)) continue;
            m_linhas.edit();
            m_linhas.set("MARCADO", "T");
            m_linhas.post();
            keys << other;
        }
}

void ListaMarcada::grava()
{
    const QString remove = QStringLiteral("delete from %1 where %2 = :chave").arg(m_fatos.tabela, m_fatos.coluna);
    for (int row = 0; row < m_linhas.fetchedRows(); ++row) {
        const auto value = [&](const char *column) { return m_linhas.valueAt(row, column); };
        if (value("MARCADO") == value("ANTES")) continue;
        const QString sql = value("MARCADO") == "T" ? m_fatos.inclui : remove;
        QVariantMap values{{"chave", value("CHAVE")}, {"descricao", value("DESCRICAO")}};
        if (sql.contains(":codigo")) values["codigo"] = ProximoCodigo(m_fatos.tabela, "CODIGO");
        if (!m_fatos.auxiliar) Dados->script.execute(sql, values);
        else
            Dados->transacao.withCommit(Dados->IB_ConexaoAuxiliar,
                                        [=] { Dados->script_auxiliar.execute(sql, values); });
    }
}

QString ColunasDe(const QString &tabela, const QStringList &estas)
{
    return QStringLiteral("select trim(RDB$FIELD_NAME) as CHAVE, coalesce(cast(RDB$DESCRIPTION as varchar(150)), "
                          "trim(RDB$FIELD_NAME)) as DESCRICAO from RDB$RELATION_FIELDS where RDB$RELATION_NAME = '%1' "
                          "%2 order by RDB$FIELD_POSITION")
        .arg(tabela, estas.isEmpty() ? QString() : "and RDB$FIELD_NAME in ('" + estas.join("', '") + "')");
}
