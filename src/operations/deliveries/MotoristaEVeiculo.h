// Who takes the goods out, with whom and in what: two rows of fields for CPF_MOTORISTA, AJUDANTE and PLACA_VEICULO.
#pragma once

#include "app/forms/ModeloCadastro.h"

class MotoristaEVeiculo : public Page
{
public:
    explicit MotoristaEVeiculo(TFrModeloCadastro &tela);

    QUERIES(qrMotorista, qrVeiculo)
    CONTROLS(LookupBox, edtMotorista, edtPlaca)
    CONTROLS(Edit, edtCpf, edtValidadeCnh, edtFone, edtAjudante, edtCapacidade, edtCategoria)
};
