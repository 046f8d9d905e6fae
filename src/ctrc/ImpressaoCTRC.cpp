// A range of the working branch's bills, one after the other on the pre-printed forms.
#include "app/FormRegistry.h"
#include "app/ImpressoraTexto.h"
#include "app/RotinasSistema.h"
#include "app/forms/TelaComum.h"
#include "base/atend.h"
#include "base/clock.h"
#include "ctrc/PreImpresso.h"
#include "ctrc/bill/Travas.h"
#include "ui/longrun.h"

class TfrmImpressaoCTRC : public TfrmTelaComum
{
public:
    TfrmImpressaoCTRC()
    {
        Titulo("Impressão de CTRC");
        BtCancelar.setText("Sair");
        Botao(btnCacelarImpressao.action("Cancelar", "parar", [] {}));
        btnCacelarImpressao.hide();
        Conteudo.row(edtInicio.label("Do CTRC"), edtFim.label("Até")).row(prgProgresso).row(lblInf);
        qrCtrc
            .select("select CODIGO, COD_FILIAL, DATA_EMISSAO, CANCELADO from CTRC "
                    "where CODIGO between :inicio and :fim and COD_FILIAL = :filial and "
                    + digitado + " order by CODIGO")
            .key("CODIGO")
            .key("COD_FILIAL");
        Query &parametros = Dados->tbParametro_CTRC;
        parametros.refreshRow();
        const qint64 ultimo = parametros.integer("NUMERO"), impresso = parametros.integer("ULTIMO_IMPRESSO");
        edtInicio.setValue(ultimo == impresso ? ultimo : impresso + 1);
        edtFim.setValue(ultimo);
        FormCreate();
    }

    void BtGravarClick() override
    {
        if (!Conteudo.accepts() || !ImpressoraPronta()) return;
        lblInf.setText("Consultando dados. Aguarde...");
        qrCtrc.parameter("inicio", edtInicio.value())
            .parameter("fim", edtFim.value())
            .parameter("filial", Dados->qrFilial.value("COD_FILIAL"))
            .reopen();
        if (qrCtrc.isEmpty()) {
            lblInf.setText("Nenhum registro encontrado");
            edtInicio.refuse(lblInf.text());
            return;
        }
        int enviados = 0;
        btnCacelarImpressao.show();
        QString fim = "Interrompido"; // by a printer that fails
        bool parou = true;
        const AtEnd conta([&] {
            btnCacelarImpressao.hide();
            lblInf.setText(QStringLiteral("%1. %2 enviados para impressão").arg(fim).arg(enviados));
            if (parou) edtInicio.setValue(qrCtrc.value("CODIGO")); // so that a second attempt prints no bill twice
        });
        parou = !Imprime(enviados);
        if (parou) Message::warning("Impressões canceladas");
        fim = "Concluído";
    }

    QUERIES(qrCtrc)
    CONTROLS(NumberEdit, edtInicio, edtFim)
    CONTROLS(ProgressBar, prgProgresso)
    CONTROLS(Label, lblInf)
    CONTROLS(Button, btnCacelarImpressao)

private:
    static constexpr int passosDaPausa = 30, milissegundosDoPasso = 100; // the printer needs three seconds for a form

    static bool ImpressoraPronta()
    {
        const SaidaDeImpressao saida = SaidaDaImpressora(Dados->tbParametro_CTRC.integer("COD_IMPRESSORA"));
        if (Dados->tbParametro_CTRC.string("MODELO_IMPRESSAO_CTRC") == u"Impressão CTe")
            Message::warning("Esta tela é para formulários pré-impressos, e os seus CTRCs são eletrônicos.\r\n"
                             "Imprima o DACTE no próprio CTRC, ou vários em Transporte, CTRC, Ações em Lote.");
        else if (saida.nome.isEmpty()) Message::warning("Defina a impressora para o CTRC nos parâmetros do sistema");
        else if (!PreImpressoConfigurado())
            Message::warning("Defina o modelo pré-impresso do CTRC em Parâmetros, CTRC, Impressão");
        else return saida.arquivo || TestaImpressora(saida.nome);
        return false;
    }

    bool Imprime(int &enviados) // false: stopped
    {
        const ImpressaoEmSerie serie;
        LongRun andamento(*this, prgProgresso, (qrCtrc.countRows() - 1) * passosDaPausa + 1, &btnCacelarImpressao);
        for (bool mais = qrCtrc.first(); mais;) {
            const qint64 ctrc = qrCtrc.integer("CODIGO"), filial = qrCtrc.integer("COD_FILIAL");
            const bool vale = qrCtrc.refreshRow() && !qrCtrc.flag("CANCELADO"); // colleagues go on meanwhile
            const QDate emissao = qrCtrc.isNull("DATA_EMISSAO") ? Clock::today() : qrCtrc.date("DATA_EMISSAO");
            enviados += vale && PreImpressoConfigurado()(ctrc, filial, emissao);
            lblInf.setText("Enviando " + qrCtrc.string("CODIGO") + " para a impressão");
            mais = qrCtrc.next();
            for (int passo = 0; mais && passo < passosDaPausa; ++passo) {
                if (!andamento.step()) return false;
                Clock::sleep(milissegundosDoPasso);
            }
        }
        andamento.step(); // the last one has no pause
        return true;
    }
};
REGISTER_FORM(TfrmImpressaoCTRC);
