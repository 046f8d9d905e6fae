#include "operations/manifests/CadManifesto.h"

#include "app/Anulado.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/Pergunta.h"
#include "app/RotinasSistema.h"
#include "app/forms/OutraTela.h"
#include "app/forms/Situacao.h"
#include "app/usuarios/SenhaMestre.h"
#include "base/clock.h"
#include "base/message.h"
#include "issuing/Arquivos.h"
#include "operations/Escolhas.h"
#include "operations/manifests/ImprimirManifesto.h"
#include "pricing/CodigoDaRota.h"
#include "report/report.h"

namespace {

// The insurer that the settings name, or else the only one there is.
QVariant seguradoraPadrao()
{
    const QVariant cnpj = Dados->tbParametro_CTRC.value("CNPJ_SEGURADORA_PADRAO");
    const QVariant named = Dados->IB_Frelvano.value("select CNPJ from SEGURADORA where CNPJ = :cnpj", {{"cnpj", cnpj}});
    return named.isNull() ? Dados->IB_Frelvano.value("select min(CNPJ) from SEGURADORA having count(*) = 1") : named;
}

} // namespace

QString TfrmCadManifesto::CnpjEdit::problem() const
{
    return isEmpty() || isChosen() || key().size() == 14 ? DocumentEdit::problem() : QStringLiteral("Somente CNPJ");
}

TfrmCadManifesto::TfrmCadManifesto()
{
    Titulo("Manifesto");
    DocumentoDaFilial("COD_FILIAL_CADASTRO");
    MontaLista();
    AoInserir([this](DataSet &row) { PreencheNovo(row); });
    MantemSituacao(TbPrincipal,
                   {"CHAVE_ACESSO", "PROTOCOLO_TRANSMISSAO", "PROTOCOLO_ENCERRAMENTO", "PROTOCOLO_CANCELAMENTO"},
                   {&qrPesquisaCTRC, &qrPercurso});
    Numeracao("COD_MANIFESTO", [this] {
        const qint64 next = ProximoCodigo(
            "MANIFESTO", "COD_MANIFESTO", "where COD_FILIAL_CADASTRO = :filial and MODELO = :modelo",
            {{"filial", TbPrincipal.value("COD_FILIAL_CADASTRO")}, {"modelo", TbPrincipal.value("MODELO")}});
        if (TbPrincipal.integer("MODELO") != modeloMDFe) return next;
        // A restored database may lack manifests that the authority has: their files know the last number.
        const qint64 last = Arquivos::UltimoMDFe(Dados->qrFilial.string("CNPJ"), Clock::today().addMonths(-1));
        return std::max(next, last + 1);
    });
    LembraVeiculos({"PLACA_VEICULO1", "PLACA_VEICULO2"});

    MontaDados();
    MontaConhecimentos();
    MontaSeguradora();
    MontaPercurso();
    MontaMDFe();
    MontaCabecalho();
    BotaoRegistro(btnImprimir.whileViewing().action("&Imprimir", "imprimir", [this] { btnImprimirClick(); }));
    BotaoRegistro(btnListagem.whileViewing().action("&Lista", "relatorio", [this] { btnListagemClick(); }));
    FormCreate();
    PegaIndice(-1);
}

// ---- The pages ------------------------------------------------------------------------------------------------------

