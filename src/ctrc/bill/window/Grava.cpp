// The save: checks, price, and then the bill with all that belongs to it.
#include "app/Cfop.h"
#include "app/Contador.h"
#include "app/usuarios/Captcha.h"
#include "ctrc/bill/Anulacao.h"
#include "ctrc/bill/Calculo.h"
#include "ctrc/bill/Complemento.h"
#include "ctrc/bill/Pagador.h"
#include "ctrc/bill/Travas.h"
#include "ctrc/bill/Validacao.h"
#include "ctrc/bill/window/CadCTRC.h"
#include "ctrc/cte/CadCartaCorrecao.h"
#include "customers/RegrasNegocio.h"
#include "pricing/FreteGravado.h"

bool TfrmCadCTRC::BtGravarClick()
{
    m_carta = 0;
    const QVariant numero = ChaveGravada()["ctrc"], anulado = TbPrincipal.oldValue("ANULAR_COD");
    const bool datado = TbPrincipal.isModified("DATA_EMISSAO"); // by hand
    if (!Editando() || !TFrModeloCadastro::BtGravarClick()) return false;
    if (!m_complementando) LembraParaOProximo(datado);
    try {
        // The page shows what has just been written, unless the save gave the bill another number.
        !m_complementando &&TbPrincipal.value("CODIGO") == numero ? MostraEstado() : AtualizaTela();
    } catch (const DatabaseError &erro) {
        Message::warning("O CTRC " + TbPrincipal.string("CODIGO")
                         + " está gravado. Só a página não pôde ser lida de novo.\r\n\r\n" + erro.message());
    }
    pgcVarios.activate(tabCTe);             // what comes next
    pgcInformacoes.activate(tabMercadoria); // not where Enter went from the goods: who corrects looks for these
    pgcCTe.activate(tabTransmissaoCTE);
    if (m_carta != 0) OfereceCarta();
    if (TbPrincipal.value("ANULAR_COD") != anulado) AvisaDaDuplicata(TbPrincipal);
    return true;
}

void TfrmCadCTRC::LembraParaOProximo(bool comData)
{
    const int cfop = int(TbPrincipal.integer("COD_CFOP"));
    if (!EhAnulacao(TbPrincipal) && !cfopsDoSubstituto.tem(cfop) && !cfopsSemNota.tem(cfop))
        ValoresUltimoCTRC.insert("COD_CFOP", cfop);
    for (const char *coluna : {"COD_ROTA", "COD_ESPECIE_MERCADORIA", "CIDADE_COLETA", "COD_IBGE_CIDADE_COLETA",
                               "UF_COLETA", "CIDADE_ENTREGA", "COD_IBGE_CIDADE_ENTREGA", "UF_ENTREGA"})
        ValoresUltimoCTRC.insert(coluna, TbPrincipal.value(coluna));
    m_ultimoRemetente = TbPrincipal.value("COD_CLIENTE_ORIGEM");
    if (!comData) return;
    // Who enters a pile of another day types its date once.
    const QDate emissao = TbPrincipal.date("DATA_EMISSAO");
    if (emissao == TbPrincipal.date("DATA_CADASTRO")) ValoresUltimoCTRC.remove("DATA_EMISSAO");
    else ValoresUltimoCTRC.insert("DATA_EMISSAO", emissao);
}

