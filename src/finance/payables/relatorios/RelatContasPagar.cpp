// Lists payables: one after the other, by supplier, or as a spreadsheet.
#include "app/FormRegistry.h"
#include "app/forms/ModeloRelatorio.h"
#include "app/forms/Selecao.h"
#include "finance/Listas.h"
#include "finance/payables/Campos.h"
#include "finance/payables/contas/ContaPagar.h"
#include "ui/keyedit.h"

namespace {

// Only those that are fully classified: with supplier, cost centre, item of the chart and group.
constexpr const char *payables = R"(
    select C.CODIGO, C.DESCRICAO, C.DATA_REALIZADO, C.DATA_VENCIMENTO, C.VALOR_A_PAGAR, C.VALOR_PAGAMENTO,
           C.VALOR_MULTA, C.VALOR_JUROS, C.VALOR_DESCONTO, CC.DESCRICAO as CENTRO_CUSTO, P.DESCRICAO as PLANO_CONTA,
           G.DESCRICAO as GRUPO_CONTA, B.DESCRICAO as CONTA_BANCARIA, F.RAZAO_SOCIAL, F.CNPJ
    from CONTAS_FINANCEIRO C
    join FORNECEDOR F on F.CNPJ = C.FORNECEDOR_CNPJ
    join CENTRO_CUSTO CC on CC.COD_CENTRO_CUSTO = C.COD_CENTRO_CUSTO
    join PLANO_DE_CONTAS P on P.COD_PLANO_CONTA = C.COD_PLANO_CONTA
    join CONTAS_FINANCEIRO_GRUPO G on G.COD_CONTAS_FINANCEIRO_GRUPO = C.COD_CONTAS_FINANCEIRO_GRUPO
    left join CONTA_BANCARIA B on B.COD_CONTA_BANCARIA = C.COD_CONTA_BANCARIA)";

} // namespace

class TfrmRelatContas_Pagar_Receber : public TfrmModeloRelatorio
{
public:
    TfrmRelatContas_Pagar_Receber()
    {
        Titulo("Relatório de Contas a Pagar e Receber");
        MontaEscolhas();
        MontaPagina();
        MontaFiltro();
        tipoSemResultado = Message::Kind::Information;
        semResultado += ".\r\nSomente contas com fornecedor, centro de custo, plano de contas e grupo.";
        FormCreate();
    }

    QUERIES(qrFornecedor, qrPlanoConta, qrCentroCusto, qrDocumentoTipo, qrGrupoConta, qrFormaPgto, qrConta, qrFilial)
    CONTROLS(DocumentEdit, edtCnpj)
    CONTROLS(LookupBox, edtFornecedor, edtPlanoConta, edtCentroCusto, edtTipoDocumento, edtGrupoConta, edtFormaPgto,
             edtConta)
    CONTROLS(Button, btnNiveis)
    CONTROLS(DateEdit, edtVencInicio, edtVencFim, edtPrevisaoInicio, edtPrevisaoFim, edtEmissaoInicio, edtEmissaoFim,
             edtPgtoInicio, edtPgtoFim)
    CONTROLS(RadioGroup, rdgSituacao, rdgRelatorio, rdgOrdem)
    CONTROLS(Selecao, selFiliais)

protected:
    Listagem Escolhida() override
    {
        enum { Lista, PorFornecedor, Planilha };
        const int relatorio = rdgRelatorio.index();
        const QString porFornecedor = "F.RAZAO_SOCIAL, F.CNPJ, ";
        const bool agrupa = relatorio == PorFornecedor || rdgOrdem.index() >= 2;
        const bool porPagamento = rdgOrdem.index() == 1 || rdgOrdem.index() == 2;
        return {.titulo = "Contas - Financeiro",
                .modelo = relatorio == Lista           ? "finance/payables/contas"
                          : relatorio == PorFornecedor ? "finance/payables/contas_por_fornecedor"
                                                       : "finance/payables/contas_planilha",
                .sql = payables,
                .ordem = (agrupa ? porFornecedor : QString())
                         + (porPagamento ? "C.DATA_REALIZADO" : "C.DATA_VENCIMENTO") + ", C.CODIGO",
                .saida = relatorio == Planilha ? Listagem::Planilha : Listagem::Tela};
    }

private:
    void MontaEscolhas()
    {
        edtFornecedor.lists(Listas::Fornecedores(qrFornecedor), "RAZAO_SOCIAL", {"CNPJ"})
            .search("Pesquisa Fornecedores");
        edtCnpj.of(edtFornecedor, "CNPJ", "CNPJ não encontrado");
        edtPlanoConta.lists(Listas::PlanoDeContas(qrPlanoConta, u'S'), "DESCRICAO", {"CODIGO_DESCRITIVO"})
            .search("Pesquisa Plano de Contas");
        edtCentroCusto.lists(Listas::CentrosDeCusto(qrCentroCusto), "DESCRICAO", {"GRUPO"})
            .search("Pesquisa Centro de Custos");
        edtTipoDocumento.lists(Listas::TiposDeDocumento(qrDocumentoTipo), "DESCRICAO")
            .search("Pesquisa Tipo de Documento");
        edtGrupoConta.lists(Listas::GruposDeContas(qrGrupoConta), "DESCRICAO");
        edtFormaPgto.lists(Listas::FormasDePagamento(qrFormaPgto), "DESCRICAO");
        edtConta.lists(Listas::ContasBancarias(qrConta), "DESCRICAO", {"BANCO_DESCRICAO"})
            .search("Pesquisa Conta Bancária");
        rdgSituacao.choices(SituacoesDaConta()).inColumn().setIndex(0);
        rdgRelatorio.choices({"Listagem", "Por Fornecedor", "Dados para Excel"}).inColumn().setIndex(0);
        rdgOrdem.choices({"Data Vencimento", "Data Pgto", "Fornecedor / Data Pgto", "Fornecedor / Data Venc."})
            .inColumn()
            .setIndex(0);
    }

