// The tax regimes, one of which is the company's. The settings lead here.
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"

class TfrmCadRegimeTributacao : public TFrModeloCadastro
{
public:
    TfrmCadRegimeTributacao()
    {
        Titulo("Regimes de Tributação");
        TbPrincipal.select("SELECT * FROM REGIME_TRIBUTACAO")
            .key("CODIGO_REGIME_TRIBUTACAO")
            .editable()
            .orderedBy("DESCRICAO", "Descrição")
            .orderedBy("PORCENTAGEM_DESCONTO", "Fator de desconto");
        Gera_Codigo = true;
        DescricaoUnica("DESCRICAO");
        Maiusculas();
        Sentenca("O REGIME DE TRIBUTAÇÃO", {"CODIGO_REGIME_TRIBUTACAO", "DESCRICAO"});
        Manutencao
            .row(edtCodigo.bind("CODIGO_REGIME_TRIBUTACAO").label("Código").readOnly(),
                 edtDescricao.bind("DESCRICAO").required("Informe a descrição").rule([this] {
                     return !TbPrincipal.isModified("DESCRICAO") || !EhSimples()
                            || edtDescricao.refuse("O CT-e e os livros conhecem este regime pelo nome");
                 }))
            .row(edtDesconto.places(4)
                     .noNegatives()
                     .bind("PORCENTAGEM_DESCONTO")
                     .hint("0,2000 desconta 20 % do ICMS")
                     .rule([this] {
                         return edtDesconto.money() <= 1 || edtDesconto.refuse("Informe 0,2000 para 20 %");
                     }));
        FormCreate();
    }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao)
    CONTROLS(MoneyEdit, edtDesconto)

protected:
    // A company that changes to it later would enter it anew, by a name that nobody knows.
    bool PodeExcluir() override
    {
        if (!EhSimples()) return true;
        Message::warning("O CT-e e os livros conhecem este regime pelo nome.\r\nEle não pode ser excluído.");
        return false;
    }

private:
    bool EhSimples() const
    {
        return TbPrincipal.oldValue("DESCRICAO").toString().trimmed().toUpper() == u"SIMPLES NACIONAL";
    }
};
REGISTER_FORM(TfrmCadRegimeTributacao);
