#include "finance/bank/ImportaExtratoBancario.h"

#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "app/forms/ModeloPesquisa.h"
#include "base/paths.h"
#include "finance/Listas.h"
#include "finance/bank/Extrato.h"
#include "finance/payables/cheques/Compensacao.h"
#include "report/report.h"
#include "ui/files.h"

REGISTER_FORM(TfrmImportaExtratoBancario);

namespace {

const QString pasta = QStringLiteral("EXTRATOS/");
const QString debitoOuCredito = QStringLiteral("iif(DEB_CRED = 'D', 'Débito -', 'Crédito +') as DEB_CRED");
const QString tipo = QStringLiteral("trim(iif(DEB_CRED = 'D', 'Débito', 'Crédito')) as TIPO");

} // namespace

TfrmImportaExtratoBancario::TfrmImportaExtratoBancario()
{
    Titulo("Extrato Bancário");
    setToolTip("Ação importante para ter certeza de que todos os retornos foram recebidos");
    MontaPagina();
    montaSql(filtros);
    filtros.outro([this](Condicao &condicao) {
        condicao.umDe("HISTORICO", grdHistoricos.ticked("HISTORICO"), " - Somente os tipos de movimentação abaixo");
    });
    tipoSemResultado = Message::Kind::Information;
    FormCreate();
    ImportaPendentes();
    AtualizaHistoricos();
}

void TfrmImportaExtratoBancario::MontaPagina()
{
    qryContaBancaria.filter("COD_CONTA similar to '%[0-9]%'"); // a cash box has no statement
    edtConta.lists(Listas::ContasBancarias(qryContaBancaria), "COD_CONTA", {"DESCRICAO", "NOME_BANCO"});
    rdgTipo.choices({"Todos", "Crédito", "Débito"}).setIndex(0);
    cdsHistoricos.define({{.name = "MARCA", .size = 1, .label = " ", .flag = true},
                          {.name = "HISTORICO", .label = "Tipo de movimentação"}});
    btnFiltros
        .action("Filtro", "filtro",
                [this] {
                    AtualizaHistoricos();
                    focusNext(); // or Enter would press it for ever
                })
        .hint("Filtra tipos de movimentação");
    Conteudo.row(edtConta.label("Conta Bancária").columns(6), rdgTipo.columns(6))
        .row(edtDataInicio.label("Data da movimentação").columns(3), edtDataFim.label("Até").columns(3),
             edtValorInicio.label("Valor do documento").columns(3), edtValorFim.label("Até").columns(3))
        .row(together(grdHistoricos.shows(cdsHistoricos).ticks("MARCA").lines(8), btnFiltros))
        .row(together(edtCaminho.label("Arquivo a importar").onSearch([this] { btnLocalizarExtrato.click(); }),
                      btnLocalizarExtrato))
        .row(prgImportacao);
    prgImportacao.hide();
    btnLocalizarExtrato.hint("Localizar o extrato").action({}, "pasta", [this] {
        const QString escolhido = FileDialog::open("Extrato Bancário", pasta, "Extratos (*.txt)");
        if (!escolhido.isEmpty()) edtCaminho.setText(escolhido);
    });
    Botao(btnExcluir.action("Excluir", "excluir", [this] { btnExcluirClick(); }));
    Botao(btnExcel.action("Exportar", "planilha", [this] { btnExcelClick(); }));
    BtCancelar.setText("Fechar");
}

void TfrmImportaExtratoBancario::montaSql(Filtros &destino)
{
    destino
        .outro([this](Condicao &condicao) {
            if (edtConta.isEmpty()) return;
            condicao.junta("CONTA = :conta", {{"conta", ChaveDaConta(edtConta.text())}},
                           " - Conta: " + edtConta.text());
        })
        .opcoes(
            rdgTipo,
            {{}, {"EXTRATO_BANCARIO.DEB_CRED = 'C'", " - Créditos"}, {"EXTRATO_BANCARIO.DEB_CRED = 'D'", " - Débitos"}})
        .periodo(edtDataInicio, edtDataFim, "DATA_MOV", " - Período entre %1 e %2")
        .periodo(edtValorInicio, edtValorFim, "VALOR", " - Valor entre %1 e %2");
}

// ---- Import ---------------------------------------------------------------------------------------------------------

void TfrmImportaExtratoBancario::ImportaPendentes()
{
    const QStringList arquivos = ArquivosDaPasta(pasta, "*.txt");
    if (arquivos.isEmpty()
        || !Message::confirm("Existem extratos para serem importados. Deseja realizar a importação?"))
        return;
    qsizetype importados = 0;
    {
        LongRun andamento(*this, prgImportacao, int(arquivos.size()));
        for (const QString &arquivo : arquivos)
            if (andamento.step()) importados += ImportaExtrato(pasta + arquivo);
    }
    prgImportacao.hide();
    if (importados == arquivos.size()) Message::information("Arquivos importados com sucesso");
    else Message::warning(QStringLiteral("Arquivos importados: %1 de %2").arg(importados).arg(arquivos.size()));
}

