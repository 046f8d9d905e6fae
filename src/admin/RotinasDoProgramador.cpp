// Tools for repairs. The two cancellations go to the tax authority alone: they change no bill.
#include "app/FormRegistry.h"
#include "app/forms/TelaComum.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "dfe/chave.h"
#include "issuing/Comum.h"
#include "issuing/DMCTE.h"

namespace {

// What a cancellation needs; a file brings key, author and protocol along.
class TfrmDadosDoCancelamento : public TfrmTelaComum
{
public:
    explicit TfrmDadosDoCancelamento(const QString &chaveDoArquivo)
    {
        Titulo("Cancelamento de CT-e");
        edtChave.setText(chaveDoArquivo);
        edtLote.setValue(1);
        Conteudo.row(edtChave.label("Chave do CT-e")
                         .width(54)
                         .readOnly(!chaveDoArquivo.isEmpty())
                         .required("Informe a chave do CT-e")
                         .check(ChaveAcessoValida, "Chave inválida")
                         .onChange([this] { edtCnpj.setText(DocumentoEmitenteDaChave(edtChave.text())); }),
                     edtLote.label("Lote").required("Informe o número do lote"));
        if (chaveDoArquivo.isEmpty())
            Conteudo.row(edtCnpj.label("CNPJ do autor").required("Informe o CNPJ do autor"),
                         edtProtocolo.label("Protocolo de autorização").required("Informe o protocolo de autorização"));
        else edtCnpj.hide(), edtProtocolo.hide();
        Conteudo.row(mmJustificativa.label("Justificativa").required("É necessário informar uma justificativa"));
        FormCreate();
    }
    void BtGravarClick() override
    {
        if (!Conteudo.accepts()) return;
        justificativa = JustificativaAceita(mmJustificativa.text()); // refused here, what was typed stays
        accept();
    }

    QString justificativa;

    CONTROLS(Edit, edtChave, edtCnpj, edtProtocolo)
    CONTROLS(NumberEdit, edtLote)
    CONTROLS(Memo, mmJustificativa)
};

// The loaded document, or without one the CT-e of a typed key.
void Cancela(cte::TBrCTe &Cte)
{
    TfrmDadosDoCancelamento dialog(Cte.Conhecimentos.Count() > 0 ? Cte.Conhecimentos[0].NumID() : QString());
    if (dialog.exec() != QDialog::Accepted) return;
    cte::TInfEvento &event = Cte.EventoCTe.Evento.emplace_back().InfEvento;
    event.tpEvento = TdfeTpEvento::teCancelamento;
    event.dhEvento = Clock::now();
    event.chCTe = dialog.edtChave.text();
    event.CNPJ = SoNumeros(dialog.edtCnpj.text());
    event.detEvento.nProt = dialog.edtProtocolo.text().trimmed();
    event.detEvento.xJust = dialog.justificativa;
    EnviaEvento(Cte, dialog.edtLote.number());
    const TRetInfEvento &answer = Cte.WebServices.EnvEvento.EventoRetorno.retEvento.at(0);
    Message::information(
        QStringLiteral("%1 - %2\nProtocolo: %3").arg(QString::number(answer.cStat), answer.xMotivo, answer.nProt));
    const QString ctrc = Dados->IB_Frelvano
                             .value("select CODIGO from CTRC where CHAVE_ACESSO = :chave "
                                    "and CANCELADO is distinct from 'T'",
                                    {{"chave", dialog.edtChave.text()}})
                             .toString();
    if (!ctrc.isEmpty())
        Message::warning("O CTRC " + ctrc
                         + " ainda vale neste sistema, e seria cobrado e declarado.\n"
                           "Use \"Verificar\" nele.");
}

void CancelaPeloXML()
{
    TDMCTE DMCTE;
    const QString file = FileDialog::open("Selecione o CT-e", "cte/Transmitidos/", "Arquivos XML (*.xml)");
    if (CarregaOPrimeiro(DMCTE.Cte.Conhecimentos, {file})) Cancela(DMCTE.Cte);
}

class TfrmRotinasDoProgramador : public TfrmTelaComum
{
public:
    TfrmRotinasDoProgramador()
    {
        Titulo("Rotinas do Programador");
        Conteudo.section("ICMS")
            .row(btnAjustaCte.action("Colocar Valor a Pagar no Isento", "calculadora",
                                     [] { FormRegistry::open("TfrmAjustaCte"); }))
            .section("Duplicatas")
            .row(btnTrocaNumeroFatura.action("Trocar Número de Fatura", "duplicata",
                                             [] { FormRegistry::open("TfrmAlterarNumeroFatura"); }))
            .row(btnAjustaBoletos.action("Ajusta Nosso Número, Código de Barras e Linha Digitável +1", "codigo-barras",
                                         [] { FormRegistry::open("TfrmAjustaBoletos"); }))
            .section("Cancelar um CT-e na SEFAZ, sem alterar o CTRC")
            .row(btnCancelaPelaChave.action("Pela Chave", "chave",
                                            [] {
                                                TDMCTE DMCTE;
                                                Cancela(DMCTE.Cte);
                                            }),
                 btnCancelaPeloXML.action("Pelo XML", "pasta", CancelaPeloXML));
        BtGravar.hide();
        BtCancelar.setText("Sair");
        FormCreate();
    }

    CONTROLS(Button, btnAjustaCte, btnTrocaNumeroFatura, btnAjustaBoletos, btnCancelaPelaChave, btnCancelaPeloXML)
};

} // namespace

REGISTER_FORM(TfrmRotinasDoProgramador);
