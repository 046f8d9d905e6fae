#include "customers/CadCliente.h"

#include "app/CadastroRapido.h"
#include "app/Documento.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "base/rotinas.h"
#include "customers/Comissao.h"
#include "customers/GoogleMaps.h"
#include "ui/style.h"

REGISTER_FORM(TfrmCadCliente);

TfrmCadCliente::TfrmCadCliente()
{
    Titulo("Cadastro de Clientes");
    Chave_Tabela = "COD_CLIENTE";
    TbPrincipal
        .select("SELECT CLIENTE.*, STATUS_CLIENTE.COR FROM CLIENTE "
                "LEFT JOIN STATUS_CLIENTE ON STATUS_CLIENTE.COD_STATUS = CLIENTE.COD_STATUS")
        .key("COD_CLIENTE")
        .editable()
        .orderedBy("CNPJ", "CNPJ")
        .orderedBy("RAZAOSOCIAL", "Razão Social")
        .orderedBy("TELEFONE1", "Telefone")
        .orderedBy("NOMEFANTASIA", "Nome Fantasia")
        .orderedBy("ENDERECO_ENTREGA_CIDADE", "Cidade Entrega")
        .orderedBy("EMAIL_PARA_CTE", "E-mail CT-e")
        .setOrderingItem(2);
    for (const char *coluna : {"ENDERECO_ENTREGA_UF", "TIPOCLIENTE", "EXPORTADO"})
        TbPrincipal.column(coluna).readOnly = true;
    Maiusculas({"EMAIL_PARA_CTE"});
    AoInserir([this](DataSet &cliente) { Inicia(cliente); });
    AoGravar([this](DataSet &cliente) { Completa(cliente); });
    GravaJunto([this] { GravaJustificativa(); });
    qrAlteracaoStatus.select("SELECT FIRST 0 * FROM ALTERACAO_STATUS_CLIENTE")
        .key("COD_ALTERACAO_STATUS_CLIENTE")
        .editable();

    grdPesquisa
        .shows(TbPrincipal, {"CNPJ",
                             {"RAZAOSOCIAL", {}, 38},
                             {"NOMEFANTASIA", {}, 24},
                             {"ENDERECO_ENTREGA_CIDADE", {}, 18},
                             {"ENDERECO_ENTREGA_UF", "UF", 3},
                             {"TELEFONE1", {}, 14},
                             {"TIPOCLIENTE", "Tipo", 8},
                             {"EMAIL_PARA_CTE", {}, 22}})
        .rowColor([](const DataSet &clientes, int linha) {
            return Style::colorFromText(clientes.valueAt(linha, "COR").toString());
        });
    const auto atalho = [this](Button &botao, const char *texto, const char *icone, const char *dica, Page &pagina) {
        BotaoPesquisa(botao.action(texto, icone, [this, &pagina] { Detalha(pagina); }).hint(dica));
    };
    atalho(btnTransporte, "Transp.", "entrega", "Dados do Transporte", tabTransporte);
    atalho(btnCobranca, "Cobrança", "dinheiro", "Dados de Cobrança", tabCobranca);
    atalho(btnAtendimentos, "Atendim.", "telefone", "Atendimentos", atendimentos);
    atalho(btnColetas, "Coletas", "coleta", "Coletas", coletas);

    Dados->tbParametro_Cliente.reopen();
    MontaCliente();
    MontaEnderecos();
    MontaOutros();
    tabDuplicatas.row(pgcDuplicatas.page(duplicatas, "Geradas").page(pendencias, "Pendências para Faturamento"));
    pgcOutros.page(tabEnderecos, "Endereços")
        .page(atendimentos, "Atendimento")
        .page(coletas, "Coletas")
        .page(conhecimentos, "CTRC")
        .page(tabOutros, "Outros")
        .page(contatos, "Contatos")
        .page(tabDuplicatas, "Duplicatas")
        .onChange([this] { pgcEnderecos.activate(tabTransporte); });
    Manutencao.row(pgcOutros);
    for (const Exigencia &exigencia : Exigencias()) exigencia.campo.widget()->setProperty("important", true);
    FormCreate();
    edtComissao.setEnabled(edtCpfVendedor.isEnabled()); // one right for both
    // These open the record, as BtEditar does.
    for (Button *botao : {&btnTransporte, &btnCobranca, &btnAtendimentos, &btnColetas})
        if (!BtEditar.isEnabled()) botao->hint(BtEditar.toolTip()).setEnabled(false);
}

