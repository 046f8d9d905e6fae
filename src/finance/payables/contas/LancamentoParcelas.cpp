#include "finance/payables/contas/LancamentoParcelas.h"

TfrmAlteracaoParcela::TfrmAlteracaoParcela()
{
    Titulo("Alteração da Parcela");
    Conteudo.row(edtCodBarra.limit(100).label("Cód. Barras ou Nº do Documento"))
        .row(edtVencimento.label("Vencimento").required("Informe a data de vencimento"), edtValor.label("Valor"));
    FormCreate();
}

void TfrmAlteracaoParcela::BtGravarClick()
{
    if (Conteudo.accepts()) accept();
}

TfrmLancamentoParcelas::TfrmLancamentoParcelas()
{
    Titulo("Lançamento de Parcelas");
    cdsParcelas.define({{.name = "DATA_VENC", .type = Column::Type::Date, .label = "Vencimento"},
                        {.name = "VALOR", .type = Column::Type::Money, .scale = 2, .label = "Valor"},
                        {.name = "COD_BARRA", .label = "Duplo clique para informar o cód. de barras ou Nº do doc."}});
    cdsParcelas.sortBy("DATA_VENC");
    chkIncluir_descricao_Parcela.says("Colocar o número da parcela na descrição. Iniciar na parcela Nº");
    edtNumero_Descricao_Parcela.noNegatives().limit(4).setValue(1);
    DBGrid1.shows(cdsParcelas).lines(6).emptyText("Nenhuma parcela").onDoubleClick([this] { DBGrid1DblClick(); });
    Conteudo
        .row(edtNumParcelas.noNegatives().limit(3).label("Nº Parcelas"), edtValor.label("Valor"),
             edtDataInicio.label("Data da 1ª Parcela").required("Informe a data da 1ª parcela"),
             chkDividorValor.says("Dividir os valores nas parcelas"))
        .row(Variacoes())
        .row(together(chkIncluir_descricao_Parcela, edtNumero_Descricao_Parcela))
        .row(together(DBGrid1, btnVisualizar.action("Pré-visualizar", "calculadora", [this] { btnVisualizarClick(); }),
                      btnLimpar.action("Limpar tudo", "remover", [this] { btnLimparClick(); })))
        .row(lblTotal);
    BtGravar.setText("Lançar");
    MostraTotal();
    FormCreate();
}

Page &TfrmLancamentoParcelas::Variacoes()
{
    rdbMensal.setChecked(true);
    edtNumMeses.noNegatives().limit(3).onEnter([this] { rdbMeses.setChecked(true); });
    edtNumDias.noNegatives().limit(4).onEnter([this] { rdbDias.setChecked(true); });
    // Whoever only passes through with Enter must not find another interval chosen.
    for (const auto &[escolha, numero] : {std::pair(&rdbMeses, &edtNumMeses), std::pair(&rdbDias, &edtNumDias)}) {
        numero->setFocusPolicy(Qt::ClickFocus);
        connect(escolha, &QRadioButton::clicked, this, [numero] { numero->setFocus(); });
        connect(escolha, &QRadioButton::toggled, this,
                [numero](bool sim) { numero->setFocusPolicy(sim ? Qt::StrongFocus : Qt::ClickFocus); });
    }
    return box("Variações de Vencimento")
        .row(rdbMensal.says("Repete todo mês").columns(4), rdbDiario.says("Repete diariamente").columns(4),
             rdbSemestral.says("Repete semestralmente").columns(4))
        .row(rdbBimestral.says("Repete bimestralmente").columns(4), rdbAnual.says("Repete anualmente").columns(4),
             rdbSemanal.says("Repete semanalmente").columns(4))
        .row(together(rdbMeses.says("Repete a cada").columns(4), edtNumMeses, lblMeses.says("meses")),
             together(rdbDias.says("Repete a cada").columns(4), edtNumDias, lblDias.says("dias")));
}

