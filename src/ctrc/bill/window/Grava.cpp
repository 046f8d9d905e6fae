// The save: checks, price, and then the bill with all that belongs to it.
#include "app/ColunasDeclaradas.h"
#include "app/Contador.h"
#include "app/MesAberto.h"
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
#include "data/modified.h"
#include "issuing/CartaDeCorrecao.h"
#include "issuing/Montagem.h"
#include "pricing/FreteGravado.h"

namespace {

// Told while the bill can still be changed. The CT-e is only asked about a long text.
void AvisaObservacaoCortada(const DataSet &ctrc)
{
    constexpr int cabeSempre = 1700;
    if (!EhCTe(ctrc) || Transmitido(ctrc)
        || ctrc.string("OBS").size() + ctrc.string("IMPOSTO_TEXTO_IMPRESSAO").size() <= cabeSempre)
        return;
    const QString fim = ObservacaoSemLugar(LeCTRC(ctrc.integer("CODIGO"), ctrc.integer("COD_FILIAL"))).simplified();
    if (!fim.isEmpty())
        Message::warning(QStringLiteral("A observação é longa demais para o CT-e. Não cabe nele o que vem a partir de:"
                                        "\r\n\r\n\"%1\"\r\n\r\nSe fizer falta, edite o CTRC e encurte-a.")
                             .arg(fim.left(80)));
}

// The labels of received goods name the branch to which they go, and the dock sorts by that.
void AvisaEtiquetasDeOutraFilial(const DataSet &ctrc)
{
    const QString sigla =
        Dados->IB_Frelvano
            .value("select R.FILIAL_DESTINO_SIGLA from RECEBE_MERCADORIAS R join ROTA E on E.COD_ROTA = R.COD_ROTA "
                   "join ROTA A on A.COD_ROTA = :rota where R.COD_CTRC = :ctrc and R.COD_FILIAL = :filial "
                   "and coalesce(E.COD_FILIAL_DESTINO, E.COD_DESTINO) <> coalesce(A.COD_FILIAL_DESTINO, A.COD_DESTINO)",
                   {{"rota", ctrc.value("COD_ROTA")}, {"ctrc", ctrc.value("CODIGO")},
                    {"filial", ctrc.value("COD_FILIAL")}})
            .toString();
    if (!sigla.isEmpty())
        Message::warning("As etiquetas desta mercadoria, do recebimento, ainda dizem " + sigla
                         + ".\r\nCorrija a rota também em Receber Mercadoria, e imprima-as de novo.");
}

// The books and tax files of the bill's month say it otherwise from now on.
bool EhDeclarada(const Alteracao &uma) { return colunasDeclaradas.contains(uma.campo); }

// A discount, the insurance and the remark for the book aren't in it.
bool EstaNoCTe(const Alteracao &uma)
{
    return uma.campo == u"Nova NF" || uma.campo == u"REMOVER NF" || !CampoXmlCartaCorrecao(uma.campo).grupo.isEmpty();
}

// A letter puts another nota in the place of one that the CT-e has, and neither adds one nor takes one off. False:
// there is nothing to tell.
bool AvisaNotasForaDoCTe(const DataSet &ctrc)
{
    static const QStringList semNotas{"Redespacho Intermediário", "Serviço Vinculado a Multimodal"};
    if (CompletaOuAnula(ctrc) || semNotas.contains(ctrc.string("TIPO_SERVICO"))) return false;
    const int aMais = Dados->IB_Frelvano
                          .value("select sum(iif(I.NOME_CAMPO = 'Nova NF', 1, -1)) from CARTA_CORRECAO C "
                                 "join CARTA_CORRECAO_ITENS I on I.CODIGO_CARTA_CORRECAO = C.COD_CARTA_CORRECAO "
                                 "and I.COD_FILIAL_CARTA_CORRECAO = C.COD_FILIAL_GERACAO "
                                 "where C.TABELA_CORRIGIDA = 'CTRC' and C.COD_TABELA_CORRIGIDA = :ctrc "
                                 "and C.COD_FILIAL_TABELA_CORIGIDA = :filial "
                                 "and I.NOME_CAMPO in ('Nova NF', 'REMOVER NF')",
                                 {{"ctrc", ctrc.value("CODIGO")}, {"filial", ctrc.value("COD_FILIAL")}})
                          .toInt();
    if (aMais > 0)
        Message::warning("Uma carta de correção não inclui notas: o CT-e continua sem a nota nova.\r\n"
                         "Se ela substitui outra, tire a outra deste CTRC. Senão, tire a nova, e emita outro CT-e para "
                         "ela.");
    if (aMais < 0)
        Message::warning("Uma carta de correção não tira notas: o CT-e continua com a que foi removida.");
    return aMais != 0;
}

// Until the transmission it would have followed. Once the letter is sent, the CT-e can't be cancelled any more.
void AvisaFreteDeAntes(const DataSet &ctrc)
{
    if (CompletaOuAnula(ctrc)) return;
    Message::warning("A carga ou a rota mudou, mas o frete continua em " + ctrc.money("VALOR_TOTAL").toText()
                     + ": uma carta de correção não o altera.\r\n"
                       "Se ele devia ser outro, não transmita a carta: cancele este CT-e e emita outro.\r\n"
                       "Se só falta uma parte, cobre-a com \"Compl\".");
}

} // namespace

