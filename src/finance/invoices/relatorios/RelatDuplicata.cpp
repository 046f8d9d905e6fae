#include "finance/invoices/relatorios/RelatDuplicata.h"

#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "finance/Listas.h"
#include "finance/invoices/Comum.h"

REGISTER_FORM(TfrmRelatDuplicata);

namespace {

const QString daDuplicata =
    "DUPLICATA.COD_DUPLICATA, DUPLICATA.COD_FILIAL, DUPLICATA.COD_CLIENTE, DUPLICATA.CNPJ, DUPLICATA.NOME_CLIENTE, "
    "DUPLICATA.CIDADE_COBRANCA, DUPLICATA.DATA_EMISSAO, DUPLICATA.DATA_VENCIMENTO, DUPLICATA.DATA_PAGAMENTO, "
    "DUPLICATA.VALOR, DUPLICATA.DESCONTO, DUPLICATA.MULTA, DUPLICATA.JUROS, DUPLICATA.OUTROS_ACESCIMOS, "
    "DUPLICATA.OUTROS_DESCONTOS, DUPLICATA.VALOR_PAGO, "
    + ValorNaLista("DUPLICATA")
    + " as ValorAPagar, iif(DUPLICATA.CANCELADO = 'T', 'Cancelada', null) as CANCELADO, "
      "T.DESCRICAO as TIPO_COBRANCA";
const QString deDuplicatas =
    " from DUPLICATA left join CLIENTE on CLIENTE.COD_CLIENTE = DUPLICATA.COD_CLIENTE left join "
    "TIPO_COBRANCA_FATURAMENTO T on T.COD_TIPO_COBRANCA_FATURAMENTO = DUPLICATA.COD_TIPO_COBRANCA_FATURAMENTO "
    "left join CONVENIO_COBRANCA V on V.COD_CONVENIO = DUPLICATA.COD_CONVENIO_COBRANCA";
const QString itemDaDuplicata = "I.COD_DUPLICATA = DUPLICATA.COD_DUPLICATA and I.COD_FILIAL_DUPLICATA = "
                                "DUPLICATA.COD_FILIAL";
const QString ctrcDoItem = "CTRC.CODIGO = I.COD_CTRC and CTRC.COD_FILIAL = I.COD_FILIAL_CTRC";

// One row for each bill of each invoice; one without a bill has a row, too.
const QString comCtrcs =
    "select " + daDuplicata
    + ", DUPLICATA.NOSSO_NUMERO, V.DESCRICAO as CONVENIO, L.DESCRICAO as LOCAL_PAGAMENTO, "
      "CTRC.CODIGO as CTRC, CTRC.COD_FILIAL as FILIAL_CTRC, CTRC.DATA_EMISSAO as EMISSAO_CTRC, "
      "O.RAZAOSOCIAL as ORIGEM, D.RAZAOSOCIAL as DESTINO, decode(CTRC.CIF_FOB, 'C', 'CIF', 'F', 'FOB') as "
      "CIF_FOB, CTRC.VALOR_TOTAL, CTRC.IMPOSTO_VALOR_RESTITUIDO"
    + deDuplicatas + " left join DUPLICATA_ITENS I on " + itemDaDuplicata + " left join CTRC on " + ctrcDoItem
    + " left join CLIENTE O on O.COD_CLIENTE = CTRC.COD_CLIENTE_ORIGEM "
      "left join CLIENTE D on D.COD_CLIENTE = CTRC.COD_CLIENTE_DESTINO "
      "left join LOCAL_PAGAMENTO L on L.COD_LOCAL_PAGAMENTO = DUPLICATA.COD_LOCAL_PAGAMENTO";

struct Escolha
{
    const char *texto, *condicao, *palavras;
};

// "Todas", or one of these.
void escolhas(Filtros &filtros, ComboBox &campo, const QList<Escolha> &escolhas)
{
    QList<Choice> textos{"Todas"};
    for (const Escolha &escolha : escolhas) textos << escolha.texto;
    campo.choices(textos).setCurrentIndex(0);
    filtros.outro([&campo, escolhas](Condicao &toda) {
        if (campo.currentIndex() <= 0) return;
        const Escolha &escolha = escolhas[campo.currentIndex() - 1];
        toda.junta(escolha.condicao, {{"hoje", Clock::today()}}, escolha.palavras);
    });
}

} // namespace

