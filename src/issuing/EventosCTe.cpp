// The events of an authorised CT-e, and the numbers that never became one.
#include "issuing/DMCTE.h"

#include "app/DataModulo.h"
#include "app/forms/ConfirmarExcluir.h"
#include "base/clock.h"
#include "issuing/CartaDeCorrecao.h"
#include "issuing/Comum.h"
#include "issuing/Montagem.h"

#include <QRegularExpression>

namespace {

// The authority would cancel an annulled CT-e, or the annulment that a replacement names, all the same, and leave the
// other one without what it names.
constexpr auto quemCita = R"(
    select coalesce(CTRC_ANULADO_POR(B.CODIGO, B.COD_FILIAL),
        (select first 1 S.CODIGO from CTRC S where S.ANULAR_COD = B.ANULAR_COD and S.COD_FILIAL + 0 = B.COD_FILIAL
           and replace(S.CHAVE_ANULACAO, ' ', '') = B.CHAVE_ACESSO and S.CHAVE_ACESSO > ''
           and coalesce(S.PROTOCOLO_CANCELAMENTO, '') = '')) as NUMERO
    from CTRC B where B.CODIGO = :ctrc and B.COD_FILIAL = :filial)";

// Two of a bill's letters may have gone out as one event.
constexpr auto situacaoDaCarta = R"(
    select C.PROTOCOLO_TRANSMISSAO,
        (select count(distinct A.PROTOCOLO_TRANSMISSAO) from CARTA_CORRECAO A
         where A.PROTOCOLO_TRANSMISSAO > '' and A.TABELA_CORRIGIDA is not distinct from C.TABELA_CORRIGIDA
           and A.COD_TABELA_CORRIGIDA = C.COD_TABELA_CORRIGIDA
           and A.COD_FILIAL_TABELA_CORIGIDA = C.COD_FILIAL_TABELA_CORIGIDA) as TRANSMITIDAS
    from CARTA_CORRECAO C
    where C.COD_CARTA_CORRECAO = :COD_CARTA_CORRECAO and C.COD_FILIAL_GERACAO = :COD_FILIAL_GERACAO)";

} // namespace

// About the loaded document, from which the component takes key, issuer and protocol.
cte::TDetEvento &TDMCTE::CTe_NovoEvento(TdfeTpEvento tipo, int sequencia)
{
    Cte.EventoCTe.Evento.clear();
    cte::TInfEvento &evento = Cte.EventoCTe.Evento.emplace_back().InfEvento;
    evento.tpEvento = tipo;
    evento.nSeqEvento = sequencia;
    evento.dhEvento = Clock::now();
    return evento.detEvento;
}

QString TDMCTE::CTe_EnviarEvento()
{
    EnviaEvento(Cte);
    return Cte.WebServices.EnvEvento.EventoRetorno.retEvento.at(0).nProt;
}

bool TDMCTE::CTe_Cancelar(qint64 cod_ctrc, qint64 cod_filial, const QString &justificativa)
{
    if (!CarregarXml(cod_ctrc, cod_filial)) return false;
    const QString cita = LeLinha(quemCita, {{"ctrc", cod_ctrc}, {"filial", cod_filial}}).texto("NUMERO");
    if (!cita.isEmpty())
        throw EBrCTeException("O CTRC " + cita + " anula ou substitui este, ou o cita: cancele ou exclua antes esse.");
    cte::TDetEvento &pedido = CTe_NovoEvento(TdfeTpEvento::teCancelamento, 1);
    pedido.xJust = JustificativaAceita(justificativa);
    const QString protocolo = CTe_EnviarEvento();
    // The authorisation's answer may have got lost: the event has brought its protocol.
    LinhaDoDocumento::DoCTe(cod_ctrc, cod_filial)
        .altera({{"PROTOCOLO_CANCELAMENTO", protocolo}, {"PROTOCOLO_TRANSMISSAO", pedido.nProt}});
    return true;
}

