#include "ctrc/bill/window/CadCTRC.h"

#include "app/BancosDasFiliais.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/ConfirmarExcluir.h"
#include "app/principal/Menu.h"
#include "base/clock.h"
#include "ctrc/bill/Anulacao.h"
#include "ctrc/bill/Calculo.h"
#include "ctrc/bill/Pagador.h"
#include "ctrc/bill/Travas.h"
#include "issuing/DMCTE.h"

REGISTER_FORM(TfrmCadCTRC);

namespace {

// The settings have to name it; the user may go there at once.
bool temParametro(const QString &coluna, const QString &oQue)
{
    if (!Dados->tbParametro_CTRC.string(coluna).trimmed().isEmpty()) return true;
    if (!Message::confirm("É necessário informar " + oQue
                          + "\r\ndo CTRC nos parâmetros do sistema.\r\n\r\nDeseja informar agora?")
        || !PodeAbrir("TfrmConfiguracao"))
        return false;
    const auto configuracao = FormRegistry::create<Formulario>("TfrmConfiguracao");
    for (Control *campo : configuracao->controls())
        if (campo->dataset() && campo->column() == coluna) campo->focus();
    configuracao->exec();
    return false;
}

// The branches draw their numbers from one counter. A branch's first bill follows none, and a voided number needs none.
bool SequenciaCTRC(qint64 codCtrc, qint64 Cod_FilialCTRC)
{
    return !Dados->IB_Frelvano
                .value("select 1 from RDB$DATABASE "
                       "where exists (select * from CTRC where CODIGO = :codigo) "
                       "or not exists (select * from CTRC where COD_FILIAL = :filial) "
                       "or exists (select * from CTE_INUTILIZADOS "
                       "where :codigo between CTRC_INICIAL and CTRC_FINAL and PROTOCOLO <> '')",
                       {{"codigo", codCtrc}, {"filial", Cod_FilialCTRC}})
                .isNull();
}

} // namespace

TfrmCadCTRC::TfrmCadCTRC()
{
    Titulo("CTRC - Conhecimento de Transporte");
    DocumentoDaFilial();
    SeguraTransacao();
    TravaAoEditar();
    AoInserir([this](DataSet &ctrc) { Inicia(ctrc); });
    AoGravar([this](DataSet &) { PreparaGravacaoCTRC(); });
    GravaJunto([this] { GravaCTRC(); });

    for (Query *clientes : {&qrClienteOrigem, &qrClienteDestino, &qrConsignatario, &qrClienteRedespacho})
        Listas::ClientesDoCTRC(*clientes);
    Listas::TransportadoresDoCTRC(qrRedespacho.editable());
    Listas::RotasDoCTRC(qrRota);
    Listas::CfopsDoCTRC(qrCFOP);
    Listas::EspeciesDeMercadoria(qrEspecieMercadoria);
    cdsCTRCComposicao.sortBy("DESCRICAO");
    cdsRegraMercadoria.sortBy("Descricao");

    MontaLista();
    MontaPagina();
    LigaPartes();
    LigaRota();
    FormCreate();
    if (!BtInserir.isEnabled()) btnComplemento.hint(BtInserir.toolTip()).setEnabled(false); // it is a new bill, too
    rdbPalavra.setChecked(true);
    if (Dados->tbParametro_CTRC.string("MODELO_IMPRESSAO_CTRC") == u"Impressão CTe") VerificaVencimentoCertificado();

    connect(&TbPrincipal, &DataSet::valueChanged, this, [this](const QString &coluna) {
        if (!Editando()) return;
        if (!m_complementando && !Transmitido(TbPrincipal)) {
            ConciliaPagador(TbPrincipal, coluna);
            SugereCfop();
        }
        if (coluna == u"TOMADOR_SERVICO" && qrConsignatario.hasRow()) { // who pays doesn't take the goods in
            SugereRota();
            CarregaEntrega();
        }
        if (coluna == u"TIPO_CTRC" || coluna == u"FATURAR_PARA_REDESPACHO") MostraAbas();
        if (coluna == u"TIPO_CTRC") {
            AplicaCamposAptosCorrecao();
            if (!EhAnulacao(TbPrincipal) && TbPrincipal.string(coluna) != u"SUBSTITUIÇÃO")
                for (const char *outro : // their page is gone
                     {"ANULAR_COD", "ANULAR_CHAVE", "ANULAR_DATA", "ANULAR_TOMADOR", "CHAVE_ANULACAO"})
                    TbPrincipal.set(outro, {});
        }
        if (coluna == u"PESO_CUBADO") cdsRegraMercadoria.Acompanha(CargaCobrada());
        MostraTotal();
    });
}

