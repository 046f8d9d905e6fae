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
    void GeraDadosBancarios();
    virtual void AvisarAtendimentos();

private:
    void DescreveLista();
    void MontaPagina();
    void MontaPagamento();
    bool Nova() const { return TbPrincipal.state() == DataState::Insert; }
    QString NaTela() const; // how its audit sentences end
    void MostraSituacao();
    void ClienteEscolhido();
    void CompletaRegistro();
    void ConfereSituacao(); // throws Recusa when the row is no longer as the edit found it

    // ---- TelaDuplicataCtrcs.cpp ----
    DataSet &Ctrcs() { return Nova() ? static_cast<DataSet &>(cdsCtrcsDoCliente) : qrItensDuplicata; }
    void MontaCtrcs();
    void MostraCtrcs();
    bool PodeFaturar(); // the bill that was found; says why not
    bool VerificaCtrc();
    void MudaCtrcs(const std::function<void()> &mudanca);
    void SegueCtrcs(Money descontoAnterior);
    void GravaCtrcsDaNova();
    void MostraCtrc(const DataSet &ctrc);

    const Uso m_uso;
};
