// What the payables form lists and shows.
#include "app/CadastroRapido.h"
#include "finance/Listas.h"
#include "finance/payables/Campos.h"
#include "finance/payables/contas/CadContasPagar.h"
#include "finance/payables/contas/ContaPagar.h"

void TfrmCadContasPagar::DescreveLista()
{
    TbPrincipal
        .select(R"(
            SELECT CONTAS_FINANCEIRO.*, E.NOME AS USUARIO_EMISSAO, P.NOME AS USUARIO_RECEBIMENTO,
                   B.DESCRICAO AS CONTA_MOVIMENTO, F.RAZAO_SOCIAL
            FROM CONTAS_FINANCEIRO
            LEFT JOIN USUARIO E ON E.COD_USUARIO = CONTAS_FINANCEIRO.COD_USUARIO_EMISSAO
            LEFT JOIN USUARIO P ON P.COD_USUARIO = CONTAS_FINANCEIRO.COD_USUARIO_PAGAMENTO
            LEFT JOIN CONTA_BANCARIA B ON B.COD_CONTA_BANCARIA = CONTAS_FINANCEIRO.COD_CONTA_BANCARIA
            LEFT JOIN FORNECEDOR F ON F.CNPJ = CONTAS_FINANCEIRO.FORNECEDOR_CNPJ
            WHERE TABELA_RELACIONADA = 'CONTAS_PAGAR' AND CONTAS_FINANCEIRO.COD_FILIAL = :codfilial)")
        .parameter("codfilial", Dados->qrFilial.value("COD_FILIAL"))
        .key("CODIGO")
        .editable()
        .orderedBy("CODIGO", "Código")
        .orderedBy({"DESCRICAO", "CONTAS_FINANCEIRO.DESCRICAO", "CONTAS_FINANCEIRO.DESCRICAO DESC", "Descrição"})
        .orderedBy("SEU_NUMERO", "Seu Nº")
        .orderedBy("NOSSO_NUMERO", "Nosso Nº")
        .orderedBy("DATA_VENCIMENTO", "Data Venc.")
        .orderedBy("VALOR_A_PAGAR", "Valor a Pagar")
        .orderedBy("DATA_REALIZADO", "Data Realizado")
        .orderedBy("VALOR_PAGAMENTO", "Valor Pago")
        .orderedBy("FORNECEDOR_CNPJ", "CNPJ Fornecedor")
        .orderedBy({"RAZAO_SOCIAL", "F.RAZAO_SOCIAL", "F.RAZAO_SOCIAL DESC", "Fornecedor"})
        .orderedBy({"CONTA_MOVIMENTO", "B.DESCRICAO", "B.DESCRICAO DESC", "Conta"})
        .setOrderingItem(-1);
    for (const char *raro : {"SEU_NUMERO", "NOSSO_NUMERO"}) TbPrincipal.column(raro).width = 8;
    rdgSituacao.choices(SituacoesDaConta()).setIndex(0);
    Acesso.row(rdgSituacao.onChange([this] { FiltraLista(); }));
}

void TfrmCadContasPagar::FiltraLista()
{
    Condicao situacao;
    FiltraSituacao(situacao, SituacaoDaConta(rdgSituacao.index()));
    m_foraDoFiltro = false;
    TbPrincipal.filter(situacao.sql.text, situacao.sql.values).requery();
}

void TfrmCadContasPagar::MontaEscolhas()
{
    edtPlanoConta.lists(Listas::PlanoDeContas(qrPlanoConta, u'S'), "DESCRICAO", {"CODIGO_DESCRITIVO"})
        .search("Pesquisa Plano de Contas");
    edtCentroCusto.lists(Listas::CentrosDeCusto(qrCentroCusto), "DESCRICAO", {"GRUPO"})
        .search("Pesquisa Centro de Custos");
    edtTipoDocumento.lists(Listas::TiposDeDocumento(qrDocumentoTipo), "SIGLA", {"DESCRICAO"})
        .search("Pesquisa Tipo de Documento");
    edtGrupoConta.lists(Listas::GruposDeContas(qrGrupoConta), "DESCRICAO");
    edtFornecedor.lists(Listas::Fornecedores(qrFornecedor), "RAZAO_SOCIAL", {"CNPJ"}).search("Pesquisa Fornecedores");
    edtCnpj.of(edtFornecedor, "CNPJ").onUnknown([this](const QString &cnpj) {
        return CadastraNovo("TfrmCadFornecedor", *this, {{"CNPJ", cnpj}});
    });
    BotaoNiveis(btnNovoPlanoConta, edtPlanoConta, [] { return u'S'; });
    BotaoCadastro(btnNovoCentroCusto, "TfrmCadCentroCusto", edtCentroCusto, "Cadastrar");
    BotaoCadastro(btnNovoTipoDocumento, "TfrmCadTipoDocumento", edtTipoDocumento, "Cadastrar");
    BotaoCadastro(btnNovoFornecedor, "TfrmCadFornecedor", edtFornecedor, "Cadastrar");
}

