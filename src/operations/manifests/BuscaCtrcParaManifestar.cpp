#include "operations/manifests/BuscaCtrcParaManifestar.h"

#include "app/forms/Filtros.h"
#include "operations/ModeloCarga.h"

// Makes the server begin with the few bills that are free. For those of some days it needs no help.
constexpr auto candidatos =
    "(select CODIGO as NUMERO, COD_FILIAL as FILIAL from CTRC where COD_MANIFESTO is null "
    "union select B.CODIGO, B.COD_FILIAL from MANIFESTO M join CTRC B on B.COD_MANIFESTO = M.COD_MANIFESTO "
    "where M.PROTOCOLO_CANCELAMENTO > '') L JOIN CTRC ON CTRC.CODIGO = L.NUMERO AND CTRC.COD_FILIAL = L.FILIAL ";

TfrmBuscaCtrcParaManifestar::TfrmBuscaCtrcParaManifestar(const QVariant &filial) : m_filial(filial)
{
    using enum Column::Type;
    Titulo("Busca CTRC para Manifestar");
    qrSelecionaCtrc.define({{.name = "SELECAO", .size = 1, .label = "..", .flag = true},
                            {.name = "CODIGO", .type = Integer, .label = "CTRC"},
                            {.name = "COD_FILIAL", .type = Integer, .visible = false},
                            {.name = "DATA_EMISSAO", .type = Date, .label = "Emissão"},
                            {.name = "VALOR_TOTAL", .type = Money, .label = "Valor Frete", .displayFormat = ",0.00"},
                            {.name = "VOLUMES", .type = Money, .label = "Volume", .displayFormat = ",0.##"},
                            {.name = "PESO", .type = Money, .label = "Peso", .displayFormat = ",0.00"},
                            {.name = "CLIENTEORIGEM", .label = "Cliente Origem", .width = 28},
                            {.name = "CLIENTEDESTINO", .label = "Cliente Destino", .width = 28},
                            {.name = "CIDADE_ENTREGA", .label = "Entrega", .width = 18}}); // for which lorry
    rdbTodos.says("Todos").setChecked(true);
    rdbPeriodo.says("Emitidos no Período");
    rdbNumeracao.says("Numeração do CTRC");
    for (RadioButton *option : {&rdbTodos, &rdbPeriodo, &rdbNumeracao}) option->onChange([this] { MostraFiltro(); });
    btnBuscar.action("Buscar", "pesquisar", [this] { btnBuscarClick(); });
    Label1.says("Marcar Todos").onClick([this] { grdPesquisa.tickAll(true); });
    Label2.says("Desmarcar Todos").onClick([this] { grdPesquisa.tickAll(false); });
    Conteudo.wide()
        .section("Selecionar CTRCs Não Manifestados")
        .row(together(rdbTodos.columns(6), rdbPeriodo, rdbNumeracao), edtDataInicio.label("Início").columns(2),
             edtDataFim.label("Até").columns(2), edtNumeroInicio.label("De").columns(2),
             edtNumeroFim.label("Até").columns(2), btnBuscar.columns(2))
        .row(grdPesquisa.shows(qrSelecionaCtrc)
                 .ticksByRow("SELECAO")
                 .lines(9)
                 .emptyText("Clique em \"Buscar\" para ver os CTRCs"))
        .row(Label1.columns(2), Label2.columns(2), edtVolumes.label("Volumes").readOnly().columns(2),
             edtValorTotal.label("Valor Total").readOnly().columns(2), edtPeso.label("Peso").readOnly().columns(2),
             edtQuantidade.label("Qtd CTRCs").readOnly().columns(2))
        .row(BarraProgresso);
    MostraFiltro();
    FormCreate();
}

void TfrmBuscaCtrcParaManifestar::MostraFiltro()
{
    for (Edit *field : {&edtDataInicio, &edtDataFim}) field->setVisible(rdbPeriodo.isChecked());
    for (Edit *field : {&edtNumeroInicio, &edtNumeroFim}) field->setVisible(rdbNumeracao.isChecked());
}

void TfrmBuscaCtrcParaManifestar::btnBuscarClick()
{
    Condicao free;
    free.junta("CTRC.COD_FILIAL = :filial AND CTRC_MANIFESTADO_EM(CTRC.CODIGO, CTRC.COD_FILIAL) IS NULL AND "
                   + Carga::podeViajar,
               {{"filial", m_filial}});
    if (rdbPeriodo.isChecked())
        free.junta("CTRC.DATA_EMISSAO BETWEEN :de AND :ate",
                   {{"de", edtDataInicio.value()}, {"ate", edtDataFim.value()}});
    if (rdbNumeracao.isChecked())
        free.junta("CTRC.CODIGO BETWEEN :de AND :ate",
                   {{"de", edtNumeroInicio.value()}, {"ate", edtNumeroFim.value()}});
    Query bills(Dados->IB_Frelvano);
    bills
        .select("SELECT CTRC.CODIGO, CTRC.COD_FILIAL, CTRC.DATA_EMISSAO, CTRC.VALOR_TOTAL, "
                + Carga::SomaDasNotas("VOLUMES") + " AS VOLUMES, " + Carga::SomaDasNotas("PESO")
                + " AS PESO, "
                  "O.RAZAOSOCIAL AS CLIENTEORIGEM, D.RAZAOSOCIAL AS CLIENTEDESTINO, CTRC.CIDADE_ENTREGA FROM "
                + (rdbTodos.isChecked() ? candidatos : "CTRC ")
                + "LEFT JOIN CLIENTE O ON O.COD_CLIENTE = CTRC.COD_CLIENTE_ORIGEM "
                  "LEFT JOIN CLIENTE D ON D.COD_CLIENTE = CTRC.COD_CLIENTE_DESTINO ORDER BY CTRC.CODIGO + 0")
        .where(free.sql.text, free.sql.values)
        .open();

    Money volumes, freight, weight;
    {
        LongRun run(*this, BarraProgresso, bills.countRows());
        for (bool more = bills.first(); more && run.step(); more = bills.next()) {
            volumes += bills.money("VOLUMES");
            freight += bills.money("VALOR_TOTAL");
            weight += bills.money("PESO");
        }
    }
    BarraProgresso.reset();
    grdPesquisa.emptyText("Nenhum CTRC a manifestar");
    qrSelecionaCtrc.clear();
    qrSelecionaCtrc.copyRows(bills);
    qrSelecionaCtrc.first();
    edtVolumes.setMoney(volumes);
    edtValorTotal.setMoney(freight);
    edtPeso.setMoney(weight);
    edtQuantidade.setValue(qrSelecionaCtrc.fetchedRows());
    grdPesquisa.setFocus();
}
