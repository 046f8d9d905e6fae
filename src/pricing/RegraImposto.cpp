// The tax rules: the ICMS of each route by who pays the freight, and what the documents say about it.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloCadastro.h"
#include "base/clock.h"
#include "pricing/CalculaImposto.h"
#include "pricing/Regra.h"

class TfrmRegraImposto : public TFrModeloCadastro
{
public:
    TfrmRegraImposto()
    {
        Titulo("Regras Cálculo de Imposto");
        TbPrincipal.select("SELECT IMPOSTOS_REGRAS.*, IMPOSTO.DESCRICAO, ROTA.DESCRICAO AS ROTA, "
                           "REGIME_TRIBUTACAO.DESCRICAO AS REGIME "
                           "FROM IMPOSTOS_REGRAS "
                           "JOIN IMPOSTO ON IMPOSTO.COD_IMPOSTO = IMPOSTOS_REGRAS.COD_IMPOSTO "
                           "JOIN ROTA ON ROTA.COD_ROTA = IMPOSTOS_REGRAS.COD_ROTA "
                           "LEFT JOIN REGIME_TRIBUTACAO "
                           "ON REGIME_TRIBUTACAO.CODIGO_REGIME_TRIBUTACAO = IMPOSTOS_REGRAS.CODIGO_REGIME_TRIBUTACAO")
            .key("COD_IMPOSTO_REGRA").editable()
            .orderedBy("COD_IMPOSTO_REGRA", "Código")
            .orderedBy({"COD_ROTA", "IMPOSTOS_REGRAS.COD_ROTA", "IMPOSTOS_REGRAS.COD_ROTA DESC", "Rota"})
            .orderedBy({"ROTA", "ROTA.DESCRICAO", "ROTA.DESCRICAO DESC", "Rota"})
            .orderedBy("TIPO_PESSOA", "Pessoa").orderedBy("CONTRIBUINTE", "Contrib.").orderedBy("CIF_FOB", "Cif/Fob")
            .orderedBy({"REGIME", "REGIME_TRIBUTACAO.DESCRICAO", "REGIME_TRIBUTACAO.DESCRICAO DESC", "Regime Trib."})
            .orderedBy("ALIQUOTA", "Aliquota").orderedBy("DESTACA_ICMS", "Destaca Icms")
            .orderedBy("CONFIRMAR_CAPTCHA", "Captcha");
        Gera_Codigo = true;
        Maiusculas();
        BotaoRegistro(btnDuplicar.whileViewing().action("Duplicar", "copiar", [this] { btnDuplicarClick(); }));

        qrImposto.select("select * from Imposto").key("COD_IMPOSTO").orderedBy("DESCRICAO", "Imposto").open();
        edtImposto.lists(qrImposto, "DESCRICAO").bind("COD_IMPOSTO").label("Imposto").required("Selecione o imposto");
        edtRota.lists(Listas::Rotas(qrRota), "DESCRICAO", {"ORIGEM", "DESTINO"}).bind("COD_ROTA").label("Rota")
            .required("Selecione a rota").search("Pesquisa Rotas");
        edtRegime.lists(Listas::Regimes(qrRegime), "DESCRICAO").bind("CODIGO_REGIME_TRIBUTACAO")
            .label("Regime de Tributação");
        connect(&qrRota, &DataSet::rowChanged, this, [this] { MostraEstados(); });

        const QList<Choice> simNao{{"Sim ", "T"}, {"Não", "F"}};
        Manutencao
            .row(edtCodigo.bind("COD_IMPOSTO_REGRA").label("Código").readOnly(),
                 edtImposto.columns(3),
                 edtRota,
                 together(lblEstados.columns(3), lblInterestadual.alarming()))
            .row(edtRegime.columns(4),
                 edtAliquota.bind("ALIQUOTA").label("Alíquota (%)")
                     .required("Informe a alíquota. Para quem não paga ICMS ela é 0")
                     .rule([this] { return EmPorCento(); }),
                 edtInicio.bind("INICIO_ATIVIDADE").label("Início das Ativdades").rule([this] { return JaVale(); }),
                 edtFim.bind("FIM_ATIVIDADE").label("Fim das Ativdades"))
            .row(rdgContribuinte.choices(simNao).bind("CONTRIBUINTE").label("Contribuinte"),
                 rdgPessoa.choices({{"Física", "F"}, {"Jurídica", "J"}}).bind("TIPO_PESSOA").label("Tipo de pessoa"),
                 rdgCifFob.choices({{"CIF", "C"}, {"FOB", "F"}}).bind("CIF_FOB").label("Cif/Fob"),
                 rdgQuestiona.choices(simNao).bind("QUESTIONA_SUBSTITUIDO").label("Questiona Substituido"))
            .row(cbxDestaca.bind("DESTACA_ICMS")
                     .says("Destaca o valor do ICMS (80% do valor) no fina do texto de imprssão"),
                 cbxCaptcha.bind("CONFIRMAR_CAPTCHA").says("Controlar com Captcha na tranmissão do CTe"))
            .row(mmoTexto.bind("TEXTO_IMPRESSAO").label("Texto Impressão"),
                 mmoBase.bind("BASE_LEGAL").label("Base Legal"))
            .row(mmoPergunta.bind("PERGUNTA").label("Pergunta"),
                 mmoObs.bind("OBSERVACAO").label("Observação"));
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
        if (Dados->tbParametro_CTRC.flag("ICMS_POR_REGIME_TRIBUTACAO") && rdgPessoa.isEmpty())
            return rdgPessoa.refuse("Informe o tipo de pessoa para a qual a regra vale");
        if (!ConfirmaNoSimples() || (MudouDePagador() && !ConfirmaConcorrencia())) return false;
        AvisaQueNaoTermina();
        AvisaTabelasQueEmbutem();
        return true;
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
    CONTROLS(Label, lblEstados, lblInterestadual)
    CONTROLS(MoneyEdit, edtAliquota)
    CONTROLS(DateEdit, edtInicio, edtFim)
    CONTROLS(RadioGroup, rdgContribuinte, rdgPessoa, rdgCifFob, rdgQuestiona)
    CONTROLS(CheckBox, cbxDestaca, cbxCaptcha)
    CONTROLS(Memo, mmoTexto, mmoBase, mmoPergunta, mmoObs)
    CONTROLS(Button, btnDuplicar)

private:
    // 1200 for 12,00, and 0,12 by who has just entered the regime's 0,2000 for 20 %.
    bool EmPorCento()
    {
        const Money aliquota = edtAliquota.money();
        if (aliquota > 100) return edtAliquota.refuse("A alíquota é de no máximo 100 %");
        return aliquota <= 0 || aliquota >= 1 || edtAliquota.refuse("Informe 12 para 12 %");
    }
    // The dates choose no rule: in December bills would have January's rate.
    bool JaVale()
    {
        return !(TbPrincipal.isModified("INICIO_ATIVIDADE") || TbPrincipal.isModified("ALIQUOTA"))
               || edtInicio.date() <= Clock::today()
               || edtInicio.refuse("Os CTRC saem com esta regra desde já, e as datas não a escolhem.\r\n"
                                   "Altere a regra no dia em que a mudança começar a valer.");
    }
    // Nor do they end a rule: in April bills would still have the benefit that ended in March.
    void AvisaQueNaoTermina() const
    {
        if (TbPrincipal.isModified("FIM_ATIVIDADE") && !edtFim.isEmpty())
            Message::warning("As datas não encerram a regra: os CTRC continuam a sair com ela depois de "
                             + edtFim.text() + ".\r\nAltere-a no dia em que a mudança começar a valer.");
    }
    // Rate tables may have the rate, too, and their prices would go on with the former one.
    void AvisaTabelasQueEmbutem() const
    {
        if (TbPrincipal.state() != DataState::Edit || !TbPrincipal.isModified("ALIQUOTA")) return;
        const Money antes = TbPrincipal.oldValue("ALIQUOTA").value<Money>();
        const QString tabelas =
            Dados->IB_Frelvano
                .value("select list(COD_TABELA || ' ' || DESCRICAO, '\r\n') from TABELA T where exists "
                       "(select * from TABELA_COMPOSICAO C where C.COD_TABELA = T.COD_TABELA and C.COD_ROTA = :rota "
                       "and C.FLAG = 'E' and " + Regra::embuteAliquota("C.VALOR", "cast(:antes as numeric(15, 4))")
                           + ')',
                       {{"rota", TbPrincipal.value("COD_ROTA")}, {"antes", QVariant::fromValue(antes)}})
                .toString();
        if (!tabelas.isEmpty())
            Message::warning("Estas tabelas de frete embutem no preço desta rota os " + antes.toShortest(u',')
                             + " % de antes, por uma regra própria. Altere-a também:\r\n\r\n" + tabelas);
    }
    // Who begins with the state's rate would pay it twice.
    bool ConfirmaNoSimples()
    {
        if (edtAliquota.money().isZero() || !TbPrincipal.isModified("ALIQUOTA")) return true;
        const QVariant simples = Dados->IB_Frelvano.value( // the database minds no capitals, nor a blank at the end
            "select iif(DESCRICAO = 'SIMPLES NACIONAL', 1, 0) from REGIME_TRIBUTACAO "
            "where CODIGO_REGIME_TRIBUTACAO = REGIME_EM(:hoje)",
            {{"hoje", Clock::today()}});
        if (simples.isNull())
            return edtAliquota.refuse("Informe antes o regime de tributação da empresa, em Ferramentas, Parâmetros:\r\n"
                                      "no SIMPLES NACIONAL a alíquota é 0 %, pois o ICMS é pago no DAS.");
        return simples.toInt() == 0
               || edtAliquota.confirm("A empresa é do SIMPLES NACIONAL e paga o ICMS no DAS: a alíquota é 0 %.\r\n"
                                      "Com outra, os CT-e e o SPED têm o imposto a recolher também por fora.\r\n\r\n"
                                      "Salvar assim mesmo?");
    }
    bool MudouDePagador() const
    {
        const auto mudou = [this](const char *coluna) { return TbPrincipal.isModified(coluna); };
        return TbPrincipal.state() == DataState::Insert || mudou("COD_ROTA") || mudou("CONTRIBUINTE")
               || mudou("TIPO_PESSOA") || mudou("CODIGO_REGIME_TRIBUTACAO") || mudou("CIF_FOB");
    }
    // Who prepares a new rate for next month would wait for it in vain.
    bool ConfirmaConcorrencia()
    {
        const QString efeito = RegraSemUso(TbPrincipal);
        return efeito.isEmpty()
               || Message::confirm("Já há regra para este pagador nesta rota, e as datas não escolhem a regra.\r\n"
                                   "Se esta for salva, valerá:\r\n\r\n" + efeito
                                       + "\r\n\r\nAltere a outra regra, ou informe CIF numa e FOB na outra.\r\n"
                                         "Deseja salvar assim mesmo?",
                                   Message::Answer::No);
    }
    void MostraEstados()
    {
        const QString from = qrRota.string("ORIGEM"), to = qrRota.string("DESTINO");
        lblEstados.setText(qrRota.hasRow() ? from + " - " + to : QString());
        lblInterestadual.setText(from == to ? QString() : "Rota interestadual ");
    }
};
REGISTER_FORM(TfrmRegraImposto);
