// What the made-up carrier carries and bills.
#include "demonstracao.h"

#include "app/DataModulo.h"
#include "base/clock.h"
#include "sefaz/sefaz.h"

namespace {

const QString alvorada = "90720002000148", valeVerde = "90730003000173", boaSerra = "90740004000107",
              londrinense = "90750005000124", marina = "90020030053";
constexpr int paraCuritiba = 1, paraSaoPaulo = 3, paraLondrina = 4;

} // namespace

void Demonstracao::clientes()
{
    abre("btnCliente", [](Tela cliente) {
        cliente.mostra("CNPJ", alvorada);
        cliente.aperta("btnNovoContato",
                       {[](Tela contato) { contato.digita({{"NOME", "RENATA, DA EXPEDIÇÃO"}}).grava(); }});
        cliente.aperta("btnRegistrarAtendimento", {[](Tela atendimento) {
                           atendimento.digita({{"edtTipoAtendimento", 1},
                                               {"edtSetor", 2},
                                               {"edtDescricao", "PEDIU COLETAS SEMPRE ANTES DO ALMOÇO"}});
                           atendimento.grava();
                       }});
        cliente.aperta("btnRegistraPendenciaFaturamento", {[](Tela pendencia) {
                           pendencia.digita({{"COMENTARIO", "ENVIAR OS COMPROVANTES DE ENTREGA COM A FATURA"}}).grava();
                       }});
    });
}

Escritorio::Carga Demonstracao::novaCarga(int rota)
{
    Carga carga{.rota = rota};
    NotaDeTeste &nota = carga.nota;
    nota.emitente = parte(alvorada);
    nota.destinatario = parte(rota == paraSaoPaulo   ? boaSerra
                              : rota == paraLondrina ? londrinense
                              : sorteia(1, 5) == 1   ? marina
                                                     : valeVerde);
    nota.numero = ++m_nota;
    nota.emissao = Clock::now();
    nota.tpAmb = 2;
    nota.modFrete = sorteia(1, 3) == 1 ? 1 : 0;
    nota.itens = sorteia(4, 22);
    nota.volumes = sorteia(2, 60);
    nota.pesoL = nota.volumes * sorteia(8, 45);
    nota.pesoB = nota.pesoL + nota.volumes;
    return carga;
}

qint64 Demonstracao::emite(const Carga &carga)
{
    const qint64 ctrc = digitaConhecimento(carga);
    transmite(ctrc);
    return ctrc;
}

// A lorry leaves on Mondays and Thursdays, and today. A day later its goods go out, and the day after they are there.
void Demonstracao::fretesDoDia()
{
    const QDate dia = Clock::today();
    if (dia.dayOfWeek() <= Qt::Friday) chegam();
    if (dia.dayOfWeek() == Qt::Monday || dia.dayOfWeek() == Qt::Thursday || dia == m_hoje) partem();
}

void Demonstracao::chegam()
{
    if (!m_emEntrega.isEmpty()) confirmaEntrega(std::exchange(m_emEntrega, {}));
    for (const auto &[viagem, manifesto] : std::exchange(m_naEstrada, {})) {
        encerra(manifesto);
        saiParaEntrega(viagem);
        m_emEntrega << viagem.ctrcs;
    }
}

void Demonstracao::partem()
{
    constexpr int rotas[] = {paraCuritiba, paraSaoPaulo, paraCuritiba, paraLondrina};
    const bool autonomo = ++m_viagens % 3 == 0;
    Viagem viagem{rotas[m_viagens % 4], autonomo ? joaquim : celia, autonomo ? "JQS2B04" : "SRC1A01", {}};
    for (int quantas = sorteia(2, 3); quantas > 0; --quantas) {
        const Carga carga = novaCarga(viagem.rota);
        if (quantas == 1) {
            if (m_viagens % 2) cota(carga);
            const qint64 coleta = pedeColeta(carga);
            if (Clock::today() < m_hoje)
                abre("Transporte.Coletas.AlterarStatus", [&](Tela status) {
                    status.digita({{"edtColeta", coleta}}).aperta("btnAddColeta").digita({{"edtStatus", 3}}).grava();
                });
        }
        viagem.ctrcs << emite(carga);
    }
    if (m_viagens % 8 == 0) cancela(emite(novaCarga(viagem.rota)), "O CLIENTE DESISTIU DO EMBARQUE");
    m_naEstrada << NaEstrada{viagem, manifesta(viagem)};
    autoriza(m_naEstrada.last().manifesto);
}

