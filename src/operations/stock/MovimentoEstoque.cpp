#include "operations/stock/MovimentoEstoque.h"

#include "app/CadastroRapido.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/ConfirmarExcluir.h"
#include "base/atend.h"
#include "base/clock.h"
#include "operations/DocumentoOuCei.h"

TfrmMovimentoEstoque::TfrmMovimentoEstoque(Movimento movimento) : m_movimento(movimento)
{
    const bool entrada = movimento == Movimento::Entrada;
    const QString tabela = entrada ? "ESTOQUE_ENTRADA" : "ESTOQUE_SAIDA";
    m_chave = "COD_" + tabela;
    Gera_Codigo = true;
    DocumentoDaFilial();
    Maiusculas();
    TravaAoEditar();
    AoInserir(FilialDeTrabalho);
    AoInserir([](DataSet &documento) {
        documento.set("COD_USUARIO_LANCAMENTO", Dados->qrUsuario.value("COD_USUARIO"));
        documento.set("DATA_LANCAMENTO", Clock::today());
        documento.set("HORA_LANCAMENTO", Clock::now().time());
    });
    GravaJunto([this] { GravaItens(); });
    TbPrincipal.beforeWrite.push_back([this](DataSet &documento) {
        if (documento.state() == DataState::Delete)
            for (const auto &[produto, quantidade] : ApagaItens()) Move(produto, quantidade);
    });
    qrItens
        .select(QStringLiteral("SELECT I.*, P.DESCRICAO FROM ITEM_%1 I LEFT JOIN PRODUTO_ESTOQUE P "
                               "ON P.COD_PRODUTO = I.COD_PRODUTO WHERE I.COD_%1 = :documento ORDER BY I.CODIGO")
                    .arg(tabela))
        .key("CODIGO")
        .editable();
    PreparaItens(cdsItens, grdItens, movimento);
    Manutencao.row(edtCodigo.bind(m_chave).label("Nº Lançamento").readOnly(),
                   edtData.bind("DATA_LANCAMENTO").label("Data Cadastro").readOnly(),
                   edtUsuario.lists(Listas::Usuarios(qrUsuario), "NOME")
                       .bind("COD_USUARIO_LANCAMENTO")
                       .label(entrada ? "Usuário Lançamento" : "Usuário")
                       .readOnly());
}

void TfrmMovimentoEstoque::Conclui()
{
    TbPrincipal.key(m_chave).editable().parameter("filial", Dados->qrFilial.value("COD_FILIAL")).setOrderingItem(1);
    btnAdd.action({}, "adicionar", [this] { IncluiItens(); }).hint("Incluir itens").whileEditing();
    btnExcluiItem.action({}, "remover", [this] { ExcluiItem(); }).hint("Excluir o item").whileEditing();
    grdItens.label("Itens").rule([this] {
        const bool entrada = m_movimento == Movimento::Entrada;
        return !cdsItens.isEmpty()
               || btnAdd.refuse(entrada ? "Nenhum item foi inserido" : "É necessário informar um item");
    });
    Manutencao.row(together(grdItens, btnAdd, btnExcluiItem)).row(mmoObs.lines(2).bind("OBS").label("Obs"));
    FormCreate();
}

void TfrmMovimentoEstoque::LeItens() { qrItens.parameter("documento", TbPrincipal.value(m_chave)).reopen(); }

void TfrmMovimentoEstoque::AtualizaTela()
{
    LeItens();
    cdsItens.clear();
    if (TbPrincipal.state() != DataState::Insert) cdsItens.copyRows(qrItens);
    cdsItens.first();
}

// One line a product: more of the same raises its quantity.
void TfrmMovimentoEstoque::IncluiItens()
{
    if (!Editando()) return;
    TfrmItensEstoque dialog(m_movimento);
    if (dialog.exec() != Accepted) return;
    MemoryTable &added = dialog.cdsItens;
    for (bool more = added.first(); more; more = added.next()) {
        cdsItens.locate("COD_PRODUTO", added.value("COD_PRODUTO")) ? cdsItens.edit() : cdsItens.insert();
        cdsItens.set("QUANTIDADE", QVariant::fromValue(cdsItens.money("QUANTIDADE") + added.money("QUANTIDADE")));
        for (const char *column : {"COD_PRODUTO", "DESCRICAO", "UNIDADE", "VALOR_UNITARIO"})
            cdsItens.set(column, added.value(column));
        cdsItens.post();
    }
    BtGravar.setFocus();
}

void TfrmMovimentoEstoque::ExcluiItem()
{
    if (!Editando() || !ConfirmaRetirada(cdsItens, cdsItens.string("DESCRICAO"))) return;
    cdsItens.remove();
}

void TfrmMovimentoEstoque::Move(const QVariant &produto, Money quantidade)
{
    if (quantidade.isZero()) return;
    const Money change = m_movimento == Movimento::Entrada ? quantidade : -quantidade;
    Dados->script.execute("update PRODUTO_ESTOQUE set ESTOQUE_ATUAL = coalesce(ESTOQUE_ATUAL, 0) + :quantidade "
                          "where COD_PRODUTO = :produto",
                          {{"quantidade", QVariant::fromValue(change)}, {"produto", produto}});
}

// Returns the change in stock, by product.
std::map<qint64, Money> TfrmMovimentoEstoque::ApagaItens()
{
    const AtEnd asBefore([this, locked = qrItens.isReadOnly()] { qrItens.setReadOnly(locked); });
    qrItens.setReadOnly(false); // a document that is deleted is only viewed
    std::map<qint64, Money> changes;
    for (LeItens(); qrItens.first(); qrItens.remove())
        changes[qrItens.integer("COD_PRODUTO")] -= qrItens.money("QUANTIDADE");
    return changes;
}

