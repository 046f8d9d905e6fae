// The printed lists of customers, of the best of them, and of a seller's commission.
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/ModeloRelatorio.h"
#include "app/forms/Selecao.h"
#include "ui/keyedit.h"

namespace {

LookupBox &vendedores(LookupBox &campo, Query &lista)
{
    return campo.lists(Listas::Vendedores(lista), "NOME", {"CPF_VENDEDOR"}).label("Vendedor");
}

} // namespace

// The filters by seller and by city that two of them share.
class TfrmRelatDeClientes : public TfrmModeloRelatorio
{
public:
    QUERIES(qrVendedor, qrCidade)
    CONTROLS(LookupBox, edtVendedor)
    CONTROLS(CheckBox, cbxSemVendedor)
    CONTROLS(Selecao, selCidades)

protected:
    void FiltraVendedorECidades(const QString &semVendedor)
    {
        const QString cidade = "ENDERECO_ENTREGA_CIDADE";
        // Grouped, the cities come by their index as they are needed; "distinct" would sort all customers first.
        qrCidade.select("select " + cidade + " from CLIENTE where " + cidade + " is not null group by " + cidade)
            .key(cidade)
            .orderedBy(cidade, "Cidade")
            .setOrderingItem(1);
        qrCidade.prepare(); // even so the first ones take thousands of customers, and few reports are by city
        selCidades.edtEscolha.onEnter([this] {
            if (!qrCidade.isActive()) AbreTabela(qrCidade);
        });
        Conteudo.row(vendedores(edtVendedor, qrVendedor), cbxSemVendedor.says(semVendedor))
            .row(selCidades.de(qrCidade, cidade, "Pesquisa Cidades").title("Apenas clientes das cidades selecionadas"));
        filtros.igual(edtVendedor, "C.CPF_VENDEDOR", " - %1")
            .quando(cbxSemVendedor, "C.CPF_VENDEDOR is null", " - Clientes sem vendedores")
            .umDe(selCidades.escolhidos, cidade, "C." + cidade, " - Somente clientes da cidade selecionada: %1",
                  cidade);
    }
};

class TfrmRelatFiltroCliente : public TfrmRelatDeClientes
{
public:
    TfrmRelatFiltroCliente()
    {
        Titulo("Filtro de Cliente");
        filtros.incompleto = "Informe o intervalo completo";
        edtCliente.lists(Listas::Clientes(qrCliente), "RAZAOSOCIAL", {"CNPJ"}).search("Pesquisa Clientes");
        Conteudo
            .row(edtCnpj.of(edtCliente, "CNPJ", "Cliente não encontrado").label("CNPJ/CPF do Cliente").columns(3),
                 edtCliente.label("Cliente"))
            .row(edtTelefone1.bind(qrCliente, "TELEFONE1").label("Telefone").readOnly(),
                 edtTelefone2.bind(qrCliente, "TELEFONE2").label("Telefone").readOnly(),
                 edtEmail.bind(qrCliente, "EMAIL").label("E-mail").readOnly(),
                 edtInscricao.bind(qrCliente, "INSCRICAO").label("Inscrição").readOnly())
            .row(edtCnae.mask("99999\\-99;0").label("CNAE"), edtDataCadInicio.label("Cadastrados entre"),
                 edtDataCadFim.label("e"));
        filtros.igual(edtCnpj, "C.CNPJ", " - CNPJ/CPF %1")
            .igual(edtCnae, "C.COD_CNAE", " - CNAE %1")
            .periodo(edtDataCadInicio, edtDataCadFim, "C.DATA_CAD", " - Cadastrados entre %1 e %2");
        FiltraVendedorECidades("Sem Vendedor");
        FormCreate();
    }

    Listagem Escolhida() override
    {
        return {.titulo = "Listagem de Clientes",
                .modelo = "customers/clientes",
                .sql = "select C.CNPJ, C.RAZAOSOCIAL, C.ENDERECO_ENTREGA_CIDADE, C.TELEFONE1, C.ULTIMA_MOVIMENTACAO, "
                       "V.NOME from CLIENTE C left join VENDEDOR V on V.CPF_VENDEDOR = C.CPF_VENDEDOR",
                .ordem = "C.RAZAOSOCIAL"};
    }

    QUERIES(qrCliente)
    CONTROLS(DocumentEdit, edtCnpj)
    CONTROLS(LookupBox, edtCliente)
    CONTROLS(Edit, edtTelefone1, edtTelefone2, edtEmail, edtInscricao, edtCnae)
    CONTROLS(DateEdit, edtDataCadInicio, edtDataCadFim)
};
REGISTER_FORM(TfrmRelatFiltroCliente);