struct TfrmCadCTRC::Antes // of the save
{
    bool novo, outrasNotas;
    QVariant rota, anulado;
    QDate emissao;
    QString transporte;
};

bool TfrmCadCTRC::BtGravarClick()
{
    if (!m_lidas.isEmpty()) return false; // they come first
    m_carta = {};
    const QVariant numero = ChaveGravada()["ctrc"];
    const Antes antes{.novo = Inserindo(),
                      .outrasNotas = !m_edicao.alteracoesDasNotas.isEmpty(),
                      .rota = TbPrincipal.oldValue("COD_ROTA"),
                      .anulado = TbPrincipal.oldValue("ANULAR_COD"),
                      .emissao = TbPrincipal.oldValue("DATA_EMISSAO").toDate(),
                      .transporte = m_preco.transporte};
    if (!Editando() || !TFrModeloCadastro::BtGravarClick()) return false;
    if (!m_complementando) LembraParaOProximo(antes.novo);
    try {
        // The page shows what has just been written. Only what hangs on the number is asked for by another one.
        !m_complementando && TbPrincipal.value("CODIGO") == numero ? MostraEstado() : AtualizaTela();
    } catch (const DatabaseError &erro) {
        Message::warning("O CTRC " + TbPrincipal.string("CODIGO")
                         + " está gravado. Só a página não pôde ser lida de novo.\r\n\r\n" + erro.message());
    }
    pgcVarios.activate(tabCTe); // what comes next
    pgcInformacoes.activate(tabMercadoria); // not where Enter went from the goods: who corrects looks for these
    pgcCTe.activate(tabTransmissaoCTE);
    AvisaDoQueMudou(antes);
    return true;
}

void TfrmCadCTRC::LembraParaOProximo(bool novo)
{
    if (m_cfop.Lembra()) ValoresUltimoCTRC.insert("COD_CFOP", TbPrincipal.value("COD_CFOP"));
    for (const char *coluna : {"COD_ROTA", "COD_ESPECIE_MERCADORIA", "CIDADE_COLETA", "COD_IBGE_CIDADE_COLETA",
                               "UF_COLETA", "CIDADE_ENTREGA", "COD_IBGE_CIDADE_ENTREGA", "UF_ENTREGA"})
        ValoresUltimoCTRC.insert(coluna, TbPrincipal.value(coluna));
    m_ultimoRemetente = TbPrincipal.value("COD_CLIENTE_ORIGEM");
    // Who enters a pile of another day types its date once, or corrects it in the first. An older bill's is its own.
    if (novo) m_ultimoNovo = TbPrincipal.value("CODIGO");
    else if (TbPrincipal.value("CODIGO") != m_ultimoNovo) return;
    const QDate emissao = TbPrincipal.date("DATA_EMISSAO");
    if (emissao == TbPrincipal.date("DATA_CADASTRO")) ValoresUltimoCTRC.remove("DATA_EMISSAO");
    else ValoresUltimoCTRC.insert("DATA_EMISSAO", emissao);
}

