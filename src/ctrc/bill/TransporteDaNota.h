// What a shipper's NF-e says of the transport: from whom and where to whom and where, and who pays. Where the registers
// say otherwise, the user is told in the sentences that it gives; they are empty where nothing differs.
#pragma once

#include "customers/ClienteDaNota.h"
#include "nfe/modelo.h"

qint64 NumeroDaInscricao(const QString &inscricao); // 0: has none
QString DocumentoNaNota(const DataSet &cadastro);   // those abroad have none there, and can't be told apart
bool PagaUmaDasPontas(const QString &tomador);      // a nota names no other payer
QString NaOutraPonta(const QString &tomador);       // who has it carried pays also when the goods go back
ClienteDaNota ClienteDoLocal(const nfe::TLocal &lugar);
QString PorExtenso(const nfe::TLocal &lugar); // whole, to be noted

struct PontaDaNota // sender or recipient, and where he has the goods
{
    ClienteDaNota cliente;
    nfe::TLocal lugar;

    bool eh(const DataSet &cadastro) const { return DocumentoNaNota(cadastro) == cliente.documento; }
    bool podeSer(const DataSet &cadastro) const { return !cadastro.hasRow() || eh(cadastro); }
    QString cidadeNomeada() const; // its code; empty where the goods are where he lives
    bool emOutraCidade(const DataSet &cadastro) const;
    bool emOutroEndereco(const DataSet &cadastro) const; // than his register tells whoever brings the goods

    QString outraInscricao(const DataSet &cadastro) const;
    QString mudouSe(const DataSet &cadastro) const; // asks whether the register is to follow a person
    QString outroEndereco(const DataSet &cadastro) const;
};

struct TransporteDaNota
{
    QString chave;
    PontaDaNota origem, destino;
    QDate emissao{};
    QString tomador{}; // empty where the nota leaves him open
    nfe::TLocal deposito{}; // the carrier's own, where the nota has the goods handed in: they go on, or are kept there

    static TransporteDaNota de(const nfe::TNFe &nota);
    void volta(); // what was refused goes back with the nota with which it came
    // The company that takes the goods in for the recipient. Empty when he does so himself, or a person does.
    QString quemRecebe() const;
    const nfe::TLocal &ondeRecebe() const { return deposito.cMun != 0 ? deposito : destino.lugar; }
    bool entregaA(const DataSet &parte) const; // it is that company
    PontaDaNota recebedor() const; // that company there: a builder has many sites, and one register
    // Where that party of a bill has the goods, if the nota names the town: fuel is loaded at another company's base,
    // and who buys to sell again has them sent to his own customer. What goes back is fetched where it had been left.
    QString cidadeNomeada(const DataSet &parte, bool naEntrega) const;
};
