#include "admin/sync/Cobranca.h"

#include "admin/sync/Repetidos.h"
#include "app/DataModulo.h"
#include "base/rotinas.h"
#include "finance/invoices/Itens.h"

namespace {

Connection &database() { return Dados->IB_Frelvano; }

// A bill is either charged, in one invoice, or cancelled; an invoice is paid as one branch has received it, or
// cancelled; a payable is paid once. Both are paid with the value that they had then.
const QHash<QString, QStringList> juntas{
    {"CTRC",
     {"CANCELADO", "DATA_CANCELADO", "COD_USUARIO_CANCELADO", "MOTIVO_CANCELADO", "COD_DUPLICATA",
      "COD_FILIAL_DUPLICATA"}},
    {"DUPLICATA",
     {Cobranca::itens, "VALOR", "DESCONTO", "OUTROS_ACESCIMOS", "OUTROS_DESCONTOS", "CANCELADO", "DATA_CANCELADO",
      "COD_USUARIO_CANCELADO", "MOTIVO_CANCELAMENTO", "DATA_PAGAMENTO", "VALOR_PAGO", "MULTA", "JUROS", "VALOR_TARIFA",
      "COD_FORMA_PAGAMENTO", "COD_LOCAL_PAGAMENTO", "COD_USUARIO_RECEBIMENTO"}},
    {"CONTAS_FINANCEIRO",
     {"VALOR_A_PAGAR", "EXCLUIDA", "DATA_REALIZADO", "COD_CONTA_BANCARIA", "COD_FORMA_PAGAMENTO",
      "COD_USUARIO_PAGAMENTO", "VALOR_MULTA", "VALOR_JUROS", "VALOR_OUTRAS_DESPESAS", "VALOR_DESCONTO",
      "VALOR_PAGAMENTO", "DATA_CREDITO", "VALOR_CREDITADO"}},
};
const QStringList doBoleto{"DATA_VENCIMENTO", "NOSSO_NUMERO", "COD_BARRA", "LINHA_DIGITAVEL"};

// What an update writes into a column; empty for nothing, and for null.
QString escrito(const SqlChange &change, const QString &column)
{
    const QString *value = change.value(column);
    return value && !Linha::eNulo(*value) ? Linha::semAspas(*value) : QString();
}

QString dita(const QString &numero, const QString &filial) { return numero + " da filial " + filial; }

Linha linhaDaDuplicata(const QString &numero, const QString &filial)
{
    return {"DUPLICATA", {"COD_DUPLICATA", "COD_FILIAL"}, {numero, filial}};
}

// ---- A bill ---------------------------------------------------------------------------------------------------------

struct Situacao
{
    bool cancelado = false;
    QString numero{}, filial{}; // of the invoice that charges it
    QDate entrega{};

