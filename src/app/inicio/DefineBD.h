// Where the databases are: writes Ini.conf and tries it.
#pragma once

#include "app/forms/TelaComum.h"

class TFrDefineBD : public TfrmTelaComum
{
public:
    // `motivo`: why it opened by itself, shown above the fields.
    explicit TFrDefineBD(const QString &motivo = {});
    void BtGravarClick() override;

    CONTROLS(Label, lblMotivo, lblNota)
    CONTROLS(ComboBox, cbConexao)
    CONTROLS(Edit, edServidor, edtPorta, edCaminho, edtBaseCeps)
    CONTROLS(Button, btnCaminho, btnBaseCeps, BitBtn2)

private:
    void cbConexaoChange();
    void escolheArquivo(Edit &campo, const QString &titulo, const QString &filtro);

    QString m_protocolo = QStringLiteral("-1"); // kept as it was read
};
