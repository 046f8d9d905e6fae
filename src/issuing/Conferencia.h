// What is missing in registers and rows, told before anything is sent: the schema would say it in words that help no
// clerk. All else the authority says itself.
#pragma once

#include <QString>

namespace cte {
struct TCTe;
}
namespace mdfe {
struct TMDFe;
}

// Empty when nothing is missing, else a line for each.
QString FaltaNoCTe(const cte::TCTe &CTe);
QString FaltaNoMDFe(const mdfe::TMDFe &MDFe);
