#include "finance/invoices/Numeracao.h"

#include "app/BancosDasFiliais.h"
#include "app/DataModulo.h"
#include "finance/invoices/Duplicata.h"

#include <limits>

namespace Duplicatas {

namespace {

// Branch 2 has 200001 to 299999, then 5200001 to 5299999, 10200001 and so on: two hundred thousand with seven digits,
// which most banks take. The head office counts in all ranges that are no branch's.
constexpr qint64 trecho = 100'000, volta = entreTrechos / trecho;
constexpr qint64 ultimo = std::numeric_limits<qint32>::max();

qint64 maiorAte(qint64 numero)
{
    return Dados->IB_Frelvano
        .value("select max(COD_DUPLICATA) from DUPLICATA where COD_DUPLICATA <= :numero", {{"numero", numero}})
        .toLongLong();
}

} // namespace

Numeracao::Numeracao() : m_separada(TrocaDados())
{
    if (!m_separada) return;
    m_filial = Dados->tbConfig.integer("COD_FILIAL");
    m_naMatriz = m_filial == Matriz();
    for (const DataRow &outra :
         Dados->IB_Frelvano.rows(m_naMatriz ? "select COD_FILIAL from INTEGRACAO_SITUACAO where MOMENTO > 0"
                                            : "select COD_FILIAL from FILIAL"))
        m_outras << outra["COD_FILIAL"].toLongLong();
    m_outras.remove(m_filial);
}

bool Numeracao::daqui(qint64 numero) const
{
    if (!m_separada) return true;
    const qint64 qual = numero / trecho;
    const bool primeiroDela = qual == m_filial || m_outras.contains(qual); // also of a branch 52
    const qint64 dona = primeiroDela ? qual : qual % volta;
    return dona == m_filial || (m_naMatriz && !m_outras.contains(dona));
}

qint64 Numeracao::maior() const
{
    qint64 numero = maiorAte(ultimo);
    while (numero > 0 && !daqui(numero)) numero = maiorAte(numero / trecho * trecho - 1);
    return numero;
}

qint64 Numeracao::proximo(qint64 contador, qint64 quantos) const
{
    if (!m_separada) return std::max(maior(), contador - 1) + 1;
    // A branch's counter may be the head office's, copied; and the head office may once have counted where it comes to.
    qint64 qual = m_naMatriz ? std::max(maior(), contador - 1) / trecho : m_filial;
    for (; qual <= ultimo / trecho; ++qual) {
        const qint64 antes = qual * trecho, depois = antes + trecho;
        if (!daqui(antes)) continue;
        qint64 dado = std::max(antes, maiorAte(depois - 1));
        if (contador <= depois) dado = std::max(dado, contador - 1);
        if (dado + quantos < depois) return dado + 1;
    }
    throw Recusa("Os números de duplicata desta filial acabaram. Fature na matriz");
}

qint64 ProximoNumero() { return Numeracao().proximo(Parametros()["NUM_DUPLICATA"].toLongLong()); }

void NuncaMais(qint64 numero)
{
    if (!Numeracao().daqui(numero)) return;
    Dados->IB_Frelvano.execute("update PARAMETROS_FATURAMENTO set NUM_DUPLICATA = :proximo "
                               "where coalesce(NUM_DUPLICATA, 0) < :proximo", {{"proximo", numero + 1}});
}

} // namespace Duplicatas