    bool cobrado() const { return !numero.isEmpty(); }
    QString duplicata() const { return dita(numero, filial); }
};

// What an update of a bill writes; nothing of another change.
Situacao nova(const SqlChange &change)
{
    if (change.table != u"CTRC" || change.kind != SqlChange::Update) return {};
    return {escrito(change, "CANCELADO") == u"T", escrito(change, "COD_DUPLICATA"),
            escrito(change, "COD_FILIAL_DUPLICATA")};
}

Situacao atual(const Linha &ctrc)
{
    const DataRow now = database().row(
        "select CANCELADO, COD_DUPLICATA, COD_FILIAL_DUPLICATA, DATA_ENTREGA from CTRC where " + ctrc.onde());
    return {now["CANCELADO"] == "T", now["COD_DUPLICATA"].toString(), now["COD_FILIAL_DUPLICATA"].toString(),
            now["DATA_ENTREGA"].toDate()};
}

// Its invoice is in force and has the bill among its items.
bool cobra(const Situacao &situacao, const Linha &ctrc)
{
    return situacao.cobrado() &&
           !database()
                .value("select 1 from DUPLICATA_ITENS I join DUPLICATA D on D.COD_DUPLICATA = I.COD_DUPLICATA "
                       "and D.COD_FILIAL = I.COD_FILIAL_DUPLICATA where I.COD_CTRC = :ctrc "
                       "and I.COD_FILIAL_CTRC = :filialDele and D.COD_DUPLICATA = :numero and D.COD_FILIAL = :filial "
                       "and D.CANCELADO is distinct from 'T'",
                       {{"ctrc", Linha::semAspas(ctrc.valores[0])},
                        {"filialDele", Linha::semAspas(ctrc.valores[1])},
                        {"numero", situacao.numero},
                        {"filial", situacao.filial}})
                .isNull();
}

QString faltaNoCtrc(const SqlChange &mudanca, const Linha &ctrc)
{
    const Situacao wanted = nova(mudanca);
    if (!wanted.cancelado && !wanted.cobrado()) return {};
    const Situacao now = atual(ctrc);
    if (wanted.cancelado && now.cobrado())
        return "Este conhecimento foi cancelado, mas está na duplicata " + now.duplicata() +
               ". Tire-o dela e use esta alteração.";
    if (wanted.cancelado && now.cancelado && now.entrega.isValid())
        return "Este conhecimento foi cancelado, mas a mercadoria foi entregue em " + DataParaTexto(now.entrega) +
               ". Emita outro para cobrar o frete e descarte esta linha.";
    if (wanted.cobrado() && now.cancelado)
        return "Este conhecimento foi cancelado, mas está na duplicata " + wanted.duplicata() + ". Tire-o dela.";
    const QString annulled = "select CTRC_ANULADO_POR(CODIGO, COD_FILIAL) from CTRC where " + ctrc.onde();
    if (wanted.cobrado() && !database().value(annulled).isNull())
        return "Este conhecimento foi anulado ou substituído, mas está na duplicata " + wanted.duplicata() +
               ". Tire-o dela.";
    if (wanted.cobrado() && now.cobrado() && wanted.duplicata() != now.duplicata())
        return "O cliente paga este conhecimento duas vezes: na duplicata " + now.duplicata() + " e na " +
               wanted.duplicata() +
               ". Cancele a segunda ou tire-o dela; ou tire-o da primeira e use esta alteração.";
    return {};
}

// ---- Its place on an invoice ----------------------------------------------------------------------------------------

struct Item
{
    QString ctrc, filialDoCtrc, numero, filial;

    static Item De(const Linha &linha)
    {
        const auto key = [&](const char *column) {
            return Linha::semAspas(linha.valores[linha.chave.indexOf(QLatin1String(column))]);
        };
        return {key("COD_CTRC"), key("COD_FILIAL_CTRC"), key("COD_DUPLICATA"), key("COD_FILIAL_DUPLICATA")};
    }
    Linha duplicata() const { return linhaDaDuplicata(numero, filial); }
    Linha conhecimento() const { return {"CTRC", {"CODIGO", "COD_FILIAL"}, {ctrc, filialDoCtrc}}; }
    Linha linha() const
    {
        return {Cobranca::itens,
                {"COD_CTRC", "COD_FILIAL_CTRC", "COD_DUPLICATA", "COD_FILIAL_DUPLICATA"},
                {ctrc, filialDoCtrc, numero, filial}};
    }
};

QString faltaNoItem(const SqlChange &mudanca, const Item &item)
{
    const DataRow invoice = database().row(
        "select CANCELADO, DATA_PAGAMENTO, ENVIADA_PARA_BANCO from DUPLICATA where " + item.duplicata().onde());
    const bool paid = !invoice["DATA_PAGAMENTO"].isNull(), cancelled = invoice["CANCELADO"] == "T";
    const bool sent = invoice[Cobranca::enviada] == "T";
    const char *const done = invoice.isEmpty() ? "havia excluído"
                             : cancelled       ? "havia cancelado"
                             : paid            ? "havia recebido"
                             : sent            ? "havia enviado ao banco"
                                               : "também alterou";
    const QString duplicata =
        " duplicata " + dita(item.numero, item.filial) + ", que a matriz " + QString::fromUtf8(done) + ". ";
    if (mudanca.kind == SqlChange::Delete)
        return "O conhecimento " + item.ctrc + " continua na" + duplicata + "Se for o caso, tire-o de novo.";
    const bool open = !invoice.isEmpty() && !cancelled && !paid;
    return "O conhecimento " + item.ctrc + " não entrou na" + duplicata +
           (open ? "Inclua-o de novo." : "Fature-o em outra.");
}

bool itemResolvido(const SqlChange &mudanca, const Item &item)
{
    const Situacao now = atual(item.conhecimento());
    const bool esta = now.numero == item.numero && now.filial == item.filial;
    return mudanca.kind == SqlChange::Delete ? !esta : now.cobrado() || now.cancelado;
}

// ---- In custody -----------------------------------------------------------------------------------------------------

QString faltaNaCustodia(const SqlChange &mudanca, const Linha &item)
{
    const QString other =
        database()
            .value("select first 1 O.COD_DUPLICATA_MOVIMENTACAO || ' da filial ' || O.COD_FILIAL "
                   "from (select * from DUPLICATA_MOVIMENTACAO_ITEM where " + item.onde() + ") I "
                   "join DUPLICATA_MOVIMENTACAO_ITEM O on O.COD_DUPLICATA = I.COD_DUPLICATA "
                   "and O.COD_FILIAL_DUPLICATA = I.COD_FILIAL_DUPLICATA "
                   "where I.TIPO = 'D' and O.TIPO = 'D' and O.BLOQUEADO = 'T' "
                   "and (O.COD_MOVIMENTACAO_ITEM <> I.COD_MOVIMENTACAO_ITEM or O.COD_FILIAL <> I.COD_FILIAL)")
            .toString();
    if (escrito(mudanca, "BLOQUEADO") != u"T" || other.isEmpty()) return {};
    return "Esta duplicata já está na movimentação " + other + ". Libere-a nela e use esta alteração.";
}

// ---- At the bank ----------------------------------------------------------------------------------------------------

struct NoBanco
{
    bool cancelada = false, recebida = false;
    Duplicatas::TituloNoBanco aqui{};
    std::optional<Duplicatas::TituloNoBanco> la{};

