// Who owes what: the reports on invoices. Its second page hands a list of invoices over to a bank.
#pragma once

#include "app/forms/ModeloRelatorio.h"
#include "data/memorytable.h"
#include "finance/invoices/Duplicata.h"
#include "ui/keyedit.h"

class TfrmRelatDuplicata : public TfrmModeloRelatorio
{
public:
    TfrmRelatDuplicata();
    void BtGravarClick() override;

    CONTROLS(Pages, Paginas)
    Page tabRelatorio{this, "tabRelatorio"}, tabSelecionar{this, "tabSelecionar"};

    // ---- "Relatório" ----
    enum Tipo { Simples, DetalharCtrcs, CompletoParaExcel, SomenteCtrcs, ClienteComDuplicatas };
    QUERIES(qrCliente, qrTipoCobranca, qrConvenio, qrUsuario, qrVendedor, qrLocalPagamento, qrFormaPagamento)
    CONTROLS(DateEdit, edtEmissaoInicio, edtEmissaoFim, edtPagamentoInicio, edtPagamentoFim, edtVencimentoInicio)
    CONTROLS(DateEdit, edtVencimentoFim, edtCancelamentoInicio, edtCancelamentoFim, edtCtrcInicio, edtCtrcFim)
    CONTROLS(NumberEdit, edtNumeroInicio, edtNumeroFim)
    CONTROLS(DocumentEdit, edtCnpj)
    CONTROLS(LookupBox, edtCliente, edtTipoCobranca, edtConvenio, edtUsuario, edtVendedor, edtLocalPagamento,
             edtFormaPagamento)
    CONTROLS(Edit, edtCodCidade, edtCidade)
    CONTROLS(Button, btnPesquisaCidade)
    CONTROLS(ComboBox, cbxCidade, cbxEnviadas, cbxCobranca, cbxCanceladas, cbxPagas)
    CONTROLS(CheckBox, cbxComDesconto)
    CONTROLS(RadioGroup, rdgTipo)

    // ---- "Selecionar": RelatDuplicataSelecao.cpp ----
    QUERIES(qrConvenioCobranca)
    MemoryTable cdsNumeracao{{.name = "NumDuplicata", .type = Column::Type::Integer},
                             {.name = "Filial", .type = Column::Type::Integer},
                             {.name = "RazaoSocial", .size = 80},
                             {.name = "Convenio", .size = 80},
                             {.name = "Forma", .size = 80},
                             {.name = "valor", .type = Column::Type::Money, .displayFormat = "#,0.00"}};
    CONTROLS(LookupBox, edtConvenioCobranca)
    CONTROLS(Edit, edtCarteira)
    CONTROLS(RadioGroup, rdgEnvio)
    CONTROLS(NumberEdit, edtNumDuplicata, edtIntervaloInicio, edtIntervaloFim)
    CONTROLS(CheckBox, cbxSomenteNaoPagas)
    CONTROLS(Button, btnInserirDuplciata, btnIntervalo, btnExcluirDuplicata, btnLimpar)
    CONTROLS(Grid, grdSelecionadas)
    CONTROLS(Label, lblTotal)

protected:
    bool Confere() override;
    Listagem Escolhida() override;
    bool FormCloseQuery() override;

private:
    void MontaRelatorio();
    void MontaFiltros();
    static QString MontaSqlSelect(); // the invoices, one row each

    void MontaSelecao();
    bool TemConvenio();                              // asks for it
    DataRow Lida(Duplicatas::Chave duplicata) const; // empty when it is not to be offered
    bool Listada(Duplicatas::Chave duplicata);
    void IncluiUma();
    void IncluiIntervalo();
    void ReleSelecionadas();
    void AtualizaTotalSelecionadas();
    void ImprimiSelecionadas();
    bool DaCooperativa() const;
    void MostraSelecionadas(const QList<Duplicatas::Chave> &duplicatas);

    QByteArray m_selecaoLida;
};
