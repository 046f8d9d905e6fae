// The freight engine: prices a shipment by the rules that a rate table has for a route. Quotes, bills of lading and
// dispatch notes call it. It shows nothing and writes nothing; which table counts and what taxes come on top is theirs
// to say.
#pragma once

#include "pricing/Faixa.h"
#include "pricing/Frete.h"

#include <memory>
#include <vector>

// `peso` is the cubed weight where there is one. Throws DatabaseError, and std::runtime_error for a rule that cannot be
// calculated.
std::unique_ptr<ComposicaoFrete> CalculaComposicaoFrete(qint64 tabela, qint64 rota, Money valorNota, Money peso,
                                                        const MercadoriasFrete &mercadorias,
                                                        const QString &cnpjPagador);

// Any, or any for single goods types.
bool TemRegras(const QVariant &tabela, const QVariant &rota, bool deMercadorias = false);
// False: they were chosen for something else, and some have prices of their own. Then they have to be confirmed.
bool MercadoriasValem(const MercadoriasFrete &mercadorias, const CargaNaTabela &carga);

// The same without a database.
namespace Calculo {

// A row of TABELA_COMPOSICAO. Flags hold 'T' or 'F', and 0 for null, which is neither.
struct Regra : Faixa
{
    qint64 item = 0;
    QString descricao; // of the item
    qint64 tipo = 0;   // of goods
    Money valor, margem;
    qint64 divisor = 0;
    char flag = 0; // '=' compares, 'E' embeds ICMS, 'M' least freight
    char peso = 'F', nf = 'F', mercadoria = 'F', variavel = 'F', noFinal = 'F', sempre = 'F', freteFinal = 'F';
};

struct Mercadoria
{
    qint64 tipo = 0;
    Money quantidade, valor, peso;
};

struct Embarque
{
    Money valorNota, peso;
    std::vector<Mercadoria> mercadorias{}; // only those with rules of their own
    bool semRegrasDeNota = false;          // what goes by the notas' value is not charged
};

struct Item
{
    qint64 item = 0;
    QString descricao;
    Money valor;
    bool operator==(const Item &) const = default;
};

std::vector<Item> Calcula(const std::vector<Regra> &regras, const Embarque &embarque); // rules in their order

} // namespace Calculo
