// The audit trail: who changed what, when and from where, with the values before and after.
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/Filtros.h"
#include "app/forms/TelaComum.h"
#include "report/report.h"

class TfrmAuditoria : public TfrmTelaComum
{
public:
    TfrmAuditoria();
    void BtGravarClick() override; // searches
    void btnNovaClick();
    void btnImprimirClick();

    CONTROLS(Pages, Paginas)
    Page Filtros{this, "Filtros"}, Visualizacao{this, "Visualizacao"};
    CONTROLS(DateEdit, edtDataInicio, edtDataFim)
    CONTROLS(TimeEdit, edtHoraInicio, edtHoraFim)
    CONTROLS(Edit, edtComentario, edtChave)
    CONTROLS(LookupBox, edtAcao, edtUsuario, edtTabela)
    CONTROLS(Button, btnNova, btnImprimir)
    CONTROLS(Grid, grdAuditoria, grdDetalhe)
    CONTROLS(Memo, mmoComentario, mmoOriginal, mmoAtual)
    QUERIES(qrUsuario, qrTabela)
    Query qrAcao{Dados->IB_ConexaoAuxiliar, this}, qrAuditoria{Dados->IB_ConexaoAuxiliar, this},
        qrDetalhe{Dados->IB_ConexaoAuxiliar, this};

protected:
    void FormKeyDown(int &key, Qt::KeyboardModifiers shift) override;

private:
    bool montaCondicao();
    void mostra(Page &pagina);

    Condicao m_condicao;
};
REGISTER_FORM(TfrmAuditoria);

TfrmAuditoria::TfrmAuditoria()
{
    Titulo("Auditoria do Sistema");
    // The actions there are, each found by the index after the one before: the trail may have millions of rows.
    // With a plain ">" the server would read every row of the action before.
    qrAcao
        .select("with recursive A as (select min(ACAO) as ACAO from AUDITORIA union all "
                "select (select min(B.ACAO) from AUDITORIA B where B.ACAO >= A.ACAO || ' 0') "
                "from A where A.ACAO is not null) select ACAO from A where ACAO is not null")
        .key("ACAO")
        .orderedBy("ACAO", "Ação");
    // As a text of this database's own it is also found in small letters.
    qrTabela
        .select("select cast(trim(RDB$RELATION_NAME) as varchar(63)) as TABELA from RDB$RELATIONS "
                "where RDB$SYSTEM_FLAG = 0")
        .key("TABELA")
        .orderedBy("TABELA", "Tabela");
    qrUsuario.select("select COD_USUARIO, NOME from USUARIO")
        .key("COD_USUARIO")
        .orderedBy("NOME", "Usuário")
        .orderedBy("COD_USUARIO", "Código");
    for (Query *list : QList<Query *>{&qrAcao, &qrTabela, &qrUsuario}) AbreTabela(*list);

    qrDetalhe.select("SELECT * FROM AUDITORIA_DETALHE WHERE COD_AUDITORIA = :codigo AND COD_FILIAL = :filial")
        .key("COD_DETALHE_AUDITORIA");
    qrAuditoria.key("COD_AUDITORIA").column("HORA").displayFormat = "hh:nn:ss";
    connect(&qrAuditoria, &DataSet::rowChanged, this, [this] {
        qrDetalhe.close();
        if (!qrAuditoria.isActive()) return;
        qrDetalhe.parameter("codigo", qrAuditoria.value("COD_AUDITORIA"))
            .parameter("filial", qrAuditoria.value("COD_FILIAL"));
        qrDetalhe.open();
    });

    Filtros
        .row(edtDataInicio.label("Data de"), edtDataFim.label("Até"), edtHoraInicio.label("Hora de"),
             edtHoraFim.label("Até"))
        .row(edtUsuario.lists(qrUsuario, "NOME").label("Usuário").search("Pesquisa Usuários"),
             edtAcao.lists(qrAcao, "ACAO").label("Ação realizada").search("Pesquisa Ações"))
        .row(edtTabela.lists(qrTabela, "TABELA").label("Tabela do banco de dados").search("Pesquisa Tabelas"),
             edtChave.label("Valor-chave da tabela").columns(6))
        .row(edtComentario.label("Comentário na auditoria"));

    for (Memo *memo : {&mmoComentario, &mmoOriginal, &mmoAtual}) memo->readOnly();
    Visualizacao
        .row(grdAuditoria.lines(7).shows(qrAuditoria, {{"COD_AUDITORIA", "Cód."},
                                                       {"DATA", "Data"},
                                                       {"HORA", "Hora"},
                                                       {"USUARIO", "Usuário", 20},
                                                       {"TABELA", "Tabela", 20},
                                                       {"ACAO", "Ação", 9},
                                                       {"CHAVE_TABELA", "Chave", 14}}))
        .row(mmoComentario.bind(qrAuditoria, "COMENTARIO").label("Comentário").lines(2))
        .row(grdDetalhe.lines(4).shows(qrDetalhe, {{"CAMPO", "Campo"}}).label("Campos alterados").columns(4),
             mmoOriginal.bind(qrDetalhe, "ORIGINAL").label("Original").columns(4),
             mmoAtual.bind(qrDetalhe, "ATUAL").label("Alterado para").columns(4));
    Conteudo.row(Paginas.withoutTabs().page(Filtros).page(Visualizacao));
    Botao(btnNova.action("Nova", "filtro", [this] { btnNovaClick(); }));
    Botao(btnImprimir.action("&Imprimir", "imprimir", [this] { btnImprimirClick(); }));
    mostra(Filtros);
    FormCreate();
    resize(980, 710);
}

