#include "fiscal/arquivos/TelaDeArquivo.h"

#include "base/paths.h"
#include "base/rotinas.h"
#include "fiscal/arquivos/Leiaute.h"

#include <QScopeGuard>

namespace {

struct Interrompida
{
};

} // namespace

void TfrmArquivo::FormCreate()
{
    Conteudo.row(barraProgresso).row(lblInf).row(memoError.lines(7).label("Pendências").readOnly());
    memoError.setMinimumWidth(100 * memoError.fontMetrics().averageCharWidth());
    barraProgresso.setValue(0);
    TfrmTelaComum::FormCreate();
}

void TfrmArquivo::Gera(const QString &falha, const std::function<void(Geracao &)> &trabalho)
{
    memoError.clear();
    lblInf.setText("Preparando arquivos...");
    Geracao geracao;
    try {
        const auto fim = qScopeGuard([this] { barraProgresso.setValue(0); });
        LongRun corrida(*this, barraProgresso, 1, &BtCancelar);
        geracao.etapa = [this](const QString &titulo, int linhas) {
            lblInf.setText(titulo);
            barraProgresso.setMaximum(std::max(linhas, 1));
            barraProgresso.setValue(0);
        };
        geracao.passo = [&corrida] {
            if (!corrida.step()) throw Interrompida();
        };
        trabalho(geracao);
    } catch (const Interrompida &) {
        return lblInf.setText("Geração interrompida: nada foi gravado");
    } catch (const std::runtime_error &erro) {
        lblInf.setText("Erro na geração");
        const bool naoCriado = dynamic_cast<const ArquivoFixo::NaoCriado *>(&erro);
        return Message::error((naoCriado ? "Não foi possível criar o arquivo" : falha) + "\r\n\r\n"
                              + QString::fromUtf8(erro.what()));
    }

    const bool pendente = !geracao.pendencias.isEmpty();
    lblInf.setText(pendente ? "Gerado com pendências" : "Gerado com sucesso");
    memoError.setText(geracao.pendencias.join(u'\n'));
    const QString veja = "Antes de entregar o arquivo, veja as pendências listadas na janela.";
    if (pendente) Message::warning(JuntaTextos({sucesso, veja}, "\r\n"));
    else if (!sucesso.isEmpty()) Message::information(sucesso);
}

TfrmArquivoDoMes::TfrmArquivoDoMes(const QString &titulo)
{
    Titulo(titulo);
    const QDate mes = Periodo::MesAnterior().inicio;
    QList<Choice> anos;
    for (int ano = mes.year() - 5; ano <= mes.year() + 5; ++ano) anos << QString::number(ano);
    cbxMesReferencia
        .choices({"JANEIRO", "FEVEREIRO", "MARÇO", "ABRIL", "MAIO", "JUNHO", "JULHO", "AGOSTO", "SETEMBRO", "OUTUBRO",
                  "NOVEMBRO", "DEZEMBRO"})
        .setCurrentIndex(mes.month() - 1);
    cbxAnoReferencia.choices(anos).setCurrentIndex(5);
    Conteudo
        .row(cbxMesReferencia.label("Mês de referência").required("Informe o mês"),
             cbxAnoReferencia.label("Ano").required("Informe o ano"))
        .row(cbxRetificadora.says("É retificadora?"));
    for (ComboBox *outroMes : {&cbxMesReferencia, &cbxAnoReferencia})
        outroMes->onChange([this] { cbxRetificadora.setChecked(false); });
}

Periodo TfrmArquivoDoMes::Mes() const
{
    return Periodo::Mes(cbxAnoReferencia.text().toInt(), cbxMesReferencia.currentIndex() + 1);
}

QString TfrmArquivoDoMes::PedeArquivo(const QString &inicioDoNome)
{
    const QString nome =
        QStringLiteral("%1_%2_%3.TXT").arg(inicioDoNome, cbxMesReferencia.text(), cbxAnoReferencia.text());
    return FileDialog::save(lblTitulo.text(), Paths::fileName(nome), "Arquivos de texto (*.txt)");
}
