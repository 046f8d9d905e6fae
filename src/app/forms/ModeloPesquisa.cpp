#include "app/forms/ModeloPesquisa.h"

#include "data/again.h"
#include "ui/searchdialog.h"

namespace {

// Far down a long list it isn't marked, nor is another.
void Marca(Query &lista, const QVariantMap &chave)
{
    if (!lista.locate(chave) || lista.nearRow() < 0) lista.moveBeforeFirst();
}

} // namespace

bool Pesquisa(Query &tabela, const QString &titulo, bool marcaAtual)
{
    if (tabela.keys().isEmpty()) throw std::logic_error("A lista de \"" + titulo.toStdString() + "\" não tem chave");
    TfrmModeloPesquisa dialog(tabela, titulo);
    Query &lista = dialog.TbPrincipal;
    // Who only looks, and leaves with "Ok", keeps what he has.
    if (marcaAtual && tabela.hasRow()) Marca(lista, keyOf(tabela));
    if (dialog.exec() != QDialog::Accepted || !lista.hasRow()) return false;
    const QVariantMap chave = keyOf(lista);
    tabela.open(); // a list may wait for its first use
    return locateNow(tabela, chave);
}

bool PesquisaIguais(Query &tabela, const QString &coluna, const QString &titulo)
{
    const QString valor = tabela.string(coluna);
    return !areSeveral(tabela, coluna, valor) || chooseAmong(tabela, coluna, valor, titulo);
}

TfrmModeloPesquisa::TfrmModeloPesquisa(Query &tabela, const QString &titulo)
{
    Titulo(titulo);
    edPesquisa.label("Pesquisar").hint("Com o campo vazio, ← e → mudam a coluna pesquisada").columns(4);
    rdbPesquisaInicio.says("Pesqisar no Início").hint("Pesqisa no início da palavra").setChecked(true);
    rdbPesquisaQualquerParte.says("Qualquer parte").hint("Pesquisa em qualquer parte da palavra");
    rdbPalavra.says("Palavra inteira").hint("Pesquisa a palavra completa");
    cbxOrdenacao.says("Usar Ordenação")
        .hint("Ordena a coluna selecionada na Grade || Desmarque esta opção se a pesquisa estiver muito lenta");
    Conteudo.row(edPesquisa, together(rdbPesquisaInicio.columns(8), rdbPesquisaQualquerParte, rdbPalavra, cbxOrdenacao))
        .row(grdPesquisa.lines(12));
    edPesquisa.onChange([this] { m_busca.Muda(); });
    // Who takes back what he looked for, and leaves with "Ok", keeps what he has, too.
    m_busca.aoMudar = [this] {
        m_busca.Filtra();
        if (!edPesquisa.isEmpty()) return;
        if (m_antes.isEmpty()) TbPrincipal.moveBeforeFirst();
        else Marca(TbPrincipal, m_antes);
    };
    // Who looks in another order keeps what he has, or has found.
    const auto reordena = [this](const std::function<void()> &muda) {
        const bool marcada = TbPrincipal.hasRow();
        const QVariantMap chave = keyOf(TbPrincipal);
        muda();
        if (marcada) Marca(TbPrincipal, chave);
        else TbPrincipal.moveBeforeFirst();
    };
    cbxOrdenacao.onChange([this, reordena] { reordena([this] { m_busca.Ordena(); }); });
    grdPesquisa.onDoubleClick([this] { BtGravar.click(); })
        .onTitleClick([this, reordena](const QString &column) { reordena([&] { m_busca.Titulo(column); }); });
    FormCreate();

    TbPrincipal.describeLike(tabela);
    m_busca.Prepara();
    TbPrincipal.open();
    if (TbPrincipal.fetchedRows() > 1) TbPrincipal.moveBeforeFirst(); // an Enter too many would take the first of all
}

void TfrmModeloPesquisa::FormShow()
{
    if (TbPrincipal.hasRow()) m_antes = keyOf(TbPrincipal);
    m_busca.Foco();
}

// What stood there before isn't what was searched for.
void TfrmModeloPesquisa::BtGravarClick()
{
    if (!TbPrincipal.hasRow() && !edPesquisa.text().isEmpty()) m_busca.Foco();
    else TfrmTelaComum::BtGravarClick();
}

// Enter leads from the search to "Ok", and a second one picks the row, once one is marked.
void TfrmModeloPesquisa::FormKeyPress(QChar &key)
{
    // Who doesn't see the name there corrects it: from the list these keys lead back to the search.
    if (focusWidget() == &BtGravar && (key.isLetterOrNumber() || key == u'\b')) grdPesquisa.setFocus();
    m_busca.Digita(key);
    if (key != u'\r' || !m_busca.TemFoco()) return TfrmTelaComum::FormKeyPress(key);
    key = {};
    if (TbPrincipal.hasRow() || TbPrincipal.isEmpty()) BtGravar.setFocus();
}

void TfrmModeloPesquisa::FormKeyDown(int &key, Qt::KeyboardModifiers shift)
{
    constexpr int escape = 27, pageUp = 33, pageDown = 34, up = 38, down = 40;
    if (focusWidget() == &BtGravar && (key == pageUp || key == pageDown)) edPesquisa.setFocus(); // whose keys they are
    m_busca.Tecla(key, shift);
    if (key == escape && (focusWidget() == &BtGravar || focusWidget() == &BtCancelar)) {
        key = 0;
        m_busca.Foco();
    } else if ((key == up || key == down) && focusWidget() == &BtGravar && TbPrincipal.hasRow()) {
        key == up ? TbPrincipal.previous() : TbPrincipal.next(); // another one of those found, and not "Cancelar"
        key = 0;
    } else if ((key == up || key == down) && !FocoEmLista()) {
        key = 0;
        focusNext();
    }
}
