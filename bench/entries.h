// Everything that opens from the main window's menu and ribbon, and what has to be done in it to see it.
#pragma once

#include "app/principal/Faixa.h"
#include "app/principal/Menu.h"
#include "base/clock.h"
#include "escritorio/escritorio.h"
#include "ui/application.h"

struct MenuEntry
{
    QString name;
    Tela::Passos steps;
    bool prints = false;
};

// Somebody is logged in.
inline std::vector<MenuEntry> menuEntries(const QRegularExpression &wanted)
{
    const auto paint = [](Tela window) {
        window.como<Window>().show();
        Application::processEvents();
    };
    const auto lastWeek = [](Tela period) {
        period.digita({{"edtDataInicio", Clock::today().addDays(-7)}, {"edtDataFim", Clock::today()}}).grava();
    };
    std::vector<MenuEntry> all;
    for (const ItemMenu &item : MenuPrincipal()) {
        if (item.janela.isEmpty() || !item.temTela()) continue;
        if (item.passos.contains("btnLocalizarExtrato!")) continue; // begins with the desktop's choice of a file
        all.push_back({item.nome, {}, item.acao == ItemMenu::Executa});
        if (item.passos.join(u' ').contains("=pergunta")) all.back().steps << lastWeek;
        if (!all.back().prints) all.back().steps << paint;
    }
    const QStringList withoutWindow{"btnCalculadora",   "btnNfEntrada", "btnBackup",
                                    "btnSuporteRemoto", "btnLogoff",    "btnSair"};
    const TfrmPrincipal main;
    for (const QToolButton *button : main.findChildren<QToolButton *>())
        if (dynamic_cast<const BotaoFaixa *>(button) && !withoutWindow.contains(button->objectName()))
            all.push_back({button->objectName(), {paint}});
    std::erase_if(all, [&](const MenuEntry &entry) { return !entry.name.contains(wanted); });
    return all;
}
