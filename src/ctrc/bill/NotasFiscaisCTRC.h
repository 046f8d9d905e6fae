// The notas, the shipper's invoices, of the bill of lading that is being edited. They stand and fall with that bill.
#pragma once

#include "app/forms/ModeloCadastro.h"
#include "ctrc/bill/ItensDaCarta.h"

class TDMCTE;
namespace nfe {
struct TNFe;
}

class TfrmNotasFiscaisCTRC : public TFrModeloCadastro
{
public:
    struct Dono
    {
        qint64 numero, filial, cfop;
        QString cnpjRemetente;
        const DataSet &destinatario;
        bool autorizado;        // its CT-e
        Alteracoes &alteracoes; // gets what is changed here, for a correction letter
        TDMCTE &DMCTE;
    };
    explicit TfrmNotasFiscaisCTRC(const Dono &ctrc);

    bool BtGravarClick() override;
    void btnVoltarClick() override;
    void btnImportarPorXMLClick();
    void Importa(const nfe::TNFe &nota);           // and saves it, unless something is missing
    bool DoMesmoTransporte(const nfe::TNFe &nota); // by sender and recipient; else says so, or asks

    CONTROLS(Edit, edtChave, edtNumNota, edtSerie, edtModelo, edtCfop)
    CONTROLS(DateEdit, edtData)
    CONTROLS(MoneyEdit, edtValor, edtPeso, edtVolumes)
    CONTROLS(CheckBox, chkInternacional)
    CONTROLS(Button, btnImportarPorXML, btnImprimir)
    CONTROLS(Label, lblSemChave)

protected:
    void FormShow() override;
    bool Confere() override;

private:
    void Preenche(const nfe::TNFe &nota);
    bool DoMesmoRemetente(const QString &chave); // as the other notas; else says so
    bool ValidaNotaFiscal();
    bool ValidaChave();
    QString OutraNota(const QString &condicao, QVariantMap valores) const;
    bool JaNoCTRC();

    const Dono m_ctrc;
};
