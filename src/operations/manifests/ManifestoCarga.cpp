// What a manifest carries, and through which states.
#include "operations/manifests/CadManifesto.h"

#include "app/Anulado.h"
#include "app/Listas.h"
#include "app/Pergunta.h"
#include "app/RotinasSistema.h"
#include "app/usuarios/SenhaMestre.h"
#include "base/atend.h"
#include "data/again.h"
#include "issuing/DMCTE.h"
#include "operations/manifests/BuscaCtrcParaManifestar.h"

namespace {

// The bill's columns, and the manifest's that they name.
constexpr std::pair<const char *, const char *> vinculo[] = {
    {"COD_MANIFESTO", "COD_MANIFESTO"}, {"COD_FILIAL_MANIFESTO", "COD_FILIAL_CADASTRO"},
    {"MODELO_MANIFESTO", "MODELO"}};

} // namespace

// ---- Bills ----------------------------------------------------------------------------------------------------------

void TfrmCadManifesto::MontaConhecimentos()
{
    // "+ 0", here and below: the server is to sort the manifest's few bills, not to walk the index of all.
    qrCTRC.select(QStringLiteral("SELECT CTRC.CODIGO, CTRC.COD_FILIAL, CTRC.DATA_EMISSAO, CTRC.VALOR_TOTAL, "
                                 "E.DESCRICAO AS MERCADORIA, ") + Carga::aQuemEntregar + " AS DESTINATARIO, "
                  + PorQueNaoVale("CTRC")
                  + " AS SITUACAO FROM CTRC LEFT JOIN ESPECIE_MERCADORIA E "
                    "ON E.COD_ESPECIE_MERCADORIA = CTRC.COD_ESPECIE_MERCADORIA "
                    "LEFT JOIN CLIENTE D ON D.COD_CLIENTE = CTRC.COD_CLIENTE_DESTINO" + Carga::comRecebedor
                  + "WHERE " + Carga::noManifesto + " ORDER BY CTRC.CODIGO + 0").key("CODIGO").key("COD_FILIAL");
    qrCTRC.column("VALOR_TOTAL").displayFormat = "#,0.00";
    qryTotais.select("SELECT coalesce(sum(" + Carga::SomaDasNotas("VALOR") + "), 0) AS MERCADORIA, "
                     "coalesce(sum(" + Carga::ValorSegurado() + "), 0) AS SEGURADA, "
                     "coalesce(sum(" + Carga::SomaDasNotas("PESO") + "), 0) AS PESO, count(*) AS QTE_CTRC, "
                     "coalesce(sum(CTRC.VALOR_TOTAL), 0) AS TOTAL_FRETE, "
                     "MDFE_DECLARA(:manifesto, :filial, :modelo) AS DECLARA FROM CTRC WHERE " + Carga::noManifesto
                     + " AND NOT " + EstaCancelado("CTRC")); // its goods may be here already, with another one
    for (const char *amount : {"MERCADORIA", "PESO", "TOTAL_FRETE"}) qryTotais.column(amount).displayFormat = "#,0.00";
    AtualizaConhecimentos();

    BitBtn5.whileEditing().action("Incluir", "adicionar", [this] { BitBtn5Click(); });
    BitBtn6.whileEditing().action("Retirar", "remover", [this] { BitBtn6Click(); });
    btnBuscarCtrc.whileEditing().action("Buscar", "pesquisar", [this] { btnBuscarCtrcClick(); });
    Conhecimentos.row(together(edtCodCTRC.label("N° CTRC").whileEditing().columns(6), BitBtn5, BitBtn6, btnBuscarCtrc))
        .row(grdCTRC.shows(qrCTRC, {{"CODIGO", "CTRC"}, {"COD_FILIAL", "Filial"}, {"DATA_EMISSAO", "Emissão"},
                                    {"VALOR_TOTAL", "Frete"}, {"DESTINATARIO", "Destinatário", 40},
                                    {"MERCADORIA", "Mercadoria"}, {"SITUACAO", "Situação", 12}}))
        .row(edtMercadorias.bind(qryTotais, "MERCADORIA").label("Mercadorias").columns(3),
             edtPeso.bind(qryTotais, "PESO").label("Peso").columns(3),
             edtQteCtrc.bind(qryTotais, "QTE_CTRC").label("Qte CTRC").columns(3),
             edtFrete.bind(qryTotais, "TOTAL_FRETE").label("Frete").columns(3));
}

