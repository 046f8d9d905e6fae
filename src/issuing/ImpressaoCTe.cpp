// The CT-e on paper and by mail, and the labels of its packages.
#include "issuing/DMCTE.h"

#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "app/mail/Email.h"
#include "base/clock.h"
#include "data/memorytable.h"
#include "issuing/Arquivos.h"
#include "issuing/Comum.h"
#include "issuing/Montagem.h"
#include "net/mailmessage.h"
#include "report/preview/dadosrelatorio.h"

#include <QScopeGuard>

namespace {

constexpr auto consultaDaEtiqueta = R"(
    select C.CODIGO, C.DATA_EMISSAO, U.NOME as USUARIO, E.ABREVIATURA as MERCADORIA, R.DESCRICAO,
        (select APELIDO from FILIAL where COD_FILIAL = :aqui) as FILIAL_IMPRESSAO,
        N.NUM_NOTA as NF, N.VOLUMES
    from CTRC C
    join ESPECIE_MERCADORIA E on E.COD_ESPECIE_MERCADORIA = C.COD_ESPECIE_MERCADORIA
    join ROTA R on R.COD_ROTA = C.COD_ROTA
    join USUARIO U on U.COD_USUARIO = C.COD_USUARIO
    left join NOTAS_FISCAIS_CTRC N on N.COD_CTRC = C.CODIGO and N.COD_FILIAL_CTRC = C.COD_FILIAL
    where C.CODIGO = :ctrc and C.COD_FILIAL = :filial
    order by N.CODIGO + 0)";

constexpr auto textoDoEmail = R"(À empresa responsável

%1

Em anexo, você está recebendo o CT-e eletrônico
Número %2
Série %3
Emitido por %4


   Remetente: %5
Destinatário: %6


Junto com a mercadoria você receberá também um DACTE (Documento Auxiliar de Conhecimento Eletrônico) )"
                              R"(correspondente a este CT-e


A validade e a autenticidade deste documento eletrônico podem ser verificadas no site nacional do projeto )"
                              R"((www.cte.fazenda.gov.br)
através da chave de acesso: %7


Data e hora: %8
Geração do CT-e: %2
Chave de identificação: %7


-----------------------------------------------------------------
|                                                               |
|                                                               |
|  Por favor, não responda a este e-mail                        |
|  Em caso de dúvidas, entre em contato com o setor responsável |
|                                                               |
|                                                               |
----------------------------------------------------------------|
)";

TEmailDFe EmailDoCTe(const Linha &ctrc, const QString &mensagem, QStringList destinatarios)
{
    const QString numero = ctrc.texto("CTRC_CODIGO");
    const QString emitente = ctrc.texto("TRANS_NOME") + " Filial " + ctrc.texto("TRANS_FANTASIA");
    const auto parte = [&](const QString &qual) {
        return QString(ctrc.texto(qual + "_CNPJ") + " - " + ctrc.texto(qual + "_NOME"));
    };
    TEmailDFe email;
    email.para = destinatarios.takeFirst();
    email.copias = destinatarios;
    email.assunto = QStringLiteral("CT-e eletrônico Nº: %1 - %2").arg(numero, emitente);
    email.corpo = QString(textoDoEmail)
                      .arg(mensagem, numero, SerieDoCTe(ctrc.texto("CTRC_SERIE")), emitente, parte("REM"),
                           parte("DEST"), ctrc.texto("CTRC_CHAVE_ACESSO"), Impresso::dataHora(Clock::now()));
    return email;
}

TConfiguracao ContaDoCTe(const Linha &parametros, const QString &remetente)
{
    return {.SMTP_Host = parametros.texto("EMAIL_CTE_SMTP"),
            .SMTP_Porta = parametros.numero("EMAIL_CTE_PORTA"),
            .Usuario = parametros.texto("EMAIL_CTE_USUARIO"),
            .Senha = parametros.texto("EMAIL_CTE_SENHA"),
            .Remetente_email = parametros.texto("EMAIL_CTE_EMAIL"),
            .Remetente_Nome = remetente,
            .Usa_SSL = parametros.texto("EMAIL_CTE_CONEXAO_SEGURA") == u"T",
            .Usa_TSL = parametros.texto("EMAIL_CTE_AUTENTICACAO_SEGURA") == u"T"};
}

} // namespace

// ---- Paper ---------------------------------------------------------------------------------------------------------

bool TDMCTE::CTe_CarregarOuEscolher(qint64 cod_ctrc, qint64 cod_filial, bool complemento)
{
    return CarregarXml(cod_ctrc, cod_filial, complemento)
           || CarregaEscolhido(Cte.Conhecimentos, "CT-e", ChaveDoCTe(LeCTRC(cod_ctrc, cod_filial), complemento),
                               Arquivos::PastaGerados());
}

bool TDMCTE::CTe_Imprimir_Individual(qint64 cod_ctrc, qint64 cod_filial, bool complemento)
{
    if (!CTe_CarregarOuEscolher(cod_ctrc, cod_filial, complemento)) return false;
    Cte.Conhecimentos.Imprimir();
    if (!complemento) CTe_MarcarImpresso(cod_ctrc, cod_filial); // that was the other bill's paper
    return true;
}

