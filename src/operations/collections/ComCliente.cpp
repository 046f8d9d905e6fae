#include "operations/collections/ComCliente.h"

#include "app/RotinasSistema.h"
#include "app/forms/ModeloPesquisa.h"
#include "app/forms/OutraTela.h"
#include "base/clock.h"
#include "customers/RegrasNegocio.h"
#include "operations/Escolhas.h"
#include "operations/collections/Parametros.h"

namespace {

QVariant cadastra(const QString &documento)
{
    const QVariantMap conhecido{{"CNPJ", documento},
                                {"ULTIMA_VERIFICACAO_CADASTRO", Clock::today()},
                                {"COD_USUARIO_VERIF_CAD", Dados->qrUsuario.value("COD_USUARIO")}};
    return NovoRegistroCom("TfrmCadCliente", conhecido)["COD_CLIENTE"];
}

} // namespace

TfrmComCliente::TfrmComCliente()
{
    AbreTabela(ClientesComSituacao(qrCliente));
    edtCnpj.label("CNPJ/CPF")
        .hint("CPF ou CNPJ do cliente. Aperte " + Dados->tbConfig.string("ATALHO_PESQUISA")
              + " para localizar um cliente")
        .readOnly()
        .onExit([this] { edtCnpjExit(); })
        .onSearch([this] { PesquisaCliente(); });
    connect(&TbPrincipal, &DataSet::stateChanged, &edtCnpj, [this] { edtCnpj.readOnly(!Editando()); });
    btnPesquisaCliente.whileEditing()
        .action({}, "pesquisar", [this] { PesquisaCliente(); })
        .hint("Pesquisar Cliente")
        .finds(edtCnpj)
        .setFocusPolicy(Qt::ClickFocus);
    edtRazaoSocial.bind(qrCliente, "RAZAOSOCIAL").label("Razão Social").readOnly();
    edtNomeFantasia.bind(qrCliente, "NOMEFANTASIA").label("Nome Fantasia").readOnly();
    edtTelefone1.bind(qrCliente, "TELEFONE1").label("Telefone 1").readOnly();
    edtTelefone2.bind(qrCliente, "TELEFONE2").label("Telefone 2").readOnly();
}

void TfrmComCliente::Escolhe(const QVariant &codCliente)
{
    if (codCliente.isNull() || !qrCliente.locate("COD_CLIENTE", codCliente)) qrCliente.moveBeforeFirst();
    edtCnpj.mostra(qrCliente.value("CNPJ"));
}

void TfrmComCliente::Recusa()
{
    Escolhe({});
    edtCnpj.focus();
}

void TfrmComCliente::AlterarCliente()
{
    if (!qrCliente.hasRow()) return;
    const QVariant codigo = qrCliente.value("COD_CLIENTE");
    TfrmRegrasNegocio::ReverCadastro(codigo.toString());
    qrCliente.reopen();
    Escolhe(codigo);
}

// The goods may have been asked for twice. Who thinks so gives the new one up.
bool TfrmComCliente::AceitaOutraDeHoje()
{
    if (TfrmRegrasNegocio::VerificaColeta("CLIENTE", qrCliente.string("COD_CLIENTE"))) return true;
    BtCancelarClick();
    return false;
}

// ---- By his document ------------------------------------------------------------------------------------------------

// Registers one whom nobody knows, and asks which of several is meant. Null when the clerk gives up.
QVariant TfrmComCliente::ClienteDoDocumento(const QString &documento)
{
    Query iguais(Dados->IB_Frelvano);
    ClientesComSituacao(iguais).where("CLIENTE.CNPJ = :documento", {{"documento", documento}}).open();
    if (iguais.isEmpty()) {
        const QVariant novo = cadastra(documento);
        qrCliente.reopen();
        return novo;
    }
    if (iguais.countRows() > 1 && !Pesquisa(iguais, "Pesquisa Clientes")) return {};
    return iguais.value("COD_CLIENTE");
}

void TfrmComCliente::edtCnpjExit()
{
    const bool apagado = edtCnpj.apagado();
    if (!Editando() || (!apagado && !edtCnpj.digitado())) return;
    if (TbPrincipal.state() != DataState::Insert) {
        edtCnpj.mostra(qrCliente.value("CNPJ")); // which a save that was pressed would keep
        return void(edtCnpj.refuse("Para trocar o cliente de uma coleta já gravada, use a pesquisa.",
                                   Message::Kind::Information));
    }
    if (apagado) return Escolhe({});
    if (!edtCnpj.accepts()) return;
    Escolhe(ClienteDoDocumento(edtCnpj.key()));
    const QString codigo = qrCliente.string("COD_CLIENTE");
    if (codigo.isEmpty() || !TfrmRegrasNegocio::VerificaStatusCliente(codigo)) return Recusa();
    if (!AceitaOutraDeHoje()) return;
    RecebeCliente(Por::Documento);
    MostraAvisosAtendimento(codigo);
    if (SemMovimentacao()) AlterarCliente();
    if (ParametrosDaColeta().flag("MOSTRA_OBS_CLIENTE") && !qrCliente.isNull("OBS_TRANSPORTE"))
        Message::warning(qrCliente.string("OBS_TRANSPORTE"));
}

bool TfrmComCliente::SemMovimentacao()
{
    return TfrmRegrasNegocio::VerificarCadastro(qrCliente.date("ULTIMA_MOVIMENTACAO"));
}

// ---- By a search ----------------------------------------------------------------------------------------------------

void TfrmComCliente::PesquisaCliente()
{
    if (!Editando()) return;
    edtCnpj.mostra(qrCliente.value("CNPJ")); // what was half typed is not to be judged
    if (!Pesquisa(qrCliente, "Pesquisa Clientes")) return Recusa();
    Escolhe(qrCliente.value("COD_CLIENTE"));
    ConfereEscolhido();
    if (qrCliente.hasRow()) RecebeCliente(Por::Pesquisa);
}

void TfrmComCliente::ConfereEscolhido()
{
    if (!qrCliente.flag("PERMITE_COLETA")) {
        Message::warning("A situação atual deste cliente não permite realizar coletas.\r\nSua situação atual é "
                         + qrCliente.string("DESCRICAOSTATUS") + '.');
        return Recusa();
    }
    const QString obs = qrCliente.string("OBS_TRANSPORTE");
    if (Dados->tbParametro_CTRC.flag("MOSTRA_OBS_CLIENTE") && !obs.trimmed().isEmpty())
        MostraObsCliente(qrCliente.string("RAZAOSOCIAL"), obs);
    MostraAvisosAtendimento(qrCliente.string("COD_CLIENTE"));
    if (TfrmRegrasNegocio::AvisaRevisaoVencida(qrCliente)) AlterarCliente();
    if (TfrmRegrasNegocio::AvisaFaltaDeRegime(qrCliente)) AlterarCliente();
}
