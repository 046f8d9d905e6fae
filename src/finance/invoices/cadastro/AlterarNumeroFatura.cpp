// A maintenance tool: gives an invoice of the working branch another number, or a run of them one after the other.
#include "app/FormRegistry.h"
#include "app/forms/TelaComum.h"
#include "finance/invoices/Comum.h"

using namespace Duplicatas;

class TfrmAlterarNumeroFatura : public TfrmTelaComum
{
public:
    TfrmAlterarNumeroFatura()
    {
        Titulo("Alterar Nº Fatura");
        Abre(qrDuplicata.select("select DUPLICATA.*, CLIENTE.RAZAOSOCIAL from DUPLICATA left join CLIENTE "
                                "on CLIENTE.COD_CLIENTE = DUPLICATA.COD_CLIENTE where "
                                + daChave),
             {});
        btnProximoNumero.action({}, "atualizar", [this] { Propoe(); }).hint("Próximo número livre");
        btnRotina.action({}, "proximo", [this] { btnRotinaClick(); }).hint("Em sequência");
        for (Button *botao : {&btnProximoNumero, &btnRotina}) botao->setFocusPolicy(Qt::ClickFocus);
        Conteudo.of(qrDuplicata)
            .row(
                together(edtAntiga.label("Nº Fatura Antiga").onExit([this] { edtAntigaExit(); }).columns(4), btnRotina),
                edtFilial.label("Filial").readOnly().columns(2),
                edtVencimento.bind("DATA_VENCIMENTO").label("Vencimento").columns(3),
                edtValor.bind("VALOR").label("Valor").columns(3))
            .row(edtCliente.bind("RAZAOSOCIAL").label("Cliente"))
            .row(together(edtNova.label("Novo Nº Fatura").columns(4), btnProximoNumero),
                 btnAltera.main().action("Ok", "salvar", [this] { btnAlteraClick(); }));
        edtFilial.setValue(Dados->qrFilial.value("COD_FILIAL"));
        BtGravar.hide();
        BtCancelar.setText("Sair");
        FormCreate();
    }

    void edtAntigaExit()
    {
        if (edtAntiga.isEmpty()) return;
        Abre(qrDuplicata, Antiga());
        if (!qrDuplicata.hasRow()) Message::warning("Nenhum registro encontrado");
        Propoe();
    }

    void btnAlteraClick()
    {
        if (!Conteudo.accepts()) return;
        if (edtNova.number() <= 0) return void(edtNova.refuse("Informe o novo número da fatura"));
        try {
            Renumera(Antiga(), edtNova.number());
        } catch (const Recusa &recusa) {
            return Message::warning(recusa.message());
        }
        Message::warning("Finalizado");
        if (EmSequencia) btnRotinaClick();
    }

    void btnRotinaClick()
    {
        edtAntiga.setValue(edtAntiga.number() + 1);
        edtAntiga.focus();
        EmSequencia = true;
    }

    bool EmSequencia = false;
    QUERIES(qrDuplicata)
    CONTROLS(NumberEdit, edtAntiga, edtFilial, edtNova)
    CONTROLS(Edit, edtCliente, edtVencimento, edtValor)
    CONTROLS(Button, btnAltera, btnProximoNumero, btnRotina)

private:
    Chave Antiga() const { return {edtAntiga.number(), edtFilial.number()}; }
    void Propoe() { edtNova.setValue(ProximoNumero()); }
};
REGISTER_FORM(TfrmAlterarNumeroFatura);