TfrmRelatDuplicata::TfrmRelatDuplicata()
{
    Titulo("Relatório de Duplicatas");
    Listas::Clientes(qrCliente);
    Listas::Usuarios(qrUsuario);
    Listas::TiposDeCobranca(qrTipoCobranca);
    Listas::Vendedores(qrVendedor);
    Listas::LocaisDePagamento(qrLocalPagamento);
    Listas::FormasDePagamento(qrFormaPagamento);
    Duplicatas::ConveniosAtivos(qrConvenio);
    MontaFiltros();
    MontaRelatorio();
    MontaSelecao();
    Conteudo.wide().row(Paginas.page(tabRelatorio, "Relatório").page(tabSelecionar, "Selecionar"));
    FormCreate();
}

void TfrmRelatDuplicata::MontaRelatorio()
{
    const auto pesquisaCidade = [this] {
        const auto cidade = PesquisaCidade();
        if (!cidade) return;
        edtCodCidade.setValue(cidade->codigoIbge);
        edtCidade.setValue(cidade->nome);
    };
    edtCodCidade.limit(7).onSearch(pesquisaCidade).onExit([this] {
        edtCidade.setValue(edtCodCidade.isEmpty() ? QString() : PegaCidadePeloIbge(edtCodCidade.text()).nome);
    });
    btnPesquisaCidade.action({}, "pesquisar", pesquisaCidade).hint("Pesquisa Cidades");
    cbxCidade.choices({{"Seja igual a", "="}, {"Seja diferente de", "is distinct from"}}).setCurrentIndex(0);
    rdgTipo.choices({"Simples", "Detalhar CTRCs", "Completo para Excel", "Somente CTRCs", "Cliente com Duplicatas"})
        .setIndex(Simples);
    edtCliente.lists(qrCliente, "RAZAOSOCIAL", {"CNPJ"}).search("Pesquisa Clientes");
    edtCnpj.of(edtCliente, "CNPJ", "Cliente não encontrado").shared("Pesquisa Clientes");
    tabRelatorio
        .row(edtEmissaoInicio.label("Emitidas entre").columns(2), edtEmissaoFim.label("e").columns(2),
             edtVencimentoInicio.label("Vencimento entre").columns(2), edtVencimentoFim.label("e").columns(2),
             edtPagamentoInicio.label("Pagamentos entre").columns(2), edtPagamentoFim.label("e").columns(2))
        .row(edtCancelamentoInicio.label("Cancelamento entre").columns(2), edtCancelamentoFim.label("e").columns(2),
             edtCtrcInicio.label("CTRCs emitidos entre").columns(2), edtCtrcFim.label("e").columns(2),
             edtNumeroInicio.label("Nº Duplicata de").columns(2), edtNumeroFim.label("Até").columns(2))
        .row(edtCnpj.label("CNPJ/CPF").columns(2), edtCliente.label("Cliente").columns(4),
             cbxCidade.label("Cidade do cliente").columns(2), edtCodCidade.label("Código IBGE").columns(1),
             together(edtCidade.label("Cidade").readOnly().columns(3), btnPesquisaCidade))
        .row(edtTipoCobranca.lists(qrTipoCobranca, "DESCRICAO").label("Tipo de Cobrança").columns(4),
             edtConvenio.lists(qrConvenio, "DESCRICAO", {"BANCO"}).label("Convênio de Cobrança").columns(4),
             edtVendedor.lists(qrVendedor, "NOME", {"CPF_VENDEDOR"})
                 .search("Pesquisa Vendedores")
                 .label("Vendedor")
                 .columns(4))
        .row(edtLocalPagamento.lists(qrLocalPagamento, "DESCRICAO").label("Local de Pagamento").columns(4),
             edtFormaPagamento.lists(qrFormaPagamento, "DESCRICAO").label("Forma de Pagamento").columns(4),
             edtUsuario.lists(qrUsuario, "NOME").search("Pesquisa Usuários").label("Recebido por").columns(4))
        .row(cbxPagas.label("Pagamento").columns(2), cbxCanceladas.label("Cancelamento").columns(2),
             cbxEnviadas.label("Banco").columns(3), cbxCobranca.label("Cobrança").columns(2),
             cbxComDesconto.says("Somente com descontos").columns(3))
        .row(rdgTipo.label("Tipo de Relatório"));
}