// ---- Fields ---------------------------------------------------------------------------------------------------------

void TfrmCadCliente::MontaCliente()
{
    qrCnae.select("SELECT COD_CNAE, ATIVIDADE_PRINCIPAL FROM CNAE")
        .key("COD_CNAE")
        .orderedBy("COD_CNAE", "CNAE")
        .orderedBy("ATIVIDADE_PRINCIPAL", "Atividade Principal")
        .setOrderingItem(1);
    qrCnae.column("COD_CNAE").editMask = "99999\\-99;0";
    qrCnae.open();

    Documento(*this, edtCnpj, {.tipo = "TIPO_CADASTRO", .inscricao = "INSCRICAO", .corporativo = &Cliente_Corporativo});
    edtStatus.lists(Listas::Cadastro(qrStatus, "STATUS_CLIENTE", "COD_STATUS"), "DESCRICAO")
        .search("Pesquisa Status de Clientes");
    edtCnae.lists(qrCnae, "COD_CNAE", {"ATIVIDADE_PRINCIPAL"}).search("Pesquisa CNAE");
    edtRegime.lists(Listas::Regimes(qrRegimeTributacao), "DESCRICAO");
    edtPais.lists(Listas::Cadastro(qrPais, "PAIS", "COD_PAIS"), "DESCRICAO").search("Pesquisa Países");
    edtInscricao.offers({{"ISENTO", "ISENTO"}, {"Não Contribuinte", "N CONTRIBUINTE"}});
    for (Edit *telefone : {&edtTele1, &edtTele2}) telefone->check(TelefoneValido, "Telefone inválido");
    BotaoRegistro(
        btnImportarTransportador.action("Importar transportador", "importar", [this] { ImportaTransportador(); }));
    btnImportarTransportador.hide();
    btnPesquisaReceitaFederal.action({}, "importar", [this] { PreencheDadosCadastrais(); })
        .hint("Verificar dados na Receita Federal")
        .whileEditing();
    btnConsultaRegime.action({}, "mais", [this] { ConsultaRegime(); })
        .hint("Consultar o regime no Simples Nacional")
        .whileEditing()
        .setFocusPolicy(Qt::ClickFocus);

    Manutencao.wide()
        .row(together(edtCnpj.bind("CNPJ").important().columns(2), btnPesquisaReceitaFederal),
             edtRazaoSocial.bind("RAZAOSOCIAL").label("Razão Social").important().columns(4),
             edtNomeFantasia.bind("NOMEFANTASIA").label("Nome Fantasia").columns(3),
             cbxTipo.bind("TIPO_CADASTRO")
                 .label("Tipo")
                 .readOnly()
                 .columns(2)
                 .choices({{"JURÍDICA", "J"}, {"FÍSICA", "F"}, {"EXPORTAÇÃO", "E"}, {"CORPORATIVO", "C"}}),
             edtDesde.bind("DATA_CAD").label("Desde").readOnly().columns(1))
        .row(edtInscricao.bind("INSCRICAO").label("Inscrição").important().columns(2),
             edtTele1.bind("TELEFONE1").label("Telefone 1").columns(2),
             edtTele2.bind("TELEFONE2").label("Telefone 2").columns(2),
             edtEmail.bind("EMAIL").label("E-mail Principal").columns(3),
             edtEmailCte.bind("EMAIL_PARA_CTE").label("E-mail para receber XML (CT-e)").columns(3))
        .row(together(edtStatus.bind("COD_STATUS").label("Status").columns(2),
                      BotaoCadastro(btnNovoStatus, "TfrmCadStatusCliente", edtStatus, "Cadastro de status")),
             together(edtRegime.bind("CODIGO_REGIME_TRIBUTACAO").label("Regime de Tributação").important().columns(3),
                      btnConsultaRegime),
             edtCnae.bind("COD_CNAE").label("CNAE").columns(2),
             edtAtividade.bind(qrCnae, "ATIVIDADE_PRINCIPAL").label("Atividade Principal").readOnly().columns(3),
             edtTransporte.bind("ULTIMA_MOVIMENTACAO").label("Transporte").readOnly().columns(1),
             edtVerificacao.bind("ULTIMA_VERIFICACAO_CADASTRO").label("Verif. Cadastro").readOnly().columns(1));
}