void TfrmCadContasPagar::MontaPagina()
{
    MontaEscolhas();
    MontaPagamento();
    Manutencao.wide()
        .row(edtCodigo.bind("CODIGO").label("Código").readOnly().columns(1),
             edtDescricao.bind("DESCRICAO").required("Informe a descrição").columns(7),
             edtDataCadastro.bind("DATA_EMISSAO").label("Data Cadastro").readOnly().columns(2),
             edtUsuarioCad.bind("USUARIO_EMISSAO").label("Cadastrado por").readOnly().columns(2))
        .row(edtCnpj.label("CNPJ/CPF").columns(2),
             together(edtFornecedor.bind("FORNECEDOR_CNPJ").label("Fornecedor").columns(4), btnNovoFornecedor),
             edtFantasia.bind(qrFornecedor, "NOME_FANTASIA").readOnly().columns(2),
             edtTelefone1.bind(qrFornecedor, "TELEFONE1").readOnly().columns(2),
             edtTelefone2.bind(qrFornecedor, "TELEFONE2").readOnly().columns(2))
        .row(CodigoDe(edtCodPlanoConta, edtPlanoConta),
             together(edtPlanoConta.bind("COD_PLANO_CONTA")
                          .label("Plano de Contas")
                          .required("Informe o plano de contas")
                          .columns(5),
                      btnNovoPlanoConta),
             CodigoDe(edtCodCentroCusto, edtCentroCusto),
             together(edtCentroCusto.bind("COD_CENTRO_CUSTO").label("Centro de Custos").columns(5), btnNovoCentroCusto))
        .row(ValorObrigatorio(edtValor, "Informe o valor").bind("VALOR_A_PAGAR").label("Valor").columns(2),
             edtVencimento.bind("DATA_VENCIMENTO")
                 .label("Vencimento")
                 .required("Informe a data de vencimento")
                 .columns(2),
             edtPrevisao.bind("DATA_PREVISAO").label("Data Previsão Pgto").columns(2),
             edtCodBarra.bind("CODIGO_DE_BARRAS").label("Cód. Barras ou Nº do Documento").columns(6))
        .row(CodigoDe(edtCodTipoDocumento, edtTipoDocumento),
             together(edtTipoDocumento.bind("COD_TIPO_DOCUMENTO").label("Tipo de Documento").columns(5),
                      btnNovoTipoDocumento),
             edtGrupoConta.bind("COD_CONTAS_FINANCEIRO_GRUPO").label("Grupo de Contas").columns(6))
        .row(mmObs.lines(2).bind("OBS_OUTRAS").label("Observação"))
        .row(pnlPagamento);

    BotaoRegistro(btnPagar.main().action("&Pgto", "dinheiro", [this] { btnPagarClick(); }));
    BotaoRegistro(btnReabrir.action("Estornar", "estornar", [this] { btnReabrirClick(); }));
    BotaoRegistro(btnRepetir.action("Repetir", "copiar", [this] { btnRepetirClick(); }));
    BotaoRegistro(BitBtn1.action("&Recibo", "imprimir", [this] { BitBtn1Click(); }));
    BtProximo.setText("Pró&ximo"); // Alt+P pays
    btnReabrir.hint("Remove o pagamento da conta");
}

void TfrmCadContasPagar::MontaPagamento()
{
    edtFormaPgto.lists(Listas::FormasDePagamento(qrFormaPgto), "DESCRICAO");
    pnlPagamento.of(TbPrincipal)
        .title("Dados do pagamento")
        .row(edtDataPgto.bind("DATA_REALIZADO").label("Data Pgto").readOnly().columns(2),
             edtValorPago.bind("VALOR_PAGAMENTO").label("Valor Pago").readOnly().columns(2),
             edtMulta.bind("VALOR_MULTA").label("Multa").readOnly().columns(2),
             edtJuros.bind("VALOR_JUROS").label("Juros").readOnly().columns(2),
             edtOutros.bind("VALOR_OUTRAS_DESPESAS").label("Outros Acrésc.").readOnly().columns(2),
             edtDesconto.bind("VALOR_DESCONTO").label("Desconto").readOnly().columns(2))
        .row(edtFormaPgto.bind("COD_FORMA_PAGAMENTO").label("Forma de Pagamento").readOnly().columns(4),
             edtPagoPor.bind("USUARIO_RECEBIMENTO").label("Pago por").readOnly().columns(4),
             edtContaMovimento.bind("CONTA_MOVIMENTO").label("Conta Movimentada").readOnly().columns(4));
}
