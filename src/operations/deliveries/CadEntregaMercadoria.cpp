#include "operations/deliveries/CadEntregaMercadoria.h"

#include "app/Filial.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "base/atend.h"
#include "base/clock.h"
#include "data/again.h"

namespace {

QVariantMap chave(const DataSet &ctrc)
{
    return {{"CODIGO", ctrc.value("CODIGO")}, {"COD_FILIAL", ctrc.value("COD_FILIAL")}};
}

} // namespace

TfrmCadEntregaMercadoria::TfrmCadEntregaMercadoria()
{
    Titulo("Entrega de Mercadorias");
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
    AoGravar([this](DataSet &row) {
        PreencheFormaEntrega(row);
        m_nestaEdicao = {}; // they stay
    });
    MontaFormas();
    MontaPagina();
    FormCreate();
    grdPesquisa.shows(TbPrincipal, {"COD_ENTREGA_ENTREGUES", "COD_FILIAL", "DATA_ENTREGA",
                                    {"DESCR_FORMA_ENTREGA", "Forma de Entrega"}, "NOME"});
}

// ---- The pages ------------------------------------------------------------------------------------------------------

void TfrmCadEntregaMercadoria::MontaLista()
{
    TbPrincipal
        .select("SELECT ENTREGAS_ENTREGUES.*, U.NOME, trim(decode(ENTREGAS_ENTREGUES.FORMA_ENTREGA, 'M', 'MOTORISTA', "
                "'G', 'GALPÃO', 'O', 'OUTRA')) AS DESCR_FORMA_ENTREGA FROM ENTREGAS_ENTREGUES "
                "LEFT JOIN USUARIO U ON U.COD_USUARIO = ENTREGAS_ENTREGUES.COD_USUARIO")
        .key("COD_ENTREGA_ENTREGUES").key("COD_FILIAL").editable()
        .orderedBy("COD_ENTREGA_ENTREGUES", "Código")
        .orderedBy({"COD_FILIAL", "ENTREGAS_ENTREGUES.COD_FILIAL", "ENTREGAS_ENTREGUES.COD_FILIAL DESC", "Filial"})
        .orderedBy("DATA_ENTREGA", "Data Entrega")
        .orderedBy({"NOME", "U.NOME", "U.NOME DESC", "Usuário"})
        .setOrderingItem(-3);
    rdgVisualizar.choices({{"Tudo", ""}, {"Entregas de Motoristas", "M"}, {"Entregas no Galpão", "G"},
                           {"Outras Formas", "O"}})
        .setValue("G");
    rdgVisualizar.onChange([this] { FiltraLista(); });
    FiltraLista();
    Acesso.row(rdgVisualizar.label("Visualizar"));
}

void TfrmCadEntregaMercadoria::FiltraLista() { Lista(rdgVisualizar.value().toString()); }

void TfrmCadEntregaMercadoria::Lista(const QString &forma)
{
    if (forma.isEmpty()) TbPrincipal.where({});
    else TbPrincipal.where("ENTREGAS_ENTREGUES.FORMA_ENTREGA = :forma", {{"forma", forma}});
    if (!TbPrincipal.isActive()) return;
    const QVariantMap key{{"COD_ENTREGA_ENTREGUES", TbPrincipal.value("COD_ENTREGA_ENTREGUES")},
                          {"COD_FILIAL", TbPrincipal.value("COD_FILIAL")}};
    TbPrincipal.reopen();
    if (TbPrincipal.locate(key) || Paginas.isActive(Acesso)) return;
    edPesquisa.clear(); // the one on the page is no longer what was searched
    TbPrincipal.search({}, {}, Query::Search::Equals).requery();
    TbPrincipal.locate(key);
}

void TfrmCadEntregaMercadoria::MontaFormas()
{
    rdgFormaEntrega.choices({{"Entregue por Motorista", "M"}, {"Busca no Galpão", "G"},
                             {"Outra forma de Entrega", "O"}})
        .onChange([this] { MostraForma(); });
    Condutor.edtMotorista.onChange([this] { SugereVeiculo(); });
    Galpao.of(TbPrincipal)
        .row(edtNome.bind("BUSCA_GALPAO_NOME").label("Nome").important().columns(6),
             edtRg.bind("BUSCA_GALPAO_RG").label("RG").columns(3),
             edtCpf.bind("BUSCA_GALPAO_CPF").label("Cpf").columns(3))
        .row(edtCidade.bind("BUSCA_GALPAO_CIDADE").label("Cidade").columns(6),
             edtTelefone.bind("BUSCA_GALPAO_TELE").label("Telefone").columns(3),
             edtPlacaGalpao.bind("BUSCA_GALPAO_PLACA_VEICULO").label("Placa do Veículo").columns(3));
    OutraForma.of(TbPrincipal)
        .row(mmOutraForma.bind("OUTRA_FORMA_ENTREGA").label("Descrição da outra forma de entrega")
                 .important().lines(2));
    pgForma.withoutTabs().page(Condutor).page(Galpao).page(OutraForma);
}