void TfrmCadManifesto::AtualizaConhecimentos()
{
    // Not nulls: for those the server reads every bill that has no manifest.
    const QVariantMap none{{"manifesto", 0}, {"filial", 0}, {"modelo", 0}};
    const bool numbered = TbPrincipal.isActive() && !Guardado("COD_MANIFESTO").isNull();
    for (Query *query : {&qrCTRC, &qryTotais}) Carga::Rele(*query, numbered ? Chave() : none);
    const QString declara = "O MDF-e declara: " + qryTotais.string("DECLARA");
    lblDeclarado.says(declara).hint(declara).setVisible(!qryTotais.isNull("DECLARA"));

    // The MDF-e names its cargo's NCM when it has a single bill. Until somebody types one, it is the nota's.
    const bool single = qrCTRC.countRows() == 1;
    const QString ncm =
        single ? TDMCTE::NFe_NcmDoCtrc(qrCTRC.integer("CODIGO"), qrCTRC.integer("COD_FILIAL")) : QString();
    edtNcm.setPlaceholderText(ncm.isEmpty() ? ncm : ncm + " (da NF-e)");
}

void TfrmCadManifesto::BitBtn5Click()
{
    if (edtPlaca1.isEmpty()) return void(edtPlaca1.refuse("Informe o veículo 1"));
    const QVariant labelled = Carga::LeEtiqueta(edtCodCTRC);
    const std::optional<qint64> number = Carga::Numero(edtCodCTRC);
    if (!number) return void(edtCodCTRC.refuse(Carga::OutroPapel(edtCodCTRC.text(), "CTe não encontrado")));
    if (!labelled.isNull() && labelled != TbPrincipal.value("COD_FILIAL_CADASTRO"))
        return void(edtCodCTRC.refuse("CTe não encontrado" + DeOutraFilial()));
    if (!Inclui(*number, TbPrincipal.value("COD_FILIAL_CADASTRO"), [this] { return AceitaCtrc(); },
                [this] { Manifesta(); }))
        return edtCodCTRC.focus();
    AtualizaConhecimentos();
    qrCTRC.locate("CODIGO", *number);
    Carga::ProximoCtrc(edtCodCTRC, *number);
}

// A manifest takes the bills of its own branch, wherever the goods are by now, and its route is one of that branch's,
// wherever it begins. Whoever means another one's bill is told so.
static const QString comoOutraFilial =
    "Para manifestá-lo, altere a filial de trabalho e use uma rota que comece onde a mercadoria está, cadastrada com "
    "essa mesma filial como \"Filial de origem\".";

QString TfrmCadManifesto::DeOutraFilial() const
{
    return Carga::DeOutraFilial(*Carga::Numero(edtCodCTRC), TbPrincipal.value("COD_FILIAL_CADASTRO"), comoOutraFilial);
}

bool TfrmCadManifesto::AceitaCtrc()
{
    const CtrcDaCarga &bill = qrPesquisaCTRC;
    if (!bill.hasRow())
        return edtCodCTRC.refuse("CTe não encontrado"
                                 + Carga::PorqueFalta(*Carga::Numero(edtCodCTRC),
                                                      TbPrincipal.value("COD_FILIAL_CADASTRO"), comoOutraFilial));
    if (const QString why = bill.NadaAManifestar(); !why.isEmpty()) return edtCodCTRC.refuse(why);
    if (bill.flag("POR_TRANSMITIR")
        && !Message::confirm("Este CTe não foi transmitido. Verique o protocolo de transmissão.\r\n\r\n"
                             "Deseja incluir na lista de manifesto o CTe NÃO TRANSMITIDO?"))
        return false;
    if (!bill.isNull("DATA_ENTREGA")
        && !Message::confirm("Este CTe foi entregue no dia " + bill.text("DATA_ENTREGA")
                                 + "\r\nDeseja incluir assim mesmo?" + bill.OutrosDaNota() + DeOutraFilial(),
                             Message::Answer::No))
        return false;
    if (!(bill.isNull("MANIFESTADO_EM") && bill.isNull("VIAJA_COM")) && !AceitaMudanca()) return false;
    if (qrCTRC.isEmpty() && !VerificaSequenciaCte()) return false;

    const bool loaded = EstaAqui() || (!bill.isNull("VIAJA_COM") && qrCTRC.locate("CODIGO", bill.value("VIAJA_COM")));
    return loaded ? AceitaCarga({}, {}) : AceitaCarga(bill.money("PESO"), bill.money("SEGURADA"));
}

