// Getting about in a register: from record to record, by the search box and by the keys of the settings.
#include "app/forms/ModeloCadastro.h"

#include "app/usuarios/DireitosExtras.h"
#include "data/again.h"

namespace {

QVariantMap chaveDa(const Query &lista, int linha)
{
    QVariantMap chave;
    for (const QString &coluna : lista.keys()) chave[coluna] = lista.valueAt(linha, coluna);
    return chave;
}

} // namespace

// ---- Moving ---------------------------------------------------------------------------------------------------------

void TFrModeloCadastro::BtAnteriorClick() { Anda(false); }
void TFrModeloCadastro::BtProximoClick() { Anda(true); }

// The save may move the record in its list, as an invoice that is put off where they stand by their due dates. Those of
// one day may come otherwise when they are read again. Who goes through them one by one means the order that he saw.
void TFrModeloCadastro::LembraOrdem()
{
    constexpr int perto = 500;
    const int este = TbPrincipal.nearRow();
    if (este < 0 || TbPrincipal.keys().isEmpty()) return;
    const QVariantMap atual = keyOf(TbPrincipal);
    const bool lembrado = m_ordem.contains(atual);
    if (lembrado && m_ordem.last() != atual) return;
    if (!lembrado) m_ordem.clear(); // else it goes on with the rows that weren't read yet
    const int fim = TbPrincipal.atLast() ? este + 1 : std::min(este + perto, TbPrincipal.fetchedRows());
    for (int linha = std::max(este - perto, 0); linha < fim; ++linha)
        if (const QVariantMap chave = chaveDa(TbPrincipal, linha); !lembrado || !m_ordem.contains(chave))
            m_ordem << chave;
}

// Those that are left of it; none beyond them, where the list goes on as it now is.
QList<QVariantMap> TFrModeloCadastro::RestoDaOrdem(bool adiante) const
{
    const qsizetype lugar = m_ordem.isEmpty() ? -1 : m_ordem.indexOf(keyOf(TbPrincipal));
    if (lugar < 0) return {};
    QList<QVariantMap> resto = adiante ? m_ordem.mid(lugar + 1) : m_ordem.first(lugar);
    if (!adiante) std::ranges::reverse(resto);
    return resto;
}

void TFrModeloCadastro::Anda(bool adiante)
{
    if (m_transacao) return; // that ends with "Salvar" or "Cancelar"
    if (Editando()) {
        if (TbPrincipal.isModified() && Message::confirm("Deseja gravar as alterações desse registro?")) {
            ZeraValoresNulos();
            TbPrincipal.post();
        } else {
            TbPrincipal.cancel();
        }
    }
    ColocaTabelasReadOnly();
    Button &onward = adiante ? BtProximo : BtAnterior, &back = adiante ? BtAnterior : BtProximo;
    const Query::Step direction = adiante ? Query::Step::Forward : Query::Step::Back;
    const auto vai = [this](const QVariantMap &chave) { return TbPrincipal.locate(chave); };
    bool moved = std::ranges::any_of(RestoDaOrdem(adiante), vai);
    if (!moved) {
        moved = TbPrincipal.step(direction);
        if (moved) m_ordem.clear();
    }
    if (moved && !Rele(false)) return;
    onward.setEnabled(moved && (!RestoDaOrdem(adiante).isEmpty() || TbPrincipal.canStep(direction)));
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
    if (searching) m_busca.Digita(key);
    if (key == u'\r' && searching) {
        key = {};
        if (Permitido(BtEditar)) BtEditar.click();
    } else if (key.isDigit() && Paginas.isActive(Manutencao) && !Editando() && !OutraTela
               && qobject_cast<QPushButton *>(focusWidget())) {
        btnVoltar.click(); // a bar code reader reads the next paper while the one before is shown, or was just printed
        edPesquisa.insert(key);
        key = {};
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
                {"ATALHO_CANCELAR", true, edits ? BtCancelar : record ? btnVoltar : BtFechar},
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
