// The events of an authorised CT-e, and the numbers that never became one.
#include "issuing/DMCTE.h"

#include "app/forms/ConfirmarExcluir.h"
#include "base/clock.h"
#include "issuing/CartaDeCorrecao.h"
#include "issuing/Comum.h"
#include "issuing/Conferencia.h"
#include "issuing/Montagem.h"

#include <QRegularExpression>

namespace {

constexpr auto situacaoDaCarta = R"(
    select C.PROTOCOLO_TRANSMISSAO,
        (select count(distinct A.PROTOCOLO_TRANSMISSAO) from CARTA_CORRECAO A
         where A.PROTOCOLO_TRANSMISSAO > '' and A.TABELA_CORRIGIDA is not distinct from C.TABELA_CORRIGIDA
           and A.COD_TABELA_CORRIGIDA = C.COD_TABELA_CORRIGIDA
           and A.COD_FILIAL_TABELA_CORIGIDA = C.COD_FILIAL_TABELA_CORIGIDA) as TRANSMITIDAS
    from CARTA_CORRECAO C
    where C.COD_CARTA_CORRECAO = :COD_CARTA_CORRECAO and C.COD_FILIAL_GERACAO = :COD_FILIAL_GERACAO)";

// Those up to this letter that were never sent and concern the CT-e: it repeats them.
const QString cartasLevadas = R"(
    select A.COD_CARTA_CORRECAO, A.COD_FILIAL_GERACAO
    from CARTA_CORRECAO C
    join CARTA_CORRECAO A on A.TABELA_CORRIGIDA is not distinct from C.TABELA_CORRIGIDA
      and A.COD_TABELA_CORRIGIDA = C.COD_TABELA_CORRIGIDA
      and A.COD_FILIAL_TABELA_CORIGIDA = C.COD_FILIAL_TABELA_CORIGIDA
    where C.COD_CARTA_CORRECAO = :COD_CARTA_CORRECAO and C.COD_FILIAL_GERACAO = :COD_FILIAL_GERACAO
      and A.COD_CARTA_CORRECAO <= C.COD_CARTA_CORRECAO and )" + CartaPorTransmitir("A") + R"(
    order by A.COD_CARTA_CORRECAO desc)";

// It may have left the manifest since.
constexpr auto queODeclaram = R"(
    from MANIFESTO_CTE D
    join MANIFESTO M on M.COD_MANIFESTO = D.COD_MANIFESTO and M.COD_FILIAL_CADASTRO = D.COD_FILIAL
      and M.MODELO = D.MODELO
    where D.CHAVE_CTE = B.CHAVE_ACESSO and coalesce(M.PROTOCOLO_CANCELAMENTO, '') = ''))";

const QString impedimentos = R"(
    select
        (select count(*) from CARTA_CORRECAO C where C.TABELA_CORRIGIDA = 'CTRC' and C.PROTOCOLO_TRANSMISSAO > ''
           and C.COD_TABELA_CORRIGIDA = B.CODIGO and C.COD_FILIAL_TABELA_CORIGIDA = B.COD_FILIAL) as CARTAS,
        (select list(M.COD_MANIFESTO, ' e do MDF-e '))" + QString(queODeclaram) + R"( as MANIFESTO,
        (select max(iif(M.PROTOCOLO_ENCERRAMENTO > ''
           or M.DATA_IMPRESSAO + coalesce(M.HORA_IMPRESSAO, time '23:59') < :ontem, 1, 0)))" + queODeclaram +
    R"( as MANIFESTO_DEFINITIVO,
        (select M.COD_MANIFESTO from MANIFESTO M where M.COD_MANIFESTO = B.COD_MANIFESTO
           and M.COD_FILIAL_CADASTRO = B.COD_FILIAL_MANIFESTO and M.MODELO = B.MODELO_MANIFESTO
           and )" + EnviadoSemResposta("M") + R"() as MANIFESTO_SEM_RESPOSTA,
        )" + ComplementoAutorizado("B") + R"( as COMPLEMENTO,
        (select first 1 S.CODIGO from CTRC S where S.ANULAR_COD = B.ANULAR_COD and S.COD_FILIAL + 0 = B.COD_FILIAL
           and replace(S.CHAVE_ANULACAO, ' ', '') = B.CHAVE_ACESSO and S.CHAVE_ACESSO > '' and S.RECUSA_SEFAZ is null
           and coalesce(S.PROTOCOLO_CANCELAMENTO, '') = '') as SUBSTITUTO,
        CTRC_ANULADO_POR(B.CODIGO, B.COD_FILIAL) as ANULADO_POR
    from CTRC B where B.CODIGO = :ctrc and B.COD_FILIAL = :filial)";