bool TfrmCadManifesto::EstaAqui() const
{
    return std::ranges::all_of(vinculo, [this](const auto &columns) {
        return qrPesquisaCTRC.value(columns.first) == TbPrincipal.value(columns.second);
    });
}

bool TfrmCadManifesto::AceitaMudanca()
{
    const QVariant replaced = qrPesquisaCTRC.value("VIAJA_COM");
    const QVariantMap carrier{{"ctrc", replaced.isNull() ? qrPesquisaCTRC.value("CODIGO") : replaced},
                              {"filial", qrPesquisaCTRC.value("COD_FILIAL")}};
    const DataRow manifest = Dados->IB_Frelvano.row(
        QStringLiteral("select M.COD_MANIFESTO, M.CHAVE_ACESSO, M.PROTOCOLO_TRANSMISSAO, M.PLACA_VEICULO1, "
                       "coalesce(M.PROTOCOLO_ENCERRAMENTO, '') || coalesce(M.PROTOCOLO_CANCELAMENTO, '') as ACABOU "
                       "from CTRC left join MANIFESTO M on ") + Carga::seuManifesto
            + "where CTRC.CODIGO = :ctrc and CTRC.COD_FILIAL = :filial", carrier);
    // The other manifest changes, too, and may be under way to the authority.
    if (manifest["PROTOCOLO_TRANSMISSAO"].toString().isEmpty() && !PodeMudar(manifest["CHAVE_ACESSO"].toString()))
        return false;

    // The field proposes the next number: with a few Enters too many, a lorry on its way would lose its load to this.
    const bool viaja = !manifest["PROTOCOLO_TRANSMISSAO"].toString().isEmpty()
                       && manifest["ACABOU"].toString().isEmpty()
                       && manifest["PLACA_VEICULO1"] != edtPlaca1.value();
    const Message::Answer proposed = viaja ? Message::Answer::No : Message::Answer::Yes;
    const QString bill = qrPesquisaCTRC.string("CODIGO"), to = TbPrincipal.string("COD_MANIFESTO");
    if (!replaced.isNull())
        return Message::confirm("A mercadoria deste CTRC está com o CTRC " + replaced.toString() + ", no manifesto "
                                    + manifest["COD_MANIFESTO"].toString() + ".\r\nEla segue agora com o CTRC " + bill
                                    + ", no manifesto " + to + "?",
                                proposed);
    const QString from = qrPesquisaCTRC.string("COD_MANIFESTO");
    return Message::confirm("Este CTe já está no Manifesto N°: " + from
                                + "\r\nDeseja alterar alterar para o Manifesto N°:" + to
                                + qrPesquisaCTRC.OutrosDaNota() + DeOutraFilial(),
                            proposed)
           && Message::confirm("Confirma a mudança do CTe N° " + bill + "\r\natualmente no Manifesto N° " + from
                               + "\r\npara o Manifesto Atual N°  " + to + " ?");
}