void TfrmCadEntregaMercadoria::MontaPagina()
{
    qrItensEntrega.select(
        "SELECT CTRC.CODIGO, CTRC.COD_FILIAL, CTRC.DATA_EMISSAO, CTRC.DATA_ENTREGA, "
        "decode(CTRC.CIF_FOB, 'C', 'CIF', 'F', 'FOB') AS CIF_FOB, "
        "D.RAZAOSOCIAL AS CLIENTE_DESTINO FROM CTRC "
        "JOIN ENTREGAS_ENTREGUES_ITENS I ON I.COD_CTRC = CTRC.CODIGO AND I.COD_FILIAL_CTRC = CTRC.COD_FILIAL "
        "LEFT JOIN CLIENTE D ON D.COD_CLIENTE = CTRC.COD_CLIENTE_DESTINO "
        "WHERE I.COD_ENTREGA_ENTREGUES = :entrega AND I.COD_FILIAL_ENTREGA_ENTREGUES = :filial "
        "ORDER BY CTRC.CODIGO + 0").key("CODIGO").key("COD_FILIAL");
    edtFilial.lists(Listas::Filiais(qrFilial), "APELIDO");
    edtCodCtrc.check(
        [this](const QString &typed) {
            return edtCodCtrc.isEmpty() || Carga::Numero(edtCodCtrc) || !Carga::ChaveLida(typed).isEmpty();
        },
        "O CTRC informado não é válido");
    btnAdd.whileEditing().action("Incluir", "adicionar", [this] { btnAddClick(); });
    BitBtn2.whileEditing().action("Retirar", "remover", [this] { BitBtn2Click(); });
    IB_Grid1.shows(qrItensEntrega, {{"CODIGO", "Ctrc"}, {"COD_FILIAL", "Filial"}, {"DATA_EMISSAO", "Emissão"},
                                    {"CIF_FOB", "Cif/Fob"}, {"CLIENTE_DESTINO", "Destinatário"}});
    Manutencao.wide()
        .row(edtCodigo.bind("COD_ENTREGA_ENTREGUES").label("CÓDIGO").readOnly().columns(2),
             edtDataEntrega.bind("DATA_ENTREGA").required("Informe a data da entrega da mercadoria")
                 .rule([this] { return JaEntregue(edtDataEntrega); }).columns(2),
             edtDataCadastro.bind("DATA_CAD").label("Data Cadastro").readOnly().columns(2),
             edtUsuario.bind("NOME").label("Cadastrado por").readOnly().columns(6))
        .row(rdgFormaEntrega.bind("FORMA_ENTREGA").label("Forma de Entrega"))
        .row(pgForma)
        .row(edtFilial.label("Filial").whileEditing().columns(3),
             together(edtCodCtrc.label("CTRC").whileEditing().columns(5), btnAdd, BitBtn2))
        .row(IB_Grid1.lines(4).columns(9),
             mmObs.bind("OBS").label("Obs").capitals().columns(3));
}

// ---- The record -----------------------------------------------------------------------------------------------------

// The filter rests while one writes: another form of delivery would take the record out of the list, and off the page.
void TfrmCadEntregaMercadoria::BtInserirClick()
{
    if (BtInserir.isEnabled()) Lista({});
    TfrmModeloCarga::BtInserirClick();
}

void TfrmCadEntregaMercadoria::btnEditar2Click()
{
    if (Editando() || !TbPrincipal.hasRow()) return;
    if (TbPrincipal.refreshRow()) Lista({});
    TfrmModeloCarga::btnEditar2Click();
}

bool TfrmCadEntregaMercadoria::BtGravarClick()
{
    const AtEnd refused([this, before = m_nestaEdicao] {
        if (Editando()) m_nestaEdicao = before; // it may still be given up
    });
    return TfrmModeloCarga::BtGravarClick();
}

