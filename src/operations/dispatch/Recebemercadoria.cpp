#include "operations/dispatch/Recebemercadoria.h"

#include "app/CadastroRapido.h"
#include "app/Contador.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "operations/Escolhas.h"
#include "operations/collections/Parametros.h"
#include "operations/dispatch/EtiquetaRecebimento.h"
#include "pricing/CodigoDaRota.h"

REGISTER_FORM(TfrmRecebemercadoria);

namespace {

// Routes that end at a branch: they name one, or their destination has a branch's code.
constexpr auto rotasParaFiliais = "ROTA.COD_FILIAL_ORIGEM = :codFilial and (ROTA.COD_FILIAL_DESTINO is not null "
                                  "or ROTA.COD_DESTINO in (select COD_FILIAL from FILIAL))";

// The goods' bill gets the same number, so it has to be free among the bills, too.
QVariant proximoNumero()
{
    return Dados->IB_Frelvano.value("select coalesce(CTRC_PULADO(:filial, 0), maxvalue(coalesce(ULTIMO_RECEBIDO, 0), "
                                    "coalesce(NUMERO, 0)) + 1) from PARAMETROS_CTRC",
                                    {{"filial", Dados->qrFilial.value("COD_FILIAL")}});
}

struct NumeroReservado : std::runtime_error
{
    explicit NumeroReservado(qint64 qual)
        : std::runtime_error("Outro usuário está cadastrando o CTRC " + std::to_string(qual)
                             + " neste momento.\nSalve este recebimento quando ele terminar."),
          numero(qual)
    {
    }
    qint64 numero;
};

QString sigla(const QVariant &destino)
{
    return Dados->IB_Frelvano.value("select APELIDO from DESTINO where COD_DESTINO = :destino", {{"destino", destino}})
        .toString()
        .left(3);
}

void novoRecebimento(DataSet &recebimento)
{
    FilialDeTrabalho(recebimento);
    recebimento.set("COD_CTRC", proximoNumero());
    recebimento.set("DATA_CHEGADA", Clock::today());
    recebimento.set("HORA_CHEGADA", Clock::now().time());
    recebimento.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
    recebimento.set("COD_ROTA", ParametrosDaColeta().value("COD_ROTA"));
}

} // namespace

TfrmRecebemercadoria::TfrmRecebemercadoria()
{
    Titulo("Recebe Mercadoria");
    DocumentoDaFilial();
    TbPrincipal.select("SELECT * FROM RECEBE_MERCADORIAS")
        .key("COD_CTRC")
        .key("COD_FILIAL")
        .editable()
        .orderedBy("COD_CTRC", "CTRC")
        .orderedBy("DATA_CHEGADA", "Data")
        .orderedBy("DESTINO", "Destino")
        .orderedBy("NF", "NF")
        .orderedBy("FILIAL_DESTINO_SIGLA", "Filial")
        .orderedBy("VOLUMES", "Volumes")
        .setOrderingItem(-1);
    TbPrincipal.column("COD_CTRC").displayFormat = "000,000";
    TbPrincipal.column("FILIAL_DESTINO_SIGLA").width = 6;
    Maiusculas();
    AoInserir(novoRecebimento);
    AoGravar([this](DataSet &recebimento) { Prepara(recebimento); });
    TbPrincipal.beforeWrite.push_back([this](DataSet &recebimento) { Numera(recebimento); });
    GravaJunto([this] { GravaDadosCTRC(); });
    MontaPagina();
    FormCreate();
    resize(860, height()); // for the buttons of a viewed record
}

void TfrmRecebemercadoria::MontaPagina()
{
    edtUsuario.lists(Listas::Usuarios(qrUsuario), "NOME").bind("COD_USUARIO").readOnly();
    edtRota.lists(RotasDaFilial(qrRota, rotasParaFiliais), "DESCRICAO").bind("COD_ROTA").search("Pesquisa Rotas");
    edtEspecie.lists(Listas::EspeciesDeMercadoria(qrEspecie), "DESCRICAO")
        .bind("COD_ESPECIE_MERCADORIA")
        .search("Pesquisa Espécie Mercadoria");
    edtCodRota.of(edtRota, "COD_ROTA", "O código informado não é válido", "Rota não encontrada");
    edtCodEspecie.of(edtEspecie, "COD_ESPECIE_MERCADORIA", "O código informado não é válido", "Código não encontrado");
    BotaoCadastro(btnNovaRota, "TfrmCadRota", edtRota, "Cadastrar Nova Rota");
    BotaoCadastro(btnNovaEspecie, "TfrmCadEspecieMercadoria", edtEspecie, "Cadastrar Espécie de Embalagem");
    BotaoRegistro(btnImprimir.whileViewing().action("&Imprimir", "etiqueta", [this] { btnImprimirClick(); }));
    BotaoPesquisa(btnImprimirDaLista.action("&Imprimir", "etiqueta", [this] { btnImprimirClick(); }));
    Manutencao
        .row(edtCtrc.bind("COD_CTRC").label("CTRC").readOnly().columns(2),
             edtData.bind("DATA_CHEGADA").label("Data").columns(3),
             edtHora.bind("HORA_CHEGADA").label("Hora").readOnly().columns(2), edtUsuario.label("Usuário").columns(5))
        .row(edtNF.noNegatives().bind("NF").label("NF").important().first().columns(4),
             edtVolumes.noNegatives().bind("VOLUMES").label("Volumes").important().columns(4),
             edtAgrupamento.noNegatives().bind("AGRUPAMENTO").label("Agrupar").columns(4))
        .row(edtCodEspecie.label("Código").columns(2),
             together(edtEspecie.label("Espécie Embalagem").important().columns(10), btnNovaEspecie))
        .row(edtDestino.limit(60).bind("DESTINO").label("Destinatário").important().columns(12))
        .row(edtCodRota.label("Código").columns(2),
             together(edtRota.label("Rota").important().columns(10), btnNovaRota));
}