// `sufixo` ends the names of the columns that are not of the address itself.
void TfrmCadCliente::MontaEndereco(Page &pagina, Endereco &endereco, const QString &inicio, const QString &sufixo,
                                   Button &mapa, Edit &contato, Edit &alteracao)
{
    endereco.liga({.inicio = inicio, .codUf = inicio + "COD_UF", .codigoIbge = inicio + "CIDADE_IBGE"});
    BuscaIbge(endereco.edtIbge, endereco.edtCidade, endereco.colunas);
    endereco.edtIbge.label("Cód. IBGE").hint("Código IBGE da Cidade");
    mapa.action({}, "mapa",
                [&endereco] {
                    AbreMapaEndereco(endereco.edtLogradouro.text(), endereco.edtNumero.text(),
                                     endereco.edtBairro.text(), endereco.edtCidade.text(), endereco.edtUF.text());
                })
        .hint("Veja no Google Maps")
        .setFocusPolicy(Qt::ClickFocus);
    const auto quandoEQuem = [sufixo](const DataSet &clientes, int linha) {
        QStringList partes;
        for (const char *coluna : {"ALTERACAO_END_", "USUARIO_ALTE_END_"})
            partes << clientes.displayText(linha, clientes.columnIndex(QString(coluna + sufixo)));
        return partes.join(u' ').trimmed();
    };
    TbPrincipal.addComputed({.name = "ALTERACAO_" + sufixo, .size = 100}, quandoEQuem);
    pagina
        .row(endereco.edtCep.columns(1), endereco.edtLogradouro.columns(4), endereco.edtNumero.columns(1),
             endereco.edtComplemento.columns(3), endereco.edtBairro.columns(3))
        .row(endereco.Cidade(), endereco.edtIbge.columns(1), together(endereco.edtUF.columns(2), mapa),
             contato.bind("CONTATO_" + sufixo).label("Contato").columns(3),
             alteracao.bind("ALTERACAO_" + sufixo).label("Última Alteração").readOnly().columns(3));
}

void TfrmCadCliente::MontaEnderecos()
{
    edtTabela.lists(Listas::Tabelas(qrTabela), "DESCRICAO").search("Pesquisa Tabela de Cálculo");
    edtRotaPadrao.lists(Listas::Rotas(qrRota), "DESCRICAO").search("Pesquisa Rotas");
    qrGrupoFaturamento
        .select("SELECT G.COD_GRUPO_FATURAMENTO, G.DESCRICAO, G.DIA_VENCIMENTO, T.DESCRICAO AS TIPO "
                "FROM GRUPO_FATURAMENTO G LEFT JOIN TIPO_COBRANCA_FATURAMENTO T "
                "ON T.COD_TIPO_COBRANCA_FATURAMENTO = G.COD_TIPO_COBRANCA_FATURAMENTO")
        .key("COD_GRUPO_FATURAMENTO")
        .orderedBy({"DESCRICAO", "G.DESCRICAO", "G.DESCRICAO DESC", "Grupo"})
        .orderedBy("DIA_VENCIMENTO", "Dia")
        .setOrderingItem(1);
    qrGrupoFaturamento.open();
    edtGrupoFaturamento.lists(qrGrupoFaturamento, "DESCRICAO", {"DIA_VENCIMENTO", "TIPO"})
        .search("Pesquisa Grupo de Faturamento");

    for (Edit *hora : {&edtAbre, &edtInicioAlmoco, &edtFimAlmoco, &edtFecha}) hora->hint("Horário de Funcionamento");
    MontaEndereco(tabTransporte, entrega, "ENDERECO_ENTREGA_", "TRANSPORTE", imgGoolgleMapsTransporte,
                  edtContatoTransporte, edtAlteracaoTransporte);
    tabTransporte
        .row(edtAbre.bind("ABRE").label("Abre").columns(1),
             edtInicioAlmoco.bind("INICIO_ALMOCO").label("Almoço de").columns(1),
             edtFimAlmoco.bind("FIM_ALMOCO").label("Até").columns(1), edtFecha.bind("FECHA").label("Fecha").columns(1),
             edtTabela.bind("COD_TABELA").label("Tabela de Cálculo").columns(4),
             edtRotaPadrao.bind("COD_ROTA_PADRAO")
                 .label("Rota Padrão")
                 .columns(4)
                 .hint("Esta rota será sugerida na tela de cadastro de CTRC"))
        .row(edtPais.bind("ENDERECO_ENTREGA_PAIS").label("País").columns(4))
        .row(edtObsTransporte.bind("OBS_TRANSPORTE").label("Obs").capitals().lines(2));
    MontaEndereco(pnlEnderecoCobranca, cobranca, "ENDERECO_COBRANCA_", "COBRANCA", imgGoogleMapsCobranca,
                  edtContatoCobranca, edtAlteracaoCobranca);
    tabCobranca.row(pnlEnderecoCobranca)
        .row(edtGrupoFaturamento.bind("COD_GRUPO_FATURAMENTO").label("Grupo de Faturamento").columns(4))
        .row(edtObsCobranca.bind("OBS_FATURAMENTO").label("Obs").capitals().lines(2));
    pgcEnderecos.page(tabTransporte, "Transporte").page(tabCobranca, "Cobrança");
    tabEnderecos.row(pgcEnderecos);
}

