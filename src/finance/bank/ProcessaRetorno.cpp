#include "finance/bank/ProcessaRetorno.h"

#include "app/FormRegistry.h"
#include "app/RotinasSistema.h"
#include "base/clock.h"
#include "base/paths.h"
#include "report/report.h"
#include "ui/errors.h"
#include "ui/files.h"

#include <QDir>

using namespace Duplicatas;
using Retorno::Resultado;

REGISTER_FORM(TfrmProcessaRetorno);

namespace {

// Both lists have the same, so that either can be printed again from its file.
std::vector<Column> colunasDaLista()
{
    std::vector<Column> colunas;
    const auto junta = [&colunas](Column::Type tipo, const QStringList &nomes) {
        for (const QString &nome : nomes) colunas.push_back({nome, tipo});
    };
    junta(Column::Type::Text,
          {"Comentario", "Nosso_numero", "Seu_numero", "Cpf_Cnpj", "Nome_Cliente", "arquivo", "evento"});
    junta(Column::Type::Integer, {"NumDuplicata", "FilDuplicata"});
    junta(Column::Type::Date, {"DataVenc", "Data_Pgto", "Data_Credito", "Data_Ocorr"});
    junta(Column::Type::Money, {"Valor", "Valor_pago", "Multa", "Juros", "Tarifa", "Desconto"});
    return colunas;
}

// The bank refused the title, or has money for it that settled nothing here, such as what was paid at the notary's.
bool pedeAtencao(const Resultado &resultado)
{
    return resultado.tipo == Resultado::Tipo::Movimentacao
           && (resultado.linha.codigo == u"03" || resultado.linha.pago > 0);
}

QVariantMap linhaDaLista(const Resultado &resultado, const QString &arquivo)
{
    const Retorno::Linha &linha = resultado.linha;
    const auto data = [](QDate dia) { return dia.isValid() ? QVariant(dia) : QVariant(); };
    const auto valor = [](Money quanto) { return QVariant::fromValue(quanto); };
    const bool comMotivos = pedeAtencao(resultado) && !linha.motivos.isEmpty();
    QVariantMap valores{{"Comentario", resultado.comentario + (comMotivos ? ": " + linha.motivos : QString())},
                        {"Nosso_numero", linha.nossoNumero},
                        {"Seu_numero", linha.seuNumero},
                        {"Cpf_Cnpj", resultado.cnpj},
                        {"Nome_Cliente", resultado.cliente},
                        {"arquivo", arquivo},
                        {"evento", linha.evento},
                        {"Data_Ocorr", data(linha.ocorrencia)}};
    if (resultado.duplicata)
        valores.insert({{"NumDuplicata", resultado.duplicata->numero}, {"FilDuplicata", resultado.duplicata->filial}});
    const bool soMovimento = resultado.tipo == Resultado::Tipo::Movimentacao && !pedeAtencao(resultado);
    if (linha.codigo.isEmpty() || soMovimento) return valores;
    valores.insert({{"DataVenc", data(linha.vencimento)},
                    {"Data_Pgto", data(linha.ocorrencia)},
                    {"Data_Credito", data(linha.credito)},
                    {"Valor", valor(resultado.tipo == Resultado::Tipo::Baixa ? resultado.aPagar : linha.valor)},
                    {"Valor_pago", valor(linha.pago)},
                    {"Multa", valor(0)},
                    {"Juros", valor(linha.juros)},
                    {"Tarifa", valor(linha.tarifa)},
                    {"Desconto", valor(linha.desconto)}});
    return valores;
}

QDir pastaDe(const DataRow &convenio) { return Paths::real(convenio["LOCAL_ARQ_RETORNO"].toString().trimmed()); }

const QString ordemDoResumo = QStringLiteral("Comentario, Data_Pgto, Nome_Cliente");

QString arquivoDaLista(const QString &nome)
{
    return Retorno::NomeLivre(PastaRetornos + nome + Clock::now().toString(u"dd-MM-yyyy  HH-mm-ss"), ".xml");
}

void imprime(MemoryTable &lista, const QString &ordem, const QString &titulo)
{
    lista.sortBy(ordem);
    Report relatorio("finance/bank/retorno");
    VisualizarRelatorio(relatorio.data(lista), true, titulo, {});
}

} // namespace

