#include "variado.h"

#include "app/DataModulo.h"
#include "base/clock.h"

#include <iostream>

namespace {

// Of the made-up carrier; each has a rate table.
const QString alvorada = "90720002000148", valeVerde = "90730003000173", boaSerra = "90740004000107",
              londrinense = "90750005000124", marina = "90020030053";
const QString motorista = "90040050050", motivo = "O CLIENTE DESISTIU DO SERVIÇO";
const QString autorizado = "PROTOCOLO_TRANSMISSAO is not null", livre = "COD_DUPLICATA is null";

struct NadaAFazer {};

} // namespace

Variado::Variado(quint32 semente) : m_sorte(semente)
{
    // He takes no risk that the program warns of.
    conversa.recusa = {"assim mesmo?", "já está no Manifesto", "fora de sequência", "Manifesto Anterior",
                       "Confirma a impressão?", "cancelar a inclusão", "lançar", "financeiro", "imprimir a carta",
                       "Deseja alterar a data"};
}

QStringList Variado::trabalha(int tarefas)
{
    const Tarefa todas[] = {
        {"digitar", 9, [&] { digita(); }},
        {"transmitir", 8, [&] { transmite(ctrc("PROTOCOLO_TRANSMISSAO is null")); }},
        {"corrigir", 3, [&] { corrige(ctrc("PROTOCOLO_TRANSMISSAO is null and " + livre)); }},
        {"complementar", 1, [&] { complementa(ctrc(autorizado + " and TIPO_CTRC = 'NORMAL'")); }},
        {"anular e substituir", 1, [&] { anulaESubstitui(ctrc(autorizado + " and TIPO_CTRC = 'NORMAL'")); }},
        {"cancelar CT-e", 1, [&] { cancela(ctrc(autorizado + " and COD_MANIFESTO is null and " + livre), motivo); }},
        {"manifestar", 2, [&] {
             autoriza(manifesta({1, motorista, "SRC1A01", {ctrc(autorizado + " and COD_MANIFESTO is null")}}));
         }},
        {"faturar", 2, [&] { fatura(Clock::today().addDays(-3), Clock::today()); }},
        {"receber", 1, [&] { recebe(duplicata("DATA_PAGAMENTO is null")); }},
        {"estornar", 1, [&] { estorna(duplicata("DATA_PAGAMENTO is not null")); }},
        {"mudar o vencimento", 1, [&] { adia(duplicata("DATA_PAGAMENTO is null")); }},
        {"cancelar fatura", 1, [&] { cancelaDuplicata(duplicata("DATA_PAGAMENTO is null"), motivo); }}};
    QList<const Tarefa *> urna;
    for (const Tarefa &tarefa : todas) urna.insert(0, tarefa.peso, &tarefa);
    QStringList recusas;
    while (tarefas-- > 0) {
        const Tarefa &tarefa = *urna[sorteia(0, int(urna.size()) - 1)];
        try {
            tarefa.faz();
        } catch (const NadaAFazer &) {
        } catch (const std::runtime_error &recusa) {
            recusas << tarefa.nome + QStringLiteral(": ") + QString::fromUtf8(recusa.what());
        }
    }
    return recusas;
}

qint64 Variado::umDos(const QString &tabela, const QString &coluna, const QString &condicao)
{
    const QList<qint64> todos =
        numeros(QStringLiteral("select %1 from %2 where %3 order by 1 desc rows 8").arg(coluna, tabela, condicao));
    if (todos.isEmpty()) throw NadaAFazer();
    return todos[sorteia(0, int(todos.size()) - 1)];
}

Escritorio::Carga Variado::novaCarga()
{
    static const std::pair<QString, int> destinos[] = {
        {valeVerde, 1}, {marina, 1}, {boaSerra, 3}, {londrinense, 4}};
    const auto &[destino, rota] = destinos[sorteia(0, 3)];
    Carga carga{.rota = rota};
    NotaDeTeste &nota = carga.nota;
    nota.emitente = parte(alvorada);
    nota.destinatario = parte(destino);
    nota.numero = ++m_nota;
    nota.emissao = Clock::now();
    nota.tpAmb = 2;
    nota.modFrete = sorteia(0, 1);
    nota.itens = sorteia(1, 22);
    nota.volumes = sorteia(1, 60);
    nota.pesoL = nota.volumes * sorteia(1, 45);
    nota.pesoB = nota.pesoL + nota.volumes;
    return carga;
}