void TfrmCadManifesto::MontaLista()
{
    TbPrincipal
        .select("SELECT MANIFESTO.*, ROTA.DESCRICAO AS ROTA, E.NOME AS USUARIOENCERRAMENTO, "
                "C.NOME AS USUARIOCANCELAMENTO FROM MANIFESTO LEFT JOIN ROTA ON ROTA.COD_ROTA = MANIFESTO.COD_ROTA "
                "LEFT JOIN USUARIO E ON E.COD_USUARIO = MANIFESTO.COD_USUARIO_ENCERRAMENTO "
                "LEFT JOIN USUARIO C ON C.COD_USUARIO = MANIFESTO.COD_USUARIO_CANCELAMENTO")
        .key("COD_MANIFESTO")
        .key("COD_FILIAL_CADASTRO")
        .key("MODELO")
        .editable()
        .where("MANIFESTO.COD_FILIAL_CADASTRO = :codFilial", {{"codFilial", Dados->qrFilial.value("COD_FILIAL")}})
        .orderedBy("COD_MANIFESTO", "Código")
        .orderedBy("PLACA_VEICULO1", "Placa 1")
        .orderedBy("PLACA_VEICULO2", "Placa 2")
        .orderedBy("DATA_VIAGEM", "Viagem")
        .orderedBy("HORA_VIAGEM", "Hora")
        .orderedBy("CPF_MOTORISTA", "CPF Motorista")
        .orderedBy({"ROTA", "ROTA.DESCRICAO", "ROTA.DESCRICAO DESC", "Rota"})
        .orderedBy("CHAVE_ACESSO", "Chave")
        .orderedBy("PROTOCOLO_TRANSMISSAO", "Protocolo")
        .orderedBy("DATA_ENCERRAMENTO", "Encerrado")
        .orderedBy("HORA_ENCERRAMENTO", "Hora")
        .orderedBy("PROTOCOLO_ENCERRAMENTO", "Prot. Encerramento");
    grdPesquisa.rowColor([](const DataSet &rows, int row) { // red waits to be closed
        return rows.valueAt(row, "PROTOCOLO_ENCERRAMENTO").toString().isEmpty() ? QColor(0xb3261e) : QColor();
    });
    grdPesquisa.lines(8);
    chkVerSomenteCtrcEletronico.says("Somente MDF-e (Manifestos Eletrônicos)").setChecked(true);
    chkVerSomenteCtrcEletronico.onChange([this] {
        FiltraLista();
        TbPrincipal.requery();
    });
    FiltraLista();
    Acesso
        .row(edtListaChave.bind(TbPrincipal, "CHAVE_ACESSO").label("Chave de Acesso").readOnly().columns(5),
             edtListaEmissao.bind(TbPrincipal, "DATA_CADASTRO").label("Emitido em").readOnly().columns(2),
             edtListaEncerramento.bind(TbPrincipal, "DATA_ENCERRAMENTO").label("Encerrado em").readOnly().columns(2),
             edtListaProtocolo.bind(TbPrincipal, "PROTOCOLO_TRANSMISSAO").label("Protocolo de Transmissão").readOnly())
        .row(chkVerSomenteCtrcEletronico);
}

void TfrmCadManifesto::FiltraLista()
{
    const bool electronic = chkVerSomenteCtrcEletronico.isChecked();
    TbPrincipal.filter(electronic ? "MANIFESTO.MODELO = 58 AND MANIFESTO.SERIE IN ('1', 'I')" : "");
}

void TfrmCadManifesto::MontaCabecalho()
{
    edtRota.lists(RotasDaFilial(qrRota), "DESCRICAO").search("Pesquisa Rotas", BitBtn1);
    CodigoDaRota(edtCodRota, edtRota);
    edtUsuario.lists(Listas::Usuarios(qrUsuarioCadastro), "NOME");
    edtDataViagem.important().rule([this] { return ConfereDataDaViagem(); });
    pgOutros.page(Viagem.of(TbPrincipal), "Dados")
        .page(Conhecimentos, "Conhecimentos")
        .page(Seguradora.of(TbPrincipal), "Seguradora")
        .page(Percurso, "Percurso")
        .page(MDFe.of(TbPrincipal), "MDF-e");
    lblSituacao.setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    Manutencao.wide()
        .row(lblSituacao)
        .row(edtCodigo.bind("COD_MANIFESTO").label("Código").readOnly().columns(1),
             edtCodRota.label("Cód. Rota").columns(1),
             edtRota.bind("COD_ROTA").label("Rota").required("Informe a rota").columns(3),
             edtDataViagem.bind("DATA_VIAGEM").label("Data da Viagem").columns(2),
             edtHoraViagem.bind("HORA_VIAGEM").label("Hora").required("Informe a hora da viagem").columns(1),
             edtLacre.bind("NUMERO_LACRE").label("Lacre").columns(2),
             edtUsuario.bind("COD_USUARIO").label("Lançado por").readOnly().columns(2))
        .row(pgOutros);
}

