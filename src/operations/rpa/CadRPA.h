// The receipt of a payment to a self-employed driver. Its items are kept in memory and stored with it.
#pragma once

#include "app/forms/ModeloCadastro.h"
#include "app/forms/TelaComum.h"
#include "data/memorytable.h"
#include "operations/rpa/Retencao.h"

// What another clerk has written of the same work: COD_RPA, COD_FILIAL, NOME. Empty: nothing. `rpa` is a row of RPA.
DataRow ReciboDeColega(const QVariantMap &rpa);

class TfrmCadRPA : public TFrModeloCadastro
{
public:
    TfrmCadRPA();
    void AtualizaTela() override;
    void btnEditar2Click() override;
    bool BtGravarClick() override;

    QUERIES(qrRpaItens, qrMotorista, qrVeiculo1, qrVeiculo2, qrProprietario)
    MemoryTable cdsItens;
    CONTROLS(NumberEdit, edtCodigo, edtDependentes)
    CONTROLS(Edit, edtDescricao, edtCnh, edtCpf, edtTipo1, edtCategoria1, edtTipo2, edtCategoria2)
    CONTROLS(Edit, edtProprietario, edtInssProprietario, edtCpfProprietario)
    CONTROLS(DateEdit, edtReferenciaInicio, edtReferenciaFim, edtDataNasc)
    CONTROLS(LookupBox, edtMotorista, edtPlaca1, edtPlaca2)
    CONTROLS(MoneyEdit, edtCapacidade1, edtCapacidade2)
    CONTROLS(MoneyEdit, edtValor, edtSesSenat, edtInss, edtBaseIrpf, edtIrpf, edtLiquido)
    CONTROLS(Memo, mmoObs)
    CONTROLS(Grid, grdItens)
    CONTROLS(Button, btnPesquisaMotorista, btnPesquisaVeiculo1, btnPesquisaVeiculo2, btnCalcular)
    CONTROLS(Button, btnInsereItemRpa, btnApagaItemRpa, btnImprimir)
    CONTROLS(Pages, pgcDetalhes)
    CONTROLS(Page, tabVeiculos, tabItens)

protected:
    bool Confere() override;
    QString AvisoDaExclusao() const override;

private:
    void PreparaItens();
    void MontaPagina();
    bool AceitaReferencia();
    bool AceitaIgual();
    QString AvisaContabilidade() const; // that a month's receipts are others now; empty: nobody has them yet
    void SugereVeiculosMotorista();
    bool EscolheVeiculo() const; // now, and not when it was stored
    QVariant DonoDoVeiculo() const;
    bool PerguntaDono();
    void SegueDonoCorrigido();
    void MostraProprietario();
    void CalculaImpostoRpa();
    void CalculaValorReceber();
    void EditaItem(bool novo);
    void ApagaItem();
    void AtualizaItensRpa();
    void GravaItens();
    void Imprime();

    // What is withheld hangs on these. The dependants are the owner's.
    struct Servico
    {
        Money valor;
        QDate dia; // whose tax table holds
        qint64 dependentes = 0;
        bool operator==(const Servico &) const = default;
    };
    Servico ServicoDoRecibo() const;
    static Retencao DescontosDevidos(const Servico &servico);
    void LembraCalculo();
    bool DescontosDeOutroServico() const;
    bool DescontosDigitados() const;
    void SegueDependentes();
    bool AcertaDescontos();
    Servico m_calculado; // when it was stored or calculated last
    QList<Money> m_descontos;
    Proposal m_veiculo{edtPlaca1}, m_reboque{edtPlaca2}; // the driver's
    struct
    {
        QVariant placa, cpf; // of a vehicle that was sold since, and about which was asked
    } m_donoDaEpoca;
};

// Edits the current item of a receipt.
class TfrmItemRPA : public TfrmTelaComum
{
public:
    explicit TfrmItemRPA(DataSet &item);
    void BtGravarClick() override;

    CONTROLS(Edit, edtDescricao, edtObs)
    CONTROLS(MoneyEdit, edtValor)
};
