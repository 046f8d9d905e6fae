#include "app/CadastroRapido.h"

#include "app/FormRegistry.h"
#include "app/forms/ModeloCadastro.h"

void CadastraNovo(const QString &tela, LookupBox &lista)
{
    const auto form = FormRegistry::create<TFrModeloCadastro>(tela);
    if (!form) return;
    form->OutraTela = true;
    form->BtInserirClick();
    form->exec();
    const QString key = form->TbPrincipal.keys().value(0);
    const QVariant code = form->TbPrincipal.value(key);
    lista.list()->reopen();
    if (!code.isNull()) lista.setValue(code);
}
