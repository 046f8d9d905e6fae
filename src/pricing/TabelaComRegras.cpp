#include "pricing/TabelaComRegras.h"

#include "pricing/PrecosAlterados.h"
#include "pricing/Regra.h"

namespace {

const QStringList flags{"PESO",        "NF",           "TIPO_MERCADORIA", "VARIAVEL", "CALCULA_NO_FINAL",
                        "FRETE_FINAL", "COBRAR_SEMPRE"};

} // namespace

TfrmTabelaComRegras::TfrmTabelaComRegras(const QString &separador) : m_separador(separador)
{
    TbPrincipal.select("SELECT * FROM TABELA")
        .key("COD_TABELA")
        .editable()
        .orderedBy("COD_TABELA", "Código")
        .orderedBy("DESCRICAO", "Descrição")
        .setOrderingItem(2);
    Gera_Codigo = true;
    SeguraTransacao(); // "Cancelar" brings back the rules that were changed or deleted meanwhile
    TravaAoEditar();   // two who price one new route would both find it without prices
    Maiusculas({"OBS"});
    AoInserir(FilialDeTrabalho);
    GravaJunto([this] { GravaRegrasDaTabela(); });

    Regra::Prepara(cdsIntervalo);
    qrNovaRegra.select("select * from TABELA_COMPOSICAO where COD_TABELA_COMPOSICAO = 0")
        .key("COD_TABELA_COMPOSICAO")
        .editable();
    qrRotas
        .select("select COD_ROTA, DESCRICAO from ROTA where COD_ROTA in "
                "(select COD_ROTA from TABELA_COMPOSICAO where COD_TABELA = :tabela) order by DESCRICAO")
        .key("COD_ROTA");
    qrRegras
        .select("select C.*, I.DESCRICAO as ITEM, " + Regra::unidade
                + " from TABELA_COMPOSICAO C "
                  "join ITENS_CTRC I on I.COD_ITEM_CTRC = C.COD_ITEM_CTRC "
                  "where C.COD_TABELA = :tabela and C.COD_ROTA = :rota "
                  "order by C.ORDEM, C.INICIO, C.COD_TABELA_COMPOSICAO")
        .key("COD_TABELA_COMPOSICAO", "GEN_TABELA_COMPOSICAO")
        .editable();
    for (const QString &flag : flags) qrRegras.column(flag).flag = true;
    for (const char *bound : {"INICIO", "FIM"}) qrRegras.column(bound).displayFormat = "#,0.00##";
    connect(&qrRotas, &DataSet::rowChanged, this, [this] { MostraRegrasDaRota(); });

    grdRotas.label("Rotas para a Tabela").shows(qrRotas, {{"COD_ROTA", "Código"}, {"DESCRICAO", "Descrição da Rota"}});
    grdRegras.label("Regras para a Rota Selecionada")
        .shows(qrRegras, {{"DESCRICAO", "Descrição"},
                          {"INICIO", "De"},
                          {"FIM", "Até"},
                          {"VALOR", "Valor"},
                          {"UNIDADE", "Unid."},
                          {"MARGEM_SEGURANCA", "Margem Seg."},
                          {"PESO", "Peso"},
                          {"NF", "NF"},
                          {"VARIAVEL", "Var."},
                          {"CALCULA_NO_FINAL", "C. Final"},
                          {"FRETE_FINAL", "F. Final"},
                          {"TIPO_MERCADORIA", "Merc."},
                          {"FLAG", "Flag"},
                          {"ITEM", "Item"}});
    btnApagaRota.action({}, "remover", [this] { btnApagaRotaClick(); }).hint("Apagar a rota selecionada");
    btnApagaRegra.action({}, "remover", [this] { btnApagaRegraClick(); }).hint("Apagar a regra selecionada");
    MontaRotas();
}

// ---- The stored table -----------------------------------------------------------------------------------------------

void TfrmTabelaComRegras::BtInserirClick()
{
    TFrModeloCadastro::BtInserirClick();
    LimpaPreparacao(true);
}

bool TfrmTabelaComRegras::BtGravarClick()
{
    if (cdsIntervalo.isEditing()) cdsIntervalo.post();
    if (TbPrincipal.state() == DataState::Edit) descricao_auditoria = SentencaDaTabela("Alterou");
    const QVariant priced = PrimeiraRota();
    if (!TFrModeloCadastro::BtGravarClick()) return false;
    LimpaPreparacao(false);
    ReleTela();
    // Who finds another route's prices where he has just typed some takes them for his own, and types them again.
    if (!priced.isNull()) qrRotas.locate("COD_ROTA", priced);
    return true;
}

