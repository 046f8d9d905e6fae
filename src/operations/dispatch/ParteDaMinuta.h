// The sender or the recipient of a dispatch note: a copy of the customer's data, which the clerk may change.
#pragma once

#include "app/forms/ModeloCadastro.h"
#include "operations/DocumentoDoCliente.h"

class ParteDaMinuta : public Page
{
public:
    // `lado` is how its columns begin: "REMETENTE". Choosing moves `clientes`, which both parties share.
    ParteDaMinuta(TFrModeloCadastro &tela, Query &clientes, const QString &lado, const QString &titulo);

    void edtCnpjExit();
    void PesquisaCliente();
    void Mostra() { edtCnpj.mostra(m_minuta.value(Coluna("CNPJ"))); }
    QVariant Cliente() const { return m_minuta.value("COD_" + m_lado); }
    QVariant Tabela() const { return m_minuta.value(Coluna("COD_TABELA")); }

    QUERIES(qrTabela)
    CONTROLS(DocumentoDoCliente, edtCnpj)
    CONTROLS(Button, btnPesquisa)
    CONTROLS(Edit, edtInscricao, edtNome, edtFone, edtCep, edtEndereco, edtNumero, edtComplemento, edtBairro,
             edtMunicipio, edtUF)
    CONTROLS(LookupBox, edtTabela)

private:
    QString Coluna(const char *nome) const { return m_lado + u'_' + QLatin1String(nome); }
    void CopiaCliente();
    void Copia(const QVariantMap &cliente);

    Query &m_minuta, &m_clientes;
    QString m_lado;
};
