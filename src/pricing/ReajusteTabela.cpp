// Raises, adds to or replaces the values of many rate-table rules at once, and shows beforehand what comes of it.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/Selecao.h"
#include "app/forms/TelaComum.h"
#include "data/memorytable.h"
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
    void IncluiCampo();
    bool Confere();
    bool IniciaReajuste(bool grava); // false: given up
    QVariantList Tabelas() const;
    void ReajustaValores(const QVariant &tabela, bool grava);
    void ReajustaValorItem(bool grava);
    bool Reajusta() const; // the current rule
    Money NovoValor(Money valor) const;
    QString Sentenca() const;

    PrecosAlterados m_alterados; // of the table that is being written
};
REGISTER_FORM(TfrmReajusteTabelaCalculoFrete);

namespace {

constexpr auto information = Message::Kind::Information;

} // namespace

TfrmReajusteTabelaCalculoFrete::TfrmReajusteTabelaCalculoFrete()
{
    Titulo("Reajuste de Tabelas de Cálculo de Frete");
    // To the database PEDÁGIO and PEDAGIO are one description; to the adjustment they are two.
    qrDescricao.select("select distinct DESCRICAO, DESCRICAO collate WIN1252 as GRAFIA from TABELA_COMPOSICAO")
        .key("DESCRICAO")
        .orderedBy("DESCRICAO", "Descrição")
        .open();
    qrDescricao.moveBeforeFirst();
    qrRegra
        .select("select C.*, T.DESCRICAO as TABELA, R.DESCRICAO as ROTA, C.DESCRICAO as REGRA, "
                "case when C.PESO = 'T' then 'kg' when C.NF = 'T' then 'R$' else 'UNID.' end as TipoIntervalo, "
                + Regra::unidade
                + " from TABELA_COMPOSICAO C "
                  "join TABELA T on T.COD_TABELA = C.COD_TABELA "
                  "join ROTA R on R.COD_ROTA = C.COD_ROTA "
                  "order by C.COD_ROTA, C.ORDEM, C.DESCRICAO, C.INICIO, C.FIM")
        .key("COD_TABELA_COMPOSICAO")
        .editable({"VALOR"});
    MontaPagina();
    FormCreate();
}

