#include "pricing/CadCotacao.h"

#include "app/CadastroRapido.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/ModeloPesquisa.h"
#include "app/forms/OutraTela.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "data/again.h"
#include "pricing/CodigoDaRota.h"
#include "pricing/Cubagem.h"
#include "pricing/MercadoriaEspecificas.h"
#include "report/report.h"

REGISTER_FORM(TfrmCadCotacao);

namespace {

constexpr auto information = Message::Kind::Information;

// What a quote takes over from its customer.
constexpr std::pair<const char *, const char *> fromCustomer[] = {
    {"NOME_CLIENTE", "RAZAOSOCIAL"}, {"TELEFONE1", "TELEFONE1"},  {"TELEFONE2", "TELEFONE2"}, {"EMAIL", "EMAIL"},
    {"INSCRICAO", "INSCRICAO"},      {"COD_TABELA", "COD_TABELA"}};

} // namespace

TfrmCadCotacao::TfrmCadCotacao()
{
    Titulo("Cotação de Frete");
    DocumentoDaFilial();
    TbPrincipal
        .select("SELECT COTACAO.*, CLIENTE.RAZAOSOCIAL FROM COTACAO "
                "LEFT JOIN CLIENTE ON CLIENTE.COD_CLIENTE = COTACAO.COD_CLIENTE")
        .key("COD_COTACAO")
        .key("COD_FILIAL")
        .editable()
        .where("COTACAO.COD_FILIAL = :filial", {{"filial", Dados->qrFilial.value("COD_FILIAL")}})
        .orderedBy("COD_COTACAO", "Cód.")
        .orderedBy("NOME_CLIENTE", "Cliente")
        .orderedBy("SOLICITANTE", "Solicitante")
        .orderedBy("DESTNATARIO", "Destinatário")
        .orderedBy("DATA", "Data")
        .orderedBy("VALOR_TOTAL", "Valor")
        .orderedBy({"RAZAOSOCIAL", "CLIENTE.RAZAOSOCIAL", "CLIENTE.RAZAOSOCIAL DESC", "Razão Social"})
        .setOrderingItem(-1);
    TbPrincipal.column("VALOR_TOTAL").displayFormat = ",0.00";
    Gera_Codigo = true;
    Maiusculas({"EMAIL", "OBS"});
    TravaAoEditar(); // a save rewrites the composition, which has to be that of the stored total
    GravaJunto([this] { m_gravado.Grava(TbPrincipal, cdsCotacaoComposicao, cdsRegraMercadoria); });

    qrUsuario.select("select COD_USUARIO, NOME from USUARIO").key("COD_USUARIO").open();
    Listas::Clientes(qrCliente);
    cdsCotacaoComposicao.sortBy("DESCRICAO");
    cdsRegraMercadoria.sortBy("Descricao");
    MontaPagina();
    FormCreate();

    connect(&TbPrincipal, &DataSet::valueChanged, this, [this] { MostraTotal(); });

    AoInserir(FilialDeTrabalho);
    AoInserir([](DataSet &quote) {
        quote.set("COD_COTACAO", ProximoCodigo("COTACAO", "COD_COTACAO", "where COD_FILIAL = :filial",
                                               {{"filial", quote.value("COD_FILIAL")}}));
        quote.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
        quote.set("COD_ROTA", Dados->tbParametro_CTRC.value("COD_ROTA"));
        quote.set("DATA", Clock::today());
        quote.set("HORA", Clock::now().time());
        quote.setFlag("VOLUMOSA", false);
    });
}

