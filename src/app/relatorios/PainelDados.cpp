#include "app/relatorios/PainelDados.h"

#include "data/format.h"
#include "ui/errors.h"
#include "ui/style.h"

#include <QGridLayout>
#include <QRegularExpression>

namespace {

constexpr int pathRole = Qt::UserRole;  // of the field that a tick shows
constexpr int tableRole = pathRole + 1; // what it belongs to, where it refers to another table,
constexpr int linkRole = pathRole + 2;  // and the way there
constexpr int typingPause = 500;        // milliseconds

QLabel *label(const QString &text)
{
    auto *label = new QLabel(text);
    label->setProperty("role", "label");
    return label;
}

template <class Layout> Layout *stack(QWidget &on, std::initializer_list<QWidget *> widgets)
{
    auto *layout = new Layout(&on);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(8);
    for (QWidget *widget : widgets) {
        layout->addWidget(widget);
        widget->show();
    }
    return layout;
}

// A query as it stands in a report, without the indentation that it has there.
QString flush(const QString &sql)
{
    static const QRegularExpression indentation(QStringLiteral("\n( *)(?=\\S)"));
    qsizetype least = 1000;
    for (auto match = indentation.globalMatch(sql); match.hasNext();)
        least = std::min(least, match.next().capturedLength(1));
    return QString(sql).replace(u'\n' + QString(least, u' '), QStringLiteral("\n"));
}

// Hidden unless they or something below them has the text.
bool showMatching(QTreeWidgetItem &item, const QString &wanted)
{
    bool any = Format::folded(item.text(0)).contains(wanted);
    for (int i = 0; i < item.childCount(); ++i) any = showMatching(*item.child(i), wanted) || any;
    item.setHidden(!any);
    return any;
}

} // namespace

PainelDados::PainelDados(Desenho &desenho, Amostra &amostra, QWidget *janela)
    : QStackedWidget(janela), m_desenho(desenho), m_amostra(amostra)
{
    m_tabelas.define({{.name = "TABELA"}, {.name = "TITULO"}});
    for (const auto &[name, title] : m_dicionario.tabelas()) m_tabelas.append({{"TABELA", name}, {"TITULO", title}});
    m_tabelas.moveBeforeFirst();
    edtTabela.lists(m_tabelas, "TITULO", {}, "TABELA").onChange([this] {
        if (!m_atualizando) escolheTabela(edtTabela.value().toString());
    });
    edtProcura.setPlaceholderText("Procurar campo");
    edtProcura.onChange([this] { procura(); });
    const auto chosen = [this] {
        const QTreeWidgetItem *item = m_arvore.currentItem();
        if (!item) Message::information("Escolha antes um campo na lista");
        return item ? item->data(0, pathRole).toString() : QString();
    };
    btnFiltrar.action("Filtrar", "filtro", [this, chosen] { filtra(chosen()); })
        .hint("Mostra só as linhas em que o campo escolhido tem certo valor");
    btnOrdenar.action("Ordenar", "descer", [this, chosen] { ordena(chosen()); })
        .hint("Põe as linhas na ordem do campo escolhido");
    for (QTreeWidget *tree : {&m_arvore, &m_colunas}) {
        tree->setHeaderHidden(true);
        tree->setUniformRowHeights(true);
        tree->setMinimumHeight(120);
        connect(tree, &QTreeWidget::itemChanged, this, [this](QTreeWidgetItem *item) {
            // What follows may make the list anew, and the item is still at work.
            const auto mark = [this, field = item->data(0, pathRole).toString(),
                               on = item->checkState(0) == Qt::Checked] {
                Errors::guard(this, [&] { marca(field, on); });
            };
            QMetaObject::invokeMethod(this, mark, Qt::QueuedConnection);
        });
    }
    m_arvore.setObjectName("arvCampos");
    connect(&m_arvore, &QTreeWidget::itemExpanded, this, [this](QTreeWidgetItem *item) {
        if (item->childCount() == 0)
            montaCampos(item, item->data(0, tableRole).toString(), item->data(0, linkRole).toString() + u'.');
    });
    lblProblema.alarming().setWordWrap(true);
    edtTabela.alwaysOpen();
    auto *buttons = new QWidget;
    stack<QHBoxLayout>(*buttons, {&btnFiltrar, &btnOrdenar})->addStretch();
    stack<QVBoxLayout>(m_paginaLista,
                       {label("Tabela"), &edtTabela, &edtProcura, &m_arvore, buttons, &m_filtrosNaTela, &lblProblema});
    lblProblema.hide();

    lblSql.says("Esta consulta foi escrita em SQL. Marque as colunas que a lista mostra:").setWordWrap(true);
    edtSql.setStyleSheet(
        "QPlainTextEdit, QPlainTextEdit:focus { font-family: monospace; font-size: 9pt; background: white }");
    edtSql.setLineWrapMode(QPlainTextEdit::NoWrap);
    edtSql.onChange([this] {
        if (!m_atualizando) m_pausa.start();
    });
    stack<QVBoxLayout>(m_paginaSql, {label("Consulta"), &edtSql, &lblSql, &m_colunas});
    addWidget(&m_paginaLista);
    addWidget(&m_paginaSql);

    m_pausa.setSingleShot(true);
    m_pausa.setInterval(typingPause);
    connect(&m_pausa, &QTimer::timeout, this, [this] { Errors::guard(this, [this] { aplica(); }); });
}

