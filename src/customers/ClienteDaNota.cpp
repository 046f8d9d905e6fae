#include "customers/ClienteDaNota.h"

#include "base/rotinas.h"
#include "customers/CadCliente.h"
#include "customers/RegrasNegocio.h"

namespace {

void preenche(Query &linha, const QString &coluna, const QString &texto)
{
    if (!texto.isEmpty()) linha.set(coluna, texto.left(linha.column(coluna).size));
}

// Some issuers write it with the zero of a long-distance call, or with the country's code.
QString telefone(const QString &daNota)
{
    QString digitos = SoNumeros(daNota);
    while (digitos.startsWith(u'0')) digitos.remove(0, 1);
    return digitos.size() > 11 && digitos.startsWith(u"55") ? digitos.mid(2) : digitos;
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

Registro CadastraClienteNFe(const ClienteDaNota &cliente, bool comRegime)
{
    TfrmCadCliente tela;
    if (!tela.BtInserir.isEnabled()) {
        Message::warning("Falta o cadastro de " + cliente.razaoSocial
                         + ", e você não tem acesso\r\n"
                           "a \"Novo\" em \"Cadastro de Clientes\".");
        return {};
    }
    return UsaTela(tela, UsoDaTela::Novo, {}, [&](TFrModeloCadastro &) {
        Query &linha = tela.TbPrincipal;
        tela.edtCnpj.setValue(cliente.documento);
        if (!tela.edtCnpjExit()) return tela.BtCancelarClick();
        preenche(linha, "RAZAOSOCIAL", cliente.razaoSocial);
        preenche(linha, "NOMEFANTASIA", cliente.nomeFantasia);
        preenche(linha, "INSCRICAO", cliente.inscricao);
        preenche(linha, "TELEFONE1", telefone(cliente.telefone));
        for (const char *endereco : {"ENDERECO_ENTREGA_", "ENDERECO_COBRANCA_"})
            preencheEndereco(linha, endereco, cliente);
        for (Query *estados : {&tela.qrUF_Transporte, &tela.qrUF_Cobranca})
            estados->locate("COD_UF_IBGE", cliente.codigoIbge.left(2).toInt());
        if (comRegime && TfrmRegrasNegocio::AvisaFaltaDeRegime(linha)) tela.edtRegime.focus();
        else tela.BtGravarClick();
    });
}
