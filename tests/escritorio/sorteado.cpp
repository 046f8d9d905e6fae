#include "sorteado.h"

#include "base/clock.h"

namespace {

struct NadaAFazer
{
};

} // namespace

// He takes no risk that the program warns of.
Sorteado::Sorteado(quint32 semente) : m_sorte(semente) { conversa.recusa = {"etiqueta", "cancelar a inclusão"}; }

const Sorteado::Tarefa &Sorteado::uma(std::span<const Tarefa> tarefas)
{
    QList<const Tarefa *> urna;
    for (const Tarefa &tarefa : tarefas) urna.insert(0, tarefa.peso, &tarefa);
    return *urna[sorteia(0, int(urna.size()) - 1)];
}

std::optional<QString> Sorteado::tenta(const std::function<void()> &tarefa)
{
    try {
        tarefa();
        return QString();
    } catch (const NadaAFazer &) {
        return {};
    } catch (const std::runtime_error &recusa) {
        return QString::fromUtf8(recusa.what());
    }
}

qint64 Sorteado::umDos(const QString &sql)
{
    const QList<qint64> ultimos = numeros(sql + " order by 1 desc rows 5");
    if (ultimos.isEmpty()) throw NadaAFazer();
    return ultimos[sorteia(0, int(ultimos.size()) - 1)];
}

NotaDeTeste Sorteado::nota(const QString &remetente, const QString &destinatario)
{
    NotaDeTeste nota;
    nota.emitente = parte(remetente);
    nota.destinatario = parte(destinatario);
    nota.numero = sorteia(1, 999'999'999);
    nota.emissao = Clock::now();
    nota.tpAmb = 2;
    nota.modFrete = sorteia(0, 1);
    nota.itens = umaEm(25) ? sorteia(100, 170) : sorteia(1, 22); // a lorry of them is worth millions
    nota.volumes = sorteia(1, 60);
    nota.pesoL = Money::proportion(nota.volumes, sorteia(1000, 45'000), 1000, 3);
    nota.pesoB = nota.pesoL + nota.volumes;
    return nota;
}
