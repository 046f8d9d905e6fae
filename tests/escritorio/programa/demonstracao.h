// The made-up carrier's business, one day after the other.
#pragma once

#include "escritorio/escritorio.h"

#include <random>

class Sefaz;

class Demonstracao : public Escritorio
{
public:
    Demonstracao(Sefaz &sefaz, QDate hoje);

    // ---- fretes.cpp ----
    void clientes();
    void fretesDoDia();
    void cobrancaDoDia();
    void casosRaros(); // one of each state that the days don't bring
    // ---- despesas.cpp ----
    void cadastros();
    void despesasDoDia();

private:
    static inline const QString joaquim = "90030040051", celia = "90040050050", posto = "90780008000100";

    int sorteia(int de, int ate) { return de + int(m_sorte() % unsigned(ate - de + 1)); }
    Carga novaCarga(int rota);
    qint64 emite(const Carga &carga);
    void chegam();
    void partem();

    void abastece();
    void contasDoMes();
    void pagaVencidas();
    void movimentaEstoque();
    void cheques();

    Sefaz &m_sefaz;
    const QDate m_hoje;
    std::mt19937 m_sorte; // the same at every run
    int m_nota = 1200, m_viagens = 0;
    struct NaEstrada
    {
        Viagem viagem;
        qint64 manifesto;
    };
    QList<NaEstrada> m_naEstrada;
    QList<qint64> m_emEntrega;
};
