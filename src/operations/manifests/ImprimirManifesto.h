#pragma once

#include <QtGlobal>

// Prints the manifests of a branch from one number to another, by the stored report that users may change.
void ImprimeManifestos(qint64 de, qint64 ate, qint64 filial);
