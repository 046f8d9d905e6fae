#include "ctrc/bill/EmDia.h"

#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "app/usuarios/Captcha.h"
#include "base/message.h"
#include "ctrc/bill/Anulacao.h"
#include "ctrc/bill/Calculo.h"
#include "ctrc/bill/DadosImpressos.h"
#include "ctrc/bill/Travas.h"
#include "issuing/Comum.h"
#include "issuing/DMCTE.h"

namespace {

// A row with what a bill names; none where it names nothing.
struct LinhaLida : Query
{
    LinhaLida(const QString &sql, const QVariantMap &valores) : Query(Dados->IB_Frelvano)
    {
        select(sql).parameters(valores).open();
        first();
    }
};

LinhaLida cliente(const Query &ctrc, const char *coluna)
{
    return {"select CLIENTE.*, ENDERECO_ENTREGA_UF as UF from CLIENTE where COD_CLIENTE = :cliente",
            {{"cliente", ctrc.value(coluna)}}};
}

// These take over what another bill says, and what has been printed travels with the goods.
bool ficaComoEsta(const DataSet &ctrc)
{
    return Transmitido(ctrc) || CompletaOuAnula(ctrc) || !ctrc.isNull("DATA_IMPRESSAO");
}

// Its answer got lost. Sent again it only comes home, as it was.
bool estaNaSefaz(const DataSet &ctrc)
{
    TDMCTE DMCTE;
    return ProcuraEnvios(DMCTE.Cte, ctrc.string("CHAVE_ACESSO")).recebida;
}

// A new company's first one: what is authorised as a test stays among its business, and no goods may travel with it.
bool confirmaTeste()
{
    return Dados->tbParametro_CTRC.string("HAMBIENTE_CTE") != u"Homologação"
           || !NuncaEmitiuCTe()
           || Message::confirm("O ambiente é o de homologação: este CT-e será um teste, sem valor fiscal, e o CTRC\r\n"
                               "ficará no faturamento, nos livros e no SPED. Faça testes em uma cópia da pasta.\r\n\r\n"
                               "Para emitir de verdade, escolha Produção em Ferramentas, Parâmetros, CTRC, CT-e."
                               "\r\n\r\nTransmitir como teste?",
                               Message::Answer::No);
}

bool digitaCodigo()
{
    if (TfrmCaptcha().exec() == QDialog::Accepted) return true;
    Message::information("Operação Cancelada");
    return false;
}

// Once in a run over many bills.
bool umaVez(const char *pergunta, const std::function<bool()> &confirma, RespostasDoLote *doLote)
{
    if (!doLote) return confirma();
    const QStringList qual{pergunta};
    if (!doLote->contains(qual)) doLote->insert(qual, confirma());
    return doLote->value(qual);
}

// What the authority has needs no question.
bool comOGravado(qint64 codigo, qint64 filial,
                 const std::function<bool(const Conhecimento &, const QVariantMap &impressos)> &confirma)
{
    const QVariantMap chave{{"ctrc", codigo}, {"filial", filial}};
    LinhaLida ctrc("select * from CTRC where CODIGO = :ctrc and COD_FILIAL = :filial", chave);
    if (Transmitido(ctrc)) return true;
    const DataRow impressos = Dados->IB_Frelvano.row(
        "select * from CTRC_DADOS_IMPRESSOS where COD_CTRC = :ctrc and COD_FILIAL_CTRC = :filial", chave);
    const LinhaLida remetente = cliente(ctrc, "COD_CLIENTE_ORIGEM"),
                    destinatario = cliente(ctrc, "COD_CLIENTE_DESTINO"), recebedor = cliente(ctrc, "COD_CONSIGNATARIO"),
                    redespacho = cliente(ctrc, "COD_CLIENTE_REDESPACHO");
    const LinhaLida transportador(
        "select T.*, U.DESCRICAO as UF from TRANSPORTADORES T left join UF U on U.COD_UF = T.COD_UF "
        "where COD_TRANSPORTADOR = :codigo and COD_FILIAL = :filial",
        {{"codigo", ctrc.value("COD_REDESPACHO")}, {"filial", ctrc.value("COD_FILIAL_REDESPACHO")}});
    const Query rota(Dados->IB_Frelvano); // its number is enough here
    return confirma({ctrc, remetente, destinatario, recebedor, transportador, redespacho, rota}, impressos);
}

QStringList oQueMudou(const Conhecimento &ctrc, const QVariantMap &impressos)
{
    if (ficaComoEsta(ctrc.linha) || impressos.isEmpty()) return {};
    return PartesDesatualizadas(ctrc, impressos) + PrecoDesatualizado(ctrc, impressos);
}

bool confirmaOQueMudou(const DataSet &ctrc, const QStringList &mudou, RespostasDoLote *doLote)
{
    if (mudou.isEmpty()) return true;
    if (doLote && doLote->contains(mudou)) return doLote->value(mudou);
    const QString duplicata = ctrc.string("COD_DUPLICATA"); // while it is on one, nobody can edit it
    const bool sai = Message::confirm(
        QStringLiteral("Desde que o CTRC %1 foi salvo, mudou:\r\n- %2\r\n\r\n"
                       "Ele sairá com os dados de antes. Para que saia com os de hoje, "
                       "responda Não, %3.%4\r\n\r\nContinuar assim mesmo?")
            .arg(ctrc.string("CODIGO"), mudou.join("\r\n- "),
                 duplicata.isEmpty()
                     ? "edite-o e salve"
                     : "tire-o da duplicata " + duplicata + ",\r\nedite-o, salve e inclua-o nela de novo",
                 doLote ? "\r\nA resposta vale para os outros CTRC deste lote em que mudou o mesmo." : ""),
        Message::Answer::No);
    if (doLote) doLote->insert(mudou, sai);
    return sai;
}

} // namespace

