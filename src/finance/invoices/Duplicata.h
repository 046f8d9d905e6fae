// What an invoice is and what may happen to it, without a window. It has no status column: paid, overdue, cancelled and
// sent follow from its fields. Each operation is all or nothing, and part of a transaction that is held.
#pragma once

#include "app/ValorDaDuplicata.h"
#include "data/datarow.h"
#include "data/query.h"

#include <optional>
#include <stdexcept>

namespace Duplicatas {

// Of an invoice or of a bill of lading: the same number may stand in several branches.
struct Chave
{
    qint64 numero = 0, filial = 0;

    static Chave de(const DataSet &linha, const char *numero = "COD_DUPLICATA", const char *filial = "COD_FILIAL");
    QVariantMap valores(QVariantMap outros = {}) const; // :numero and :filial
    auto operator<=>(const Chave &) const = default;
};
inline const QString daChave = QStringLiteral("DUPLICATA.COD_DUPLICATA = :numero and DUPLICATA.COD_FILIAL = :filial");

// For many of them: `faz` gets the condition of a hundred at a time. The columns are those of the key.
void EmLotes(const QList<Chave> &chaves, const char *numero, const char *filial,
             const std::function<void(const Sql &estas)> &faz);

// Why something was not done, for the user. Nothing was written.
struct Recusa : std::runtime_error
{
    explicit Recusa(const QString &motivo) : runtime_error(motivo.toStdString()) {}
    QString message() const { return QString::fromUtf8(what()); }
};

// ---- Amount and numbers ----
inline const QString sqlValorAPagar = ValorAPagarDa("DUPLICATA");
Money ValorAPagar(const DataSet &duplicata); // the same, of a row at hand

// Somebody still has to pay it.
inline const QString sqlEmAberto = "DUPLICATA.DATA_PAGAMENTO is null and DUPLICATA.CANCELADO is distinct from 'T'";

QString SeuNumero(Chave duplicata); // 1234 of branch 1 is "12341"
QList<Chave> ComNumero(qint64 numero);
DataRow Parametros(); // of invoicing, as they stand now
// The counter, or behind the highest invoice. A branch with a database of its own has a counter that was set apart: a
// bank knows a title by its number alone.
qint64 ProximoNumero(qint64 contador = Parametros()["NUM_DUPLICATA"].toLongLong());
void NuncaMais(Chave duplicata); // a bank or a customer may still have it: no later invoice gets its number
// Once the bank has an invoice these change only where the settings allow it.
inline const QStringList registradoNoBanco{"COD_CLIENTE",      "CNPJ",         "VALOR", "DESCONTO",
                                           "OUTROS_ACESCIMOS", "IDENTIFICADOR"};

// ---- The bank ----
// A slip belongs to its agreement and its number: when either changes, it goes. Due date and amount it follows, also
// when the bank has it.
struct DadosDoBoleto
{
    QString nossoNumero, codigoBarras;
};
inline const QVariantMap semBoleto{{"NOSSO_NUMERO", {}}, {"COD_BARRA", {}}, {"LINHA_DIGITAVEL", {}}};
QVariantMap CodigoDeBarras(const QString &barras); // the columns that have it: the line that is typed follows from it
// It stands in a remittance of this agreement. False, and nothing changes, when it is paid or cancelled.
bool MarcaEnviada(Chave duplicata, const DataRow &convenio, const DadosDoBoleto &boleto);

// Takes from its customer's register what it lacks of him. False when nothing changed.
bool CompletaPagador(const DataSet &duplicata);

enum class Entrega {
    Enviada,   // without a file
    NaoEnviada // taken back: its slip is void
};
// Ties it to the agreement and its kind of wallet. False, and nothing changes, when it is paid or cancelled.
bool EntregaAoBanco(Chave duplicata, qint64 convenio, Entrega entrega);
// How many of them have a slip at the bank that is void under this agreement; under none (0), each is.
qint64 PerdemBoleto(const QList<Chave> &duplicatas, qint64 convenio);

struct TituloNoBanco
{
    QDate vencimento;
    Money valor;
};
std::optional<TituloNoBanco> NoBanco(const DataSet &duplicata); // as its slip has it; nothing when it isn't there

// ---- Payment ----
// The row of three registers that return files write: paid by its slip, at the bank, in the bank's custody.
inline constexpr int doRetorno = 0;
// Writes these columns (DATA_PAGAMENTO, VALOR_PAGO, JUROS, ...). False when it is paid or cancelled already, or when a
// colleague has just changed what is to be paid.
bool Baixa(Chave duplicata, Money aPagar, const QVariantMap &pagamento);

void Renumera(Chave duplicata, qint64 novoNumero); // with its bills, calls and custody; throws Recusa

} // namespace Duplicatas