void TfrmMovimentoEstoque::GravaItens()
{
    const AtEnd marked([this, row = cdsItens.row()] { cdsItens.moveTo(row); });
    qint64 code = ProximoCodigo(qrItens.table(), "CODIGO"); // not those of the deleted ones
    std::map<qint64, Money> changes = ApagaItens();
    for (bool more = cdsItens.first(); more; more = cdsItens.next()) {
        changes[cdsItens.integer("COD_PRODUTO")] += cdsItens.money("QUANTIDADE");
        qrItens.insert();
        qrItens.set(m_chave, TbPrincipal.value(m_chave));
        for (const QString column : {"COD_PRODUTO", "QUANTIDADE", "UNIDADE", "VALOR_UNITARIO"})
            if (qrItens.columnIndex(column) >= 0) qrItens.set(column, cdsItens.value(column));
        PostaComCodigoLivre(qrItens, "CODIGO", code);
        code = qrItens.integer("CODIGO") + 1;
    }
    for (const auto &[produto, quantidade] : changes) Move(produto, quantidade);
}

bool TfrmMovimentoEstoque::BtExcluirClick()
{
    TransactionGuard whole(Dados->IB_Frelvano);
    if (!TFrModeloCadastro::BtExcluirClick()) return false;
    whole.commit();
    return true;
}

// ---- The two documents ----------------------------------------------------------------------------------------------

class TfrmCadEstoqueEntrada : public TfrmMovimentoEstoque
{
public:
    TfrmCadEstoqueEntrada() : TfrmMovimentoEstoque(Movimento::Entrada)
    {
        Titulo("Entrada no Estoque");
        TbPrincipal
            .select("SELECT ESTOQUE_ENTRADA.*, F.CNPJ, F.RAZAO_SOCIAL FROM ESTOQUE_ENTRADA "
                    "JOIN FORNECEDOR F ON F.CNPJ = ESTOQUE_ENTRADA.COD_FORNECEDOR "
                    "WHERE ESTOQUE_ENTRADA.COD_FILIAL = :filial")
            .orderedBy("COD_ESTOQUE_ENTRADA", "Código")
            .orderedBy({"CNPJ", "F.CNPJ", "F.CNPJ DESC", "CNPJ"})
            .orderedBy({"RAZAO_SOCIAL", "F.RAZAO_SOCIAL", "F.RAZAO_SOCIAL DESC", "Razão Social"})
            .orderedBy("DATA_LANCAMENTO", "Data Lanç.");
        edtFornecedor.lists(Listas::Fornecedores(qrFornecedor), "RAZAO_SOCIAL", {"CNPJ"})
            .search("Pesquisa Fornecedores", btnPesquisaFornecedor)
            .onChange([this] {
                const qsizetype digitos = edtFornecedor.value().toString().size();
                edtCnpj.label(digitos == 11 ? "CPF" : digitos == 14 ? "CNPJ" : "CNPJ/CPF");
            });
        edtCnpj.of(edtFornecedor, "CNPJ").onUnknown([this](auto &cnpj) { return CadastraFornecedor(cnpj, edtCnpj); });
        Manutencao.section("Fornecedor")
            .row(edtCnpj.label("CNPJ/CPF").required("Informe o fornecedor").columns(3),
                 edtFornecedor.bind("COD_FORNECEDOR").label("Razão Social"))
            .row(edtFantasia.bind(qrFornecedor, "NOME_FANTASIA").label("Fantasia").readOnly(),
                 edtTelefone1.bind(qrFornecedor, "TELEFONE1").label("Telefone").readOnly(),
                 edtTelefone2.bind(qrFornecedor, "TELEFONE2").label("Telefone").readOnly());
        Conclui();
    }

    QUERIES(qrFornecedor)
    CONTROLS(DocumentoOuCei, edtCnpj)
    CONTROLS(LookupBox, edtFornecedor)
    CONTROLS(Button, btnPesquisaFornecedor)
    CONTROLS(Edit, edtFantasia, edtTelefone1, edtTelefone2)
};
REGISTER_FORM(TfrmCadEstoqueEntrada);

class TfrmEstoqueSaida : public TfrmMovimentoEstoque
{
public:
    TfrmEstoqueSaida() : TfrmMovimentoEstoque(Movimento::Saida)
    {
        Titulo("Estoque - Saída");
        TbPrincipal
            .select("SELECT ESTOQUE_SAIDA.*, S.DESCRICAO AS SETOR FROM ESTOQUE_SAIDA "
                    "LEFT JOIN SETOR S ON S.COD_SETOR = ESTOQUE_SAIDA.COD_SETOR "
                    "WHERE ESTOQUE_SAIDA.COD_FILIAL = :filial")
            .orderedBy("COD_ESTOQUE_SAIDA", "Código")
            .orderedBy("SOLICITANTE", "Solicitante")
            .orderedBy("DATA_LANCAMENTO", "Data")
            .orderedBy({"SETOR", "S.DESCRICAO", "S.DESCRICAO DESC", "Setor"});
        edtSetor.lists(Listas::Setores(qrSetor), "DESCRICAO").search("Pesquisa Setores", btnPesquisaSetor);
        Manutencao.row(edtSolicitante.bind("SOLICITANTE").required("Informe o solicitante"),
                       edtSetor.bind("COD_SETOR").label("Setor de Destino"));
        Conclui();
    }

    QUERIES(qrSetor)
    CONTROLS(Edit, edtSolicitante)
    CONTROLS(LookupBox, edtSetor)
    CONTROLS(Button, btnPesquisaSetor)
};
REGISTER_FORM(TfrmEstoqueSaida);
