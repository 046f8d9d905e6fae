#include "auditor.h"

#include "base/clock.h"
#include "base/money.h"
#include "base/rotinas.h"
#include "data/connection.h"
#include "finance/invoices/faturamento/Faturamento.h"
#include "fiscal/Apuracao.h"
#include "operations/manifests/BuscaCtrcParaManifestar.h"
#include "sefaz/sefaz.h"

#include <QRegularExpression>

#include <span>

namespace {

// Each query gives the numbers that break its rule. A bill without date was begun at the reception of its goods.
using Regra = std::pair<const char *, const char *>;
constexpr Regra doConhecimento[] = {
    {"a bill has its parties, invoices, goods and printed data", R"(
        select CODIGO from CTRC C where DATA_EMISSAO is not null and (COD_CLIENTE_ORIGEM is null
        or COD_CLIENTE_DESTINO is null
        or not exists (select * from NOTAS_FISCAIS_CTRC where COD_CTRC = C.CODIGO and COD_FILIAL_CTRC = C.COD_FILIAL)
        or not exists (select * from CTRC_TIPO_MERCADORIA where COD_CTRC = C.CODIGO and COD_FILIAL = C.COD_FILIAL)
        or not exists
            (select * from CTRC_DADOS_IMPRESSOS where COD_CTRC = C.CODIGO and COD_FILIAL_CTRC = C.COD_FILIAL)))"},
    {"no line is without its bill", R"(
        select COD_CTRC from (select COD_CTRC, COD_FILIAL_CTRC from NOTAS_FISCAIS_CTRC
            union select COD_CTRC, COD_FILIAL from CTRC_COMPOSICAO
            union select COD_CTRC, COD_FILIAL from CTRC_TIPO_MERCADORIA
            union select COD_CTRC, COD_FILIAL_CTRC from CTRC_DADOS_IMPRESSOS) L (COD_CTRC, COD_FILIAL)
        where not exists (select * from CTRC where CODIGO = L.COD_CTRC and COD_FILIAL = L.COD_FILIAL))"},
    {"a bill's total is that of its lines", R"(
        select CODIGO from CTRC C where VALOR_TOTAL is distinct from
            (select sum(VALOR) from CTRC_COMPOSICAO where COD_CTRC = C.CODIGO and COD_FILIAL = C.COD_FILIAL))"},
    {"a bill is in whole cents", R"(
        select CODIGO from CTRC where VALOR_TOTAL <> trunc(VALOR_TOTAL, 2) or BASE_CALCULO <> trunc(BASE_CALCULO, 2)
        or VALOR_ICMS <> trunc(VALOR_ICMS, 2))"},
    {"a bill's tax is its rate of its total, to the cent", R"(
        select CODIGO from CTRC where BASE_CALCULO not in (0, VALOR_TOTAL)
        or abs(VALOR_ICMS - BASE_CALCULO * ALIQUOTA / 100) > 0.01)"},
    {"a bill that is to be charged says who pays", R"(
        select CODIGO from CTRC where DATA_EMISSAO is not null and coalesce(COD_PAGADOR, '') not in (COD_CLIENTE_ORIGEM,
            COD_CLIENTE_DESTINO, coalesce(COD_CONSIGNATARIO, '-'), coalesce(COD_CLIENTE_REDESPACHO, '-')))"},
    {"a bill prints value, weight and volumes of its invoices", R"(
        select I.COD_CTRC from CTRC_DADOS_IMPRESSOS I left join NOTAS_FISCAIS_CTRC N
            on N.COD_CTRC = I.COD_CTRC and N.COD_FILIAL_CTRC = I.COD_FILIAL_CTRC
        group by I.COD_CTRC, I.COD_FILIAL_CTRC, I.VALOR_MERCADORIA, I.PESO, I.QUANTIDADE
        having I.VALOR_MERCADORIA is distinct from sum(N.VALOR) or I.PESO is distinct from sum(N.PESO)
            or I.QUANTIDADE is distinct from sum(N.VOLUMES))"},
    {"no bill is beyond the counter", "select CODIGO from CTRC where CODIGO > (select NUMERO from PARAMETROS_CTRC)"},
    {"an annulment takes back what its bill has charged", R"(
        select C.CODIGO from CTRC C join CTRC A on A.CODIGO = C.ANULAR_COD and A.COD_FILIAL = C.COD_FILIAL
        join CLIENTE P on P.COD_CLIENTE = C.COD_PAGADOR join CLIENTE Q on Q.COD_CLIENTE = A.COD_PAGADOR
        where C.TIPO_CTRC = 'ANULAÇÃO' and C.DATA_EMISSAO is not null
        and (C.VALOR_TOTAL <> A.VALOR_TOTAL or C.VALOR_ICMS <> A.VALOR_ICMS or P.CNPJ <> Q.CNPJ))"},
    {"no NF-e is on two bills in force, unless one completes or replaces the other or takes the goods home", R"(
        select max(COD_CTRC) from NOTAS_FISCAIS_CTRC N
        join CTRC C on C.CODIGO = COD_CTRC and C.COD_FILIAL = COD_FILIAL_CTRC
        where TIPO_CTRC in ('NORMAL', 'SUBSTITUIÇÃO') and CTRC_COBRAVEL(C.CODIGO, C.COD_FILIAL)
        and NOTA_CHAVE_NFE is not null
        group by NOTA_CHAVE_NFE, COD_CLIENTE_ORIGEM having count(*) > 1)"},
    // One that was cancelled unheard, and invoiced since, leaves its invoice first.
    {"a cancelled bill has the authority's protocol",
     "select CODIGO from CTRC where (CANCELADO = 'T') <> (PROTOCOLO_CANCELAMENTO is not null) "
     "and COD_DUPLICATA is null"},
    {"a bill's manifest exists", R"(
        select CODIGO from CTRC C where COD_MANIFESTO is not null and not exists (select * from MANIFESTO
            where COD_MANIFESTO = C.COD_MANIFESTO and COD_FILIAL_CADASTRO = C.COD_FILIAL_MANIFESTO))"},
    {"a bill is delivered by the confirmation that has it", R"(
        select C.CODIGO from CTRC C left join ENTREGAS_ENTREGUES_ITENS I on I.COD_CTRC = C.CODIGO
            and I.COD_FILIAL_CTRC = C.COD_FILIAL
        where C.COD_ENTREGAS_ENTREGUES is distinct from I.COD_ENTREGA_ENTREGUES
        or C.COD_FILIAL_ENTREGAS_ENTREGUES is distinct from I.COD_FILIAL_ENTREGA_ENTREGUES
        or (C.DATA_ENTREGA is null) <> (I.COD_CTRC is null))"},
    {"what has no goods isn't delivered",
     "select CODIGO from CTRC where DATA_ENTREGA is not null and TIPO_CTRC in ('COMPLEMENTO', 'ANULAÇÃO')"},
};
constexpr Regra daFatura[] = {
    {"a bill is on the one invoice in force that it names", R"(
        select CODIGO from CTRC C where cast(COD_DUPLICATA as varchar(200)) is distinct from
            (select cast(list(I.COD_DUPLICATA) as varchar(200)) from DUPLICATA_ITENS I
             join DUPLICATA D on D.COD_DUPLICATA = I.COD_DUPLICATA and D.COD_FILIAL = I.COD_FILIAL_DUPLICATA
             where I.COD_CTRC = C.CODIGO and I.COD_FILIAL_CTRC = C.COD_FILIAL and D.CANCELADO = 'F'))"},
    {"no cancelled bill and no annulment is invoiced",
     "select CODIGO from CTRC where COD_DUPLICATA is not null and (CANCELADO = 'T' or TIPO_CTRC = 'ANULAÇÃO')"},
    {"a bill is invoiced to him who pays it", R"(
        select C.CODIGO from CTRC C join DUPLICATA D on D.COD_DUPLICATA = C.COD_DUPLICATA
            and D.COD_FILIAL = C.COD_FILIAL_DUPLICATA where D.COD_CLIENTE <> C.COD_PAGADOR)"},
    {"no shipment is charged twice", R"(
        select C.CODIGO from CTRC C where C.COD_DUPLICATA is not null and exists
            (select * from CTRC S where S.CODIGO = C.ANULAR_COD and S.COD_FILIAL = C.COD_FILIAL
             and S.COD_DUPLICATA is not null))"},
    {"an open invoice goes where its customer was billed, and names where he received", R"(
        select D.COD_DUPLICATA from DUPLICATA D join CLIENTE C on C.COD_CLIENTE = D.COD_CLIENTE
        where D.CANCELADO = 'F' and D.DATA_PAGAMENTO is null
        and (D.CNPJ is distinct from C.CNPJ
            or coalesce(C.ALTERACAO_END_COBRANCA, date '2000-01-01') < D.DATA_EMISSAO
                and (D.CIDADE_COBRANCA is distinct from C.ENDERECO_COBRANCA_CIDADE
                    or D.CEP_COBRANCA is distinct from C.ENDERECO_COBRANCA_CEP)
            or coalesce(C.ALTERACAO_END_TRANSPORTE, date '2000-01-01') < D.DATA_EMISSAO
                and (D.CIDADE is distinct from C.ENDERECO_ENTREGA_CIDADE
                    or D.CEP is distinct from C.ENDERECO_ENTREGA_CEP)))"},
    {"an invoice's total and discount are those of its bills", R"(
        select D.COD_DUPLICATA from DUPLICATA D left join CTRC C on C.COD_DUPLICATA = D.COD_DUPLICATA
            and C.COD_FILIAL_DUPLICATA = D.COD_FILIAL where D.CANCELADO = 'F'
        and coalesce(D.OBS, '') not similar to '(MINUTAS|RESTO)%'
        group by D.COD_DUPLICATA, D.COD_FILIAL, D.VALOR, D.DESCONTO, D.DATA_PAGAMENTO
        having D.VALOR is distinct from coalesce(sum(C.VALOR_TOTAL), 0)
            or D.DATA_PAGAMENTO is null and coalesce(D.DESCONTO, 0) <> coalesce(sum(C.DESCONTO_PARA_DUPLICATA), 0))"},
    {"a settled invoice was paid in full, unless a transfer fell short", R"(
        select COD_DUPLICATA from (select D.*, VALOR - coalesce(DESCONTO, 0) + coalesce(MULTA, 0) + coalesce(JUROS, 0)
                                              + coalesce(OUTROS_ACESCIMOS, 0) as DEVIDO from DUPLICATA D)
        where DATA_PAGAMENTO is not null and VALOR_PAGO is distinct from DEVIDO
            and (COD_FORMA_PAGAMENTO is distinct from 4 or VALOR_PAGO > DEVIDO)
        or VALOR_PAGO > 0 and DATA_PAGAMENTO is null)"},
    {"a seller gets his commission on each paid invoice of his customers, less the tax of its bills", R"(
        select D.COD_DUPLICATA from DUPLICATA D
        left join PROC_COMISSAO_VENDEDOR(D.CPF_VENDEDOR, D.DATA_PAGAMENTO, D.DATA_PAGAMENTO) P
            on P.COD_DUPLICATA = D.COD_DUPLICATA
        where D.CANCELADO = 'F' and D.DATA_PAGAMENTO is not null and D.CPF_VENDEDOR > ''
        and P.VALOR_CALCULAR is distinct from maxvalue(0, D.VALOR_PAGO -
            coalesce((select sum(VALOR_ICMS) from CTRC where COD_DUPLICATA = D.COD_DUPLICATA
                      and COD_FILIAL_DUPLICATA = D.COD_FILIAL), 0)))"}, // all its bills may have been taken off
    {"a slip's bar code has the invoice's amount and due date", R"(
        select COD_DUPLICATA from DUPLICATA
        where CANCELADO = 'F' and DATA_PAGAMENTO is null and char_length(COD_BARRA) = 44 and VALOR > 0
        and substring(COD_BARRA from 6 for 14) <> lpad(1000 + datediff(day, date '2025-02-22', DATA_VENCIMENTO), 4, '0')
            || lpad(cast((VALOR - coalesce(DESCONTO, 0) + coalesce(OUTROS_ACESCIMOS, 0)) * 100 as bigint), 10, '0'))"},
    {"no two invoices have one number at the bank", R"(
        select max(COD_DUPLICATA) from DUPLICATA where NOSSO_NUMERO > ''
        group by COD_CONVENIO_COBRANCA, NOSSO_NUMERO having count(*) > 1)"},
    {"no two invoices have one number",
     "select COD_DUPLICATA from DUPLICATA group by COD_DUPLICATA having count(*) > 1"}, // nor in two branches
    {"an invoice is in one custody at a time", R"(
        select COD_DUPLICATA from DUPLICATA_MOVIMENTACAO_ITEM where BLOQUEADO = 'T' and TIPO = 'D'
        group by COD_DUPLICATA, COD_FILIAL_DUPLICATA having count(*) > 1)"},
};
constexpr Regra doCaixa[] = {
    // what the carrier pays, and keeps
    {"a supplier's invoice adds up", R"(
        select NUMERO_NOTA from NF_ENTRADA where VALOR_TOTAL_NF <> coalesce(VALOR_TOTAL_PRODUTOS, 0)
            + coalesce(VALOR_OUTRAS_DESPESAS, 0) + coalesce(VALOR_IPI, 0) + coalesce(ICMS_SUBSTITUICAO, 0)
            - coalesce(VALOR_DESCONTO, 0))"},
    {"a supplier's invoice has the total of its items", R"(
        select NUMERO_NOTA from NF_ENTRADA N where VALOR_TOTAL_PRODUTOS is distinct from
            (select sum(VALOR_TOTAL) from ITENS_NF_ENTRADA
             where FORNECEDOR = N.FORNECEDOR and NUMERO_NOTA = N.NUMERO_NOTA and SERIE_NOTA = N.SERIE))"},
    {"a product's stock is what came in less what went out", R"(
        select COD_PRODUTO from PRODUTO_ESTOQUE P where coalesce(ESTOQUE_ATUAL, 0) <>
            coalesce((select sum(QUANTIDADE) from ITEM_ESTOQUE_ENTRADA where COD_PRODUTO = P.COD_PRODUTO), 0)
            - coalesce((select sum(QUANTIDADE) from ITEM_ESTOQUE_SAIDA where COD_PRODUTO = P.COD_PRODUTO), 0))"},
    {"a dispatch note's total is that of its lines", R"(
        select COD_MINUTA_DESPACHO from MINUTAS_DESPACHO M where VALOR_TOTAL is distinct from
            (select coalesce(sum(VALOR), 0) from MINUTA_DESP_COMPOSICAO
             where COD_MINUTA_DESPACHO = M.COD_MINUTA_DESPACHO and COD_FILIAL = M.COD_FILIAL))"},
    {"a driver gets what his receipt leaves of the freight", R"(
        select COD_RPA from RPA R where abs(TOTAL_FRETE - SES_SENAT - INSS - IRPF - VALOR_RECEBER - coalesce(
            (select sum(iif(DEBITO_CREDITO = 'D', VALOR, -VALOR)) from RPA_ITENS
             where COD_RPA = R.COD_RPA and COD_FILIAL_RPA = R.COD_FILIAL), 0)) > 0.02)"}, // each is rounded
    {"a driver's receipt withholds what the year's tables say", R"(
        select COD_RPA from (select R.*, maxvalue(0, BASE - 2428.8) * 0.075 + maxvalue(0, BASE - 2826.65) * 0.075
                + maxvalue(0, BASE - 3751.05) * 0.075 + maxvalue(0, BASE - 4664.68) * 0.05 as IMPOSTO
            from (select RPA.*, TOTAL_FRETE * 0.1 - RPA.INSS
                      - 189.59 * coalesce(DEPENDENTES, P.NUM_DEPENDETES, 0) as BASE
                  from RPA left join PROPRIETARIO_VEICULO P on P.CPF = CPF_PROPRIETARIO) R)
        where abs(SES_SENAT - TOTAL_FRETE * 0.005) > 0.01 or abs(INSS - minvalue(932.31, TOTAL_FRETE * 0.022)) > 0.01
            or abs(IRPF - iif(IMPOSTO > 10, IMPOSTO, 0)) > 0.03)"}, // the official deductions are in cents
    {"a payable was paid in full or not at all", R"(
        select CODIGO from CONTAS_FINANCEIRO where coalesce(VALOR_PAGAMENTO, 0) <> iif(DATA_REALIZADO is null, 0,
            VALOR_A_PAGAR + VALOR_MULTA + VALOR_JUROS + VALOR_OUTRAS_DESPESAS - VALOR_DESCONTO))"},
    {"a cheque is known once", R"(
        select max(COD_CHEQUE) from CADASTRO_CHEQUE where CONTA > '' group by NUMERO, AGENCIA, CONTA
        having count(*) > 1)"},
    {"a transfer has both its sides", R"(
        select max(COD_CAIXA_AJUSTE) from CAIXA_AJUSTE where COD_PLANO_CONTA is null
        group by DATA_MOVIMENTO, VALOR_MOVIMENTO having sum(iif(ENTRADA_SAIDA = 'E', 1, -1)) <> 0)"},
};

QStringList lista(Connection &banco, const QString &sql, const QVariantMap &valores = {})
{
    const QVariant todos = banco.value("select list(N) from (" + sql + ") as T (N)", valores);
    return todos.toString().split(u',', Qt::SkipEmptyParts);
}

QList<Achado> pergunta(Connection &banco, std::span<const Regra> regras)
{
    QList<Achado> achados;
    for (const auto &[regra, sql] : regras) achados << Achado{regra, lista(banco, sql)};
    return achados;
}

// What stands in each of these elements, which have no attributes.
QStringList conteudos(const QString &xml, const QString &elemento)
{
    QStringList todos = xml.split(u'<' + elemento + u'>').sliced(1);
    for (QString &um : todos) um.truncate(um.indexOf("</" + elemento + u'>'));
    return todos;
}

Money valor(const QString &xml, const char *elemento)
{
    return Money::fromPlain(conteudos(xml, elemento).value(0)).value_or(Money());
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

QString emOrdem(QStringList todos)
{
    todos.sort();
    return todos.join(u',');
}

QStringList canceladosSoNaSefaz(Connection &banco, const Sefaz &sefaz)
{
    QStringList numeros;
    for (const QString &chave : sefaz.cancelados())
        numeros << lista(banco,
                         "select CODIGO from CTRC where CHAVE_ACESSO = :chave and CANCELADO = 'F' "
                         "and PROTOCOLO_CANCELAMENTO is null",
                         {{"chave", chave}});
    return numeros;
}

// Whose document stands in this party's group. Somebody abroad has none but zeros.
QString documentoDe(const QString &xml, const char *parte)
{
    const QString dele = conteudos(xml, parte).value(0);
    return conteudos(dele, "CNPJ").value(0, conteudos(dele, "CPF").value(0));
}

// Who the CT-e says pays: the document of the party that `toma` names.
QString tomador(const QString &xml)
{
    static const char *partes[] = {"rem", "exped", "receb", "dest"};
    return documentoDe(xml, partes[conteudos(xml, "toma").value(0).toInt() & 3]);
}

// What a bill and its CT-e say alike: each row reads one thing from both, if the CT-e has it. Only what carries goods
// tells of them.
struct Igualdade
{
    const char *regra, *coluna;
    std::function<QVariant(const QString &xml)> noCTe;
    bool mudaPorCarta = false; // a correction letter tells what differs, sent or waiting
};
const Igualdade igualdades[] = {
    {"its number", "CODIGO", [](auto &xml) { return conteudos(xml, "nCT").value(0).toInt(); }},
    {"its day", "DATA_EMISSAO",
     [](auto &xml) { return QDate::fromString(conteudos(xml, "dhEmi").value(0).left(10), Qt::ISODate); }},
    {"its CFOP", "COD_CFOP", [](auto &xml) { return conteudos(xml, "CFOP").value(0).toInt(); }, true},
    {"its total", "VALOR_TOTAL", [](auto &xml) { return QVariant::fromValue(valor(xml, "vTPrest")); }},
    {"its base", "BASE_CALCULO",
     [](auto &xml) { return QVariant::fromValue(valor(xml, "vBC") + valor(xml, "vBCOutraUF")); }},
    {"its tax", "VALOR_ICMS",
     [](auto &xml) { return QVariant::fromValue(valor(xml, "vICMS") + valor(xml, "vICMSOutraUF")); }},
    {"its issuer", "EMITENTE", [](auto &xml) { return documentoDe(xml, "emit"); }},
    {"its sender", "REMETENTE", [](auto &xml) { return documentoDe(xml, "rem"); }},
    {"its recipient", "DESTINATARIO", [](auto &xml) { return documentoDe(xml, "dest"); }},
    {"its beginning", "COD_IBGE_CIDADE_COLETA", [](auto &xml) { return conteudos(xml, "cMunIni").value(0); }, true},
    {"its end", "COD_IBGE_CIDADE_ENTREGA", [](auto &xml) { return conteudos(xml, "cMunFim").value(0); }, true},
    {"its recipient's number in the street", "RUA",
     [](auto &xml) { return conteudos(conteudos(xml, "enderDest").value(0), "nro").value(0); }, true},
    {"its payer", "PAGADOR", [](auto &xml) { return tomador(xml); }},
    {"its goods' value", "CARGA",
     [](auto &xml) { return xml.contains("vCarga") ? QVariant::fromValue(valor(xml, "vCarga")) : QVariant(); }, true},
    {"its NF-es", "NOTAS",
     [](auto &xml) { return xml.contains("infNFe") ? emOrdem(conteudos(xml, "chave")) : QVariant(); }},
    {"the sum of its lines", "VALOR_TOTAL", [](auto &xml) {
         Money soma;
         for (const QString &linha : conteudos(xml, "vComp")) soma += *Money::fromPlain(linha);
         return QVariant::fromValue(soma);
     }}};

QList<Achado> auditaCTes(Connection &banco, const Sefaz &sefaz)
{
    QStringList numeros, semLinha;
    QList<Achado> achados;
    for (const Igualdade &igualdade : igualdades)
        achados << Achado{QStringLiteral("an authorised CT-e has %1 from its bill").arg(igualdade.regra)};
    for (const QString &chave : doModelo(sefaz, "57")) {
        const auto documento = [](const char *cliente, const char *como) {
            return QStringLiteral("(select iif(TIPO_CADASTRO = 'E', '00000000000000', CNPJ) from CLIENTE "
                                  "where COD_CLIENTE = C.%1) as %2, ")
                .arg(cliente, como);
        };
        DataRow ctrc = banco.row("select C.*, " + documento("COD_PAGADOR", "PAGADOR")
                                     + documento("COD_CLIENTE_ORIGEM", "REMETENTE")
                                     + documento("COD_CLIENTE_DESTINO", "DESTINATARIO")
                                     + "(select CNPJ from FILIAL where COD_FILIAL = C.COD_FILIAL) as EMITENTE, "
                                       "(select DESTINATARIO_END_NUMERO from CTRC_DADOS_IMPRESSOS "
                                       "where COD_CTRC = C.CODIGO and COD_FILIAL_CTRC = C.COD_FILIAL) as RUA, "
                                       "(select count(*) from CARTA_CORRECAO "
                                       "where COD_TABELA_CORRIGIDA = C.CODIGO "
                                       "and COD_FILIAL_TABELA_CORIGIDA = C.COD_FILIAL) as CARTAS, "
                                       "N.CARGA, N.NOTAS "
                                       "from CTRC C "
                                       "left join (select COD_CTRC, COD_FILIAL_CTRC, sum(VALOR) as CARGA, "
                                       "list(NOTA_CHAVE_NFE) as NOTAS from NOTAS_FISCAIS_CTRC group by 1, 2) N "
                                       "on N.COD_CTRC = C.CODIGO and N.COD_FILIAL_CTRC = C.COD_FILIAL "
                                       "where C.CHAVE_ACESSO = :chave and C.PROTOCOLO_TRANSMISSAO = :protocolo",
                                 {{"chave", chave}, {"protocolo", sefaz.protocolo(chave)}});
        numeros << chave.left(34); // one in each branch and series
        if (ctrc.isEmpty()) {
            semLinha << numeroDe(chave);
            continue;
        }
        ctrc.insert("NOTAS", emOrdem(ctrc["NOTAS"].toString().split(u',')));
        const QString xml = sefaz.documento(chave);
        for (qsizetype i = 0; i < achados.size(); ++i)
            if (const QVariant daqui = ctrc[igualdades[i].coluna], dela = igualdades[i].noCTe(xml);
                dela.isValid() && daqui != dela && !(igualdades[i].mudaPorCarta && ctrc["CARTAS"].toInt() > 0))
                achados[i].casos
                    << QStringLiteral("%1 (%2, %3)").arg(numeroDe(chave), daqui.toString(), dela.toString());
    }
    QStringList inventados = lista(banco, "select CHAVE_ACESSO from CTRC where PROTOCOLO_TRANSMISSAO > ''");
    inventados.removeIf([&](const QString &chave) { return !sefaz.protocolo(chave).isEmpty(); });
    return achados
           + QList<Achado>{{"a CT-e cancelled there is cancelled here", canceladosSoNaSefaz(banco, sefaz)},
                           {"no CT-e's number is authorised twice", repetidos(numeros)},
                           {"an authorised CT-e has its bill, with key and protocol", semLinha},
                           {"a bill with a protocol is known to the authority", inventados}};
}

// Whether an MDF-e names the owner of this vehicle, and none for the carrier's own.
bool nomeiaODono(Connection &banco, const QString &mdfe, const char *veiculo)
{
    const QString dele = conteudos(mdfe, veiculo).value(0);
    return dele.isEmpty()
           || documentoDe(dele, "prop")
                  == banco
                         .value("select CPF_PROPRIETARIO from VEICULO where PLACA = :placa",
                                {{"placa", conteudos(dele, "placa").value(0)}})
                         .toString();
}

QList<Achado> auditaMDFes(Connection &banco, const Sefaz &sefaz)
{
    QStringList numeros, semLinha, outroValor, outroDono;
    for (const QString &chave : doModelo(sefaz, "58")) {
        const QStringList declarados = conteudos(sefaz.documento(chave), "chCTe");
        const DataRow manifesto = banco.row("select * from MANIFESTO where CHAVE_ACESSO = :chave", {{"chave", chave}});
        numeros << chave.left(34);
        Money carga;
        for (const QString &cte : declarados) carga += valor(sefaz.documento(cte), "vCarga");
        if (carga != valor(sefaz.documento(chave), "vCarga")) outroValor << numeroDe(chave);
        if (manifesto["PROTOCOLO_TRANSMISSAO"] != sefaz.protocolo(chave)) semLinha << numeroDe(chave);
        for (const char *veiculo : {"veicTracao", "veicReboque"})
            if (!nomeiaODono(banco, sefaz.documento(chave), veiculo)) outroDono << numeroDe(chave);
    }
    return {{"no MDF-e's number is authorised twice", repetidos(numeros)},
            {"an authorised MDF-e has its manifest, with key and protocol", semLinha},
            {"an MDF-e names the owners of its vehicles", outroDono},
            {"an MDF-e's goods are those of its CT-es", outroValor}};
}

// The CT-es that are neither cancelled nor annulled nor replaced, each with those whose place it took, latest first.
QList<QStringList> fretesQueValem(const Sefaz &sefaz)
{
    QStringList semEfeito = sefaz.cancelados();
    QMap<QString, QString> antes;
    const QStringList todos = doModelo(sefaz, "57");
    for (const QString &chave : todos) {
        if (semEfeito.contains(chave)) continue;
        const QString xml = sefaz.documento(chave);
        if (const QString anulacao = conteudos(xml, "infCteAnu").value(0); !anulacao.isEmpty())
            semEfeito << chave << conteudos(anulacao, "chCte").value(0);
        if (const QString substituicao = conteudos(xml, "infCteSub").value(0); !substituicao.isEmpty())
            semEfeito << (antes[chave] = conteudos(substituicao, "chCte").value(0));
    }
    QList<QStringList> fretes;
    for (const QString &chave : todos) {
        if (semEfeito.contains(chave)) continue;
        QStringList frete{chave};
        while (antes.contains(frete.last())) frete << antes[frete.last()];
        fretes << frete;
    }
    return fretes;
}

// The lines of a file that begin so, each cut into its fields.
QList<QStringList> registros(const QString &sped, const QString &tipo)
{
    QList<QStringList> todos;
    for (const QString &linha : sped.split(u'\n'))
        if (linha.startsWith(u'|' + tipo + u'|')) todos << linha.split(u'|');
    return todos;
}

Money campo(const QStringList &registro, int numero)
{
    return Money::fromText(registro.value(numero)).value_or(Money());
}

const QString doMes = " from CTRC where COD_FILIAL = :filial and DATA_EMISSAO between :inicio and :fim ";

// Each CT-e in both files.
QList<Achado> auditaArquivos(Connection &banco, const DeclaracaoDoMes &mes, const QVariantMap &periodo)
{
    QMap<QString, QStringList> d100; // by key
    for (const QStringList &registro : registros(mes.sped, "D100")) d100[registro.value(10)] = registro;
    QMap<int, QString> registro70; // by number
    for (const QString &linha : mes.sintegra.split(u'\n'))
        if (linha.startsWith("70")) registro70[linha.mid(45, 6).toInt()] = linha;

    QMap<QString, QStringList> r0150; // by customer
    for (const QStringList &registro : registros(mes.sped, "0150")) r0150[registro.value(2)] = registro;

    QStringList faltam, semCliente, outroParticipante, outroLugar, outroValor, outroImposto, outroNoSintegra;
    for (const DataRow &ctrc :
         banco.rows("select CTRC.*, P.CNPJ, P.TIPO_CADASTRO, P.ENDERECO_ENTREGA_CIDADE_IBGE as CIDADE_DELE, "
                    "P.ENDERECO_ENTREGA_UF as UF_DELE from CTRC left join CLIENTE P on P.COD_CLIENTE = COD_PAGADOR "
                    "where CTRC.COD_FILIAL = :filial and DATA_EMISSAO between :inicio and :fim and CHAVE_ACESSO > ''",
                    periodo)) {
        const QString numero = ctrc["CODIGO"].toString(), linha70 = registro70.value(numero.toInt());
        const QStringList registro = d100.value(ctrc["CHAVE_ACESSO"].toString());
        const Money total = ctrc["VALOR_TOTAL"].value<Money>(), icms = ctrc["VALOR_ICMS"].value<Money>();
        if (registro.isEmpty()) faltam << numero;
        const bool doExterior = ctrc["TIPO_CADASTRO"] == "E"; // he has no document
        if (!doExterior
            && !mes.clientesParaOContador.contains(FormataCpfCnpj(ctrc["COD_PAGADOR"].toString().chopped(2))))
            semCliente << numero;
        if (registro.isEmpty() || ctrc["CANCELADO"].toString() == u"T") continue;
        if (registro.value(4) != ctrc["COD_PAGADOR"].toString()) outroParticipante << numero;
        if (registro.value(24) != ctrc["COD_IBGE_CIDADE_COLETA"].toString()
            || registro.value(25) != ctrc["COD_IBGE_CIDADE_ENTREGA"].toString()
            || r0150[registro.value(4)].value(8) != ctrc["CIDADE_DELE"].toString())
            outroLugar << numero;
        if (campo(registro, 15) != total) outroValor << numero;
        if (campo(registro, 20) != icms) outroImposto << numero;
        if (linha70.mid(55, 13).toLongLong() != total.cents() || linha70.mid(82, 14).toLongLong() != icms.cents()
            || (!doExterior
                && (linha70.mid(2, 14).toLongLong() != ctrc["CNPJ"].toLongLong()
                    || linha70.mid(38, 2) != ctrc["UF_DELE"].toString())))
            outroNoSintegra << numero;
    }
    return {{"the tax file has each CT-e", faltam},
            {"the accountant's file has who pays", semCliente},
            {"the tax file names the payer", outroParticipante},
            {"the tax file has the CT-e's two ends, and its payer's town", outroLugar},
            {"the tax file has the CT-e's total", outroValor},
            {"the tax file has the CT-e's tax", outroImposto},
            {"the Sintegra file has the CT-e's payer, total and tax", outroNoSintegra}};
}

// What the books add up.
QList<Achado> auditaSomas(Connection &banco, const DeclaracaoDoMes &mes, const QVariantMap &periodo)
{
    const auto somas = [&](const QString &total) {
        QStringList colunas;
        for (const QVariant &valor : banco.row("select sum(" + total
                                                   + ") as A, sum(BASE_CALCULO) as B, "
                                                     "sum(VALOR_ICMS) as C, sum(VALOR_ISENTO) as D"
                                                   + doMes + "and CANCELADO = 'F'",
                                               periodo))
            colunas << valor.value<Money>().toText();
        return colunas;
    };
    const QString impressa = somas("VALOR_TOTAL").join(u' '), icms = somas("VALOR_TOTAL").value(2),
                  apurada = somas("VALOR_TOTAL * iif(TIPO_CTRC = 'ANULAÇÃO', -1, 1)").join(u' '); // less annulments
    Money debitos;
    for (const QStringList &d100 : registros(mes.sped, "D100"))
        if (d100.value(2) == u"1") debitos += campo(d100, 20);
    const Money apurados = campo(registros(mes.sped, "E110").value(0), 2);
    QMap<QString, QList<Money>> porCfop; // total and tax
    for (const char *tipo : {"C190", "D190"})
        for (const QStringList &soma : registros(mes.sped, tipo)) {
            QList<Money> &deste = porCfop[soma.value(3)];
            deste.resize(2);
            const Money valor = campo(soma, 5);
            deste[0] += soma.value(3).endsWith("06") ? -valor : valor; // less annulments
            deste[1] += campo(soma, 7);
        }
    for (const DataRow &anulado : banco.rows( // that of a transport which began in another state has the same CFOP
             "select COD_CFOP, sum(VALOR_TOTAL) as VALOR" + doMes
                 + "and CANCELADO = 'F' and TIPO_CTRC = 'ANULAÇÃO' and mod(COD_CFOP, 100) <> 6 group by 1",
             periodo))
        if (QList<Money> &deste = porCfop[anulado["COD_CFOP"].toString()]; !deste.isEmpty())
            deste[0] -= anulado["VALOR"].value<Money>() * 2;
    for (const DataRow &compra : banco.rows( // only its seller declares that
             "select CFOP_ENTRADA, sum(VALOR_TOTAL_NF) as VALOR from NF_ENTRADA where MODELO = '65' "
             "and COD_FILIAL = :filial and DATA_ENTRADA between :inicio and :fim group by 1",
             periodo)) {
        QList<Money> &deste = porCfop[compra["CFOP_ENTRADA"].toString()];
        deste.resize(2);
        deste[0] += compra["VALOR"].value<Money>();
    }
    QStringList outroCfop;
    for (const auto &[cfop, deste] : porCfop.asKeyValueRange()) {
        const QString linha = cfop.left(1) + u'.' + cfop.mid(1) + u' ' + deste[0].toText() + u' ';
        const QString depois = mes.livroDeApuracao.section(linha, 1, 1).section(u' ', 1, 1); // behind the base
        if (depois.isEmpty() || (!deste[1].isZero() && depois != deste[1].toText())) outroCfop << linha;
    }
    const auto quando = [](bool erra, const QString &caso) { return erra ? QStringList(caso) : QStringList(); };
    return {{"the assessment book has each CFOP as the tax file", outroCfop},
            {"the tax file assesses the tax of its documents",
             quando(apurados != debitos || apurados.toText() != icms, icms)},
            {"the book of exits adds up the bills", quando(!mes.livroDeSaidas.contains(impressa), impressa)},
            {"the assessment book adds up the bills", quando(!mes.livroDeApuracao.contains(apurada), apurada)}};
}

// What the authority's validator adds up and looks for before it takes the file.
QList<Achado> auditaForma(const QString &sped)
{
    const auto cadastrados = [&sped](const char *tipo) {
        QSet<QString> codigos;
        for (const QStringList &cadastro : registros(sped, tipo)) codigos << cadastro.value(2);
        return codigos;
    };
    const QSet<QString> participantes = cadastrados("0150"), itens = cadastrados("0200"),
                        unidades = cadastrados("0190");
    QStringList outraSoma, semCadastro;
    QMap<QString, Money> resta; // of each document, in what follows it
    QString documento;
    for (const QString &linha : sped.split(u'\n')) {
        const QStringList registro = linha.split(u'|');
        const QString tipo = registro.value(1);
        const bool nota = tipo == u"C100", frete = tipo == u"D100";
        if (nota || frete) {
            documento = linha;
            resta[documento] += campo(registro, nota ? 12 : 15);
            resta[documento + "ICMS"] += campo(registro, nota ? 22 : 20);
            resta[documento + "itens"] += nota ? campo(registro, 16) : Money();
            const QString quem = registro.value(4);
            if (!quem.isEmpty() && !participantes.contains(quem)) semCadastro << linha;
        } else if (tipo == u"C190" || tipo == u"D190") {
            resta[documento] -= campo(registro, 5);
            resta[documento + "ICMS"] -= campo(registro, 7);
        } else if (tipo == u"C170") {
            resta[documento + "itens"] -= campo(registro, 7);
            if (!itens.contains(registro.value(3)) || !unidades.contains(registro.value(6))) semCadastro << linha;
        }
    }
    for (const auto &[qual, quanto] : resta.asKeyValueRange())
        if (!quanto.isZero()) outraSoma << qual;

    const QStringList e110 = registros(sped, "E110").value(0);
    Money devedor = campo(e110, 14) - campo(e110, 13), ajustes[2], recolher;
    for (int numero = 2; numero <= 10; ++numero) devedor += numero <= 5 ? campo(e110, numero) : -campo(e110, numero);
    for (const QStringList &e111 : registros(sped, "E111")) ajustes[e111.value(2).mid(3, 1) == u"2"] += campo(e111, 4);
    for (const QStringList &e116 : registros(sped, "E116")) recolher += campo(e116, 3);
    const bool certa =
        devedor.isZero() && ajustes[0] == campo(e110, 5) && ajustes[1] == campo(e110, 8) && recolher == campo(e110, 13);
    return {{"the tax file's documents are the sum of their lines", outraSoma},
            {"the tax file has whom and what it names", semCadastro},
            {"the tax file's assessment adds up", certa ? QStringList() : QStringList(e110.join(u'|'))}};
}

// What came from suppliers.
QList<Achado> auditaEntradas(Connection &banco, const DeclaracaoDoMes &mes, const QVariantMap &periodo)
{
    const auto somadas = [&](const QString &quais) { // total, base, tax, exempt, other
        QList<Money> todas;
        for (const QVariant &valor :
             banco.row("select sum(VALOR_TOTAL_NF) as A, sum(BASE_CALCULO) as B, sum(VALOR_ICMS) as C, "
                       "sum(VALOR_ISENTO) as D, sum(VALOR_OUTROS) as E from NF_ENTRADA where COD_FILIAL = :filial "
                       "and DATA_ENTRADA between :inicio and :fim"
                           + quais,
                       periodo))
            todas << valor.value<Money>();
        return todas;
    };
    const QList<Money> compras = somadas({}), declaraveis = somadas(" and MODELO <> '65'"); // its seller declares that
    Money declaradas, porCfop;
    for (const QStringList &c100 : registros(mes.sped, "C100"))
        if (c100.value(2) == u"0") declaradas += campo(c100, 12);
    for (const QStringList &c190 : registros(mes.sped, "C190")) porCfop += campo(c190, 5);
    const bool iguais = porCfop == declaradas;
    for (const QStringList &d100 : registros(mes.sped, "D100")) // other carriers'
        if (d100.value(2) == u"0") declaradas += campo(d100, 15);
    QList<Money> noSintegra(5); // invoices, and other carriers' freight, by CFOPs of entries
    for (const QString &linha : mes.sintegra.split(u'\n'))
        for (int i = 0; (linha.startsWith("50") || linha.startsWith("70")) && linha.mid(51, 1) < u"5" && i < 5; ++i) {
            const bool nota = linha.startsWith("50");
            const int onde = nota ? 56 + 13 * i : 55 + (i ? 13 + 14 * (i - 1) : 0);
            noSintegra[i] += Money::fromCents(linha.mid(onde, nota || i == 0 ? 13 : 14).toLongLong());
        }
    QStringList somas;
    for (const Money soma : compras) somas << soma.toText();
    const QString caso = somas.join(u' ');
    const auto quando = [&](bool erra) { return erra ? QStringList(caso) : QStringList(); };
    return {{"the tax file has the suppliers' invoices", quando(!iguais || declaradas != declaraveis[0])},
            {"the Sintegra file has them with their taxes", quando(noSintegra != declaraveis)},
            {"the book of entries adds them up", quando(!compras[0].isZero() && !mes.livroDeEntradas.contains(caso))},
            {"the assessment book adds them up", quando(!mes.livroDeApuracao.contains(caso))}};
}

// The last amounts of a report, the very last one first. Below them may stand what was paid from no account.
QList<Money> totais(const QString &comRodape)
{
    const QString impresso = comRodape.section(" pagamento(s) sem conta", 0, 0);
    static const QRegularExpression valor("-?[\\d.]*\\d,\\d\\d(?!\\d)");
    QList<Money> todos(5);
    for (const QRegularExpressionMatch &este : valor.globalMatch(impresso))
        todos.prepend(Money::fromText(este.captured()).value_or(Money()));
    return todos.first(5);
}

// The amount behind these words; the whole report when it hasn't got them.
QString depoisDe(const char *palavras, const QString &impresso)
{
    static const QRegularExpression quantia("[\\d.]+,\\d\\d");
    const qsizetype onde = impresso.lastIndexOf(palavras);
    return onde < 0 ? impresso : quantia.match(impresso, onde).captured();
}

// Each way to print one sum of a period, and the words after which it stands.
const struct
{
    const char *soma, *entrada;
    Tela::Valores escolha;
    const char *palavras;
} resumos[] = {{"the bills' freight", "Relatorios.CTRC.Filtro", {{"rdgTipo", "Simples"}}, "Valor Total:"},
               {"the bills' freight", "Relatorios.CTRC.Filtro", {{"rdgTipo", "Resumido"}}, "Valor Total:"},
               {"the bills' freight", "Relatorios.CTRC.Filtro", {{"rdgTipo", "Por Cidade de Coleta"}}, "Totais"},
               {"the bills' freight", "Relatorios.CTRC.Movimentacao", {{"rdgTipo", "Listagem"}}, "Totais:"},
               {"the loads' freight", "Relatorios.Manifestos.FiltroAvancado", {{"rdgTipo", "Listagem"}}, "do Frete:"},
               {"the loads' freight", "Relatorios.Manifestos.FiltroAvancado", {{"rdgTipo", "Motorista"}}, "do Frete:"},
               {"the loads' freight", "Relatorios.Manifestos.FiltroAvancado", {{"rdgTipo", "Por Dia"}}, "Valor Total:"},
               {"the supplies", "Relatorios.NotasDeEntrada.Simples", {}, "lançamentos:"},
               {"the supplies", "Relatorios.NotasDeEntrada.PreviaDoLivroDeRegistro", {}, "Total Geral"}};

} // namespace

QList<Achado> Audita(Connection &banco, const Sefaz &sefaz)
{
    return pergunta(banco, doConhecimento) + pergunta(banco, daFatura) + pergunta(banco, doCaixa)
           + auditaCTes(banco, sefaz) + auditaMDFes(banco, sefaz);
}

// Whether a bill is charged, blocked, gone with its goods, or about to be replaced.
const QString situacao = R"(
    select CODIGO, COD_FILIAL, iif(COD_DUPLICATA is null, 0, 1) as COBRADO,
           (select count(*) from CTRC_BLOQUEADOS
            where COD_CTRC = CODIGO and COD_FILIAL_CTRC = C.COD_FILIAL) as BLOQUEADO,
           iif(DATA_ENTREGA is null and CTRC_MANIFESTADO_EM(CODIGO, COD_FILIAL) is null, 0, 1) as SAIU,
           (select count(*) from CTRC
            where ANULAR_COD = C.CODIGO and COD_FILIAL = C.COD_FILIAL and PROTOCOLO_TRANSMISSAO is null) as TROCA
    from CTRC C where CHAVE_ACESSO = :chave)";

