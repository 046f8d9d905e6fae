#include "ctrc/bill/window/CampoDeParte.h"

#include "app/forms/ModeloPesquisa.h"
#include "data/again.h"

CampoDeParte::CampoDeParte(QWidget *tela, const QString &nome)
    : DocumentEdit(tela, nome), btnPesquisa(tela, nome + "Pesquisa"), edtNome(tela, nome + "Nome"),
      lblDados(tela, nome + "Dados")
{
    edtNome.readOnly();
    lblDados.setProperty("role", "label");
    lblDados.setTextFormat(Qt::PlainText);
    lblDados.setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed); // a long address doesn't widen the window
    btnPesquisa.whileEditing().action({}, "pesquisar", [this] { Pesquisa(); }).setFocusPolicy(Qt::ClickFocus);
    btnPesquisa.finds(*this);
}

CampoDeParte &CampoDeParte::de(Query &lista, Fatos fatos)
{
    m_lista = &lista;
    m_fatos = std::move(fatos);
    btnPesquisa.hint(m_fatos.pesquisa);
    return *this;
}

void CampoDeParte::MontaEm(Page &pagina, const QString &rotulo)
{
    pagina.row(together(label(rotulo).columns(5), btnPesquisa), edtNome.label("Nome").columns(7))
        .row(lblDados.columns(12));
}

void CampoDeParte::Trava(bool travado)
{
    onSearch(travado ? std::function<void()>() : [this] { Pesquisa(); }).readOnly(travado);
    btnPesquisa.setEnabled(!travado);
}

// ---- What it shows --------------------------------------------------------------------------------------------------

void CampoDeParte::Posiciona(const QVariantMap &chave)
{
    const bool alguem = !chave.isEmpty() && std::ranges::none_of(chave, &QVariant::isNull);
    const bool listado = alguem && (Chave() == chave || m_lista->locate(chave));
    // Read again: what the authority rejected is often corrected in his register, by somebody else.
    if (!listado || !m_lista->refreshRow()) m_lista->moveBeforeFirst();
    setValue(m_lista->value("CNPJ"));
}

void CampoDeParte::Descreve(const QString &nome, const QString &endereco, const QString &cadastro)
{
    edtNome.setText(nome);
    edtNome.setCursorPosition(0);
    lblDados.says(endereco + u'\n' + cadastro).hint(nome.isEmpty() ? nome : lblDados.text().toHtmlEscaped());
}

QVariantMap CampoDeParte::Chave() const { return keyOf(*m_lista); }

void CampoDeParte::Rele()
{
    const QVariantMap chave = Chave();
    m_lista->reopen();
    Posiciona(chave);
    m_fatos.mudou();
}

// ---- Choosing -------------------------------------------------------------------------------------------------------

// What is stored stays good, whatever it is: a customer abroad has no document of ours.
bool CampoDeParte::EhAEscolhida() const
{
    return m_lista && m_lista->hasRow() && (m_lista->string("CNPJ") == key() || m_lista->string("CNPJ") == text());
}

QString CampoDeParte::problem() const { return EhAEscolhida() ? QString() : DocumentEdit::problem(); }

void CampoDeParte::leave()
{
    if (Toma()) Edit::leave();
}

bool CampoDeParte::Toma()
{
    if (!isWritable() || EhAEscolhida()) return true;
    if (isEmpty()) {
        if (m_lista->hasRow()) Limpa();
        return true;
    }
    if (const QString errado = problem(); !errado.isEmpty()) return refuse(errado);

    const QString documento = key();
    if (!locateNow(*m_lista, {{"CNPJ", documento}})) {
        const QString cadastrado = m_fatos.cadastra(documento);
        if (cadastrado.isEmpty() || !locateNow(*m_lista, {{"CNPJ", cadastrado}})) return Desiste();
        if (cadastrado == documento) {
            m_fatos.mudou();
            return true;
        }
    }
    return PesquisaIguais(*m_lista, "CNPJ", m_fatos.pesquisa) ? Escolhe(Origem::Digitada) : Desiste();
}

bool CampoDeParte::Escolhe(Origem origem)
{
    if (!m_lista->refreshRow()) return Desiste(); // he is judged as he stands now
    setValue(m_lista->value("CNPJ"));
    if (m_fatos.aceita && !m_fatos.aceita(origem)) return Desiste();
    m_fatos.mudou();
    return true;
}

bool CampoDeParte::Desiste()
{
    Limpa();
    focus();
    return false;
}

void CampoDeParte::Limpa()
{
    m_lista->moveBeforeFirst();
    clear();
    m_fatos.mudou();
}

void CampoDeParte::Pesquisa()
{
    if (!isWritable()) return;
    const bool escolheu = ::Pesquisa(*m_lista, m_fatos.pesquisa);
    focus();
    if (escolheu && Escolhe(Origem::Pesquisada)) focusNextChild();
}

void CampoDeParte::Repete(const QVariantMap &chave)
{
    if (locateNow(*m_lista, chave)) Escolhe(Origem::Pesquisada);
    else Limpa();
}