void TfrmRelatDuplicata::MontaFiltros()
{
    filtros.incompleto = "Informe o intervalo completo";
    filtros.periodo(edtEmissaoInicio, edtEmissaoFim, "DUPLICATA.DATA_EMISSAO", " - Emitidas entre %1 e %2")
        .periodo(edtPagamentoInicio, edtPagamentoFim, "DUPLICATA.DATA_PAGAMENTO", " - Recebimento entre %1 e %2")
        .periodo(edtVencimentoInicio, edtVencimentoFim, "DUPLICATA.DATA_VENCIMENTO", " - Vencimento entre %1 e %2")
        .periodo(edtCancelamentoInicio, edtCancelamentoFim, "DUPLICATA.DATA_CANCELADO", " - Canceladas entre %1 e %2")
        .com(edtCnpj, {}, " - Cliente %1")
        .igual(edtCliente, "DUPLICATA.COD_CLIENTE", " - %1")
        .igual(edtTipoCobranca, "DUPLICATA.COD_TIPO_COBRANCA_FATURAMENTO", " - Tipo de Cobrança %1")
        .igual(edtConvenio, "DUPLICATA.COD_CONVENIO_COBRANCA", " - Convênio de Cobrança %1");
    escolhas(filtros, cbxEnviadas,
             {{"Enviadas para o banco", "DUPLICATA.ENVIADA_PARA_BANCO = 'T'", " - Enviadas para o banco"},
              {"Não enviadas para o banco", "DUPLICATA.ENVIADA_PARA_BANCO is distinct from 'T'",
               " - Não enviadas para o banco"}});
    escolhas(filtros, cbxCobranca,
             {{"Simples", "DUPLICATA.DESCONTADA_SIMPLES = 'S'", " - Cobrança simples"},
              {"Descontadas", "DUPLICATA.DESCONTADA_SIMPLES = 'D'", " - Cobrança descontada"}});
    filtros.periodo(edtNumeroInicio, edtNumeroFim, "DUPLICATA.COD_DUPLICATA", " - Duplicata Nº %1 até %2")
        .quando(cbxComDesconto, "DUPLICATA.DESCONTO > 0", " - Duplicatas com descontos");
    escolhas(filtros, cbxCanceladas,
             {{"Canceladas", "DUPLICATA.CANCELADO = 'T'", " - Duplicatas canceladas"},
              {"Não Canceladas", "DUPLICATA.CANCELADO is distinct from 'T'", " - Duplicatas não canceladas"}});
    // A receipt that was reversed leaves its user behind.
    filtros.com(edtUsuario, "DUPLICATA.COD_USUARIO_RECEBIMENTO = :valor and DUPLICATA.DATA_PAGAMENTO is not null",
                " - Recebidas por: %1");
    escolhas(filtros, cbxPagas,
             {{"Pagas", "DUPLICATA.DATA_PAGAMENTO is not null", " - Duplicatas pagas"},
              {"Não Pagas", "DUPLICATA.DATA_PAGAMENTO is null", " - Duplicatas não pagas"},
              {"Vencidas", "DUPLICATA.DATA_PAGAMENTO is null and DUPLICATA.DATA_VENCIMENTO < :hoje",
               " - Duplicatas vencidas"}});
    filtros
        .outro([this](Condicao &toda) {
            if (edtCtrcInicio.isEmpty()) return;
            const QString emitido = "CTRC.DATA_EMISSAO between :de and :ate";
            const bool porDuplicata = rdgTipo.index() == Simples || rdgTipo.index() == ClienteComDuplicatas;
            toda.junta(porDuplicata ? "exists (select 1 from DUPLICATA_ITENS I join CTRC on " + ctrcDoItem + " where "
                                          + itemDaDuplicata + " and " + emitido + ')'
                                    : emitido,
                       {{"de", edtCtrcInicio.value()}, {"ate", edtCtrcFim.value()}},
                       " - CTRCs emitidos entre " + edtCtrcInicio.text() + " e " + edtCtrcFim.text());
        })
        .igual(edtVendedor, "CLIENTE.CPF_VENDEDOR", " - Vendedor: %1")
        .outro([this](Condicao &toda) {
            if (edtCodCidade.isEmpty()) return;
            toda.junta("CLIENTE.ENDERECO_COBRANCA_CIDADE_IBGE " + cbxCidade.value().toString() + " :cidade",
                       {{"cidade", edtCodCidade.value()}}, " - Cidade " + cbxCidade.text() + ' ' + edtCidade.text());
        })
        .igual(edtLocalPagamento, "DUPLICATA.COD_LOCAL_PAGAMENTO", " - Recebidas em: %1")
        .igual(edtFormaPagamento, "DUPLICATA.COD_FORMA_PAGAMENTO", " - Recebidas por meio de: %1");
}

