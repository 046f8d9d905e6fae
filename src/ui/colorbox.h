// A colour, kept as the text that columns such as COR hold: "clRed", or "$00BBGGRR" for one without a name.
#pragma once

#include "ui/choices.h"

class ColorBox : public ComboBox
{
public:
    explicit ColorBox(QWidget *parent = nullptr, const QString &name = {});
    QVariant value() const override;
    void setValue(const QVariant &value) override;

private:
    void pick(); // any other colour
    QVariant m_chosen;
};
