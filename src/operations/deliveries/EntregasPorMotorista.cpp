#include "operations/deliveries/EntregasPorMotorista.h"

#include "app/Filial.h"
#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"

namespace {

constexpr const char *daSaida[] = {"CPF_MOTORISTA", "AJUDANTE", "PLACA_VEICULO"}; // what a confirmation has of it

QStringList comQuemSaiu(const DataSet &linha)
{
    QStringList quem;
    for (const char *coluna : daSaida) quem << linha.string(coluna);
    return quem;
}

} // namespace

TfrmEntregasPorMotorista::TfrmEntregasPorMotorista()
{
    using enum Column::Type;
    Titulo("Entegras por Motoristas");
    qrItensSaida.select("SELECT S.CPF_MOTORISTA, S.AJUDANTE, S.PLACA_VEICULO, M.NOME FROM ENTREGAS_SAIDA S "
                        "JOIN MOTORISTA M ON M.CPF = S.CPF_MOTORISTA "
                        "WHERE S.COD_ENTREGAS_SAIDA = :saida AND S.COD_FILIAL = :filial");
    qrEntregas.select("SELECT FIRST 0 * FROM ENTREGAS_ENTREGUES")
        .key("COD_ENTREGA_ENTREGUES").key("COD_FILIAL").editable();
    cdsCtrc.define({{.name = "codCtrc", .type = Integer, .label = "Ctrc"},
                    {.name = "codFilialCtrc", .type = Integer, .label = "Filial"},
                    {.name = "CPF_MOTORISTA", .visible = false},
                    {.name = "AJUDANTE", .visible = false},
                    {.name = "PLACA_VEICULO", .visible = false},
                    {.name = "NOME", .label = "Motorista", .width = 30},
                    {.name = "Valor", .type = Money, .label = "Valor", .displayFormat = "#,0.00"}});
    edtFilial.lists(Listas::Filiais(qrFilial), "APELIDO");
    edtDataEntrega.setDate(Clock::today());
    btnAdd.action("Incluir", "adicionar", [this] { btnAddClick(); });
    btnRemoverCtrc.action("Retirar", "remover", [this] { btnRemoverCtrcClick(); });
    Conteudo
        .row(edtDataEntrega.label("Data Entrega").required("Informe a data da entrega da mercadoria")
                 .rule([this] { return JaEntregue(edtDataEntrega); }).columns(4),
             edtFilial.label("CTR Emitio na filial").required("Informe a filial").columns(8))
        .row(together(edtCodCtrc.label("CTRC").columns(8), btnAdd, btnRemoverCtrc))
        .row(grdCtrc.shows(cdsCtrc).lines(8))
        .row(lblQuantidade.columns(4), BarraProgresso.columns(8));
    BtCancelar.setText("Sair");
    Conta();
    FormCreate();
    resize(640, sizeHint().height());
}

void TfrmEntregasPorMotorista::Conta()
{
    lblQuantidade.setText(QString::number(cdsCtrc.countRows()) + " CTRCs");
}

QString TfrmEntregasPorMotorista::Impedimento() const
{
    if (!m_ctrc.isNull("DATA_ENTREGA"))
        return "O Ctrc informado já foi entregue\r\nEntrega nº: " + m_ctrc.string("COD_ENTREGAS_ENTREGUES")
               + DaFilial(m_ctrc.value("COD_FILIAL_ENTREGAS_ENTREGUES"))
               + "\r\nData: " + m_ctrc.text("DATA_ENTREGA");
    return m_ctrc.NadaAEntregar();
}

bool TfrmEntregasPorMotorista::LeSaida()
{
    return Carga::Abre(qrItensSaida, {{"saida", m_ctrc.value("SAIDA")}, {"filial", m_ctrc.value("FILIAL_SAIDA")}})
        .first();
}

// Who is told to put it on one does so with what was fetched at the counter, too: what became of it goes first.
QString TfrmEntregasPorMotorista::PorqueSemControle(qint64 numero) const
{
    const QVariant filial = edtFilial.value();
    if (!m_ctrc.hasRow())
        return "Verifique a numeração" + Carga::PorqueFalta(numero, filial, "Escolha a filial dele.");
    if (const QString why = Impedimento(); !why.isEmpty()) return why;
    // Replaced while the driver was on his way, who has the former one's paper.
    const QString outro = Dados->IB_Frelvano
                              .value("select first 1 A.ANTERIOR from CTRC_ANTERIORES(:ctrc, :filial) A "
                                     "join ENTREGA_SAIDA_ITENS I on I.COD_CTRC = A.ANTERIOR "
                                     "and I.COD_FILIAL_CTRC = :filial", {{"ctrc", numero}, {"filial", filial}})
                              .toString();
    if (!outro.isEmpty()) return "A mercadoria dele saiu com o CTRC " + outro + ". Informe o CTRC " + outro;
    const QString novo = m_ctrc.Substituicao();
    return novo.isEmpty() ? "Inclua-o antes no controle com que a mercadoria saiu" : novo;
}

