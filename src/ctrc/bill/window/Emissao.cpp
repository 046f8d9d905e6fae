// The saved bill on its way out: to the tax authority, to the printer, to its parties.
#include "app/usuarios/Captcha.h"
#include "base/atend.h"
#include "base/clock.h"
#include "base/message.h"
#include "ctrc/PreImpresso.h"
#include "ctrc/bill/Calculo.h"
#include "ctrc/bill/Travas.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "data/again.h"
#include "issuing/DMCTE.h"
#include "net/mailmessage.h"

namespace {

// A damaged file is none.
bool temArquivoAutorizado(TDMCTE &DMCTE, qint64 ctrc, qint64 filial)
{
    try {
        return DMCTE.CarregarXml(ctrc, filial) && DMCTE.Cte.Conhecimentos[0].Definitivo();
    } catch (const EBrException &) {
        return false;
    }
}

void avisaSoRecebido(const char *antesDe)
{
    Message::warning(QStringLiteral("Este CTRC foi aberto no recebimento da mercadoria.\r\n"
                                    "Edite, complete os dados e salve antes de %1.")
                         .arg(antesDe));
}

const QStringList partesDoEmail{"Remetente", "Destinatário", "Expedidor", "Recebedor"};

} // namespace

// Works on the bill as the server has it, and shows what has become of it, also after a failure.
void TfrmCadCTRC::ComOGravado(const std::function<void(qint64, qint64)> &acao)
{
    if (Editando() || !TbPrincipal.hasRow()) return;
    const auto comoVisto = stillSays(TbPrincipal, {"COD_CLIENTE_ORIGEM", "COD_CLIENTE_DESTINO", "VALOR_TOTAL"});
    if (!TbPrincipal.refreshRow()) return Message::warning("Este registro foi excluído por outro usuário.");
    if (!comoVisto()) {
        AtualizaTela();
        return Message::warning("Este CTRC mudou desde que foi aberto.\r\nVeja como ele está agora.");
    }
    PosicionaPartes();
    const AtEnd mostra([this] {
        Errors::guard(this, [this] {
            TbPrincipal.refreshRow();
            AtualizaTela();
        });
    });
    acao(TbPrincipal.integer("CODIGO"), TbPrincipal.integer("COD_FILIAL"));
}

// ---- The tax authority ----------------------------------------------------------------------------------------------

void TfrmCadCTRC::btnTransmitirCTeClick()
{
    ComOGravado([this](qint64 ctrc, qint64 filial) {
        if (TbPrincipal.flag("CANCELADO")) return Message::warning("Este CT-e está cancelado");
        if (TbPrincipal.isNull("DATA_EMISSAO")) return avisaSoRecebido("transmitir");
        if (ImpostoPedeConfirmacao(Ctrc()) && TfrmCaptcha().exec() != QDialog::Accepted)
            return Message::information("Operação cancelada");
        if (!DMCTE().CTe_GerarXml(ctrc, filial)) return;
        DMCTE().CTe_ValidarXml();
        DMCTE().CTe_Transmitir(ctrc, filial);
    });
}

void TfrmCadCTRC::btnVerificarProtocoloCteClick()
{
    ComOGravado([this](qint64 ctrc, qint64 filial) { DMCTE().CTe_Consulta_Protocolo(ctrc, filial); });
}

void TfrmCadCTRC::btnCopiarXmlClick()
{
    ComOGravado([this](qint64 ctrc, qint64 filial) {
        if (TbPrincipal.string("CHAVE_ACESSO").isEmpty())
            return Message::warning("O CTRC não possui chave de acesso.\r\nProvavelmente não foi gerado o seu XML.");
        DMCTE().CTe_CopiarXml(ctrc, filial);
    });
}

void TfrmCadCTRC::btnGerarXmlClick()
{
    if (!Message::confirm("Deseja realmente gerar o XML novamente?\r\n"
                          "Os protocolos de transmissão e cancelamento do XML serão perdidos.",
                          Message::Answer::No))
        return Message::warning("Não gerado");
    if (Message::goesBack("Deseja cancelar?")) return;
    ComOGravado([this](qint64 ctrc, qint64 filial) {
        if (temArquivoAutorizado(DMCTE(), ctrc, filial))
            return Message::warning("O XML autorizado deste CT-e está guardado, e a empresa tem de conservá-lo.\r\n"
                                    "Ele não pode ser gerado de novo. Para corrigir os dados, use a carta de "
                                    "correção,\r\nque é gerada quando o CTRC é editado e salvo.");
        DMCTE().CTe_ApagarXml(TbPrincipal.string("CHAVE_ACESSO"));
        if (DMCTE().CTe_GerarXml(ctrc, filial)) DMCTE().CTe_ValidarXml();
    });
}

