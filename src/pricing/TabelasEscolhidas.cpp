#include "pricing/TabelasEscolhidas.h"

#include "app/DataModulo.h"
#include "ui/edits.h"

TabelasEscolhidas::TabelasEscolhidas()
    : MemoryTable{{.name = "CodTabela", .type = Column::Type::Integer, .label = "Código"},
                  {.name = "Descricao", .label = "Descrição"}}
{
}

QVariant TabelasEscolhidas::Descricao(Edit &numero)
{
    const QVariant description = Dados->IB_Frelvano.value("select DESCRICAO from TABELA where COD_TABELA = :tabela",
                                                          {{"tabela", numero.value()}});
    if (description.isNull()) numero.refuse("Tabela não encontrada", Message::Kind::Information);
    return description;
}

void TabelasEscolhidas::Inclui(Edit &numero)
{
    if (numero.isEmpty()) return numero.clear();
    const QVariant code = numero.value(), description = Descricao(numero);
    if (description.isNull()) return;
    if (!locate("CodTabela", code)) append({{"CodTabela", code}, {"Descricao", description}});
    numero.clear(); // or one that is taken off the list again would still stand there
    numero.focus();
}

std::optional<QVariantList> TabelasEscolhidas::Codigos(Edit &numero) const
{
    if (fetchedRows() == 0 && !numero.isEmpty()) {
        if (Descricao(numero).isNull()) return std::nullopt;
        return QVariantList{numero.value()};
    }
    QVariantList codes;
    for (int row = 0; row < fetchedRows(); ++row) codes << valueAt(row, "CodTabela");
    return codes;
}
