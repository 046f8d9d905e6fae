// The official schemas, which lie outside the repository, one folder a family: DFE_SCHEMAS names where,
// ../shared/schemas beside the repository is the default.
#pragma once

#include "dfe/documentoxml.h"
#include "folders.h"

#include <QFileInfo>
#include <gtest/gtest.h>

inline QString pastaOficial(const QString &familia)
{
    return qEnvironmentVariable("DFE_SCHEMAS", inSource("../shared/schemas")) + u'/' + familia;
}

#define EXIGE_ESQUEMAS()                                                                                               \
    if (!QFileInfo(pastaOficial({})).isDir()) GTEST_SKIP() << "No schemas in " << qPrintable(pastaOficial({}))

inline testing::AssertionResult valeNoOficial(const QString &xml, const QString &familia, const QString &esquema)
{
    QString erro;
    if (DocumentoXml::validar(xml, QStringLiteral("%1/%2_v3.00.xsd").arg(pastaOficial(familia), esquema), erro))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << qPrintable(esquema) << ": " << qPrintable(erro) << "\n" << qPrintable(xml);
}
