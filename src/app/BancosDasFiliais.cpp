#include "app/BancosDasFiliais.h"

#include "app/DataModulo.h"
#include "app/Filial.h"
#include "app/MesAberto.h"
#include "base/clock.h"
#include "base/message.h"

#include <QElapsedTimer>
#include <QSet>

// One that was closed before any exchange has no database; one that closes later still has it.
qint64 Matriz()
{
    return Dados->IB_Frelvano
        .value("select first 1 COD_FILIAL from FILIAL F order by iif(STATUS = 'F' and not exists "
               "(select * from INTEGRACAO_SITUACAO where COD_FILIAL = F.COD_FILIAL), 1, 0), COD_FILIAL")
        .toLongLong();
}

// Another station may have ticked some since this one has started. While the server is away the list is closed, not
// empty: who went on as if he were alone would enter what no other branch ever gets.
bool TrocaDados()
{
    static QElapsedTimer read;
    Query &shared = Dados->qrTabelasExportacao;
    if (!shared.isActive() && !Dados->tbConfig.isActive()) return false; // nobody works yet
    if (!shared.isActive() || !read.isValid() || read.hasExpired(3000)) {
        shared.reopen();
        read.start();
    }
    return !shared.isEmpty();
}

bool TemBancoProprio(qint64 filial)
{
    const qint64 here = Dados->tbConfig.integer("COD_FILIAL");
    if (filial == here || !TrocaDados()) return false;
    return here != Matriz() // the head office may serve several branches itself, also one that had its own before
           || !Dados->IB_Frelvano
                   .value("select 1 from INTEGRACAO_SITUACAO where COD_FILIAL = :filial and MOMENTO > 0 "
                          "and (exists (select * from INTEGRACAO_FILIAIS_EXPORTAR where COD_FILIAL = :filial) "
                          "or exists (select * from CONFIG_IMPORTACAO_EXPORTACAO "
                          "where EXPORTAR_PARA_TODAS_FILIAIS = 'T'))",
                          {{"filial", filial}})
                   .isNull();
}

QString PorSincronizar(qint64 filial, std::optional<QDate> ate)
{
    if (!TemBancoProprio(filial)) return {};
    const bool naMatriz = Dados->tbConfig.integer("COD_FILIAL") == Matriz(); // the others get all from there
    const DataRow ela = Dados->IB_Frelvano.row(
        "select F.APELIDO, S.MOMENTO from FILIAL F join INTEGRACAO_SITUACAO S on S.COD_FILIAL = :remetente "
        "where F.COD_FILIAL = :filial and F.STATUS = 'T' and S.MOMENTO > 0",
        {{"filial", filial}, {"remetente", naMatriz ? filial : Matriz()}});
    const QDateTime ultima = QDateTime::fromMSecsSinceEpoch(ela["MOMENTO"].toLongLong());
    if (ela.isEmpty() || (ate && ultima.date() > std::min(*ate, Clock::today().addDays(-1)))) return {};
    return QStringLiteral("A filial %1 tem um banco de dados próprio, e o último arquivo recebido é de %2. O que ela "
                          "fez depois falta aqui: sincronize lá%3 e aqui.")
        .arg(ela["APELIDO"].toString(), ultima.toString(u"dd/MM/yyyy HH:mm"),
             naMatriz || filial == Matriz() ? "" : ", na matriz");
}

QString PorSincronizar(QDate ate)
{
    if (!TrocaDados()) return {};
    if (Dados->tbConfig.integer("COD_FILIAL") != Matriz()) return PorSincronizar(Matriz(), ate);
    QStringList avisos;
    for (const DataRow &outra : Dados->IB_Frelvano.rows("select COD_FILIAL from FILIAL order by 1"))
        avisos << PorSincronizar(outra["COD_FILIAL"].toLongLong(), ate);
    avisos.removeAll(QString());
    return avisos.join("\r\n");
}

// Whoever exchanges each working day has told of the last one.
QString PorDeclarar(qint64 filial, QDate fimDoMes)
{
    const QDate prazo = PrimeiroDoMes(fimDoMes).addMonths(1).addDays(diaDoPrazo - 1), hoje = Clock::today();
    const QDate sabido = hoje.addDays(hoje.dayOfWeek() == Qt::Monday ? -4 : -2);
    return PorSincronizar(filial, std::max(fimDoMes, std::min(prazo, sabido)));
}

bool ContaAqui(const QString &eles, const QVariant &qual)
{
    const qint64 dela = (qual.isNull() ? Dados->qrFilial.value("COD_FILIAL") : qual).toLongLong();
    if (!TemBancoProprio(dela)) return true;
    const QString filial = "A filial " + LeFilial(dela)["APELIDO"].toString(),
                  la = ", e é nele que se trabalha com " + eles
                       + ".\r\nFaça isso lá. Para digitar aqui, mude antes a filial de trabalho.";
    // Where neither is the head office, only the user knows. He is asked until he has said yes.
    if (Dados->tbConfig.integer("COD_FILIAL") != Matriz() && dela != Matriz()) {
        static QSet<qint64> daqui;
        if (!daqui.contains(dela)
            && Message::confirm(filial + " trabalha neste banco de dados?\r\n\r\nNão: ela tem um próprio" + la,
                                Message::Answer::No))
            daqui << dela;
        return daqui.contains(dela);
    }
    Message::warning(filial + " tem um banco de dados próprio" + la);
    return false;
}

qint64 FilialDoUsuario()
{
    const qint64 daqui = Dados->tbConfig.integer("COD_FILIAL");
    const QVariant dele = Dados->qrUsuario.hasRow() ? Dados->qrUsuario.value("COD_FILIAL") : QVariant();
    if (dele.isNull() || dele.toLongLong() == daqui || TemBancoProprio(dele.toLongLong())) return daqui;
    for (int row = 0; row < Dados->qrFilial.countRows(); ++row) // the open ones
        if (Dados->qrFilial.valueAt(row, "COD_FILIAL") == dele) return dele.toLongLong();
    return daqui;
}

QString NaOutraFilial()
{
    const bool outra =
        Dados && Dados->qrFilial.hasRow() && Dados->qrFilial.integer("COD_FILIAL") != FilialDoUsuario();
    return outra ? " – " + Dados->qrFilial.string("APELIDO") : QString();
}

bool ContinuaEmOutraFilial(const QString &operacao)
{
    return NaOutraFilial().isEmpty()
           || !Message::goesBack("Você está logado em outra Filial\r\nDeseja cancelar " + operacao + u'?');
}
