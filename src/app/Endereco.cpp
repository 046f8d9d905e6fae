#include "app/Endereco.h"

#include "app/BuscaCep.h"
#include "app/DataModulo.h"
#include "app/Listas.h"
#include "ui/window.h"

Endereco::Endereco(Window *janela, const QString &fim)
    : qrUF(Dados->IB_Frelvano, janela), edtCep(janela, "edtCep" + fim), edtLogradouro(janela, "edtLogradouro" + fim),
      edtNumero(janela, "edtNumero" + fim), edtComplemento(janela, "edtComplemento" + fim), edtBairro(janela, "edtBairro" + fim),
      edtCidade(janela, "edtCidade" + fim), edtIbge(janela, "edtIbge" + fim), btnCidade(janela, "btnCidade" + fim),
      edtUF(janela, "edtUF" + fim)
{
}

void Endereco::monta(Page &pagina, const ColunasNaTabela &colunas)
{
    const auto column = [&](const char *name) { return colunas.inicio + QLatin1String(name); };
    const ColunasEndereco filled{.rua = column("LOGRADOURO"), .bairro = column("BAIRRO"), .cidade = column("CIDADE"),
                                 .codUf = colunas.codUf, .codigoIbge = colunas.codigoIbge};
    BuscaCep(edtCep, filled);
    edtUF.lists(Listas::Estados(qrUF), "DESCRICAO");
    const Page::Item city = together(edtCidade.bind(filled.cidade).label("Cidade"), BuscaCidade(btnCidade, edtCidade, filled));
    edtUF.bind(colunas.codUf).label("UF");
    pagina.row(edtCep.bind(column("CEP")).label("CEP"), edtLogradouro.bind(filled.rua).label("Endereço"),
               edtNumero.bind(column("NUMERO")).label("Número"))
        .row(edtComplemento.bind(column("COMPLEMENTO")).label("Complemento"), edtBairro.bind(filled.bairro).label("Bairro"));
    if (colunas.codigoIbge.isEmpty()) pagina.row(city, edtUF);
    else pagina.row(city, edtIbge.bind(colunas.codigoIbge).label("Código IBGE").readOnly(), edtUF);
}
