// The head office judges each change by what its branch didn't know yet (Novidades). What it has decided itself stands;
// the branch hears of it, and the other value goes on the lists.
#pragma once

#include "admin/sync/Aplicacao.h"
#include "admin/sync/EstoqueDosItens.h"
#include "admin/sync/Novidades.h"

class AplicacaoNaMatriz : public Aplicacao
{
public:
    AplicacaoNaMatriz(Diario &diario, const Vizinho &de, qint64 base);

    void aplica(const Mudanca &mudanca) override;
    void tentaPendentes() override;
    void conclui() override;
    void devolve(const Linha &linha) override;

private:
    bool jaJulgou(const Mudanca &mudanca);

    // ---- On what has it decided? ----
    bool mudouDuplicata(const SqlChange &change, const Linha &linha, qint64 base) const;
    bool mudouFaixas(const Linha &linha, qint64 base) const;
    bool mudouFaixa(const Linha &preco, qint64 base) const;
    bool enviou(const Linha &duplicata, qint64 base) const;
    QStringList decididas(const SqlChange &change, const Linha &linha, qint64 base) const;

    // ---- What it makes of a change ----
    bool inclui(const Mudanca &mudanca, const SqlChange &change, const std::optional<Linha> &linha) override;
    bool altera(const Mudanca &mudanca, SqlChange change, const std::optional<Linha> &linha, QString &feita) override;
    bool exclui(const Mudanca &mudanca, const SqlChange &change, std::optional<Linha> linha, QString &feita) override;
    bool realiza(const Mudanca &mudanca, const SqlChange &change, const std::optional<Linha> &linha,
                 qint64 codigo) override;
    void mantemDecididas(const Mudanca &mudanca, SqlChange &change, const Linha &linha);
    void recusaValores(const Mudanca &mudanca, SqlChange lost, const Linha &linha);
    void mantemChave(const Mudanca &mudanca, SqlChange &change, const Linha &linha) override;
    bool ficamOutrasLinhas(const Mudanca &mudanca, const SqlChange &change, const Linha &linha);
    bool ficaOutroDaRota(const Mudanca &mudanca, const SqlChange &change, const Linha &linha);
    bool saiuComADona(const Mudanca &mudanca, const SqlChange &change, const Linha &linha);
    void recusaItem(const Mudanca &mudanca, const SqlChange &change, const Linha &item);
    bool haviaExcluido(const Mudanca &mudanca, const SqlChange &change, const Linha &linha);
    void avisaDoSegundo(const Mudanca &mudanca, SqlChange outros, const Linha &linha);
    void avisaDoBanco(const Mudanca &mudanca, const SqlChange &change, const Linha &linha);
    bool cruzam(const QStringList &umas, const QStringList &outras, const SqlChange &change, const Linha &linha,
                qint64 base) const;

    // ---- What follows from it ----
    void acertaEstoque(const Mudanca &mudanca, const SqlChange &change,
                       const std::vector<EstoqueDosItens::Item> &antes);
    void larga(const Mudanca &mudanca, const Linha &linha) override;
    void liberaPerdidos(); // bills that no invoice charges, though they name one
    void liberaGuardadas();
    void avisaDosCorrigidos();
    void avisaDosRepetidos();
    void contaATodas(const QString &script) override;
    void registraDevolvidas() override;
    void registra(const Linha &devolvida) override;

    Novidades m_novidades;
    QSet<QString> m_julgadas;                            // changes of lines of the stock
    std::vector<Linha> m_soltos;                         // bills that their invoices may have let go
    std::vector<std::pair<Linha, Mudanca>> m_corrigidos; // bills, while others invoiced or delivered them
    std::vector<std::pair<Linha, Mudanca>> m_guardadas;  // invoices that were given into custody, or taken back
    QSet<QString> m_itensRecusados;                      // invoices
    std::vector<std::pair<Linha, SqlChange>> m_ficaram;  // values that the branch gets as they are now
    bool m_perdida = false;                              // the change had been lost here: all branches may have it
    QSet<QString> m_paraTodas;                           // rows that go back to all, therefore

    std::map<QString, std::pair<Linha, Mudanca>> m_lancados; // new bills and payables, by their ids
};