bool TfrmCadManifesto::VerificaSequenciaCte()
{
    const qint64 previous = TbPrincipal.integer("COD_MANIFESTO") - 1;
    const qint64 last = Dados->IB_Frelvano
                            .value("select max(CODIGO + 0) from CTRC "
                                   "where COD_MANIFESTO = :anterior and COD_FILIAL_MANIFESTO = :filial",
                                   {{"anterior", previous}, {"filial", TbPrincipal.value("COD_FILIAL_CADASTRO")}})
                            .toLongLong();
    // Other branches and lorries have numbers in between. One is skipped when its goods could go with this manifest.
    const QVariant skipped = Dados->IB_Frelvano.value(
        "select first 1 CODIGO from CTRC where CODIGO > :ultimo and CODIGO < :este and COD_FILIAL = :filial "
        "and COD_ROTA + 0 = (select E.COD_ROTA from CTRC E where E.CODIGO = :este and E.COD_FILIAL = :filial) "
        "and COD_MANIFESTO is null and " + Carga::podeViajar,
        {{"ultimo", last}, {"este", qrPesquisaCTRC.value("CODIGO")}, {"filial", qrPesquisaCTRC.value("COD_FILIAL")}});
    if (skipped.isNull()) return true;
    const QString question = QStringLiteral("A numeração do CTe parece estar fora da sequencia\r\n"
                                            "em releção ao manifesto anterior\r\n\r\nManifesto Anterior: %1\r\n"
                                            "Último CTe: %2\r\n\r\nDeseja cancelar a inclusão deste CTe?");
    // Papers are often piled with the last one on top, and the skipped one follows. Whoever answers unread has this one
    // with him all the same, and would leave it out of the MDF-e.
    using enum Message::Answer;
    return Message::show({Message::Kind::Warning, question.arg(previous).arg(last), {Yes, No}, No}) != Yes;
}

// What is on it, with what is to be added. A colleague may be loading it, too.
bool TfrmCadManifesto::AceitaCarga(Money peso, Money segurada, const QString &volta)
{
    if (!Novo()) Carga::Abre(qryTotais, Chave());
    const Money capacity = std::max(qrVeiculo1.money("CAPACIDADE"), qrVeiculo2.money("CAPACIDADE"));
    if (!AceitaExcesso(qryTotais.money("PESO") + peso, capacity,
                       "O peso das mercadorias ultrapassaram a capacidade do veículo\r\n" + volta)
        || !AceitaExcesso(qryTotais.money("SEGURADA") + segurada, qrSeguradora.money("LIMITE_MANIFESTO"),
                          "O valor das mercadorias ultrapassaram o limite determinado pela seguradora\r\n" + volta))
        return false;
    m_cargaAceitaPara = QuemLimitaACarga();
    return true;
}

QVariantList TfrmCadManifesto::QuemLimitaACarga() const
{
    return {edtPlaca1.value(), edtPlaca2.value(), edtRazaoSeguradora.value()};
}

bool TfrmCadManifesto::AceitaExcesso(Money carregado, Money limite, const QString &pergunta)
{
    if (limite <= 0 || carregado <= limite) return true;
    if (Message::goesBack(pergunta)) return false;
    if (!m_excessoAutorizado) m_excessoAutorizado = TfrmSenhaMestre().exec() == Accepted;
    return m_excessoAutorizado;
}

// The goods are on one manifest: a replacement takes them over from the bill that it replaces.
void TfrmCadManifesto::Manifesta()
{
    if (const QVariant replaced = qrPesquisaCTRC.value("VIAJA_COM"); !replaced.isNull()) {
        const QVariant bill = qrPesquisaCTRC.value("CODIGO"), branch = qrPesquisaCTRC.value("COD_FILIAL");
        qrPesquisaCTRC.Le(replaced, branch);
        Vincula("Retirou o cte", {});
        qrPesquisaCTRC.Le(bill, branch);
    }
    Vincula("Manifestou o Cte", TbPrincipal.values());
}

// Puts the bill on this manifest, on the one that it came from, or on none.
void TfrmCadManifesto::Vincula(const QString &verbo, const DataRow &manifesto)
{
    Query &bill = qrPesquisaCTRC;
    const auto place = [&bill] {
        return "manifesto n° " + bill.string("COD_MANIFESTO") + " filial " + bill.string("COD_FILIAL_MANIFESTO");
    };
    const QString from = " do " + place();
    bill.edit();
    for (const auto &[own, manifests] : vinculo) bill.set(own, manifesto[manifests]);
    descricao_auditoria = verbo + ' ' + bill.string("CODIGO") + " filial " + bill.string("COD_FILIAL")
                          + (verbo.startsWith(u"Retirou") ? from : " no " + place());
    PostaComAuditoria(bill);
}

