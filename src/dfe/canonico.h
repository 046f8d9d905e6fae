// The canonical form of an element, for signing, without a parser: quick for texts that are written the canonical way
// already, as our own are.
#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

// Nothing when the document holds anything that has another canonical form or isn't well-formed: then the XML library
// has to decide.
std::optional<QByteArray> CanonicoSemBiblioteca(QStringView xml, QStringView elemento);
