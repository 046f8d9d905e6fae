#include "operations/dispatch/Recebemercadoria.h"

#include "app/Anulado.h"
#include "app/BancosDasFiliais.h"
#include "app/CadastroRapido.h"
#include "app/Contador.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "data/modified.h"
#include "dfe/chave.h"
#include "operations/Escolhas.h"
#include "operations/collections/Parametros.h"
#include "operations/dispatch/EtiquetaRecebimento.h"

REGISTER_FORM(TfrmRecebemercadoria);

namespace {

// They end at a branch: one that they name, or one that has the code of their destination.
constexpr auto rotasParaFiliais = "ROTA.COD_FILIAL_ORIGEM = :codFilial and (ROTA.COD_FILIAL_DESTINO is not null "
                                  "or ROTA.COD_DESTINO in (select COD_FILIAL from FILIAL))";

// It will be the bill's number, too: one that was given to a bill already is somebody else's.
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

const QString doRecebimento = "CODIGO = :codigo and COD_FILIAL = :filial";
const QString comecado = doRecebimento + " and COD_CLIENTE_ORIGEM is null"; // and nobody has gone on with it

QString sigla(const QVariant &destino)
{
    return Dados->IB_Frelvano.value("select APELIDO from DESTINO where COD_DESTINO = :destino", {{"destino", destino}})
        .toString().left(3);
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
    TbPrincipal.select("SELECT * FROM RECEBE_MERCADORIAS").key("COD_CTRC").key("COD_FILIAL").editable()
        .orderedBy("COD_CTRC", "CTRC").orderedBy("DATA_CHEGADA", "Data").orderedBy("DESTINO", "Destino")
        .orderedBy("NF", "NF").orderedBy("FILIAL_DESTINO_SIGLA", "Filial").orderedBy("VOLUMES", "Volumes")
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
    edtEspecie.lists(Listas::EspeciesDeMercadoria(qrEspecie), "DESCRICAO").bind("COD_ESPECIE_MERCADORIA")
        .search("Pesquisa Espécie Mercadoria");
    edtNF.onChange([this] { // a scanner reads the nota's key
        const QString lido = SoNumeros(edtNF.text());
        if (ChaveAcessoValida(lido) && ModeloDaChave(lido) == u"55")
            edtNF.setText(QString::number(NumeroDaChave(lido)));
    });
    edtCodRota.of(edtRota, "COD_ROTA", "O código informado não é válido", "Rota não encontada");
    edtCodEspecie.of(edtEspecie, "COD_ESPECIE_MERCADORIA", "O código informado não é válido", "Código não encontrado");
    BotaoCadastro(btnNovaRota, "TfrmCadRota", edtRota, "Cadastrar Nova Rota");
    BotaoCadastro(btnNovaEspecie, "TfrmCadEspecieMercadoria", edtEspecie, "Cadastrar Espécie de Embalagem");
    BotaoRegistro(btnImprimir.whileViewing().action("&Imprimir", "etiqueta", [this] { btnImprimirClick(); }));
    BotaoPesquisa(btnImprimirDaLista.action("&Imprimir", "etiqueta", [this] { btnImprimirClick(); }));
    Manutencao
        .row(edtCtrc.bind("COD_CTRC").label("CTRC").readOnly().columns(2),
             edtData.bind("DATA_CHEGADA").label("Data").columns(3),
             edtHora.bind("HORA_CHEGADA").label("Hora").readOnly().columns(2),
             edtUsuario.label("Usuário").columns(5))
        .row(edtNF.noNegatives().bind("NF").label("NF").important().first().columns(4),
             edtVolumes.noNegatives().bind("VOLUMES").label("Volumes").important().columns(4),
             edtAgrupamento.noNegatives().bind("AGRUPAMENTO").label("Agrupar").columns(4))
        .row(edtCodEspecie.label("Código").columns(2),
             together(edtEspecie.label("Espécie Embalagem").important().columns(10), btnNovaEspecie))
        .row(edtDestino.limit(60).bind("DESTINO").label("Destinatário").important().columns(12))
        .row(edtCodRota.label("Código").columns(2),
             together(edtRota.label("Rota").important().columns(10), btnNovaRota));
}

// The list has those of all branches, and each branch its own routes.
void TfrmRecebemercadoria::AtualizaTela()
{
    const QVariant filial = TbPrincipal.value("COD_FILIAL");
    if (filial.isNull() || filial == m_filialDasRotas) return;
    m_filialDasRotas = filial;
    qrRota.where(rotasParaFiliais, {{"codFilial", filial}}).reopen();
}

bool TfrmRecebemercadoria::Confere()
{
    if (!Manutencao.accepts()) return false;
    if (edtRota.isEmpty()) return edtRota.refuse("Informe a rota");
    if (edtNF.isEmpty()) return edtNF.refuse("É necessário informar o Nº da NF");
    if (edtVolumes.number() == 0) return edtVolumes.refuse("É necessário informar o Nº de Volumes");
    if (edtAgrupamento.number() > edtVolumes.number())
        return edtAgrupamento.refuse("Nº de volumes menor do que o agrupamento");
    if (edtEspecie.isEmpty()) return edtCodEspecie.refuse("É necessário informar a Especie de Mercadoria");
    if (edtDestino.isEmpty()) return edtDestino.refuse("É necessário informar o Destinatário");
    return ConfirmaNota();
}

// The office may have typed their bill from the NF-e before they came, or a colleague have received them. With a number
// of their own on the labels nobody would find it, and that number would be lost.
bool TfrmRecebemercadoria::ConfirmaNota()
{
    const QString nota = edtNF.value().toString();
    if (nota == u"0" || !TbPrincipal.isModified("NF")) return true;
    const DataRow outro = Dados->IB_Frelvano.row(
        "select first 1 CODIGO, DESTINO from ("
        "select C.CODIGO, C.DATA_CADASTRO, D.RAZAOSOCIAL as DESTINO from NOTAS_FISCAIS_CTRC N "
        "join CTRC C on C.CODIGO = N.COD_CTRC and C.COD_FILIAL = N.COD_FILIAL_CTRC "
        "left join CLIENTE D on D.COD_CLIENTE = C.COD_CLIENTE_DESTINO "
        "where N.NUM_NOTA = :nota and C.COD_FILIAL + 0 = :filial and C.CODIGO + 0 <> :este "
        "and C.DATA_ENTREGA + 0 is null and CTRC_MANIFESTADO_EM(C.CODIGO, C.COD_FILIAL) is null "
        "and " + LevaMercadoria("C")
        + " union all select C.CODIGO, C.DATA_CADASTRO, R.DESTINO from CTRC C " // the few that were only begun
        "left join RECEBE_MERCADORIAS R on R.COD_CTRC = C.CODIGO and R.COD_FILIAL = C.COD_FILIAL "
        "where C.COD_FILIAL = :filial and C.DATA_EMISSAO is null and C.COD_CLIENTE_ORIGEM is null "
        "and C.CODIGO + 0 <> :este and R.NF || '' = :nota) "
        "where DATA_CADASTRO > dateadd(-1 month to cast(:hoje as date))",
        {{"nota", nota}, {"filial", TbPrincipal.value("COD_FILIAL")},
         {"este", TbPrincipal.state() == DataState::Insert ? 0 : TbPrincipal.value("COD_CTRC")}, // only proposed yet
         {"hoje", Clock::today()}});
    return outro.isEmpty()
           || edtNF.confirm("A nota " + nota + " já está no CTRC " + outro["CODIGO"].toString() + ", para "
                            + outro["DESTINO"].toString() + ".\r\nSe a mercadoria é essa, use as etiquetas dele."
                              "\r\n\r\nDeseja recebê-la com outro número?");
}

void TfrmRecebemercadoria::Prepara(DataSet &recebimento)
{
    descricao_auditoria = "Alterou Recebimento de Mercadoria: " + recebimento.string("COD_CTRC");
    recebimento.set("FILIAL_ORIGEM_SIGLA", sigla(qrRota.value("COD_ORIGEM")));
    recebimento.set("FILIAL_DESTINO_SIGLA", sigla(qrRota.value("COD_DESTINO")));
    if (recebimento.isModified()) recebimento.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
}

// With its first write. A colleague may have taken the number that was proposed.
void TfrmRecebemercadoria::Numera(DataSet &recebimento)
{
    if (recebimento.state() != DataState::Insert || TbPrincipal.isRetained()) return;
    recebimento.set("COD_CTRC", QuandoLivre([&] {
        return Dados->IB_Frelvano.value("select CODIGO from NUMERA_RECEBIMENTO(:filial, :reservado)",
                                        {{"filial", recebimento.value("COD_FILIAL")}, {"reservado", m_reservado}});
    }));
    recebimento.set("CODIGO_BARRAS", AjustaTexto(recebimento.string("COD_FILIAL"), 2, false, u'0')
                                         + AjustaTexto(recebimento.string("COD_CTRC"), 6, false, u'0'));
}

bool TfrmRecebemercadoria::TemCtrc(const QString &qual) const
{
    return !Dados->IB_Frelvano
                .value("select 1 from CTRC where " + qual, {{"codigo", TbPrincipal.value("COD_CTRC")},
                                                            {"filial", TbPrincipal.value("COD_FILIAL")}})
                .isNull();
}

void TfrmRecebemercadoria::GravaDadosCTRC()
{
    QVariantMap valores{{"codigo", TbPrincipal.value("COD_CTRC")},
                        {"filial", TbPrincipal.value("COD_FILIAL")},
                        {"especie", TbPrincipal.value("COD_ESPECIE_MERCADORIA")},
                        {"rota", TbPrincipal.value("COD_ROTA")}};
    // What is corrected here is right in the bill, too, until somebody has gone on with it, or deleted it.
    if (TbPrincipal.state() == DataState::Edit) {
        if (!isAnyModified(TbPrincipal, {"COD_ESPECIE_MERCADORIA", "COD_ROTA"})) return; // somebody may be typing it
        return Dados->script.execute("update CTRC set COD_ESPECIE_MERCADORIA = :especie, COD_ROTA = :rota where "
                                     + comecado, valores);
    }
    m_tinhaCtrc = TemCtrc(doRecebimento);
    if (m_tinhaCtrc) return;
    const Query &parametros = Dados->tbParametro_CTRC;
    valores.insert({{"serie", parametros.value("SERIE_CTRC")},
                    {"modelo", parametros.isNull("MODELO_CTRC") ? 57 : parametros.value("MODELO_CTRC")},
                    {"data", Clock::today()},
                    {"hora", Clock::now().time()},
                    {"cfop", parametros.value("COD_CFOP")},
                    {"obs", parametros.string("MSG_PADRAO").trimmed()}});
    try {
        Dados->script.execute("insert into CTRC (CODIGO, SERIE_CTRC, COD_FILIAL, COD_ESPECIE_MERCADORIA, COD_ROTA, "
                              "DATA_CADASTRO, HORA_CADASTRO, TIPO_CALCULO, CANCELADO, COD_CFOP, MODELO, OBS) "
                              "values (:codigo, :serie, :filial, :especie, :rota, :data, :hora, 'S', 'F', :cfop, "
                              ":modelo, :obs)",
                              valores);
    } catch (const DatabaseError &erro) {
        if (!erro.isDuplicateKey() && !erro.isLocked()) throw;
        throw NumeroReservado(TbPrincipal.integer("COD_CTRC"));
    }
}

// Goods don't wait for the bill that a colleague is typing: there is one at most, and they go past its number.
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

void TfrmRecebemercadoria::BtInserirClick()
{
    if (ContaAqui("os seus CTRC")) TFrModeloCadastro::BtInserirClick();
}

bool TfrmRecebemercadoria::BtGravarClick()
{
    const bool novo = TbPrincipal.state() == DataState::Insert, outraRota = TbPrincipal.isModified("COD_ROTA");
    if (!Grava()) return false;
    if (!novo && outraRota) AvisaRotaDoCtrc();
    if (novo && m_tinhaCtrc)
        Message::warning("Já existe o CTRC " + TbPrincipal.string("COD_CTRC")
                         + " nesta filial.\r\nConfira se ele é desta mercadoria antes de imprimir as etiquetas.");
    btnImprimirClick();
    return true;
}

// Its freight is that of the route with which it was begun.
void TfrmRecebemercadoria::AvisaRotaDoCtrc() const
{
    const QString rota = Dados->IB_Frelvano
                             .value("select (select DESCRICAO from ROTA R where R.COD_ROTA = CTRC.COD_ROTA) "
                                    "from CTRC where " + doRecebimento + " and COD_ROTA <> :rota",
                                    {{"codigo", TbPrincipal.value("COD_CTRC")},
                                     {"filial", TbPrincipal.value("COD_FILIAL")},
                                     {"rota", TbPrincipal.value("COD_ROTA")}})
                             .toString();
    if (!rota.isEmpty())
        Message::warning("O CTRC " + TbPrincipal.string("COD_CTRC") + " já foi digitado, e continua com a rota " + rota
                         + ".\r\nSe ela estava errada, corrija-o também.");
}

bool TfrmRecebemercadoria::BtExcluirClick()
{
    const QString numero = TbPrincipal.string("COD_CTRC");
    const bool comecou = TemCtrc(comecado);
    descricao_auditoria = "Excluiu o Recebimento de Mercadoria: " + numero;
    if (!TFrModeloCadastro::BtExcluirClick()) return false;
    if (comecou)
        Message::information("O CTRC " + numero + " continua aberto.\r\nSe a mercadoria não vai viajar, exclua-o e "
                             "inutilize o número.");
    return true;
}

void TfrmRecebemercadoria::btnImprimirClick()
{
    if (TbPrincipal.hasRow() && Message::confirm("Confirma a impressão?"))
        EtiquetaRecebimento::De(TbPrincipal.integer("COD_CTRC"), TbPrincipal.integer("COD_FILIAL")).imprime();
}
