// What a manifest carries, and through which states.
#include "operations/manifests/CadManifesto.h"

#include "app/Anulado.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/usuarios/SenhaMestre.h"
#include "base/atend.h"
#include "data/again.h"
#include "issuing/DMCTE.h"
#include "operations/manifests/BuscaCtrcParaManifestar.h"

namespace {

// The bill's columns, and the manifest's that they name.
constexpr std::pair<const char *, const char *> vinculo[] = {{"COD_MANIFESTO", "COD_MANIFESTO"},
                                                             {"COD_FILIAL_MANIFESTO", "COD_FILIAL_CADASTRO"},
                                                             {"MODELO_MANIFESTO", "MODELO"}};

} // namespace

// ---- Bills ----------------------------------------------------------------------------------------------------------

void TfrmCadManifesto::MontaConhecimentos()
{
    // "+ 0", here and below: the server is to sort the manifest's few bills, not to walk the index of all.
    qrCTRC
        .select("SELECT CTRC.CODIGO, CTRC.COD_FILIAL, CTRC.DATA_EMISSAO, CTRC.VALOR_TOTAL, "
                "E.DESCRICAO AS MERCADORIA, D.RAZAOSOCIAL AS DESTINATARIO, "
                + PorQueNaoVale("CTRC")
                + " AS SITUACAO FROM CTRC LEFT JOIN ESPECIE_MERCADORIA E "
                  "ON E.COD_ESPECIE_MERCADORIA = CTRC.COD_ESPECIE_MERCADORIA "
                  "LEFT JOIN CLIENTE D ON D.COD_CLIENTE = CTRC.COD_CLIENTE_DESTINO WHERE "
                + Carga::noManifesto + " ORDER BY CTRC.CODIGO + 0")
        .key("CODIGO")
        .key("COD_FILIAL");
    qrCTRC.column("VALOR_TOTAL").displayFormat = "#,0.00";
    qryTotais.select("SELECT coalesce(sum(" + Carga::SomaDasNotas("VALOR")
                     + "), 0) AS MERCADORIA, "
                       "coalesce(sum("
                     + Carga::SomaDasNotas("PESO")
                     + "), 0) AS PESO, count(*) AS QTE_CTRC, "
                       "coalesce(sum(CTRC.VALOR_TOTAL), 0) AS TOTAL_FRETE FROM CTRC WHERE "
                     + Carga::noManifesto + " AND NOT "
                     + EstaCancelado("CTRC")); // its goods may be here with another bill
    for (const char *amount : {"MERCADORIA", "PESO", "TOTAL_FRETE"}) qryTotais.column(amount).displayFormat = "#,0.00";
    AtualizaConhecimentos();

    BitBtn5.whileEditing().action("Incluir", "adicionar", [this] { BitBtn5Click(); });
    BitBtn6.whileEditing().action("Retirar", "remover", [this] { BitBtn6Click(); });
    btnBuscarCtrc.whileEditing().action("Buscar", "pesquisar", [this] { btnBuscarCtrcClick(); });
    Conhecimentos.row(together(edtCodCTRC.label("Nº CTRC").whileEditing().columns(6), BitBtn5, BitBtn6, btnBuscarCtrc))
        .row(grdCTRC.shows(qrCTRC, {{"CODIGO", "CTRC"},
                                    {"COD_FILIAL", "Filial"},
                                    {"DATA_EMISSAO", "Emissão"},
                                    {"VALOR_TOTAL", "Frete"},
                                    {"DESTINATARIO", "Destinatário", 40},
                                    {"MERCADORIA", "Mercadoria"},
                                    {"SITUACAO", "Situação", 12}}))
        .row(edtMercadorias.bind(qryTotais, "MERCADORIA").label("Mercadorias").columns(3),
             edtPeso.bind(qryTotais, "PESO").label("Peso").columns(3),
             edtQteCtrc.bind(qryTotais, "QTE_CTRC").label("Qtd CTRC").columns(3),
             edtFrete.bind(qryTotais, "TOTAL_FRETE").label("Frete").columns(3));
}

void TfrmCadManifesto::AtualizaConhecimentos()
{
    // Not nulls: for those the server reads every bill that has no manifest.
    const QVariantMap none{{"manifesto", 0}, {"filial", 0}, {"modelo", 0}};
    const bool numbered = TbPrincipal.isActive() && !Guardado("COD_MANIFESTO").isNull();
    for (Query *query : {&qrCTRC, &qryTotais}) Carga::Rele(*query, numbered ? Chave() : none);

    // The MDF-e names its cargo's NCM when it has a single bill. Until somebody types one, it is the nota's.
    const bool single = qrCTRC.countRows() == 1;
    const QString ncm =
        single ? TDMCTE::NFe_NcmDoCtrc(qrCTRC.integer("CODIGO"), qrCTRC.integer("COD_FILIAL")) : QString();
    edtNcm.setPlaceholderText(ncm.isEmpty() ? ncm : ncm + " (da NF-e)");
}

