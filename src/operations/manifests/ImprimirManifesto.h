#pragma once

#include <QVariant>

// Prints the manifests of a branch from one number to another, by the stored report that users may change, and before
// them the DAMDFE of those on the road.
// Each model has its own numbers; without one the electronic manifest goes first.
void ImprimeManifestos(qint64 de, qint64 ate, qint64 filial, const QVariant &modelo = {});