bool TDMCTE::CTe_CartaCorrecaoEletronica(qint64 cod_ctrc, qint64 cod_filial_Ctrc, qint64 cod_carta_correcao,
                                         qint64 cod_filial_carta_correcao)
{
    const QVariantMap carta{{"COD_CARTA_CORRECAO", cod_carta_correcao},
                            {"COD_FILIAL_GERACAO", cod_filial_carta_correcao}};
    const Linha situacao = LeLinha(situacaoDaCarta, carta);
    if (!situacao) throw EBrCTeException(QStringLiteral("Carta de correção %1 não encontrada").arg(cod_carta_correcao));
    if (TemProtocolo(situacao)) return true;
    if (!CarregarXml(cod_ctrc, cod_filial_Ctrc)) {
        Message::warning("O arquivo XML do CT-e não foi encontrado");
        return false;
    }
    auto &correcoes = CTe_NovoEvento(TdfeTpEvento::teCCe, situacao.numero("TRANSMITIDAS") + 1).infCorrecao;
    correcoes =
        Correcoes(LeLinhas("select * from PROC_CARTA_CORRECAO(:COD_CARTA_CORRECAO, :COD_FILIAL_GERACAO)", carta),
                  LeDadosDoCTe(LeCTRC(cod_ctrc, cod_filial_Ctrc)).ctrc, Cte.Conhecimentos[0].CTe);
    if (correcoes.empty())
        throw EBrCTeException("Esta carta não muda nada no CT-e que a SEFAZ tem.\nNão é preciso transmiti-la.");
    // One before it may have got through unheard, and have its number.
    constexpr int ultima = 20;
    int &sequencia = Cte.EventoCTe.Evento.front().InfEvento.nSeqEvento;
    QString protocolo;
    while (protocolo.isEmpty()) try {
            protocolo = CTe_EnviarEvento();
        } catch (const EBrDFeException &) {
            if (!cStatRepetido(Cte.WebServices.EnvEvento.cStat) || ++sequencia > ultima) throw;
        }
    // It says what all of them say.
    Dados->script.execute(
        "update CARTA_CORRECAO set PROTOCOLO_TRANSMISSAO = :protocolo, DATA_TRANSMISSAO = :hoje "
        "where TABELA_CORRIGIDA = 'CTRC' and COD_TABELA_CORRIGIDA = :ctrc "
        "and COD_FILIAL_TABELA_CORIGIDA = :filial and "
            + CartaPorTransmitir("CARTA_CORRECAO"),
        {{"protocolo", protocolo}, {"hoje", Clock::today()}, {"ctrc", cod_ctrc}, {"filial", cod_filial_Ctrc}});
    return true;
}

QString TDMCTE::CTe_InutilizarNumeracao(int ano, int modelo, int serie, int NumeroInicial, int NumeroFinal,
                                        const QString &justificativa)
{
    if (!ConfirmaExclusao("Deseja realmente inutilizar\na numeração de CT-e?")) return {};
    ExigeCertificado(Cte);
    cte::TCTeInutilizacao &servico = Cte.WebServices.Inutilizacao;
    servico.Clear();
    QString protocolo;
    try {
        Cte.WebServices.Inutiliza(LeFilialDeTrabalho().texto("CNPJ"), justificativa, ano, modelo, serie, NumeroInicial,
                                  NumeroFinal);
    } catch (const EBrDFeException &) {
        // No service tells of a voiding. Its protocol may come with the refusal of a second one, or from its file.
        constexpr int jaInutilizada = 682;
        static const QRegularExpression noMotivo(R"(nProt:\s*(\d{15}))");
        if (servico.cStat != jaInutilizada) throw;
        protocolo = noMotivo.match(servico.xMotivo).captured(1);
        if (servico.Protocolo.isEmpty() && protocolo.isEmpty())
            throw EBrCTeException(servico.xMotivo
                                  + "\n\nEsta numeração já está inutilizada, mas a SEFAZ não repetiu o "
                                    "protocolo.\nConsulte-o no portal do CT-e.");
    }
    if (!servico.Protocolo.isEmpty()) protocolo = servico.Protocolo;
    Message::warning("Processado com sucesso.\n\nProtocolo da Receita Federal:\n" + protocolo);
    return protocolo;
}
