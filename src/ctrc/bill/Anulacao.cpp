#include "ctrc/bill/Anulacao.h"

#include "app/Anulado.h"
#include "app/Cfop.h"
#include "app/DataModulo.h"
#include "base/message.h"
#include "base/rotinas.h"
#include "ctrc/bill/Pagador.h"
#include "ctrc/bill/Travas.h"

namespace {

// The books take back what has such a CFOP. Only for a collection in another state the authority knows no other than
// that of the transport itself.
int cfopDaAnulacao(int anulado)
{
    return cfopsDeOutraUF.tem(anulado) ? anulado : anulado / 1000 * 1000 + cfopDeAnulacoes;
}

// The number of the replacement that waits to be sent with this annulment; empty without.
QString SubstitutoSemEnvio(const DataSet &anulacao)
{
    if (!EhAnulacao(anulacao)) return {};
    return Dados->IB_Frelvano
        .value("select first 1 CODIGO from CTRC where ANULAR_COD = :anulado and COD_FILIAL = :filial "
               "and TIPO_CTRC = 'SUBSTITUIÇÃO' and CANCELADO = 'F' and " + FaltaAutorizar("CTRC"),
               {{"anulado", anulacao.value("ANULAR_COD")}, {"filial", anulacao.value("COD_FILIAL")}})
        .toString();
}

// The other bills with the goods of the one that counts again, as "11, 12"; empty without.
QString OutroComANotaDoAnulado(const DataSet &anulacao)
{
    if (!EhAnulacao(anulacao)) return {};
    return Dados->IB_Frelvano
        .value("select " + ComAMesmaNota("C", "<>") + " from CTRC C where CODIGO = :anulado and COD_FILIAL = :filial "
               "and not exists (select * from CTRC S where S.CODIGO = CTRC_SUBSTITUTO(C.CODIGO, C.COD_FILIAL) "
               "and S.COD_FILIAL = C.COD_FILIAL and not " + FaltaAutorizar("S") + ')',
               {{"anulado", anulacao.value("ANULAR_COD")}, {"filial", anulacao.value("COD_FILIAL")}})
        .toString();
}

} // namespace

bool EhAnulacao(const DataSet &ctrc) { return ctrc.string("TIPO_CTRC") == u"ANULAÇÃO"; }

QString ComplementoDe(const QVariant &ctrc, const QVariant &filial)
{
    return Dados->IB_Frelvano
        .value("select first 1 C.CODIGO from CTRC A join CTRC C on C.CHAVE_ACESSO_CTE_COMPLEMENTADO = A.CHAVE_ACESSO "
               "and C.COD_FILIAL = A.COD_FILIAL and C.CODIGO > A.CODIGO and CTRC_COBRAVEL(C.CODIGO, C.COD_FILIAL) "
               "where A.CODIGO = :numero and A.COD_FILIAL = :filial and A.CHAVE_ACESSO > ''",
               {{"numero", ctrc}, {"filial", filial}})
        .toString();
}

QString OutroPagadorDoAnulado(const Conhecimento &ctrc)
{
    const DataSet &pagador = Pagador(ctrc);
    return Dados->IB_Frelvano
        .value("select P.RAZAOSOCIAL from CTRC A join CLIENTE P on P.COD_CLIENTE = A.COD_PAGADOR "
               "where A.CODIGO = :numero and A.COD_FILIAL = :filial and A.COD_PAGADOR <> :pagador "
               "and P.CNPJ is distinct from :cnpj",
               {{"numero", ctrc.linha.value("ANULAR_COD")},
                {"filial", ctrc.linha.value("COD_FILIAL")},
                {"pagador", pagador.value("COD_CLIENTE")},
                {"cnpj", pagador.value("CNPJ")}})
        .toString();
}

QString AindaCobrado(const DataSet &ctrc)
{
    if (ctrc.isNull("ANULAR_COD")) return {};
    const DataRow um = Dados->IB_Frelvano.row(
        "select first 1 C.CODIGO, C.VALOR_TOTAL, D.COD_DUPLICATA, D.DATA_VENCIMENTO, D.DATA_PAGAMENTO, "
        "iif(S.COD_PAGADOR <> D.COD_CLIENTE, S.CODIGO, null) as DE_OUTRO "
        "from CTRC_ANTERIORES(:numero, :filial) A join CTRC C on C.CODIGO = A.ANTERIOR and C.COD_FILIAL = :filial "
        "join DUPLICATA D on D.COD_DUPLICATA = C.COD_DUPLICATA and D.COD_FILIAL = C.COD_FILIAL_DUPLICATA "
        "left join CTRC S on S.CODIGO = :numero and S.COD_FILIAL = :filial and S.TIPO_CTRC <> 'ANULAÇÃO' "
        "where " + cobraDiferente + " order by A.VEZ",
        {{"numero", ctrc.value("CODIGO")}, {"filial", ctrc.value("COD_FILIAL")}});
    if (um.isEmpty()) return {};
    const QDate paga = um["DATA_PAGAMENTO"].toDate();
    return QStringLiteral("O CTRC %1 (%2) está na duplicata %3, %4")
        .arg(um["CODIGO"].toString(), um["VALOR_TOTAL"].value<Money>().toText(), um["COD_DUPLICATA"].toString(),
             paga.isNull() ? "que vence em " + DataParaTexto(um["DATA_VENCIMENTO"].toDate())
                                 + " e continua a cobrá-lo.\r\nCorrija também a duplicata."
                           : "paga em " + DataParaTexto(paga) + ".\r\n"
                                 + (um["DE_OUTRO"].isNull()
                                        ? "Acerte a diferença com o cliente."
                                        : "O faturamento deixa fora o CTRC " + um["DE_OUTRO"].toString()
                                              + ", que é de outro cliente: se ele o deve, inclua-o numa duplicata."));
}

