// Which branch works on which database. Those with one of their own exchange with the others (admin/sync/README.md).
#pragma once

#include <QDate>
#include <QString>
#include <QVariant>

#include <optional>

qint64 Matriz(); // the open branch with the lowest code, also once it has closed
bool TrocaDados(); // with other branches, which have databases of their own
bool TemBancoProprio(qint64 filial); // it works on another database than this one, and exchanges with it
// Says so when this database may lack what that branch, or any other, did until that day. Empty: it has all.
// Without a day it says so of whatever that branch did since its last file: something isn't found here.
QString PorSincronizar(qint64 filial, std::optional<QDate> ate);
QString PorSincronizar(QDate ate);
// The same of a month that is declared: what belongs to it is typed until its files are due.
QString PorDeclarar(qint64 filial, QDate fimDoMes);
// Each database has one counter of bills and one of collections. False: that branch, or the one at work, has its own
// elsewhere, and the user is told so, or has said it. `eles`: "os seus CTRC".
bool ContaAqui(const QString &eles, const QVariant &filial = {});
// The one in which he begins: that of his register, if it is open and works on this database. Else the settings'.
qint64 FilialDoUsuario();
// " – LONDRINA" behind each window's title, while somebody works as another branch than his own.
QString NaOutraFilial();
// Asks whoever works as another branch than his own whether to go on with "a Edição".
bool ContinuaEmOutraFilial(const QString &operacao);
