// The tables and the page of the entry invoices.
#include "app/CadastroRapido.h"
#include "app/Listas.h"
#include "fiscal/notas/ItensNotaEntrada.h"
#include "fiscal/notas/LancamentoNotasEntradas.h"

void TfrmLancamentoNotasEntrada::DescreveTabelas()
{
    TbPrincipal
        .select("SELECT NF_ENTRADA.*, "
                "(select F.RAZAO_SOCIAL from FORNECEDOR F where F.CNPJ = NF_ENTRADA.FORNECEDOR) AS NOME_FORNECEDOR "
                "FROM NF_ENTRADA where COD_FILIAL = :filial")
        .key("NUMERO_NOTA")
        .key("SERIE")
        .key("FORNECEDOR")
        .editable()
        .orderedBy("NUMERO_NOTA", "Nº da NF")
        .orderedBy("SERIE", "Série da NF")
        .orderedBy("MODELO", "Modelo da NF")
        .orderedBy("FORNECEDOR", "Fornecedor")
        .orderedBy("DATA_EMISSAO", "Emissão")
        .orderedBy("VALOR_TOTAL_NF", "Valor Total")
        .orderedBy("CFOP_ENTRADA", "CFOP Entrada")
        .parameter("filial", Dados->qrFilial.value("COD_FILIAL"));
    grdPesquisa.shows(TbPrincipal, {"NUMERO_NOTA",
                                    "SERIE",
                                    "MODELO",
                                    "FORNECEDOR",
                                    {"NOME_FORNECEDOR", "Razão Social"},
                                    "DATA_EMISSAO",
                                    "VALOR_TOTAL_NF",
                                    "CFOP_ENTRADA"});
    qrItensNota
        .select("SELECT * FROM ITENS_NF_ENTRADA where NUMERO_NOTA = :NUMERO_NOTA and SERIE_NOTA = :SERIE "
                "and FORNECEDOR = :FORNECEDOR order by DESCRICAO_PRODUTO")
        .key("CODIGO")
        .key("FORNECEDOR")
        .editable();
    qryCTRC_Entrada
        .select("SELECT * FROM CTRC_ENTRADA where NUMERO_NOTA = :NUMERO_NOTA and SERIE = :SERIE "
                "and FORNECEDOR = :FORNECEDOR")
        .key("NUMERO_NOTA")
        .key("SERIE")
        .key("FORNECEDOR")
        .editable();
    for (const QString &chave : TbPrincipal.keys()) {
        qrItensNota.parameter(chave, {});
        qryCTRC_Entrada.parameter(chave, {});
    }

    qrFornecedor
        .select("SELECT FORNECEDOR.*, UF.DESCRICAO AS UF FROM FORNECEDOR "
                "LEFT JOIN UF ON UF.COD_UF = FORNECEDOR.COD_UF")
        .key("CNPJ")
        .orderedBy("RAZAO_SOCIAL", "Razão Social")
        .orderedBy("CNPJ", "CNPJ/CPF")
        .orderedBy("NOME_FANTASIA", "Fantasia")
        .orderedBy("ENDERECO_CIDADE", "Cidade");
    Listas::Abre(qrFornecedor);
    TbPrincipal.column("FORNECEDOR").editMask = qrFornecedor.column("CNPJ").editMask;
    qrTipoDocumento.select("SELECT * FROM TIPO_DE_DOCUMENTOS")
        .key("COD_TIPO_DOCUMENTO")
        .orderedBy("DESCRICAO", "Descrição")
        .orderedBy("COD_TIPO_DOCUMENTO", "Código");
    Listas::Abre(qrTipoDocumento);
    Listas::Cadastro(qrItemFiscal, "ITEM_TIPO_FISCAL", "CODIGO_ITEM_TIPO_FISCAL");
}