void TfrmReajusteTabelaCalculoFrete::MontaPagina()
{
    edtTabela.lists(Listas::Tabelas(qrTabela), "DESCRICAO").label("Tabela").search("Pesquisa Tabelas");
    edtRota.lists(Listas::Rotas(qrRota), "DESCRICAO", {"ORIGEM", "DESTINO"}).label("Rota").search("Pesquisa Rotas");
    edtDescricao.lists(qrDescricao, "DESCRICAO").label("Descrição").search("Pesquisa Regras").afterSearch([this] {
        btnIncluiCampo.setFocus();
    });
    edtCodTabela.of(edtTabela, "COD_TABELA", "O código informado não é válido", "Tabela não disponível");
    CodigoDaRota(edtCodRota, edtRota);
    cbxTodasTabelas.says("Ajustar todas as tabelas").onChange([this] {
        if (cbxTodasTabelas.isChecked()) edtTabela.clear();
        for (QWidget *widget : std::initializer_list<QWidget *>{&edtTabela, &edtCodTabela, edtTabela.companion()})
            widget->setEnabled(!cbxTodasTabelas.isChecked());
    });
    cbxTodasRotas.says("Reajustar em todas as rotas").onChange([this] {
        for (QWidget *widget : std::initializer_list<QWidget *>{&edtRota, &edtCodRota, edtRota.companion()})
            widget->setEnabled(!cbxTodasRotas.isChecked());
    });

    btnIncluiTabela.action({}, "adicionar", [this] { cdsTabelaSelecionda.Inclui(edtNumTabela); })
        .hint("Incluir a tabela");
    BotaoRetira(btnExcluiTabela, grdTabelas, cdsTabelaSelecionda, "Excluir a tabela");
    btnTodasTabelas
        .action({}, "marcar",
                [this] {
                    cdsTabelaSelecionda.clear();
                    Query tables(Dados->IB_Frelvano);
                    tables.select("select COD_TABELA as CodTabela, DESCRICAO from TABELA order by COD_TABELA").open();
                    cdsTabelaSelecionda.copyRows(tables);
                })
        .hint("Incluir todas as tabelas");
    btnNenhumaTabela.action({}, "desmarcar", [this] { cdsTabelaSelecionda.clear(); }).hint("Excluir todas as tabelas");
    btnIncluiCampo.action({}, "adicionar", [this] { IncluiCampo(); }).hint("Incluir o campo");
    BotaoRetira(btnExcluiCampo, grdDescricoes, cdsReajustarItem, "Excluir o campo");
    btnTodosCampos
        .action({}, "marcar",
                [this] {
                    Query prices(Dados->IB_Frelvano); // the rate of embedded ICMS is none; it can be chosen by its name
                    prices
                        .select("select distinct DESCRICAO collate WIN1252 as DESCRICAO from TABELA_COMPOSICAO "
                                "where FLAG is distinct from 'E' order by 1")
                        .open();
                    cdsReajustarItem.clear();
                    cdsReajustarItem.copyRows(prices);
                })
        .hint("Incluir todos os campos");
    btnNenhumCampo.action({}, "desmarcar", [this] { cdsReajustarItem.clear(); }).hint("Excluir todos os campos");
    Botao(btnPrevisao.action("Previsão", "relatorio", [this] { btnPrevisaoClick(); }));
    BtCancelar.setText("Sair");

    Conteudo.row(edtCodTabela.label("Código").columns(2), edtTabela.columns(6), cbxTodasTabelas.columns(4))
        .row(edtCodRota.label("Código").columns(2), edtRota.columns(6), cbxTodasRotas.columns(4))
        .row(together(edtNumTabela.label("Nº Tabela").columns(5), btnIncluiTabela, btnExcluiTabela, btnTodasTabelas,
                      btnNenhumaTabela),
             together(edtDescricao.columns(7), btnIncluiCampo, btnExcluiCampo, btnTodosCampos, btnNenhumCampo))
        .row(grdTabelas.label("Reajustar apenas as tabelas abaixo")
                 .shows(cdsTabelaSelecionda)
                 .emptyText("A escolhida acima, ou todas")
                 .columns(5)
                 .lines(7),
             grdDescricoes.label("Reajustar apenas os campos abaixo")
                 .shows(cdsReajustarItem)
                 .emptyText("O escolhido acima, ou todos")
                 .columns(7))
        .row(edtValor.places(4).label("Valor do Reajuste").important().columns(3),
             rdgTipo.choices({"Percentual %", "Acrescentar Valor R$", "Substituir Valor R$"}).columns(9))
        .row(prgAndamento.columns(12));
}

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
    Message::information("Verifique todos os dados antes de iniciar o processo de reajuste");
    if (!Confere() || !Message::confirm("Confirma o reajuste das tabelas de cálculo?", Message::Answer::No)) return;
    try {
        if (IniciaReajuste(true)) Message::information("Final do processo de reajuste");
    } catch (const DatabaseError &error) { // a colleague is writing on one of the prices
        if (!error.isLocked()) throw;
        Message::warning("Nenhum preço foi reajustado. Verifique a tabela " + qrRegra.string("TABELA") + "\r\n\r\n"
                         + error.message());
    }
}

bool TfrmReajusteTabelaCalculoFrete::Confere()
{
    if (!cbxTodasTabelas.isChecked() && cdsTabelaSelecionda.isEmpty() && edtTabela.isEmpty())
        return edtTabela.refuse("Informe a tabela para o reajuste", information);
    if (!cbxTodasRotas.isChecked() && edtRota.isEmpty())
        return edtRota.refuse("Informe a rota para o reajuste", information);
    if (edtValor.isEmpty()) return edtValor.refuse("Informe o percentual de reajuste", information);
    return rdgTipo.index() >= 0
           || rdgTipo.refuse("Informe se o valor do reajuste será\r\nPercentual\r\nValor a adicionar\r\n"
                             "Substituir o valor existente",
                             information);
}

