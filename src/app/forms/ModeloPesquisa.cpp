#include "app/forms/ModeloPesquisa.h"

#include "data/again.h"
#include "ui/searchdialog.h"

bool Pesquisa(Query &tabela, const QString &titulo)
{
    if (tabela.keys().isEmpty()) throw std::logic_error("A lista de \"" + titulo.toStdString() + "\" não tem chave");
    TfrmModeloPesquisa dialog(tabela, titulo);
    Query &list = dialog.TbPrincipal;
    if (tabela.hasRow()) list.locate(keyOf(tabela)); // who only looks, and leaves with "Ok", keeps what he has
    if (dialog.exec() != QDialog::Accepted || !list.hasRow()) return false;
    const QVariantMap key = keyOf(list);
    tabela.open(); // a list may wait for its first use
    return locateNow(tabela, key);
}

bool PesquisaIguais(Query &tabela, const QString &coluna, const QString &titulo)
{
    const QString value = tabela.string(coluna);
    return !areSeveral(tabela, coluna, value) || chooseAmong(tabela, coluna, value, titulo);
}

TfrmModeloPesquisa::TfrmModeloPesquisa(Query &tabela, const QString &titulo)
{
    Titulo(titulo);
    edPesquisa.label("Pesquisar").hint("Com o campo vazio, ← e → mudam a coluna pesquisada").columns(4);
    rdbPesquisaInicio.says("Pesquisar no início").hint("Pesquisa no início da palavra").setChecked(true);
    rdbPesquisaQualquerParte.says("Em qualquer parte").hint("Pesquisa em qualquer parte da palavra");
    rdbPalavra.says("Palavra inteira").hint("Pesquisa a palavra completa");
    cbxOrdenacao.says("Colocar em ordem")
        .hint("Ordena a coluna selecionada na grade. Desmarque esta opção se a pesquisa estiver muito lenta");
    Conteudo.row(edPesquisa, together(rdbPesquisaInicio.columns(8), rdbPesquisaQualquerParte, rdbPalavra, cbxOrdenacao))
        .row(grdPesquisa.lines(12));
    edPesquisa.onChange([this] { m_busca.Muda(); });
    cbxOrdenacao.onChange([this] { m_busca.Ordena(); });
    grdPesquisa.onDoubleClick([this] { BtGravar.click(); }).onTitleClick([this](const QString &column) {
        m_busca.Titulo(column);
    });
    FormCreate();

    TbPrincipal.describeLike(tabela);
    m_busca.Prepara();
    TbPrincipal.open();
}

void TfrmModeloPesquisa::FormShow() { m_busca.Foco(); }

// Enter leads from the search to "Ok", and a second one picks the row.
void TfrmModeloPesquisa::FormKeyPress(QChar &key)
{
    m_busca.Digita(key);
    if (key != u'\r' || !m_busca.TemFoco()) return TfrmTelaComum::FormKeyPress(key);
    key = {};
    BtGravar.setFocus();
}

void TfrmModeloPesquisa::FormKeyDown(int &key, Qt::KeyboardModifiers shift)
{
    constexpr int escape = 27, up = 38, down = 40;
    m_busca.Tecla(key, shift);
    if (key == escape && (focusWidget() == &BtGravar || focusWidget() == &BtCancelar)) {
        key = 0;
        m_busca.Foco();
    } else if ((key == up || key == down) && !FocoEmLista()) {
        key = 0;
        focusNext();
    }
}
