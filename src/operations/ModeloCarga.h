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
    // Until the transaction ends nobody else moves or delivers its goods, with whichever of the bills that replaced one
    // another: all wait for the first one. False: somebody has done so since it was read.
    bool Trava();
    QVariantMap Chave() const; // as :ctrc and :filial
    QString NadaAEntregar() const;   // why there is nothing to deliver with it; empty when there is
    QString NadaAManifestar() const; // why its goods don't travel with it; empty when they do
    QString Substituicao() const;    // which bill has taken its place; empty when none has
    QString OutrosDaNota() const;    // which later bills may be meant, to end a question; empty when none has its nota

private:
    QString Cancelamento() const; // what to tell of a cancelled one
    QString SemCarga() const;     // a complement or an annulment says so
    QString Entregue() const;     // with another bill that speaks of the same goods
    QString FaltaCliente() const; // a reception has only begun it
};

namespace Carga {

// SQL: the goods of which the bill CTRC speaks travel with another one, or have done so.
extern const QString semMercadoria;
// SQL: the bill CTRC can be loaded, unless it is already.
extern const QString podeViajar;
// SQL: the bill CTRC is on the manifest :manifesto, :filial, :modelo.
extern const QString noManifesto;
// SQL: M is the manifest on which the bill CTRC is.
inline constexpr auto seuManifesto = "(M.COD_MANIFESTO = CTRC.COD_MANIFESTO and M.MODELO = CTRC.MODELO_MANIFESTO "
                                     "and M.COD_FILIAL_CADASTRO = CTRC.COD_FILIAL_MANIFESTO) ";
// SQL, behind a "join": the delivery confirmation E of the bill CTRC.
inline constexpr auto suaEntrega = " ENTREGAS_ENTREGUES E on E.COD_ENTREGA_ENTREGUES = CTRC.COD_ENTREGAS_ENTREGUES "
                                   "and E.COD_FILIAL = CTRC.COD_FILIAL_ENTREGAS_ENTREGUES ";
// SQL, for the lists of a load: the recipient D of the bill CTRC; the same with who takes the goods in for him, whom
// `comRecebedor` joins.
extern const QString destinatario, aQuemEntregar, comRecebedor;
// SQL: what the goods of the bill CTRC earn, of which drivers have their share. Once it is annulled that is nothing, or
// the price of its last replacement, which is on no lorry.
extern const QString frete;
Query &Abre(Query &consulta, const QVariantMap &parametros); // anew, with these values
Query &Rele(Query &lista, const QVariantMap &parametros);    // the same for a list, on the row that is marked in it
// The sum of a column over the notas of the bill CTRC, as SQL; null without notas.
QString SomaDasNotas(const QString &coluna);
QString ValorSegurado(); // as SQL, too: what a customer insures himself counts nothing
// Goods of one nota may come in two lots, each labelled with a number of its own, and have one bill. What to tell of it
// when no bill of theirs has the number; empty when no other one has the nota.
QString CtrcDaNotaRecebida(const QVariant &numero, const QVariant &filial);
// Other branches' goods have their numbers, too. Which of them have one to deliver with this number, and what to do
// about it; empty when none has.
QString DeOutraFilial(const QVariant &numero, const QVariant &filial, const QString &oQueFazer);
// Why that branch has no bill with this number here, as far as the program knows.
QString PorqueFalta(const QVariant &numero, const QVariant &filial, const QString &oQueFazer);
// Offers the number after the typed one: bills mostly come in runs.
void ProximoCtrc(Edit &campo, qint64 numero);
std::optional<qint64> Numero(const Edit &campo); // nothing when it is no whole number
// Why that is no bill: the shipper's nota lies beside the DACTE, and has a bar code as long. Else what is given.
QString OutroPapel(const QString &lido, const QString &senao);
QString ChaveLida(const QString &lido); // of a DACTE, by its bar code or its QR code; empty when it was something else
// A DACTE's codes have the bill's key, the labels of received goods the branch before its number. The field keeps the
// number, and edtFilial gets the branch, which is the result; null when something else was typed.
QVariant LeEtiqueta(Edit &campo, LookupBox *edtFilial = nullptr);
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

    void btnEditar2Click() override;
    bool BtGravarClick() override;

protected:
    // "Novo" only proposes a number. One that a colleague has taken by the first write gives way to the next.
    void Numeracao(const QString &coluna, std::function<qint64()> proximo);
    void LembraVeiculos(const QStringList &placas); // in its driver's register: these columns have his last ones
    bool Novo() const { return TbPrincipal.state() == DataState::Insert; } // not stored yet
    bool Comecando() const { return m_comecado && Editando(); } // since "Novo", also once its first bill has stored it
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
    bool m_comecado = false;
};
