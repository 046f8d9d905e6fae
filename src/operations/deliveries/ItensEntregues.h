// The bills of delivery confirmations. An item and the mark in its bill come and go together: call both inside
// a transaction, with the bill locked.
#pragma once

#include "operations/ModeloCarga.h"

class ItensEntregues
{
public:
    ItensEntregues(Formulario &tela, const CtrcDaCarga &ctrc);

    void Entrega(const DataSet &confirmacao, const QString &nomeDaTela);
    void Desfaz();

private:
    void Marca(const QVariant &dia, const QVariant &confirmacao, const QVariant &filial);

    Formulario &m_tela;
    const CtrcDaCarga &m_ctrc;
    WindowQuery m_item;
};

void CarimbaCadastro(DataSet &linha); // fills in who makes a confirmation or an item, and when
bool JaEntregue(DateEdit &dia);       // a delivery that is still to come can't be confirmed