// A bill counts as delivered once it is added. Whoever gives up what he was typing has not delivered it.
void TfrmCadEntregaMercadoria::BtCancelarClick()
{
    const auto listed = [this](const QVariantMap &bill) { return qrItensEntrega.locate(bill); };
    bool undone = false; // who goes on after all may have marked the one that he takes off next
    onSameRows({&qrItensEntrega}, [&] { undone = std::ranges::any_of(m_nestaEdicao.incluidos, listed); });
    if (undone
        && !Message::confirm("Os CTRC que foram incluídos agora voltam a estar por entregar.\r\n"
                             "Deseja realmente cancelar?", Message::Answer::No))
        return;
    for (const QVariantMap &bill : std::as_const(m_nestaEdicao.incluidos))
        if (listed(bill)) RetiraCtrc();
    const bool begun = Comecando() && !Novo(); // the first one has stored the confirmation
    m_nestaEdicao = {};
    TfrmModeloCarga::BtCancelarClick();
    if (!begun || !qrItensEntrega.isEmpty()) return;
    descricao_auditoria = "Cancelou a entrega nº " + TbPrincipal.string("COD_ENTREGA_ENTREGUES");
    ExcluiComAuditoria(TbPrincipal);
    btnVoltarClick();
}

bool TfrmCadEntregaMercadoria::BtExcluirClick()
{
    const bool deleted = TfrmModeloCarga::BtExcluirClick();
    if (Paginas.isActive(Acesso)) FiltraLista();
    return deleted;
}

void TfrmCadEntregaMercadoria::btnVoltarClick()
{
    TfrmModeloCarga::btnVoltarClick();
    FiltraLista();
}

void TfrmCadEntregaMercadoria::AtualizaTela()
{
    MostraForma();
    AtualizaItens();
    edtCodCtrc.clear();
    Condutor.veiculo.begin(Condutor.edtPlaca.value()); // nobody has chosen there yet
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
    if (qrItensEntrega.isEmpty())
        return edtCodCtrc.refuse(Comecando() ? "Não foi informado nenhum CTRC " // "Cancelar" is enough
                                             : "Não foi informado nenhum CTRC \r\n"
                                               "Para desfazer a entrega, use \"Cancelar\" e depois \"Excluir\"");
    if (Forma('M') && Condutor.edtMotorista.isEmpty()) return Condutor.edtMotorista.refuse("Informe o motorista");
    if (Forma('G') && edtNome.isEmpty()) return edtNome.refuse("Informe o nome da pessoa que buscou a mercadoria");
    if (Forma('O') && mmOutraForma.isEmpty()) return mmOutraForma.refuse("Descreva como a mercadoria foi entregue");
    return true;
}

bool TfrmCadEntregaMercadoria::PodeExcluir()
{
    if (qrItensEntrega.isEmpty()) return true;
    Message::warning("Retire antes os CTRC desta entrega: eles voltam a estar por entregar");
    return false;
}

void TfrmCadEntregaMercadoria::PreencheFormaEntrega(DataSet &linha)
{
    if (!Forma('M')) linha.set("AJUDANTE", {});
    if (!Forma('O')) linha.set("OUTRA_FORMA_ENTREGA", {});
    if (!Forma('G'))
        for (const Control *field : Galpao.fields()) linha.set(field->column(), {});
}

// The one with which he took these goods out, where drivers change lorries, or else that of his latest delivery. None
// for a pile of several lorries' receipts: each then counts for its own.
void TfrmCadEntregaMercadoria::SugereVeiculo()
{
    if (!Comecando() || Condutor.veiculo.isChosen()) return;
    Condutor.veiculo.propose(Dados->IB_Frelvano.value(
        "select case count(distinct S.PLACA_VEICULO) when 1 then max(S.PLACA_VEICULO) when 0 then "
        "(select first 1 PLACA_VEICULO from ENTREGAS_ENTREGUES "
        "where CPF_MOTORISTA = :cpf order by COD_ENTREGA_ENTREGUES desc) end from ENTREGAS_ENTREGUES_ITENS B "
        "join ENTREGA_SAIDA_ITENS I on I.COD_CTRC = B.COD_CTRC and I.COD_FILIAL_CTRC = B.COD_FILIAL_CTRC "
        "join ENTREGAS_SAIDA S on S.COD_ENTREGAS_SAIDA = I.COD_ENTREGAS_SAIDA "
        "and S.COD_FILIAL = I.COD_FILIAL_ENTREGA_SAIDA where B.COD_ENTREGA_ENTREGUES = :entrega "
        "and B.COD_FILIAL_ENTREGA_ENTREGUES = :filial and S.CPF_MOTORISTA = :cpf",
        {{"entrega", Guardado("COD_ENTREGA_ENTREGUES")},
         {"filial", Guardado("COD_FILIAL")},
         {"cpf", Condutor.edtMotorista.value()}}));
}