// The bills of each half month are invoiced the day after. Most customers pay when it is due; some never do.
void Demonstracao::cobrancaDoDia()
{
    const QDate dia = Clock::today();
    if ((dia.day() == 1 || dia.day() == 16) && m_viagens > 1) {
        const QList<qint64> novas = fatura(dia.addMonths(-1), dia.addDays(-1));
        if (dia.addDays(15) < m_hoje) remete(novas);
    }
    QList<qint64> peloBanco;
    const QString vencem = "select COD_DUPLICATA from DUPLICATA where DATA_VENCIMENTO = :dia order by 1";
    for (const qint64 duplicata : numeros(vencem, {{"dia", dia}})) {
        if (duplicata % 4 == 3) recebe(duplicata);
        else if (duplicata % 4 != 0) peloBanco << duplicata;
    }
    if (!peloBanco.isEmpty()) recebePeloBanco(peloBanco);
}

void Demonstracao::casosRaros()
{
    const qint64 complementado = emite(novaCarga(paraCuritiba));
    comConhecimento(complementado, [](Tela ctrc) {
        ctrc.aperta("btnComplemento", {[](Tela valores) {
                        valores.digita({{"VALOR_TOTAL", 50}, {"BASE_CALCULO", 50}, {"VALOR_ICMS", 6}}).grava();
                    }});
        ctrc.aperta("btnTransmitirCTe");
    });

    abre("Transporte.ControleDeEntregas.EntregarMercadorias", [&](Tela retirada) {
        retirada.novo().digita({{"edtNome", "OTÁVIO PRADO"}, {"edtFilial", 1}, {"edtCodCtrc", complementado}});
        retirada.aperta("btnAdd").grava();
    });

    const qint64 corrigido = emite(novaCarga(paraLondrina));
    Dados->script.execute("insert into CTRC_USUARIO_APTO_ALTERACAO (COD_USUARIO) values (101)");
    comConhecimento(corrigido, [](Tela ctrc) {
        ctrc.edita().digita({{"COD_CFOP", 6353}}).grava({[](Tela carta) { carta.aperta("btnTransmitir"); }});
    });
    cadastra("Faturamento.BloquearCTRC",
             {{"COD_FILIAL_CTRC", 1}, {"COD_CTRC", corrigido}, {"MOTIVO", "AVARIA EM APURAÇÃO"}});

    // With the latest bill, so that the next manifest isn't asked about a gap in the numbers.
    const qint64 desistido = manifesta({paraLondrina, celia, "SRC1A02", {corrigido}});
    autoriza(desistido);
    comManifesto(desistido, [](Tela tela) { tela.aperta("cxButton2", {justifica("O CAMINHÃO QUEBROU NO PÁTIO")}); });

    const QList<qint64> vencidas =
        numeros("select COD_DUPLICATA from DUPLICATA where DATA_PAGAMENTO is null order by 1");
    cancelaDuplicata(vencidas.last(), "O CLIENTE PEDIU UMA FATURA POR PEDIDO");
    entregaEmCustodia(vencidas[0]);
    abre("btnDuplicata", [&](Tela duplicata) {
        duplicata.mostra("COD_DUPLICATA", vencidas[0])
            .aperta("btnRegistrarAtendimento", {[](Tela ligacao) {
                        ligacao.digita({{"edtTipo", 2}, {"mmoComentario", "Promete pagar na sexta-feira."}}).grava();
                    }});
    });

    abre("Transporte.MinutasDeDespacho", [](Tela minuta) {
        minuta.novo().digita({{"REMETENTE.edtCnpj", alvorada},
                              {"DESTINATARIO.edtCnpj", boaSerra},
                              {"edtCodRota", paraSaoPaulo},
                              {"PESO", 85},
                              {"VALOR_MERCADORIA", 2400},
                              {"CIF_FOB", "C"}});
        minuta.aperta("btnCalcular").grava();
    });

    for (int i = 0; i < 2; ++i) m_sefaz.nfe.publicar(novaCarga(paraCuritiba).nota);
    abre("Transporte.NFe.DistribuidasParaTransportadora", [](Tela lote) { lote.novo(); });
    cadastra("btnRecebeMercadoria", {{"COD_ROTA", paraCuritiba},
                                     {"NF", ++m_nota},
                                     {"VOLUMES", 10},
                                     {"COD_ESPECIE_MERCADORIA", 2},
                                     {"DESTINO", "VALE VERDE"}});
    digitaConhecimento(novaCarga(paraCuritiba)); // waits to be transmitted

    const qint64 excluido = digitaConhecimento(novaCarga(paraCuritiba));
    exclui(excluido);
    inutiliza(excluido);
}
