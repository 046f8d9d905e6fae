// The search page.
#include "app/Anulado.h"
#include "app/forms/ModeloPesquisa.h"
#include "base/ansi.h"
#include "ctrc/bill/window/CadCTRC.h"

namespace {

bool emiteCTe() { return Dados->tbParametro_CTRC.string("MODELO_IMPRESSAO_CTRC") == u"Impressão CTe"; }

// The bills of the customers of that name or document. A few customers are looked for by their codes, which have an
// index; of many, the first bills come soon anyway. A code begins with the document under which he was registered: it
// may have been corrected since.
Sql deClientes(const QString &codigo, const QString &digitado, bool noInicio)
{
    static const QRegularExpression letra("\\p{L}"), sinais("[-./ ]");
    constexpr int poucos = 100;
    QString texto = Ansi::decode(Ansi::encode(digitado)), onde = "RAZAOSOCIAL containing :texto";
    if (!texto.contains(letra)) {
        texto.remove(sinais);
        onde = noInicio ? "CNPJ starting with :texto or COD_CLIENTE starting with :texto"
                        : "CNPJ containing :texto or COD_CLIENTE containing :texto";
    }
    const auto achados = Dados->IB_Frelvano.rows(
        QStringLiteral("select first %1 COD_CLIENTE from CLIENTE where ").arg(poucos + 1) + onde, {{"texto", texto}});
    if (achados.size() > poucos) { // the list is in the order of the codes, and begins at the first that may be his
        QVariantMap valores = Dados->IB_Frelvano.row(
            "select min(COD_CLIENTE) as MENOR, max(COD_CLIENTE) as MAIOR from CLIENTE where " + onde,
            {{"texto", texto}});
        valores["texto"] = texto;
        return {codigo + " between :MENOR and :MAIOR and " + codigo + " in (select COD_CLIENTE from CLIENTE where "
                    + onde + u')',
                valores};
    }
    Sql condicao{codigo + " in (''", {}};
    for (const QVariantMap &cliente : achados) {
        const QString valor = QStringLiteral("cliente%1").arg(condicao.values.size());
        condicao.text += ", :" + valor;
        condicao.values.insert(valor, cliente["COD_CLIENTE"]);
    }
    condicao.text += u')';
    return condicao;
}

} // namespace

void TfrmCadCTRC::MontaLista()
{
    TbPrincipal
        .select(R"(
            SELECT CTRC.*, (select R.DESCRICAO from ROTA R where R.COD_ROTA = CTRC.COD_ROTA) AS ROTA,
                CTRC_MANIFESTADO_EM(CTRC.CODIGO, CTRC.COD_FILIAL) AS MANIFESTADO_EM,
                (select C.RAZAOSOCIAL from CLIENTE C where C.COD_CLIENTE = CTRC.COD_CLIENTE_ORIGEM) AS NOME_ORIGEM,
                (select C.RAZAOSOCIAL from CLIENTE C where C.COD_CLIENTE = CTRC.COD_CLIENTE_DESTINO) AS NOME_DESTINO
            FROM CTRC)")
        .key("CODIGO")
        .key("COD_FILIAL")
        .editable()
        .orderedBy("CODIGO", "Código")
        .orderedBy("DATA_EMISSAO", "Emissão")
        // The list shows the parties' names; their codes, which have an index, order it.
        .orderedBy({"NOME_ORIGEM", "COD_CLIENTE_ORIGEM", "COD_CLIENTE_ORIGEM desc", "nome ou CNPJ/CPF do remetente"})
        .orderedBy(
            {"NOME_DESTINO", "COD_CLIENTE_DESTINO", "COD_CLIENTE_DESTINO desc", "nome ou CNPJ/CPF do destinatário"})
        .orderedBy("VALOR_TOTAL", "Valor")
        .orderedBy({"MANIFESTADO_EM", "COD_MANIFESTO", "COD_MANIFESTO desc", "Manif."})
        .orderedBy("DATA_ENTREGA", "Entrega")
        .orderedBy("CANCELADO", "Cancelado")
        .orderedBy("CHAVE_ACESSO", "Chave de Acesso")
        .setOrderingItem(-1);
    QList<GridColumn> colunas;
    for (const Ordering &ordem : TbPrincipal.orderings()) colunas << GridColumn(ordem.name, ordem.label);
    colunas[2].label = "Remetente";
    colunas[3].label = "Destinatário";
    colunas.insert(4, GridColumn("ROTA", "Rota"));
    grdPesquisa.shows(TbPrincipal, colunas).rowColor([](const DataSet &lista, int linha) {
        const bool transmitido = !lista.valueAt(linha, "PROTOCOLO_TRANSMISSAO").toString().isEmpty();
        return transmitido ? QColor() : QColor(0xc0, 0x1c, 0x28);
    });

    // Bills on paper are never transmitted: their list begins with all of them.
    chkVerSomenteCtrcEletronico.says("Somente CT-e (CTRCs eletrônicos)")
        .setChecked(emiteCTe() && Dados->tbParametro_CTRC.integer("MODELO_CTRC") == 57);
    chkVerSomenteCtrcEletronico.onChange([this] { chkVerSomenteCtrcEletronicoClick(); });
    FiltraLista();
    BotaoPesquisa(
        btnPesquisaNF.action("&NF", "pesquisar", [this] { btnPesquisaNFClick(); }).hint("Pesquisa pela nota fiscal"));
    Acesso
        .row(edtListaChave.bind(TbPrincipal, "CHAVE_ACESSO").label("Chave de Acesso").readOnly().columns(5),
             edtListaProtocolo.bind(TbPrincipal, "PROTOCOLO_TRANSMISSAO").label("Protocolo").readOnly().columns(3),
             edtListaEmissao.bind(TbPrincipal, "DATA_EMISSAO").label("Emissão").readOnly().columns(2),
             edtListaImpressao.bind(TbPrincipal, "DATA_IMPRESSAO").label("Impressão").readOnly().columns(2))
        .row(edtListaObs.bind(TbPrincipal, "OBS").label("Observação").readOnly().columns(9),
             chkVerSomenteCtrcEletronico.columns(3));
}

