// Hands the bills of a period to the cargo insurer, in the form that the settings name.
#include "app/Anulado.h"
#include "app/BancosDasFiliais.h"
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

// The one with which a bill travelled.
const QString manifestoDoCtrc =
    QStringLiteral("MANIFESTO M on ") + Carga::seuManifesto + "and coalesce(M.PROTOCOLO_CANCELAMENTO, '') = '' ";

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
            .placa = linha.string("PLACA"),
            .apolice = linha.string("APOLICE"),
            .valor = linha.money("MERCADORIA"),
            .segurado = !uninsured && !cancelled && withoutGoods.isEmpty(),
            .observacao = uninsured   ? linha.string("CTRC_NAO_SEGURADO_MOTIVO")
                          : cancelled ? "CANCELADO"
                                      : withoutGoods.left(10),
            .tipo = withoutGoods,
            .semProtocolo = linha.flag("SEM_PROTOCOLO"),
            .chave = linha.string("CHAVE_ACESSO"),
            .evento = linha.string("EVENTO")};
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
    bool ConfirmaSincronizacao(bool todasAsFiliais);
    bool ConfirmaSeguradoras(bool todasAsFiliais);
    void AvisaAtrasados(bool todasAsFiliais);
    QList<CtrcAverbado> Conhecimentos(const Query &filial = Dados->qrFilial); // the insured ones first
    // Each is true when all has gone out.
    bool Exporta_Tokio_Marine_Seguradora_LAYOUT_CITNET_TXT();
    bool ExportaParaExcel();
    bool ExportaXml();
};