TfrmCadCTRC::~TfrmCadCTRC() { TbPrincipal.disconnect(this); }

Conhecimento TfrmCadCTRC::Ctrc()
{
    return {TbPrincipal, qrClienteOrigem, qrClienteDestino, qrConsignatario, qrRedespacho, qrClienteRedespacho, qrRota};
}

TDMCTE &TfrmCadCTRC::DMCTE()
{
    if (!m_dmcte) m_dmcte = std::make_unique<TDMCTE>();
    return *m_dmcte;
}

QVariantMap TfrmCadCTRC::ChaveGravada() const
{
    if (Inserindo() && !TbPrincipal.isRetained()) return {{"ctrc", QVariant()}, {"filial", QVariant()}};
    return {{"ctrc", Editando() ? TbPrincipal.sentValue("CODIGO") : TbPrincipal.value("CODIGO")},
            {"filial", TbPrincipal.value("COD_FILIAL")}};
}

bool TfrmCadCTRC::Recusa(const Objecao &objecao)
{
    if (!objecao.texto.isEmpty())
        objecao.informativa ? Message::information(objecao.texto) : Message::warning(objecao.texto);
    const auto achado = std::ranges::find(m_campos, objecao.coluna, &CampoDaColuna::coluna);
    if (achado != m_campos.end()) achado->campo->focus();
    return false;
}

// ---- A new bill -----------------------------------------------------------------------------------------------------

void TfrmCadCTRC::BtInserirClick()
{
    if (!BtInserir.isEnabled() || !PodeInserir()) return;
    TbPrincipal.filter({}); // a name that was searched
    TFrModeloCadastro::BtInserirClick();
    if (!Editando() || !ReservaNumero()) return;
    if (TbPrincipal.isNull("CIDADE_COLETA")) CarregaColeta();
    if (TbPrincipal.isNull("CIDADE_ENTREGA")) CarregaEntrega();
    pgcVarios.activate(tabInformacoes);
    pgcInformacoes.activate(tabMercadoria);
}

bool TfrmCadCTRC::PodeInserir()
{
    if (Dados->transacao.inTransaction())
        return Recusa({{},
                       "O sistema possui uma transação em aberto.\r\n"
                       "Talvez o último CTRC não tenha sido salvo no banco de dados:\r\n"
                       "tente fechar a tela e entrar novamente, e confira o último CTRC emitido."});
    // Two databases would give the same number. A branch's may serve another branch, but not the head office.
    const qint64 filial = Dados->qrFilial.integer("COD_FILIAL");
    if (TemBancoProprio(filial) && (filial == Matriz() || Dados->tbConfig.integer("COD_FILIAL") == Matriz()))
        return Recusa({{}, "Os CTRCs da filial " + Dados->qrFilial.string("APELIDO") + " são cadastrados lá."});
    // A new installation's branch: all goods would come from another state than its own.
    if (Dados->qrFilial.isNull("COD_UF")) Dados->qrFilial.refreshRow(); // another station may have completed it
    if (Dados->qrFilial.isNull("COD_UF"))
        return Recusa({{},
                       "A filial " + Dados->qrFilial.string("APELIDO")
                           + " ainda não tem os dados da empresa.\r\n"
                             "Complete-a em Cadastro, Filiais."});
    Dados->tbParametro_CTRC.refreshRow();
    if (!SequenciaCTRC(Dados->tbParametro_CTRC.integer("NUMERO"), Dados->qrFilial.integer("COD_FILIAL"))
        && !Message::confirm("Atenção\r\n\r\n"
                             "Parece que a numeração dos CTRCs não está na sequência correta.\r\n"
                             "Confirme a numeração.\r\n\r\nDeseja continuar com o lançamento?"))
        return false;
    return ContinuaEmOutraFilial("o lançamento") && temParametro("SERIE_CTRC", "a série")
           && temParametro("MODELO_CTRC", "o modelo");
}

