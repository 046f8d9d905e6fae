#include "finance/bank/Extrato.h"

#include "app/DataModulo.h"
#include "base/ansi.h"
#include "base/rotinas.h"
#include "data/statement.h"
#include "finance/payables/cheques/Compensacao.h"

#include <QStringDecoder>

namespace {

constexpr int longestDocument = 80, longestDescription = 250;

QString decoded(const QByteArray &file)
{
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString text = utf8(file);
    return Ansi::decode(utf8.hasError() ? file : Ansi::encode(text));
}

QStringList fieldsOf(QStringView line)
{
    QStringList fields;
    qsizetype at = 0;
    const auto takes = [&](QChar c) { return at < line.size() && line[at] == c && ++at; };
    const auto passBlanks = [&] {
        while (at < line.size() && line[at] <= u' ') ++at;
    };
    for (passBlanks(); at < line.size(); passBlanks()) {
        QString field;
        if (takes(u'"')) {
            while (at < line.size())
                if (!takes(u'"')) field += line[at++];
                else if (takes(u'"')) field += u'"';
                else break;
        } else {
            while (at < line.size() && line[at] > u' ' && line[at] != u';') field += line[at++];
        }
        fields << field.trimmed();
        passBlanks();
        takes(u';');
    }
    return fields;
}

LinhaDoExtrato movementOf(QStringView line, int number)
{
    const auto refuse = [number](const QString &why) {
        throw std::runtime_error(QStringLiteral("Linha %1: %2").arg(QString::number(number), why).toStdString());
    };
    const QStringList fields = fieldsOf(line);
    if (fields.size() < 4) refuse("são esperados data, documento, histórico e valor.");
    const QDate date = TextoParaData(fields[0]);
    if (!date.isValid()) refuse(QStringLiteral("\"%1\" não é uma data.").arg(fields[0]));
    const QString kind = fields[3].right(1).toUpper();
    const auto amount =
        kind == u"D" || kind == u"C" ? Money::fromText(fields[3].chopped(1).remove(u'-')) : std::nullopt;
    if (!amount)
        refuse(QStringLiteral("\"%1\" não é um valor seguido de D ou C. Um histórico com espaços deve "
                              "estar entre aspas.")
                   .arg(fields[3]));
    if (fields[1].size() > longestDocument || fields[2].size() > longestDescription)
        refuse("o documento ou o histórico é longo demais.");
    return {date, fields[1], fields[2], amount->rounded(2), kind[0]};
}

// Equal lines are counted: a day may well have the same fee twice, of which an earlier statement had only the first.
using Counted = std::map<std::tuple<QDate, QString, QString, Money, QString>, int>;

Counted stored(const QString &account, const QList<LinhaDoExtrato> &lines)
{
    const auto [first, last] = std::ranges::minmax(lines, {}, &LinhaDoExtrato::data);
    Statement rows(Dados->IB_Frelvano, "select DATA_MOV, NR_DOC, HISTORICO, VALOR, DEB_CRED from EXTRATO_BANCARIO "
                                       "where CONTA = :conta and DATA_MOV between :de and :ate");
    rows.bind({{"conta", account}, {"de", first.data}, {"ate", last.data}});
    Counted all;
    for (rows.open(); rows.fetch();) {
        const auto row = rows.row();
        ++all[{row[0].toDate(), row[1].toString(), row[2].toString(), row[3].value<Money>(), row[4].toString()}];
    }
    return all;
}

// Two stations that import at once would not see each other's lines.
void lock(const QString &account)
{
    Query row(Dados->IB_Frelvano);
    row.select("select COD_CONTA_BANCARIA from CONTA_BANCARIA where COD_CONTA = :conta").key("COD_CONTA_BANCARIA")
        .parameter("conta", account).open();
    if (row.hasRow()) row.lockRow();
}

} // namespace

QList<LinhaDoExtrato> LeExtrato(const QByteArray &arquivo)
{
    const QString text = decoded(arquivo).replace("\r\n", "\n").replace(u'\r', u'\n');
    QList<LinhaDoExtrato> movements;
    int number = 0;
    for (const QStringView line : text.tokenize(u'\n'))
        if (++number > 1 && !SoNumeros(line.left(10)).isEmpty()) movements << movementOf(line, number);
    return movements;
}

int GravaExtrato(const QList<LinhaDoExtrato> &linhas, const QString &conta)
{
    if (linhas.isEmpty()) return 0;
    const QString account = ChaveDaConta(conta);
    TransactionGuard whole(Dados->IB_Frelvano);
    lock(conta);
    Counted known = stored(account, linhas);
    Statement insert(Dados->IB_Frelvano,
                     "insert into EXTRATO_BANCARIO (CONTA, DATA_MOV, NR_DOC, HISTORICO, VALOR, DEB_CRED) "
                     "values (:conta, :data, :documento, :historico, :valor, :tipo)");
    int added = 0;
    for (const LinhaDoExtrato &line : linhas) {
        const auto same = known.find({line.data, line.documento, line.historico, line.valor, line.tipo});
        if (same != known.end() && same->second-- > 0) continue;
        const QVariant values[] = {account, line.data, line.documento, line.historico, QVariant::fromValue(line.valor),
                                   QString(line.tipo)};
        for (size_t place = 0; place < std::size(values); ++place) insert.bind(place, values[place]);
        insert.execute();
        ++added;
        // A fee names the cheque, too: the amount tells. A credit is one that came back, or somebody else's.
        if (line.tipo == u'D' && line.historico.contains(u"CHEQ", Qt::CaseInsensitive))
            BaixaCheques(line.documento, conta, line.valor, line.data);
    }
    whole.commit();
    return added;
}