void TfrmTabelaComRegras::BtCancelarClick()
{
    TFrModeloCadastro::BtCancelarClick();
    LimpaPreparacao(false);
}

void TfrmTabelaComRegras::AtualizaTela()
{
    const bool may = Editando() || btnEditar2.isEnabled() || BtExcluir.isEnabled();
    for (Button *button : {&btnApagaRota, &btnApagaRegra}) button->setEnabled(may);
    const QVariant route = qrRotas.value("COD_ROTA");
    qrRotas.close();
    qrRotas.parameter("tabela", Tabela()).open();
    if (!qrRotas.locate("COD_ROTA", route)) qrRotas.first();
}

void TfrmTabelaComRegras::MostraRegrasDaRota()
{
    const QVariant table = Tabela(), route = qrRotas.value("COD_ROTA");
    // Read again with the routes, the list stays on the rule that a dialog is about to change.
    if (qrRegras.isActive() && qrRegras.parameter("tabela") == table && qrRegras.parameter("rota") == route) return;
    qrRegras.close();
    qrRegras.parameter("tabela", table).parameter("rota", route).open();
}

QString TfrmTabelaComRegras::SentencaDaTabela(const QString &verbo) const
{
    return verbo + " a tabela " + Tabela().toString() + m_separador + TbPrincipal.string("DESCRICAO");
}

bool TfrmTabelaComRegras::BtExcluirClick()
{
    descricao_auditoria = SentencaDaTabela("Excluiu");
    return TFrModeloCadastro::BtExcluirClick();
}

void TfrmTabelaComRegras::btnApagaRotaClick()
{
    if (!qrRotas.hasRow()) return Message::information("Não existem rotas a serem excluídas");
    if (!Message::confirm(
            "Todas as regras associadas à rota serão apagadas.\r\nDeseja realmente apagar a rota selecionada?",
            Message::Answer::No))
        return;
    PrecosAlterados gone;
    for (bool more = qrRegras.first(); more; more = qrRegras.next())
        gone.Anota(qrRegras, qrRotas.string("DESCRICAO"), qrRegras.money("VALOR"), {});
    TransactionGuard whole(Dados->IB_Frelvano);
    gone.Grava("DELETE", Tabela(), "Excluiu a rota " + qrRotas.string("DESCRICAO") + " da tabela " + NomeDaTabela());
    Dados->script.execute("delete from TABELA_COMPOSICAO where COD_TABELA = :tabela and COD_ROTA = :rota",
                          {{"tabela", Tabela()}, {"rota", qrRotas.value("COD_ROTA")}});
    whole.commit();
    ReleTela();
}

QString TfrmTabelaComRegras::OndeVale() const
{
    const Money from = qrRegras.money("INICIO");
    return " (" + qrRotas.string("DESCRICAO") + (from.isZero() ? "" : ", a partir de " + from.toText()) + ')';
}

void TfrmTabelaComRegras::btnApagaRegraClick()
{
    if (!qrRegras.hasRow()) return Message::information("Não existem regras a serem excluídas");
    if (!Message::confirm("Deseja realmente excluir esta regra?", Message::Answer::No)) return;
    ExcluiRegra();
    ReleTela();
}

void TfrmTabelaComRegras::ExcluiRegra()
{
    descricao_auditoria = "Excluiu a regra " + qrRegras.string("COD_TABELA_COMPOSICAO") + " "
                          + qrRegras.string("DESCRICAO") + " na tabela " + NomeDaTabela() + OndeVale();
    ExcluiComAuditoria(qrRegras);
}

// ---- Choosing routes ------------------------------------------------------------------------------------------------

