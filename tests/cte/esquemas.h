// The official schemas, which lie outside the repository: CTE_SCHEMAS names their folder, ../shared/schemas/cte beside
// the repository is the default.
#pragma once

#include "dfe/documentoxml.h"
#include "folders.h"

#include <QFileInfo>
#include <gtest/gtest.h>

inline QString pastaDosEsquemas()
{
    return qEnvironmentVariable("CTE_SCHEMAS", inSource("../shared/schemas/cte"));
}

#define EXIGE_ESQUEMAS()                                                                                               \
    if (!QFileInfo(pastaDosEsquemas()).isDir()) GTEST_SKIP() << "No schemas in " << qPrintable(pastaDosEsquemas())

inline testing::AssertionResult valeNoEsquema(const QString &xml, const QString &esquema)
{
    QString erro;
    if (DocumentoXml::validar(xml, QStringLiteral("%1/%2_v3.00.xsd").arg(pastaDosEsquemas(), esquema), erro))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << qPrintable(esquema) << ": " << qPrintable(erro) << "\n" << qPrintable(xml);
}
