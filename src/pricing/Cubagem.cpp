#include "pricing/Cubagem.h"

#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"

TfrmCubagem::TfrmCubagem()
{
    Titulo("Cálculo para Cubagem");
    qrVariacao.select("select * from CUBAGEM_VARIACAO").key("COD_CUBAGEM_VARIACAO").orderedBy("VALOR", "Variação")
        .open();
    qrVariacao.moveBeforeFirst();
    for (MoneyEdit *edit : {&edtComprimento, &edtLargura, &edtAltura, &edtPesoCubado}) edit->places(4);
    Conteudo
        .row(edtComprimento.label("Comprimento"),
             edtLargura.label("Largura"),
             together(edtAltura.label("Altura"), btnLimpar.hint("Limpar as medidas").action({}, "remover", [this] {
                 for (MoneyEdit *edit : {&edtComprimento, &edtLargura, &edtAltura}) edit->clear();
                 edtComprimento.focus();
             })))
        .row(edtVariacao.lists(qrVariacao, "VALOR").label("Variação"),
             btnCalcular.action("Calcular", "calculadora", [this] { btnCalcularClick(); }),
             edtPesoCubado.label("Peso Cubado"));
    FormCreate();
}

void TfrmCubagem::btnCalcularClick()
{
    if (edtVariacao.isEmpty()) {
        edtVariacao.refuse("Selecione a variação para o cálculo", Message::Kind::Information);
        return;
    }
    double weight = 1; // small boxes have more than four decimals on the way
    for (const Money factor : {edtComprimento.money(), edtLargura.money(), edtAltura.money(),
                               qrVariacao.money("VALOR")})
        weight *= factor.toDouble();
    edtPesoCubado.setMoney(Money::fromDouble(weight));
    edtPesoCubado.focus();
}

bool CalculaCubagem(MoneyEdit &pesoCubado)
{
    TfrmCubagem dialog;
    if (dialog.exec() != QDialog::Accepted) return false;
    pesoCubado.setMoney(dialog.edtPesoCubado.money());
    return true;
}

// The factors that it offers.
class TfrmCubagemVariacao : public TFrModeloCadastro
{
public:
    TfrmCubagemVariacao()
    {
        Titulo("Variações de Cubagem");
        TbPrincipal.select("SELECT * FROM CUBAGEM_VARIACAO").key("COD_CUBAGEM_VARIACAO", "GEN_CUBAGEM_VARIACAO")
            .editable()
            .orderedBy("COD_CUBAGEM_VARIACAO", "Código").orderedBy("VALOR", "Variação");
        Manutencao.row(edtCodigo.bind("COD_CUBAGEM_VARIACAO").label("Código").readOnly(),
                       edtValor.bind("VALOR").label("Variação"));
        FormCreate();
    }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(MoneyEdit, edtValor)
};
REGISTER_FORM(TfrmCubagemVariacao);
REGISTER_FORM(TfrmCubagem);
