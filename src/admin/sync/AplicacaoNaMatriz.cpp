#include "admin/sync/AplicacaoNaMatriz.h"

#include "admin/sync/Cobranca.h"
#include "admin/sync/DocumentoInteiro.h"
#include "admin/sync/Repetidos.h"
#include "app/DataModulo.h"

namespace {

const QString ficouODela = QStringLiteral("A matriz já o havia alterado: ficou o valor dela.");
const QString acerto = QStringLiteral("acerto "); // of the stock

Connection &database() { return Dados->IB_Frelvano; }

// Two branches may send one document to the tax authority, each with a key of its own. The authorised one stands.
const QStringList daSefaz{"CCT", "CHAVE_ACESSO", "PROTOCOLO_TRANSMISSAO", "RECUSA_SEFAZ"};

// Is it the head office's? Nothing where the two don't differ on that.
std::optional<bool> ficaAChave(const SqlChange &decidida, const SqlChange &change, const Linha &linha)
{
    const auto isWritten = [&decidida](const QString &column) { return decidida.value(column) != nullptr; };
    const bool isDocument = linha.tabela == u"CTRC" || linha.tabela == u"MANIFESTO";
    if (!isDocument || std::ranges::none_of(daSefaz, isWritten)) return {};
    const DataRow here =
        database().row("select PROTOCOLO_TRANSMISSAO, RECUSA_SEFAZ from " + linha.tabela + " where " + linha.onde());
    return !here["PROTOCOLO_TRANSMISSAO"].toString().isEmpty() ||
           (here["RECUSA_SEFAZ"] != "R" && !change.value("PROTOCOLO_TRANSMISSAO"));
}

// Names what puts the stock right after a change, so that it is done once, whoever was restored.
QString acertoDe(const QString &identidade, int numero = 0)
{
    return acerto + identidade + u'/' + QString::number(numero);
}

} // namespace

AplicacaoNaMatriz::AplicacaoNaMatriz(Diario &diario, const Vizinho &de, qint64 base)
    : Aplicacao(diario, de, de.filial), m_novidades(diario, de, m_lista.base(base))
{
}

void AplicacaoNaMatriz::aplica(const Mudanca &mudanca)
{
    m_perdida = mudanca.perdida;
    if (jaVeio(mudanca) || jaJulgou(mudanca) || soAnota(mudanca)) return;
    if (mudanca.identidade.startsWith(acerto)) { // comes back to a restored head office
        const QString judged = mudanca.identidade.mid(acerto.size()).section(u'/', 0, -2);
        if (m_julgadas.contains(judged) || m_diario.tem(judged)) // anew
            return devolve(*Linha::De(SqlChange::parse(mudanca.script)));
        m_julgadas << judged;
    }
    tentaOuPendura(mudanca);
}

void AplicacaoNaMatriz::tentaPendentes()
{
    m_perdida = false;
    Aplicacao::tentaPendentes();
}

// Who was restored sends again what it had sent. Here each change has its place already.
bool AplicacaoNaMatriz::jaJulgou(const Mudanca &mudanca)
{
    const SqlChange change = SqlChange::parse(mudanca.script);
    const bool stands = m_diario.tem(mudanca.identidade);
    const bool notMade = !stands && EstoqueDosItens::Move(change.table) && // though its stock was put right
                         (m_julgadas.contains(mudanca.identidade) || m_diario.tem(acertoDe(mudanca.identidade)));
    if (!stands && !notMade) return false;
    const auto linha = Linha::De(change);
    if (notMade && linha) devolve(*linha);
    for (const auto &row : {linha, linha ? Cobranca::DuplicataDoItem(*linha) : linha, DocumentoInteiro::Da(change)})
        if (row) m_novidades.sabeDe(mudanca.identidade, *row);
    return true;
}

// ---- On what has it decided? ----------------------------------------------------------------------------------------

// The change is about a bill of an invoice that was changed here.
bool AplicacaoNaMatriz::mudouDuplicata(const SqlChange &change, const Linha &linha, qint64 base) const
{
    const auto changed = [&](const Linha &invoice) {
        return m_novidades.mudou(invoice, Cobranca::itens, base) || enviou(invoice, base);
    };
    return std::ranges::any_of(Cobranca::DuplicatasDe(change, linha), changed) ||
           Cobranca::PoeEmCancelada(change, linha);
}