void TfrmCadCotacao::MontaPagina()
{
    edtFilial.lists(Listas::Filiais(qrFilial), "APELIDO").bind("COD_FILIAL").label("Filial").readOnly();
    edtUsuario.lists(qrUsuario, "NOME").bind("COD_USUARIO").label("Usuário").readOnly();
    edtRota.lists(Listas::Rotas(qrRota), "DESCRICAO", {"ORIGEM", "DESTINO"})
        .bind("COD_ROTA")
        .label("Rota")
        .search("Pesquisa Rotas")
        .important();
    edtTabela.lists(Listas::Tabelas(qrTabela), "DESCRICAO")
        .bind("COD_TABELA")
        .label("Tabela")
        .search("Pesquisa Tabelas")
        .important();
    CodigoDaRota(edtCodRota, edtRota);
    edtCodTabela.of(edtTabela, "COD_TABELA", "O código informado não é válido", "Tabela não disponível");

    edtCnpj.bind("CNPJ")
        .label("CNPJ/CPF do Cliente")
        .first()
        .rule([this] { return !TbPrincipal.isModified("CNPJ") || DocumentoValido(); })
        .onExit([this] { edtCnpjExit(); })
        .onSearch([this] { btnPesquisaClienteClick(); })
        .onKey([this](int &key) {
            if (!Editando() || !EhAtalho(key, "ATALHO_EDITAR")) return;
            key = 0;
            btnEditarCliente.click();
        });
    edtInscricao.offers({"ISENTO"});
    for (MoneyEdit *amount : {&edtVolumes, &edtValorNF, &edtPeso, &edtPesoCubado})
        amount->rule([amount] { return amount->money() >= 0 || amount->refuse("O valor não pode ser negativo"); });
    for (Edit *phone : {&edtTelefone1, &edtTelefone2})
        phone->label("Telefone").check(TelefoneValido, "Telefone inválido");
    btnPesquisaCliente.whileEditing()
        .action({}, "pesquisar", [this] { btnPesquisaClienteClick(); })
        .hint("Pesquisar Cliente")
        .finds(edtCnpj);
    btnEditarCliente.whileEditing().action({}, "editar", [this] { btnEditarClienteClick(); }).hint("Editar Cliente");
    BotaoCubagem(btnCubagem.whileEditing(), edtPesoCubado);
    btnTiposMercadoria.whileEditing()
        .action({}, "adicionar", [this] { btnTiposMercadoriaClick(); })
        .hint("Adicionar um tipo de mercadoria");
    btnRemoveTipo.whileEditing()
        .action({}, "remover", [this] { btnRemoveTipoClick(); })
        .hint("Remover Tipo de Mercadoria");
    btnNovoTipo.whileEditing()
        .action({}, "caixa", [this] { CadastraNovo("TfrmCadTipoMercadoria", *this); })
        .hint("Cadastrar Tipo de Mercadoria");
    btnCalcular.whileEditing().action("&Calcular", "calculadora", [this] { btnCalcularClick(); });
    BotaoRegistro(btnImprimir.whileViewing().action("&Imprimir", "imprimir", [this] { btnImprimirClick(); }));
    for (Button *button : {&btnPesquisaCliente, &btnEditarCliente}) button->setFocusPolicy(Qt::ClickFocus);

    grdMercadorias.label("Tipos de Mercadorias")
        .shows(cdsRegraMercadoria, {"Descricao", "Valor_Unitario", "Quantidade", "Peso"})
        .lines(4);
    grdComposicao.label("Composição do Frete")
        .shows(cdsCotacaoComposicao, {"DESCRICAO", "VALOR"})
        .lines(3)
        .emptyText("Frete ainda não calculado");

    Manutencao.wide()
        .row(edtNumero.bind("COD_COTACAO").label("Número").readOnly(), edtData.bind("DATA").label("Data").readOnly(),
             edtHora.bind("HORA").label("Hora").readOnly(), edtFilial, edtUsuario)
        .row(together(edtCnpj.columns(3), btnPesquisaCliente, btnEditarCliente),
             edtCliente.bind("NOME_CLIENTE")
                 .label("Cliente")
                 .required("Informe o nome do cliente", information)
                 .columns(6),
             edtInscricao.bind("INSCRICAO").label("Inscrição").important().columns(3))
        .row(edtTelefone1.bind("TELEFONE1").columns(2), edtTelefone2.bind("TELEFONE2").columns(2),
             edtEmail.bind("EMAIL").label("E-mail").columns(4),
             edtSolicitante.bind("SOLICITANTE")
                 .label("Solicitante")
                 .required("Informe o solicitante", information)
                 .columns(4))
        .row(edtDestinatario.bind("DESTNATARIO")
                 .label("Destinatário")
                 .required("Informe o destinatário", information)
                 .columns(4),
             edtNotaFiscal.bind("NOTA_FISCAL").label("Nº da Nota").columns(2),
             edtVolumes.bind("VOLUME").label("Volumes").columns(1),
             edtValorNF.bind("VALOR_NF").label("Valor NF").important().columns(2),
             edtPeso.places(4).bind("PESO").label("Peso").important().columns(1),
             together(edtPesoCubado.places(4).bind("PESO_CUBADO").label("Peso Cubado").columns(2), btnCubagem))
        .row(edtCodRota.label("Cód. Rota").columns(1),
             together(edtRota.columns(4), BotaoCadastro(btnNovaRota, "TfrmCadRota", edtRota, "Cadastrar nova rota")),
             edtCodTabela.label("Cód. Tabela").columns(1), edtTabela.columns(3),
             together(rdgCifFob.choices({{"CIF", "C"}, {"FOB", "F"}}).bind("CIF_FOB").label("CIF/FOB").columns(3),
                      btnCalcular))
        .row(box()
                 .columns(5)
                 .row(together(grdMercadorias, btnTiposMercadoria, btnRemoveTipo, btnNovoTipo))
                 .row(mmoObs.bind("OBS").label("Obs").capitals().lines(1)),
             box().columns(3).row(grdComposicao),
             box()
                 .columns(4)
                 .row(mmoTextoImposto.bind("IMPOSTO_TEXTO_IMPRESSAO").label("Texto do Imposto").readOnly())
                 .row(edtBaseCalculo.bind("BASE_CALCULO").label("Base de Cálculo").readOnly().columns(4),
                      edtAliquota.bind("ALIQUOTA").label("Alíquota").readOnly().columns(4),
                      edtImposto.bind("VALOR_ICMS").label("Imposto").readOnly().columns(4))
                 .row(edtTotalFrete.total().bind("VALOR_TOTAL").label("Total Frete").readOnly().columns(12)));
}

