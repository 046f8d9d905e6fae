// Mails the CT-es of a range of bills to their parties, and lists what became of each.
#include "app/FormRegistry.h"
#include "app/forms/TelaComum.h"
#include "app/principal/IntervaloData.h"
#include "base/atend.h"
#include "base/clock.h"
#include "issuing/DMCTE.h"
#include "net/mailmessage.h"
#include "net/transfer.h"
#include "ui/keyedit.h"
#include "ui/longrun.h"

namespace {

const QStringList clientes{"COD_CLIENTE_ORIGEM", "COD_CLIENTE_DESTINO", "COD_CONSIGNATARIO", "COD_CLIENTE_REDESPACHO"};
const QStringList partes = clientes + QStringList("COD_REDESPACHO"); // another carrier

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
    bool DigitouNumero() const;
    bool AchaCliente();
    void MontaConsultaEnvio();
    QString Destinatarios() const;
    void RetomaNoAtual();

    Dias m_dias;
    DataRow m_daqueles; // the first and the last number of those days
    QVariant m_retoma;  // where a run was stopped
    QStringList m_naoEnviados;
};
using Tela = TfrmEnviar_XmlCte_por_Email_por_Intervalo;

Tela::TfrmEnviar_XmlCte_por_Email_por_Intervalo()
{
    Titulo("Enviar Xml para os clientes");
    QString enderecos;
    for (const QString &parte : clientes)
        enderecos += QStringLiteral(", (SELECT coalesce(nullif(trim(C.EMAIL_PARA_CTE), ''), C.EMAIL) FROM CLIENTE C "
                                    "WHERE C.COD_CLIENTE = CTRC.%1) AS EMAIL_%1").arg(parte);
    enderecos += ", (SELECT T.EMAIL FROM TRANSPORTADORES T WHERE T.COD_TRANSPORTADOR = CTRC.COD_REDESPACHO "
                 "AND T.COD_FILIAL = CTRC.COD_FILIAL_REDESPACHO) AS EMAIL_COD_REDESPACHO";
    qrCtrc.select("SELECT CTRC.CODIGO, CTRC.COD_FILIAL" + enderecos +
                  " FROM CTRC ORDER BY CTRC.COD_FILIAL, CTRC.CODIGO");

    Conteudo.row(rdgPeriodo.choices({"Emitidos hoje", "Emitidos Ontem", "Informar Período"}))
        .row(edtCtrcInicio.label("CT-e Inicial"), edtCtrcFinal.label("CT-e Final"))
        .section("Enviar os Xmls apenas para o cliente ")
        .row(edtCnpjCliente.label("Cnpj").onExit([this] { AchaCliente(); }),
             edtCliente.label("Razão Social").readOnly().width(40))
        .row(mmoListaEmails.label("Lista dos Emails Enviados").readOnly().lines(8))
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
    m_dias = *periodo;
    m_daqueles = Dados->IB_Frelvano.row(
        "select coalesce(min(CODIGO + 0), 0) as INICIO, coalesce(max(CODIGO + 0), 0) as FIM from CTRC "
        "where COD_FILIAL = :filial and DATA_EMISSAO between :inicio and :fim",
        {{"filial", Dados->qrFilial.value("COD_FILIAL")}, {"inicio", periodo->inicio}, {"fim", periodo->fim}});
    edtCtrcInicio.setValue(m_daqueles["INICIO"]);
    edtCtrcFinal.setValue(m_daqueles["FIM"]);
}

bool Tela::DigitouNumero() const
{
    return edtCtrcInicio.value() != m_daqueles["INICIO"] || edtCtrcFinal.value() != m_daqueles["FIM"];
}

// False for a document that no customer has: taken as no filter, it would mail to everybody.
bool Tela::AchaCliente()
{
    edtCliente.clear();
    if (edtCnpjCliente.isEmpty()) return true;
    edtCliente.setValue(Dados->IB_Frelvano.value("select RAZAOSOCIAL from CLIENTE where CNPJ = :cnpj",
                                                 {{"cnpj", edtCnpjCliente.key()}}));
    return !edtCliente.isEmpty() || edtCnpjCliente.refuse("Cliente não Encontrado", Message::Kind::Information);
}

