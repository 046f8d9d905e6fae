// From before its cancellation leaves until the answer is recorded, a bill is on the list of those that are not to be
// billed. A lost answer or a station that dies leaves it there, until another attempt or "Verificar" learns what the
// authority has done.
#pragma once

#include <QVariantMap>

class CancelamentoEnviado
{
public:
    CancelamentoEnviado(const QVariant &cod_ctrc, const QVariant &cod_filial);

    // Once the bill is locked, and committed at once. False: an earlier one still waits for its answer.
    bool poe() const;
    void tira() const;
    bool espera() const;

    static bool ehMarca(const QString &motivo);      // the reason of such a bill
    static QString semResposta(const QString &ctrc); // SQL: whether the bill of that alias waits for such an answer
    static QString aviso(const QString &numero);     // to whoever builds on such a bill

private:
    void muda(const QString &motivo) const;
    QVariantMap m_chave;
};
