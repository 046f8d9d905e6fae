// Kinds of things that the carrier buys, each with rules that turn the supplier's CFOP into the one of the entry.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ConfirmarExcluir.h"
#include "app/forms/ModeloCadastro.h"

class TfrmCadTipoItensFiscais : public TFrModeloCadastro
{
public:
    TfrmCadTipoItensFiscais()
    {
        Titulo("Tipo de Itens Fiscais");
        TbPrincipal.select("SELECT * FROM ITEM_TIPO_FISCAL")
            .key("CODIGO_ITEM_TIPO_FISCAL")
            .editable()
            .orderedBy("CODIGO_ITEM_TIPO_FISCAL", "Código")
            .orderedBy("DESCRICAO", "Descrição");
        TbPrincipal.setOrderingItem(2);
        Gera_Codigo = true;
        Maiusculas();
        Sentenca("O TIPO DE ITEM FISCAL", {"CODIGO_ITEM_TIPO_FISCAL", "DESCRICAO"});
        qrRegras
            .select(R"(
            select ITEM_TIPO_FISCAL_REGRAS.*, S.COD_CFOP || ' - ' || S.DESCRICAO as CFOP_EMISSAO,
                   E.COD_CFOP || ' - ' || E.DESCRICAO as CFOP_ENTRADA
            from ITEM_TIPO_FISCAL_REGRAS
            left join CFOP S on S.COD_CFOP = COD_CFOP_EMISSAO
            left join CFOP E on E.COD_CFOP = COD_CFOP_ENTRADA
            where CODIGO_ITEM_TIPO_FISCAL = :codTipoFiscal order by CODIGO)")
            .key("CODIGO", "GEN_ITEM_TIPO_FISCAL_REGRAS")
            .editable()
            .parameter("codTipoFiscal", {});
        qrRegras.column("CFOP_EMISSAO").label = "CFOP de emissão na NF for";
        qrRegras.column("CFOP_ENTRADA").label = "CFOP de entrada no sistema será";

        edtCfopEmissao.lists(Listas::Cfops(qrCFOP_Emissao), "NOME").search("Pesquisa CFOP");
        edtCfopEntrada.lists(Listas::Cfops(qrCFOP_Entrada), "NOME").search("Pesquisa CFOP");
        BitBtn1.action("Incluir", "adicionar", [this] { BitBtn1Click(); }).whileEditing();
        BitBtn2.action("Excluir", "remover", [this] { BitBtn2Click(); }).whileEditing();
        Manutencao
            .row(edtCodigo.bind("CODIGO_ITEM_TIPO_FISCAL").label("Código").readOnly(),
                 edtDescricao.bind("DESCRICAO").required("Informe a descrição"))
            .section("Regras")
            .row(edtCfopEmissao.label("Quando o CFOP emitido for"), edtCfopEntrada.label("O CFOP de entrada deve ser"))
            .row(together(grdRegras.shows(qrRegras, {"CFOP_EMISSAO", "CFOP_ENTRADA"}), BitBtn1, BitBtn2));
        FormCreate();
    }

    void AtualizaTela() override
    {
        qrCFOP_Emissao.moveBeforeFirst();
        qrCFOP_Entrada.moveBeforeFirst();
        qrRegras.parameter("codTipoFiscal", TbPrincipal.value("CODIGO_ITEM_TIPO_FISCAL")).reopen();
    }

    bool BtGravarClick() override
    {
        if (Editando() && !edtCfopEmissao.isEmpty() && !edtCfopEntrada.isEmpty()) BitBtn1Click(); // without "Incluir"
        return TFrModeloCadastro::BtGravarClick();
    }

    void BitBtn1Click()
    {
        if (edtCfopEmissao.isEmpty() && edtCfopEntrada.isEmpty())
            return BtGravar.setFocus(); // one Enter more: that was the last
        if (!edtCfopEmissao.accepts() || !edtCfopEntrada.accepts()) return;
        // A new type takes its code before a rule names it. Cancelling deletes it again, and its rules with it.
        if (TbPrincipal.state() == DataState::Insert && !TbPrincipal.isRetained()) TbPrincipal.postRetaining();
        qrRegras.insert();
        qrRegras.set("CODIGO_ITEM_TIPO_FISCAL", TbPrincipal.value("CODIGO_ITEM_TIPO_FISCAL"));
        qrRegras.set("COD_CFOP_EMISSAO", edtCfopEmissao.value());
        qrRegras.set("COD_CFOP_ENTRADA", edtCfopEntrada.value());
        qrRegras.post();
        ReleTela();
        edtCfopEmissao.focus(); // for the next one
    }

    void BitBtn2Click()
    {
        if (ConfirmaRetirada(qrRegras, qrRegras.string("CFOP_EMISSAO") + "\r\n" + qrRegras.string("CFOP_ENTRADA")))
            qrRegras.remove();
    }

    QUERIES(qrRegras, qrCFOP_Emissao, qrCFOP_Entrada)
    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao)
    CONTROLS(LookupBox, edtCfopEmissao, edtCfopEntrada)
    CONTROLS(Grid, grdRegras)
    CONTROLS(Button, BitBtn1, BitBtn2)
};
REGISTER_FORM(TfrmCadTipoItensFiscais);
