#include "ui/colorbox.h"

#include "ui/errors.h"
#include "ui/style.h"

#include <QColorDialog>
#include <QPainter>

namespace {

constexpr int others = 0; // "Outra cor..." has no value of its own

QIcon swatch(const QColor &color)
{
    QPixmap picture(18, 18);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Style::border);
    painter.setBrush(color);
    painter.drawRoundedRect(QRectF(1.5, 1.5, 15, 15), 3, 3);
    return picture;
}

} // namespace

ColorBox::ColorBox(QWidget *parent, const QString &name) : ComboBox(parent, name)
{
    choices({{"Outra cor...", QVariant()},
             {"Preto", "clBlack"},
             {"Cinza", "clGray"},
             {"Prata", "clSilver"},
             {"Vermelho", "clRed"},
             {"Marrom", "clMaroon"},
             {"Rosa", "clFuchsia"},
             {"Roxo", "clPurple"},
             {"Azul", "clBlue"},
             {"Azul-marinho", "clNavy"},
             {"Azul-petróleo", "clTeal"},
             {"Ciano", "clAqua"},
             {"Verde", "clGreen"},
             {"Verde-limão", "clLime"},
             {"Oliva", "clOlive"},
             {"Amarelo", "clYellow"}});
    for (int i = others + 1; i < count(); ++i) setItemIcon(i, swatch(Style::colorFromText(itemData(i).toString())));
    setMaxVisibleItems(count());
    connect(this, &QComboBox::activated, this, [this](int index) {
        if (index == others) Errors::guard(this, [this] { pick(); });
        else m_chosen = value();
    });
}

QVariant ColorBox::value() const { return currentIndex() == others ? m_chosen : ComboBox::value(); }

void ColorBox::setValue(const QVariant &value)
{
    m_chosen = value;
    const QColor color = Style::colorFromText(value.toString());
    if (color.isValid() && findData(value) < 0) addItem(swatch(color), QStringLiteral("Outra"), value);
    ComboBox::setValue(value);
}

void ColorBox::pick()
{
    const QColor color = QColorDialog::getColor(Style::colorFromText(m_chosen.toString()), this, QStringLiteral("Cor"));
    setValue(color.isValid() ? Style::colorToText(color) : m_chosen);
}
