// Raises, adds to or replaces the values of many rate-table rules at once, and shows beforehand what comes of it.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/Pergunta.h"
#include "app/forms/Selecao.h"
#include "app/forms/TelaComum.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "data/format.h"
#include "data/memorytable.h"
#include "data/sqltext.h"
#include "pricing/CodigoDaRota.h"
#include "pricing/PrecosAlterados.h"
#include "pricing/Regra.h"
#include "pricing/RelatTabelas.h"
#include "pricing/TabelasEscolhidas.h"
#include "ui/longrun.h"

class TfrmReajusteTabelaCalculoFrete : public TfrmTelaComum
{
public:
    TfrmReajusteTabelaCalculoFrete();
    void BtGravarClick() override;
    void btnPrevisaoClick();

    QUERIES(qrTabela, qrRota, qrDescricao, qrRegra)
    TabelasEscolhidas cdsTabelaSelecionda;
    MemoryTable cdsReajustarItem{{.name = "Descricao", .label = "Descrição"}};
    MemoryTable cdsImpressao;

    CONTROLS(CodeEdit, edtCodTabela, edtCodRota)
    CONTROLS(LookupBox, edtTabela, edtRota, edtDescricao)
    CONTROLS(CheckBox, cbxTodasTabelas, cbxTodasRotas)
    CONTROLS(NumberEdit, edtNumTabela)
    CONTROLS(Grid, grdTabelas, grdDescricoes)
    CONTROLS(Button, btnIncluiTabela, btnExcluiTabela, btnTodasTabelas, btnNenhumaTabela, btnIncluiCampo,
             btnExcluiCampo, btnTodosCampos, btnNenhumCampo, btnPrevisao)
    CONTROLS(MoneyEdit, edtValor)
    CONTROLS(RadioGroup, rdgTipo)
    CONTROLS(ProgressBar, prgAndamento)

private:
    enum Tipo { Percentual, Acrescenta, Substitui };
    void MontaPagina();
    void IncluiTabela();
    void IncluiCampo();
    bool Confere();
    using Tabela = std::pair<qint64, QString>; // code and description
    bool IniciaReajuste(bool grava); // false: given up
    QList<Tabela> Tabelas() const;
    QString QuaisTabelas() const;
    QString QuaisPrecos() const;
    void ReajustaValores(qint64 tabela, bool grava);
    void ReajustaValorItem(bool grava);
    bool Reajusta() const; // the current rule
    bool ReajustaMinimo();
    Money NovoValor(Money valor) const;
    QString Sentenca() const;

    void AnotaDuvidas(Money antes, Money agora);
    bool ConfirmaDuvidas() const;

    PrecosAlterados m_alterados;  // of the table that is being written
    QStringList m_semPreco;       // what would no longer be charged
    QStringList m_percentuais;    // what takes an amount in R$ though it is none,
    bool m_emReais = false;       // beside others that are
    int m_reajustados = 0, m_minimosReajustados = 0; // prices and least amounts that the run has changed
    std::optional<Message::Answer> m_minimos; // whether least amounts follow their prices: asked at the first of them
    Message::Answer m_minimosAntes = Message::Answer::No; // that of the run before, mostly the preview
};
REGISTER_FORM(TfrmReajusteTabelaCalculoFrete);

