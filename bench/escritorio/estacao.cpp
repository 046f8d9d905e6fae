// A clerk who does whatever there is to do, and reaches for the same bills as his colleagues.
#include "estacoes.h"

#include "app/DataModulo.h"
#include "base/clock.h"
#include "escritorio/escritorio.h"

#include <QRandomGenerator>
#include <QThread>

#include <iostream>

namespace {

const QString valido = "CANCELADO is distinct from 'T'", semProtocolo = "coalesce(PROTOCOLO_TRANSMISSAO, '') = ''";
const QString motivo = "O CLIENTE DESISTIU DO SERVIÇO";

int sorteia(int de, int ate) { return QRandomGenerator::global()->bounded(de, ate + 1); }

class Estacao : public Escritorio
{
public:
    // He takes no risk that the program warns of, and no bill off a colleague's manifest. One lorry serves them all: that
    // its last trip isn't over holds up nobody.
    Estacao()
    {
        conversa.recusa = {"incluí-la assim mesmo?", "Enviar assim mesmo?",   "já está no Manifesto",
                           "fora de sequência",      "Manifesto Anterior",    "Confirma a impressão?",
                           "cancelar a inclusão",    "lançar",                "financeiro"};
    }

    void trabalha();
    void arremata();

private:
    struct NadaAFazer {};
    struct Tarefa
    {
        const char *nome;
        int peso;
        std::function<void()> faz;
    };
    void tenta(const char *nome, const std::function<void()> &tarefa);
    qint64 umDos(const QString &sql);
    qint64 conhecimento(const QString &condicao);
    qint64 duplicataEmAberto();
    qint64 manifestoEmViagem();

    void digita();
    void altera(qint64 ctrc);
    void exclui(qint64 ctrc);
    void carrega();
};

void Estacao::tenta(const char *nome, const std::function<void()> &tarefa)
{
    QString recusa;
    try {
        tarefa();
    } catch (const NadaAFazer &) {
        return;
    } catch (const std::exception &erro) {
        recusa = QString::fromUtf8(erro.what()).simplified();
        QThread::msleep(sorteia(20, 200));
    }
    std::cout << nome << '\t' << qUtf8Printable(recusa) << std::endl;
}

// Among the latest few: colleagues are to meet.
qint64 Estacao::umDos(const QString &sql)
{
    const QList<qint64> ultimos = numeros(sql + " order by 1 desc rows 4");
    if (ultimos.isEmpty()) throw NadaAFazer();
    return ultimos[sorteia(0, int(ultimos.size()) - 1)];
}

qint64 Estacao::conhecimento(const QString &condicao)
{
    return umDos("select CODIGO from CTRC where " + valido + " and " + condicao);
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

void Estacao::digita()
{
    Carga carga;
    NotaDeTeste &nota = carga.nota;
    nota.emitente = parte("90720002000148");
    nota.destinatario = parte("90730003000173");
    nota.numero = sorteia(1, 999'999'999);
    nota.emissao = Clock::now();
    nota.tpAmb = 2;
    nota.modFrete = sorteia(0, 1);
    nota.volumes = sorteia(2, 60);
    nota.pesoB = nota.pesoL = nota.volumes * sorteia(8, 45);
    digitaConhecimento(carga);
}

void Estacao::altera(qint64 ctrc)
{
    comConhecimento(ctrc, [](Tela tela) {
        tela.edita().digita({{"PESO_CUBADO", sorteia(3000, 6000)}}).aperta("btnCalcular").grava();
    });
}

void Estacao::exclui(qint64 ctrc)
{
    comConhecimento(ctrc, [](Tela tela) {
        tela.aperta("BtExcluir", {[](Tela certeza) { certeza.digita({{"edtExcluir", "EXCLUIR"}}).grava(); }});
    });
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
        {"digitar", 8, [&] { digita(); }},
        {"alterar", 3, [&] { altera(conhecimento(aberto)); }},
        {"excluir", 1, [&] { exclui(conhecimento(aberto)); }},
        {"transmitir", 4, [&] { transmite(conhecimento(semProtocolo)); }},
        {"manifestar", 2, [&] { carrega(); }},
        {"encerrar", 1, [&] { encerra(manifestoEmViagem()); }},
        {"faturar", 1, [&] { fatura(Clock::today().addDays(-1), Clock::today()); }},
        {"receber", 1, [&] { recebe(duplicataEmAberto()); }},
        {"cancelar fatura", 2, [&] { cancelaDuplicata(duplicataEmAberto(), motivo); }},
        {"cancelar CT-e", 1, [&] { cancela(conhecimento("COD_DUPLICATA is null and not " + semProtocolo), motivo); }}};
    QList<const Tarefa *> urna;
    for (const Tarefa &tarefa : tarefas) urna.insert(0, tarefa.peso, &tarefa);
    for (;;) {
        const Tarefa &tarefa = *urna[sorteia(0, int(urna.size()) - 1)];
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
        tenta("cancelar de novo", [&] { cancela(ctrc, motivo); });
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