    void MontaPagina()
    {
        Conteudo
            .row(edtCnpj.label("CNPJ/CPF").columns(3), edtFornecedor.label("Fornecedor").columns(5),
                 together(edtPlanoConta.label("Plano de Contas").columns(4),
                          BotaoNiveis(btnNiveis, edtPlanoConta, [] { return u'S'; })))
            .row(edtCentroCusto.label("Centro de Custos").columns(4),
                 edtTipoDocumento.label("Tipo de Documento").columns(4),
                 edtGrupoConta.label("Grupo de Contas").columns(4))
            .row(edtFormaPgto.label("Forma de Pagamento").columns(4), edtConta.label("Conta Bancária").columns(4))
            .row(edtVencInicio.label("Vencimento entre").columns(3), edtVencFim.label("e").columns(3),
                 edtPrevisaoInicio.label("Previsão entre").columns(3), edtPrevisaoFim.label("e").columns(3))
            .row(edtEmissaoInicio.label("Emissão entre").columns(3), edtEmissaoFim.label("e").columns(3),
                 edtPgtoInicio.label("Pagamento entre").columns(3), edtPgtoFim.label("e").columns(3))
            .row(box("Situação").columns(2).row(rdgSituacao), box("Relatório").columns(3).row(rdgRelatorio),
                 box("Ordenar por").columns(3).row(rdgOrdem),
                 selFiliais.de(Listas::Filiais(qrFilial), "APELIDO", "Pesquisa Filiais")
                     .title("Selecionar Filiais")
                     .columns(4));
    }

    void MontaFiltro()
    {
        filtros.igual(edtFornecedor, "C.FORNECEDOR_CNPJ", " - Fornecedor: %1")
            .outro([this](Condicao &condicao) { FiltraSituacao(condicao, SituacaoDaConta(rdgSituacao.index())); })
            .igual(edtPlanoConta, "C.COD_PLANO_CONTA", " - Plano de contas: %1")
            .igual(edtCentroCusto, "C.COD_CENTRO_CUSTO", " - Centro de Custo: %1")
            .igual(edtTipoDocumento, "C.COD_TIPO_DOCUMENTO", " - Tipo de Doc.: %1")
            .igual(edtGrupoConta, "C.COD_CONTAS_FINANCEIRO_GRUPO", " - Grupo: %1")
            .igual(edtFormaPgto, "C.COD_FORMA_PAGAMENTO", " - Forma Pgto: %1")
            .igual(edtConta, "C.COD_CONTA_BANCARIA", " - Conta Bancária: %1")
            .periodo(edtVencInicio, edtVencFim, "C.DATA_VENCIMENTO", " - Vencimento: %1 a %2")
            // It is paid when it falls due, unless another day was typed.
            .periodo(edtPrevisaoInicio, edtPrevisaoFim, "coalesce(C.DATA_PREVISAO, C.DATA_VENCIMENTO)",
                     " - Previsão: %1 a %2")
            .periodo(edtEmissaoInicio, edtEmissaoFim, "C.DATA_EMISSAO", " - Emissão: %1 a %2")
            .periodo(edtPgtoInicio, edtPgtoFim, "C.DATA_REALIZADO", " - Pagamento: %1 a %2")
            .umDe(selFiliais.escolhidos, "COD_FILIAL", "C.COD_FILIAL", " - Filiais: %1", "APELIDO");
    }
};
REGISTER_FORM(TfrmRelatContas_Pagar_Receber);
