#include "ui/style.h"

#include "ui/icons.h"

#include <QApplication>
#include <QFile>
#include <QHash>
#include <QPainter>
#include <QProxyStyle>
#include <QScreen>
#include <QStyleFactory>
#include <QStyleOptionViewItem>
#include <QWidget>

namespace {

QPalette palette()
{
    using namespace Style;
    QPalette p;
    p.setColor(QPalette::Window, Qt::white);
    p.setColor(QPalette::Base, Qt::white);
    p.setColor(QPalette::AlternateBase, stripe);
    p.setColor(QPalette::Button, Qt::white);
    for (auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        p.setColor(role, text);
        p.setColor(QPalette::Disabled, role, faint);
    }
    p.setColor(QPalette::Highlight, selection);
    p.setColor(QPalette::HighlightedText, text);
    p.setColor(QPalette::PlaceholderText, muted); // also on the colour of the field with the cursor
    p.setColor(QPalette::Link, accent);
    p.setColor(QPalette::ToolTipBase, text);
    p.setColor(QPalette::ToolTipText, Qt::white);
    return p;
}

QFont font()
{
    QFont font(QStringList{"Roboto", "Noto Sans", "Segoe UI", "DejaVu Sans"}); // with figures of one width
    font.setPointSizeF(10.5);
    return font;
}

QIcon programIcon()
{
    QIcon icon;
    for (const int size : {16, 32, 64, 128}) {
        QPixmap picture(size, size);
        picture.fill(Qt::transparent);
        QPainter painter(&picture);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(Style::accent);
        painter.drawRoundedRect(picture.rect(), size / 5.0, size / 5.0);
        const int margin = size / 8;
        Icon("caminhao", Qt::white).paint(&painter, picture.rect().adjusted(margin, margin, -margin, -margin));
        painter.end();
        icon.addPixmap(picture);
    }
    return icon;
}

// What the style sheet can't say.
class Look : public QProxyStyle
{
public:
    Look() : QProxyStyle(QStyleFactory::create(QStringLiteral("Fusion"))) {}

    int pixelMetric(PixelMetric metric, const QStyleOption *option, const QWidget *widget) const override
    {
        if (metric == PM_FocusFrameHMargin) return 6; // beside the text of a cell
        return QProxyStyle::pixelMetric(metric, option, widget);
    }

    // The row says where one is; a frame around one of its cells says nothing more.
    void drawControl(ControlElement element, const QStyleOption *option, QPainter *painter,
                     const QWidget *widget) const override
    {
        if (element != CE_ItemViewItem) return QProxyStyle::drawControl(element, option, painter, widget);
        QStyleOptionViewItem item = *qstyleoption_cast<const QStyleOptionViewItem *>(option);
        item.state &= ~State_HasFocus;
        QProxyStyle::drawControl(element, &item, painter, widget);
    }

    int styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget,
                  QStyleHintReturn *data) const override
    {
        if (hint == SH_Table_GridLineColor) return int(Style::line.rgb());
        if (hint == SH_ToolTip_WakeUpDelay) return 400;
        return QProxyStyle::styleHint(hint, option, widget, data);
    }
};

// Of 1366 x 768 at 125 %. At 1920 x 1080 and 150 % more is left.
bool isSmall(const QScreen &screen)
{
    return screen.availableGeometry().height() * 96 / screen.logicalDotsPerInchY() < 650; // letters may be larger, too
}

bool isDense()
{
    static const bool dense = isSmall(*QApplication::primaryScreen());
    return dense;
}

QString textOf(const QString &sheet)
{
    QFile file(sheet);
    (void)file.open(QIODevice::ReadOnly);
    return QString::fromUtf8(file.readAll());
}

QString sheet()
{
    const QHash<QString, QColor> colors = {
        {"text", Style::text},     {"muted", Style::muted},         {"faint", Style::faint},
        {"line", Style::line},     {"border", Style::border},       {"band", Style::band},
        {"stripe", Style::stripe}, {"accent", Style::accent},       {"selection", Style::selection},
        {"focus", Style::focus},   {"important", Style::important}, {"danger", Style::danger}};
    QString sheet = textOf(QStringLiteral(":/style.qss"));
    if (isDense()) sheet += textOf(QStringLiteral(":/dense.qss"));
    for (auto color = colors.begin(); color != colors.end(); ++color)
        sheet.replace(u'$' + color.key() + u';', color->name() + u';');
    return sheet;
}

const QHash<QString, QRgb> &namedColors()
{
    static const QHash<QString, QRgb> names = {
        {"clBlack", 0x000000},      {"clMaroon", 0x800000},  {"clGreen", 0x008000}, {"clOlive", 0x808000},
        {"clNavy", 0x000080},       {"clPurple", 0x800080},  {"clTeal", 0x008080},  {"clGray", 0x808080},
        {"clSilver", 0xC0C0C0},     {"clRed", 0xFF0000},     {"clLime", 0x00FF00},  {"clYellow", 0xFFFF00},
        {"clBlue", 0x0000FF},       {"clFuchsia", 0xFF00FF}, {"clAqua", 0x00FFFF},  {"clWhite", 0xFFFFFF},
        {"clMoneyGreen", 0xC0DCC0}, {"clSkyBlue", 0xA6CAF0}, {"clCream", 0xFFFBF0}, {"clMedGray", 0xA0A0A4}};
    return names;
}

} // namespace

void Style::install()
{
    static bool installed = false;
    if (std::exchange(installed, true)) return;
    QApplication::setStyle(new Look);
    QApplication::setPalette(palette());
    QApplication::setFont(font());
    QApplication::setWindowIcon(programIcon());
    qApp->setStyleSheet(sheet());
}

int Style::space(int usual, int close) { return isDense() ? close : usual; }

void Style::refresh(QWidget &widget)
{
    widget.style()->unpolish(&widget);
    widget.style()->polish(&widget);
}

QColor Style::colorFromText(const QString &text)
{
    for (auto color = namedColors().begin(); color != namedColors().end(); ++color)
        if (color.key().compare(text.trimmed(), Qt::CaseInsensitive) == 0) return QColor(*color);
    bool ok = false;
    const uint stored = text.startsWith(u'$') ? text.mid(1).toUInt(&ok, 16) : 0;
    return ok ? QColor(stored & 0xFF, stored >> 8 & 0xFF, stored >> 16 & 0xFF) : QColor();
}

QString Style::colorToText(const QColor &color)
{
    if (!color.isValid()) return {};
    const QRgb rgb = color.rgb() & 0xFFFFFF;
    for (auto named = namedColors().begin(); named != namedColors().end(); ++named)
        if (*named == rgb) return named.key();
    return QStringLiteral("$00%1%2%3")
        .arg(color.blue(), 2, 16, QLatin1Char('0'))
        .arg(color.green(), 2, 16, QLatin1Char('0'))
        .arg(color.red(), 2, 16, QLatin1Char('0'))
        .toUpper();
}
