// What the seller who is logged in sees of his customers and his commission. Nothing is written here.
#include "app/FormRegistry.h"
#include "app/forms/TelaComum.h"
#include "app/forms/TelaEspera.h"
#include "app/principal/IntervaloData.h"
#include "customers/paginas/PaginaDoCliente.h"

namespace {

const QString colunas =
    "C.CNPJ, C.RAZAOSOCIAL, C.ENDERECO_ENTREGA_CIDADE, C.ULTIMA_MOVIMENTACAO, C.DATA_CAD, S.DESCRICAO";
const QString comStatus = " join STATUS_CLIENTE S on S.COD_STATUS = C.COD_STATUS where C.CPF_VENDEDOR = :cpf";
const QString clientes = "select " + colunas + " from CLIENTE C" + comStatus;

QString entre(const QString &coluna) { return coluna + " between :de and :ate"; }

// The outer joins below fix where the server begins: at the bills of the period, or at the seller's customers. Left to
// itself it reads all bills of the company.
QString clientesDe(const QString &codigos)
{
    return " from (" + codigos + ") V left join CLIENTE C on C.COD_CLIENTE = V.COD_CLIENTE" + comStatus;
}

// A bill that is still a freight counts for its sender and for its recipient; once when they are the same. Without the
// iif the server would look at all bills of the period, before it knows whose they are.
QString melhoresClientes(bool doPeriodo)
{
    const QString ctrcs = "select M.COD_CLIENTE, B.VALOR_TOTAL from "
                          + (doPeriodo ? "CTRC B left join CLIENTE M on %1 where " + entre("B.DATA_EMISSAO")
                                       : QString("CLIENTE M left join CTRC B on %1 where B.CODIGO is not null"))
                          + " and M.CPF_VENDEDOR = :cpf and iif(M.CPF_VENDEDOR = :cpf, "
                            "CTRC_COBRAVEL(B.CODIGO, B.COD_FILIAL), false)";
    const QString enviados = ctrcs.arg("B.COD_CLIENTE_ORIGEM = M.COD_CLIENTE"),
                  recebidos = ctrcs.arg("B.COD_CLIENTE_DESTINO = M.COD_CLIENTE")
                              + " and B.COD_CLIENTE_ORIGEM is distinct from M.COD_CLIENTE";
    return "select V.QTD, V.VALOR, " + colunas
           + clientesDe("select COD_CLIENTE, count(*) as QTD, sum(VALOR_TOTAL) as VALOR from (" + enviados
                        + " union all " + recebidos + ") group by 1")
           + (doPeriodo ? " and " + entre("C.ULTIMA_MOVIMENTACAO") : QString());
}

// His customers less those of the period's documents. Asking for each of them would read all the bills he ever had.
QString clientesParados(bool)
{
    const auto movimento = [](const QString &tabela, const QString &cliente, const QString &data) {
        return " union all select " + cliente + ", 1 from " + tabela + " where " + entre(data);
    };
    return "select " + colunas
           + clientesDe("select COD_CLIENTE from (select COD_CLIENTE, 0 as MOVEU from CLIENTE "
                        "where CPF_VENDEDOR = :cpf"
                        + movimento("CTRC", "COD_CLIENTE_ORIGEM", "DATA_EMISSAO")
                        + movimento("CTRC", "COD_CLIENTE_DESTINO", "DATA_EMISSAO")
                        + movimento("COLETAS", "COD_CLIENTE", "DATA") + ") group by 1 having max(MOVEU) = 0");
}

// One page: a choice of periods, a list that is read when it is first looked at, and its count.
class Painel : public Page
{
public:
    using Consulta = std::function<QString(bool doPeriodo)>;
    using Page::Page;

    void monta(const QVariant &cpf, bool todos, const QString &contagem, Consulta consulta)
    {
        m_contagem = contagem;
        m_consulta = std::move(consulta);
        QList<Choice> periodos{{"Nesta semana", "semana"},     {"Neste mês", "mês"}, {"Mês passado", "mês passado"},
                               {"Últimos 6 meses", "6 meses"}, {"Este ano", "ano"},  {"Ano passado", "ano passado"}};
        if (todos) periodos.prepend({"Todos", ""});
        rdgPeriodo.choices(periodos).setIndex(0);
        qrLista.parameter("cpf", cpf);
        OrdenaPelosTitulos(grdLista.shows(qrLista).lines(10), qrLista);
        if (cpf.isNull()) grdLista.emptyText("Nenhum vendedor tem este usuário (Cadastro, Vendedores)");
        row(rdgPeriodo.onChange([this] { Le(); }));
        onShow([this] {
            if (!qrLista.isActive()) Le();
        });
    }
    void conclui() { row(grdLista).row(lblTotal); }
    void listaClientes(int ordem)
    {
        qrLista.orderedBy("CNPJ", "CNPJ/CPF")
            .orderedBy("RAZAOSOCIAL", "Razão Social")
            .orderedBy("ENDERECO_ENTREGA_CIDADE", "Cidade")
            .orderedBy("ULTIMA_MOVIMENTACAO", "Última Mov.")
            .orderedBy("DATA_CAD", "Data Cad.")
            .orderedBy("DESCRICAO", "Status")
            .setOrderingItem(ordem);
        conclui();
    }
    void Le()
    {
        const TelaEspera espera;
        const QString nome = rdgPeriodo.value().toString();
        const Dias periodo = nome.isEmpty() ? Dias() : *PeriodoDe(nome);
        qrLista.close();
        qrLista.select(m_consulta(!nome.isEmpty()))
            .parameter("de", periodo.inicio)
            .parameter("ate", periodo.fim)
            .open();
        lblTotal.setText(m_contagem + QString::number(qrLista.countRows()));
    }

