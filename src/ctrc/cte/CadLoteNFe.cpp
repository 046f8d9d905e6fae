// The NF-es that name the carrier, as the tax authority hands them out in numbered order: a batch for each answer.
#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/ModeloCadastro.h"
#include "base/ansi.h"
#include "base/clock.h"
#include "issuing/Comum.h"
#include "issuing/DMCTE.h"
#include "issuing/Linha.h"

namespace {

constexpr auto insereNota =
    "insert into LOTE_NFE_IMPORTADAS (COD_NFE_IMPORTADAS, COD_FILIAL, COD_LOTE, NUM_NOTA, SERIE, VALOR, DATA_EMISSAO, "
    "CHAVE_NFE, CNPJ, RAZAOSOCIAL, INSCRICAO, NSU) "
    "values (:codigo, :filial, :lote, :numero, :serie, :valor, :emissao, :chave, :cnpj, :nome, :inscricao, :nsu)";

// Where the branch stands in the sequence. A batch is named by the last number of its answer, which may be an event's.
qint64 UltimoNSU(const QVariant &filial)
{
    const Linha ultimos = LeLinha("select (select max(COD_LOTE) from LOTE_NFE where COD_FILIAL = :filial) as LOTE, "
                                  "(select max(NSU) from LOTE_NFE_IMPORTADAS where COD_FILIAL = :filial) as NOTA "
                                  "from RDB$DATABASE",
                                  {{"filial", filial}});
    return std::max(ultimos["LOTE"].toLongLong(), ultimos["NOTA"].toLongLong());
}

// A batch's number repeats when nothing came.
QVariantMap UltimoLote(const QVariant &filial)
{
    return LeLinha("select first 1 COD_LOTE, DATA_LOTE, HORA from LOTE_NFE where COD_FILIAL = :filial "
                   "order by COD_LOTE desc, DATA_LOTE desc, HORA desc",
                   {{"filial", filial}})
        .valores;
}

// Only the first batch of a number brought something: the others don't show its notas as theirs.
const QString notasDoLote =
    "SELECT * FROM LOTE_NFE_IMPORTADAS WHERE COD_FILIAL = :COD_FILIAL AND COD_LOTE = :COD_LOTE AND NOT EXISTS "
    "(SELECT * FROM LOTE_NFE L WHERE L.COD_FILIAL = :COD_FILIAL AND L.COD_LOTE = :COD_LOTE "
    "AND (L.DATA_LOTE < :DATA_LOTE OR L.DATA_LOTE = :DATA_LOTE AND L.HORA < :HORA)) ORDER BY NSU";

QString NSU(qint64 numero) { return QString::number(numero).rightJustified(15, u'0'); }

// The batch with all its notas, or nothing: it says that they needn't be fetched again.
void GravaDistribuicao(const TRetDistDFeInt &resposta, const QString &lote, const QVariant &filial)
{
    TransactionGuard transacao(Dados->IB_Frelvano);
    const qint64 guardado = UltimoNSU(filial); // a colleague may have asked for the same ones meanwhile
    Dados->script.execute("insert into LOTE_NFE (COD_LOTE, COD_FILIAL, COD_USUARIO, DATA_LOTE, HORA) "
                          "values (:lote, :filial, :usuario, :dia, :hora)",
                          {{"lote", lote},
                           {"filial", filial},
                           {"usuario", Dados->qrUsuario.value("COD_USUARIO")},
                           {"dia", Clock::today()},
                           {"hora", Clock::now().time()}});
    qint64 codigo = ProximoCodigo("LOTE_NFE_IMPORTADAS", "COD_NFE_IMPORTADAS");
    for (const TdocZip &documento : resposta.docZip) {
        const TresDFe &nota = documento.resDFe;
        const qint64 nsu = documento.NSU.toLongLong();
        if (nota.chDFe.isEmpty() || nsu <= guardado) continue; // without a key it is an event
        QVariantMap valores{{"filial", filial},
                            {"lote", lote},
                            {"numero", nota.chDFe.mid(25, 9)},
                            {"serie", nota.chDFe.mid(22, 3)},
                            {"valor", QVariant::fromValue(nota.vNF)},
                            {"emissao", nota.dhEmi.date()},
                            {"chave", nota.chDFe},
                            {"cnpj", nota.CNPJCPF},
                            {"nome", Ansi::decode(Ansi::encode(nota.xNome))},
                            {"inscricao", nota.IE},
                            {"nsu", NSU(nsu)}};
        codigo = 1 + ComCodigoLivre(codigo, [&](qint64 livre) { // another branch may be fetching its own
                     valores["codigo"] = livre;
                     Dados->script.execute(insereNota, valores);
                 });
    }
    transacao.commit();
}

class TfrmCadLoteNFe : public TFrModeloCadastro
{
public:
    TfrmCadLoteNFe();
    void BtInserirClick() override; // fetches what has arrived
    void AtualizaTela() override;

