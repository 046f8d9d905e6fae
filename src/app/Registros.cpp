#include "app/Registros.h"

#include "app/DataModulo.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"

#include <QSet>

#include <utility>

namespace {

// Codes written since the start of the explicit transaction that is running.
struct Pending
{
    QList<qint64> scripts, audits;
    bool watching = false;

    void remember(QList<qint64> Pending::*list, qint64 code)
    {
        if (!watching) {
            watching = true;
            QObject::connect(&Dados->transacao, &Transaction::committed, Dados, [this] { scripts.clear(), audits.clear(); });
            QObject::connect(&Dados->transacao, &Transaction::rolledBack, Dados, [this] { takeBack(); });
            QObject::connect(Dados, &QObject::destroyed, [this] { *this = {}; });
        }
        if (Dados->transacao.inTransaction()) (this->*list) << code;
    }

    void takeBack()
    {
        for (qint64 code : std::exchange(scripts, {})) Registros::ApagaScript(code);
        for (qint64 code : std::exchange(audits, {})) Registros::ApagaAuditoria(code);
    }
} pending;

QVariantMap auditParameters(const Registros::Alteracao &change)
{
    return {{"USUARIO", Dados->qrUsuario.value("NOME")},
            {"TABELA", change.tabela.toUpper()},
            {"COMENTARIO", change.comentario.toUpper()},
            {"ACAO", change.acao},
            {"COD_FILIAL", Dados->qrFilial.string("COD_FILIAL")},
            {"CHAVE_TABELA", change.chave},
            {"DESCRICAO_TABELA", change.descricaoTabela},
            {"COD_USUARIO", Dados->qrUsuario.string("COD_USUARIO")},
            {"NOME_COMPUTADOR", NomeComputador()}};
}

qint64 audit(const Registros::Alteracao &change, const QVariantMap &detail)
{
    QVariantMap values = auditParameters(change);
    values.insert(detail);
    return Dados->IB_ConexaoAuxiliar
        .value("execute procedure PROC_GRAVA_AUDITORIA(:GRAVADETELHE, :USUARIO, :TABELA, :COMENTARIO, :CODIGO, "
               ":ORIGINAL, :ATUAL, :ACAO, :NOME_CAMPO, :COD_FILIAL, :CHAVE_TABELA, :DESCRICAO_TABELA, :COD_USUARIO, "
               ":NOME_COMPUTADOR)",
               values)
        .toLongLong();
}

} // namespace

bool Registros::TabelaExportada(const QString &tabela)
{
    return Dados->qrTabelasExportacao.isActive() && Dados->qrTabelasExportacao.locate("NOME_TABELA", tabela.toUpper());
}

qint64 Registros::GravaScript(const QString &sql, const QString &tabela, const QString &tipo, qint64 codFilial)
{
    if (!TabelaExportada(tabela)) return 0;
    const QDateTime now = Clock::now();
    const qint64 code
        = Dados->IB_ConexaoAuxiliar
              .value("insert into SCRIPT_EXPORTACAO (SCRIPT, TABELA, DATA_GERACAO, HORA_GERACAO, TIPO_SCRIPT, PC_GERACAO, "
                     "FILIAL_GERACAO, USUARIO_GERACAO, JA_EXPORTADO) values (:SCRIPT, :TABELA, :DATA, :HORA, :TIPO_SCRIPT, "
                     ":PC_GERACAO, :FILIAL_GERACAO, :USUARIO, 'F') returning CODIGO",
                     {{"SCRIPT", sql},
                      {"TABELA", tabela.toUpper()},
                      {"DATA", now.date()},
                      {"HORA", now.time()},
                      {"TIPO_SCRIPT", tipo},
                      {"PC_GERACAO", NomeComputador()},
                      {"FILIAL_GERACAO", codFilial},
                      {"USUARIO", Dados->qrUsuario.value("COD_USUARIO")}})
              .toLongLong();
    pending.remember(&Pending::scripts, code);
    return code;
}

void Registros::ApagaScript(qint64 codigo)
{
    if (codigo) Dados->IB_ConexaoAuxiliar.execute("delete from SCRIPT_EXPORTACAO where CODIGO = :codigo", {{"codigo", codigo}});
}

qint64 Registros::GravaAuditoria(const Alteracao &alteracao)
{
    const qint64 code = audit(alteracao, {{"GRAVADETELHE", "false"}});
    pending.remember(&Pending::audits, code);
    return code;
}

void Registros::GravaDetalhe(qint64 codigo, const Alteracao &alteracao, const QString &campo, const QString &original,
                             const QString &atual)
{
    audit(alteracao, {{"GRAVADETELHE", "true"},
                      {"CODIGO", QString::number(codigo)},
                      {"NOME_CAMPO", campo},
                      {"ORIGINAL", original},
                      {"ATUAL", atual}});
}

void Registros::ApagaAuditoria(qint64 codigo)
{
    if (codigo) Dados->IB_ConexaoAuxiliar.execute("delete from AUDITORIA where COD_AUDITORIA = :codigo", {{"codigo", codigo}});
}

bool Registros::ColunaSecreta(const QString &tabela, const QString &coluna)
{
    static const QSet<QString> secret{"CONFIGURACAO.EMAIL_SENHA",           "CONFIGURACAO.EMAIL_SUPORTE_SENHA",
                                      "CONFIGURACAO.ATUALIZACAO_PASS",      "CONFIGURACAO.TOKEN_CONSULTA_RECEITA",
                                      "PARAMETROS_CTRC.EMAIL_CTE_SENHA",    "PARAMETROS_CTRC.EMAIL_NFE_CLI_SENHA",
                                      "CONFIG_IMPORTACAO_EXPORTACAO.FTP_SENHA", "USUARIO.SENHA"};
    return secret.contains(tabela.toUpper() + u'.' + coluna.toUpper());
}

void Registros::GravaErro(const QString &componente, const QString &formulario, const QString &mensagem, DataState estado)
{
    Dados->IB_ConexaoAuxiliar.execute(
        "execute procedure PROC_GRAVA_LOG_ERRO(:COMPONENTE, :FORMULARIO, :USUARIO, :COMPUTADOR, '', :MENSAGEM, :ESTADO, "
        ":COD_FILIAL)",
        {{"COMPONENTE", componente},
         {"FORMULARIO", formulario},
         {"USUARIO", Dados->qrUsuario.value("NOME")},
         {"COMPUTADOR", NomeComputador()},
         {"MENSAGEM", mensagem},
         {"ESTADO", stateName(estado)},
         {"COD_FILIAL", Dados->qrFilial.value("COD_FILIAL")}});
}
