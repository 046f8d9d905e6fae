#pragma once

#include <QDir>

// Where a file is proposed whose place nobody has said: where the one before was saved, else among the user's
// documents. Whoever saves one says where.
QDir &usualFolder();