void TfrmTabelaComRegras::MontaRotas()
{
    cdsRotasSelecionadas.copyStructure(cdsRotasDisponiveis);
    for (MemoryTable *routes : {&cdsRotasDisponiveis, &cdsRotasSelecionadas}) routes->sortBy("Cod_Rota");
    const auto moves = [this](Button &button, const char *icon, const char *hint, MemoryTable &from, MemoryTable &to,
                              bool all) -> Button & {
        return button.action({}, icon, [this, &from, &to, all] { Passa(from, to, all); }).hint(QString::fromUtf8(hint));
    };
    MemoryTable &available = cdsRotasDisponiveis, &chosen = cdsRotasSelecionadas;
    grdRotasDisponiveis.label("Rotas Disponíveis").shows(available, {"Cod_Rota", "Descricao"}).onDoubleClick([this] {
        Passa(cdsRotasDisponiveis, cdsRotasSelecionadas, false);
    });
    grdRotasSelecionadas.label("Rotas Selecionadas").shows(chosen, {"Cod_Rota", "Descricao"}).onDoubleClick([this] {
        Passa(cdsRotasSelecionadas, cdsRotasDisponiveis, false);
    });
    pnlRotas.row(
        together(grdRotasDisponiveis,
                 moves(btnSelecionaRota, "mover-direita", "Selecionar a rota", available, chosen, false),
                 moves(btnSelecionaTodas, "mover-todos-direita", "Selecionar todas as rotas", available, chosen, true)),
        together(grdRotasSelecionadas,
                 moves(btnRetiraRota, "mover-esquerda", "Retirar a rota", chosen, available, false),
                 moves(btnRetiraTodas, "mover-todos-esquerda", "Retirar todas as rotas", chosen, available, true)));
}

QVariant TfrmTabelaComRegras::PrimeiraRota() const
{
    const MemoryTable &routes = cdsRotasSelecionadas;
    return routes.fetchedRows() > 0 ? routes.valueAt(0, "Cod_Rota") : QVariant();
}

void TfrmTabelaComRegras::Passa(MemoryTable &de, MemoryTable &para, bool todas)
{
    if (de.isEmpty()) return Message::information("Não existem rotas disponíveis");
    if (todas) {
        para.copyRows(de);
        return de.clear();
    }
    if (!de.hasRow()) de.first();
    para.insert();
    Regra::Copia(de, para);
    para.post();
    de.remove();
}

void TfrmTabelaComRegras::LimpaPreparacao(bool ofereceRotas)
{
    for (MemoryTable *prepared : {&cdsIntervalo, &cdsRotasDisponiveis, &cdsRotasSelecionadas}) prepared->clear();
    if (!ofereceRotas) return;
    Query routes(Dados->IB_Frelvano);
    routes
        .select("select R.COD_ROTA, R.DESCRICAO, O.CIDADE as ORIGEM, D.CIDADE as DESTINO "
                "from ROTA R "
                "left join DESTINO O on O.COD_DESTINO = R.COD_ORIGEM "
                "left join DESTINO D on D.COD_DESTINO = R.COD_DESTINO "
                "where not exists (select * from TABELA_COMPOSICAO C where C.COD_TABELA = :tabela "
                "and C.COD_ROTA = R.COD_ROTA)")
        .parameter("tabela", Tabela())
        .open();
    cdsRotasDisponiveis.copyRows(routes);
    cdsRotasDisponiveis.first();
}

// ---- Writing --------------------------------------------------------------------------------------------------------

// Every chosen route gets every rule that it does not have yet.
void TfrmTabelaComRegras::CopiaRegrasParaRotas()
{
    const int most = cdsRotasSelecionadas.countRows() * cdsIntervalo.countRows();
    if (most == 0) return;
    PrecosAlterados added;
    qrNovaRegra.reopen();
    // All their keys at once: there may be hundreds, and the server may be far away.
    const QVariant lastKey = Dados->IB_Frelvano.value(
        "select gen_id(GEN_TABELA_COMPOSICAO, cast(:quantas as integer)) from RDB$DATABASE", {{"quantas", most}});
    qint64 key = lastKey.toLongLong() - most;
    for (bool route = cdsRotasSelecionadas.first(); route; route = cdsRotasSelecionadas.next())
        for (bool rule = cdsIntervalo.first(); rule; rule = cdsIntervalo.next()) {
            if (!cdsIntervalo.isNull("COD_TABELA_COMPOSICAO")) continue;
            qrNovaRegra.insert();
            Regra::Copia(cdsIntervalo, qrNovaRegra, {"EXPORTADO"});
            qrNovaRegra.set("COD_TABELA_COMPOSICAO", ++key);
            qrNovaRegra.set("COD_TABELA", Tabela());
            qrNovaRegra.set("COD_ROTA", cdsRotasSelecionadas.value("Cod_Rota"));
            // The calculation passes over a rule that says neither yes nor no.
            for (const QString &flag : flags) qrNovaRegra.setFlag(flag, cdsIntervalo.flag(flag));
            qrNovaRegra.post();
            added.Anota(cdsIntervalo, cdsRotasSelecionadas.string("Descricao"), {}, cdsIntervalo.money("VALOR"));
        }
    if (!TbPrincipal.isRetained()) // as with any register, a new one has no entry
        added.Grava("INSERT", Tabela(), "Incluiu regras na tabela " + NomeDaTabela());
}