    static std::optional<NoBanco> De(const Linha &linha) // nothing when no bank has it
    {
        if (linha.tabela != u"DUPLICATA") return {};
        Query row(database());
        row.select("select * from DUPLICATA where " + linha.onde()).open();
        if (!row.first() || !row.flag(Cobranca::enviada)) return {};
        return NoBanco{row.flag("CANCELADO"), !row.isNull("DATA_PAGAMENTO"), Duplicatas::ComoEsta(row),
                       Duplicatas::NoBanco(row)};
    }
    QString emPalavras() const { return "O banco tem esta duplicata" + (la ? u' ' + la->emPalavras() : QString()); }
};

// ---- What is paid ---------------------------------------------------------------------------------------------------

struct Titulo
{
    QString pagamento, pago, como; // como: two payments of one day and value aren't one when they differ in that
    QString aPagar;                // its columns, less the last
    const char *jaPago, *outroValor;
};
const QHash<QString, Titulo> titulos{
    {"DUPLICATA",
     {"DATA_PAGAMENTO", "VALOR_PAGO", "COD_FORMA_PAGAMENTO COD_LOCAL_PAGAMENTO",
      "VALOR MULTA JUROS OUTROS_ACESCIMOS DESCONTO",
      "Esta duplicata já foi recebida. Estorne o recebimento e use esta alteração.",
      "Foram recebidos %1, mas a duplicata é de %2. Confira-a e receba-a no cadastro."}},
    {"CONTAS_FINANCEIRO",
     {"DATA_REALIZADO", "VALOR_PAGAMENTO", "COD_FORMA_PAGAMENTO COD_CONTA_BANCARIA",
      "VALOR_A_PAGAR VALOR_MULTA VALOR_JUROS VALOR_OUTRAS_DESPESAS VALOR_DESCONTO",
      "Esta conta já foi paga. Estorne o pagamento e use esta alteração.",
      "Foram pagos %1, mas a conta é de %2. Confira-a e pague-a no cadastro."}},
};

// With what the change writes.
Money aPagar(const SqlChange &mudanca, const DataRow &row, const Titulo &titulo)
{
    Money total;
    const QStringList columns = titulo.aPagar.split(u' ');
    for (const QString &column : columns) {
        const Money part = mudanca.value(column) ? Money::fromPlain(escrito(mudanca, column)).value_or(Money())
                                                 : row[column].value<Money>();
        total += column == columns.last() ? -part : part;
    }
    return total;
}

// Of all bills that name the invoice.
DataRow somaDosCtrcs(const QString &numero, const QString &filial)
{
    return database().row("select sum(VALOR_TOTAL) as VALOR, sum(DESCONTO_PARA_DUPLICATA) as DESCONTO "
                          "from CTRC where COD_DUPLICATA = :numero and COD_FILIAL_DUPLICATA = :filial",
                          {{"numero", numero}, {"filial", filial}});
}

// Its bills changed since: the value that waits on the list is that of others.
bool pedeOsCtrcs(const SqlChange &mudanca, const DataRow &duplicata)
{
    if (mudanca.table != u"DUPLICATA" || escrito(mudanca, "VALOR").isEmpty()) return false;
    const Money due = somaDosCtrcs(duplicata["COD_DUPLICATA"].toString(), duplicata["COD_FILIAL"].toString())["VALOR"]
                          .value<Money>().rounded(2);
    return due > 0 && duplicata["VALOR"].value<Money>() == due && Money::fromPlain(escrito(mudanca, "VALOR")) != due;
}

QString faltaNoTitulo(const SqlChange &mudanca, const Linha &linha)
{
    if (Cobranca::Envia(mudanca)) return Cobranca::AvisarOBanco(linha);
    const Titulo titulo = titulos.value(linha.tabela);
    const DataRow now = database().row("select * from " + linha.tabela + " where " + linha.onde());
    if (now.isEmpty()) return {};
    if (now.value("CANCELADO") == "T" && escrito(mudanca, "CANCELADO").isEmpty())
        return "Esta duplicata está cancelada. Tire o cancelamento e use esta alteração.";
    const bool pays = !escrito(mudanca, titulo.pagamento).isEmpty();
    if (!now[titulo.pagamento].isNull() && (pays || !mudanca.value(titulo.pagamento))) return titulo.jaPago;
    if (!pays) {
        const auto sent = Cobranca::MudaTitulo(mudanca) ? NoBanco::De(linha) : std::nullopt;
        if (!sent && pedeOsCtrcs(mudanca, now))
            return "A duplicata já pede o valor de seus conhecimentos. Se vale outro, corrija-o no cadastro.";
        return sent ? sent->emPalavras() + ". Se a alteração vale, faça-a no cadastro e avise-o." : QString();
    }
    const Money paid = Money::fromPlain(escrito(mudanca, titulo.pago)).value_or(Money());
    const Money due = aPagar(mudanca, now, titulo);
    return paid == due ? QString() : QString(titulo.outroValor).arg(paid.toText(), due.toText());
}

// Who cancelled it too, or booked the same payment.
bool tituloResolvido(const SqlChange &mudanca, const Linha &linha)
{
    const Titulo titulo = titulos.value(linha.tabela);
    const bool cancels = escrito(mudanca, "CANCELADO") == u"T";
    if (!cancels && escrito(mudanca, titulo.pagamento).isEmpty()) return false;
    const QStringList payment = titulo.como.split(u' ') << titulo.pagamento << titulo.pago;
    SqlChange rest = mudanca;
    const SqlChange essence = Troca::Tira(rest, cancels ? QStringList("CANCELADO") : payment);
    return linha.diferenca(essence).values.empty();
}

bool decide(const SqlChange &mudanca)
{
    return std::ranges::any_of(mudanca.values, [&](const auto &value) {
        return juntas[mudanca.table].contains(value.first) ||
               (mudanca.table == u"DUPLICATA" &&
                (value.first == Cobranca::enviada || value.first == u"DATA_VENCIMENTO"));
    });
}

} // namespace

