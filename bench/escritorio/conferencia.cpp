// What holds whatever happened to the stations and the server.
#include "estacoes.h"

#include "base/money.h"
#include "data/connection.h"
#include "sefaz/sefaz.h"

namespace {

// Each query gives the numbers that break its rule. There is one branch.
constexpr std::pair<const char *, const char *> regras[] = {
    {"a bill has its parties, invoices, goods and printed data", R"(
        select CODIGO from CTRC C where COD_CLIENTE_ORIGEM is null or COD_CLIENTE_DESTINO is null
        or not exists (select * from NOTAS_FISCAIS_CTRC where COD_CTRC = C.CODIGO)
        or not exists (select * from CTRC_TIPO_MERCADORIA where COD_CTRC = C.CODIGO)
        or not exists (select * from CTRC_DADOS_IMPRESSOS where COD_CTRC = C.CODIGO))"},
    {"no line is without its bill", R"(
        select COD_CTRC from (select COD_CTRC from NOTAS_FISCAIS_CTRC union select COD_CTRC from CTRC_COMPOSICAO
            union select COD_CTRC from CTRC_TIPO_MERCADORIA union select COD_CTRC from CTRC_DADOS_IMPRESSOS) L
        where not exists (select * from CTRC where CODIGO = L.COD_CTRC))"},
    {"a bill's total is that of its lines", R"(
        select CODIGO from CTRC C
        where VALOR_TOTAL is distinct from (select sum(VALOR) from CTRC_COMPOSICAO where COD_CTRC = C.CODIGO))"},
    {"a bill prints the value of its invoices", R"(
        select COD_CTRC from CTRC_DADOS_IMPRESSOS I where VALOR_MERCADORIA is distinct from
            (select sum(VALOR) from NOTAS_FISCAIS_CTRC where COD_CTRC = I.COD_CTRC))"},
    {"no bill is beyond the counter", "select CODIGO from CTRC where CODIGO > (select NUMERO from PARAMETROS_CTRC)"},
    {"no NF-e is on two bills",
     "select max(COD_CTRC) from NOTAS_FISCAIS_CTRC group by NOTA_CHAVE_NFE having count(*) > 1"},
    {"a bill is on the one invoice in force that it names", R"(
        select CODIGO from CTRC C where cast(COD_DUPLICATA as varchar(200)) is distinct from
            (select cast(list(COD_DUPLICATA) as varchar(200)) from DUPLICATA_ITENS I
             join DUPLICATA D using (COD_DUPLICATA) where I.COD_CTRC = C.CODIGO and D.CANCELADO = 'F'))"},
    {"no cancelled bill is invoiced", "select CODIGO from CTRC where CANCELADO = 'T' and COD_DUPLICATA is not null"},
    {"an invoice's total is that of its bills", R"(
        select COD_DUPLICATA from DUPLICATA D where CANCELADO = 'F'
        and VALOR is distinct from (select sum(VALOR_TOTAL) from CTRC where COD_DUPLICATA = D.COD_DUPLICATA))"},
    {"a settled invoice was paid in full", R"(
        select COD_DUPLICATA from DUPLICATA where VALOR_PAGO is distinct from VALOR and DATA_PAGAMENTO is not null
        or VALOR_PAGO > 0 and DATA_PAGAMENTO is null)"},
    {"a bill's manifest exists", R"(
        select CODIGO from CTRC C where COD_MANIFESTO is not null
        and not exists (select * from MANIFESTO where COD_MANIFESTO = C.COD_MANIFESTO))"},
    {"a cancelled bill has the authority's protocol",
     "select CODIGO from CTRC where (CANCELADO = 'T') <> (PROTOCOLO_CANCELAMENTO is not null)"}};

QStringList lista(Connection &banco, const QString &sql, const QVariantMap &valores = {})
{
    const QVariant todos = banco.value("select list(N) from (" + sql + ") as T (N)", valores);
    return todos.toString().split(u',', Qt::SkipEmptyParts);
}

QStringList conteudos(const QString &xml, const QString &elemento)
{
    QStringList todos = xml.split(u'<' + elemento + u'>').sliced(1);
    for (QString &um : todos) um.truncate(um.indexOf(u'<'));
    return todos;
}

QString numeroDe(const QString &chave) { return QString::number(chave.mid(25, 9).toInt()); }

QStringList doModelo(const Sefaz &sefaz, const char *modelo)
{
    QStringList chaves = sefaz.autorizados();
    chaves.removeIf([&](const QString &chave) { return chave.mid(20, 2) != modelo; });
    return chaves;
}

QStringList repetidos(const QStringList &todos)
{
    QStringList estes = todos;
    estes.removeIf([&](const QString &um) { return todos.count(um) == 1; });
    estes.removeDuplicates();
    return estes;
}

QStringList canceladosSoNaSefaz(Connection &banco, const Sefaz &sefaz)
{
    QStringList numeros;
    for (const QString &chave : sefaz.cancelados())
        numeros << lista(banco, "select CODIGO from CTRC where CHAVE_ACESSO = :chave and CANCELADO = 'F'",
                         {{"chave", chave}});
    return numeros;
}

QList<Achado> confereCTes(Connection &banco, const Sefaz &sefaz)
{
    QStringList numeros, semLinha, outroTotal;
    for (const QString &chave : doModelo(sefaz, "57")) {
        const QVariantMap ctrc = banco.row("select VALOR_TOTAL from CTRC where CHAVE_ACESSO = :chave "
                                           "and PROTOCOLO_TRANSMISSAO = :protocolo",
                                           {{"chave", chave}, {"protocolo", sefaz.protocolo(chave)}});
        const auto total = Money::fromPlain(conteudos(sefaz.documento(chave), "vTPrest").value(0));
        numeros << numeroDe(chave);
        if (ctrc.isEmpty()) semLinha << numeroDe(chave);
        else if (ctrc["VALOR_TOTAL"].value<Money>() != total) outroTotal << numeroDe(chave);
    }
    QStringList inventados = lista(banco, "select CHAVE_ACESSO from CTRC where PROTOCOLO_TRANSMISSAO > ''");
    inventados.removeIf([&](const QString &chave) { return !sefaz.protocolo(chave).isEmpty(); });
    return {{"a CT-e cancelled there is cancelled here", canceladosSoNaSefaz(banco, sefaz)},
            {"no CT-e's number is authorised twice", repetidos(numeros)},
            {"an authorised CT-e has its bill, with key and protocol", semLinha},
            {"an authorised CT-e has its bill's total", outroTotal},
            {"a bill with a protocol is known to the authority", inventados}};
}

QList<Achado> confereMDFes(Connection &banco, const Sefaz &sefaz)
{
    QStringList numeros, carregados, outraCarga, semLinha;
    for (const QString &chave : doModelo(sefaz, "58")) {
        const QStringList declarados = conteudos(sefaz.documento(chave), "chCTe");
        const QStringList aBordo = lista(banco, "select CHAVE_ACESSO from CTRC where COD_MANIFESTO = :manifesto",
                                         {{"manifesto", numeroDe(chave)}});
        numeros << numeroDe(chave);
        for (const QString &ctrc : declarados) carregados << numeroDe(ctrc);
        if (banco.value("select PROTOCOLO_TRANSMISSAO from MANIFESTO where CHAVE_ACESSO = :chave", {{"chave", chave}})
            != sefaz.protocolo(chave))
            semLinha << numeroDe(chave);
        if (!std::ranges::is_permutation(declarados, aBordo)) outraCarga << numeroDe(chave);
    }
    return {{"no MDF-e's number is authorised twice", repetidos(numeros)},
            {"an authorised MDF-e has its manifest, with key and protocol", semLinha},
            {"no bill is on two MDF-es", repetidos(carregados)},
            {"an authorised MDF-e has its manifest's bills", outraCarga}};
}

} // namespace

QList<Achado> Confere(Connection &banco, const Sefaz &sefaz)
{
    QList<Achado> achados;
    for (const auto &[regra, sql] : regras) achados << Achado{regra, lista(banco, sql)};
    return achados + confereCTes(banco, sefaz) + confereMDFes(banco, sefaz);
}
