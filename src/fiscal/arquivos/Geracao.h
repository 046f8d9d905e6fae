// What the three kinds of files are made with: rows that pass once, a run that somebody may watch, shares of a total.
#pragma once

#include "data/statement.h"
#include "fiscal/Periodo.h"

#include <QHash>

// The rows of a query, from the first to the last; none is kept. Columns are named by literals.
//
//     for (Linhas ctrc(sql, periodo.parametros()); ctrc.proxima();) soma += ctrc.valor("VALOR_TOTAL");
class Linhas
{
public:
    Linhas(const QString &sql, const QVariantMap &valores);
    bool proxima();

    const QVariant &operator[](const char *coluna) const { return m_linha[indice(coluna)]; }
    QString texto(const char *coluna) const { return (*this)[coluna].toString().trimmed(); }
    Money valor(const char *coluna) const;
    QDate data(const char *coluna) const { return (*this)[coluna].toDate(); }
    void troca(const char *coluna, const QVariant &valor) { m_linha[indice(coluna)] = valor; }

private:
    size_t indice(const char *coluna) const; // throws std::logic_error for a name that the query lacks

    Statement m_consulta;
    std::vector<QVariant> m_linha;
    mutable QHash<const void *, size_t> m_indices;
};

// Which document N is, whose type is T, and the model that both files give it.
inline const QString colunasDoRecebido = " N.MODELO, N.SERIE, N.CHAVE_FISCAL, T.DESCRICAO as TIPO, T.CODIGO_FISCAL ";
QString ModeloRecebido(const Linhas &nota);

Money ComoValor(const QVariant &numero); // whatever kind of number; null is zero

// A file while it is being made. Either function may throw to stop it.
struct Geracao
{
    std::function<void(const QString &titulo, int linhas)> etapa = [](const QString &, int) {};
    std::function<void()> passo = [] {};
    QStringList pendencias; // what the user should mend; the file is written all the same

    static int Quantas(const QString &de, const Periodo &periodo); // "select count(*) from" that
    void conta(const QString &titulo, const QString &de, const Periodo &dias) { etapa(titulo, Quantas(de, dias)); }
    void confere(const Periodo &periodo);     // names the CT-es that the authority has otherwise
    void deixaFora(const QStringList &notas); // names them
};

// Divides amounts by weights so that the shares add up to the cent.
class Rateio
{
public:
    explicit Rateio(Money pesos) : m_pesos(pesos) {}
    void proximo(Money peso);
    Money parte(Money total) const; // of the latest weight

private:
    Money m_pesos, m_antes, m_ate;
    int m_partes = 0;
};
