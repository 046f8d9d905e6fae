// The small registers that invoices refer to.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/forms/ModeloCadastro.h"

namespace {

// A code and a description, and whatever the derived form puts below them.
class CadastroDeDescricao : public TFrModeloCadastro
{
protected:
    CadastroDeDescricao(const QString &titulo, const QString &sql, const QString &chave,
                        Message::Kind semDescricao = Message::Kind::Warning)
    {
        Titulo(titulo);
        TbPrincipal.select(sql).key(chave).editable().orderedBy(chave, "Código").orderedBy("DESCRICAO", "Descrição");
        Gera_Codigo = true;
        Maiusculas({"OBS"});
        Manutencao.row(edtCodigo.bind(chave).label("Código").readOnly(),
                       edtDescricao.bind("DESCRICAO").label("Descrição").required("Informe a descrição", semDescricao));
    }

    CONTROLS(NumberEdit, edtCodigo)
    CONTROLS(Edit, edtDescricao)
};

} // namespace

class TfrmCadLocalPagamento : public CadastroDeDescricao
{
public:
    TfrmCadLocalPagamento()
        : CadastroDeDescricao("Local de Pagamento", "SELECT * FROM LOCAL_PAGAMENTO", "COD_LOCAL_PAGAMENTO")
    {
        FormCreate();
    }
};
REGISTER_FORM(TfrmCadLocalPagamento);

class TfrmCadFormaPagamento : public CadastroDeDescricao
{
public:
    TfrmCadFormaPagamento()
        : CadastroDeDescricao("Forma de Pagamento", "SELECT * FROM FORMA_PAGAMENTO", "COD_FORMA_PAGAMENTO")
    {
        Manutencao.row(cbxAVista.bind("PGTO_A_VISTA").says("Este tipo de Pgto é a Vista"));
        FormCreate();
    }
    CONTROLS(CheckBox, cbxAVista)
};
REGISTER_FORM(TfrmCadFormaPagamento);

class TfrmCadTipoMovimentacaoDuplicata : public CadastroDeDescricao
{
public:
    TfrmCadTipoMovimentacaoDuplicata()
        : CadastroDeDescricao("Tipo Mov. Duplicatas", "SELECT * FROM TIPO_MOVIMENTACAO_DUPLICATA",
                              "COD_TIPO_MOVIMEN_DUPL", Message::Kind::Information)
    {
        FormCreate();
    }
};
REGISTER_FORM(TfrmCadTipoMovimentacaoDuplicata);

// Customers who share a due day, a kind of collection and an agreement with a bank.
class TfrmCadGrupoFaturamento : public CadastroDeDescricao
{
public:
    TfrmCadGrupoFaturamento()
        : CadastroDeDescricao("Grupo de Faturamento",
                              "SELECT GRUPO_FATURAMENTO.*, (SELECT T.DESCRICAO FROM TIPO_COBRANCA_FATURAMENTO T WHERE "
                              "T.COD_TIPO_COBRANCA_FATURAMENTO = GRUPO_FATURAMENTO.COD_TIPO_COBRANCA_FATURAMENTO) AS "
                              "TIPO FROM GRUPO_FATURAMENTO",
                              "COD_GRUPO_FATURAMENTO")
    {
        TbPrincipal.orderedBy("DIA_VENCIMENTO", "Dia Venc.");
        grdPesquisa.shows(TbPrincipal, {"COD_GRUPO_FATURAMENTO", "DESCRICAO", "DIA_VENCIMENTO",
                                        {"TIPO", "Tipo de Cobrança"}});
        Listas::Cadastro(qrTipoCobranca, "TIPO_COBRANCA_FATURAMENTO", "COD_TIPO_COBRANCA_FATURAMENTO");
        Listas::Cadastro(qrConvenio, "CONVENIO_COBRANCA", "COD_CONVENIO");
        edtDia.rule([this] {
            return (edtDia.number() >= 1 && edtDia.number() <= 31) || edtDia.refuse("Informe um dia de 1 a 31");
        });
        Manutencao
            .row(edtDia.bind("DIA_VENCIMENTO").required("Informe o dia de vencimento"),
                 edtTipoCobranca.lists(qrTipoCobranca, "DESCRICAO").bind("COD_TIPO_COBRANCA_FATURAMENTO")
                     .label("Tipo de Cobrança").required("Informe o tipo de cobrança"),
                 edtConvenio.lists(qrConvenio, "DESCRICAO").bind("COD_CONVENIO_COBRANCA")
                     .label("Convênio de Cobrança").required("Informe o convênio para cobrança"))
            .row(mmoObs.bind("OBS").label("Observações"));
        FormCreate();
    }
    QUERIES(qrTipoCobranca, qrConvenio)
    CONTROLS(NumberEdit, edtDia)
    CONTROLS(LookupBox, edtTipoCobranca, edtConvenio)
    CONTROLS(Memo, mmoObs)
};
REGISTER_FORM(TfrmCadGrupoFaturamento);