// The authority annuls neither a complement nor an annulment.
QString EmVezDeCancelar(const cte::Conhecimento &documento)
{
    const QDateTime autorizado = documento.AutorizadoEm();
    switch (documento.CTe.ide.tpCTe) {
    case cte::TcteTipoCTe::tcComplemento:
        return "Um complemento também não pode ser anulado: acerte o valor dele com o cliente, na duplicata.";
    case cte::TcteTipoCTe::tcAnulacao:
        return "Se o frete anulado é devido, emita um CTRC de substituição.";
    default:
        if (autorizado.isValid() && autorizado.date().addDays(prazoDaAnulacao) < Clock::today())
            return QStringLiteral("Depois de %1 dias também não pode ser anulado: acerte o valor dele com o cliente, "
                                  "na duplicata, e o ICMS com o contador.").arg(prazoDaAnulacao);
        return comoAnular;
    }
}

// Of the last query.
int UltimaCarta(const TRetConsSitDFe &consulta)
{
    int ultima = 0;
    for (const TRetEventoDFe &evento : consulta.procEventoDFe)
        for (const TRetInfEvento &registro : evento.retEvento)
            if (registro.tpEvento == TdfeTpEvento::teCCe) ultima = std::max(ultima, registro.nSeqEvento);
    return ultima;
}

const QString temCarta = "O CT-e tem carta de correção, e por isso não pode mais ser cancelado.";