void TfrmCadManifesto::btnBuscarCtrcClick()
{
    if (!Editando() || !Manutencao.accepts()) return;
    const QVariant branch = TbPrincipal.value("COD_FILIAL_CADASTRO");
    TfrmBuscaCtrcParaManifestar picker(branch);
    if (picker.exec() != Accepted) return;
    const auto ticked = [&picker](const char *column) {
        Money sum;
        for (const QVariant &amount : picker.grdPesquisa.ticked(column)) sum += amount.value<Money>();
        return sum;
    };
    if (!AceitaCarga(ticked("PESO"), ticked("SEGURADA"))) return;

    const auto stillFree = [&bill = qrPesquisaCTRC] {
        return bill.hasRow() && bill.isNull("MANIFESTADO_EM") && bill.isNull("VIAJA_COM") && bill.isNull("DATA_ENTREGA")
               && bill.NadaAManifestar().isEmpty();
    };
    const AtEnd shown([this] { Errors::guard(this, [this] { AtualizaConhecimentos(); }); });
    QStringList taken;
    for (const QVariant &number : picker.grdPesquisa.ticked("CODIGO"))
        try {
            if (!Inclui(number, branch, stillFree, [this] { Vincula("Manifestou o cte", TbPrincipal.values()); }))
                taken << number.toString();
        } catch (const DatabaseError &error) { // the others don't wait for the one that a colleague is writing on
            if (!error.isLocked()) throw;
            taken << number.toString();
        }
    if (!taken.isEmpty())
        Message::warning("Outro usuário está alterando estes CTe, ou já os manifestou, entregou ou cancelou, e eles "
                         "ficaram de fora:\r\n" + taken.join(", "));
}

void TfrmCadManifesto::BitBtn6Click()
{
    if (!qrCTRC.hasRow()
        || !Message::confirm("Deseja reamlente excluir o CTe do Manifesto\r\n\r\nCTe " + qrCTRC.string("CODIGO"),
                             Message::Answer::No))
        return;
    DataRow antes = DeOndeVeio();
    if (!antes.isEmpty()) {
        // What was to go on with this lorry may have stayed behind.
        const QString encerrada = "\r\n\r\nAquela viagem já foi encerrada. "
                                  "Se a mercadoria ainda vai viajar, responda Não";
        const Message::Answer volta =
            Pergunta("O MDFe do manifesto " + antes["COD_MANIFESTO"].toString()
                         + (antes["CODIGO"] != qrCTRC.value("CODIGO")
                                ? " declara o CTe " + antes["CODIGO"].toString()
                                      + ", que este substitui.\r\nA mercadoria volta para aquele manifesto?"
                                : QStringLiteral(" também declara este CTe.\r\n"
                                                 "Ele volta para aquele manifesto?"))
                         + (antes["PROTOCOLO_ENCERRAMENTO"].toString().isEmpty() ? QString() : encerrada),
                     Message::Answer::Yes);
        if (volta == Message::Answer::Cancel) return;
        if (volta == Message::Answer::No) antes = {};
    }
    Retira(qrCTRC, [this] { return EstaAqui(); }, [&] { Devolve(antes); });
    AtualizaConhecimentos();
}

// The bill, or the one that it replaces, to the manifest `antes`. What went on with another lorry stays there.
void TfrmCadManifesto::Devolve(DataRow antes)
{
    if (!qrPesquisaCTRC.isNull("VIAJA_COM")) antes = {};
    const QVariant carried = antes["CODIGO"], branch = qrPesquisaCTRC.value("COD_FILIAL");
    const bool replaced = !antes.isEmpty() && carried != qrPesquisaCTRC.value("CODIGO");
    Vincula("Retirou o cte", replaced ? DataRow() : antes);
    if (!replaced) return;
    qrPesquisaCTRC.Le(carried, branch);
    Vincula("Manifestou o Cte", antes);
}