TfrmProcessaRetorno::TfrmProcessaRetorno()
{
    Titulo("Processamento de Retornos");
    lblInf.setMinimumWidth(480);
    lblInf.setWordWrap(true);
    Conteudo.row(BarraProgressoArquivos.label("Arquivos")).row(BarraProgresso.label("Títulos")).row(lblInf);
    Botao(btnImprimir.action("Reimprimir", "imprimir", [this] { btnImprimirClick(); })
              .hint("Selecionar arquivo de resumo de processamento"));
    Botao(btnParar.action("Parar", "parar", [] {}));
    btnParar.hide();
    BtGravar.setText("Iniciar");
    BtCancelar.setText("Sair");
    FormCreate();
}

void TfrmProcessaRetorno::BtGravarClick()
{
    m_feito = {};
    m_naoLidos.clear();
    const QList<DataRow> convenios =
        Dados->IB_Frelvano.rows("select * from CONVENIO_COBRANCA where trim(LOCAL_ARQ_RETORNO) <> '' "
                                "and PADRAO_ARQUIVO_RETORNO in (:proprio, :brasil) order by COD_CONVENIO",
                                {{"proprio", Retorno::padraoProprio}, {"brasil", Retorno::padraoBancoDoBrasil}});
    if (convenios.isEmpty())
        return Message::warning("Nenhum convênio tem a pasta dos arquivos de retorno e o padrão deles.\r\n"
                                "Informe-os em Cadastro, Faturamento, Convênios.");
    for (const DataRow &convenio : convenios)
        if (!m_feito.parado) LeArquivoRetorno(convenio);
    if (!m_naoLidos.isEmpty()) {
        ComecaListas();
        for (const auto &[arquivo, porque] : std::as_const(m_naoLidos).asKeyValueRange()) {
            const QString nome = QFileInfo(arquivo).fileName();
            Anota({.comentario = "Arquivo " + nome + " não processado: " + porque}, nome);
        }
        MostraListas();
    }

    const QString resumo = QStringLiteral("%1 arquivo(s) processado(s), %2 duplicata(s) liquidada(s)")
                               .arg(m_feito.arquivos)
                               .arg(m_feito.baixas);
    lblInf.setText((m_feito.parado ? "Interrompido: " : "Concluído: ") + resumo);
    if (m_feito.parado) Message::warning("O processamento foi interrompido.\r\n" + resumo);
    else if (!m_feito.erros && !m_feito.arquivos)
        Message::information("As pastas dos convênios não têm arquivo de retorno novo.");
    else if (!m_feito.erros) Message::information("Finalizado com sucesso");
    else Message::warning(QStringLiteral("Finalizado com %1 ocorrência(s).\r\n").arg(m_feito.erros) + resumo);
}

void TfrmProcessaRetorno::ComecaListas()
{
    for (MemoryTable *lista : {&cdsResumoRetorno, &cdsErros}) {
        lista->define(colunasDaLista());
        lista->sortBy({});
    }
    m_arquivoDoResumo = arquivoDaLista("Resumo do Processamento ");
    m_arquivoDosErros = arquivoDaLista("Erro retorno ");
}

