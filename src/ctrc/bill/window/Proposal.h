// What the program proposes in a field, such as the route. It gives way to the next proposal, as an empty field does;
// what a person has put there stays.
#pragma once

#include "ui/control.h"

class Proposal
{
public:
    explicit Proposal(Control &field) : m_field(field) {}

    Control &field() const { return m_field; }
    void begin(const QVariant &proposed = {}) { m_latest = proposed; } // with each record
    bool isChosen() const { return !m_field.isEmpty() && m_field.value() != m_latest; }
    void propose(const QVariant &value)
    {
        if (isChosen()) return;
        m_field.setValue(value);
        m_latest = m_field.value(); // in the field's own form
    }

private:
    Control &m_field;
    QVariant m_latest;
};
