// Records that colleagues send, close or cancel while they are open for editing here.
#pragma once

#include "data/query.h"

// Once `registro` is being edited, neither it nor `partes`, which are stored before its save, are written any more when
// one of these columns has changed on the server since. For a window that can't hold its lock (TravaAoEditar):
//
//     MantemSituacao(TbPrincipal, {"PROTOCOLO_TRANSMISSAO"}, {&qrPercurso});
void MantemSituacao(Query &registro, const QStringList &colunas, const QList<Query *> &partes = {});

// Keeps colleagues off the row until the transaction ends. False: one of them has changed or deleted it since it was
// read, and what the user was asked may no longer hold.
bool TravaComoVisto(Query &registro);
