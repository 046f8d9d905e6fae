// Declares the bills of some manifests to the cargo insurer, in one file.
#include "app/Anulado.h"
#include "app/FormRegistry.h"
#include "app/forms/TelaComum.h"
#include "base/ansi.h"
#include "base/paths.h"
#include "data/memorytable.h"
#include "operations/ModeloCarga.h"
#include "operations/manifests/Layout_Averbacao.h"
#include "ui/longrun.h"

class TfrmAverbacao : public TfrmTelaComum
{
public:
    TfrmAverbacao();
    void BitBtn5Click();
    void BitBtn6Click();
    void BtGravarClick() override;

    QUERIES(qrManifesto, qrCTRC)
    MemoryTable cdsManifesto;
    CONTROLS(Edit, edtCodManifesto)
    CONTROLS(Button, BitBtn5, BitBtn6)
    CONTROLS(Grid, grdManifesto)
    CONTROLS(Label, lblInf)
    CONTROLS(ProgressBar, BarraProgresso)

private:
    QString Le(qint64 manifesto); // with its bills; why it can't be declared, or nothing
    QString Linhas();
};

TfrmAverbacao::TfrmAverbacao()
{
    using enum Column::Type;
    Titulo("Averbação");
    // Of an electronic manifest and a paper one with the same number, the electronic one.
    qrManifesto.select("SELECT M.*, D.NOME, R.DESCRICAO, UO.DESCRICAO AS UF_ORIGEM, UD.DESCRICAO AS UF_DESTINO "
                       "FROM MANIFESTO M JOIN MOTORISTA D ON D.CPF = M.CPF_MOTORISTA "
                       "JOIN ROTA R ON R.COD_ROTA = M.COD_ROTA "
                       "LEFT JOIN DESTINO O ON O.COD_DESTINO = R.COD_ORIGEM LEFT JOIN UF UO ON UO.COD_UF = O.COD_UF "
                       "LEFT JOIN DESTINO E ON E.COD_DESTINO = R.COD_DESTINO LEFT JOIN UF UD ON UD.COD_UF = E.COD_UF "
                       "WHERE M.COD_MANIFESTO = :manifesto AND M.COD_FILIAL_CADASTRO = :filial ORDER BY M.MODELO DESC");
    qrCTRC.select("SELECT CTRC.CODIGO, CTRC.SERIE_CTRC, " + Carga::SomaDasNotas("VALOR")
                  + " AS ValorCTRC FROM CTRC WHERE " + Carga::noManifesto + " AND NOT " + EstaCancelado("CTRC")
                  + " AND CTRC.CTRC_NAO_SEGURADO IS DISTINCT FROM 'T' ORDER BY CTRC.CODIGO + 0");
    cdsManifesto.define({{.name = "COD_MANIFESTO", .type = Integer, .label = "Manifesto"},
                         {.name = "DATA_VIAGEM", .type = Date, .label = "Viagem"},
                         {.name = "HORA_VIAGEM", .type = Time, .label = "Hora"},
                         {.name = "Motorista", .size = 20, .label = "Motorista"},
                         {.name = "QTD_CTRC", .type = Integer, .label = "Qtd CTRC"},
                         {.name = "Rota", .size = 20, .label = "Rota"},
                         {.name = "VALOR_TOTAL", .type = Money, .label = "Valor", .displayFormat = "#,0.00"}});
    BitBtn5.action("Incluir", "adicionar", [this] { BitBtn5Click(); });
    BitBtn6.action("Retirar", "remover", [this] { BitBtn6Click(); });
    Conteudo.row(together(edtCodManifesto.label("Nº Manifesto").columns(6), BitBtn5, BitBtn6))
        .row(grdManifesto.shows(cdsManifesto).lines(8))
        .row(lblInf)
        .row(BarraProgresso);
    FormCreate();
    resize(860, sizeHint().height());
}

