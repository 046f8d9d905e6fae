// The pages of the customer window whose rows are written there, in small dialogs: service calls, contacts, and what
// has to be settled before he is billed.
#pragma once

#include "customers/paginas/PaginaDoCliente.h"

class PaginaAtendimentos : public PaginaDoCliente
{
public:
    explicit PaginaAtendimentos(TFrModeloCadastro &tela);

    QUERIES(qrTipoAtendimento)
    CONTROLS(LookupBox, edtTipoAtendimento)
    CONTROLS(Label, lblTotalAtendimentos)
    CONTROLS(Button, btnRegistrarAtendimento, btnEditarAtendimento)

private:
    Sql Filtro() const override;
    void Lida() override;
    void Abre(bool novo);
};

class PaginaContatos : public PaginaDoCliente
{
public:
    explicit PaginaContatos(TFrModeloCadastro &tela);

    CONTROLS(Button, btnNovoContato, btnDetalharContato, btnEcluirContato)

private:
    void Abre(bool novo);
    void Exclui();
};

class PaginaPendencias : public PaginaDoCliente
{
public:
    explicit PaginaPendencias(TFrModeloCadastro &tela);

    CONTROLS(RadioGroup, rdgPendencias)
    CONTROLS(Button, btnRegistraPendenciaFaturamento, btnDetalharPendenciaFaturamento, btnExcluirPendenciaFaturamento)

private:
    Sql Filtro() const override { return {rdgPendencias.value().toString(), {}}; }
    void Abre(bool nova);
    void Exclui();
};
