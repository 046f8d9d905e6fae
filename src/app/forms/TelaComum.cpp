#include "app/forms/TelaComum.h"

#include "app/RotinasSistema.h"
#include "data/outcome.h"
#include "ui/icons.h"
#include "ui/keyboard.h"

#include <QCloseEvent>
#include <QPointer>

TfrmTelaComum::TfrmTelaComum()
{
    layOutWindow(*this, lblTitulo.large(), Conteudo, *m_barra);
    m_barra->right(BtGravar.main()
                       .action("Ok", "salvar",
                               [this] {
                                   if (!Keyboard::leaveFor(BtGravar)) return;
                                   try {
                                       BtGravarClick();
                                   } catch (const OutcomeUnknown &error) { // a second click might book it twice
                                       Message::warning(error.message());
                                       BtCancelarClick();
                                   }
                               })
                       .hint("Confirma a ação"));
    m_barra->right(
        BtCancelar.cancels().action("Cancelar", "cancelar", [this] { BtCancelarClick(); }).hint("Cancela a ação"));
}

void TfrmTelaComum::Titulo(const QString &titulo) { lblTitulo.setText(titulo); }
void TfrmTelaComum::Botao(Button &botao) { m_barra->left(botao); }

void TfrmTelaComum::FormCreate()
{
    OutraTela = false;
    setWindowTitle(NomeSistema() + " - Automação e Controle de Transportes");
    // A dialog that stays after its work is left like a register, and by the same door.
    if (BtCancelar.text() == u"Sair" || BtCancelar.text() == u"Fechar") BtCancelar.setIcon(Icon("sair"));
    PadronizaPropDasTabelas();
    Keyboard::refuseAltF4();
}

void TfrmTelaComum::FormShow() { Conteudo.focusFirst(); }

void TfrmTelaComum::BtGravarClick() { accept(); }
void TfrmTelaComum::BtCancelarClick() { reject(); }

void TfrmTelaComum::closeEvent(QCloseEvent *event)
{
    if (isVisible()) BtCancelar.click();
    event->setAccepted(!isVisible());
}

void TfrmTelaComum::FormKeyDown(int &key, Qt::KeyboardModifiers shift)
{
    Button *button = EhAtalho(key, "ATALHO_SALVAR")     ? &BtGravar
                     : EhAtalho(key, "ATALHO_CANCELAR") ? &BtCancelar
                                                        : nullptr;
    if (!button) return Formulario::FormKeyDown(key, shift);
    key = 0;
    const QPointer<QWidget> campo = focusWidget();                     // may end with it, as a list's cell does
    if (button == &BtCancelar || !button->isHidden()) button->click(); // there is a way out without its button, too
    if (button != &BtGravar || !campo || !campo->isVisible() || focusWidget() != button) return;
    // The next month or driver is typed where the last one was.
    if (auto *control = dynamic_cast<Control *>(campo.data())) control->focus();
}