void TfrmCadCotacao::PosicionaCliente()
{
    const QVariant customer = TbPrincipal.value("COD_CLIENTE");
    if (customer.isNull() || !qrCliente.locate("COD_CLIENTE", customer)) qrCliente.moveBeforeFirst();
}

void TfrmCadCotacao::AtualizaTela()
{
    PosicionaCliente();
    m_cnpj = TbPrincipal.string("CNPJ");
    m_gravado.Le(TbPrincipal, cdsCotacaoComposicao, cdsRegraMercadoria);
    m_base.Guarda();
    MostraTotal();
}

// ---- The customer ---------------------------------------------------------------------------------------------------

// The document of a registered customer is taken as it is: those abroad have no CNPJ or CPF.
bool TfrmCadCotacao::DocumentoValido()
{
    if (edtCnpj.isEmpty()) return true;
    const QString typed = edtCnpj.text(), digits = SoNumeros(typed);
    const bool isJudged = TemLetras(typed) || digits.size() == 11 || digits.size() == 14;
    QChar kind;
    QString message = "Número de dígitos inválido";
    if (isJudged && ValidaDocumento(typed, kind, message)) return true;
    return !Dados->IB_Frelvano.value("select first 1 COD_CLIENTE from CLIENTE where CNPJ = :cnpj", {{"cnpj", digits}})
                .isNull()
           || edtCnpj.refuse(message);
}

void TfrmCadCotacao::edtCnpjExit()
{
    const QString digits = SoNumeros(edtCnpj.text());
    if (!Editando() || !DocumentoValido() || TbPrincipal.state() != DataState::Insert || digits.isEmpty()
        || digits == m_cnpj)
        return;
    if (locateNow(qrCliente, {{"CNPJ", digits}})) {
        if (PesquisaIguais(qrCliente, "CNPJ", "Pesquisa Clientes")) return RecebeCliente();
        PosicionaCliente(); // the quote keeps the one that it had
        TbPrincipal.set("CNPJ", m_cnpj);
        return edtCnpj.focus();
    }
    m_cnpj = digits;
    // Not registered. What a customer chosen before has filled in goes; a name that was typed first stays.
    qrCliente.moveBeforeFirst();
    if (TbPrincipal.isNull("COD_CLIENTE")) return;
    TbPrincipal.set("COD_CLIENTE", {});
    for (const auto &[column, source] : fromCustomer) TbPrincipal.set(column, {});
}

