#include "issuing/Comum.h"

#include "app/DataModulo.h"
#include "app/MesAberto.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "cte/conhecimentos.h"
#include "cte/evento.h"
#include "dfe/auxiliar.h"
#include "dfe/chave.h"
#include "issuing/Arquivos.h"

#include <QDir>

namespace {

constexpr int emProcessamento = 105;
constexpr auto semResposta = "Erro ao obter resposta do webservice.";

// A document stays in the environment that authorised it, or may have done so unheard. Whoever tries something out must
// not touch a real one.
void RecusaOReal(TEmissorDFe &componente, const QString &chave, TdfeTipoAmbiente dele)
{
    using enum TdfeTipoAmbiente;
    if (componente.Configuracoes.WebServices.Ambiente == taHomologacao
        && (dele == taProducao || !TEnvioSemResposta::doNumero(componente, taProducao, chave).empty()))
        throw EBrDFeException(
            QStringLiteral("Este %1 foi transmitido em produção, e o sistema está em homologação.\n"
                           "Mude antes o ambiente, em Parâmetros.").arg(componente.Familia().sigla));
}

void RecusaOReal(TEmissorDFe &componente)
{
    for (const TDocumentoEmitido *documento : componente.Documentos())
        RecusaOReal(componente, documento->NumID(), documento->identificacao().tpAmb);
}

// Nothing has gone out under the key since.
bool FoiRejeitado(const QString &chave)
{
    const QString tabela = ModeloDaChave(chave) == u"58" ? "MANIFESTO" : "CTRC";
    const QString sql = "select first 1 RECUSA_SEFAZ from " + tabela + " where CHAVE_ACESSO = :chave "
                        "and RECUSA_SEFAZ = 'R' and coalesce(PROTOCOLO_TRANSMISSAO, '') = ''";
    return bool(LeLinha(sql, {{"chave", chave}}));
}

QString ArquivoAutorizado(const QString &chave)
{
    return ModeloDaChave(chave) == u"58" ? Arquivos::MDFe(Arquivos::PastaMDFeTransmitidos(), chave)
                                         : Arquivos::CTe(Arquivos::PastaTransmitidos(chave), chave);
}

// A clock that shows the right hour may still be in the time zone of another place.
QString HoraDaqui()
{
    const QDateTime agora = Clock::now();
    return agora.toString("'para ele são 'HH:mm' de 'dd/MM/yyyy' aqui, e '")
           + EmBrasilia(agora).toString("HH:mm' em Brasília.'");
}

// What travels on security paper is sent however late.
bool Esquecida(TEmissorDFe &componente, const QString &chave)
{
    const int status = componente.Servicos().Consulta.cStat;
    return cStatRejeitado(status) && !cStatNaoConsta(status) && !EmitidoEm(TdfeTipoEmissao::teFSDA, chave)
           && MesDaChave(chave) < PrimeiroDiaConsultavel();
}

const QString comOutroTexto = "O %1 %2 já está na SEFAZ, mas o seu arquivo não pode ser refeito aqui: ele ou algum "
                              "cadastro, como o da filial, foi corrigido desde então.\n",
              antigoDemais = "A SEFAZ não informa mais sobre o %1 %2, que é antigo demais.\n",
              aindaNaoDisse = "A SEFAZ ainda não disse se autorizou o %1 %2.\n"
                              "Transmita-o de novo daqui a pouco: ele não é autorizado duas vezes.";

QString BaixeDoPortal(const QString &chave)
{
    return "Baixe-o do portal do %1, com o certificado da filial, salve-o como\n" + ArquivoAutorizado(chave)
           + "\ne use \"Transmitir\".";
}

QString RemedioDoEsquecido(const QString &chave)
{
    return antigoDemais + "Inutilize o número dele em Transporte, CTRC, Inutilizar Numeração, e depois exclua o CTRC.\n"
                          "Se ela disser que o número já foi usado, ele está autorizado.\n" + BaixeDoPortal(chave);
}

// What the authority has said of the document, or else of its sending.
int resposta(TEmissorDFe &componente)
{
    const int status = componente.Documentos().front()->cStat();
    return status > 0 ? status : componente.Servicos().Enviar.cStat;
}

bool SemInternet(TEmissorDFe &componente)
{
    constexpr int servidorNaoAchado = 12007;
    return componente.SSL.InternalErrorCode() == servidorNaoAchado;
}

// Who has never met a silent authority doesn't know that his lorries needn't wait for it. Empty when it isn't away.
QString OutroCaminho(TEmissorDFe &componente)
{
    const QString chave = componente.Documentos().front()->NumID();
    const int status = resposta(componente), erro = componente.SSL.InternalErrorCode();
    constexpr int servidorRecusado = 12045; // then this computer trusts no other one either
    const bool calada = erro == 0 ? componente.SSL.HTTPResultCode() >= 500 : erro != servidorRecusado,
               parada = status == 0 ? calada : status == cStatParado || status == cStatParadoSemPrevisao;
    if (!parada || componente.Desistiu() || !EmitidoEm(TdfeTipoEmissao::teNormal, chave)) return {};
    const QString caminho = "\nSe ela demorar a voltar, escolha o Tipo de emissão %1,\ne transmita de novo: %2";
    // Who stands in takes normal ones only, and no goods wait for the others.
    const auto *conhecimento = dynamic_cast<const cte::Conhecimento *>(componente.Documentos().front());
    if (conhecimento && conhecimento->CTe.ide.tpCTe != cte::TcteTipoCTe::tcNormal) return {};
    if (ModeloDaChave(chave) == u"58")
        return caminho.arg("Contingência em Parâmetros, Manifesto", "a carga segue com o DAMDFE.");
    if (SemInternet(componente))
        return caminho.arg("FSDA em Parâmetros, CTRC, CT-e", "a carga segue com o DACTE em papel de segurança.");
    return caminho.arg(cte::OrgaoDaContingencia(UFDaChave(chave)) == 43 ? "SVC-RS em Parâmetros, CTRC, CT-e"
                                                                        : "SVC-SP em Parâmetros, CTRC, CT-e",
                       "outra SEFAZ atende no lugar dela.");
}

// Of the document (%1 %2) that wasn't authorised, in the clerk's words. Empty where those of the authority are enough.
QString OQueFazer(TEmissorDFe &componente, const QString &numeroPerdido)
{
    const TDocumentoEmitido &documento = *componente.Documentos().front();
    const QString chave = documento.NumID();
    const bool semResposta = !documento.EnviosSemResposta().empty();
    using enum TdfeTipoEmissao;
    switch (documento.cStat()) {
    case 204:
        if (!semResposta) return comOutroTexto + BaixeDoPortal(chave); // the same text gets its protocol
        break;
    case 206: return "O número %2 foi inutilizado na SEFAZ, e nenhum %1 pode mais usá-lo.\n\n" + numeroPerdido;
    case 212:
        return "O relógio deste computador está adiantado, ou no fuso horário errado: " + HoraDaqui()
               + "\nAcerte-o, e transmita o %1 %2 daqui a alguns minutos.";
    case 539:
        if (EmitidoEm(teContingencia, chave) || EmitidoEm(teFSDA, chave))
            return "A SEFAZ já tinha recebido o %1 %2 antes da contingência, com outra chave, e a resposta se perdeu.\n"
                   "Transmita-o no computador que o enviou primeiro, e imprima-o de novo.";
        return "A SEFAZ já tem outro %1 com o número %2, que não está neste banco de dados:\n"
               "outro programa o emitiu, ou este banco foi restaurado de uma cópia de segurança.\n"
               "Se outro computador trabalha com uma cópia dele, parem: todos precisam do mesmo, em um servidor.\n\n"
               + numeroPerdido;
    case 746:
        if (ModeloDaChave(chave) != u"57") break; // in the MDF-e it is another rule's
        return "Quem paga o %1 %2 é uma transportadora, que também emite CT-es.\n"
               "Escolha o Tipo do Serviço (redespacho ou subcontratação), na página CTe, e informe o CT-e dela em Doc "
               "Anteriores.";
    }
    const TdfeTipoEmissao emissao = componente.Configuracoes.Geral.FormaEmissao;
    if (componente.Servicos().Enviar.cStat == cStatParadoSemPrevisao && (emissao == teSVCRS || emissao == teSVCSP))
        return "A SEFAZ que atende em contingência não recebe o %1 %2.\n"
               "Se a do estado já voltou, escolha o Tipo de emissão Normal em Parâmetros, CTRC, CT-e, e transmita-o.";
    const QString caminho = OutroCaminho(componente);
    // One that it refuses now is to be corrected, whatever became of an earlier sending: that is asked for again.
    if (semResposta && !documento.Definitivo() && !cStatRejeitado(documento.cStat()))
        return ModeloDaChave(chave) == u"57" && Esquecida(componente, chave) ? RemedioDoEsquecido(chave)
                                                                             : aindaNaoDisse + caminho;
    if (SemInternet(componente)) return "Este computador está sem internet, e a SEFAZ não recebeu o %1 %2." + caminho;
    return caminho.isEmpty() ? caminho : "A SEFAZ não recebeu o %1 %2." + caminho;
}

} // namespace

