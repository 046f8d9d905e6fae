#include "dfe/componente.h"

#include "base/clock.h"
#include "base/message.h"
#include "base/paths.h"
#include "base/rotinas.h"
#include "dfe/documentoxml.h"

#include <QDir>
#include <QRegularExpression>
#include <QScopeGuard>

namespace {

const TFamiliaDFe &semFamilia()
{
    static const TFamiliaDFe nenhuma;
    return nenhuma;
}

} // namespace

TBrDFe::TBrDFe(const TFamiliaDFe &familia, std::unique_ptr<TConfiguracoes> configuracoes)
    : m_familia(familia), m_configuracoes(std::move(configuracoes)), Configuracoes(*m_configuracoes), SSL(Configuracoes)
{
    if (familia.lerEvento) RegistrarConversorEvento(familia.lerEvento, familia.nome);
}

TBrDFe::TBrDFe() : TBrDFe(semFamilia(), std::make_unique<TConfiguracoes>()) {}

// ---- What it is doing ---------------------------------------------------------------------------------------------

void TBrDFe::SetStatus(TStatusDFe status)
{
    if (std::exchange(m_status, status) != status && OnStatusChange) OnStatusChange(*this);
}

TBrDFe::Operacao::Operacao(TBrDFe &componente) : m_componente(componente)
{
    if (componente.m_operacoes++ == 0) componente.m_desistiu = false;
}

void TBrDFe::Desistir()
{
    m_desistiu = true;
    SSL.Abortar();
}

void TBrDFe::Esperar(const std::function<void()> &demorado)
{
    const Trabalho trabalho = [&](std::stop_token parar) {
        const std::stop_callback aoParar(parar, [this] { Desistir(); });
        try {
            if (!m_desistiu) return demorado();
        } catch (const std::exception &) {
            if (!m_desistiu) throw;
        }
        throw EBrDFeException(QStringLiteral("A espera pela SEFAZ foi interrompida."));
    };
    if (OnEspera) OnEspera(trabalho);
    else trabalho({});
}

void TBrDFe::Pausar(int milissegundos)
{
    constexpr int passo = 50;
    if (milissegundos <= 0) return;
    Esperar([&] {
        for (int falta = milissegundos; falta > 0 && !m_desistiu; falta -= passo) Clock::sleep(std::min(falta, passo));
    });
}

// ---- Services and schemas -----------------------------------------------------------------------------------------

TServicoDFe TBrDFe::LerServicoDeParams(const QString &ModeloDFe, const QString &UF, TdfeTipoAmbiente ambiente,
                                       const QString &NomeServico, double Versao)
{
    if (!m_servicos) m_servicos.emplace(Configuracoes.Arquivos.IniServicos, Configuracoes.WebServices.ResourceName);
    TServicoDFe servico = m_servicos->localizar(ModeloDFe, UF, ambiente, NomeServico, Versao);
    if (const QString schema = NomeSchemaDoServico(NomeServico); !schema.isEmpty()) {
        double versaoDoSchema = Versao;
        LocalizarSchema(schema, versaoDoSchema);
        if (versaoDoSchema > 0) servico.Versao = versaoDoSchema;
    }
    if (servico.Versao <= 0) servico.Versao = Versao;
    return servico;
}

QString TBrDFe::LerURLDeParams(const QString &ModeloDFe, const QString &UF, TdfeTipoAmbiente ambiente,
                               const QString &NomeServico, double Versao)
{
    return LerServicoDeParams(ModeloDFe, UF, ambiente, NomeServico, Versao).URL;
}

double TBrDFe::LerVersaoDeParams(const QString &ModeloDFe, const QString &UF, TdfeTipoAmbiente ambiente,
                                 const QString &NomeServico, double Versao)
{
    return LerServicoDeParams(ModeloDFe, UF, ambiente, NomeServico, Versao).Versao;
}

QString TBrDFe::LocalizarSchema(const QString &NomeSchema, double &Versao)
{
    if (NomeSchema.isEmpty()) return {};
    const QString pasta = Configuracoes.Arquivos.PathSchemas();
    if (pasta != m_pastaDosSchemas || m_schemas.isEmpty()) {
        m_pastaDosSchemas = pasta;
        m_schemas = QDir(pasta).entryList({QStringLiteral("*.xsd")}, QDir::Files, QDir::Name);
    }
    if (m_schemas.isEmpty()) throw EBrDFeException(u"Nenhum arquivo de schema encontrado na pasta:\r\n" + pasta);

    const QString inicio = NomeSchema + u"_v", fim = QStringLiteral(".xsd");
    const QString procurado = (Versao > 0 ? QString(inicio + VersaoParaTexto(Versao)) : NomeSchema) + fim;
    for (const QString &nome : std::as_const(m_schemas))
        if (nome.compare(procurado, Qt::CaseInsensitive) == 0) return pasta + nome;

    double achada = 0;
    QString arquivo;
    for (const QString &nome : std::as_const(m_schemas)) {
        if (!nome.startsWith(inicio)) continue;
        const double esta = TextoParaVersao(QStringView(nome).mid(inicio.size()).chopped(fim.size()));
        if (esta > achada && esta <= Versao) achada = esta, arquivo = pasta + nome;
    }
    Versao = achada;
    return arquivo;
}

