#include "programa.h"

#include "app/principal/IntervaloData.h"
#include "app/principal/Menu.h"
#include "base/clock.h"

using Item = ItemMenu;

static const ItemMenu &entry(const QString &name)
{
    for (const ItemMenu &item : MenuPrincipal())
        if (item.nome == name) return item;
    throw std::runtime_error("no menu entry " + name.toStdString());
}

TEST(Menu, ReadsTheNotationOfItsText)
{
    const struct
    {
        const char *name;
        Item::Acao action;
        const char *form, *command;
        QStringList steps;
    } cases[] = {{"Cadastro.Transporte", Item::Grupo, "", "", {}},
                 {"Cadastro.Transporte.CFOP", Item::Mostra, "TfrmCadCFOP", "", {}},
                 {"Cadastro.Clientes", Item::Nenhuma, "", "", {}},
                 {"Ferramentas.Parametros", Item::Comando, "TfrmConfiguracao", "parametros", {}},
                 {"ADM.EmManutencao", Item::Comando, "", "emManutencao", {}},
                 {"Cadastro.ClientesExterior",
                  Item::Mostra,
                  "TfrmCadCliente",
                  "",
                  {"Cliente_Exterior=T", "OutraTela=T", "BtInserir!", "edtCnpj-"}},
                 {"Relatorios.Financeiro.Cheques.NaoPreDatatoENaoCompensado",
                  Item::Executa,
                  "TfrmRelatCheque",
                  "",
                  {"rdbNaoDepositado=T", "qrRelat: CADASTRO_CHEQUE.BOM_PARA is null"}}};
    for (const auto &c : cases) {
        const ItemMenu item = entry(c.name);
        EXPECT_EQ(item.acao, c.action) << c.name;
        EXPECT_EQ(item.janela, c.form) << c.name;
        EXPECT_EQ(item.comando, c.command) << c.name;
        EXPECT_EQ(item.passos, c.steps) << c.name;
    }
}

// Rights are stored by these names.
TEST(Menu, EveryEntryHasANameOfItsOwnThatFitsTheRightsTable)
{
    QSet<QString> names;
    for (const ItemMenu &item : MenuPrincipal()) {
        EXPECT_FALSE(names.contains(item.nome)) << item.nome.toStdString();
        EXPECT_LE(item.nome.size(), 100);
        names << item.nome;
    }
}

TEST(Menu, PeriodsOfTheReportShortcuts)
{
    const Clock::Fixed clock(QDate(2026, 3, 1)); // a Sunday
    const struct
    {
        const char *name;
        QDate first, last;
    } cases[] = {{"hoje", {2026, 3, 1}, {2026, 3, 1}},
                 {"semana", {2026, 2, 23}, {2026, 3, 1}},
                 {"semana passada", {2026, 2, 16}, {2026, 2, 22}},
                 {"mês", {2026, 3, 1}, {2026, 3, 31}},
                 {"mês passado", {2026, 2, 1}, {2026, 2, 28}},
                 {"15 dias", {2026, 2, 14}, {2026, 3, 1}},
                 {"6 meses", {2025, 9, 1}, {2026, 3, 31}},
                 {"240 meses", {2006, 3, 1}, {2026, 3, 1}}};
    for (const auto &c : cases) {
        const auto period = PeriodoDe(QString::fromUtf8(c.name));
        ASSERT_TRUE(period) << c.name;
        EXPECT_EQ(period->inicio, c.first) << c.name;
        EXPECT_EQ(period->fim, c.last) << c.name;
    }
}

namespace {

// Stands for a report window of a higher floor.
struct TfrmRelatTeste : TfrmTelaComum
{
    TfrmRelatTeste()
    {
        Conteudo.row(edtInicio, edtFim).row(rdgTipo.choices({"A", "B", "C"}), cbxSim, edtTexto);
        FormCreate();
    }
    void BtGravarClick() override
    {
        ran << QString("%1 %2 %3 %4").arg(edtInicio.text(), edtFim.text()).arg(rdgTipo.index()).arg(cbxSim.isChecked());
    }
    CONTROLS(DateEdit, edtInicio, edtFim)
    CONTROLS(RadioGroup, rdgTipo)
    CONTROLS(CheckBox, cbxSim)
    CONTROLS(Edit, edtTexto)
    static inline QStringList ran;
};
REGISTER_FORM(TfrmRelatTeste);

} // namespace

class MenuPassos : public Programa
{
protected:
    void abreItem(const QString &text) { AbreItem(LeMenu(text).front()); }
};

TEST_F(MenuPassos, PrepareAWindowThatIsNeverShown)
{
    const Clock::Fixed clock(QDate(2026, 3, 1));
    TfrmRelatTeste::ran.clear();
    ModalScript modal;
    abreItem("X >> TfrmRelatTeste | edtInicio..edtFim=mês | rdgTipo=#2 | cbxSim=T");
    EXPECT_EQ(TfrmRelatTeste::ran, QStringList("01/03/2026 31/03/2026 2 1"));
    abreItem("X >> TfrmRelatTeste | edtTexto?"); // empty: ends there
    EXPECT_EQ(TfrmRelatTeste::ran.size(), 1);
    EXPECT_TRUE(modal.opened().isEmpty());
    EXPECT_THROW(abreItem("X >> TfrmRelatTeste | cbxOutro!"), std::logic_error);
}

TEST_F(MenuPassos, AskForThePeriodBeforeTheWindowExists)
{
    TfrmRelatTeste::ran.clear();
    const QString text = "X >> TfrmRelatTeste | edtInicio..edtFim=pergunta";
    ModalScript modal;
    modal.then<TfrmIntervaloData>([](auto &dialog) { dialog.BtCancelar.click(); });
    abreItem(text);
    EXPECT_TRUE(TfrmRelatTeste::ran.isEmpty());
    modal.then<TfrmIntervaloData>([](auto &dialog) {
        dialog.edtDataInicio.setDate({2026, 1, 2});
        dialog.edtDataFim.setDate({2026, 1, 3});
        dialog.BtGravar.click();
    });
    abreItem(text);
    EXPECT_EQ(TfrmRelatTeste::ran, QStringList("02/01/2026 03/01/2026 -1 0"));
}

// The menu names windows and their controls as text; this finds what a window calls otherwise.
TEST_F(MenuPassos, FindTheirControlsInEveryWindowThereIs)
{
    for (const ItemMenu &item : MenuPrincipal()) {
        if (item.passos.isEmpty() || !item.temTela()) continue;
        const auto form = FormRegistry::create(item.janela);
        for (const QString &step : item.passos) {
            static const QSet<QString> fields{"OutraTela", "Cliente_Corporativo", "Cliente_Exterior"};
            const QString name = step.section(QRegularExpression("[^\\w]"), 0, 0);
            EXPECT_TRUE(fields.contains(name) || form->findChild<QObject *>(name))
                << item.nome.toStdString() << ": " << name.toStdString();
        }
    }
}
