// The steps that TDMCTE takes alike for its CT-e and its MDF-e.
#pragma once

#include "base/message.h"
#include "base/paths.h"
#include "dfe/emissao/emissor.h"
#include "issuing/LinhaDoDocumento.h"
#include "ui/files.h"

#include <QFile>

// By whose hour the authority goes.
inline QDateTime EmBrasilia(const QDateTime &momento) { return momento.toOffsetFromUtc(-3 * 3600); }

// The protocol of the document at hand, which may have been sent before, from whatever station. It isn't sent again for
// that: the authority would look at its date first. `autorizado`: a row has its protocol.
void BuscaAutorizacao(TEmissorDFe &componente, bool autorizado);
// Sends the document at hand. A database restored from a backup goes on with numbers that were issued before: `remedio`
// says how to pass them.
bool EnviaDocumento(TEmissorDFe &componente, const char *remedio);

// Gives the component the environment of a setting. False, and nothing changed, when that names none.
bool DefineAmbiente(TBrDFe &componente, const QString &ambiente);
// The setting is every branch's. An authority that stands in does so for some states only: the others' bills go out as
// usual.
TdfeTipoEmissao FormaDeEmissao(const QString &configurada, const QString &uf);

void UsaCertificado(TBrDFe &componente, const Linha &filial); // the branch's
// These say what to put where; the last two throw it.
QString FaltaCertificado(TBrDFe &componente); // empty when it is there
void ExigeCertificado(TBrDFe &componente, const Linha &filial = LeFilialDeTrabalho());
void ExigeSchemas(TBrDFe &componente);

// The first of these files that holds anything takes the place of the documents at hand. Without one they stay.
template <class Colecao> bool CarregaOPrimeiro(Colecao &documentos, const QStringList &arquivos)
{
    for (const QString &arquivo : arquivos) {
        if (arquivo.isEmpty() || QFileInfo(Paths::real(arquivo)).size() == 0) continue;
        documentos.Clear();
        if (documentos.LoadFromFile(arquivo)) return true;
        throw EBrDFeException(QStringLiteral("O arquivo %1 não contém o documento esperado").arg(arquivo));
    }
    return false;
}

Envio ResultadoDoEnvio(TEmissorDFe &componente);
// All that a text is written from, to tell whether a colleague has changed any of it before it is sent.
QVariantList Origem(const Linha &registro, const std::vector<std::vector<Linha>> &detalhes);

// The file of a document that is in no folder, from the user. `sigla`: "CTe", "MDFe". Empty when he gives up, and
// without a key: then there has never been one.
QString EscolheArquivo(const QString &sigla, const QString &chave, const QString &pasta,
                       const QString &outroJeito = {});

// Asks for the loaded document. True: the authority has authorised or denied this very text, whatever became of it
// since. False: the user was told why not.
bool ConsultaAutorizacao(TEmissorDFe &componente, const QString &sigla);
// Whether this text of a CT-e was refused here, and another one corrected and authorised at another station: it has the
// same key.
bool Superado(const TDocumentoEmitido &documento);
// What became of a key that a row holds without a protocol: any station may have sent it.
struct Paradeiro
{
    bool recebida = false;  // authorised or denied: its number is spent
    QString duvida{};       // why the authority can't tell
    bool esquecida = false; // and that it never will: the key is too old
};
// The authorities tell of the documents of half a year. Only the voiding of its number shows whether they have an
// older one.
QDate PrimeiroDiaConsultavel();
Paradeiro ProcuraChave(TEmissorDFe &componente, const QString &chave);
// The same of all that was sent for that row: another authority may have taken it first, under another key.
Paradeiro ProcuraEnvios(TEmissorDFe &componente, const QString &chave);
// Whether any text of the document's number may be there, from whatever station: then it is the authority's to judge.
bool TalvezRecebido(TEmissorDFe &componente, const TDocumentoEmitido &documento, const LinhaDoDocumento &linha);
// As the key says: whatever the settings or the row say by now. False without a key.
bool EmitidoEm(TdfeTipoEmissao emissao, const QString &chave);
// Whether the authority is sure to hold nothing under that key. If not, the user is told why his `registro` stays.
bool PodeAlterar(TEmissorDFe &componente, const QString &chave, const QString &sigla, const QString &registro);
// To be added to why a document in contingency couldn't be sent: what to do. Empty for a rejected one.
QString SegueNoPapel(TEmissorDFe &componente, const QString &registro);
// Goods that left in contingency travel with what was printed. Whether the user changes his `registro` all the same.
bool DispensaPapel(const TFamiliaDFe &familia, const QString &registro);
QString RecusaDaJustificativa(const QString &texto);        // empty for one that the authority takes
QString JustificativaAceita(const QString &texto);          // in one line; throws for a length that is refused
void EnviaEvento(TEmissorDFe &componente, qint64 lote = 1); // throws unless it is registered
// The event of that kind among those that the last query told of; null without one.
const TRetEventoDFe *EventoRegistrado(TEmissorDFe &componente, TdfeTpEvento tipo);

// Saves an authorised document in its last folder and takes it out of the one where it waited. A failure is a warning.
bool ArquivaAutorizado(TEmissorDFe &componente, const QString &pasta, const QString &gerado);
