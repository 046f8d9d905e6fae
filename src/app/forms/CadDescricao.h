// A register whose rows are only a code and a description.
#pragma once

#include "app/forms/ModeloCadastro.h"

class TfrmCadDescricao : public TFrModeloCadastro
{
public:
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao)

protected:
    TfrmCadDescricao(const QString &titulo, const QString &tabela, const QString &chave); // FormCreate is the heir's
};
