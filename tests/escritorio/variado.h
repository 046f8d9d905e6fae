// An office whose clerks do work of every kind, drawn by lot: each payer, service, border and branch, corrections,
// complements, annulments with their replacements, lorries and insurers, discounts, reversals, and what the office
// spends. Days go by meanwhile. They also make mistakes, and each office has set the program in its own way. The same
// seed does the same work.
#pragma once

#include "app/DataModulo.h"
#include "base/clock.h"
#include "pricing/Frete.h"
#include "sorteado.h"

class Variado : public Sorteado
{
public:
    // In some offices nothing coincides that may differ (desigual.cpp). Only a clerk who is alone there knows their
    // counters.
    explicit Variado(quint32 semente, bool nadaCoincide = false);

    // The settings that aren't as in most offices, and what the program refused, each with its job. A fault of the
    // program itself ends the work, as does what no owner would accept.
    QStringList trabalha(int tarefas);
    void trabalhaNa(int filial);
    // Finds out what became of what the authority hasn't answered.
    void pergunta();

protected:
    std::vector<Tarefa> semResposta(); // of the branch in which he works
    void conheceOMundo();              // once in each database, before any work
    std::vector<Tarefa> tarefas();
    virtual Carga novaCarga(); // from the branch in which he works
    // That what was just done is as it should be.
    virtual void confere(bool certo, const QString &senao) const;

private:
    // ---- desigual.cpp ----
    void separaTudo();
    void contaDaqui();
    void contaPorTodas();
    void difere(Carga &carga);
    // ---- precos.cpp ----
    void variaPrecos();
    static QVariant promocaoDe(const QVariant &tabela, int rota); // these days; null: none
    static Money peloPapel(const CargaDoFrete &carga, int tipo, Money outras, int rota, const QVariant &tabela);
    void conferePreco(qint64 ctrc);
    Tela::Valores aParte();
    Compra novaCompra();
    // ---- ajustes.cpp ----
    void ajustaPrograma();
    std::vector<Tarefa> dosImpostos(); // of an office that has the program for itself
    void mudaRegime();
    void mudaAliquota(qint64 regra);

    // What is entered today may be of some days ago, and so of last month.
    QDate haPouco() { return Clock::today().addDays(m_nadaCoincide ? -sorteia(0, 9) : 0); }
    QDate diaDaEntrega() override { return haPouco(); }
    QString um(const QStringList &todos) { return todos[sorteia(0, int(todos.size()) - 1)]; }
    static inline const QString mudouSe = "52998224725", fazendeiro = "11144477735"; // conheceOMundo()
    static inline const QString autorizado = "PROTOCOLO_TRANSMISSAO is not null";
    // A reception leaves the kind of its bill open.
    static inline const QString comMercadoria = "coalesce(TIPO_CTRC, 'NORMAL') in ('NORMAL', 'SUBSTITUIÇÃO')";
    QString digitadosAqui(); // the latest that he remembers
    // Of the branch in which he works.
    qint64 ctrc(const QString &condicao);
    static QVariant doCtrc(const QString &dado, qint64 ctrc);
    qint64 manifesto(const QString &condicao);
    qint64 conta(const QString &condicao);

    qint64 duplicata(const QString &condicao)
    {
        return umDos("select COD_DUPLICATA from DUPLICATA where CANCELADO = 'F' and " + condicao);
    }

    Tela::Valores pagador();
    Tela::Valores servico();
    Tela::Valores engano();
    static void cruzaFronteira(Tela ctrc, bool paraFora);
    void digita();
    void recusaSuspensos(qint64 ctrc);
    void recebeMercadoria();
    void entregaNoGalpao(qint64 ctrc);
    void desfazEntrega(qint64 entrega);
    void corrigePorCarta(qint64 ctrc);
    void corrigeEndereco(qint64 ctrc);
    void gasta();
    void corrigeCompra(qint64 nota);
    void corrigeRecibo(qint64 rpa);
    void viaja();
    void mudaNaEstrada(qint64 manifesto);
    void corrige(qint64 ctrc);
    void complementa(qint64 ctrc);
    qint64 emite(Carga carga, const Tela::Valores &valores);
    void anulaESubstitui(qint64 ctrc);
    void cobraSozinho(qint64 ctrc);
    Tela::Valores condicoesDaDuplicata();
    void remeteUma(qint64 duplicata);
    void retomaCobranca(qint64 duplicata);
    void mudaCobranca(qint64 duplicata);

