// The row whose document goes to the tax authority: a bill's, or a manifest's of model 58. The document's key in it is
// all that other stations know of a sending.
#pragma once

#include "issuing/Linha.h"

// What the last sending of the document at hand has left at the authority.
enum class Envio
{
    EmDuvida, // or it is there
    Nada,
    Rejeitado
};

// SQL: whether the document of the row `linha`, a bill or a manifest, may be authorised though its answer never came.
QString EnviadoSemResposta(const QString &linha);

class LinhaDoDocumento
{
public:
    LinhaDoDocumento() = default; // none
    static LinhaDoDocumento DoCTe(qint64 cod_ctrc, qint64 cod_filial);
    static LinhaDoDocumento DoMDFe(qint64 cod_manifesto, qint64 cod_filial);

    Linha le(const QString &colunas) const; // as it stands now; nothing when there is no such row
    bool temProtocolo() const; // it is authorised
    void altera(const QVariantMap &valores) const;
    // Until the transaction ends no colleague changes, deletes or sends it. Throws when one is at it. What the row says
    // of its document: CHAVE_ACESSO, PROTOCOLO_TRANSMISSAO, RECUSA_SEFAZ.
    Linha trava() const { return trava({}, {}); }

    // ---- From before a text leaves until its answer is known ----
    // `travada` is what trava() has told.
    void poeChave(const Linha &travada, const QString &chave, QVariantMap outros = {});
    // Whether any station may have sent that key before: the row had it, and nobody knows it rejected.
    bool podeTerSaido() const { return m_volta.isEmpty(); }
    // Before a row with a key and no protocol is changed, the authority is asked (PodeAlterar). Not so where it surely
    // has nothing: then the row has the key of before again, or none, or says that it was rejected and keeps the new
    // one, which names its file. It stays as it is when a colleague has been at it since, who may have sent it, too.
    void libera(Envio envio);

private:
    LinhaDoDocumento(const QString &tabela, const QVariantMap &chave) : m_tabela(tabela), m_chave(chave) {}
    QString onde() const;
    Linha trava(const QString &seAinda, QVariantMap valores) const;

    QString m_tabela;
    QVariantMap m_chave;
    QVariantMap m_volta; // how the row was before the text at hand was written
    QVariant m_versao;   // the row's own, as poeChave() has left it
};
