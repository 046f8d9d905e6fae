#include "operations/collections/Coleta.h"

#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "customers/RegrasNegocio.h"
#include "customers/ResumoColeta.h"
#include "operations/collections/OrdemDeColeta.h"
#include "operations/collections/Parametros.h"
#include "ui/style.h"

namespace {

Query &situacoes(Query &lista) { return Listas::Cadastro(lista, "COLETA_STATUS", "COD_STATUS_COLETA"); }

void novaColeta(DataSet &coleta)
{
    const Query &parametros = ParametrosDaColeta();
    FilialDeTrabalho(coleta);
    coleta.set("COD_COLETA", parametros.integer("NUMERO") + 1); // only a proposal
    coleta.set("COD_STATUS_COLETA", parametros.value("COD_STATUS_COLETA"));
    coleta.set("COD_CFOP", parametros.value("COD_CFOP"));
    coleta.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
    coleta.set("DATA", Clock::today());
    coleta.set("HORA", Clock::now().time());
    coleta.setFlag("PRONTO", false);
}

} // namespace

TfrmColeta::TfrmColeta()
{
    Titulo("Coletas");
    DocumentoDaFilial();
    Chave_Tabela = "COD_COLETA";
    ParametrosDaColeta();
    MontaLista();
    MontaPagina();
    Maiusculas({"OBS", "COR"});
    SeguraTransacao();
    AoInserir(novaColeta);
    AoGravar([this](DataSet &coleta) { Prepara(coleta); });
    GravaJunto([this] { TfrmRegrasNegocio::RegistraMovimentacao(TbPrincipal.value("COD_CLIENTE")); });
}

// ---- The list -------------------------------------------------------------------------------------------------------

void TfrmColeta::MontaLista()
{
    const QString destino = "(SELECT DESTINATARIO FROM PROC_CARGA_COLETA(COLETAS.COD_COLETA, COLETAS.COD_FILIAL))";
    TbPrincipal
        .select("SELECT COLETAS.*, CLIENTE.RAZAOSOCIAL, CLIENTE.CNPJ, S.COR, S.DESCRICAO AS STATUS, " + destino
                + " AS DESTINO FROM COLETAS "
                  "LEFT JOIN CLIENTE ON CLIENTE.COD_CLIENTE = COLETAS.COD_CLIENTE "
                  "LEFT JOIN COLETA_STATUS S ON S.COD_STATUS_COLETA = COLETAS.COD_STATUS_COLETA")
        .key("COD_COLETA")
        .key("COD_FILIAL")
        .editable()
        .where("COLETAS.COD_FILIAL = :codFilial", {{"codFilial", Dados->qrFilial.value("COD_FILIAL")}})
        .orderedBy("COD_COLETA", "Nº")
        .orderedBy("DATA", "Data")
        .orderedBy({"CNPJ", "CLIENTE.CNPJ", "CLIENTE.CNPJ DESC", "CNPJ"})
        .orderedBy({"RAZAOSOCIAL", "CLIENTE.RAZAOSOCIAL", "CLIENTE.RAZAOSOCIAL DESC", "Razão Social"})
        .orderedBy({"DESTINO", destino, destino + " DESC", "Destinatário"})
        .orderedBy({"STATUS", "S.DESCRICAO", "S.DESCRICAO DESC", "Status"})
        .setOrderingItem(-1);
    grdPesquisa.rowColor([](const DataSet &coletas, int linha) {
        return Style::colorFromText(coletas.valueAt(linha, "COR").toString());
    });
    edtFiltro.lists(situacoes(qrStatusFiltro), "DESCRICAO").alwaysOpen().onChange([this] { edtFiltroChange(); });
    Acesso.row(edtFiltro.label("Filtro").columns(4));
}

void TfrmColeta::edtFiltroChange()
{
    if (edtFiltro.isEmpty()) TbPrincipal.filter({});
    else TbPrincipal.filter("COLETAS.COD_STATUS_COLETA = :status", {{"status", edtFiltro.value()}});
    TbPrincipal.requery();
}

void TfrmColeta::btnVoltarClick()
{
    TfrmComCliente::btnVoltarClick();
    RelerTabela(TbPrincipal, "COD_COLETA");
}

