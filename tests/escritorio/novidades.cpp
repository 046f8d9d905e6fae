// What the varied office doesn't have from the day before: recipients whom it doesn't know, letters that waited, trips
// that are called off, a month's dispatch notes on one invoice, and invoices changed without their guards.
#include "variado.h"

#include "app/DataModulo.h"
#include "base/rotinas.h"

std::vector<Sorteado::Tarefa> Variado::dasNovidades()
{
    const auto desiste = [this](const char *entrada, const char *chave, const std::function<qint64()> &qual) {
        return [=, this] {
            mudaDeIdeia(entrada, chave, qual(), [](Tela tela) { tela.aperta("BitBtn6"); }); // takes off a bill
        };
    };
    return {{"atender quem é novo", 3, [this] { atendeNovo(); }},
            {"mandar a carta", 1,
             [this] {
                 mandaCarta(umDos("select COD_CARTA_CORRECAO from CARTA_CORRECAO where " + semProtocolo
                                  + " and COD_FILIAL_GERACAO = " + Dados->qrFilial.string("COD_FILIAL")));
             }},
            {"desistir da viagem", 1,
             desiste("Transporte.Manifesto.Cadastrar", "COD_MANIFESTO",
                     [this] { return manifesto("PROTOCOLO_TRANSMISSAO is null"); })},
            {"desistir da saída", 1,
             desiste("Transporte.ControleDeEntregas.ControleDeSaidaParaEntregas", "COD_ENTREGAS_SAIDA",
                     [this] { return daFilial("COD_ENTREGAS_SAIDA", "ENTREGAS_SAIDA"); })},
            {"cobrar minutas", 1, [this] { cobraMinutas(); }},
            {"alterar duplicata", 1, [this] {
                 mudaDeIdeia("Faturamento.Duplicatas.AlteracaoAvancada", "COD_DUPLICATA",
                             duplicata("DATA_PAGAMENTO is null"),
                             umaDas({{{"DATA_VENCIMENTO", Clock::today().addDays(sorteia(0, 40))}}}));
             }}};
}

// A shop, or somebody at home. The nota registers them.
void Variado::atendeNovo()
{
    Carga carga = novaCarga();
    NotaDeTeste::Parte &ele = carga.nota.destinatario;
    const bool loja = umaEm(2), deConhecido = loja && umaEm(3);
    ele.CNPJCPF = QString::number(sorteia(loja ? 91'000'000 : 100'000'000, loja ? 99'999'999 : 999'999'999));
    if (deConhecido) ele.CNPJCPF = um({"90720002", "90730003", "90740004", "90750005"});
    if (loja) ele.CNPJCPF += deConhecido ? QString::number(sorteia(1000, 9999)) : "0001";
    for (int digito = 0; digito < 2; ++digito) ele.CNPJCPF += Modulo11(ele.CNPJCPF, loja ? 9 : 11);
    ele.xNome = "D'ÁVILA & IRMÃOS " + ele.CNPJCPF;
    if (!loja) ele.IE.clear();
    const qint64 numero = digitaConhecimento(carga);
    cargas()[numero] = carga;
    conferePreco(numero);
    transmite(numero);
}

void Variado::mandaCarta(qint64 carta)
{
    abre("Transporte.CartaDeCorrecao",
         [&](Tela tela) { tela.mostra("COD_CARTA_CORRECAO", carta).aperta("btnTransmitir"); });
    const QVariant protocolo = consulta("select PROTOCOLO_TRANSMISSAO from CARTA_CORRECAO "
                                        "where COD_CARTA_CORRECAO = :carta and COD_FILIAL_GERACAO = :filial",
                                        {{"carta", carta}, {"filial", Dados->qrFilial.value("COD_FILIAL")}});
    confere(!protocolo.toString().isEmpty() || conversa.ouvido.size() > 1, // such as that it corrects nothing
            QStringLiteral("Letter %1 wasn't sent, and nobody was told").arg(carta));
}

// An invoice knows no more of them than their sum.
void Variado::cobraMinutas()
{
    const Carga carga = novaCarga();
    cobraSemCtrc(carga.nota.emitente.CNPJCPF, despacha(carga).rounded(2), minutas);
}

void Variado::cobraSemCtrc(const QVariant &cnpj, Money valor, const QString &porque)
{
    const auto depois = qScopeGuard([this, antes = conversa.recusa] { conversa.recusa = antes; });
    conversa.recusa.removeOne("Nenhum CTRC foi selecionado");
    abre("btnDuplicata", [&](Tela duplicata) {
        duplicata.novo().digita({{"edtCnpj", cnpj}});
        duplicata.digita(condicoesDaDuplicata()).digita({{"VALOR", reais(valor)}, {"OBS", porque}}).grava();
    });
}
