#include "pricing/Cubagem.h"

#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"

TfrmCubagem::TfrmCubagem()
{
    Titulo("Cálculo para Cubagem");
    qrVariacao.select("select * from CUBAGEM_VARIACAO")
        .key("COD_CUBAGEM_VARIACAO")
        .orderedBy("VALOR", "Variação")
        .open();
    qrVariacao.moveBeforeFirst();
    for (MoneyEdit *edit : {&edtComprimento, &edtLargura, &edtAltura, &edtPesoCubado}) edit->places(4);
    Conteudo
        .row(edtComprimento.label("Comprimento (m)"), edtLargura.label("Largura (m)"),
             together(edtAltura.label("Altura (m)"), btnLimpar.hint("Limpar as medidas")
                                                         .action({}, "remover",
                                                                 [this] {
                                                                     for (MoneyEdit *edit :
                                                                          {&edtComprimento, &edtLargura, &edtAltura})
                                                                         edit->clear();
                                                                     edtComprimento.focus();
                                                                 })))
        .row(edtVariacao.lists(qrVariacao, "VALOR").label("Variação (kg/m³)"),
             btnCalcular.action("Calcular", "calculadora", [this] { btnCalcularClick(); }),
             edtPesoCubado.label("Peso Cubado (kg)"));
    FormCreate();
}

bool TfrmCubagem::Informa() { return exec() == QDialog::Accepted && !edtPesoCubado.isEmpty(); }

void TfrmCubagem::btnCalcularClick()
{
    if (edtVariacao.isEmpty())
        return void(edtVariacao.refuse("Selecione a variação para o cálculo", Message::Kind::Information));
    // Small boxes have more than four decimals on the way.
    edtPesoCubado.setMoney(Money::fromDouble(edtComprimento.money().toDouble() * edtLargura.money().toDouble()
                                             * edtAltura.money().toDouble() * qrVariacao.money("VALOR").toDouble()));
    edtPesoCubado.focus();
}

Button &BotaoCubagem(Button &botao, MoneyEdit &pesoCubado)
{
    botao.hint("Calcular a cubagem")
        .action({}, "calculadora",
                [&pesoCubado] {
                    TfrmCubagem dialog;
                    if (dialog.Informa()) pesoCubado.setMoney(dialog.edtPesoCubado.money());
                })
        .setFocusPolicy(Qt::ClickFocus);
    pesoCubado.onSearch([&botao] { botao.click(); });
    return botao;
}

// The factors that it offers.
class TfrmCubagemVariacao : public TFrModeloCadastro
{
public:
    TfrmCubagemVariacao()
    {
        Titulo("Variações de Cubagem");
        TbPrincipal.select("SELECT * FROM CUBAGEM_VARIACAO")
            .key("COD_CUBAGEM_VARIACAO", "GEN_CUBAGEM_VARIACAO")
            .editable()
            .orderedBy("COD_CUBAGEM_VARIACAO", "Código")
            .orderedBy("VALOR", "Variação");
        Manutencao.row(edtCodigo.bind("COD_CUBAGEM_VARIACAO").label("Código").readOnly(),
                       edtValor.bind("VALOR").label("Variação (kg/m³)").required("Informe a variação"));
        FormCreate();
    }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(MoneyEdit, edtValor)
};
REGISTER_FORM(TfrmCubagemVariacao);
REGISTER_FORM(TfrmCubagem);
