#include "app/forms/Filtros.h"

#include <QRegularExpression>

namespace {

const QString datasTrocadas = QStringLiteral("A data final não pode ser menor que a data inicial");

QString asRead(const Control &field)
{
    if (const auto *line = qobject_cast<const QLineEdit *>(field.widget())) return line->text();
    if (const auto *combo = qobject_cast<const QComboBox *>(field.widget())) return combo->currentText();
    return field.value().toString();
}

QString filledIn(QString words, const QString &first, const QString &second = {})
{
    return words.replace(QStringLiteral("%2"), second).replace(QStringLiteral("%1"), first);
}

} // namespace

void Condicao::junta(const QString &condicao, const QVariantMap &valores, const QString &dito)
{
    palavras += dito;
    if (condicao.isEmpty()) return;
    QString text = condicao;
    for (auto value = valores.begin(); value != valores.end(); ++value) {
        const QString name = QStringLiteral("filtro_%1").arg(sql.values.size());
        text.replace(QRegularExpression(u':' + value.key() + QStringLiteral("\\b")), u':' + name);
        sql.values.insert(name, value.value());
    }
    sql.text += (sql.isEmpty() ? "(" : " and (") + text + u')';
}

void Condicao::umDe(const QString &coluna, const QVariantList &valores, const QString &dito)
{
    constexpr qsizetype most = 1000; // in one list of the server's
    QStringList lists;
    QVariantMap named;
    for (qsizetype from = 0; from < valores.size(); from += most) {
        QStringList names;
        for (const QVariant &value : valores.mid(from, most)) {
            names << QStringLiteral("valor%1").arg(named.size());
            named[names.last()] = value;
        }
        lists << coluna + " in (:" + names.join(", :") + u')';
    }
    if (!lists.isEmpty()) junta(lists.join(" or "), named, dito);
}

Filtros &Filtros::igual(Control &campo, const QString &coluna, const QString &palavras)
{
    return com(campo, coluna + " = :valor", palavras);
}

Filtros &Filtros::com(Control &campo, const QString &condicao, const QString &palavras)
{
    return outro([=, &campo](Condicao &toda) {
        if (!campo.isEmpty()) toda.junta(condicao, {{"valor", campo.value()}}, filledIn(palavras, asRead(campo)));
    });
}

Filtros &Filtros::periodo(Edit &de, Edit &ate, const QString &coluna, const QString &palavras)
{
    m_periodos.emplace_back(&de, &ate);
    return outro([=, &de, &ate](Condicao &toda) {
        if (de.isEmpty()) return;
        toda.junta(coluna.isEmpty() ? coluna : coluna + " between :de and :ate",
                   {{"de", de.value()}, {"ate", ate.value()}}, filledIn(palavras, de.text(), ate.text()));
    });
}

Filtros &Filtros::quando(QAbstractButton &marca, const QString &condicao, const QString &palavras)
{
    return outro([=, &marca](Condicao &toda) {
        if (marca.isChecked()) toda.junta(condicao, {}, palavras);
    });
}

Filtros &Filtros::opcoes(RadioGroup &grupo, const QList<Opcao> &opcoes)
{
    return outro([=, &grupo](Condicao &toda) {
        const Opcao chosen = opcoes.value(grupo.index());
        toda.junta(chosen.condicao, {}, chosen.palavras);
    });
}

Filtros &Filtros::umDe(DataSet &linhas, const QString &chave, const QString &coluna, const QString &palavras,
                       const QString &nome)
{
    return outro([=, &linhas](Condicao &toda) {
        QVariantList values;
        QStringList names;
        for (int row = 0; row < linhas.fetchedRows(); ++row) {
            values << linhas.valueAt(row, chave);
            names << linhas.valueAt(row, nome).toString();
        }
        toda.umDe(coluna, values, filledIn(palavras, names.join(QStringLiteral(", "))));
    });
}

Filtros &Filtros::outro(std::function<void(Condicao &)> filtro)
{
    m_filtros.push_back(std::move(filtro));
    return *this;
}

bool Filtros::confere() const
{
    for (const auto &[from, to] : m_periodos) {
        if (from->isEmpty() != to->isEmpty()) return (from->isEmpty() ? from : to)->refuse(incompleto);
        const QVariant end = to->value();
        if (QVariant::compare(from->value(), end) == QPartialOrdering::Greater)
            return to->refuse(end.typeId() == QMetaType::QDate
                                  ? datasTrocadas
                                  : QStringLiteral("O fim do intervalo não pode ser menor que o início"));
    }
    return true;
}

Condicao Filtros::monta() const
{
    Condicao all;
    for (const auto &filter : m_filtros) filter(all);
    return all;
}

bool DatasEmOrdem(DateEdit &inicio, DateEdit &fim)
{
    return inicio.isEmpty() || fim.isEmpty() || inicio.date() <= fim.date() || fim.refuse(datasTrocadas);
}
