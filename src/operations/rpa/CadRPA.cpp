#include "operations/rpa/CadRPA.h"

#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/ConfirmarExcluir.h"
#include "app/forms/Filtros.h"
#include "base/atend.h"
#include "base/clock.h"
#include "base/message.h"
#include "base/paths.h"
#include "base/rotinas.h"
#include "operations/rpa/Retencao.h"
#include "report/report.h"

#include <QImageReader>

namespace {

constexpr const char *receipt = R"(
    select RPA.*, F.RAZAO_SOCIAL as EMPRESA, F.CNPJ, F.IMAGEM_CABECALHO,
           M.CPF, M.NOME, M.RG, M.INSS as INSS_MOTORISTA, M.TELE1, M.TELE2, M.TELE3,
           V1.PLACA as PLACA_V1, V1.MODELO as MODELO_V1, V1.CHASSI as CHASSI_V1, V1.CAPACIDADE as CAPACIDADE_V1,
           V2.PLACA as PLACA_V2, V2.MODELO as MODELO_V2, V2.CHASSI as CHASSI_V2, V2.CAPACIDADE as CAPACIDADE_V2,
           P.NOME as NOMEPROP, P.CPF as CPF_PROP, P.RG as RG_PROP, P.INSS as INSSPROP,
           coalesce(RPA.DEPENDENTES, P.NUM_DEPENDETES) as NUM_DEPENDETES,
           P.ENDERECO_BAIRRO, P.ENDERECO_CEP, P.ENDERECO_CIDADE, UF.DESCRICAO as UF,
           coalesce(P.ENDERECO_LOGRADOURO, '') || ' ' || coalesce(P.ENDERECO_NUMERO, '') || ' ' ||
           coalesce(P.ENDERECO_COMPLEMENTO, '') as ENDERECO
    from RPA
    join FILIAL F on F.COD_FILIAL = RPA.COD_FILIAL
    join MOTORISTA M on M.CPF = RPA.CPF_MOTORISTA
    left join VEICULO V1 on V1.PLACA = RPA.PLACA_VEICULO1
    left join VEICULO V2 on V2.PLACA = RPA.PLACA_VEICULO2
    left join PROPRIETARIO_VEICULO P on P.CPF = RPA.CPF_PROPRIETARIO
    left join UF on UF.COD_UF = P.COD_UF
    where RPA.COD_RPA = :rpa and RPA.COD_FILIAL = :filial)";

constexpr const char *receiptItems = R"(
    select DESCRICAO, VALOR, OBS, trim(iif(DEBITO_CREDITO = 'C', 'Crédito', 'Desconto')) as TIPO
    from RPA_ITENS where COD_RPA = :rpa and COD_FILIAL_RPA = :filial order by DEBITO_CREDITO, DESCRICAO)";

QImage letterhead(const QString &picture)
{
    for (const QString &file : {picture, QStringLiteral("Cabecalho.jpg")}) {
        if (file.isEmpty() || !ArquivoExiste(file)) continue;
        QImageReader reader(Paths::real(file));
        reader.setAutoTransform(true);
        return reader.read();
    }
    return {};
}

} // namespace

TfrmCadRPA::TfrmCadRPA()
{
    Titulo("Cadastro de RPA");
    DocumentoDaFilial();
    TbPrincipal.select("SELECT RPA.*, M.NOME AS MOTORISTA FROM RPA LEFT JOIN MOTORISTA M ON M.CPF = RPA.CPF_MOTORISTA")
        .key("COD_RPA")
        .key("COD_FILIAL")
        .editable()
        .orderedBy("COD_RPA", "Código")
        .orderedBy("COD_FILIAL", "Filial")
        .orderedBy({"MOTORISTA", "M.NOME", "M.NOME DESC", "Motorista"})
        .orderedBy("CPF_MOTORISTA", "CPF")
        .orderedBy("TOTAL_FRETE", "Total Frete")
        .orderedBy("VALOR_RECEBER", "Valor a Receber")
        .orderedBy("DESCRICAO", "Descrição")
        .setOrderingItem(1);
    for (const char *amount : {"TOTAL_FRETE", "VALOR_RECEBER"}) TbPrincipal.column(amount).displayFormat = ",0.00";
    Gera_Codigo = true;
    Maiusculas();
    TravaAoEditar();
    AoInserir(FilialDeTrabalho);
    AoInserir([](DataSet &rpa) {
        rpa.set("DATA_CAD", Clock::today());
        rpa.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
        rpa.setFlag("DESCONTA_IPRF", false);
    });
    AoGravar([this](DataSet &rpa) {
        CalculaValorReceber();
        rpa.set("CPF_PROPRIETARIO", DonoDoVeiculo());
    });
    GravaJunto([this] { GravaItens(); });

    PreparaItens();
    qrProprietario.select("SELECT * FROM PROPRIETARIO_VEICULO WHERE CPF = :cpf");
    connect(&qrVeiculo1, &DataSet::rowChanged, this, [this] { MostraProprietario(); });
    MontaPagina();
    FormCreate();
}
REGISTER_FORM(TfrmCadRPA);

