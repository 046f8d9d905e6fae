// What became of a commit whose answer was lost. The server counts the commits of each connection in a row that
// outlives it (the table CONEXAO), and a new connection asks whether the last one came.
#include "data/outcome.h"

#include "base/clock.h"
#include "data/connection_p.h"

#include <QUuid>

OutcomeUnknown::OutcomeUnknown()
    : DatabaseError(ConnectionLost,
                    QStringLiteral("A conexão com o banco de dados caiu enquanto os dados eram salvos, e não foi "
                                   "possível saber se ficaram salvos.\n\n"
                                   "Quando ela voltar, confira antes de repetir."))
{
}

void Connection::Private::countCommits()
{
    isCounted = true;
    if (address.server.isEmpty()) return;
    const QString own = QUuid::createUuid().toString(QUuid::Id128);
    try {
        connection.execute(
            QStringLiteral(
                "execute block as declare variable X integer; begin "
                // An old row that somebody else deletes just now is no matter.
                "begin delete from CONEXAO where DESDE < current_date - 30; when any do begin end end "
                "insert into CONEXAO (MARCA, DESDE, CONFIRMADAS) values ('%1', current_date, 0); "
                "X = rdb$set_context('USER_SESSION', 'CONEXAO', '%1'); end")
                .arg(own));
        mark = own;
    } catch (const DatabaseError &error) {
        if (error.isConnectionLost()) throw; // else this database doesn't count
    }
}

void Connection::Private::commit(Engine::Handle<Firebird::ITransaction> &transaction)
{
    if (claim) claim->expectSameFile();
    try {
        transaction.end(&Firebird::ITransaction::commit<Engine::Status>);
        ++commits;
    } catch (const DatabaseError &error) {
        if (!error.isConnectionLost()) throw;
        transaction.drop(&Firebird::ITransaction::rollback<Engine::Status>);
        connectionLost();
        if (!lastCommitCame()) throw;
    }
}

// Once it is asked, a commit that is still on its way comes too late: the trigger refuses it.
bool Connection::Private::lastCommitCame() const
{
    QElapsedTimer asking;
    for (asking.start(); !mark.isEmpty() && asking.elapsed() < 20000; Clock::sleep(500)) {
        try {
            Connection another;
            another.setAddress(address);
            another.open();
            another.d->isCounted = true; // it has nothing to ask for later
            const QVariant came = another.value(
                "update CONEXAO set ENCERRADA = 'T' where MARCA = :marca returning CONFIRMADAS", {{"marca", mark}});
            if (came.isNull()) break;
            return came.toInt() > commits;
        } catch (const OutcomeUnknown &) {
            // Asked again, it answers the same.
        } catch (const DatabaseError &error) {
            if (!error.isConnectionLost() && !error.isLocked()) break; // locked: it is being committed
        }
    }
    throw OutcomeUnknown();
}