QVariantList Origem(const Linha &registro, const std::vector<std::vector<Linha>> &detalhes)
{
    QVariantList linhas{registro.valores};
    for (const std::vector<Linha> &detalhe : detalhes)
        for (const Linha &linha : detalhe) linhas << linha.valores;
    return linhas;
}

Envio ResultadoDoEnvio(TEmissorDFe &componente)
{
    const TDocumentoEmitido &documento = *componente.Documentos().front();
    const bool semResposta =
        std::ranges::count(documento.EnviosSemResposta(), documento.NumID(), &TEnvioSemResposta::chave) > 0;
    if (documento.Definitivo() || semResposta) return Envio::EmDuvida;
    if (!componente.Servicos().Enviar.PodeTerChegado()) return Envio::Nada;
    const int status = resposta(componente);
    return cStatRejeitado(status) ? Envio::Rejeitado : cStatSemEfeito(status) ? Envio::Nada : Envio::EmDuvida;
}

void BuscaAutorizacao(TEmissorDFe &componente, bool autorizado)
{
    TDocumentoEmitido &documento = *componente.Documentos().front();
    if (documento.Definitivo() || !documento.EnviosSemResposta().empty()) return; // those are asked for anyway
    const QString chave = documento.NumID();
    const Paradeiro paradeiro = ProcuraChave(componente, chave);
    const TDFeConsulta &consulta = componente.Servicos().Consulta;
    const bool confirmado = paradeiro.recebida && cStatConfirmado(consulta.cStat);
    if (confirmado
        && documento.ReceberProtocolo(consulta.Retorno.protDFe, consulta.Retorno.XMLprotDFe, consulta.VersaoServico()))
        return;
    if (!confirmado && (!autorizado || paradeiro.duvida.isEmpty())) return;
    const QString motivo = confirmado            ? comOutroTexto + BaixeDoPortal(chave)
                           : paradeiro.esquecida ? antigoDemais + BaixeDoPortal(chave)
                                                 : aindaNaoDisse + "\n\n" + paradeiro.duvida;
    throw EBrDFeException(motivo.arg(componente.Familia().sigla).arg(documento.identificacao().numero));
}

