#include "finance/bank/Extrato.h"

#include "app/DataModulo.h"
#include "base/ansi.h"
#include "base/rotinas.h"
#include "data/statement.h"
#include "finance/payables/cheques/Compensacao.h"

#include <QStringDecoder>

namespace {

constexpr int maiorDocumento = 80, maiorHistorico = 250;

QString decodificado(const QByteArray &arquivo)
{
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString texto = utf8(arquivo);
    return Ansi::decode(utf8.hasError() ? arquivo : Ansi::encode(texto));
}

QStringList camposDe(QStringView linha)
{
    QStringList campos;
    qsizetype onde = 0;
    const auto pega = [&](QChar c) { return onde < linha.size() && linha[onde] == c && ++onde; };
    const auto passaBrancos = [&] {
        while (onde < linha.size() && linha[onde] <= u' ') ++onde;
    };
    for (passaBrancos(); onde < linha.size(); passaBrancos()) {
        QString campo;
        if (pega(u'"')) {
            while (onde < linha.size())
                if (!pega(u'"')) campo += linha[onde++];
                else if (pega(u'"')) campo += u'"';
                else break;
        } else {
            while (onde < linha.size() && linha[onde] > u' ' && linha[onde] != u';') campo += linha[onde++];
        }
        campos << campo.trimmed();
        passaBrancos();
        pega(u';');
    }
    return campos;
}

LinhaDoExtrato movimentoDa(QStringView linha, int numero)
{
    const auto recusa = [numero](const QString &porque) {
        throw std::runtime_error(QStringLiteral("Linha %1: %2").arg(QString::number(numero), porque).toStdString());
    };
    const QStringList campos = camposDe(linha);
    if (campos.size() < 4) recusa("são esperados data, documento, histórico e valor.");
    const QDate data = TextoParaData(campos[0]);
    if (!data.isValid()) recusa(QStringLiteral("\"%1\" não é uma data.").arg(campos[0]));
    const QString tipo = campos[3].right(1).toUpper();
    const auto valor = tipo == u"D" || tipo == u"C" ? Money::fromText(campos[3].chopped(1).remove(u'-')) : std::nullopt;
    if (!valor)
        recusa(QStringLiteral("\"%1\" não é um valor seguido de D ou C. Um histórico com espaços deve "
                              "estar entre aspas.")
                   .arg(campos[3]));
    if (campos[1].size() > maiorDocumento || campos[2].size() > maiorHistorico)
        recusa("o documento ou o histórico é longo demais.");
    return {data, campos[1], campos[2], valor->rounded(2), tipo[0]};
}

// Equal lines are counted: a day may well have the same fee twice, of which an earlier statement had only the first.
using Contadas = std::map<std::tuple<QDate, QString, QString, Money, QString>, int>;

Contadas guardadas(const QString &chave, const QList<LinhaDoExtrato> &linhas)
{
    const auto [primeira, ultima] = std::ranges::minmax(linhas, {}, &LinhaDoExtrato::data);
    Statement consulta(Dados->IB_Frelvano, "select DATA_MOV, NR_DOC, HISTORICO, VALOR, DEB_CRED from EXTRATO_BANCARIO "
                                           "where CONTA = :conta and DATA_MOV between :de and :ate");
    consulta.bind({{"conta", chave}, {"de", primeira.data}, {"ate", ultima.data}});
    Contadas todas;
    for (consulta.open(); consulta.fetch();) {
        const auto linha = consulta.row();
        ++todas[{linha[0].toDate(), linha[1].toString(), linha[2].toString(), linha[3].value<Money>(),
                 linha[4].toString()}];
    }
    return todas;
}

// Two stations that import at once would not see each other's lines.
void trava(const QString &conta)
{
    Query daConta(Dados->IB_Frelvano);
    daConta.select("select COD_CONTA_BANCARIA from CONTA_BANCARIA where COD_CONTA = :conta")
        .key("COD_CONTA_BANCARIA")
        .parameter("conta", conta)
        .open();
    if (daConta.hasRow()) daConta.lockRow();
}

} // namespace

QList<LinhaDoExtrato> LeExtrato(const QByteArray &arquivo)
{
    const QString texto = decodificado(arquivo).replace("\r\n", "\n").replace(u'\r', u'\n');
    QList<LinhaDoExtrato> movimentos;
    int numero = 0;
    for (const QStringView linha : texto.tokenize(u'\n'))
        if (++numero > 1 && !SoNumeros(linha.left(10)).isEmpty()) movimentos << movimentoDa(linha, numero);
    return movimentos;
}

int GravaExtrato(const QList<LinhaDoExtrato> &linhas, const QString &conta)
{
    if (linhas.isEmpty()) return 0;
    const QString chave = ChaveDaConta(conta);
    TransactionGuard tudo(Dados->IB_Frelvano);
    trava(conta);
    Contadas conhecidas = guardadas(chave, linhas);
    Statement insere(Dados->IB_Frelvano,
                     "insert into EXTRATO_BANCARIO (CONTA, DATA_MOV, NR_DOC, HISTORICO, VALOR, DEB_CRED) "
                     "values (:conta, :data, :documento, :historico, :valor, :tipo)");
    int novas = 0;
    for (const LinhaDoExtrato &linha : linhas) {
        const auto igual = conhecidas.find({linha.data, linha.documento, linha.historico, linha.valor, linha.tipo});
        if (igual != conhecidas.end() && igual->second-- > 0) continue;
        const QVariant valores[] = {
            chave, linha.data, linha.documento, linha.historico, QVariant::fromValue(linha.valor), QString(linha.tipo)};
        for (size_t lugar = 0; lugar < std::size(valores); ++lugar) insere.bind(lugar, valores[lugar]);
        insere.execute();
        ++novas;
        // A fee names the cheque, too: the amount tells. A credit is one that came back, or somebody else's.
        if (linha.tipo == u'D' && linha.historico.contains(u"CHEQ", Qt::CaseInsensitive))
            BaixaCheques(linha.documento, conta, linha.valor, linha.data);
    }
    tudo.commit();
    return novas;
}
