// Invoices on paper: the forms with their bills and slips, and the protocols for those handed over in person.
#pragma once

#include "data/memorytable.h"
#include "data/query.h"
#include "finance/invoices/Duplicata.h"
#include "report/report.h"

namespace Duplicatas {

inline const QString imagemDoCabecalho = QStringLiteral("Cabecalho.jpg"); // beside the program

// Opens the invoices with these numbers, as the forms need them: of one branch or, when that is null, of all.
void AbreIntervalo(Query &duplicatas, qint64 inicio, qint64 fim, const QVariant &filial);

// Prints or mails these, as the window for it does (ImpressaoDuplicatas.cpp).
void Imprime(qint64 primeira, qint64 ultima, qint64 filial, bool porEmail = false);

class Formularios
{
public:
    explicit Formularios(const DataSet &duplicatas); // as AbreIntervalo has opened them

    void Junta(); // their current one
    void Esvazia();
    const QList<Chave> &duplicatas() const { return m_chaves; }

    Report Boletos();        // for the customer
    Report ViaParaArquivo(); // for him to sign

private:
    Report Relatorio(bool paraArquivo);
    QVariantMap Ficha();
    QVariantMap JuntaCtrcs();

    const DataSet &m_duplicata;
    QList<Chave> m_chaves;
    QHash<qint64, DataRow> m_convenios, m_filiais;
    MemoryTable cdsDuplicata, cdsCTRC;
    Query qrItens;
};

void MarcaImpressas(const QList<Chave> &duplicatas);

// One for each customer of the local delivery area, with his first five invoices, from the branch of the first.
class Protocolos
{
public:
    explicit Protocolos(DataSet &duplicatas);
    Report Relatorio();

private:
    MemoryTable cdsProtocolo;
};

} // namespace Duplicatas