void TfrmCadCotacao::DoCliente(const QVariant &codigo)
{
    if (!codigo.isNull() && locateNow(qrCliente, {{"COD_CLIENTE", codigo}})) RecebeCliente();
}

void TfrmCadCotacao::RecebeCliente()
{
    qrCliente.refreshRow(); // he pays by the table that he has now, however long ago the quote was begun
    m_cnpj = qrCliente.string("CNPJ");
    TbPrincipal.set("COD_CLIENTE", qrCliente.value("COD_CLIENTE"));
    TbPrincipal.set("CNPJ", m_cnpj);
    for (const auto &[column, source] : fromCustomer) TbPrincipal.set(column, qrCliente.value(source));
    MostraObsCliente(qrCliente.string("RAZAOSOCIAL"), qrCliente.string("OBS_TRANSPORTE"));
    MostraAvisosAtendimento(qrCliente.string("COD_CLIENTE"));
}

void TfrmCadCotacao::btnPesquisaClienteClick()
{
    if (Editando() && Pesquisa(qrCliente, "Pesquisa Clientes")) RecebeCliente();
}

void TfrmCadCotacao::btnEditarClienteClick()
{
    const QVariant customer = qrCliente.value("COD_CLIENTE");
    if (customer.isNull() || !AlteraRegistro("TfrmCadCliente", {{"COD_CLIENTE", customer}})) return;
    qrCliente.reopen();
    if (!qrCliente.locate("COD_CLIENTE", customer)) return;
    m_cnpj = qrCliente.string("CNPJ");
    TbPrincipal.set("CNPJ", m_cnpj);
}

// ---- The goods ------------------------------------------------------------------------------------------------------

void TfrmCadCotacao::btnTiposMercadoriaClick() { EscolheMercadorias(); }

bool TfrmCadCotacao::EscolheMercadorias()
{
    TfrmMercadoriaEspecificas dialog;
    dialog.Prepara(m_base.Carga(), cdsRegraMercadoria, DocumentoDeFrete::Cotacao);
    if (dialog.exec() != QDialog::Accepted) return false;
    AnotaPorVolume(TbPrincipal, "OBS", "  , ", dialog.cdsEspecificasSelecionadas);
    dialog.CopiaPara(cdsRegraMercadoria);
    m_base.Esquece();
    MostraTotal();
    return true;
}

void TfrmCadCotacao::btnRemoveTipoClick()
{
    if (cdsRegraMercadoria.isEmpty()) return Message::information("Não existem itens a serem excluídos");
    if (!cdsRegraMercadoria.hasRow()) cdsRegraMercadoria.first();
    if (!Message::confirm("Deseja realmente excluir o item selecionado?", Message::Answer::No)) return;
    cdsRegraMercadoria.remove();
    m_base.Esquece();
    MostraTotal();
}

// ---- The price ------------------------------------------------------------------------------------------------------

void TfrmCadCotacao::MostraTotal()
{
    const bool stale = Editando() && m_base.Mudou() && !TbPrincipal.money("VALOR_TOTAL").isZero();
    edtTotalFrete.label(stale ? "Total Frete (os dados mudaram: calcule de novo)" : "Total Frete");
}

bool TfrmCadCotacao::PodeCalcular()
{
    if (!edtValorNF.accepts() || !edtPeso.accepts() || !edtPesoCubado.accepts()) return false;
    if (edtInscricao.isEmpty())
        return edtInscricao.refuse(
            "A inscrição estadual do cliente não pode ser vazia.\r\nInforme ISENTO caso ele não possua.");
    if (rdgCifFob.isEmpty()) Message::warning("Informe se o frete é CIF ou FOB");
    if (edtRota.isEmpty()) return edtRota.refuse("Selecione a rota", information);
    if (edtTabela.isEmpty()) return edtTabela.refuse("Selecione a tabela", information);
    if (TbPrincipal.money("PESO").isZero()) return edtPeso.refuse("Informe o peso", information);
    if (TbPrincipal.money("VALOR_NF").isZero()) return edtValorNF.refuse("Informe o valor da nota fiscal", information);
    return m_base.ConfirmaMercadorias([this] { return EscolheMercadorias(); });
}

