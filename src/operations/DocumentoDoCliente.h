// The CPF or CNPJ by which a customer is put on a document. It tells what was typed from what it was given.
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
    // What is stored stays good, whatever it is: customers abroad have no document of ours.
    QString problem() const override { return digitado() ? DocumentEdit::problem() : QString(); }

private:
    QString m_mostrado;
};
