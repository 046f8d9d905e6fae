// Hands the bills of a period to the cargo insurer, in the form that the settings name.
#include "app/Anulado.h"
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/Filtros.h"
#include "app/forms/TelaComum.h"
#include "app/forms/TelaEspera.h"
#include "base/ansi.h"
#include "base/clock.h"
#include "base/paths.h"
#include "issuing/Arquivos.h"
#include "issuing/Montagem.h"
#include "operations/ModeloCarga.h"
#include "operations/manifests/Layout_Averbacao.h"
#include "ui/files.h"
#include "ui/longrun.h"

#include <QDir>

namespace {

CtrcAverbado averbado(const Query &linha)
{
    static const QStringList repeat{"COMPLEMENTO", "ANULAÇÃO", "SUBSTITUIÇÃO"};
    const bool uninsured = linha.flag("CTRC_NAO_SEGURADO"), cancelled = linha.flag("CANCELADO");
    const QString kind = linha.string("TIPO_CTRC");
    QString withoutGoods;
    if (!cancelled && linha.value("TRANSPORTA") != linha.value("CODIGO"))
        withoutGoods = repeat.contains(kind) ? kind : "ANULADO";
    return {.numero = linha.integer("CODIGO"),
            .serie = linha.string("SERIE_CTRC"),
            .emissao = linha.date("DATA_EMISSAO"),
            .viagem = linha.date("DATA_VIAGEM"),
            .origem = linha.string("CIDADE_COLETA"),
            .ufOrigem = linha.string("UF_COLETA"),
            .destino = linha.string("CIDADE_ENTREGA"),
            .ufDestino = linha.string("UF_ENTREGA"),
            .placa = linha.string("PLACA_VEICULO1"),
            .apolice = linha.string("APOLICE"),
            .valor = linha.money("MERCADORIA"),
            .segurado = !uninsured && !cancelled && withoutGoods.isEmpty(),
            .observacao = uninsured   ? linha.string("CTRC_NAO_SEGURADO_MOTIVO")
                          : cancelled ? "CANCELADO"
                                      : withoutGoods.left(10),
            .tipo = withoutGoods,
            .semProtocolo = linha.flag("SEM_PROTOCOLO"),
            .chave = linha.string("CHAVE_ACESSO"),
            .cancelamento = linha.string("PROTOCOLO_CANCELAMENTO")};
}

// False when it isn't there or can't be written.
bool copia(const QString &origem, const QDir &pasta)
{
    if (!QFileInfo(origem).isFile()) return false;
    try {
        Arquivos::Copia(origem, pasta.filePath(QFileInfo(origem).fileName()));
        return true;
    } catch (const std::runtime_error &) {
        return false;
    }
}

} // namespace

class TfrmExportaParaSeguradora : public TfrmTelaComum
{
public:
    TfrmExportaParaSeguradora();
    void BtGravarClick() override;

    QUERIES(qrCTRC, qrManifesto, qrFiliais)
    CONTROLS(DateEdit, edtDataIni, edtDataFim)
    CONTROLS(Label, lblInf)
    CONTROLS(ProgressBar, BarraProgresso)

private:
    QVariantMap Periodo(const QVariant &filial = Dados->qrFilial.value("COD_FILIAL")) const;
    QStringList NumerosQueFaltam();
    QList<CtrcAverbado> Conhecimentos(const Query &filial = Dados->qrFilial); // the insured ones first
    // Each is true when all has gone out.
    bool Exporta_Tokio_Marine_Seguradora_LAYOUT_CITNET_TXT();
    bool ExportaParaExcel();
    bool ExportaXml();
};

