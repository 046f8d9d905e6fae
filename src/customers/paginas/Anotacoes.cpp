#include "customers/paginas/Anotacoes.h"

#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/ConfirmarExcluir.h"
#include "base/clock.h"
#include "customers/paginas/AtendimentoCliente.h"

namespace {

QVariant filial() { return Dados->qrFilial.value("COD_FILIAL"); }

void inicia(Query &lista, const QVariantMap &valores)
{
    lista.insert();
    lista.set("COD_FILIAL", filial());
    for (auto valor = valores.begin(); valor != valores.end(); ++valor) lista.set(valor.key(), valor.value());
}

// Writes the row that it edits. What is refused stays in it, to be saved again.
class DialogoDeLinha : public TfrmTelaComum
{
public:
    explicit DialogoDeLinha(DataSet &linha) : m_linha(linha) {}
    void BtGravarClick() override
    {
        if (!Conteudo.accepts()) return;
        m_linha.post();
        accept();
    }

private:
    DataSet &m_linha;
};

} // namespace

// ---- Service calls --------------------------------------------------------------------------------------------------

PaginaAtendimentos::PaginaAtendimentos(TFrModeloCadastro &tela) : PaginaDoCliente(tela, "tabAtendimento")
{
    qrLista
        .select("SELECT A.*, U.NOME FROM ATENDIMENTO_CLIENTE A LEFT JOIN USUARIO U ON U.COD_USUARIO = A.COD_USUARIO "
                "WHERE A.COD_CLIENTE = :cliente")
        .key("COD_ATEND_CLIENTE")
        .editable()
        .orderedBy("DATA", "Data")
        .orderedBy("HORA", "Hora")
        .orderedBy("AVISAR", "Avisar")
        .orderedBy({"NOME", "U.NOME", "U.NOME DESC", "Usuário"})
        .setOrderingItem(1);
    qrLista.column("DESCRICAO").letters = Column::Case::Upper;
    qrLista.column("HORA").displayFormat = "hh:nn";
    edtTipoAtendimento.lists(Listas::TiposDeAtendimento(qrTipoAtendimento), "DESCRICAO")
        .alwaysOpen()
        .label("Tipo de atendimento")
        .hint("Filtro por tipo de atendimento")
        .onChange([this] { Esquece(); });
    btnRegistrarAtendimento.action("Registrar", "novo", [this] { Abre(true); }).hint("Registrar novo atendimento");
    btnEditarAtendimento.action("Detalhar", "detalhar", [this] { Abre(false); })
        .hint("Detalhar o atendimento selecionado");
    grdLista
        .shows(qrLista,
               {"DATA", "HORA", {"DESCRICAO", "Descrição", 50}, {"NOME", {}, 20}, {"COD_FILIAL", "Filial"}, "AVISAR"})
        .onDoubleClick([this] { btnEditarAtendimento.click(); });
    row(edtTipoAtendimento.columns(4), lblTotalAtendimentos.label("Nº de Registros"));
    row(together(grdLista, btnRegistrarAtendimento, btnEditarAtendimento));
}

Sql PaginaAtendimentos::Filtro() const
{
    if (edtTipoAtendimento.isEmpty()) return {};
    return {"A.COD_TIPO_ATENDIMENTO = :tipo", {{"tipo", edtTipoAtendimento.value()}}};
}

void PaginaAtendimentos::Lida() { lblTotalAtendimentos.setText("Total " + QString::number(qrLista.countRows())); }

