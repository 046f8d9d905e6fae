// Parts a shipment's value and weight among goods types: the special ones, for which the rate table has rules of its
// own, and any other.
#pragma once

#include "app/forms/TelaComum.h"
#include "pricing/PrecosDaRota.h"

class TfrmMercadoriaEspecificas : public TfrmTelaComum
{
public:
    TfrmMercadoriaEspecificas();

    // Offers what there is at these prices, takes over what was chosen before, and proposes what that has left of the
    // cargo. What was chosen in sight of these prices stays on its tab, the rest goes by what the table has prices for;
    // what is more than the cargo by now has to be chosen anew.
    // A dispatch note calls the special ones by their type, not by their rule.
    void Prepara(const PrecosDaRota &precos, const CargaDoFrete &carga, const MercadoriasFrete &escolhidas,
                 DocumentoDeFrete documento);
    void CopiaPara(MercadoriasFrete &mercadorias); // what was chosen, the special types first

    // ---- Set by the caller before it is shown ----
    bool NaoVerificaValores = false;

    Money PesoCubado, peso, quantidade, ValorCalculo; // what is left to part, and proposed
    MercadoriasFrete cdsEspecificasDisponiveis, cdsEspecificasSelecionadas, cdsOutrasDisponiveis, cdsOutrasSelecionadas;

    struct Aba
    {
        Aba(TfrmMercadoriaEspecificas &tela, const QString &nome, MercadoriasFrete &disponiveis,
            MercadoriasFrete &selecionadas);
        void Procura(); // the type whose first letters were typed
        MercadoriasFrete &disponiveis, &selecionadas;
        Page pagina;
        Edit edtPesquisa;
        Grid grdDisponiveis, grdSelecionadas;
        MoneyEdit edtValorUnitario, edtQuantidade, edtPeso, edtPesoCubado;
        Button btnIncluir, btnExcluir, btnCubagem;
        bool apontada = false; // a type that is offered, by a click
        bool parte = false;    // it isn't meant in the place of the others: figures that are typed next are for it
    };
    CONTROLS(Pages, Paginas)
    Aba Especiais{*this, "Especiais", cdsEspecificasDisponiveis, cdsEspecificasSelecionadas};
    Aba Outras{*this, "Outras", cdsOutrasDisponiveis, cdsOutrasSelecionadas};

    bool Inclui(Aba &aba); // false: refused
    void Exclui(Aba &aba);
    Money SomarValores(const QString &tipo) const; // of all that was chosen: "VALOR", "PESO" or "PESO CUBADO"
    void BtGravarClick() override;

protected:
    void FormShow() override;
    void FormKeyPress(QChar &key) override;

private:
    bool ehEspecial(const Aba &aba) const { return &aba == &Especiais; }
    Aba &Aberta() { return Paginas.isActive(Especiais.pagina) ? Especiais : Outras; }
    void Retoma(QVariantMap escolhida, const Relacao &antes);
    bool Aceita(Aba &aba);
    bool SemSaldo(const Aba &aba) const; // for what is marked there, by whatever it is charged
    bool Troca(Aba &aba);
    bool AchaPreco(); // of what is marked among the others
    bool IncluiPeloPreco();
    bool OutraParte();
    bool CabeNaNota();
    bool CabeNoDocumento();
    void RestamPesos();
    void PropoeTudo();
    void MostraSaldos(bool valor);
    // Of the special type that is offered:
    Relacao Oferecida() const;
    Money ValorProposto() const;
    void MostraProposta();
    Money VolumesRestantes() const { return m_carga.volumes - cdsEspecificasSelecionadas.Contadas(); }

    PrecosDaRota m_precos;
    CargaDoFrete m_carga; // other types may not exceed it
    QStringList m_antes;  // by which the document is priced
    Money m_quantas; // that was proposed last
};
