// The branches, with what tax documents say about them.
#include "app/Documento.h"
#include "app/Endereco.h"
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "dfe/certificados.h"

class TfrmCadFilial : public TFrModeloCadastro
{
public:
    TfrmCadFilial()
    {
        Titulo("Cadastro de Filiais");
        TbPrincipal.select("SELECT FILIAL.*, UF.DESCRICAO AS UF FROM FILIAL LEFT JOIN UF ON UF.COD_UF = FILIAL.COD_UF")
            .key("COD_FILIAL")
            .key("CNPJ")
            .editable()
            .orderedBy("COD_FILIAL", "Código")
            .orderedBy("APELIDO", "Apelido")
            .orderedBy("CNPJ", "CNPJ")
            .orderedBy("RAZAO_SOCIAL", "Razão Social")
            .orderedBy("CIDADE", "Cidade")
            .orderedBy({"UF", "UF.DESCRICAO", "UF.DESCRICAO DESC", "UF"})
            .orderedBy("STATUS", "Ativa");
        Maiusculas({"IMAGEM_CABECALHO", "CERTIFICADO_DIGITAL", "PASTA_XML_COMPARTILHADOS"});
        Sentenca("A FILIAL", {"COD_FILIAL", "APELIDO"});
        AoInserir([](DataSet &linha) {
            linha.set("COD_FILIAL", ProximoCodigo("FILIAL", "COD_FILIAL"));
            linha.setFlag("STATUS", true);
        });

        Documento(*this, edtCnpj, {});
        Manutencao
            .row(edtCodigo.bind("COD_FILIAL").required("Informe o código").rule([this] { return codigoServe(); }),
                 edtCnpj.bind("CNPJ").required("Informe o CNPJ"),
                 edtApelido.bind("APELIDO").required("Informe o apelido").first(),
                 cbxAtiva.bind("STATUS").says("Ativa").rule([this] { return cbxAtiva.isChecked() || PodeExcluir(); }))
            .row(edtRazaoSocial.bind("RAZAO_SOCIAL").required("Informe a razão social"),
                 edtInscricao.bind("INSCRICAO").label("Inscrição Estadual"))
            .row(edtResponsavel.bind("RESPONSAVEL").label("Responsável"),
                 edtTelefone1.bind("TELEFONE1").label("Telefone 1"), edtTelefone2.bind("TELEFONE2"),
                 edtEmail.bind("EMAIL"))
            .section("Endereço");
        endereco.monta(Manutencao, {.inicio = ""});
        endereco.edtUF.required("Informe a UF");
        Manutencao.section("Documentos fiscais e impressos")
            .row(
                edtRntrc.bind("RNTRC"),
                together(
                    edtCertificado.bind("CERTIFICADO_DIGITAL").label("Número de série do certificado").onSearch([this] {
                        escolheCertificado();
                    }),
                    btnCertificado.action({}, "certificado", [this] { escolheCertificado(); })
                        .hint("Certificados instalados")
                        .whileEditing()),
                edtVencimento.bind("CTE_VENCIMENTO_CERTIFICADO").label("Vencimento"))
            .row(edtPastaXml.folder().bind("PASTA_XML_COMPARTILHADOS"),
                 edtImagem.file("Imagens (*.jpg *.jpeg *.png *.bmp)")
                     .bind("IMAGEM_CABECALHO")
                     .label("Cabeçalho do recibo de autônomo")
                     .hint("Da pasta do sistema o DACTE tem cte/Logo.bmp, e os outros impressos, Cabecalho.jpg"),
                 edtIdentificador.bind("IDENTIFICADOR").label("Local nas minutas"));
        FormCreate();
    }
    // What was changed about the working branch is seen at once.
    ~TfrmCadFilial() override { RelerTabela(Dados->qrFilial, "COD_FILIAL"); }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtCnpj, edtApelido, edtRazaoSocial, edtInscricao, edtResponsavel, edtTelefone1, edtTelefone2,
             edtEmail, edtRntrc, edtCertificado, edtIdentificador)
    CONTROLS(PathEdit, edtPastaXml, edtImagem)
    CONTROLS(DateEdit, edtVencimento)
    CONTROLS(CheckBox, cbxAtiva)
    CONTROLS(Button, btnCertificado)
    Endereco endereco{this};

protected:
    // Nor may it be made inactive: who works as this branch would go on in another one without knowing.
    bool PodeExcluir() override
    {
        const QVariant edited = TbPrincipal.oldValue("COD_FILIAL");
        if (edited == Dados->qrFilial.value("COD_FILIAL"))
            Message::warning("Esta é a sua filial de trabalho.\r\nMude para outra antes de desativá-la ou excluí-la.");
        else if (edited == Dados->tbConfig.value("COD_FILIAL"))
            Message::warning("O sistema é aberto nesta filial.\r\n"
                             "Escolha outra em Parâmetros, Geral, antes de desativá-la ou excluí-la.");
        else return true;
        return false;
    }

private:
    void escolheCertificado()
    {
        const QString serial = Certificados::escolha()(edtCertificado.text());
        if (serial.isEmpty()) return;
        edtCertificado.setValue(serial);
        edtVencimento.setValue(Certificados::abrir(serial)->dados().DataVenc.date());
    }
    // The codes of users and of service calls end in its two digits.
    bool codigoServe()
    {
        if (edtCodigo.number() < 1 || edtCodigo.number() > 99)
            return edtCodigo.refuse("O código da filial vai de 1 a 99");
        // Not Repetido(): that knows a branch by its CNPJ, which two may share.
        const bool isFree =
            edtCodigo.value() == TbPrincipal.oldValue("COD_FILIAL")
            || Dados->IB_Frelvano
                   .value("select 1 from FILIAL where COD_FILIAL = :codigo", {{"codigo", edtCodigo.value()}})
                   .isNull();
        return isFree || edtCodigo.refuse("Código já cadastrado", Message::Kind::Error);
    }
};
REGISTER_FORM(TfrmCadFilial);