// Of the price that this row is a band of. With one side's end and the other's next band some weights would be charged
// twice, and others not at all.
bool AplicacaoNaMatriz::mudouFaixas(const Linha &linha, qint64 base) const
{
    if (linha.tabela != u"TABELA_COMPOSICAO") return false;
    const std::vector<Linha> bands = DocumentoInteiro::ConcorremNaRota(SqlChange::parse(linha.inclusao()));
    return std::ranges::any_of(bands, [&](const Linha &band) { return mudouFaixa(band, base); });
}

bool AplicacaoNaMatriz::mudouFaixa(const Linha &preco, qint64 base) const
{
    return m_novidades.mudou(preco, "INICIO", base) || m_novidades.mudou(preco, "FIM", base);
}

// An invoice is at the bank, and the branch didn't know.
bool AplicacaoNaMatriz::enviou(const Linha &duplicata, qint64 base) const
{
    return m_novidades.mudou(duplicata, Cobranca::enviada, base) && Cobranca::EmCobranca(duplicata);
}

// The columns of a change on which the head office has decided.
QStringList AplicacaoNaMatriz::decididas(const SqlChange &change, const Linha &linha, qint64 base) const
{
    const bool sent = enviou(linha, base);
    if (Cobranca::Envia(change) && !sent) return {};
    QStringList all = mudouDuplicata(change, linha, base) ? Cobranca::Juntas(linha.tabela) : QStringList();
    if (sent) all += Cobranca::FicamComoNoBanco(change, linha);
    if ((change.value("INICIO") || change.value("FIM")) && mudouFaixas(linha, base)) all << "INICIO" << "FIM";
    QStringList columns;
    for (const auto &[column, value] : change.values)
        if (SqlChange::isLiteral(value) && (all.contains(column) || m_novidades.mudou(linha, column, base)))
            columns << column << Cobranca::Seguem(linha.tabela, column);
    return columns;
}

// ---- What it makes of a change -------------------------------------------------------------------------------------

bool AplicacaoNaMatriz::realiza(const Mudanca &mudanca, const SqlChange &change, const std::optional<Linha> &linha,
                                qint64 codigo)
{
    const auto inStock = linha ? EstoqueDosItens::De(change, *linha) : std::vector<EstoqueDosItens::Item>();
    const bool done = Aplicacao::realiza(mudanca, change, linha, codigo);
    if (done && linha) {
        // The row that is on its way to the branch doesn't know of this. Under its former key it would stay there, too.
        if (const Linha now = linha->depoisDe(change); m_novidades.devolveu(now, mudanca.base)) {
            devolve(*linha);
            devolve(now);
        }
        std::ranges::move(Cobranca::Soltos(change, *linha), std::back_inserter(m_soltos));
        if (linha->tabela == Cobranca::guardadas) m_guardadas.emplace_back(*linha, mudanca);
        if (const auto entered = mudanca.copia() ? std::nullopt : Repetidos::Lancamento(change))
            m_lancados.try_emplace(entered->id(), *entered, mudanca);
    }
    acertaEstoque(mudanca, change, inStock);
    return done;
}

bool AplicacaoNaMatriz::inclui(const Mudanca &mudanca, const SqlChange &change, const std::optional<Linha> &linha)
{
    if (!linha) {
        executaInclusao(change, Linha::comando(mudanca.script));
        return true;
    }
    if (mudouDuplicata(change, *linha, mudanca.base)) {
        recusaItem(mudanca, change, *linha);
        return false;
    }
    if (ficamOutrasLinhas(mudanca, change, *linha) || ficaOutroDaRota(mudanca, change, *linha) ||
        saiuComADona(mudanca, change, *linha))
        return false;
    if (linha->existe()) {
        const SqlChange others = linha->diferenca(change);
        if (others.values.empty()) return false;
        if (!mudanca.copia()) avisaDoSegundo(mudanca, others, *linha);
        devolve(*linha);
        return false;
    }
    if (Linha now = *linha; mudanca.copia() && m_diario.renomeia(now)) {
        devolve(*linha); // the row is here, under another key
        devolve(now);
        return false;
    }
    executaInclusao(change, Linha::comando(mudanca.script));
    const std::optional<Linha> document = DocumentoInteiro::Da(change);
    if (m_novidades.excluiu(*linha, mudanca.base) || (document && vaiDeVolta(*document)))
        devolve(*linha); // it will hear of the deletion before
    m_novidades.renasce(*linha);
    return true;
}

