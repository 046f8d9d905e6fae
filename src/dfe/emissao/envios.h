// Documents that went out and whose answer never came. The tax authority may have authorised them all the same, so the
// text of each stays in a file until that is known: who sends that number again asks first, also after the program was
// closed. They have a folder to themselves below that of the saved documents, which may hold very many.
#pragma once

#include "dfe/conversao.h"

#include <vector>

class TBrDFe;

class TEnvioSemResposta
{
public:
    // Throws when it can't be written: nothing goes out without it.
    static TEnvioSemResposta guardar(TBrDFe &componente, TdfeTipoAmbiente ambiente, const QString &chave,
                                     const QString &digest, const QString &xml);
    // All of that issuer, model, series and number: the key changes with the month and the way of issue.
    static std::vector<TEnvioSemResposta> doNumero(TBrDFe &componente, TdfeTipoAmbiente ambiente, const QString &chave);

    QString chave() const { return parte(0); }
    QString digest() const { return parte(2); } // in hexadecimal
    QString recibo() const { return parte(3); } // of its batch, when that came
    bool podeEstarNaFila() const;               // it left a short while ago, and there is no receipt to ask by
    bool temDigest(const QString &base64) const;
    QString texto() const;

    void anotarRecibo(const QString &recibo);
    void esquecer() const;

private:
    explicit TEnvioSemResposta(const QString &arquivo) : m_arquivo(arquivo) {}
    QString parte(int qual) const;

    QString m_arquivo; // key-environment-digest-receipt.xml
};
