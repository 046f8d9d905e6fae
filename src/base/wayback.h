// A question that offers to go back and mend something: "Sim" does, and so does Escape.
#pragma once

#include "base/message.h"

namespace Message {
bool goesBack(const QString &question, Kind kind = Kind::Confirmation);
}