bool ConfirmaComoFoiSalvo(const Conhecimento &ctrc, const QVariantMap &impressos, RespostasDoLote *doLote)
{
    return confirmaOQueMudou(ctrc.linha, oQueMudou(ctrc, impressos), doLote);
}

bool ConfirmaTransmissao(const Conhecimento &ctrc, const QVariantMap &impressos, RespostasDoLote *doLote)
{
    // Its branch may be correcting it on a database of its own.
    const auto saiDaqui = [&ctrc] { return ContaAqui("os seus CTRC", ctrc.linha.value("COD_FILIAL")); };
    if (!Transmitido(ctrc.linha) && !umaVez("filial", saiDaqui, doLote)) return false;
    const QStringList mudou = oQueMudou(ctrc, impressos);
    const bool pedeCodigo = ImpostoPedeConfirmacao(ctrc);
    if ((pedeCodigo || !mudou.isEmpty()) && estaNaSefaz(ctrc.linha)) return true;
    return confirmaOQueMudou(ctrc.linha, mudou, doLote) && umaVez("teste", confirmaTeste, doLote)
           && (!pedeCodigo || umaVez("imposto", digitaCodigo, doLote));
}

bool ConfirmaComoFoiSalvo(qint64 codigo, qint64 filial, RespostasDoLote &doLote)
{
    return comOGravado(codigo, filial, [&](const Conhecimento &ctrc, const QVariantMap &impressos) {
        return ConfirmaComoFoiSalvo(ctrc, impressos, &doLote);
    });
}

bool ConfirmaTransmissao(qint64 codigo, qint64 filial, RespostasDoLote &doLote)
{
    return comOGravado(codigo, filial, [&](const Conhecimento &ctrc, const QVariantMap &impressos) {
        return ConfirmaTransmissao(ctrc, impressos, &doLote);
    });
}

bool ConfereNaSefaz(TDMCTE &DMCTE, qint64 ctrc, qint64 filial)
{
    const auto gravado = [&] {
        return LinhaLida("select * from CTRC where CODIGO = :ctrc and COD_FILIAL = :filial",
                         {{"ctrc", ctrc}, {"filial", filial}});
    };
    const bool valia = !gravado().flag("CANCELADO");
    if (!DMCTE.CTe_Consulta_Protocolo(ctrc, filial)) return false;
    if (const LinhaLida agora = gravado(); valia && agora.flag("CANCELADO")) AvisaDoCancelado(agora);
    return true;
}