void TfrmCadManifesto::BitBtn5Click()
{
    if (edtPlaca1.isEmpty()) return void(edtPlaca1.refuse("Informe o veículo 1"));
    const std::optional<qint64> number = Carga::Numero(edtCodCTRC);
    if (!number) return void(edtCodCTRC.refuse("CT-e não encontrado"));
    if (!Inclui(
            *number, TbPrincipal.value("COD_FILIAL_CADASTRO"), [this] { return AceitaCtrc(); },
            [this] { Vincula("Manifestou o CT-e", TbPrincipal.values()); }))
        return edtCodCTRC.focus();
    AtualizaConhecimentos();
    qrCTRC.locate("CODIGO", *number);
    Carga::ProximoCtrc(edtCodCTRC, *number);
}

bool TfrmCadManifesto::AceitaCtrc()
{
    const CtrcDaCarga &bill = qrPesquisaCTRC;
    if (!bill.hasRow()) return edtCodCTRC.refuse("CT-e não encontrado");
    if (const QString why = bill.Impedimento(); !why.isEmpty()) return edtCodCTRC.refuse(why);
    if (bill.flag("POR_TRANSMITIR")
        && !Message::confirm("Este CT-e não foi transmitido. Verifique o protocolo de transmissão.\r\n\r\n"
                             "Deseja incluir na lista de manifesto o CT-e não transmitido?"))
        return false;
    if (!bill.isNull("MANIFESTADO_EM") && !AceitaMudanca()) return false;
    if (qrCTRC.isEmpty() && !VerificaSequenciaCte()) return false;
    qryTotais.reopen(); // one of them may have been cancelled since
    return AceitaExcesso(qryTotais.money("PESO") + bill.money("PESO"),
                         std::max(qrVeiculo1.money("CAPACIDADE"), qrVeiculo2.money("CAPACIDADE")),
                         "O peso das mercadorias ultrapassou a capacidade do veículo.\r\n"
                         "Deseja cancelar a inclusão do CT-e?")
           && AceitaExcesso(qryTotais.money("MERCADORIA") + bill.money("MERCADORIA"),
                            qrSeguradora.money("LIMITE_MANIFESTO"),
                            "O valor das mercadorias ultrapassou o limite determinado pela seguradora.\r\n"
                            "Deseja cancelar a inclusão do CT-e?");
}

bool TfrmCadManifesto::EstaAqui() const
{
    return std::ranges::all_of(vinculo, [this](const auto &columns) {
        return qrPesquisaCTRC.value(columns.first) == TbPrincipal.value(columns.second);
    });
}

bool TfrmCadManifesto::AceitaMudanca()
{
    // The other manifest changes, too, and may be under way to the authority.
    const QVariant key = Dados->IB_Frelvano.value(
        QStringLiteral("select M.CHAVE_ACESSO from CTRC join MANIFESTO M on ") + Carga::seuManifesto
            + "where CTRC.CODIGO = :ctrc and CTRC.COD_FILIAL = :filial and coalesce(M.PROTOCOLO_TRANSMISSAO, '') = ''",
        qrPesquisaCTRC.Chave());
    if (!PodeMudar(key.toString())) return false;

    const QString bill = qrPesquisaCTRC.string("CODIGO"), from = qrPesquisaCTRC.string("COD_MANIFESTO"),
                  to = TbPrincipal.string("COD_MANIFESTO");
    return Message::confirm("Este CT-e já está no manifesto Nº " + from + ".\r\nDeseja alterar para o manifesto Nº "
                            + to + '?')
           && Message::confirm("Confirma a mudança do CT-e Nº " + bill + "\r\natualmente no manifesto Nº " + from
                               + "\r\npara o manifesto atual Nº " + to + '?');
}

