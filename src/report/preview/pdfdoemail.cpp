#include "report/preview/pdfdoemail.h"

#include "base/paths.h"
#include "report/preview/dadosrelatorio.h"

#include <QDir>
#include <QFileInfo>
#include <QUuid>

namespace {

QString pasta()
{
    const auto &temporaria = TDadosRelatorio::programa().pastaTemporaria;
    return (temporaria ? temporaria() : QDir::tempPath() + u'/') + QUuid::createUuid().toString(QUuid::WithoutBraces);
}

} // namespace

PdfDoEmail::PdfDoEmail(const QString &nome) : arquivo(pasta() + u'/' + Paths::fileName(nome) + QStringLiteral(".pdf"))
{
    QDir().mkpath(QFileInfo(arquivo).path());
}

PdfDoEmail::~PdfDoEmail() { QFileInfo(arquivo).dir().removeRecursively(); }
