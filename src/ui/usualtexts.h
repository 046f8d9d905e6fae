// A field in which one types, and which has a few texts ready: behind its arrow, and by the search key.
//
//     edtInscricao.offers({{"Isento", "ISENTO"}, {"Não contribuinte", "N CONTRIBUINTE"}}).bind("INSCRICAO")
#pragma once

#include "ui/choices.h"
#include "ui/edits.h"

class UsualTexts : public Edit
{
public:
    explicit UsualTexts(QWidget *parent = nullptr, const QString &name = {});
    UsualTexts &offers(const QList<Choice> &texts);

protected:
    void setWritable(bool on) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    void showOffers();
    QList<Choice> m_texts;
    QAction *m_arrow;
};