bool TfrmCadManifesto::VerificaSequenciaCte()
{
    const DataRow previous = Dados->IB_Frelvano.row(
        "select first 1 M.COD_MANIFESTO, (select max(C.CODIGO + 0) from CTRC C where C.COD_MANIFESTO = M.COD_MANIFESTO "
        "and C.COD_FILIAL_MANIFESTO = M.COD_FILIAL_CADASTRO) as ULTIMO from MANIFESTO M "
        "where M.COD_FILIAL_CADASTRO = :filial and M.COD_MANIFESTO < :este "
        "and coalesce(M.PROTOCOLO_CANCELAMENTO, '') = '' order by M.COD_MANIFESTO desc",
        {{"filial", TbPrincipal.value("COD_FILIAL_CADASTRO")}, {"este", TbPrincipal.value("COD_MANIFESTO")}});
    const qint64 last = previous["ULTIMO"].toLongLong();
    // Other branches and lorries have numbers in between. One is skipped when its goods could go with this manifest.
    const QVariant skipped = Dados->IB_Frelvano.value(
        "select first 1 CODIGO from CTRC where CODIGO > :ultimo and CODIGO < :este and COD_FILIAL = :filial "
        "and COD_ROTA + 0 = (select E.COD_ROTA from CTRC E where E.CODIGO = :este and E.COD_FILIAL = :filial) "
        "and "
            + Carga::podeViajar + " and CTRC_MANIFESTADO_EM(CODIGO, COD_FILIAL) is null",
        {{"ultimo", last}, {"este", qrPesquisaCTRC.value("CODIGO")}, {"filial", qrPesquisaCTRC.value("COD_FILIAL")}});
    if (skipped.isNull()) return true;
    const QString question = QStringLiteral("A numeração do CT-e parece estar fora da sequência\r\n"
                                            "em relação ao manifesto anterior.\r\n\r\nManifesto anterior: %1\r\n"
                                            "Último CT-e: %2\r\n\r\nDeseja cancelar a inclusão deste CT-e?")
                                 .arg(previous["COD_MANIFESTO"].toLongLong())
                                 .arg(last);
    // "Não" loads the bill: who answers unread has the goods on the lorry, and the MDF-e has to name them.
    using enum Message::Answer;
    return Message::show({Message::Kind::Warning, question, {Yes, No}, No}) != Yes;
}

bool TfrmCadManifesto::AceitaExcesso(Money carregado, Money limite, const QString &pergunta)
{
    if (limite <= 0 || carregado <= limite) return true;
    if (Message::goesBack(pergunta)) return false;
    if (!m_excessoAutorizado) m_excessoAutorizado = TfrmSenhaMestre().exec() == Accepted;
    return m_excessoAutorizado;
}

// Puts the bill on this manifest, or on none.
void TfrmCadManifesto::Vincula(const QString &verbo, const DataRow &manifesto)
{
    Query &bill = qrPesquisaCTRC;
    const auto place = [&bill] {
        return "manifesto Nº " + bill.string("COD_MANIFESTO") + " filial " + bill.string("COD_FILIAL_MANIFESTO");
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
    const auto stillFree = [&bill = qrPesquisaCTRC] {
        return bill.hasRow() && bill.isNull("MANIFESTADO_EM") && bill.Impedimento().isEmpty();
    };
    const AtEnd shown([this] { Errors::guard(this, [this] { AtualizaConhecimentos(); }); });
    QStringList taken;
    for (const QVariant &number : picker.grdPesquisa.ticked("CODIGO")) try {
            if (!Inclui(number, branch, stillFree, [this] { Vincula("Manifestou o CT-e", TbPrincipal.values()); }))
                taken << number.toString();
        } catch (const DatabaseError &error) { // the others don't wait for the one that a colleague is writing on
            if (!error.isLocked()) throw;
            taken << number.toString();
        }
    if (!taken.isEmpty())
        Message::warning("Outro usuário está alterando estes CT-es, ou já os manifestou ou cancelou, e eles ficaram "
                         "de fora:\r\n"
                         + taken.join(", "));
}

void TfrmCadManifesto::BitBtn6Click()
{
    if (!qrCTRC.hasRow()
        || !Message::confirm("Deseja realmente excluir o CT-e do manifesto?\r\n\r\nCT-e " + qrCTRC.string("CODIGO"),
                             Message::Answer::No))
        return;
    Retira(qrCTRC, [this] { return EstaAqui(); }, [this] { Vincula("Retirou o CT-e", {}); });
    AtualizaConhecimentos();
}

// ---- The states on the way ------------------------------------------------------------------------------------------

void TfrmCadManifesto::MontaPercurso()
{
    qrPercurso
        .select("SELECT * FROM MANIFESTO_PERCURSO WHERE COD_MANIFESTO = :manifesto AND COD_FILIAL = :filial "
                "AND MODELO = :modelo ORDER BY COD_MAN_PERCURSO")
        .key("COD_MAN_PERCURSO")
        .editable();
    edtUF.lists(Listas::Estados(qrUF_Transporte), "DESCRICAO");
    btnPercursoAdd.whileEditing().action("Incluir", "adicionar", [this] { btnPercursoAddClick(); });
    btnPercursoDel.whileEditing().action("Retirar", "remover", [this] { btnPercursoDelClick(); });
    Percurso.row(together(edtUF.label("UF").whileEditing().columns(4), btnPercursoAdd, btnPercursoDel))
        .row(grdPercurso.shows(cdsPercurso, {{"UF", "Estados atravessados, na ordem da viagem"}}).columns(4));
}

void TfrmCadManifesto::MostraPercurso()
{
    Carga::Abre(qrPercurso, Chave());
    if (Novo()) return; // a new manifest's wait in the list
    onSameRows({&cdsPercurso}, [this] {
        cdsPercurso.clear();
        cdsPercurso.copyRows(qrPercurso);
    });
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
    for (int row = 0; row < cdsPercurso.fetchedRows(); ++row) GravaEstado(cdsPercurso.valueAt(row, "UF").toString());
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
