// The route by which goods go from one town to another: read here by every window that proposes one or asks about it.
#pragma once

#include "ui/lookup.h"

struct CargaNaRota
{
    QVariant filial{}, ctrc{}; // the bill itself tells nothing
    QVariant servico{};        // its TIPO_SERVICO
    QVariant pagador{}, tabela{};
    QVariant remetente{}, destinatario{}, recebedor{};
    // The IBGE codes of towns. The terminal's counts where a route begins there.
    QString expedidor{}, coleta{}, entrega{};
    bool paraFora = false; // sold abroad, though the recipient may be the terminal

    bool operator==(const CargaNaRota &) const = default;
};

// Null: only the user can tell, or a party is still missing.
QVariant RotaDaCarga(const CargaNaRota &carga);
// Price and tax are those of the route, which may be the wrong one. These ask whether it stays.
bool AceitaRotaDeOutrosEstados(const QString &rota, const QString &daRota, const QString &daCarga);
// `certa` is that of the goods, or null: then `quemSabe` helps the user to tell.
bool AceitaRotaNaoEscolhida(const QString &rota, const QVariant &certa, const QString &quemSabe = {});
// For towns that are only known by name, as REMETENTE_MUNICIPIO and REMETENTE_UF. No route's: of its state no more than
// that.
void PoeCidadesPeloNome(CargaNaRota &carga, const DataSet &documento);

// The route's field of a document: until somebody chooses there, it has that of the goods.
class RotaProposta
{
public:
    RotaProposta(LookupBox &rota, CodeEdit &codigo);
    void Comeca(const QVariant &rota); // with which a new document begins
    // A stored one is opened again. It has been chosen there if it isn't that of its goods, nor, where these have no
    // parties yet, the one with which they were received. That one also stands there when nothing tells another.
    void Retoma(const CargaNaRota &carga, const QVariant &recebida);
    void Escolhe() { m_proposta = {}, m_escolhidaPara = m_vista; } // whenever the field changes
    void Propoe(const QVariant &rota); // it may be the wrong one, and nobody has chosen it yet
    bool FoiEscolhida() const { return m_rota.value() != m_proposta; }
    // For these goods: their recipient and towns stood there then, or no towns yet.
    bool FoiEscolhida(const CargaNaRota &carga) const;
    // `usual` stands there as long as nothing tells where the goods go.
    void Segue(const CargaNaRota &carga, const QVariant &usual = {});
    QVariant Certa(const CargaNaRota &carga) const { return carga == m_carga ? m_certa : RotaDaCarga(carga); }

private:
    LookupBox &m_rota;
    QVariant m_inicial, m_proposta, m_certa;
    CargaNaRota m_carga, m_vista, m_escolhidaPara; // that of m_certa, the latest, and the one when somebody chose
};
