// The CPF or CNPJ by which a customer is put on a document. It knows whether its text was typed.
#pragma once

#include "ui/keyedit.h"

class DocumentoDoCliente : public DocumentEdit
{
public:
    using DocumentEdit::DocumentEdit;

    void mostra(const QVariant &documento)
    {
        setValue(documento);
        m_mostrado = text();
    }
    bool digitado() const { return !isEmpty() && text() != m_mostrado; }
    bool apagado() const { return isEmpty() && !m_mostrado.isEmpty(); }
    // Only what was typed is checked: customers abroad have no CNPJ or CPF.
    QString problem() const override { return digitado() ? DocumentEdit::problem() : QString(); }

private:
    QString m_mostrado;
};