void PaginaAtendimentos::Abre(bool novo)
{
    if (novo && !ClienteGravado("um atendimento")) return;
    if (!novo && !TemLinha()) return Message::warning("Não existem dados a serem editados");
    QVariant tipo = edtTipoAtendimento.value(), atendimento;
    Escrevendo([&] {
        if (!novo) qrLista.edit();
        else
            inicia(qrLista, {{"COD_ATEND_CLIENTE", ProximoCodigo("ATENDIMENTO_CLIENTE", "COD_ATEND_CLIENTE")},
                             {"COD_CLIENTE", cliente().value("COD_CLIENTE")},
                             {"CNPJ_CLIENTE", cliente().value("CNPJ")},
                             {"SEQUENCIAL_CLIENTE", cliente().value("SEQUENCIAL")},
                             {"COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO")},
                             {"COD_SETOR", Dados->qrUsuario.value("COD_SETOR")},
                             {"DATA", Clock::today()},
                             {"HORA", Clock::now().time()},
                             {"AVISAR", "F"},
                             {"CAPTCHA", "F"}});
        TfrmAtendimentoCliente dialogo(qrLista, cliente());
        if (dialogo.exec() == QDialog::Accepted && novo) tipo = dialogo.edtTipoAtendimento.value();
        atendimento = qrLista.value("COD_ATEND_CLIENTE");
    });
    qrTipoAtendimento.reopen();
    edtTipoAtendimento.setValue(tipo);
    Le();
    if (!qrLista.locate("COD_ATEND_CLIENTE", atendimento)) qrLista.first(); // a change has given it another number
}

// ---- Contacts -------------------------------------------------------------------------------------------------------

class TfrmContatoCliente : public DialogoDeLinha
{
public:
    explicit TfrmContatoCliente(DataSet &contato) : DialogoDeLinha(contato)
    {
        Titulo("Contato do Cliente");
        Conteudo.of(contato)
            .row(edtNome.capitals().bind("NOME").label("Nome").required("Informe o nome do contato"),
                 edtSetor.capitals().bind("SETOR").label("Setor"))
            .row(edtFone1.bind("TELE1").label("Fone 1"), edtFone2.bind("TELE2").label("Fone 2"),
                 edtSkype.letters(Column::Case::Lower).bind("SKYPE").label("Skype, MSN..."))
            .row(edtEmail.bind("EMAIL").label("E-mail"))
            .row(mmoObs.capitals().bind("OBS").label("Obs"));
        FormCreate();
    }

    CONTROLS(Edit, edtNome, edtSetor, edtFone1, edtFone2, edtEmail, edtSkype)
    CONTROLS(Memo, mmoObs)
};

PaginaContatos::PaginaContatos(TFrModeloCadastro &tela) : PaginaDoCliente(tela, "tabContatos")
{
    qrLista.select("SELECT * FROM CONTATO_CLIENTE WHERE COD_CLIENTE = :cliente")
        .key("CODIGO")
        .key("COD_FILIAL")
        .editable()
        .orderedBy("NOME", "Nome")
        .orderedBy("TELE1", "Fone")
        .orderedBy("EMAIL", "E-mail")
        .orderedBy("SETOR", "Setor")
        .setOrderingItem(1);
    qrLista.beforeWrite.push_back([](DataSet &contato) { // only now: a colleague may have taken a number meanwhile
        if (contato.state() == DataState::Insert)
            contato.set("CODIGO", ProximoCodigo("CONTATO_CLIENTE", "CODIGO", "where COD_FILIAL = :filial",
                                                {{"filial", filial()}}));
    });
    btnNovoContato.action("Novo", "novo", [this] { Abre(true); }).hint("Novo contato");
    btnDetalharContato.action("Detalhar", "detalhar", [this] { Abre(false); }).hint("Detalhar contato selecionado");
    btnEcluirContato.action("Excluir", "excluir", [this] { Exclui(); }).hint("Excluir contato selecionado");
    grdLista.shows(qrLista).onDoubleClick([this] { btnDetalharContato.click(); });
    row(together(grdLista, btnNovoContato, btnDetalharContato, btnEcluirContato));
}

void PaginaContatos::Abre(bool novo)
{
    if (!(novo ? ClienteGravado("um contato") : TemLinha())) return;
    Escrevendo([&] {
        if (novo) inicia(qrLista, {{"COD_CLIENTE", cliente().value("COD_CLIENTE")}});
        else qrLista.edit();
        TfrmContatoCliente(qrLista).exec();
    });
}

