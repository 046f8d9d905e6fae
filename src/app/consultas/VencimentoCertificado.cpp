// Warns that the branch will soon be without a certificate, and then without CT-es.
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/TelaComum.h"
#include "base/clock.h"

class TfrmVenciemntoCertificadoDigital : public TfrmTelaComum
{
public:
    TfrmVenciemntoCertificadoDigital()
    {
        const qint64 days = Clock::today().daysTo(Dados->qrFilial.date("CTE_VENCIMENTO_CERTIFICADO"));
        Titulo("Atenção");
        Conteudo
            .row(lblAviso.says("O certificado digital para a emissão de CT-e\n"
                               "(Conhecimento de Transporte Eletrônico)\n"
                               "está vencendo!\n\nApós o vencimento não será mais possível\n"
                               "transmitir CT-e para a Receita Federal."))
            .row(lblDias.alarming().says(QStringLiteral("Faltam apenas %1 dias para o vencimento").arg(days)))
            .row(lblRemedio.says("Peça o novo à certificadora e, em cada computador,\n"
                                 "escolha o arquivo dele (.pfx) em Cadastro, Filiais."));
        BtGravar.setText("Ok, entendi");
        BtCancelar.hide();
        FormCreate();
    }

    CONTROLS(Label, lblAviso, lblDias, lblRemedio)
};
REGISTER_FORM(TfrmVenciemntoCertificadoDigital);

bool VerificaVencimentoCertificado()
{
    const auto expires = [] {
        const QDate expiry = Dados->qrFilial.date("CTE_VENCIMENTO_CERTIFICADO");
        return expiry.isValid() && Clock::today().daysTo(expiry) < 10;
    };
    if (expires()) RelerTabela(Dados->qrFilial, "COD_FILIAL"); // another station may have the new one by now
    if (!expires()) return false;
    TfrmVenciemntoCertificadoDigital().exec();
    return true;
}