// ---- The report's query ---------------------------------------------------------------------------------------------

TemplateElement *PainelDados::dados(Template &modelo) const
{
    const TemplateElement *chosen = m_desenho.escolhido();
    const QString name = chosen && chosen->tag() == u"data" ? chosen->get(u"name") : QString();
    for (TemplateElement *data : modelo.root().children())
        if (data->tag() == u"data" && (name.isEmpty() || data->get(u"name") == name)) return data;
    return nullptr;
}

void PainelDados::atualiza()
{
    Template *text = m_desenho.modelo();
    setEnabled(text);
    if (!text) return;
    const TemplateElement *data = dados(*text);
    m_nome = data ? data->get(u"name") : QStringLiteral("Dados");
    const QString sql = data ? data->text().trimmed() : QString();
    m_atualizando = true;
    if (sql != m_sql) {
        m_sql = sql;
        leConsulta();
    }
    if (m_lista) {
        edtTabela.setValue(m_lista->tabela);
        montaArvore();
    }
    if (auto *groups = m_filtrosNaTela.findChild<QCheckBox *>("cbxAgrupar")) groups->setChecked(agrupado());
    setCurrentWidget(m_lista ? &m_paginaLista : &m_paginaSql);
    mostraMarcas();
    m_atualizando = false;
}

// The filters on the screen stay as they are while they say the same: somebody may be typing in one.
void PainelDados::leConsulta()
{
    const std::optional<Lista> before = m_lista;
    m_lista = m_sql.isEmpty() ? Lista{.tabela = before ? before->tabela : QString()} : Lista::le(m_sql, m_dicionario);
    if (!m_lista) {
        if (flush(edtSql.text().trimmed()) != flush(m_sql)) edtSql.setText(flush(m_sql));
        return;
    }
    const bool same = before && m_lista->condicoes == before->condicoes;
    if (same && m_lista->ordem == before->ordem && m_lista->decrescente == before->decrescente) return;
    if (!same) {
        lblProblema.hide();
        m_filtros.clear();
        for (const Lista::Condicao &c : m_lista->condicoes) m_filtros.push_back({c.caminho, c.operador, c.valor});
    }
    montaFiltros();
}

void PainelDados::escreve(Template &modelo) const
{
    TemplateElement *data = dados(modelo);
    if (!data) {
        data = &modelo.root().insert(0, QStringLiteral("data"));
        data->set(QStringLiteral("name"), m_nome);
    }
    QString sql = m_lista ? m_lista->campos.empty() ? QString() : m_lista->sql(m_dicionario) : edtSql.text().trimmed();
    if (flush(sql) == flush(m_sql)) return;
    sql.replace(u'\n', QStringLiteral("\n    "));
    data->setText(sql.isEmpty() ? QString() : QStringLiteral("\n    ") + sql + QStringLiteral("\n  "));
}

QStringList PainelDados::campos() const
{
    QStringList names;
    if (const DataSet *rows = m_amostra.dados(m_sql))
        for (const Column &column : rows->columns()) names << column.name;
    return names;
}

// ---- The table and its fields ---------------------------------------------------------------------------------------