class TfrmRelatMelhoresClientes : public TfrmRelatDeClientes
{
public:
    TfrmRelatMelhoresClientes()
    {
        Titulo("Relatório de Melhores Clientes");
        const QString semPeriodo = "Informe o período da movimentação";
        Conteudo.row(edtDataMovimentacaoInicio.label("Última Movimentação").required(semPeriodo),
                     edtDataMovimentacaoFim.label("Até").required(semPeriodo));
        filtros.periodo(edtDataMovimentacaoInicio, edtDataMovimentacaoFim, {}, " Última movimentação entre %1 e %2");
        FiltraVendedorECidades("Somente clientes sem vendedor");
        filtros.outro([this](Condicao &toda) {
            if (Limitada()) toda.junta({}, {}, " - " + edtQtdCliente.text() + " melhores clientes");
        });
        rdgListar.choices({"Listar todos", "Listar os melhores clientes"}).onChange([this] {
            edtQtdCliente.setEnabled(Limitada());
        });
        rdgListar.setIndex(0);
        edtQtdCliente.setEnabled(false);
        rdgAnalise
            .choices({{"Analisar a quantidade de CTRCs emitidos", "M.QTD_TOTAL desc"},
                      {"Analisar o valor dos CTRCs emitidos", "M.VALOR_TOTAL desc"}})
            .setIndex(0);
        edtQtdCliente.setValue(100);
        edtQtdCliente.rule([this] {
            return !Limitada() || edtQtdCliente.number() > 0 || edtQtdCliente.refuse("Informe quantos clientes listar");
        });
        Conteudo.row(rdgListar.label("Clientes").columns(9), edtQtdCliente.label("Quantos")).row(rdgAnalise);
        FormCreate();
    }

    Listagem Escolhida() override
    {
        return {.titulo = "Melhores Clientes",
                .modelo = "customers/melhores_clientes",
                .sql = "select first (:quantos) M.*, C.CNPJ, C.RAZAOSOCIAL, C.ENDERECO_ENTREGA_CIDADE, "
                       "C.ULTIMA_MOVIMENTACAO from PROC_MELHORES_CLIENTES_CTRC(:de, :ate) M "
                       "left join CLIENTE C on C.COD_CLIENTE = M.COD_CLIENTE",
                .ordem = rdgAnalise.value().toString() + ", C.RAZAOSOCIAL",
                .parametros = {{"quantos", Limitada() ? edtQtdCliente.number() : std::numeric_limits<int>::max()},
                               {"de", edtDataMovimentacaoInicio.value()},
                               {"ate", edtDataMovimentacaoFim.value()}}};
    }

    CONTROLS(DateEdit, edtDataMovimentacaoInicio, edtDataMovimentacaoFim)
    CONTROLS(RadioGroup, rdgListar, rdgAnalise)
    CONTROLS(NumberEdit, edtQtdCliente)

private:
    bool Limitada() const { return rdgListar.index() == 1; }
};
REGISTER_FORM(TfrmRelatMelhoresClientes);

class TfrmRelatComissaoVendedor : public TfrmModeloRelatorio
{
public:
    TfrmRelatComissaoVendedor()
    {
        Titulo("Relatório de Comissões");
        Conteudo.row(vendedores(edtVendedor, qrVendedor))
            .row(edtDataInicio.label("De"), edtDataFim.label("Até"))
            .row(rdgTipo.choices({"Simples", "Detalhado"}).label("Tipo de Relatório"));
        rdgTipo.setIndex(0);
        filtros.periodo(edtDataInicio, edtDataFim, {}, " - Pagamentos entre %1 e %2");
        FormCreate();
    }

    Listagem Escolhida() override
    {
        const QString comissoes = " from PROC_COMISSAO_VENDEDOR(:cpf, :de, :ate)";
        const bool simples = rdgTipo.index() == 0;
        return {
            .titulo = "Comissão: " + edtVendedor.text() + " - " + edtDataInicio.text() + " - " + edtDataFim.text(),
            .modelo = simples ? "customers/comissao" : "customers/comissao_detalhada",
            .sql = simples ? "select CLIENTE_RAZAO_SOCIAL, CLIENTE_CNPJ, sum(VALOR_CALCULAR) as VALOR_CALCULAR, "
                             "sum(VALOR_COMISSAO) as VALOR_COMISSAO"
                                 + comissoes + " group by 1, 2"
                           : "select *" + comissoes,
            .ordem = simples ? "1" : "CLIENTE_RAZAO_SOCIAL, DUPLICATA_DATAPGTO",
            .parametros = {{"cpf", edtVendedor.value()}, {"de", edtDataInicio.value()}, {"ate", edtDataFim.value()}}};
    }

    QUERIES(qrVendedor)
    CONTROLS(LookupBox, edtVendedor)
    CONTROLS(DateEdit, edtDataInicio, edtDataFim)
    CONTROLS(RadioGroup, rdgTipo)
};
REGISTER_FORM(TfrmRelatComissaoVendedor);
