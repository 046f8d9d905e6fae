#include "operations/deliveries/CadEntregaMercadoria.h"

#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"

TfrmCadEntregaMercadoria::TfrmCadEntregaMercadoria()
{
    Titulo("Entrega de Mercadorias");
    DocumentoDaFilial();
    MontaLista();
    Maiusculas();
    Numeracao("COD_ENTREGA_ENTREGUES", [] { return ProximoCodigo("ENTREGAS_ENTREGUES", "COD_ENTREGA_ENTREGUES"); });
    AoInserir(FilialDeTrabalho);
    AoInserir(CarimbaCadastro);
    AoInserir([](DataSet &row) {
        row.set("NOME", Dados->qrUsuario.value("NOME"));
        row.set("DATA_ENTREGA", Clock::today());
        row.set("FORMA_ENTREGA", "G");
    });
    AoGravar([this](DataSet &row) { PreencheFormaEntrega(row); });
    MontaFormas();
    MontaPagina();
    FormCreate();
    grdPesquisa.shows(
        TbPrincipal,
        {"COD_ENTREGA_ENTREGUES", "COD_FILIAL", "DATA_ENTREGA", {"DESCR_FORMA_ENTREGA", "Forma de Entrega"}, "NOME"});
}

// ---- The pages ------------------------------------------------------------------------------------------------------

void TfrmCadEntregaMercadoria::MontaLista()
{
    TbPrincipal
        .select("SELECT ENTREGAS_ENTREGUES.*, U.NOME, trim(decode(ENTREGAS_ENTREGUES.FORMA_ENTREGA, 'M', 'MOTORISTA', "
                "'G', 'GALPÃO', 'O', 'OUTRA')) AS DESCR_FORMA_ENTREGA FROM ENTREGAS_ENTREGUES "
                "LEFT JOIN USUARIO U ON U.COD_USUARIO = ENTREGAS_ENTREGUES.COD_USUARIO")
        .key("COD_ENTREGA_ENTREGUES")
        .key("COD_FILIAL")
        .editable()
        .orderedBy("COD_ENTREGA_ENTREGUES", "Código")
        .orderedBy({"COD_FILIAL", "ENTREGAS_ENTREGUES.COD_FILIAL", "ENTREGAS_ENTREGUES.COD_FILIAL DESC", "Filial"})
        .orderedBy("DATA_ENTREGA", "Data Entrega")
        .orderedBy({"NOME", "U.NOME", "U.NOME DESC", "Usuário"})
        .setOrderingItem(-3);
    rdgVisualizar
        .choices({{"Tudo", ""}, {"Entregas de Motoristas", "M"}, {"Entregas no Galpão", "G"}, {"Outras Formas", "O"}})
        .setValue("G");
    rdgVisualizar.onChange([this] {
        FiltraLista();
        TbPrincipal.requery();
    });
    FiltraLista();
    Acesso.row(rdgVisualizar.label("Visualizar"));
}

void TfrmCadEntregaMercadoria::FiltraLista()
{
    if (rdgVisualizar.isEmpty()) TbPrincipal.filter({});
    else TbPrincipal.filter("ENTREGAS_ENTREGUES.FORMA_ENTREGA = :forma", {{"forma", rdgVisualizar.value()}});
}

void TfrmCadEntregaMercadoria::MontaFormas()
{
    rdgFormaEntrega
        .choices({{"Entregue por Motorista", "M"}, {"Busca no Galpão", "G"}, {"Outra forma de Entrega", "O"}})
        .onChange([this] { MostraForma(); });
    Condutor.edtMotorista.onChange([this] { SugereVeiculo(); });
    Galpao.of(TbPrincipal)
        .row(edtNome.bind("BUSCA_GALPAO_NOME").label("Nome").important().columns(6),
             edtRg.bind("BUSCA_GALPAO_RG").label("RG").columns(3),
             edtCpf.bind("BUSCA_GALPAO_CPF").label("CPF").columns(3))
        .row(edtCidade.bind("BUSCA_GALPAO_CIDADE").label("Cidade").columns(6),
             edtTelefone.bind("BUSCA_GALPAO_TELE").label("Telefone").columns(3),
             edtPlacaGalpao.bind("BUSCA_GALPAO_PLACA_VEICULO").label("Placa do Veículo").columns(3));
    OutraForma.of(TbPrincipal)
        .row(
            mmOutraForma.bind("OUTRA_FORMA_ENTREGA").label("Descrição da outra forma de entrega").important().lines(2));
    pgForma.withoutTabs().page(Condutor).page(Galpao).page(OutraForma);
}

