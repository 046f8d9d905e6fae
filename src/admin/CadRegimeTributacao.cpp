// The tax regimes, one of which is the company's. The settings lead here.
#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"

class TfrmCadRegimeTributacao : public TFrModeloCadastro
{
public:
    TfrmCadRegimeTributacao()
    {
        Titulo("Regimes de Tributação");
        TbPrincipal.select("SELECT * FROM REGIME_TRIBUTACAO").key("CODIGO_REGIME_TRIBUTACAO").editable()
            .orderedBy("DESCRICAO", "Descrição").orderedBy("PORCENTAGEM_DESCONTO", "Fator de desconto");
        Gera_Codigo = true;
        DescricaoUnica("DESCRICAO");
        Maiusculas();
        Sentenca("O REGIME DE TRIBUTACAO", {"CODIGO_REGIME_TRIBUTACAO", "DESCRICAO"});
        Manutencao
            .row(edtCodigo.bind("CODIGO_REGIME_TRIBUTACAO").label("Código").readOnly(),
                 edtDescricao.bind("DESCRICAO").required("Informe a descrição").rule([this] {
                     return !TbPrincipal.isModified("DESCRICAO") || !EhSimples()
                            || edtDescricao.refuse("O CT-e e os livros conhecem este regime pelo nome");
                 }))
            .row(edtDesconto.places(4).noNegatives().bind("PORCENTAGEM_DESCONTO")
                     .hint("0,2000 desconta 20 % do ICMS").rule([this] {
                         return edtDesconto.money() <= 1 || edtDesconto.refuse("Informe 0,2000 para 20 %");
                     }));
        FormCreate();
    }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao)
    CONTROLS(MoneyEdit, edtDesconto)

protected:
    // A month is assessed by the factor of its regime once it is over, and whenever it is made again.
    bool Confere() override
    {
        return TFrModeloCadastro::Confere()
               && (!TbPrincipal.isModified("PORCENTAGEM_DESCONTO") || !JaApurou()
                   || edtDesconto.confirm(
                       "O novo fator valeria para todos os meses da empresa neste regime,\r\n"
                       "também o que está por apurar. Se ele muda a partir de um dia,\r\n"
                       "cadastre outro regime e escolha-o em Parâmetros, com esse dia em \"Vale desde\"."
                       "\r\n\r\nMudar o fator de todos os meses?"));
    }

    // Who joins it later would enter it by another name.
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
    bool JaApurou()
    {
        return !Dados->IB_Frelvano
                    .value("select first 1 1 from CTRC where VALOR_ICMS > 0 and "
                           "(exists (select * from REGISTRO where CODIGO_REGIME_TRIBUTACAO = :regime) or "
                           "exists (select * from REGIME_ANTERIOR where CODIGO_REGIME_TRIBUTACAO = :regime))",
                           {{"regime", TbPrincipal.value("CODIGO_REGIME_TRIBUTACAO")}})
                    .isNull();
    }
};
REGISTER_FORM(TfrmCadRegimeTributacao);