// The same customer was registered twice. What was typed there, and is otherwise here, stands on the lists.
void AplicacaoNaMatriz::avisaDoSegundo(const Mudanca &mudanca, SqlChange outros, const Linha &linha)
{
    if (!soOQueFoiDigitado(outros)) return;
    avisa(mudanca.com(linha.alteracaoPara(outros)),
          "Já estava cadastrado na matriz com outros dados, que ficaram valendo.");
}

// The head office has corrected the document of this line, or deleted it. The branch gets the line as it is here.
bool AplicacaoNaMatriz::ficamOutrasLinhas(const Mudanca &mudanca, const SqlChange &change, const Linha &linha)
{
    const std::optional<Linha> document = DocumentoInteiro::Da(change);
    if (!document || !m_novidades.mudou(*document, change.table, mudanca.base)) return false;
    if (change.kind == SqlChange::Insert && !mudanca.copia() && !DocumentoInteiro::TemOutraIgual(change))
        avisa(mudanca, document->existe() ? "A matriz também corrigiu este documento: ficaram os itens dela."
                                          : "A matriz havia excluído o documento deste item.");
    devolve(linha);
    m_novidades.decide(*document, change.table);
    if (change.kind == SqlChange::Insert) m_novidades.exclui(linha);
    return true;
}

// Two enter the prices and tax rules of a new route; or one deletes a price to enter it anew, and it stays, as it was
// raised here.
bool AplicacaoNaMatriz::ficaOutroDaRota(const Mudanca &mudanca, const SqlChange &change, const Linha &linha)
{
    const auto isUnknownThere = [&](const Linha &other) {
        return other.id() != linha.id() && (m_novidades.mudou(other, "COD_ROTA", mudanca.base) ||
                                            mudouFaixa(other, mudanca.base) || vaiDeVolta(other));
    };
    if (mudanca.copia() || std::ranges::none_of(DocumentoInteiro::ConcorremNaRota(change), isUnknownThere))
        return false;
    if (!DocumentoInteiro::TemOutraIgual(change))
        avisa(mudanca, change.value("CONTRIBUINTE")
                           ? "A rota já havia recebido uma regra para este pagador: ficou a que a matriz tem, pois de "
                             "duas não valeria nenhuma. Para usar esta, exclua antes a outra."
                           : "A rota já havia recebido este preço: ficou o que a matriz tem, para não ser cobrado "
                             "duas vezes. Para usar este, exclua o outro.");
    devolve(linha);
    m_novidades.exclui(linha);
    return true;
}

// The right of a user, or a state of a manifest's way, that the head office has deleted: it would have gone with them.
bool AplicacaoNaMatriz::saiuComADona(const Mudanca &mudanca, const SqlChange &change, const Linha &linha)
{
    const auto isGone = [&](Linha owner) {
        return m_novidades.excluiu(owner, mudanca.base) && !owner.existe() && !m_diario.renomeia(owner);
    };
    if (std::ranges::none_of(Troca::Donas(change), isGone)) return false;
    if (!mudanca.copia()) avisa(mudanca, "A matriz havia excluído o registro de que este faz parte.");
    devolve(linha);
    return true;
}

// A bill stays on its invoice, or off it, as the head office has it.
void AplicacaoNaMatriz::recusaItem(const Mudanca &mudanca, const SqlChange &change, const Linha &item)
{
    if (item.existe() == (change.kind == SqlChange::Delete)) {
        avisa(mudanca, Cobranca::Falta(change, item));
        const Linha invoice = *Cobranca::DuplicataDoItem(item);
        m_itensRecusados << invoice.id();
        m_novidades.decide(invoice, Cobranca::itens);
    }
    devolve(item);
}

