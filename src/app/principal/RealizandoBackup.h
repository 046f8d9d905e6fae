// Runs the database server's backup and shows how far it is.
#pragma once

#include "app/inicio/Andamento.h"

class TfrmRealizandoBackup : public TfrmAndamento
{
public:
    explicit TfrmRealizandoBackup(const QString &arquivo);
};

// The whole of it: the backup, its copy under the chosen name with date and time, and only then the settings' note of
// it. False: it failed, and nothing is noted.
bool CopiaDeSeguranca(const QString &escolhido);
