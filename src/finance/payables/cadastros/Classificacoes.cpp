// The small registers by which payables are sorted.
#include "app/CadastroRapido.h"
#include "app/FormRegistry.h"
#include "app/TiposDeDocumento.h"
#include "app/forms/CadDescricao.h"
#include "finance/Listas.h"

class TfrmCadGrupoConta : public TfrmCadDescricao
{
public:
    TfrmCadGrupoConta() : TfrmCadDescricao("Grupo de Contas", "CONTAS_FINANCEIRO_GRUPO", "COD_CONTAS_FINANCEIRO_GRUPO")
    {
        TbPrincipal.column("DESCRICAO").label = "Nome";
        FormCreate();
    }
};
REGISTER_FORM(TfrmCadGrupoConta);

class TfrmCadTipoDocumento : public TfrmCadDescricao
{
public:
    TfrmCadTipoDocumento() : TfrmCadDescricao("Tipos de Documentos", "TIPO_DE_DOCUMENTOS", "COD_TIPO_DOCUMENTO")
    {
        DescricaoUnica("DESCRICAO");
        edtDescricao.required("Informe a descrição", Message::Kind::Information).rule([this] {
            const QString antes = TbPrincipal.oldValue("DESCRICAO").toString();
            return !TbPrincipal.isModified("DESCRICAO") || !modeloPorTipo.contains(antes)
                   || edtDescricao.refuse("Os arquivos fiscais conhecem este tipo pelo nome " + antes
                                          + ".\r\nCadastre outro tipo");
        });
        TbPrincipal.column("EXIGE_CHAVE").defaultValue = "F";
        Manutencao.row(cbxExigeChave.says("Exige a chave do documento fiscal. Ex.: chave da NF-e").bind("EXIGE_CHAVE"));
        FormCreate();
    }
    CONTROLS(CheckBox, cbxExigeChave)

protected:
    // Received bills of lading are known by its code, and entered again it would get another.
    bool PodeExcluir() override
    {
        if (!modeloPorTipo.contains(TbPrincipal.string("DESCRICAO"))) return true;
        Message::warning("Os arquivos fiscais conhecem este tipo pelo nome.\r\nEle não pode ser excluído.");
        return false;
    }
};
REGISTER_FORM(TfrmCadTipoDocumento);

class TfrmStatusConta : public TfrmCadDescricao
{
public:
    TfrmStatusConta() : TfrmCadDescricao("Status Conta", "STATUS_CONTAS", "COD_STATUS")
    {
        TbPrincipal.column("DESCRICAO").label = "Nome";
        TbPrincipal.column("PERMITE_ALTERAR").defaultValue = "T";
        Manutencao.row(cbxPermiteAlterar.says("Permite Alterar").bind("PERMITE_ALTERAR"));
        FormCreate();
    }
    CONTROLS(CheckBox, cbxPermiteAlterar)
};
REGISTER_FORM(TfrmStatusConta);

class TfrmCadGrupoCusto : public TfrmCadDescricao
{
public:
    TfrmCadGrupoCusto() : TfrmCadDescricao("Grupo de Custo", "GRUPO_CUSTO", "COD_GRUPO_CUSTO")
    {
        TbPrincipal.column("DESCRICAO").label = "Nome";
        edtDescricao.required("Informe uma descrição do grupo de custo");
        edtConta.lists(Listas::ContasBancarias(qrConta), "DESCRICAO", {"NOME_BANCO"}).label("Conta Vinculada");
        Manutencao.row(edtConta.bind("COD_CONTA_BANCARIA").required("Informe a conta de origem para pagamento"))
            .row(rdgTipo.choices({{"Entrada", "C"}, {"Saída", "D"}}).bind("DEBITO_CREDITO").label("Tipo Lançamento"));
        FormCreate();
    }
    QUERIES(qrConta)
    CONTROLS(LookupBox, edtConta)
    CONTROLS(RadioGroup, rdgTipo)
};
REGISTER_FORM(TfrmCadGrupoCusto);

class TfrmCadCentroCusto : public TfrmCadDescricao
{
public:
    TfrmCadCentroCusto() : TfrmCadDescricao("Centro de Custos", "CENTRO_CUSTO", "COD_CENTRO_CUSTO")
    {
        edtGrupo.lists(Listas::Cadastro(qrGrupo, "GRUPO_CUSTO", "COD_GRUPO_CUSTO"), "DESCRICAO")
            .search("Pesquisa Grupo de Custo", btnPesquisaEmpresa);
        Manutencao.row(together(edtGrupo.bind("COD_GRUPO_CUSTO"),
                                BotaoCadastro(btnNovaEmpresa, "TfrmCadGrupoCusto", edtGrupo, "Cadastrar Grupo")));
        FormCreate();
    }
    QUERIES(qrGrupo)
    CONTROLS(LookupBox, edtGrupo)
    CONTROLS(Button, btnPesquisaEmpresa, btnNovaEmpresa)
};
REGISTER_FORM(TfrmCadCentroCusto);