QString TfrmAverbacao::Le(qint64 manifesto)
{
    QVariantMap key{{"manifesto", manifesto}, {"filial", Dados->qrFilial.value("COD_FILIAL")}};
    if (!Carga::Abre(qrManifesto, key).first()) return "Manifesto não encontrado";
    if (!qrManifesto.string("PROTOCOLO_CANCELAMENTO").isEmpty())
        return "Este manifesto foi cancelado em " + qrManifesto.text("DATA_CANCELAMENTO");
    key.insert("modelo", qrManifesto.value("MODELO"));
    Carga::Abre(qrCTRC, key);
    return {};
}

void TfrmAverbacao::BitBtn5Click()
{
    if (edtCodManifesto.isEmpty()) return;
    const std::optional<qint64> number = Carga::Numero(edtCodManifesto);
    if (!number) return void(edtCodManifesto.refuse("Número do manifesto inválido"));
    if (const QString recusa = Le(*number); !recusa.isEmpty()) return void(edtCodManifesto.refuse(recusa));
    Money goods;
    for (bool more = qrCTRC.first(); more; more = qrCTRC.next()) goods += qrCTRC.money("ValorCTRC");
    cdsManifesto.append({{"COD_MANIFESTO", *number},
                         {"DATA_VIAGEM", qrManifesto.value("DATA_VIAGEM")},
                         {"HORA_VIAGEM", qrManifesto.value("HORA_VIAGEM")},
                         {"Motorista", qrManifesto.value("NOME")},
                         {"QTD_CTRC", qrCTRC.countRows()},
                         {"Rota", qrManifesto.value("DESCRICAO")},
                         {"VALOR_TOTAL", QVariant::fromValue(goods)}});
    edtCodManifesto.clear(); // one that stays there counts as not added yet, and "Ok" would write nothing
    edtCodManifesto.focus();
}

void TfrmAverbacao::BitBtn6Click()
{
    if (cdsManifesto.hasRow()
        && Message::confirm("Deseja realmente excluir o registro selecionado?\r\n\r\nManifesto "
                                + cdsManifesto.string("COD_MANIFESTO"),
                            Message::Answer::No))
        cdsManifesto.remove();
}

QString TfrmAverbacao::Linhas()
{
    QString lines;
    CtrcAverbado bill{.viagem = qrManifesto.date("DATA_VIAGEM"),
                      .ufOrigem = qrManifesto.string("UF_ORIGEM"),
                      .ufDestino = qrManifesto.string("UF_DESTINO"),
                      .placa = qrManifesto.string("PLACA_VEICULO1"),
                      .cpfMotorista = qrManifesto.string("CPF_MOTORISTA")};
    for (bool more = qrCTRC.first(); more; more = qrCTRC.next()) {
        bill.numero = qrCTRC.integer("CODIGO");
        bill.serie = qrCTRC.string("SERIE_CTRC");
        bill.valor = qrCTRC.isNull("ValorCTRC") ? std::nullopt : std::optional(qrCTRC.money("ValorCTRC"));
        lines += LinhaAverbacao(bill) + "\r\n";
    }
    return lines;
}

void TfrmAverbacao::BtGravarClick()
{
    lblInf.clear();
    if (cdsManifesto.isEmpty()) return void(edtCodManifesto.refuse("Nenhum manifesto foi incluído"));
    QString lines;
    LongRun run(*this, BarraProgresso, cdsManifesto.countRows());
    for (int row = 0; row < cdsManifesto.countRows() && run.step(); ++row) { // he may choose another one meanwhile
        const QString number = cdsManifesto.valueAt(row, "COD_MANIFESTO").toString();
        if (const QString recusa = Le(number.toLongLong()); !recusa.isEmpty()) // it may have been in the list for long
            return Message::warning("Manifesto " + number + "\r\n\r\n" + recusa);
        if (qrManifesto.isNull("DATA_VIAGEM"))
            return Message::warning("O manifesto " + number + " não tem data de viagem");
        lines += Linhas();
    }
    const QString file = Paths::real("c:\\averbacao.txt");
    Paths::writeWhole(file, Ansi::encode(lines));
    lblInf.setText("Gravado em " + file);
}

REGISTER_FORM(TfrmAverbacao);