void TfrmEntregasPorMotorista::btnAddClick()
{
    Carga::LeEtiqueta(edtCodCtrc, &edtFilial);
    if (edtFilial.isEmpty()) return void(edtFilial.refuse("Informe a filial"));
    const std::optional<qint64> number = Carga::Numero(edtCodCtrc);
    if (!number) return void(edtCodCtrc.refuse(Carga::OutroPapel(edtCodCtrc.text(), "O número do CTRC não é válido")));
    m_ctrc.Le(*number, edtFilial.value());
    if (!LeSaida()) {
        if (!m_ctrc.isNull("SAIDA")) // given up after its first bill
            return void(edtCodCtrc.refuse("O controle de saída nº " + m_ctrc.string("SAIDA")
                                          + DaFilial(m_ctrc.value("FILIAL_SAIDA"))
                                          + ", em que este CTRC está, não tem motorista.\r\nInforme-o antes nele"));
        return void(edtCodCtrc.refuse(
            "O CTRC informado não foi encontrado no controle de saída de motoristas.\r\n"
            + PorqueSemControle(*number)));
    }
    if (const QString why = Impedimento(); !why.isEmpty()) return void(edtCodCtrc.refuse(why));
    QVariantMap row{{"codCtrc", *number}, {"codFilialCtrc", edtFilial.value()}};
    if (cdsCtrc.locate(row)) return void(edtCodCtrc.refuse("O Ctrc Informado já foi inserido"));

    row.insert(qrItensSaida.values());
    row.insert("Valor", m_ctrc.value("VALOR_TOTAL"));
    cdsCtrc.append(row);
    Conta();
    Carga::ProximoCtrc(edtCodCtrc, *number);
}

void TfrmEntregasPorMotorista::btnRemoverCtrcClick()
{
    if (cdsCtrc.hasRow() &&
        Message::confirm("Deseja realmente excluir o CTRC da lista de entrega?\r\n\r\nCTRC "
                             + cdsCtrc.string("codCtrc"), Message::Answer::No))
        cdsCtrc.remove();
    Conta();
}

void TfrmEntregasPorMotorista::BtGravarClick()
{
    if (cdsCtrc.isEmpty()) return void(edtCodCtrc.refuse("Não foi informado nenhum CTRC "));
    if (!Conteudo.accepts()) return;
    edtCodCtrc.focus(); // the next ones are typed there, also after "Não"
    // It is one day for the whole list, also where two days' deliveries were typed one after the other.
    if (!Message::confirm("Confirma a entrega das Mercadorias relacionadas\r\naos CTRC selecionados?\r\n\r\n"
                          "Data da entrega: " + edtDataEntrega.text()))
        return;
    QString why;
    try {
        why = Confirma();
    } catch (const DatabaseError &error) { // a colleague is writing on the bill
        if (!error.isLocked()) throw;
        why = error.message();
    }
    BarraProgresso.reset();
    if (!why.isEmpty())
        return Message::warning("Nenhuma entrega foi confirmada. Verifique o CTRC " + cdsCtrc.string("codCtrc")
                                + "\r\n\r\n" + why);
    cdsCtrc.clear();
    Conta();
    Message::warning("Concluído com sucesso");
}

// The list is in memory only. In the other windows a bill is stored when it is added.
void TfrmEntregasPorMotorista::BtCancelarClick()
{
    if (cdsCtrc.isEmpty()
        || Message::confirm(QStringLiteral("Ainda há %1 CTRC na lista, que só \"Ok\" grava.\r\n"
                                           "Deseja sair sem confirmar a entrega?").arg(cdsCtrc.countRows()),
                            Message::Answer::No))
        TfrmTelaComum::BtCancelarClick();
}

QString TfrmEntregasPorMotorista::Confirma()
{
    QMap<QStringList, QList<int>> saidas; // a driver who changed the vehicle has two
    for (bool more = cdsCtrc.first(); more; more = cdsCtrc.next()) saidas[comQuemSaiu(cdsCtrc)] << cdsCtrc.row();

    LongRun run(*this, BarraProgresso, cdsCtrc.countRows()); // an evening's hundreds, perhaps on a distant server
    Carga::Transacao whole(*this);
    for (const QList<int> &rows : saidas)
        for (const int row : rows) {
            run.step();
            cdsCtrc.moveTo(row);
            if (!m_ctrc.Le(cdsCtrc.value("codCtrc"), cdsCtrc.value("codFilialCtrc")))
                return QStringLiteral("CTRC não encontrado");
            m_ctrc.Trava(); // and reads it again
            if (const QString why = Impedimento(); !why.isEmpty()) return why;
            if (!LeSaida() || comQuemSaiu(qrItensSaida) != comQuemSaiu(cdsCtrc))
                return "Ele mudou de controle de saída, ou o controle mudou de motorista, ajudante ou veículo.\r\n"
                       "Retire-o da lista e inclua-o de novo.";
            if (row == rows.first()) NovaConfirmacao();
            m_itens.Entrega(qrEntregas, "Entrega por Motoristas");
        }
    whole.Confirma();
    return {};
}

void TfrmEntregasPorMotorista::NovaConfirmacao()
{
    qrEntregas.reopen();
    qrEntregas.insert();
    FilialDeTrabalho(qrEntregas); // that of the bills numbers its own, perhaps in a database of its own
    CarimbaCadastro(qrEntregas);
    qrEntregas.set("DATA_ENTREGA", edtDataEntrega.value());
    qrEntregas.set("FORMA_ENTREGA", "M");
    for (const char *coluna : daSaida) qrEntregas.set(coluna, cdsCtrc.value(coluna));
    PostaComCodigoLivre(qrEntregas, "COD_ENTREGA_ENTREGUES",
                        ProximoCodigo("ENTREGAS_ENTREGUES", "COD_ENTREGA_ENTREGUES", "where COD_FILIAL = :filial",
                                      {{"filial", qrEntregas.value("COD_FILIAL")}}));
}

REGISTER_FORM(TfrmEntregasPorMotorista);
