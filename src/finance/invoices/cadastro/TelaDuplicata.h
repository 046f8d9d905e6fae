// The record form of an invoice: customer, amounts, dates and bills of lading. The register and the advanced change are
// this form with different guards.
#pragma once

#include "app/forms/ModeloCadastro.h"
#include "data/memorytable.h"
#include "finance/invoices/Comum.h"
#include "finance/invoices/Itens.h"
#include "ui/keyedit.h"

class TelaDuplicata : public TFrModeloCadastro
{
public:
    QUERIES(qrItensDuplicata, qrLocalizaCtrc, qrCliente, qrFilial, qrTipoFaturamento, qrConvenioCobranca)
    QUERIES(qrFormaPagamento, qrLocalPagamento)
    MemoryTable cdsCtrcsDoCliente; // of a new invoice, until it is saved

    CONTROLS(NumberEdit, edtNumero, edtFilialDuplicata, edtCodCtrc)
    CONTROLS(DateEdit, edtEmissao, edtVencimento)
    CONTROLS(MoneyEdit, edtValor, edtDesconto, edtOutros, edtValorAPagar)
    CONTROLS(DocumentEdit, edtCnpj)
    CONTROLS(LookupBox, edtCliente, edtTipoFaturamento, edtConvenio, edtFilial, edtFormaPagamento, edtLocalPagamento)
    CONTROLS(Edit, edtIdentificador, edtCarteira)
    CONTROLS(Memo, mmoInstrucoes, mmoObs)
    CONTROLS(Label, lblSituacao, lblResumo)
    CONTROLS(Grid, grdCtrcs)
    CONTROLS(Button, btnDetalhar, btnAtualizaEndereco, AddCtrcManual, btnRemoverCtrc)
    CONTROLS(Pages, Detalhes)
    CONTROLS(Duplicatas::Enderecos, enderecos)
    Page tabCtrcs{this}, tabComplementares{this}, tabEnderecos{this}, tabPagamento{this};

    Duplicatas::Chave chave() const { return Duplicatas::Chave::de(TbPrincipal); }

    void AtualizaTela() override;
    void BtEditarClick() override;
    bool BtGravarClick() override;
    void BtCancelarClick() override;
    bool BtExcluirClick() override;

    void AddCtrcManualClick();
    void btnRemoverCtrcClick();
    void btnAtualizaEnderecoClick();
    void btnDetalharClick();

protected:
    enum class Uso { Cadastro, AlteracaoAvancada };
    explicit TelaDuplicata(Uso uso);

    bool Confere() override;
    bool PodeExcluir() override;
    bool Cancelada(); // and says so
    bool TemHistorico(); // likewise
    void GeraDadosBancarios();
    virtual void AvisarAtendimentos();

private:
    void DescreveLista();
    void MontaPagina();
    void MontaPagamento();
    bool Nova() const { return TbPrincipal.state() == DataState::Insert; }
    QString NaTela() const; // how its audit sentences end
    void MostraSituacao();
    bool MudouOValor() const;
    bool MudouParaOBanco() const;
    bool ConfirmaComissao();
    bool AvisaDoBanco();
    void ClienteEscolhido();
    bool SegueOCadastro() const;
    void CompletaRegistro();
    void ConfereSituacao(); // throws Recusa when the row is no longer as the edit found it

    // ---- TelaDuplicataCtrcs.cpp ----
    DataSet &Ctrcs() { return Nova() ? static_cast<DataSet &>(cdsCtrcsDoCliente) : qrItensDuplicata; }
    void MontaCtrcs();
    void MostraCtrcs();
    bool PodeFaturar(); // the bill that was found; says why not
    bool VerificaCtrc();
    // By this bill. False: the user has thought better of it.
    bool MudaCtrcs(const DataSet &ctrc, const std::function<void()> &mudanca);
    void GravaMudanca(const std::function<void()> &mudanca, const Duplicatas::Soma &antes, bool mantemValor,
                      QVariantMap digitado); // of a saved one
    Message::Answer MantemValorDigitado(const Duplicatas::Soma &antes);
    void SegueCtrcs(const Duplicatas::Soma &antes, bool mantemValor);
    void GravaCtrcsDaNova();
    void MostraCtrc(const DataSet &ctrc);

    const Uso m_uso;
    struct // what only counts in this edit
    {
        bool avisouDoBanco = false;
        Money valorMantido{};                 // whatever bills come
        QList<Duplicatas::Chave> retirados{}; // bills taken off a saved invoice
    } m_edicao;
};
