// The notas, the shipper's invoices, of the bill of lading that is being edited. They stand and fall with that bill.
#pragma once

#include "app/forms/ModeloCadastro.h"
#include "ctrc/bill/ItensDaCarta.h"

class TDMCTE;
namespace nfe {
struct TNFe;
}

// Asks whether the loaded NF-e is to be taken though it doesn't count: by its own file, or by a cancellation that the
// authority has handed out since.
bool ConfirmaValidade(TDMCTE &DMCTE);

class TfrmNotasFiscaisCTRC : public TFrModeloCadastro
{
public:
    struct Dono
    {
        qint64 numero, filial, cfop;
        QString cnpjRemetente;
        bool contribuinte;      // the sender: he has a state registration
        bool autorizado;        // its CT-e
        Alteracoes &alteracoes; // gets what is changed here, for a correction letter
        TDMCTE &DMCTE;
        std::function<bool(const nfe::TNFe &nota)> aceita; // asks where an NF-e says otherwise than the bill
        std::function<void(const QString &chave)> segue;   // once that is saved: it may only have been looked at
    };
    explicit TfrmNotasFiscaisCTRC(const Dono &ctrc);

    bool BtGravarClick() override;
    void btnVoltarClick() override;
    void btnImportarPorXMLClick();
    void Preenche(const nfe::TNFe &nota); // the row that is being edited
    bool DoMesmoRemetente(const QString &chave); // as the other notas; else says so
    static bool DeOutroEmissor(const QString &chave, const QString &cnpjRemetente);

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
    bool ValidaNotaFiscal();
    bool ValidaChave();
    bool DispensaNota() const;
    QString OutraNota(const QString &condicao, QVariantMap valores) const;
    bool JaNoCTRC();

    const Dono m_ctrc;
    QString m_doArquivo; // the key of the NF-e that was taken last
};
