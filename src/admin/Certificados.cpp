// The digital certificates of this installation: one is chosen, or taken in from its file.
#include "dfe/certificados.h"
#include "app/forms/TelaComum.h"
#include "data/memorytable.h"
#include "dfe/excecao.h"

#include <QFile>

class TfrmCertificados : public TfrmTelaComum
{
public:
    TfrmCertificados()
    {
        Titulo("Certificados Digitais");
        Conteudo
            .row(grdCertificados.lines(6)
                     .emptyText("Nenhum certificado instalado")
                     .shows(tbCertificados)
                     .onDoubleClick([this] { BtGravar.click(); }))
            .section("Instalar outro")
            .row(edtArquivo.file("Certificados (*.pfx *.p12)").label("Arquivo (.pfx ou .p12)"),
                 edtSenha.label("Senha").password().columns(3),
                 btnInstalar.action("Instalar", "certificado", [this] { btnInstalarClick(); }));
        lista();
        FormCreate();
        resize(760, sizeHint().height());
    }

    // A file that was chosen and not yet installed is what the user means.
    void BtGravarClick() override
    {
        if (!edtArquivo.isEmpty()) btnInstalarClick();
        if (edtArquivo.isEmpty()) TfrmTelaComum::BtGravarClick();
    }
    void btnInstalarClick()
    {
        QFile file(edtArquivo.path());
        if (!file.open(QIODevice::ReadOnly)) return void(edtArquivo.refuse("Informe o arquivo do certificado"));
        QString installed;
        try {
            installed = Certificados::instalar(file.readAll(), edtSenha.text());
        } catch (const EBrDFeException &erro) { // mostly a mistyped password
            return void(edtSenha.refuse(erro.message()));
        }
        edtArquivo.clear();
        edtSenha.clear();
        lista();
        tbCertificados.locate("SERIE", installed);
        BtGravar.setFocus();
    }

    MemoryTable tbCertificados{{.name = "TITULAR", .size = 100, .label = "Titular"},
                               {.name = "CNPJ", .size = 20, .label = "CNPJ"},
                               {.name = "VENCIMENTO", .type = Column::Type::Date, .label = "Vencimento"},
                               {.name = "SERIE", .size = 40, .label = "Número de série"}};
    CONTROLS(Grid, grdCertificados)
    CONTROLS(PathEdit, edtArquivo)
    CONTROLS(Edit, edtSenha)
    CONTROLS(Button, btnInstalar)

private:
    void lista()
    {
        tbCertificados.close();
        tbCertificados.clear();
        tbCertificados.open();
        for (const TDadosCertificado &one : Certificados::instalados())
            tbCertificados.append({{"TITULAR", one.RazaoSocial},
                                   {"CNPJ", one.CNPJ},
                                   {"VENCIMENTO", one.DataVenc.date()},
                                   {"SERIE", one.NumeroSerie}});
        tbCertificados.first();
    }
};

static const bool supplied = [] {
    Certificados::escolha() = [](const QString &atual) {
        TfrmCertificados form;
        if (!atual.isEmpty() && !form.tbCertificados.locate("SERIE", atual)) form.tbCertificados.moveBeforeFirst();
        return form.exec() == QDialog::Accepted ? form.tbCertificados.string("SERIE") : QString();
    };
    return true;
}();