void TfrmCadCTRC::Inicia(DataSet &ctrc)
{
    Query &parametros = Dados->tbParametro_CTRC;
    parametros.reopen(); // colleagues went on while the questions stood
    const QString emissao = parametros.string("TIPO_EMISSAO").trimmed();
    const QVariant rota = parametros.value("COD_ROTA"), filial = Dados->qrFilial.value("COD_FILIAL");
    const QVariant pulado =
        Dados->IB_Frelvano.value("select CTRC_PULADO(:filial, 0) from RDB$DATABASE", {{"filial", filial}});
    QVariantMap valores{{"CODIGO", pulado.isNull() ? parametros.integer("NUMERO") + 1 : pulado},
                        {"COD_FILIAL", filial},
                        {"SERIE_CTRC", parametros.value("SERIE_CTRC")},
                        {"MODELO", parametros.value("MODELO_CTRC")},
                        {"CTE_TIPO_EMISSAO", emissao.isEmpty() ? "NORMAL" : emissao},
                        {"TIPO_CTRC", "NORMAL"},
                        {"TIPO_SERVICO", "NORMAL"},
                        {"TIPO_CALCULO", "S"},
                        {"DATA_CADASTRO", Clock::today()},
                        {"HORA_CADASTRO", Clock::now().time()},
                        {"DATA_EMISSAO", Clock::today()},
                        {"COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO")},
                        {"COD_CFOP", parametros.value("COD_CFOP")},
                        {"COD_ROTA", !rota.isNull() && qrRota.locate("COD_ROTA", rota) ? rota : QVariant()},
                        {"CIF_FOB", parametros.string("CIF_FOB_PADRAO") == u"F" ? QVariant("F") : QVariant()},
                        {"CONSIGNATARIO_FRETE", "C"},
                        {"FATURAR_PARA_REDESPACHO", "F"},
                        {"CANCELADO", "F"},
                        {"VOLUMOSA", "F"}};
    if (EmissaoForaDoMes(ValoresUltimoCTRC.value("DATA_EMISSAO").toDate())) ValoresUltimoCTRC.remove("DATA_EMISSAO");
    valores.insert(ValoresUltimoCTRC);
    ImportandoNFe = false;
    ctrc.setAll(valores);
}

// The row goes to the server nearly empty. Until the transaction ends nobody else can have its number.
bool TfrmCadCTRC::ReservaNumero()
{
    try {
        TbPrincipal.postRetaining();
        return true;
    } catch (const DatabaseError &erro) {
        const QVariantMap chave{{"ctrc", TbPrincipal.value("CODIGO")}, {"filial", TbPrincipal.value("COD_FILIAL")}};
        BtCancelarClick();
        if (!erro.isDuplicateKey() && !erro.isLocked()) throw;
        const QString atrasado = "select 1 from CTRC join PARAMETROS_CTRC on NUMERO < CODIGO "
                                 "where CODIGO = :ctrc and CTRC.COD_FILIAL = :filial";
        if (!Dados->IB_Frelvano.value(atrasado, chave).isNull()) // the counter; nobody is typing that bill
            return Recusa({{},
                           "O CTRC " + chave["ctrc"].toString()
                               + " já existe nesta filial.\r\n\r\n"
                                 "Informe em Parâmetros, CTRC, o \"Número do último\" que foi emitido."});
        return Recusa({{},
                       "Para evitar erros na sequência de numeração dos CTRCs\r\n"
                       "o sistema não permite que sejam cadastrados dois CTRCs ao mesmo tempo.\r\n"
                       "Verifique se existe algum usuário cadastrando CTRC neste momento.\r\n\r\n"
                       "Confirme a mensagem para cancelar o cadastro do CTRC.\r\n\r\n"
                           + erro.message()});
    }
}

// ---- A stored one ---------------------------------------------------------------------------------------------------

