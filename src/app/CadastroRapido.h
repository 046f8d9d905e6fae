// The "+" beside a lookup: opens the register of what it lists for one new record, and chooses that one. The key that
// begins a new record does the same in the lookup.
//
//     together(edtSetor, BotaoCadastro(btnNovoSetor, "TfrmCadSetor", edtSetor, "Cadastrar Setor"))
#pragma once

#include "ui/lookup.h"

Button &BotaoCadastro(Button &botao, const QString &tela, LookupBox &lista, const QString &dica);

// `conhecido`: what is known of the new record already.
void CadastraNovo(const QString &tela, LookupBox &lista, const QVariantMap &conhecido = {});
// The same without a lookup, for the lists of `janela`. Gives the new key; null when the user thought better of it.
QVariant CadastraNovo(const QString &tela, QWidget &janela, const QVariantMap &conhecido = {});
// Asks first whether to register the supplier whose number was typed in `campo`, and empties it when he isn't.
QVariant CadastraFornecedor(const QString &cnpj, Edit &campo);