QVariantList TfrmReajusteTabelaCalculoFrete::Tabelas() const
{
    if (cdsTabelaSelecionda.fetchedRows() > 0) return cdsTabelaSelecionda.Codigos();
    if (!cbxTodasTabelas.isChecked()) return {edtTabela.value()};
    Query all(Dados->IB_Frelvano);
    all.select("select COD_TABELA from TABELA order by DESCRICAO").open();
    QVariantList codes;
    for (bool more = all.first(); more; more = all.next()) codes << all.value("COD_TABELA");
    return codes;
}

// All rules or none: a run that stopped halfway would raise some of them twice the next time.
bool TfrmReajusteTabelaCalculoFrete::IniciaReajuste(bool grava)
{
    if (grava && rdgTipo.index() == Substitui) {
        Message::information(
            "Todos os valores serão substituídos pelo valor informado.\r\n"
            "Caso queira alterar apenas um item de cálculo,\r\ncoloque na lista os campos que deseja alterar.");
        if (!Message::confirm("Confirma a substituição dos valores dos itens de cálculo\r\npelo valor informado?",
                              Message::Answer::No))
            return false;
    }
    qrRegra.prepare();
    cdsImpressao.copyStructure(qrRegra);
    cdsImpressao.sortBy("COD_TABELA");
    {
        TransactionGuard whole(Dados->IB_Frelvano);
        const QVariantList tables = Tabelas();
        LongRun run(*this, prgAndamento, int(tables.size()));
        for (const QVariant &table : tables) {
            run.step();
            ReajustaValores(table, grava);
        }
        qrRegra.close();
        whole.commit();
    }
    if (cbxTodasTabelas.isChecked()) edtTabela.clear();
    if (grava) return true;
    if (cdsImpressao.isEmpty()) Message::information("Nenhum resultado atendeu à consulta");
    else RelatTabelas(cdsImpressao).ComDescricao().Visualiza("Reajuste de Tabela");
    return true;
}

void TfrmReajusteTabelaCalculoFrete::ReajustaValores(const QVariant &tabela, bool grava)
{
    qrRegra.close();
    if (cbxTodasRotas.isChecked()) qrRegra.where("C.COD_TABELA = :tabela", {{"tabela", tabela}});
    else
        qrRegra.where("C.COD_TABELA = :tabela and C.COD_ROTA = :rota", {{"tabela", tabela}, {"rota", edtRota.value()}});
    qrRegra.open();
    if (grava) // nobody edits it meanwhile
        Dados->IB_Frelvano.value("select 1 from TABELA where COD_TABELA = :tabela with lock", {{"tabela", tabela}});
    m_alterados = {};
    for (bool more = qrRegra.first(); more; more = qrRegra.next()) ReajustaValorItem(grava);
    m_alterados.Grava("UPDATE", tabela, Sentenca());
}

bool TfrmReajusteTabelaCalculoFrete::Reajusta() const
{
    const QVariant description = qrRegra.value("DESCRICAO"), chosen = edtDescricao.value();
    if (cdsReajustarItem.fetchedRows() == 0)
        return chosen.isNull() ? qrRegra.string("FLAG") != u"E" : chosen == description; // a rate of tax is no price
    for (int row = 0; row < cdsReajustarItem.fetchedRows(); ++row)
        if (cdsReajustarItem.valueAt(row, "Descricao") == description) return true;
    return false;
}

void TfrmReajusteTabelaCalculoFrete::ReajustaValorItem(bool grava)
{
    const Money before = qrRegra.money("VALOR"), value = Reajusta() ? NovoValor(before) : before;
    if (grava) {
        m_alterados.Anota(qrRegra, qrRegra.string("ROTA"), before, value);
        qrRegra.edit();
        qrRegra.set("VALOR", QVariant::fromValue(value));
        return qrRegra.post();
    }
    cdsImpressao.insert();
    Regra::Copia(qrRegra, cdsImpressao);
    cdsImpressao.set("DESCRICAO", qrRegra.value("TABELA"));
    cdsImpressao.set("VALOR", QVariant::fromValue(value));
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