void TfrmCadManifesto::MontaDados()
{
    edtMotorista.lists(Listas::Motoristas(qrMotorista), "NOME", {"CPF"}).search("Pesquisa Motoristas", BitBtn2);
    edtPlaca1.lists(Listas::Veiculos(qrVeiculo1), "PLACA", {"MODELO"}).search("Pesquisa Veículo", BitBtn3);
    edtPlaca2.lists(Listas::Veiculos(qrVeiculo2), "PLACA", {"MODELO"}).search("Pesquisa Veículo", BitBtn4);
    const auto onward = [this](int &key) { // to the bills, but past no empty CIOT
        constexpr int enter = 13;
        if (key != enter || !Editando()) return;
        key = 0;
        focusWidget() == &edtPlaca2 &&edtCiot.isEmpty() ? edtCiot.focus() : edtCodCTRC.focus();
    };
    edtPlaca2.onKey(onward);
    edtCiot.onKey(onward);
    for (Query *vehicle : {&qrVeiculo1, &qrVeiculo2}) vehicle->column("CAPACIDADE").displayFormat = "#,0";
    Viagem
        .row(edtMotorista.bind("CPF_MOTORISTA").label("Motorista").required("Informe o motorista").columns(4),
             edtCpf.bind(qrMotorista, "CPF").label("CPF").columns(2),
             edtNascimento.bind(qrMotorista, "DATA_NASC").label("Data Nasc.").columns(2),
             edtCnh.bind(qrMotorista, "CNH").label("CNH").columns(2),
             edtValidadeCnh.bind(qrMotorista, "VALIDADE_CNH").label("Validade CNH").columns(2))
        .row(edtPlaca1.bind("PLACA_VEICULO1").label("Veículo 1").columns(4),
             edtCategoria1.bind(qrVeiculo1, "CATEGORIA").label("Categoria").columns(4),
             edtTipo1.bind(qrVeiculo1, "TIPO").label("Tipo").columns(2),
             edtCapacidade1.bind(qrVeiculo1, "CAPACIDADE").label("Capacidade (kg)").columns(2))
        .row(edtPlaca2.bind("PLACA_VEICULO2").label("Veículo 2").columns(4),
             edtCategoria2.bind(qrVeiculo2, "CATEGORIA").label("Categoria").columns(4),
             edtTipo2.bind(qrVeiculo2, "TIPO").label("Tipo").columns(2),
             edtCapacidade2.bind(qrVeiculo2, "CAPACIDADE").label("Capacidade (kg)").columns(2))
        .section("CIOT, Carga e Vale-Pedágio")
        .row(edtCiot.bind("CIOT").label("CIOT").important().columns(3),
             edtNcm.bind("NCM").label("NCM da Carga").columns(2),
             edtValeCnpj.bind("VALE_PEDAGIO_CNPJ").label("CNPJ do Fornecedor").columns(3),
             edtValeComprovante.bind("VALE_PEDAGIO_COMPROVANTE").label("Comprovante").columns(2),
             edtValeValor.bind("VALE_PEDAGIO_VALOR").label("Valor").noNegatives().columns(2));
}

void TfrmCadManifesto::MontaSeguradora()
{
    qrSeguradora.select("SELECT * FROM SEGURADORA")
        .key("CNPJ")
        .orderedBy("RAZAO_SOCIAL", "Razão Social")
        .orderedBy("CNPJ", "CNPJ")
        .setOrderingItem(1);
    qrSeguradora.column("LIMITE_MANIFESTO").displayFormat = "#,0.00";
    AbreTabela(qrSeguradora);
    edtRazaoSeguradora.lists(qrSeguradora, "RAZAO_SOCIAL").search("Pesquisa Seguradora", btnPesquisaSeguradora);
    edtCnpjSeguradora.of(edtRazaoSeguradora, "CNPJ").onUnknown([](const QString &cnpj) {
        return NovoRegistroCom("TfrmCadSeguradora", {{"CNPJ", cnpj}})["CNPJ"];
    });
    Seguradora
        .row(edtCnpjSeguradora.label("CNPJ").columns(3),
             edtRazaoSeguradora.bind("SEGURADORA_CNPJ").label("Razão Social").columns(6),
             edtFantasia.bind(qrSeguradora, "NOME_FANTASIA").label("Fantasia").columns(3))
        .row(edtInscricao.bind(qrSeguradora, "INSCRICAO").label("Insc. Estad.").columns(3),
             edtFone1.bind(qrSeguradora, "TELEFONE1").label("Fone 1").columns(3),
             edtFone2.bind(qrSeguradora, "TELEFONE2").label("Fone 2").columns(3),
             edtCidade.bind(qrSeguradora, "ENDERECO_CIDADE").label("Cidade").columns(3))
        .row(edtApolice.bind(qrSeguradora, "APOLICE").label("Número Apólice").columns(3),
             edtLimite.bind(qrSeguradora, "LIMITE_MANIFESTO").label("Valor Limite Manifesto").columns(3))
        .row(mmInstrucoes.bind(qrSeguradora, "MENSAGEM_MANIFESTO").label("Instruções na Impressão"));
}

// ---- The record -----------------------------------------------------------------------------------------------------

void TfrmCadManifesto::BtInserirClick()
{
    if (!BtInserir.isEnabled()) return;
    pgOutros.activate(Viagem);
    TfrmModeloCarga::BtInserirClick();
}

void TfrmCadManifesto::PreencheNovo(DataSet &linha)
{
    const QDateTime now = Clock::now();
    cdsPercurso.clear();
    linha.set("COD_FILIAL_CADASTRO", Dados->qrFilial.value("COD_FILIAL"));
    linha.set("MODELO", Dados->tbParametro_Manifesto.integer("MODELO"));
    linha.set("SERIE", Dados->tbParametro_Manifesto.value("SERIE"));
    linha.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
    linha.set("DATA_CADASTRO", now.date());
    linha.set("HORA_CADASTRO", now.time());
    linha.set("DATA_VIAGEM", now.date());
    linha.set("HORA_VIAGEM", now.time());
    linha.set("SEGURADORA_CNPJ", seguradoraPadrao());
}