TfrmExportaParaSeguradora::TfrmExportaParaSeguradora()
{
    Titulo("Exporta para Seguradora");
    qrCTRC.select(
        "SELECT CTRC.CODIGO, CTRC.SERIE_CTRC, CTRC.DATA_EMISSAO, CTRC.CHAVE_ACESSO, CTRC.TIPO_CTRC, "
        "iif(" + EstaCancelado("CTRC") + ", 'T', 'F') AS CANCELADO, "
        "iif(" + FaltaAutorizar("CTRC") + ", 'T', 'F') AS SEM_PROTOCOLO, "
        "CTRC.CTRC_NAO_SEGURADO, CTRC.CTRC_NAO_SEGURADO_MOTIVO, M.DATA_VIAGEM, "
        "CTRC.CIDADE_COLETA, CTRC.UF_COLETA, CTRC.CIDADE_ENTREGA, CTRC.UF_ENTREGA, "
        "MANIFESTO_PLACA(M.PLACA_VEICULO1, M.MDFE_PLACA1) AS PLACA, "
        // December may be told in January, under a new policy or after a change of insurer. What went without an MDF-e
        // had the policy of the insurer's next trip.
        "coalesce(M.MDFE_APOLICE, (SELECT FIRST 1 P.MDFE_APOLICE FROM MANIFESTO P "
        "WHERE P.DATA_VIAGEM >= CTRC.DATA_EMISSAO AND P.SEGURADORA_CNPJ || '' = S.CNPJ AND P.MDFE_APOLICE > '' "
        "ORDER BY P.DATA_VIAGEM), S.APOLICE) AS APOLICE, " + EventoQueVale("CTRC") + " AS EVENTO, "
        "CTRC_QUE_TRANSPORTA(CTRC.CODIGO, CTRC.COD_FILIAL, :DATA_INICIAL, :DATA_FINAL) AS TRANSPORTA, "
        + Carga::SomaDasNotas("VALOR") + " AS MERCADORIA FROM CTRC LEFT JOIN " + manifestoDoCtrc
        + "LEFT JOIN SEGURADORA S "
        "ON S.CNPJ = coalesce(M.SEGURADORA_CNPJ, (SELECT CNPJ_SEGURADORA_PADRAO FROM PARAMETROS_CTRC)) "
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
        .row(edtDataIni.label("Data de emissão").required("Informe a data inicial").columns(6),
             edtDataFim.label("Até ").required("Informe a data final").columns(6)
                 .rule([this] { // with last year's dates today's goods would travel uninsured, and nobody would know
                     return DatasEmOrdem(edtDataIni, edtDataFim)
                            && AceitaAntiga(edtDataFim, Clock::today(), "O período terminou em",
                                            "Deseja exportar assim mesmo?");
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
    for (bool more = gaps.first(); more && numbers.size() < named; more = gaps.next())
        numbers << gaps.string("NUMERO");
    return numbers;
}

// Bills that come after their day has been exported would never reach the insurer.
bool TfrmExportaParaSeguradora::ConfirmaSincronizacao(bool todasAsFiliais)
{
    const QDate until = edtDataFim.date();
    const QString late = todasAsFiliais ? PorSincronizar(until)
                                        : PorSincronizar(Dados->qrFilial.integer("COD_FILIAL"), until);
    return late.isEmpty() || Message::confirm(late + "\r\n\r\nExportar assim mesmo?", Message::Answer::No);
}

// Nobody tells an insurer of goods that travelled with another.
bool TfrmExportaParaSeguradora::ConfirmaSeguradoras(bool todasAsFiliais)
{
    const QVariant insurers = Dados->IB_Frelvano.value(
        "select list(distinct trim(S.RAZAO_SOCIAL), ', ') from CTRC join " + manifestoDoCtrc
        + "join SEGURADORA S on S.CNPJ = M.SEGURADORA_CNPJ "
        "where CTRC.DATA_EMISSAO between :DATA_INICIAL and :DATA_FINAL and CTRC.CTRC_NAO_SEGURADO is distinct from 'T' "
        + (todasAsFiliais ? "" : "and CTRC.COD_FILIAL = :cod_filial ") + "having count(distinct S.CNPJ) > 1",
        Periodo());
    return insurers.isNull()
           || Message::confirm("As mercadorias deste período viajaram com mais de uma seguradora:\r\n"
                                   + insurers.toString()
                                   + "\r\nSe mudou de seguradora, exporte os dias de cada uma em separado, com ela "
                                     "como seguradora padrão em Parâmetros, CTRC, Emissão.\r\n\r\n"
                                     "Exportar o período inteiro assim mesmo?",
                               Message::Answer::No);
}

// Files go by the day of issue: what was typed or cancelled in these days for an earlier one came after its file.
void TfrmExportaParaSeguradora::AvisaAtrasados(bool todasAsFiliais)
{
    const QString neste = " between :DATA_INICIAL and :DATA_FINAL ";
    QStringList late;
    for (const auto &[what, which] :
         {std::pair<const char *, QString>{
              "Estes CTRC foram digitados neste período com a data de um dia anterior, e não estão neste arquivo:",
              "DATA_CADASTRO" + neste + "and not " + EstaCancelado("CTRC")},
          {"Estes CTRC de dias anteriores foram cancelados neste período:",
           "DATA_CADASTRO < :DATA_INICIAL and DATA_CANCELADO" + neste}}) {
        QStringList bills;
        for (const DataRow &bill : Dados->IB_Frelvano.rows(
                 "select CODIGO, DATA_EMISSAO from CTRC where DATA_EMISSAO < :DATA_INICIAL "
                 "and DATA_EMISSAO > dateadd(-1 month to cast(:DATA_INICIAL as date)) and " + which
                     + " and CTRC_NAO_SEGURADO is distinct from 'T' and not " + Carga::semMercadoria
                     + (todasAsFiliais ? "" : " and COD_FILIAL = :cod_filial") + " order by DATA_EMISSAO, CODIGO",
                 Periodo()))
            bills << bill["CODIGO"].toString() + bill["DATA_EMISSAO"].toDate().toString(u" (dd/MM)");
        if (!bills.isEmpty()) late << what + QStringLiteral("\r\n") + Message::list(bills, 60, ", ");
    }
    if (!late.isEmpty())
        Message::warning(late.join("\r\n\r\n")
                         + "\r\n\r\nSe o arquivo daquele dia já havia sido enviado, avise a seguradora.");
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
        return Message::warning("Não foi definido qual o modelo de arquivo o sistema deve gerar\r\n"
                                "Acesse as configurações do sistema e informe o\r\n"
                                "\"Modelo de Arquivo para a Seguradora de Cargas\"\r\n"
                                "(Ferramentas, Parâmetros, Serviços)");
    if (!Conteudo.accepts()) return;
    const QVariant cnpj = Dados->tbParametro_CTRC.value("CNPJ_SEGURADORA_PADRAO");
    if (Dados->IB_Frelvano.value("select 1 from SEGURADORA where CNPJ = :cnpj", {{"cnpj", cnpj}}).isNull())
        return Message::warning("Não foi definida a seguradora padrão\r\nInforme-a em Parâmetros, CTRC, Emissão");
    if (const QStringList gaps = NumerosQueFaltam(); !gaps.isEmpty())
        return Message::warning("Existe um pulo na numeração dos CTe neste intervalo de datas\r\n"
                                "Isso é muito importante\r\nNão deixe de verificar este problema\r\n\r\n"
                                "Faltam: " + gaps.join(", ")
                                + "\r\nUm número que não foi usado precisa ser inutilizado.");
    if (!ConfirmaSincronizacao(sheet) || !ConfirmaSeguradoras(sheet)) return;

    const bool whole = text    ? Exporta_Tokio_Marine_Seguradora_LAYOUT_CITNET_TXT()
                       : sheet ? ExportaParaExcel()
                               : ExportaXml();
    BarraProgresso.reset();
    if (!whole) return;
    // Nothing remembers what a file had, and tomorrow's begins with tomorrow.
    const bool dayIsOver = edtDataFim.date() < Clock::today();
    lblInf.setText(QString("Finalizado com sucesso")
                   + (dayIsOver ? "" : "\nSe hoje ainda for emitido ou cancelado algum CTRC,\n"
                                       "exporte este dia de novo e avise a seguradora:\n"
                                       "o novo arquivo substitui este."));
    adjustSize();
    AvisaAtrasados(sheet);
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
        Message::warning("Informe em Parâmetros, Manifesto, a pasta para onde os XML são exportados");
        return false;
    }
    QList<std::pair<QString, QString>> documents; // what it is called, and its file
    const QString shared = Arquivos::PastaCompartilhada(Dados->qrFilial.string("PASTA_XML_COMPARTILHADOS"));
    for (const CtrcAverbado &bill : Conhecimentos()) {
        const QString name = QStringLiteral("CTe %1").arg(bill.numero);
        const bool unsent = bill.semProtocolo && bill.segurado; // tomorrow's copies won't have it either
        if (unsent || !bill.chave.isEmpty())
            documents.emplace_back(unsent ? name + " (não transmitido)" : name,
                                   Arquivos::CTeTransmitido(bill.chave, shared));
        if (!bill.evento.isEmpty()) // else the insurer charges what was cancelled
            documents.emplace_back("Evento do " + name, Arquivos::EventoDoCTe(bill.evento, shared));
    }
    for (bool more = Carga::Abre(qrManifesto, Periodo()).first(); more; more = qrManifesto.next()) {
        const QString name = "MDFe " + qrManifesto.string("COD_MANIFESTO"), key = qrManifesto.string("CHAVE_ACESSO");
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
                         .arg(missing.size()).arg(documents.size())
                         .arg(target.path(), Message::list(missing, 40, ", ")));
    return false;
}

REGISTER_FORM(TfrmExportaParaSeguradora);
