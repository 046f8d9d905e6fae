#include "app/relatorios/Propriedades.h"

#include "report/template.h"
#include "report/vocabulary.h"
#include "ui/style.h"

#include <QComboBox>
#include <QHeaderView>
#include <QStyledItemDelegate>

#include <algorithm>

namespace {

using Vocabulary::Kind;

constexpr int nameRole = Qt::UserRole, choicesRole = Qt::UserRole + 1, fixedRole = Qt::UserRole + 2,
              numberRole = Qt::UserRole + 3; // typed with a comma, stored with a point

struct Value
{
    const char *stored, *shown;
};

const Value flags[] = {{"yes", "Sim"}, {"no", "Não"}};
const Value choices[] = {
    {"left", "À esquerda"}, {"center", "No centro"},         {"right", "À direita"}, {"top", "Em cima"},
    {"middle", "No meio"},  {"bottom", "Embaixo"},           {"portrait", "Em pé"},  {"landscape", "Deitado"},
    {"message", "Avisa"},   {"print", "Imprime assim mesmo"}};
const Value colours[] = {{"#1b2733", "Preto"},        {"#5b6773", "Cinza"},    {"#0b6b7a", "Azul"},
                         {"#2e7d32", "Verde"},        {"#b3261e", "Vermelho"}, {"#efefef", "Cinza claro"},
                         {"#fff3cd", "Amarelo claro"}};
const char *const formats[] = {"#,0.00", "#,0", "000,000", "dd/mm/yyyy", "dd/mm/yy", "hh:nn", "99.999-999"};

QString shown(const QString &stored, Kind kind)
{
    const auto look = [&](const auto &values) {
        const auto found = std::find_if(std::begin(values), std::end(values),
                                        [&](const Value &value) { return stored == QLatin1String(value.stored); });
        return found == std::end(values) ? stored : QString::fromUtf8(found->shown);
    };
    return kind == Kind::Flag     ? look(flags)
           : kind == Kind::Choice ? look(choices)
           : kind == Kind::Colour ? look(colours)
                                  : stored;
}

// What one can pick, as pairs of what is stored and what is shown.
QVariantList choicesOf(const Vocabulary::Attribute &attribute, const QStringList &fields)
{
    QStringList stored;
    if (attribute.kind == Kind::Flag) stored << "yes" << "no";
    else if (attribute.kind == Kind::Colour)
        for (const Value &colour : colours) stored << QLatin1String(colour.stored);
    else if (attribute.kind == Kind::Format)
        for (const char *format : formats) stored << QLatin1String(format);
    else if (attribute.name == u"field") stored = fields;
    else stored = attribute.choices;
    QVariantList all;
    if (!stored.isEmpty()) all << QVariant(QStringList{QString(), QString()});
    for (const QString &value : stored) all << QVariant(QStringList{value, shown(value, attribute.kind)});
    return all;
}

// A list where there is something to choose from; other values may be typed unless the vocabulary has only these.
class Editor : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        QWidget *editor = makeEditor(parent, option, index);
        if (editor) editor->setProperty("cell", true); // Esc leaves the cell, not the window
        return editor;
    }

    QWidget *makeEditor(QWidget *parent, const QStyleOptionViewItem &option, const QModelIndex &index) const
    {
        const QVariantList choices = index.data(choicesRole).toList();
        if (choices.isEmpty()) return QStyledItemDelegate::createEditor(parent, option, index);
        auto *box = new QComboBox(parent);
        box->setEditable(!index.data(fixedRole).toBool());
        for (const QVariant &choice : choices)
            box->addItem(choice.toStringList().value(1), choice.toStringList().value(0));
        connect(box, &QComboBox::activated, this, [this, box] {
            emit const_cast<Editor *>(this)->commitData(box);
            emit const_cast<Editor *>(this)->closeEditor(box);
        });
        return box;
    }

    void setEditorData(QWidget *editor, const QModelIndex &index) const override
    {
        auto *box = qobject_cast<QComboBox *>(editor);
        if (!box) return QStyledItemDelegate::setEditorData(editor, index);
        box->setCurrentIndex(box->findText(index.data().toString()));
        if (box->isEditable()) box->setEditText(index.data().toString());
    }

    void setModelData(QWidget *editor, QAbstractItemModel *model, const QModelIndex &index) const override
    {
        auto *box = qobject_cast<QComboBox *>(editor);
        if (!box) return QStyledItemDelegate::setModelData(editor, model, index);
        model->setData(index, box->currentText());
    }

    void updateEditorGeometry(QWidget *editor, const QStyleOptionViewItem &option, const QModelIndex &) const override
    {
        editor->setGeometry(option.rect);
    }
};

} // namespace