void TfrmAuditoria::mostra(Page &pagina)
{
    Paginas.activate(pagina);
    const bool results = Paginas.isActive(Visualizacao);
    btnImprimir.setVisible(results);
    btnNova.setVisible(results);
    BtGravar.setVisible(!results);
    pagina.focusFirst();
}

void TfrmAuditoria::btnNovaClick()
{
    for (Edit *edit : std::initializer_list<Edit *>{&edtDataInicio, &edtDataFim, &edtHoraInicio, &edtHoraFim,
                                                    &edtComentario, &edtChave})
        edit->clear();
    for (LookupBox *list : {&edtAcao, &edtUsuario, &edtTabela}) list->clear();
    mostra(Filtros);
}

bool TfrmAuditoria::montaCondicao()
{
    Condicao asked;
    if (!edtDataInicio.isEmpty())
        asked.junta("DATA between :inicio and :fim", {{"inicio", edtDataInicio.value()}, {"fim", edtDataFim.value()}},
                    " Data entre " + edtDataInicio.text() + " e " + edtDataFim.text());
    if (!edtHoraInicio.isEmpty()) {
        if (edtHoraFim.isEmpty()) return edtHoraFim.refuse("\"\" não é um valor válido.");
        asked.junta("HORA between :das and :as",
                    {{"das", edtHoraInicio.value()}, {"as", edtHoraFim.time().addSecs(59)}}, // the whole last minute
                    " Hora entre " + edtHoraInicio.text() + " e " + edtHoraFim.text());
    }
    if (!edtUsuario.isEmpty()) // his name may have changed
        asked.junta("USUARIO = :usuario or COD_USUARIO = :codigo",
                    {{"usuario", edtUsuario.text()}, {"codigo", edtUsuario.value().toString()}},
                    " Usuário: " + edtUsuario.text());
    if (!edtAcao.isEmpty()) asked.junta("ACAO = :acao", {{"acao", edtAcao.text()}}, " Ação: " + edtAcao.text());
    if (!edtTabela.isEmpty())
        asked.junta("TABELA = :tabela", {{"tabela", edtTabela.text()}}, " Tabela: " + edtTabela.text());
    if (!edtChave.isEmpty())
        asked.junta("CHAVE_TABELA = :chave", {{"chave", edtChave.text()}}, " Chave Primária: " + edtChave.text());
    if (!edtComentario.isEmpty())
        asked.junta("COMENTARIO containing :comentario", {{"comentario", edtComentario.text().trimmed()}},
                    " Comentário: " + edtComentario.text());
    m_condicao = asked;
    return true;
}

void TfrmAuditoria::BtGravarClick()
{
    if (!montaCondicao()) return;
    qrAuditoria.close();
    qrAuditoria.select("SELECT AUDITORIA.* FROM AUDITORIA").where(m_condicao.sql.text, m_condicao.sql.values).open();
    mostra(Visualizacao);
    grdAuditoria.setFocus();
}

void TfrmAuditoria::btnImprimirClick()
{
    if (qrAuditoria.isEmpty()) return Message::warning("Nenhum resultado atendeu à consulta");
    Query lines(Dados->IB_ConexaoAuxiliar);
    lines
        .select("SELECT AUDITORIA.*, D.CAMPO, D.ORIGINAL, D.ATUAL FROM AUDITORIA LEFT JOIN AUDITORIA_DETALHE D "
                "ON D.COD_AUDITORIA = AUDITORIA.COD_AUDITORIA ORDER BY AUDITORIA.COD_AUDITORIA")
        .where(m_condicao.sql.text, m_condicao.sql.values)
        .open();
    Report report("auditoria");
    VisualizarRelatorio(report.data("Auditoria", lines), true, "Auditoria do sistema", m_condicao.palavras);
}

// Its own keys: the arrows and the search, not those that save and cancel.
void TfrmAuditoria::FormKeyDown(int &key, Qt::KeyboardModifiers shift)
{
    constexpr int f1 = 112;
    if (key != f1) Formulario::FormKeyDown(key, shift);
}
