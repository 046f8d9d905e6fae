// The default rules: the kinds of rules from which rate tables are built, and what of each a table may set itself.
#include "app/CadastroRapido.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloCadastro.h"
#include "pricing/Regra.h"

class TfrmTabelaRegraPadrao : public TFrModeloCadastro
{
public:
    TfrmTabelaRegraPadrao()
    {
        Titulo("Regras Padrão para Tabela");
        TbPrincipal
            .select("SELECT TABELA_REGRA_PADRAO.*, "
                    "CASE WHEN PESO = 'T' THEN 'P' WHEN NF = 'T' THEN 'N' ELSE '-' END AS RELACAO "
                    "FROM TABELA_REGRA_PADRAO")
            .key("COD_TABELA_REGRA_PADRAO")
            .editable()
            .orderedBy("COD_TABELA_REGRA_PADRAO", "Código")
            .orderedBy("DESCRICAO", "Descrição")
            .orderedBy("ORDEM", "Ordem")
            .setOrderingItem(2);
        Gera_Codigo = true;
        DescricaoUnica("DESCRICAO");
        Maiusculas({"MASCARA", "OBS"});
        AoInserir([](DataSet &regra) {
            for (const char *flag :
                 {"VARIAVEL", "FRETE_FINAL", "UNICA", "MOSTRA_INTERVALO", "MOSTRA_VALOR", "MOSTRA_MARGEM_SEG",
                  "COBRAR_SEMPRE", "CALCULA_NO_FINAL", "COBRAR_POR_VOLUME", "TIPO_MERCADORIA"})
                regra.setFlag(flag, false);
            regra.set("RELACAO", "-");
        });
        AoGravar([](DataSet &regra) {
            regra.setFlag("PESO", regra.string("RELACAO") == u"P");
            regra.setFlag("NF", regra.string("RELACAO") == u"N");
            if (!regra.flag("TIPO_MERCADORIA")) regra.set("COD_TIPO_MERCADORIA", {});
            if (!regra.flag("VARIAVEL")) regra.set("DIVISOR", {});
        });

        edtItem.lists(Listas::ItensFrete(qrItem), "DESCRICAO")
            .bind("COD_ITEM_CTRC")
            .label("Acumular Valores em")
            .search("Pesquisa Item de Relação com Cálculo")
            .important();
        edtTipoMercadoria.lists(Listas::TiposMercadoria(qrTipo), "DESCRICAO")
            .bind("COD_TIPO_MERCADORIA")
            .label("Tipo de Mercadoria")
            .search("Pesquisa Tipo de Mercadoria");
        rdgBase.onChange([this] { MostraCampos(); });
        rdgRelacao.onChange([this] {
            if (!TemRelacao()) TbPrincipal.setFlag("VARIAVEL", false);
            MostraCampos();
        });
        cbxVariavel.onChange([this] { MostraCampos(); });

        pnlMercadoria.row(together(edtTipoMercadoria, BotaoCadastro(btnNovoTipo, "TfrmCadTipoMercadoria",
                                                                    edtTipoMercadoria, "Cadastrar Tipo Mercadoria")),
                          cbxPorVolume.bind("COBRAR_POR_VOLUME")
                              .says("Cobrar por volumes")
                              .hint("Cobra o valor por unidade da mercadoria"));
        Manutencao
            .row(edtCodigo.bind("COD_TABELA_REGRA_PADRAO").label("Código").readOnly().columns(2),
                 edtDescricao.bind("DESCRICAO").label("Descrição").important().first().columns(5),
                 together(edtItem.columns(5),
                          BotaoCadastro(btnNovoItem, "TfrmCadItensCTRC", edtItem, "Cadastrar item CTRC")))
            .row(rdgBase.choices({{"Tipo de Mercadoria", "T"}, {"Outros", "F"}})
                     .bind("TIPO_MERCADORIA")
                     .label("Baseado nas informações de")
                     .columns(4),
                 pnlMercadoria.columns(8))
            .row(rdgRelacao.choices({{"Peso", "P"}, {"Valor da Nota Fiscal", "N"}, {"Nenhum", "-"}})
                     .bind("RELACAO")
                     .label("Relacionados com o valor de")
                     .columns(5),
                 cbxVariavel.bind("VARIAVEL").says("Variável").columns(2),
                 edtDivisor.choices(Regra::divisores).bind("DIVISOR").label("Tipo de Cálculo").columns(4))
            .row(edtValor.places(4).bind("VALOR").label("Valor Padrão"),
                 edtFlag.choices(Regra::flags).bind("FLAG").label("Flag"),
                 edtMascara.bind("MASCARA").label("Máscara").hint(
                     "Máscara para representação de valores. Ex.: R$, %, kg..."),
                 edtOrdem.bind("ORDEM").label("Ordem"))
            .row(cbxFreteFinal.bind("FRETE_FINAL")
                     .says("Frete Final")
                     .hint("Indica que apenas esta regra será realizada"),
                 cbxNoFinal.bind("CALCULA_NO_FINAL").says("Calcular no Final"),
                 cbxSempre.bind("COBRAR_SEMPRE").says("Sempre Cobrar").hint("O valor informado sempre será cobrado"),
                 cbxUnica.bind("UNICA").says("Só pode existir uma regra para cada rota da tabela"))
            .section("Campos oferecidos no cadastro da tabela")
            .row(cbxIntervalo.bind("MOSTRA_INTERVALO").says("Intervalos"), cbxValor.bind("MOSTRA_VALOR").says("Valor"),
                 cbxMargem.bind("MOSTRA_MARGEM_SEG").says("Margem Seg."))
            .row(mmoObs.bind("OBS").label("Obs"));
        FormCreate();
    }

