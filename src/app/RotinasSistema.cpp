#include "app/RotinasSistema.h"

#include "app/DataModulo.h"
#include "app/FaixaDeCodigos.h"
#include "app/ImpressoraTexto.h"
#include "app/forms/ModeloPesquisa.h"
#include "base/message.h"
#include "base/municipalities.h"
#include "base/paths.h"
#include "base/settings.h"
#include "base/wholefile.h"
#include "base/zip.h"
#include "data/catalog.h"
#include "data/memorytable.h"
#include "ui/files.h"

#include <QApplication>
#include <QDesktopServices>
#include <QDir>
#include <QProcess>
#include <QRegularExpression>
#include <QSysInfo>
#include <QUrl>

#include <stdexcept>

QString PastaTemporaria, PastaRetornos;

namespace {

QStringList words(const QString &text)
{
    static const QRegularExpression blanks(QStringLiteral("\\s+"));
    return text.split(blanks, Qt::SkipEmptyParts);
}

[[noreturn]] void fail(const QString &path, const QFileDevice &file)
{
    throw std::runtime_error(QStringLiteral("%1: %2").arg(path, file.errorString()).toStdString());
}

// By what it holds: on a Windows share every file may be run.
bool isProgram(const QFileInfo &file)
{
    QFile content(file.filePath());
    if (!file.isFile() || !file.isExecutable() || !content.open(QIODevice::ReadOnly)) return false;
    const QByteArray start = content.read(4);
    return start
               == "\x7f"
                  "ELF"
           || start.startsWith("#!");
}

} // namespace

// ---- Database -----------------------------------------------------------------------------------------------------

qint64 ProximoCodigo(const QString &tabela, const QString &coluna, const QString &condicao, const QVariantMap &valores)
{
    const QStringList key = Catalog::primaryKey(Dados->IB_Frelvano, tabela);
    const auto isBranch = [](const QString &part) { return part.startsWith("COD_FILIAL"); };
    const bool byBranch = key.contains(coluna.toUpper()) // two branches may have the same number
                          && std::ranges::any_of(key, isBranch);
    if (condicao.isEmpty() && !byBranch)
        if (const std::optional<FaixaDeCodigos> range = FaixaDeCodigos::De(tabela)) return range->proximo(coluna);
    QString sql = QStringLiteral("select max(%1) from %2 %3").arg(coluna, tabela, condicao);
    if (!byBranch || coluna == u"COD_FILIAL") return Dados->IB_Frelvano.value(sql, valores).toLongLong() + 1;
    const QVariant branch = valores.value("filial", Dados->qrFilial.value("COD_FILIAL"));
    const FaixaDeCodigos range = FaixaDeCodigos::EmNomeDe(branch.toLongLong());
    sql += QStringLiteral(" %1 %2 > %3 and %2 <= %4")
               .arg(condicao.isEmpty() ? "where" : "and", coluna)
               .arg(range.antes)
               .arg(range.ultimo);
    return std::max(Dados->IB_Frelvano.value(sql, valores).toLongLong(), range.antes) + 1;
}

qint64 ComCodigoLivre(qint64 codigo, const std::function<void(qint64)> &grava)
{
    for (int attempts = 500;; ++codigo) {
        try {
            grava(codigo);
            return codigo;
        } catch (const DatabaseError &error) {
            if (!(error.isDuplicateKey() || error.isLocked()) || --attempts == 0) throw;
        }
    }
}

void PostaComCodigoLivre(DataSet &linha, const QString &coluna, qint64 codigo)
try {
    ComCodigoLivre(codigo, [&](qint64 livre) {
        linha.set(coluna, livre);
        linha.post();
    });
} catch (const DatabaseError &) {
    linha.cancel();
    throw;
}

qint64 ValorGenerator(const QString &nome)
{
    return Dados->IB_Frelvano.value(QStringLiteral("select gen_id(%1 ,1) as valor from rdb$database").arg(nome))
               .toLongLong()
           + 1;
}

