#include "admin/sync/Pendencias.h"

#include "admin/sync/Aplicacao.h"
#include "admin/sync/Cobranca.h"
#include "admin/sync/DocumentoInteiro.h"
#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "app/Registros.h"
#include "data/catalog.h"

namespace {

struct Pendencia
{
    qint64 origem = 0;
    SqlChange change;
    std::optional<Linha> linha;
    QString script;
    bool tentar = false;

    static Pendencia De(const QVariantMap &row)
    {
        const QString script = row["SCRIPT"].toString();
        const SqlChange change = SqlChange::parse(script);
        return {row["COD_FILIAL_ORIGEM"].toLongLong(), change, Linha::De(change), script, row["TENTAR"] == "T"};
    }
    static Pendencia De(qint64 codigo)
    {
        return De(Dados->IB_Frelvano.row("select * from INTEGRACAO_PENDENCIAS where CODIGO = :codigo",
                                         {{"codigo", codigo}}));
    }
};

// "Telefone: 1911111111, E-mail: (vazio)"
QString valuesInWords(const SqlChange &change)
{
    QStringList words;
    for (const auto &[column, value] : change.values) {
        const bool secret = Registros::ColunaSecreta(change.table, column);
        const bool isNull = Linha::eNulo(value);
        if (isNull && change.kind == SqlChange::Insert) continue;
        words << Catalog::describe(Dados->IB_Frelvano, change.table, column) + ": "
                     + (secret ? "********" : isNull ? "(vazio)" : Linha::semAspas(value));
    }
    return words.join(", ").left(1000);
}

// What stands here in its place: ". Agora: Telefone: 1922222222".
QString agora(const Pendencia &one)
{
    if (!one.linha || one.change.kind == SqlChange::Delete || !one.linha->existe()) return {};
    const SqlChange other = one.linha->diferenca(one.change);
    return other.values.empty() ? QString()
                                : ". Agora: " + valuesInWords(SqlChange::parse(one.linha->alteracao(other)));
}

} // namespace

QList<QVariantMap> Pendencias::Lista()
{
    QList<QVariantMap> all;
    for (const DataRow &row : Dados->IB_Frelvano.rows("select P.*, F.APELIDO from INTEGRACAO_PENDENCIAS P left "
                                                          "join FILIAL F on F.COD_FILIAL = P.COD_FILIAL_ORIGEM "
                                                          "where P.TENTAR is not null order by P.CODIGO")) {
        const Pendencia one = Pendencia::De(row);
        const QString table = Catalog::describe(Dados->IB_Frelvano, one.change.table);
        const char *const kinds[] = {"", "Inclusão. ", "", "Exclusão"};
        all << QVariantMap{{"CODIGO", row["CODIGO"]}, {"DESDE", row["DESDE"]},
                           {"FILIAL", row["APELIDO"].isNull() ? row["COD_FILIAL_ORIGEM"] : row["APELIDO"]},
                           {"REGISTRO", one.linha ? one.linha->emPalavras() : table},
                           {"ALTERACAO", QString::fromUtf8(kinds[one.change.kind]) + valuesInWords(one.change)
                                             + agora(one)},
                           {"MOTIVO", row["MOTIVO"]}};
    }
    return all;
}

void Pendencias::Usa(qint64 codigo)
{
    Pendencia one = Pendencia::De(codigo);
    if (one.linha && one.change.kind == SqlChange::Insert && one.linha->existe()) {
        Troca::Tira(one.change, one.linha->chave);
        one.script = one.linha->alteracaoPara(one.change);
    }
    if (!one.tentar && one.linha && Cobranca::Resolvida(one.change, *one.linha)) // as the list had told him
        return ListaDePendencias::Apaga(codigo);
    if (const QString toDo = one.linha ? Cobranca::Falta(one.change, *one.linha) : QString(); !toDo.isEmpty())
        throw std::runtime_error(toDo.toStdString());
    const auto isSum = [&, sums = DocumentoInteiro::Juntos(one.change.table)](const auto &value) {
        return sums.contains(value.first);
    };
    if (!one.tentar &&
        (DocumentoInteiro::TemLinhasEm(one.change.table) || std::ranges::any_of(one.change.values, isSum)))
        throw std::runtime_error("Os itens e os valores de um documento valem juntos. Corrija-os na tela dele e "
                                 "descarte esta alteração.");
    TransactionGuard whole(Dados->IB_Frelvano);
    if (Dados->script.executeCounting(Linha::comando(one.script)) == 0)
        throw std::runtime_error("O registro não existe mais aqui. Cadastre-o de novo, se for preciso.");
    if (one.linha) Cobranca::Conclui(one.change, *one.linha);
    ListaDePendencias::Apaga(codigo);
    whole.commit();
}

void Pendencias::Descarta(qint64 codigo)
{
    const Pendencia one = Pendencia::De(codigo);
    const qint64 aqui = Dados->tbConfig.integer("COD_FILIAL");
    Diario diario(aqui);
    const auto aplicacao = Aplicacao::De(diario, Vizinho::De(one.origem), aqui == Matriz(), diario.ultimo());
    ListaDePendencias::Apaga(codigo);
    if (!one.tentar) aplicacao->descarta(one.script);
    if (one.tentar && one.linha && aqui == Matriz())
        aplicacao->devolve(*one.linha); // lest the branch keeps it as it was
    aplicacao->commit();
}
