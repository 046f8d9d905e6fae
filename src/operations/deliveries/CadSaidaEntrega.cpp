#include "operations/deliveries/CadSaidaEntrega.h"

#include "app/Anulado.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "app/forms/ConfirmarExcluir.h"
#include "base/clock.h"
#include "report/report.h"

namespace {

constexpr auto dosItens = " FROM CTRC JOIN ENTREGA_SAIDA_ITENS I "
                          "ON I.COD_CTRC = CTRC.CODIGO AND I.COD_FILIAL_CTRC = CTRC.COD_FILIAL "
                          "LEFT JOIN CLIENTE D ON D.COD_CLIENTE = CTRC.COD_CLIENTE_DESTINO ";
constexpr auto doControle = " WHERE I.COD_ENTREGAS_SAIDA = :saida AND I.COD_FILIAL_ENTREGA_SAIDA = :filial ";
constexpr auto retireAntes = "Retire antes os CTRCs deste controle";
constexpr auto emOrdem = "ORDER BY CTRC.COD_FILIAL + 0, CTRC.CODIGO";

} // namespace

TfrmCadSaidaEntrega::TfrmCadSaidaEntrega()
{
    Titulo("Saída para Entrega");
    DocumentoDaFilial();
    MontaConsultas();
    Maiusculas();
    AoInserir([this](DataSet &row) { PreencheNovo(row); });
    Numeracao("COD_ENTREGAS_SAIDA", [this] {
        return ProximoCodigo("ENTREGAS_SAIDA", "COD_ENTREGAS_SAIDA", "where COD_FILIAL = :filial",
                             {{"filial", TbPrincipal.value("COD_FILIAL")}});
    });
    LembraVeiculos({"PLACA_VEICULO"});
    TbPrincipal.beforeWrite.push_back([this](DataSet &controle) { // a colleague may add one while that is asked
        if (controle.state() != DataState::Delete) return;
        AtualizaItens();
        if (!qrItensEntrega.isEmpty()) throw DatabaseError(DatabaseError::RowGone, retireAntes);
    });
    MontaPagina();
    FormCreate();
    PegaIndice(-1);
    edtFilial.setValue(Dados->qrFilial.value("COD_FILIAL")); // who edits one mostly adds a bill of this branch, too
}

void TfrmCadSaidaEntrega::MontaConsultas()
{
    TbPrincipal
        .select("SELECT ENTREGAS_SAIDA.*, M.NOME, U.NOME AS USUARIO FROM ENTREGAS_SAIDA "
                "LEFT JOIN MOTORISTA M ON M.CPF = ENTREGAS_SAIDA.CPF_MOTORISTA "
                "LEFT JOIN USUARIO U ON U.COD_USUARIO = ENTREGAS_SAIDA.COD_USUARIO")
        .where("ENTREGAS_SAIDA.COD_FILIAL = :filial", {{"filial", Dados->qrFilial.value("COD_FILIAL")}})
        .key("COD_ENTREGAS_SAIDA")
        .key("COD_FILIAL")
        .editable()
        .orderedBy("COD_ENTREGAS_SAIDA", "Código")
        .orderedBy("CPF_MOTORISTA", "CPF")
        .orderedBy("PLACA_VEICULO", "Placa")
        .orderedBy("DATA_CAD", "Data")
        .orderedBy("DATA_SAIDA", "Saída")
        .orderedBy({"NOME", "M.NOME", "M.NOME DESC", "Motorista"});
    qrItensEntrega
        .select("SELECT CTRC.CODIGO, CTRC.COD_FILIAL, CTRC.DATA_EMISSAO, CTRC.VALOR_TOTAL, "
                "decode(CTRC.CIF_FOB, 'C', 'CIF', 'F', 'FOB') AS CIF_FOB, D.RAZAOSOCIAL AS CLIENTE_DESTINO, "
                "E.DATA_ENTREGA AS DATAENTREGA, "
                + PorQueNaoVale("CTRC") + " AS SITUACAO" + dosItens
                + "LEFT JOIN ENTREGAS_ENTREGUES E ON E.COD_ENTREGA_ENTREGUES = CTRC.COD_ENTREGAS_ENTREGUES "
                  "AND E.COD_FILIAL = CTRC.COD_FILIAL_ENTREGAS_ENTREGUES"
                + doControle + emOrdem)
        .key("CODIGO")
        .key("COD_FILIAL");
    qrItensEntrega.column("VALOR_TOTAL").displayFormat = ",0.00";
    qrVerificaCTRC.select("SELECT * FROM ENTREGA_SAIDA_ITENS WHERE COD_CTRC = :ctrc AND COD_FILIAL_CTRC = :filial")
        .key("COD_CTRC")
        .key("COD_FILIAL_CTRC")
        .editable();
    qrRelatorio.select(
        "SELECT CTRC.CODIGO, CTRC.COD_FILIAL, CTRC.DATA_EMISSAO, O.RAZAOSOCIAL AS REMETENTE, "
        "D.RAZAOSOCIAL AS DESTINATARIO, CTRC.CIDADE_COLETA, CTRC.CIDADE_ENTREGA, CTRC.VALOR_TOTAL, "
        + Carga::SomaDasNotas("VOLUMES") + " AS VOLUME, " + Carga::SomaDasNotas("VALOR")
        + " AS VALORNF, "
          "M.NOME, M.CPF, M.CNH, M.VALOR_DIARIA, M.TELE1, M.TELE2, M.RG, S.OBS"
        + dosItens
        + "JOIN ENTREGAS_SAIDA S ON S.COD_ENTREGAS_SAIDA = I.COD_ENTREGAS_SAIDA "
          "AND S.COD_FILIAL = I.COD_FILIAL_ENTREGA_SAIDA LEFT JOIN MOTORISTA M ON M.CPF = S.CPF_MOTORISTA "
          "LEFT JOIN CLIENTE O ON O.COD_CLIENTE = CTRC.COD_CLIENTE_ORIGEM"
        + doControle + "AND NOT " + EstaCancelado("CTRC") + u' ' + emOrdem);
}

