#include "app/Endereco.h"

#include "app/DataModulo.h"
#include "app/Listas.h"
#include "base/municipalities.h"
#include "ui/window.h"

Endereco::Endereco(Window *janela, const QString &fim)
    : qrUF(Dados->IB_Frelvano, janela), edtCep(janela, "edtCep" + fim), edtLogradouro(janela, "edtLogradouro" + fim),
      edtNumero(janela, "edtNumero" + fim), edtComplemento(janela, "edtComplemento" + fim),
      edtBairro(janela, "edtBairro" + fim), edtCidade(janela, "edtCidade" + fim), edtIbge(janela, "edtIbge" + fim),
      btnCidade(janela, "btnCidade" + fim), edtUF(janela, "edtUF" + fim)
{
}

void Endereco::liga(const ColunasNaTabela &tabela)
{
    const auto column = [&](const char *name) { return tabela.inicio + QLatin1String(name); };
    colunas = {.rua = column("LOGRADOURO"),
               .bairro = column("BAIRRO"),
               .cidade = column("CIDADE"),
               .codUf = tabela.codUf,
               .codigoIbge = tabela.codigoIbge};
    BuscaCep(edtCep.bind(column("CEP")).label("CEP"), colunas);
    edtLogradouro.bind(colunas.rua).label("Endereço");
    edtNumero.bind(column("NUMERO")).label("Número");
    edtComplemento.bind(column("COMPLEMENTO")).label("Complemento");
    edtBairro.bind(colunas.bairro).label("Bairro");
    BuscaCidade(btnCidade, edtCidade.bind(colunas.cidade).label("Cidade"), colunas);
    edtCidade.rule([this] { // tax files and documents go by the town
        const Municipality *town = Municipality::byCode(edtIbge.value().toInt());
        return !town || edtUF.isEmpty() || town->uf == edtUF.text()
               || !edtUF.dataset()->isModified(colunas.codUf) // it was so before
               || edtCidade.refuse(town->name + " é de " + town->uf + ".\r\nEscolha a cidade: o estado vem com ela");
    });
    edtIbge.bind(colunas.codigoIbge).label("Código IBGE").readOnly();
    edtUF.lists(Listas::Estados(qrUF), "DESCRICAO").bind(colunas.codUf).label("UF");
}

void Endereco::monta(Page &pagina, const ColunasNaTabela &tabela)
{
    liga(tabela);
    pagina.row(edtCep, edtLogradouro, edtNumero.columns(2), edtComplemento.columns(3));
    if (tabela.codigoIbge.isEmpty()) pagina.row(edtBairro, Cidade(), edtUF.columns(2));
    else pagina.row(edtBairro, Cidade(), edtIbge, edtUF.columns(2));
}
