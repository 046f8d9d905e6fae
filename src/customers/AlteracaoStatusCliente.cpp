#include "customers/AlteracaoStatusCliente.h"

#include "app/RotinasSistema.h"
#include "base/clock.h"

TfrmAlteracaoStatusCliente::TfrmAlteracaoStatusCliente(const DataSet &cliente, const QString &status)
    : m_cliente(cliente), m_status(status)
{
    Titulo("Alteração de Status");
    Chave_Tabela = "COD_ALTERACAO_STATUS_CLIENTE";
    qrAlteracaoStatus.select("SELECT FIRST 0 * FROM ALTERACAO_STATUS_CLIENTE").key(Chave_Tabela).editable();
    Conteudo.row(edtDescricao.label("Justifique a mudança de status do cliente").capitals().limit(4500).lines(6));
    FormCreate();
}

void TfrmAlteracaoStatusCliente::BtGravarClick()
{
    if (edtDescricao.isEmpty()) {
        edtDescricao.refuse("É necessário informar uma justificativa");
        return;
    }
    const QDateTime agora = Clock::now();
    Query &linha = qrAlteracaoStatus;
    linha.reopen();
    linha.insert();
    linha.set(Chave_Tabela, ProximoCodigo(linha.table(), Chave_Tabela));
    linha.set("COD_FILIAL", Dados->qrFilial.value("COD_FILIAL"));
    linha.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
    linha.set("COD_CLIENTE", m_cliente.value("COD_CLIENTE"));
    linha.set("DATA", agora.date());
    linha.set("HORA", agora.time());
    linha.set("COMENTARIO", "ALTERAÇÃO PARA O STATUS " + m_status + u'\r' + edtDescricao.text());
    descricao_auditoria = "JUSTIFICOU UMA ALTERAÇÃO NO CADASTRO DO CLIENTE " + m_cliente.string("COD_CLIENTE") + u' '
                          + m_cliente.string("RAZAOSOCIAL");
    PostaComAuditoria(linha);
    accept();
}
