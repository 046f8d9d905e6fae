#include "finance/payables/cheques/ChequeImpressao.h"

#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "finance/Listas.h"
#include "finance/payables/cheques/FolhaDeCheque.h"

REGISTER_FORM(TfrmChequeImpressao);

TfrmChequeImpressao::TfrmChequeImpressao()
{
    Titulo("Impressão de Cheques");
    qrModelo.select("SELECT * FROM CONFIG_ETIQUETA_ENVELOPE_CHEQUE WHERE TIPO = 'CHEQUE' ORDER BY NOME")
        .key("CODIGO")
        .open();
    edtModelo.lists(qrModelo, "NOME");
    edtConta.lists(Listas::ContasBancarias(qrContaBancaria), "DESCRICAO", {"NOME_BANCO"});
    Conteudo
        .row(edtModelo.label("Modelo de Cheque").important().columns(6), edtData.label("Data Cheque").columns(3),
             edtValor.label("Valor").first().columns(3))
        .row(edtNominal.limit(80).label("Nominal"))
        .row(rdgCruzado.choices({"Visado", "Cruzado"}), chkCanhoto.says("Com Canhoto"))
        .row(box("Cópia")
                 .row(edtNumCheque.limit(20).label("Cheque Nº").columns(4),
                      edtUsadoPara.limit(80).label("Utilizado para").columns(8))
                 .row(edtAssinadoPor.limit(80).label("Assinado por").columns(6),
                      edtConta.label("Conta Bancária").columns(6)));
    Botao(btnCopia.action("Cópia", "copiar", [this] { btnCopiaClick(); }));
    Botao(btnLimpar.action("Limpar", "remover", [this] { btnLimparClick(); }));
    BtGravar.setText("Imprimir");
    BtCancelar.setText("Sair");
    edtData.setDate(Clock::today());
    rdgCruzado.setIndex(0);
    chkCanhoto.setChecked(true);
    FormCreate();
}

Cheque TfrmChequeImpressao::PreencheCheque() const
{
    return {.valor = edtValor.money(),
            .data = edtData.date(),
            .nominal = edtNominal.text(),
            .cidade = Dados->qrFilial.string("CIDADE"),
            .cruzado = rdgCruzado.index() == 1,
            .comCanhoto = chkCanhoto.isChecked(),
            .numero = edtNumCheque.text(),
            .usadoPara = edtUsadoPara.text(),
            .assinadoPor = edtAssinadoPor.text()};
}

void TfrmChequeImpressao::BtGravarClick()
{
    if (!Conteudo.accepts()) return;
    if (edtModelo.isEmpty()) return void(edtModelo.refuse("Informe o modelo do cheque"));
    Report folha = FolhaDoCheque(PreencheCheque(), qrModelo);
    VisualizarRelatorio(folha, false, {}, {});
}

void TfrmChequeImpressao::btnCopiaClick()
{
    if (!Conteudo.accepts()) return;
    Report copia = CopiaDoCheque(PreencheCheque(), qrModelo);
    VisualizarRelatorio(copia, false, "Cópia de Cheque", {});
}

void TfrmChequeImpressao::btnLimparClick()
{
    for (Control *campo : std::initializer_list<Control *>{&edtValor, &edtNominal, &edtNumCheque, &edtConta,
                                                           &edtUsadoPara, &edtAssinadoPor})
        campo->setValue({});
    edtData.setDate(Clock::today()); // as for the first one: no bank takes a cheque without its day
    Conteudo.focusFirst();
}
