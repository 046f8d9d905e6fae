// A document as lines of text in letters of one width, for tests that read what was printed.
#pragma once

#include "report/document_p.h"

#include <algorithm>
#include <cmath>

inline QString linesOf(const Document &document, double charactersPerInch = 10)
{
    const double column = 25.4 / charactersPerInch, line = 25.4 / 6;
    QString all;
    for (int page = 0; page < document.pageCount(); ++page) {
        std::vector<QString> lines(size_t(std::max(1.0, std::floor(document.pageSize(page).height() / line + 0.01))));
        document.visit(page, [&](const Document::Placed &item) {
            if (item.look.kind != ItemLook::Kind::Text || item.look.rotation != 0) return;
            const int room = std::max(1, int(std::round(item.place.width() / column)));
            size_t row =
                size_t(std::max(0.0, std::floor((item.place.y() + std::min(line, item.place.height()) / 2) / line)));
            QString rest = item.text;
            const int rows = std::max(1, int(std::round(item.place.height() / line)));
            for (int i = 0; i < rows && !rest.isEmpty() && row < lines.size(); ++i, ++row) {
                qsizetype end = rest.indexOf(u'\n');
                if (end < 0 || end > room)
                    end = rest.size() <= room                                ? rest.size()
                          : i + 1 < rows && rest.lastIndexOf(u' ', room) > 0 ? rest.lastIndexOf(u' ', room)
                                                                             : room;
                const QString text = rest.left(end).trimmed();
                rest = rest.mid(end).trimmed();
                const qsizetype free = room - text.size();
                const qsizetype from = qsizetype(std::round(item.place.x() / column))
                                       + (item.look.align == ItemLook::Align::Right    ? free
                                          : item.look.align == ItemLook::Align::Center ? free / 2
                                                                                       : 0);
                if (lines[row].size() < from + text.size()) lines[row] = lines[row].leftJustified(from + text.size());
                lines[row].replace(from, text.size(), text);
            }
        });
        for (const QString &text : lines) all += text + u'\n';
    }
    return all;
}
