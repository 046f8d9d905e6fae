#include "operations/collections/Coleta.h"

#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "base/rotinas.h"
#include "customers/RegrasNegocio.h"
#include "customers/ResumoColeta.h"
#include "data/again.h"
#include "data/modified.h"
#include "operations/collections/OrdemDeColeta.h"
#include "operations/collections/Parametros.h"
#include "ui/style.h"

namespace {

const QStringList cidade{"CIDADE", "CIDADE_IBGE", "UF"}; // of an address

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

// "11 (JOSE)". The clerk was asked about what stood there when he chose the customer; who rings twice may have got
// another one meanwhile.
QString ultimaDeColega(const DataSet &coleta)
{
    return Dados->IB_Frelvano
        .value("select first 1 C.COD_COLETA || ' (' || U.NOME || ')' from COLETAS C "
               "join USUARIO U on U.COD_USUARIO = C.COD_USUARIO where C.COD_FILIAL = :COD_FILIAL and C.DATA = :DATA "
               "and C.COD_CLIENTE = :COD_CLIENTE and C.COD_USUARIO <> :COD_USUARIO order by C.COD_COLETA desc",
               coleta.values())
        .toString();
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
    TbPrincipal.select("SELECT COLETAS.*, CLIENTE.RAZAOSOCIAL, CLIENTE.CNPJ, S.COR, S.DESCRICAO AS STATUS, " + destino
                       + " AS DESTINO FROM COLETAS "
                       "LEFT JOIN CLIENTE ON CLIENTE.COD_CLIENTE = COLETAS.COD_CLIENTE "
                       "LEFT JOIN COLETA_STATUS S ON S.COD_STATUS_COLETA = COLETAS.COD_STATUS_COLETA")
        .key("COD_COLETA").key("COD_FILIAL").editable()
        .where("COLETAS.COD_FILIAL = :codFilial", {{"codFilial", Dados->qrFilial.value("COD_FILIAL")}})
        .orderedBy("COD_COLETA", "Nº").orderedBy("DATA", "Data")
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
    btnEditarCliente.whileEditing().action({}, "editar", [this] { AlterarCliente(); }).hint("Editar Cliente")
        .setFocusPolicy(Qt::ClickFocus);
    BotaoRegistro(btnImprimir.whileViewing().hint("Imprime a coleta selcionada")
                      .action("&Imprimir", "imprimir", [this] { btnImprimirClick(); }));
    edtObs.bind("OBS").capitals();
    edtBairro.bind("ENDERECO_ENTREGA_BAIRRO").label("Bairro");
    edtCidade.bind("ENDERECO_ENTREGA_CIDADE").label("Cidade");

    Manutencao.wide()
        .row(edtCodigo.bind("COD_COLETA").label("Nº").readOnly().columns(1),
             edtData.bind("DATA").label("Data").columns(2),
             edtHora.bind("HORA").label("Hora").readOnly().columns(1),
             edtUsuario.label("Usuário").columns(2),
             edtStatus.label("Status").columns(2),
             edtCfop.label("CFOP").columns(4))
        .row(together(edtCnpj.important().first().columns(3), btnPesquisaCliente, btnEditarCliente),
             edtRazaoSocial.columns(5),
             edtNomeFantasia.columns(4))
        .row(edtSolicitante.bind("SOLICITANTE").label("Solicitante").columns(4),
             edtTelefone1.columns(2),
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

void TfrmColeta::AtualizaTela()
{
    Escolhe(TbPrincipal.value("COD_CLIENTE"));
    m_contato.begin();
    m_lugar.reset();
    m_cidade.begin();
}

void TfrmColeta::BtInserirClick()
{
    onSameRows({&TbPrincipal}, [this] { edtFiltro.clear(); }); // the new one may not be among what it lets through
    TfrmComCliente::BtInserirClick();
}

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
    descricao_auditoria = "EXCLUIU A COLETA N° " + TbPrincipal.string("COD_COLETA") + Referente();
    return TfrmComCliente::BtExcluirClick();
}

void TfrmColeta::btnImprimirClick()
{
    if (TbPrincipal.hasRow() && Message::confirm("Deseja realmente imprimir a coleta?")) Imprime();
}

void TfrmColeta::Imprime()
{
    ImprimeColeta(TbPrincipal.integer("COD_COLETA"), TbPrincipal.integer("COD_FILIAL"));
    TbPrincipal.refreshRow(); // its mark is no colleague's change
}

// ---- The customer ---------------------------------------------------------------------------------------------------

void TfrmColeta::RecebeCliente(Por por)
{
    if (por == Por::Pesquisa && !AceitaOutraDeHoje()) return;
    // Who rings up says his name first: on a new one, what was typed is he.
    if (por == Por::Pesquisa && TbPrincipal.state() != DataState::Insert) m_contato.begin(edtSolicitante.value());
    m_contato.propose(qrCliente.value("CONTATO_TRANSPORTE"));
    // Who says first where the goods are means that place, and may take the town for known.
    const QString rua = edtLogradouro.text();
    if (!m_lugar) {
        const bool dito = TbPrincipal.state() == DataState::Insert
                          && rua != qrCliente.string("ENDERECO_ENTREGA_LOGRADOURO");
        m_lugar = dito ? rua : QString();
    }
    if (m_lugar->isEmpty() || rua != m_lugar) CopiaEndereco();
    else if (!m_cidade.isChosen()) {
        Copia(cidade);
        m_cidade.begin(edtCidade.value());
    }
    if (por == Por::Pesquisa) edtSolicitante.focus();
}

void TfrmColeta::CopiaEndereco(const DataRow &antes)
{
    Copia(QStringList{"LOGRADOURO", "NUMERO", "COMPLEMENTO", "BAIRRO", "CEP"} + cidade, antes);
}

void TfrmColeta::Copia(const QStringList &partes, const DataRow &antes)
{
    for (const QString &parte : partes) {
        const QString coluna = "ENDERECO_ENTREGA_" + parte, doCliente = parte == u"UF" ? parte : coluna;
        const QVariant valor = qrCliente.value(doCliente);
        if (antes.isEmpty() || valor != antes[doCliente]) TbPrincipal.set(coluna, valor);
    }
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
    Message::error("Erro ao inserir o código da coleta\r\nos dados não podem ser salvos");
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
    const QString deNovo = TbPrincipal.flag("IMPRESSA") ? ", e imprima a ordem de novo" : "";
    return !outra.isNull()
           || edtData.confirm("Com esta coleta, as novas só poderão ser lançadas de " + DataParaTexto(data)
                              + " em diante, em todas as filiais.\r\nPara buscar noutro dia sem isso, deixe a data de "
                                "hoje e anote o dia na observação" + deNovo + ".\r\nDeseja continuar?");
}

bool TfrmColeta::Confere()
{
    return Manutencao.accepts() && CamposPreenchidos() && ConfirmaAdiamento() && Numera();
}

void TfrmColeta::Prepara(DataSet &coleta)
{
    coleta.set("COD_CLIENTE", qrCliente.value("COD_CLIENTE"));
    coleta.set("COD_CFOP", edtCfop.value()); // none where the parameters name one that is gone
    // On another day, or elsewhere: who fetches the goods then needs the order.
    if (isAnyModified(coleta, {"DATA", "COD_CLIENTE", "ENDERECO_ENTREGA_LOGRADOURO", "ENDERECO_ENTREGA_NUMERO",
                               "ENDERECO_ENTREGA_CIDADE"}))
        coleta.set("IMPRESSA", QVariant());
    if (coleta.isModified()) coleta.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
    const QString acao = coleta.state() == DataState::Insert ? "CADASTROU A COLETA " : "ALTEROU A COLETA N° ";
    descricao_auditoria = acao + coleta.string("COD_COLETA") + u' ' + Referente();
}

bool TfrmColeta::BtGravarClick()
{
    const bool nova = TbPrincipal.state() == DataState::Insert;
    if (!TfrmComCliente::BtGravarClick()) return false;
    ReleTela();
    const qint64 numero = TbPrincipal.integer("COD_COLETA");
    if (nova && TfrmResumoColeta(numero, ultimaDeColega(TbPrincipal)).exec() == QDialog::Accepted) {
        GravaUltimaImpressa(numero);
        Imprime();
    }
    return true;
}
