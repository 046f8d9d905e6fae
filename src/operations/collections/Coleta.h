// The body of the two collection windows: the list, the number, the customer and his address, saving and printing.
// Each window adds its cargo and lays the fields out.
#pragma once

#include "operations/collections/ComCliente.h"

class TfrmColeta : public TfrmComCliente
{
public:
    void BtEditarClick() override;
    bool BtGravarClick() override;
    void BtCancelarClick() override;
    bool BtExcluirClick() override;
    void btnVoltarClick() override;
    void AtualizaTela() override;
    void edtFiltroChange();
    void btnImprimirClick();

    QUERIES(qrUsuario, qrStatusColeta, qrStatusFiltro, qrCFOP)
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(DateEdit, edtData)
    CONTROLS(TimeEdit, edtHora, edtAbre, edtInicioAlmoco, edtFimAlmoco, edtFecha)
    CONTROLS(LookupBox, edtFiltro, edtUsuario, edtStatus, edtCfop)
    CONTROLS(Edit, edtSolicitante, edtCep, edtLogradouro, edtNumero, edtComplemento, edtBairro, edtCidade)
    CONTROLS(Memo, edtObs)
    CONTROLS(Button, btnEditarCliente, btnImprimir)

protected:
    TfrmColeta();

    void RecebeCliente(Por por) override;

    bool Confere() final;
    virtual bool CamposPreenchidos() = 0;                                          // says itself what is wrong
    bool Exige(const char *parametro, Control &campo, const QString &aviso) const; // where the parameters ask for it
    bool ExigeObs();

    bool SemNumero() const; // it is new, and the number that it shows is only proposed
    bool Numera();          // such a one gets its number for good, if its date is accepted

private:
    void MontaLista();
    void MontaPagina();
    void Prepara(DataSet &coleta);
    void Imprime();
    bool ConfirmaAdiamento();
    QString Referente() const;
};