QStringList Cobranca::Juntas(const QString &tabela) { return juntas.value(tabela); }

QStringList Cobranca::Seguem(const QString &tabela, const QString &coluna)
{
    return tabela == u"DUPLICATA" && juntas[tabela].contains(coluna) ? doBoleto : QStringList();
}

QStringList Cobranca::SeguemItens() { return doBoleto + QStringList{"VALOR"}; }

void Cobranca::TiraBoleto(SqlChange &mudanca)
{
    const SqlChange slip = Troca::Tira(mudanca, Duplicatas::semBoleto.keys());
    if (mudanca.values.empty()) mudanca = slip;
}

std::optional<Linha> Cobranca::DuplicataDoItem(const Linha &item)
{
    return item.tabela == itens ? std::optional(Item::De(item).duplicata()) : std::nullopt;
}

std::vector<Linha> Cobranca::DuplicatasDe(const SqlChange &mudanca, const Linha &linha)
{
    if (const auto invoice = DuplicataDoItem(linha)) return {*invoice};
    std::vector<Linha> all;
    if (mudanca.table == u"CTRC" && mudanca.kind == SqlChange::Update && decide(mudanca))
        for (const Situacao &each : {nova(mudanca), atual(linha)})
            if (each.cobrado()) all.push_back(linhaDaDuplicata(each.numero, each.filial));
    return all;
}

