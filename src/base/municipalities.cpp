#include "base/municipalities.h"

#include "base/rotinas.h"

#include <QFile>

#include <algorithm>
#include <vector>

static void initResource() { Q_INIT_RESOURCE(municipalities); } // a library's own are not found by themselves

namespace {

const std::vector<Municipality> &all()
{
    static const std::vector<Municipality> list = [] {
        initResource();
        QFile file(QStringLiteral(":/base/municipios.rows"));
        file.open(QIODevice::ReadOnly);
        std::vector<Municipality> rows;
        for (const QString &line : QString::fromUtf8(file.readAll()).split(u'\n'))
            if (const QStringList cells = line.split(QStringLiteral(" | ")); cells.size() == 3 && cells[0].toInt())
                rows.push_back({cells[0].toInt(), cells[1], cells[2]});
        return rows;
    }();
    return list;
}

const Municipality *first(const auto &matches)
{
    const auto found = std::ranges::find_if(all(), matches);
    return found == all().end() ? nullptr : &*found;
}

// Nobody agrees on hyphens and apostrophes: "Santa Bárbara d'Oeste", "SANTA BARBARA D OESTE".
QString plain(const QString &name)
{
    QString letters = TiraAcentos(name).toUpper();
    letters.removeIf([](QChar c) { return !c.isLetter(); });
    return letters;
}

} // namespace

const Municipality *Municipality::byCode(int code)
{
    return first([code](const Municipality &one) { return one.code == code; });
}

const Municipality *Municipality::byName(const QString &name, const QString &uf)
{
    return first(
        [&, wanted = plain(name)](const Municipality &one) { return one.uf == uf && plain(one.name) == wanted; });
}
