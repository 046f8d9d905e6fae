// The tax rules: the ICMS of each route by who pays the freight, and what the documents say about it.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloCadastro.h"

class TfrmRegraImposto : public TFrModeloCadastro
{
public:
    TfrmRegraImposto()
    {
        Titulo("Regras de Cálculo de Imposto");
        TbPrincipal
            .select("SELECT IMPOSTOS_REGRAS.*, IMPOSTO.DESCRICAO, ROTA.DESCRICAO AS ROTA, "
                    "REGIME_TRIBUTACAO.DESCRICAO AS REGIME "
                    "FROM IMPOSTOS_REGRAS "
                    "JOIN IMPOSTO ON IMPOSTO.COD_IMPOSTO = IMPOSTOS_REGRAS.COD_IMPOSTO "
                    "JOIN ROTA ON ROTA.COD_ROTA = IMPOSTOS_REGRAS.COD_ROTA "
                    "LEFT JOIN REGIME_TRIBUTACAO "
                    "ON REGIME_TRIBUTACAO.CODIGO_REGIME_TRIBUTACAO = IMPOSTOS_REGRAS.CODIGO_REGIME_TRIBUTACAO")
            .key("COD_IMPOSTO_REGRA")
            .editable()
            .orderedBy("COD_IMPOSTO_REGRA", "Código")
            .orderedBy({"COD_ROTA", "IMPOSTOS_REGRAS.COD_ROTA", "IMPOSTOS_REGRAS.COD_ROTA DESC", "Rota"})
            .orderedBy({"ROTA", "ROTA.DESCRICAO", "ROTA.DESCRICAO DESC", "Rota"})
            .orderedBy("TIPO_PESSOA", "Pessoa")
            .orderedBy("CONTRIBUINTE", "Contrib.")
            .orderedBy("CIF_FOB", "CIF/FOB")
            .orderedBy({"REGIME", "REGIME_TRIBUTACAO.DESCRICAO", "REGIME_TRIBUTACAO.DESCRICAO DESC", "Regime Trib."})
            .orderedBy("ALIQUOTA", "Alíquota")
            .orderedBy("DESTACA_ICMS", "Destaca ICMS")
            .orderedBy("CONFIRMAR_CAPTCHA", "Captcha");
        Gera_Codigo = true;
        Maiusculas();
        BotaoRegistro(btnDuplicar.whileViewing().action("Duplicar", "copiar", [this] { btnDuplicarClick(); }));

        qrImposto.select("select * from Imposto").key("COD_IMPOSTO").orderedBy("DESCRICAO", "Imposto").open();
        edtImposto.lists(qrImposto, "DESCRICAO").bind("COD_IMPOSTO").label("Imposto").required("Selecione o imposto");
        edtRota.lists(Listas::Rotas(qrRota), "DESCRICAO", {"ORIGEM", "DESTINO"})
            .bind("COD_ROTA")
            .label("Rota")
            .required("Selecione a rota")
            .search("Pesquisa Rotas");
        edtRegime.lists(Listas::Regimes(qrRegime), "DESCRICAO")
            .bind("CODIGO_REGIME_TRIBUTACAO")
            .label("Regime de Tributação");
        connect(&qrRota, &DataSet::rowChanged, this, [this] { MostraEstados(); });

        const QList<Choice> yesNo{{"Sim", "T"}, {"Não", "F"}};
        Manutencao
            .row(edtCodigo.bind("COD_IMPOSTO_REGRA").label("Código").readOnly(), edtImposto.columns(3), edtRota,
                 together(lblEstados.columns(3), lblInterestadual.alarming()))
            .row(edtRegime.columns(4), edtAliquota.bind("ALIQUOTA")
                                           .label("Alíquota (%)")
                                           .required("Informe a alíquota. Para quem não paga ICMS ela é 0.")
                                           .rule([this] { return EmPorCento(); })
                                           .columns(3))
            .row(edtInicio.bind("INICIO_ATIVIDADE").label("Início das Atividades").columns(2),
                 edtFim.bind("FIM_ATIVIDADE").label("Fim das Atividades").columns(2),
                 lblDatas.says("As datas não escolhem a regra"))
            .row(rdgContribuinte.choices(yesNo).bind("CONTRIBUINTE").label("Contribuinte"),
                 rdgPessoa.choices({{"Física", "F"}, {"Jurídica", "J"}}).bind("TIPO_PESSOA").label("Tipo de Pessoa"),
                 rdgCifFob.choices({{"CIF", "C"}, {"FOB", "F"}}).bind("CIF_FOB").label("CIF/FOB"),
                 rdgQuestiona.choices(yesNo).bind("QUESTIONA_SUBSTITUIDO").label("Questiona Substituído"))
            .row(cbxDestaca.bind("DESTACA_ICMS")
                     .says("Destaca o valor do ICMS (80% do valor) no final do texto de impressão"),
                 cbxCaptcha.bind("CONFIRMAR_CAPTCHA").says("Controlar com Captcha na transmissão do CT-e"))
            .row(mmoTexto.bind("TEXTO_IMPRESSAO").label("Texto Impressão"),
                 mmoBase.bind("BASE_LEGAL").label("Base Legal"))
            .row(mmoPergunta.bind("PERGUNTA").label("Pergunta"), mmoObs.bind("OBSERVACAO").label("Observação"));
        for (Memo *memo : {&mmoTexto, &mmoBase, &mmoPergunta, &mmoObs}) memo->limit(5000).capitals();
        FormCreate();
    }

