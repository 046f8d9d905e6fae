// The accountants. The one whom a branch engages today is named in its tax file, and may fetch its CT-es.
#include "app/Endereco.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloCadastro.h"
#include "ui/keyedit.h"

class TfrmCadContabilidade : public TFrModeloCadastro
{
public:
    TfrmCadContabilidade()
    {
        Titulo("Cadastro de Contabilidades");
        TbPrincipal.select("SELECT * FROM CONTABILIDADE")
            .key("COD_CONTABILIDADE")
            .editable()
            .orderedBy("COD_CONTABILIDADE", "Código")
            .orderedBy("RAZAO_SOCIAL", "Razão Social")
            .orderedBy("CNPJ", "CNPJ")
            .orderedBy("ENDERECO_CIDADE", "Cidade")
            .orderedBy("TELEFONE", "Telefone");
        TbPrincipal.setOrderingItem(2);
        Gera_Codigo = true;
        Maiusculas();
        Sentenca("A CONTABILIDADE", {"COD_CONTABILIDADE", "RAZAO_SOCIAL"});
        AoInserir([](DataSet &linha) { linha.set("FILIAL", Dados->qrFilial.value("COD_FILIAL")); });

        Manutencao
            .row(edtCodigo.bind("COD_CONTABILIDADE").readOnly(), edtCnpj.bind("CNPJ").label("CNPJ"),
                 edtRazaoSocial.bind("RAZAO_SOCIAL").label("Razão Social").required("Informe a razão social"))
            .row(edtCpf.bind("CPF").label("CPF do contador"), edtCrc.bind("CRC"), edtTelefone.bind("TELEFONE"),
                 edtFax.bind("FAX"), edtEmail.bind("EMAIL"))
            .section("Endereço");
        endereco.monta(Manutencao, {.codUf = "ENDERECO_COD_UF"});
        endereco.edtUF.required("Informe a UF");
        Manutencao.section("Vigência")
            .row(edtFilial.lists(Listas::Filiais(qrFilial), "APELIDO")
                     .bind("FILIAL")
                     .label("Filial atendida")
                     .required("Informe a filial atendida.\r\nQuem atende várias é cadastrado uma vez para cada uma."),
                 edtDataInicio.bind("DATA_INICIO").label("Desde"),
                 edtDataFim.bind("DATA_FIM")
                     .label("Até")
                     .hint("Vazia na contabilidade atual, que vai no SPED Fiscal e pode baixar os CT-es na SEFAZ"));
        FormCreate();
    }

    QUERIES(qrFilial)
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(DocumentEdit, edtCnpj, edtCpf)
    CONTROLS(Edit, edtRazaoSocial, edtCrc, edtTelefone, edtFax, edtEmail)
    CONTROLS(LookupBox, edtFilial)
    CONTROLS(DateEdit, edtDataInicio, edtDataFim)
    Endereco endereco{this};
};
REGISTER_FORM(TfrmCadContabilidade);