Intervalo TfrmLancamentoParcelas::IntervaloEscolhido() const
{
    const std::pair<const RadioButton &, Intervalo> escolhas[] = {
        {rdbDiario, {.dias = 1}},     {rdbSemanal, {.dias = 7}},    {rdbDias, {.dias = int(edtNumDias.number())}},
        {rdbBimestral, {.meses = 2}}, {rdbSemestral, {.meses = 6}}, {rdbMeses, {.meses = int(edtNumMeses.number())}},
        {rdbAnual, {.meses = 12}}};
    for (const auto &[escolha, intervalo] : escolhas)
        if (escolha.isChecked()) return intervalo;
    return {.meses = 1};
}

bool TfrmLancamentoParcelas::Confere()
{
    if (!Conteudo.accepts()) return false;
    if (edtNumParcelas.number() == 0) return edtNumParcelas.refuse("Informe o número de parcelas");
    if (rdbMeses.isChecked() && edtNumMeses.isEmpty()) return edtNumMeses.refuse("Informe o número de meses");
    if (rdbDias.isChecked() && edtNumDias.isEmpty()) return edtNumDias.refuse("Informe o número de dias");
    return !edtValor.money().isZero()
           || edtValor.confirm("Não foi informado o valor das parcelas.\r\nDeseja continuar?");
}

void TfrmLancamentoParcelas::btnVisualizarClick()
{
    if (!Confere()) return;
    cdsParcelas.clear();
    for (const Parcela &parcela : GeraParcelas(edtValor.money(), int(edtNumParcelas.number()),
                                               chkDividorValor.isChecked(), edtDataInicio.date(), IntervaloEscolhido()))
        cdsParcelas.append({{"DATA_VENC", parcela.vencimento}, {"VALOR", QVariant::fromValue(parcela.valor)}});
    cdsParcelas.first();
    MostraTotal();
    BtGravar.setFocus();
}

void TfrmLancamentoParcelas::btnLimparClick()
{
    cdsParcelas.clear();
    MostraTotal();
}

void TfrmLancamentoParcelas::DBGrid1DblClick()
{
    if (!cdsParcelas.hasRow()) return;
    TfrmAlteracaoParcela parcela;
    const std::pair<Edit &, const char *> campos[] = {
        {parcela.edtCodBarra, "COD_BARRA"}, {parcela.edtVencimento, "DATA_VENC"}, {parcela.edtValor, "VALOR"}};
    for (const auto &[campo, coluna] : campos) campo.setValue(cdsParcelas.value(coluna));
    if (parcela.exec() != Accepted) return;
    cdsParcelas.edit();
    for (const auto &[campo, coluna] : campos) cdsParcelas.set(coluna, campo.value());
    cdsParcelas.post();
    MostraTotal();
}

void TfrmLancamentoParcelas::MostraTotal()
{
    const QList<Parcela> parcelas = Parcelas();
    lblTotal.setText(QStringLiteral("Parcelas: %1     Total: %2").arg(parcelas.size()).arg(Total(parcelas).toText()));
    BtGravar.setEnabled(!parcelas.isEmpty());
}

QList<Parcela> TfrmLancamentoParcelas::Parcelas()
{
    QList<Parcela> parcelas;
    for (int linha = 0; linha < cdsParcelas.countRows(); ++linha) {
        const auto valor = [&](const QString &coluna) { return cdsParcelas.valueAt(linha, coluna); };
        parcelas << Parcela{valor("DATA_VENC").toDate(), valor("VALOR").value<Money>(), valor("COD_BARRA").toString()};
    }
    return parcelas;
}

std::optional<qint64> TfrmLancamentoParcelas::PrimeiroNumero() const
{
    return chkIncluir_descricao_Parcela.isChecked() ? std::optional(edtNumero_Descricao_Parcela.number())
                                                    : std::nullopt;
}

void TfrmLancamentoParcelas::BtGravarClick()
{
    if (cdsParcelas.isEmpty()) Message::warning("Gere as parcelas que deseja antes de\r\nrealizar o lançamento");
    else if (Message::confirm("Deseja realmente lançar estas parcelas?")) accept();
}