    // A new rule that differs from this one in little. Whether it asks for a typed confirmation is decided anew.
    void btnDuplicarClick()
    {
        if (!TbPrincipal.hasRow()) return;
        TbPrincipal.refreshRow();
        QVariantMap rule;
        for (const QString &column : TbPrincipal.writtenColumns())
            if (column != u"COD_IMPOSTO_REGRA" && column != u"CONFIRMAR_CAPTCHA")
                rule.insert(column, TbPrincipal.value(column));
        BtInserirClick();
        for (auto value = rule.begin(); value != rule.end(); ++value) TbPrincipal.set(value.key(), value.value());
    }

    // Every payer is one or the other: a rule that says neither would be used for nobody.
    bool Confere() override
    {
        if (!TFrModeloCadastro::Confere()) return false;
        if (rdgContribuinte.isEmpty())
            return rdgContribuinte.refuse("Informe se a regra vale para quem é contribuinte do ICMS");
        return !Dados->tbParametro_CTRC.flag("ICMS_POR_REGIME_TRIBUTACAO") || !rdgPessoa.isEmpty()
               || rdgPessoa.refuse("Informe o tipo de pessoa para a qual a regra vale");
    }

    void btnVoltarClick() override
    {
        const QVariant rule = TbPrincipal.value("COD_IMPOSTO_REGRA");
        if (!OutraTela) TbPrincipal.reopen();
        TbPrincipal.locate("COD_IMPOSTO_REGRA", rule);
        TFrModeloCadastro::btnVoltarClick();
    }

    QUERIES(qrImposto, qrRota, qrRegime)
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(LookupBox, edtImposto, edtRota, edtRegime)
    CONTROLS(Label, lblEstados, lblInterestadual, lblDatas)
    CONTROLS(MoneyEdit, edtAliquota)
    CONTROLS(DateEdit, edtInicio, edtFim)
    CONTROLS(RadioGroup, rdgContribuinte, rdgPessoa, rdgCifFob, rdgQuestiona)
    CONTROLS(CheckBox, cbxDestaca, cbxCaptcha)
    CONTROLS(Memo, mmoTexto, mmoBase, mmoPergunta, mmoObs)
    CONTROLS(Button, btnDuplicar)

private:
    // Refuses 1200 typed for 12,00, and 0,12 typed for 12 %.
    bool EmPorCento()
    {
        const Money rate = edtAliquota.money();
        if (rate > 100) return edtAliquota.refuse("A alíquota é de no máximo 100 %");
        return rate <= 0 || rate >= 1 || edtAliquota.refuse("Informe 12 para 12 %");
    }
    void MostraEstados()
    {
        const QString from = qrRota.string("ORIGEM"), to = qrRota.string("DESTINO");
        lblEstados.setText(qrRota.hasRow() ? from + " - " + to : QString());
        lblInterestadual.setText(from == to ? QString() : "Rota interestadual ");
    }
};
REGISTER_FORM(TfrmRegraImposto);