QString PegaChavePrimaria(const QString &tabela)
{
    QStringList key = Catalog::primaryKey(Dados->IB_Frelvano, tabela.toUpper());
    if (tabela.compare(u"FILIAL", Qt::CaseInsensitive) == 0) key.removeAll(QStringLiteral("COD_FILIAL"));
    return key.value(0);
}

QString PegaNomeTabela(const QString &from)
{
    QString name = words(from.mid(4)).value(0).toUpper();
    if (name.endsWith(u',')) name.chop(1);
    return name;
}

bool ExisteCampo(const QString &coluna, const QString &tabela)
{
    return Catalog::hasColumn(Dados->IB_Frelvano, tabela, coluna);
}

void PegaTabelaDoComando(const QString &sql, QString &verbo, QString &tabela)
{
    static const QRegularExpression firstThree(QStringLiteral("^\\s*(?:\\S+\\s*){0,3}"));
    QStringList text = firstThree.match(sql).captured().toUpper().simplified().split(u' ');
    verbo = text.value(0);
    tabela.clear();
    if (verbo != u"UPDATE" && verbo != u"DELETE" && verbo != u"INSERT") return;
    text.removeFirst();
    if (text.value(0) == (verbo == u"INSERT" ? u"INTO" : u"FROM")) text.removeFirst();
    tabela = text.value(0).section(u'(', 0, 0);
}

void AbreTabela(DataSet &tabela)
{
    if (!tabela.isActive()) tabela.open();
    tabela.moveBeforeFirst();
}

// Windows call it when they close. Without the server the rows stay as they are.
void RelerTabela(DataSet &tabela, const QString &chave)
{
    try {
        // Asks before it closes the list, which would be gone.
        if (auto *query = qobject_cast<Query *>(&tabela)) query->connection().value("select 1 from RDB$DATABASE");
        const QVariant current = tabela.isActive() ? tabela.value(chave) : QVariant();
        // Who works, and as which branch. When a colleague has taken that row away, the next one is somebody else's.
        for (const Query *inUse : {&Dados->qrUsuario, &Dados->qrFilial}) {
            if (inUse != &tabela || current.isNull()) continue;
            Query now(inUse->connection());
            now.describeLike(*inUse);
            now.open();
            if (!now.locate(chave, current)) return;
        }
        tabela.reopen();
        if (!current.isNull()) tabela.locate(chave, current);
    } catch (const DatabaseError &error) {
        qWarning("reading a list again: %s", error.what());
    }
}

void CopiaParaClientDataSet(MemoryTable &destino, Query &origem, bool linhaZerada)
{
    destino.close();
    destino.clear();
    if (!origem.isActive()) origem.open();
    destino.copyStructure(origem);
    destino.open();
    if (!origem.isEmpty()) {
        destino.copyRows(origem);
    } else if (linhaZerada) {
        QVariantMap zeros;
        for (const Column &column : destino.columns())
            if (column.type == Column::Type::Integer || column.type == Column::Type::Money
                || column.type == Column::Type::Number)
                zeros.insert(column.name, 0);
        destino.append(zeros);
    }
}

// In quotes only when it would otherwise end its column or its line: spreadsheet programs may take a comma or a tab for
// the end of one, too, and the cents of an amount for the next.
static QString campoCSV(QString text)
{
    static const QRegularExpression breaks(QStringLiteral("[;,\t\r\n]|^\""));
    return text.contains(breaks) ? u'"' + text.replace(u'"', QStringLiteral("\"\"")) + u'"' : text;
}

void GravaCSV(Query &consulta, const QString &arquivo)
{
    if (!consulta.isActive()) consulta.open();
    WholeFile file(arquivo);
    if (!file.open(QIODevice::WriteOnly)) fail(arquivo, file);
    const auto write = [&](const QStringList &fields) { file.write((fields.join(u';') + ";\r\n").toUtf8()); };
    QStringList fields;
    for (const Column &column : consulta.columns()) fields << column.name.toUpper();
    file.write(marcaUtf8);
    write(fields);

    int rows = 0;
    for (bool more = consulta.first(); more; more = consulta.next()) {
        for (int column = 0; column < fields.size(); ++column)
            fields[column] = campoCSV(consulta.displayText(consulta.row(), column));
        write(fields);
        if (++rows % 100 == 0) QApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    }
    if (!file.commit()) fail(arquivo, file);
}

