#include "customers/paginas/PaginaDoCliente.h"

#include "app/forms/OutraTela.h"
#include "base/atend.h"

#include <QScopedValueRollback>

PaginaDoCliente::PaginaDoCliente(TFrModeloCadastro &tela, const QString &nome) : Page(&tela, nome), m_tela(tela)
{
    onShow([this] {
        if (!m_lida) Le();
    });
    OrdenaPelosTitulos(grdLista.lines(3), qrLista);
}

void PaginaDoCliente::Esquece()
{
    m_lida = false;
    if (isVisible()) Le();
    else qrLista.close();
}

void PaginaDoCliente::Le()
{
    const Sql filtro = Filtro();
    const bool novo = cliente().state() == DataState::Insert;
    qrLista.close();
    qrLista.parameter("cliente", novo ? QVariant() : cliente().value("COD_CLIENTE")).filter(filtro.text, filtro.values);
    qrLista.open();
    qrLista.first();
    m_lida = true;
    Lida();
}

bool PaginaDoCliente::TemLinha()
{
    if (!m_lida) Le();
    return qrLista.hasRow();
}

bool PaginaDoCliente::ClienteGravado(const QString &oQue)
{
    if (cliente().state() != DataState::Insert) return cliente().hasRow();
    const QScopedValueRollback ficaAberta(m_tela.NaoFecha, true);
    return Message::confirm("É necessário salvar os dados antes de cadastrar " + oQue
                            + ".\r\nDeseja salvar os dados agora?")
           && m_tela.BtGravarClick();
}

void PaginaDoCliente::Escrevendo(const std::function<void()> &trabalho)
{
    TemLinha();
    qrLista.setReadOnly(false);
    const AtEnd arruma([this] {
        const bool desistiu = qrLista.state() == DataState::Edit;
        qrLista.setReadOnly(true);
        qrLista.cancel();
        if (desistiu && !qrLista.refreshRow()) Le(); // a colleague has deleted it
    });
    trabalho();
    Lida();
}

void PaginaDoCliente::Registra(const QString &tela, const QString &colunaDoCliente)
{
    NovoRegistro(tela, [&](TFrModeloCadastro &documento) {
        documento.setProperty("Consulta", true); // a collection's window then stays with this customer
        documento.TbPrincipal.set(colunaDoCliente, cliente().value("COD_CLIENTE"));
        documento.AtualizaTela();
    });
    Le();
}

void PaginaDoCliente::Detalha(const QString &tela, const QString &colunaDoNumero)
{
    if (!TemLinha()) return;
    const QVariantMap chave{{colunaDoNumero, qrLista.value(colunaDoNumero)},
                            {"COD_FILIAL", qrLista.value("COD_FILIAL")}};
    MostraRegistro(tela, chave);
    Le();
    qrLista.locate(chave);
}

void OrdenaPelosTitulos(Grid &grade, Query &lista)
{
    grade.onTitleClick([&lista](const QString &coluna) {
        for (int item = 1; item <= int(lista.orderings().size()); ++item)
            if (lista.orderings()[size_t(item) - 1].name.compare(coluna, Qt::CaseInsensitive) == 0)
                return lista.setOrderingItem(item == lista.orderingItem() ? -item : item);
    });
}
