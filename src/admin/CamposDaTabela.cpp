#include "admin/CamposDaTabela.h"

#include "app/Registros.h"
#include "ui/controls.h"
#include "ui/errors.h"
#include "ui/window.h"

#include <QRegularExpression>

namespace {

// Its list is read when its page is turned to, or when somebody chooses in it.
class EscolhaNaVez : public LookupBox
{
public:
    EscolhaNaVez(Window &janela, const QString &nome, std::function<void(LookupBox &)> abre)
        : LookupBox(&janela, nome), m_abre(std::move(abre))
    {
    }
    void setValue(const QVariant &chave) override
    {
        if (!m_refreshing) le();
        LookupBox::setValue(chave);
    }
    bool isEmpty() const override { return list() ? LookupBox::isEmpty() : dataset()->isNull(column()); }

protected:
    bool event(QEvent *event) override
    {
        if (event->type() == QEvent::Show) Errors::guard(this, [this] { le(); });
        return LookupBox::event(event);
    }

private:
    void le()
    {
        if (!list()) m_abre(*this);
    }

    std::function<void(LookupBox &)> m_abre;
};

} // namespace

CamposDaTabela::CamposDaTabela(Window &janela, Query &tabela) : m_janela(janela), m_tabela(tabela) {}

void CamposDaTabela::escolhas(const QString &coluna, const QList<Choice> &escolhas) { m_escolhas[coluna] = escolhas; }
void CamposDaTabela::soLeitura(const QString &colunas) { m_soLeitura += colunas.split(u' '); }
void CamposDaTabela::pastas(const QString &colunas) { m_pastas += colunas.split(u' '); }
void CamposDaTabela::obrigatorios(const QString &colunas) { m_obrigatorios += colunas.split(u' '); }

void CamposDaTabela::confere(const QString &coluna, const std::function<bool(const QString &)> &passa,
                             const QString &aviso)
{
    m_conferencias[coluna] = {passa, aviso};
}

void CamposDaTabela::lista(const QString &coluna, const Lista &lista, const QString &mostra)
{
    m_listas[coluna] = {lista, mostra};
}

void CamposDaTabela::monta(Page &pagina, const QString &texto)
{
    for (const QString &line : QString(texto).replace("\n    ", " ").split(u'\n', Qt::SkipEmptyParts)) {
        if (!line.startsWith(u' ')) {
            pagina.section(line);
            continue;
        }
        static const QRegularExpression entry(QStringLiteral("(\\w+)(?:\\(([^)]+)\\))?"));
        std::vector<std::pair<QString, QString>> named;
        for (auto match = entry.globalMatch(line); match.hasNext();) {
            const QRegularExpressionMatch one = match.next();
            named.emplace_back(one.captured(1), one.captured(2));
        }
        std::vector<Page::Item> fields;
        for (const auto &[column, label] : named) fields.push_back(campo(column, label));
        pagina.row(std::move(fields));
    }
}

Page::Item CamposDaTabela::campo(const QString &coluna, const QString &rotulo)
{
    const QString name = "edt" + coluna;
    const auto field = [&](auto *control) -> Page::Item {
        control->bind(m_tabela, coluna);
        if (!rotulo.isEmpty()) control->label(rotulo);
        if (m_soLeitura.contains(coluna)) control->readOnly();
        if (m_obrigatorios.contains(coluna)) control->required("Informe: " + control->labelText());
        return *control;
    };
    const auto checked = [&](Edit *edit) {
        if (const auto rule = m_conferencias.constFind(coluna); rule != m_conferencias.cend())
            edit->check([table = &m_tabela, coluna, passes = rule->first](
                            const QString &text) { return !table->isModified(coluna) || passes(text); },
                        rule->second);
        return field(edit);
    };
    const int index = m_tabela.columnIndex(coluna);
    if (index < 0) throw std::logic_error("no column " + coluna.toStdString());
    const Column &column = m_tabela.columns()[size_t(index)];

    if (const auto choices = m_escolhas.constFind(coluna); choices != m_escolhas.cend()) {
        auto *box = new ComboBox(&m_janela, name);
        box->choices(*choices);
        return field(box);
    }
    if (const auto list = m_listas.constFind(coluna); list != m_listas.cend()) {
        auto *query = new Query(m_tabela.connection(), &m_janela);
        auto *lookup = new EscolhaNaVez(
            m_janela, name, [query, list = *list](LookupBox &box) { box.lists(list.first(*query), list.second); });
        lookup->search("Pesquisa");
        return field(lookup);
    }
    if (column.flag) {
        auto *box = new CheckBox(&m_janela, name);
        box->says(rotulo.isEmpty() ? columnLabel(m_tabela, coluna) : rotulo);
        return field(box);
    }
    if (Registros::ColunaSecreta(column.table, coluna)) return field(new SecretEdit(&m_janela, name));
    if (m_pastas.contains(coluna)) return field(&(new PathEdit(&m_janela, name))->folder());
    switch (column.type) {
    case Column::Type::Memo: return field(new Memo(&m_janela, name));
    case Column::Type::Integer: return checked(new NumberEdit(&m_janela, name));
    case Column::Type::Date: return field(new DateEdit(&m_janela, name));
    case Column::Type::Text:
        if (column.size >= 1000) return field(&(new Memo(&m_janela, name))->limit(column.size));
        [[fallthrough]];
    default: return checked(new Edit(&m_janela, name));
    }
}
