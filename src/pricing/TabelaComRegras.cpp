#include "pricing/TabelaComRegras.h"

#include "pricing/PrecosAlterados.h"
#include "pricing/Regra.h"

namespace {

const QStringList flags{"PESO", "NF", "TIPO_MERCADORIA", "VARIAVEL", "CALCULA_NO_FINAL", "FRETE_FINAL",
                        "COBRAR_SEMPRE"};

// Its rule adds the tax to the weight's part, and the settings do so once more.
bool embuteDuasVezes(const MemoryTable &regras, const QVariant &tabela, qint64 rota)
{
    if (Dados->tbParametro_CTRC.string("IMBUTIR_ICMS") == u"F") return false;
    bool embute = false;
    for (int row = 0; row < regras.fetchedRows(); ++row)
        embute |= regras.valueAt(row, "FLAG") == "E" && regras.valueAt(row, "COD_ITEM_CTRC") == 4;
    return embute
           && !Dados->IB_Frelvano
                   .value("select 1 from " + Regra::daTabelaNaRota + " where not " + Regra::semIcmsEmbutido,
                          {{"tabela", tabela}, {"rota", rota}})
                   .isNull();
}

// The same rules go to routes of several states, and the tax of one isn't that of the others. What an exempt route
// embeds is for its carrier to say.
QStringList OutroIcms(const MemoryTable &regras, MemoryTable &rotas)
{
    QStringList faults;
    for (int row = 0; row < regras.fetchedRows(); ++row) {
        const auto cell = [&](const char *column) { return regras.valueAt(row, column); };
        if (cell("FLAG") != "E" || !cell("COD_TABELA_COMPOSICAO").isNull()) continue;
        QStringList others;
        for (const DataRow &route : Dados->IB_Frelvano.rows(
                 "select R.COD_ROTA, R.DESCRICAO from ROTA R join IMPOSTOS_REGRAS I on I.COD_ROTA = R.COD_ROTA "
                 "group by 1, 2 having max(I.ALIQUOTA) > 0 "
                 "and max(iif(" + Regra::embuteAliquota("cast(:embutida as numeric(15, 4))", "I.ALIQUOTA")
                     + ", 1, 0)) = 0 order by 2",
                 {{"embutida", cell("VALOR")}}))
            if (rotas.locate("Cod_Rota", route["COD_ROTA"])) others << route["DESCRICAO"].toString();
        if (!others.isEmpty())
            faults << cell("DESCRICAO").toString() + ": não é de " + cell("VALOR").value<Money>().toShortest(u',')
                          + " % a alíquota de " + Message::list(others, 12, ", ");
    }
    return faults;
}

// What has been asked about was meant.
QStringList Novas(QStringList faults, const QStringList &known)
{
    faults.removeIf([&](const QString &fault) { return known.contains(fault); });
    return faults;
}

} // namespace