bool Cobranca::PoeEmCancelada(const SqlChange &mudanca, const Linha &linha)
{
    const Situacao wanted = nova(mudanca);
    const std::optional<Linha> invoice = mudanca.kind == SqlChange::Insert ? DuplicataDoItem(linha)
                                         : wanted.cobrado()
                                             ? std::optional(linhaDaDuplicata(wanted.numero, wanted.filial))
                                             : std::nullopt;
    return invoice && database().value("select CANCELADO from DUPLICATA where " + invoice->onde()) == "T";
}

QString Cobranca::Falta(const SqlChange &mudanca, const Linha &linha)
{
    if (linha.tabela == itens) return faltaNoItem(mudanca, Item::De(linha));
    if (linha.tabela == guardadas) return faltaNaCustodia(mudanca, linha);
    if (const auto twice = Repetidos::Falta(mudanca, linha)) return *twice;
    const bool decides = mudanca.kind == SqlChange::Delete || (mudanca.kind == SqlChange::Update && decide(mudanca));
    return decides && titulos.contains(linha.tabela) ? faltaNoTitulo(mudanca, linha) : faltaNoCtrc(mudanca, linha);
}

void Cobranca::Conclui(const SqlChange &mudanca, const Linha &linha)
{
    const bool isUpdate = linha.tabela == u"DUPLICATA" && mudanca.kind == SqlChange::Update;
    if (!isUpdate || !mudanca.value("CANCELADO")) return;
    const Duplicatas::Chave invoice{Linha::semAspas(linha.valores[0]).toLongLong(),
                                    Linha::semAspas(linha.valores[1]).toLongLong()};
    escrito(mudanca, "CANCELADO") == u"T" ? Duplicatas::LiberaCtrcs(invoice) : Duplicatas::RetomaCtrcs(invoice);
}

bool Cobranca::Envia(const SqlChange &mudanca)
{
    return mudanca.table == u"DUPLICATA" && mudanca.kind == SqlChange::Update && escrito(mudanca, enviada) == u"T";
}

bool Cobranca::MudaTitulo(const SqlChange &mudanca)
{
    return mudanca.table == u"DUPLICATA" && mudanca.kind == SqlChange::Update && decide(mudanca) && !Envia(mudanca);
}

bool Cobranca::EmCobranca(const Linha &duplicata)
{
    const auto sent = NoBanco::De(duplicata);
    return sent && !sent->cancelada && !sent->recebida;
}

QStringList Cobranca::FicamComoNoBanco(const SqlChange &mudanca, const Linha &duplicata)
{
    if (escrito(mudanca, "CANCELADO") == u"T") return {};
    const bool pays = !escrito(mudanca, "DATA_PAGAMENTO").isEmpty();
    if (pays && faltaNoTitulo(mudanca, duplicata).isEmpty()) return {};
    return juntas["DUPLICATA"] + doBoleto;
}

QString Cobranca::DoisBoletos(const SqlChange &envio)
{
    const QString both = QStringLiteral("A matriz também a enviou ao banco: o cliente recebe dois boletos. ");
    const bool twoTitles = envio.value("NOSSO_NUMERO") || envio.value("COD_CONVENIO_COBRANCA");
    return both + (twoTitles ? "Peça a baixa deste."
                             : "O nosso número é o mesmo, e o banco só aceita o primeiro: veja com ele qual vale.");
}

QString Cobranca::AvisarOBanco(const Linha &duplicata)
{
    if (!duplicata.existe()) return "O banco tem esta duplicata, que foi excluída. Peça a baixa e descarte esta linha.";
    const auto sent = NoBanco::De(duplicata);
    if (!sent || (!sent->cancelada && !sent->recebida && sent->la == sent->aqui)) return {};
    const char *const done = sent->cancelada ? "cancelada" : sent->recebida ? "recebida" : "alterada";
    return sent->emPalavras() + ", mas ela foi " + QString::fromUtf8(done) + ". Avise-o e descarte esta linha.";
}

bool Cobranca::Livre(const SqlChange &mudanca, const Linha &linha)
{
    if (!nova(mudanca).cobrado()) return false;
    const Situacao now = atual(linha);
    return !now.cancelado && !now.cobrado();
}

bool Cobranca::AindaCobra(const SqlChange &mudanca, const Linha &linha) { return cobra(nova(mudanca), linha); }