void TfrmProcessaRetorno::LeArquivoRetorno(const DataRow &convenio)
{
    ComecaListas();
    const QDir pasta = pastaDe(convenio);
    if (!pasta.exists() && convenio["STATUS"].toString() == u"T")
        Anota({.comentario = "Pasta de retornos não encontrada: " + pasta.path()});
    const QStringList arquivos = ArquivosDaPasta(pasta.path(), "*.ret");
    BarraProgressoArquivos.setRange(0, std::max(1, int(arquivos.size())));
    for (int i = 0; i < arquivos.size() && !m_feito.parado; ++i) {
        BarraProgressoArquivos.setValue(i);
        const QString arquivo = pasta.filePath(arquivos[i]);
        try {
            LeArquivo(convenio, arquivo);
        } catch (const std::runtime_error &erro) {
            if (!m_naoLidos.contains(arquivo)) m_naoLidos[arquivo] = QString::fromUtf8(erro.what()).simplified();
        }
    }
    BarraProgresso.reset();
    BarraProgressoArquivos.reset();
    MostraListas();
}

void TfrmProcessaRetorno::LeArquivo(const DataRow &convenio, const QString &arquivo)
{
    const QString nome = QFileInfo(arquivo).fileName();
    const QList<Retorno::Linha> linhas = Retorno::Le(convenio, arquivo);
    m_naoLidos.remove(arquivo);
    if (!QFileInfo(pastaDe(convenio).path()).isWritable())
        throw Duplicatas::Recusa("Sem permissão para renomear os arquivos da pasta");

    LongRun corrida(*this, BarraProgresso, int(linhas.size()), &btnParar);
    lblInf.setText(nome);
    const auto resultados = Retorno::Processa(convenio, arquivo, linhas, [&corrida] { return corrida.step(); });
    m_feito.parado = !resultados;
    if (m_feito.parado) return;
    ++m_feito.arquivos;
    for (const Resultado &resultado : *resultados) Anota(resultado, nome);
    GuardaListas(); // now: once the file has its new name, only they know of a payment that found no invoice
    if (!Retorno::MarcaProcessado(arquivo))
        Anota({.comentario = "Arquivo " + nome + " processado, mas não foi possível renomeá-lo"}, nome);
}

void TfrmProcessaRetorno::Anota(const Resultado &resultado, const QString &arquivo)
{
    const bool erro = resultado.tipo == Resultado::Tipo::Erro || pedeAtencao(resultado);
    (erro ? cdsErros : cdsResumoRetorno).append(linhaDaLista(resultado, arquivo));
    m_guardadas = false;
    m_feito.erros += erro;
    m_feito.baixas += resultado.tipo == Resultado::Tipo::Baixa;
}

// A list that can't be kept is printed all the same.
void TfrmProcessaRetorno::GuardaListas()
{
    if (std::exchange(m_guardadas, true)) return;
    Errors::guard(this, [this] {
        if (!cdsErros.isEmpty()) Paths::writeWhole(m_arquivoDosErros, cdsErros.toXml());
        if (!cdsResumoRetorno.isEmpty()) Paths::writeWhole(m_arquivoDoResumo, cdsResumoRetorno.toXml());
    });
}

void TfrmProcessaRetorno::MostraListas()
{
    GuardaListas();
    if (!cdsResumoRetorno.isEmpty()) imprime(cdsResumoRetorno, ordemDoResumo, "Resumo do Processamento de Retorno");
    if (cdsErros.isEmpty()) return;
    Message::warning("Verifique as ocorrências encontradas\r\nneste processamento.\r\n\r\nVeja o relatório a seguir.");
    imprime(cdsErros, "Comentario, Nome_Cliente, Data_Pgto", "Ocorrências no Processamento de Retorno");
}

void TfrmProcessaRetorno::btnImprimirClick()
{
    QFile arquivo(FileDialog::open("Selecionar arquivo de resumo de processamento", PastaRetornos, "Resumos (*.xml)"));
    if (arquivo.fileName().isEmpty()) return;
    if (!arquivo.open(QIODevice::ReadOnly)) return Message::error(arquivo.fileName() + "\r\n" + arquivo.errorString());
    MemoryTable lista;
    lista.define(colunasDaLista());
    lista.fromXml(arquivo.readAll());
    imprime(lista, ordemDoResumo, "Reimpressão do Resumo do Processamento de Retorno");
}
