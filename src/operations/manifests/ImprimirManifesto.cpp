#include "operations/manifests/ImprimirManifesto.h"

#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/TelaComum.h"
#include "base/paths.h"
#include "issuing/DMCTE.h"
#include "report/preview/dadosrelatorio.h"

#include <QDir>
#include <QProcess>

namespace {

// The file of an authorised one may be on another computer, or on one that is no more. The authority gives its text the
// protocol again, unless what it says was corrected since.
bool Recupera(TDMCTE &DMCTE, qint64 manifesto, qint64 filial)
try {
    return DMCTE.MDFe_Consulta_Protocolo(manifesto, filial);
} catch (const EBrDFeException &) {
    return false;
}

// The paper that the law wants in the lorry, as long as its goods travel. In contingency (that digit of the key says
// so) it goes before the authorisation.
void ImprimeDAMDFEs(qint64 de, qint64 ate, qint64 filial)
{
    const QList<DataRow> inTransit = Dados->IB_Frelvano.rows(
        "select COD_MANIFESTO, PROTOCOLO_TRANSMISSAO from MANIFESTO where COD_MANIFESTO between :de and :ate "
        "and COD_FILIAL_CADASTRO = :filial and MODELO = 58 "
        "and (PROTOCOLO_TRANSMISSAO > '' or substring(CHAVE_ACESSO from 35 for 1) = '2') "
        "and coalesce(PROTOCOLO_ENCERRAMENTO, '') = '' and coalesce(PROTOCOLO_CANCELAMENTO, '') = '' order by 1",
        {{"de", de}, {"ate", ate}, {"filial", filial}});
    QStringList withoutFile;
    TDadosRelatorio::MostraJuntos(QStringLiteral("DAMDFE"), [&] {
        for (const DataRow &manifesto : inTransit) {
            TDMCTE DMCTE;
            const qint64 number = manifesto["COD_MANIFESTO"].toLongLong();
            // What was refused here may have been corrected and authorised at another station, under the same key.
            const bool authorised = !manifesto["PROTOCOLO_TRANSMISSAO"].toString().isEmpty();
            if ((DMCTE.MDFe_CarregarXml(number, filial) && (!authorised || DMCTE.MDFe.Manifestos[0].Definitivo()))
                || (authorised && Recupera(DMCTE, number, filial)))
                DMCTE.MDFe_Imprimir_Individual(number, filial);
            else withoutFile << QString::number(number);
        }
    });
    if (!withoutFile.isEmpty())
        Message::warning("O DAMDFE não foi impresso, porque o arquivo do MDF-e não está neste computador.\r\n"
                         "Imprima-o no que transmitiu o manifesto "
                         + withoutFile.join(", "));
}

// Shares are mounted by the system, not by programs: all there is to do is to see that it is. Empty when it is.
QString MapeiaUnidadeRede(const QString &caminho)
{
    if (caminho.trimmed().isEmpty()) return QStringLiteral("Nome do servidor não é válido ou não pode ser localizado.");
    const QFileInfo share(Paths::real(caminho));
    if (!share.isDir()) return QStringLiteral("Caminho da rede não encontrado.");
    return share.isReadable() ? QString() : QStringLiteral("Acesso negado.");
}

bool ConectaUnidadeRede()
{
    const QString failure = MapeiaUnidadeRede(Dados->tbConfig.string("CAMINHO_SERVIDOR_UNIX"));
    if (!failure.isEmpty()) Message::plain(failure);
    return failure.isEmpty();
}

// The setting names a file in the program's folder, and perhaps its arguments. No shell sees it.
void ExecutaManifestoAntigo(qint64 copias)
{
    const QString command = Dados->tbParametro_Manifesto.string("ORIGEM_MANIFESTO_ANTIGO").trimmed();
    const bool onlyName = ArquivoExiste(PastaSistema() + command); // it may have blanks
    QStringList words = onlyName ? QStringList{command} : QProcess::splitCommand(command);
    const QString name = words.isEmpty() ? QString() : words.takeFirst();
    const QFileInfo program(QDir::cleanPath(Paths::real(PastaSistema() + name)));
    if (!program.filePath().startsWith(Paths::programFolder()) || !program.isFile() || !program.isExecutable())
        return Message::warning("O programa do manifesto antigo não foi encontrado na pasta do sistema\r\n" + name);
    for (qint64 copy = 0; copy < copias; ++copy) QProcess::startDetached(program.filePath(), words, program.path());
}

} // namespace

void ImprimeManifestos(qint64 de, qint64 ate, qint64 filial, const QVariant &modelo)
{
    if (modelo.isNull() || modelo == 58) ImprimeDAMDFEs(de, ate, filial);
    Dados->IB_Frelvano.execute("update PARAMETRO_RELATORIO set INTEIRO_1 = :de, INTEIRO_2 = :ate, INTEIRO_3 = :filial, "
                               "INTEIRO_4 = :modelo, STRING_1 = :imagem",
                               {{"de", de},
                                {"ate", ate},
                                {"filial", filial},
                                {"modelo", modelo},
                                {"imagem", PastaSistema() + "Cabecalho.jpg"}});
    ImprimeRelatorioModelo("IMPRESSAO_MANIFESTO",
                           {.nome = de == ate ? "Manifesto de Carga " + QString::number(de) : QString()});
}

class TfrmImprimirManifesto : public TfrmTelaComum
{
public:
    TfrmImprimirManifesto()
    {
        Titulo("Imprimir Manifesto");
        SistemaNovo
            .row(edtInicio.label("De").required("Informe o primeiro manifesto").columns(6),
                 edtFim.label("Até").required("Informe o último manifesto").columns(6))
            .row(lblInf);
        PaginaAntiga.row(edtQte.label("Qtd Cópias").required("Informe a quantidade de cópias").columns(6));
        edtQte.setValue(1);
        Conteudo.row(Paginas.page(SistemaNovo, "Sistema Novo").page(PaginaAntiga, "Sistema Antigo"));
        BtCancelar.setText("Sair");
        FormCreate();
    }

    void BtGravarClick() override
    {
        if (Paginas.isActive(PaginaAntiga)) return SistemaAntigo();
        if (!SistemaNovo.accepts()) return;
        lblInf.setText("Consultando dados. Aguarde...");
        lblInf.repaint();
        const auto done = qScopeGuard([this] { lblInf.clear(); });
        ImprimeManifestos(edtInicio.number(), edtFim.number(), Dados->qrFilial.integer("COD_FILIAL"));
    }

    void SistemaAntigo()
    {
        if (PaginaAntiga.accepts() && (!Dados->tbParametro_Manifesto.flag("REDE") || ConectaUnidadeRede()))
            ExecutaManifestoAntigo(edtQte.number());
    }

    CONTROLS(Pages, Paginas)
    CONTROLS(Page, SistemaNovo, PaginaAntiga)
    CONTROLS(NumberEdit, edtInicio, edtFim, edtQte)
    CONTROLS(Label, lblInf)
};

REGISTER_FORM(TfrmImprimirManifesto);