bool EnviaDocumento(TEmissorDFe &componente, const char *remedio)
try {
    RecusaOReal(componente);
    const TDocumentoEmitido &este = *componente.Documentos().front();
    if (este.Definitivo() && este.identificacao().tpAmb != componente.Configuracoes.WebServices.Ambiente)
        throw EBrDFeException(QStringLiteral("Este %1 foi autorizado em homologação, e não tem valor fiscal.\n"
                                             "Cancele-o, e emita outro.").arg(componente.Familia().sigla));
    return componente.Enviar(1, false);
} catch (const EBrDFeException &erro) {
    const QString oQueFazer = OQueFazer(componente, QString::fromUtf8(remedio));
    if (oQueFazer.isEmpty()) throw;
    const TDocumentoEmitido &documento = *componente.Documentos().front();
    throw EBrDFeException(oQueFazer.arg(componente.Familia().sigla).arg(documento.identificacao().numero) + "\n\n"
                          + erro.message());
}

bool DefineAmbiente(TBrDFe &componente, const QString &ambiente)
{
    using enum TdfeTipoAmbiente;
    if (ambiente != u"Homologação" && ambiente != u"Produção") return false;
    componente.Configuracoes.WebServices.Ambiente = ambiente == u"Produção" ? taProducao : taHomologacao;
    return true;
}