QList<Achado> AuditaListas(Connection &banco, const Sefaz &sefaz)
{
    using Duplicatas::Chave;
    QMap<Chave, int> aCobrar, aCarregar;
    QString explicados; // a replacement isn't charged while the first bill still is
    const QDate hoje = Clock::today();
    const auto previsao = Duplicatas::Preve({hoje.addYears(-1), hoje});
    for (const Duplicatas::Fatura &fatura : previsao->faturas) {
        for (const Duplicatas::CtrcAFaturar &ctrc : fatura.ctrcs) ++aCobrar[ctrc.chave];
        for (const Duplicatas::Pendencia &pendencia : fatura.pendencias) explicados += pendencia.texto + u'\n';
    }
    for (const qint64 filial : {1, 2}) {
        TfrmBuscaCtrcParaManifestar busca(filial);
        busca.btnBuscarClick();
        MemoryTable &livres = busca.qrSelecionaCtrc;
        for (bool mais = livres.first(); mais; mais = livres.next()) ++aCarregar[Chave::de(livres, "CODIGO")];
    }

    QStringList naoCobrados, naoCarregados;
    for (const QStringList &frete : fretesQueValem(sefaz)) {
        int cobrado = 0, bloqueado = 0, oferecido = 0;
        bool trocando = false, saiu = sefaz.documento(frete.first()).contains("<tpCTe>1<"); // a complement has no goods
        for (const QString &chave : frete) {
            const DataRow ctrc = banco.row(situacao, {{"chave", chave}});
            const Chave qual{ctrc["CODIGO"].toLongLong(), ctrc["COD_FILIAL"].toLongLong()};
            if (chave == frete.first()) cobrado += bloqueado = ctrc["BLOQUEADO"].toInt();
            // While it is blocked, the one that it replaces may stay on its invoice.
            if (chave == frete.first() || !bloqueado) cobrado += ctrc["COBRADO"].toInt();
            cobrado += aCobrar.value(qual);
            trocando |= ctrc["TROCA"].toInt() > 0;
            saiu |= ctrc["SAIU"].toInt() > 0;
            oferecido += aCarregar.value(qual);
        }
        if (trocando) continue; // its successor is typed, and stands for it already
        const QString numero = numeroDe(frete.first());
        if (cobrado != 1 && !explicados.contains("O CTRC " + numero + u' ')) naoCobrados << numero;
        // A replacement is loaded only by who types it.
        if (frete.size() == 1 && oferecido != !saiu) naoCarregados << numero;
    }
    return {{"each freight is charged once, or waits for that, or is blocked", naoCobrados},
            {"goods are offered to the next lorry until they are gone", naoCarregados}};
}

