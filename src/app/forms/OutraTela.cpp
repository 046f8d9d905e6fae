#include "app/forms/OutraTela.h"

#include "app/FormRegistry.h"
#include "app/usuarios/DireitosExtras.h"
#include "base/atend.h"

namespace {

using Desfecho = TFrModeloCadastro::Desfecho;

bool beginNew(TFrModeloCadastro &form, UsoDaTela use)
{
    if (use == UsoDaTela::Desconhecido && !form.BtInserir.isEnabled())
        Message::warning("Este CPF ou CNPJ não está cadastrado.\r\n" + form.BtInserir.toolTip());
    else if (Permitido(form.BtInserir)) form.BtInserirClick();
    return form.Editando();
}

// Also one that the form does not list by itself: a bill of another branch.
bool find(Query &rows, const QVariantMap &key)
{
    if (rows.locate(key)) return true;
    if (rows.where().isEmpty()) return false;
    rows.where({}).filter({}).reopen();
    return rows.locate(key);
}

bool view(TFrModeloCadastro &form, const QVariantMap &key)
{
    if (!Permitido(form.BtEditar)) return false;
    if (!find(form.TbPrincipal, key)) {
        Message::warning(QStringLiteral("Registro não encontrado em \"%1\".").arg(form.Label2.text()));
        return false;
    }
    form.BtEditarClick();
    for (Button *neighbour : {&form.BtAnterior, &form.BtProximo}) neighbour->setEnabled(false);
    return true;
}

Registro outcome(TFrModeloCadastro &form)
{
    Registro record{form.desfecho()};
    if (record.desfecho == Desfecho::Gravado || record.desfecho == Desfecho::Existente)
        for (const Column &column : form.TbPrincipal.columns())
            record.linha.insert(column.name.toUpper(), form.TbPrincipal.value(column.name));
    return record;
}

} // namespace

QVariant Registro::operator[](const QString &coluna) const
{
    if (*this && !linha.contains(coluna.toUpper())) throw std::out_of_range("no column " + coluna.toStdString());
    return linha.value(coluna.toUpper());
}

Registro UsaTela(TFrModeloCadastro &tela, UsoDaTela uso, const QVariantMap &chave, const PreparaTela &prepara)
{
    const bool isNew = uso != UsoDaTela::Altera && uso != UsoDaTela::Mostra;
    tela.OutraTela = true;
    std::optional<TransactionAside> aside;
    if (tela.GravaPorSi()) aside.emplace(Dados->IB_Frelvano);
    const AtEnd givenUp([&tela] {
        if (tela.Editando()) Errors::guard(&tela, [&tela] { tela.BtCancelarClick(); });
    });
    if (!(isNew ? beginNew(tela, uso) : view(tela, chave))) return {};
    if (uso == UsoDaTela::Altera) tela.btnEditar2Click();
    if (prepara && (tela.Editando() || uso == UsoDaTela::Mostra)) prepara(tela);

    // What was filled in may have ended it: that document is registered already, or all was saved.
    if (!tela.Editando() && (isNew || tela.desfecho() != Desfecho::Nenhum)) return outcome(tela);
    tela.exec();
    return outcome(tela);
}

Registro UsaTela(const QString &tela, UsoDaTela uso, const QVariantMap &chave, const PreparaTela &prepara)
{
    const auto form = FormRegistry::create<TFrModeloCadastro>(tela);
    if (!form) throw std::logic_error("Não existe o cadastro " + tela.toStdString());
    return UsaTela(*form, uso, chave, prepara);
}

void ComecaCom(TFrModeloCadastro &tela, const QVariantMap &conhecido)
{
    tela.TbPrincipal.setAll(conhecido);
    const QList<Control *> fields = tela.Manutencao.fields();
    for (Control *field : fields)
        if (conhecido.contains(field->column()) && !field->accepts()) return; // the cursor is there
    const auto next =
        std::ranges::find_if(fields, [](Control *field) { return field->isWritable() && field->isEmpty(); });
    if (next != fields.end()) (*next)->focus();
}