namespace {

constexpr auto information = Message::Kind::Information;

// By table: what came from branches with a database of their own, whose audit stays there.
QHash<qint64, QString> alteradasEmOutraFilial(QDate desde)
{
    QHash<QString, QString> precos; // by their codes
    for (const DataRow &vez : Dados->IB_ConexaoAuxiliar.rows(
             "select SCRIPT, DATA_GERACAO from SCRIPT_EXPORTACAO where TABELA = 'TABELA_COMPOSICAO' "
             "and TIPO_SCRIPT = 'UPDATE' and COD_FILIAL_ORIGEM > 0 and MOTIVO is null and DATA_GERACAO >= :desde "
             "order by CODIGO", {{"desde", desde}})) {
        const SqlChange mudanca = SqlChange::parse(vez["SCRIPT"].toString());
        if (const auto preco = mudanca.row({"COD_TABELA_COMPOSICAO"}); preco && mudanca.value("VALOR"))
            precos[preco->first()] =
                " (preços recebidos de outra filial em " + DataParaTexto(vez["DATA_GERACAO"].toDate()) + ')';
    }
    QHash<qint64, QString> quando;
    if (precos.isEmpty()) return quando;
    for (const DataRow &regra :
         Dados->IB_Frelvano.rows("select COD_TABELA_COMPOSICAO, COD_TABELA from TABELA_COMPOSICAO"))
        if (const auto preco = precos.constFind(regra["COD_TABELA_COMPOSICAO"].toString()); preco != precos.cend())
            quando[regra["COD_TABELA"].toLongLong()] = *preco;
    return quando;
}

// By table: two clerks who are told to raise the prices would do it twice.
QHash<qint64, QString> reajustadasNaSemana()
{
    const QDate desde = Clock::today().addDays(-7);
    const QHash<qint64, QString> emOutra = alteradasEmOutraFilial(desde);
    QHash<qint64, QString> quando = emOutra;
    for (const DataRow &vez : Dados->IB_ConexaoAuxiliar.rows(
             "select CHAVE_TABELA, DATA, USUARIO from AUDITORIA where DATA >= :desde "
             "and TABELA = 'TABELA_COMPOSICAO' and COMENTARIO containing ' preços da tabela ' order by COD_AUDITORIA",
             {{"desde", desde}}))
        quando[vez["CHAVE_TABELA"].toLongLong()] = " (reajustada em " + DataParaTexto(vez["DATA"].toDate()) + " por "
                                                   + vez["USUARIO"].toString() + ')'
                                                   + emOutra.value(vez["CHAVE_TABELA"].toLongLong());
    return quando;
}

} // namespace

TfrmReajusteTabelaCalculoFrete::TfrmReajusteTabelaCalculoFrete()
{
    Titulo("Reajuste de Tabelas de Cálculo de Frete");
    // To the database PEDÁGIO and PEDAGIO are one description; to the adjustment they are two.
    qrDescricao.select("select distinct DESCRICAO, DESCRICAO collate WIN1252 as GRAFIA from TABELA_COMPOSICAO")
        .key("DESCRICAO").orderedBy("DESCRICAO", "Descrição").open();
    qrDescricao.moveBeforeFirst();
    qrRegra.select("select C.*, T.DESCRICAO as TABELA, R.DESCRICAO as ROTA, C.DESCRICAO as REGRA, "
                   "case when C.PESO = 'T' then 'Kg' when C.NF = 'T' then 'R$' else 'UNID.' end as TipoIntervalo, "
                   + Regra::unidade + " as UNIDADE, " + Regra::faixa + ", " + Regra::efeito + ", "
                   + Regra::embuteIcms + " from TABELA_COMPOSICAO C "
                   "join TABELA T on T.COD_TABELA = C.COD_TABELA "
                   "join ROTA R on R.COD_ROTA = C.COD_ROTA "
                   "order by C.COD_ROTA, C.ORDEM, C.DESCRICAO, C.INICIO, C.FIM")
        .key("COD_TABELA_COMPOSICAO").editable({"VALOR", "MARGEM_SEGURANCA"});
    MontaPagina();
    FormCreate();
}

