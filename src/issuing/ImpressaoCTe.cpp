// The CT-e on paper and by mail, and the labels of its packages.
#include "issuing/DMCTE.h"

#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "app/mail/Email.h"
#include "base/clock.h"
#include "data/memorytable.h"
#include "issuing/Arquivos.h"
#include "issuing/CancelamentoEnviado.h"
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
    left join ESPECIE_MERCADORIA E on E.COD_ESPECIE_MERCADORIA = C.COD_ESPECIE_MERCADORIA
    join ROTA R on R.COD_ROTA = C.COD_ROTA
    join USUARIO U on U.COD_USUARIO = C.COD_USUARIO
    left join NOTAS_FISCAIS_CTRC N on N.COD_CTRC = C.CODIGO and N.COD_FILIAL_CTRC = C.COD_FILIAL
    where C.CODIGO = :ctrc and C.COD_FILIAL = :filial
    order by N.CODIGO + 0)";

constexpr auto textoDoEmail = R"(À empresa responsável

%1

Em anexo, você está recebendo o CTe Eletrônico 
Número %2
Série %3
Emitido por %4


   Remetente: %5
Destinatário: %6


Junto com a mercadoria você receberá também um DACTE (Documento Auxiliar de Conhecimento Eletrônico) )"
                              R"(correspondente a este CTe


A validade e autenticidade deste documento eletrônico pode ser verificada no site nacional do projeto )"
                              R"((www.cte.fazenda.gov.br)
através da chave de acesso: %7


Data e Hora: %8
Geração do CTe: %2
Chave de Identificação: %7


-----------------------------------------------------------------
|                                                               |
|                                                               |
|  Por favor não responda este email                            |
|  Em caso de dúvidas entre com contato com o setor responsável |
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
    email.assunto = QStringLiteral("CTe eletrônico Nº: %1 - %2").arg(numero, emitente);
    email.corpo = QString(textoDoEmail)
                      .arg(mensagem, numero, SerieDoCTe(ctrc.texto("CTRC_SERIE")), emitente, parte("REM"),
                           parte("DEST"), ctrc.texto("CTRC_CHAVE_ACESSO"), Impresso::dataHora(Clock::now()));
    return email;
}

constexpr auto recupereOAutorizado =
    "O CT-e foi autorizado em outro computador, e o arquivo que está neste é anterior.\n"
    "Use \"Transmitir\" no CTRC para recuperar o autorizado.";

