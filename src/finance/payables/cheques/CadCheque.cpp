// Cheques received from others, followed until they are deposited and cleared.
#include "app/FormRegistry.h"
#include "app/Pergunta.h"
#include "app/forms/ModeloCadastro.h"
#include "base/clock.h"
#include "base/message.h"
#include "finance/payables/Campos.h"

#include <QScopedValueRollback>

class TfrmCadCheque : public TFrModeloCadastro
{
public:
    TfrmCadCheque()
    {
        Titulo("Cadastro de Cheques");
        TbPrincipal.select("SELECT * FROM CADASTRO_CHEQUE")
            .key("COD_CHEQUE")
            .editable()
            .orderedBy("NUMERO", "Nº Cheque")
            .orderedBy("RESPONSAVEL", "Responsável")
            .orderedBy("VALOR", "Valor")
            .orderedBy("NAO_COMPESADO", "Não Comp.");
        Gera_Codigo = true;
        Maiusculas();
        TravaAoEditar(); // cleared by one and returned by another, it would be both
        AoInserir([](DataSet &cheque) {
            cheque.set("DATA_CAD", Clock::today());
            cheque.setFlag("NAO_COMPESADO", false);
            cheque.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
        });
        MontaPagina();
        BotaoRegistro(btnDuplicar.action("Duplicar", "copiar", [this] { btnDuplicarClick(); }));
        FormCreate();
        btnDuplicar.hide(); // until a cheque was saved or cancelled
        connect(&TbPrincipal, &DataSet::stateChanged, &btnDuplicar, [this, editava = false]() mutable {
            if (std::exchange(editava, Editando()) != Editando()) btnDuplicar.setVisible(!Editando());
        });
    }

    void btnDuplicarClick()
    {
        QVariantMap copia;
        for (const Control *campo : Manutencao.fields())
            if (campo != &edtCodigo && campo != &edtDataCad)
                copia[campo->column()] = TbPrincipal.value(campo->column());
        BtInserirClick();
        if (!Editando()) return;
        for (auto coluna = copia.cbegin(); coluna != copia.cend(); ++coluna) TbPrincipal.set(coluna.key(), *coluna);
    }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtNumero, edtBanco, edtAgencia, edtConta, edtEmitente, edtResponsavel, edtFone1, edtFone2)
    CONTROLS(MoneyEdit, edtValor)
    CONTROLS(DateEdit, edtDataCad, edtBomPara, edtDeposito, edtCompensado)
    CONTROLS(CheckBox, cbxNaoCompensado)
    CONTROLS(Memo, mmObs)
    CONTROLS(Button, btnDuplicar)

protected:
    bool Confere() override { return TFrModeloCadastro::Confere() && ConfereConta() && ConfereRepetido(); }

private:
    void MontaPagina()
    {
        Manutencao
            .row(edtCodigo.bind("COD_CHEQUE").label("Código").readOnly().columns(3),
                 edtNumero.bind("NUMERO").label("Número").required("Informe o número do cheque").columns(3),
                 ValorObrigatorio(edtValor, "Informe o valor do cheque").bind("VALOR").columns(3),
                 edtDataCad.bind("DATA_CAD").label("Data Cadastro").readOnly().columns(3))
            .row(edtBanco.bind("BANCO").columns(6), edtAgencia.bind("AGENCIA").columns(3),
                 edtConta.bind("CONTA").columns(3))
            .row(edtEmitente.bind("EMITENTE").label("Emitente (nome impresso no cheque)"))
            .row(edtResponsavel.bind("RESPONSAVEL").columns(6), edtFone1.bind("FONE1").columns(3),
                 edtFone2.bind("FONE2").columns(3))
            .row(edtBomPara.bind("BOM_PARA").label("Pré-datado para").columns(3),
                 edtDeposito.bind("DATA_DEPOSITO").label("Depositado em").columns(3),
                 edtCompensado.bind("DATA_COMPESADO").label("Compensado em").columns(3),
                 cbxNaoCompensado.says("Não Compensado").bind("NAO_COMPESADO").columns(3))
            .row(mmObs.bind("OBS").label("Obs"));
    }

    bool ConfereConta()
    {
        return (!edtAgencia.isEmpty() && !edtConta.isEmpty())
               || !VoltaA(edtAgencia.isEmpty() ? edtAgencia : edtConta,
                          "É aconselhável informar o número da conta e da agência.\r\n"
                          "Isso garante que o mesmo cheque não seja cadastrado\r\nmais de uma vez.\r\n\r\n"
                          "Deseja informar a conta ou agência agora?");
    }

    bool ConfereRepetido()
    {
        const QVariant proprio =
            TbPrincipal.state() == DataState::Insert ? QVariant() : TbPrincipal.value("COD_CHEQUE");
        const QVariant outro = Dados->IB_Frelvano.value(
            "select first 1 COD_CHEQUE from CADASTRO_CHEQUE where NUMERO = :numero and CONTA = :conta "
            "and AGENCIA = :agencia and COD_CHEQUE is distinct from :proprio",
            {{"numero", edtNumero.value()},
             {"conta", edtConta.value()},
             {"agencia", edtAgencia.value()},
             {"proprio", proprio}});
        if (outro.isNull()) return true;
        if (Message::confirm("Este número de cheque já está cadastrado\r\npara a conta / agência informada.\r\n\r\n"
                             "Deseja visualizar seus dados?",
                             Message::Answer::No)) {
            const QScopedValueRollback ficaAberta(NaoFecha, true);
            BtCancelarClick();
            Localiza("COD_CHEQUE", outro);
        } else {
            edtNumero.focus(); // mostly a copy whose number wasn't changed yet
        }
        return false;
    }
};
REGISTER_FORM(TfrmCadCheque);