// A lorry that doesn't leave gives back what it has taken from one that is on its way.
void TfrmCadManifesto::DevolveCarga()
{
    QMap<qint64, DataRow> taken;
    QStringList bills, manifests;
    for (bool more = qrCTRC.first(); more; more = qrCTRC.next()) {
        const DataRow from = DeOndeVeio();
        if (from.isEmpty() || !from["PROTOCOLO_ENCERRAMENTO"].toString().isEmpty()) continue;
        taken[qrCTRC.integer("CODIGO")] = from;
        bills << qrCTRC.string("CODIGO");
        manifests << from["COD_MANIFESTO"].toString();
    }
    manifests.removeDuplicates();
    if (taken.isEmpty()
        || !Message::confirm("Outro MDFe, que segue aberto, também declara a mercadoria destes CTe: " + bills.join(", ")
                             + "\r\n\r\nEla volta para o manifesto " + manifests.join(" e ") + '?'))
        return;
    const AtEnd viewing([this] { qrPesquisaCTRC.setReadOnly(true); });
    qrPesquisaCTRC.setReadOnly(false);
    Carga::Transacao whole(*this);
    for (const auto &[bill, from] : taken.asKeyValueRange())
        if (qrPesquisaCTRC.Le(bill, TbPrincipal.value("COD_FILIAL_CADASTRO")) && qrPesquisaCTRC.Trava() && EstaAqui())
            Devolve(from);
    whole.Confirma();
    AtualizaConhecimentos();
}

// Who put the wrong bill here has taken it, or the one that it replaces, off another manifest, with which its goods may
// have travelled.
DataRow TfrmCadManifesto::DeOndeVeio() const
{
    return Dados->IB_Frelvano.row(
        "select first 1 M.COD_MANIFESTO, M.COD_FILIAL_CADASTRO, M.MODELO, M.PROTOCOLO_ENCERRAMENTO, CTRC.CODIGO "
        "from (select cast(:ctrc as integer) from RDB$DATABASE union all "
        "select ANTERIOR from CTRC_ANTERIORES(:ctrc, :filial)) B (CODIGO) "
        "join CTRC on CTRC.CODIGO = B.CODIGO and CTRC.COD_FILIAL = :filial "
        "join MANIFESTO_CTE D on D.CHAVE_CTE = CTRC.CHAVE_ACESSO join MANIFESTO M "
        "on M.COD_MANIFESTO = D.COD_MANIFESTO and M.COD_FILIAL_CADASTRO = D.COD_FILIAL and M.MODELO = D.MODELO "
        "where M.COD_MANIFESTO <> :este "
        "and coalesce(M.PROTOCOLO_CANCELAMENTO, '') = '' order by M.DATA_VIAGEM desc, M.COD_MANIFESTO desc",
        {{"ctrc", qrCTRC.value("CODIGO")},
         {"filial", qrCTRC.value("COD_FILIAL")},
         {"este", TbPrincipal.value("COD_MANIFESTO")}});
}

// ---- The states on the way ------------------------------------------------------------------------------------------

void TfrmCadManifesto::MontaPercurso()
{
    qrPercurso
        .select("SELECT * FROM MANIFESTO_PERCURSO WHERE COD_MANIFESTO = :manifesto AND COD_FILIAL = :filial "
                "AND MODELO = :modelo ORDER BY COD_MAN_PERCURSO")
        .key("COD_MAN_PERCURSO").editable();
    edtUF.lists(Listas::Estados(qrUF_Transporte), "DESCRICAO").onChange([this] { MarcaEstado(); });
    btnPercursoAdd.whileEditing().action("Incluir", "adicionar", [this] { btnPercursoAddClick(); });
    btnPercursoDel.whileEditing().action("Retirar", "remover", [this] { btnPercursoDelClick(); });
    GravaJunto([this] { // chosen is chosen, with or without "Incluir"
        if (!edtUF.isEmpty() && !MarcaEstado()) GravaEstado(qrUF_Transporte.string("DESCRICAO"));
    });
    Percurso.row(together(edtUF.label("UF").whileEditing().columns(4), btnPercursoAdd, btnPercursoDel))
        .row(grdPercurso.shows(cdsPercurso, {{"UF", "Estados atravessados, na ordem da viagem"}}).columns(4));
}

