#include "app/BuscaCep.h"

#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "base/rotinas.h"

namespace {

void fill(DataSet &row, const ColunasEndereco &columns, const EnderecoCep &address)
{
    const auto set = [&](const QString &column, const QString &value) {
        if (!column.isEmpty() && !value.isEmpty()) row.set(column, value);
    };
    set(columns.rua, address.rua);
    set(columns.bairro, address.bairro);
    set(columns.cidade, address.cidade);
    set(columns.uf, address.uf);
    set(columns.codigoIbge, address.codigoIbge);
    if (!columns.codUf.isEmpty() && !address.uf.isEmpty()) // an unknown state leaves none
        row.set(columns.codUf,
                Dados->IB_Frelvano.value("select COD_UF from UF where DESCRICAO = :uf", {{"uf", address.uf}}));
}

EnderecoCep addressOf(const QString &cep) // all empty when it isn't known
{
    if (cep.size() != 8) return {};
    try {
        const DataRow found = Dados->IB_Cep.row("select first 1 * from V_CEP(:cep, '', '', '')", {{"cep", cep}});
        const auto text = [&](const char *column) { return found.value(column).toString(); };
        return {text("CIDADE"),         (text("TIPO") + u' ' + text("RUA")).trimmed(), text("BAIRRO"), cep, text("UF"),
                text("COD_CIDADE_IBGE")};
    } catch (const DatabaseError &) {
        return {}; // without the postal codes one types the address
    }
}

} // namespace

void BuscaCep(Edit &cep, const ColunasEndereco &colunas)
{
    // Too narrow for a button: the hint names the key, and the menu has the search.
    cep.mask("99999-999;0")
        .check(CepValido, "CEP inválido")
        .inMenu("Pesquisar CEP")
        .hint("Pesquisar CEP (" + Dados->tbConfig.string("ATALHO_PESQUISA") + u')');
    cep.onExit([&cep, colunas] {
        DataSet *row = cep.dataset();
        if (row && row->isEditing() && cep.isModified() && row->string(colunas.rua).trimmed().isEmpty())
            fill(*row, colunas, addressOf(SoNumeros(cep.text())));
    });
    cep.onSearch([&cep, colunas] {
        if (!cep.dataset() || !cep.dataset()->isEditing()) return;
        const EnderecoCep chosen = AbrePesquisaCep();
        if (!chosen.cep.isEmpty()) cep.setValue(SoNumeros(chosen.cep));
        fill(*cep.dataset(), colunas, chosen);
    });
}

void BuscaIbge(Edit &codigo, Edit &cidade, const ColunasEndereco &colunas)
{
    codigo.readOnly(false).onSearch(cidade.searchHandler()).onExit([&codigo, colunas] {
        DataSet *row = codigo.dataset();
        const auto modified = [row](const QString &column) { return row->isModified(column); };
        if (!row || codigo.isEmpty() // one that was corrected back isn't modified, but its city still is
            || std::ranges::none_of(std::array{codigo.column(), colunas.cidade, colunas.codUf}, modified))
            return;
        const Cidade found = PegaCidadePeloIbge(codigo.text());
        for (const QString &column : {colunas.cidade, colunas.codUf}) row->set(column, {});
        fill(*row, colunas, {found.nome, {}, {}, {}, found.uf, {}});
        if (found.nome.trimmed().isEmpty())
            Message::warning("Cidade não encontrada no banco de dados com o código do IBGE informado");
    });
}

Button &BuscaCidade(Button &botao, Edit &cidade, const ColunasEndereco &colunas)
{
    const auto search = [&cidade, colunas] {
        if (!cidade.dataset() || !cidade.dataset()->isEditing()) return;
        if (const auto chosen = PesquisaCidade()) {
            fill(*cidade.dataset(), colunas, {{}, {}, {}, {}, chosen->uf, chosen->codigoIbge});
            cidade.setValue(chosen->nome);
        }
    };
    cidade.readOnly().onSearch(search);
    botao.action({}, "pesquisar", search).hint("Pesquisar cidade").whileEditing().setFocusPolicy(Qt::ClickFocus);
    return botao;
}
