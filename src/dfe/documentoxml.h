// Signs XML documents, checks their signatures and validates them by schema. No document is ever allowed to refer to
// another file or address.
#pragma once

#include "dfe/signature.h"

class Certificado;

namespace DocumentoXml {

// Signs the element `infElement` and puts the signature at the end of `docElement` (empty: of the whole document), in
// place of one that is there. The rest of the text stays as it is, but for its line breaks, which go. Throws.
QString assinar(const QString &xml, const QString &docElement, const QString &infElement, TSSLDgst digest,
                const Certificado &certificado, const QString &IdSignature = {}, const QString &IdAttr = {});

// Whether the text is as the certificate in its signature signed it.
bool assinaturaConfere(const QString &xml, const QString &infElement, QString &erro);

// Each schema file is read once and kept. Throws when it isn't there.
bool validar(const QString &xml, const QString &esquema, QString &erro);

} // namespace DocumentoXml

bool XmlAssinado(QStringView xml);
bool XmlInteiro(const QString &xml); // false for the text of a file that was cut, or that a failing disk has emptied
// The identifier of the element to sign; empty when it has none, throws when it has no end.
QString URIDaAssinatura(const QString &xml, const QString &docElement = {}, const QString &IdAttr = {});
// One element of a text by itself, with its namespace: what a schema validates. Empty when it isn't there.
QString DocumentoComNamespace(const QString &xml, const QString &elemento, const QString &ns);
// Whether the text begins with a declaration that names UTF-8.
bool DeclaraUtf8(QStringView xml);
QString ComDeclaracaoUtf8(const QString &xml); // in place of any other
QStringView SemDeclaracao(QStringView xml);