void TfrmCadCliente::MontaOutros()
{
    qrVendedor
        .select("SELECT V.CPF_VENDEDOR, V.NOME, V.CIDADE, V.DATA_SAIDA, V.TELE1, V.TELE2, V.TELE3, "
                "S.DESCRICAO AS SETOR FROM VENDEDOR V LEFT JOIN SETOR S ON S.COD_SETOR = V.COD_SETOR")
        .key("CPF_VENDEDOR")
        .orderedBy("NOME", "Vendedor")
        .orderedBy("CPF_VENDEDOR", "CPF")
        .orderedBy("CIDADE")
        .orderedBy("DATA_SAIDA", "Saída")
        .setOrderingItem(1);
    qrVendedor.open();
    edtVendedor.lists(qrVendedor, "NOME", {"CPF_VENDEDOR", "CIDADE"}).search("Pesquisa Vendedores");
    edtCpfVendedor.onSearch([this] { edtVendedor.openSearch(); });
    edtCpfVendedor.mask("999\\.999\\.999\\-99;0").onExit([this] { edtCpfVendedorExit(); }).rule([this] {
        return edtCpfVendedor.isEmpty() || !edtVendedor.isEmpty()
               || edtCpfVendedor.refuse("O CPF informado não é válido");
    });
    tabOutros.section("Vendedor")
        .row(edtCpfVendedor.bind("CPF_VENDEDOR").label("CPF").hint("CPF ou CNPJ do cliente de origem"),
             edtVendedor.bind("CPF_VENDEDOR").label("Nome"),
             edtVendedorDesde.bind("VENDEDOR_ALTERADO_EM").label("Desde").readOnly(),
             PercentualComissao(edtComissao).hint("Deste cliente, no lugar da do vendedor. Com 0, vale a do vendedor"))
        .row(edtVendedorCidade.bind(qrVendedor, "CIDADE").readOnly(),
             edtVendedorSetor.bind(qrVendedor, "SETOR").label("Setor").readOnly(),
             edtVendedorFone1.bind(qrVendedor, "TELE1").readOnly(),
             edtVendedorFone2.bind(qrVendedor, "TELE2").readOnly(),
             edtVendedorFone3.bind(qrVendedor, "TELE3").readOnly())
        .section("Frete")
        .row(cbxOutraTabela.says("Permitir usar outra tabela de cálculo").bind("PERMITE_USAR_OUTRA_TAB_CALCULO"));
}

// ---- Modes ----------------------------------------------------------------------------------------------------------

void TfrmCadCliente::AtualizaTela()
{
    edtCnpj.readOnly(TbPrincipal.state() != DataState::Insert || EhExterior());
    edtPais.setVisible(EhExterior());
    m_justificativa.clear();
    if (edtPais.isEmpty() && !EhExterior()) qrPais.locate("COD_PAIS", Brasil);
    if (TbPrincipal.state() == DataState::Insert) Mostra(tabTransporte);
    atendimentos.edtTipoAtendimento.clear();
    for (PaginaDoCliente *pagina : std::initializer_list<PaginaDoCliente *>{&atendimentos, &coletas, &conhecimentos,
                                                                            &contatos, &duplicatas, &pendencias})
        pagina->Esquece();
}

