// The "+" beside a lookup: opens the register of what it lists for one new record, and chooses that one.
//
//     together(edtSetor, btnNovoSetor.action({}, "adicionar", [this] { CadastraNovo("TfrmCadSetor", edtSetor); }))
#pragma once

#include "ui/lookup.h"

void CadastraNovo(const QString &tela, LookupBox &lista);
