// One action over many bills, or over the files of a folder.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/TelaComum.h"
#include "base/paths.h"
#include "ctrc/bill/Travas.h"
#include "ctrc/cte/EscolhaDeCtrcs.h"
#include "issuing/Arquivos.h"
#include "issuing/DMCTE.h"
#include "report/preview/dadosrelatorio.h"
#include "ui/files.h"
#include "ui/longrun.h"

#include <QDir>

namespace {

class TfrmValidarCTe : public TfrmTelaComum
{
public:
    TfrmValidarCTe();
    void BtCancelarClick() override
    {
        m_cancelado = true;
        TfrmTelaComum::BtCancelarClick();
    }

    CONTROLS(RadioGroup, rdgTipo)
    CONTROLS(LookupBox, edtFilial)
    CONTROLS(NumberEdit, edtInicio, edtFim)
    CONTROLS(DateEdit, edtDataIni, edtDataFim)
    CONTROLS(Memo, edtIntervalo)
    CONTROLS(Label, lblHambienteCTRC, lblDetalhes)
    CONTROLS(ProgressBar, BarraProgresso)
    CONTROLS(Button, btnGerarXML, btnTransmitir, btnVerifica, btnImprimir, btnImprimirPDF, btnRenomear)
    QUERIES(qrFilial, qrCTRC)

private:
    enum Tipo { PorNumero, PorData, PorIntervalo, PorPasta };
    struct Acao
    {
        QString nome;
        std::function<void(qint64 ctrc, qint64 filial)> noCtrc{};
        std::function<void(const QFileInfo &arquivo)> noArquivo{}; // of the two, an action may lack one
        QString so{}; // SQL, of the bill CTRC: for which of the chosen ones it is
        bool renomeia = false;
    };
    void OfereceAcoes();
    void Oferece(Button &botao, const QString &texto, const QString &icone, const Acao &acao);
    void TipoEntrada();
    void ExecutaAcaoPorSQL(const Acao &acao);
    void ExecutaAcaoPorPasta(const Acao &acao);
    void Renomeia(const QFileInfo &arquivo);