void TfrmCadRPA::PreparaItens()
{
    qrRpaItens
        .select("SELECT * FROM RPA_ITENS WHERE COD_RPA = :rpa AND COD_FILIAL_RPA = :filial ORDER BY COD_RPA_ITENS")
        .key("COD_RPA_ITENS")
        .key("COD_RPA")
        .key("COD_FILIAL_RPA")
        .editable();
    using enum Column::Type;
    cdsItens.define({{.name = "DESCRICAO", .size = 150, .label = "Descrição", .letters = Column::Case::Upper},
                     {.name = "VALOR", .type = Money, .label = "Valor"},
                     {.name = "DEBITO_CREDITO", .size = 1, .defaultValue = "D"},
                     {.name = "OBS", .size = 1000, .label = "Obs", .letters = Column::Case::Upper}});
    cdsItens.addComputed({.name = "TIPO", .size = 8, .label = "Déb/Créd"}, [](const DataSet &itens, int row) {
        return itens.valueAt(row, "DEBITO_CREDITO") == "C" ? u"CRÉDITO"_qs : u"DÉBITO"_qs;
    });
}

void TfrmCadRPA::MontaPagina()
{
    edtMotorista.lists(Listas::Motoristas(qrMotorista), "NOME", {"CPF"})
        .search("Pesquisa Motoristas", btnPesquisaMotorista)
        .onChange([this] { SugereVeiculosMotorista(); });
    edtPlaca1.lists(Listas::Veiculos(qrVeiculo1), "PLACA")
        .search("Pesquisa Veículo", btnPesquisaVeiculo1)
        .onChange([this] { MostraProprietario(); });
    edtPlaca2.lists(Listas::Veiculos(qrVeiculo2), "PLACA").search("Pesquisa Veículo", btnPesquisaVeiculo2);
    edtValor.important().rule([this] { return !edtValor.money().isZero() || edtValor.refuse("Informe o valor"); });
    btnCalcular.action("&Calcular", "calculadora", [this] { CalculaImpostoRpa(); }).whileEditing();
    btnInsereItemRpa.action({}, "adicionar", [this] { EditaItem(true); }).hint("Incluir um desconto").whileEditing();
    btnApagaItemRpa.action({}, "remover", [this] { ApagaItem(); }).hint("Excluir o item").whileEditing();
    BotaoRegistro(btnImprimir.action("&Imprimir", "imprimir", [this] { Imprime(); }).whileViewing());
    grdItens.shows(cdsItens, {"DESCRICAO", "VALOR", "TIPO"}).lines(3).onDoubleClick([this] { EditaItem(false); });

    tabVeiculos
        .row(edtPlaca1.bind("PLACA_VEICULO1").label("Veículo Principal").columns(3),
             edtCapacidade1.bind(qrVeiculo1, "CAPACIDADE").label("Capacidade (kg)").readOnly(),
             edtTipo1.bind(qrVeiculo1, "TIPO").label("Tipo").readOnly(),
             edtCategoria1.bind(qrVeiculo1, "CATEGORIA").label("Categoria").readOnly())
        .row(edtPlaca2.bind("PLACA_VEICULO2").label("Segundo Veículo").columns(3),
             edtCapacidade2.bind(qrVeiculo2, "CAPACIDADE").label("Capacidade (kg)").readOnly(),
             edtTipo2.bind(qrVeiculo2, "TIPO").label("Tipo").readOnly(),
             edtCategoria2.bind(qrVeiculo2, "CATEGORIA").label("Categoria").readOnly())
        .row(edtProprietario.bind(qrProprietario, "NOME")
                 .label("Proprietário do Veículo Principal")
                 .readOnly()
                 .columns(5),
             edtDependentes.bind(qrProprietario, "NUM_DEPENDETES").label("Depend.").readOnly().columns(1),
             edtInssProprietario.bind(qrProprietario, "INSS").label("INSS").readOnly().columns(3),
             edtCpfProprietario.bind(qrProprietario, "CPF").label("CPF").readOnly().columns(3));
    tabItens.row(together(grdItens.columns(7), btnInsereItemRpa, btnApagaItemRpa), mmoObs.bind("OBS").label("Obs"));
    Manutencao
        .row(edtCodigo.bind("COD_RPA").readOnly().columns(1),
             edtDescricao.limit(80).bind("DESCRICAO").required("Informe a descrição"),
             edtReferenciaInicio.bind("REFERENCIA_INICIO")
                 .label("Referência")
                 .required("Informe a data de referência inicial"),
             edtReferenciaFim.bind("REFERENCIA_FIM")
                 .label("Até")
                 .required("Informe a data de referência final")
                 .rule([this] { return DatasEmOrdem(edtReferenciaInicio, edtReferenciaFim); }))
        .row(edtMotorista.bind("CPF_MOTORISTA")
                 .label("Motorista")
                 .required("Informe o motorista")
                 .hint("Quem foi contratado. Se é o dono do veículo e não dirige, cadastre-o também em Motoristas."),
             edtDataNasc.bind(qrMotorista, "DATA_NASC").label("Data Nasc.").readOnly(),
             edtCnh.bind(qrMotorista, "CNH").label("CNH").readOnly().columns(2),
             edtCpf.bind(qrMotorista, "CPF").label("CPF").readOnly())
        .row(pgcDetalhes.page(tabVeiculos, "Veículos").page(tabItens, "Descontos e Observações"))
        .row(together(edtValor.noNegatives().bind("TOTAL_FRETE").label("Valor dos Serviços").columns(3), btnCalcular),
             edtSesSenat.noNegatives().bind("SES_SENAT").label("Sest/Senat"),
             edtInss.noNegatives().bind("INSS").label("INSS"),
             edtBaseIrpf.bind("IRPF_BASE_CALCULO")
                 .label("Base IRPF")
                 .hint("O que resta do frete depois das deduções. Abaixo de zero não há imposto."),
             edtIrpf.noNegatives().bind("IRPF").label("IRPF"),
             edtLiquido.total().bind("VALOR_RECEBER").label("Líquido a Receber").readOnly());
    for (MoneyEdit *parcel : {&edtValor, &edtSesSenat, &edtInss, &edtIrpf})
        parcel->onExit([this] { CalculaValorReceber(); });
}

