// Parts a shipment's value and weight among goods types: the special ones, for which the rate table has rules of its
// own, and any other.
#pragma once

#include "app/forms/TelaComum.h"
#include "pricing/Frete.h"

class TfrmMercadoriaEspecificas : public TfrmTelaComum
{
public:
    TfrmMercadoriaEspecificas();

    // Offers what there is for this table and route, takes over what was chosen before, and proposes what that has left
    // of the cargo. A quote keeps each type on its tab; a bill sorts them by what the table has rules for now; a
    // dispatch note calls the special ones by their type, not by their rule.
    void Prepara(const CargaNaTabela &carga, const MercadoriasFrete &escolhidas, DocumentoDeFrete documento);
    void CopiaPara(MercadoriasFrete &mercadorias); // what was chosen, the special types first

    // ---- Set by the caller before it is shown ----
    bool NaoVerificaValores = false;

    Money PesoCubado, peso, quantidade, ValorCalculo; // what is left to part, and proposed
    MercadoriasFrete cdsEspecificasDisponiveis, cdsEspecificasSelecionadas, cdsOutrasDisponiveis, cdsOutrasSelecionadas;

    struct Aba
    {
        Aba(TfrmMercadoriaEspecificas &tela, const QString &nome, MercadoriasFrete &disponiveis,
            MercadoriasFrete &selecionadas);
        MercadoriasFrete &disponiveis, &selecionadas;
        Page pagina;
        Edit edtPesquisa;
        Grid grdDisponiveis, grdSelecionadas;
        MoneyEdit edtValorUnitario, edtQuantidade, edtPeso, edtPesoCubado;
        Button btnIncluir, btnExcluir, btnCubagem;
    };
    CONTROLS(Pages, Paginas)
    Aba Especiais{*this, "Especiais", cdsEspecificasDisponiveis, cdsEspecificasSelecionadas};
    Aba Outras{*this, "Outras", cdsOutrasDisponiveis, cdsOutrasSelecionadas};

    void Inclui(Aba &aba);
    void Exclui(Aba &aba);
    Money SomarValores(const QString &tipo) const; // of all that was chosen: "VALOR", "PESO" or "PESO CUBADO"
    void BtGravarClick() override;

protected:
    void FormShow() override;

private:
    bool ehEspecial(const Aba &aba) const { return &aba == &Especiais; }
    void Retoma(const QVariantMap &escolhida, DocumentoDeFrete documento);
    bool Aceita(Aba &aba);
    bool CabeNoDocumento(Aba &aba);
    void RestamPesos();
    void MostraSaldos(bool valor);
    void MostraValorUnitario();

    CargaNaTabela m_para; // whose cargo other types may not exceed
};