QString TBrDFe::ArquivoDoSchema(const QString &NomeSchema, double Versao)
{
    double achada = Versao;
    const QString arquivo = LocalizarSchema(NomeSchema, achada);
    if (!arquivo.isEmpty()) return arquivo;
    return Configuracoes.Arquivos.PathSchemas() + NomeSchema + u"_v" + VersaoParaTexto(Versao) + u".xsd";
}

// ---- Folders and files --------------------------------------------------------------------------------------------

QString TBrDFe::GetPath(const QString &APath, const QString &ALiteral, const QString &CNPJ, const QString &IE,
                        const QDate &Data, const QString &ModeloDescr)
{
    TArquivosConf &conf = Configuracoes.Arquivos;
    if (conf.OrdenacaoPath.empty()) {
        const auto quando = [&](bool escolhida, TTagOrdenacaoPath parte) {
            if (escolhida) conf.OrdenacaoPath.push_back(parte);
        };
        quando(conf.SepararPorCNPJ, TTagOrdenacaoPath::opCNPJ);
        quando(conf.SepararPorIE, TTagOrdenacaoPath::opIE);
        quando(conf.SepararPorModelo, TTagOrdenacaoPath::opModelo);
        quando(conf.SepararPorAno || conf.SepararPorMes(), TTagOrdenacaoPath::opData);
        quando(conf.AdicionarLiteral, TTagOrdenacaoPath::opLiteral);
    }

    QString pasta = APath.trimmed().isEmpty() ? conf.PathSalvar() : Paths::real(APath.trimmed());
    const auto descer = [&pasta](const QString &nome) {
        if (nome.isEmpty()) return;
        if (!pasta.endsWith(u'/')) pasta += u'/';
        pasta += Paths::fileName(nome);
    };
    const QDate dia = Data.isValid() ? Data : Clock::today();
    for (const TTagOrdenacaoPath parte : conf.OrdenacaoPath) {
        switch (parte) {
        case TTagOrdenacaoPath::opCNPJ:
            descer(SoNumeros(SoNumeros(CNPJ).isEmpty() ? SSL.DadosCertificado().CNPJ : CNPJ));
            break;
        case TTagOrdenacaoPath::opIE: descer(SoNumeros(IE)); break;
        case TTagOrdenacaoPath::opModelo: descer(ModeloDescr.isEmpty() ? GetNomeModeloDFe() : ModeloDescr); break;
        case TTagOrdenacaoPath::opData:
            if (conf.SepararPorAno) descer(dia.toString(u"yyyy"));
            if (conf.SepararPorMes()) descer(dia.toString(conf.SepararPorAno ? u"MM" : u"yyyyMM"));
            if (conf.SepararPorDia()) descer(dia.toString(u"dd"));
            break;
        case TTagOrdenacaoPath::opLiteral:
            if (!QDir::cleanPath(pasta).endsWith(ALiteral)) descer(ALiteral);
            break;
        case TTagOrdenacaoPath::opNenhum: break;
        }
    }
    QDir().mkpath(pasta);
    return pasta;
}

QString TBrDFe::pastaDoEvento(const QString &pasta, TdfeTpEvento evento) const
{
    const QString tipo = TpEventoParaDescricao(evento);
    if (!Configuracoes.Arquivos.AdicionarLiteral || tipo.isEmpty()) return pasta;
    const QString propria = (pasta.endsWith(u'/') ? pasta : QString(pasta + u'/')) + tipo;
    QDir().mkpath(propria);
    return propria;
}

QString TBrDFe::GetPathInu(const QString &CNPJ, const QString &IE, const QDate &Data)
{
    return GetPath(Configuracoes.Arquivos.PathInu, QStringLiteral("Inu"), CNPJ, IE, Data);
}

QString TBrDFe::GetPathEvento(TdfeTpEvento evento, const QString &CNPJ, const QString &IE, const QDate &Data)
{
    return pastaDoEvento(GetPath(Configuracoes.Arquivos.PathEvento, QStringLiteral("Evento"), CNPJ, IE, Data), evento);
}

