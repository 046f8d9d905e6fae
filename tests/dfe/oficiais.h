// Validation against the official schemas; without them such a test is skipped.
#pragma once

#include "dfe/documentoxml.h"
#include "folders.h"

#include <QFileInfo>
#include <gtest/gtest.h>

#define EXIGE_ESQUEMAS()                                                                                               \
    if (!QFileInfo(inSchemas({})).isDir()) GTEST_SKIP() << "No official schemas: set DFE_SCHEMAS to their folder"

inline testing::AssertionResult valeNoOficial(const QString &xml, const QString &familia, const QString &esquema)
{
    QString erro;
    if (DocumentoXml::validar(xml, QStringLiteral("%1/%2_v3.00.xsd").arg(inSchemas(familia), esquema), erro))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << qPrintable(esquema) << ": " << qPrintable(erro);
}
