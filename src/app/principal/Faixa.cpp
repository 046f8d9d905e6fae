#include "app/principal/Faixa.h"

#include "ui/errors.h"
#include "ui/icons.h"
#include "ui/style.h"

#include <QFrame>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>

BotaoFaixa::BotaoFaixa(const QString &nome, const QString &titulo, const QString &dica, const QString &icone)
    : m_dica(dica)
{
    setObjectName(nome);
    QString lines = titulo; // long names take two lines
    if (const qsizetype blank = titulo.lastIndexOf(u' '); blank > 0) lines[blank] = u'\n';
    setText(lines);
    setToolTip(dica);
    setIcon(Icon(icone, Style::accent));
    setIconSize({30, 30});
    setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
    setAutoRaise(true);
    setFocusPolicy(Qt::TabFocus);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
}

void BotaoFaixa::libera(bool livre, const QString &motivo)
{
    setEnabled(livre);
    setToolTip(livre || motivo.isEmpty() ? m_dica : motivo);
}

void BotaoFaixa::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) click();
    else QToolButton::keyPressEvent(event);
}

FaixaDeBotoes::FaixaDeBotoes(QWidget *parent) : QWidget(parent), m_groups(new QHBoxLayout(this))
{
    setObjectName("faixa");
    setAttribute(Qt::WA_StyledBackground);
    setStyleSheet(
        QStringLiteral("#faixa { background: white; border-bottom: 1px solid %1 }"
                       "#faixa QToolButton { border: 2px solid transparent; border-radius: 6px; padding: 4px 2px; "
                       "color: %2 }"
                       "#faixa QToolButton:focus { border-color: %6 }"
                       "#faixa QToolButton:hover { background: %3 } #faixa QToolButton:pressed { background: %1 }"
                       "#faixa QToolButton:disabled { color: %4 }"
                       "#faixa QLabel { color: %5; font-size: 8pt }")
            .arg(Style::line.name(), Style::text.name(), Style::band.name(), Style::faint.name(), Style::muted.name(),
                 Style::accent.name()));
    m_groups->setContentsMargins(10, 6, 10, 4);
    m_groups->setSpacing(4);
    m_groups->addStretch();
}

void FaixaDeBotoes::grupo(const QString &titulo)
{
    if (m_buttons) {
        auto *divider = new QFrame;
        divider->setFixedWidth(1);
        divider->setStyleSheet("background: " + Style::line.name());
        m_groups->insertWidget(m_groups->count() - 1, divider);
    }
    auto *column = new QVBoxLayout;
    column->setSpacing(2);
    m_buttons = new QHBoxLayout;
    m_buttons->setSpacing(2);
    column->addLayout(m_buttons, 1);
    auto *caption = new QLabel(titulo);
    caption->setAlignment(Qt::AlignCenter);
    column->addWidget(caption);
    m_groups->insertLayout(m_groups->count() - 1, column);
}

BotaoFaixa *FaixaDeBotoes::botao(const QString &nome, const QString &titulo, const QString &dica, const QString &icone,
                                 std::function<void()> acao)
{
    auto *button = new BotaoFaixa(nome, titulo, dica, icone);
    connect(button, &QToolButton::clicked, this, [button, acao = std::move(acao)] { Errors::guard(button, acao); });
    m_buttons->addWidget(button);
    return button;
}

void FaixaDeBotoes::cabeEm(int largura)
{
    if (minimumSizeHint().width() <= largura) return;
    for (auto *button : findChildren<BotaoFaixa *>()) button->setToolButtonStyle(Qt::ToolButtonIconOnly);
}
