// "Aguarde um instante": shown before a long run and hidden after it. Showing it again changes nothing, and neither
// does hiding it when it is not there.
#pragma once

#include <QString>

#include <functional>
#include <stop_token>

void MostraTelaEspera();
void EscondeTelaEspera();
bool EmEspera(); // it is shown

// Shown for as long as this lives, whatever happens meanwhile.
class TelaEspera
{
public:
    TelaEspera() { MostraTelaEspera(); }
    ~TelaEspera() { EscondeTelaEspera(); }
    TelaEspera(const TelaEspera &) = delete;
    TelaEspera &operator=(const TelaEspera &) = delete;
};

// Runs what talks to the outside beside the window thread, while the wait screen is shown and offers to cancel. The
// work may not touch windows or databases. What it throws comes to the caller:
//
//     Espera([&](std::stop_token parar) { servidor.send(mensagem, texto, parar); });
void Espera(const std::function<void(std::stop_token parar)> &trabalho);
// The same, telling what is waited for in place of the sayings.
void EsperaAvisando(const QString &aviso, const std::function<void(std::stop_token parar)> &trabalho);