// ---- Paper ----------------------------------------------------------------------------------------------------------

void TfrmCadCTRC::btnImprimirClick()
{
    ComOGravado([this](qint64 ctrc, qint64 filial) {
        const QString modelo = Dados->tbParametro_CTRC.string("MODELO_IMPRESSAO_CTRC");
        if (TbPrincipal.flag("CANCELADO")) return Message::warning("Este CT-e está cancelado");
        if (TbPrincipal.isNull("DATA_EMISSAO") && TbPrincipal.isNull("COD_CLIENTE_ORIGEM"))
            return avisaSoRecebido("imprimir"); // it would be issued with that, and empty
        if (modelo.isEmpty())
            return Message::warning("Não foi definido o modelo de impressão dos CTRCs nos parâmetros do sistema.");
        if (!TbPrincipal.isNull("DATA_IMPRESSAO")
            && !Message::confirm("Este CT-e já foi impresso.\r\nDeseja continuar?"))
            return;
        const bool complemento = !TbPrincipal.string("CHAVE_ACESSO_CTE_COMPLEMENTADO").isEmpty()
                                 && Message::confirm("Este CT-e tem complemento.\r\nDeseja imprimir?\r\n\r\n"
                                                     "Sim: imprime o CT-e que ele complementa.\r\nNão: imprime este.",
                                                     Message::Answer::No); // the complement itself was asked for
        const bool semData = TbPrincipal.isNull("DATA_EMISSAO");
        const QDate emissao = semData ? Clock::today() : TbPrincipal.date("DATA_EMISSAO");
        if (semData)
            Dados->script.execute("update CTRC set DATA_EMISSAO = :hoje where CODIGO = :ctrc and COD_FILIAL = :filial",
                                  {{"hoje", emissao}, {"ctrc", ctrc}, {"filial", filial}});

        if (const auto preImpresso = PreImpressoConfigurado()) preImpresso(ctrc, filial, emissao);
        else if (modelo == u"Impressão CTe") DMCTE().CTe_Imprimir_Individual(ctrc, filial, complemento);
    });
}

// ---- Mail -----------------------------------------------------------------------------------------------------------

QString TfrmCadCTRC::EmailDe(const QString &parte)
{
    if (parte == u"Expedidor" && !Ctrc().FaturaRedespacho())
        return MailMessage::registered(qrRedespacho.string("EMAIL"));
    Query &cliente = parte == u"Remetente"   ? qrClienteOrigem
                     : parte == u"Recebedor" ? qrConsignatario
                     : parte == u"Expedidor" ? qrClienteRedespacho
                                             : qrClienteDestino;
    if (cliente.hasRow()) cliente.refreshRow();
    const QString paraCTe = cliente.string("EMAIL_PARA_CTE").trimmed();
    return MailMessage::registered(paraCTe.isEmpty() ? cliente.string("EMAIL") : paraCTe);
}

bool TfrmCadCTRC::Envia(const QString &enderecos)
{
    if (enderecos.isEmpty()) return Recusa({{}, "Não possui e-mail cadastrado"});
    QString erro;
    DMCTE().CTe_Enviar_Email(enderecos, TbPrincipal.integer("CODIGO"), TbPrincipal.integer("COD_FILIAL"), erro, true);
    return erro.isEmpty();
}

void TfrmCadCTRC::EnviaXmlPara(const QString &parte)
{
    const QString endereco = EmailDe(parte);
    if (Envia(endereco)) Message::information("E-mail enviado para: " + endereco);
}

void TfrmCadCTRC::EnviaXmlPorEmail()
{
    QStringList enderecos;
    QString enviados = "Arquivos enviados para ";
    for (const QString &parte : partesDoEmail) {
        const QString endereco = EmailDe(parte);
        if (!endereco.isEmpty()) {
            enderecos << endereco;
            enviados += "\r " + parte + ": " + endereco;
        } else if (partesDoEmail.indexOf(parte) < 2
                   && !Message::confirm("O " + parte.toLower()
                                        + " não possui e-mail cadastrado.\r\n"
                                          "Ele não receberá o XML.\r\nDeseja continuar?")) {
            return;
        }
    }
    if (Envia(enderecos.join(u';'))) Message::warning(enviados);
}