void TfrmReajusteTabelaCalculoFrete::MontaPagina()
{
    edtTabela.lists(Listas::Tabelas(qrTabela), "DESCRICAO").label("Tabela").search("Pesquisa Tabelas");
    edtRota.lists(Listas::Rotas(qrRota), "DESCRICAO", {"ORIGEM", "DESTINO"}).label("Rota").search("Pesquisa Rotas");
    edtDescricao.lists(qrDescricao, "DESCRICAO").label("Descrição").search("Pesquisa Regras")
        .afterSearch([this] { btnIncluiCampo.setFocus(); });
    edtCodTabela.of(edtTabela, "COD_TABELA", "O código informado não é válido", "Tabela não Disponível");
    CodigoDaRota(edtCodRota, edtRota);
    cbxTodasTabelas.says("Ajustar todas as Tabelas").onChange([this] {
        if (cbxTodasTabelas.isChecked()) edtTabela.clear();
        for (QWidget *widget : std::initializer_list<QWidget *>{&edtTabela, &edtCodTabela, edtTabela.companion()})
            widget->setEnabled(!cbxTodasTabelas.isChecked());
    });
    cbxTodasRotas.says("Reajustar em todas as Rotas").onChange([this] {
        for (QWidget *widget : std::initializer_list<QWidget *>{&edtRota, &edtCodRota, edtRota.companion()})
            widget->setEnabled(!cbxTodasRotas.isChecked());
    });

    btnIncluiTabela.action({}, "adicionar", [this] { IncluiTabela(); }).hint("Incluir a tabela");
    ParaSoComTexto(btnIncluiTabela, edtNumTabela);
    BotaoRetira(btnExcluiTabela, grdTabelas, cdsTabelaSelecionda, "Excluir a tabela");
    btnTodasTabelas.action({}, "marcar", [this] {
        cdsTabelaSelecionda.clear();
        Query tables(Dados->IB_Frelvano);
        tables.select("select COD_TABELA as CodTabela, DESCRICAO from TABELA order by COD_TABELA").open();
        cdsTabelaSelecionda.copyRows(tables);
    }).hint("Incluir Todas Tabelas");
    btnNenhumaTabela.action({}, "desmarcar", [this] { cdsTabelaSelecionda.clear(); }).hint("Excluir Todas Tabelas");
    btnIncluiCampo.action({}, "adicionar", [this] { IncluiCampo(); }).hint("Incluir o campo");
    ParaSoComTexto(btnIncluiCampo, edtDescricao);
    BotaoRetira(btnExcluiCampo, grdDescricoes, cdsReajustarItem, "Excluir o campo");
    btnTodosCampos.action({}, "marcar", [this] {
        Query prices(Dados->IB_Frelvano); // a rate of tax is none: who means it chooses it by its name
        prices.select("select distinct DESCRICAO collate WIN1252 as DESCRICAO from TABELA_COMPOSICAO "
                      "where FLAG is distinct from 'E' order by 1").open();
        cdsReajustarItem.clear();
        cdsReajustarItem.copyRows(prices);
    }).hint("Incluir Todos Campos");
    btnNenhumCampo.action({}, "desmarcar", [this] { cdsReajustarItem.clear(); }).hint("Excluir Todos Campos");
    Botao(btnPrevisao.action("Previsão", "relatorio", [this] { btnPrevisaoClick(); }));
    BtCancelar.setText("Sair");

    Conteudo
        .row(edtCodTabela.label("Código").columns(2),
             edtTabela.columns(6),
             cbxTodasTabelas.columns(4))
        .row(edtCodRota.label("Código").columns(2),
             edtRota.columns(6),
             cbxTodasRotas.columns(4))
        .row(together(edtNumTabela.label("Nº Tabela").columns(5), btnIncluiTabela, btnExcluiTabela, btnTodasTabelas,
                      btnNenhumaTabela),
             together(edtDescricao.columns(7), btnIncluiCampo, btnExcluiCampo, btnTodosCampos, btnNenhumCampo))
        .row(grdTabelas.label("Reajustar apenas as tabelas Abaixo").shows(cdsTabelaSelecionda)
                 .emptyText("A escolhida acima, ou todas").columns(5).lines(7),
             grdDescricoes.label("Reajsutar apenas os campos Abaixo").shows(cdsReajustarItem)
                 .emptyText("O escolhido acima, ou todos").columns(7))
        .row(edtValor.places(4).label("Valor do Reajuste").important().columns(3),
             rdgTipo.choices({"Percentual %", "Acrescentar Valor R$", "Substituir Valor R$"}).columns(9))
        .row(prgAndamento.columns(12));
}

void TfrmReajusteTabelaCalculoFrete::IncluiTabela() { cdsTabelaSelecionda.Inclui(edtNumTabela); }

void TfrmReajusteTabelaCalculoFrete::IncluiCampo()
{
    const QVariant description = edtDescricao.value();
    if (description.isNull()) return;
    if (!cdsReajustarItem.locate("Descricao", description)) cdsReajustarItem.append({{"Descricao", description}});
    edtDescricao.clear();
    edtDescricao.focus();
}

// ---- The adjustment -------------------------------------------------------------------------------------------------

