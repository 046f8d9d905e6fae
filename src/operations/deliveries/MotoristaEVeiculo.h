// Who takes the goods out, with whom and in what: two rows of fields for CPF_MOTORISTA, AJUDANTE and PLACA_VEICULO.
#pragma once

#include "app/forms/ModeloCadastro.h"

class MotoristaEVeiculo : public Page
{
public:
    explicit MotoristaEVeiculo(TFrModeloCadastro &tela);

    // The one that this driver mostly has. Another that was chosen stays when a wrong driver is put right.
    void PropoeVeiculo(const std::function<QVariant()> &dele);
    void EsqueceProposto() { m_proposto = edtPlaca.value(); } // a record is shown: nobody has chosen there yet

    QUERIES(qrMotorista, qrVeiculo)
    CONTROLS(LookupBox, edtMotorista, edtPlaca)
    CONTROLS(Edit, edtCpf, edtValidadeCnh, edtFone, edtAjudante, edtCapacidade, edtCategoria)

private:
    QVariant m_proposto;
};
