// "Aguarde um instante": shown before a long run and hidden after it. Showing it again changes nothing, and neither does
// hiding it when it is not there.
#pragma once

void MostraTelaEspera();
void EscondeTelaEspera();

// Shown for as long as this lives, whatever happens meanwhile.
class TelaEspera
{
public:
    TelaEspera() { MostraTelaEspera(); }
    ~TelaEspera() { EscondeTelaEspera(); }
    TelaEspera(const TelaEspera &) = delete;
    TelaEspera &operator=(const TelaEspera &) = delete;
};