void TfrmReajusteTabelaCalculoFrete::btnPrevisaoClick()
{
    if (Confere()) IniciaReajuste(false);
}

void TfrmReajusteTabelaCalculoFrete::BtGravarClick()
{
    Message::information("Verifique todos os dados antes de inciar o processo de Reajuste");
    if (!Confere()) return;
    QString tabelas;
    do { // a colleague may raise them while the question stands
        tabelas = QuaisTabelas();
        if (!Message::confirm("Confirma o reajuste das tabelas de cálculo?\r\n\r\n" + tabelas + "\r\n\r\n"
                                  + QuaisPrecos(),
                              Message::Answer::No))
            return;
    } while (tabelas != QuaisTabelas());
    try {
        if (!IniciaReajuste(true)) return;
    } catch (const DatabaseError &error) { // a colleague is writing on one of the prices
        if (!error.isLocked()) throw;
        return Message::warning("Nenhum preço foi reajustado. Verifique a tabela " + qrRegra.string("TABELA") + ", "
                                + qrRegra.string("ROTA") + "\r\n\r\n" + error.message());
    }
    const QString changed = QStringLiteral("Final do processo de reajuste\r\nPreços alterados: %1\r\n"
                                           "Margens de segurança alteradas: %2")
                                .arg(m_reajustados).arg(m_minimosReajustados);
    Message::information(m_reajustados > 0 ? changed : "Nenhum preço foi alterado");
}

bool TfrmReajusteTabelaCalculoFrete::Confere()
{
    if (!edtNumTabela.isEmpty() && !cdsTabelaSelecionda.locate("CodTabela", edtNumTabela.value())
        && Message::confirm("A tabela " + edtNumTabela.text() + " não foi incluída na lista.\r\nDeseja incluí-la?")) {
        IncluiTabela();
        if (!edtNumTabela.isEmpty()) return false; // there is none
    }
    if (!cbxTodasTabelas.isChecked() && cdsTabelaSelecionda.isEmpty() && edtTabela.isEmpty())
        return edtTabela.refuse("Informe a tabela para o reajuste", information);
    if (!cbxTodasRotas.isChecked() && edtRota.isEmpty())
        return edtRota.refuse("Informe a rota para o reajuste", information);
    if (edtValor.isEmpty()) return edtValor.refuse("Informe o percentual de reajuste", information);
    return rdgTipo.index() >= 0
           || rdgTipo.refuse(
                  "Informe se o valor do reajuste será\r\nPercentual\r\nValor a Adcionar\r\nSubstituir o valor existe ",
                  information);
}

QList<TfrmReajusteTabelaCalculoFrete::Tabela> TfrmReajusteTabelaCalculoFrete::Tabelas() const
{
    const bool chosen = cdsTabelaSelecionda.fetchedRows() > 0;
    if (!chosen && !cbxTodasTabelas.isChecked()) return {{edtTabela.value().toLongLong(), edtTabela.text()}};
    Query all(Dados->IB_Frelvano);
    all.select("select COD_TABELA as CodTabela, DESCRICAO from TABELA order by DESCRICAO").open();
    const DataSet &tables = chosen ? static_cast<const DataSet &>(cdsTabelaSelecionda) : all;
    if (!chosen) all.countRows();
    QList<Tabela> found;
    for (int row = 0; row < tables.fetchedRows(); ++row)
        found.append({tables.valueAt(row, "CodTabela").toLongLong(), tables.valueAt(row, "DESCRICAO").toString()});
    return found;
}

// The list below goes before the table above, and both still stand there after an adjustment. Those that have been
// raised come first, for a long list is cut.
QString TfrmReajusteTabelaCalculoFrete::QuaisTabelas() const
{
    const QHash<qint64, QString> quando = reajustadasNaSemana();
    QStringList lines;
    for (const auto &[code, description] : Tabelas())
        lines.insert(quando.contains(code) ? 0 : lines.size(),
                     QString::number(code) + " " + description + quando.value(code));
    return Message::list(lines, 12);
}

