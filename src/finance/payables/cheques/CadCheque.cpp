// Cheques received from others, followed until they are deposited and cleared.
#include "app/FormRegistry.h"
#include "app/Pergunta.h"
#include "app/forms/Filtros.h"
#include "app/forms/ModeloCadastro.h"
#include "base/clock.h"
#include "base/message.h"
#include "finance/NumeroDeConta.h"
#include "finance/payables/Campos.h"
#include "finance/payables/cheques/Compensacao.h"

#include <QScopedValueRollback>

class TfrmCadCheque : public TFrModeloCadastro
{
public:
    TfrmCadCheque()
    {
        Titulo("Cadastro de Cheques");
        TbPrincipal.select("SELECT * FROM CADASTRO_CHEQUE").key("COD_CHEQUE").editable()
            .orderedBy("NUMERO", "N° Cheque").orderedBy("RESPONSAVEL", "Responsável")
            .orderedBy("VALOR", "Valor").orderedBy("NAO_COMPESADO", "Não Comp.");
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

    // Whoever was paid with it is still to be paid.
    bool BtGravarClick() override
    {
        const bool voltou = TbPrincipal.isModified("NAO_COMPESADO") && TbPrincipal.flag("NAO_COMPESADO");
        const bool gravou = TFrModeloCadastro::BtGravarClick();
        if (const QString conta = gravou && voltou ? ContaPagaComEle() : QString(); !conta.isEmpty())
            Message::warning("Este cheque pagou a conta " + conta + ", que continua como paga.\r\n"
                             "Se ela ainda tem de ser paga, estorne o pagamento em Contas a Pagar.\r\n"
                             "Se ele pagou mais de uma, a Obs diz quais.");
        return gravou;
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
    QString ContaPagaComEle() const
    {
        return Dados->IB_Frelvano
            .value("select " + sqlContaPaga + " from CADASTRO_CHEQUE where COD_CHEQUE = :cheque",
                   {{"cheque", TbPrincipal.value("COD_CHEQUE")}})
            .toString();
    }

    void MontaPagina()
    {
        // One that came back isn't cleared any more, and one that the bank has then taken waits no more. What was
        // touched by mistake and put back leaves the other as it was.
        const auto segue = [this](auto outro) {
            return [=, this] {
                if (m_seguindo) return;
                const QScopedValueRollback seguindo(m_seguindo, true);
                outro();
            };
        };
        cbxNaoCompensado.onChange(segue([this] {
            const bool voltou = cbxNaoCompensado.isChecked();
            if (voltou) m_compensado = edtCompensado.value();
            edtCompensado.setValue(voltou ? QVariant() : m_compensado);
        }));
        edtCompensado.onChange(segue([this] {
            cbxNaoCompensado.setChecked(edtCompensado.isEmpty() && TbPrincipal.oldValue("NAO_COMPESADO") == "T");
        }));
        connect(&TbPrincipal, &DataSet::stateChanged, this, [this] {
            if (Editando()) m_compensado = TbPrincipal.value("DATA_COMPESADO");
        });
        for (DateEdit *dia : {&edtBomPara, &edtDeposito, &edtCompensado})
            dia->rule([=, this] { return AceitaDia(*dia); });
        Manutencao
            .row(edtCodigo.bind("COD_CHEQUE").label("CÓDIGO").readOnly().columns(3),
                 edtNumero.bind("NUMERO").label("Numero").required("Informe o número do cheque").columns(3),
                 ValorObrigatorio(edtValor, "Informe o valor do cheque").bind("VALOR").columns(3),
                 edtDataCad.bind("DATA_CAD").label("Data Cadastro").readOnly().columns(3))
            .row(edtBanco.bind("BANCO").columns(6),
                 edtAgencia.bind("AGENCIA").columns(3),
                 edtConta.bind("CONTA").columns(3))
            .row(edtEmitente.bind("EMITENTE").label("Emitente (Nome impresso no cheque)"))
            .row(edtResponsavel.bind("RESPONSAVEL").columns(6),
                 edtFone1.bind("FONE1").columns(3),
                 edtFone2.bind("FONE2").columns(3))
            .row(edtBomPara.bind("BOM_PARA").label("Pré-Datado para").columns(3),
                 edtDeposito.bind("DATA_DEPOSITO").label("Depositado em").columns(3),
                 edtCompensado.bind("DATA_COMPESADO").label("Compensado em ").columns(3),
                 cbxNaoCompensado.says("Não Compensado").bind("NAO_COMPESADO").columns(3))
            .row(mmObs.bind("OBS").label("Obs"));
    }

    // The list of the cheques of its month would lack it.
    bool AceitaDia(DateEdit &dia) const
    {
        const QDate hoje = Clock::today();
        return dia.isEmpty() || !TbPrincipal.isModified(dia.column())
               || (AceitaAntiga(dia, hoje) && AceitaDistante(dia, hoje.addYears(1)));
    }

    bool ConfereConta()
    {
        return (!edtAgencia.isEmpty() && !edtConta.isEmpty())
               || !VoltaA(edtAgencia.isEmpty() ? edtAgencia : edtConta,
                          "É aconselhavel informar o N° da conta e da Agência\r\n"
                          "Isso garante que o mesmo cheque não seja cadastrado\r\nmais de uma vez.\r\n\r\n"
                          "Deseja Informar a Conta ou Agência agora?");
    }

    bool ConfereRepetido()
    {
        // The code of a new row may be a colleague's by now, and for this very cheque.
        const QVariant proprio =
            TbPrincipal.state() == DataState::Insert ? QVariant() : TbPrincipal.value("COD_CHEQUE");
        const NumeroDeConta agencia(edtAgencia.text()), conta(edtConta.text());
        const auto cheques = Dados->IB_Frelvano.rows(
            "select COD_CHEQUE, AGENCIA, CONTA from CADASTRO_CHEQUE where " + sqlNumeroSemZeros + " = "
                + SemZeros("cast(:numero as varchar(100))") + " and AGENCIA <> '' and CONTA <> '' "
                  "and COD_CHEQUE is distinct from :proprio",
            {{"numero", edtNumero.value()}, {"proprio", proprio}});
        const auto outro = std::ranges::find_if(cheques, [&](const DataRow &cheque) {
            return agencia.mesmo(NumeroDeConta(cheque["AGENCIA"].toString()))
                   && conta.mesmo(NumeroDeConta(cheque["CONTA"].toString()));
        });
        if (outro == cheques.end()) return true;
        const bool paga = proprio.isNull() && !TbPrincipal.isNull("TABELA_RELACIONADA");
        if (Message::confirm("Este número de cheque já está cadastrado\r\npara a conta / agência informada.\r\n\r\n"
                             "Deseja visualizar seus dados?"
                                 + QString(paga ? "\r\n\r\nPara pagar com ele, responda Sim e salve-o." : ""),
                             paga ? Message::Answer::Yes : Message::Answer::No)) {
            QVariantMap pagamento;
            for (const char *coluna : {"TABELA_RELACIONADA", "COD_TABELA_RELACIONADA", "OBS"})
                pagamento[coluna] = TbPrincipal.value(coluna);
            const QScopedValueRollback ficaAberta(NaoFecha, true);
            BtCancelarClick();
            if (Localiza("COD_CHEQUE", (*outro)["COD_CHEQUE"]) && paga) Repassa(pagamento);
        } else {
            edtNumero.focus(); // mostly a copy whose number wasn't changed yet
        }
        return false;
    }

    // A customer's cheque that is known already pays what the new one was to pay, once it is saved.
    void Repassa(QVariantMap paga)
    {
        btnEditar2Click();
        if (!Editando()) return;
        const QString antes = TbPrincipal.string("OBS");
        if (!antes.isEmpty()) paga["OBS"] = antes + "\r\n" + paga["OBS"].toString();
        TbPrincipal.setAll(paga);
    }

    QVariant m_compensado; // the day that the mark has taken away, which may just have been typed
    bool m_seguindo = false;
};
REGISTER_FORM(TfrmCadCheque);
