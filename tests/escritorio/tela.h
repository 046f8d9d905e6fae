// A window as a clerk has it: fields and buttons by their names, and nothing of its class.
//
//     tela.novo().digita({{"DESCRICAO", "VENDAS"}}).grava();
//     tela.aperta("btnPagar", {[](Tela pagamento) { pagamento.digita({{"edtFormaPgto", 1}}).grava(); }});
//
// Whatever doesn't go as asked throws std::runtime_error, with what the program has said.
#pragma once

#include "base/message.h"
#include "base/money.h"
#include "ui/window.h"

#include <QVariant>

class Tela
{
public:
    using Valores = QList<std::pair<QString, QVariant>>; // by a field's column or name: "edtCnpj", "GRUPO.edtCnpj"
    using Passo = std::function<void(Tela)>;             // what is done in a window that opens
    using Passos = QList<Passo>;                         // one for each, in their order; further ones are cancelled

    explicit Tela(Window &janela) : m_janela(janela) {}

    Tela &digita(const Valores &valores); // the cursor leaves each field
    Tela &aba(const QString &pagina);
    Tela &escolhe(const QString &campo, int opcao);
    Tela &aperta(const QString &botao, const Passos &passos = {});
    Tela &grava(const Passos &passos = {});

    // ---- Of a register ----
    Tela &novo() { return aperta("BtInserir"); }
    Tela &mostra(const QString &coluna, const QVariant &valor);
    Tela &edita() { return aperta("btnEditar2"); }
    QVariant operator[](const QString &coluna) const;

    template <class Classe> Classe &como() const { return dynamic_cast<Classe &>(m_janela); }

    static void faz(const std::function<void()> &acao, const Passos &passos);

private:
    Control &campo(const QString &nome) const;
    [[noreturn]] void falha(const QString &motivo) const;

    Window &m_janela;
};

// Stands in for the message boxes. Every question gets "Sim", but those that hold one of the texts in `recusa`.
class Conversa
{
public:
    Conversa();
    ~Conversa();
    Q_DISABLE_COPY(Conversa)

    QStringList recusa;
    QStringList ouvido;                  // since the latest job began
    static inline int qualDosIguais = 0; // where the program asks which of several with one document is meant

    static void confere(); // throws when the program has told of an error
    [[noreturn]] static void falha(const QString &motivo);

private:
    static inline Conversa *atual = nullptr;
    Message::Shower m_antes;
    bool m_erro = false;
};

inline QVariant reais(Money valor) { return QVariant::fromValue(valor); }
