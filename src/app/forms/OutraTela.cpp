#include "app/forms/OutraTela.h"

#include "app/FormRegistry.h"
#include "app/usuarios/DireitosExtras.h"
#include "base/atend.h"

namespace {

using Desfecho = TFrModeloCadastro::Desfecho;

bool comecaNovo(TFrModeloCadastro &tela, UsoDaTela uso)
{
    if (uso == UsoDaTela::Desconhecido && !tela.BtInserir.isEnabled())
        Message::warning("Este CPF ou CNPJ não está cadastrado.\r\n" + tela.BtInserir.toolTip());
    else if (Permitido(tela.BtInserir))
        tela.BtInserirClick();
    return tela.Editando();
}

// Also one that the form does not list by itself: a bill of another branch.
bool encontra(Query &linhas, const QVariantMap &chave)
{
    if (linhas.locate(chave)) return true;
    if (linhas.where().isEmpty()) return false;
    linhas.where({}).filter({}).reopen();
    return linhas.locate(chave);
}

bool mostra(TFrModeloCadastro &tela, const QVariantMap &chave)
{
    if (!Permitido(tela.BtEditar)) return false;
    if (!encontra(tela.TbPrincipal, chave)) {
        Message::warning(QStringLiteral("Registro não encontrado em \"%1\".").arg(tela.Label2.text()));
        return false;
    }
    tela.BtEditarClick();
    for (Button *vizinho : {&tela.BtAnterior, &tela.BtProximo}) vizinho->setEnabled(false);
    return true;
}

Registro resultado(TFrModeloCadastro &tela)
{
    Registro registro{tela.desfecho()};
    if (registro.desfecho == Desfecho::Gravado || registro.desfecho == Desfecho::Existente)
        for (const Column &coluna : tela.TbPrincipal.columns())
            registro.linha.insert(coluna.name.toUpper(), tela.TbPrincipal.value(coluna.name));
    return registro;
}

} // namespace

QVariant Registro::operator[](const QString &coluna) const
{
    if (*this && !linha.contains(coluna.toUpper())) throw std::out_of_range("no column " + coluna.toStdString());
    return linha.value(coluna.toUpper());
}

Registro UsaTela(TFrModeloCadastro &tela, UsoDaTela uso, const QVariantMap &chave, const PreparaTela &prepara)
{
    const bool novo = uso != UsoDaTela::Altera && uso != UsoDaTela::Mostra;
    tela.OutraTela = true;
    std::optional<TransactionAside> deLado;
    if (tela.GravaPorSi()) deLado.emplace(Dados->IB_Frelvano);
    const AtEnd desiste([&tela] {
        if (tela.Editando()) Errors::guard(&tela, [&tela] { tela.BtCancelarClick(); });
    });
    if (!(novo ? comecaNovo(tela, uso) : mostra(tela, chave))) return {};
    if (uso == UsoDaTela::Altera) tela.btnEditar2Click();
    if (prepara && (tela.Editando() || uso == UsoDaTela::Mostra)) prepara(tela);

    // What was filled in may have ended it: that document is registered already, or all was saved.
    if (!tela.Editando() && (novo || tela.desfecho() != Desfecho::Nenhum)) return resultado(tela);
    tela.exec();
    return resultado(tela);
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
    const QList<Control *> campos = tela.Manutencao.fields();
    for (Control *campo : campos)
        if (conhecido.contains(campo->column()) && !campo->accepts()) return; // the cursor is there
    const auto proximo =
        std::ranges::find_if(campos, [](Control *campo) { return campo->isWritable() && campo->isEmpty(); });
    if (proximo != campos.end()) (*proximo)->focus();
}
