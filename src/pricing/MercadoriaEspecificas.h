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
    // of the document's amounts. A quote keeps each type on its tab; a bill sorts them by what the table has rules for
    // now; a dispatch note calls the special ones by their type, not by their rule.
    void Prepara(qint64 tabela, qint64 rota, const MercadoriasFrete &escolhidas,
                 DocumentoDeFrete documento = DocumentoDeFrete::Cotacao);
    void CopiaPara(MercadoriasFrete &mercadorias) const; // what was chosen, the special types first

    // ---- Set by the caller before it is shown ----
    Money PesoCubado, peso, quantidade, ValorCalculo; // what is left to part, and proposed
    // The document's; other types may not exceed them.
    Money ValorCalculo_outraTela, Peso_OutraTela, PesoCubado_OutraTela;
    bool NaoVerificaValores = false;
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
    bool CabeNoDocumento();
    void MostraSaldos(bool valor);
    void MostraValorUnitario();
};