QString TfrmImportaExtratoBancario::ContaDoExtrato(const QString &arquivo)
{
    if (!edtConta.isEmpty()) return edtConta.text();
    if (!Pesquisa(qryContaBancaria, "Conta Bancária do extrato " + arquivo)) return {};
    const QString conta = qryContaBancaria.string("COD_CONTA");
    edtConta.clear(); // the next file may be another account's
    return conta;
}

bool TfrmImportaExtratoBancario::ImportaExtrato(const QString &arquivo)
{
    QFile extrato(Paths::real(arquivo));
    const QString nome = QFileInfo(extrato).fileName();
    try {
        if (!extrato.open(QIODevice::ReadOnly)) throw std::runtime_error("Não foi possível abrir o arquivo.");
        const QList<LinhaDoExtrato> linhas = LeExtrato(extrato.readAll());
        if (linhas.isEmpty()) throw std::runtime_error("O arquivo não tem nenhuma movimentação.");
        const QString conta = ContaDoExtrato(nome);
        if (conta.isEmpty()) return false;
        GravaExtrato(linhas, conta);
    } catch (const std::exception &erro) {
        Message::error("O extrato " + nome + " não foi importado.\r\n" + QString::fromUtf8(erro.what()));
        return false;
    }
    const bool doUsuario = QFileInfo(extrato).dir() != QDir(Paths::real(pasta)); // perhaps his only copy
    if (!doUsuario && !extrato.remove())
        Message::warning(QStringLiteral("O extrato %1 foi importado, mas não pôde ser apagado.").arg(nome));
    return true;
}

void TfrmImportaExtratoBancario::BtGravarClick()
{
    const QString arquivo = edtCaminho.text().trimmed();
    if (arquivo.isEmpty()) return TfrmModeloRelatorio::BtGravarClick();
    edtCaminho.clear();
    if (!ImportaExtrato(arquivo)) return;
    AtualizaHistoricos();
    Message::information("Arquivo importado com sucesso");
}

// ---- What is stored -------------------------------------------------------------------------------------------------

void TfrmImportaExtratoBancario::AtualizaHistoricos()
{
    Filtros periodo;
    if (!edtDataInicio.isEmpty()) montaSql(periodo);
    const Sql condicao = periodo.monta().sql;
    qrHistoricoUnico.select("select distinct HISTORICO from EXTRATO_BANCARIO order by HISTORICO")
        .filter(condicao.text, condicao.values)
        .reopen();
    cdsHistoricos.clear();
    for (bool mais = qrHistoricoUnico.first(); mais; mais = qrHistoricoUnico.next())
        cdsHistoricos.append({{"HISTORICO", qrHistoricoUnico.string("HISTORICO")}, {"MARCA", "F"}});
    cdsHistoricos.first();
}

Listagem TfrmImportaExtratoBancario::Escolhida()
{
    return {.titulo = "Extrato Bancário",
            .modelo = "finance/bank/extrato",
            .sql = "select CONTA, DATA_MOV, NR_DOC, HISTORICO, VALOR, " + debitoOuCredito + " from EXTRATO_BANCARIO",
            .ordem = "DATA_MOV, CONTA, NR_DOC",
            .completa = [this](Report &extrato) {
                const auto totais = [this](Query &consulta, const QString &colunas, const QString &por) -> Query & {
                    return Abre(consulta, QStringLiteral("select %1, sum(VALOR) as TOTAL from EXTRATO_BANCARIO "
                                                         "group by %2 order by %2")
                                              .arg(colunas, por));
                };
                extrato.data("PorHistorico", totais(qrPorHistorico, "HISTORICO", "HISTORICO"))
                    .data("PorTipo", totais(qrPorTipo, tipo, "DEB_CRED"))
                    .data("PorData", totais(qrPorData, "DATA_MOV, " + tipo, "DATA_MOV, DEB_CRED"));
            }};
}

void TfrmImportaExtratoBancario::btnExcelClick()
{
    if (!Confere()) return;
    ExportaCSV(Abre(qrRelat, "select CONTA, DATA_MOV, NR_DOC, HISTORICO, iif(DEB_CRED = 'D', VALOR, 0) as DEBITO, "
                             "iif(DEB_CRED = 'C', VALOR, 0) as CREDITO, "
                                 + debitoOuCredito + " from EXTRATO_BANCARIO order by DATA_MOV, CONTA, NR_DOC"));
}

void TfrmImportaExtratoBancario::btnExcluirClick()
{
    const std::pair<Control &, const char *> exigidos[] = {{edtDataInicio, "Informe a data inicial do período"},
                                                           {edtDataFim, "Informe a data final do período"},
                                                           {edtConta, "Informe a conta que deseja excluir"}};
    for (const auto &[campo, recusa] : exigidos)
        if (campo.isEmpty()) return void(campo.refuse(recusa));
    if (!Confere()) return;
    if (Abre(qrRelat, "select count(*) as QUANTOS from EXTRATO_BANCARIO").integer("QUANTOS") == 0)
        return Message::information("Não existem extratos para serem excluídos com os parâmetros determinados.");
    if (!Message::confirm("Deseja excluir a movimentação do extrato bancário do período indicado?",
                          Message::Answer::No))
        return;
    const Sql condicao = filtros.monta().sql;
    Dados->script.execute("delete from EXTRATO_BANCARIO where " + condicao.text, condicao.values);
    AtualizaHistoricos();
    Message::information("Concluído");
}