bool AplicacaoNaMatriz::altera(const Mudanca &mudanca, SqlChange change, const std::optional<Linha> &linha,
                               QString &feita)
{
    QString script = Linha::comando(mudanca.script);
    if (!linha) {
        database().execute(script);
        return true;
    }
    if (Cobranca::Envia(change))
        script = linha->alteracaoPara(change); // what a bank has it has, though it is paid here
    const size_t wanted = change.values.size();
    mantemDecididas(mudanca, change, *linha);
    if (change.values.empty()) return false;
    if (change.values.size() < wanted) script = feita = linha->alteracaoPara(change);
    // It counted from another value than ours: it gets the result.
    if (std::ranges::any_of(change.values, [&](const auto &value) {
            return !SqlChange::isLiteral(value.second) && m_novidades.mudou(*linha, value.first, mudanca.base);
        }))
        devolve(*linha);
    if (executaAlteracao(change, script, *linha) > 0 || linha->existeDepoisDe(change)) {
        m_novidades.mudaDeChave(change, *linha);
        avisaDoBanco(mudanca, change, *linha);
        if (linha->tabela == u"CTRC" && (cruzam({"COD_DUPLICATA"}, Cobranca::doCtrc, change, *linha, mudanca.base) ||
                                         cruzam({"CANCELADO"}, {"DATA_ENTREGA"}, change, *linha, mudanca.base)))
            m_corrigidos.emplace_back(*linha, mudanca);
        if (const auto bill = Cobranca::Anulado(change, *linha);
            bill && m_novidades.mudou(*bill, "COD_DUPLICATA", mudanca.base))
            m_corrigidos.emplace_back(*bill, mudanca);
        return true;
    }
    return linha->existe() ? naoPermite(mudanca, *linha) : haviaExcluido(mudanca, change, *linha);
}

bool AplicacaoNaMatriz::haviaExcluido(const Mudanca &mudanca, const SqlChange &change, const Linha &linha)
{
    if (Linha now = linha; !m_novidades.excluiu(linha, mudanca.base) || m_diario.renomeia(now))
        espera("O registro não existe aqui.");
    avisa(mudanca, Cobranca::Envia(change) ? Cobranca::AvisarOBanco(linha) : "A matriz o havia excluído.");
    if (const Linha later = linha.depoisDe(change); later.id() != linha.id()) {
        m_novidades.excluiTambem(later, linha);
        devolve(later);
    }
    return false;
}

// On what the head office has decided its values stay.
void AplicacaoNaMatriz::mantemDecididas(const Mudanca &mudanca, SqlChange &change, const Linha &linha)
{
    SqlChange rest = change, lost = Troca::Tira(rest, decididas(change, linha, mudanca.base));
    if (lost.values.empty() || !linha.existe()) return;
    if (const auto oursStands = ficaAChave(lost, change, linha)) {
        m_ficaram.emplace_back(linha, lost); // the branch hears of both keys, and then of the one that stands
        Troca::Tira(lost, daSefaz);
        if (*oursStands) Troca::Tira(change, daSefaz);
        if (lost.values.empty()) return;
    }
    if (Cobranca::Livre(change, linha) && !mudouDuplicata(change, linha, mudanca.base)) {
        m_ficaram.emplace_back(linha, lost); // it hears first of what the bill had been here
        m_novidades.libera(linha, Cobranca::Juntas(linha.tabela));
        return;
    }
    Troca::Tira(change, Troca::Colunas(lost));
    QStringList others; // that the row doesn't have already, with what makes sense only with them
    for (const QString &column : Troca::Colunas(linha.diferenca(lost)))
        others += Novidades::Juntas(linha.tabela, column);
    if (const SqlChange refused = Troca::Tira(lost, others); !refused.values.empty())
        recusaValores(mudanca, refused, linha);
}

// The branch hears of the values that stand; its own go on the lists.
void AplicacaoNaMatriz::recusaValores(const Mudanca &mudanca, SqlChange lost, const Linha &linha)
{
    for (const QString &column : Troca::Colunas(lost))
        if (DocumentoInteiro::Juntos(linha.tabela).contains(column)) m_novidades.decide(linha, column);
    if (m_perdida) devolve(linha);
    m_ficaram.emplace_back(linha, lost);
    if (m_itensRecusados.contains(linha.id())) Troca::Tira(lost, Cobranca::SeguemItens()); // its value is theirs
    ListaDePendencias::TiraAnotacoes(lost);
    if (lost.values.empty()) return;
    const bool sends = Cobranca::Envia(SqlChange::parse(mudanca.script));
    const QString toDo = sends ? Cobranca::DoisBoletos(lost) : Cobranca::Falta(lost, linha);
    Cobranca::TiraBoleto(lost);
    avisa(mudanca.com(linha.alteracaoPara(lost)), toDo.isEmpty() ? ficouODela : toDo);
}

