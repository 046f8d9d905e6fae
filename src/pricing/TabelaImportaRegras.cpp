#include "pricing/TabelaImportaRegras.h"

#include "app/Listas.h"
#include "pricing/Regra.h"

TfrmTabelaImportaRegras::TfrmTabelaImportaRegras()
{
    Titulo("Importa Regras da Tabela");
    edtTabela.lists(Listas::Tabelas(qrTabela), "DESCRICAO").label("Tabela").search("Pesquisa de Tabelas");
    edtRota.lists(Listas::Rotas(qrRota), "DESCRICAO", {"ORIGEM", "DESTINO"}).label("Rota").search("Pesquisa de Rotas");
    edtCodTabela.of(edtTabela, "COD_TABELA", "Não encontrado", "Não encontrado");
    edtCodRota.of(edtRota, "COD_ROTA", "Não encontrado", "Não encontrado");
    Conteudo.row(edtCodTabela.label("Código").columns(2), edtTabela)
        .row(edtCodRota.label("Código").columns(2), edtRota);
    FormCreate();
    resize(520, sizeHint().height()); // the names of tables and routes are long
}

void ImportaRegras(MemoryTable &regras, const QStringList &menos)
{
    TfrmTabelaImportaRegras dialog;
    if (dialog.exec() != QDialog::Accepted) return;
    Query rules(Dados->IB_Frelvano);
    rules
        .select("select C.*, " + Regra::unidade
                + " from TABELA_COMPOSICAO C "
                  "where COD_TABELA = :tabela and COD_ROTA = :rota "
                  "order by ORDEM_CALCULO, COD_TABELA_COMPOSICAO") // as they are calculated
        .parameter("tabela", dialog.qrTabela.value("COD_TABELA"))
        .parameter("rota", dialog.qrRota.value("COD_ROTA"))
        .open();
    if (rules.isEmpty()) return Message::warning("Sem regras");
    QStringList there, leftOut;
    for (int row = 0; row < regras.fetchedRows(); ++row) there << regras.valueAt(row, "DESCRICAO").toString();
    for (bool more = rules.first(); more; more = rules.next()) {
        if (const QString name = rules.string("DESCRICAO"); there.contains(name)) {
            leftOut << name;
            continue;
        }
        regras.insert();
        Regra::Copia(rules, regras,
                     menos + QStringList{"COD_TABELA_COMPOSICAO", "COD_TABELA", "COD_ROTA", "EXPORTADO"});
        // The list is sorted by it, empty before zero, and rules of one item are calculated in the order of the list.
        if (regras.isNull("INICIO")) regras.set("INICIO", 0);
        regras.post();
    }
    leftOut.removeDuplicates();
    if (!leftOut.isEmpty())
        Message::information("Estas regras já estão na lista e não foram importadas,\r\n"
                             "para não serem cobradas duas vezes:\r\n\r\n"
                             + leftOut.join("\r\n"));
}