void PainelDados::escolheTabela(const QString &tabela)
{
    if (!m_lista || tabela.isEmpty() || tabela == m_lista->tabela) return;
    const QString before = m_dicionario.tabela(m_lista->tabela).titulo;
    agrupa(false);
    m_desenho.muda([&](Template &text) {
        for (const Lista::Campo &campo : m_lista->campos) tira(text, campo.nome);
        m_lista = Lista{.tabela = tabela};
        m_filtros.clear();
        montaFiltros();
        lblProblema.hide();
        const QString title = text.root().get(u"title");
        if (title.isEmpty() || title == before)
            text.root().set(QStringLiteral("title"), m_dicionario.tabela(tabela).titulo);
        escreve(text);
    });
    atualiza();
}

void PainelDados::montaArvore()
{
    if (m_montada == m_lista->tabela) return;
    m_montada = m_lista->tabela;
    m_arvore.clear();
    edtProcura.clear();
    if (!m_montada.isEmpty()) montaCampos(m_arvore.invisibleRootItem(), m_montada, {});
}

// What refers to another table shows its name there, not its code, and opens to the rest of it.
void PainelDados::montaCampos(QTreeWidgetItem *acima, const QString &tabela, const QString &caminho)
{
    const QSignalBlocker quiet(m_arvore);
    const Dicionario::Tabela &table = m_dicionario.tabela(tabela);
    for (const Column &column : table.colunas) {
        auto *item = new QTreeWidgetItem(acima, {column.label});
        item->setCheckState(0, Qt::Unchecked);
        item->setToolTip(0, tabela + u'.' + column.name);
        item->setData(0, pathRole, caminho + column.name);
        const Dicionario::Ligacao *link = table.ligacao(column.name);
        if (!link) continue;
        const QString called = m_dicionario.tabela(link->tabela).chamada;
        if (!called.isEmpty()) item->setData(0, pathRole, caminho + column.name + u'.' + called);
        item->setData(0, tableRole, link->tabela);
        item->setData(0, linkRole, caminho + column.name);
        item->setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
    }
    mostraMarcas();
}

void PainelDados::mostraMarcas()
{
    Template *text = m_desenho.modelo();
    if (!text) return;
    const QSignalBlocker quiet(m_arvore), quietToo(m_colunas);
    if (!m_lista) {
        m_colunas.clear();
        for (const QString &name : campos()) {
            auto *item = new QTreeWidgetItem(&m_colunas, {name});
            item->setData(0, pathRole, name);
            item->setCheckState(0, Colunas::coluna(*text, m_nome, name) ? Qt::Checked : Qt::Unchecked);
        }
        return;
    }
    QSet<QString> shown;
    for (const Lista::Campo &campo : m_lista->campos)
        if (Colunas::coluna(*text, m_nome, campo.nome)) shown << campo.caminho;
    for (QTreeWidgetItemIterator item(&m_arvore); *item; ++item)
        (*item)->setCheckState(0, shown.contains((*item)->data(0, pathRole).toString()) ? Qt::Checked : Qt::Unchecked);
}

void PainelDados::procura()
{
    const QString wanted = Format::folded(edtProcura.text().trimmed());
    for (int i = 0; i < m_arvore.topLevelItemCount(); ++i) showMatching(*m_arvore.topLevelItem(i), wanted);
}

void PainelDados::marca(const QString &campo, bool mostra)
{
    m_desenho.muda([&](Template &text) {
        if (!m_lista) {
            const DataSet *rows = m_amostra.dados(m_sql);
            const int column = rows ? rows->columnIndex(campo) : -1;
            if (!mostra) tira(text, campo);
            else if (column >= 0) Colunas::inclui(text, m_nome, campo, campo, rows->columns()[size_t(column)].type);
            return;
        }
        if (!mostra) {
            const auto found = std::find_if(m_lista->campos.begin(), m_lista->campos.end(),
                                            [&](const auto &c) { return c.caminho == campo; });
            if (found == m_lista->campos.end()) return;
            const QString name = found->nome;
            tira(text, name);
            return esquece(text, name);
        }
        const Column *column = Lista::coluna(m_dicionario, m_lista->tabela, campo);
        Colunas::inclui(text, m_nome, m_lista->inclui(campo).nome, Lista::titulo(m_dicionario, m_lista->tabela, campo),
                        column ? column->type : Column::Type::Text, campo.contains(u'.'));
        escreve(text);
    });
}