namespace {

QString pastaDeDownload(const TArquivosConf &conf, const QString &nome)
{
    QString pasta = conf.DownloadDFe.PathDownload.isEmpty() ? conf.PathSalvar() : conf.DownloadDFe.PathDownload;
    QString letras;
    for (const QChar c : nome)
        if (c.isLetterOrNumber()) letras += c;
    if (!conf.DownloadDFe.SepararPorNome || letras.isEmpty()) return pasta;
    if (!pasta.endsWith(u'/')) pasta += u'/';
    return pasta + letras;
}

} // namespace

QString TBrDFe::GetPathDownload(const QString &xNome, const QString &CNPJ, const QString &IE, const QDate &Data)
{
    return GetPath(pastaDeDownload(Configuracoes.Arquivos, xNome), QStringLiteral("Down"), CNPJ, IE, Data);
}

QString TBrDFe::GetPathDownloadEvento(TdfeTpEvento evento, const QString &xNome, const QString &CNPJ, const QString &IE,
                                      const QDate &Data)
{
    return pastaDoEvento(
        GetPath(pastaDeDownload(Configuracoes.Arquivos, xNome), QStringLiteral("Evento"), CNPJ, IE, Data), evento);
}

bool TBrDFe::Gravar(const QString &NomeArquivo, const QString &ConteudoXML, const QString &aPath)
{
    try {
        const QString nome = QString(NomeArquivo).replace(u'\\', u'/');
        const qsizetype fimDaPasta = nome.lastIndexOf(u'/') + 1;
        if (fimDaPasta == nome.size()) throw EBrDFeException(QStringLiteral("Nome de arquivo não informado."));
        QString pasta = fimDaPasta > 0 ? nome.left(fimDaPasta) : aPath;
        pasta = pasta.trimmed().isEmpty() ? Configuracoes.Arquivos.PathSalvar() : Paths::real(pasta);
        QDir().mkpath(pasta);
        QString conteudo = ConteudoXML;
        conteudo.remove(QStringLiteral("<-><->"));
        Paths::writeWhole(QDir(pasta).filePath(nome.mid(fimDaPasta)), ComDeclaracaoUtf8(conteudo).toUtf8());
        return true;
    } catch (const std::exception &erro) {
        GerarException(QStringLiteral("Erro ao salvar."), &erro);
        return false;
    }
}

// ---- Mail, time, log, errors --------------------------------------------------------------------------------------

void TBrDFe::EnviarEmail(TEmailDFe email)
{
    if (!MAIL) throw EBrDFeException(QStringLiteral("Componente BrMail não associado."));
    SetStatus(TStatusDFe::stEmail);
    const auto livre = qScopeGuard([this] { SetStatus(TStatusDFe::stIdle); });
    static const QRegularExpression marca(QStringLiteral("<[^>]*>"));
    email.corpoSemFormato = QString(email.corpo).remove(marca);
    MAIL(email);
}

QDateTime TBrDFe::DataHoraAtual() const
{
    const TWebServicesConf &ws = Configuracoes.WebServices;
    const QDateTime agora = Clock::now();
    if (ws.TimeZoneConf.ModoDeteccao() == TTimeZoneModoDeteccao::tzSistema) return agora;
    ConfFusoHorario() = ws.TimeZoneConf;
    const QString fuso = FusoHorarioDaUF(ws.UF(), agora);
    const int minutos = fuso.mid(1, 2).toInt() * 60 + fuso.mid(4, 2).toInt();
    const QDateTime la = agora.toOffsetFromUtc(60 * (fuso.startsWith(u'-') ? -minutos : minutos));
    return QDateTime(la.date(), la.time());
}

bool TBrDFe::FazerLog(const QString &Msg)
{
    bool tratado = false;
    if (!Msg.isEmpty() && OnGerarLog) OnGerarLog(Msg, tratado);
    return tratado;
}

bool TBrDFe::SemDesfazer(const QString &oQue, const std::function<bool()> &passo)
{
    try {
        return passo();
    } catch (const std::exception &erro) {
        Message::warning(oQue + u"\n\n" + QString::fromUtf8(erro.what()));
        return false;
    }
}

void TBrDFe::GerarException(const QString &Msg, const std::exception *E)
{
    QString texto = Msg;
    if (E) texto += (Msg.isEmpty() ? QString() : QStringLiteral("\r\n")) + QString::fromUtf8(E->what());
    if (!FazerLog(u"ERRO: " + texto)) throw EBrDFeException(texto);
}
