// A clerk who does whatever there is to do, and reaches for the same bills as his colleagues.
#include "estacoes.h"

#include "app/DataModulo.h"
#include "app/UserControl.h"
#include "escritorio/placar.h"
#include "escritorio/variado.h"

#include <QThread>

namespace {

class Estacao : public Variado
{
public:
    // He takes no bill off a colleague's manifest. One lorry serves them all: that its last trip isn't over holds up
    // nobody. Goods that go home are turned round at once, for he may be killed between two saves.
    Estacao() : Variado(QRandomGenerator::global()->generate())
    {
        conversa.recusa << QStringList{"Enviar assim mesmo?", "já está no manifesto", "já foi cadastrado"};
    }

    void prepara() { conheceOMundo(); }
    void trabalha();
    void arremata();

private:
    void tenta(const char *nome, const std::function<void()> &tarefa);
    void confere(bool, const QString &) const override {} // a colleague may have changed it meanwhile
};

void Estacao::tenta(const char *nome, const std::function<void()> &tarefa)
{
    std::optional<QString> recusa = Sorteado::tenta(tarefa);
    while (recusa && recusa->contains("Sem conexão")) { // that comes back, or he is found hanging
        QThread::msleep(sorteia(200, 900));
        recusa = Sorteado::tenta(tarefa);
    }
    if (!recusa) return;
    Placar::conta(nome, *recusa);
    if (!recusa->isEmpty()) QThread::msleep(sorteia(20, 200));
}

void Estacao::trabalha()
{
    std::vector<Tarefa> tarefas = this->tarefas();
    // Both bills count again until he has cancelled one, as the program tells him: he may be killed before.
    std::erase_if(tarefas, [](const Tarefa &tarefa) { return tarefa.nome == u"desistir da anulação"_qs; });
    for (;;) {
        const Tarefa &tarefa = uma(tarefas);
        tenta(tarefa.nome, tarefa.faz);
    }
}

void Estacao::arremata()
{
    // Who closed a branch may have been killed before he opened it again, and the server holds his lock for a while.
    const auto reabre = [] { Dados->IB_Frelvano.execute("update FILIAL set STATUS = 'T' where STATUS = 'F'"); };
    while (!Sorteado::tenta(reabre).value_or(QString()).isEmpty()) QThread::msleep(500);
    for (const int filial : {1, 2}) {
        trabalhaNa(filial);
        for (const Tarefa &tarefa : semResposta()) tenta(tarefa.nome, tarefa.faz);
    }
}

void comoEstacao(void (Estacao::*trabalho)())
{
    TDados dados;
    if (!dados.DataModuleCreate() || !dados.qrUsuario.isActive()) return; // no server
    std::optional<Estacao> estacao;
    try {
        if (!dados.UserControl1->TemUsuarios()) {
            dados.UserControl1->CriaAdministrador("MARIA", "MARIA", "ABC", 1);
            dados.qrUsuario.reopen();
        }
        if (!dados.qrUsuario.locate("LOGIN", "MARIA")) return;
        estacao.emplace();
    } catch (const DatabaseError &) {
        return; // it went away meanwhile: the program, too, would say so and end
    }
    (*estacao.*trabalho)();
}

} // namespace

void Prepara() { comoEstacao(&Estacao::prepara); }
void Trabalha() { comoEstacao(&Estacao::trabalha); }
void Arremata() { comoEstacao(&Estacao::arremata); }