bool TfrmCadCTRC::Confere()
{
    if (m_complementando) return true; // a copy of one that has passed
    if (!TFrModeloCadastro::Confere()) return false;
    RelePagador();
    const Money outros = TbPrincipal.money("VALOR_OUTROS");
    const bool semTabela = TotalCombinado() && !EhComplemento(TbPrincipal); // the total has them, or is typed anew
    if (const auto objecao = ValidaConhecimento(
            {.ctrc = Ctrc(),
             .cfop = qrCFOP,
             .nota = qrNotasCtrc,
             .outrosValoresInformados = !semTabela && !outros.isZero() && outros != m_preco.outros,
             .emissaoInformada = TbPrincipal.value("DATA_EMISSAO") != TbPrincipal.sentValue("DATA_EMISSAO")}))
        return Recusa(*objecao);
    if (!AcertaTotal()) return false;
    const bool transmitido = Transmitido(TbPrincipal);
    if (!transmitido && !EhAnulacao(TbPrincipal) && !ConfirmaIsencao(Ctrc())) {
        m_preco.dados.clear(); // the next save finds the rule that is entered now
        return false;
    }
    if (transmitido)
        if (const auto objecao = AlteracaoSemCorrecao(TbPrincipal, m_impressos)) return Recusa(*objecao);
    // What is over would be taken off the other bills of the invoice.
    if (TbPrincipal.money("DESCONTO_PARA_DUPLICATA") > TbPrincipal.money("VALOR_TOTAL"))
        return dbDescontoDuplicata.refuse("O desconto é maior que o valor do frete");
    if (TbPrincipal.money("VALOR_TOTAL").whole() == 0) {
        TfrmCaptcha confirmacao; // a reminder: the save goes on whatever is typed
        confirmacao.lblTexto.says("Confirme o valor do frete zerado");
        confirmacao.exec();
    }
    return true;
}

// What follows from the fields.
void TfrmCadCTRC::PreparaGravacaoCTRC()
{
    if (m_complementando) return;
    CopiaDadosCTRCImpresso();
    if (TbPrincipal.isNull("COD_CLIENTE_REDESPACHO") && TbPrincipal.isNull("COD_REDESPACHO")) {
        TbPrincipal.set("REDESPACHO_FRETE", {});
        TbPrincipal.set("FATURAR_PARA_REDESPACHO", {});
    }
    if (TbPrincipal.isNull("COD_CONSIGNATARIO")) TbPrincipal.set("CONSIGNATARIO_FRETE", {});
    if (!EhComplemento(TbPrincipal)) TbPrincipal.set("CHAVE_ACESSO_CTE_COMPLEMENTADO", {}); // it was one before
    DefinePagador(Ctrc());

    const QString obs = TbPrincipal.string("OBS"), padrao = Dados->tbParametro_CTRC.string("MSG_PADRAO");
    if (Ctrc().Novo() && !padrao.trimmed().isEmpty() && !obs.simplified().contains(padrao.simplified()))
        TbPrincipal.set("OBS", obs + u'\r' + padrao);
    if (!Inserindo())
        descricao_auditoria = "Alterou o CTRC Nº " + TbPrincipal.string("CODIGO")
                              + " Cliente origem: " + TbPrincipal.oldValue("COD_CLIENTE_ORIGEM").toString()
                              + " Cliente destino: " + TbPrincipal.oldValue("COD_CLIENTE_DESTINO").toString();
}

// Comes right before the row's own post, and is undone when that fails. What it writes from stays in memory, so a save
// that was refused can be tried again.
void TfrmCadCTRC::GravaCTRC()
{
    // From its number to the commit nobody else gets one. So all that can be asked, or written without it, comes first.
    AbreItens();
    // Who is charging or loading the bill that this one replaces can't see this one yet.
    if (!TbPrincipal.isNull("ANULAR_COD") && !Transmitido(TbPrincipal))
        Dados->IB_Frelvano.value(
            "select 1 from CTRC where CODIGO = :numero and COD_FILIAL = :filial with lock",
            {{"numero", TbPrincipal.value("ANULAR_COD")}, {"filial", TbPrincipal.value("COD_FILIAL")}});
    TfrmRegrasNegocio::RegistraMovimentacao(TbPrincipal.value("COD_CLIENTE_ORIGEM"),
                                            TbPrincipal.value("COD_CLIENTE_DESTINO"));
    Numera();
    GravaItens(qrCTRCTipoMercadoria, "CODIGO", cdsRegraMercadoria, colunasDasMercadorias);
    GravaItens(qrComposicaoCTRC, "COD_CTRC_COMPOSICAO", cdsCTRCComposicao, colunasDaComposicao);
    const Alteracoes dosImpressos = GravaDadosImpressos();
    if (Inserindo() || !Transmitido(TbPrincipal)) return;
    const Alteracoes todas = dosImpressos + AlteracoesDoCTRC(TbPrincipal) + m_alteracoesDasNotas;
    if (!todas.isEmpty()) m_carta = GeraCartaCorrecao(Ctrc(), todas, qrCartaCorrecao, qrItemCartaCorrecao);
}

