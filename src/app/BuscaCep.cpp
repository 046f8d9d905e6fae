#include "app/BuscaCep.h"

#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "base/municipalities.h"
#include "base/rotinas.h"
#include "base/validator.h"
#include "data/format.h"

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
        return {text("CIDADE"), (text("TIPO") + u' ' + text("RUA")).trimmed(), text("BAIRRO"), cep,
                text("UF"), text("COD_CIDADE_IBGE")};
    } catch (const DatabaseError &) {
        return {}; // without the postal codes one types the address
    }
}

QStringList all(const ColunasEndereco &columns)
{
    QStringList names{columns.rua, columns.bairro, columns.cidade, columns.uf, columns.codUf, columns.codigoIbge};
    names.removeAll({});
    return names;
}

void clear(DataSet &row, const ColunasEndereco &columns)
{
    for (const QString &column : all(columns)) row.set(column, {});
}

bool same(const QString &one, const QString &other)
{
    return Format::folded(one.trimmed()) == Format::folded(other.trimmed());
}

// What a code gave goes with it. What somebody typed stays.
void forget(DataSet &row, const ColunasEndereco &columns, const QString &cep)
{
    const EnderecoCep given = addressOf(cep);
    if (!given.cidade.isEmpty() && same(row.string(columns.cidade), given.cidade)
        && same(row.string(columns.rua), given.rua))
        clear(row, columns);
}

// Who lives abroad has the postal code of the customs through which his goods go.
bool isAbroad(const DataSet &row, const ColunasEndereco &columns)
{
    return !columns.codigoIbge.isEmpty() && row.string(columns.codigoIbge).toInt() == Municipality::abroad;
}

// Tax documents with the town of one code and the street of another would go by the wrong state.
bool replaces(const EnderecoCep &address, const QString &city)
{
    return !address.cidade.isEmpty() && !city.isEmpty() && !same(address.cidade, city)
           && Message::confirm(QStringLiteral("O CEP %1 é de %2 - %3, e o endereço é de %4.\r\n"
                                              "Deseja trocar o endereço pelo do CEP?")
                                   .arg(address.cep, address.cidade, address.uf, city));
}

// Who has moved says his town first, and banks refuse slips with a code of the former state.
void checkCode(const DataSet &row, const ColunasEndereco &columns, const QString &uf)
{
    const QString cep = columns.cep.isEmpty() ? QString() : SoNumeros(row.string(columns.cep));
    if (cep.size() == 8 && !uf.isEmpty() && !isAbroad(row, columns) && !Validator::postalCode(cep, uf))
        Message::warning("O CEP " + cep + " não é de " + uf + ".\r\nConfira o CEP e o bairro.");
}

} // namespace

void BuscaCep(Edit &cep, const ColunasEndereco &colunas)
{
    // Too narrow for a button: the hint names the key, and the menu has the search.
    cep.mask("99999-999;0").check(CepValido, "Cep Inválido").inMenu("Pesquisar CEP")
        .hint("Pesquisar CEP (" + Dados->tbConfig.string("ATALHO_PESQUISA") + u')');
    cep.onEnter([&cep] {
        cep.setProperty("anterior", SoNumeros(cep.text()));
        cep.setModified(false);
    });
    cep.onExit([&cep, colunas] {
        DataSet *row = cep.dataset();
        const QString digits = SoNumeros(cep.text()), former = cep.property("anterior").toString();
        if (!row || !row->isEditing() || isAbroad(*row, colunas)) return;
        const bool corrected = digits != former;
        // A stored address that never had a code comes back, too, with a wrong one's removal.
        const bool removed = corrected && digits.isEmpty() && row->state() == DataState::Edit
                             && row->oldValue(cep.column()).toString().isEmpty()
                             && same(row->string(colunas.cidade), addressOf(former).cidade);
        if (digits.size() != 8 && !removed) return;
        const auto hasStreet = [&] { return !row->string(colunas.rua).trimmed().isEmpty(); };
        // Who passes a code with Enter asks for nothing. A farm has no street, and may be in another town.
        const bool passed = !cep.isModified() && !row->string(colunas.cidade).isEmpty();
        if (!corrected && (hasStreet() || passed)) return;
        const EnderecoCep address = addressOf(digits);
        const bool known = !address.cidade.isEmpty(); // a new code isn't: under it, a stored address stays
        if (corrected && (known || row->isModified(colunas.rua))) forget(*row, colunas, former);
        const bool typed = hasStreet();
        if (!typed && corrected && digits == SoNumeros(row->oldValue(cep.column()).toString())) { // it was right
            for (const QString &column : all(colunas)) row->set(column, row->oldValue(column));
            return;
        }
        if (typed && !replaces(address, row->string(colunas.cidade).trimmed())) return;
        if (typed) clear(*row, colunas);
        fill(*row, colunas, address);
    });
    cep.onSearch([&cep, colunas] {
        if (!cep.dataset() || !cep.dataset()->isEditing()) return;
        const EnderecoCep chosen = AbrePesquisaCep();
        if (!chosen.cep.isEmpty()) {
            forget(*cep.dataset(), colunas, SoNumeros(cep.text()));
            cep.setValue(SoNumeros(chosen.cep));
        }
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
            Message::warning("Cidade não encontrada no banco de dados com o código o IBGE informado");
        else checkCode(*row, colunas, found.uf);
    });
}

Button &BuscaCidade(Button &botao, Edit &cidade, const ColunasEndereco &colunas)
{
    const auto search = [&cidade, colunas] {
        if (!cidade.dataset() || !cidade.dataset()->isEditing()) return;
        if (const auto chosen = PesquisaCidade()) {
            fill(*cidade.dataset(), colunas, {{}, {}, {}, {}, chosen->uf, chosen->codigoIbge});
            cidade.setValue(chosen->nome);
            checkCode(*cidade.dataset(), colunas, chosen->uf);
        }
    };
    cidade.readOnly().onSearch(search);
    botao.action({}, "pesquisar", search).hint("Pesquisar cidade").whileEditing().setFocusPolicy(Qt::ClickFocus);
    return botao;
}