// Of two new plates for one lorry the one that is known here stands. The branch hears of it as of any change.
void AplicacaoNaMatriz::mantemChave(const Mudanca &mudanca, SqlChange &change, const Linha &linha)
{
    if (change.kind != SqlChange::Update) return;
    const SqlChange lost = Troca::Tira(change, linha.chave);
    if (lost.values.empty()) return;
    avisa(mudanca.com(linha.alteracaoPara(lost)), ficouODela);
    m_diario.chamaAinda(linha.depoisDe(lost), linha);
    devolve(linha.depoisDe(lost)); // it may have got the row anew beside its own
}

// A band of a price gives way to the one beside it, which that branch has let reach over it: where it was only raised
// here, both would be charged.
static bool daLugar(const Linha &linha)
{
    const QString faixa = "select 1 from TABELA_COMPOSICAO where INICIO > 0 and " + linha.onde();
    return linha.tabela == u"TABELA_COMPOSICAO" && !Dados->IB_Frelvano.value(faixa).isNull();
}

bool AplicacaoNaMatriz::exclui(const Mudanca &mudanca, const SqlChange &change, std::optional<Linha> linha,
                               QString &feita)
{
    if (!linha) return executaExclusao(mudanca, Linha::comando(feita), linha, {});
    if (mudanca.copia() && !mudanca.perdida) { // who was asked for the row doesn't have it either
        if (!linha->existe()) m_novidades.exclui(*linha);
        return false;
    }
    // A row that got another key before that branch had heard of it was changed. An older plate may be another's.
    if (Linha now = *linha; !linha->existe() && (m_chaves.renomeia(now) ||
                                                 (m_diario.renomeia(now) && m_novidades.mudou(now, mudanca.base)))) {
        linha = now;
        feita = now.exclusao();
    }
    const Mudanca today = mudanca.com(feita);
    if (mudouDuplicata(change, *linha, mudanca.base)) {
        recusaItem(today, change, *linha);
        return false;
    }
    const std::vector<Linha> all = queSairiam(*linha);
    if (!all.empty() && ficamOutrasLinhas(mudanca, change, *linha)) return false;
    const auto mudou = [&](const Linha &each) { return m_novidades.mudou(each, mudanca.base); };
    if (mudouFaixas(*linha, mudanca.base) || (!daLugar(*linha) && std::ranges::any_of(all, mudou)))
        return mantem(today, all, "A matriz o havia alterado: continua cadastrado.");
    return executaExclusao(today, Linha::comando(feita), linha, all);
}

// Of an invoice that one side sent while the other changed, received or cancelled it.
void AplicacaoNaMatriz::avisaDoBanco(const Mudanca &mudanca, const SqlChange &change, const Linha &linha)
{
    const bool both = Cobranca::Envia(change)
                          ? m_novidades.mudou(linha, "VALOR", mudanca.base) ||
                                m_novidades.mudou(linha, "DATA_VENCIMENTO", mudanca.base)
                          : Cobranca::MudaTitulo(change) && m_novidades.mudou(linha, Cobranca::enviada, mudanca.base);
    const QString toDo = both ? Cobranca::AvisarOBanco(linha) : QString();
    if (toDo.isEmpty()) return;
    const QString sending = " UPDATE DUPLICATA SET " + Cobranca::enviada + " = 'T' WHERE " + linha.onde();
    avisa(mudanca.com(sending), toDo);
}

// One side has changed some of these columns, the other some of those; neither knew.
bool AplicacaoNaMatriz::cruzam(const QStringList &umas, const QStringList &outras, const SqlChange &change,
                               const Linha &linha, qint64 base) const
{
    const auto isNews = [&](const QString &column) { return m_novidades.mudou(linha, column, base); };
    const auto isWritten = [&](const QString &column) { return change.value(column) != nullptr; };
    return (std::ranges::any_of(umas, isWritten) && std::ranges::any_of(outras, isNews)) ||
           (std::ranges::any_of(outras, isWritten) && std::ranges::any_of(umas, isNews));
}

// ---- What follows from it -------------------------------------------------------------------------------------------

void AplicacaoNaMatriz::acertaEstoque(const Mudanca &mudanca, const SqlChange &change,
                                      const std::vector<EstoqueDosItens::Item> &antes)
{
    if (antes.empty()) return;
    m_julgadas << mudanca.identidade;
    int number = 0;
    for (const QString &script : EstoqueDosItens::Acertos(change, antes, !mudanca.copia())) {
        database().execute(script);
        m_registros.push_back({script, 0, 0, acertoDe(mudanca.identidade, number++)});
    }
}

