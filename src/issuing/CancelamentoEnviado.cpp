#include "issuing/CancelamentoEnviado.h"

#include "app/DataModulo.h"
#include "base/clock.h"

namespace {

const QString motivo = "CANCELAMENTO ENVIADO À SEFAZ E SEM RESPOSTA. CANCELE O CTRC DE NOVO.";
const QString doCtrc = "CTRC_BLOQUEADOS where COD_CTRC = :ctrc and COD_FILIAL_CTRC = :filial";

} // namespace

CancelamentoEnviado::CancelamentoEnviado(const QVariant &cod_ctrc, const QVariant &cod_filial)
    : m_chave{{"ctrc", cod_ctrc}, {"filial", cod_filial}}
{
}

// A clerk may have blocked the bill before. His reason stays in front, and is alone again afterwards.
bool CancelamentoEnviado::poe() const
{
    const TransactionAside jaValendo(Dados->IB_Frelvano);
    const DataRow bloqueio = Dados->IB_Frelvano.row("select MOTIVO from " + doCtrc, m_chave);
    const QString antes = bloqueio["MOTIVO"].toString();
    if (ehMarca(antes)) return false;
    if (!bloqueio.isEmpty()) {
        muda(antes.left(900) + u' ' + motivo);
        return true;
    }
    QVariantMap valores = m_chave;
    valores.insert({{"motivo", motivo},
                    {"usuario", Dados->qrUsuario.value("COD_USUARIO")},
                    {"data", Clock::today()},
                    {"hora", Clock::now().time()}});
    Dados->script.execute("insert into CTRC_BLOQUEADOS (COD_CTRC, COD_FILIAL_CTRC, MOTIVO, COD_USUARIO_CAD, "
                          "DATA_CAD, HORA_CAD) values (:ctrc, :filial, :motivo, :usuario, :data, :hora)",
                          valores);
    return true;
}

void CancelamentoEnviado::tira() const
{
    QString agora = Dados->IB_Frelvano.value("select MOTIVO from " + doCtrc, m_chave).toString();
    if (!ehMarca(agora)) return;
    agora = agora.remove(u' ' + motivo).remove(motivo).trimmed(); // a clerk may have written before and behind it
    if (agora.isEmpty()) Dados->script.execute("delete from " + doCtrc, m_chave);
    else muda(agora);
}

bool CancelamentoEnviado::espera() const
{
    return ehMarca(Dados->IB_Frelvano.value("select MOTIVO from " + doCtrc, m_chave).toString());
}

void CancelamentoEnviado::muda(const QString &texto) const
{
    QVariantMap valores = m_chave;
    valores["motivo"] = texto;
    Dados->script.execute("update CTRC_BLOQUEADOS set MOTIVO = :motivo "
                          "where COD_CTRC = :ctrc and COD_FILIAL_CTRC = :filial", valores);
}

bool CancelamentoEnviado::ehMarca(const QString &outro) { return outro.contains(motivo); }

QString CancelamentoEnviado::semResposta(const QString &ctrc)
{
    return QStringLiteral("exists (select 1 from CTRC_BLOQUEADOS B where B.COD_CTRC = %1.CODIGO "
                          "and B.COD_FILIAL_CTRC = %1.COD_FILIAL and B.MOTIVO containing '%2')")
        .arg(ctrc, motivo);
}

QString CancelamentoEnviado::aviso(const QString &numero)
{
    return "O cancelamento do CTRC " + numero
           + " foi enviado à SEFAZ e ficou sem resposta.\nUse antes \"Verificar\" no CTRC.";
}