bool TfrmRelatDuplicata::Confere()
{
    const auto inteiro = [](Edit &de, Edit &ate, const QString &aviso) {
        return de.isEmpty() == ate.isEmpty() || (de.isEmpty() ? de : ate).refuse(aviso, Message::Kind::Information);
    };
    return tabRelatorio.accepts()
           && inteiro(edtNumeroInicio, edtNumeroFim, "Informe o intervalo completo da numeração da duplicata")
           && inteiro(edtCtrcInicio, edtCtrcFim, filtros.incompleto) && DatasEmOrdem(edtCtrcInicio, edtCtrcFim)
           && filtros.confere();
}

QString TfrmRelatDuplicata::MontaSqlSelect()
{
    return "select " + daDuplicata + ", V.DESCRICAO as CONVENIO, CLIENTE.RAZAOSOCIAL as CLIENTE" + deDuplicatas;
}

Listagem TfrmRelatDuplicata::Escolhida()
{
    const QString porNumero = "DUPLICATA.COD_DUPLICATA, DUPLICATA.COD_FILIAL";
    // A cancelled invoice keeps its items, while their bills stand on another one.
    const QString cobrados = comCtrcs
                             + " where CTRC.COD_DUPLICATA = DUPLICATA.COD_DUPLICATA "
                               "and CTRC.COD_FILIAL_DUPLICATA = DUPLICATA.COD_FILIAL";
    switch (rdgTipo.index()) {
    case DetalharCtrcs:
        return {.titulo = "Relatório de Duplicatas - Detalhes de CTRC",
                .modelo = "finance/invoices/detalhes",
                .sql = cobrados,
                .ordem = porNumero + ", CTRC.CODIGO"};
    case CompletoParaExcel:
        return {.sql = comCtrcs, .ordem = porNumero + ", CTRC.CODIGO, CTRC.COD_FILIAL", .saida = Listagem::Csv};
    case SomenteCtrcs:
        return {.titulo = "Relatório de CTRCs das Duplicatas",
                .modelo = "finance/invoices/ctrcs",
                .sql = cobrados,
                .ordem = "CTRC.CODIGO"};
    case ClienteComDuplicatas:
        return {.titulo = "Cliente com Duplicatas",
                .modelo = "finance/invoices/por_cliente",
                .sql = MontaSqlSelect(),
                .ordem = "CLIENTE.RAZAOSOCIAL, DUPLICATA.COD_CLIENTE, " + porNumero};
    default:
        return {.titulo = "Relatório de Duplicatas - Simples",
                .modelo = "finance/invoices/simples",
                .sql = MontaSqlSelect(),
                .ordem = porNumero};
    }
}

void TfrmRelatDuplicata::BtGravarClick()
{
    Paginas.isActive(tabSelecionar) ? ImprimiSelecionadas() : TfrmModeloRelatorio::BtGravarClick();
}
