#include "tela.h"

#include "app/forms/ModeloCadastro.h"
#include "app/forms/ModeloPesquisa.h"
#include "pricing/MercadoriaEspecificas.h"

namespace {

struct Cursor : Control
{
    static void deixa(Control &campo) { (campo.*&Cursor::leave)(); }
};

// Customers may share a document, and the program asks which of them is meant.
bool escolheEntreIguais(Window &janela)
{
    auto *lista = dynamic_cast<TfrmModeloPesquisa *>(&janela);
    // An invoice has a CNPJ, too.
    if (!lista || lista->TbPrincipal.columnIndex(u"RAZAOSOCIAL") < 0 || lista->TbPrincipal.hasMoreRows()) return false;
    const int quantos = lista->TbPrincipal.countRows();
    for (int row = 0; row < quantos; ++row)
        if (lista->TbPrincipal.valueAt(row, "CNPJ") != lista->TbPrincipal.valueAt(0, "CNPJ")) return false;
    if (quantos < 2) return false;
    lista->TbPrincipal.moveTo(Conversa::qualDosIguais % quantos);
    lista->BtGravar.click();
    return true;
}

} // namespace

// The program shows what a window throws and lives on: a step's own failure is carried around that.
void Tela::faz(const std::function<void()> &acao, const Passos &passos)
{
    std::exception_ptr erro;
    ModalScript janelas;
    qsizetype dados = 0;
    for (qsizetype i = 0; i < passos.size() + 4; ++i)
        janelas.then<Window>([&](Window &janela) {
            if (escolheEntreIguais(janela)) return;
            if (dados == passos.size()) { // the goods are still those that were chosen
                if (auto *tipos = dynamic_cast<TfrmMercadoriaEspecificas *>(&janela)) tipos->BtGravar.click();
                return;
            }
            const Passo &passo = passos[dados++];
            try {
                if (!erro) passo(Tela(janela));
            } catch (...) {
                erro = std::current_exception();
            }
        });
    acao();
    if (erro) std::rethrow_exception(erro);
    Conversa::confere();
    if (dados < passos.size()) Conversa::falha("A janela esperada não abriu");
}

Control &Tela::campo(const QString &nome) const
{
    const QString proprio = nome.section(u'.', -1);
    const QWidget *grupo = proprio == nome ? &m_janela : m_janela.findChild<QWidget *>(nome.section(u'.', 0, 0));
    Control *soMostra = nullptr;
    for (Control *controle : m_janela.controls()) {
        if (!grupo || !grupo->isAncestorOf(controle->widget())) continue;
        if (controle->name() == proprio || (controle->column() == nome && controle->isWritable())) return *controle;
        if (controle->column() == nome) soMostra = controle;
    }
    falha(nome + (soMostra ? " não pode ser digitado" : " não existe"));
}

void Tela::falha(const QString &motivo) const { Conversa::falha(m_janela.className() + ": " + motivo); }

Tela &Tela::digita(const Valores &valores)
{
    for (const auto &[nome, valor] : valores) {
        Control &este = campo(nome);
        if (!este.widget()->isEnabled()) falha(nome + " está desligado");
        faz(
            [&] {
                este.setValue(valor);
                if (auto *linha = qobject_cast<QLineEdit *>(este.widget())) linha->setModified(true); // as typing does
                Cursor::deixa(este);
            },
            {});
    }
    return *this;
}

Tela &Tela::aba(const QString &pagina)
{
    for (QTabWidget *abas : m_janela.findChildren<QTabWidget *>())
        if (const int qual = abas->indexOf(m_janela.findChild<QWidget *>(pagina)); qual >= 0) {
            abas->setCurrentIndex(qual);
            return *this;
        }
    falha(pagina + " não existe");
}

Tela &Tela::escolhe(const QString &nome, int opcao)
{
    dynamic_cast<RadioGroup &>(campo(nome)).setIndex(opcao);
    return *this;
}

Tela &Tela::aperta(const QString &botao, const Passos &passos)
{
    auto &este = dynamic_cast<QAbstractButton &>(*campo(botao).widget());
    if (!este.isEnabled()) falha(botao + " está desligado");
    faz([&] { este.click(); }, passos);
    return *this;
}

Tela &Tela::grava(const Passos &passos)
{
    aperta("BtGravar", passos);
    const auto *cadastro = dynamic_cast<TFrModeloCadastro *>(&m_janela);
    if (cadastro && cadastro->Editando()) falha("não gravou");
    return *this;
}

Tela &Tela::mostra(const QString &coluna, const QVariant &valor)
{
    if (!como<TFrModeloCadastro>().Localiza(coluna, valor)) falha("não tem " + coluna + ' ' + valor.toString());
    return aperta("BtEditar");
}

QVariant Tela::operator[](const QString &coluna) const { return como<TFrModeloCadastro>().TbPrincipal.value(coluna); }

// ---- What the program says ------------------------------------------------------------------------------------------

Conversa::Conversa()
{
    atual = this;
    m_antes = Message::setShower([this](const Message::Box &caixa) {
        using enum Message::Answer;
        ouvido << caixa.text;
        m_erro |= caixa.kind == Message::Kind::Error;
        if (!caixa.buttons.contains(Yes)) return Ok;
        return std::ranges::any_of(recusa, [&](const QString &texto) { return caixa.text.contains(texto); }) ? No : Yes;
    });
}

Conversa::~Conversa()
{
    Message::setShower(m_antes);
    atual = nullptr;
}

void Conversa::confere()
{
    if (atual->m_erro) falha("O programa acusou um erro");
}

void Conversa::falha(const QString &motivo)
{
    atual->m_erro = false;
    throw std::runtime_error((QStringList(motivo) + atual->ouvido).join("\n  > ").toStdString());
}