// Its stock was counted, though it is never made.
void AplicacaoNaMatriz::larga(const Mudanca &mudanca, const Linha &linha)
{
    const SqlChange change = SqlChange::parse(mudanca.script);
    acertaEstoque(mudanca, change, EstoqueDosItens::De(change, linha));
}

// A bill may have come onto an invoice here while a branch that hadn't heard of it cancelled just that invoice.
void AplicacaoNaMatriz::liberaPerdidos()
{
    for (const Linha &ctrc : std::exchange(m_soltos, {})) {
        if (!Cobranca::Perdido(ctrc)) continue;
        const QString script =
            " UPDATE CTRC SET COD_DUPLICATA = null, COD_FILIAL_DUPLICATA = null WHERE " + ctrc.onde();
        database().execute(script);
        m_registros.push_back({script});
    }
}

// One person at a time has an invoice in custody: of two that got it apart, the one who is known here.
void AplicacaoNaMatriz::liberaGuardadas()
{
    const auto withHold = [](const Linha &item, const char *value) {
        return item.alteracaoPara({SqlChange::Update, item.tabela, {}, {{"BLOQUEADO", value}}, {}});
    };
    for (const auto &[item, mudanca] : std::exchange(m_guardadas, {})) {
        const QString held = "select 1 from " + item.tabela + " where BLOQUEADO = 'T' and " + item.onde();
        const QString again = withHold(item, "'T'"), release = withHold(item, "'F'"),
                      toDo = Cobranca::Falta(SqlChange::parse(again), item);
        if (toDo.isEmpty() || database().value(held).isNull()) continue;
        database().execute(release);
        m_registros.push_back({release});
        avisa(mudanca.com(again), toDo);
    }
}

void AplicacaoNaMatriz::avisaDosCorrigidos()
{
    for (const auto &[ctrc, mudanca] : std::exchange(m_corrigidos, {})) {
        const bool withDiscount = SqlChange::parse(mudanca.script).value(Cobranca::descontoDoCtrc) ||
                                  m_novidades.mudou(ctrc, Cobranca::descontoDoCtrc, mudanca.base);
        if (const auto toDo = Cobranca::AcertoDaDuplicata(ctrc, withDiscount))
            avisa(mudanca.com(toDo->script), toDo->motivo);
    }
}

void AplicacaoNaMatriz::avisaDosRepetidos()
{
    for (const auto &[id, entered] : std::exchange(m_lancados, {})) {
        const auto &[linha, mudanca] = entered;
        const auto repetido = Repetidos::De(linha);
        const auto isNews = [&](const QString &column) {
            return m_novidades.mudou(repetido->outro, column, mudanca.base);
        };
        if (repetido && (isNews(repetido->outro.chave[0]) || isNews("DATA_EMISSAO"))) // goods that come in begin a bill
            avisa(mudanca.com(Repetidos::Anotacao(linha)), repetido->motivo);
    }
}

void AplicacaoNaMatriz::conclui()
{
    liberaPerdidos();
    liberaGuardadas();
    avisaDosCorrigidos();
    avisaDosRepetidos();
    for (const QString &made : ListaDePendencias::RiscaOQueVale(true)) contaATodas(made);
}

void AplicacaoNaMatriz::contaATodas(const QString &script) { m_registros.push_back({script}); }

void AplicacaoNaMatriz::devolve(const Linha &linha)
{
    Aplicacao::devolve(linha);
    if (m_perdida) m_paraTodas << linha.id();
}

void AplicacaoNaMatriz::registraDevolvidas()
{
    for (const auto &[linha, perdida] : std::exchange(m_ficaram, {}))
        if (linha.existe()) m_registros.push_back({linha.alteracao(perdida), 0, m_de.filial});
    Aplicacao::registraDevolvidas();
}

// The branch hears also that there is none.
void AplicacaoNaMatriz::registra(const Linha &devolvida)
{
    const QString script = devolvida.inclusao();
    m_registros.push_back({script.isEmpty() ? devolvida.exclusao() : script, 0,
                           m_paraTodas.contains(devolvida.id()) ? 0 : m_de.filial, Mudanca::novaCopia()});
}