// Each party of a bill may pay it.
Tela::Valores Variado::pagador()
{
    switch (sorteia(0, 5)) {
    case 0: return {{"TOMADOR_SERVICO", "REMETENTE"}};
    case 1: return {{"TOMADOR_SERVICO", "DESTINARIO"}};
    case 2: return {{"edtCnpjConsignatario", boaSerra}, {"TOMADOR_SERVICO", "RECEBEDOR"}};
    case 3: return {{"edtCnpjConsignatario", londrinense}, {"CONSIGNATARIO_FRETE", "A"}};
    case 4: return {{"FATURAR_PARA_REDESPACHO", "T"}, {"edtCnpjClienteRedespacho", boaSerra}};
    default: return {};
    }
}

void Variado::digita()
{
    Carga carga = novaCarga();
    carga.complementa = [this](Tela ctrc) {
        ctrc.digita(pagador());
        if (sorteia(1, 4) == 1) ctrc.digita({{"DESCONTO_PARA_DUPLICATA", sorteia(1, 20)}});
        if (sorteia(1, 4) == 1) ctrc.digita({{"VALOR_OUTROS", sorteia(1, 90)}}).aperta("btnCalcular");
        if (sorteia(1, 6) == 1) ctrc.digita({{"VALOR_TOTAL", sorteia(50, 900)}});
    };
    digitaConhecimento(carga);
}

void Variado::corrige(qint64 numero)
{
    comConhecimento(numero, [this](Tela ctrc) {
        ctrc.edita().digita(pagador());
        if (sorteia(0, 1)) ctrc.digita({{"PESO_CUBADO", sorteia(100, 6000)}});
        if (sorteia(1, 4) == 1) ctrc.digita({{"VALOR_OUTROS", sorteia(0, 50)}}).aperta("btnCalcular");
        ctrc.grava();
    });
}

void Variado::complementa(qint64 numero)
{
    comConhecimento(numero, [this](Tela ctrc) {
        ctrc.aperta("btnComplemento", {[this](Tela valores) {
            valores.digita({{"VALOR_TOTAL", sorteia(5, 300)}}).grava();
        }});
        ctrc.aperta("btnTransmitirCTe");
    });
}

void Variado::anulaESubstitui(qint64 numero)
{
    Carga carga = novaCarga();
    const auto com = [&](const Tela::Valores &valores) {
        carga.nota.numero = ++m_nota;
        carga.complementa = [valores](Tela ctrc) { ctrc.digita(valores); };
        const qint64 novo = digitaConhecimento(carga);
        transmite(novo);
        return consulta("select CHAVE_ACESSO from CTRC where CODIGO = :novo", {{"novo", novo}});
    };
    const QVariant total = consulta("select VALOR_TOTAL from CTRC where CODIGO = :n", {{"n", numero}});
    const QVariant anulacao = com({{"TIPO_CTRC", "ANULAÇÃO"}, {"ANULAR_COD", numero}, {"VALOR_TOTAL", total}});
    com({{"TIPO_CTRC", "SUBSTITUIÇÃO"}, {"ANULAR_COD", numero}, {"CHAVE_ANULACAO", anulacao}});
}

void Variado::estorna(qint64 numero)
{
    abre("btnDuplicata", [&](Tela tela) { tela.mostra("COD_DUPLICATA", numero).aperta("btnEstornar"); });
}

void Variado::adia(qint64 numero)
{
    abre("btnDuplicata", [&](Tela tela) {
        tela.mostra("COD_DUPLICATA", numero).edita();
        tela.digita({{"DATA_VENCIMENTO", Clock::today().addDays(sorteia(1, 60))}}).grava();
    });
}
