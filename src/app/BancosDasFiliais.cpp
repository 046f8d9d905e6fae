#include "app/BancosDasFiliais.h"

#include "app/DataModulo.h"
#include "base/message.h"

#include <QElapsedTimer>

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

qint64 FilialDoUsuario()
{
    const qint64 here = Dados->tbConfig.integer("COD_FILIAL");
    const QVariant his = Dados->qrUsuario.hasRow() ? Dados->qrUsuario.value("COD_FILIAL") : QVariant();
    if (his.isNull() || his.toLongLong() == here || TemBancoProprio(his.toLongLong())) return here;
    for (int row = 0; row < Dados->qrFilial.countRows(); ++row) // the open ones
        if (Dados->qrFilial.valueAt(row, "COD_FILIAL") == his) return his.toLongLong();
    return here;
}

bool NaOutraFilial() { return Dados->qrFilial.hasRow() && Dados->qrFilial.integer("COD_FILIAL") != FilialDoUsuario(); }

bool ContinuaEmOutraFilial(const QString &operacao)
{
    return !NaOutraFilial()
           || !Message::goesBack("Você está logado em outra filial.\r\nDeseja cancelar " + operacao + u'?');
}
