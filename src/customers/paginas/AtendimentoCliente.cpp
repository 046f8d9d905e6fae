#include "customers/paginas/AtendimentoCliente.h"

#include "app/CadastroRapido.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/CadDescricao.h"

TfrmAtendimentoCliente::TfrmAtendimentoCliente(Query &atendimento, const DataSet &cliente)
    : m_atendimento(atendimento), m_cliente(cliente.string("CNPJ") + u' ' + cliente.string("RAZAOSOCIAL"))
{
    Titulo("Atendimento ao Cliente");
    Chave_Tabela = "COD_ATEND_CLIENTE";
    AbreTabela(qrTipoAtendimento.select("SELECT * FROM TIPO_ATENDIMENTO ORDER BY DESCRICAO")
                   .key("COD_TIPO_ATENDIMENTO")
                   .orderedBy("DESCRICAO", "Descrição")
                   .orderedBy("COD_TIPO_ATENDIMENTO", "Código"));
    edtUsuario.lists(Listas::Usuarios(qrUsuario), "NOME");
    edtSetor.lists(Listas::Setores(qrSetor), "DESCRICAO").search("Pesquisa Setores").important();
    edtTipoAtendimento.lists(qrTipoAtendimento, "DESCRICAO")
        .search("Pesquisa Tipo de Atendimento", btnPesquisaTipoAtendimento)
        .important()
        .onChange([this] {
            if (m_atendimento.state() == DataState::Insert && qrTipoAtendimento.hasRow())
                cbxAvisar.setChecked(qrTipoAtendimento.flag("AVISAR"));
        });
    const QString invalido = "O código informado não é válido";
    edtCodSetor.of(edtSetor, "COD_SETOR", invalido, "Setor não disponível");
    edtCodTipoAtendimento.of(edtTipoAtendimento, "COD_TIPO_ATENDIMENTO", invalido,
                             "Tipo de atendimento não disponível");
    edtCnpj.setText(cliente.text("CNPJ"));
    edtCliente.setValue(cliente.value("RAZAOSOCIAL"));
    Botao(btnExcluir.cancels().action("Excluir", "excluir", [this] { Exclui(); }).hint("Excluir o atendimento"));
    Conteudo.of(atendimento)
        .row(edtNumero.bind("COD_ATEND_CLIENTE").label("Nº Atendimento").readOnly().columns(2),
             edtFilial.bind("COD_FILIAL").label("Filial").readOnly().columns(2),
             edtUsuario.bind("COD_USUARIO").label("Usuário").readOnly(), edtData.bind("DATA").label("Data").readOnly(),
             edtHora.bind("HORA").label("Hora").readOnly())
        .row(edtCnpj.label("CNPJ/CPF").readOnly().columns(4), edtCliente.label("Cliente").readOnly().columns(8))
        .row(edtCodSetor.label("Código").columns(2),
             together(edtSetor.bind("COD_SETOR").label("Setor"),
                      BotaoCadastro(btnNovoSetor, "TfrmCadSetor", edtSetor, "Cadastrar Setores")))
        .row(edtCodTipoAtendimento.label("Código").columns(2),
             together(edtTipoAtendimento.bind("COD_TIPO_ATENDIMENTO").label("Tipo de Atendimento"),
                      BotaoCadastro(btnNovoTipo, "TfrmCadTipoAtendimento", edtTipoAtendimento,
                                    "Cadastrar Tipos de Atendimento")))
        .row(edtDescricao.capitals().limit(500).bind("DESCRICAO").hint("Descrição do atendimento").important())
        .row(cbxAvisar.says("Avisar").bind("AVISAR"), cbxCaptcha.says("Informar Captcha").bind("CAPTCHA"));
    FormCreate();
}

void TfrmAtendimentoCliente::BtGravarClick()
{
    const auto informado = [](Control &campo, const char *pedido, Message::Kind kind = Message::Kind::Warning) {
        return !campo.isEmpty() || campo.refuse(pedido, kind);
    };
    if (!Conteudo.accepts() || !informado(edtTipoAtendimento, "Informe o tipo de atendimento")
        || !informado(edtSetor, "Selecione o setor responsável", Message::Kind::Information)
        || !informado(edtDescricao, "Informe a descrição para o atendimento"))
        return;

    const auto renumera = [this] {
        m_atendimento.set("COD_ATEND_CLIENTE", ProximoCodigo("ATENDIMENTO_CLIENTE", "COD_ATEND_CLIENTE"));
    };
    const bool novo = m_atendimento.state() == DataState::Insert;
    if (m_atendimento.isModified()) m_atendimento.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
    descricao_auditoria = novo ? "CADASTROU O ATENDIMENTO " + edtTipoAtendimento.text() + " PARA O CLIENTE " + m_cliente
                               : "ALTEROU O ATENDIMENTO " + edtTipoAtendimento.text() + " Nº "
                                     + m_atendimento.oldValue("COD_ATEND_CLIENTE").toString() + " DO CLIENTE "
                                     + m_cliente;
    // A changed call becomes the latest one; the audit trail keeps the number that it had.
    TransactionGuard tudo(Dados->IB_Frelvano);
    if (novo) renumera();
    GravaAuditoria(false, m_atendimento);
    if (!novo) renumera();
    m_atendimento.post([&] { tudo.commit(); });
    accept();
}

void TfrmAtendimentoCliente::Exclui()
{
    const bool gravado = m_atendimento.state() == DataState::Edit;
    if (Message::confirm("Deseja realmente excluir o atendimento?", Message::Answer::No) && gravado) {
        m_atendimento.cancel();
        descricao_auditoria =
            "EXCLUIU O ATENDIMENTO Nº " + m_atendimento.string("COD_ATEND_CLIENTE") + " DO CLIENTE " + m_cliente;
        ExcluiComAuditoria(m_atendimento);
    }
    reject();
}

class TfrmCadTipoAtendimento : public TfrmCadDescricao
{
public:
    TfrmCadTipoAtendimento() : TfrmCadDescricao("Tipo de atendimento", "TIPO_ATENDIMENTO", "COD_TIPO_ATENDIMENTO")
    {
        TbPrincipal.orderedBy("AVISAR", "Avisar").column("AVISAR").defaultValue = "F";
        DescricaoUnica("DESCRICAO");
        Maiusculas();
        Sentenca("O TIPO DE ATENDIMENTO", {"COD_TIPO_ATENDIMENTO", "DESCRICAO"});
        AoGravar(FilialDeTrabalho);
        edtDescricao.hint("Descrição do tipo de atendimento");
        Manutencao.row(
            btnAvisar.says("Avisar").bind("AVISAR").hint("Exibe uma mensagem toda vez que entrar no cliente"));
        FormCreate();
    }

    CONTROLS(CheckBox, btnAvisar)
};
REGISTER_FORM(TfrmCadTipoAtendimento);