// ---- Bills ----------------------------------------------------------------------------------------------------------

void TfrmCadEntregaMercadoria::btnAddClick()
{
    Carga::LeEtiqueta(edtCodCtrc, &edtFilial);
    if (edtFilial.isEmpty()) return void(edtFilial.refuse("Informe a filial"));
    const qint64 number = Carga::Numero(edtCodCtrc).value_or(0);
    if (!Inclui(number, edtFilial.value(), [this] { return AceitaCtrc(); },
                [this] { m_itens.Entrega(TbPrincipal, "Entrega de Mercadoria"); }))
        return;
    const QVariantMap bill = chave(qrPesquisaCTRC);
    if (!m_nestaEdicao.retirados.removeOne(bill)) m_nestaEdicao.incluidos << bill;
    AtualizaItens();
    qrItensEntrega.locate(bill); // "Retirar" takes back a wrong one
    if (Forma('M') && !Condutor.veiculo.isRefused()) SugereVeiculo();
    Carga::ProximoCtrc(edtCodCtrc, number);
}

bool TfrmCadEntregaMercadoria::AceitaCtrc()
{
    const CtrcDaCarga &bill = qrPesquisaCTRC;
    if (!bill.hasRow())
        return edtCodCtrc.refuse(Carga::OutroPapel(edtCodCtrc.text(), "CTRC não encontrado\r\nVerifique a numeração")
                                 + Carga::PorqueFalta(Carga::Numero(edtCodCtrc).value_or(0), edtFilial.value(),
                                                      "Escolha a filial dele."));
    if (!bill.isNull("DATA_ENTREGA"))
        return edtCodCtrc.refuse("Este CTRC foi entregue no dia " + bill.text("DATA_ENTREGA")
                                 + "\r\nVerifique a entrega Nº: " + bill.string("COD_ENTREGAS_ENTREGUES")
                                 + DaFilial(bill.value("COD_FILIAL_ENTREGAS_ENTREGUES")));
    if (const QString why = bill.NadaAEntregar(); !why.isEmpty()) return edtCodCtrc.refuse(why);
    if (qrItensEntrega.locate(chave(bill)))
        return edtCodCtrc.refuse("Este CTRC já está na lista de mercadorias entregues");
    return true;
}

void TfrmCadEntregaMercadoria::BitBtn2Click()
{
    using enum Message::Answer;
    const QString paid = Forma('M') && qrItensEntrega.date("DATA_ENTREGA") < Clock::today()
                             ? "\r\n\r\nSe o motorista já foi pago por esta entrega, de "
                                   + qrItensEntrega.text("DATA_ENTREGA")
                                   + ", desconte-a:\r\nconfirmada de novo, ela conta outra vez."
                             : QString();
    const Message::Box question{
        Message::Kind::Warning,
        "Deseja realemente excluir o item selecionado?\r\n\r\nCTRC " + qrItensEntrega.string("CODIGO") + paid,
        {Yes, No}, No};
    if (!qrItensEntrega.hasRow() || Message::show(question) != Yes) return;
    const QVariantMap bill = chave(qrItensEntrega);
    RetiraCtrc();
    if (!m_nestaEdicao.incluidos.removeOne(bill)) m_nestaEdicao.retirados << bill;
}

void TfrmCadEntregaMercadoria::RetiraCtrc()
{
    const auto here = [&bill = qrPesquisaCTRC, this] {
        return bill.isNull("COD_ENTREGAS_ENTREGUES")
               || (bill.value("COD_ENTREGAS_ENTREGUES") == TbPrincipal.value("COD_ENTREGA_ENTREGUES")
                   && bill.value("COD_FILIAL_ENTREGAS_ENTREGUES") == TbPrincipal.value("COD_FILIAL"));
    };
    Retira(qrItensEntrega, here, [this] { m_itens.Desfaz(); });
    AtualizaItens();
}

REGISTER_FORM(TfrmCadEntregaMercadoria);
