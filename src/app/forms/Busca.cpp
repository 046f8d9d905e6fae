#include "app/forms/Busca.h"

#include "app/DataModulo.h"
#include "ui/errors.h"

#include <QApplication>
#include <QButtonGroup>

namespace {

constexpr int typingPause = 180; // milliseconds after the latest key, so that fast typing asks once

} // namespace

Busca::Busca(Query &tabela, Controles controles, QWidget &pagina) : m_tabela(tabela), m_c(controles)
{
    m_c.edPesquisa.setMinimumWidth(200); // the choices beside it would leave a narrow window no room to type
    m_digitando.setSingleShot(true);
    m_digitando.setInterval(typingPause);
    QObject::connect(&m_digitando, &QTimer::timeout, &pagina, [this] { Errors::guard(&m_c.edPesquisa, aoMudar); });
    // While a distant server still searches for the first letters, the rest and a click on "Detalhar" come at once.
    QObject::connect(&m_c.edPesquisa, &QLineEdit::editingFinished, &m_digitando, [this] {
        if (!m_digitando.isActive() || !qobject_cast<QPushButton *>(QApplication::focusWidget())) return;
        m_digitando.stop();
        Errors::guard(&m_c.edPesquisa, aoMudar);
    });
    // The page may have further choices, as "Não Pagas". Taken for one of these, they let a second click unmark it.
    auto *modes = new QButtonGroup(&pagina);
    for (RadioButton *mode : {&m_c.rdbPesquisaInicio, &m_c.rdbPesquisaQualquerParte, &m_c.rdbPalavra}) {
        modes->addButton(mode);
        QObject::connect(mode, &QRadioButton::clicked, &pagina, [this] { Foco(); });
    }
}

void Busca::Prepara()
{
    m_ordenacoes = m_tabela.orderings();
    if (!m_c.grdPesquisa.model().dataset()) {
        QList<GridColumn> columns;
        for (const Ordering &ordering : m_ordenacoes) columns << GridColumn(ordering.name, ordering.label);
        m_c.grdPesquisa.shows(m_tabela, columns);
    }
    for (const Ordering &ordering : m_ordenacoes) // a click on its title is the way to it
        if (!m_c.grdPesquisa.model().shows(ordering.name))
            throw std::logic_error("the list doesn't show " + ordering.name.toStdString() + ", which it is ordered by");
    const QString mode = Dados->tbConfig.string("TIPO_PESQUISA");
    if (mode == u"NO INICIO") m_c.rdbPesquisaInicio.setChecked(true);
    if (mode == u"QUALQUER PARTE") m_c.rdbPesquisaQualquerParte.setChecked(true);
    if (mode == u"PALAVRA COMPLETA") m_c.rdbPalavra.setChecked(true);

    const bool ordered = Dados->tbConfig.string("ORDENAR_RGISTRO_PESQUISA") != u"F";
    const QSignalBlocker quiet(&m_c.cbxOrdenacao);
    m_c.cbxOrdenacao.setChecked(ordered);
    m_item = m_tabela.orderingItem() == 0 ? 1 : m_tabela.orderingItem();
    if (!ordered) m_tabela.setOrderings({});
    PegaIndice(m_item);
}

void Busca::PegaIndice(int coluna)
{
    if (coluna == 0 || size_t(std::abs(coluna)) > m_ordenacoes.size()) return;
    m_item = coluna;
    Indice = m_ordenacoes[size_t(std::abs(coluna)) - 1].ascending;
    const Ordering &ordering = m_ordenacoes[size_t(std::abs(coluna)) - 1];
    m_c.edPesquisa.setPlaceholderText("por " + (ordering.label.isEmpty() ? ordering.name : ordering.label));
    if (m_c.cbxOrdenacao.isChecked()) m_tabela.setOrderingItem(coluna);
}

void Busca::Titulo(const QString &coluna)
{
    for (int i = 1; i <= int(m_ordenacoes.size()); ++i)
        if (m_ordenacoes[size_t(i) - 1].name.compare(coluna, Qt::CaseInsensitive) == 0)
            PegaIndice(i == m_item ? -i : i);
    Foco();
    if (m_tabela.isEmpty() && !m_c.edPesquisa.text().isEmpty()) Muda(); // else only the order of what was found
}

void Busca::Muda()
{
    if (m_c.edPesquisa.hasFocus()) m_digitando.start();
    else aoMudar();
}