TdfeTipoEmissao FormaDeEmissao(const QString &configurada, const QString &uf)
{
    static const QStringList nomes{"teNormal", "teContingencia", "teSCAN",  "teDPEC",   "teFSDA",
                                   "teSVCAN",  "teSVCRS",        "teSVCSP", "teOffLine"};
    using enum TdfeTipoEmissao;
    const auto forma = TdfeTipoEmissao(std::max<qsizetype>(nomes.indexOf(configurada), 0));
    const TdfeTipoEmissao daqui = cte::OrgaoDaContingencia(CodigoUFDeSigla(uf)) == 43 ? teSVCRS : teSVCSP;
    return (forma == teSVCRS || forma == teSVCSP) && forma != daqui ? teNormal : forma;
}

QString FaltaCertificado(TBrDFe &componente)
{
    const QString serie = componente.Configuracoes.Certificados.NumeroSerie;
    const QString remedio = "\nNo cadastro de filiais, escolha o arquivo do certificado (.pfx).";
    if (serie.isEmpty()) return "A filial não tem certificado digital." + remedio;
    if (!QFile::exists(Paths::real("Certificados/" + Paths::fileName(serie) + ".pfx")))
        return "O certificado digital " + serie + " não está neste computador." + remedio;
    const TDadosCertificado dele = componente.SSL.DadosCertificado();
    if (dele.DataVenc < Clock::now())
        return "O certificado digital venceu em " + DataParaTexto(dele.DataVenc.date()) + '.' + remedio;
    const bool daEmpresa = dele.CNPJ.isEmpty() || dele.CNPJ.left(8) == Dados->qrFilial.string("CNPJ").left(8);
    if (daEmpresa) return {};
    return "O certificado digital é de " + dele.RazaoSocial + ", e não desta empresa." + remedio;
}

void UsaCertificado(TBrDFe &componente, const Linha &filial)
{
    componente.Configuracoes.Certificados.NumeroSerie =
        filial.texto("CERTIFICADO_DIGITAL").remove(u' ').toUpper(); // as other programs show it: "4a 03 1f"
}

void ExigeCertificado(TBrDFe &componente, const Linha &filial)
{
    UsaCertificado(componente, filial); // it may have been renewed since the window was opened
    if (const QString falta = FaltaCertificado(componente); !falta.isEmpty()) throw EBrDFeException(falta);
}

void ExigeSchemas(TBrDFe &componente)
{
    // The portal shows the package of the latest version first.
    const QString pasta = componente.Configuracoes.Arquivos.PathSchemas();
    const QString versao = VersaoParaTexto(componente.VersaoConfigurada());
    if (QDir(pasta).entryList({"*_v" + versao + ".xsd"}, QDir::Files).isEmpty())
        throw EBrDFeException(QStringLiteral("Faltam os schemas do %1, da versão %2.\n"
                                             "Baixe do portal da SEFAZ o pacote dessa versão e ponha os arquivos .xsd "
                                             "na pasta\n%3").arg(componente.Familia().sigla, versao, pasta));
}

QString EscolheArquivo(const QString &sigla, const QString &chave, const QString &pasta, const QString &outroJeito)
{
    if (chave.isEmpty()) {
        Message::warning(QStringLiteral("Este %1 ainda não foi transmitido").arg(sigla));
        return {};
    }
    Message::warning(QStringLiteral("Atenção\n\nO arquivo XML com as informações do %1 não foi encontrado na pasta \n"
                                    "do sistema\n\nSelecione o arquivo manualmente").arg(sigla) + outroJeito);
    return FileDialog::open("Selecione o " + sigla, pasta,
                            QStringLiteral("Arquivos %1 (*-%2.xml);;Arquivos XML (*.xml);;Todos os Arquivos (*)")
                                .arg(sigla, sigla.toLower()));
}

bool ConsultaAutorizacao(TEmissorDFe &componente, const QString &sigla)
{
    ExigeCertificado(componente);
    componente.Consultar({}, true);
    const TDFeConsulta &consulta = componente.Servicos().Consulta;
    // It can't tell now: that is no "never sent".
    if (!cStatDefinitivo(consulta.cStat) && !cStatNaoConsta(consulta.cStat))
        throw EBrDFeException(consulta.xMotivo.isEmpty() ? semResposta : consulta.xMotivo);
    if (consulta.Protocolo.trimmed().isEmpty()) {
        Message::warning(
            QStringLiteral("Nº do protocolo não foi encontrado\nTalvez este %1 ainda não tenha sido transmitido")
                .arg(sigla));
        return false;
    }
    return componente.Documentos().front()->Definitivo(); // the component has told of another content
}