// A row without a route is a goods reception's, not yet a bill. "+ 0" keeps the server on the index of the ordering.
void TfrmCadCTRC::FiltraLista()
{
    QString condicao = "CTRC.COD_FILIAL = :Filial and CTRC.COD_ROTA + 0 is not null";
    if (chkVerSomenteCtrcEletronico.isChecked() && emiteCTe()) condicao += " and CTRC.MODELO = 57";
    TbPrincipal.where(condicao, {{"Filial", Dados->qrFilial.value("COD_FILIAL")}});
}

void TfrmCadCTRC::chkVerSomenteCtrcEletronicoClick()
{
    FiltraLista();
    TbPrincipal.requery();
}

// A party is looked for by name, or by document.
void TfrmCadCTRC::edPesquisaChange()
{
    const QString digitado = edPesquisa.text().trimmed();
    if (Paginas.isActive(Acesso) && Indice().contains(u"COD_CLIENTE_") && !digitado.isEmpty()) {
        const Sql condicao = deClientes(Indice(), digitado, rdbPesquisaInicio.isChecked());
        TbPrincipal.filter(condicao.text, condicao.values).search({}, {}, Query::Search::Equals).requery();
        return;
    }
    TbPrincipal.filter({});
    TFrModeloCadastro::edPesquisaChange();
}

void TfrmCadCTRC::btnPesquisaNFClick()
{
    Query notas(Dados->IB_Frelvano);
    notas
        .select(
            "SELECT N.*, D.REMETENTE_NOME, D.DESTINATARIO_NOME, C.DATA_EMISSAO, " + PorQueNaoVale("C")
            + " AS SITUACAO FROM NOTAS_FISCAIS_CTRC N "
              "LEFT JOIN CTRC C ON C.CODIGO = N.COD_CTRC AND C.COD_FILIAL = N.COD_FILIAL_CTRC "
              "LEFT JOIN CTRC_DADOS_IMPRESSOS D ON D.COD_CTRC = N.COD_CTRC AND D.COD_FILIAL_CTRC = N.COD_FILIAL_CTRC")
        .where("N.COD_FILIAL_CTRC = :filial", {{"filial", Dados->qrFilial.value("COD_FILIAL")}})
        .key("CODIGO")
        .key("COD_CTRC")
        .key("COD_FILIAL_CTRC")
        .orderedBy("NUM_NOTA", "Nota")
        .orderedBy("SERIE", "Série")
        .orderedBy({"MODELO", "N.MODELO", "N.MODELO DESC", "Modelo"})
        .orderedBy("VALOR", "Valor")
        .orderedBy("VOLUMES", "Volumes")
        .orderedBy({"PESO", "N.PESO", "N.PESO DESC", "Peso"})
        .orderedBy("REMETENTE_NOME", "Remetente")
        .orderedBy("DESTINATARIO_NOME", "Destinatário")
        .orderedBy("DATA_EMISSAO", "Emissão");
    TfrmModeloPesquisa pesquisa(notas, "Pesquisa Notas Fiscais");
    // A bill that was cancelled or replaced has the same notas as the one that stands.
    pesquisa.grdPesquisa.shows(pesquisa.TbPrincipal, {{"NUM_NOTA", "Nota"},
                                                      {"COD_CTRC", "CTRC"},
                                                      {"SITUACAO", "Situação", 12},
                                                      "SERIE",
                                                      "MODELO",
                                                      {"VALOR", "Valor"},
                                                      "VOLUMES",
                                                      "PESO",
                                                      {"REMETENTE_NOME", "Remetente"},
                                                      {"DESTINATARIO_NOME", "Destinatário"},
                                                      {"DATA_EMISSAO", "Emissão"}});
    pesquisa.rdbPalavra.setChecked(true);
    pesquisa.cbxOrdenacao.setChecked(false); // by a party's name the server would sort all notas that there ever were
    if (pesquisa.exec() != QDialog::Accepted || !pesquisa.TbPrincipal.hasRow()) return;

    edPesquisa.clear(); // it needn't be among what was searched before
    edPesquisaChange();
    const QVariant numero = pesquisa.TbPrincipal.value("COD_CTRC");
    if (!Localiza("CODIGO", numero)) chkVerSomenteCtrcEletronico.setChecked(false);
    if (!Localiza("CODIGO", numero))
        return Message::information("O CTRC " + numero.toString() + " não está nesta lista");
    BtEditarClick();
    pgcVarios.activate(tabNFs);
    qrNotasCtrc.locate("CODIGO", pesquisa.TbPrincipal.value("CODIGO"));
}