Propriedades::Propriedades(QWidget *parent) : QTableWidget(0, 2, parent)
{
    setObjectName(QStringLiteral("propriedades"));
    setHorizontalHeaderLabels({QStringLiteral("Propriedade"), QStringLiteral("Valor")});
    verticalHeader()->hide();
    verticalHeader()->setDefaultSectionSize(28);
    horizontalHeader()->setSectionResizeMode(0, QHeaderView::ResizeToContents);
    horizontalHeader()->setStretchLastSection(true);
    horizontalHeader()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    setShowGrid(false);
    setAlternatingRowColors(true);
    setSelectionBehavior(SelectRows);
    setSelectionMode(SingleSelection);
    setEditTriggers(AllEditTriggers);
    setItemDelegate(new Editor(this));
    connect(this, &QTableWidget::itemChanged, this, [this](QTableWidgetItem *item) {
        QString value = item->text().trimmed();
        for (const QVariant &choice : item->data(choicesRole).toList())
            if (choice.toStringList().value(1) == value) value = choice.toStringList().value(0);
        if (item->data(numberRole).toBool()) value.replace(u',', u'.');
        const QString name = item->data(nameRole).toString();
        // The sheet is made anew by what follows, which its editor must not see.
        QMetaObject::invokeMethod(this, [this, name, value] { emit mudou(name, value); }, Qt::QueuedConnection);
    });
}

void Propriedades::mostra(const TemplateElement *elemento, const QStringList &campos)
{
    const QSignalBlocker quiet(this);
    const int current = currentRow();
    const Vocabulary::Element *kind = elemento ? Vocabulary::element(elemento->tag()) : nullptr;
    setRowCount(0);
    if (!kind) return;
    const auto add = [this](const QString &caption, const QString &name, const QString &value,
                            const QVariantList &choices, Kind kind) {
        const int row = rowCount();
        insertRow(row);
        auto *title = new QTableWidgetItem(caption);
        title->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
        title->setForeground(Style::muted);
        const bool number = kind == Kind::Length || kind == Kind::Number;
        auto *item = new QTableWidgetItem(number ? QString(value).replace(u'.', u',') : value);
        item->setData(numberRole, number);
        item->setData(nameRole, name);
        item->setData(choicesRole, choices);
        item->setData(fixedRole, kind == Kind::Choice);
        setItem(row, 0, title);
        setItem(row, 1, item);
    };
    static const QStringList written{"text", "column", "totals"};
    if (written.contains(elemento->tag()))
        add(elemento->tag() == u"column" ? QStringLiteral("Título") : QStringLiteral("Texto"), {},
            elemento->text().trimmed(), {}, Kind::Text);
    // What one seldom needs comes last.
    static const QStringList seldom{"name", "when", "value", "title"};
    std::vector<Vocabulary::Attribute> attributes = kind->attributes;
    std::stable_partition(attributes.begin(), attributes.end(),
                          [&](const auto &a) { return !seldom.contains(a.name) || elemento->tag() == u"report"; });
    for (const Vocabulary::Attribute &attribute : attributes)
        add(attribute.caption, attribute.name, shown(elemento->get(attribute.name), attribute.kind),
            choicesOf(attribute, campos), attribute.kind);
    if (current < rowCount()) setCurrentCell(current, 1);
}