bool Superado(const TDocumentoEmitido &documento)
{
    return !documento.Definitivo() &&
           LeLinha("select 1 from CTRC where CHAVE_ACESSO = :chave and PROTOCOLO_TRANSMISSAO > ''",
                   {{"chave", documento.NumID()}});
}

Paradeiro ProcuraChave(TEmissorDFe &componente, const QString &chave)
try {
    if (FoiRejeitado(chave)) return {};
    const TBrDFe::Operacao operacao(componente);
    ExigeCertificado(componente);
    const TdfeTipoAmbiente ambiente = componente.Configuracoes.WebServices.Ambiente;
    RecusaOReal(componente, chave, ambiente);
    TDFeRecibo &recibo = componente.Servicos().Recibo;
    for (const TEnvioSemResposta &envio : TEnvioSemResposta::doNumero(componente, ambiente, chave))
        if (envio.chave() == chave && !envio.recibo().isEmpty() && !recibo.Perguntar(envio)
            && recibo.cStat == emProcessamento)
            return {.duvida = recibo.xMotivo};
    TDFeConsulta &consulta = componente.Servicos().Consulta;
    if (consulta.Perguntar(chave, TEmissorDFe::EmissaoDe(chave))) return {.recebida = true};
    if (cStatNaoConsta(consulta.cStat)) return {};
    return {.duvida = consulta.xMotivo.isEmpty() ? semResposta : consulta.xMotivo,
            .esquecida = Esquecida(componente, chave)};
} catch (const EBrDFeException &erro) {
    return {.duvida = erro.message()};
}

bool TalvezRecebido(TEmissorDFe &componente, const TDocumentoEmitido &documento, const LinhaDoDocumento &linha)
{
    QSet<QString> chaves;
    if (linha.podeTerSaido()) chaves << documento.NumID();
    for (const TEnvioSemResposta &envio : documento.EnviosSemResposta()) chaves << envio.chave();
    return std::ranges::any_of(chaves, [&](const QString &chave) {
        const Paradeiro paradeiro = ProcuraChave(componente, chave);
        return paradeiro.recebida || !paradeiro.duvida.isEmpty();
    });
}

Paradeiro ProcuraEnvios(TEmissorDFe &componente, const QString &chave)
{
    if (!Arquivos::EhChave(chave)) return {};
    Paradeiro paradeiro = ProcuraChave(componente, chave);
    for (const TEnvioSemResposta &envio :
         TEnvioSemResposta::doNumero(componente, componente.Configuracoes.WebServices.Ambiente, chave))
        if (envio.chave() != chave && !paradeiro.recebida && paradeiro.duvida.isEmpty())
            paradeiro = ProcuraChave(componente, envio.chave());
    return paradeiro;
}

bool PodeAlterar(TEmissorDFe &componente, const QString &chave, const QString &sigla, const QString &registro)
{
    Paradeiro paradeiro = ProcuraEnvios(componente, chave);
    const bool viagemAntiga = paradeiro.esquecida && ModeloDaChave(chave) == u"58"; // nobody travels with it any more
    if (FoiRejeitado(chave) || viagemAntiga)
        paradeiro.duvida.clear(); // what is wrong with it doesn't wait for that one
    const QString numero = QString::number(NumeroDaChave(chave)), qual = registro + ' ' + numero;
    if (paradeiro.recebida)
        Message::warning(QStringLiteral("A SEFAZ já recebeu o %1 do %2, mas a resposta não chegou.\n"
                                        "Use \"Transmitir\" para buscá-la.").arg(sigla, qual));
    else if (!paradeiro.duvida.isEmpty() && paradeiro.esquecida)
        Message::warning(RemedioDoEsquecido(chave).arg(sigla, numero));
    else if (!paradeiro.duvida.isEmpty())
        Message::warning(QStringLiteral("O %1 do %2 pode já estar autorizado, e a SEFAZ não pôde confirmar.\n"
                                        "Até lá o %2 não pode ser alterado nem excluído.\n\n%3")
                             .arg(sigla, qual, paradeiro.duvida));
    return !paradeiro.recebida && paradeiro.duvida.isEmpty();
}

