// Where tests and benchmarks find the project's files. One small file knows the folders, so that all others compile to
// the same result wherever the project lies.
#pragma once

#include <QString>

QString inSource(const QString &path); // inSource("scripts/create-databases")
QString inBuild(const QString &path);  // inBuild("db/FRELVANO.FDB")

// The authorities' schemas, which lie outside the repository, one folder a family: DFE_SCHEMAS names where.
QString inSchemas(const QString &path); // inSchemas("cte/cte_v3.00.xsd")

QByteArray contentOf(const QString &file); // empty when it can't be read