// ---- The record -----------------------------------------------------------------------------------------------------

void TfrmColeta::MontaPagina()
{
    edtUsuario.lists(Listas::Usuarios(qrUsuario), "NOME").bind("COD_USUARIO").readOnly();
    edtStatus.lists(situacoes(qrStatusColeta), "DESCRICAO").bind("COD_STATUS_COLETA").important();
    edtCfop.lists(Listas::Cfops(qrCFOP), "NOME").bind("COD_CFOP");
    btnEditarCliente.whileEditing()
        .action({}, "editar", [this] { AlterarCliente(); })
        .hint("Editar Cliente")
        .setFocusPolicy(Qt::ClickFocus);
    BotaoRegistro(
        btnImprimir.whileViewing().hint("Imprime a coleta selecionada").action("&Imprimir", "imprimir", [this] {
            btnImprimirClick();
        }));
    edtObs.bind("OBS").capitals();
    edtBairro.bind("ENDERECO_ENTREGA_BAIRRO").label("Bairro");
    edtCidade.bind("ENDERECO_ENTREGA_CIDADE").label("Cidade");

    Manutencao.wide()
        .row(edtCodigo.bind("COD_COLETA").label("Nº").readOnly().columns(1),
             edtData.bind("DATA").label("Data").columns(2), edtHora.bind("HORA").label("Hora").readOnly().columns(1),
             edtStatus.label("Status").columns(2), edtCfop.label("CFOP").columns(6))
        .row(together(edtCnpj.important().first().columns(3), btnPesquisaCliente, btnEditarCliente),
             edtRazaoSocial.columns(4), edtNomeFantasia.columns(3), edtUsuario.label("Usuário").columns(2))
        .row(edtSolicitante.bind("SOLICITANTE").label("Solicitante").columns(4), edtTelefone1.columns(2),
             edtTelefone2.columns(2),
             together(edtAbre.bind(qrCliente, "ABRE").label("Funcionamento").hint("Abre").readOnly().columns(4),
                      edtInicioAlmoco.bind(qrCliente, "INICIO_ALMOCO").hint("Início do almoço").readOnly(),
                      edtFimAlmoco.bind(qrCliente, "FIM_ALMOCO").hint("Fim do almoço").readOnly(),
                      edtFecha.bind(qrCliente, "FECHA").hint("Fecha").readOnly()))
        .row(edtCep.bind("ENDERECO_ENTREGA_CEP").label("CEP").columns(2),
             edtLogradouro.bind("ENDERECO_ENTREGA_LOGRADOURO").label("Endereço da coleta").columns(6),
             edtNumero.bind("ENDERECO_ENTREGA_NUMERO").label("Número").columns(1),
             edtComplemento.bind("ENDERECO_ENTREGA_COMPLEMENTO").label("Complemento").columns(3));
}

void TfrmColeta::AtualizaTela() { Escolhe(TbPrincipal.value("COD_CLIENTE")); }

void TfrmColeta::BtEditarClick()
{
    TfrmComCliente::BtEditarClick();
    if (Paginas.isActive(Manutencao) && qrCliente.hasRow()) MostraAvisosAtendimento(qrCliente.string("COD_CLIENTE"));
}

void TfrmColeta::BtCancelarClick()
{
    const bool sai = Editando() && !qrCliente.hasRow()
                     && Message::confirm("Não foi selecionado um cliente.\r\nDeseja sair da tela de coletas?");
    TfrmComCliente::BtCancelarClick();
    if (sai) reject();
}

bool TfrmColeta::BtExcluirClick()
{
    descricao_auditoria = "EXCLUIU A COLETA Nº " + TbPrincipal.string("COD_COLETA") + Referente();
    return TfrmComCliente::BtExcluirClick();
}

void TfrmColeta::btnImprimirClick()
{
    if (TbPrincipal.hasRow() && Message::confirm("Deseja realmente imprimir a coleta?")) Imprime();
}

void TfrmColeta::Imprime() { ImprimeColeta(TbPrincipal.integer("COD_COLETA"), TbPrincipal.integer("COD_FILIAL")); }

// ---- The customer ---------------------------------------------------------------------------------------------------

