#include "customers/ClienteDaNota.h"

#include "customers/CadCliente.h"

namespace {

void preenche(Query &linha, const QString &coluna, const QString &texto)
{
    if (!texto.isEmpty()) linha.set(coluna, texto.left(linha.column(coluna).size));
}

void preencheEndereco(Query &linha, const QString &inicio, const ClienteDaNota &cliente)
{
    // "KM 12 GALPAO 3 MODULO B" is no number: it goes before the complement, whole.
    const bool cabe = cliente.numero.size() <= linha.column(inicio + "NUMERO").size;
    preenche(linha, inicio + "LOGRADOURO", cliente.logradouro);
    preenche(linha, inicio + "NUMERO", cabe ? cliente.numero : QStringLiteral("S/N"));
    preenche(linha, inicio + "COMPLEMENTO",
             cabe ? cliente.complemento : (cliente.numero + u' ' + cliente.complemento).trimmed());
    preenche(linha, inicio + "BAIRRO", cliente.bairro);
    preenche(linha, inicio + "CIDADE", cliente.cidade);
    linha.set(inicio + "CIDADE_IBGE", cliente.codigoIbge);
    if (cliente.cep.toInt() > 0) linha.set(inicio + "CEP", cliente.cep.rightJustified(8, u'0'));
}

} // namespace

Registro CadastraClienteNFe(const ClienteDaNota &cliente)
{
    return NovoRegistro<TfrmCadCliente>([&](TfrmCadCliente &tela) {
        Query &linha = tela.TbPrincipal;
        tela.edtCnpj.setValue(cliente.documento);
        if (!tela.edtCnpjExit()) return tela.BtCancelarClick();
        preenche(linha, "RAZAOSOCIAL", cliente.razaoSocial);
        preenche(linha, "NOMEFANTASIA", cliente.nomeFantasia);
        preenche(linha, "INSCRICAO", cliente.inscricao);
        preenche(linha, "TELEFONE1", cliente.telefone);
        for (const char *inicio : {"ENDERECO_ENTREGA_", "ENDERECO_COBRANCA_"}) preencheEndereco(linha, inicio, cliente);
        for (Query *estados : {&tela.qrUF_Transporte, &tela.qrUF_Cobranca})
            estados->locate("COD_UF_IBGE", cliente.codigoIbge.left(2).toInt());
        tela.BtGravarClick(); // what it objects to is completed in the window, which then opens
    });
}
