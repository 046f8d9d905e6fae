#include "customers/paginas/Documentos.h"

#include "app/Anulado.h"
#include "app/CtrcDoCliente.h"
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/principal/IntervaloData.h"
#include "base/clock.h"
#include "report/report.h"

namespace {

Sql entre(const QString &coluna, const Dias &periodo)
{
    return {coluna + " between :de and :ate", {{"de", periodo.inicio}, {"ate", periodo.fim}}};
}

constexpr struct
{
    const char *escolha, *titulo;
    int dias; // 0: this month, -1: all
} periodosDosCtrcs[] = {{"Emitido no mês", "EMITIDOS ESTE MÊS", 0},
                        {"Últimos 2 meses", "EMITIDOS NOS ÚLTIMOS 2 MESES", 60},
                        {"Últimos 6 meses", "EMITIDOS NOS ÚLTIMOS 6 MESES", 180},
                        {"Último Ano", "EMITIDOS NO ÚLTIMO ANO", 360},
                        {"Todos", "TODOS EMITIDOS PARA ESTE CLIENTE", -1}};

} // namespace

// ---- Collections ----------------------------------------------------------------------------------------------------

PaginaColetas::PaginaColetas(TFrModeloCadastro &tela) : PaginaDoCliente(tela, "tabColetas")
{
    qrLista
        .select("SELECT C.COD_COLETA, C.COD_FILIAL, C.DATA, C.HORA, C.SOLICITANTE, CARGA.PESO, CARGA.VOLUME, "
                "CARGA.DESTINATARIO, (SELECT COUNT(*) FROM COLETAS_DESTINOS D WHERE D.COD_COLETA = C.COD_COLETA "
                "AND D.COD_FILIAL = C.COD_FILIAL) AS DESTINOS FROM COLETAS C "
                "LEFT JOIN PROC_CARGA_COLETA(C.COD_COLETA, C.COD_FILIAL) CARGA ON TRUE "
                "WHERE C.COD_CLIENTE = :cliente")
        .key("COD_COLETA")
        .key("COD_FILIAL")
        .orderedBy("COD_COLETA", "Coleta")
        .orderedBy("DATA", "Data")
        .orderedBy("HORA", "Hora")
        .orderedBy({"PESO", "CARGA.PESO", "CARGA.PESO DESC", "Peso"})
        .orderedBy({"VOLUME", "CARGA.VOLUME", "CARGA.VOLUME DESC", "Vol."})
        .orderedBy("SOLICITANTE", "Solicitante")
        .orderedBy({"DESTINATARIO", "CARGA.DESTINATARIO", "CARGA.DESTINATARIO DESC", "Destinatário"})
        .setOrderingItem(1);
    rdgColetas.choices({{"Todas", 0}, {"Últimos 5 dias", 5}, {"Últimos 15 dias", 15}, {"Últimos 30 dias", 30}})
        .setIndex(1);
    btnNovaColeta.hint("Lançar nova coleta").action("Registrar", "novo", [this] {
        if (ClienteGravado("uma coleta")) Registra("TfrmCadColeta", "COD_CLIENTE");
    });
    EditarColeta.hint("Detalhar a coleta selecionada").action("Detalhar", "detalhar", [this] {
        // Each window shows its own collections; only the newer one's have destinations.
        if (TemLinha()) Detalha(qrLista.integer("DESTINOS") ? "TfrmCadColetaNova" : "TfrmCadColeta", "COD_COLETA");
        else Message::warning("Não existem coletas a serem detalhadas");
    });
    grdLista.shows(qrLista).onDoubleClick([this] { EditarColeta.click(); });
    row(rdgColetas.onChange([this] { Esquece(); }).columns(9), lblTotalColetas);
    row(together(grdLista, btnNovaColeta, EditarColeta));
}

Sql PaginaColetas::Filtro() const
{
    const int dias = rdgColetas.value().toInt();
    return dias ? Sql{"DATA >= :desde", {{"desde", Clock::today().addDays(-dias)}}} : Sql();
}

void PaginaColetas::Lida() { lblTotalColetas.setText("Total " + QString::number(qrLista.countRows())); }

// ---- Bills ----------------------------------------------------------------------------------------------------------

