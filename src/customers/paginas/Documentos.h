// The pages of the customer window that list his collections, bills and duplicatas, and lead to their own windows.
#pragma once

#include "customers/paginas/PaginaDoCliente.h"

class PaginaColetas : public PaginaDoCliente
{
public:
    explicit PaginaColetas(TFrModeloCadastro &tela);

    CONTROLS(RadioGroup, rdgColetas)
    CONTROLS(Label, lblTotalColetas)
    CONTROLS(Button, btnNovaColeta, EditarColeta)

private:
    Sql Filtro() const override;
    void Lida() override;
};

class PaginaCtrc : public PaginaDoCliente
{
public:
    explicit PaginaCtrc(TFrModeloCadastro &tela);

    CONTROLS(RadioGroup, rdgCtrc)
    CONTROLS(Button, btnNovoCTRC, btnDetalharCTRC, btnListagemCTRC, btnXml)

private:
    Sql Filtro() const override;
    void Imprime();
    void ExportaXml();
};

class PaginaDuplicatas : public PaginaDoCliente
{
public:
    explicit PaginaDuplicatas(TFrModeloCadastro &tela);

    CONTROLS(RadioGroup, rdgDuplicatas)
    CONTROLS(Button, btnRegistrarDuplicata, btnDetalharDuplicata, btnListagemDuplicata)

private:
    Sql Filtro() const override;
    void Imprime();
};