void ExportaCSV(Query &consulta)
{
    const QString chosen = FileDialog::save({}, {}, QStringLiteral("Arquivos CSV (*.csv)"));
    if (!chosen.isEmpty()) GravaCSV(consulta, chosen);
}

// ---- Files and programs -------------------------------------------------------------------------------------------

QString ArquivoTemporario(const QString &nome)
{
    QDir().mkpath(PastaTemporaria);
    return PastaTemporaria + nome;
}

QString PastaSistema() { return Paths::programFolder(); }
bool ArquivoExiste(const QString &arquivo) { return QFileInfo(Paths::real(arquivo)).isFile(); }

QString TiraExtensao(const QString &arquivo)
{
    const qsizetype dot = arquivo.lastIndexOf(u'.');
    return dot > qMax(arquivo.lastIndexOf(u'/'), arquivo.lastIndexOf(u'\\')) ? arquivo.left(dot) : arquivo;
}

QStringList ArquivosDaPasta(const QString &pasta, const QString &mascara)
{
    const QString mask = mascara == u"*.*" ? QStringLiteral("*") : mascara; // names without a point count too
    return QDir(Paths::real(pasta))
        .entryList({mask}, QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot);
}

int ContaLinhas(const QString &arquivo)
{
    QFile file(Paths::real(arquivo));
    if (!file.open(QIODevice::ReadOnly)) fail(arquivo, file);
    int lines = 0;
    bool open = false; // the last line need not end
    for (QByteArray part = file.read(1 << 16); !part.isEmpty(); part = file.read(1 << 16)) {
        lines += int(part.count('\n'));
        open = !part.endsWith('\n');
    }
    return lines + open;
}

bool LimpaPasta(const QString &pasta)
{
    const QFileInfo folder(QDir::cleanPath(Paths::real(pasta)));
    if (pasta.trimmed().isEmpty() || !folder.isDir()) return false;
    return folder.isSymLink() ? QFile::remove(folder.filePath()) : QDir(folder.filePath()).removeRecursively();
}

bool CompactaArquivo(const QString &arquivo, const QString &zip)
{
    Zip archive(Paths::real(zip));
    if (ArquivoExiste(arquivo)) archive.addFile(Paths::real(arquivo));
    archive.finish();
    return true;
}

void AbrirArquivo(const QString &arquivo, const QString &parametros)
{
    static const QRegularExpression address(QStringLiteral("^(https?|mailto):"),
                                            QRegularExpression::CaseInsensitiveOption);
    const bool isAddress = address.match(arquivo).hasMatch();
    const QFileInfo file(isAddress ? QString() : Paths::real(arquivo));
    const bool opened =
        isProgram(file) ? QProcess::startDetached(file.filePath(), QProcess::splitCommand(parametros), file.path())
                        : QDesktopServices::openUrl(isAddress ? QUrl(arquivo) : QUrl::fromLocalFile(file.filePath()));
    if (!opened)
        Message::warning("Este computador não tem um programa que abra\n" + (isAddress ? arquivo : file.filePath()));
}

// ---- System -------------------------------------------------------------------------------------------------------

QString NomeSistema() { return QStringLiteral("FRELVANO"); }
QString SiteSistema() { return Settings::text(QStringLiteral("site.endereco")); }
QString VersaoExecutavel() { return QStringLiteral(VERSAO); }
QString NomeComputador() { return QSysInfo::machineHostName().section(u'.', 0, 0).left(15); }
QString PegaServidorLogon() { return Settings::text(QStringLiteral("servidor.logon")); }

// ---- Printers -----------------------------------------------------------------------------------------------------