bool TDMCTE::CTe_Imprimir_PDF(qint64 cod_ctrc, qint64 cod_filial)
{
    if (!CTe_CarregarOuEscolher(cod_ctrc, cod_filial, false)) return false;
    Cte.Conhecimentos.ImprimirPDF();
    CTe_MarcarImpresso(cod_ctrc, cod_filial);
    return true;
}

// A draft isn't marked: the save copies its parties' registers only until it was printed.
void TDMCTE::CTe_MarcarImpresso(qint64 cod_ctrc, qint64 cod_filial)
{
    if (Cte.Conhecimentos[0].Confirmado())
        LinhaDoDocumento::DoCTe(cod_ctrc, cod_filial)
            .altera({{"DATA_IMPRESSAO", Clock::today()}, {"HORA_IMPRESSAO", Clock::now().time()}});
}

void TDMCTE::CTe_ImprimirXML(const QString &Arquivo, const QString &PastaDoPDF)
{
    ImpressaoCte.setPathPDF(PastaDoPDF.isEmpty() ? QString(QFileInfo(Paths::real(Arquivo)).path() + u'/') : PastaDoPDF);
    if (!CarregaOPrimeiro(Cte.Conhecimentos, {Arquivo})) return;
    CTe_LerDesfecho(Cte.Conhecimentos[0].NumID());
    Cte.Conhecimentos.ImprimirPDF();
}

void TDMCTE::CTe_Imprimir_Etiqueta(qint64 cod_ctrc, qint64 cod_filial)
{
    Query notas(Dados->IB_Frelvano);
    notas.select(consultaDaEtiqueta)
        .parameter("ctrc", cod_ctrc)
        .parameter("filial", cod_filial)
        .parameter("aqui", FilialDoUsuario())
        .open();         // where the goods are, whichever branch has the bill
    MemoryTable volumes; // each with the nota to which it belongs, which may not tell how many it has
    volumes.copyStructure(notas);
    for (bool mais = notas.first(); mais; mais = notas.next())
        for (qint64 falta = std::max<qint64>(notas.integer("VOLUMES"), 1); falta > 0; --falta)
            volumes.append(notas.values());
    Report relatorio("etiqueta_mercadoria");
    Document etiquetas = TDadosRelatorio::Prepara(relatorio.data(volumes));
    if (etiquetas.isEmpty()) return Message::information("O CTRC não tem etiqueta: falta-lhe a rota ou o usuário");
    etiquetas.printer = Dados->IB_Frelvano
                            .value("select I.NOME from PARAMETROS_CTRC P join IMPRESSORAS I "
                                   "on I.COD_IMPRESSORA = P.COD_IMPRESSORA_RECEBIMENTO")
                            .toString();
    TDadosRelatorio::Mostra(std::move(etiquetas), false);
}

// ---- Mail ----------------------------------------------------------------------------------------------------------

bool TDMCTE::ContaDeEmailCompleta()
{
    const Linha parametros = LeParametrosCTRC();
    for (const char *parte : {"SMTP", "PORTA", "USUARIO", "SENHA", "EMAIL"}) {
        if (!parametros.texto(QStringLiteral("EMAIL_CTE_") + parte).trimmed().isEmpty()) continue;
        Message::warning("Não é possível enviar e-mails.\nFalta informar as configurações SMTP da conta\n"
                         "nas configurações do CTRC.");
        return false;
    }
    return true;
}

void TDMCTE::CTe_Enviar_Email(const QString &Email_Destinatarios, qint64 cod_ctrc, qint64 cod_filial, QString &Erro,
                              bool Mostra_Msg_Erro)
{
    const QStringList destinatarios = MailMessage::split(Email_Destinatarios);
    const auto recusa = [&](const QString &motivo) {
        Erro = motivo;
        if (Mostra_Msg_Erro) Message::warning(Erro);
    };
    Erro.clear();
    if (destinatarios.isEmpty()) Erro = "Sem informação de e-mail";
    else if (!CarregarXml(cod_ctrc, cod_filial)) recusa("O arquivo XML do CT-e não foi encontrado");
    else if (!Cte.Conhecimentos[0].Confirmado()) recusa("O CT-e não foi autorizado");
    else if (!ContaDeEmailCompleta()) Erro = "Falta informar as configurações SMTP da conta";
    if (!Erro.isEmpty()) return;

    const Linha parametros = LeParametrosCTRC(), ctrc = LeCTRC(cod_ctrc, cod_filial);
    cte::Conhecimento &documento = Cte.Conhecimentos[0];
    const auto comoEstava = qScopeGuard([this, pasta = ImpressaoCte.PathPDF()] { ImpressaoCte.setPathPDF(pasta); });
    ImpressaoCte.setPathPDF(Arquivos::PastaTransmitidos(documento.NumID()));
    Cte.MAIL = TBrMail{ContaDoCTe(parametros, ctrc.texto("TRANS_NOME"))};
    documento.EnviarEmail(EmailDoCTe(ctrc, parametros.texto("EMAIL_CTE_MENSAGEM"), destinatarios), true);
}
