// A page of the customer window that lists what belongs to the customer shown. It reads its rows when it is looked at.
#pragma once

#include "app/forms/ModeloCadastro.h"

class PaginaDoCliente : public Page
{
public:
    void Esquece(); // another customer is shown
    void Le();      // now, in sight or not

    QUERIES(qrLista) // its SELECT asks for the :cliente
    CONTROLS(Grid, grdLista)

protected:
    PaginaDoCliente(TFrModeloCadastro &tela, const QString &nome);

    virtual Sql Filtro() const { return {}; }
    virtual void Lida() {}

    const Query &cliente() const { return m_tela.TbPrincipal; }
    bool TemLinha(); // to view, change or print
    // What is added needs a stored customer: offers to save a new one. `oQue`: "um contato".
    bool ClienteGravado(const QString &oQue);
    // Runs with the list open for writing, and leaves no half-written row behind.
    void Escrevendo(const std::function<void()> &trabalho);
    // The window of a collection, a bill or a duplicata: a new one of this customer, or the list's current one.
    void Registra(const QString &tela, const QString &colunaDoCliente);
    void Detalha(const QString &tela, const QString &colunaDoNumero);

    TFrModeloCadastro &m_tela;

private:
    bool m_lida = false;
};

void OrdenaPelosTitulos(Grid &grade, Query &lista); // a click on a title orders by it, the next the other way round