QString CaminhoImpressora(const QString &caminho)
{
    if (caminho.isEmpty()) {
        Message::warning(QStringLiteral("Impressora não instalada"));
        return {};
    }
    if (caminho.startsWith(u'/')) return caminho; // a device or file of this computer
    if (!caminho.startsWith(u"\\\\")) return caminho.toUpper();
    const qsizetype share = caminho.indexOf(u'\\', 2);
    const bool here = share > 0 && caminho.mid(2, share - 2) == PegaServidorLogon();
    return here ? caminho.mid(share + 1) : caminho.toUpper();
}

bool TestaImpressora(const QString &porta)
{
    if (PortaResponde(porta)) return true;
    Message::warning(QStringLiteral("Não foi possível realizar a impressão.\r\n"
                                    "Verifique se a impressora está ligada e instalada corretamente.\r\n")
                     + porta);
    return false;
}

// ---- Windows that many others open --------------------------------------------------------------------------------

Telas &TelasDoSistema()
{
    static Telas telas;
    return telas;
}

std::optional<Cidade> PesquisaCidade()
{
    Query &cities = Dados->qrPesquisaCidade;
    if (!cities.isActive()) cities.open();
    if (!Pesquisa(cities, QStringLiteral("Pesquisa Cidades"))) return {};
    return Cidade{cities.string("LOC_NO"), cities.string("UFE_SG"), cities.string("MUN_NU")};
}

Cidade PegaCidadePeloIbge(const QString &codigo)
{
    if (codigo.toInt() == Municipality::abroad) return {"EXTERIOR", "EX", codigo};
    // Districts carry the code of their municipality, which has the lowest number.
    const DataRow row = Dados->IB_Cep.row("select first 1 LOC_NO, UFE_SG from LOG_LOCALIDADE "
                                          "where MUN_NU = :codigo "
                                          "order by iif(TIPO_LOCALIDADE starting with 'M', 0, 1), LOC_NU",
                                          {{"codigo", codigo}});
    if (!row.isEmpty()) return {row.value("LOC_NO").toString(), row.value("UFE_SG").toString(), codigo};
    const Municipality *nova = Municipality::byCode(codigo.toInt()); // founded since the postal codes were made
    return {nova ? nova->name : QString(), nova ? nova->uf : QString(), codigo};
}

QString PegaCodigoIbgeCidade(const QString &cidade, const QString &uf)
try {
    if (cidade.isEmpty() || uf.isEmpty()) return {}; // it would find the first town of all
    const QVariant codigo = Dados->IB_Cep.value("select first 1 COD_CIDADE_IBGE from V_CEP('', '', :cidade, :uf)",
                                                {{"cidade", cidade}, {"uf", uf}});
    const Municipality *nova = codigo.isNull() ? Municipality::byName(cidade, uf) : nullptr;
    return nova ? QString::number(nova->code) : codigo.toString();
} catch (const DatabaseError &) {
    return {};
}

void MostraObsCliente(const QString &nomeCliente, const QString &obs)
{
    if (obs.trimmed().isEmpty()) return;
    if (const auto &window = TelasDoSistema().obsCliente) window(nomeCliente, obs);
    else Message::show({.kind = Message::Kind::Information, .text = obs, .title = nomeCliente});
}

// ---- Reports ------------------------------------------------------------------------------------------------------

void VisualizarRelatorio(Report &relatorio, bool cabecalho, const QString &titulo, const QString &filtro,
                         bool botaoEmail, bool botaoPdf)
{
    TelasDoSistema().relatorio(relatorio, cabecalho, titulo, filtro, botaoEmail, botaoPdf);
}

void ImprimeRelatorioModelo(const QString &nome, const Impressao &impressao)
{
    if (nome.isEmpty()) return;
    if (Dados->IB_Frelvano.row("SELECT ITEM_ID FROM RB_ITEM WHERE RB_ITEM.NAME = :relat", {{"relat", nome}}).isEmpty())
        Message::warning(QStringLiteral("Relatório %1 não encontrado").arg(nome));
    else TelasDoSistema().relatorioModelo(nome, impressao);
}
