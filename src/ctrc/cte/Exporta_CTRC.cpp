// Packs the XML and PDF files of many bills into one ZIP for the accountant, and lists beside it what is missing. With
// the property "COD_CLIENTE" it takes that customer's bills of all branches.
#include "app/CtrcDoCliente.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/TelaComum.h"
#include "base/paths.h"
#include "base/zip.h"
#include "ctrc/bill/Travas.h"
#include "ctrc/cte/EscolhaDeCtrcs.h"
#include "issuing/Arquivos.h"
#include "issuing/DMCTE.h"
#include "ui/files.h"
#include "ui/longrun.h"

namespace {

class TfrmExporta_CTRC : public TfrmTelaComum
{
public:
    TfrmExporta_CTRC();
    void BtGravarClick() override;

    CONTROLS(LookupBox, edtFilial)
    CONTROLS(NumberEdit, edtInicio, edtFim)
    CONTROLS(DateEdit, edtDataIni, edtDataFim)
    CONTROLS(Memo, edtIntervalo)
    CONTROLS(CheckBox, chkGerar, chkPDF)
    CONTROLS(Label, lblInf)
    CONTROLS(ProgressBar, BarraProgresso)
    QUERIES(qrFilial, qrCTRC)

private:
    void FormShow() override;
    QString CodigoCliente() const { return property("COD_CLIENTE").toString(); }
    bool MontaSelecao();
    QString NomeProposto() const;
    QString Procura(const char *tipo) const;
    QString ExportaXml(Zip &zip);