TfrmExportaParaSeguradora::TfrmExportaParaSeguradora()
{
    Titulo("Exporta para Seguradora");
    qrCTRC.select("SELECT CTRC.CODIGO, CTRC.SERIE_CTRC, CTRC.DATA_EMISSAO, CTRC.CHAVE_ACESSO, CTRC.TIPO_CTRC, "
                  "iif("
                  + EstaCancelado("CTRC")
                  + ", 'T', 'F') AS CANCELADO, "
                    "iif("
                  + FaltaAutorizar("CTRC")
                  + ", 'T', 'F') AS SEM_PROTOCOLO, "
                    "CTRC.CTRC_NAO_SEGURADO, CTRC.CTRC_NAO_SEGURADO_MOTIVO, M.DATA_VIAGEM, "
                    "CTRC.CIDADE_COLETA, CTRC.UF_COLETA, CTRC.CIDADE_ENTREGA, CTRC.UF_ENTREGA, "
                    "M.PLACA_VEICULO1, S.APOLICE, CTRC.PROTOCOLO_CANCELAMENTO, "
                    "CTRC_QUE_TRANSPORTA(CTRC.CODIGO, CTRC.COD_FILIAL) AS TRANSPORTA, "
                  + Carga::SomaDasNotas("VALOR") + " AS MERCADORIA FROM CTRC LEFT JOIN MANIFESTO M ON "
                  + Carga::seuManifesto
                  + "AND coalesce(M.PROTOCOLO_CANCELAMENTO, '') = '' "
                    "LEFT JOIN SEGURADORA S ON S.CNPJ = (SELECT CNPJ_SEGURADORA_PADRAO FROM PARAMETROS_CTRC) "
                    "WHERE CTRC.COD_FILIAL = :cod_filial AND CTRC.DATA_EMISSAO BETWEEN :DATA_INICIAL AND :DATA_FINAL "
                    "ORDER BY CTRC.CODIGO + 0");
    // One that has neither been sent nor loaded is a draft.
    qrManifesto.select(QStringLiteral("SELECT M.COD_MANIFESTO, M.CHAVE_ACESSO, M.PROTOCOLO_CANCELAMENTO "
                                      "FROM MANIFESTO M WHERE M.COD_FILIAL_CADASTRO = :cod_filial "
                                      "AND M.DATA_VIAGEM BETWEEN :DATA_INICIAL AND :DATA_FINAL AND M.MODELO = 58 "
                                      "AND (M.CHAVE_ACESSO <> '' OR EXISTS (SELECT * FROM CTRC WHERE ")
                       + Carga::seuManifesto + "))");
    qrFiliais.select("SELECT COD_FILIAL, APELIDO FROM FILIAL ORDER BY COD_FILIAL");
    Conteudo
        .row(edtDataIni.label("Data de Emissão").required("Informe a data inicial").columns(6),
             edtDataFim.label("Até").required("Informe a data final").columns(6).rule([this] {
                 return DatasEmOrdem(edtDataIni, edtDataFim);
             }))
        .row(lblInf)
        .row(BarraProgresso);
    edtDataIni.setDate(Clock::today());
    edtDataFim.setDate(Clock::today());
    BtCancelar.setText("Sair");
    FormCreate();
}

QVariantMap TfrmExportaParaSeguradora::Periodo(const QVariant &filial) const
{
    return {{"cod_filial", filial}, {"DATA_INICIAL", edtDataIni.value()}, {"DATA_FINAL", edtDataFim.value()}};
}

QStringList TfrmExportaParaSeguradora::NumerosQueFaltam()
{
    constexpr int named = 10;
    const TelaEspera waiting;
    Query &gaps = Carga::Abre(Dados->qrVerifiquenciaSequenciaCTe, Periodo());
    QStringList numbers;
    for (bool more = gaps.first(); more && numbers.size() < named; more = gaps.next()) numbers << gaps.string("NUMERO");
    return numbers;
}

QList<CtrcAverbado> TfrmExportaParaSeguradora::Conhecimentos(const Query &filial)
{
    QList<CtrcAverbado> bills;
    LongRun run(*this, BarraProgresso, Carga::Abre(qrCTRC, Periodo(filial.value("COD_FILIAL"))).countRows());
    for (bool more = qrCTRC.first(); more && run.step(); more = qrCTRC.next()) {
        lblInf.setText(filial.string("APELIDO") + " - " + qrCTRC.string("CODIGO"));
        bills << averbado(qrCTRC);
    }
    lblInf.clear();
    std::ranges::stable_partition(bills, &CtrcAverbado::segurado);
    return bills;
}

void TfrmExportaParaSeguradora::BtGravarClick()
{
    lblInf.clear();
    const QString model = Dados->tbConfig.string("MODELO_ARQUIVO_SEGURADORA");
    const bool text = model == u"Tokio Marine (LAYOUT CITNET TXT)", sheet = model == u"Planilha do Excel";
    if (!text && !sheet && model != u"Exporta Xml")
        return Message::warning("Não foi definido qual o modelo de arquivo o sistema deve gerar.\r\n"
                                "Acesse as configurações do sistema e informe o\r\n"
                                "\"Modelo de Arquivo para a Seguradora de Cargas\"\r\n"
                                "(Ferramentas, Parâmetros, Serviços).");
    if (!Conteudo.accepts()) return;
    const QVariant cnpj = Dados->tbParametro_CTRC.value("CNPJ_SEGURADORA_PADRAO");
    if (Dados->IB_Frelvano.value("select 1 from SEGURADORA where CNPJ = :cnpj", {{"cnpj", cnpj}}).isNull())
        return Message::warning("Não foi definida a seguradora padrão.\r\nInforme-a em Parâmetros, CTRC, Emissão.");
    if (const QStringList gaps = NumerosQueFaltam(); !gaps.isEmpty())
        return Message::warning("Existe um pulo na numeração dos CT-es neste intervalo de datas.\r\n"
                                "Isso é muito importante.\r\nNão deixe de verificar este problema.\r\n\r\n"
                                "Faltam: "
                                + gaps.join(", "));

    const bool whole = text    ? Exporta_Tokio_Marine_Seguradora_LAYOUT_CITNET_TXT()
                       : sheet ? ExportaParaExcel()
                               : ExportaXml();
    BarraProgresso.reset();
    if (whole) lblInf.setText("Finalizado com sucesso");
}