// Whatever was annulled or replaced since, and in whichever month: the tax of the freights that are left, less the
// presumed credit.
QList<Achado> AuditaImposto(Connection &banco, const Sefaz &sefaz, qint64 filial, QDate desde, QDate ate)
{
    Money apurado;
    for (QDate mes(desde.year(), desde.month(), 1); mes <= ate; mes = mes.addMonths(1))
        apurado += RealizaCalculos({mes, mes.addMonths(1).addDays(-1), filial})->SaldoDevedor();
    QSet<QString> valem;
    for (const QStringList &frete : fretesQueValem(sefaz)) valem << frete.first();
    Money devido;
    for (const DataRow &ctrc : banco.rows(
             "select CHAVE_ACESSO, PROTOCOLO_TRANSMISSAO, cast(VALOR_ICMS * (1 - (select PORCENTAGEM_DESCONTO "
             "from REGIME_TRIBUTACAO where CODIGO_REGIME_TRIBUTACAO = REGIME_EM(DATA_EMISSAO))) as numeric(15, 4)) "
             "as ICMS from CTRC where COD_FILIAL = :filial and DATA_EMISSAO between :desde and :ate "
             "and TIPO_CTRC <> 'ANULAÇÃO' and COD_CFOP not in (5360, 6360, 5932, 6932) " // others pay that
             "and not exists (select * from CTRC S where S.ANULAR_COD = CTRC.CODIGO and S.COD_FILIAL = CTRC.COD_FILIAL "
             "and S.TIPO_CTRC = 'SUBSTITUIÇÃO' and S.PROTOCOLO_TRANSMISSAO is null)", // which is counted already
             {{"filial", filial}, {"desde", desde}, {"ate", ate}}))
        if (ctrc["PROTOCOLO_TRANSMISSAO"].isNull() || valem.contains(ctrc["CHAVE_ACESSO"].toString()))
            devido += ctrc["ICMS"].value<Money>();
    const Money diferenca = devido - apurado;
    const bool certo = diferenca.rounded(1).isZero(); // each month is in cents
    return {{"the months' tax is that of the freights that are left",
             certo ? QStringList() : QStringList{devido.toText(), diferenca.toText()}}};
}

