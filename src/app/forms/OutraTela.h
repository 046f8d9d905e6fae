// One window uses the record form of another for one record, and learns what came of it:
//
//     const Registro cliente =
//         NovoRegistro<TfrmCadCliente>([&](TfrmCadCliente &tela) { tela.edtCnpj.setValue(cnpj); });
//     if (cliente) TbPrincipal.set("COD_CLIENTE", cliente["COD_CLIENTE"]);
//
// A form of a higher floor, or one without a header, goes by its name:
//
//     if (AlteraRegistro("TfrmCadRota", {{"COD_ROTA", rota}})) qrRota.reopen();
//
// The user's rights hold here too. What the form saves is committed by itself, also when the caller holds a transaction
// (unless the form says ParteDeQuemAbre).
#pragma once

#include "app/forms/ModeloCadastro.h"

struct Registro
{
    TFrModeloCadastro::Desfecho desfecho = TFrModeloCadastro::Desfecho::Nenhum;
    QVariantMap linha{}; // as it is stored; empty after a cancel, a refusal or a delete

    explicit operator bool() const { return !linha.isEmpty(); } // saved, or found to be registered already
    QVariant operator[](const QString &coluna) const; // null without a record; throws for a column that it lacks
};

enum class UsoDaTela {
    Novo,         // "Novo", then the user goes on
    Desconhecido, // the same for a CPF or CNPJ that was typed elsewhere; who may not register it hears that it isn't
    Altera,       // "Editar"; who may not edit it may still look
    Mostra        // "Detalhar"; from there the user may edit or delete it
};
using PreparaTela = std::function<void(TFrModeloCadastro &)>;

// `prepara` comes when the record is on the page; but for "Detalhar" only when it is being edited.
Registro UsaTela(TFrModeloCadastro &tela, UsoDaTela uso, const QVariantMap &chave, const PreparaTela &prepara);
Registro UsaTela(const QString &tela, UsoDaTela uso, const QVariantMap &chave, const PreparaTela &prepara);

// ---- By name ----

inline Registro NovoRegistro(const QString &tela, const PreparaTela &prepara = {})
{
    return UsaTela(tela, UsoDaTela::Novo, {}, prepara);
}
// What is known of a new record already, as the number of who isn't registered: it is checked as if it had been typed
// there, and the cursor goes on behind it.
void ComecaCom(TFrModeloCadastro &tela, const QVariantMap &conhecido);
inline Registro NovoRegistroCom(const QString &tela, const QVariantMap &conhecido)
{
    return UsaTela(tela, UsoDaTela::Desconhecido, {}, [&](TFrModeloCadastro &form) { ComecaCom(form, conhecido); });
}
inline Registro AlteraRegistro(const QString &tela, const QVariantMap &chave)
{
    return UsaTela(tela, UsoDaTela::Altera, chave, {});
}
inline Registro MostraRegistro(const QString &tela, const QVariantMap &chave, const PreparaTela &prepara = {})
{
    return UsaTela(tela, UsoDaTela::Mostra, chave, prepara);
}

// ---- By class. One that needs arguments, or settings before "Novo", is made by the caller and given to UsaTela ----

template <class Tela>
Registro UsaTela(UsoDaTela uso, const QVariantMap &chave, const std::function<void(Tela &)> &prepara)
{
    Tela tela;
    return UsaTela(tela, uso, chave, [&](TFrModeloCadastro &) {
        if (prepara) prepara(tela);
    });
}
template <class Tela> Registro NovoRegistro(const std::function<void(Tela &)> &prepara)
{
    return UsaTela<Tela>(UsoDaTela::Novo, {}, prepara);
}
template <class Tela> Registro AlteraRegistro(const QVariantMap &chave, const std::function<void(Tela &)> &prepara)
{
    return UsaTela<Tela>(UsoDaTela::Altera, chave, prepara);
}
template <class Tela> Registro MostraRegistro(const QVariantMap &chave)
{
    return UsaTela<Tela>(UsoDaTela::Mostra, chave, {});
}