void Busca::Filtra()
{
    m_digitando.stop();
    const auto mode = m_c.rdbPalavra.isChecked()                 ? Query::Search::Equals
                      : m_c.rdbPesquisaQualquerParte.isChecked() ? Query::Search::Contains
                                                                 : Query::Search::StartsWith;
    const QString text = m_c.edPesquisa.text().trimmed(); // pasted, it may end in blanks
    // What is typed covers the hint of the column that it is searched in.
    QString none = "Nenhum registro";
    if (!text.isEmpty()) {
        none += ' ' + m_c.edPesquisa.placeholderText() + "\nPara pesquisar em outra coluna, clique no título dela";
        if (mode != Query::Search::Contains) // a customer by his surname, a route by where it ends
            none += "\n\"" + m_c.rdbPesquisaQualquerParte.text() + "\" acha também o meio do texto";
    }
    m_c.grdPesquisa.emptyText(none);
    m_tabela.search(Indice, text, mode).requery();
    // Where the latest come first, 16 stands before 1. Who types 1 means that one.
    const QString &column = m_ordenacoes[size_t(std::abs(m_item)) - 1].name;
    bool isNumber = false;
    const qint64 number = text.toLongLong(&isNumber);
    if (isNumber && m_tabela.column(column).type == Column::Type::Integer) m_tabela.locate(column, number);
}

void Busca::Ordena()
{
    m_tabela.close();
    m_tabela.setOrderings(m_c.cbxOrdenacao.isChecked() ? m_ordenacoes : std::vector<Ordering>());
    PegaIndice(m_item);
    m_tabela.open();
    m_tabela.first();
    Foco();
}

void Busca::Foco()
{
    m_c.edPesquisa.setFocus();
    m_c.edPesquisa.selectAll();
}

bool Busca::TemFoco() const
{
    const QWidget *focus = m_c.edPesquisa.window()->focusWidget();
    return focus == &m_c.edPesquisa || focus == &m_c.grdPesquisa;
}

void Busca::Digita(QChar &key)
{
    if (!m_c.grdPesquisa.hasFocus()) return;
    const bool corrects = key == u'\b';
    if (!corrects && (!key.isPrint() || key.isSpace())) return;
    Foco();
    if (corrects) m_c.edPesquisa.end(false), m_c.edPesquisa.backspace();
    else m_c.edPesquisa.insert(key);
    key = {};
}

// With an empty search box the arrows to the left and right go through the orderings.
void Busca::MudaOrdenacao(int &key)
{
    constexpr int left = 37, right = 39;
    if (!m_c.edPesquisa.text().isEmpty() || (key != left && key != right)) return;
    if (key == left) PegaIndice(std::abs(m_item) - 1); // also where the latest come first
    if (key == right && m_item < int(m_ordenacoes.size()) - 1) PegaIndice(std::abs(m_item) + 1);
    key = 0;
    Foco();
}

void Busca::Tecla(int &key, Qt::KeyboardModifiers shift)
{
    constexpr int enter = 13, pageUp = 33, pageDown = 34, up = 38, down = 40, insert = 45, keypad1 = 97, f1 = 112;
    const int digit = key >= keypad1 ? key - keypad1 : key - '1';
    if (shift == Qt::ControlModifier && digit >= 0 && digit < 4) {
        QAbstractButton *const boxes[] = {&m_c.rdbPesquisaInicio, &m_c.rdbPesquisaQualquerParte, &m_c.rdbPalavra,
                                          &m_c.cbxOrdenacao};
        boxes[digit]->click();
        key = 0;
        return Foco();
    }
    if (!TemFoco()) return;
    const bool turns = (key == pageUp || key == pageDown) && m_c.edPesquisa.hasFocus();
    const bool begins = key == insert || key >= f1; // or the search would take the new record away again
    if (m_digitando.isActive() && (turns || begins || key == enter || key == up || key == down)) {
        m_digitando.stop(); // they mean the rows asked for
        aoMudar();
    }
    if (key == up || key == down) {
        key == up ? m_tabela.previous() : m_tabela.next();
        key = 0;
    }
    if (turns) {
        QKeyEvent turn(QEvent::KeyPress, key == pageUp ? Qt::Key_PageUp : Qt::Key_PageDown, Qt::NoModifier);
        QCoreApplication::sendEvent(&m_c.grdPesquisa, &turn);
        key = 0;
    }
    MudaOrdenacao(key);
}