PaginaCtrc::PaginaCtrc(TFrModeloCadastro &tela) : PaginaDoCliente(tela, "tabCtrc")
{
    qrLista
        .select(R"(
            SELECT CTRC.CODIGO, CTRC.COD_FILIAL, CTRC.DATA_IMPRESSAO, CTRC.DATA_EMISSAO, CTRC.VALOR_TOTAL,
                   decode(CTRC.CIF_FOB, 'C', 'CIF', 'F', 'FOB') AS CIF_FOB,
                   (SELECT RAZAOSOCIAL FROM CLIENTE WHERE COD_CLIENTE = CTRC.COD_CLIENTE_ORIGEM) AS ORIGEM,
                   (SELECT RAZAOSOCIAL FROM CLIENTE WHERE COD_CLIENTE = CTRC.COD_CLIENTE_DESTINO) AS DETINO,
                   (SELECT DESCRICAO FROM ROTA WHERE COD_ROTA = CTRC.COD_ROTA) AS ROTA
            FROM CTRC WHERE )"
                + ctrcDoCliente)
        .key("CODIGO")
        .key("COD_FILIAL")
        // "+ 0": his few bills are sorted; the index of the numbers would lead through those of everybody.
        .orderedBy({"CODIGO", "CTRC.CODIGO + 0", "CTRC.CODIGO + 0 DESC", "Nº"})
        .setOrderingItem(-1);
    QList<Choice> periodos;
    for (const auto &periodo : periodosDosCtrcs) periodos << periodo.escolha;
    rdgCtrc.choices(periodos).setIndex(0);
    btnNovoCTRC.hint("Lançar CTRC").action("Registrar", "novo", [this] {
        if (ClienteGravado("um CTRC")) Registra("TfrmCadCTRC", "COD_CLIENTE_ORIGEM");
    });
    btnDetalharCTRC.action("Detalhar", "detalhar", [this] { Detalha("TfrmCadCTRC", "CODIGO"); })
        .hint("Detalhar CTRC selecionado");
    btnListagemCTRC.action("Listagem", "imprimir", [this] { Imprime(); }).hint("Gerar uma listagem dos CTRCs");
    btnXml.action("XML", "exportar", [this] { ExportaXml(); });
    grdLista
        .shows(qrLista, {"CODIGO",
                         {"COD_FILIAL", "Filial"},
                         {"DATA_IMPRESSAO", "Impressão"},
                         {"DATA_EMISSAO", "Emissão"},
                         {"CIF_FOB", "CIF/FOB"},
                         {"VALOR_TOTAL", "Total"},
                         {"ORIGEM", "Remetente", 22},
                         {"DETINO", "Destinatário", 22},
                         {"ROTA", "Rota", 18}})
        .onDoubleClick([this] { btnDetalharCTRC.click(); });
    row(rdgCtrc.onChange([this] { Esquece(); }));
    row(together(grdLista, btnNovoCTRC, btnDetalharCTRC, btnListagemCTRC, btnXml));
}

Sql PaginaCtrc::Filtro() const
{
    const int dias = periodosDosCtrcs[rdgCtrc.index()].dias;
    if (dias < 0) return {};
    return entre("CTRC.DATA_EMISSAO", dias ? Dias{Clock::today().addDays(-dias), Clock::today()} : *PeriodoDe("mês"));
}

void PaginaCtrc::Imprime()
{
    if (!TemLinha()) return;
    Report relatorio("customers/ctrc_do_cliente");
    relatorio.data("Ctrc", qrLista);
    for (const QString coluna : {"CNPJ", "RAZAOSOCIAL"}) relatorio.set(coluna, cliente().text(coluna));
    for (const QString parte : {"LOGRADOURO", "NUMERO", "COMPLEMENTO", "BAIRRO", "CIDADE", "UF"})
        relatorio.set(parte, cliente().text("ENDERECO_ENTREGA_" + parte));
    relatorio.name = "Listagem de CTRC " + cliente().string("RAZAOSOCIAL");
    VisualizarRelatorio(relatorio, true, "Listagem de CTRC", periodosDosCtrcs[rdgCtrc.index()].titulo);
}

void PaginaCtrc::ExportaXml()
{
    if (!TemLinha()) return;
    const auto exporta = FormRegistry::create("TfrmExporta_CTRC");
    exporta->setProperty("COD_CLIENTE", cliente().value("COD_CLIENTE"));
    exporta->exec();
}

// ---- Duplicatas -----------------------------------------------------------------------------------------------------