void TfrmColeta::RecebeCliente(Por por)
{
    if (por == Por::Pesquisa || edtSolicitante.isEmpty())
        TbPrincipal.set("SOLICITANTE", qrCliente.value("CONTATO_TRANSPORTE"));
    for (const char *parte : {"LOGRADOURO", "NUMERO", "COMPLEMENTO", "BAIRRO", "CEP", "CIDADE", "CIDADE_IBGE"})
        TbPrincipal.set(QStringLiteral("ENDERECO_ENTREGA_") + parte,
                        qrCliente.value(QStringLiteral("ENDERECO_ENTREGA_") + parte));
    TbPrincipal.set("ENDERECO_ENTREGA_UF", qrCliente.value("UF"));
    if (por == Por::Pesquisa) edtSolicitante.focus();
}

QString TfrmColeta::Referente() const
{
    return "REFERENTE AO CLIENTE " + qrCliente.string("COD_CLIENTE") + u' ' + qrCliente.string("RAZAOSOCIAL");
}

// ---- Saving ---------------------------------------------------------------------------------------------------------

bool TfrmColeta::Exige(const char *parametro, Control &campo, const QString &aviso) const
{
    return !Dados->tbParametro_Coleta.flag(parametro) || !campo.isEmpty() || campo.refuse(aviso);
}

bool TfrmColeta::ExigeObs()
{
    return !edtObs.text().isEmpty() || Exige("OBS_OBRIGATORIO", edtObs, "Informe uma observação"); // blanks will do
}

bool TfrmColeta::SemNumero() const { return TbPrincipal.state() == DataState::Insert && !TbPrincipal.isRetained(); }

// The date is judged before the row is sent: afterwards the latest collection could be this very one.
bool TfrmColeta::Numera()
{
    if (!SemNumero()) return true;
    if (!TfrmRegrasNegocio::VerificaColeta("DATA", {}, TbPrincipal.date("DATA"))) {
        edtData.focus();
        edtData.selectAll();
        return false;
    }
    TbPrincipal.set("COD_COLETA", ProximoNumeroDeColeta());
    if (!TbPrincipal.isNull("COD_COLETA")) return true;
    Message::error("Erro ao inserir o código da coleta.\r\nOs dados não podem ser salvos.");
    return false;
}

// The latest one of all closes the days before it for everybody (VerificaColeta): that is seldom meant.
bool TfrmColeta::ConfirmaAdiamento()
{
    const QDate data = TbPrincipal.date("DATA");
    const bool outroDia = TbPrincipal.state() == DataState::Insert || TbPrincipal.isModified("DATA");
    if (!outroDia || data <= Clock::today()) return true;
    const QVariant outra = Dados->IB_Frelvano.value(
        "select first 1 1 from COLETAS where DATA >= :data and (COD_COLETA <> :coleta or COD_FILIAL <> :filial)",
        {{"data", data}, {"coleta", TbPrincipal.value("COD_COLETA")}, {"filial", TbPrincipal.value("COD_FILIAL")}});
    return !outra.isNull()
           || edtData.confirm("Com esta coleta, as novas só poderão ser lançadas de " + DataParaTexto(data)
                              + " em diante.\r\nDeseja continuar?");
}

bool TfrmColeta::Confere() { return Manutencao.accepts() && CamposPreenchidos() && ConfirmaAdiamento() && Numera(); }

void TfrmColeta::Prepara(DataSet &coleta)
{
    coleta.set("COD_CLIENTE", qrCliente.value("COD_CLIENTE"));
    coleta.set("COD_CFOP", edtCfop.value()); // none where the parameters name one that is gone
    if (coleta.isModified()) coleta.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
    const QString acao = coleta.state() == DataState::Insert ? "CADASTROU A COLETA " : "ALTEROU A COLETA Nº ";
    descricao_auditoria = acao + coleta.string("COD_COLETA") + u' ' + Referente();
}

bool TfrmColeta::BtGravarClick()
{
    const bool nova = TbPrincipal.state() == DataState::Insert;
    if (!TfrmComCliente::BtGravarClick()) return false;
    ReleTela();
    const qint64 numero = TbPrincipal.integer("COD_COLETA");
    if (nova && TfrmResumoColeta(numero).exec() == QDialog::Accepted) {
        GravaUltimaImpressa(numero);
        Imprime();
    }
    return true;
}
