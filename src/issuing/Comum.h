// The steps that TDMCTE takes alike for its CT-e and its MDF-e.
#pragma once

#include "base/message.h"
#include "base/paths.h"
#include "dfe/emissao/emissor.h"
#include "issuing/LinhaDoDocumento.h"
#include "ui/files.h"

#include <QFile>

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

// The file of a document that is in no folder, from the user. `sigla`: "CT-e", "MDF-e". Empty when he gives up, and
// without a key: then there has never been one.
QString EscolheArquivo(const QString &sigla, const QString &chave, const QString &pasta);
template <class Colecao>
bool CarregaEscolhido(Colecao &documentos, const QString &sigla, const QString &chave, const QString &pasta)
{
    if (!CarregaOPrimeiro(documentos, {EscolheArquivo(sigla, chave, pasta)})) return false;
    if (documentos[0].NumID() == chave) return true;
    throw EBrDFeException("Este arquivo é o de outro " + sigla);
}

// All that a text is written from, to tell whether a colleague has changed any of it before it is sent.
QVariantList Origem(const Linha &registro, const std::vector<std::vector<Linha>> &detalhes);

// Sends the document at hand. True: authorised or denied. One that a row knows as `autorizado`, and whose file got
// lost, only gets its protocol again: the authority would look at its date first.
bool EnviaDocumento(TEmissorDFe &componente, bool autorizado);
// After a sending that failed: gives the row its former key, unless the authority may have the document, or goods
// travel with it already (`noPapel`).
void LiberaLinha(TEmissorDFe &componente, LinhaDoDocumento &linha, bool noPapel);
// Only the very same text gets the protocol of an authorised one that got lost.
void ExigeChave(TEmissorDFe &componente, const QString &chave);

// Asks for the loaded document. True: the authority has authorised or denied this very text, whatever became of it
// since. False: the user was told why not.
bool ConsultaAutorizacao(TEmissorDFe &componente);
// What became of a key that a row holds without a protocol: any station may have sent it.
struct Paradeiro
{
    bool recebida = false; // authorised or denied: its number is spent
    QString duvida{};      // why the authority can't tell
};
Paradeiro ProcuraChave(TEmissorDFe &componente, const QString &chave);
// As the key says: whatever the settings or the row say by now. False without a key.
bool EmitidoEm(TdfeTipoEmissao emissao, const QString &chave);
// Whether the authority is sure to hold nothing under that key. If not, the user is told why his `registro` stays.
bool PodeAlterar(TEmissorDFe &componente, const QString &chave, const QString &sigla, const QString &registro);

QString RecusaDaJustificativa(const QString &texto);        // empty for one that the authority takes
QString JustificativaAceita(const QString &texto);          // in one line; throws for a length that is refused
void EnviaEvento(TEmissorDFe &componente, qint64 lote = 1); // throws unless it is registered
// The event of that kind among those that the last query told of; null without one.
const TRetEventoDFe *EventoRegistrado(TEmissorDFe &componente, TdfeTpEvento tipo);

// Saves an authorised document in its last folder and takes it out of the one where it waited. A failure is a warning.
bool ArquivaAutorizado(TEmissorDFe &componente, const QString &pasta, const QString &gerado);