    TDMCTE DMCTE;
    const EscolhaDeCtrcs m_escolha{edtInicio, edtFim, edtDataIni, edtDataFim, edtIntervalo};
};

TfrmExporta_CTRC::TfrmExporta_CTRC()
{
    Titulo("Exporta CTRC");
    Listas::Filiais(qrFilial).filter("FILIAL.STATUS = 'T'").reopen();
    qrCTRC.select("SELECT CTRC.CODIGO, CTRC.COD_FILIAL, CTRC.DATA_EMISSAO, CTRC.CHAVE_ACESSO, CTRC.VALOR_TOTAL, "
                  "CTRC.PROTOCOLO_TRANSMISSAO, CTRC.RECUSA_SEFAZ, "
                  "(SELECT F.PASTA_XML_COMPARTILHADOS FROM FILIAL F WHERE F.COD_FILIAL = CTRC.COD_FILIAL) AS PASTA "
                  "FROM CTRC ORDER BY CTRC.CODIGO + 0, CTRC.COD_FILIAL");
    Conteudo.row(edtFilial.lists(qrFilial, "APELIDO").label("Filial"));
    m_escolha.poeEm(Conteudo);
    Conteudo.row(chkGerar.says("Gerar se não existir"), chkPDF.says("PDF")).row(lblInf).row(BarraProgresso);
    chkPDF.setChecked(true);
    BtCancelar.setText("Sair");
    FormCreate();
}

void TfrmExporta_CTRC::FormShow()
{
    edtFilial.setEnabled(CodigoCliente().isEmpty());
    TfrmTelaComum::FormShow();
}

bool TfrmExporta_CTRC::MontaSelecao()
{
    if (CodigoCliente().isEmpty() && !qrFilial.hasRow()) return edtFilial.refuse("Informe a filial");
    std::optional<Condicao> escolhidos = m_escolha.condicao();
    if (!escolhidos) return false;
    if (CodigoCliente().isEmpty())
        escolhidos->junta("CTRC.COD_FILIAL = :filial", {{"filial", qrFilial.value("COD_FILIAL")}});
    else escolhidos->junta(ctrcDoCliente, {{"cliente", CodigoCliente()}});
    qrCTRC.where(escolhidos->sql.text, escolhidos->sql.values).reopen();
    return true;
}

QString TfrmExporta_CTRC::NomeProposto() const
{
    QString nome =
        CodigoCliente().isEmpty()
            ? QStringLiteral("FILIAL_%1_%2_XML").arg(qrFilial.string("COD_FILIAL"), qrFilial.string("APELIDO"))
            : "XML_" + CodigoCliente().left(CodigoCliente().size() - 2);
    if (!edtDataIni.isEmpty())
        nome += edtDataIni.date().toString("'_'dd-MM-yyyy") + edtDataFim.date().toString("'_A_'dd-MM-yyyy");
    if (!edtInicio.isEmpty()) nome += QStringLiteral("_%1_A_%2").arg(edtInicio.number()).arg(edtFim.number());
    return Paths::fileName(nome + ".ZIP");
}

QString TfrmExporta_CTRC::Procura(const char *tipo) const // the current bill's
{
    return Arquivos::CTeTransmitido(qrCTRC.string("CHAVE_ACESSO"), Arquivos::PastaCompartilhada(qrCTRC.string("PASTA")),
                                    tipo);
}

// What the archive lacks of the current bill; empty when it has all.
QString TfrmExporta_CTRC::ExportaXml(Zip &zip)
{
    if (qrCTRC.isNull("VALOR_TOTAL") && qrCTRC.isNull("DATA_EMISSAO")) return "NÃO CADASTRADO";
    if (!Transmitido(qrCTRC) && !Denegado(qrCTRC)) return "NÃO FOI TRANSMITIDO";
    if (qrCTRC.string("CHAVE_ACESSO").isEmpty()) return "SEM CHAVE DE ACESSO";

    const qint64 ctrc = qrCTRC.integer("CODIGO"), filial = qrCTRC.integer("COD_FILIAL");
    QString xml = Procura("xml"), pdf = Procura("pdf");
    if (xml.isEmpty() && chkGerar.isChecked() && DMCTE.CTe_GerarXml(ctrc, filial)) {
        DMCTE.CTe_Consulta_Protocolo(ctrc, filial);
        xml = Procura("xml"), pdf = Procura("pdf");
    }
    if (!xml.isEmpty() && pdf.isEmpty() && chkPDF.isChecked()) { // here: the XML's folder may be only read from
        DMCTE.CTe_ImprimirXML(xml, Arquivos::PastaTransmitidos(qrCTRC.string("CHAVE_ACESSO")));
        pdf = Procura("pdf");
    }
    for (const QString &arquivo : {xml, pdf})
        if (!arquivo.isEmpty()) zip.addFile(arquivo);
    return xml.isEmpty() ? "NÃO TEM XML" : QString();
}

void TfrmExporta_CTRC::BtGravarClick()
{
    lblInf.clear();
    if (!Conteudo.accepts() || !MontaSelecao()) return;
    const QString destino =
        FileDialog::save("Salvar o arquivo compactado", NomeProposto(), "Arquivos compactados (*.zip)");
    if (destino.isEmpty()) return;

    lblInf.says("Compactação em andamento. Aguarde...");
    auto interrompida = qScopeGuard([this] { lblInf.says("Exportação interrompida: nenhum arquivo foi gravado"); });
    LongRun andamento(*this, BarraProgresso, qrCTRC.countRows(), &BtCancelar);
    Zip zip(destino);
    QString erros;
    for (bool mais = qrCTRC.first(); mais; mais = qrCTRC.next()) {
        if (!andamento.step()) return;
        const QString erro = ExportaXml(zip);
        if (!erro.isEmpty()) // the apostrophe keeps the key a text in a spreadsheet
            erros += QStringLiteral("%1;%2;;%3;'%4;%5;\r\n")
                         .arg(qrCTRC.text("DATA_EMISSAO"), qrCTRC.string("CODIGO"), qrCTRC.string("COD_FILIAL"),
                              qrCTRC.string("CHAVE_ACESSO"), erro);
    }
    zip.finish();
    interrompida.dismiss();
    BarraProgresso.setValue(0);
    lblInf.says(erros.isEmpty() ? "Finalizado com sucesso" : "");
    if (erros.isEmpty()) return;
    Paths::writeWhole(TiraExtensao(destino) + ".csv",
                      QByteArray(marcaUtf8) + "DATA_EMISSAO;CODIGO;CANCELADO;FILIAL;CHAVE_ACESSO;ERRO;\r\n"
                          + erros.toUtf8());
    const Query &filial = qrFilial.hasRow() ? qrFilial : Dados->qrFilial;
    Message::information(
        QStringLiteral("Existem erros nos XMLs desta filial: [%1-%2]\n"
                       "Foi criado um arquivo para acompanhar esses erros; está junto do arquivo salvo.")
            .arg(filial.string("COD_FILIAL"), filial.string("APELIDO")));
}

} // namespace

REGISTER_FORM(TfrmExporta_CTRC);
