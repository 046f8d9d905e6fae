// "Aguarde um instante": shown before a long run and hidden after it. Calls may be nested or repeated.
#pragma once

void MostraTelaEspera();
void EscondeTelaEspera();

class TelaEspera
{
public:
    TelaEspera() { MostraTelaEspera(); }
    ~TelaEspera() { EscondeTelaEspera(); }
    TelaEspera(const TelaEspera &) = delete;
    TelaEspera &operator=(const TelaEspera &) = delete;
};