// An empty list means all of them, and the last one may just have been taken off it. An index that renews an agreement
// mostly leaves its GRIS of 0,3 % alone.
QString TfrmReajusteTabelaCalculoFrete::QuaisPrecos() const
{
    QStringList prices;
    for (int row = 0; row < cdsReajustarItem.fetchedRows(); ++row)
        prices << cdsReajustarItem.valueAt(row, "Descricao").toString();
    if (!edtDescricao.isEmpty() && !prices.contains(edtDescricao.text())) prices << edtDescricao.text();
    return "Rota: " + (cbxTodasRotas.isChecked() ? QStringLiteral("todas") : edtRota.text()) + "\r\nCampos: "
           + (prices.isEmpty() ? QStringLiteral("todos, também os percentuais sobre a nota")
                               : Message::list(prices, 12, ", "));
}

// All rules or none: a run that stopped halfway would raise some of them twice the next time.
bool TfrmReajusteTabelaCalculoFrete::IniciaReajuste(bool grava)
{
    if (grava && rdgTipo.index() == Substitui) {
        Message::information(
            "========== ATENÇÃO ==========\r\n\r\nTodos os valores serão substituidos pelo valor informado\r\n"
            "Caso queira alterar apenas um item de cálculo\r\nColoque na lista os campos que deseja alterar");
        if (!Message::confirm("Confirma a substituição dos valores dos itens de calculo\r\npelo valor informado",
                              Message::Answer::No))
            return false;
    }
    qrRegra.prepare();
    cdsImpressao.copyStructure(qrRegra);
    m_minimos.reset();
    m_semPreco.clear();
    m_percentuais.clear();
    m_emReais = false;
    m_reajustados = m_minimosReajustados = 0;
    {
        TransactionGuard whole(Dados->IB_Frelvano);
        QList<Tabela> tables = Tabelas();
        if (!grava) std::sort(tables.begin(), tables.end()); // as they are printed
        LongRun run(*this, prgAndamento, int(tables.size()));
        for (const auto &[code, description] : tables) {
            run.step();
            ReajustaValores(code, grava);
        }
        qrRegra.close();
        if (m_minimos == Message::Answer::Cancel || !ConfirmaDuvidas()) return false;
        whole.commit();
    }
    if (cbxTodasTabelas.isChecked()) edtTabela.clear();
    if (grava) return true;
    if (cdsImpressao.isEmpty()) Message::information("Nenhum registro atendeu a consulta");
    else RelatTabelas(cdsImpressao).ComDescricao().Visualiza("Reajuste de Tabela");
    return true;
}

void TfrmReajusteTabelaCalculoFrete::AnotaDuvidas(Money antes, Money agora)
{
    if (antes == agora) return;
    const auto text = [](Money price) { return Format::number(QVariant::fromValue(price), "#,0.00##"); };
    const QString change = QStringLiteral("%1, %2: de %3 para %4")
                               .arg(qrRegra.string("ROTA"), qrRegra.string("DESCRICAO"), text(antes), text(agora));
    if (antes > 0 && agora <= 0) m_semPreco << change; // the calculation passes over it, and nobody would know
    if (qrRegra.string("UNIDADE") == u"%") m_percentuais << change + " %";
    else m_emReais = true;
}

bool TfrmReajusteTabelaCalculoFrete::ConfirmaDuvidas() const
{
    const auto confirms = [](const QStringList &prices, const QString &what) {
        constexpr int room = 12;
        return prices.isEmpty()
               || Message::confirm(what.arg(prices.size()) + "\r\n\r\n" + prices.mid(0, room).join("\r\n")
                                       + (prices.size() > room ? "\r\n..." : "") + "\r\n\r\nDeseja gravar assim mesmo?",
                                   Message::Answer::No);
    };
    const bool mixed = m_emReais && rdgTipo.index() != Percentual;
    return confirms(m_semPreco, "Preços que ficam sem valor com este reajuste e não serão cobrados: %1")
           && confirms(mixed ? m_percentuais : QStringList(),
                       "O valor em R$ também mudaria percentuais, que são cobrados sobre o valor da nota: %1");
}