void TfrmCadEntregaMercadoria::MontaPagina()
{
    qrItensEntrega
        .select("SELECT CTRC.CODIGO, CTRC.COD_FILIAL, CTRC.DATA_EMISSAO, CTRC.DATA_ENTREGA, "
                "decode(CTRC.CIF_FOB, 'C', 'CIF', 'F', 'FOB') AS CIF_FOB, "
                "D.RAZAOSOCIAL AS CLIENTE_DESTINO FROM CTRC "
                "JOIN ENTREGAS_ENTREGUES_ITENS I ON I.COD_CTRC = CTRC.CODIGO AND I.COD_FILIAL_CTRC = CTRC.COD_FILIAL "
                "LEFT JOIN CLIENTE D ON D.COD_CLIENTE = CTRC.COD_CLIENTE_DESTINO "
                "WHERE I.COD_ENTREGA_ENTREGUES = :entrega AND I.COD_FILIAL_ENTREGA_ENTREGUES = :filial "
                "ORDER BY CTRC.CODIGO + 0")
        .key("CODIGO")
        .key("COD_FILIAL");
    edtFilial.lists(Listas::Filiais(qrFilial), "APELIDO");
    edtCodCtrc.check([this](const QString &) { return edtCodCtrc.isEmpty() || Carga::Numero(edtCodCtrc); },
                     "O CTRC informado não é válido");
    btnAdd.whileEditing().action("Incluir", "adicionar", [this] { btnAddClick(); });
    BitBtn2.whileEditing().action("Retirar", "remover", [this] { BitBtn2Click(); });
    IB_Grid1.shows(qrItensEntrega, {{"CODIGO", "CTRC"},
                                    {"COD_FILIAL", "Filial"},
                                    {"DATA_EMISSAO", "Emissão"},
                                    {"CIF_FOB", "CIF/FOB"},
                                    {"CLIENTE_DESTINO", "Destinatário"}});
    Manutencao.wide()
        .row(edtCodigo.bind("COD_ENTREGA_ENTREGUES").label("Código").readOnly().columns(2),
             edtDataEntrega.bind("DATA_ENTREGA")
                 .required("Informe a data da entrega da mercadoria")
                 .rule([this] { return JaEntregue(edtDataEntrega); })
                 .columns(2),
             edtDataCadastro.bind("DATA_CAD").label("Data Cadastro").readOnly().columns(2),
             edtUsuario.bind("NOME").label("Cadastrado por").readOnly().columns(6))
        .row(rdgFormaEntrega.bind("FORMA_ENTREGA").label("Forma de Entrega"))
        .row(pgForma)
        .row(edtFilial.label("Filial").whileEditing().columns(3),
             together(edtCodCtrc.label("CTRC").whileEditing().columns(5), btnAdd, BitBtn2))
        .row(IB_Grid1.lines(4).columns(9), mmObs.bind("OBS").label("Obs").capitals().columns(3));
}

// ---- The record -----------------------------------------------------------------------------------------------------

void TfrmCadEntregaMercadoria::btnVoltarClick()
{
    TfrmModeloCarga::btnVoltarClick();
    RelerTabela(TbPrincipal, "COD_ENTREGA_ENTREGUES");
}

void TfrmCadEntregaMercadoria::AtualizaTela()
{
    MostraForma();
    AtualizaItens();
    edtCodCtrc.clear();
}

void TfrmCadEntregaMercadoria::MostraForma()
{
    pgForma.activate(Forma('M') ? Condutor : Forma('O') ? OutraForma : Galpao);
}

void TfrmCadEntregaMercadoria::AtualizaItens()
{
    Carga::Rele(qrItensEntrega, {{"entrega", Guardado("COD_ENTREGA_ENTREGUES")}, {"filial", Guardado("COD_FILIAL")}});
}