void PaginaContatos::Exclui()
{
    if (TemLinha() && ConfirmaRetirada(qrLista, qrLista.string("NOME"))) Escrevendo([this] { qrLista.remove(); });
}

// ---- Pending issues -------------------------------------------------------------------------------------------------

class TfrmCadPendenciaDuplicata : public DialogoDeLinha
{
public:
    explicit TfrmCadPendenciaDuplicata(DataSet &pendencia) : DialogoDeLinha(pendencia)
    {
        Titulo("Pendência para o Faturamento");
        Conteudo.of(pendencia)
            .row(mmMotivo.lines(5)
                     .bind("COMENTARIO")
                     .required("Informe o motivo da pendência", Message::Kind::Information))
            .row(cbxConcluido.says("Concluído").bind("CONCLUIDO"));
        FormCreate();
        resize(560, sizeHint().height());
    }

    CONTROLS(Memo, mmMotivo)
    CONTROLS(CheckBox, cbxConcluido)
};

PaginaPendencias::PaginaPendencias(TFrModeloCadastro &tela) : PaginaDoCliente(tela, "tabPendencias")
{
    qrLista
        .select("SELECT P.*, U.NOME FROM DUPLICATA_PENDENCIAS P "
                "LEFT JOIN USUARIO U ON U.COD_USUARIO = P.COD_USUARIO WHERE P.COD_CLIENTE = :cliente")
        .key("COD_DUPLICATA_PENDENCIA", "GEN_DUPLICATA_PENDENCIAS")
        .key("COD_FILIAL")
        .editable()
        .orderedBy("DATA_CAD", "Data")
        .orderedBy("HORA_CAD", "Hora")
        .orderedBy("COMENTARIO", "Comentário")
        .orderedBy("CONCLUIDO", "Concluído")
        .orderedBy({"NOME", "U.NOME", "U.NOME DESC", "Usuário"})
        .setOrderingItem(1);
    rdgPendencias
        .choices(
            {{"Todas", ""}, {"Em Aberto", "P.CONCLUIDO is distinct from 'T'"}, {"Concluídas", "P.CONCLUIDO = 'T'"}})
        .setIndex(0);
    btnRegistraPendenciaFaturamento.action("Registrar", "novo", [this] { Abre(true); })
        .hint("Lançar pendência de faturamento");
    btnDetalharPendenciaFaturamento.action("Detalhar", "detalhar", [this] { Abre(false); })
        .hint("Detalhar pendência selecionada");
    btnExcluirPendenciaFaturamento.action("Excluir", "excluir", [this] { Exclui(); })
        .hint("Excluir pendência selecionada");
    grdLista.shows(qrLista).onDoubleClick([this] { btnDetalharPendenciaFaturamento.click(); });
    row(rdgPendencias.onChange([this] { Esquece(); }));
    row(together(grdLista, btnRegistraPendenciaFaturamento, btnDetalharPendenciaFaturamento,
                 btnExcluirPendenciaFaturamento));
}

void PaginaPendencias::Abre(bool nova)
{
    if (!(nova ? ClienteGravado("uma pendência") : TemLinha())) return;
    Escrevendo([&] {
        if (!nova) qrLista.edit();
        else
            inicia(qrLista, {{"COD_CLIENTE", cliente().value("COD_CLIENTE")},
                             {"COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO")},
                             {"DATA_CAD", Clock::today()},
                             {"HORA_CAD", Clock::now().time()},
                             {"CONCLUIDO", "F"}});
        TfrmCadPendenciaDuplicata(qrLista).exec();
    });
}

void PaginaPendencias::Exclui()
{
    if (!TemLinha() || !Message::confirm("Deseja realmente excluir o item selecionado?", Message::Answer::No)) return;
    m_tela.descricao_auditoria = "Excluiu uma pendência de faturamento do cliente " + cliente().string("CNPJ") + u' '
                                 + cliente().string("RAZAOSOCIAL");
    m_tela.ExcluiComAuditoria(qrLista);
}
