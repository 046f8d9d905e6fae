// What the registers of drivers and of vehicle owners share: a person with documents, a driving licence and an address.
#pragma once

#include "app/Endereco.h"
#include "app/forms/ModeloCadastro.h"

class TfrmCadHabilitado : public TFrModeloCadastro
{
public:
    QUERIES(qrFilialTrabalho)
    CONTROLS(Edit, edtNome, edtCpf, edtRg, edtInss, edtPai, edtMae, edtCnh, edtCategoria, edtTele1, edtTele2, edtTele3)
    CONTROLS(DateEdit, edtDataNasc, edtEmissaoRg, edtValidade, edtEmissaoCnh, edtPrimeiraCnh)
    CONTROLS(NumberEdit, edtDependentes)
    CONTROLS(LookupBox, edtFilialTrabalho)
    Endereco endereco{this};

protected:
    TfrmCadHabilitado(const QString &tabela, const QString &colunaDaFilial);
    void MontaPagina(std::vector<Page::Item> trabalho); // what stands in the row of the telephones
    bool Confere() override { return TFrModeloCadastro::Confere() && CnhLivre(); }

private:
    bool CnhLivre();
};
