// Getting about in a register: from record to record, by the search box and by the keys of the settings.
#include "app/forms/ModeloCadastro.h"

#include "app/usuarios/DireitosExtras.h"
#include "data/again.h"

// ---- Moving ---------------------------------------------------------------------------------------------------------

void TFrModeloCadastro::BtAnteriorClick() { Anda(false); }
void TFrModeloCadastro::BtProximoClick() { Anda(true); }

void TFrModeloCadastro::Anda(bool adiante)
{
    if (m_transacao) return; // that ends with "Salvar" or "Cancelar"
    if (Editando()) {
        if (TbPrincipal.isModified() && Message::confirm("Deseja gravar as alterações deste registro?")) {
            ZeraValoresNulos();
            TbPrincipal.post();
        } else {
            TbPrincipal.cancel();
        }
    }
    ColocaTabelasReadOnly();
    Button &onward = adiante ? BtProximo : BtAnterior, &back = adiante ? BtAnterior : BtProximo;
    const Query::Step direction = adiante ? Query::Step::Forward : Query::Step::Back;
    const bool moved = TbPrincipal.step(direction);
    if (moved && !Rele(false)) return;
    onward.setEnabled(moved && TbPrincipal.canStep(direction));
    back.setEnabled(true);
    AtualizaTela();
}

void TFrModeloCadastro::btnVoltarClick()
{
    if (OutraTela) Fecha();
    else Mostra(Modo::Pesquisa);
}

void TFrModeloCadastro::BtFecharClick() { reject(); }

bool TFrModeloCadastro::Localiza(const QString &coluna, const QVariant &valor)
{
    if (!TbPrincipal.locate(coluna, valor)) {
        LimpaPesquisa();
        if (!locateNow(TbPrincipal, {{coluna, valor}})) return false;
    }
    AtualizaTela();
    return true;
}

// ---- Searching ------------------------------------------------------------------------------------------------------

void TFrModeloCadastro::edPesquisaChange()
{
    if (!Paginas.isActive(Manutencao)) m_busca.Filtra();
}

void TFrModeloCadastro::LimpaPesquisa()
{
    if (edPesquisa.text().isEmpty()) return;
    const QSignalBlocker quiet(&edPesquisa);
    edPesquisa.clear();
    onSameRows({&TbPrincipal}, [this] { m_busca.Filtra(); }); // where who gives up a new record is again
}

void TFrModeloCadastro::cbxOrdenacaoClick() { m_busca.Ordena(); }

// ---- Keys -----------------------------------------------------------------------------------------------------------

void TFrModeloCadastro::FormKeyDown(int &key, Qt::KeyboardModifiers shift)
{
    constexpr int escape = 27;
    if (key == escape && focusWidget() == &edPesquisa && !edPesquisa.text().isEmpty()) {
        key = 0; // whatever else the settings have Escape do
        edPesquisa.clear();
    }
    if (Paginas.isActive(Acesso)) m_busca.Tecla(key, shift);
    if (key != 0) VerificaTeclasAtalho(key);
    if (key != 0) Formulario::FormKeyDown(key, shift);
}

void TFrModeloCadastro::FormKeyPress(QChar &key)
{
    const bool searching = Paginas.isActive(Acesso) && m_busca.TemFoco();
    m_digitado |= key != u'\r' && key != u'\t';
    if (searching) m_busca.Digita(key);
    if (key == u'\r' && searching) {
        key = {};
        if (Permitido(BtEditar)) BtEditar.click();
    } else {
        Formulario::FormKeyPress(key);
    }
}

// A key does one thing, even when several settings name it.
void TFrModeloCadastro::VerificaTeclasAtalho(int &key)
{
    if (!Manutencao.isEnabled()) return;
    const bool edits = Editando(), record = Paginas.isActive(Manutencao);
    const bool inChoice = dynamic_cast<LookupBox *>(focusWidget()) || qobject_cast<QComboBox *>(focusWidget());
    const struct
    {
        const char *setting;
        bool applies;
        Button &button;
    } keys[] = {{"ATALHO_EXCLUIR", !edits && record && !inChoice, BtExcluir},
                {"ATALHO_EDITAR", !edits && record, btnEditar2},
                {"ATALHO_SALVAR", edits && record, BtGravar},
                {"ATALHO_CANCELAR", true,
                 edits    ? BtCancelar
                 : record ? btnVoltar
                          : BtFechar},
                {"ATALHO_INCLUIR", !edits, BtInserir}};
    for (const auto &[setting, applies, button] : keys)
        if (applies && EhAtalho(key, setting)) {
            key = 0;
            if (!button.isHidden() && !Permitido(button)) return;
            button.click();
            return;
        }
    auto *print = findChild<QAbstractButton *>("btnImprimir");
    if (print && !edits && record && !print->isHidden() && EhAtalho(key, "ATALHO_IMPRIMIR")) {
        key = 0;
        if (Permitido(*print)) print->click();
    }
}