// What the authority would refuse in words that name no way out.
QString ImpedimentosDoCancelamento(qint64 cod_ctrc, qint64 cod_filial, const cte::Conhecimento &documento,
                                   bool soDefinitivos = false)
{
    const QDateTime autorizado = documento.AutorizadoEm();
    const Linha ctrc = LeLinha(
        impedimentos, {{"ctrc", cod_ctrc}, {"filial", cod_filial}, {"ontem", Clock::now().addDays(-1)}});
    const QString manifesto = ctrc.texto("MANIFESTO"), semResposta = ctrc.texto("MANIFESTO_SEM_RESPOSTA"),
                  complemento = ctrc.texto("COMPLEMENTO"), substituto = ctrc.texto("SUBSTITUTO"),
                  anuladoPor = ctrc.texto("ANULADO_POR");
    const bool tarde = autorizado.isValid() && autorizado.addDays(7) < Clock::now();
    const bool corrigido = ctrc.numero("CARTAS") > 0, viajou = ctrc.numero("MANIFESTO_DEFINITIVO") > 0;
    const bool definitivo = tarde || corrigido || viajou; // then the lorry's MDF-e would be cancelled in vain
    if (soDefinitivos && !definitivo) return {};
    return Frases({{tarde, "O CT-e foi autorizado há mais de 7 dias, e por isso não pode mais ser cancelado."},
                   {corrigido, temCarta},
                   {viajou, "O CT-e consta do MDF-e " + manifesto + ", e por isso não pode mais ser cancelado."},
                   {!definitivo && !manifesto.isEmpty(),
                    "O CT-e consta do MDF-e " + manifesto + ": cancele antes o MDF-e."},
                   {definitivo && anuladoPor.isEmpty(), EmVezDeCancelar(documento)},
                   {!semResposta.isEmpty(), "O CT-e está no manifesto " + semResposta +
                                                ", que pode já estar autorizado.\nTire-o antes do manifesto."},
                   {!complemento.isEmpty(), "O CT-e tem um complemento: cancele antes o CTRC " + complemento + '.'},
                   // The authority would cancel these two all the same, and leave the other one without what it names.
                   {!definitivo && !substituto.isEmpty(),
                    "O CTRC " + substituto + " substitui o que este anula: cancele antes o CTRC " + substituto + '.'},
                   {!anuladoPor.isEmpty(),
                    "O CT-e foi anulado ou substituído pelo CTRC " + anuladoPor
                        + (definitivo ? "." : ": cancele ou exclua antes esse.")}});
}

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
    if (!CarregarXml(cod_ctrc, cod_filial) || Superado(Cte.Conhecimentos[0])) return false;
    const cte::Conhecimento &documento = Cte.Conhecimentos[0];
    const QString impedimentos = ImpedimentosDoCancelamento(cod_ctrc, cod_filial, documento);
    const QString autorizacao = documento.protocolo().nProt; // none before its answer came: it is asked for on the way
    QString protocolo;
    if (impedimentos.isEmpty()) {
        CTe_NovoEvento(TdfeTpEvento::teCancelamento, 1).xJust = JustificativaAceita(justificativa);
        try {
            protocolo = CTe_EnviarEvento();
        } catch (const EBrDFeException &) {
            constexpr int corrigido = 523, emMDFeAutorizado = 528;
            if (cStatNaoConsta(Cte.WebServices.Consulta.cStat))
                throw EBrCTeException("A SEFAZ não tem este CT-e.\nExclua o CTRC. Se o DACTE já foi impresso em "
                                      "contingência, transmita-o antes de cancelá-lo.");
            if (Cte.WebServices.EnvEvento.cStat == corrigido) // by a letter whose answer got lost
                throw EBrCTeException(temCarta + '\n' + EmVezDeCancelar(documento));
            if (Cte.WebServices.EnvEvento.cStat != emMDFeAutorizado) throw;
            throw EBrCTeException(
                "O CT-e consta de um MDF-e autorizado, que este sistema não conhece ou que mudou depois.\n"
                "Use \"Verificar\" no manifesto em que ele viajou. Se nem assim puder cancelar o CT-e:\n" +
                EmVezDeCancelar(documento));
        }
    } else { // which came too late, when an earlier attempt got through unheard
        ProcuraChave(Cte, documento.NumID());
        const TRetEventoDFe *anterior = EventoRegistrado(Cte, TdfeTpEvento::teCancelamento);
        if (!anterior) throw EBrCTeException(impedimentos);
        protocolo = anterior->retEvento.front().nProt;
    }
    const QString &obtida = Cte.WebServices.Consulta.Retorno.protDFe.nProt;
    LinhaDoDocumento::DoCTe(cod_ctrc, cod_filial)
        .altera({{"PROTOCOLO_CANCELAMENTO", protocolo},
                 {"PROTOCOLO_TRANSMISSAO", autorizacao.isEmpty() ? obtida : autorizacao}});
    return true;
}

QString TDMCTE::CTe_SemCancelamento(qint64 cod_ctrc, qint64 cod_filial)
{
    if (!CarregarXml(cod_ctrc, cod_filial)) return {}; // the cancellation will say so
    return ImpedimentosDoCancelamento(cod_ctrc, cod_filial, Cte.Conhecimentos[0], true);
}

