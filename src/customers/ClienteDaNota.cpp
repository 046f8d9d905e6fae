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

const QString daEntrega = QStringLiteral("ENDERECO_ENTREGA_"), daCobranca = QStringLiteral("ENDERECO_COBRANCA_");

void preencheEnderecos(TfrmCadCliente &tela, const QStringList &quais, const ClienteDaNota &cliente)
{
    for (const QString &inicio : quais) {
        preencheEndereco(tela.TbPrincipal, inicio, cliente);
        (inicio == daEntrega ? tela.qrUF_Transporte : tela.qrUF_Cobranca)
            .locate("COD_UF_IBGE", cliente.codigoIbge.left(2).toInt());
    }
}

// The nota tells of the farm. Who he is to the carrier, and where he is billed, is as before.
void preencheComoDasOutras(Query &linha, const DataRow &fazendaDe)
{
    if (fazendaDe.isEmpty()) return;
    for (const Column &coluna : linha.columns())
        if (coluna.name.startsWith(daCobranca)) linha.set(coluna.name, fazendaDe[coluna.name]);
    for (const char *coluna : {"COD_STATUS", "COD_TABELA", "COD_GRUPO_FATURAMENTO", "CODIGO_REGIME_TRIBUTACAO",
                               "CPF_VENDEDOR", "PERCENTUAL_COMISSAO", "EMAIL", "EMAIL_PARA_CTE"})
        linha.set(coluna, fazendaDe[coluna]);
}

} // namespace

Registro CadastraClienteNFe(const ClienteDaNota &cliente, bool comRegime, const DataRow &fazendaDe)
{
    TfrmCadCliente tela;
    tela.Cliente_Corporativo = !fazendaDe.isEmpty(); // one of several with his document
    if (!tela.BtInserir.isEnabled()) {
        Message::warning("Falta o cadastro de " + cliente.razaoSocial + ", e você não tem acesso\r\n"
                         "a \"Novo\" em \"Cadastro de clientes\".");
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
        preencheEnderecos(tela, {daEntrega, daCobranca}, cliente);
        preencheComoDasOutras(linha, fazendaDe);
        if (comRegime && TfrmRegrasNegocio::AvisaFaltaDeRegime(linha)) tela.edtRegime.focus();
        else tela.BtGravarClick();
    });
}

bool MudaEnderecoNFe(const QVariant &codCliente, const ClienteDaNota &cliente)
{
    TfrmCadCliente tela;
    if (!tela.btnEditar2.isEnabled()) {
        Message::warning("Você não tem acesso a \"Editar\" em \"Cadastro de clientes\".");
        return false;
    }
    return UsaTela(tela, UsoDaTela::Altera, {{"COD_CLIENTE", codCliente}}, [&](TFrModeloCadastro &) {
               Query &linha = tela.TbPrincipal;
               constexpr const char *partes[] = {"LOGRADOURO", "NUMERO", "COMPLEMENTO", "BAIRRO", "CEP"};
               const bool umSo = std::ranges::all_of(partes, [&linha](const char *parte) {
                   return linha.string(daEntrega + parte).trimmed() == linha.string(daCobranca + parte).trimmed();
               });
               const QStringList quais = umSo ? QStringList{daEntrega, daCobranca} : QStringList{daEntrega};
               for (const QString &inicio : quais)
                   for (const char *parte : partes) linha.set(inicio + parte, {}); // a house has no flat's number
               preencheEnderecos(tela, quais, cliente);
               tela.BtGravarClick();
           }).gravado();
}
