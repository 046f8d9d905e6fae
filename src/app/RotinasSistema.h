// The routines that every window knows and that touch the database, files, printers or the system. Those on plain text
// are in base/rotinas.h.
#pragma once

#include "data/query.h"

#include <QString>
#include <QStringList>

#include <functional>
#include <optional>

class MemoryTable;
class Report;

// Both end in a separator, like PastaSistema().
extern QString PastaTemporaria;                 // scratch files of this computer
extern QString PastaRetornos;                   // bank return files
QString ArquivoTemporario(const QString &nome); // makes the folder anew when somebody has tidied it away

// ---- Database -----------------------------------------------------------------------------------------------------

// The highest code plus one, as the shared transaction sees it. `condicao`: "where COD_FILIAL = :filial".
qint64 ProximoCodigo(const QString &tabela, const QString &coluna, const QString &condicao = {},
                     const QVariantMap &valores = {});
// Writes with this code, or with the next that no other station has taken or is about to. Gives the one it took.
qint64 ComCodigoLivre(qint64 codigo, const std::function<void(qint64)> &grava);
// The same for the row that is being edited. When it throws, the row is given up.
void PostaComCodigoLivre(DataSet &linha, const QString &coluna, qint64 codigo);
qint64 ValorGenerator(const QString &nome);
QString PegaChavePrimaria(const QString &tabela); // the column that numbers the rows; empty: none
QString PegaNomeTabela(const QString &from);      // "FROM CLIENTE C join ..." gives CLIENTE
bool ExisteCampo(const QString &coluna, const QString &tabela);
void PegaTabelaDoComando(const QString &sql, QString &verbo, QString &tabela);
void AbreTabela(DataSet &tabela);                        // open, and before its first row: nothing is chosen
void RelerTabela(DataSet &tabela, const QString &chave); // the rows as they are now, on the same one as before
void CopiaParaClientDataSet(MemoryTable &destino, Query &origem, bool linhaZerada);
constexpr char marcaUtf8[] = "\xEF\xBB\xBF"; // begins a CSV: without it accents depend on the computer that opens it
void ExportaCSV(Query &consulta);            // asks for the file
void GravaCSV(Query &consulta, const QString &arquivo);

// ---- Files and programs -------------------------------------------------------------------------------------------
// Names are stored ones: Windows paths below the program's folder, whatever their letter case.

QString PastaSistema();
bool ArquivoExiste(const QString &arquivo);
QString TiraExtensao(const QString &arquivo);
QStringList ArquivosDaPasta(const QString &pasta, const QString &mascara);
int ContaLinhas(const QString &arquivo);
bool LimpaPasta(const QString &pasta); // with everything in it; never follows a link
bool CompactaArquivo(const QString &arquivo, const QString &zip);
void AbrirArquivo(const QString &arquivo, const QString &parametros = {});

// ---- System -------------------------------------------------------------------------------------------------------

QString NomeSistema();
QString SiteSistema();
QString VersaoExecutavel(); // "1.0.0.0"
QString NomeComputador();   // at most 15 characters
QString PegaServidorLogon();

// ---- Printers -----------------------------------------------------------------------------------------------------

QString CaminhoImpressora(const QString &caminho);
bool TestaImpressora(const QString &porta);

// ---- Windows that many others open --------------------------------------------------------------------------------

bool AbreTelaEmail(const QString &destinatario, const QString &assunto, const QString &corpo, const QString &anexo);

struct EnderecoCep
{
    QString cidade, rua, bairro, cep, uf, codigoIbge;
};
EnderecoCep AbrePesquisaCep(); // all empty when nothing was chosen

struct Cidade
{
    QString nome, uf, codigoIbge;
};
std::optional<Cidade> PesquisaCidade();
Cidade PegaCidadePeloIbge(const QString &codigo);
QString PegaCodigoIbgeCidade(const QString &cidade, const QString &uf);

// 'E' entries, 'S' exits; -1: none chosen. `atual` is marked.
qint64 EscolhePlanoConta(QChar tipo, const QVariant &atual = {});
void MostraAvisosAtendimento(const QString &codCliente);
void MostraObsCliente(const QString &nomeCliente, const QString &obs); // nothing when there is none
bool VerificaVencimentoCertificado();                                  // warns when it ends soon; true: it did

// ---- Reports ------------------------------------------------------------------------------------------------------

void VisualizarRelatorio(Report &relatorio, bool cabecalho, const QString &titulo, const QString &filtro,
                         bool botaoEmail = true, bool botaoPdf = true);

struct Impressao // how a report of the users is printed
{
    bool visualiza = true; // in the preview, from which it may be printed
    bool opcoes = false;   // asks for printer and copies first
    QString impressora{};  // empty: the system's own
    QString nome{};        // of its PDF, where one paper is meant: "Ordem de Coleta 15"
};
void ImprimeRelatorioModelo(const QString &nome, const Impressao &impressao = {});
void ExportaRelatorioPDF(Report &relatorio, const QString &arquivo);

// Where three of the routines above lead. The customers' floor supplies its window, and without that floor the remark
// is a message; the reports' are set at the start (relatorios/Modelos.cpp), and tests put themselves in their place.
struct Telas
{
    std::function<void(const QString &nomeCliente, const QString &obs)> obsCliente;
    std::function<void(Report &, bool cabecalho, const QString &titulo, const QString &filtro, bool email, bool pdf)>
        relatorio;
    std::function<void(const QString &nome, const Impressao &)> relatorioModelo;
};
Telas &TelasDoSistema();
