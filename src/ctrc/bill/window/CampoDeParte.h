// One party of a bill of lading: its CPF or CNPJ to type, a button to search, and its name and address as the bill has
// them. The party is the current row of a list.
#pragma once

#include "ui/keyedit.h"
#include "ui/page.h"

class CampoDeParte : public DocumentEdit
{
public:
    CampoDeParte(QWidget *tela, const QString &nome);

    enum class Origem { Digitada, Pesquisada };
    struct Fatos
    {
        QString pesquisa; // the lookup dialog's title
        // Somebody unknown. The document with which he is registered then, if he is: it may be corrected there.
        std::function<QString(const QString &documento)> cadastra;
        std::function<bool(Origem)> aceita{}; // the list's row; says itself why not
        std::function<void()> mudou;          // also to nobody
    };
    CampoDeParte &de(Query &lista, Fatos fatos);
    void MontaEm(Page &pagina, const QString &rotulo);
    void Trava(bool travado);

    // On the stored party, without a question; on nobody when it isn't listed, or none is named.
    void Posiciona(const QVariantMap &chave);
    void Descreve(const QString &nome, const QString &endereco, const QString &cadastro);
    QVariantMap Chave() const; // of the list's row
    void Rele();               // its register has changed

    bool Toma(); // what was typed becomes the party. False: it didn't, and the user knows why
    void Pesquisa();
    void Repete(const QVariantMap &chave); // as if this one had been picked
    void Limpa();

    QString problem() const override;
    bool accepts() override { return Toma(); }

    Button btnPesquisa;
    Edit edtNome;
    Label lblDados;

protected:
    void leave() override;

private:
    bool EhAEscolhida() const;
    bool Escolhe(Origem origem);
    bool Desiste(); // leaves nobody

    Query *m_lista = nullptr;
    Fatos m_fatos;
};
