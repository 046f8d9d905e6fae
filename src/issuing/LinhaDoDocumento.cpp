#include "issuing/LinhaDoDocumento.h"

#include "app/DataModulo.h"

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

void LinhaDoDocumento::altera(const QVariantMap &valores) const
{
    if (!valores.isEmpty()) AlteraLinha(m_tabela, m_chave, valores);
}

// All are null when there is no such row. VERSAO is what every change that is made with this lock leaves.
Linha LinhaDoDocumento::trava(const QString &seAinda, QVariantMap valores) const
{
    valores.insert(m_chave);
    return LeLinha("update " + m_tabela + " set CHAVE_ACESSO = CHAVE_ACESSO" + onde() + seAinda
                       + " returning CHAVE_ACESSO, PROTOCOLO_TRANSMISSAO, current_transaction as VERSAO",
                   valores);
}

void LinhaDoDocumento::poeChave(const Linha &travada, const QString &chave, QVariantMap outros)
{
    outros["CHAVE_ACESSO"] = chave;
    altera(outros);
    m_versao = travada["VERSAO"];
    m_volta =
        travada.texto("CHAVE_ACESSO") == chave ? QVariantMap() : QVariantMap{{"CHAVE_ACESSO", travada["CHAVE_ACESSO"]}};
}

void LinhaDoDocumento::libera(bool rejeitado)
{
    const QVariantMap volta = std::exchange(m_volta, {});
    if (volta.isEmpty() || (rejeitado && volta["CHAVE_ACESSO"].toString().isEmpty())) return;
    TransactionGuard soNosso(Dados->IB_Frelvano);
    if (trava(" and RDB$RECORD_VERSION = :versao", {{"versao", m_versao}})["VERSAO"].isNull()) return;
    altera(volta);
    soNosso.commit();
}