QString SemSubstituto(const DataRow &desfeito)
{
    const QVariant anulado = desfeito["ANULAR_COD"];
    if (desfeito["TIPO_CTRC"] != "SUBSTITUIÇÃO") return {};
    const QVariant anulacao = Dados->IB_Frelvano.value(
        "select CTRC_ANULADO_POR(CODIGO, COD_FILIAL) from CTRC where CODIGO = :anulado and COD_FILIAL = :filial "
        "and COD_DUPLICATA is null and CTRC_SUBSTITUTO(CODIGO, COD_FILIAL) is null",
        {{"anulado", anulado}, {"filial", desfeito["COD_FILIAL"]}});
    if (anulacao.isNull()) return {};
    return QStringLiteral("O CTRC %1 continua anulado pelo CTRC %2, e o seu frete não é cobrado.\r\nDigite outro "
                          "substituto ou, se o CTRC %1 deve voltar a valer, cancele também o CTRC %2")
        .arg(anulado.toString(), anulacao.toString());
}

void AvisaDoCancelado(const DataSet &ctrc)
{
    AvisaSeJaDeclarado(ctrc.date("DATA_EMISSAO"), ctrc.integer("COD_FILIAL"));
    // An authorised one has kept the bill from being cancelled.
    const QString complemento = ComplementoDe(ctrc.value("CODIGO"), ctrc.value("COD_FILIAL"));
    if (!complemento.isEmpty())
        Message::warning("O CTRC " + complemento + ", que complementa este, não pode mais ser transmitido.\r\n"
                         "Exclua-o, para que não seja cobrado");
    const QString substituto = SubstitutoSemEnvio(ctrc), anulado = "o CTRC " + ctrc.string("ANULAR_COD");
    if (!substituto.isEmpty())
        Message::warning("O CTRC " + substituto + ", que substitui " + anulado + ", não pode ser transmitido sem a "
                         "anulação.\r\nSe " + anulado + " continua a valer, exclua o substituto, para que não seja "
                         "cobrado no lugar dele");
    if (const QString outro = OutroComANotaDoAnulado(ctrc); !outro.isEmpty() && outro != substituto)
        Message::warning("Agora " + anulado + " volta a valer, e a nota dele também está no CTRC " + outro
                         + ".\r\nCancele o que não vale, para que o frete não seja cobrado duas vezes");
    if (const QString aviso = SemSubstituto(ctrc.values()); !aviso.isEmpty()) Message::warning(aviso);
}

std::optional<Objecao> CalculaAnulacao(const Conhecimento &ctrc, ComposicaoFrete &composicao)
{
    const QVariantMap chave{{"numero", ctrc.linha.value("ANULAR_COD")}, {"filial", ctrc.linha.value("COD_FILIAL")}};
    const DataRow anulado = Dados->IB_Frelvano.row(
        "select VALOR_TOTAL, VALOR_OUTROS, VALOR_ISENTO, BASE_CALCULO, ALIQUOTA, VALOR_ICMS, IMPOSTO_VALOR_RESTITUIDO, "
        "IMPOSTO_TEXTO_IMPRESSAO, IMPOSTO_PERGUNTA, IMPOSTO_RESPOSTA, TIPO_CALCULO, COD_TABELA, COD_TABELA_PROMOCAO, "
        "COD_CFOP, COD_IBGE_CIDADE_COLETA, CIDADE_COLETA, UF_COLETA, "
        "COD_IBGE_CIDADE_ENTREGA, CIDADE_ENTREGA, UF_ENTREGA "
        "from CTRC where CODIGO = :numero and COD_FILIAL = :filial",
        chave);
    if (anulado.isEmpty()) return Objecao{"ANULAR_COD", "Informe o número do CTe que esta sendo anulado"};
    for (const auto &[coluna, valor] : anulado.asKeyValueRange()) ctrc.linha.set(coluna, valor);
    if (!ctrc.linha.isNull("COD_CFOP"))
        ctrc.linha.set("COD_CFOP", cfopDaAnulacao(int(ctrc.linha.integer("COD_CFOP"))));
    Query itens(Dados->IB_Frelvano);
    itens
        .select("select COD_ITEM_CTRC, DESCRICAO, VALOR from CTRC_COMPOSICAO "
                "where COD_CTRC = :numero and COD_FILIAL = :filial")
        .parameters(chave)
        .open();
    composicao.clear();
    composicao.copyRows(itens);
    DefinePagador(ctrc);
    return {};
}
