// What the program proposes in a field, such as the route. It gives way to the next proposal, as an empty field does;
// what a person has put there stays.
#pragma once

#include "ui/control.h"

class Proposta
{
public:
    explicit Proposta(Control &campo) : m_campo(campo) {}

    Control &campo() const { return m_campo; }
    void Comeca() { m_ultima = m_campo.value(); } // with what stands there
    bool Escolhida() const { return !m_campo.isEmpty() && m_campo.value() != m_ultima; }
    void Propoe(const QVariant &valor)
    {
        if (Escolhida()) return;
        m_campo.setValue(valor);
        Comeca(); // in the field's own form
    }

private:
    Control &m_campo;
    QVariant m_ultima;
};