QList<Achado> AuditaSeguro(Connection &banco, const Sefaz &sefaz, qint64 filial, const QString &averbados)
{
    QMap<int, QStringList> linhas; // by the bill's number
    for (const QString &linha : averbados.split(u'\n', Qt::SkipEmptyParts)) linhas[linha.mid(28, 10).toInt()] << linha;
    QStringList outraVez, outroValor;
    for (const QStringList &frete : fretesQueValem(sefaz)) {
        const QString cte = sefaz.documento(frete.first()), numero = numeroDe(frete.first());
        const auto sendoTrocado = [&banco](const QString &chave) {
            return banco.row(situacao, {{"chave", chave}})["TROCA"].toInt() > 0;
        };
        // A complement carries nothing, and a successor that is typed stands for the first one already.
        if (cte.contains("<tpCTe>1<") || std::ranges::any_of(frete, sendoTrocado)) continue;
        QList<Money> valores;
        bool semSeguro = false;
        for (const QString &chave : frete) {
            const DataRow ctrc = banco.row(
                "select CODIGO, CTRC_NAO_SEGURADO from CTRC where CHAVE_ACESSO = :chave and COD_FILIAL = :filial",
                {{"chave", chave}, {"filial", filial}});
            if (ctrc.isEmpty()) continue; // the other branch's
            const QStringList dele = linhas[ctrc["CODIGO"].toInt()];
            if (dele.size() != 1) outraVez << numero;
            semSeguro |= ctrc["CTRC_NAO_SEGURADO"] == "T";
            const Money declarado = Money::fromText(dele.value(0).mid(74, 18).trimmed()).value_or(Money());
            if (declarado == Money::fromCents(1)) continue; // so the layout has what isn't insured
            valores << declarado;
        }
        const bool desta =
            !frete.isEmpty()
            && frete.first().mid(6, 14)
                   == banco.value("select CNPJ from FILIAL where COD_FILIAL = :filial", {{"filial", filial}})
                          .toString();
        if (desta && valores != (semSeguro ? QList<Money>() : QList{valor(cte, "vCarga")})) outroValor << numero;
    }
    return {{"the insurer's file has each bill once", outraVez},
            {"the insurer is told of each load once, with its value", outroValor}};
}

