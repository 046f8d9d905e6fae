// The customer window's two buttons that lead to the federal revenue.
#include "app/RotinasSistema.h"
#include "base/rotinas.h"
#include "base/settings.h"
#include "customers/CadCliente.h"
#include "customers/consulta/Consulta_Dados_Cadastrais.h"

#include <QClipboard>

void TfrmCadCliente::PreencheDadosCadastrais()
{
    const std::optional<DadosCadastrais> dados = Editando() ? Realizar_Consulta(TbPrincipal) : std::nullopt;
    if (!dados) return;
    const QString &situacao = dados->Situacao_Cadastral;
    if (!situacao.isEmpty() && situacao != edtStatus.text() && !qrStatus.locate("DESCRICAO", situacao))
        Message::warning("Esta situação cadastral " + situacao + " na Receita Federal não está cadastrada no sistema");
    TbPrincipal.set("RAZAOSOCIAL", dados->Razaosocial);
    TbPrincipal.set("NOMEFANTASIA", dados->Nomefantasia);
    TbPrincipal.set("INSCRICAO", dados->IE);
    TbPrincipal.set("COD_CNAE", qrCnae.locate("COD_CNAE", dados->Cnae) ? dados->Cnae : QString());

    const QVariant uf =
        Dados->IB_Frelvano.value("select COD_UF from UF where DESCRICAO = :uf", {{"uf", dados->Endereco_Uf}});
    const std::pair<const char *, QVariant> endereco[] = {{"CEP", dados->Endereco_Cep},
                                                          {"LOGRADOURO", dados->Endereco_Logradouro},
                                                          {"NUMERO", dados->Endereco_Numero},
                                                          {"COMPLEMENTO", dados->Endereco_Complemento},
                                                          {"BAIRRO", dados->Endereco_Bairro},
                                                          {"CIDADE", dados->Endereco_Cidade},
                                                          {"CIDADE_IBGE", dados->Endereco_Cidade_Cod_Ibge},
                                                          {"COD_UF", uf}};
    const auto preenche = [&](const QString &inicio) {
        for (const auto &[coluna, valor] : endereco) TbPrincipal.set(inicio + coluna, valor);
    };
    preenche("ENDERECO_ENTREGA_");
    if (!pnlEnderecoCobranca.isEnabled()) return; // not this user's to change
    if (TbPrincipal.state() == DataState::Insert
        || Message::confirm("Os endereços de cobrança e entrega são iguais?", Message::Answer::No))
        preenche("ENDERECO_COBRANCA_");
}

// The user pastes the document there and reads the regime.
void TfrmCadCliente::ConsultaRegime()
{
    QApplication::clipboard()->setText(SoNumeros(edtCnpj.text()));
    AbrirArquivo(Settings::text("consulta.simples", "https://www8.receita.fazenda.gov.br")
                 + "/SIMPLESNACIONAL/aplicacoes.aspx?id=21");
}
