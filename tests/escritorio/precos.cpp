// What a price and its taxes may hang on besides weight, value and route: a promotion, goods with a price of their own,
// their volume, what a supplier has charged. And who insures the goods, if anybody does.
#include "variado.h"

#include "app/DataModulo.h"

namespace {

const QString posto = "90780008000100"; // who sells the diesel

const char *const cadastros[] = {
    // For ten days one table gives way to another on two routes.
    "insert into TABELA (COD_TABELA, COD_FILIAL, ICMS_NA_COMPOSICAO, DESCRICAO) values (2, 1, 'F', 'TABELA DO MÊS')",
    "insert into TABELA_PROMOCAO (COD_TABELA, COD_TABELA_PARA_PROMOCAO, DATA_INICIO, DATA_FIM, INTERVALO_PESO, "
    "INTERVALOR_NF) values (1, 2, cast(:hoje as date) + 2, cast(:hoje as date) + 12, 'F', 'F')",
    "insert into SEGURADORA (CNPJ, RAZAO_SOCIAL, NOME_FANTASIA, ENDERECO_CIDADE, COD_UF, APOLICE, LIMITE_MANIFESTO) "
    "values ('90830013000109', 'SEGURADORA DO PLANALTO S/A', 'PLANALTO', 'CURITIBA', 41, '5588990', 900000)",
    "update CONFIGURACAO set MODELO_ARQUIVO_SEGURADORA = 'Tokio Marine (LAYOUT CITNET TXT)'"};

// A rule copied from another one: of which table and kind of goods, on which routes, and what differs.
const QString copiaDaRegra =
    "insert into TABELA_COMPOSICAO (COD_TABELA_COMPOSICAO, COD_TABELA, COD_ROTA, COD_ITEM_CTRC, PESO, NF, VARIAVEL, "
    "DIVISOR, INICIO, FIM, VALOR, MARGEM_SEGURANCA, FLAG, CALCULA_NO_FINAL, ORDEM, MASCARA, DESCRICAO, "
    "TIPO_MERCADORIA, COD_TIPO_MERCADORIA, FRETE_FINAL, COBRAR_SEMPRE, COBRAR_POR_VOLUME, NAO_IMPRIMIR) "
    "select next value for GEN_TABELA_COMPOSICAO, ";
const QString daPromocao = "2, COD_ROTA, COD_ITEM_CTRC, PESO, NF, VARIAVEL, DIVISOR, INICIO, FIM, VALOR * 0.8, "
                           "MARGEM_SEGURANCA, FLAG, CALCULA_NO_FINAL, ORDEM, MASCARA, DESCRICAO, TIPO_MERCADORIA, "
                           "COD_TIPO_MERCADORIA, FRETE_FINAL, COBRAR_SEMPRE, COBRAR_POR_VOLUME, NAO_IMPRIMIR "
                           "from TABELA_COMPOSICAO where COD_TABELA = 1 and COD_ROTA in (1, 3)";
// Car parts pay a part of their value, shoes so much for each volume.
const QString dasPecas = "COD_TABELA, COD_ROTA, 5, 'F', 'T', 'T', 100, 0, 0, 0.8, 0, null, 'F', 9, '%', 'AUTOPEÇAS', "
                         "'T', 3, 'F', 'F', 'F', 'F' from TABELA_COMPOSICAO where COD_ITEM_CTRC = 2";
const QString dosCalcados = "COD_TABELA, COD_ROTA, 5, 'F', 'F', 'F', null, 0, 0, 2.35, 0, null, 'F', 9, 'R$', "
                            "'CALÇADOS', 'T', 4, 'F', 'F', 'T', 'F' from TABELA_COMPOSICAO where COD_ITEM_CTRC = 2";

} // namespace

void Variado::variaPrecos()
{
    for (const char *cadastro : cadastros) {
        const QString sql = QString::fromUtf8(cadastro);
        Dados->IB_Frelvano.execute(sql, sql.contains(":hoje") ? QVariantMap{{"hoje", Clock::today()}} : QVariantMap());
    }
    for (const QString &regra : {dasPecas, dosCalcados, daPromocao}) Dados->IB_Frelvano.execute(copiaDaRegra + regra);
    Dados->tbConfig.reopen();
}

QVariant Variado::promocaoDe(const QVariant &tabela, int rota)
{
    return consulta("select COD_TABELA_PARA_PROMOCAO from TABELA_PROMOCAO where COD_TABELA = :tabela "
                    "and :hoje between DATA_INICIO and DATA_FIM and :rota in (1, 3)",
                    {{"tabela", tabela}, {"hoje", Clock::today()}, {"rota", rota}});
}