QList<Achado> AuditaArquivo(Connection &banco, qint64 filial, const QByteArray &zip, const QString &faltas)
{
    QStringList semXml = lista(banco,
                               "select CHAVE_ACESSO from CTRC where PROTOCOLO_TRANSMISSAO > '' "
                               "and COD_FILIAL = :filial",
                               {{"filial", filial}});
    semXml.removeIf([&](const QString &chave) { return zip.contains(chave.toLatin1() + "-cte.xml"); });
    QStringList semEvento = faltas.split("\r\n", Qt::SkipEmptyParts);
    semEvento.removeIf([](const QString &falta) { return !falta.contains("FALTA O XML"); });
    return {{"the accountant has each CT-e", semXml}, {"the accountant has each cancellation and letter", semEvento}};
}

QList<Achado> AuditaMes(Connection &banco, const DeclaracaoDoMes &mes)
{
    const QVariantMap periodo{{"filial", mes.filial}, {"inicio", mes.inicio}, {"fim", mes.fim}};
    return auditaArquivos(banco, mes, periodo) + auditaSomas(banco, mes, periodo) + auditaEntradas(banco, mes, periodo)
           + auditaForma(mes.sped);
}

QList<Achado> AuditaResumos(const std::function<QString(const char *entrada, const Tela::Valores &escolha)> &imprime)
{
    QMap<QString, QStringList> ditos;
    for (const auto &[soma, entrada, escolha, palavras] : resumos)
        ditos[soma] << depoisDe(palavras, imprime(entrada, escolha));
    QList<Achado> achados;
    for (const auto &[soma, valores] : ditos.asKeyValueRange())
        achados << Achado{soma + " are the same in all reports",
                          valores.count(valores.first()) == valores.size() ? QStringList() : valores};
    return achados;
}

