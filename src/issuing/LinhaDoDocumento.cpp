#include "issuing/LinhaDoDocumento.h"

#include "app/DataModulo.h"

namespace {

const QVariantMap rejeitado{{"RECUSA_SEFAZ", "R"}};

} // namespace

QString EnviadoSemResposta(const QString &linha)
{
    return QStringLiteral("(%1.CHAVE_ACESSO > '' and coalesce(%1.PROTOCOLO_TRANSMISSAO, '') = '' "
                          "and %1.RECUSA_SEFAZ is null)").arg(linha);
}

LinhaDoDocumento LinhaDoDocumento::DoCTe(qint64 cod_ctrc, qint64 cod_filial)
{
    return {"CTRC", {{"CODIGO", cod_ctrc}, {"COD_FILIAL", cod_filial}}};
}

// Manifests are numbered by model too: one on paper may have the same number.
LinhaDoDocumento LinhaDoDocumento::DoMDFe(qint64 cod_manifesto, qint64 cod_filial)
{
    return {"MANIFESTO", {{"COD_MANIFESTO", cod_manifesto}, {"COD_FILIAL_CADASTRO", cod_filial}, {"MODELO", 58}}};
}

QString LinhaDoDocumento::onde() const
{
    QStringList igualdades;
    for (const QString &coluna : m_chave.keys()) igualdades << coluna + " = :" + coluna;
    return " where " + igualdades.join(u" and ");
}

Linha LinhaDoDocumento::le(const QString &colunas) const
{
    return LeLinha("select " + colunas + " from " + m_tabela + onde(), m_chave);
}

bool LinhaDoDocumento::temProtocolo() const
{
    const Linha linha = le("PROTOCOLO_TRANSMISSAO");
    return linha && !linha.texto("PROTOCOLO_TRANSMISSAO").isEmpty();
}

void LinhaDoDocumento::altera(const QVariantMap &valores) const
{
    if (!valores.isEmpty()) AlteraLinha(m_tabela, m_chave, valores);
}

// All are null when there is no such row. VERSAO is what every change that is made with this lock leaves.
Linha LinhaDoDocumento::trava(const QString &seAinda, QVariantMap valores) const
{
    valores.insert(m_chave);
    return LeLinha("update " + m_tabela + " set CHAVE_ACESSO = CHAVE_ACESSO" + onde() + seAinda
                   + " returning CHAVE_ACESSO, PROTOCOLO_TRANSMISSAO, RECUSA_SEFAZ, current_transaction as VERSAO",
                   valores);
}

void LinhaDoDocumento::poeChave(const Linha &travada, const QString &chave, QVariantMap outros)
{
    const QString antes = travada.texto("CHAVE_ACESSO");
    outros.insert({{"CHAVE_ACESSO", chave}, {"RECUSA_SEFAZ", QVariant()}});
    altera(outros);
    m_versao = travada["VERSAO"];
    if (antes.isEmpty()) m_volta = {{"CHAVE_ACESSO", QVariant()}};
    else if (travada.texto("RECUSA_SEFAZ") == u"R") m_volta = rejeitado;
    else m_volta = antes == chave ? QVariantMap() : QVariantMap{{"CHAVE_ACESSO", antes}};
}

void LinhaDoDocumento::libera(Envio envio)
{
    const QVariantMap volta = std::exchange(m_volta, {});
    if (volta.isEmpty() || envio == Envio::EmDuvida) return;
    TransactionGuard soNosso(Dados->IB_Frelvano);
    if (trava(" and RDB$RECORD_VERSION = :versao", {{"versao", m_versao}})["VERSAO"].isNull()) return;
    altera(envio == Envio::Rejeitado ? rejeitado : volta);
    soNosso.commit();
}
