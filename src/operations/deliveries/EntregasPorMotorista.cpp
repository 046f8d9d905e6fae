#include "operations/deliveries/EntregasPorMotorista.h"

#include "app/FormRegistry.h"
#include "app/Listas.h"
#include "app/Pergunta.h"
#include "app/RotinasSistema.h"
#include "app/forms/Situacao.h"
#include "base/clock.h"

TfrmEntregasPorMotorista::TfrmEntregasPorMotorista()
{
    using enum Column::Type;
    Titulo("Entregas por Motoristas");
    qrItensSaida.select("SELECT S.CPF_MOTORISTA, S.AJUDANTE, S.PLACA_VEICULO, M.NOME FROM ENTREGAS_SAIDA S "
                        "JOIN MOTORISTA M ON M.CPF = S.CPF_MOTORISTA "
                        "WHERE S.COD_ENTREGAS_SAIDA = :saida AND S.COD_FILIAL = :filial");
    qrEntregas.select("SELECT FIRST 0 * FROM ENTREGAS_ENTREGUES")
        .key("COD_ENTREGA_ENTREGUES")
        .key("COD_FILIAL")
        .editable();
    cdsCtrc.define({{.name = "codCtrc", .type = Integer, .label = "CTRC"},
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
        .row(edtDataEntrega.label("Data Entrega")
                 .required("Informe a data da entrega da mercadoria")
                 .rule([this] { return JaEntregue(edtDataEntrega); })
                 .columns(4),
             edtFilial.label("CTRC emitido na filial").required("Informe a filial").columns(8))
        .row(together(edtCodCtrc.label("CTRC").columns(8), btnAdd, btnRemoverCtrc))
        .row(grdCtrc.shows(cdsCtrc).lines(8))
        .row(lblQuantidade.columns(4), BarraProgresso.columns(8));
    BtCancelar.setText("Sair");
    Conta();
    FormCreate();
    resize(640, sizeHint().height());
}

void TfrmEntregasPorMotorista::Conta() { lblQuantidade.setText(QString::number(cdsCtrc.countRows()) + " CTRCs"); }

QString TfrmEntregasPorMotorista::Impedimento() const
{
    if (!m_ctrc.isNull("DATA_ENTREGA"))
        return "O CTRC informado já foi entregue.\r\nEntrega Nº " + m_ctrc.string("COD_ENTREGAS_ENTREGUES")
               + "\r\nData: " + m_ctrc.text("DATA_ENTREGA");
    return m_ctrc.Impedimento();
}

void TfrmEntregasPorMotorista::btnAddClick()
{
    const std::optional<qint64> number = Carga::Numero(edtCodCtrc);
    if (!number) return void(edtCodCtrc.refuse("O número do CTRC não é válido"));
    m_ctrc.Le(*number, edtFilial.value());
    const QVariantMap controle{{"saida", m_ctrc.value("SAIDA")}, {"filial", m_ctrc.value("FILIAL_SAIDA")}};
    if (!Carga::Abre(qrItensSaida, controle).first())
        return void(edtCodCtrc.refuse("O CTRC informado não foi encontrado no controle de saída de motoristas"));
    if (const QString why = Impedimento(); !why.isEmpty()) return void(edtCodCtrc.refuse(why));
    QVariantMap row{{"codCtrc", *number}, {"codFilialCtrc", edtFilial.value()}};
    if (cdsCtrc.locate(row)) return void(edtCodCtrc.refuse("O CTRC informado já foi inserido"));

    row.insert(qrItensSaida.values());
    row.insert("Valor", m_ctrc.value("VALOR_TOTAL"));
    cdsCtrc.append(row);
    Conta();
    Carga::ProximoCtrc(edtCodCtrc, *number);
}

void TfrmEntregasPorMotorista::btnRemoverCtrcClick()
{
    if (cdsCtrc.hasRow()
        && Message::confirm("Deseja realmente excluir o CTRC da lista de entrega?\r\n\r\nCTRC "
                                + cdsCtrc.string("codCtrc"),
                            Message::Answer::No))
        cdsCtrc.remove();
    Conta();
}

void TfrmEntregasPorMotorista::BtGravarClick()
{
    if (cdsCtrc.isEmpty()) return void(edtCodCtrc.refuse("Não foi informado nenhum CTRC"));
    if (!Conteudo.accepts()) return;
    edtCodCtrc.focus(); // the next ones are typed there, also after "Não"
    if (!Message::confirm("Confirma a entrega das mercadorias relacionadas\r\naos CTRCs selecionados?")) return;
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
    if (cdsCtrc.isEmpty() || DesisteDaLista()) TfrmTelaComum::BtCancelarClick();
}

QString TfrmEntregasPorMotorista::Confirma()
{
    QMap<QString, QList<int>> motoristas;
    for (bool more = cdsCtrc.first(); more; more = cdsCtrc.next())
        motoristas[cdsCtrc.string("CPF_MOTORISTA")] << cdsCtrc.row();

    LongRun run(*this, BarraProgresso, cdsCtrc.countRows()); // an evening's hundreds, perhaps on a distant server
    Carga::Transacao whole(*this);
    for (const QList<int> &rows : motoristas)
        for (const int row : rows) {
            run.step();
            cdsCtrc.moveTo(row);
            if (!m_ctrc.Le(cdsCtrc.value("codCtrc"), cdsCtrc.value("codFilialCtrc")))
                return QStringLiteral("CTRC não encontrado");
            TravaComoVisto(m_ctrc); // and reads it again
            if (const QString why = Impedimento(); !why.isEmpty()) return why;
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
    qrEntregas.set("COD_FILIAL", edtFilial.value());
    CarimbaCadastro(qrEntregas);
    qrEntregas.set("DATA_ENTREGA", edtDataEntrega.value());
    qrEntregas.set("FORMA_ENTREGA", "M");
    for (const char *coluna : {"CPF_MOTORISTA", "AJUDANTE", "PLACA_VEICULO"})
        qrEntregas.set(coluna, cdsCtrc.value(coluna));
    PostaComCodigoLivre(qrEntregas, "COD_ENTREGA_ENTREGUES",
                        ProximoCodigo("ENTREGAS_ENTREGUES", "COD_ENTREGA_ENTREGUES", "where COD_FILIAL = :filial",
                                      {{"filial", qrEntregas.value("COD_FILIAL")}}));
}

REGISTER_FORM(TfrmEntregasPorMotorista);