// The counter is published with the bill. It is read again, for the settings may have moved it since "Novo".
void TfrmCadCTRC::Numera()
{
    if (Inserindo())
        TbPrincipal.set("CODIGO", QuandoLivre([this] {
                            return Dados->IB_Frelvano.value("select CODIGO from NUMERA_CTRC(:filial, :ctrc)",
                                                            ChaveGravada());
                        }));
    else if (TbPrincipal.isModified("CODIGO"))
        // It never falls below what another branch has of it. Bills beyond it come from that branch's own installation.
        Dados->IB_Frelvano.execute(
            "update PARAMETROS_CTRC P set NUMERO = maxvalue(cast(:novo as integer), "
            "(select coalesce(max(CODIGO), 0) from CTRC where COD_FILIAL = :filial and CODIGO <> :antigo), "
            "(select coalesce(max(CODIGO), 0) from CTRC where COD_FILIAL <> :filial and CODIGO <= P.NUMERO))",
            {{"novo", TbPrincipal.value("CODIGO")},
             {"antigo", TbPrincipal.oldValue("CODIGO")},
             {"filial", TbPrincipal.value("COD_FILIAL")}});
}

void TfrmCadCTRC::AbreItens()
{
    for (Query *itens : {&qrCTRCTipoMercadoria, &qrComposicaoCTRC, &qrDadosImpressosNoCTRC}) itens->close();
    qrCTRCTipoMercadoria.select("select first 0 * from CTRC_TIPO_MERCADORIA").editable().open();
    qrComposicaoCTRC.select("select first 0 * from CTRC_COMPOSICAO").editable().open();
    qrDadosImpressosNoCTRC.select("select * from CTRC_DADOS_IMPRESSOS")
        .where("COD_CTRC = :ctrc and COD_FILIAL_CTRC = :filial",
               Inserindo() ? QVariantMap{{"ctrc", {}}, {"filial", {}}} : ChaveGravada())
        .editable()
        .open();
}

void TfrmCadCTRC::GravaItens(Query &itens, const QString &numero, const DataSet &linhas,
                             const QList<std::pair<QString, QString>> &colunas)
{
    const QVariantMap chave = ChaveGravada();
    if (!Inserindo())
        Dados->script.execute("delete from " + itens.table() + " where COD_CTRC = :ctrc and COD_FILIAL = :filial",
                              chave);
    for (int linha = 0; linha < linhas.fetchedRows(); ++linha) {
        itens.insert();
        itens.set(numero, linha + 1);
        itens.set("COD_CTRC", chave["ctrc"]);
        itens.set("COD_FILIAL", chave["filial"]);
        for (const auto &[coluna, origem] : colunas) itens.set(coluna, linhas.valueAt(linha, origem));
        itens.post();
    }
}

Alteracoes TfrmCadCTRC::GravaDadosImpressos()
{
    const QVariantMap chave = ChaveGravada();
    Query &linha = qrDadosImpressosNoCTRC;
    linha.first() ? linha.edit() : linha.insert();
    linha.setAll(m_impressos);
    linha.set("COD_CTRC", chave["ctrc"]);
    linha.set("COD_FILIAL_CTRC", chave["filial"]);
    const bool corrige = Transmitido(TbPrincipal) && linha.state() == DataState::Edit;
    const Alteracoes alteracoes = corrige ? AlteracoesDosDadosImpressos(linha) : Alteracoes();
    linha.post();
    return alteracoes;
}

void TfrmCadCTRC::OfereceCarta()
{
    if (Message::confirm("Foi gerada uma carta de correção para\r\njustificar as alterações ocorridas.\r\n\r\n"
                         "Deseja imprimir a carta de correção agora?"))
        TfrmCadCartaCorrecao().Mostra(m_carta, Dados->qrFilial.integer("COD_FILIAL"));
}
