// Takes in the return files of all agreements, and tells what they did.
#pragma once

#include "app/forms/TelaComum.h"
#include "data/memorytable.h"
#include "finance/bank/Retorno.h"
#include "ui/longrun.h"

class TfrmProcessaRetorno : public TfrmTelaComum
{
public:
    TfrmProcessaRetorno();
    void BtGravarClick() override;
    void btnImprimirClick();

    MemoryTable cdsResumoRetorno, cdsErros; // of the agreement at hand
    CONTROLS(ProgressBar, BarraProgresso, BarraProgressoArquivos)
    CONTROLS(Label, lblInf)
    CONTROLS(Button, btnImprimir, btnParar)

private:
    void ComecaListas();
    void LeArquivoRetorno(const DataRow &convenio);
    void LeArquivo(const DataRow &convenio, const QString &arquivo);
    void Anota(const Retorno::Resultado &resultado, const QString &arquivo = {});
    void GuardaListas();
    void MostraListas();

    QMap<QString, QString> m_naoLidos; // files, and why: agreements may share a folder, and one of them reads each
    QString m_arquivoDoResumo, m_arquivoDosErros;
    bool m_guardadas = true; // those files have all that the lists have
    struct
    {
        int arquivos = 0, baixas = 0, erros = 0;
        bool parado = false;
    } m_feito;
};