void TfrmCadRPA::AtualizaTela()
{
    MostraProprietario();
    AtualizaItensRpa();
    cdsItens.clear();
    if (TbPrincipal.state() != DataState::Insert) cdsItens.copyRows(qrRpaItens);
    m_calculado = ServicoDoRecibo();
    cdsItens.first();
}

void TfrmCadRPA::AtualizaItensRpa()
{
    qrRpaItens.parameter("rpa", TbPrincipal.value("COD_RPA")).parameter("filial", TbPrincipal.value("COD_FILIAL"));
    qrRpaItens.reopen();
}

// The receipt keeps him: the vehicle may have been sold since.
QVariant TfrmCadRPA::DonoDoVeiculo() const
{
    const bool chosenNow = TbPrincipal.state() == DataState::Insert || TbPrincipal.isModified("PLACA_VEICULO1");
    return (chosenNow ? qrVeiculo1 : TbPrincipal).value("CPF_PROPRIETARIO");
}

void TfrmCadRPA::MostraProprietario()
{
    if (qrVeiculo1.isActive()) qrProprietario.parameter("cpf", DonoDoVeiculo()).reopen();
}

// Those of his latest receipt.
void TfrmCadRPA::SugereVeiculosMotorista()
{
    if (TbPrincipal.state() != DataState::Insert) return;
    const DataRow latest = Dados->IB_Frelvano.row(
        "select first 1 PLACA_VEICULO1, PLACA_VEICULO2 from RPA where CPF_MOTORISTA = :cpf order by COD_RPA desc",
        {{"cpf", edtMotorista.value()}});
    if (latest.isEmpty()) return;
    edtPlaca1.setValue(latest["PLACA_VEICULO1"]);
    edtPlaca2.setValue(latest["PLACA_VEICULO2"]);
}

// ---- Amounts --------------------------------------------------------------------------------------------------------

void TfrmCadRPA::CalculaImpostoRpa()
{
    if (!Editando()) return;
    if (edtValor.money().isZero()) return void(edtValor.refuse("Informe o valor dos serviços prestados"));
    MostraProprietario(); // the line may have dropped when the vehicle was typed
    CalculaRetencao(ValoresImposto::Le(), edtValor.money(), edtDependentes.number(), IrpfPequeno::Dispensado)
        .preenche(TbPrincipal);
    TbPrincipal.set("DEPENDENTES", edtDependentes.number()); // 0, too: he may have a child later
    m_calculado = ServicoDoRecibo();
    CalculaValorReceber();
    BtGravar.setFocus();
}

// He signs for what he receives, which can't be less than nothing.
bool TfrmCadRPA::Confere()
{
    if (!TFrModeloCadastro::Confere()) return false;
    if (ServicoDoRecibo() != m_calculado
        && Message::goesBack("Os descontos não foram calculados para este valor e veículo.\r\n"
                             "Deseja calculá-los agora?"))
        CalculaImpostoRpa();
    CalculaValorReceber();
    const Money missing = -TbPrincipal.money("VALOR_RECEBER");
    return missing <= 0
           || edtValor.refuse("Os descontos passam do valor dos serviços em " + missing.toText()
                              + ".\r\nDesconte a diferença no próximo recibo.");
}