PaginaDuplicatas::PaginaDuplicatas(TFrModeloCadastro &tela) : PaginaDoCliente(tela, "tabGeradas")
{
    qrLista
        .select("SELECT D.COD_FILIAL, D.COD_DUPLICATA, D.DATA_VENCIMENTO, D.DATA_EMISSAO, D.CANCELADO, D.VALOR, "
                "D.VALOR_PAGO, D.DATA_PAGAMENTO, T.DESCRICAO FROM DUPLICATA D LEFT JOIN TIPO_COBRANCA_FATURAMENTO T "
                "ON T.COD_TIPO_COBRANCA_FATURAMENTO = D.COD_TIPO_COBRANCA_FATURAMENTO "
                "WHERE D.COD_CLIENTE = :cliente")
        .key("COD_DUPLICATA")
        .key("COD_FILIAL")
        .orderedBy({"COD_DUPLICATA", "D.COD_DUPLICATA + 0", "D.COD_DUPLICATA + 0 DESC", "Nº"})
        .setOrderingItem(-1);
    rdgDuplicatas.choices({"Emitidas no mês", "Todas", "Em Aberto", "Pagas", "Atrasadas"}).setIndex(0);
    btnRegistrarDuplicata.hint("Lançar nova duplicata").action("Registrar", "novo", [this] {
        if (ClienteGravado("uma duplicata")) Registra("TfrmCadDuplicata", "COD_CLIENTE");
    });
    btnDetalharDuplicata.action("Detalhar", "detalhar", [this] { Detalha("TfrmCadDuplicata", "COD_DUPLICATA"); })
        .hint("Detalhar a duplicata selecionada");
    btnListagemDuplicata.action("Listagem", "imprimir", [this] { Imprime(); })
        .hint("Gerar uma listagem das duplicatas");
    grdLista
        .shows(qrLista, {{"COD_FILIAL", "Filial"},
                         "COD_DUPLICATA",
                         {"DATA_VENCIMENTO", "Vencimento"},
                         {"DATA_EMISSAO", "Emissão"},
                         {"CANCELADO", "Canc."},
                         {"VALOR", "Valor"},
                         {"VALOR_PAGO", "Valor Pago"},
                         {"DATA_PAGAMENTO", "Pgto"},
                         {"DESCRICAO", "Tipo Cobrança", 18}})
        .onDoubleClick([this] { btnDetalharDuplicata.click(); });
    row(rdgDuplicatas.onChange([this] { Esquece(); }));
    row(together(grdLista, btnRegistrarDuplicata, btnDetalharDuplicata, btnListagemDuplicata));
}

Sql PaginaDuplicatas::Filtro() const
{
    const Sql filtros[] = {entre("D.DATA_EMISSAO", *PeriodoDe("mês")),
                           {},
                           {"D.DATA_PAGAMENTO is null", {}},
                           {"D.DATA_PAGAMENTO is not null", {}},
                           {"D.DATA_PAGAMENTO is null and D.DATA_VENCIMENTO < :hoje", {{"hoje", Clock::today()}}}};
    return filtros[rdgDuplicatas.index()];
}

void PaginaDuplicatas::Imprime()
{
    if (!TemLinha()) return;
    const Sql filtro = Filtro();
    Query qrRelatorioDuplicatas(Dados->IB_Frelvano);
    qrRelatorioDuplicatas
        .select(R"(
            select D.COD_DUPLICATA, D.COD_FILIAL, D.CNPJ, D.NOME_CLIENTE, D.ENDERECO, D.BAIRRO, D.CIDADE, D.UF,
                   D.DATA_EMISSAO, D.DATA_VENCIMENTO, D.VALOR, D.DATA_PAGAMENTO, D.VALOR_PAGO, D.CANCELADO,
                   T.DESCRICAO as TIPO_COBRANCA, C.CODIGO as CTRC, C.COD_FILIAL as FILIAL_CTRC,
                   C.DATA_EMISSAO as EMISSAO_CTRC, C.VALOR_TOTAL, R.DESCRICAO as ROTA, )"
                + entregueEm + R"( as DATA_ENTREGA
            from DUPLICATA D
            left join TIPO_COBRANCA_FATURAMENTO T on T.COD_TIPO_COBRANCA_FATURAMENTO = D.COD_TIPO_COBRANCA_FATURAMENTO
            left join DUPLICATA_ITENS I on I.COD_DUPLICATA = D.COD_DUPLICATA and I.COD_FILIAL_DUPLICATA = D.COD_FILIAL
            left join CTRC C on C.CODIGO = I.COD_CTRC and C.COD_FILIAL = I.COD_FILIAL_CTRC
            left join ROTA R on R.COD_ROTA = C.COD_ROTA
            where D.COD_CLIENTE = :cliente order by D.COD_DUPLICATA, D.COD_FILIAL, C.CODIGO)")
        .parameter("cliente", cliente().value("COD_CLIENTE"))
        .filter(filtro.text, filtro.values)
        .open();
    Report relatorio("customers/duplicatas_do_cliente");
    relatorio.name = "Listagem de Duplicatas " + cliente().string("RAZAOSOCIAL");
    VisualizarRelatorio(relatorio.data(qrRelatorioDuplicatas), true, "Listagem de Duplicatas",
                        rdgDuplicatas.value().toString());
}
