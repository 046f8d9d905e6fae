#include "data/outcome.h"

#include "data/connection_p.h"

OutcomeUnknown::OutcomeUnknown()
    : DatabaseError(ConnectionLost,
                    QStringLiteral("A conexão com o banco de dados caiu enquanto os dados eram salvos, e não foi "
                                   "possível saber se ficaram salvos.\n\n"
                                   "Quando ela voltar, confira antes de repetir."))
{
}

void Connection::Private::commit(Engine::Handle<Firebird::ITransaction> &transaction)
{
    if (claim) claim->expectSameFile();
    try {
        transaction.end(&Firebird::ITransaction::commit<Engine::Status>);
    } catch (const DatabaseError &error) {
        if (!error.isConnectionLost()) throw;
        transaction.drop(&Firebird::ITransaction::rollback<Engine::Status>);
        connectionLost();
        throw OutcomeUnknown();
    }
}
