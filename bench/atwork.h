// The program at work in one of the companies of company.h: `Dados` is open and an administrator is logged in.
#pragma once

#include "app/DataModulo.h"
#include "app/UserControl.h"
#include "base/paths.h"
#include "base/settings.h"
#include "company.h"

struct AtWork
{
    explicit AtWork(qint64 bills) : AtWork(companyFolder(bills)) {}
    explicit AtWork(const QString &folder)
    {
        Paths::setProgramFolder(folder);
        Settings::reload();
        if (!data.emplace().DataModuleCreate()) qFatal("the company did not open");
        if (!Dados->UserControl1->TemUsuarios()) Dados->UserControl1->CriaAdministrador("MARIA", "MARIA", "ABC", 1);
        Dados->qrUsuario.reopen();
        Dados->qrUsuario.locate("UCPRIVILEGED", 1);
    }
    ~AtWork() { Dados->Desconecta(); }

    std::optional<TDados> data;
};
