#include "admin/sync/Repetidos.h"

#include "app/DataModulo.h"
#include "app/Script.h"
#include "base/rotinas.h"

namespace {

const QString receipts = QStringLiteral("RPA"), purchases = QStringLiteral("NF_ENTRADA");

Connection &database() { return Dados->IB_Frelvano; }

std::optional<Repetidos::Repetido> como(const QString &tabela, const DataRow &outro, const QString &oQue,
                                        const QString &oQueFazer)
{
    if (outro.isEmpty()) return {};
    Linha linha{tabela, Catalog::primaryKey(database(), tabela), {}};
    for (const QString &column : linha.chave) linha.valores << SqlLiteral(outro[column]);
    return Repetidos::Repetido{
        linha, oQue.arg(outro[linha.chave.first()].toString() + " da filial " + outro["COD_FILIAL"].toString()) +
                   " ao mesmo tempo. " + oQueFazer};
}

std::optional<Repetidos::Repetido> outroRecibo(const DataRow &recibo)
{
    const DataRow outro = database().row(
        "select first 1 COD_RPA, COD_FILIAL from RPA where CPF_MOTORISTA = :CPF_MOTORISTA "
        "and REFERENCIA_FIM = :REFERENCIA_FIM and TOTAL_FRETE = :TOTAL_FRETE and COD_USUARIO <> :COD_USUARIO",
        recibo);
    return como(receipts, outro, "Parece ser o recibo %1, feito",
                "Se é o mesmo, exclua um dos dois. Senão, descarte esta linha.");
}

// Its book has gone to the accountant, and with it the month's files.
std::optional<Repetidos::Repetido> livroSemEla(const DataRow &nota)
{
    const DataRow livro = database().row(
        "select first 1 COD_LIVRO_REGISTRO_ENTRADA, COD_FILIAL, DATA_INICIO, DATA_FIM from LIVRO_REGISTRO_ENTRADA "
        "where COD_FILIAL = :filial and :entrada between DATA_INICIO and DATA_FIM and DATA_LANCAMENTO > DATA_FIM",
        {{"filial", nota["COD_FILIAL"]}, {"entrada", nota["DATA_ENTRADA"]}});
    if (livro.isEmpty() || !nota["COD_LIVRO_REGISTRO"].isNull()) return {};
    return Repetidos::Repetido{
        {"LIVRO_REGISTRO_ENTRADA",
         {"COD_LIVRO_REGISTRO_ENTRADA", "COD_FILIAL"},
         {SqlLiteral(livro["COD_LIVRO_REGISTRO_ENTRADA"]), SqlLiteral(livro["COD_FILIAL"])}},
        "O livro de entradas de " + DataParaTexto(livro["DATA_INICIO"].toDate()) + " a " +
            DataParaTexto(livro["DATA_FIM"].toDate()) +
            " foi registrado sem esta nota. Imprima-o e entregue os arquivos desse período de novo."};
}

// One types its number and series as they are printed, another as the file has them.
std::optional<Repetidos::Repetido> outraEntrada(const DataRow &nota)
{
    const DataRow outra = database().row(
        "select first 1 NUMERO_NOTA, SERIE, FORNECEDOR, COD_FILIAL from NF_ENTRADA where CHAVE_FISCAL = :chave "
        "and CHAVE_FISCAL <> '' and not (NUMERO_NOTA = :numero and SERIE = :serie and FORNECEDOR = :fornecedor)",
        {{"chave", nota["CHAVE_FISCAL"]},
         {"numero", nota["NUMERO_NOTA"]},
         {"serie", nota["SERIE"]},
         {"fornecedor", nota["FORNECEDOR"]}});
    return outra.isEmpty() ? livroSemEla(nota) : como(purchases, outra, "É a nota %1, lançada", "Exclua uma das duas.");
}

} // namespace

std::optional<Linha> Repetidos::Lancamento(const SqlChange &inclusao)
{
    if (inclusao.kind != SqlChange::Insert) return {};
    if (!QStringList{receipts, purchases}.contains(inclusao.table)) return {};
    return Linha::De(inclusao);
}

std::optional<Repetidos::Repetido> Repetidos::De(const Linha &lancamento)
{
    const QString &table = lancamento.tabela;
    const DataRow row = database().row("select * from " + table + " where " + lancamento.onde());
    return row.isEmpty()        ? std::nullopt
           : table == receipts  ? outroRecibo(row)
           : table == purchases ? outraEntrada(row)
                                : std::nullopt;
}

// Its own code, which nobody corrects.
QString Repetidos::Anotacao(const Linha &lancamento)
{
    return lancamento.alteracaoPara(
        {SqlChange::Update, lancamento.tabela, {}, {{lancamento.chave[0], lancamento.valores[0]}}, {}});
}

std::optional<QString> Repetidos::Falta(const SqlChange &anotacao, const Linha &lancamento)
{
    const bool isOne = anotacao.kind == SqlChange::Update && anotacao.values.size() == 1 &&
                       anotacao.values[0] == std::pair(lancamento.chave[0], lancamento.valores[0]);
    if (!isOne) return {};
    const std::optional<Repetido> repetido = De(lancamento);
    return repetido ? repetido->motivo : QString();
}