bool TDMCTE::CTe_CartaCorrecaoEletronica(qint64 cod_ctrc, qint64 cod_filial_Ctrc, qint64 cod_carta_correcao,
                                         qint64 cod_filial_carta_correcao)
{
    const QVariantMap carta{{"COD_CARTA_CORRECAO", cod_carta_correcao},
                            {"COD_FILIAL_GERACAO", cod_filial_carta_correcao}};
    const Linha situacao = LeLinha(situacaoDaCarta, carta);
    if (!situacao) throw EBrCTeException(QStringLiteral("Carta de correção %1 não encontrada").arg(cod_carta_correcao));
    if (!situacao.texto("PROTOCOLO_TRANSMISSAO").isEmpty()) return true;
    if (!CarregarXml(cod_ctrc, cod_filial_Ctrc) || Superado(Cte.Conhecimentos[0])) {
        // Since the bill was corrected, "Transmitir" can't write its text again.
        Message::warning("O arquivo xml do Cte não foi encontrado.\nTransmita esta carta no computador que transmitiu o "
                         "CT-e, em Transporte, Carta de Correção.\nSe ele não existe mais, use \"Transmitir\" no CTRC "
                         "para saber como recuperar o arquivo.");
        return false;
    }

    const std::vector<Linha> itens =
        LeLinhas("select * from PROC_CARTA_CORRECAO(:COD_CARTA_CORRECAO, :COD_FILIAL_GERACAO)", carta);
    const int transmitidas = situacao.numero("TRANSMITIDAS");
    auto &correcoes = CTe_NovoEvento(TdfeTpEvento::teCCe, transmitidas + 1).infCorrecao;
    correcoes = Correcoes(itens, LeDadosDoCTe(LeCTRC(cod_ctrc, cod_filial_Ctrc)), Cte.Conhecimentos[0].CTe,
                          transmitidas > 0);
    const std::vector<Linha> levadas = LeLinhas(cartasLevadas, carta);
    if (correcoes.empty() || levadas.empty())
        throw EBrCTeException("Esta carta não muda nada no CT-e que a SEFAZ tem.\nNão é preciso transmiti-la.");
    QString protocolo;
    try {
        protocolo = CTe_EnviarEvento();
    } catch (const EBrDFeException &) {
        // One before it may have got through unheard, and have its number: then that one gets its protocol first.
        const auto anterior = std::ranges::find_if(
            levadas, [&](const Linha &levada) { return levada.numero("COD_CARTA_CORRECAO") != cod_carta_correcao; });
        if (!cStatRepetido(Cte.WebServices.EnvEvento.cStat)) throw;
        if (anterior != levadas.end())
            return CTe_CartaCorrecaoEletronica(cod_ctrc, cod_filial_Ctrc, anterior->numero("COD_CARTA_CORRECAO"),
                                               anterior->numero("COD_FILIAL_GERACAO"))
                   && CTe_CartaCorrecaoEletronica(cod_ctrc, cod_filial_Ctrc, cod_carta_correcao,
                                                  cod_filial_carta_correcao);
        // What it said then can't be written again, as the bill has changed since: this one replaces it.
        int &sequencia = Cte.EventoCTe.Evento.front().InfEvento.nSeqEvento;
        sequencia = std::max(sequencia, UltimaCarta(Cte.WebServices.Consulta.Retorno)) + 1;
        protocolo = CTe_EnviarEvento();
    }
    const QVariantMap envio{{"PROTOCOLO_TRANSMISSAO", protocolo}, {"DATA_TRANSMISSAO", Clock::today()}};
    AlteraLinha("CARTA_CORRECAO", carta, envio);
    for (const Linha &levada : levadas) AlteraLinha("CARTA_CORRECAO", levada.valores, envio);
    CTe_MoverXmlTransmitido();
    return true;
}

QString TDMCTE::CTe_InutilizarNumeracao(int ano, int modelo, int serie, int NumeroInicial, int NumeroFinal,
                                        const QString &justificativa)
{
    if (!ConfirmaExclusao("Deseja realmente Inutilizar \na numeração de CT-e?")) return {};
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
            throw EBrCTeException(servico.xMotivo + "\n\nEsta numeração já está inutilizada, mas a SEFAZ não repetiu o "
                                                    "protocolo.\nConsulte-o no portal do CT-e.");
    }
    if (!servico.Protocolo.isEmpty()) protocolo = servico.Protocolo;
    Message::warning("Processado com sucesso..\n\nProtocolo da receita federal:\n" + protocolo);
    return protocolo;
}
