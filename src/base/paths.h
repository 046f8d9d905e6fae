// Where the program's files are. Stored paths are Windows paths of changing letter case ("CTE\Transmitidos\");
// everything that touches a file goes through here.
#pragma once

#include <QString>

namespace Paths {

// The folder that holds Ini.conf and every store of documents, ending in "/": FRELVANO_HOME when set, else the
// executable's own folder.
QString programFolder();
void setProgramFolder(const QString &folder);

// The real path of a stored one. Backslashes become slashes; a relative path, and one that starts with a drive letter
// or "\\server\share" for which no folder is mapped, lies below the program folder. Existing names are found whatever
// their letter case; what does not exist keeps the case given.
QString real(const QString &stored);

// Maps the beginning of stored paths to a mounted folder: map("\\\\servidor\\xml", "/mnt/xml").
void map(const QString &prefix, const QString &folder);

// A text made safe as one file name: no separators, no control characters, never "." or "..".
QString fileName(const QString &text);

// Writes beside the final name and renames when whole, so that a reader never sees half a file. Throws
// std::runtime_error with the reason.
void writeWhole(const QString &path, const QByteArray &content);

} // namespace Paths
