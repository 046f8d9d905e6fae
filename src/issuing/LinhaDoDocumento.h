// The row whose document goes to the tax authority: a bill's, or a manifest's of model 58. The document's key in it is
// all that other stations know of a sending.
#pragma once

#include "issuing/Linha.h"

inline bool TemProtocolo(const Linha &documento) // it is authorised
{
    return !documento.texto("PROTOCOLO_TRANSMISSAO").trimmed().isEmpty();
}

class LinhaDoDocumento
{
public:
    LinhaDoDocumento() = default; // none
    static LinhaDoDocumento DoCTe(qint64 cod_ctrc, qint64 cod_filial);
    static LinhaDoDocumento DoMDFe(qint64 cod_manifesto, qint64 cod_filial);

    Linha le(const QString &colunas) const; // as it stands now; nothing when there is no such row
    void altera(const QVariantMap &valores) const;
    // Until the transaction ends no colleague changes, deletes or sends it. Throws when one is at it. What the row says
    // of its document: CHAVE_ACESSO, PROTOCOLO_TRANSMISSAO.
    Linha trava() const { return trava({}, {}); }

    // ---- From before a text leaves until its answer is known ----
    // `travada` is what trava() has told.
    void poeChave(const Linha &travada, const QString &chave, QVariantMap outros = {});
    // The authority surely has nothing under that key: the row has the one of before again, or none. A rejected text
    // keeps the only one that there was, which names its file. The row stays as it is when a colleague has been at it
    // since, who may have sent it, too.
    void libera(bool rejeitado = false);

private:
    LinhaDoDocumento(const QString &tabela, const QVariantMap &chave) : m_tabela(tabela), m_chave(chave) {}
    QString onde() const;
    Linha trava(const QString &seAinda, QVariantMap valores) const;

    QString m_tabela;
    QVariantMap m_chave;
    QVariantMap m_volta; // how the row was before the text at hand was written
    QVariant m_versao;   // the row's own, as poeChave() has left it
};