void TfrmCadCotacao::btnCalcularClick()
{
    if (!Editando() || !PodeCalcular()) return;
    if (!Calcula()) return edtTabela.focus();   // another one may have the route; Enter would press the button again
    if (rdgCifFob.isEmpty()) rdgCifFob.focus(); // the reminder asked for it
    else BtGravar.setFocus();
}

bool TfrmCadCotacao::Calcula()
{
    // A customer who is not registered pays by what stands in the quote.
    const DataSet &payer = qrCliente.hasRow() ? static_cast<DataSet &>(qrCliente) : TbPrincipal;
    if (!m_base.Calcula(payer)) return false;
    m_base.Tributa(payer);
    MostraTotal();
    return true;
}

// A quote may be saved without a price, but not with that of other figures.
bool TfrmCadCotacao::AcertaTotal()
{
    if (TbPrincipal.money("VALOR_TOTAL").isZero() || !m_base.Mudou()) return true;
    if (!PodeCalcular()) return false;
    if (!Calcula()) m_base.TiraPreco(); // he was told why
    return true;
}

// ---- Saving ---------------------------------------------------------------------------------------------------------

bool TfrmCadCotacao::Confere() { return TFrModeloCadastro::Confere() && AcertaTotal(); }

bool TfrmCadCotacao::BtGravarClick()
{
    const QString proposed = TbPrincipal.string("COD_COTACAO");
    if (TbPrincipal.state() == DataState::Edit)
        descricao_auditoria = "Alterou a cotação de frete Nº " + TbPrincipal.string("COD_COTACAO") + " do cliente "
                              + TbPrincipal.string("CNPJ") + " " + TbPrincipal.string("NOME_CLIENTE");
    if (Editando() && TbPrincipal.isModified()) TbPrincipal.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
    if (!TFrModeloCadastro::BtGravarClick()) return false;
    AvisaOutroNumero("Esta cotação", proposed, TbPrincipal.string("COD_COTACAO"));
    return true;
}

// ---- Printing -------------------------------------------------------------------------------------------------------

void TfrmCadCotacao::btnImprimirClick()
{
    Query quote(Dados->IB_Frelvano);
    quote
        .select("select C.*, iif(C.CIF_FOB = 'C', 'CIF', iif(C.CIF_FOB = 'F', 'FOB', '')) as PAGADOR, "
                "R.DESCRICAO as ROTA, U.NOME as USUARIO, M.TIPO_MERCADORIA, M.VALOR_UNITARIO, M.QUANTIDADE, "
                "M.PESO as PESO_TIPO_MERCADORIA from COTACAO C "
                "left join ROTA R on R.COD_ROTA = C.COD_ROTA "
                "left join USUARIO U on U.COD_USUARIO = C.COD_USUARIO "
                "left join COTACAO_TIPO_MERCADORIA M on M.COD_COTACAO = C.COD_COTACAO and M.COD_FILIAL = C.COD_FILIAL "
                "where C.COD_COTACAO = :cotacao and C.COD_FILIAL = :filial "
                "order by M.COD")
        .parameter("cotacao", TbPrincipal.value("COD_COTACAO"))
        .parameter("filial", TbPrincipal.value("COD_FILIAL"))
        .open();
    if (quote.money("VALOR_TOTAL").isZero())
        return Message::information("Esta cotação ainda não tem preço. Edite-a e clique em \"Calcular\".");
    Report report("cotacao");
    report.data("Cotacao", quote);
    report.name = "Cotação de Frete " + TbPrincipal.string("COD_COTACAO");
    // It is for the customer, and the common heading has only the branch's short name.
    VisualizarRelatorio(report, true, "Cotação de Frete",
                        Dados->qrFilial.string("RAZAO_SOCIAL") + "     " + Dados->qrFilial.text("TELEFONE1"));
}