// A bill whose goods were received days ago has a number of that day. Those in between were mailed then, and only who
// types a number means them, too.
void Tela::MontaConsultaEnvio()
{
    qrCtrc.where("CTRC.CODIGO between :inicio and :fim and CTRC.COD_FILIAL = :filial "
                 "and (:digitou = 1 or CTRC.DATA_EMISSAO between :primeiro and :ultimo)",
                 {{"inicio", edtCtrcInicio.value()},
                  {"fim", edtCtrcFinal.value()},
                  {"filial", Dados->qrFilial.value("COD_FILIAL")},
                  {"digitou", int(DigitouNumero())},
                  {"primeiro", m_dias.inicio},
                  {"ultimo", m_dias.fim}});
    if (edtCnpjCliente.isEmpty()) qrCtrc.filter({});
    else qrCtrc.filter("exists (select 1 from CLIENTE C where C.CNPJ = :cnpj and C.COD_CLIENTE in "
                       "(CTRC.COD_CLIENTE_ORIGEM, CTRC.COD_CLIENTE_DESTINO, CTRC.COD_PAGADOR))",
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

// A second attempt goes on with the one at which this stopped: the customers before it have their CT-es.
void Tela::RetomaNoAtual()
{
    const bool daqueles = edtCtrcInicio.value() == m_daqueles["INICIO"];
    edtCtrcInicio.setValue(qrCtrc.value("CODIGO"));
    m_retoma = edtCtrcInicio.value();
    if (daqueles) m_daqueles.insert("INICIO", m_retoma); // nobody has typed it
}

void Tela::BtGravarClick()
{
    if (!Conteudo.accepts() || !AchaCliente()) return;
    // The window stays open while colleagues issue, and overnight.
    if (!DigitouNumero() && m_retoma.isNull() && rdgPeriodo.index() != NoPeriodo)
        PreencheIntervalo(rdgPeriodo.index());
    MontaConsultaEnvio();
    if (qrCtrc.isEmpty()) return void(edtCtrcInicio.refuse("Nenhum resultado respondeu a consulta"));
    // Who wants one bill types it over the first of today's, and the last one stays.
    QString pergunta = QStringLiteral("Confirma o envio do arquivo xml dos CT-e?\r\n\r\nDo %1 ao %2: %3 CT-e")
                           .arg(edtCtrcInicio.text(), edtCtrcFinal.text()).arg(qrCtrc.countRows());
    if (!edtCnpjCliente.isEmpty()) // he chooses the bills, not who gets them
        pergunta += "\r\nCada um vai também para os outros clientes do CT-e, não só para " + edtCliente.text();
    if (!Message::confirm(pergunta)) return;
    if (edtCtrcInicio.value() != std::exchange(m_retoma, {})) { // else the list and its end tell of them all
        mmoListaEmails.clear();
        m_naoEnviados.clear();
    }
    if (!TDMCTE::ContaDeEmailCompleta()) return;

    TDMCTE DMCTE;
    AtEnd interrompido([this] { RetomaNoAtual(); });
    LongRun run(*this, BarraProgresso, qrCtrc.countRows(), &BtCancelar);
    for (bool mais = qrCtrc.first(); mais; mais = qrCtrc.next()) {
        if (!run.step()) return Message::warning("Envio interrompido.");
        const QString para = Destinatarios(), ctrc = "CT-e: " + qrCtrc.string("CODIGO");
        QString erro;
        try {
            DMCTE.CTe_Enviar_Email(para, qrCtrc.integer("CODIGO"), qrCtrc.integer("COD_FILIAL"), erro, false);
        } catch (const std::exception &falha) {
            const auto *rede = dynamic_cast<const NetError *>(&falha);
            if (!rede || rede->kind() != NetError::Refused) // it is the last one, so say which
                throw std::runtime_error((ctrc + "  -  " + para + "\r\n").toStdString() + falha.what());
            erro = rede->message().simplified(); // a wrong address of one customer keeps nobody else waiting
        }
        if (!erro.isEmpty()) m_naoEnviados << qrCtrc.string("CODIGO");
        mmoListaEmails.appendPlainText(erro.isEmpty() ? ctrc + "  -  " + para : erro + u' ' + ctrc);
    }
    interrompido.dismiss();
    QString fim = "Terminado.";
    if (!m_naoEnviados.isEmpty())
        fim += "\r\nNão enviados: " + Message::list(m_naoEnviados, 20, ", ") + "\r\nO motivo está na lista.";
    Message::warning(fim);
}

} // namespace

REGISTER_FORM(TfrmEnviar_XmlCte_por_Email_por_Intervalo);