    QUERIES(qrLista)
    CONTROLS(RadioGroup, rdgPeriodo)
    CONTROLS(Grid, grdLista)
    CONTROLS(Label, lblTotal)

private:
    QString m_contagem;
    Consulta m_consulta;
};

} // namespace

class TfrmMinhaAreaVendedor : public TfrmTelaComum
{
public:
    TfrmMinhaAreaVendedor()
    {
        Titulo("Minha Área");
        BtGravar.hide();
        BtCancelar.setText("Sair");
        const DataRow vendedor = Dados->IB_Frelvano.row("select first 1 * from VENDEDOR where COD_USUARIO = :usuario",
                                                        {{"usuario", Dados->qrUsuario.value("COD_USUARIO")}});
        MontaClientes(vendedor["CPF_VENDEDOR"]);
        MontaMelhores(vendedor["CPF_VENDEDOR"]);
        MontaComissao(vendedor["CPF_VENDEDOR"], vendedor["PERCENTUAL_COMISSAO"]);
        lblCuriosidade.setWordWrap(true);
        Conteudo.wide()
            .row(lblOla.says("Olá " + vendedor["NOME"].toString()).large().columns(4),
                 lblCuriosidade.says(Curiosidade()))
            .row(pgcPaginas.page(tabMeusClientes, "Meus Clientes")
                     .page(tabMelhoresClientes, "Melhores Clientes")
                     .page(tabMovimentacao, "Movimentação")
                     .page(tabSemMovimentacao, "Sem Movimentação")
                     .page(tabComissao, "Comissão"));
        FormCreate();
    }
    ~TfrmMinhaAreaVendedor() override { hide(); } // or each page that goes would show the next, which reads its list

    CONTROLS(Label, lblOla, lblCuriosidade, lblInfComissao)
    CONTROLS(Pages, pgcPaginas)
    CONTROLS(RadioGroup, rdgOrdem)

private:
    CONTROLS(Painel, tabMeusClientes, tabMelhoresClientes, tabMovimentacao, tabSemMovimentacao, tabComissao)

    static QString Curiosidade()
    {
        const QString texto =
            Dados->IB_Frelvano.value("select first 1 DESCRICAO from CURIOSIDADES order by rand()").toString();
        return texto.isEmpty() ? texto : "Você sabia que: " + texto;
    }

    void MontaClientes(const QVariant &cpf)
    {
        tabMeusClientes.monta(cpf, true, "Total: ", [](bool doPeriodo) {
            return doPeriodo ? clientes + " and " + entre("C.DATA_CAD") : clientes;
        });
        tabMeusClientes.rdgPeriodo.label("Data de Cadastro no sistema");
        tabMovimentacao.monta(cpf, false,
                              "Total: ", [](bool) { return clientes + " and " + entre("C.ULTIMA_MOVIMENTACAO"); });
        tabSemMovimentacao.monta(cpf, false, "Total: ", clientesParados);
        for (Painel *painel : {&tabMeusClientes, &tabMovimentacao, &tabSemMovimentacao}) painel->listaClientes(2);
    }

    void MontaMelhores(const QVariant &cpf)
    {
        Query &lista = tabMelhoresClientes.qrLista;
        tabMelhoresClientes.monta(cpf, true, "Total: ", melhoresClientes);
        rdgOrdem.choices({"Clientes que emitiram mais CTRCs", "Clientes que movimentaram maior valor de CTRCs"})
            .setIndex(0);
        tabMelhoresClientes.row(rdgOrdem.label("Colocar em ordem").onChange([this, &lista] {
            lista.setOrderingItem(-1 - rdgOrdem.index());
        }));
        lista.orderedBy("QTD", "Qtd CTRC").orderedBy("VALOR", "Valor Total");
        tabMelhoresClientes.listaClientes(-1);
    }

    void MontaComissao(const QVariant &cpf, const QVariant &percentual)
    {
        tabComissao.monta(cpf, false, "Quantidade de Duplicatas: ", [](bool) {
            return "select * from PROC_COMISSAO_VENDEDOR(:cpf, :de, :ate)";
        });
        tabComissao.qrLista.orderedBy("CLIENTE_CNPJ", "CNPJ")
            .orderedBy({"CLIENTE_RAZAO_SOCIAL", "CLIENTE_RAZAO_SOCIAL, DUPLICATA_DATAPGTO",
                        "CLIENTE_RAZAO_SOCIAL DESC, DUPLICATA_DATAPGTO", "Razão Social"})
            .orderedBy("COD_DUPLICATA", "Duplicata")
            .orderedBy("DUPLICATA_DATAPGTO", "Data Pgto")
            .orderedBy("DUPLICATA_VALOR_PAGO", "Valor Pago")
            .orderedBy("IMPOSTO_VALOR_DESCONTAR", "Imposto")
            .orderedBy("VALOR_CALCULAR", "Valor do Cálculo")
            .orderedBy("PERCENTUAL_COMISSAO_ATUAL", "(%)")
            .orderedBy("VALOR_COMISSAO", "Comissão")
            .setOrderingItem(2);
        tabComissao.onShow([this] { tabComissao.Le(); });
        tabComissao.conclui();
        const QString taxa = percentual.isNull() ? QString() : percentual.toString() + u'%';
        tabComissao.row(lblInfComissao.says("Sua comissão é de " + taxa));
    }
};
REGISTER_FORM(TfrmMinhaAreaVendedor);
