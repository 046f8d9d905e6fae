// The small registers that invoices refer to.
#include "app/FormRegistry.h"
#include "app/forms/CadDescricao.h"
#include "finance/Listas.h"
#include "finance/invoices/Duplicata.h"

// Return files name a row of three registers, and nobody could enter it again.
class CadastroDoRetorno : public TfrmCadDescricao
{
protected:
    using TfrmCadDescricao::TfrmCadDescricao;

    bool PodeExcluir() override
    {
        if (edtCodigo.number() != Duplicatas::doRetorno) return true;
        Message::warning("Os retornos do banco usam este registro.\r\nEle não pode ser excluído.");
        return false;
    }
};

class TfrmCadLocalPagamento : public CadastroDoRetorno
{
public:
    TfrmCadLocalPagamento() : CadastroDoRetorno("Local de Pagamento", "LOCAL_PAGAMENTO", "COD_LOCAL_PAGAMENTO")
    {
        Maiusculas();
        FormCreate();
    }
};
REGISTER_FORM(TfrmCadLocalPagamento);

class TfrmCadFormaPagamento : public CadastroDoRetorno
{
public:
    TfrmCadFormaPagamento() : CadastroDoRetorno("Forma de Pagamento", "FORMA_PAGAMENTO", "COD_FORMA_PAGAMENTO")
    {
        Maiusculas();
        Manutencao.row(cbxAVista.bind("PGTO_A_VISTA").says("Este tipo de pagamento é à vista"));
        FormCreate();
    }
    CONTROLS(CheckBox, cbxAVista)
};
REGISTER_FORM(TfrmCadFormaPagamento);

class TfrmCadTipoMovimentacaoDuplicata : public CadastroDoRetorno
{
public:
    TfrmCadTipoMovimentacaoDuplicata()
        : CadastroDoRetorno("Tipo Mov. Duplicatas", "TIPO_MOVIMENTACAO_DUPLICATA", "COD_TIPO_MOVIMEN_DUPL")
    {
        Maiusculas();
        edtDescricao.required({}).rule([this] { // blanks are one
            return !edtDescricao.text().isEmpty()
                   || edtDescricao.refuse("Informe a descrição", Message::Kind::Information);
        });
        FormCreate();
    }
};
REGISTER_FORM(TfrmCadTipoMovimentacaoDuplicata);

// Customers who share a due day, a kind of collection and an agreement with a bank.
class TfrmCadGrupoFaturamento : public TfrmCadDescricao
{
public:
    TfrmCadGrupoFaturamento() : TfrmCadDescricao("Grupo de Faturamento", "GRUPO_FATURAMENTO", "COD_GRUPO_FATURAMENTO")
    {
        Maiusculas({"OBS"});
        TbPrincipal.select(R"(
            SELECT GRUPO_FATURAMENTO.*,
                   (SELECT T.DESCRICAO FROM TIPO_COBRANCA_FATURAMENTO T
                    WHERE T.COD_TIPO_COBRANCA_FATURAMENTO = GRUPO_FATURAMENTO.COD_TIPO_COBRANCA_FATURAMENTO) AS TIPO
            FROM GRUPO_FATURAMENTO)");
        TbPrincipal.orderedBy("DIA_VENCIMENTO", "Dia Venc.");
        grdPesquisa.shows(TbPrincipal,
                          {"COD_GRUPO_FATURAMENTO", "DESCRICAO", "DIA_VENCIMENTO", {"TIPO", "Tipo de Cobrança"}});
        Listas::TiposDeCobranca(qrTipoCobranca);
        Listas::Convenios(qrConvenio);
        static const QString semDia = "\r\nSem dia fixo, informe 0: vale a data média dos CTRCs, mais os dias que "
                                      "estão em Parâmetros, Faturamento.";
        edtDia.rule([this] {
            return (edtDia.number() >= 0 && edtDia.number() <= 31)
                   || edtDia.refuse("Informe um dia de 1 a 31." + semDia);
        });
        Manutencao
            .row(edtDia.bind("DIA_VENCIMENTO")
                     .label("Dia Venc. (no mês seguinte)")
                     .required("Informe o dia de vencimento." + semDia),
                 edtTipoCobranca.lists(qrTipoCobranca, "DESCRICAO")
                     .bind("COD_TIPO_COBRANCA_FATURAMENTO")
                     .label("Tipo de Cobrança")
                     .required("Informe o tipo de cobrança"),
                 edtConvenio.lists(qrConvenio, "DESCRICAO", {"BANCO", "SITUACAO"})
                     .bind("COD_CONVENIO_COBRANCA")
                     .label("Convênio de Cobrança")
                     .required("Informe o convênio para cobrança"))
            .row(mmoObs.bind("OBS").label("Observações"));
        FormCreate();
    }
    QUERIES(qrTipoCobranca, qrConvenio)
    CONTROLS(NumberEdit, edtDia)
    CONTROLS(LookupBox, edtTipoCobranca, edtConvenio)
    CONTROLS(Memo, mmoObs)
};
REGISTER_FORM(TfrmCadGrupoFaturamento);