bool TfrmCadCTRC::Confere()
{
    if (m_complementando) return true; // a copy of one that has passed
    if (!TFrModeloCadastro::Confere()) return false;
    if (m_edicao.recusado) RelePagador();
    ConfereRecebedorQuePagava();
    const Money outros = TbPrincipal.money("VALOR_OUTROS");
    if (const auto objecao = ValidaConhecimento({.ctrc = Ctrc(),
                                                 .cfop = qrCFOP,
                                                 .nota = qrNotasCtrc,
                                                 .notasMudaram = !m_edicao.alteracoesDasNotas.isEmpty(),
                                                 .outrosValoresInformados = outros != m_preco.outros,
                                                 .rotaCerta = RotaCerta(),
                                                 .locais = m_locaisPropostos,
                                                 .moravam = m_edicao.moravam}))
        return Recusa(*objecao);
    const bool transmitido = Transmitido(TbPrincipal), anula = EhAnulacao(TbPrincipal);
    if (!transmitido && !ConfirmaPagadorDaNota()) return false;
    if (!AcertaTotal()) return false;
    if (!transmitido && !anula && !(ConfirmaIsencao(Ctrc()) && ConfirmaMunicipio(Ctrc()) && ConfirmaRegime(Ctrc()))) {
        m_preco.dados.clear(); // the next save finds the rule that is entered now
        return false;
    }
    if (!transmitido && anula && !ConfirmaAnulacao()) return false;
    if (transmitido)
        if (const auto objecao = AlteracaoSemCorrecao(TbPrincipal, m_impressos)) return Recusa(*objecao);
    if (!DescontoCabe()) return false;
    if (TbPrincipal.money("VALOR_TOTAL").whole() == 0) {
        TfrmCaptcha confirmacao; // a reminder: the save goes on whatever is typed
        confirmacao.lblTexto.says("Confirme valor do frete zerado");
        confirmacao.exec();
    }
    return true;
}

// What is over would be taken off the other bills of the invoice.
bool TfrmCadCTRC::DescontoCabe()
{
    const bool deAntes = Transmitido(TbPrincipal) && !TbPrincipal.isModified("DESCONTO_PARA_DUPLICATA");
    return deAntes || TbPrincipal.money("DESCONTO_PARA_DUPLICATA") <= TbPrincipal.money("VALOR_TOTAL")
           || dbDescontoDuplicata.refuse("O desconto é maior que o valor do frete");
}

// The authority takes it all the same.
bool TfrmCadCTRC::ConfirmaAnulacao()
{
    const QString anulado = TbPrincipal.string("ANULAR_COD"),
                  complemento = ComplementoDe(TbPrincipal.value("ANULAR_COD"), TbPrincipal.value("COD_FILIAL")),
                  outroPagador = OutroPagadorDoAnulado(Ctrc());
    if (!outroPagador.isEmpty()
        && !edtTomadorServico.confirm("Quem paga o CTRC " + anulado + " é " + outroPagador + ", e esta anulação é de "
                                      + Pagador(Ctrc()).string("RAZAOSOCIAL")
                                      + ".\r\nO CT-e e a declaração do mês diriam outro tomador."
                                        "\r\n\r\nDeseja anular assim mesmo?"))
        return false;
    return complemento.isEmpty()
           || Message::confirm("O CTRC " + anulado + " tem um complemento: cancele antes o CTRC " + complemento
                                   + ".\r\nSem isso, o complemento continua a ser cobrado, e a SEFAZ não aceita um "
                                     "substituto, só um CTRC normal.\r\n\r\nDeseja anular o CTRC " + anulado
                                   + " assim mesmo?",
                               Message::Answer::No);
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
    Transmitido(TbPrincipal) ? SegueCadastroDoPagador(Ctrc()) : DefinePagador(Ctrc());

    const QString entregas = EntregasDasNotas();
    if (entregas != m_edicao.entregas && !Transmitido(TbPrincipal)) {
        const QString semElas = TbPrincipal.string("OBS").remove(m_edicao.entregas).trimmed();
        TbPrincipal.set("OBS", JuntaTextos({semElas, entregas}, "\r"));
        m_edicao.entregas = entregas;
    }
    const QString obs = TbPrincipal.string("OBS"), padrao = Dados->tbParametro_CTRC.string("MSG_PADRAO");
    if (Inserindo() && !padrao.trimmed().isEmpty() && !obs.simplified().contains(padrao.simplified()))
        TbPrincipal.set("OBS", obs + u'\r' + padrao);
    if (!Inserindo())
        descricao_auditoria = "Alterou o CTRC n° " + TbPrincipal.string("CODIGO")
                              + " Cliente origem: " + TbPrincipal.oldValue("COD_CLIENTE_ORIGEM").toString()
                              + " Cliente destino " + TbPrincipal.oldValue("COD_CLIENTE_DESTINO").toString();
}