void TfrmCadManifesto::MostraPercurso()
{
    Carga::Abre(qrPercurso, Chave());
    if (Novo()) return; // its own wait in the list
    onSameRows({&cdsPercurso}, [this] {
        cdsPercurso.clear();
        cdsPercurso.copyRows(qrPercurso);
    });
}

// The next load to the same port goes the same way.
void TfrmCadManifesto::SugerePercurso()
{
    if (!Comecando() || edtRota.isEmpty()) return;
    if (!std::exchange(m_comRota, true) && !cdsPercurso.isEmpty()) return; // somebody has typed them before the route
    cdsPercurso.clear();
    for (const DataRow &estado : Dados->IB_Frelvano.rows(
             "select UF from MANIFESTO_PERCURSO where COD_MANIFESTO = :manifesto and COD_FILIAL = :filial "
             "and MODELO = :modelo order by COD_MAN_PERCURSO",
             {{"manifesto", UltimaViagem(edtRota)["COD_MANIFESTO"]},
              {"filial", TbPrincipal.value("COD_FILIAL_CADASTRO")},
              {"modelo", TbPrincipal.value("MODELO")}}))
        cdsPercurso.append({{"UF", estado["UF"]}});
    if (Novo()) return;
    Carga::Transacao whole(*this); // the bills were typed before the route
    while (Carga::Abre(qrPercurso, Chave()).first()) qrPercurso.remove();
    GravaComONovo();
    whole.Confirma();
}

// The one that is chosen, where it is listed: "Retirar" takes it off.
bool TfrmCadManifesto::MarcaEstado()
{
    return !edtUF.isEmpty() && cdsPercurso.locate("UF", qrUF_Transporte.value("DESCRICAO"));
}

void TfrmCadManifesto::GravaEstado(const QString &uf)
{
    qrPercurso.insert();
    qrPercurso.set("COD_MANIFESTO", TbPrincipal.value("COD_MANIFESTO"));
    qrPercurso.set("COD_FILIAL", TbPrincipal.value("COD_FILIAL_CADASTRO"));
    qrPercurso.set("MODELO", TbPrincipal.value("MODELO"));
    qrPercurso.set("UF", uf);
    PostaComCodigoLivre(qrPercurso, "COD_MAN_PERCURSO", ProximoCodigo("MANIFESTO_PERCURSO", "COD_MAN_PERCURSO"));
}

void TfrmCadManifesto::GravaComONovo()
{
    for (int linha = 0; linha < cdsPercurso.fetchedRows(); ++linha)
        GravaEstado(cdsPercurso.valueAt(linha, "UF").toString());
}

void TfrmCadManifesto::btnPercursoAddClick()
{
    if (!Editando()) return;
    if (edtUF.isEmpty()) return void(edtUF.refuse("Informe a UF"));
    if (Novo()) {
        cdsPercurso.append({{"UF", qrUF_Transporte.string("DESCRICAO")}});
    } else {
        Carga::Transacao whole(*this);
        GravaEstado(qrUF_Transporte.string("DESCRICAO"));
        whole.Confirma();
    }
    MostraPercurso();
    cdsPercurso.last(); // "Retirar" takes back a wrong one
    edtUF.clear();
    edtUF.focus();
}

void TfrmCadManifesto::btnPercursoDelClick()
{
    if (!Editando() || !cdsPercurso.hasRow()) return;
    if (cdsPercurso.value("UF") == qrUF_Transporte.value("DESCRICAO")) edtUF.clear(); // else the save adds it again
    if (Novo()) {
        cdsPercurso.remove();
    } else if (Carga::Abre(qrPercurso, Chave()).moveTo(cdsPercurso.row())
               && qrPercurso.value("UF") == cdsPercurso.value("UF")) { // else a colleague has changed the way
        Carga::Transacao whole(*this);
        qrPercurso.remove();
        whole.Confirma();
    }
    MostraPercurso();
}
