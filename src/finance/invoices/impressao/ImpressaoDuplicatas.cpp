// Prints or mails a range of invoices.
#include "app/Filial.h"
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/TelaComum.h"
#include "app/forms/TelaEspera.h"
#include "app/mail/Email.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "finance/invoices/Comum.h"
#include "finance/invoices/impressao/Formularios.h"
#include "net/mailmessage.h"
#include "ui/longrun.h"

#include <QFile>

using namespace Duplicatas;

class TfrmImpressaoDuplicatas : public TfrmTelaComum
{
public:
    TfrmImpressaoDuplicatas();
    void BtGravarClick() override;

    QVariant filial; // null: the invoices of all
    QUERIES(qrDuplicatasRelatorio)
    CONTROLS(NumberEdit, edtInicio, edtFim)
    CONTROLS(CheckBox, cbxprotocolo, chkEnviaPorEmail)
    CONTROLS(Memo, mmoListaEmails)
    CONTROLS(ProgressBar, BarraProgresso)
    CONTROLS(Button, btnParar)

private:
    QString SemBoleto();
    bool ParaCada(const std::function<bool()> &faz);
    void Imprime();
    void ImprimirProtocolo();
    void EnviaTodas();
    TEnviar_Email Enviar_PorEmail(Formularios &formulario);
    void RegistraEnvioEmail(const QString &endereco, const QString &erro = {}, bool enviada = false);
};
REGISTER_FORM(TfrmImpressaoDuplicatas);

void Duplicatas::Imprime(qint64 primeira, qint64 ultima, qint64 filial, bool porEmail)
{
    TfrmImpressaoDuplicatas impressao; // unseen
    impressao.edtInicio.setValue(primeira);
    impressao.edtFim.setValue(ultima);
    impressao.chkEnviaPorEmail.setChecked(porEmail);
    impressao.filial = filial;
    impressao.BtGravarClick();
}

namespace {

QString corpoDoEmail(const DataSet &duplicata, const QVariantMap &emitente)
{
    const auto texto = [&emitente](const char *coluna) { return emitente[coluna].toString(); };
    return QStringList{"Olá " + duplicata.string("NOME_CLIENTE"),
                       "",
                       "Em anexo, você está recebendo sua duplicata Nº " + duplicata.string("COD_DUPLICATA"),
                       "Emitida por " + texto("RAZAO_SOCIAL"),
                       "CNPJ: " + texto("CNPJ"),
                       "",
                       "Em caso de dúvida ou problema, por favor, entre em contato com nossa equipe.",
                       "Teremos o maior prazer em atendê-lo.",
                       "",
                       "_________________________________________",
                       "Fone: " + FormataTelefone(texto("TELEFONE1")),
                       "Cidade: " + texto("CIDADE") + " - " + texto("UF")}
        .join("\r\n");
}

// Mail servers turn away those who send too quickly. False: the user has had enough.
bool pausaEntreEmails()
{
    bool cancelada = false;
    Espera([&cancelada](std::stop_token parar) {
        for (int decimos = 0; decimos < 40 && !parar.stop_requested(); ++decimos) Clock::sleep(100);
        cancelada = parar.stop_requested();
    });
    return !cancelada;
}

} // namespace

TfrmImpressaoDuplicatas::TfrmImpressaoDuplicatas()
{
    Titulo("Impressão de Duplicatas");
    mmoListaEmails.setMinimumWidth(580);
    Conteudo
        .row(edtInicio.noNegatives().label("De").required("Informe a numeração inicial").columns(6),
             edtFim.noNegatives().label("Até").required("Informe a numeração final").columns(6))
        .row(chkEnviaPorEmail.says("Enviar por E-mail").columns(6),
             cbxprotocolo.says("Imprimir Apenas Protocolos de Entrega").columns(6))
        .row(mmoListaEmails.lines(8).label("Lista dos E-mails Enviados").readOnly())
        .row(BarraProgresso);
    Botao(btnParar.action("Parar", "parar", [] {}));
    btnParar.hide();
    BarraProgresso.hide();
    BtCancelar.setText("Sair");
    FormCreate();
}

void TfrmImpressaoDuplicatas::BtGravarClick()
{
    if (!Conteudo.accepts()) return;
    if (edtFim.number() < edtInicio.number())
        return void(edtInicio.refuse("A numeração inicial não pode ser maior que a final"));
    AbreIntervalo(qrDuplicatasRelatorio, edtInicio.number(), edtFim.number(), filial);
    if (qrDuplicatasRelatorio.isEmpty()) return Message::information("Nenhum resultado atendeu à consulta");
    if (cbxprotocolo.isChecked()) return ImprimirProtocolo();

    if (!chkEnviaPorEmail.isChecked() && !Message::confirm("Confirma a impressão?" + SemBoleto())) return;
    if (!ArquivoExiste(imagemDoCabecalho))
        Message::warning("Não foi localizada a imagem para imprimir o cabeçalho:\r\n" + PastaSistema()
                         + imagemDoCabecalho);
    mmoListaEmails.clear();
    chkEnviaPorEmail.isChecked() ? EnviaTodas() : Imprime();
}

// Who prints invoices before their remittance prints them again, for the slips.
QString TfrmImpressaoDuplicatas::SemBoleto()
{
    Query &duplicata = qrDuplicatasRelatorio;
    for (bool mais = duplicata.first(); mais; mais = duplicata.next())
        if (duplicata.string("FORMA_FATURAMENTO") == u"B" && !duplicata.flag("CANCELADO")
            && duplicata.isNull("DATA_PAGAMENTO") && !duplicata.flag("ENVIADA_PARA_BANCO"))
            return "\r\n\r\nA duplicata " + duplicata.string("COD_DUPLICATA")
                   + " ainda não tem boleto.\r\n"
                     "Ele vem com a remessa, em Relatórios, Faturamento, Filtro Duplicatas, página Selecionar.";
    return {};
}