QList<Achado> AuditaContas(Connection &banco, const ContasDoPeriodo &contas)
{
    const auto soma = [&](const QString &sql) {
        const QVariantMap valores{
            {"inicio", contas.inicio}, {"fim", contas.fim}, {"conta", QString::number(contas.conta)}};
        return banco.value(sql, valores).value<Money>();
    };
    const QString dasDuplicatas = " from DUPLICATA where CANCELADO = 'F' and DATA_PAGAMENTO ";
    const Money aReceber = soma("select sum(" + Duplicatas::sqlValorAPagar + ')' + dasDuplicatas + "is null"),
                recebido = soma("select sum(VALOR_PAGO)" + dasDuplicatas + "between :inicio and :fim"),
                saldo = soma("select max(CONTA_BANCARIA_SALDO_INICIAL) + sum(VALOR_REALIZACAO) "
                             "from PROC_CONTA_BANC_MOV_DETALHADO where CONTA_BANCARIA_CODIGO = :conta "
                             "and DATA_REALIZACAO between CONTA_BANCARIA_DATA_SALDO and :fim");
    const QList<Money> fluxo = totais(contas.fluxoDeCaixa);
    const bool parada = contas.fluxoDeCaixa.isEmpty(); // nothing moved in these days
    Money minutas;                                     // in cents, as each has it on paper
    for (const DataRow &minuta : banco.rows("select VALOR_TOTAL from MINUTAS_DESPACHO "
                                            "where DATA between :inicio and :fim",
                                            {{"inicio", contas.inicio}, {"fim", contas.fim}}))
        minutas += minuta["VALOR_TOTAL"].value<Money>().rounded(2);
    const struct
    {
        const char *regra;
        Money um, outro;
    } igualdades[] = {
        {"the open invoices add up", aReceber, totais(contas.abertas)[0]},
        {"the open invoices add up by customer", aReceber, totais(contas.abertasPorCliente)[1]},
        {"what was received adds up", recebido, totais(contas.recebidas)[1]},
        {"what was received adds up by customer", recebido, totais(contas.recebidasPorCliente)[0]},
        {"a commission is that of its invoices", totais(contas.comissao)[0], totais(contas.comissaoDetalhada)[0]},
        {"an account's balance is that of its movements", parada ? Money() : saldo, fluxo[0]},
        {"an account's movements add up", fluxo[1] + fluxo[2], totais(contas.movimento)[2]},
        {"the drivers' receipts add up",
         soma("select sum(TOTAL_FRETE) from RPA where REFERENCIA_INICIO >= :inicio and REFERENCIA_FIM <= :fim"),
         totais(contas.recibos.section("O líquido é", 0, 0))[2]},
        {"the dispatch notes add up", minutas,
         Money::fromText(depoisDe("Valor Total", contas.minutas)).value_or(Money())}};
    QList<Achado> achados;
    for (const auto &[regra, um, outro] : igualdades)
        achados << Achado{regra, um == outro ? QStringList() : QStringList{um.toText(), outro.toText()}};
    QStringList outroSaldo;
    for (const DataRow &cliente : banco.rows("select COD_CLIENTE, sum(" + Duplicatas::sqlValorAPagar + ") as SALDO"
                                             + dasDuplicatas + "is null group by 1"))
        if (const QString saldo = cliente["SALDO"].value<Money>().toText(); !contas.abertasPorCliente.contains(saldo))
            outroSaldo << cliente["COD_CLIENTE"].toString() + ": " + saldo;
    achados << Achado{"a customer owes what was invoiced and not received", outroSaldo};
    const bool iguais = totais(contas.contasAPagar) == totais(contas.contasPorFornecedor);
    return achados << Achado{"the payables add up by supplier", iguais ? QStringList() : QStringList("totals")};
}