QVariantMap TfrmCadManifesto::Chave() const
{
    return {{"manifesto", Guardado("COD_MANIFESTO")},
            {"filial", Guardado("COD_FILIAL_CADASTRO")},
            {"modelo", Guardado("MODELO")}};
}

void TfrmCadManifesto::AtualizaTela()
{
    MostraRota(edtRota, qrRota, TbPrincipal.value("COD_ROTA"));
    edtCodCTRC.clear();
    edtUF.clear();
    AtualizaConhecimentos();
    MostraPercurso();
    MostraSituacao();
}

void TfrmCadManifesto::FormShow()
{
    TfrmModeloCarga::FormShow();
    if (const QVariant bill = property("COD_CTRC"); bill.isValid() && qrCTRC.locate("CODIGO", bill)) grdCTRC.focus();
}

bool TfrmCadManifesto::ConfereDataDaViagem()
{
    if (Novo() && edtDataViagem.isEmpty()) return edtDataViagem.refuse("Informe a data da viagem");
    if (edtDataViagem.date() >= Clock::today()) return true;
    return edtDataViagem.confirm("A data informada para a viagem é menor\r\nque a data atual.\r\n"
                                 "Deseja continuar com o processo de gravação?",
                                 Message::Answer::Yes);
}

bool TfrmCadManifesto::Confere()
{
    if (!Manutencao.accepts()) return false;
    return Clock::today() < qrMotorista.date("VALIDADE_CNH")
           || !VoltaA(edtMotorista, "A carteira de habilitação do motorista está vencida.\r\n"
                                    "Deseja alterar o motorista?");
}

bool TfrmCadManifesto::PodeEditar()
{
    if (!Transmitido()) return PodeMudar(TbPrincipal.string("CHAVE_ACESSO"));
    Message::information("Após a transmissão do MDF-e, só é permitida alteração por usuários especiais.\r\n"
                         "O MDF-e autorizado não muda.");
    return TfrmSenhaMestre().exec() == Accepted;
}

// Its number would be offered again, and the authority takes none twice.
bool TfrmCadManifesto::PodeExcluir()
{
    if (Transmitido()) Message::warning("Após a transmissão do MDF-e, o manifesto não pode ser excluído");
    if (Transmitido() || !PodeMudar(TbPrincipal.string("CHAVE_ACESSO"))) return false;
    if (!qrCTRC.isEmpty()) Message::warning("Retire antes os CTRCs deste manifesto");
    return qrCTRC.isEmpty();
}

// ---- On paper -------------------------------------------------------------------------------------------------------

void TfrmCadManifesto::btnImprimirClick()
{
    if (!TbPrincipal.hasRow()) return;
    const qint64 number = TbPrincipal.integer("COD_MANIFESTO");
    ImprimeManifestos(number, number, TbPrincipal.integer("COD_FILIAL_CADASTRO"), TbPrincipal.value("MODELO"));
}

void TfrmCadManifesto::btnListagemClick()
{
    qrLista.select(
        "SELECT CTRC.CODIGO, CTRC.COD_MANIFESTO, O.RAZAOSOCIAL AS CLIENTE_ORIGEM, D.RAZAOSOCIAL AS CLIENTE_DESTINO, "
        + Carga::SomaDasNotas("VALOR") + " AS TOTAL_NF, " + Carga::SomaDasNotas("PESO") + " AS TOTAL_PESO, "
        + Carga::SomaDasNotas("VOLUMES")
        + " AS TOTAL_VOLUMES, "
          "(select first 1 N.NUM_NOTA from NOTAS_FISCAIS_CTRC N where N.COD_CTRC = CTRC.CODIGO "
          "and N.COD_FILIAL_CTRC = CTRC.COD_FILIAL order by N.CODIGO + 0) AS NF FROM CTRC "
          "LEFT JOIN CLIENTE O ON O.COD_CLIENTE = CTRC.COD_CLIENTE_ORIGEM "
          "LEFT JOIN CLIENTE D ON D.COD_CLIENTE = CTRC.COD_CLIENTE_DESTINO WHERE "
        + Carga::noManifesto + " AND NOT " + EstaCancelado("CTRC")
        + " ORDER BY D.RAZAOSOCIAL, D.COD_CLIENTE, CTRC.CODIGO");
    Report RelatLista("operations/manifests/lista");
    RelatLista.data(Carga::Abre(qrLista, Chave()));
    RelatLista.name = "Lista do Manifesto " + TbPrincipal.string("COD_MANIFESTO");
    VisualizarRelatorio(RelatLista, true, "Lista de Manifesto", {});
}

REGISTER_FORM(TfrmCadManifesto);