    CONTROLS(Edit, edtLote, edtData, edtHora, edtFilial, edtUsuario)
    CONTROLS(Grid, grdItens)
    CONTROLS(Label, lblQuantidade)
    QUERIES(qrItens)

private:
    bool Importa(TDMCTE &DMCTE);
};

TfrmCadLoteNFe::TfrmCadLoteNFe()
{
    Titulo("NF-es Distribuídas para a Transportadora");
    TbPrincipal
        .select("SELECT LOTE_NFE.*, USUARIO.NOME, FILIAL.APELIDO FROM LOTE_NFE "
                "JOIN USUARIO ON USUARIO.COD_USUARIO = LOTE_NFE.COD_USUARIO "
                "JOIN FILIAL ON FILIAL.COD_FILIAL = LOTE_NFE.COD_FILIAL")
        .where("LOTE_NFE.COD_FILIAL = :filial", {{"filial", Dados->qrFilial.value("COD_FILIAL")}})
        .key("COD_LOTE")
        .key("COD_FILIAL")
        .key("DATA_LOTE")
        .key("HORA")
        .editable({"COD_USUARIO"})
        .orderedBy("COD_LOTE", "Lote")
        .orderedBy("DATA_LOTE", "Data")
        .orderedBy("HORA", "Hora")
        .orderedBy("APELIDO", "Filial")
        .orderedBy("NOME", "Usuário");
    qrItens.select(notasDoLote);

    Manutencao.wide()
        .row(edtLote.bind("COD_LOTE").readOnly(), edtData.bind("DATA_LOTE").readOnly(), edtHora.bind("HORA").readOnly(),
             edtFilial.bind("APELIDO").readOnly(), edtUsuario.bind("NOME").readOnly())
        .row(grdItens.shows(qrItens, {{"NUM_NOTA", "Número", 10},
                                      {"VALOR", "Valor"},
                                      {"DATA_EMISSAO", "Emissão"},
                                      {"CHAVE_NFE", "Chave", 44},
                                      {"CNPJ", "CNPJ"},
                                      {"RAZAOSOCIAL", "Razão Social", 30}}))
        .row(lblQuantidade);
    FormCreate();
}

void TfrmCadLoteNFe::AtualizaTela()
{
    for (const char *coluna : {"COD_FILIAL", "COD_LOTE", "DATA_LOTE", "HORA"})
        qrItens.parameter(coluna, TbPrincipal.value(coluna));
    qrItens.reopen();
    lblQuantidade.says(QStringLiteral("Quantidade: %1").arg(qrItens.countRows()));
}

// One request. True: the authority has more.
bool TfrmCadLoteNFe::Importa(TDMCTE &DMCTE)
{
    const Linha filial = LeFilialDeTrabalho();
    const qint64 antes = UltimoNSU(filial["COD_FILIAL"]);
    DMCTE.NFe.DistribuicaoDFePorUltNSU(filial.numero("COD_UF"), filial.texto("CNPJ"), NSU(antes));
    const TRetDistDFeInt &resposta = DMCTE.NFe.WebServices.DistribuicaoDFe.retDistDFeInt;
    const qint64 agora = resposta.ultNSU.toLongLong();
    GravaDistribuicao(resposta, NSU(agora), filial["COD_FILIAL"]);

    constexpr int nenhumDocumento = 137;
    if (resposta.cStat != nenhumDocumento) return agora > antes && agora < resposta.maxNSU.toLongLong();
    Message::information("Nenhum documento localizado para o transportador.\n"
                         "Utilize o número que está no campo \"Último NSU\"\npara uma nova pesquisa: "
                         + resposta.maxNSU);
    return false;
}

void TfrmCadLoteNFe::BtInserirClick()
{
    if (!BtInserir.isEnabled()) return;
    TDMCTE DMCTE;
    if (const QString falta = FaltaCertificado(DMCTE.NFe); !falta.isEmpty()) return Message::warning(falta);
    int consultas = 1;
    try {
        while (Importa(DMCTE)) ++consultas;
    } catch (...) {
        TbPrincipal.reopen(); // the batches before it stay
        throw;
    }
    edPesquisa.clear();
    TbPrincipal.reopen();
    if (TbPrincipal.locate(UltimoLote(Dados->qrFilial.value("COD_FILIAL")))) BtEditarClick();
    Message::information(QStringLiteral("Consultas realizadas: %1. Não há mais documentos.").arg(consultas));
}

} // namespace

REGISTER_FORM(TfrmCadLoteNFe);
