#include "app/relatorios/Desenho.h"

#include <QRegularExpression>

#include <algorithm>

void Desenho::abre(const QString &texto)
{
    m_passos = {texto};
    m_passo = 0;
    m_gravado = texto;
    m_escolhido.reset();
    le();
}

void Desenho::escreve(const QString &texto)
{
    if (texto == this->texto()) return;
    m_passos.resize(m_passo + 1);
    m_passos.push_back(texto);
    ++m_passo;
    le();
}

void Desenho::muda(const std::function<void(Template &)> &mudanca)
{
    if (!m_modelo) return;
    mudanca(*m_modelo);
    const QString now = m_modelo->toText();
    if (now == texto()) le(); // the tree is as good as new, but its places in the text may not be
    else escreve(now);
}

void Desenho::desfaz()
{
    if (!podeDesfazer()) return;
    --m_passo;
    le();
}

void Desenho::refaz()
{
    if (!podeRefazer()) return;
    ++m_passo;
    le();
}

void Desenho::le()
{
    m_modelo.reset();
    m_erro.reset();
    try {
        m_modelo = Template::parse(texto());
    } catch (const ReportError &error) {
        m_erro = error;
    }
    if (m_modelo && !escolhido()) m_escolhido.reset();
    emit mudou();
    emit escolheu();
}

TemplateElement *Desenho::escolhido()
{
    if (!m_modelo || !m_escolhido) return nullptr;
    TemplateElement *element = &m_modelo->root();
    for (int place : *m_escolhido) {
        const std::vector<TemplateElement *> children = element->children();
        if (place >= int(children.size())) return nullptr;
        element = children[size_t(place)];
    }
    return element;
}

void Desenho::escolhe(const TemplateElement *elemento)
{
    std::optional<QList<int>> places;
    if (elemento) places.emplace();
    for (const TemplateElement *element = elemento; element && element->parent(); element = element->parent()) {
        const std::vector<TemplateElement *> children = element->parent()->children();
        places->prepend(int(std::find(children.begin(), children.end(), element) - children.begin()));
    }
    if (places == m_escolhido) return;
    m_escolhido = places;
    emit escolheu();
}

// ---- Columns ------------------------------------------------------------------------------------------------------

namespace {

template <class Wanted> TemplateElement *first(TemplateElement &element, const Wanted &wanted)
{
    if (wanted(element)) return &element;
    for (TemplateElement *child : element.children())
        if (TemplateElement *found = first(*child, wanted)) return found;
    return nullptr;
}

} // namespace

TemplateElement *Colunas::tabela(Template &modelo, const QString &dados)
{
    const TemplateElement *data = modelo.root().child(u"data");
    const bool isFirst = data && data->get(u"name") == dados; // what a table without a name lists
    return first(modelo.root(), [&](const TemplateElement &element) {
        return element.tag() == u"table" && (element.get(u"data") == dados || (isFirst && !element.has(u"data")));
    });
}

TemplateElement *Colunas::coluna(Template &modelo, const QString &dados, const QString &campo)
{
    TemplateElement *table = tabela(modelo, dados);
    return !table ? nullptr : first(*table, [&](const TemplateElement &element) {
        return element.tag() == u"column" && element.get(u"field").compare(campo, Qt::CaseInsensitive) == 0;
    });
}

void Colunas::inclui(Template &modelo, const QString &dados, const QString &campo, const QString &titulo,
                     Column::Type tipo, bool deOutraTabela)
{
    TemplateElement *table = tabela(modelo, dados);
    if (!table) {
        table = &modelo.root().append(QStringLiteral("table"));
        table->set(QStringLiteral("data"), dados);
    }
    const std::vector<TemplateElement *> children = table->children();
    const auto other =
        std::find_if(children.begin(), children.end(), [](const auto *child) { return child->tag() != u"column"; });
    TemplateElement &column = table->insert(int(other - children.begin()), QStringLiteral("column"));
    column.set(QStringLiteral("field"), campo);
    using enum Column::Type;
    static const QRegularExpression taxa(QStringLiteral("ALIQUOTA|PERCENTUAL|PORCENTAGEM"));
    if (tipo == Money && !deOutraTabela && !campo.contains(taxa))
        column.set(QStringLiteral("sum"), QStringLiteral("yes"));
    if (tipo == Text || tipo == Memo) column.set(QStringLiteral("grow"), QStringLiteral("yes")); // no name is cut
    column.setText(titulo);
}

QString Colunas::grupo(Template &modelo, const QString &dados)
{
    const TemplateElement *table = tabela(modelo, dados);
    return table && table->parent()->tag() == u"group" ? table->parent()->get(u"by") : QString();
}

QString Colunas::agrupa(Template &modelo, const QString &dados, const QString &campo)
{
    QString text = modelo.toText();
    const TemplateElement *table = tabela(modelo, dados);
    if (!table) return text;
    const TemplateElement *outer = grupo(modelo, dados).isEmpty() ? table : table->parent();
    const QString list = table->toText(), before = outer->toText();
    const QString grouped = QStringLiteral(R"(<group by="%1">
    <band>
      <text y="2.5" h="5.5" size="9" bold="yes" field="%1"/>
    </band>
    %2
    <totals>Quantidade {Count()}</totals>
  </group>)")
                                .arg(campo, list);
    return text.replace(text.indexOf(before), before.size(), campo.isEmpty() ? list : grouped);
}

bool Colunas::usa(const TemplateElement &elemento, const QString &campo)
{
    if (elemento.tag() == u"data") return false;
    const QRegularExpression name(QStringLiteral("\\b") + QRegularExpression::escape(campo) + QStringLiteral("\\b"),
                                  QRegularExpression::CaseInsensitiveOption);
    for (const QString &attribute : elemento.attributes())
        if (elemento.get(attribute).contains(name)) return true;
    const QString text = elemento.text();
    if (text.contains(u'{') && text.contains(name)) return true;
    const std::vector<TemplateElement *> children = elemento.children();
    return std::any_of(children.begin(), children.end(), [&](const auto *child) { return usa(*child, campo); });
}