void TfrmCadRPA::CalculaValorReceber()
{
    if (!Editando()) return;
    Money net = TbPrincipal.money("TOTAL_FRETE");
    for (const char *withheld : {"SES_SENAT", "INSS", "IRPF"})
        net -= TbPrincipal.money(withheld).rounded(2); // as it is printed
    for (int row = 0; row < cdsItens.fetchedRows(); ++row) {
        const auto amount = cdsItens.valueAt(row, "VALOR").value<Money>();
        const QVariant kind = cdsItens.valueAt(row, "DEBITO_CREDITO");
        net += kind == "C" ? amount : kind == "D" ? -amount : Money();
    }
    TbPrincipal.set("VALOR_RECEBER", QVariant::fromValue(net));
}

// ---- Items ----------------------------------------------------------------------------------------------------------

void TfrmCadRPA::EditaItem(bool novo)
{
    if (!Editando() || !(novo ? TFrModeloCadastro::Confere() : cdsItens.hasRow())) return;
    novo ? cdsItens.insert() : cdsItens.edit();
    if (TfrmItemRPA(cdsItens).exec() == Accepted) cdsItens.post();
    else cdsItens.cancel();
    CalculaValorReceber();
}

void TfrmCadRPA::ApagaItem()
{
    if (!Editando() || !cdsItens.hasRow()) return;
    if (ConfirmaRetirada(cdsItens, cdsItens.string("DESCRICAO") + u' ' + cdsItens.text("VALOR"))) cdsItens.remove();
    CalculaValorReceber();
}

void TfrmCadRPA::GravaItens()
{
    const AtEnd marked([this, row = cdsItens.row()] { cdsItens.moveTo(row); });
    AtualizaItensRpa();
    while (qrRpaItens.first()) qrRpaItens.remove();
    for (bool more = cdsItens.first(); more; more = cdsItens.next()) {
        qrRpaItens.insert();
        qrRpaItens.set("COD_RPA_ITENS", cdsItens.row() + 1);
        qrRpaItens.set("COD_RPA", TbPrincipal.value("COD_RPA"));
        qrRpaItens.set("COD_FILIAL_RPA", TbPrincipal.value("COD_FILIAL"));
        for (const char *column : {"DESCRICAO", "VALOR", "DEBITO_CREDITO", "OBS"})
            qrRpaItens.set(column, cdsItens.value(column));
        qrRpaItens.post();
    }
}

TfrmItemRPA::TfrmItemRPA(DataSet &item)
{
    Titulo("Itens RPA");
    Conteudo.of(item)
        .row(edtDescricao.bind("DESCRICAO").required("Informe a descrição"), edtValor.noNegatives().bind("VALOR"))
        .row(edtObs.bind("OBS"));
    FormCreate();
}

void TfrmItemRPA::BtGravarClick()
{
    if (!Conteudo.accepts()) return;
    if (!edtValor.money().isZero() || Message::confirm("Não foi informado o valor.\r\nDeseja continuar?")) accept();
    else edtValor.focus();
}

// ---- The printed receipt --------------------------------------------------------------------------------------------

void TfrmCadRPA::Imprime()
{
    if (!TbPrincipal.hasRow()) return;
    Query qrRecibo(Dados->IB_Frelvano), qrReciboItens(Dados->IB_Frelvano);
    for (Query *query : {&qrRecibo.select(receipt), &qrReciboItens.select(receiptItems)})
        query->parameter("rpa", TbPrincipal.value("COD_RPA"))
            .parameter("filial", TbPrincipal.value("COD_FILIAL"))
            .open();

    const Money net = qrRecibo.money("VALOR_RECEBER").rounded(2);
    const QImage picture = letterhead(qrRecibo.string("IMAGEM_CABECALHO")); // of the branch that pays, whoever prints
    Report report("operations/recibo_rpa");
    report.data("Recibo", qrRecibo)
        .data("Itens", qrReciboItens)
        .set("CNPJ", FormataCpfCnpj(qrRecibo.string("CNPJ")))
        .set("QUANTIA", "R$ " + net.toText() + " (" + ValorPorExtenso(net) + u')')
        .set("EMPRESA", qrRecibo.value("EMPRESA"))
        .set("TAXA_INSS", ValoresImposto::Le().inss.toShortest(u','))
        .show("cabecalho", !picture.isNull());
    report.beforePrint = [&picture](PrintedItem &item) {
        if (item.name == u"timbre") item.picture = picture;
    };
    report.name = "Recibo de Pagamento a Autônomo " + TbPrincipal.string("COD_RPA");
    VisualizarRelatorio(report, false, {}, {});
}