TfrmTabelaComRegras::TfrmTabelaComRegras(const QString &separador) : m_separador(separador)
{
    TbPrincipal.select("SELECT * FROM TABELA").key("COD_TABELA").editable()
        .orderedBy("COD_TABELA", "Código").orderedBy("DESCRICAO", "Descrição").setOrderingItem(2);
    Gera_Codigo = true;
    DescricaoUnica("DESCRICAO");
    SeguraTransacao(); // "Cancelar" brings back the rules that were changed or deleted meanwhile
    Maiusculas({"OBS"});
    AoInserir(FilialDeTrabalho);
    GravaJunto([this] {
        ConfereDeNovo();
        GravaRegrasDaTabela();
    });

    Regra::Prepara(cdsIntervalo);
    qrNovaRegra.select("select * from TABELA_COMPOSICAO where COD_TABELA_COMPOSICAO = 0")
        .key("COD_TABELA_COMPOSICAO").editable();
    qrRotas.select("select COD_ROTA, DESCRICAO from ROTA where COD_ROTA in "
                   "(select COD_ROTA from TABELA_COMPOSICAO where COD_TABELA = :tabela) order by DESCRICAO")
        .key("COD_ROTA");
    qrRegras.select("select C.*, I.DESCRICAO as ITEM, " + Regra::unidade + " as UNIDADE from TABELA_COMPOSICAO C "
                    "join ITENS_CTRC I on I.COD_ITEM_CTRC = C.COD_ITEM_CTRC "
                    "where C.COD_TABELA = :tabela and C.COD_ROTA = :rota "
                    "order by C.ORDEM, C.INICIO, C.COD_TABELA_COMPOSICAO")
        .key("COD_TABELA_COMPOSICAO", "GEN_TABELA_COMPOSICAO").editable();
    for (const QString &flag : flags) qrRegras.column(flag).flag = true;
    for (const char *bound : {"INICIO", "FIM"}) qrRegras.column(bound).displayFormat = "#,0.00##";
    connect(&qrRotas, &DataSet::rowChanged, this, [this] { MostraRegrasDaRota(); });

    grdRotas.label("Rotas para a Tabela").shows(qrRotas, {{"COD_ROTA", "Código"}, {"DESCRICAO", "Descrição da Rota"}});
    grdRegras.label("Regras para a Rota Selecionada")
        .shows(qrRegras, {{"DESCRICAO", "Descrição"}, {"INICIO", "De"}, {"FIM", "Até"}, {"VALOR", "Valor"},
                          {"UNIDADE", "Un."}, {"MARGEM_SEGURANCA", "Margem Segurança"}, {"PESO", "Peso"}, {"NF", "NF"},
                          {"VARIAVEL", "Var."}, {"CALCULA_NO_FINAL", "C. Final"}, {"FRETE_FINAL", "F. Final"},
                          {"TIPO_MERCADORIA", "Merc."}, {"FLAG", "Flag"}, {"ITEM", "Item"}});
    btnApagaRota.action({}, "remover", [this] { btnApagaRotaClick(); }).hint("Apagar a rota selecinada");
    btnApagaRegra.action({}, "remover", [this] { btnApagaRegraClick(); }).hint("Apaga a regra selecionada");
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
    if (Editando() && !ConfirmaRegras()) return false;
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
            "Todas as regras associadas a rota serão apagadas\r\nDeseja realmente apagar a rota selecionada?\r\n\r\n"
                + qrRotas.string("DESCRICAO"),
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

QString TfrmTabelaComRegras::NomeDaRegra(const DataSet &regra)
{
    return QStringLiteral("%1, de %2 até %3: %4")
        .arg(regra.string("DESCRICAO"), regra.money("INICIO").toText(), regra.money("FIM").toText(),
             regra.text("VALOR")); // 0,135 %
}

QString TfrmTabelaComRegras::OndeVale() const
{
    const Money from = qrRegras.money("INICIO");
    return " (" + qrRotas.string("DESCRICAO") + (from.isZero() ? "" : ", a partir de " + from.toText()) + ')';
}

bool TfrmTabelaComRegras::btnApagaRegraClick()
{
    if (!qrRegras.hasRow()) {
        Message::information("Não existem regras a serem excluídas");
        return false;
    }
    if (!Message::confirm("Deseja realmente Excluir esta regra?\r\n\r\n" + NomeDaRegra(qrRegras), Message::Answer::No))
        return false;
    descricao_auditoria = "EXCLUIU regra " + qrRegras.string("COD_TABELA_COMPOSICAO") + " "
                          + qrRegras.string("DESCRICAO") + " na tabela " + NomeDaTabela() + OndeVale();
    if (Editando()) MudouRota(qrRegras.value("COD_ROTA"));
    ExcluiComAuditoria(qrRegras);
    ReleTela();
    return true;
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
    pnlRotas.row(together(grdRotasDisponiveis,
                          moves(btnSelecionaRota, "mover-direita", "Selecionar a rota", available, chosen, false),
                          moves(btnSelecionaTodas, "mover-todos-direita", "Selecionar todas as rotas", available,
                                chosen, true)),
                 together(grdRotasSelecionadas,
                          moves(btnRetiraRota, "mover-esquerda", "Retirar a rota", chosen, available, false),
                          moves(btnRetiraTodas, "mover-todos-esquerda", "Retirar todas as rotas", chosen, available,
                                true)));
}

QVariant TfrmTabelaComRegras::PrimeiraRota() const
{
    const MemoryTable &routes = cdsRotasSelecionadas;
    return routes.fetchedRows() > 0 ? routes.valueAt(0, "Cod_Rota") : QVariant();
}

void TfrmTabelaComRegras::Passa(MemoryTable &de, MemoryTable &para, bool todas)
{
    if (de.isEmpty()) return Message::information("Não existe rotas disponível");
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
    if (!Editando()) m_rotasMudadas.clear();
    if (!ofereceRotas) return;
    Query routes(Dados->IB_Frelvano);
    routes.select("select R.COD_ROTA, R.DESCRICAO, O.CIDADE as ORIGEM, D.CIDADE as DESTINO "
                  "from ROTA R "
                  "left join DESTINO O on O.COD_DESTINO = R.COD_ORIGEM "
                  "left join DESTINO D on D.COD_DESTINO = R.COD_DESTINO "
                  "where not exists (select * from TABELA_COMPOSICAO C where C.COD_TABELA = :tabela "
                  "and C.COD_ROTA = R.COD_ROTA)")
        .parameter("tabela", Tabela()).open();
    cdsRotasDisponiveis.copyRows(routes);
    cdsRotasDisponiveis.first();
}

// ---- Writing --------------------------------------------------------------------------------------------------------

QStringList TfrmTabelaComRegras::FalhasDe(const MemoryTable &regras, qint64 rota) const
{
    QStringList faults = Regra::Falhas(regras);
    if (embuteDuasVezes(regras, Tabela(), rota))
        faults << "O ICMS seria embutido duas vezes: por esta tabela e por Parâmetros, CTRC";
    return faults;
}

QStringList TfrmTabelaComRegras::FalhasGravadas(qint64 rota) const
{
    MemoryTable stored;
    Regra::Le(stored, Tabela(), rota);
    return FalhasDe(stored, rota);
}

void TfrmTabelaComRegras::MudouRota(const QVariant &rota)
{
    const qint64 route = rota.toLongLong();
    if (!m_rotasMudadas.contains(route)) m_rotasMudadas.insert(route, FalhasGravadas(route));
}

// A route that gets the prepared rules, in the place of those that were typed anew. Mostly it is priced like the one
// before it.
QStringList TfrmTabelaComRegras::FalhasDaEscolhida(qint64 rota)
{
    const qint64 before = Dados->IB_Frelvano
                              .value("select first 1 COD_ROTA from TABELA_COMPOSICAO where COD_TABELA = :tabela "
                                     "and COD_ROTA <> :rota order by COD_TABELA_COMPOSICAO desc",
                                     {{"tabela", Tabela()}, {"rota", rota}})
                              .toLongLong();
    const bool changed = m_rotasMudadas.contains(rota); // some of its rules are gone already, for these to replace them
    const QStringList known = (changed ? m_rotasMudadas[rota] : FalhasGravadas(rota)) + FalhasGravadas(before);
    MemoryTable rules;
    Regra::Le(rules, Tabela(), rota);
    for (int row = 0; row < cdsIntervalo.fetchedRows(); ++row)
        if (const QVariant key = cdsIntervalo.valueAt(row, "COD_TABELA_COMPOSICAO");
            !key.isNull() && rules.locate("COD_TABELA_COMPOSICAO", key))
            rules.remove();
    rules.copyRows(cdsIntervalo);
    return Novas(FalhasDe(rules, rota), known);
}

QStringList TfrmTabelaComRegras::Falhas()
{
    QStringList faults;
    if (const QVariant first = PrimeiraRota(); !first.isNull()) faults << FalhasDaEscolhida(first.toLongLong());
    // The others get the same rules. They had none when they were chosen, but a colleague may have priced them since.
    if (cdsRotasSelecionadas.fetchedRows() > 1)
        for (const DataRow &priced : Dados->IB_Frelvano.rows(
                 "select distinct COD_ROTA from TABELA_COMPOSICAO where COD_TABELA = :tabela", {{"tabela", Tabela()}}))
            if (cdsRotasSelecionadas.locate("Cod_Rota", priced["COD_ROTA"]))
                faults << FalhasDaEscolhida(priced["COD_ROTA"].toLongLong());
    faults << OutroIcms(cdsIntervalo, cdsRotasSelecionadas);
    for (const auto &[route, known] : m_rotasMudadas.asKeyValueRange())
        if (!cdsRotasSelecionadas.locate("Cod_Rota", route)) faults << Novas(FalhasGravadas(route), known);
    faults.removeDuplicates();
    return faults;
}

// Prices that count twice or are missing may be meant. Mostly they are a slip that costs money until somebody sees it.
bool TfrmTabelaComRegras::ConfirmaRegras()
{
    if (cdsIntervalo.isEditing()) cdsIntervalo.post();
    QStringList faults = m_confirmadas = Falhas();
    if (faults.isEmpty()) return true;
    constexpr int room = 12;
    if (faults.size() > room) faults = faults.mid(0, room) << "...";
    return Message::confirm("Confira os preços desta tabela:\r\n\r\n" + faults.join("\r\n")
                                + "\r\n\r\nDeseja salvar assim mesmo?", Message::Answer::No);
}

// Two who price a new route and save at once would both have found it without prices.
void TfrmTabelaComRegras::ConfereDeNovo()
{
    if (cdsRotasSelecionadas.isEmpty() && m_rotasMudadas.isEmpty()) return;
    Dados->IB_Frelvano.value("select 1 from TABELA where COD_TABELA = :tabela with lock", {{"tabela", Tabela()}});
    if (Falhas() != m_confirmadas)
        throw std::runtime_error("Outro usuário acaba de mudar os preços desta tabela.\n"
                                 "Salve de novo para conferi-los com os seus.");
}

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
