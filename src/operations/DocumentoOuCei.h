// The document of a supplier or a vehicle's owner, who may also go by the twelve digits of a CEI.
#pragma once

#include "base/rotinas.h"
#include "ui/keyedit.h"

class DocumentoOuCei : public DocumentEdit
{
public:
    DocumentoOuCei(QWidget *parent, const QString &name) : DocumentEdit(parent, name)
    {
        mask(masks() + "|999999999999;0");
    }

    QString problem() const override
    {
        if (SoNumeros(text()).isEmpty()) return DocumentEdit::problem(); // a name
        QChar tipo;
        QString erro;
        if (!isEmpty() && !isChosen()) ValidaDocumento(text(), tipo, erro);
        return erro;
    }
};