    bool BtGravarClick() override
    {
        if (Editando() && !RegraValida()) return false;
        if (TbPrincipal.state() == DataState::Edit)
            descricao_auditoria = "Alterou a regra padrão " + TbPrincipal.string("COD_TABELA_REGRA_PADRAO") + " "
                                  + TbPrincipal.string("DESCRICAO");
        return TFrModeloCadastro::BtGravarClick();
    }

    void AtualizaTela() override { MostraCampos(); }

    QUERIES(qrItem, qrTipo)
    CONTROLS(NumberEdit, edtCodigo, edtOrdem)
    CONTROLS(Edit, edtDescricao, edtMascara)
    CONTROLS(LookupBox, edtItem, edtTipoMercadoria)
    CONTROLS(Button, btnNovoItem, btnNovoTipo)
    CONTROLS(RadioGroup, rdgBase, rdgRelacao)
    CONTROLS(CheckBox, cbxVariavel, cbxPorVolume, cbxFreteFinal, cbxNoFinal, cbxSempre, cbxUnica, cbxIntervalo,
             cbxValor, cbxMargem)
    CONTROLS(ComboBox, edtDivisor, edtFlag)
    CONTROLS(MoneyEdit, edtValor)
    CONTROLS(Memo, mmoObs)
    Page pnlMercadoria{this, "pnlMercadoria"};

private:
    bool TemRelacao() const { return TbPrincipal.string("RELACAO") != u"-"; }

    // What does not apply to the rule as it is chosen is not shown.
    void MostraCampos()
    {
        pnlMercadoria.setVisible(TbPrincipal.flag("TIPO_MERCADORIA"));
        cbxVariavel.setVisible(TemRelacao());
        edtDivisor.setVisible(TbPrincipal.flag("VARIAVEL"));
    }

    bool RegraValida()
    {
        const auto information = Message::Kind::Information;
        const bool goods = TbPrincipal.flag("TIPO_MERCADORIA");
        if (edtDescricao.isEmpty()) return edtDescricao.refuse("Informe uma descrição", information);
        if (edtItem.isEmpty()) {
            edtItem.refuse("Informe o item para acumular os valores", information);
            if (edtItem.isVisible()) edtItem.showList();
            return false;
        }
        if (TbPrincipal.flag("VARIAVEL") && edtDivisor.isEmpty())
            return edtDivisor.refuse("Informe o tipo de cálculo para a regra variável", information);
        if (TbPrincipal.flag("FRETE_FINAL") && !TemRelacao() && !goods)
            return rdgRelacao.refuse("Não é possível cadastrar uma regra para Frete Final\r\n"
                                     "sem informar uma relação.\r\n"
                                     "Informe se a relação está baseada nos valores de Peso,\r\n"
                                     "Nota Fiscal ou Tipo de Mercadoria.",
                                     information);
        if (!Regra::Confere(TbPrincipal, Manutencao, TemRelacao())) return false;
        return TemRelacao() || goods || !cbxIntervalo.isChecked()
               || cbxIntervalo.refuse("Para cadastrar regras com possibilidade de informar intervalos\r\n"
                                      "é necessário que a regra tenha uma relação com o valor do\r\n"
                                      "Peso ou Valor da Nota Fiscal ou ainda ser baseada nas\r\n"
                                      "informações de um Tipo de Mercadoria",
                                      information);
    }
};
REGISTER_FORM(TfrmTabelaRegraPadrao);