// As the customer reads it in the printed table.
Money Variado::peloPapel(const CargaDoFrete &carga, int tipo, Money outras, int rota, const QVariant &tabela)
{
    const Money peso = carga.cubado.isZero() ? carga.peso : carga.cubado;
    Money valor = carga.valor - outras, total, menor;
    for (const DataRow &preco : Dados->IB_Frelvano.rows(
             "select * from TABELA_COMPOSICAO where COD_TABELA = :tabela and COD_ROTA = :rota "
             "and coalesce(COD_TIPO_MERCADORIA, :tipo) = :tipo order by COD_TIPO_MERCADORIA nulls last",
             {{"tabela", tabela}, {"rota", rota}, {"tipo", tipo}})) {
        const Money cada = preco["VALOR"].value<Money>(), de = Money::fromDouble(preco["INICIO"].toDouble()),
                    ate = Money::fromDouble(preco["FIM"].toDouble());
        const bool porPeso = preco["PESO"] == "T", porValor = preco["NF"] == "T";
        if (preco["FLAG"].toString() == u"M") menor = cada;
        else if (preco["COBRAR_POR_VOLUME"] == "T") {
            total += cada * carga.volumes;
            valor -= cada * carga.volumes; // goods that are charged by themselves count for no other price
        } else if (porValor ? valor <= 0 : porPeso && (peso < de || (!ate.isZero() && peso > ate))) continue;
        else if (preco["VARIAVEL"] != "T") total += cada;
        else
            total += std::max(preco["MARGEM_SEGURANCA"].value<Money>(),
                              Money::proportion(cada, porPeso ? peso : valor, preco["DIVISOR"].toInt(), 2));
        if (preco["TIPO_MERCADORIA"] == "T" && porValor) valor = outras;
    }
    return std::max(total, menor);
}

// Whatever was typed, corrected and added to the cargo before: a new price is that of the table.
void Variado::conferePreco(qint64 ctrc)
{
    const DataRow este = Dados->IB_Frelvano.row(
        "select C.*, N.VALOR, N.PESO, N.VOLUMES, T.TIPO, T.OUTRAS from CTRC C "
        "left join (select COD_CTRC, COD_FILIAL_CTRC, sum(VALOR) as VALOR, sum(PESO) as PESO, sum(VOLUMES) as VOLUMES "
        "from NOTAS_FISCAIS_CTRC group by 1, 2) N on N.COD_CTRC = C.CODIGO and N.COD_FILIAL_CTRC = C.COD_FILIAL "
        "left join (select COD_CTRC, COD_FILIAL, max(COD_TIPO_MERCADORIA) as TIPO, "
        "cast(sum(iif(COD_TIPO_MERCADORIA = 1, VALOR_UNITARIO * QUANTIDADE, 0)) as numeric(15, 4)) as OUTRAS "
        "from CTRC_TIPO_MERCADORIA group by 1, 2) T on T.COD_CTRC = C.CODIGO and T.COD_FILIAL = C.COD_FILIAL "
        "where C.CODIGO = :ctrc and C.COD_FILIAL = :filial",
        {{"ctrc", ctrc}, {"filial", Dados->qrFilial.value("COD_FILIAL")}});
    const auto valor = [&](const char *coluna) { return este[coluna].value<Money>(); };
    if (este["TIPO_CALCULO"].toString() != u"S" || Dados->tbParametro_CTRC.flag("IMBUTIR_ICMS")
        || este["TIPO_CTRC"] == "COMPLEMENTO" || este["TIPO_CTRC"].toString() == u"ANULAÇÃO")
        return;
    const QVariant promocao = este["COD_TABELA_PROMOCAO"];
    const Money impresso = peloPapel({valor("VALOR"), valor("PESO"), valor("PESO_CUBADO"), valor("VOLUMES")},
                                     este["TIPO"].toInt(), este["TIPO"] == 3 ? valor("OUTRAS") : Money(),
                                     este["COD_ROTA"].toInt(), promocao.isNull() ? este["COD_TABELA"] : promocao)
                           + valor("VALOR_OUTROS");
    confere((impresso - valor("VALOR_TOTAL")).rounded(1).isZero(),
            QStringLiteral("CTRC %1 charges %2, and its table says %3")
                .arg(ctrc)
                .arg(valor("VALOR_TOTAL").toText(), impresso.toText()));
}

// What concerns these goods only: nobody insures them, or another carrier has brought them.
Tela::Valores Variado::aParte()
{
    if (umaEm(2)) return {{"CTRC_NAO_SEGURADO", "T"}, {"CTRC_NAO_SEGURADO_MOTIVO", "SEGURO DO CLIENTE"}};
    return {{"edtCnpjRedespacho", parceiro}, {"REDESPACHO_FRETE", um({"A", "P"})}};
}

Escritorio::Compra Variado::novaCompra()
{
    const int deOutroEstado = Dados->qrFilial.integer("COD_FILIAL") == 1 ? 0 : 1000;
    return {.fornecedor = posto,
            .codigo = "P" + QString::number(sorteia(1, 5)),
            .produto = "LUBRIFICANTE",
            .modelo = umaEm(4) ? "65" : "55", // a driver has bought it on the way
            .numero = sorteia(10'000, 99'999),
            .cfop = deOutroEstado + (umaEm(2) ? 1653 : 1556),
            .quantidade = sorteia(1, 200),
            .preco = Money::fromCents(sorteia(1, 9999)),
            .emissao = haPouco(),
            .icms = umaEm(2) ? Money(18) : Money(),
            .ipi = umaEm(3) ? Money(5) : Money()};
}