std::vector<Linha> Cobranca::Soltos(const SqlChange &mudanca, const Linha &linha)
{
    if (linha.tabela == itens && mudanca.kind == SqlChange::Delete) return {Item::De(linha).conhecimento()};
    std::vector<Linha> all;
    if (linha.tabela == u"DUPLICATA" && escrito(mudanca, "CANCELADO") == u"T")
        for (const Linha &each : linha.queVaoJunto())
            if (each.tabela == u"CTRC") all.push_back(each);
    return all;
}

bool Cobranca::Perdido(const Linha &ctrc)
{
    const Situacao now = atual(ctrc);
    return now.cobrado() && !cobra(now, ctrc);
}

std::optional<Linha> Cobranca::Anulado(const SqlChange &mudanca, const Linha &linha)
{
    if (linha.tabela != u"CTRC" || escrito(mudanca, "PROTOCOLO_TRANSMISSAO").isEmpty()) return {};
    const QString bill = database().value("select ANULAR_COD from CTRC where " + linha.onde()).toString();
    return bill.isEmpty() ? std::nullopt : std::optional(Linha{linha.tabela, linha.chave, {bill, linha.valores[1]}});
}

std::optional<Cobranca::Acerto> Cobranca::AcertoDaDuplicata(const Linha &ctrc, bool comDesconto)
{
    const Situacao now = atual(ctrc);
    if (now.cancelado) {
        const SqlChange cancellation{SqlChange::Update, ctrc.tabela, {}, {{"CANCELADO", "'T'"}}, {}};
        const QString toDo = faltaNoCtrc(cancellation, ctrc);
        return toDo.isEmpty() ? std::nullopt : std::optional(Acerto{ctrc.alteracaoPara(cancellation), toDo});
    }
    if (!cobra(now, ctrc)) return {};
    const Item item{Linha::semAspas(ctrc.valores[0]), Linha::semAspas(ctrc.valores[1]), now.numero, now.filial};
    const QString bill = "O conhecimento " + dita(item.ctrc, item.filialDoCtrc);
    const QString blocked = database()
                                .value("select MOTIVO from CTRC_BLOQUEADOS where COD_CTRC = :ctrc "
                                       "and COD_FILIAL_CTRC = :filial",
                                       {{"ctrc", item.ctrc}, {"filial", item.filialDoCtrc}})
                                .toString();
    if (!blocked.isEmpty())
        return Acerto{item.linha().exclusao(), bill + " foi bloqueado (" + blocked + "), mas está na duplicata " +
                                                   now.duplicata() + ". Tire-o dela, ou desbloqueie-o."};
    const Linha invoice = item.duplicata();
    const DataRow asked = database().row("select * from DUPLICATA where " + invoice.onde());
    const QString payer = database().value("select COD_PAGADOR from CTRC where " + ctrc.onde()).toString();
    if (!payer.isEmpty() && payer.compare(asked["COD_CLIENTE"].toString(), Qt::CaseInsensitive) != 0)
        return Acerto{item.linha().exclusao(), bill + " agora é pago por outro cliente, mas está na duplicata " +
                                                   now.duplicata() + ". Tire-o dela e fature-o para quem o paga."};
    const DataRow due = somaDosCtrcs(now.numero, now.filial);
    SqlChange change{SqlChange::Update, invoice.tabela, {}, {}, {}};
    for (const QString column : {"VALOR", "DESCONTO"}) {
        const Money value = due[column].value<Money>().rounded(2);
        if (value != asked[column].value<Money>() && (comDesconto || column == u"VALOR"))
            change.values.emplace_back(column, SqlLiteral(QVariant::fromValue(value)));
    }
    if (change.values.empty()) return {};
    const QString toDo = Falta(change, invoice);
    return Acerto{invoice.alteracaoPara(change),
                  bill + " foi corrigido enquanto era faturado. " + (toDo.isEmpty() ? "Use esta alteração." : toDo)};
}

bool Cobranca::Resolvida(const SqlChange &mudanca, const Linha &linha)
{
    if (linha.tabela == itens) return itemResolvido(mudanca, Item::De(linha));
    if (Envia(mudanca)) return AvisarOBanco(linha).isEmpty();
    if (titulos.contains(linha.tabela)) return mudanca.kind == SqlChange::Update && tituloResolvido(mudanca, linha);
    return nova(mudanca).cobrado() && !AindaCobra(mudanca, linha);
}