// Comes right before the row's own post, and is undone when that fails. What it writes from stays in memory, so a save
// that was refused can be tried again.
void TfrmCadCTRC::GravaCTRC()
{
    // From its number to the commit nobody else gets one. So all that can be asked, or written without it, comes first.
    AbreItens();
    // Who is charging or loading the bill that this one replaces can't see this one yet.
    if (!TbPrincipal.isNull("ANULAR_COD") && !Transmitido(TbPrincipal))
        Dados->IB_Frelvano.value("select 1 from CTRC where CODIGO = :numero and COD_FILIAL = :filial with lock",
                                 {{"numero", TbPrincipal.value("ANULAR_COD")},
                                  {"filial", TbPrincipal.value("COD_FILIAL")}});
    TfrmRegrasNegocio::RegistraMovimentacao(TbPrincipal.value("COD_CLIENTE_ORIGEM"),
                                            TbPrincipal.value("COD_CLIENTE_DESTINO"), TbPrincipal.value("COD_PAGADOR"));
    Numera();
    GravaItens(qrCTRCTipoMercadoria, "CODIGO", cdsRegraMercadoria, colunasDasMercadorias);
    GravaItens(qrComposicaoCTRC, "COD_CTRC_COMPOSICAO", cdsCTRCComposicao, colunasDaComposicao);
    const Alteracoes dosImpressos = GravaDadosImpressos();
    if (Inserindo() || !Transmitido(TbPrincipal)) return;
    m_carta.itens = dosImpressos + AlteracoesDoCTRC(TbPrincipal) + m_edicao.alteracoesDasNotas;
    if (!m_carta.itens.isEmpty())
        m_carta.numero = GeraCartaCorrecao(Ctrc(), m_carta.itens, qrCartaCorrecao, qrItemCartaCorrecao);
}

// The counter is published with the bill. It is read again, for the settings may have moved it since "Novo".
void TfrmCadCTRC::Numera()
{
    if (Inserindo())
        TbPrincipal.set("CODIGO", QuandoLivre([this] {
            return Dados->IB_Frelvano.value("select CODIGO from NUMERA_CTRC(:filial, :ctrc)", ChaveGravada());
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
        .editable().open();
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
        for (const auto &[coluna, origem] : colunas)
            itens.set(coluna, linhas.valueAt(linha, origem));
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

// ---- Afterwards -----------------------------------------------------------------------------------------------------

void TfrmCadCTRC::AvisaDoQueMudou(const Antes &antes)
{
    const QDate emissao = TbPrincipal.date("DATA_EMISSAO");
    const qint64 filial = TbPrincipal.integer("COD_FILIAL");
    if (m_carta.numero != 0) {
        if (!(antes.outrasNotas && AvisaNotasForaDoCTe(TbPrincipal)) && m_preco.transporte != antes.transporte)
            AvisaFreteDeAntes(TbPrincipal);
        OfereceCarta();
        if (std::ranges::any_of(m_carta.itens, EhDeclarada)) AvisaSeJaDeclarado(emissao, filial);
    }
    if (antes.emissao.isValid() && PrimeiroDoMes(antes.emissao) != PrimeiroDoMes(emissao)) // files count it unsent, too
        AvisaSeJaDeclarado(std::min(antes.emissao, emissao), filial);
    AvisaObservacaoCortada(TbPrincipal);
    if (!antes.novo && TbPrincipal.value("COD_ROTA") != antes.rota) AvisaEtiquetasDeOutraFilial(TbPrincipal);
    if (TbPrincipal.value("ANULAR_COD") != antes.anulado)
        if (const QString cobrado = AindaCobrado(TbPrincipal); !cobrado.isEmpty()) Message::warning(cobrado);
}

void TfrmCadCTRC::OfereceCarta()
{
    const QString gerada = "Foi gerada uma carta de correção para \r\njustificar as alterações ocorridas.\r\n";
    const bool abre =
        std::ranges::any_of(m_carta.itens, EstaNoCTe)
            ? Message::confirm(gerada + "Ela só corrige o CT-e depois de transmitida.\r\n\r\n"
                                        "Deseja abrir a carta agora, para transmiti-la e imprimi-la?")
            : Message::confirm(gerada + "\r\nDeseja imprimir a carta de correção agora?\r\n\r\n"
                                        "O CT-e não muda, e ela não precisa ser transmitida.", Message::Answer::No);
    if (!abre) return;
    TfrmCadCartaCorrecao().Mostra(m_carta.numero, Dados->qrFilial.integer("COD_FILIAL"));
}