void PainelDados::esquece(Template &modelo, const QString &nome)
{
    if (!m_lista || Colunas::usa(modelo.root(), nome)) return;
    std::erase_if(m_lista->campos, [&nome](const Lista::Campo &campo) { return campo.nome == nome; });
    escreve(modelo);
}

void PainelDados::tira(Template &modelo, const QString &nome) const
{
    if (TemplateElement *column = Colunas::coluna(modelo, m_nome, nome)) column->parent()->remove(*column);
}

// ---- Filters and order ----------------------------------------------------------------------------------------------

std::vector<Lista::Condicao> PainelDados::condicoes() const
{
    std::vector<Lista::Condicao> complete;
    for (const Filtro &filter : m_filtros)
        if (!filter.operador->pedeValor() || !filter.valor.trimmed().isEmpty())
            complete.push_back({filter.caminho, filter.operador, filter.valor.trimmed()});
    return complete;
}

void PainelDados::filtra(const QString &campo)
{
    const Dicionario::Tabela *owner = nullptr;
    const Column *column = m_lista ? Lista::coluna(m_dicionario, m_lista->tabela, campo, &owner) : nullptr;
    if (!column) return;
    const auto operations = Lista::operadores(*column, *owner);
    m_filtros.push_back({campo, operations.first(), column->flag ? QStringLiteral("Sim") : QString()});
    montaFiltros();
    aplica();
    if (auto *edit = m_filtrosNaTela.findChild<QWidget *>(QStringLiteral("valor%1").arg(m_filtros.size() - 1)))
        edit->setFocus();
}

void PainelDados::ordena(const QString &campo)
{
    if (!m_lista || !Lista::coluna(m_dicionario, m_lista->tabela, campo)) return;
    if (campo != m_lista->ordem) agrupa(false);
    m_lista->decrescente = m_lista->ordem == campo && !m_lista->decrescente;
    m_lista->ordem = campo;
    montaFiltros();
    aplica();
}

bool PainelDados::agrupado() const
{
    Template *text = m_desenho.modelo();
    return text && !Colunas::grupo(*text, m_nome).isEmpty();
}

void PainelDados::agrupa(bool sim)
{
    if (!m_lista || sim == agrupado() || m_lista->ordem.isEmpty()) return;
    const QString field = sim ? m_lista->inclui(m_lista->ordem).nome : QString();
    Template text = Template::parse(m_desenho.texto());
    escreve(text);
    m_desenho.escreve(Colunas::agrupa(text, m_nome, field));
}

QWidget *PainelDados::editor(Filtro &filtro)
{
    const Column *column = Lista::coluna(m_dicionario, m_lista->tabela, filtro.caminho);
    if (!filtro.operador->pedeValor()) return new QWidget;
    const auto taken = [this, place = &filtro - m_filtros.data()](const QString &value) {
        m_filtros[size_t(place)].valor = value;
        m_pausa.start();
    };
    if (column && column->flag) {
        auto *box = new ComboBox;
        box->choices({"Sim", "Não"}).setText(filtro.valor);
        box->onChange([taken, box] { taken(box->text()); });
        return box;
    }
    const bool date = column && column->type == Column::Type::Date
                      && !QLatin1String(filtro.operador->sql).contains(QLatin1String("current_date"));
    Edit *edit = date ? new DateEdit : new Edit;
    edit->setText(filtro.valor);
    if (column && !column->editMask.isEmpty()) edit->mask(column->editMask);
    edit->onChange([taken, edit] { // "31/12" with its year, a CNPJ without its points
        const QString value = Column().convert(edit->value()).toString();
        taken(value.isEmpty() ? edit->text() : value);
    });
    return edit;
}

ComboBox *PainelDados::comparacao(size_t qual, const Column &column, const Dicionario::Tabela &owner)
{
    const QList<const Lista::Operador *> operations = Lista::operadores(column, owner);
    QList<Choice> texts;
    for (const Lista::Operador *operation : operations) texts << Choice(operation->texto);
    auto *box = new ComboBox;
    box->setObjectName(QStringLiteral("comparacao%1").arg(qual));
    box->choices(texts).setCurrentIndex(int(operations.indexOf(m_filtros[qual].operador)));
    box->onChange([this, box, operations, qual] {
        if (box->currentIndex() < 0) return;
        Filtro &changed = m_filtros[qual];
        changed.operador = operations[box->currentIndex()];
        if (!changed.operador->colunaPropria().isEmpty()) // a customer is chosen by its code, not by its name
            changed.caminho =
                changed.caminho.left(changed.caminho.lastIndexOf(u'.') + 1) + changed.operador->colunaPropria();
        montaFiltros();
        aplica();
    });
    return box;
}

