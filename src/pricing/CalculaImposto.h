// The ICMS on a freight, by the rules that are kept for its route. Quotes, bills of lading and dispatch notes calculate
// it once their composition and total are there.
#pragma once

#include "data/query.h"
#include "pricing/Frete.h"

#include <optional>

bool EhContribuinte(const QString &inscricao); // has a number there, not just a word like "ISENTO"

// Who pays the freight, as the tax rules tell payers apart.
struct Tomador
{
    bool contribuinte = false; // has a state registration
    QString pessoa{};          // "J" a company, "F" a person
    qint64 regime = 0;         // CODIGO_REGIME_TRIBUTACAO, 0: none
    bool isento = false;       // says "ISENTO": for a dispatch note everybody else is a contributor

    static Tomador De(const DataSet &cliente); // a row with INSCRICAO and CNPJ, and a regime where it has one
};

struct FreteTributado
{
    using enum DocumentoDeFrete;
    DocumentoDeFrete tipo;
    DataSet &documento; // being edited: VALOR_TOTAL becomes the composition's sum, the tax columns are filled in
    ComposicaoFrete &composicao;
    qint64 rota;
    QVariant tabela; // its exceptions count, unless a promotion replaces it; null: no table (0 is the common one)
    // The promotion's table that priced the freight, null for none. Left out, today's promotion is looked up.
    std::optional<QVariant> promocao{};
    Tomador tomador;
    QString cifFob{};           // "C" the sender pays, "F" the recipient; empty: neither
    QString cnpj{};             // of the payer, for whom there may be exceptions
    bool totalDigitado = false; // a total typed by hand is not raised
};

// A rule's rate as documents have it: in hundredths, as the tax authority takes it. Below zero it only says that
// nothing is embedded.
Money Aliquota(const DataSet &regra);
// Opens `regras`, a query on IMPOSTOS_REGRAS, on the rule that applies; it is empty when there is none.
void AchaRegraDosImpostos(Query &regras, qint64 rota, const Tomador &tomador, const QString &cifFob,
                          DocumentoDeFrete tipo = DocumentoDeFrete::Conhecimento);
// The 80 % of the tax that a rule may give back. They are of the exact tax, not of the one in cents.
Money IcmsRestituido(Money base, Money aliquota, int casas = 2);
void CalculaImpostoNovo(Query &regras, const FreteTributado &frete);
