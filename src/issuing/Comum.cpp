#include "issuing/Comum.h"

#include "app/DataModulo.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "cte/evento.h"
#include "dfe/chave.h"
#include "issuing/Arquivos.h"

#include <QDir>

namespace {

constexpr int emProcessamento = 105;
constexpr auto semResposta = "Erro ao obter resposta do web service.";
const QString talvezRegistrado = "A SEFAZ não respondeu, e pode já ter registrado este pedido.\n"
                                 "Repita-o daqui a pouco: ele não é registrado duas vezes.\n\n";

bool PodeTerRecebido(const TDocumentoEmitido &documento)
{
    return documento.Definitivo()
           || std::ranges::count(documento.EnviosSemResposta(), documento.NumID(), &TEnvioSemResposta::chave) > 0;
}

EBrDFeException arquivoPerdido(const TEmissorDFe &componente, const QString &chave)
{
    return EBrDFeException(
        QStringLiteral("O %1 %2 já foi autorizado com a chave\n%3\ne o seu arquivo não está neste computador.\n"
                       "Baixe-o do portal do %1, com o certificado da filial.")
            .arg(componente.Familia().sigla, QString::number(NumeroDaChave(chave)), chave));
}

} // namespace

QVariantList Origem(const Linha &registro, const std::vector<std::vector<Linha>> &detalhes)
{
    QVariantList linhas{registro.valores};
    for (const std::vector<Linha> &detalhe : detalhes)
        for (const Linha &linha : detalhe) linhas << linha.valores;
    return linhas;
}

bool EnviaDocumento(TEmissorDFe &componente, bool autorizado)
{
    TDocumentoEmitido &documento = *componente.Documentos().front();
    if (autorizado && !documento.Definitivo())
        return ConsultaAutorizacao(componente) ? true : throw arquivoPerdido(componente, documento.NumID());
    try {
        if (!componente.Enviar(1, false)) return false;
    } catch (const EBrDFeException &erro) {
        if (documento.Processado()) return true; // denied
        if (documento.cStat() > 0 || !PodeTerRecebido(documento)) throw;
        throw EBrDFeException(talvezRegistrado + erro.message());
    }
    if (!documento.Processado()) throw EBrDFeException(documento.Msg());
    return true;
}

void LiberaLinha(TEmissorDFe &componente, LinhaDoDocumento &linha, bool noPapel)
{
    const TDocumentoEmitido &documento = *componente.Documentos().front();
    const int status = documento.cStat() > 0 ? documento.cStat() : componente.Servicos().Enviar.cStat;
    if (!noPapel && !PodeTerRecebido(documento)) linha.libera(cStatRejeitado(status));
}

void ExigeChave(TEmissorDFe &componente, const QString &chave)
{
    TDocumentoEmitido &reescrito = *componente.Documentos().front();
    reescrito.GerarXML();
    if (reescrito.NumID() != chave) throw arquivoPerdido(componente, chave);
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
                                             "na pasta\n%3")
                                  .arg(componente.Familia().sigla, versao, pasta));
}

QString EscolheArquivo(const QString &sigla, const QString &chave, const QString &pasta)
{
    if (chave.isEmpty()) {
        Message::warning(QStringLiteral("Este %1 ainda não foi transmitido").arg(sigla));
        return {};
    }
    Message::warning(QStringLiteral("Atenção\n\nO arquivo XML com as informações do %1 não foi encontrado na pasta\n"
                                    "do sistema.\n\nSelecione o arquivo manualmente.")
                         .arg(sigla));
    return FileDialog::open("Selecione o " + sigla, pasta,
                            QStringLiteral("Arquivos %1 (*-%2.xml);;Arquivos XML (*.xml);;Todos os arquivos (*)")
                                .arg(sigla, sigla.toLower().remove(u'-')));
}