void TfrmLancamentoNotasEntrada::MontaPagina()
{
    edtDataEmissao.onExit([this] { AcompanhaEmissao(); });
    edtTipoDocumento.lists(qrTipoDocumento, "DESCRICAO").search("Pesquisa Tipo de Documento").onChange([this] {
        pgDetalhes.setPageVisible(tabCtrc, EhCtrc());
    });
    edtCfopEntrada.lists(Listas::Cfops(qrCfopEntrada), "NOME").search("Pesquisa CFOP");
    edtFornecedor.lists(qrFornecedor, "RAZAO_SOCIAL", {"CNPJ"}).search("Pesquisa Fornecedores");
    edtCnpj.of(edtFornecedor, "CNPJ").onUnknown([this](auto &cnpj) { return CadastraFornecedor(cnpj, edtCnpj); });
    btnAdd.action("Itens", "adicionar", [this] { btnAddClick(); }).hint("Incluir ou alterar itens").whileEditing();
    BitBtn2.action("Excluir", "remover", [this] { BitBtn2Click(); }).whileEditing();
    BitBtn1.action("Aplicar a regra", "atualizar", [this] { BitBtn1Click(); }).whileEditing();

    MontaValores();
    MontaCtrc();
    tabObservacoes.of(TbPrincipal)
        .row(edtObs.bind("OBS").lines(3).columns(8),
             box()
                 .columns(4)
                 .of(TbPrincipal)
                 .row(edtDataCadastro.bind("DATA_LANCAMENTO").label("Data Cadastro").readOnly())
                 .row(edtUsuario.lists(Listas::Usuarios(qrUsuario), "NOME")
                          .bind("COD_USUARIO")
                          .label("Usuário")
                          .readOnly()));
    tabItemFiscal.of(TbPrincipal)
        .row(edtItemFiscal.lists(qrItemFiscal, "DESCRICAO")
                 .bind("CODIGO_ITEM_TIPO_FISCAL")
                 .label("Item Fiscal")
                 .search({}),
             together(edtCFOP.lists(Listas::Cfops(qrCfop), "NOME")
                          .search("Pesquisa CFOP")
                          .bind("COD_CFOP")
                          .label("CFOP Saída"),
                      BitBtn1));
    pgDetalhes.page(tabValores, "Valores")
        .page(tabObservacoes, "Observações")
        .page(tabCtrc, "Dados CTRC")
        .page(tabItemFiscal, "Regra do CFOP");

    Manutencao.wide()
        .row(edtNumNota.bind("NUMERO_NOTA").label("Nº da Nota").important().columns(2),
             edtModelo.bind("MODELO").label("Modelo").important().columns(1),
             edtSerie.bind("SERIE").label("Série").columns(1),
             edtSubSerie.bind("SUB_SERIE").label("Subsérie").columns(1),
             edtDataEmissao.bind("DATA_EMISSAO").label("Data Emissão").important().columns(2),
             edtDataEntrada.bind("DATA_ENTRADA").label("Data Entrada").important().columns(2),
             edtTipoDocumento.bind("COD_TIPO_DOCUMENTO").label("Tipo de Documento").columns(3))
        .row(edtChaveDocFiscal.bind("CHAVE_FISCAL").label("Chave do documento fiscal (ex.: chave da NF-e)").columns(5),
             edtCfopEntrada.bind("CFOP_ENTRADA").label("CFOP Entrada").important().columns(7))
        .row(edtCnpj.label("CNPJ/CPF").important(), edtFornecedor.bind("FORNECEDOR").label("Fornecedor").important(),
             edtFantasia.width(18).bind(qrFornecedor, "NOME_FANTASIA").label("Fantasia").readOnly(),
             edtUF.width(3).bind(qrFornecedor, "UF").label("UF").readOnly(),
             edtTelefone1.bind(qrFornecedor, "TELEFONE1").label("Telefone").readOnly(),
             edtTelefone2.bind(qrFornecedor, "TELEFONE2").label("Telefone").readOnly())
        .row(together(MostraItens(grdItens, cdsItens).lines(4), btnAdd, BitBtn2))
        .row(pgDetalhes);
}

void TfrmLancamentoNotasEntrada::MontaValores()
{
    for (MoneyEdit *parcela : {&edtTotalProdutos, &edtOutrasDespesas, &edtValorIpi, &edtIcmsSubstituicao, &edtDesconto})
        parcela->onExit([this] { AtualizaTotais(); });
    tabValores.of(TbPrincipal)
        .row(edtTotalProdutos.bind("VALOR_TOTAL_PRODUTOS").label("Total Produtos"),
             edtOutrasDespesas.bind("VALOR_OUTRAS_DESPESAS").label("Outras Despesas"),
             edtValorIpi.bind("VALOR_IPI").label("Valor IPI"),
             edtIcmsSubstituicao.bind("ICMS_SUBSTITUICAO").label("ICMS Subst."),
             edtDesconto.bind("VALOR_DESCONTO")
                 .label("Desconto")
                 .check([this](const QString &) { return SomaDasParcelas() >= 0 || SoOTotal(); },
                        "O desconto é maior que o valor da nota"),
             edtTotalNota.total().bind("VALOR_TOTAL_NF").label("Total Nota"))
        .row(edtBaseCalculo.bind("BASE_CALCULO").label("Base Cálculo"),
             edtValorIcms.bind("VALOR_ICMS").label("Valor ICMS"),
             edtBaseSubstituicao.bind("BASE_SUBSTITUICAO").label("Base Substit."),
             edtIss.bind("VALOR_ISS").label("ISSQN"), edtOutras.bind("VALOR_OUTROS").label("Outras"),
             edtIsento.bind("VALOR_ISENTO").label("Isento"));
    for (Control *campo : tabValores.fields()) static_cast<Edit *>(campo->widget())->noNegatives().columns(2);
}

void TfrmLancamentoNotasEntrada::MontaCtrc()
{
    tabCtrc.of(qryCTRC_Entrada)
        .row(rdgMotivo.choices({{"Compra", "COMPRA"}, {"Venda", "VENDA"}})
                 .bind("MOTIVACAO_CTRC")
                 .label("Motivo CTRC")
                 .columns(3),
             edtEnvolvidoCnpj.bind("ENVOLVIDO_CNPJ").label("CNPJ/CPF").columns(3),
             edtEnvolvidoNome.capitals().bind("ENVOLVIDO_NOME").label("Nome").columns(4),
             edtEnvolvidoTelefone.bind("ENVOLVIDO_TELEFONE").label("Telefone").columns(2))
        .row(rdgFrete.choices({{"CIF", "C"}, {"FOB", "F"}}).bind("MODALIDADE_FRETE").label("Frete").columns(3),
             edtNumeroNf.bind("NUMERO_NF").label("Nº da Nota").columns(3),
             edtValorNf.bind("VALOR_NF").label("Valor NF").columns(2),
             edtRetencao.bind("RETENCAO_ICMS_ST").label("Retenção ICMS ST").columns(2));
}