void TfrmReajusteTabelaCalculoFrete::ReajustaValores(qint64 tabela, bool grava)
{
    qrRegra.close();
    if (cbxTodasRotas.isChecked()) qrRegra.where("C.COD_TABELA = :tabela", {{"tabela", tabela}});
    else
        qrRegra.where("C.COD_TABELA = :tabela and C.COD_ROTA = :rota", {{"tabela", tabela}, {"rota", edtRota.value()}});
    qrRegra.open();
    m_alterados = {};
    for (bool more = qrRegra.first(); more; more = qrRegra.next()) ReajustaValorItem(grava);
    m_alterados.Grava("UPDATE", tabela, Sentenca());
}

// Chosen is chosen, with or without the button that adds it to the list.
bool TfrmReajusteTabelaCalculoFrete::Reajusta() const
{
    const QVariant description = qrRegra.value("DESCRICAO"), chosen = edtDescricao.value();
    if (!chosen.isNull() && chosen == description) return true;
    if (chosen.isNull() && cdsReajustarItem.fetchedRows() == 0)
        return qrRegra.string("FLAG") != u"E"; // a rate of tax is no price
    for (int row = 0; row < cdsReajustarItem.fetchedRows(); ++row)
        if (cdsReajustarItem.valueAt(row, "Descricao") == description) return true;
    return false;
}

// Where the prices rise and the least amounts stay, 101 kg soon cost less than 100 kg. By how much they should rise
// with an amount is only known where they are the price itself: a toll of 4,20 for each 100 kg, and for whatever is less.
bool TfrmReajusteTabelaCalculoFrete::ReajustaMinimo()
{
    const Money least = qrRegra.money("MARGEM_SEGURANCA");
    if (least.isZero() || (rdgTipo.index() != Percentual && least != qrRegra.money("VALOR").rounded(2))) return false;
    if (!m_minimos) {
        m_minimos = Pergunta("Há preços com margem de segurança (valor mínimo), que não é reajustada.\r\n"
                             "Deseja reajustá-la também?", m_minimosAntes);
        if (m_minimos != Message::Answer::Cancel) m_minimosAntes = *m_minimos;
    }
    return m_minimos == Message::Answer::Yes;
}

void TfrmReajusteTabelaCalculoFrete::ReajustaValorItem(bool grava)
{
    const bool chosen = Reajusta();
    const Money before = qrRegra.money("VALOR"), value = chosen ? NovoValor(before) : before;
    const Money leastBefore = qrRegra.money("MARGEM_SEGURANCA");
    const Money least = chosen && ReajustaMinimo() ? NovoValor(leastBefore).rounded(2) : leastBefore;
    if (grava) {
        m_alterados.Anota(qrRegra, qrRegra.string("ROTA"), before, value);
        m_alterados.Anota(qrRegra, qrRegra.string("ROTA") + ", margem de segurança", leastBefore, least);
        AnotaDuvidas(before, value);
        m_reajustados += value != before;
        m_minimosReajustados += least != leastBefore;
        qrRegra.edit();
        qrRegra.set("VALOR", QVariant::fromValue(value));
        if (least != leastBefore) qrRegra.set("MARGEM_SEGURANCA", QVariant::fromValue(least));
        return qrRegra.post();
    }
    cdsImpressao.insert();
    Regra::Copia(qrRegra, cdsImpressao);
    cdsImpressao.set("DESCRICAO", qrRegra.value("TABELA"));
    cdsImpressao.set("VALOR", QVariant::fromValue(value));
    cdsImpressao.set("MARGEM_SEGURANCA", QVariant::fromValue(least));
    cdsImpressao.post();
}

QString TfrmReajusteTabelaCalculoFrete::Sentenca() const
{
    const QString amount = edtValor.text();
    const QString what = rdgTipo.index() == Percentual   ? "Reajustou em " + amount + " % os"
                         : rdgTipo.index() == Acrescenta ? "Acrescentou " + amount + " aos"
                                                         : "Substituiu por " + amount + " os";
    return what + " preços da tabela " + qrRegra.string("COD_TABELA") + " " + qrRegra.string("TABELA");
}

Money TfrmReajusteTabelaCalculoFrete::NovoValor(Money valor) const
{
    const Money typed = edtValor.money();
    switch (rdgTipo.index()) {
    case Percentual: return Money::proportion(valor, Money(100) + typed, 100);
    case Acrescenta: return valor + typed;
    default: return typed;
    }
}
