// Takes the ICMS off the bills of a period, in all branches: their whole freight becomes exempt.
#include "app/FormRegistry.h"
#include "app/forms/Filtros.h"
#include "app/forms/TelaComum.h"

namespace {

class TfrmAjustaCte : public TfrmTelaComum
{
public:
    TfrmAjustaCte()
    {
        Titulo("Ajusta CTe");
        Conteudo.row(edtInicio.label("Início").required("Informe o início do período"),
                     edtDatafim.label("Fim").required("Informe o fim do período")
                         .rule([this] { return DatasEmOrdem(edtInicio, edtDatafim); }))
            .row(lblNota.says("Zerar Base de Cálculo,\nAlíquota, \nValor ICMS\nValor Isento = Valor Pagar"));
        FormCreate();
    }

    void BtGravarClick() override
    {
        if (!Conteudo.accepts()) return;
        const QString destes = " where DATA_EMISSAO between :inicio and :fim and CANCELADO <> 'T' "
                               "and VALOR_ISENTO is distinct from VALOR_TOTAL";
        const QVariantMap periodo{{"inicio", edtInicio.date()}, {"fim", edtDatafim.date()}};
        if (!ConfirmaDeclarados(Dados->IB_Frelvano.row(
                "select count(*) as QUANTOS, sum(VALOR_ICMS) as ICMS from CTRC" + destes
                    + " and VALOR_ICMS > 0 and PROTOCOLO_TRANSMISSAO > ''", periodo)))
            return;
        const qint64 ajustados = Dados->script.executeCounting(
            "update CTRC set BASE_CALCULO = 0, ALIQUOTA = 0, VALOR_ICMS = 0, VALOR_ISENTO = VALOR_TOTAL" + destes,
            periodo);
        Message::warning(ajustados == 0 ? "Nenhum CTRC deste período tem o que ajustar"
                                        : QStringLiteral("Ajustado com sucesso\r\nCTRC: %1").arg(ajustados));
    }

    CONTROLS(DateEdit, edtInicio, edtDatafim)
    CONTROLS(Label, lblNota)

private:
    // The tax authority has their tax, and books and SPED file would no longer have it.
    static bool ConfirmaDeclarados(const DataRow &ctes)
    {
        const QString pergunta = "Este período tem %1 CT-e já autorizado(s) com ICMS, no total de %2.\r\n"
                                 "Ele sairá dos livros e do SPED, mas continua declarado na SEFAZ.\r\n\r\n"
                                 "Deseja continuar?";
        return ctes["QUANTOS"].toInt() == 0
               || Message::confirm(pergunta.arg(ctes["QUANTOS"].toString(), ctes["ICMS"].value<Money>().toText()),
                                   Message::Answer::No);
    }
};

} // namespace

REGISTER_FORM(TfrmAjustaCte);
