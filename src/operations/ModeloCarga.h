// The base of the documents on which bills are put one by one: manifests, delivery controls, delivery confirmations.
// A window brings its own objections and its own writes:
//
//     if (Inclui(numero, filial, [this] { return AceitaCtrc(); }, [this] { GravaItem(); })) ProximoCtrc(edtCodCTRC);
//
// Each bill is stored at once, whatever becomes of the edit; a new document is stored with its first one.
#pragma once

#include "app/forms/ModeloCadastro.h"

// One bill, and where it is: on which manifest, on which control (SAIDA, FILIAL_SAIDA), with which confirmation.
class CtrcDaCarga : public WindowQuery
{
public:
    explicit CtrcDaCarga(Formulario *tela);

    bool Le(const QVariant &numero, const QVariant &filial); // false: there is none
    QVariantMap Chave() const;                               // as :ctrc and :filial
    QString Impedimento() const;                             // why no goods travel with it; empty when they do
};

namespace Carga {

// SQL: the bill CTRC can be loaded, unless it is already.
extern const QString podeViajar;
// SQL: the bill CTRC is on the manifest :manifesto, :filial, :modelo.
inline constexpr auto noManifesto = "(CTRC.COD_MANIFESTO = :manifesto and CTRC.COD_FILIAL_MANIFESTO = :filial "
                                    "and CTRC.MODELO_MANIFESTO = :modelo)";
// SQL: M is the manifest on which the bill CTRC is.
inline constexpr auto seuManifesto = "(M.COD_MANIFESTO = CTRC.COD_MANIFESTO and M.MODELO = CTRC.MODELO_MANIFESTO "
                                     "and M.COD_FILIAL_CADASTRO = CTRC.COD_FILIAL_MANIFESTO) ";
Query &Abre(Query &consulta, const QVariantMap &parametros); // anew, with these values
Query &Rele(Query &lista, const QVariantMap &parametros);    // the same for a list, on the row that is marked in it
// The sum of a column over the notas of the bill CTRC, as SQL; null without notas.
QString SomaDasNotas(const QString &coluna);
// Offers the number after the typed one: bills mostly come in runs.
void ProximoCtrc(Edit &campo, qint64 numero);
std::optional<qint64> Numero(const Edit &campo); // nothing when it is no whole number

// All or nothing, and no row of the window's queries stays behind half written.
class Transacao
{
public:
    explicit Transacao(Formulario &tela);
    ~Transacao();
    void Confirma() { m_transacao.commit(); }

private:
    QList<Query *> m_paradas;
    TransactionGuard m_transacao{Dados->IB_Frelvano};
};

} // namespace Carga

class TfrmModeloCarga : public TFrModeloCadastro
{
public:
    CtrcDaCarga qrPesquisaCTRC{this}; // the bill in hand

    bool BtGravarClick() override;

protected:
    // "Novo" only proposes a number. One that a colleague has taken by the first write gives way to the next.
    void Numeracao(const QString &coluna, std::function<qint64()> proximo);
    void LembraVeiculos(const QStringList &placas); // in its driver's register: these columns have his last ones
    bool Novo() const { return TbPrincipal.state() == DataState::Insert; } // not stored yet
    QVariant Guardado(const QString &coluna) const; // null for a new document: what has its number is another's
    virtual void GravaComONovo() {}                 // what has waited for the document's row

    // `aceita` judges qrPesquisaCTRC, which has no row for an unknown bill, and says why not. It may ask at leisure:
    // when a colleague moves the bill meanwhile, it is asked again. `grava` runs while nobody else can.
    bool Inclui(const QVariant &numero, const QVariant &filial, const std::function<bool()> &aceita,
                const std::function<void()> &grava);
    // The same for the current one of the listed bills, unless it has left the document since they were read.
    void Retira(const Query &lista, const std::function<bool()> &estaAqui, const std::function<void()> &apaga);

private:
    void Renumera();

    QString m_numero;
    std::function<qint64()> m_proximo;
};
