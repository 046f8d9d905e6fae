// Changes saved invoices without the guards of the register: also cancelled ones, and those that the bank has.
#include "app/FormRegistry.h"
#include "finance/invoices/cadastro/TelaDuplicata.h"

class TfrmDuplicataAlteracaoAvancada : public TelaDuplicata
{
public:
    TfrmDuplicataAlteracaoAvancada() : TelaDuplicata(Uso::AlteracaoAvancada)
    {
        Titulo("Duplicatas - Alteração Avançada");
        TbPrincipal.orderedBy("COD_DUPLICATA", "Duplicata")
            .orderedBy("CNPJ", "CNPJ")
            .orderedBy("NOME_CLIENTE", "Cliente")
            .orderedBy("VALOR", "Valor")
            .orderedBy("DATA_VENCIMENTO", "Vencimento")
            .orderedBy("DATA_EMISSAO", "Emissão")
            .orderedBy("DATA_PAGAMENTO", "Pagamento")
            .orderedBy("VALOR_PAGO", "Valor Pago")
            .orderedBy("CANCELADO", "Cancelada")
            .orderedBy("COD_CONVENIO_COBRANCA", "Convênio")
            .orderedBy("SEU_NUMERO", "Seu Nº");
        edtValor.readOnly(); // it follows the bills
        edtConvenio.readOnly();
        BtInserir.hide();
        FormCreate();
    }

    void BtInserirClick() override {}
};
REGISTER_FORM(TfrmDuplicataAlteracaoAvancada);