void TfrmCadCTRC::BtEditarClick()
{
    TFrModeloCadastro::BtEditarClick();
    if (!Paginas.isActive(Manutencao)) return;
    for (const char *cliente : {"COD_CLIENTE_ORIGEM", "COD_CLIENTE_DESTINO"})
        MostraAvisosAtendimento(TbPrincipal.string(cliente));
}

bool TfrmCadCTRC::PodeEditar()
{
    Dados->tbParametro_CTRC.refreshRow();
    return PodeEditarCTRC(TbPrincipal) && SemEnvioEmAberto();
}

// A bill that has a key and no protocol may be authorised all the same: the answer got lost.
bool TfrmCadCTRC::SemEnvioEmAberto()
{
    const QString chave = TbPrincipal.string("CHAVE_ACESSO");
    return chave.isEmpty() || Transmitido(TbPrincipal) || DMCTE().CTe_PodeAlterar(chave);
}

void TfrmCadCTRC::btnEditar2Click()
{
    if (Editando()) return;
    TFrModeloCadastro::btnEditar2Click();
    if (!Editando()) return AtualizaTela(); // what a colleague made of it is the reason
    // A save turns to the page "CT-e", a search by the nota to "NFs". Who edits from there mostly corrects the goods.
    if (pgcVarios.isActive(tabNFs) || (pgcVarios.isActive(tabCTe) && pgcCTe.isActive(tabTransmissaoCTE)))
        pgcVarios.activate(tabInformacoes);
    if (TbPrincipal.isNull("DATA_EMISSAO")) { // begun by the reception of its goods, maybe days ago
        for (const char *data : {"DATA_EMISSAO", "DATA_CADASTRO"}) TbPrincipal.set(data, Clock::today());
        TbPrincipal.set("HORA_CADASTRO", Clock::now().time());
        for (const char *tipo : {"TIPO_CTRC", "TIPO_SERVICO"}) TbPrincipal.set(tipo, "NORMAL");
    }
    if (TbPrincipal.isNull("COD_USUARIO")) TbPrincipal.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
    // The save leaves these empty where there is no such party; one may come now.
    if (TbPrincipal.isNull("FATURAR_PARA_REDESPACHO")) TbPrincipal.setFlag("FATURAR_PARA_REDESPACHO", false);
    if (TbPrincipal.isNull("COD_CONSIGNATARIO")) TbPrincipal.set("CONSIGNATARIO_FRETE", "C");
    if (!PrecoFechado(TbPrincipal) && GanhouRegraDeImposto(Ctrc())) m_preco.dados.clear();
}

bool TfrmCadCTRC::PodeCancelar()
{
    return !Editando() || Message::confirm("Deseja realmente cancelar?", Message::Answer::No);
}

void TfrmCadCTRC::BtCancelarClick()
{
    TFrModeloCadastro::BtCancelarClick();
    if (!OutraTela && !TbPrincipal.hasRow()) TFrModeloCadastro::btnVoltarClick(); // there is none to look at
}

// The row stays locked while the questions stand, so that nobody bills or transmits it meanwhile.
bool TfrmCadCTRC::BtExcluirClick()
{
    if (Editando()) return false;
    TransactionGuard exclusao(Dados->IB_Frelvano);
    if (!TFrModeloCadastro::BtExcluirClick()) return false;
    exclusao.commit();
    return true;
}

bool TfrmCadCTRC::PodeExcluir()
{
    try {
        return TbPrincipal.lockRow() && PodeExcluirCTRC(TbPrincipal) && SemEnvioEmAberto() && ConfirmaExclusao();
    } catch (const DatabaseError &erro) {
        if (!erro.isLocked()) throw;
        return Recusa({{}, erro.message()});
    }
}

void TfrmCadCTRC::btnVoltarClick()
{
    const QVariantMap este{{"CODIGO", TbPrincipal.value("CODIGO")}, {"COD_FILIAL", TbPrincipal.value("COD_FILIAL")}};
    TFrModeloCadastro::btnVoltarClick();
    if (OutraTela) return;
    TbPrincipal.reopen();
    if (!TbPrincipal.locate(este)) TbPrincipal.first();
}