bool TfrmExportaParaSeguradora::Exporta_Tokio_Marine_Seguradora_LAYOUT_CITNET_TXT()
{
    QString lines;
    for (const CtrcAverbado &bill : Conhecimentos())
        lines += LinhaCitnet(bill, Dados->qrFilial.integer("COD_FILIAL")) + "\r\n";
    const QString proposed = "Arquivo Seguradora " + edtDataIni.date().toString("dd-MM-yyyy") + " a "
                             + edtDataFim.date().toString("dd-MM-yyyy");
    const QString chosen = FileDialog::save(lblTitulo.text(), proposed, "Arquivos de texto (*.txt)");
    if (!chosen.isEmpty()) Paths::writeWhole(chosen, Ansi::encode(lines));
    return !chosen.isEmpty();
}

bool TfrmExportaParaSeguradora::ExportaParaExcel()
{
    QList<FolhaDaSeguradora> sheets;
    qrFiliais.reopen();
    for (bool more = qrFiliais.first(); more; more = qrFiliais.next())
        sheets << FolhaDaSeguradora{qrFiliais.string("APELIDO"), Conhecimentos(qrFiliais)};
    // A name of its own: a spreadsheet program that still has the former one open would show that again.
    const QString file =
        ArquivoTemporario("Planilha Seguradora " + Clock::now().toString("dd-MM-yyyy HH_mm_ss") + ".xlsx");
    GravaPlanilhaDaSeguradora(file, edtDataIni.text() + " a " + edtDataFim.text(), sheets);
    AbrirArquivo(file);
    return true;
}

bool TfrmExportaParaSeguradora::ExportaXml()
{
    const QString setting = Dados->tbParametro_Manifesto.string("LOCAL_EXPORTA_XML").trimmed();
    if (setting.isEmpty()) {
        Message::warning("Informe em Parâmetros, Manifesto, a pasta para onde os XMLs são exportados");
        return false;
    }
    QList<std::pair<QString, QString>> documents; // what it is called, and its file
    const QString shared = Arquivos::PastaCompartilhada(Dados->qrFilial.string("PASTA_XML_COMPARTILHADOS"));
    for (const CtrcAverbado &bill : Conhecimentos()) {
        const QString name = QStringLiteral("CT-e %1").arg(bill.numero);
        const bool unsent = bill.semProtocolo && bill.segurado; // tomorrow's copies won't have it either
        if (unsent || !bill.chave.isEmpty())
            documents.emplace_back(unsent ? name + " (não transmitido)" : name,
                                   Arquivos::CTeTransmitido(bill.chave, shared));
        if (!bill.cancelamento.isEmpty()) // else the insurer charges what was cancelled
            documents.emplace_back("Evento do " + name, Arquivos::CancelamentoDoCTe(bill.chave));
    }
    for (bool more = Carga::Abre(qrManifesto, Periodo()).first(); more; more = qrManifesto.next()) {
        const QString name = "MDF-e " + qrManifesto.string("COD_MANIFESTO"), key = qrManifesto.string("CHAVE_ACESSO");
        documents.emplace_back(key.isEmpty() ? name + " (não transmitido)" : name, Arquivos::MDFeTransmitido(key));
        if (!qrManifesto.string("PROTOCOLO_CANCELAMENTO").isEmpty())
            documents.emplace_back("Evento do " + name, Arquivos::CancelamentoDoMDFe(key));
    }

    const QDir target(Paths::real(setting));
    target.mkpath(".");
    QStringList missing;
    {
        LongRun run(*this, BarraProgresso, int(documents.size()));
        for (const auto &[name, file] : documents)
            if (!run.step() || !copia(file, target)) missing << name;
    }
    if (missing.isEmpty()) return true;
    Message::warning(QStringLiteral("%1 de %2 arquivos não foram copiados para %3:\r\n%4")
                         .arg(missing.size())
                         .arg(documents.size())
                         .arg(target.path(), Message::list(missing, 40, ", ")));
    return false;
}

REGISTER_FORM(TfrmExportaParaSeguradora);