void TfrmRecebemercadoria::AtualizaTela() { MostraRota(edtRota, qrRota, TbPrincipal.value("COD_ROTA")); }

bool TfrmRecebemercadoria::Confere()
{
    if (!Manutencao.accepts()) return false;
    if (edtRota.isEmpty()) return edtRota.refuse("Informe a rota");
    if (edtNF.isEmpty()) return edtNF.refuse("É necessário informar o número da NF");
    if (edtVolumes.number() == 0) return edtVolumes.refuse("É necessário informar o número de volumes");
    if (edtAgrupamento.number() > edtVolumes.number())
        return edtAgrupamento.refuse("Número de volumes menor do que o agrupamento");
    if (edtEspecie.isEmpty()) return edtCodEspecie.refuse("É necessário informar a espécie de mercadoria");
    return !edtDestino.isEmpty() || edtDestino.refuse("É necessário informar o destinatário");
}

void TfrmRecebemercadoria::Prepara(DataSet &recebimento)
{
    descricao_auditoria = "Alterou Recebimento de Mercadoria: " + recebimento.string("COD_CTRC");
    recebimento.set("FILIAL_ORIGEM_SIGLA", sigla(qrRota.value("COD_ORIGEM")));
    recebimento.set("FILIAL_DESTINO_SIGLA", sigla(qrRota.value("COD_DESTINO")));
    if (recebimento.isModified()) recebimento.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
}

// Its first write gives it its number: a colleague may have taken the proposed one.
void TfrmRecebemercadoria::Numera(DataSet &recebimento)
{
    if (recebimento.state() != DataState::Insert || TbPrincipal.isRetained()) return;
    recebimento.set("COD_CTRC", QuandoLivre([&] {
                        return Dados->IB_Frelvano.value(
                            "select CODIGO from NUMERA_RECEBIMENTO(:filial, :reservado)",
                            {{"filial", recebimento.value("COD_FILIAL")}, {"reservado", m_reservado}});
                    }));
    recebimento.set("CODIGO_BARRAS", AjustaTexto(recebimento.string("COD_FILIAL"), 2, false, u'0')
                                         + AjustaTexto(recebimento.string("COD_CTRC"), 6, false, u'0'));
}

void TfrmRecebemercadoria::GravaDadosCTRC()
{
    if (TbPrincipal.state() == DataState::Edit) return;
    QVariantMap valores{{"codigo", TbPrincipal.value("COD_CTRC")}, {"filial", TbPrincipal.value("COD_FILIAL")}};
    m_tinhaCtrc =
        !Dados->IB_Frelvano.value("select 1 from CTRC where CODIGO = :codigo and COD_FILIAL = :filial", valores)
             .isNull();
    if (m_tinhaCtrc) return;
    const Query &parametros = Dados->tbParametro_CTRC;
    valores.insert({{"especie", TbPrincipal.value("COD_ESPECIE_MERCADORIA")},
                    {"rota", TbPrincipal.value("COD_ROTA")},
                    {"serie", parametros.value("SERIE_CTRC")},
                    {"data", Clock::today()},
                    {"hora", Clock::now().time()},
                    {"cfop", parametros.value("COD_CFOP")},
                    {"obs", parametros.string("MSG_PADRAO").trimmed()}});
    try {
        Dados->script.execute("insert into CTRC (CODIGO, SERIE_CTRC, COD_FILIAL, COD_ESPECIE_MERCADORIA, COD_ROTA, "
                              "DATA_CADASTRO, HORA_CADASTRO, TIPO_CALCULO, CANCELADO, COD_CFOP, MODELO, OBS) "
                              "values (:codigo, :serie, :filial, :especie, :rota, :data, :hora, 'S', 'F', :cfop, "
                              "57, :obs)",
                              valores);
    } catch (const DatabaseError &erro) {
        if (!erro.isDuplicateKey() && !erro.isLocked()) throw;
        throw NumeroReservado(TbPrincipal.integer("COD_CTRC"));
    }
}

// When a colleague is typing the bill with this number, the reception takes the next one.
bool TfrmRecebemercadoria::Grava()
{
    m_reservado = 0;
    try {
        return TFrModeloCadastro::BtGravarClick();
    } catch (const NumeroReservado &dele) {
        m_reservado = dele.numero;
    }
    return TFrModeloCadastro::BtGravarClick();
}

bool TfrmRecebemercadoria::BtGravarClick()
{
    const bool novo = TbPrincipal.state() == DataState::Insert;
    if (!Grava()) return false;
    if (novo && m_tinhaCtrc)
        Message::warning("Já existe o CTRC " + TbPrincipal.string("COD_CTRC")
                         + " nesta filial.\r\nConfira se ele é desta mercadoria antes de imprimir as etiquetas.");
    btnImprimirClick();
    return true;
}

bool TfrmRecebemercadoria::BtExcluirClick()
{
    descricao_auditoria = "Excluiu o Recebimento de Mercadoria: " + TbPrincipal.string("COD_CTRC");
    return TFrModeloCadastro::BtExcluirClick();
}

void TfrmRecebemercadoria::btnImprimirClick()
{
    if (TbPrincipal.hasRow())
        EtiquetaRecebimento::De(TbPrincipal.integer("COD_CTRC"), TbPrincipal.integer("COD_FILIAL")).imprime();
}