// What the authorised document doesn't say of itself.
QString AvisoDoEmail(bool cancelado, const QString &anuladoPor, bool corrigido)
{
    if (cancelado) return "ATENÇÃO: este CT-e foi CANCELADO.\n\n";
    if (!anuladoPor.isEmpty())
        return "ATENÇÃO: este CT-e foi anulado ou substituído pelo CT-e Nº " + anuladoPor + ".\n\n";
    return corrigido ? "ATENÇÃO: este CT-e foi corrigido. Ele vale com a carta de correção em anexo.\n\n" : "";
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
    if (!complemento && CancelamentoEnviado(cod_ctrc, cod_filial).espera()) { // it may be worth nothing by now
        Message::warning(CancelamentoEnviado::aviso(QString::number(cod_ctrc)));
        return false;
    }
    if (CarregarXml(cod_ctrc, cod_filial, complemento)) {
        if (ImpressaoCte.Cancelada || !Superado(Cte.Conhecimentos[0])) return true;
        Message::warning(recupereOAutorizado);
        return false;
    }
    const QString chave = ChaveDoCTe(LeCTRC(cod_ctrc, cod_filial), complemento);
    if (chave.isEmpty() && LeParametrosCTRC().texto("TIPO_EMISSAO") == u"teFSDA") {
        Message::warning("Este CTe ainda não foi transmitido.\nPara imprimi-lo em contingência, use antes "
                         "\"Transmitir\", mesmo sem internet.");
        return false;
    }
    const QString escolhido = EscolheArquivo("CTe", chave, Arquivos::PastaGerados(),
                                             ", ou cancele\ne use \"Transmitir\" no CTRC para recuperá-lo");
    if (!CarregaOPrimeiro(Cte.Conhecimentos, {escolhido})) return false;
    if (const QString dele = Cte.Conhecimentos[0].NumID(); dele != chave)
        throw EBrCTeException(QStringLiteral("Este arquivo é o de outro CT-e:\n%1\nO do CTRC %2 é\n%3")
                                  .arg(dele).arg(cod_ctrc).arg(chave));
    CTe_LerDesfecho(chave);
    return true;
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

// Of a CT-e that isn't authorised only security paper counts; any other says itself that it is worth nothing.
void TDMCTE::CTe_MarcarImpresso(qint64 cod_ctrc, qint64 cod_filial)
{
    const cte::Conhecimento &documento = Cte.Conhecimentos[0];
    if (!documento.Confirmado() && documento.CTe.ide.tpEmis != TdfeTipoEmissao::teFSDA) return;
    try {
        LinhaDoDocumento::DoCTe(cod_ctrc, cod_filial)
            .altera({{"DATA_IMPRESSAO", Clock::today()}, {"HORA_IMPRESSAO", Clock::now().time()}});
    } catch (const DatabaseError &erro) { // a colleague is correcting it; the paper is out all the same
        if (!erro.isLocked() || !documento.Confirmado()) throw;
    }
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
    notas.select(consultaDaEtiqueta).parameter("ctrc", cod_ctrc).parameter("filial", cod_filial)
        .parameter("aqui", FilialDoUsuario()).open(); // where the goods are, whichever branch has the bill
    MemoryTable volumes; // each with the nota to which it belongs, which may not tell how many it has
    volumes.copyStructure(notas);
    for (bool mais = notas.first(); mais; mais = notas.next())
        for (qint64 falta = std::max<qint64>(notas.integer("VOLUMES"), 1); falta > 0; --falta)
            volumes.append(notas.values());
    Report relatorio("etiqueta_mercadoria");
    Document etiquetas = TDadosRelatorio::Prepara(relatorio.data(volumes));
    if (etiquetas.isEmpty())
        return Message::information("O CTRC não tem etiqueta: falta-lhe a rota ou o usuário");
    etiquetas.printer = Dados->IB_Frelvano.value("select I.NOME from PARAMETROS_CTRC P join IMPRESSORAS I "
                                                 "on I.COD_IMPRESSORA = P.COD_IMPRESSORA_RECEBIMENTO").toString();
    TDadosRelatorio::Mostra(std::move(etiquetas), false);
}

// ---- Mail ----------------------------------------------------------------------------------------------------------

bool TDMCTE::ContaDeEmailCompleta()
{
    const Linha parametros = LeParametrosCTRC();
    for (const char *parte : {"SMTP", "PORTA", "USUARIO", "SENHA", "EMAIL"}) {
        if (!parametros.texto(QStringLiteral("EMAIL_CTE_") + parte).trimmed().isEmpty()) continue;
        Message::warning("Não é possivel Enviar E-mails\nFalta informar as configurações SMTP da conta\n"
                         "nas configurações do CTRC");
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
    const auto evento = [this] { return Arquivos::EventoDoCTe(m_eventoDoCTe, m_compartilhada); };
    Erro.clear();
    if (destinatarios.isEmpty()) Erro = "Sem Informação de Email";
    else if (!CarregarXml(cod_ctrc, cod_filial)) // nor is there one before it was sent
        recusa(ChaveDoCTe(LeCTRC(cod_ctrc, cod_filial), false).isEmpty()
                   ? "O CT-e não foi autorizado"
                   : "O arquivo xml do CTe não foi encontrado (recupere-o com \"Verificar\", em Transporte, CTRC, "
                     "Ações em Lote)"); // there also many at once, and cancelled ones
    else if (!ImpressaoCte.Cancelada && !Cte.Conhecimentos[0].Confirmado())
        recusa(Superado(Cte.Conhecimentos[0]) ? recupereOAutorizado : "O CT-e não foi autorizado");
    else if (CancelamentoEnviado(cod_ctrc, cod_filial).espera())
        recusa("O cancelamento do CT-e ficou sem resposta da SEFAZ: use \"Verificar\" no CTRC");
    else if (!m_eventoDoCTe.isEmpty() && evento().isEmpty())
        recusa(QStringLiteral("O XML %1 do CT-e não está neste computador: use \"Verificar\" no CTRC")
                   .arg(ImpressaoCte.Cancelada ? "do cancelamento" : "da carta de correção"));
    else if (!ContaDeEmailCompleta()) Erro = "Falta informar as configurações SMTP da conta";
    if (!Erro.isEmpty()) return;

    const Linha parametros = LeParametrosCTRC(), ctrc = LeCTRC(cod_ctrc, cod_filial);
    cte::Conhecimento &documento = Cte.Conhecimentos[0];
    const auto comoEstava = qScopeGuard([this, pasta = ImpressaoCte.PathPDF()] { ImpressaoCte.setPathPDF(pasta); });
    ImpressaoCte.setPathPDF(Arquivos::PastaTransmitidos(documento.NumID()));
    Cte.MAIL = TBrMail{ContaDoCTe(parametros, ctrc.texto("TRANS_NOME"))};
    TEmailDFe email = EmailDoCTe(ctrc, parametros.texto("EMAIL_CTE_MENSAGEM"), destinatarios);
    if (ImpressaoCte.Cancelada) email.assunto += " - CANCELADO";
    email.corpo.prepend(AvisoDoEmail(ImpressaoCte.Cancelada, ImpressaoCte.AnuladoPor, !m_eventoDoCTe.isEmpty()));
    if (const QString arquivo = evento(); !arquivo.isEmpty())
        email.anexos.push_back({QFileInfo(arquivo).fileName(), TextoDoArquivo(arquivo).toUtf8()});
    documento.EnviarEmail(email, true);
}