void TfrmCadSaidaEntrega::MontaPagina()
{
    Condutor.edtMotorista.required("Informe o motorista").onChange([this] {
        if (Editando()) Condutor.edtPlaca.setValue(Condutor.qrMotorista.value("ULTIMO_VEICULO_USADO1"));
    });
    edtFilial.lists(Listas::Filiais(qrFilial), "APELIDO");
    BitBtn5.whileEditing().action("Incluir", "adicionar", [this] { BitBtn5Click(); });
    BitBtn6.whileEditing().action("Retirar", "remover", [this] { BitBtn6Click(); });
    grdCTRC.shows(qrItensEntrega, {{"CODIGO", "CTRC"},
                                   {"COD_FILIAL", "Filial"},
                                   {"DATA_EMISSAO", "Emissão"},
                                   {"VALOR_TOTAL", "Valor Total"},
                                   {"CIF_FOB", "CIF/FOB"},
                                   {"CLIENTE_DESTINO", "Destinatário"},
                                   {"DATAENTREGA", "Entrega"},
                                   {"SITUACAO", "Situação"}});
    Manutencao.wide()
        .row(edtCodigo.bind("COD_ENTREGAS_SAIDA").readOnly().columns(2),
             edtDataSaida.bind("DATA_SAIDA")
                 .label("Data Saída")
                 .required("Informe a data de entrega dos CTRCs")
                 .columns(2),
             edtDataCadastro.bind("DATA_CAD").label("Data Cadastro").readOnly().columns(2),
             edtUsuario.bind("USUARIO").label("Usuário").readOnly().columns(6))
        .row(Condutor)
        .row(edtFilial.label("Filial").whileEditing().columns(3),
             together(edtCodCTRC.label("Nº CTRC").whileEditing().columns(5), BitBtn5, BitBtn6))
        .row(grdCTRC.columns(9), mmObs.bind("OBS").label("Obs").capitals().columns(3))
        .row(lblTotal);

    popRelatorio.addAction("Para Motorista", [this] { Imprime(true); });
    popRelatorio.addAction("Para controle", [this] { Imprime(false); });
    BotaoRegistro(btnImprimir.whileViewing().action("&Imprimir", "imprimir", [this] {
        popRelatorio.popup(btnImprimir.mapToGlobal(btnImprimir.rect().bottomLeft()));
    }));
}

void TfrmCadSaidaEntrega::PreencheNovo(DataSet &linha)
{
    FilialDeTrabalho(linha);
    linha.set("DATA_CAD", Clock::today());
    linha.set("HORA_CAD", Clock::now().time());
    linha.set("COD_USUARIO", Dados->qrUsuario.value("COD_USUARIO"));
    linha.set("USUARIO", Dados->qrUsuario.value("NOME"));
    edtFilial.setValue(linha.value("COD_FILIAL"));
}

QVariantMap TfrmCadSaidaEntrega::Chave() const
{
    return {{"saida", Guardado("COD_ENTREGAS_SAIDA")}, {"filial", Guardado("COD_FILIAL")}};
}

void TfrmCadSaidaEntrega::AtualizaTela()
{
    AtualizaItens();
    edtCodCTRC.clear();
}

void TfrmCadSaidaEntrega::AtualizaItens()
{
    lblTotal.setText(QStringLiteral("Quantidade: %1").arg(Carga::Rele(qrItensEntrega, Chave()).countRows()));
}

bool TfrmCadSaidaEntrega::Confere()
{
    if (!TfrmModeloCarga::Confere()) return false;
    if (!Condutor.edtPlaca.isEmpty() || Message::confirm("Não foi informado o veículo.\r\nDeseja continuar?"))
        return true;
    Condutor.edtPlaca.focus();
    return false;
}