// Goes through the range, past the cancelled invoices. False when `faz` or the user has stopped it.
bool TfrmImpressaoDuplicatas::ParaCada(const std::function<bool()> &faz)
{
    const auto fim = qScopeGuard([this] { BarraProgresso.hide(); });
    Query &duplicatas = qrDuplicatasRelatorio;
    LongRun corrida(*this, BarraProgresso, duplicatas.countRows(), &btnParar);
    for (bool mais = duplicatas.first(); mais; mais = duplicatas.next()) {
        if (!corrida.step()) return false;
        // A run by mail takes minutes, in which colleagues work on them.
        if (!duplicatas.refreshRow()) RegistraEnvioEmail({}, "Duplicata excluída");
        else if (duplicatas.flag("CANCELADO")) RegistraEnvioEmail({}, "Duplicata cancelada");
        else if (!faz()) return false;
    }
    return true;
}

void TfrmImpressaoDuplicatas::Imprime()
{
    Formularios formularios(qrDuplicatasRelatorio);
    if (!ParaCada([&formularios] { return formularios.Junta(), true; })) return;
    if (formularios.duplicatas().isEmpty()) return Message::information("Nenhum resultado atendeu à consulta");
    MarcaImpressas(formularios.duplicatas());
    if (Message::confirm("Deseja imprimir uma via para arquivo?")) {
        Report via = formularios.ViaParaArquivo();
        VisualizarRelatorio(via, false, {}, {});
    }
    Report boletos = formularios.Boletos();
    VisualizarRelatorio(boletos, false, {}, {});
}

void TfrmImpressaoDuplicatas::ImprimirProtocolo()
{
    Protocolos protocolos(qrDuplicatasRelatorio);
    Report relatorio = protocolos.Relatorio();
    VisualizarRelatorio(relatorio, false, {}, {});
}

// ---- By e-mail ------------------------------------------------------------------------------------------------------

void TfrmImpressaoDuplicatas::EnviaTodas()
{
    Formularios formulario(qrDuplicatasRelatorio);
    int enviadas = 0;
    bool tentou = false;
    ParaCada([&] {
        if (MailMessage::registered(qrDuplicatasRelatorio.string("EMAIL")).isEmpty()) {
            RegistraEnvioEmail({}, "Sem e-mail");
            return true;
        }
        if (std::exchange(tentou, true) && !pausaEntreEmails()) return false;
        const TEnviar_Email email = Enviar_PorEmail(formulario);
        enviadas += email.Entrega() == TEntrega::Enviado;
        return !email.Cancelado();
    });
    const int todas = qrDuplicatasRelatorio.countRows();
    const QString resumo = QStringLiteral("Duplicatas enviadas por e-mail: %1 de %2").arg(enviadas).arg(todas);
    if (enviadas == todas && !mmoListaEmails.text().contains(u"** ")) Message::information(resumo);
    else Message::warning(isVisible() ? resumo : resumo + "\r\n" + mmoListaEmails.text());
}

// What goes wrong with one invoice stands in the list, and the next one follows.
TEnviar_Email TfrmImpressaoDuplicatas::Enviar_PorEmail(Formularios &formulario)
{
    const DataSet &duplicata = qrDuplicatasRelatorio;
    const QString numero = duplicata.string("COD_DUPLICATA");
    const DataRow emitente = LeFilial(duplicata.value("COD_FILIAL"));
    const QString pdf = ArquivoTemporario("Duplicata " + numero + "  hash  "
                                          + MD5Texto(Clock::now().toString(u"dd/MM/yyyy HH:mm:ss")) + ".pdf");
    const auto apaga = qScopeGuard([&pdf] { QFile::remove(pdf); });
    TEnviar_Email email;
    email.Email_Destinatario = duplicata.string("EMAIL").trimmed();
    email.Assunto = "Duplicata de transporte Nº " + numero + " - " + emitente["RAZAO_SOCIAL"].toString();
    email.Corpo_Email = corpoDoEmail(duplicata, emitente);
    email.Anexos << pdf;
    QString erro;
    try {
        formulario.Esvazia();
        formulario.Junta();
        Report boleto = formulario.Boletos();
        ExportaRelatorioPDF(boleto, pdf);
        email.Enviar();
    } catch (const std::runtime_error &falha) {
        erro = QString::fromUtf8(falha.what());
    }
    const bool enviada = email.Entrega() == TEntrega::Enviado;
    try {
        if (enviada) MarcaImpressas(formulario.duplicatas());
    } catch (const std::runtime_error &falha) {
        erro = "Enviada, mas sem data de impressão: " + QString::fromUtf8(falha.what());
    }
    RegistraEnvioEmail(email.Email_Destinatario, erro, enviada);
    return email;
}

void TfrmImpressaoDuplicatas::RegistraEnvioEmail(const QString &endereco, const QString &erro, bool enviada)
{
    const QString marca = enviada ? "\n    ** AVISO: " : "\n    ** ERRO: ";
    mmoListaEmails.appendPlainText("Dupl: " + qrDuplicatasRelatorio.string("COD_DUPLICATA") + " - " + endereco
                                   + (erro.isEmpty() ? QString() : marca + erro));
}