    // ---- balcao.cpp ----
    std::vector<Tarefa> doBalcao();
    void fechaMes();
    void incluiNotas(Tela ctrc, const NotaDeTeste &primeira);
    void cotaEDigita();
    void levaGado();
    void fazMudanca();
    void devolve(qint64 ctrc);
    void transmiteEmLote();
    void conferePapel(qint64 ctrc); // its DACTE
    void trocaNota(qint64 ctrc);
    void reimprime(qint64 ctrc);
    void etiqueta(qint64 ctrc);
    void acertaData(qint64 ctrc);
    void entregaDaOutraFilial();
    void suspende(const QString &cnpj);

    // ---- retaguarda.cpp ----
    std::vector<Tarefa> daRetaguarda();
    qint64 daFilial(const char *coluna, const QString &tabela, const QString &condicao = "1 = 1");
    // Opens a register at this row. He corrects it, thinks better of that, or deletes it.
    void mudaDeIdeia(const QString &entrada, const char *chave, qint64 numero, const Tela::Passo &correcao);
    Tela::Passo umaDas(const QList<Tela::Valores> &correcoes);
    QList<ItemDeEstoque> itens(bool comPreco);
    Tela::Passo outrosItens(bool comPreco);
    void parcela(qint64 conta);
    void chegaExtrato(qint64 cheque);
    Money despacha(const Carga &carga); // with a dispatch note; its freight
    void mudaColeta(qint64 coleta);
    void recebeNaDuplicata(qint64 duplicata);
    void mudaCliente();
    void reajusta();

    // ---- novidades.cpp ----
    std::vector<Tarefa> dasNovidades();
    void atendeNovo();
    void mandaCarta(qint64 carta);
    void cobraMinutas();
    void cobraSemCtrc(const QVariant &cnpj, Money valor, const QString &porque);
    static inline const QString minutas = "MINUTAS DO MÊS"; // so such an invoice is marked

    // ---- contratempos.cpp ----
    std::vector<Tarefa> doContratempo();
    void recebeVarias(qint64 duplicata);
    void mostraOQueDeve(const QVariant &cliente);
    void fechaAOutraFilial();
    static inline const QString resto = "RESTO DE OUTRAS"; // so its invoice is marked

    const bool m_nadaCoincide;
    QStringList m_ajustes;               // those that aren't as in most offices
    std::map<qint64, Money> m_aliquotas; // of each tax rule, outside the Simples
    // ---- dinheiro.cpp ----
    static inline const QString parceiro = "90770007000185"; // another carrier
    static inline const QString outraSeguradora = "90830013000109";
    std::vector<Tarefa> doDinheiro();
    void andaCheque(qint64 cheque);
    Tela::Passo chequeDeAlguem();
    void repassaCheque(qint64 conta);
    void recebeEmCheque(qint64 duplicata);
    void transferePorCheque();
    void recebeDoBanco(qint64 duplicata);
    void imprimeBoleto(qint64 duplicata);
    void acertaComMotorista();

    std::map<qint64, Carga> &cargas() { return m_cargas[Dados->qrFilial.integer("COD_FILIAL")]; }
    std::map<qint64, std::map<qint64, Carga>> m_cargas; // of the bills that he has typed, by branch
    qint64 m_contando = 1;              // the branch whose counter of bills is in use, if each has its own
    std::map<qint64, int> m_contadores; // those of the others
    std::optional<Clock::Fixed> m_relogio;
};
