// Mails the CT-es of a range of bills to their parties, and lists what became of each.
#include "app/FormRegistry.h"
#include "app/forms/TelaComum.h"
#include "app/principal/IntervaloData.h"
#include "base/clock.h"
#include "issuing/DMCTE.h"
#include "net/mailmessage.h"
#include "net/transfer.h"
#include "ui/keyedit.h"
#include "ui/longrun.h"

namespace {

const QStringList partes{"COD_CLIENTE_ORIGEM", "COD_CLIENTE_DESTINO", "COD_CONSIGNATARIO", "COD_CLIENTE_REDESPACHO"};

class TfrmEnviar_XmlCte_por_Email_por_Intervalo : public TfrmTelaComum
{
public:
    TfrmEnviar_XmlCte_por_Email_por_Intervalo();
    void BtGravarClick() override;

    CONTROLS(RadioGroup, rdgPeriodo)
    CONTROLS(NumberEdit, edtCtrcInicio, edtCtrcFinal)
    CONTROLS(DocumentEdit, edtCnpjCliente)
    CONTROLS(Edit, edtCliente)
    CONTROLS(Memo, mmoListaEmails)
    CONTROLS(ProgressBar, BarraProgresso)
    QUERIES(qrCtrc)

private:
    enum Emitidos { Hoje, Ontem, NoPeriodo };
    void PreencheIntervalo(int emitidos);
    bool AchaCliente();
    void MontaConsultaEnvio();
    QString Destinatarios() const;
};
using Tela = TfrmEnviar_XmlCte_por_Email_por_Intervalo;

Tela::TfrmEnviar_XmlCte_por_Email_por_Intervalo()
{
    Titulo("Enviar XML para os Clientes");
    QString enderecos;
    for (const QString &parte : partes)
        enderecos += QStringLiteral(", (SELECT coalesce(nullif(trim(C.EMAIL_PARA_CTE), ''), C.EMAIL) FROM CLIENTE C "
                                    "WHERE C.COD_CLIENTE = CTRC.%1) AS EMAIL_%1")
                         .arg(parte);
    qrCtrc.select("SELECT CTRC.CODIGO, CTRC.COD_FILIAL" + enderecos
                  + " FROM CTRC ORDER BY CTRC.COD_FILIAL, CTRC.CODIGO");

    Conteudo.row(rdgPeriodo.choices({"Emitidos hoje", "Emitidos ontem", "Informar período"}))
        .row(edtCtrcInicio.label("CT-e Inicial"), edtCtrcFinal.label("CT-e Final"))
        .section("Enviar os XMLs apenas para o cliente")
        .row(edtCnpjCliente.label("CNPJ").onExit([this] { AchaCliente(); }),
             edtCliente.label("Razão Social").readOnly().width(40))
        .row(mmoListaEmails.label("Lista dos E-mails Enviados").readOnly().lines(8))
        .row(BarraProgresso);
    rdgPeriodo.setIndex(Hoje);
    for (const int emitidos : {Hoje, Ontem, NoPeriodo}) // a click on the chosen one asks again
        connect(rdgPeriodo.button(emitidos), &QAbstractButton::clicked, this,
                [=, this] { PreencheIntervalo(emitidos); });
    BtGravar.setText("Enviar");
    BtCancelar.setText("Sair");
    FormCreate();
    PreencheIntervalo(Hoje);
}

void Tela::PreencheIntervalo(int emitidos)
{
    const QDate dia = Clock::today().addDays(emitidos == Ontem ? -1 : 0);
    const std::optional<Dias> periodo = emitidos == NoPeriodo ? PeriodoDe("pergunta") : Dias{dia, dia};
    if (!periodo) return;
    // "+ 0": by the index of the days, not by walking along the numbers.
    const DataRow numeros = Dados->IB_Frelvano.row(
        "select coalesce(min(CODIGO + 0), 0) as INICIO, coalesce(max(CODIGO + 0), 0) as FIM from CTRC "
        "where COD_FILIAL = :filial and DATA_EMISSAO between :inicio and :fim",
        {{"filial", Dados->qrFilial.value("COD_FILIAL")}, {"inicio", periodo->inicio}, {"fim", periodo->fim}});
    edtCtrcInicio.setValue(numeros["INICIO"]);
    edtCtrcFinal.setValue(numeros["FIM"]);
}

// False for a document that no customer has: taken as no filter, it would mail to everybody.
bool Tela::AchaCliente()
{
    edtCliente.clear();
    if (edtCnpjCliente.isEmpty()) return true;
    edtCliente.setValue(Dados->IB_Frelvano.value("select RAZAOSOCIAL from CLIENTE where CNPJ = :cnpj",
                                                 {{"cnpj", edtCnpjCliente.key()}}));
    return !edtCliente.isEmpty() || edtCnpjCliente.refuse("Cliente não encontrado", Message::Kind::Information);
}

void Tela::MontaConsultaEnvio()
{
    qrCtrc.where("CTRC.CODIGO between :inicio and :fim and CTRC.COD_FILIAL = :filial",
                 {{"inicio", edtCtrcInicio.value()},
                  {"fim", edtCtrcFinal.value()},
                  {"filial", Dados->qrFilial.value("COD_FILIAL")}});
    if (edtCnpjCliente.isEmpty()) qrCtrc.filter({});
    else
        qrCtrc.filter("exists (select 1 from CLIENTE C where C.CNPJ = :cnpj and C.COD_CLIENTE in "
                      "(CTRC.COD_CLIENTE_ORIGEM, CTRC.COD_CLIENTE_DESTINO))",
                      {{"cnpj", edtCnpjCliente.key()}});
    qrCtrc.reopen();
}

QString Tela::Destinatarios() const
{
    QStringList enderecos;
    for (const QString &parte : partes)
        enderecos << MailMessage::split(MailMessage::registered(qrCtrc.string("EMAIL_" + parte)));
    return enderecos.join(u';');
}

void Tela::BtGravarClick()
{
    if (!Conteudo.accepts() || !AchaCliente() || !Message::confirm("Confirma o envio do arquivo XML dos CT-es?"))
        return;
    mmoListaEmails.clear();
    if (!TDMCTE::ContaDeEmailCompleta()) return;
    MontaConsultaEnvio();
    if (qrCtrc.isEmpty()) return void(edtCtrcInicio.refuse("Nenhum resultado atendeu à consulta"));

    TDMCTE DMCTE;
    LongRun andamento(*this, BarraProgresso, qrCtrc.countRows(), &BtCancelar);
    for (bool mais = qrCtrc.first(); mais; mais = qrCtrc.next()) {
        if (!andamento.step()) return Message::warning("Envio interrompido.");
        const QString para = Destinatarios(), ctrc = "CT-e: " + qrCtrc.string("CODIGO");
        QString erro;
        try {
            DMCTE.CTe_Enviar_Email(para, qrCtrc.integer("CODIGO"), qrCtrc.integer("COD_FILIAL"), erro, false);
        } catch (const NetError &falha) {
            if (falha.kind() != NetError::Refused) throw;
            erro = falha.message().simplified(); // a wrong address of one customer keeps nobody else waiting
        }
        mmoListaEmails.appendPlainText(erro.isEmpty() ? ctrc + "  -  " + para : erro + u' ' + ctrc);
    }
    Message::warning("Terminado.");
}

} // namespace

REGISTER_FORM(TfrmEnviar_XmlCte_por_Email_por_Intervalo);