bool ConsultaAutorizacao(TEmissorDFe &componente)
{
    ExigeCertificado(componente);
    componente.Consultar({}, true);
    const TDFeConsulta &consulta = componente.Servicos().Consulta;
    // It can't tell now: that is no "never sent".
    if (!cStatDefinitivo(consulta.cStat) && !cStatNaoConsta(consulta.cStat))
        throw EBrDFeException(consulta.xMotivo.isEmpty() ? semResposta : consulta.xMotivo);
    if (consulta.Protocolo.trimmed().isEmpty()) {
        Message::warning(
            QStringLiteral(
                "O número do protocolo não foi encontrado.\nTalvez este %1 ainda não tenha sido transmitido.")
                .arg(componente.Familia().sigla));
        return false;
    }
    return componente.Documentos().front()->Definitivo(); // the component has told of another content
}

Paradeiro ProcuraChave(TEmissorDFe &componente, const QString &chave)
try {
    const TBrDFe::Operacao operacao(componente);
    ExigeCertificado(componente);
    const TdfeTipoAmbiente ambiente = componente.Configuracoes.WebServices.Ambiente;
    TDFeRecibo &recibo = componente.Servicos().Recibo;
    for (const TEnvioSemResposta &envio : TEnvioSemResposta::doNumero(componente, ambiente, chave))
        if (envio.chave() == chave && !envio.recibo().isEmpty() && !recibo.Perguntar(envio)
            && recibo.cStat == emProcessamento)
            return {.duvida = recibo.xMotivo};
    TDFeConsulta &consulta = componente.Servicos().Consulta;
    if (consulta.Perguntar(chave, TEmissorDFe::EmissaoDe(chave))) return {.recebida = true};
    if (cStatNaoConsta(consulta.cStat)) return {};
    return {.duvida = consulta.xMotivo.isEmpty() ? semResposta : consulta.xMotivo};
} catch (const EBrDFeException &erro) {
    return {.duvida = erro.message()};
}

bool EmitidoEm(TdfeTipoEmissao emissao, const QString &chave)
{
    return Arquivos::EhChave(chave) && TEmissorDFe::EmissaoDe(chave) == emissao;
}

bool PodeAlterar(TEmissorDFe &componente, const QString &chave, const QString &sigla, const QString &registro)
{
    if (!Arquivos::EhChave(chave)) return true;
    Paradeiro paradeiro;
    QStringList chaves{chave}; // another authority may have taken it first, under another one
    for (const TEnvioSemResposta &envio :
         TEnvioSemResposta::doNumero(componente, componente.Configuracoes.WebServices.Ambiente, chave))
        if (!chaves.contains(envio.chave())) chaves << envio.chave();
    for (const QString &uma : std::as_const(chaves))
        if (!paradeiro.recebida && paradeiro.duvida.isEmpty()) paradeiro = ProcuraChave(componente, uma);
    if (paradeiro.recebida)
        Message::warning(QStringLiteral("A SEFAZ já recebeu o %1 %2, mas a resposta não chegou.\n"
                                        "Use \"Transmitir\" para buscá-la.")
                             .arg(sigla)
                             .arg(NumeroDaChave(chave)));
    else if (!paradeiro.duvida.isEmpty())
        Message::warning(QStringLiteral("O %1 %2 pode já estar autorizado, e a SEFAZ não pôde confirmar.\n"
                                        "Até lá o %3 não pode ser alterado nem excluído.\n\n%4")
                             .arg(sigla)
                             .arg(NumeroDaChave(chave))
                             .arg(registro, paradeiro.duvida));
    return !paradeiro.recebida && paradeiro.duvida.isEmpty();
}

QString RecusaDaJustificativa(const QString &texto)
{
    const qsizetype tamanho = texto.simplified().size();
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
    ExigeCertificado(componente);
    ExigeSchemas(componente);
    if (!componente.EnviarEvento(lote)) throw EBrDFeException(componente.Servicos().EnvEvento.xMotivo);
} catch (const EBrDFeException &erro) {
    const TDFeEnvEvento &evento = componente.Servicos().EnvEvento;
    if (evento.cStat > 0 || !evento.PodeTerChegado()) throw;
    throw EBrDFeException(talvezRegistrado + erro.message());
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