// A line each: the field, the comparison, the value, and a button that takes it away. The order is the last one.
void PainelDados::montaFiltros()
{
    const QWidget *focused = window()->focusWidget();
    const bool here = m_filtrosNaTela.isAncestorOf(focused);
    const QString current = here ? focused->objectName() : QString();
    delete m_filtrosNaTela.layout();
    for (QObject *child : QObjectList(m_filtrosNaTela.children())) {
        child->setObjectName({});
        child->blockSignals(true);
        static_cast<QWidget *>(child)->hide();
        child->deleteLater(); // it may be the one that asked for this
    }
    auto *grid = new QGridLayout(&m_filtrosNaTela);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(4);
    grid->setColumnStretch(1, 1);
    int line = 0;
    const auto add = [&](const QString &caption, QWidget *comparison, QWidget *value, std::function<void()> remove) {
        grid->addWidget(label(caption), line++, 0, 1, 3);
        auto *button = new Button;
        button
            ->action({}, "remover",
                     [this, remove = std::move(remove)] {
                         remove();
                         montaFiltros();
                         aplica();
                     })
            .hint("Tirar");
        grid->addWidget(comparison, line, 0);
        grid->addWidget(value, line, 1);
        grid->addWidget(button, line++, 2);
        comparison->show(); // the layout does so later: a Tab that has chosen it would go to the table above
        value->show();
    };
    for (size_t i = 0; i < m_filtros.size(); ++i) {
        Filtro &filter = m_filtros[i];
        const Dicionario::Tabela *owner = nullptr;
        const Column *column = Lista::coluna(m_dicionario, m_lista->tabela, filter.caminho, &owner);
        if (!column) continue;
        ComboBox *comparison = comparacao(i, *column, *owner);
        QWidget *value = editor(filter);
        value->setObjectName(QStringLiteral("valor%1").arg(i));
        add(Lista::titulo(m_dicionario, m_lista->tabela, filter.caminho), comparison, value,
            [this, i] { m_filtros.erase(m_filtros.begin() + ptrdiff_t(i)); });
    }
    if (!m_lista->ordem.isEmpty()) {
        auto *direction = new ComboBox;
        direction->choices({"crescente", "decrescente"}).setCurrentIndex(m_lista->decrescente);
        direction->onChange([this, direction] {
            m_lista->decrescente = direction->currentIndex() == 1;
            aplica();
        });
        auto *groups = new CheckBox;
        groups->setObjectName("cbxAgrupar");
        groups->says("Agrupar").hint("Um título e um total para cada").setChecked(agrupado());
        groups->onChange([this, groups] { agrupa(groups->isChecked()); });
        add("Em ordem de " + Lista::titulo(m_dicionario, m_lista->tabela, m_lista->ordem), direction, groups, [this] {
            agrupa(false);
            m_lista->ordem.clear();
        });
    }
    m_filtrosNaTela.updateGeometry();
    // Else the next arrow would choose another table, and the report would lose its fields.
    QWidget *same = current.isEmpty() ? nullptr : m_filtrosNaTela.findChild<QWidget *>(current);
    if (here) (same ? same : &m_arvore)->setFocus();
}

QString PainelDados::termina()
{
    if (m_pausa.isActive()) aplica();
    return lblProblema.isHidden() ? QString() : lblProblema.text();
}

void PainelDados::aplica()
{
    m_pausa.stop();
    lblProblema.hide();
    if (m_lista) {
        const std::vector<Lista::Condicao> before = std::exchange(m_lista->condicoes, condicoes());
        try {
            m_lista->sql(m_dicionario);
        } catch (const DatabaseError &error) { // half-typed, or no value at all: it stays, and the list as it was
            m_lista->condicoes = before;
            lblProblema.setText(error.message());
            lblProblema.show();
            return;
        }
    }
    m_desenho.muda([this](Template &text) { escreve(text); });
}