// Its items would go with it, and nobody could tell with whom the goods are.
bool TfrmCadSaidaEntrega::PodeExcluir()
{
    AtualizaItens(); // a colleague may have added some
    if (!qrItensEntrega.isEmpty()) Message::warning(retireAntes);
    return qrItensEntrega.isEmpty();
}

// ---- Bills ----------------------------------------------------------------------------------------------------------

void TfrmCadSaidaEntrega::BitBtn5Click()
{
    if (edtFilial.isEmpty()) return void(edtFilial.refuse("Informe a filial"));
    const std::optional<qint64> number = Carga::Numero(edtCodCTRC);
    if (!number) return void(edtCodCTRC.refuse("O CTRC informado não é válido"));
    if (!Inclui(*number, edtFilial.value(), [this] { return AceitaCtrc(); }, [this] { GravaItem(); }))
        return edtCodCTRC.focus();
    AtualizaItens();
    qrItensEntrega.locate({{"CODIGO", *number}, {"COD_FILIAL", edtFilial.value()}});
    Carga::ProximoCtrc(edtCodCTRC, *number);
}

bool TfrmCadSaidaEntrega::EstaAqui() const
{
    return !Novo() && qrPesquisaCTRC.value("SAIDA") == TbPrincipal.value("COD_ENTREGAS_SAIDA")
           && qrPesquisaCTRC.value("FILIAL_SAIDA") == TbPrincipal.value("COD_FILIAL");
}

bool TfrmCadSaidaEntrega::AceitaCtrc()
{
    const CtrcDaCarga &bill = qrPesquisaCTRC;
    if (!bill.hasRow()) return edtCodCTRC.refuse("CTRC não encontrado");
    if (const QString why = bill.Impedimento(); !why.isEmpty()) return edtCodCTRC.refuse(why);
    if (EstaAqui()) return edtCodCTRC.refuse("CTRC já inserido");
    return bill.isNull("SAIDA")
           || Message::confirm("Este CTRC está cadastrado no controle de saída Nº " + bill.string("SAIDA")
                               + ".\r\nDeseja continuar?");
}

// A bill has one item at most: that of another control is moved here.
void TfrmCadSaidaEntrega::GravaItem()
{
    Query &item = Carga::Abre(qrVerificaCTRC, qrPesquisaCTRC.Chave());
    item.first() ? item.edit() : item.insert();
    item.set("COD_CTRC", qrPesquisaCTRC.value("CODIGO"));
    item.set("COD_FILIAL_CTRC", qrPesquisaCTRC.value("COD_FILIAL"));
    item.set("COD_ENTREGAS_SAIDA", TbPrincipal.value("COD_ENTREGAS_SAIDA"));
    item.set("COD_FILIAL_ENTREGA_SAIDA", TbPrincipal.value("COD_FILIAL"));
    item.set("DATA_CAD", Clock::today());
    item.post();
}

void TfrmCadSaidaEntrega::BitBtn6Click()
{
    if (!ConfirmaRetirada(qrItensEntrega, "CTRC " + qrItensEntrega.string("CODIGO"))) return;
    Retira(
        qrItensEntrega, [this] { return EstaAqui(); },
        [this] {
            if (Carga::Abre(qrVerificaCTRC, qrPesquisaCTRC.Chave()).first()) qrVerificaCTRC.remove();
        });
    AtualizaItens();
}

// ---- On paper -------------------------------------------------------------------------------------------------------

void TfrmCadSaidaEntrega::Imprime(bool paraMotorista)
{
    Money freight;
    for (bool more = Carga::Abre(qrRelatorio, Chave()).first(); more; more = qrRelatorio.next())
        freight += qrRelatorio.money("VALOR_TOTAL");
    const Money daily = qrRelatorio.money("VALOR_DIARIA");
    QString cost, rest;
    if (!daily.isZero() && !freight.isZero()) {
        const Money share = Money::proportion(daily, 100, freight);
        cost = " Despesa com motorista: " + share.toPlain(2, u',') + u'%';
        rest = "Representação do Frete: " + (100 - share).toPlain(2, u',') + u'%';
    }

    const bool ostavira = Dados->tbParametro_CTRC.string("MODELO_CONTROLE_ENTREGA") == u"Modelo Ostavira";
    Report sheet(QStringLiteral("operations/deliveries/saida_") + (paraMotorista ? "motorista" : "controle")
                 + (ostavira ? "_ostavira" : ""));
    sheet.data(qrRelatorio).set("lblCustoPorcentagem", cost).set("lblLucroPorcentagem", rest);
    VisualizarRelatorio(sheet, true,
                        "Controle Entrega - Nº " + TbPrincipal.string("COD_ENTREGAS_SAIDA")
                            + "  Data Saída: " + TbPrincipal.text("DATA_SAIDA"),
                        {});
}

REGISTER_FORM(TfrmCadSaidaEntrega);