void TfrmCadCliente::BtEditarClick()
{
    TFrModeloCadastro::BtEditarClick();
    if (!Paginas.isActive(Manutencao)) return;
    Mostra(tabTransporte);
    MostraAvisosAtendimento(TbPrincipal.string("COD_CLIENTE"));
}

void TfrmCadCliente::BtAnteriorClick()
{
    TFrModeloCadastro::BtAnteriorClick();
    MostraAvisosAtendimento(TbPrincipal.string("COD_CLIENTE"));
}

void TfrmCadCliente::BtProximoClick()
{
    TFrModeloCadastro::BtProximoClick();
    MostraAvisosAtendimento(TbPrincipal.string("COD_CLIENTE"));
}

bool TfrmCadCliente::BtExcluirClick()
{
    descricao_auditoria =
        "EXCLUIU O CLIENTE " + TbPrincipal.string("RAZAOSOCIAL") + " CNPJ/CPF " + TbPrincipal.string("CNPJ");
    return TFrModeloCadastro::BtExcluirClick();
}

void TfrmCadCliente::Detalha(Page &pagina)
{
    BtEditar.click();
    Mostra(pagina);
}

void TfrmCadCliente::Mostra(Page &pagina)
{
    const bool endereco = pgcEnderecos.indexOf(&pagina) >= 0;
    pgcOutros.activate(endereco ? tabEnderecos : pagina);
    if (endereco) pgcEnderecos.activate(pagina);
}

// ---- Entry aids -----------------------------------------------------------------------------------------------------

// Who is no seller yet may become one here.
void TfrmCadCliente::edtCpfVendedorExit()
{
    if (!Editando() || edtCpfVendedor.isEmpty() || !edtVendedor.isEmpty()) return;
    const QString cpf = edtCpfVendedor.value().toString();
    QString mensagem;
    if (!ValidaCpf(cpf, mensagem)) {
        if (!Button::isFinding(edtVendedor)) edtCpfVendedor.refuse("O CPF informado não é válido");
        return;
    }
    CadastraNovo("TfrmCadVendedor", edtVendedor, {{"CPF_VENDEDOR", cpf}});
    if (!edtVendedor.isEmpty()) return;
    TbPrincipal.set("CPF_VENDEDOR", {});
    edtCpfVendedor.focus(); // a save that was pressed here would leave the customer without a seller
}

void TfrmCadCliente::ImportaTransportador()
{
    static const char *const colunas[][2] = {
        {"RAZAO_SOCIAL", "RAZAOSOCIAL"},
        {"NOME_FANTASIA", "NOMEFANTASIA"},
        {"ENDERECO_LOGRADOURO", "ENDERECO_ENTREGA_LOGRADOURO"},
        {"ENDERECO_NUMERO", "ENDERECO_ENTREGA_NUMERO"},
        {"ENDERECO_COMPLEMENTO", "ENDERECO_ENTREGA_COMPLEMENTO"},
        {"ENDERECO_BAIRRO", "ENDERECO_ENTREGA_BAIRRO"},
        {"ENDERECO_CEP", "ENDERECO_ENTREGA_CEP"},
        {"ENDERECO_CIDADE", "ENDERECO_ENTREGA_CIDADE"},
        {"ENDERECO_CIDADE_IBGE", "ENDERECO_ENTREGA_CIDADE_IBGE"},
        {"COD_UF", "ENDERECO_ENTREGA_COD_UF"},
        {"INSCRICAO", "INSCRICAO"},
        {"TELEFONE1", "TELEFONE1"},
        {"TELEFONE2", "TELEFONE2"},
        {"CONTATO", "CONTATO_TRANSPORTE"},
        {"EMAIL", "EMAIL"},
    };
    if (!Editando()) return;
    const DataRow transportador = Dados->IB_Frelvano.row("select first 1 * from TRANSPORTADORES where CNPJ = :cnpj",
                                                         {{"cnpj", SoNumeros(edtCnpj.text())}});
    if (transportador.isEmpty()) return Message::warning("Transportador não encontrado com este CNPJ");
    for (const auto &[de, para] : colunas) TbPrincipal.set(para, transportador.value(de));
}
