// All controls.
#pragma once

#include "ui/button.h"
#include "ui/choices.h"
#include "ui/edits.h"
#include "ui/files.h"
#include "ui/grid.h"
#include "ui/longrun.h"
#include "ui/lookup.h"
#include "ui/page.h"
#include "ui/tree.h"
