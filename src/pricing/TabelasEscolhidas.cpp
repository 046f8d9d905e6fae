#include "pricing/TabelasEscolhidas.h"

#include "app/DataModulo.h"
#include "ui/edits.h"

TabelasEscolhidas::TabelasEscolhidas()
    : MemoryTable{{.name = "CodTabela", .type = Column::Type::Integer, .label = "Código"},
                  {.name = "Descricao", .label = "Descrição"}}
{
}

void TabelasEscolhidas::Inclui(Edit &numero)
{
    if (numero.isEmpty()) return numero.clear();
    const QVariant code = numero.value(),
                   description = Dados->IB_Frelvano.value("select DESCRICAO from TABELA where COD_TABELA = :tabela",
                                                          {{"tabela", code}});
    if (description.isNull()) return void(numero.refuse("Tabela não encontrada", Message::Kind::Information));
    if (!locate("CodTabela", code)) append({{"CodTabela", code}, {"Descricao", description}});
    numero.clear();
    numero.focus();
}

QVariantList TabelasEscolhidas::Codigos() const
{
    QVariantList codes;
    for (int row = 0; row < fetchedRows(); ++row) codes << valueAt(row, "CodTabela");
    return codes;
}
