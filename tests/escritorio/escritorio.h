// A clerk at the real program. Each job begins at the main window's menu or ribbon and goes through the windows, which
// are not shown. The test of the whole road, the made-up carrier's business and the stations under load are his work.
//
// `Dados` is open and somebody is logged in. A job that the program refuses throws (tela.h).
#pragma once

#include "app/principal/Principal.h"
#include "base/clock.h"
#include "nfe/nota.h"
#include "report/document.h"
#include "tela.h"

class Escritorio
{
public:
    Escritorio();
    ~Escritorio();

    Conversa conversa;
    std::vector<Document> impressos; // what the previews showed since the latest job began
    int movimento = 1, caixa = 2;    // its bank account, and the cash box

    // `entrada` is the name of a menu entry or of a ribbon button: "Cadastro.Setores", "btnCTRC".
    void aciona(const QString &entrada, const Tela::Passos &passos);
    void abre(const QString &entrada, const Tela::Passo &passo) { aciona(entrada, {passo}); }
    void cadastra(const QString &entrada, const Tela::Valores &valores);
    void trabalhaNa(int filial);
    static QVariant consulta(const QString &sql, const QVariantMap &valores = {});
    static QList<qint64> numeros(const QString &sql, const QVariantMap &valores = {});

    // ---- transporte.cpp ----
    struct Carga
    {
        NotaDeTeste nota; // who sends what to whom, and who pays
        int rota = 1;
        Tela::Passo complementa{}; // what else is filled in before the price
        qint64 recebida = 0;       // the bill that its reception has begun
        int tipo = 0;              // of goods; 0: as the settings have it
        Money cubado{};
        Money outras{}; // what is of the usual type of them, worth so much
    };
    static NotaDeTeste::Parte parte(const QString &cnpj); // a customer, as an NF-e would name him

    Money cota(const Carga &carga);
    qint64 pedeColeta(const Carga &carga);
    qint64 recebeMercadoria(const Carga &carga);   // the bill that it begins
    qint64 digitaConhecimento(const Carga &carga); // from its NF-e
    void comConhecimento(qint64 ctrc, const Tela::Passo &passo);
    void altera(qint64 ctrc, const Tela::Valores &valores); // and has it priced again
    void exclui(qint64 ctrc);
    void inutiliza(qint64 numero); // that no bill has
    void transmite(qint64 ctrc);
    void cancela(qint64 ctrc, const QString &motivo);

    struct Viagem
    {
        int rota;
        QString motorista, placa;
        QList<qint64> ctrcs;
    };
    qint64 manifesta(const Viagem &viagem);
    void comManifesto(qint64 manifesto, const Tela::Passo &passo);
    void autoriza(qint64 manifesto);
    void encerra(qint64 manifesto);
    void saiParaEntrega(const Viagem &viagem);
    virtual QDate diaDaEntrega() { return Clock::today(); }
    void confirmaEntrega(const QList<qint64> &ctrcs);

    // ---- cobranca.cpp ----
    QList<qint64> fatura(QDate de, QDate ate); // the new invoices
    void imprimeBoletos(const QList<qint64> &duplicatas);
    void remete(const QList<qint64> &duplicatas); // to the bank of their agreement
    // Its return file says that they were paid today, each with so much interest.
    void recebePeloBanco(const QList<qint64> &duplicatas, Money juros = {});
    void recebe(qint64 duplicata, const Tela::Valores &acertos = {}); // at the counter; with a fine, a discount
    void estorna(qint64 duplicata);
    void adia(qint64 duplicata, QDate vencimento);
    void cancelaDuplicata(qint64 duplicata, const QString &motivo);
    void entregaEmCustodia(qint64 duplicata);

    // ---- pagamentos.cpp ----
    void pagaConta(qint64 conta, const Tela::Valores &acertos = {}); // from account 1; with a fine, a discount
    void estornaConta(qint64 conta);
    void transfere(Money valor); // from account 1 to 2
    struct Compra                // the one item of a supplier's invoice
    {
        QString fornecedor, codigo, produto, modelo = "55";
        int numero, cfop, quantidade;
        Money preco;
        QDate emissao{};     // none: today, when it comes in
        Money icms{}, ipi{}; // their rates
    };
    static Tela::Passo digitaProduto(const Compra &compra);
    void recebeNota(const Compra &compra);
    void pagaMotorista(const QString &motorista, const QString &placa, Money frete); // for the month up to today
    void importaExtrato(const QStringList &linhas);                                  // of account 1
    struct ItemDeEstoque
    {
        int produto, quantidade, preco = 0; // what goes out has none
    };
    static Tela::Passo digitaItens(const QList<ItemDeEstoque> &itens);
    void entraNoEstoque(const QString &fornecedor, const QList<ItemDeEstoque> &itens);
    void saiDoEstoque(const QList<ItemDeEstoque> &itens);

    // ---- Steps in the dialogs that many windows open ----
    static Tela::Passo escolheMercadorias(const Carga &carga); // their types
    static Tela::Passo confirma();
    static Tela::Passo justifica(const QString &motivo);
    static Tela::Passo pesquisa(const QString &coluna, const QVariant &valor);

private:
    static qint64 convenioDe(const QList<qint64> &duplicatas);                           // that of the first
    static void exige(const QString &sql, qint64 numero, const QString &senao);          // that a row exists
    static void exigeCtrc(const QString &condicao, qint64 numero, const QString &senao); // of this branch

    TfrmPrincipal m_principal;
};
