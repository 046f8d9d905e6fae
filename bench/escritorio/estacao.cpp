// A clerk who does whatever there is to do, and reaches for the same bills as his colleagues.
#include "estacoes.h"

#include "app/DataModulo.h"
#include "base/clock.h"
#include "escritorio/placar.h"
#include "escritorio/sorteado.h"

#include <QThread>

namespace {

class Estacao : public Sorteado
{
public:
    // He takes no bill off a colleague's manifest. One lorry serves them all: that its last trip isn't over holds up
    // nobody.
    Estacao() : Sorteado(QRandomGenerator::global()->generate())
    {
        conversa.recusa << QStringList{"incluí-la assim mesmo?", "Enviar assim mesmo?", "já está no Manifesto"};
    }

    void trabalha();
    void arremata();

private:
    void tenta(const char *nome, const std::function<void()> &tarefa);
    qint64 conhecimento(const QString &condicao);
    qint64 duplicataEmAberto();
    qint64 manifestoEmViagem();
    void carrega();
};

void Estacao::tenta(const char *nome, const std::function<void()> &tarefa)
{
    const std::optional<QString> recusa = Sorteado::tenta(tarefa);
    if (!recusa) return;
    Placar::conta(nome, *recusa);
    if (!recusa->isEmpty()) QThread::msleep(sorteia(20, 200));
}

qint64 Estacao::conhecimento(const QString &condicao)
{
    return umDos("select CODIGO from CTRC where DATA_EMISSAO is not null and " + valido + " and " + condicao);
}

qint64 Estacao::duplicataEmAberto()
{
    return umDos("select COD_DUPLICATA from DUPLICATA where DATA_PAGAMENTO is null and " + valido);
}

qint64 Estacao::manifestoEmViagem()
{
    return umDos("select COD_MANIFESTO from MANIFESTO where PROTOCOLO_TRANSMISSAO > '' "
                 "and PROTOCOLO_ENCERRAMENTO is null and PROTOCOLO_CANCELAMENTO is null");
}

void Estacao::carrega()
{
    const QString livre = "COD_MANIFESTO is null and not " + semProtocolo;
    const QSet<qint64> ctrcs{conhecimento(livre), conhecimento(livre)};
    autoriza(manifesta({1, "90040050050", "SRC1A01", ctrcs.values()}));
}

void Estacao::trabalha()
{
    const QString aberto = "COD_DUPLICATA is null and " + semProtocolo;
    const Tarefa tarefas[] = {
        {"digitar", 8, [&] { digitaConhecimento({nota("90720002000148", "90730003000173")}); }},
        {"receber mercadoria", 4, [&] { recebeMercadoria({nota("90720002000148", "90730003000173")}); }},
        {"alterar", 3, [&] { altera(conhecimento(aberto), {{"PESO_CUBADO", sorteia(3000, 6000)}}); }},
        {"excluir", 1, [&] { exclui(conhecimento(aberto)); }},
        {"transmitir", 4, [&] { transmite(conhecimento(semProtocolo)); }},
        {"manifestar", 2, [&] { carrega(); }},
        {"encerrar", 1, [&] { encerra(manifestoEmViagem()); }},
        {"faturar", 1, [&] { fatura(Clock::today().addDays(-1), Clock::today()); }},
        {"receber", 1, [&] { recebe(duplicataEmAberto()); }},
        {"cancelar fatura", 2, [&] { cancelaDuplicata(duplicataEmAberto(), motivo); }},
        {"cancelar CT-e", 1, [&] { cancela(conhecimento("COD_DUPLICATA is null and not " + semProtocolo), motivo); }}};
    for (;;) {
        const Tarefa &tarefa = uma(tarefas);
        tenta(tarefa.nome, tarefa.faz);
    }
}

void Estacao::arremata()
{
    const QString enviados = " where CHAVE_ACESSO is not null and " + semProtocolo;
    for (const qint64 ctrc : numeros("select CODIGO from CTRC" + enviados))
        tenta("retransmitir", [&] { transmite(ctrc); });
    for (const qint64 manifesto : numeros("select COD_MANIFESTO from MANIFESTO" + enviados))
        tenta("retransmitir", [&] { autoriza(manifesto); });
    for (const qint64 ctrc : numeros("select CODIGO from CTRC join CTRC_BLOQUEADOS on COD_CTRC = CODIGO "
                                     "where COD_DUPLICATA is null and " + valido))
        tenta("cancelar de novo", [&] {
            try {
                cancela(ctrc, motivo);
            } catch (const std::runtime_error &) { // it never left, and now it is too late
                if (!consulta("select 1 from CTRC_BLOQUEADOS where COD_CTRC = :n", {{"n", ctrc}}).isNull()) throw;
            }
        });
}

void comoEstacao(void (Estacao::*trabalho)())
{
    TDados dados;
    if (!dados.DataModuleCreate() || !dados.qrUsuario.isActive() || !dados.qrUsuario.first()) return; // no server
    std::optional<Estacao> estacao;
    try {
        estacao.emplace();
    } catch (const DatabaseError &) {
        return; // it went away meanwhile: the program, too, would say so and end
    }
    (*estacao.*trabalho)();
}

} // namespace

void Trabalha() { comoEstacao(&Estacao::trabalha); }
void Arremata() { comoEstacao(&Estacao::arremata); }