QDate PrimeiroDiaConsultavel() { return PrimeiroDoMes(Clock::today()).addMonths(-5); }

bool EmitidoEm(TdfeTipoEmissao emissao, const QString &chave)
{
    return Arquivos::EhChave(chave) && TEmissorDFe::EmissaoDe(chave) == emissao;
}

QString SegueNoPapel(TEmissorDFe &componente, const QString &registro)
{
    if (cStatRejeitado(resposta(componente))) return {};
    return QStringLiteral("\n\nEm contingência a mercadoria pode seguir com o %1: use \"Imprimir\".\n"
                          "Transmita o %2 assim que a SEFAZ voltar.")
        .arg(componente.Familia().impresso, registro);
}

bool DispensaPapel(const TFamiliaDFe &familia, const QString &registro)
{
    return Message::confirm(
        QStringLiteral("O %1 deste %2 já foi impresso, e o %3 ainda não foi autorizado.\r\n"
                       "Se a mercadoria viaja com ele, transmita o %2 antes de alterá-lo.\r\n"
                       "Se a SEFAZ o recusou, corrija-o, transmita-o e imprima o %1 de novo.\r\n\r\n"
                       "Deseja alterar o %2?")
            .arg(familia.impresso, registro, familia.sigla),
        Message::Answer::No);
}

QString RecusaDaJustificativa(const QString &texto)
{
    const qsizetype tamanho = DecodificarTextoXML(LimparTextoParaXML(true, texto.simplified())).size(); // as sent
    if (tamanho >= 15 && tamanho <= 255) return {};
    return QStringLiteral("A justificativa deve ter de 15 a 255 caracteres; esta tem %1").arg(tamanho);
}

QString JustificativaAceita(const QString &texto)
{
    if (const QString recusa = RecusaDaJustificativa(texto); !recusa.isEmpty()) throw EBrDFeException(recusa);
    return texto.simplified();
}

void EnviaEvento(TEmissorDFe &componente, qint64 lote)
try {
    RecusaOReal(componente);
    ExigeCertificado(componente);
    ExigeSchemas(componente);
    if (!componente.EnviarEvento(lote)) throw EBrDFeException(componente.Servicos().EnvEvento.xMotivo);
} catch (const EBrDFeException &erro) {
    const TDFeEnvEvento &evento = componente.Servicos().EnvEvento;
    constexpr int foraDeHora[] = {615, 634, 635, 637}; // before the issue or the authorisation, or still to come
    if (std::ranges::count(foraDeHora, evento.cStat) > 0)
        throw EBrDFeException("O relógio deste computador está errado, ou no fuso horário errado: " + HoraDaqui()
                              + "\nAcerte-o, e repita o pedido.\n\n" + erro.message());
    if (evento.cStat > 0 || !evento.PodeTerChegado()) throw;
    throw EBrDFeException("A SEFAZ não respondeu, e pode já ter registrado este pedido.\n"
                          "Repita-o daqui a pouco: ele não é registrado duas vezes.\n\n" + erro.message());
}

const TRetEventoDFe *EventoRegistrado(TEmissorDFe &componente, TdfeTpEvento tipo)
{
    for (const TRetEventoDFe &evento : componente.Servicos().Consulta.Retorno.procEventoDFe)
        if (std::ranges::count(evento.retEvento, tipo, &TRetInfEvento::tpEvento) > 0) return &evento;
    return nullptr;
}

bool ArquivaAutorizado(TEmissorDFe &componente, const QString &pasta, const QString &gerado)
{
    TDocumentoEmitido &documento = *componente.Documentos().front();
    if (!documento.XMLOriginal().contains("<prot" + componente.Familia().nome)) return false; // known only as cancelled
    const QString aviso =
        QStringLiteral("O %1 %2 foi autorizado, mas o seu arquivo não foi guardado em\n%3")
            .arg(componente.Familia().sigla, QString::number(documento.identificacao().numero), pasta);
    return componente.SemDesfazer(aviso, [&] {
        QDir().mkpath(pasta);
        if (!documento.GravarXML({}, pasta)) return false;
        QFile::remove(gerado);
        return true;
    });
}