    TDMCTE DMCTE;
    const EscolhaDeCtrcs m_escolha{edtInicio, edtFim, edtDataIni, edtDataFim, edtIntervalo};
    bool m_cancelado = false;
    QStringList m_naoRenomeados;
};

// Beside the CT-es stand their PDFs and, in the folder that the stations share, the files of their events.
bool PodeSerCTe(const QFileInfo &arquivo)
{
    return arquivo.suffix().toLower() == u"xml" && !arquivo.fileName().contains("-procEvento");
}

// In these folders the program finds each document by the access key in its name.
bool ProcuraPelaChave(const QDir &pasta)
{
    QStringList guardam{Paths::real("cte"), Paths::real("mdfe"), Paths::real("NFe")};
    for (const DataRow &filial : Dados->IB_Frelvano.rows("select PASTA_XML_COMPARTILHADOS as PASTA from FILIAL"))
        guardam << Arquivos::PastaCompartilhada(filial["PASTA"].toString());
    return std::ranges::any_of(guardam, [esta = pasta.canonicalPath() + u'/'](const QString &guarda) {
        const QString real = guarda.isEmpty() ? guarda : QDir(guarda).canonicalPath();
        return !real.isEmpty() && esta.startsWith(real + u'/');
    });
}

TfrmValidarCTe::TfrmValidarCTe()
{
    Titulo("Ações em Lote para CT-e");
    const bool producao = DMCTE.Cte.Configuracoes.WebServices.Ambiente == TdfeTipoAmbiente::taProducao;
    Conteudo
        .row(edtFilial.lists(Listas::Filiais(qrFilial), "APELIDO").label("Filial"),
             lblHambienteCTRC.says(producao ? "Ambiente de Produção" : "Ambiente de Homologação").alarming())
        .row(rdgTipo.choices({"Por Número", "Por Data", "Por Intervalo", "Por Pasta"}).onChange([this] {
            TipoEntrada();
        }));
    m_escolha.poeEm(Conteudo);
    Conteudo.row(lblDetalhes).row(BarraProgresso);
    qrFilial.locate("COD_FILIAL", Dados->qrFilial.value("COD_FILIAL"));
    qrCTRC.select("SELECT CTRC.CODIGO, CTRC.COD_FILIAL FROM CTRC ORDER BY CTRC.COD_FILIAL, CTRC.CODIGO");

    OfereceAcoes();
    BtGravar.hide();
    FormCreate();
    TipoEntrada();
}

void TfrmValidarCTe::OfereceAcoes()
{
    const auto gera = [this](qint64 ctrc, qint64 filial) {
        if (!DMCTE.CTe_GerarXml(ctrc, filial)) m_cancelado = true;
        return !m_cancelado;
    };
    const auto transmite = [this, gera](qint64 ctrc, qint64 filial) {
        if (!gera(ctrc, filial)) return;
        DMCTE.CTe_ValidarXml();
        DMCTE.CTe_Transmitir(ctrc, filial);
    };
    const auto confere = [this](qint64 ctrc, qint64 filial) { DMCTE.CTe_Consulta_Protocolo(ctrc, filial); };
    const auto imprime = [this](qint64 ctrc, qint64 filial) { DMCTE.CTe_Imprimir_Individual(ctrc, filial); };
    const auto emPdf = [this](qint64 ctrc, qint64 filial) { DMCTE.CTe_Imprimir_PDF(ctrc, filial); };
    const auto confereArquivo = [this](const QFileInfo &arquivo) {
        if (PodeSerCTe(arquivo)) DMCTE.CTe_ChecarProtocoloXML(arquivo.filePath());
    };
    const auto arquivoEmPdf = [this](const QFileInfo &arquivo) {
        if (PodeSerCTe(arquivo)) DMCTE.CTe_ImprimirXML(arquivo.filePath());
    };
    const auto renomeia = [this](const QFileInfo &arquivo) { Renomeia(arquivo); };

    // What an earlier batch of the day has sent isn't printed again.
    const QString porEnviar = digitado + " and coalesce(CTRC.PROTOCOLO_TRANSMISSAO, '') = ''";
    Oferece(btnGerarXML, "Gerar XML", "conhecimento", {.nome = "GerarXML", .noCtrc = gera, .so = digitado});
    Oferece(btnTransmitir, "&Transmitir", "enviar", {.nome = "Transmitir", .noCtrc = transmite, .so = porEnviar});
    Oferece(btnVerifica, "&Verificar", "sincronizar", {"Conferir", confere, confereArquivo});
    Oferece(btnImprimir, "&Imprimir", "imprimir", {"Imprimir", imprime, arquivoEmPdf});
    Oferece(btnImprimirPDF, "Gerar PDF", "pdf", {"ImprimirPDF", emPdf, arquivoEmPdf});
    Oferece(btnRenomear, "Renomear", "editar", {.nome = "Renomear", .noArquivo = renomeia, .renomeia = true});
}

void TfrmValidarCTe::Oferece(Button &botao, const QString &texto, const QString &icone, const Acao &acao)
{
    Botao(botao.action(texto, icone, [this, acao] {
        m_cancelado = false;
        const bool porPasta = rdgTipo.index() == PorPasta;
        if (rdgTipo.index() < 0) Message::warning("Informe o tipo de filtro");
        else if (porPasta && !acao.noArquivo)
            Message::warning("Esta ação é para CTRCs: escolha-os por número, por data ou por intervalo");
        else if (!porPasta && !acao.noCtrc) Message::warning("Esta ação é para os arquivos de uma pasta");
        else if (porPasta) ExecutaAcaoPorPasta(acao);
        else TDadosRelatorio::MostraJuntos("CT-es", [&] { ExecutaAcaoPorSQL(acao); });
    }));
}

void TfrmValidarCTe::TipoEntrada()
{
    const std::pair<Control *, Tipo> campos[] = {{&edtInicio, PorNumero},
                                                 {&edtFim, PorNumero},
                                                 {&edtDataIni, PorData},
                                                 {&edtDataFim, PorData},
                                                 {&edtIntervalo, PorIntervalo}};
    for (const auto &[campo, tipo] : campos) {
        campo->setValue({});
        campo->widget()->setEnabled(rdgTipo.index() == tipo);
    }
}

void TfrmValidarCTe::ExecutaAcaoPorSQL(const Acao &acao)
{
    std::optional<Condicao> escolhidos = m_escolha.condicao();
    if (!escolhidos) return;
    if (escolhidos->sql.isEmpty())
        return Message::warning("Informe quais são os CTRCs"); // not all that there ever were
    escolhidos->junta("CTRC.COD_FILIAL = :filial", {{"filial", qrFilial.value("COD_FILIAL")}});
    escolhidos->junta(acao.so);
    lblDetalhes.says("Consultando dados. Aguarde...");
    qrCTRC.where(escolhidos->sql.text, escolhidos->sql.values).reopen();

    int feitos = 0;
    LongRun andamento(*this, BarraProgresso, qrCTRC.countRows(), &BtCancelar);
    for (bool mais = qrCTRC.first(); mais && !m_cancelado; mais = qrCTRC.next()) {
        lblDetalhes.says(acao.nome + u' ' + qrCTRC.string("CODIGO")); // stays when the action fails
        acao.noCtrc(qrCTRC.integer("CODIGO"), qrCTRC.integer("COD_FILIAL"));
        ++feitos;
        andamento.step();
    }
    if (m_cancelado) Message::warning("Impressões canceladas");
    qrCTRC.close();
    lblDetalhes.says(QStringLiteral("Concluído. Ação feita com %1 CT-es").arg(feitos));
}

void TfrmValidarCTe::ExecutaAcaoPorPasta(const Acao &acao)
{
    const QString escolhido = FileDialog::open("Escolha um arquivo da pasta", {}, "XML (*.xml);;PDF (*.pdf)");
    if (escolhido.isEmpty()) return;
    const QDir pasta = QFileInfo(escolhido).dir();
    if (acao.renomeia && ProcuraPelaChave(pasta))
        return Message::warning("O sistema procura os arquivos desta pasta pela chave que está no nome deles.\r\n"
                                "Copie-os para outra pasta e renomeie as cópias.");
    const QFileInfoList arquivos = pasta.entryInfoList(QDir::Files, QDir::Name);
    const QString total = QStringLiteral("Total de arquivos: %1.").arg(arquivos.size());
    lblDetalhes.says(total);
    if (!Message::confirm(
            QStringLiteral("Existem %1 arquivos para executar.\nDeseja começar agora?").arg(arquivos.size())))
        return;

    m_naoRenomeados.clear();
    LongRun andamento(*this, BarraProgresso, int(arquivos.size()), &BtCancelar);
    for (int feitos = 0; const QFileInfo &arquivo : arquivos) {
        lblDetalhes.says(total + QStringLiteral(" Processados: %1. Atual: ").arg(feitos++) + arquivo.fileName());
        acao.noArquivo(arquivo);
        andamento.step();
        if (m_cancelado && (m_cancelado = Message::confirm("Deseja cancelar?"))) break;
    }
    lblDetalhes.says(m_cancelado ? "Rotina cancelada" : "Concluído");
    BarraProgresso.setValue(0);
    if (!m_naoRenomeados.isEmpty())
        Message::warning(
            QStringLiteral("%1 arquivo(s) não foram renomeados: o novo nome já existe, ou a pasta não permite.\n\n%2")
                .arg(m_naoRenomeados.size())
                .arg(m_naoRenomeados.mid(0, 10).join(u'\n')));
}

// From the access key to the branch's code and the key's numeric code: 01-10203040.xml.
void TfrmValidarCTe::Renomeia(const QFileInfo &arquivo)
{
    const QString nome = arquivo.completeBaseName();
    if (nome.size() <= 12) return;
    QString emitente = nome.mid(6, 14);
    const QVariant filial =
        Dados->IB_Frelvano.value("select COD_FILIAL from FILIAL where CNPJ = :cnpj", {{"cnpj", emitente}});
    if (!filial.isNull()) emitente = filial.toString().rightJustified(2, u'0').right(2);
    const QString novo = emitente + u'-' + nome.mid(35, 8) + arquivo.fileName().mid(nome.size());
    if (!QFile::rename(arquivo.filePath(), arquivo.dir().filePath(novo)))
        m_naoRenomeados << arquivo.fileName(); // never replaces
}

} // namespace

REGISTER_FORM(TfrmValidarCTe);
