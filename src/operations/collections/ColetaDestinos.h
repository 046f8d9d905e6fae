// One recipient of a collection with his nota. It is stored, or given up, together with the collection.
#pragma once

#include "operations/collections/ComCliente.h"

Query &DestinosDaColeta(Query &destinos); // of :cod_coleta and :cod_filial

class TfrmColetaDestinos : public TfrmComCliente
{
public:
    // `cliente`: the CNPJ or CPF of who has the goods fetched.
    TfrmColetaDestinos(qint64 coleta, qint64 filial, const QString &cliente = {});
    void edtChaveNfeExit();

    QUERIES(qrTipoMercadoria)
    CONTROLS(Edit, edtChaveNfe, edtNumeroNota, edtModelo, edtSerie, edtCfop)
    CONTROLS(Edit, edtCep, edtLogradouro, edtNumero, edtComplemento, edtBairro, edtCidade, edtUF)
    CONTROLS(DateEdit, edtDataEmissao)
    CONTROLS(MoneyEdit, edtValor, edtPeso, edtVolumes)
    CONTROLS(CodeEdit, edtCodTipomercadoria)
    CONTROLS(LookupBox, edtTipoMercadoria)

protected:
    bool AceitaOutraDeHoje() override;

private:
    void MontaPagina();

    const QString m_cliente;
};
