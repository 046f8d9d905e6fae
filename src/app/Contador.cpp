#include "app/Contador.h"

#include "app/DataModulo.h"

QString ComputadoresGravando()
{
    const TransactionGuard now(Dados->IB_Frelvano); // these tables stand still for a transaction
    const QString others = Dados->IB_Frelvano
                               .value("select list(distinct coalesce(A.MON$REMOTE_HOST, 'este'), ', ') "
                                      "from MON$TRANSACTIONS T "
                                      "join MON$ATTACHMENTS A on A.MON$ATTACHMENT_ID = T.MON$ATTACHMENT_ID "
                                      "where T.MON$READ_ONLY = 0 and A.MON$SYSTEM_FLAG = 0 "
                                      "and T.MON$ATTACHMENT_ID <> current_connection")
                               .toString();
    return others.isEmpty() ? QString() : "\r\n\r\nComputadores que estão gravando: " + others;
}

QString QuemTrava()
try {
    bool travado = false;
    try {
        if (const std::exception_ptr erro = std::current_exception()) std::rethrow_exception(erro);
    } catch (const DatabaseError &doBanco) {
        travado = doBanco.isLocked();
    }
    return travado ? ComputadoresGravando() : QString();
} catch (const std::exception &) {
    return {};
}
