#include "issuing/CancelamentoEnviado.h"

#include "app/DataModulo.h"
#include "base/clock.h"

namespace {

const QString motivo = "CANCELAMENTO ENVIADO À SEFAZ E SEM RESPOSTA. CANCELE O CTRC DE NOVO.";
const QString doCtrc = "CTRC_BLOQUEADOS where COD_CTRC = :ctrc and COD_FILIAL_CTRC = :filial";

} // namespace

CancelamentoEnviado::CancelamentoEnviado(const QVariant &cod_ctrc, const QVariant &cod_filial)
    : m_chave{{"ctrc", cod_ctrc}, {"filial", cod_filial}, {"motivo", motivo}}
{
}

bool CancelamentoEnviado::poe() const
{
    const TransactionAside jaValendo(Dados->IB_Frelvano);
    if (!Dados->IB_Frelvano.value("select 1 from " + doCtrc, m_chave).isNull()) return false;
    QVariantMap valores = m_chave;
    valores.insert(
        {{"usuario", Dados->qrUsuario.value("COD_USUARIO")}, {"data", Clock::today()}, {"hora", Clock::now().time()}});
    Dados->script.execute("insert into CTRC_BLOQUEADOS (COD_CTRC, COD_FILIAL_CTRC, MOTIVO, COD_USUARIO_CAD, "
                          "DATA_CAD, HORA_CAD) values (:ctrc, :filial, :motivo, :usuario, :data, :hora)",
                          valores);
    return true;
}

void CancelamentoEnviado::tira() const
{
    Dados->script.execute("delete from " + doCtrc + " and MOTIVO = :motivo", m_chave);
}

bool CancelamentoEnviado::ehMarca(const QString &outro) { return outro == motivo; }

QString CancelamentoEnviado::semResposta(const QString &ctrc)
{
    return QStringLiteral("exists (select 1 from CTRC_BLOQUEADOS B where B.COD_CTRC = %1.CODIGO "
                          "and B.COD_FILIAL_CTRC = %1.COD_FILIAL and B.MOTIVO = '%2')")
        .arg(ctrc, motivo);
}

QString CancelamentoEnviado::aviso(const QString &numero)
{
    return "O cancelamento do CTRC " + numero
           + " foi enviado à SEFAZ e ficou sem resposta.\nUse antes \"Verificar\" no CTRC.";
}