bool TfrmCadEntregaMercadoria::Confere()
{
    if (!TfrmModeloCarga::Confere()) return false;
    if (qrItensEntrega.isEmpty()) return edtCodCtrc.refuse("Não foi informado nenhum CTRC");
    if (Forma('M') && Condutor.edtMotorista.isEmpty()) return Condutor.edtMotorista.refuse("Informe o motorista");
    if (Forma('G') && edtNome.isEmpty()) return edtNome.refuse("Informe o nome da pessoa que buscou a mercadoria");
    if (Forma('O') && mmOutraForma.isEmpty()) return mmOutraForma.refuse("Descreva como a mercadoria foi entregue");
    return true;
}

bool TfrmCadEntregaMercadoria::PodeExcluir()
{
    if (qrItensEntrega.isEmpty()) return true;
    Message::warning("Retire antes os CTRCs desta entrega: eles voltam a estar por entregar");
    return false;
}

void TfrmCadEntregaMercadoria::PreencheFormaEntrega(DataSet &linha)
{
    if (!Forma('M')) linha.set("AJUDANTE", {});
    if (!Forma('O')) linha.set("OUTRA_FORMA_ENTREGA", {});
    if (!Forma('G'))
        for (const Control *field : Galpao.fields()) linha.set(field->column(), {});
}

// That of his latest delivery.
void TfrmCadEntregaMercadoria::SugereVeiculo()
{
    if (!Novo()) return;
    Condutor.edtPlaca.setValue(
        Dados->IB_Frelvano.value("select first 1 PLACA_VEICULO from ENTREGAS_ENTREGUES where CPF_MOTORISTA = :cpf "
                                 "order by COD_ENTREGA_ENTREGUES desc",
                                 {{"cpf", Condutor.edtMotorista.value()}}));
}

// ---- Bills ----------------------------------------------------------------------------------------------------------

void TfrmCadEntregaMercadoria::btnAddClick()
{
    if (edtFilial.isEmpty()) return void(edtFilial.refuse("Informe a filial"));
    const qint64 number = Carga::Numero(edtCodCtrc).value_or(0);
    if (!Inclui(
            number, edtFilial.value(), [this] { return AceitaCtrc(); },
            [this] { m_itens.Entrega(TbPrincipal, "Entrega de Mercadoria"); }))
        return;
    AtualizaItens();
    qrItensEntrega.locate({{"CODIGO", number}, {"COD_FILIAL", edtFilial.value()}}); // "Retirar" takes back a wrong one
    Carga::ProximoCtrc(edtCodCtrc, number);
}

bool TfrmCadEntregaMercadoria::AceitaCtrc()
{
    const CtrcDaCarga &bill = qrPesquisaCTRC;
    if (!bill.hasRow()) return edtCodCtrc.refuse("CTRC não encontrado.\r\nVerifique a numeração.");
    if (!bill.isNull("DATA_ENTREGA"))
        return edtCodCtrc.refuse("Este CTRC foi entregue no dia " + bill.text("DATA_ENTREGA")
                                 + "\r\nVerifique a entrega Nº " + bill.string("COD_ENTREGAS_ENTREGUES"));
    const QString why = bill.Impedimento();
    return why.isEmpty() || edtCodCtrc.refuse(why);
}

void TfrmCadEntregaMercadoria::BitBtn2Click()
{
    using enum Message::Answer;
    const QString question =
        "Deseja realmente excluir o item selecionado?\r\n\r\nCTRC " + qrItensEntrega.string("CODIGO");
    if (!qrItensEntrega.hasRow() || Message::show({Message::Kind::Warning, question, {Yes, No}, No}) != Yes) return;
    const auto here = [&bill = qrPesquisaCTRC, this] {
        return bill.value("COD_ENTREGAS_ENTREGUES") == TbPrincipal.value("COD_ENTREGA_ENTREGUES")
               && bill.value("COD_FILIAL_ENTREGAS_ENTREGUES") == TbPrincipal.value("COD_FILIAL");
    };
    Retira(qrItensEntrega, here, [this] { m_itens.Desfaz(); });
    AtualizaItens();
}

REGISTER_FORM(TfrmCadEntregaMercadoria);
